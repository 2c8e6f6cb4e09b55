#pragma once

#include <QFocusEvent>

/// The focus is only lent to a menu, whose commands may be meant for the field.
inline bool concernsMenu(const QFocusEvent& event)
{
    return event.reason() == Qt::PopupFocusReason || event.reason() == Qt::MenuBarFocusReason;
}
