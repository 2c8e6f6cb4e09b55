#include "ui/buttons/BasicPopupButton.h"

#include "platform/Announcements.h"
#include "ui/buttons/ButtonCells.h"
#include "ui/support/Icons.h"
#include "ui/support/KeyCapture.h"
#include "ui/support/PlainText.h"
#include "ui/support/Spacing.h"
#include "ui/support/Surface.h"

#include <QAbstractItemView>
#include <QKeyEvent>
#include <QPainter>
#include <QStyleOptionMenuItem>

namespace {

constexpr auto closingTime = 100ms;
constexpr int arrowSide = 16;
constexpr int arrowArea = 26;
constexpr int textIndent = 12;

QKeyEvent* asKeyEvent(QEvent* event)
{
    const auto type = event->type();
    const bool isKey =
        type == QEvent::ShortcutOverride || type == QEvent::KeyPress || type == QEvent::KeyRelease;
    return isKey ? static_cast<QKeyEvent*>(event) : nullptr;
}

} // namespace

BasicPopupButton::BasicPopupButton(QWidget* parent)
    : QComboBox(parent), m_keys(new KeyCapture(this, KeyCapture::Activation))
{
    setSizeAdjustPolicy(AdjustToContents);
    setFocusPolicy(Qt::StrongFocus);
    showToolTipAsPlainText(this);
    FocusRing::of(this).setShape(ButtonCells::RoundedOutsideFocusButtonCell);
    view()->installEventFilter(this);
    connect(m_keys, &KeyCapture::released, this, &BasicPopupButton::showPopup);
    connect(this, &QComboBox::activated, this, [this] {
        if (!m_menuIsOpen) // an arrow key has changed it, which is not spoken by itself
            announceForAccessibility(currentText());
    });
}

void BasicPopupButton::setBackgroundColor(DynamicColor color)
{
    m_backgroundColor = color;
    update();
}

void BasicPopupButton::setFillColor(DynamicColor color)
{
    m_fillColor = color;
    update();
}

void BasicPopupButton::showPopup()
{
    if (count() == 0)
        return;
    m_closing.stop();
    setMenuIsOpen(true);
    view()->setMinimumWidth(listWidth());
    QComboBox::showPopup();
}

/// Qt makes the list as wide as the button, and cuts off its entries, which have a column for the check mark.
int BasicPopupButton::listWidth() const
{
    int longest = 0;
    for (int index = 0; index < count(); ++index)
        longest = std::max(longest, fontMetrics().horizontalAdvance(itemText(index)));
    QStyleOptionMenuItem entry;
    entry.initFrom(this);
    entry.menuHasCheckableItems = true;
    return style()->sizeFromContents(QStyle::CT_MenuItem, &entry, {longest, 0}, this).width();
}

void BasicPopupButton::setMenuIsOpen(bool open)
{
    m_menuIsOpen = open;
    m_keys->setCaptured(KeyCapture::Activation, !open);
}

QSize BasicPopupButton::sizeHint() const
{
    return {QComboBox::sizeHint().width() + textIndent + Spacing::small,
            std::max(QComboBox::sizeHint().height(), Metrics::controlHeight)};
}

QSize BasicPopupButton::minimumSizeHint() const
{
    return {std::min(sizeHint().width(), 4 * arrowArea), sizeHint().height()};
}

/// Drops what is left of the key stroke that closed the menu.
bool BasicPopupButton::event(QEvent* event)
{
    const QKeyEvent* key = asKeyEvent(event);
    if (!key)
        return QComboBox::event(event);

    const bool isRelease = event->type() == QEvent::KeyRelease;
    if (!isRelease && !key->isAutoRepeat())
        m_escapeIsHeld = false; // the list may have got the release
    static const QList menuKeys{Qt::Key_Escape, Qt::Key_Return, Qt::Key_Enter, Qt::Key_Space};
    const bool isLeftOver =
        (m_menuIsOpen && menuKeys.contains(key->key())) || (m_escapeIsHeld && key->key() == Qt::Key_Escape);
    if (!isLeftOver)
        return QComboBox::event(event);
    if (isRelease && !key->isAutoRepeat())
        m_escapeIsHeld = false;
    event->accept();
    return true;
}

bool BasicPopupButton::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::Hide)
        m_closing.start(closingTime, [this] { setMenuIsOpen(false); });

    const QKeyEvent* key = asKeyEvent(event);
    if (!key || key->key() != Qt::Key_Escape)
        return QComboBox::eventFilter(watched, event);
    if (event->type() == QEvent::KeyPress) {
        m_escapeIsHeld = true;
        hidePopup();
    }
    event->accept();
    return true;
}

void BasicPopupButton::showEvent(QShowEvent* event)
{
    // Qt gives screen readers a combo box's current choice in place of its name.
    if (accessibleDescription().isEmpty())
        setAccessibleDescription(accessibleName());
    QComboBox::showEvent(event);
}

void BasicPopupButton::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setLayoutDirection(layoutDirection());
    const DynamicColor border = isEnabled() ? Colors::controlBorder : Colors::separator;
    Surface{m_backgroundColor, border, 1, Metrics::controlRadius}.paint(painter, rect());

    const auto mirrored = [this](const QRect& box) {
        return QStyle::visualRect(layoutDirection(), rect(), box);
    };
    const QRect square = mirrored({width() - arrowArea, (height() - arrowSide) / 2, arrowSide, arrowSide});
    const QRect arrows = square.adjusted(2, 2, -2, -2);
    if (isEnabled()) {
        Surface{.background = m_fillColor, .cornerRadius = 4}.paint(painter, square);
        paintIcon(painter, arrows, "DropdownArrows", Colors::PaletteAllOnes);
    } else {
        paintIcon(painter, arrows, "DisabledDropDownArrow", Colors::PaletteBrighterText);
    }

    const QRect textBox = mirrored(rect().adjusted(textIndent, 0, -arrowArea - Spacing::tiny, 0));
    const QString text = currentIndex() < 0 ? placeholderText() : currentText();
    painter.setPen(isEnabled() ? Colors::PaletteBrightText.resolved() : Colors::disabledText.resolved());
    painter.drawText(textBox, Qt::AlignLeading | Qt::AlignVCenter | Qt::TextSingleLine,
                     fontMetrics().elidedText(text, Qt::ElideRight, textBox.width()));
}

/// The wheel is for the pane around it, and must not change the choice in passing.
void BasicPopupButton::wheelEvent(QWheelEvent* event)
{
    event->ignore();
}
