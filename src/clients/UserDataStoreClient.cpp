/*
 * Builds the client for recent searches, either over the signed-in user's data store or with fixed
 * sample answers. The live operations are given currentStore itself, so the store is asked for
 * when an operation runs and not when the client is built.
 */
#include "clients/UserDataStoreClient.h"

#include "clients/Forwarding.h"
#include "praxion/PraxionSession.h"
#include "praxion/Session.h"

namespace {

std::optional<UserDataStore> currentStore()
{
    return PraxionSession::shared().user().dataStore();
}

QStringList numbered(const QString& stem, int count)
{
    QStringList texts;
    // Counting starts at 1: the stem "TOC search " with a count of 5 gives "TOC search 1" to "TOC
    // search 5". A count of 0 gives an empty list.
    for (int number = 1; number <= count; ++number)
        texts << stem + QString::number(number);
    return texts;
}

} // namespace

UserDataStoreClient UserDataStoreClient::liveValue()
{
    UserDataStoreClient client;
    client.recentTocSearches = forwardTo(currentStore, &UserDataStore::recentTocSearches);
    client.pushTocSearch = forwardTo(currentStore, &UserDataStore::pushTocSearch);
    client.pushBookSearch = forwardTo(currentStore, &UserDataStore::pushBookSearch);
    client.pushLibraryContentSearch = forwardTo(currentStore, &UserDataStore::pushLibraryContentSearch);
    client.recentBookSearches = forwardTo(currentStore, &UserDataStore::recentBookSearches);
    client.recentLibraryContentSearches =
        forwardTo(currentStore, &UserDataStore::recentLibraryContentSearches);
    return client;
}

UserDataStoreClient UserDataStoreClient::previewValue()
{
    UserDataStoreClient client;
    // The sample lists are built here, before a caller has passed a max.
    client.recentTocSearches.answer(numbered("TOC search ", 5));
    client.recentLibraryContentSearches.answer(numbered("Recent Search ", 6));
    client.recentBookSearches.ignore();
    client.pushTocSearch.ignore();
    client.pushBookSearch.ignore();
    client.pushLibraryContentSearch.ignore();
    return client;
}
