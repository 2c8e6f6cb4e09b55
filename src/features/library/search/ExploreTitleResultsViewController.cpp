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
    : TitleResultsPage(optionsMenu)
{
    const auto addRow = [&](const QString& heading, qsizetype count) {
        auto* row = new Swimlane(heading, count);
        column->addWidget(row);
        connect(row->cards().horizontalScrollBar(), &QScrollBar::valueChanged, &optionsMenu,
                &BookOptionsMenuCoordinator::closeMenu);
        return new TitleMatchDataSource(row->cards(), library, optionsMenu);
    };
    if (!titleMatches.isEmpty())
        addRow(libraryHeading(), titleMatches.size())->setBookList(titleMatches);
    if (!exploreResults.isEmpty()) {
        addRow(tr("Title Results in %1").arg(library.switches.exploreName), exploreResults.size())
            ->setExploreResults(exploreResults);
    }
    column->addStretch();
}
