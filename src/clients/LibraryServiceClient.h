/*
 * Declares the library as a set of replaceable operations: immediate answers, streams of changes
 * and tasks to await. A caller uses a member like a function, and the factory that made the client
 * decides what runs.
 */
#pragma once

#include "clients/Operation.h"
#include "praxion/PraxionLibraryService.h"

/// The signed-in user's library. Previews and tests get two sample titles.
struct LibraryServiceClient
{
    // Goes into the report of an operation without a function, such as "Unimplemented:
    // 'LibraryServiceClient.getBooks'".
    static constexpr auto clientName = "LibraryServiceClient";

    CLIENT_OPERATION(isValid, bool());
    CLIENT_OPERATION(bookCount, int());
    CLIENT_OPERATION(observeBookListChanged, Stream<>());
    CLIENT_OPERATION(observeBookActivity, Stream<QString>());
    CLIENT_OPERATION(observeBookListCategoryChanged, Stream<CategoryPtr>());
    CLIENT_OPERATION(observeRefusedFiles, Stream<QMap<QString, QString>>());
    // Tasks take their strings and pointers by value, since a task can outlive the variables of
    // the caller that started it.
    CLIENT_OPERATION(getCollections, Task<QList<CategoryPtr>>(LXCategoryKindEnum kind));
    CLIENT_OPERATION(addBook, Task<>(QString lxbid, CategoryPtr category));
    CLIENT_OPERATION(removeBook, Task<>(QString lxbid, CategoryPtr category));
    CLIENT_OPERATION(redeemCode, Task<QList<LXAssetRedemptionRecord>>(QString code));
    // A reference will do here, as the answer is ready when the call returns.
    CLIENT_OPERATION(getBook, BookPtr(const QString& path));
    CLIENT_OPERATION(scanForSideLoadedBooks, Task<>());
    CLIENT_OPERATION(refresh, Task<>(ProgressHandler progress));
    CLIENT_OPERATION(getBooks,
                     Task<QList<BookPtr>>(CategoryPtr, LXLibraryFilterEnum, LXLibrarySortOrderEnum));
    CLIENT_OPERATION(isBookInCategory, Task<bool>(QString lxbid, CategoryPtr category));
    CLIENT_OPERATION(search, Task<QList<LXBookSearchResults>>(QString query, QList<BookPtr>,
                                                              LXSearchOptionEnum, std::stop_token));

    static LibraryServiceClient liveValue();
    static LibraryServiceClient previewValue() { return testValue(); }
    static LibraryServiceClient testValue();
};
