#include "platform/Composition.h"

#include "platform/ApplicationFilter.h"

#include <QApplication>
#include <QInputMethodEvent>

namespace {

/// An input method hands the key on right after the text.
constexpr std::chrono::milliseconds endingKeyWait{100};

/// The input method shows its list there. Qt doesn't notice when the panel around a text moves or scrolls.
void tellPlaceOf(const QObject* text)
{
    const auto* widget = qobject_cast<const QWidget*>(text);
    if (!widget)
        return;
    const QPoint place = widget->mapTo(widget->window(), QPoint());
    QGuiApplication::inputMethod()->setInputItemTransform(QTransform::fromTranslate(place.x(), place.y()));
}

} // namespace

void Composition::follow()
{
    filterApplicationEvents<Composition>();
}

bool Composition::eventFilter(QObject* watched, QEvent* event)
{
    switch (event->type()) {
    case QEvent::InputMethod:
        // A web view hands the event on to a part of itself.
        if (watched != QGuiApplication::focusObject())
            return false;
        m_text = watched;
        tellPlaceOf(watched);
        return isEcho(static_cast<const QInputMethodEvent&>(*event));
    case QEvent::KeyPress:
        m_ended.clear();
        [[fallthrough]];
    case QEvent::ShortcutOverride:
        if (static_cast<QKeyEvent*>(event)->key() != Qt::Key_Escape)
            m_endingKey = {};
        if (m_endingKey.hasExpired() || !m_text) // its window may have closed
            return false;
        event->accept();
        return true;
    case QEvent::MouseButtonPress:
        end();
        return false;
    case QEvent::FocusAboutToChange:
        return hasMovedOn();
    default:
        return false;
    }
}

void Composition::end()
{
    if (m_composed.isEmpty())
        return;
    QGuiApplication::inputMethod()->commit();
    if (m_composed.isEmpty() || !m_text)
        return;
    // The input method has gone away.
    QInputMethodEvent event;
    event.setCommitString(std::exchange(m_composed, {}));
    QCoreApplication::sendEvent(m_text, &event);
    m_ended = event.commitString();
}

/// What is typed right after a click in a menu goes into the text which that opens, and so does the rest of
/// it. Qt would end the composition as the menu's window closes.
bool Composition::hasMovedOn() const
{
    return !m_composed.isEmpty() && m_text && m_text->isWidgetType() && m_text != QApplication::focusWidget();
}

/// When Qt ends a composition, it writes the text itself and then resets the input method, and some write it
/// once more for that: into whatever has the focus by now.
bool Composition::isEcho(const QInputMethodEvent& event)
{
    const QString& written = event.commitString();
    if (!written.isEmpty()) {
        if (written == std::exchange(m_ended, {}))
            return true;
        if (written == m_composed)
            m_ended = written;
    } else if (!event.preeditString().isEmpty()) {
        m_ended.clear();
    }
    if (!std::exchange(m_composed, event.preeditString()).isEmpty() && m_composed.isEmpty())
        m_endingKey.setRemainingTime(endingKeyWait);
    return false;
}
