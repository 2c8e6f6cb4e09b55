/*
 * Turns a list of books or of Explore results into cards. Either setter replaces m_items and
 * reloads the view, which then asks for the count, for new cards and for each card to be
 * configured by its index.
 */
#include "features/library/shelves/GridViewDataSource.h"

#include "ui/lists/LXCollectionView.h"

GridViewDataSource::GridViewDataSource(LXCollectionView& collectionView, LibraryActions& library,
                                       BookOptionsMenuCoordinator& optionsMenu,
                                       BookCardViewItem::Remark remark)
    : CollectionSource(&collectionView), m_collectionView(collectionView), m_library(library),
      m_optionsMenu(optionsMenu), m_remark(remark)
{
    collectionView.setDataSource(this);
}

void GridViewDataSource::setBookList(const BookList& books)
{
    // Both kinds of title are stored as the same item type, so the code for the cards need not
    // tell them apart.
    m_items = std::vector<LXCollectionDataSourceItem>(books.begin(), books.end());
    m_collectionView.reloadData();
}

void GridViewDataSource::setExploreResults(const QList<std::shared_ptr<ExploreTitle>>& results)
{
    m_items = std::vector<LXCollectionDataSourceItem>(results.begin(), results.end());
    m_collectionView.reloadData();
}

LXCollectionViewItem* GridViewDataSource::makeItem()
{
    return new BookCardViewItem(m_library, m_optionsMenu, m_collectionView);
}

void GridViewDataSource::configureItem(LXCollectionViewItem& item, IndexPath indexPath)
{
    // The cast holds because makeItem() creates no other kind of item. at() throws for an index
    // outside the list.
    static_cast<BookCardViewItem&>(item).configure(m_items.at(size_t(indexPath.item)), m_remark);
}
