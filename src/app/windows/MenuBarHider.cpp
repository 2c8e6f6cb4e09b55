/*
 * Watches the window, its native window and the bar, and turns what they report into one question:
 * should the bar be showing? Outside full screen the layout places the bar and reveal() does
 * nothing.
 */
#include "app/windows/MenuBarHider.h"

#include <QLayout>
#include <QMenuBar>
#include <QMouseEvent>
#include <QWindow>

MenuBarHider::MenuBarHider(QMenuBar* bar) : QObject(bar), m_bar(bar), m_window(bar->window())
{
    m_window->installEventFilter(this);
    m_bar->installEventFilter(this);
    m_bar->setAutoFillBackground(true);
    connect(m_bar, &QMenuBar::hovered, this, [this] { reveal(true); });
}

bool MenuBarHider::eventFilter(QObject* watched, QEvent* event)
{
    const QEvent::Type type = event->type();
    if (watched == m_window && (type == QEvent::WindowStateChange || type == QEvent::Show))
        followWindowState();
    else if ((watched == m_window && type == QEvent::Resize)
             || (watched == m_bar && type == QEvent::FocusOut))
        reveal(m_bar->activeAction());
    else if (watched->isWindowType() && type == QEvent::MouseMove)
        followPointer(static_cast<QMouseEvent*>(event)->pos().y());
    else if (watched->isWindowType() && type == QEvent::KeyRelease && !m_bar->underMouse())
        reveal(m_bar->activeAction());
    return false;
}

void MenuBarHider::followWindowState()
{
    // Only the native window sees the pointer wherever it is.
    if (QWindow* native = m_window->windowHandle())
        native->installEventFilter(this);
    // In full screen the layout must let go of the bar, or it would keep reserving room for it and
    // undo the geometry set by reveal().
    m_window->layout()->setMenuBar(m_window->isFullScreen() ? nullptr : m_bar);
    m_window->layout()->invalidate();
    reveal(false);
}

void MenuBarHider::followPointer(int y)
{
    // A parked bar 24 high has its bottom at -1, so only y = 0, the top row, reveals it. Once
    // shown its bottom is 23, and it stays while y is at most 23 or a menu is active.
    reveal(m_bar->activeAction() || y <= std::max(0, m_bar->geometry().bottom()));
}

void MenuBarHider::reveal(bool revealed)
{
    if (!m_window->isFullScreen())
        return;
    const int height = m_bar->sizeHint().height();
    const QRect frame(0, revealed ? 0 : -height, m_window->width(), height);
    if (frame != m_bar->geometry()) {
        m_bar->setGeometry(frame);
        m_bar->raise();
    }
}
