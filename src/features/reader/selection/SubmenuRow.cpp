#include "features/reader/selection/SubmenuRow.h"

#include "platform/Scheduler.h"
#include "ui/popups/PopupWindows.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Icons.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"

#include <QApplication>
#include <QKeyEvent>
#include <QStyle>

namespace {

constexpr QSize chevronSize(12, 12);

/// Along the menu's edge, where the pointer counts as on its way to the submenu.
constexpr int crossingWidth = 15;

/// Who goes to the row and clicks it means to open the submenu, which the pointer has by then done.
constexpr auto arrivingClick = 1s;

QRect onScreen(const QWidget* widget)
{
    return {widget->mapToGlobal(QPoint()), widget->size()};
}

} // namespace

ChevronRow::ChevronRow(const QString& title) : SingleButtonViewController(title)
{
    setAccessibleRole(this, QAccessible::ButtonMenu);
}

void ChevronRow::paintContent(QPainter& painter)
{
    SingleButtonViewController::paintContent(painter);
    const QRect box =
        QStyle::alignedRect(layoutDirection(), Qt::AlignTrailing | Qt::AlignVCenter, chevronSize,
                            rect().adjusted(horizontalPadding(), 0, -horizontalPadding(), 0));
    paintIcon(painter, box, isRightToLeft() ? "chevron_left_large" : "chevron_right_list",
              showsMouseOver() ? currentTextColor() : QColor(Colors::ThemeColor6A));
}

void ChevronRow::keyPressEvent(QKeyEvent* event)
{
    if (event->key() == (isRightToLeft() ? Qt::Key_Left : Qt::Key_Right))
        takeAction();
    else
        SingleButtonViewController::keyPressEvent(event);
}

SubmenuRow::SubmenuRow(const QString& title, std::function<QWidget*()> makeContent)
    : ChevronRow(title), m_makeContent(std::move(makeContent))
{
    connect(this, &BasicButton::pressed, this, &SubmenuRow::toggleSubmenu);
}

bool SubmenuRow::isOpen() const
{
    return m_submenu && m_submenu->isOpen();
}

/// Not by its hover, since an open submenu keeps from the row that the pointer has left.
bool SubmenuRow::showsMouseOver() const
{
    return isOpen() || (isFullKeyboardAccessEnabled() ? hasFocus() : m_pointer == Pointer::OnRow);
}

void SubmenuRow::openSubmenu()
{
    auto* menu = qobject_cast<PopupWindows*>(Popup::containing(this));
    if (!menu || !menu->isOpen() || isOpen())
        return;
    const QPoint origin(onScreen(menu).right() + 1, onScreen(this).top() - Spacing::small);
    m_childOnRight = menu->openChildWindow(m_makeContent(), nullptr, origin);
    m_submenu = menu->childWin();
    if (!m_submenu)
        return;
    m_submenu->setAccessibleName(title());
    connect(m_submenu, &Popup::popupsWillClose, this, qOverload<>(&QWidget::update));
    update();
}

void SubmenuRow::closeSubmenu()
{
    if (!m_submenu)
        return;
    m_submenu->setAttribute(Qt::WA_NoMouseReplay); // or a click that closes it would open it again
    m_submenu->closePopup();
}

void SubmenuRow::toggleSubmenu()
{
    if (!isOpen())
        openSubmenu();
    else if (!m_arrival.isActive())
        closeSubmenu();
}

/// An open submenu takes all input from the row, so the pointer is watched on its way to any window.
void SubmenuRow::showEvent(QShowEvent*)
{
    qApp->installEventFilter(this);
}

void SubmenuRow::hideEvent(QHideEvent*)
{
    qApp->removeEventFilter(this);
}

/// The kind of event is looked at first: others also come while the submenu is half destroyed.
bool SubmenuRow::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::MouseMove && watched->isWindowType()) {
        followPointer(static_cast<QMouseEvent*>(event)->globalPosition().toPoint());
    } else if (closesSubmenu(*event) && isOpen()
               && m_submenu->isAncestorOf(qobject_cast<QWidget*>(watched))) {
        event->type() == QEvent::KeyPress ? closeSubmenu() : toggleSubmenu();
        return true;
    }
    return false;
}

bool SubmenuRow::closesSubmenu(const QEvent& event) const
{
    if (event.type() == QEvent::KeyPress)
        return static_cast<const QKeyEvent&>(event).key() == (isRightToLeft() ? Qt::Key_Right : Qt::Key_Left);
    return event.type() == QEvent::MouseButtonPress
           && placeOf(static_cast<const QMouseEvent&>(event).globalPosition().toPoint()) == Pointer::OnRow;
}

SubmenuRow::Pointer SubmenuRow::placeOf(QPoint point) const
{
    if (isOpen() && onScreen(m_submenu).contains(point))
        return Pointer::OnSubmenu;
    if (onScreen(this).contains(point))
        return Pointer::OnRow;
    const QRect menu = onScreen(window());
    const QRect crossing =
        QStyle::alignedRect(Qt::LeftToRight, m_childOnRight ? Qt::AlignRight : Qt::AlignLeft,
                            {crossingWidth, menu.height()}, menu);
    return isOpen() && crossing.contains(point) ? Pointer::OnSubmenu : Pointer::Elsewhere;
}

/// Only a change of place counts, so that a pointer at rest never undoes what a key or a click has done.
void SubmenuRow::followPointer(QPoint point)
{
    const Pointer place = placeOf(point);
    if (std::exchange(m_pointer, place) == place)
        return;
    update();
    // The menu hears of this move, and lights the right row, only if no submenu is open as it is delivered.
    if (place == Pointer::Elsewhere) {
        closeSubmenu();
    } else if (place == Pointer::OnRow) {
        callSoon(this, [this] {
            if (m_pointer != Pointer::OnRow || isOpen())
                return;
            openSubmenu();
            m_arrival.start(arrivingClick, [] {});
        });
    }
}
