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

bool isTipWelcome(const QWidget* view)
{
    return view->isVisible() && QApplication::activeWindow() == view->window()
           && !QApplication::activePopupWidget() && !QApplication::activeModalWidget() && !isTyping()
           && QApplication::mouseButtons() == Qt::NoButton
           && std::ranges::none_of(view->window()->findChildren<Popup*>(Qt::FindDirectChildrenOnly),
                                   &Popup::isOpen);
}

} // namespace

Job<> untilTipIsWelcome(const QWidget* view)
{
    while (!isTipWelcome(view))
        co_await delay(lookInterval);
}
