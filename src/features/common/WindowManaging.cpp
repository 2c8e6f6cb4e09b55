/*
 * Reduces the various ways of opening a title to one request for internalOpenBook(). A null title
 * stops in openBook(), so lookups by id need no check of their own.
 */
#include "features/common/WindowManaging.h"

void WindowManaging::openBook(const BookViewModelPtr& book, const OpenBookRequest& request)
{
    if (book)
        internalOpenBook(book, request);
}

void WindowManaging::openBookAtLocation(const BookViewModelPtr& book, const LXLink& link)
{
    openBook(book, {.link = link});
}

void WindowManaging::openBookAtLocationWithQuery(const BookViewModelPtr& book,
                                                 std::optional<LXBookLocation> location,
                                                 std::optional<QString> query)
{
    // A query also opens the search panel.
    const auto panel = query ? std::optional(TrailingPanelType::search) : std::nullopt;
    openBook(book, {.location = std::move(location), .searchQuery = std::move(query), .panelType = panel});
}

void WindowManaging::openBookWithId(const QString& bookId)
{
    openBook(findBookViewModel(bookId));
}

void WindowManaging::downloadOrOpenBookWithId(const QString& bookId)
{
    const BookViewModelPtr book = findBookViewModel(bookId);
    // A missing title is only downloaded, not opened afterwards. An unknown id goes to openBook(),
    // which ignores null.
    if (book && !book->isOnDevice())
        book->downloadAsset();
    else
        openBook(book);
}
