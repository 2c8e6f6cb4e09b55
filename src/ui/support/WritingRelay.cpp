#include "ui/support/WritingRelay.h"

#include "ui/support/KeyClaim.h"

#include <QCoreApplication>
#include <QPointer>

WritingRelay::WritingRelay(QObject* parent, const QWidgetList& controls, std::function<void()> focusText)
    : QObject(parent), m_focusText(std::move(focusText))
{
    for (QWidget* control : controls) {
        if (!control->testAttribute(Qt::WA_InputMethodEnabled))
            control->installEventFilter(this);
    }
}

bool WritingRelay::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::InputMethodQuery)
        return offerInputMethod(*watched, *event);
    if (!isWriting(*event))
        return false;

    const QPointer window = static_cast<QWidget*>(watched)->window(); // a sheet may have yet to become active
    const QWidget* control = window->focusWidget();
    const auto focusText = m_focusText; // it may take the control away, and this with it
    focusText();
    QWidget* text = window ? window->focusWidget() : nullptr;
    if (!text || text == control)
        return false;
    QCoreApplication::sendEvent(text, event);
    return true;
}
