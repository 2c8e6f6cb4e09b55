#pragma once

#include "platform/process/ProcessError.h"

#include <QDataStream>
#include <QIODevice>

#include <optional>
#include <tuple>
#include <vector>

/// A struct that can be packed, since it has `static auto fields(auto& self) { return std::tie(...); }`.
template <typename T>
concept Packable = requires(T& value)
{
    T::fields(value);
};

template <Packable T>
QDataStream& operator<<(QDataStream& stream, const T& value)
{
    std::apply([&](const auto&... field) { (stream << ... << field); }, T::fields(value));
    return stream;
}

template <Packable T>
QDataStream& operator>>(QDataStream& stream, T& value)
{
    std::apply([&](auto&... field) { (stream >> ... >> field); }, T::fields(value));
    return stream;
}

template <typename T>
QDataStream& operator<<(QDataStream& stream, const std::vector<T>& items)
{
    stream << quint32(items.size());
    for (const T& item : items)
        stream << item;
    return stream;
}

template <typename T>
QDataStream& operator>>(QDataStream& stream, std::vector<T>& items)
{
    quint32 count = 0;
    stream >> count;
    for (items.clear(); items.size() < count && stream.status() == QDataStream::Ok;)
        stream >> items.emplace_back();
    return stream;
}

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
/// Qt reserves room for as many items as a QList claims to have, so a reply holds a std::vector instead.
template <typename... Values>
void unpack(const QByteArray& bytes, Values&... values)
{
    QDataStream stream(bytes);
    (stream >> ... >> values);
    if (stream.status() != QDataStream::Ok)
        throw ProcessError(ProcessError::Reason::Died, "The process sent a malformed message.");
}
