#pragma once

#include "features/library/search/LibrarySearches.h"
#include "features/study/searchresults/ResultsContainerViewController.h"
#include "features/study/searchresults/SearchBoxViewController.h"

class BookOptionsMenuCoordinator;
class HomeSearchViewController;
class SearchPanelViewController;
class WindowManaging;

/// Runs the search of the library: answers its page's search box, fills the page with what was found, and
/// opens the panel of one title's hits. Owned by the library's top view, over which that panel lies.
class LibrarySearchCoordinator : public QObject
{
    Q_OBJECT

public:
    LibrarySearchCoordinator(LibraryActions& library, WindowManaging& windows,
                             BookOptionsMenuCoordinator& optionsMenu, QWidget& topView);
    ~LibrarySearchCoordinator() override;

    /// The page as it is before any search, for the caller to place. Its field takes the focus.
    QWidget* showSearchPage();

    /// Takes the place of a search that is still running.
    void startSearch(const QString& text, PreferedSearchResults preferedResults);

    /// Also drops a panel that is about to open.
    void removeSearchPanel();

signals:
    /// The panel stands where the details panel does, and the library closes it like that one.
    void searchPanelOpened(const BookViewModelPtr& book, QWidget* opener);

private:
    using Match = BookContentSearchResultsViewModel;

    HomeSearchViewController& page();
    void bindSearchBox();
    void showRecentSearches();
    Job<> suggestTitles(QString typed);

    Job<> search(QString text, PreferedSearchResults preferedResults);
    void stopSearch();
    void show(const QString& query, const LibraryMatches& matches, ResultsTabs firstTab);
    void showResults(ResultsTabs firstTab);
    void addExploreResults(const ExploreMatches& results);
    void dropRemovedTitles();
    void announceCounts() const;
    void showNoResults();
    QWidget* makeTitlesPage();
    QWidget* makeContentPage();
    QWidget* makeEmptyTab(ResultsTabs tab);

    Job<> showSearchPanel(Match match, QString query, QPointer<QWidget> opener);
    void openHit(const BookViewModelPtr& book, const LXBookLocation& place, const QString& query);

    LibraryActions& m_library;
    WindowManaging& m_windows;
    BookOptionsMenuCoordinator& m_optionsMenu;
    QWidget& m_topView;

    LibrarySearches m_searches;
    std::stop_source m_stop;

    /// What the page shows, and what was searched for to find it.
    LibraryMatches m_matches;
    QString m_query;
    LatestJob<> m_currentSearchTask;
    LatestJob<> m_typeAhead;
    LatestJob<> m_panelOpening;

    // The page and the panel are made on first use.
    HomeSearchViewController* m_page = nullptr;
    QPointer<ResultsContainerViewController> m_results;
    QPointer<QWidget> m_contentPage;
    SearchPanelViewController* m_panel = nullptr;
};
