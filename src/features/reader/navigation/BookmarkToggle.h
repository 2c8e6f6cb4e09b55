#pragma once

#include "platform/Job.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/popups/CornerMessageViewController.h"

class BookmarksViewModel;
struct BookmarkViewModel;
class ReaderViewModel;

/// The button that shows whether the current page has a bookmark, and adds or removes it. Owned by the
/// navigation bar.
class BookmarkToggle : public TintedImageButton
{
    Q_OBJECT

public:
    explicit BookmarkToggle(ReaderViewModel& reader, QWidget* parent = nullptr);

    /// Whether one was added.
    bool addBookmark();

    /// The tip after a title's first bookmark tells of it. There is none while it is absent or hidden.
    void setWorkbookButton(QWidget* button) { m_workbookButton = button; }

private:
    void toggleBookmark();
    void updateBookmarkButton();
    std::optional<BookmarkViewModel> bookmarkOfCurrentPage() const;
    Job<> showBookmarkHelp();

    ReaderViewModel& m_reader;
    const BookmarksViewModel& m_bookmarks;
    CornerMessageViewController m_cornerMessage;
    QPointer<QWidget> m_workbookButton;
};
