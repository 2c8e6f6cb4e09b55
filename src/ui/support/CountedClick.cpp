#include "ui/support/CountedClick.h"

#include "ui/support/KeyClaim.h"
#include "ui/support/KeyboardAccess.h"

#include <QApplication>
#include <QInputMethod>
#include <QMouseEvent>
#include <QWidget>
#include <QWindow>
// No public function hands a key to the input method, or tells whether it is a shortcut's.
#include <QtGui/private/qguiapplication_p.h>
#include <QtGui/private/qinputmethod_p.h>

namespace {

/// For a key that came while nothing took text: it may begin a syllable.
bool isComposed(const QEvent& key)
{
    auto* method = QInputMethodPrivate::get(QGuiApplication::inputMethod())->platformInputContext();
    return method && method->filterEvent(&key);
}

/// Such a key goes to its command, and is never pressed on a control.
bool isShortcut(const QEvent& event)
{
    if (event.type() != QEvent::ShortcutOverride)
        return false;
    const QKeySequence keys(static_cast<const QKeyEvent&>(event).keyCombination());
    return QGuiApplicationPrivate::instance()->shortcutMap.hasShortcutForKeySequence(keys);
}

/// A sheet that has just been opened gets the focus only later.
QWidget* widgetToWriteIn()
{
    const QWidget* sheet = QApplication::activeModalWidget();
    return sheet && !sheet->isActiveWindow() ? sheet->focusWidget() : QApplication::focusWidget();
}

/// The window that the event was for may be that of a menu, which has closed by now.
void sendToFocus(QEvent& typed)
{
    QWidget* focused = widgetToWriteIn();
    if (!focused)
        return;
    if (typed.type() != QEvent::KeyPress)
        QCoreApplication::sendEvent(focused, &typed);
    else if (!isComposed(typed))
        QCoreApplication::sendEvent(focused->window()->windowHandle(), &typed);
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
    if (m_singleClickWait.isActive() && takeTyping(*watched, *event))
        return true;
    if (watched != m_widget) {
        if (!m_singleClickWait.isActive())
            watched->removeEventFilter(this);
        return false;
    }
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

/// Input methods write to what has the focus, and all other keys come through its window.
void CountedClick::awaitSecondClick()
{
    m_singleClickWait.start(interval(), [this] {
        stopWaiting();
        act();
    });
    QWindow* window = QGuiApplication::focusWindow();
    if (!window)
        return;
    window->installEventFilter(this);
    if (QObject* focused = window->focusObject()) {
        focused->installEventFilter(this);
        emit window->focusObjectChanged(focused); // or they would write straight into a web page
    }
}

void CountedClick::stopWaiting()
{
    m_singleClickWait.stop();
    QGuiApplication::inputMethod()->update(Qt::ImEnabled);
}

bool CountedClick::takeTyping(QObject& watched, QEvent& event)
{
    if (event.type() == QEvent::InputMethodQuery)
        return offerInputMethod(watched, event);
    if (isShortcut(event)) { // its command is for what the click opens
        stopWaiting();
        act();
        return false;
    }
    const bool isKey =
        event.type() == QEvent::KeyPress && !isModifierKey(static_cast<const QKeyEvent&>(event).key());
    if (!isKey && !isWriting(event))
        return false;

    const QWidget* former = QApplication::focusWidget();
    m_singleClickWait.stop(); // the input method goes on taking keys, as the next one may come first
    act();
    if (widgetToWriteIn() != former)
        sendToFocus(event);
    else // a panel takes the focus only once it shows
        callSoon(qApp, [typed = std::shared_ptr<QEvent>(event.clone())] {
            sendToFocus(*typed);
            QGuiApplication::inputMethod()->update(Qt::ImEnabled);
        });
    return true;
}

void CountedClick::press(bool isSecond)
{
    m_count = isSecond ? 2 : 1;
    if (m_thirdClickWindow.isActive())
        m_count = 3;
    if (isSecond) // however long the second click is held, the first must not act as well
        stopWaiting();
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
        awaitSecondClick();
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
