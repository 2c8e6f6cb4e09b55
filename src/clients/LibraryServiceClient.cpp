/*
 * Connects the library operations to member functions of one constant service object, or, for
 * tests, to fixed answers that never touch it. A new operation needs a line in both factories, as
 * one without a function reports each call.
 */
#include "clients/LibraryServiceClient.h"

#include "clients/MockBook.h"

namespace {

// Lives as long as the tasks that are started on it.
const PraxionLibraryService service;

} // namespace

LibraryServiceClient LibraryServiceClient::liveValue()
{
    LibraryServiceClient client;
    // `std::bind_front` stores the address of the service, not a copy, so copies of the client
    // still share one object. The caller's arguments follow that address in the call.
    client.isValid = std::bind_front(&PraxionLibraryService::isValid, &service);
    client.bookCount = std::bind_front(&PraxionLibraryService::bookCount, &service);
    client.observeBookListChanged = std::bind_front(&PraxionLibraryService::observeBookListChanged, &service);
    client.observeBookActivity = std::bind_front(&PraxionLibraryService::observeBookActivity, &service);
    client.observeBookListCategoryChanged =
        std::bind_front(&PraxionLibraryService::observeBookListCategoryChanged, &service);
    client.observeRefusedFiles = std::bind_front(&PraxionLibraryService::observeRefusedFiles, &service);
    client.getCollections = std::bind_front(&PraxionLibraryService::getCollections, &service);
    client.addBook = std::bind_front(&PraxionLibraryService::addBook, &service);
    client.removeBook = std::bind_front(&PraxionLibraryService::removeBook, &service);
    client.redeemCode = std::bind_front(&PraxionLibraryService::redeemCode, &service);
    // The lookup is by path, not by the id that `addBook` and `removeBook` take.
    client.getBook = std::bind_front(&PraxionLibraryService::getBookForPath, &service);
    client.scanForSideLoadedBooks = std::bind_front(&PraxionLibraryService::scanForSideLoadedBooks, &service);
    client.refresh = std::bind_front(&PraxionLibraryService::refresh, &service);
    client.getBooks = std::bind_front(&PraxionLibraryService::getBooks, &service);
    client.isBookInCategory = std::bind_front(&PraxionLibraryService::isBookInCategory, &service);
    client.search = std::bind_front(&PraxionLibraryService::search, &service);
    return client;
}

// Ignored operations give empty results without a report. They don't agree with the sample lists:
// `bookCount` says 0 while `getBooks` gives two titles, and `isValid` says false.
LibraryServiceClient LibraryServiceClient::testValue()
{
    LibraryServiceClient client;
    client.isValid.ignore();
    client.bookCount.ignore();
    client.observeBookListChanged.ignore();
    client.observeBookActivity.ignore();
    client.observeBookListCategoryChanged.ignore();
    client.observeRefusedFiles.ignore();
    client.addBook.ignore();
    client.removeBook.ignore();
    client.redeemCode.ignore();
    client.getBook.ignore();
    client.scanForSideLoadedBooks.ignore();
    client.refresh.ignore();
    client.isBookInCategory.ignore();
    client.search.ignore();
    client.getCollections.answer(QList<CategoryPtr>{std::make_shared<MockLXCategory>()});
    // Both books are made here, once, each with its own random id. Every call then gives the same
    // two, whatever category, filter or order is asked for, so ids stay the same within a client
    // but differ between clients.
    client.getBooks.answer(QList<BookPtr>{std::make_shared<MockBook>(), std::make_shared<MockBook>()});
    return client;
}
