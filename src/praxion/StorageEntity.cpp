/*
 * Reads and writes a tree of settings held in two tables: `entities` has a row for each node, with
 * its parent and name, and `attributes` has the typed values. A handle is just the store, a row id
 * and a name, so it caches no values and can outlive its row. `set` and `getOrCreateChild` insert
 * by selecting the entity's own row, and so add nothing once that row is gone.
 */
#include "praxion/StorageEntity.h"

#include "praxion/store/Store.h"

using sqlite::Database;

namespace {

constexpr qint64 rootId = 1;

/// How the store tells the types of values apart.
template <class T>
constexpr int typeTag = std::is_same_v<T, bool>      ? 0
                        : std::is_same_v<T, qint64>  ? 1
                        : std::is_same_v<T, double>  ? 2
                        : std::is_same_v<T, QString> ? 3
                                                     : 4;

} // namespace

StorageEntity::StorageEntity(std::shared_ptr<Store> store, qint64 id, QString name)
    : m_store(std::move(store)), m_id(id), m_name(std::move(name))
{}

StorageEntity StorageEntity::inMemory()
{
    return rootOf(std::make_shared<Store>(Store::inMemory));
}

StorageEntity StorageEntity::rootOf(std::shared_ptr<Store> store)
{
    return {std::move(store), rootId, {}};
}

template <class T>
T StorageEntity::get(const QString& key) const
{
    return m_store->read([&](Database& database) {
        // The type is part of the condition, so a value of another type is like a missing one.
        // After `setInt(5, "n")` the stored tag is 1; `getText("n")` asks for 3, finds no row and
        // returns an empty text.
        return database
            .value<T>("SELECT value FROM attributes WHERE entity = ? AND key = ? AND type = ?", m_id, key,
                      typeTag<T>)
            .value_or(T());
    });
}

// Through the handle of a removed entity, this stores nothing.
template <class T>
bool StorageEntity::set(const T& value, const QString& key) const
{
    int changed = 0;
    const bool written = m_store->write([&](Database& database) {
        changed = database.execute("REPLACE INTO attributes SELECT id, ?, ?, ? FROM entities WHERE id = ?",
                                   key, typeTag<T>, value, m_id);
    });
    // Both halves are needed: the write can succeed and yet insert no row, when the entity is
    // gone.
    return written && changed > 0;
}

bool StorageEntity::getBool(const QString& key) const
{
    return get<bool>(key);
}

qint64 StorageEntity::getInt(const QString& key) const
{
    return get<qint64>(key);
}

double StorageEntity::getFloat(const QString& key) const
{
    return get<double>(key);
}

QString StorageEntity::getText(const QString& key) const
{
    return get<QString>(key);
}

QByteArray StorageEntity::getBinary(const QString& key) const
{
    return get<QByteArray>(key);
}

bool StorageEntity::setBool(bool value, const QString& key) const
{
    return set(value, key);
}

bool StorageEntity::setInt(qint64 value, const QString& key) const
{
    return set(value, key);
}

bool StorageEntity::setFloat(double value, const QString& key) const
{
    return set(value, key);
}

bool StorageEntity::setText(const QString& value, const QString& key) const
{
    return set(value, key);
}

bool StorageEntity::setBinary(const QByteArray& value, const QString& key) const
{
    return set(value, key);
}

bool StorageEntity::hasAttribute(const QString& key) const
{
    return m_store->read([&](Database& database) {
        // No type is asked for, so this is true of a value of any type, and it tells a stored
        // false or zero from an absent one.
        return database.value<bool>("SELECT 1 FROM attributes WHERE entity = ? AND key = ?", m_id, key)
            .has_value();
    });
}

bool StorageEntity::removeAttribute(const QString& key) const
{
    // Deleted rows are not counted, so the answer is about the write alone and does not tell
    // whether the key existed.
    return m_store->write([&](Database& database) {
        database.execute("DELETE FROM attributes WHERE entity = ? AND key = ?", m_id, key);
    });
}

std::optional<StorageEntity> StorageEntity::getOrCreateChild(const QString& name) const
{
    if (name.isEmpty())
        return std::nullopt;
    if (auto existing = child(name))
        return existing;
    // The result of the write is left aside because the lookup after it decides: it finds no child
    // if the write failed or this entity's row is gone.
    m_store->write([&](Database& database) {
        database.execute("INSERT INTO entities (parent, name) SELECT id, ? FROM entities WHERE id = ?", name,
                         m_id);
    });
    return child(name);
}

std::optional<StorageEntity> StorageEntity::find(const QString& path) const
{
    // The whole path is tried as one name first, so a child named "a/b" wins over "b" under "a".
    // Otherwise the first name is split off: for "a/b/c", child "a" is asked for "b/c". A path
    // without a slash that names no child ends the search.
    if (auto direct = child(path))
        return direct;
    const qsizetype slash = path.indexOf('/');
    const auto first = slash < 0 ? std::nullopt : child(path.left(slash));
    return first ? first->find(path.mid(slash + 1)) : std::nullopt;
}

QList<StorageEntity> StorageEntity::children() const
{
    return m_store->read([&](Database& database) {
        QList<StorageEntity> found;
        for (const auto& row :
             database.query("SELECT id, name FROM entities WHERE parent = ? ORDER BY id", m_id))
            found.append({m_store, row.integer(0), row.text(1)});
        return found;
    });
}

int StorageEntity::childCount() const
{
    return int(children().size());
}

std::optional<StorageEntity> StorageEntity::getChild(int index) const
{
    const auto all = children();
    // With three children, 0 to 2 are valid, while -1 and 3 give none. The list is read anew on
    // each call, so removing a child shifts the indexes after it.
    return index >= 0 && index < all.size() ? std::optional(all[index]) : std::nullopt;
}

bool StorageEntity::removeChild(const QString& name) const
{
    return m_store->write([&](Database& database) {
        database.execute("DELETE FROM entities WHERE parent = ? AND name = ?", m_id, name);
    });
}

bool StorageEntity::clearStorageEntity() const
{
    return m_store->write([&](Database& database) {
        // The entity's own row in `entities` is left, so this handle can store values and children
        // again afterwards.
        database.execute("DELETE FROM entities WHERE parent = ?", m_id);
        database.execute("DELETE FROM attributes WHERE entity = ?", m_id);
    });
}

std::optional<StorageEntity> StorageEntity::child(const QString& name) const
{
    const auto id = m_store->read([&](Database& database) {
        return database.value<qint64>("SELECT id FROM entities WHERE parent = ? AND name = ?", m_id, name);
    });
    return id ? std::optional(StorageEntity(m_store, *id, name)) : std::nullopt;
}
