#include "features/reader/navigation/BookmarkToggle.h"

#include "features/reader/model/ReaderViewModel.h"
#include "platform/Announcements.h"
#include "state/BookState.h"
#include "ui/popups/InfoViewController.h"
#include "ui/popups/Popovers.h"

namespace {

constexpr auto tipTime = 5s;

} // namespace

BookmarkToggle::BookmarkToggle(ReaderViewModel& reader, QWidget* parent)
    : TintedImageButton(parent), m_reader(reader), m_observer(reader.bookViewModel->book)
{
    setIconSize({18, 18});
    setBaseImage("IconsPL Refreshbookmark", Colors::PaletteBrandPrimary);
    setAltImage("bookmark", Colors::PaletteLightText);

    m_observer.bookmarks().subscribe(this, [this](const std::optional<LXBookmarkCollection>& bookmarks) {
        m_bookmarks = bookmarks.value_or(LXBookmarkCollection());
        updateBookmarkButton();
    });
    reader.bookReaderDelegate.locationDidChange().subscribe(this, [this] { updateBookmarkButton(); });
    connect(this, &BasicButton::pressed, this, &BookmarkToggle::toggleBookmark);
}

BookmarkToggle::~BookmarkToggle()
{
    closeTip();
}

QString BookmarkToggle::labelAt(const std::optional<LXBookLocation>& location) const
{
    return printedPageLabel(*m_reader.bookViewModel->book, location);
}

QList<LXBookmarkToken> BookmarkToggle::bookmarksOfCurrentPage() const
{
    const LXBookLocation here = m_reader.navigationProtocol.currentLocation();
    const QString label = labelAt(here);
    QList<LXBookmarkToken> found = m_bookmarks.tokens();
    found.removeIf([&](LXBookmarkToken bookmark) {
        const auto location = m_bookmarks.getBookLocation(bookmark);
        return label.isEmpty() ? location != here : labelAt(location) != label;
    });
    return found;
}

std::optional<QString> BookmarkToggle::pageLabelIfNotBookmarked() const
{
    if (!bookmarksOfCurrentPage().isEmpty())
        return std::nullopt;
    return labelAt(m_reader.navigationProtocol.currentLocation());
}

bool BookmarkToggle::addBookmark()
{
    const auto label = pageLabelIfNotBookmarked();
    if (!label) {
        m_cornerMessage.show(this, tr("Bookmark already exists."), tr("Try bookmarking a different page."));
    } else if (m_reader.navigationProtocol.makeUserBookmark()) {
        announceForAccessibility(label->isEmpty() ? tr("Bookmark added")
                                                  : tr("Bookmarked page %1").arg(*label));
        return true;
    } else if (!m_reader.navigationProtocol.currentLocation().isEmpty()) {
        m_cornerMessage.show(this, tr("The bookmark could not be saved."),
                             tr("Check that the disk has room."));
    }
    return false;
}

void BookmarkToggle::toggleBookmark()
{
    const LXBookmarkCollection bookmarks = m_bookmarks; // a removal replaces the member
    if (const auto existing = bookmarksOfCurrentPage(); existing.isEmpty()) {
        if (addBookmark())
            showBookmarkHelp();
    } else if (bookmarks.remove(existing.first())) {
        announceForAccessibility(tr("Bookmark removed"));
    } else {
        m_cornerMessage.show(this, tr("The bookmark could not be removed."),
                             tr("Check that the disk has room."));
    }
}

void BookmarkToggle::updateBookmarkButton()
{
    const bool isBookmarked = !bookmarksOfCurrentPage().isEmpty();
    const QString name = isBookmarked ? tr("Remove Bookmark") : tr("Add Bookmark");
    if (name == accessibleName())
        return;
    setUsingBaseImage(isBookmarked);
    setToolTip(name);
    setAccessibleName(name);
}

void BookmarkToggle::showBookmarkHelp()
{
    BookState state(m_reader.bookViewModel->bookid);
    if (!m_tipAnchor || !m_tipAnchor->isVisible() || state.hasSeenBookmarkTooltip())
        return;
    state.setHasSeenBookmarkTooltip(true);

    const QString text = tr("Access a list of your bookmarks at anytime in the workbook.");
    m_tip = new Popovers(new InfoViewController(text, "bookmarks"),
                         {.style = PopoversStyle::AppDefined, .sourceView = m_tipAnchor});
    m_tip->show();
    announceForAccessibility(text);
    callAfter(tipTime, this, [this] { closeTip(); });
}

void BookmarkToggle::closeTip()
{
    if (m_tip)
        m_tip->closePopup();
}
