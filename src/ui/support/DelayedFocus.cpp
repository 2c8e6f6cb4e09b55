#include "ui/support/DelayedFocus.h"

#include "ui/support/KeyboardAccess.h"

#include <QWidget>

void focusAfter(std::chrono::milliseconds wait, QWidget* target)
{
    moveFocusAfter(wait, target, [target] {
        if (target->isVisible())
            target->setFocus(Qt::OtherFocusReason);
    });
}

void moveFocusAfter(std::chrono::milliseconds wait, const QObject* owner, std::function<void()> move)
{
    callAfter(wait, owner, [inputs = KeyboardAccess::shared().inputCount(), move = std::move(move)] {
        if (KeyboardAccess::shared().inputCount() == inputs)
            move();
    });
}

QWidget* firstFocusableIn(QWidget* container)
{
    // From the window on: a container needn't stand before its content in the Tab order.
    QWidget* const start = container->window();
    QWidget* widget = start;
    do {
        if (container->isAncestorOf(widget) && (widget->focusPolicy() & Qt::TabFocus) && widget->isEnabled()
            && widget->isVisibleTo(start))
            return widget;
        widget = widget->nextInFocusChain();
    } while (widget != start);
    return nullptr;
}
