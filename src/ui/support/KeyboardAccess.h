#pragma once

#include "platform/Published.h"

/// Watches how the user is driving the program. Owned by the application object.
class KeyboardAccess : public QObject
{
public:
    static KeyboardAccess& shared();

    /// Full keyboard access: on from a navigation key until the next mouse press, and while a screen
    /// reader runs. Sent only when it changes.
    Published<bool> enabled;

    /// Grows with every key press and mouse press, so that deferred work can tell that the user has
    /// moved on.
    quint64 inputCount() const { return m_inputCount; }

    /// Whether a mouse button was pressed since the last key.
    bool followsClick() const { return m_followsClick; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    explicit KeyboardAccess(QObject* parent);
    void setNavigatingByKeyboard(bool navigating);

    quint64 m_inputCount = 0;
    bool m_followsClick = false;
};

/// Of those that only change what another key means.
bool isModifierKey(int key);

inline bool isFullKeyboardAccessEnabled()
{
    return KeyboardAccess::shared().enabled.value();
}
