#include "ui/support/CountedClick.h"

#include "ui/support/KeyClaim.h"

#include <QApplication>
#include <QInputMethod>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>

namespace {

/// The window that the event was for may be that of a menu, which has closed by now.
void sendToFocus(QEvent& typed)
{
    QWidget* focused = QApplication::focusWidget();
    if (focused && typed.type() == QEvent::KeyPress)
        QCoreApplication::sendEvent(focused->window()->windowHandle(), &typed);
    else if (focused)
        QCoreApplication::sendEvent(focused, &typed);
}

} // namespace

CountedClick::CountedClick(QWidget* widget, ThirdClick thirdClick)
    : QObject(widget), m_widget(widget), m_thirdClick(thirdClick)
{
    widget->installEventFilter(this);
}

std::chrono::milliseconds CountedClick::interval()
{
    return std::chrono::milliseconds(QApplication::doubleClickInterval());
}

bool CountedClick::eventFilter(QObject* watched, QEvent* event)
{
    if (watched != m_widget)
        return watchTyping(*watched, *event);
    const QEvent::Type type = event->type();
    if (type == QEvent::Hide || type == QEvent::EnabledChange) {
        m_count = 0;
        setDown(false);
    }
    if (type == QEvent::MouseMove && m_count > 0)
        setDown(isInside(*static_cast<QMouseEvent*>(event)));
    if (type != QEvent::MouseButtonPress && type != QEvent::MouseButtonDblClick
        && type != QEvent::MouseButtonRelease)
        return false;

    const auto& mouse = *static_cast<QMouseEvent*>(event);
    if (mouse.button() != Qt::LeftButton || !m_widget->isEnabled())
        return false;
    if (type == QEvent::MouseButtonRelease) {
        if (m_count == 0)
            return false;
        event->accept();
        release(isInside(mouse));
        return true;
    }
    if (!isInside(mouse)) // a popup hears of presses elsewhere, and closes on them
        return false;
    event->accept();
    press(type == QEvent::MouseButtonDblClick || m_singleClickWait.isActive());
    return true;
}

/// Input methods write to the widget that has the focus; all other keys come through its window.
void CountedClick::followTyping()
{
    if (QWindow* window = QGuiApplication::focusWindow())
        window->installEventFilter(this);
    if (QWidget* focused = QApplication::focusWidget(); focused && focused != m_widget) {
        focused->installEventFilter(this);
        QGuiApplication::inputMethod()->update(Qt::ImEnabled);
    }
}

bool CountedClick::watchTyping(QObject& watched, QEvent& event)
{
    if (!m_singleClickWait.isActive()) {
        watched.removeEventFilter(this);
        return false;
    }
    if (event.type() == QEvent::InputMethodQuery)
        return offerInputMethod(watched, event);
    if (event.type() != QEvent::KeyPress && !isWriting(event))
        return false;

    const QWidget* former = QApplication::focusWidget();
    m_singleClickWait.stop();
    act();
    if (QApplication::focusWidget() != former)
        sendToFocus(event);
    else // a panel takes the focus only once it shows
        callSoon(qApp, [typed = std::shared_ptr<QEvent>(event.clone())] { sendToFocus(*typed); });
    return true;
}

void CountedClick::press(bool isSecond)
{
    m_count = isSecond ? 2 : 1;
    if (m_thirdClickWindow.isActive())
        m_count = 3;
    if (isSecond) // however long the second click is held, the first must not act as well
        m_singleClickWait.stop();
    setDown(true);
}

void CountedClick::release(bool inside)
{
    const int count = std::exchange(m_count, 0);
    setDown(false);
    if (!inside)
        return;
    if (!m_waits || m_countsEvery) {
        if (count == 1 || m_countsEvery)
            act();
        return;
    }
    if (count == 1) {
        m_singleClickWait.start(interval(), [this] { act(); });
        followTyping();
        emit pending();
        return;
    }
    m_thirdClickWindow.start(interval(), [] {});
    if (count == 2 || m_thirdClick == ThirdClick::Acts)
        act();
}

void CountedClick::act()
{
    if (m_widget->isEnabled())
        emit clicked();
}

void CountedClick::setDown(bool down)
{
    if (std::exchange(m_down, down) != down)
        emit downChanged(down);
}

bool CountedClick::isInside(const QMouseEvent& event) const
{
    return QRectF(m_widget->rect()).contains(event.position());
}
