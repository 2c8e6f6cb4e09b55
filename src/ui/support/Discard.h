#pragma once

#include <QWidget>

/// Takes a view away at once but deletes it on a later turn, since one of its own controls may be what
/// asked for that. Does nothing for none.
inline void discard(QWidget* view)
{
    if (!view)
        return;
    view->hide();
    view->deleteLater();
}
