#pragma once

#include "features/library/model/LibraryViewModel_V2.h"
#include "features/library/shelves/cards/BookCardViewItem.h"
#include "ui/lists/CollectionSource.h"

/// Gives a collection view a card for each of a list of titles: a shelf's, or those that a search found in
/// the library or in Explore. The view owns it.
class GridViewDataSource : public CollectionSource
{
public:
    /// Becomes the view's source.
    GridViewDataSource(LXCollectionView& collectionView, LibraryActions& library,
                       BookOptionsMenuCoordinator& optionsMenu, BookCardViewItem::Remark remark);

    /// Both take the place of whatever was listed, and reload the view.
    void setBookList(const BookList& books);
    void setExploreResults(const QList<std::shared_ptr<ExploreTitle>>& results);

    int numberOfItems(int) const override { return int(m_items.size()); }
    LXCollectionViewItem* makeItem() override;
    void configureItem(LXCollectionViewItem& item, IndexPath indexPath) override;

private:
    LXCollectionView& m_collectionView;
    LibraryActions& m_library;
    BookOptionsMenuCoordinator& m_optionsMenu;
    BookCardViewItem::Remark m_remark;
    std::vector<LXCollectionDataSourceItem> m_items;
};

/// For what a search found, whose cards name the author.
class TitleMatchDataSource : public GridViewDataSource
{
public:
    TitleMatchDataSource(LXCollectionView& collectionView, LibraryActions& library,
                         BookOptionsMenuCoordinator& optionsMenu)
        : GridViewDataSource(collectionView, library, optionsMenu, BookCardViewItem::Remark::Author)
    {}
};
