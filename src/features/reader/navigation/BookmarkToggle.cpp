/*
 * Shows whether the current page is bookmarked, and looks this up anew instead of keeping a flag.
 * Changes to the bookmarks, the location or what is in sight refresh the button. A press goes
 * through toggleBookmark(), which removes the bookmark it finds or else calls addBookmark(); the
 * latter can also be called directly, and then shows no tip about the workbook.
 */
#include "features/reader/navigation/BookmarkToggle.h"

#include "features/reader/model/ReaderViewModel.h"
#include "features/study/annotations/rows/BookmarksViewModel.h"
#include "platform/Announcements.h"
#include "state/BookState.h"
#include "ui/popups/TipBar.h"

BookmarkToggle::BookmarkToggle(ReaderViewModel& reader, QWidget* parent)
    : TintedImageButton(parent), m_reader(reader),
      m_bookmarks(*reader.bookViewModel->childViewModel<BookmarksViewModel>())
{
    setIconSize({18, 18});
    setBaseImage("IconsPL Refreshbookmark", Colors::PaletteBrandPrimary);
    setAltImage("bookmark", Colors::PaletteLightText);

    m_bookmarks.itemsPublisher().subscribe(this, [this] { updateBookmarkButton(); });
    reader.bookReaderDelegate.locationDidChange().subscribe(this, [this] { updateBookmarkButton(); });
    connect(&reader.navigationProtocol, &ViewerBookViewController::sightChanged, this,
            &BookmarkToggle::updateBookmarkButton);
    connect(this, &BasicButton::pressed, this, &BookmarkToggle::toggleBookmark);
}

std::optional<BookmarkViewModel> BookmarkToggle::bookmarkOfCurrentPage() const
{
    return m_bookmarks.bookmarkOnPage(m_reader.navigationProtocol);
}

bool BookmarkToggle::addBookmark()
{
    // toggleBookmark() comes here only when it has found no bookmark; this catches direct callers,
    // who may ask for a second one on the same page.
    if (bookmarkOfCurrentPage()) {
        m_cornerMessage.show(this, tr("Bookmark already exists."), tr("Try bookmarking a different page."));
    } else if (m_reader.navigationProtocol.makeUserBookmark()) {
        const QString label =
            printedPageLabel(*m_reader.bookViewModel->book, m_reader.navigationProtocol.destination());
        announceForAccessibility(label.isEmpty() ? tr("Bookmark added")
                                                 : tr("Bookmarked page %1").arg(label));
        return true;
    } else if (!m_reader.navigationProtocol.destination().isEmpty()) {
        m_cornerMessage.show(this, tr("The bookmark could not be saved."),
                             tr("Check that the disk has room."));
    }
    return false;
}

void BookmarkToggle::toggleBookmark()
{
    if (const auto existing = bookmarkOfCurrentPage(); !existing) {
        if (addBookmark())
            showBookmarkHelp();
    } else if (existing->remove()) {
        announceForAccessibility(tr("Bookmark removed"));
    } else {
        m_cornerMessage.show(this, tr("The bookmark could not be removed."),
                             tr("Check that the disk has room."));
    }
}

void BookmarkToggle::updateBookmarkButton()
{
    const bool isBookmarked = bookmarkOfCurrentPage().has_value();
    const QString name = isBookmarked ? tr("Remove Bookmark") : tr("Add Bookmark");
    // The accessible name doubles as the record of the state shown. If it already matches, the
    // images and the tooltip do too, and frequent location changes cost no repaint.
    if (name == accessibleName())
        return;
    setUsingBaseImage(isBookmarked);
    setToolTip(name);
    setAccessibleName(name);
}

Job<> BookmarkToggle::showBookmarkHelp()
{
    BookState state(m_reader.bookViewModel->bookid);
    if (state.hasSeenBookmarkTooltip())
        co_return;
    co_await untilTipIsWelcome(this);
    // Things may have changed during the wait: the workbook button may be gone or hidden, or
    // another bookmark's job may have shown the tip.
    if (!m_workbookButton || !m_workbookButton->isVisible() || state.hasSeenBookmarkTooltip())
        co_return;
    // Set only when the tip is about to appear, so that a tip withheld for want of a visible
    // button gets another chance with the next bookmark.
    state.setHasSeenBookmarkTooltip(true);
    TipBar::nearest(this)->showTip({.text = tr("Access a list of your bookmarks at anytime in the workbook."),
                                    .icon = "bookmarks",
                                    .iconColor = Colors::PaletteBrandPrimary});
}
