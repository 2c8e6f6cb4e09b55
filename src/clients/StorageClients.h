#pragma once

#include "clients/Operation.h"
#include "praxion/StorageEntity.h"

/// The operations that the storage clients share, each on an entity that is looked up anew for the
/// call. Without the entity, reads are empty and writes do nothing.
struct StorageEntityOperations
{
    explicit StorageEntityOperations(const char* name) : clientName(name) {}

    const char* clientName;

    CLIENT_OPERATION(getBool, bool(const QString& key));
    CLIENT_OPERATION(setBool, void(bool value, const QString& key));
    CLIENT_OPERATION(getInt, qint64(const QString& key));
    CLIENT_OPERATION(setInt, void(qint64 value, const QString& key));
    CLIENT_OPERATION(getText, QString(const QString& key));
    CLIENT_OPERATION(setText, void(const QString& value, const QString& key));
    CLIENT_OPERATION(getFloat, double(const QString& key));
    CLIENT_OPERATION(setFloat, void(double value, const QString& key));
    CLIENT_OPERATION(hasAttribute, bool(const QString& key));
    CLIENT_OPERATION(removeAttribute, void(const QString& key));
    CLIENT_OPERATION(find, std::optional<StorageEntity>(const QString& path));
    CLIENT_OPERATION(getOrCreateChild, std::optional<StorageEntity>(const QString& name));
    CLIENT_OPERATION(removeChild, void(const QString& name));

protected:
    void workOn(const std::function<std::optional<StorageEntity>()>& entity);
};

/// Settings of this device, whoever is signed in. Previews and tests each get a store in memory.
struct AnonymousUserStorageEntityClient : StorageEntityOperations
{
    AnonymousUserStorageEntityClient() : StorageEntityOperations("AnonymousUserStorageEntityClient") {}

    /// Has no effect: the device's settings are never cleared as a whole.
    CLIENT_OPERATION(clearStorageEntity, void());

    static AnonymousUserStorageEntityClient liveValue();
    static AnonymousUserStorageEntityClient previewValue() { return testValue(); }
    static AnonymousUserStorageEntityClient testValue();
};

/// Settings of the signed-in account.
struct LexoraUserStorageEntityClient : StorageEntityOperations
{
    LexoraUserStorageEntityClient() : StorageEntityOperations("LexoraUserStorageEntityClient") {}

    static LexoraUserStorageEntityClient liveValue();
    static LexoraUserStorageEntityClient previewValue() { return {}; }
    static LexoraUserStorageEntityClient testValue() { return {}; }
};

/// The root of the storage, above the device's and the accounts' entities.
struct AppStorageRootEntityClient : StorageEntityOperations
{
    AppStorageRootEntityClient() : StorageEntityOperations("AppStorageRootEntityClient") {}

    CLIENT_OPERATION(getBinary, QByteArray(const QString& key));
    CLIENT_OPERATION(set, void(const QByteArray& value, const QString& key));

    static AppStorageRootEntityClient liveValue();
    static AppStorageRootEntityClient previewValue() { return {}; }
    static AppStorageRootEntityClient testValue() { return {}; }
};
