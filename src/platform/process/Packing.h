#pragma once

#include "platform/process/ProcessError.h"

#include <QDataStream>
#include <QIODevice>

#include <optional>
#include <tuple>
#include <type_traits>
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

/// Numbers are copied as they lie in memory: a page has thousands. Whoever receives them can't trust them, so
/// none may be a `bool` or an `enum`.
template <typename T>
requires std::is_trivially_copyable_v<T> QDataStream& operator<<(QDataStream& stream,
                                                                 const std::vector<T>& items)
{
    const auto size = int(items.size() * sizeof(T));
    stream << size;
    stream.writeRawData(reinterpret_cast<const char*>(items.data()), size);
    return stream;
}

template <typename T>
requires std::is_trivially_copyable_v<T> QDataStream& operator>>(QDataStream& stream, std::vector<T>& items)
{
    int size = 0;
    stream >> size;
    if (size < 0 || size > stream.device()->bytesAvailable()) {
        stream.setStatus(QDataStream::ReadCorruptData);
        return stream;
    }
    items.resize(size_t(size) / sizeof(T));
    stream.readRawData(reinterpret_cast<char*>(items.data()), int(items.size() * sizeof(T)));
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
