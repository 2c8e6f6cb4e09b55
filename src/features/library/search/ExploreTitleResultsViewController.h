#pragma once

#include "features/library/search/LibrarySearches.h"
#include "features/library/search/TitleResultsPage.h"

class TitleMatchDataSource;

/// The titles that a search found, as a row of the library's over a row of Explore's. A row that would be
/// empty is left out.
class ExploreTitleResultsViewController : public TitleResultsPage
{
    Q_OBJECT

public:
    ExploreTitleResultsViewController(const BookList& titleMatches, const ExploreMatches& exploreResults,
                                      LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu);

    /// For a page that was made before Explore had answered.
    void addExploreResults(const ExploreMatches& results);

private:
    TitleMatchDataSource* addRow(const QString& heading, qsizetype count);

    LibraryActions& m_library;
    BookOptionsMenuCoordinator& m_optionsMenu;
};
