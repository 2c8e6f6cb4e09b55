/*
 * Builds a page of title matches from horizontal rows of cards. The constructor adds the library's
 * row and then Explore's, and addExploreResults can also be called later. Both go through addRow,
 * which makes the row and returns the data source that its caller fills.
 */
#include "features/library/search/ExploreTitleResultsViewController.h"

#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/search/Swimlane.h"
#include "features/library/shelves/GridViewDataSource.h"
#include "ui/lists/LXCollectionView.h"

#include <QBoxLayout>
#include <QScrollBar>

ExploreTitleResultsViewController::ExploreTitleResultsViewController(const BookList& titleMatches,
                                                                     const ExploreMatches& exploreResults,
                                                                     LibraryActions& library,
                                                                     BookOptionsMenuCoordinator& optionsMenu)
    : TitleResultsPage(optionsMenu), m_library(library), m_optionsMenu(optionsMenu)
{
    // Must be there before the first row, for addRow counts on a stretch at the end.
    column->addStretch();
    if (!titleMatches.isEmpty())
        addRow(libraryHeading(), titleMatches.size())->setBookList(titleMatches);
    addExploreResults(exploreResults);
}

// Does nothing for an empty list, so the constructor can pass its own on unchecked.
void ExploreTitleResultsViewController::addExploreResults(const ExploreMatches& results)
{
    if (!results.isEmpty())
        addRow(tr("Title Results in %1").arg(m_library.switches.exploreName), results.size())
            ->setExploreResults(results);
}

TitleMatchDataSource* ExploreTitleResultsViewController::addRow(const QString& heading, qsizetype count)
{
    auto* row = new Swimlane(heading, count);
    // With the stretch and one row the count is 2, so the next row goes in at 1 and the stretch
    // moves to 2.
    column->insertWidget(column->count() - 1, row); // over the stretch
    // An open menu would not follow its card as the row scrolls.
    connect(row->cards().horizontalScrollBar(), &QScrollBar::valueChanged, &m_optionsMenu,
            &BookOptionsMenuCoordinator::closeMenu);
    return new TitleMatchDataSource(row->cards(), m_library, m_optionsMenu);
}
