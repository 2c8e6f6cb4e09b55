#pragma once

#include <QKeyEvent>

/// True for a letter.
inline bool isLetterTyped(const QKeyEvent& event)
{
    constexpr Qt::KeyboardModifiers ofShortcuts = Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    return !event.modifiers().testAnyFlags(ofShortcuts) && !event.text().trimmed().isEmpty()
           && event.text().front().isPrint();
}

/// True for a key that writes: on a button, it was meant for the text that the student has just left.
inline bool isWriting(const QKeyEvent& event)
{
    return isLetterTyped(event) || event.matches(QKeySequence::Paste);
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
