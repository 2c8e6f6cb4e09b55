/*
 * Looks once a second whether a tip would disturb anyone, asking Qt afresh each time about
 * windows, focus and mouse buttons.
 */
#include "ui/popups/TipTiming.h"

#include "ui/popups/Popup.h"

#include <QApplication>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QTextEdit>

namespace {

constexpr auto lookInterval = 1s;

bool isTyping()
{
    const QWidget* focus = QApplication::focusWidget();
    return qobject_cast<const QLineEdit*>(focus) || qobject_cast<const QTextEdit*>(focus)
           || qobject_cast<const QPlainTextEdit*>(focus);
}

/// Also in the window that `view`'s own floats above.
bool hasPopupAround(const QWidget* view)
{
    const QWidget* window = view->window();
    // Goes from each window to its parent window until one has no parent, so a popup open in any
    // of them counts.
    return std::ranges::any_of(window->findChildren<Popup*>(Qt::FindDirectChildrenOnly), &Popup::isOpen)
           || (window->parentWidget() && hasPopupAround(window->parentWidget()));
}

bool isTipWelcome(const QWidget* view)
{
    return view->isVisible() && QApplication::activeWindow() == view->window()
           && !QApplication::activePopupWidget() && !QApplication::activeModalWidget() && !isTyping()
           && QApplication::mouseButtons() == Qt::NoButton && !hasPopupAround(view);
}

} // namespace

Job<> untilTipIsWelcome(const QWidget* view)
{
    // The first look comes before any wait. `view` has to outlive the waiting, since each look
    // reads it again.
    while (!isTipWelcome(view))
        co_await delay(lookInterval);
}
