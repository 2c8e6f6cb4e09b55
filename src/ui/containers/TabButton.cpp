/*
 * Draws one tab: a title or an icon with a count, a line below it while it is selected, and a
 * badge at its trailing end while it is marked as new. The setters store a value, then hand the
 * new texts and image to the base class through updateContent or ask for a repaint. They don't
 * resize the button: its owner has to read sizeHint again after a change of count, badge or icon.
 */
#include "ui/containers/TabButton.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"

#include <QPainter>

namespace {

constexpr int buttonBufferSize = 5;
constexpr int iconOnlyWidth = 21;
constexpr int roomForIcon = 31;
constexpr int underlineHeight = 3;
constexpr int badgeHeight = 16;
constexpr int badgeFontSize = 10;

} // namespace

TabButton::TabButton(QString title, QString icon, QWidget* parent)
    : BasicButton(parent), m_title(std::move(title)), m_icon(std::move(icon))
{
    setAccessibleRole(this, QAccessible::PageTab);
    setFont(Fonts::system(13));
    setHorizontalPadding(0);
    setOverrideArrowHandling(true);
    setMouseOverTextColor(Colors::PaletteLinkText);
    setFocusRingShape({.radius = 6, .outset = {6, -4, 6, -4}});
    updateContent();
}

void TabButton::setCount(const QString& count)
{
    m_count = count;
    updateContent();
}

void TabButton::setNew(bool isNew)
{
    m_isNew = isNew;
    // The badge takes the trailing end, so the title moves to the leading one to stay clear of it.
    setContentAlignment(isNew ? Qt::AlignLeading : Qt::AlignHCenter);
    updateContent();
}

void TabButton::setShowsIcon(bool shows)
{
    m_showsIcon = shows;
    updateContent();
}

void TabButton::setSelected(bool selected)
{
    m_selected = selected;
    setTextColor(selected ? Colors::PaletteLinkText : Colors::PaletteBrightText);
    setAccessibleSelected(this, selected);
    update();
}

// Does not depend on whether the icon is showing, so the owner can tell when the titles would fit
// again.
int TabButton::widthWithTitle() const
{
    return fontMetrics().horizontalAdvance(label()) + buttonBufferSize + badgeWidth();
}

QSize TabButton::sizeHint() const
{
    // With a count 12 pixels wide the tab asks for 12 + 31 = 43, without a count for 21.
    const int widthWithIcon =
        m_count.isEmpty() ? iconOnlyWidth : fontMetrics().horizontalAdvance(m_count) + roomForIcon;
    return {m_showsIcon ? widthWithIcon + badgeWidth() : widthWithTitle(), BasicButton::sizeHint().height()};
}

void TabButton::paintBackground(QPainter& painter)
{
    if (m_selected)
        painter.fillRect(0, height() - underlineHeight, width(), underlineHeight,
                         Colors::PaletteLinkText.resolved());
}

void TabButton::paintContent(QPainter& painter)
{
    BasicButton::paintContent(painter);
    if (!m_isNew)
        return;
    // In a button 40 high the badge starts at y = (40 - 16) / 2 = 12.
    const QRect badge =
        mirrored({width() - badgeWidth(), (height() - badgeHeight) / 2, badgeWidth(), badgeHeight});
    Surface{.background = Colors::PaletteBrandPrimary, .cornerRadius = badgeHeight}.paint(painter, badge);
    painter.setFont(Fonts::semibold(badgeFontSize));
    painter.setPen(Colors::PaletteAllOnes.resolved());
    painter.drawText(badge, Qt::AlignCenter, tr("new"));
}

int TabButton::badgeWidth() const
{
    return m_isNew
               ? QFontMetrics(Fonts::semibold(badgeFontSize)).horizontalAdvance(tr("new")) + Spacing::small
               : 0;
}

QString TabButton::label() const
{
    return m_count.isEmpty() ? m_title : m_title + ' ' + m_count;
}

void TabButton::updateContent()
{
    // The icon replaces the title on screen, so the accessible name keeps it: "Chats 3 - new" for
    // the title Chats and the count 3.
    setAccessibleName(m_isNew ? tr("%1 - %2").arg(label(), tr("new")) : label());
    setTitle(m_showsIcon ? m_count : label());
    setImage(m_showsIcon ? m_icon : QString());
}
