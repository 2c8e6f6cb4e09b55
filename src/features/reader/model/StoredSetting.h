#pragma once

#include <QString>

#include <optional>

/// One `bool`, `int` or `float` in a child entity of the signed-in account's store. It caches nothing.
/// Without an account it reads as not set, and writes do nothing.
template <class T>
struct StoredSetting
{
    QString entityName;
    QString key;

    std::optional<T> value() const;
    void store(T value) const;
    void remove() const;
};
