/*
 * Declares a set of replaceable operations that keep and return recent searches, with one push and
 * one read each for contents, book and library searches.
 */
#pragma once

#include "clients/Operation.h"

#include <QStringList>

// A declaration is enough, since the operations take a Book only by reference.
class Book;

/// The signed-in user's recent searches. Without a sign-in there are none, and none are kept.
struct UserDataStoreClient
{
    static constexpr auto clientName = "UserDataStoreClient";

    CLIENT_OPERATION(recentTocSearches, QStringList(int max));
    CLIENT_OPERATION(pushTocSearch, void(const QString& query));
    // Book searches are kept with a book, so both this and recentBookSearches need one.
    CLIENT_OPERATION(pushBookSearch, void(const QString& query, const Book& book));
    CLIENT_OPERATION(pushLibraryContentSearch, void(const QString& query));
    CLIENT_OPERATION(recentBookSearches, QStringList(int max, const Book& book));
    CLIENT_OPERATION(recentLibraryContentSearches, QStringList(int max));

    static UserDataStoreClient liveValue();
    static UserDataStoreClient previewValue();
    static UserDataStoreClient testValue() { return {}; }
};
