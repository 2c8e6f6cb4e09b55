/*
 * Shows a shelf's books as a grid of cards and keeps the selection tied to a book rather than to a
 * position. reloadGrid() finds the selected book again in each new list, while hideEvent() and
 * showEvent() put the selection away and bring it back through m_left. The index paths refer to
 * m_books, so that list and the one in the data source are replaced together.
 */
#include "features/library/shelves/AppkitLibraryViewController.h"

#include "features/library/model/LibraryActions.h"
#include "features/library/shelves/GridViewDataSource.h"
#include "ui/lists/CollectionFlowLayout.h"

#include <QHideEvent>

namespace {

constexpr int narrowestGap = 10;
constexpr int widestGap = 48;
constexpr int lineSpacing = 12;

CollectionFlowLayout* makeLayout()
{
    return new CollectionFlowLayout({.itemSize = BookCardViewItem::cardSize,
                                     .minimumInteritemSpacing = narrowestGap,
                                     .minimumLineSpacing = lineSpacing,
                                     .sectionInset = {}});
}

} // namespace

AppkitLibraryViewController::AppkitLibraryViewController(QString name, LibraryActions& library,
                                                         BookOptionsMenuCoordinator& optionsMenu,
                                                         QWidget* parent)
    : LXCollectionView(makeLayout(), parent), m_name(std::move(name)), m_library(library),
      m_source(new GridViewDataSource(*this, library, optionsMenu,
                                      library.switches.showExpirationBadging
                                          ? BookCardViewItem::Remark::Expiry
                                          : BookCardViewItem::Remark::None))
{
    setBackgroundColor(Colors::PaletteTOCBackground);
    setGrowsToFit(true);
}

void AppkitLibraryViewController::reloadGrid(const BookList& books)
{
    // Both are read before the reload, because the index and the card belong to the old list.
    const std::optional<IndexPath> selection = selectedIndexPath();
    const bool wasInSight = selection && !itemAt(*selection)->visibleRegion().isEmpty();
    const BookList former = std::exchange(m_books, books);
    // A book that is no longer listed gives -1.
    const int found = selection ? int(books.indexOf(former.value(selection->item))) : -1;
    if (found >= 0)
        moveSelectedItem({found});
    m_source->setBookList(books);
    setAccessibleName(tr("%1 (%2)").arg(m_name, QString::number(books.size())));

    if (!selection || books.isEmpty())
        return;
    // If item 3 of 5 is removed, four books remain and the selection goes to clamp(2, 0, 3) = 2.
    // If item 0 is removed, the result is 0 again, which equals the old position, and the method
    // stops below.
    const IndexPath wanted{found >= 0 ? found : std::clamp(selection->item - 1, 0, int(books.size()) - 1)};
    if (wanted == *selection)
        return;
    // The page follows the selected card only if it could be seen before, so a reload does not
    // make the page jump for someone who has scrolled away from it.
    if (wasInSight) {
        QCoreApplication::sendPostedEvents(nullptr, QEvent::LayoutRequest); // makes the page tall enough
        scrollToItem(wanted);
    }
    select(wanted);
}

int AppkitLibraryViewController::widthFilledIn(int room)
{
    const int cardWidth = BookCardViewItem::cardSize.width();
    // The last column needs no gap after it, hence the extra gap added to the room. With cards 150
    // wide, a room of 400 gives 410 / 160 = 2 columns.
    const int columns = (room + narrowestGap) / (cardWidth + narrowestGap);
    // Those 2 columns fill at most 2 * (150 + 48) - 48 = 348 of the 400. Below two columns there
    // is no gap to limit, so the whole room is used.
    return columns < 2 ? room : std::min(room, columns * (cardWidth + widestGap) - widestGap);
}

void AppkitLibraryViewController::showEvent(QShowEvent* event)
{
    LXCollectionView::showEvent(event);
    // Keys are again meant for the title that was opened, wherever it is now.
    if (const int index = int(m_books.indexOf(std::exchange(m_left, nullptr))); index >= 0)
        select({index});
    if (LibraryViewModel_V2* model = m_library.libraryViewModel())
        model->refreshFavorites.send();
}

void AppkitLibraryViewController::hideEvent(QHideEvent* event)
{
    LXCollectionView::hideEvent(event);
    // A spontaneous event comes from the window system, as when the window is minimized; the
    // selection then stays as it is.
    if (event->spontaneous())
        return;
    const bool hadFocus = isAncestorOf(window()->focusWidget());
    // Read before deselectAll() clears it. The book is kept instead of its index, since the list
    // may change while the grid is hidden.
    const auto left = hadFocus ? selectedIndexPath() : std::nullopt;
    deselectAll();
    m_left = left ? m_books.value(left->item) : nullptr;
}
