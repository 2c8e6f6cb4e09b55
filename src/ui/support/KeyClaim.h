#pragma once

#include <QKeyEvent>

/// True for a letter, also for an emoji.
inline bool isLetterTyped(const QKeyEvent& event)
{
    constexpr Qt::KeyboardModifiers ofShortcuts = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    return !event.modifiers().testAnyFlags(ofShortcuts) && !event.text().trimmed().isEmpty()
           && QChar::isPrint(event.text().toUcs4().front());
}

/// True for a key that writes, and for what an input method writes or begins to compose.
inline bool isWriting(const QEvent& event)
{
    if (event.type() == QEvent::InputMethod) {
        const auto& written = static_cast<const QInputMethodEvent&>(event);
        return !written.preeditString().isEmpty() || !written.commitString().isEmpty();
    }
    if (event.type() != QEvent::KeyPress)
        return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    return isLetterTyped(key) || key.matches(QKeySequence::Paste);
}

/// For an event filter: answers an `InputMethodQuery` as if the widget took text. Not by the widget's
/// attribute, since leaving such a widget would end what has just begun.
inline bool offerInputMethod(QObject& widget, QEvent& query)
{
    widget.event(&query);
    static_cast<QInputMethodQueryEvent&>(query).setValue(Qt::ImEnabled, true);
    return true;
}

/// For a widget's `event()`: keeps `key` from shortcuts, from parents and from the widget's own handling,
/// and calls `act` as it goes down. Says whether the event is used up.
template <class Action>
bool claimKey(QEvent* event, Qt::Key key, Action act)
{
    if (event->type() != QEvent::KeyPress && event->type() != QEvent::ShortcutOverride)
        return false;
    const auto* press = static_cast<QKeyEvent*>(event);
    if ((press->key() == Qt::Key_Enter ? int(Qt::Key_Return) : press->key()) != key)
        return false;
    event->accept();
    if (event->type() == QEvent::KeyPress && !press->isAutoRepeat())
        act();
    return true;
}
