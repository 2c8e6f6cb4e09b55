#pragma once

#include "platform/process/ProcessError.h"

#include <QDataStream>
#include <QIODevice>

/// Values as the bytes of a message.
template <typename... Values>
QByteArray pack(const Values&... values)
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    (stream << ... << values);
    return bytes;
}

/// The reverse of `pack`. Throws ProcessError if the message is too short for them.
///
/// Qt reserves room for as many items as a QList claims to have, so a reply should hold none: read its
/// items one by one until the stream ends, or send them as the bytes of a QByteArray.
template <typename... Values>
void unpack(const QByteArray& bytes, Values&... values)
{
    QDataStream stream(bytes);
    (stream >> ... >> values);
    if (stream.status() != QDataStream::Ok)
        throw ProcessError(ProcessError::Reason::Died, "The process sent a malformed message.");
}
