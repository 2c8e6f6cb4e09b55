#pragma once

#include "state/UserBookmarkEventsObserver.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/popups/CornerMessageViewController.h"

class Popovers;
class ReaderViewModel;

/// The button that shows whether the current page has a bookmark, and adds or removes it. Pages are told
/// apart by their labels; where there is none, by the exact place. Owned by the navigation bar.
class BookmarkToggle : public TintedImageButton
{
    Q_OBJECT

public:
    explicit BookmarkToggle(ReaderViewModel& reader, QWidget* parent = nullptr);
    ~BookmarkToggle() override;

    /// Whether one was added.
    bool addBookmark();
    std::optional<QString> pageLabelIfNotBookmarked() const;

    void setTipAnchor(QWidget* anchor) { m_tipAnchor = anchor; }

private:
    void toggleBookmark();
    void updateBookmarkButton();
    QString labelAt(const std::optional<LXBookLocation>& location) const;
    QList<LXBookmarkToken> bookmarksOfCurrentPage() const;
    void showBookmarkHelp();
    void closeTip();

    ReaderViewModel& m_reader;
    UserBookmarkEventsObserver m_observer;
    LXBookmarkCollection m_bookmarks;
    CornerMessageViewController m_cornerMessage;
    QPointer<QWidget> m_tipAnchor;
    QPointer<Popovers> m_tip;
};
