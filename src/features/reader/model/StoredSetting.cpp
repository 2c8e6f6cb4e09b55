/*
 * Reads, writes and removes one typed attribute in a named child of the account's storage entity.
 * Each call looks the entity up afresh and checks that there is one.
 */
#include "features/reader/model/StoredSetting.h"

#include "clients/StorageClients.h"
#include "platform/Dependencies.h"

namespace {

std::optional<StorageEntity> accountEntity(const QString& name)
{
    return dependency<LexoraUserStorageEntityClient>().getOrCreateChild(name);
}

} // namespace

template <class T>
std::optional<T> StoredSetting<T>::value() const
{
    const auto entity = accountEntity(entityName);
    // Asked first, so that a stored false or 0 stays distinct from no setting.
    if (!entity || !entity->hasAttribute(key))
        return std::nullopt;
    // Chosen at compile time; a T other than bool or int takes the float branch.
    if constexpr (std::same_as<T, bool>)
        return entity->getBool(key);
    else if constexpr (std::same_as<T, int>)
        return int(entity->getInt(key));
    else
        return float(entity->getFloat(key));
}

template <class T>
void StoredSetting<T>::store(T value) const
{
    const auto entity = accountEntity(entityName);
    if (!entity)
        return;
    if constexpr (std::same_as<T, bool>)
        entity->setBool(value, key);
    else if constexpr (std::same_as<T, int>)
        entity->setInt(value, key);
    else
        entity->setFloat(value, key);
}

template <class T>
void StoredSetting<T>::remove() const
{
    if (const auto entity = accountEntity(entityName))
        entity->removeAttribute(key);
}

// The member definitions are in this source file, so a T that is not instantiated here fails to
// link.
template struct StoredSetting<bool>;
template struct StoredSetting<int>;
template struct StoredSetting<float>;
