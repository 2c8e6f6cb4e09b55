#include "ui/support/DelayedFocus.h"

#include "ui/support/KeyboardAccess.h"

#include <QApplication>
#include <QKeyEvent>

namespace {

void focusIfVisible(QWidget* target)
{
    if (target->isVisible())
        target->setFocus(Qt::OtherFocusReason);
}

/// Lives until the wait is over or the user does something.
class EarlyTab : public QObject
{
public:
    EarlyTab(std::chrono::milliseconds wait, QWidget* target) : QObject(target), m_target(target)
    {
        qApp->installEventFilter(this);
        callAfter(wait, this, [this] { deleteLater(); });
    }

protected:
    /// The override comes before the window looks which of its controls the key is for.
    bool eventFilter(QObject*, QEvent* event) override
    {
        if (event->type() == QEvent::MouseButtonPress)
            end();
        if (event->type() != QEvent::ShortcutOverride)
            return false;
        const auto* key = static_cast<QKeyEvent*>(event);
        if (isModifierKey(key->key()))
            return false;
        if (key->keyCombination() == QKeyCombination(Qt::Key_Tab))
            focusIfVisible(m_target);
        end();
        return false;
    }

private:
    void end()
    {
        qApp->removeEventFilter(this);
        deleteLater();
    }

    QWidget* m_target;
};

} // namespace

void focusAfter(std::chrono::milliseconds wait, QWidget* target)
{
    moveFocusAfter(wait, target, [target] { focusIfVisible(target); });
}

void focusOpenedAfter(std::chrono::milliseconds wait, QWidget* target)
{
    focusAfter(wait, target);
    new EarlyTab(wait, target);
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
