#pragma once

#include <QAccessible>

/// While it lives, screen readers are told of no change. For filling a field that is about to get the focus:
/// one that hears first that the field's caret has moved goes there without saying so.
class UnreportedChanges
{
    Q_DISABLE_COPY_MOVE(UnreportedChanges)

public:
    UnreportedChanges() : m_previous(QAccessible::installUpdateHandler([](QAccessibleEvent*) {})) {}
    ~UnreportedChanges() { QAccessible::installUpdateHandler(m_previous); }

private:
    QAccessible::UpdateHandler m_previous;
};
