/*
 * Republishes a title's bookmarks as a list that is rebuilt whole each time the book reports a
 * change. Every entry carries its own collection, token and book, so it can describe or delete
 * itself without the view model. The state and the bookmark on the current page are worked out
 * from that list when asked for.
 */
#include "features/study/annotations/rows/BookmarksViewModel.h"

#include "core/AnalyticsLogger.h"
#include "praxion/ViewerBookViewController.h"
#include "state/PrintedPageLabel.h"

// A token that has no location in the collection gets a default one. `this->collection` is needed
// because the parameter has already been moved from.
BookmarkViewModel::BookmarkViewModel(LXBookmarkCollection collection, LXBookmarkToken token, BookPtr book)
    : collection(std::move(collection)), token(token), book(std::move(book)),
      location(this->collection.getBookLocation(token).value_or(LXBookLocation()))
{}

QString BookmarkViewModel::pageLabel() const
{
    return printedPageLabel(*book, location);
}

void BookmarkViewModel::logSelected() const
{
    logEvent(AnalyticsEvent::bookmark_select, {{"lxbid", book->id()}});
}

BookmarksViewModel::BookmarksViewModel(BookPtr book) : m_book(std::move(book))
{
    m_book->observeUserBookmarks().subscribe(this, [this](const LXBookmarkCollection& bookmarks) {
        QList<BookmarkViewModel> items;
        for (const LXBookmarkToken token : bookmarks.tokens())
            items.emplaceBack(bookmarks, token, m_book);
        m_items.set(items);
    });
}

BookmarksTypeEnum BookmarksViewModel::bookmarksType() const
{
    if (m_book->isSideLoaded())
        return BookmarksTypeEnum::unavailable;
    return m_items.value().isEmpty() ? BookmarksTypeEnum::empty : BookmarksTypeEnum::bookmark;
}

std::optional<BookmarkViewModel>
BookmarksViewModel::bookmarkOnPage(const ViewerBookViewController& view) const
{
    const LXBookLocation here = view.destination();
    const QString label = printedPageLabel(*m_book, here);
    const auto isHere = [&](const LXBookLocation& place) {
        return place == here || (view.isInSight(here) && view.isInSight(place));
    };
    // The first match in list order wins. With labels, two places on page "12" match even when
    // only one is in sight.
    for (const BookmarkViewModel& bookmark : m_items.value()) {
        if (label.isEmpty() ? isHere(bookmark.location) : bookmark.pageLabel() == label)
            return bookmark;
    }
    return std::nullopt;
}
