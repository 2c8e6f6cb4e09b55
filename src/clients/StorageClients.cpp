/*
 * Builds the storage clients by pointing their operations at a StorageEntity. A live client is
 * given a function that finds the entity, not the entity itself: the root of the app storage, or
 * the child of that root named by the anonymous or the account guid. workOn wires the shared
 * operations to that function, and a factory may then add or replace operations of its own.
 */
#include "clients/StorageClients.h"

#include "clients/Forwarding.h"
#include "praxion/PraxionSession.h"
#include "praxion/Session.h"

namespace {

std::optional<StorageEntity> rootEntity()
{
    return PraxionSession::shared().appStorage();
}

std::optional<StorageEntity> anonymousEntity()
{
    return rootEntity()->getOrCreateChild(PraxionSession::shared().user().anonymousUserGuid());
}

std::optional<StorageEntity> accountEntity()
{
    // The guid is read at each lookup, so once another account is current, the next operation
    // works on that account's child.
    return rootEntity()->getOrCreateChild(PraxionSession::shared().user().lexoraUserGuid());
}

} // namespace

void StorageEntityOperations::workOn(const std::function<std::optional<StorageEntity>()>& entity)
{
    getBool = forwardTo(entity, &StorageEntity::getBool);
    setBool = forwardTo(entity, &StorageEntity::setBool);
    getInt = forwardTo(entity, &StorageEntity::getInt);
    setInt = forwardTo(entity, &StorageEntity::setInt);
    getText = forwardTo(entity, &StorageEntity::getText);
    setText = forwardTo(entity, &StorageEntity::setText);
    getFloat = forwardTo(entity, &StorageEntity::getFloat);
    setFloat = forwardTo(entity, &StorageEntity::setFloat);
    hasAttribute = forwardTo(entity, &StorageEntity::hasAttribute);
    removeAttribute = forwardTo(entity, &StorageEntity::removeAttribute);
    find = forwardTo(entity, &StorageEntity::find);
    getOrCreateChild = forwardTo(entity, &StorageEntity::getOrCreateChild);
    removeChild = forwardTo(entity, &StorageEntity::removeChild);
}

AnonymousUserStorageEntityClient AnonymousUserStorageEntityClient::liveValue()
{
    AnonymousUserStorageEntityClient client;
    client.workOn(anonymousEntity);
    client.clearStorageEntity.ignore();
    return client;
}

AnonymousUserStorageEntityClient AnonymousUserStorageEntityClient::testValue()
{
    AnonymousUserStorageEntityClient client;
    // inMemory runs once, when the lambda is made, so the operations of one client do not each
    // start with a new store.
    client.workOn([entity = StorageEntity::inMemory()] { return entity; });
    // These calls must follow workOn, which assigns find and getOrCreateChild as well and would
    // replace what is set here.
    client.find.ignore();
    client.getOrCreateChild.ignore();
    client.clearStorageEntity.ignore();
    return client;
}

LexoraUserStorageEntityClient LexoraUserStorageEntityClient::liveValue()
{
    LexoraUserStorageEntityClient client;
    client.workOn(accountEntity);
    return client;
}

AppStorageRootEntityClient AppStorageRootEntityClient::liveValue()
{
    AppStorageRootEntityClient client;
    client.workOn(rootEntity);
    // The binary pair is not among the operations that workOn assigns, so it is wired here to the
    // same root lookup.
    client.getBinary = forwardTo(rootEntity, &StorageEntity::getBinary);
    client.set = forwardTo(rootEntity, &StorageEntity::setBinary);
    return client;
}
