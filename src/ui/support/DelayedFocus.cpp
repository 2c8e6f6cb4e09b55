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
    QWidget* widget = container;
    do {
        if (container->isAncestorOf(widget) && (widget->focusPolicy() & Qt::TabFocus) && widget->isEnabled()
            && widget->isVisibleTo(container->window()))
            return widget;
        widget = widget->nextInFocusChain();
    } while (widget != container);
    return nullptr;
}
