#pragma once

#include "clients/Operation.h"

#include <QVariant>

/// This device's preferences. Previews and tests each get a store in memory.
struct UserDefaultsClient
{
    static constexpr auto clientName = "UserDefaultsClient";

    CLIENT_OPERATION(getValue, QVariant(const QString& key));
    CLIENT_OPERATION(set, void(const QVariant& value, const QString& key));
    CLIENT_OPERATION(removeObject, void(const QString& key));
    CLIENT_OPERATION(data, std::optional<QByteArray>(const QString& key));

    static UserDefaultsClient liveValue();
    static UserDefaultsClient previewValue() { return testValue(); }
    static UserDefaultsClient testValue();
};
