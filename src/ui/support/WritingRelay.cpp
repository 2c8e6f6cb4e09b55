#include "ui/support/WritingRelay.h"

#include "ui/support/KeyClaim.h"

#include <QApplication>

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

    const QWidget* control = QApplication::focusWidget();
    const auto focusText = m_focusText; // it may take the control away, and this with it
    focusText();
    QWidget* text = QApplication::focusWidget();
    if (!text || text == control)
        return false;
    QCoreApplication::sendEvent(text, event);
    return true;
}
