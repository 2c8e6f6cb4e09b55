/*
 * Defines one PrintTo overload for each listed Qt type, with the text that QDebug gives for the
 * value.
 */
#pragma once

// Makes GoogleTest print Qt's values as text in its failure messages.

#include <QColor>
#include <QDateTime>
#include <QDebug>
#include <QRect>
#include <QUrl>

#include <ostream>

// GoogleTest finds PrintTo by argument-dependent lookup, so it must be in the type's own
// namespace, here the global one. Being inline lets several test files include it.
#define PELLORA_PRINT_WITH_QDEBUG(Type)                                                                      \
    inline void PrintTo(const Type& value, std::ostream* out)                                                \
    {                                                                                                        \
        *out << QDebug::toString(value).toStdString();                                                       \
    }

PELLORA_PRINT_WITH_QDEBUG(QByteArray)
PELLORA_PRINT_WITH_QDEBUG(QString)
PELLORA_PRINT_WITH_QDEBUG(QUrl)
PELLORA_PRINT_WITH_QDEBUG(QColor)
PELLORA_PRINT_WITH_QDEBUG(QDateTime)
PELLORA_PRINT_WITH_QDEBUG(QPoint)
PELLORA_PRINT_WITH_QDEBUG(QRect)
PELLORA_PRINT_WITH_QDEBUG(QSize)
