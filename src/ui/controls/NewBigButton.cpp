/*
 * Draws a button that grows under the pointer, with icon and title centred as one group.
 * setRaised() switches font, height and shadow together, while minWidth() measures with the
 * resting font, so the width hint stays the same on hover.
 */
#include "ui/controls/NewBigButton.h"

#include "ui/controls/FocusRing.h"
#include "ui/controls/Fonts.h"
#include "ui/controls/Icons.h"
#include "ui/controls/TextBlock.h"

#include <QPainter>
#include <QStyle>

namespace {

constexpr int restingFontSize = 16;
constexpr int imageSpacing = 12;
constexpr int preferredPadding = 22;
constexpr int leastPadding = 12;

} // namespace

NewBigButton::NewBigButton(const QString& title, QWidget* parent)
    : BasicButton({}, Look::Primary, parent), m_shadow{Colors::PaletteDropShadowStyle25Percent, {0, 2}, 4}
{
    applyTitle(title);
    setCornerRadius(FocusRingShape::round);
    setBorder(Colors::clear, 2);
    setRaised(false);
    // A disabled button stays at rest.
    connect(this, &BasicButton::enteredTrackingArea, this, [this] { setRaised(isEnabled()); });
    connect(this, &BasicButton::leftTrackingArea, this, [this] { setRaised(false); });
}

void NewBigButton::applyTitle(const QString& title)
{
    setTitle(title);
    setAccessibleName(title);
}

void NewBigButton::setMaxRows(int rows)
{
    m_maxRows = std::max(rows, 1);
    update();
}

// A title 100 wide needs 144, and with an icon 20 wide it needs 176.
int NewBigButton::minWidth() const
{
    return TextBlock(title(), Fonts::system(restingFontSize)).width() + 2 * preferredPadding + imageRoom();
}

int NewBigButton::imageRoom() const
{
    return image().isEmpty() ? 0 : iconSize().width() + imageSpacing;
}

void NewBigButton::setRaised(bool raised)
{
    setFont(Fonts::system(raised ? restingFontSize + 1 : restingFontSize));
    setFixedHeight(raised ? 44 : 40);
    (raised ? m_shadow : Shadow()).applyTo(this);
}

void NewBigButton::paintContent(QPainter& painter)
{
    const auto place = [this](Qt::Alignment alignment, QSize size, const QRect& box) {
        return QStyle::alignedRect(layoutDirection(), alignment | Qt::AlignVCenter, size, box);
    };
    // Wrapping uses the smaller padding, which leaves the larger raised font some slack: at a
    // width of 144 the title may take 120.
    const TextBlock text(title(), font(), width() - 2 * leastPadding - imageRoom(), m_maxRows);
    // The group is as wide as icon, gap and text. Placing the icon at its leading end and the text
    // at its trailing end leaves the gap between them, and mirrors in right-to-left layouts.
    const QRect content = place(Qt::AlignHCenter, {imageRoom() + text.width(), height()}, rect());
    if (!image().isEmpty())
        paintIcon(painter, place(Qt::AlignLeading, iconSize(), content), image(), currentImageColor());
    text.draw(painter, place(Qt::AlignTrailing, text.size(), content), currentTextColor(), Qt::AlignCenter);
}
