#pragma once

#include <QGuiApplication>
#include <QInputMethodQueryEvent>

/// What has been written where the keyboard is, also in a field of a web page; empty where none is written.
inline QString textInFocus()
{
    QInputMethodQueryEvent query(Qt::ImSurroundingText);
    if (QObject* focus = QGuiApplication::focusObject())
        QCoreApplication::sendEvent(focus, &query);
    return query.value(Qt::ImSurroundingText).toString();
}
