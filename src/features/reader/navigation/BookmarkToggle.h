#pragma once

#include "platform/Job.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/popups/CornerMessageViewController.h"

class BookmarksViewModel;
class Popovers;
struct BookmarkViewModel;
class ReaderViewModel;

/// The button that shows whether the current page has a bookmark, and adds or removes it. Owned by the
/// navigation bar.
class BookmarkToggle : public TintedImageButton
{
    Q_OBJECT

public:
    explicit BookmarkToggle(ReaderViewModel& reader, QWidget* parent = nullptr);
    ~BookmarkToggle() override;

    /// Whether one was added.
    bool addBookmark();

    void setTipAnchor(QWidget* anchor) { m_tipAnchor = anchor; }

private:
    void toggleBookmark();
    void updateBookmarkButton();
    std::optional<BookmarkViewModel> bookmarkOfCurrentPage() const;
    Job<> showBookmarkHelp();
    void closeTip();

    ReaderViewModel& m_reader;
    const BookmarksViewModel& m_bookmarks;
    CornerMessageViewController m_cornerMessage;
    QPointer<QWidget> m_tipAnchor;
    QPointer<Popovers> m_tip;
};
