#include "ui/support/WritingRelay.h"

#include "ui/support/KeyClaim.h"

#include <QCoreApplication>
#include <QPointer>

namespace {

/// Japanese input methods write a wide space for the key that presses a button.
bool isSpaceWritten(const QEvent& event)
{
    if (event.type() != QEvent::InputMethod)
        return false;
    const QString& written = static_cast<const QInputMethodEvent&>(event).commitString();
    return !written.isEmpty() && written.trimmed().isEmpty();
}

void pressSpace(QPointer<QObject> control)
{
    for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent key(type, Qt::Key_Space, Qt::NoModifier, " ");
        if (control)
            QCoreApplication::sendEvent(control, &key);
    }
}

} // namespace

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
    if (isSpaceWritten(*event)) {
        pressSpace(watched);
        return true;
    }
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
