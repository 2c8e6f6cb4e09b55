#pragma once

#include <QString>

#include <memory>
#include <optional>

class Store;

/// A node in the persistent tree of settings: typed values by key, and named children in the order
/// of their creation. A cheap handle. A value that is absent, or of another type, reads as false,
/// zero or empty; a write answers whether it was stored.
class StorageEntity
{
public:
    /// The root of a tree of its own that is kept nowhere, for previews and tests.
    static StorageEntity inMemory();
    static StorageEntity rootOf(std::shared_ptr<Store> store);

    const QString& name() const { return m_name; }

    bool getBool(const QString& key) const;
    qint64 getInt(const QString& key) const;
    double getFloat(const QString& key) const;
    QString getText(const QString& key) const;
    QByteArray getBinary(const QString& key) const;

    bool setBool(bool value, const QString& key) const;
    bool setInt(qint64 value, const QString& key) const;
    bool setFloat(double value, const QString& key) const;
    bool setText(const QString& value, const QString& key) const;
    bool setBinary(const QByteArray& value, const QString& key) const;

    bool hasAttribute(const QString& key) const;
    bool removeAttribute(const QString& key) const;

    /// None for an empty name, or if the child cannot be stored.
    std::optional<StorageEntity> getOrCreateChild(const QString& name) const;

    /// The child of that name, or else the descendant at names joined by "/". Creates nothing.
    std::optional<StorageEntity> find(const QString& path) const;

    QList<StorageEntity> children() const;
    int childCount() const;
    std::optional<StorageEntity> getChild(int index) const;
    bool removeChild(const QString& name) const;

    /// Removes all values and children; the entity itself stays.
    bool clearStorageEntity() const;

    bool operator==(const StorageEntity&) const = default;

private:
    StorageEntity(std::shared_ptr<Store> store, qint64 id, QString name);

    template <class T>
    T get(const QString& key) const;
    template <class T>
    bool set(const T& value, const QString& key) const;
    std::optional<StorageEntity> child(const QString& name) const;

    std::shared_ptr<Store> m_store;
    qint64 m_id;
    QString m_name;
};
