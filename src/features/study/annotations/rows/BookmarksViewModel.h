#pragma once

#include "praxion/Book.h"
#include "state/RxViewModel.h"

class ViewerBookViewController;

/// One bookmark of a title: a cheap value, equal by its id.
struct BookmarkViewModel
{
    BookmarkViewModel(LXBookmarkCollection collection, LXBookmarkToken token, BookPtr book);

    LXBookmarkCollection collection;
    LXBookmarkToken token;
    BookPtr book;
    LXBookLocation location;

    QString chapterTitle() const { return book->chapterTitle(location); }

    /// Empty in a title without page labels.
    QString pageLabel() const;

    /// Whether the deletion was stored.
    bool remove() const { return collection.remove(token); }
    void logSelected() const;

    bool operator==(const BookmarkViewModel& other) const { return token == other.token; }
};

enum class BookmarksTypeEnum { bookmark, empty, unavailable };

/// A title's bookmarks in reading order. The title's view model makes it on first use, as a child.
class BookmarksViewModel : public RxViewModel
{
    Q_OBJECT

public:
    explicit BookmarksViewModel(BookPtr book);

    /// The list at once, and again after each change.
    Stream<QList<BookmarkViewModel>> itemsPublisher() const { return m_items; }
    BookmarksTypeEnum bookmarksType() const;

    /// Of the page that the view is on. Pages are told apart by their labels; where there is none, what
    /// is in sight together is one page.
    std::optional<BookmarkViewModel> bookmarkOnPage(const ViewerBookViewController& view) const;

private:
    const BookPtr m_book;
    Published<QList<BookmarkViewModel>> m_items;
};
