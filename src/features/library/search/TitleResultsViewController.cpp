/*
 * Fills the inherited column with a heading that gives the number of matches, and below it a grid
 * of cards fed by a data source that shows authors. The list is set once, at construction.
 */
#include "features/library/search/TitleResultsViewController.h"

#include "features/library/search/ResultsHeading.h"
#include "features/library/shelves/GridViewDataSource.h"
#include "ui/lists/CollectionFlowLayout.h"
#include "ui/lists/LXCollectionView.h"

#include <QBoxLayout>

TitleResultsViewController::TitleResultsViewController(const BookList& titleMatches, LibraryActions& library,
                                                       BookOptionsMenuCoordinator& optionsMenu)
    : TitleResultsPage(optionsMenu)
{
    auto* grid = new LXCollectionView(new CollectionFlowLayout(
        {.itemSize = BookCardViewItem::cardSize, .minimumLineSpacing = 12, .sectionInset = {}}));
    grid->setAccessibleName(libraryHeading());
    grid->setBackgroundColor(Colors::PaletteTOCBackground);
    // The grid takes the height of its rows, which leaves the scrolling to the page around it.
    grid->setGrowsToFit(true);

    column->addLayout(makeResultsHeading(libraryHeading(), titleMatches.size()));
    column->addWidget(grid, 1);
    (new TitleMatchDataSource(*grid, library, optionsMenu))->setBookList(titleMatches);
}
