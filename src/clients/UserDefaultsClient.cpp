/*
 * Builds a preferences client from one read and one write function, so that the device's store and
 * the in-memory store share the same rules for removal and for typed reads.
 */
#include "clients/UserDefaultsClient.h"

#include "platform/UserDefaults.h"

namespace {

UserDefaultsClient clientOver(std::function<QVariant(const QString&)> read,
                              std::function<void(const QString&, const QVariant&)> write)
{
    UserDefaultsClient client;
    client.getValue = read;
    // The client takes the value first, the store takes the key first.
    client.set = [write](const QVariant& value, const QString& key) { write(key, value); };
    // Removal writes an invalid QVariant. The in-memory store keeps the key with it, and a read
    // then gives the same as for a key that was never set.
    client.removeObject = [write](const QString& key) { write(key, {}); };
    client.data = [read](const QString& key) {
        const QVariant value = read(key);
        // Nothing is converted: a missing key and a stored QString both give nullopt.
        return value.typeId() == QMetaType::QByteArray ? std::optional(value.toByteArray()) : std::nullopt;
    };
    return client;
}

} // namespace

UserDefaultsClient UserDefaultsClient::liveValue()
{
    return clientOver(UserDefaults::value, UserDefaults::set);
}

UserDefaultsClient UserDefaultsClient::testValue()
{
    // Both lambdas hold this pointer, so a read sees earlier writes, and the hash lives as long as
    // either of them.
    const auto values = std::make_shared<QVariantHash>();
    return clientOver([values](const QString& key) { return values->value(key); },
                      [values](const QString& key, const QVariant& value) { values->insert(key, value); });
}
