/*
 * Takes a search from the search box to the page of results. A search asks the library and Explore
 * at once, stores what came back in m_matches with its query, and builds the tabs from those two
 * members. Explore may answer after the page is shown, and titles may leave the library while it
 * is shown; both change m_matches and then the page. Searches, suggestions and the opening of the
 * panel are separate jobs, each with a member that can cancel it.
 */
#include "features/library/search/LibrarySearchCoordinator.h"

#include "clients/UserDataStoreClient.h"
#include "core/Colors.h"
#include "core/Log.h"
#include "features/common/WindowManaging.h"
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/search/ExploreTitleResultsViewController.h"
#include "features/library/search/HomeSearchViewController.h"
#include "features/library/search/LibraryContentResultsViewController.h"
#include "features/library/search/ResultsHeading.h"
#include "features/library/search/SearchNullStates.h"
#include "features/library/search/SearchPanelViewController.h"
#include "features/library/search/TitleResultsViewController.h"
#include "features/library/shelves/cards/LXCollectionDataSourceItem.h"
#include "features/study/searchresults/Emphasis.h"
#include "platform/Announcements.h"
#include "ui/text/FocusEventSearchField.h"

namespace {

// Gives nothing both for a book without contents and for a failed load, so the caller can open the
// panel in either case.
Job<std::optional<FlattenedTOC>> loadContents(const QObject*, BookPtr book)
{
    try {
        if (const auto contents = co_await book->loadTableOfContents())
            co_return FlattenedTOC(*contents);
    } catch (const std::exception& error) {
        qCWarning(Log::error) << "Error loading table of contents:" << error.what();
    }
    co_return std::nullopt;
}

} // namespace

LibrarySearchCoordinator::LibrarySearchCoordinator(LibraryActions& library, WindowManaging& windows,
                                                   BookOptionsMenuCoordinator& optionsMenu, QWidget& topView)
    : QObject(&topView), m_library(library), m_windows(windows), m_optionsMenu(optionsMenu),
      m_topView(topView), m_searches(library)
{
    // A booklist without a value is passed over. Otherwise a library that is not loaded would look
    // like one from which each title was removed.
    library.unfilteredBooklist.filter(&std::optional<BookList>::has_value).subscribe(this, [this] {
        dropRemovedTitles();
    });
}

LibrarySearchCoordinator::~LibrarySearchCoordinator()
{
    // Destroying a std::stop_source does not request a stop, so it has to be asked for here.
    stopSearch();
}

HomeSearchViewController& LibrarySearchCoordinator::page()
{
    if (!m_page) {
        // m_page must be set before bindSearchBox(), which reads it. The top view owns the page.
        m_page = new HomeSearchViewController(&m_topView);
        bindSearchBox();
    }
    return *m_page;
}

QWidget* LibrarySearchCoordinator::showSearchPage()
{
    page().searchBox->cancelSearch();
    // The focus is asked for later, because the caller can place the page only after this method
    // has returned it.
    callSoon(m_page, [box = m_page->searchBox] { box->focusSearchField(); });
    return m_page;
}

void LibrarySearchCoordinator::bindSearchBox()
{
    using Box = SearchBoxViewController;
    Box* box = m_page->searchBox;
    showRecentSearches();

    // The term is stored before the recent searches are read back, so that the new list can
    // include it.
    connect(box, &Box::searchWanted, this, [this](const QString& term, PreferedSearchResults kind) {
        dependency<UserDataStoreClient>().pushLibraryContentSearch(term);
        showRecentSearches();
        startSearch(term, kind);
    });
    connect(box, &Box::typeAheadWanted, this,
            [this](const QString& typed) { m_typeAhead = suggestTitles(typed); });
    // std::get relies on suggestTitles(), which puts a book into each row it offers.
    connect(box, &Box::typeAheadPicked, this, [this](const TypeAheadResults& item) {
        LXCollectionDataSourceItem(std::get<BookViewModelPtr>(item.resultType))
            .performPrimaryAction(m_library);
    });
    // A search cancelled while it waits does not get to its own setSearching(false), so the page
    // is told here.
    connect(box, &Box::searchCanceled, this, [this] {
        stopSearch();
        m_page->setSearching(false);
        m_page->showContent(new NoSearchNullViewController);
    });
    connect(box, &Box::cleared, this, [this] { m_library.selectedBookViewModel.set(nullptr); });
}

void LibrarySearchCoordinator::showRecentSearches()
{
    m_page->searchBox->setRecentSearches(
        dependency<UserDataStoreClient>().recentLibraryContentSearches(SearchBoxViewController::mostRows));
}

// The text is taken by value because the job goes on after the signal that brought it has
// returned. A failed search counts as one without matches and so empties the list of suggestions.
Job<> LibrarySearchCoordinator::suggestTitles(QString typed)
{
    // The trimmed term is both searched for and emphasised, so spaces around it do not spoil the
    // highlighting.
    const QString term = typed.trimmed();
    const BookList titles = (co_await m_searches.searchTitles(term)).value_or(BookList());

    QList<TypeAheadResults> rows;
    for (const BookViewModelPtr& title : titles.mid(0, SearchBoxViewController::mostRows)) {
        const LXCollectionDataSourceItem item(title);
        rows.append({emphasised(item.fullTitle(), term, HitStyle::boldTerm(14, Colors::PaletteBrightText)),
                     emphasised(item.author(), term, HitStyle::boldTerm(12, Colors::PaletteNormalText)),
                     title});
    }
    m_page->searchBox->showTypeAheadResults(rows);
}

// Blank text cancels instead of searching. The term is put into the box because a caller other
// than the box may have started the search.
void LibrarySearchCoordinator::startSearch(const QString& text, PreferedSearchResults preferedResults)
{
    SearchBoxViewController* box = page().searchBox;
    if (text.trimmed().isEmpty())
        return box->cancelSearch();

    box->collapse();
    box->showTerm(text);
    m_page->setSearching(true);

    // Suggestions that arrive late would otherwise show up over the results.
    m_typeAhead.cancel();
    // This has to come before search(), which takes its tokens from m_stop. Afterwards it would
    // cancel the new search instead of the old one.
    stopSearch();
    m_currentSearchTask = search(text, preferedResults);
}

void LibrarySearchCoordinator::stopSearch()
{
    m_currentSearchTask.cancel();
    // A stop source cannot be reset once a stop was requested, so a fresh one takes its place and
    // the old one is told to stop.
    std::exchange(m_stop, {}).request_stop();
}

Job<> LibrarySearchCoordinator::search(QString text, PreferedSearchResults preferedResults)
{
    // Explore is asked before the library is awaited, so that the two run at the same time.
    const auto explore = m_searches.searchExplore(text.trimmed(), m_stop.get_token());
    LibraryMatches matches = co_await m_searches.searchLibrary(text.trimmed(), m_stop.get_token());
    // Results from the library are not held up by a slow Explore. With 3 titles and Explore still
    // running, the page is shown now and extended later. With no titles and no content it waits,
    // since Explore may yet save the page from saying that nothing was found.
    const bool isLate = explore.isRunning() && matches.titleCount() + matches.contentCount() > 0;
    if (!isLate)
        matches.explore = co_await explore;
    m_page->setSearching(false);
    m_library.selectedBookViewModel.set(nullptr);

    using enum PreferedSearchResults;
    // A preference for content opens that tab even if it is empty, while contentIfAny falls back
    // to the titles when there are 0 content matches.
    const bool startsOnContent =
        preferedResults == content || (preferedResults == contentIfAny && matches.contentCount() > 0);
    show(text, matches, startsOnContent ? ResultsTabs::Content : ResultsTabs::Titles);
    if (isLate)
        addExploreResults(co_await explore);
}

void LibrarySearchCoordinator::show(const QString& query, const LibraryMatches& matches, ResultsTabs firstTab)
{
    // Both members must be set first, since the methods that build the pages read them. Explore's
    // titles are part of titleCount(), so a find in Explore alone still gets the tabs.
    m_query = query;
    m_matches = matches;
    if (matches.titleCount() + matches.contentCount() == 0)
        showNoResults();
    else
        showResults(firstTab);
}

/// An imported title leaves the library with its file.
void LibrarySearchCoordinator::dropRemovedTitles()
{
    if (!m_results)
        return;
    const auto isGone = [this](const BookViewModelPtr& title) {
        return !m_library.findBookViewModel(title->bookid);
    };
    // Works on a copy, so that the old and new counts can be compared. Titles are only taken out
    // of it, so equal counts mean that nothing has gone and the page is left as it is. If 1 of 5
    // titles has gone, 4 differs from 5 and the page is rebuilt on the tab that was open.
    // Explore's matches stay as they are.
    LibraryMatches left = m_matches;
    if (left.titles)
        left.titles->removeIf(isGone);
    if (left.content)
        left.content->removeIf([&](const Match& match) { return isGone(match.bookViewModel); });
    if (left.titleCount() != m_matches.titleCount() || left.contentCount() != m_matches.contentCount())
        show(m_query, left, m_results->selectedResults());
}

void LibrarySearchCoordinator::showNoResults()
{
    SearchNullState* state = nullptr;
    // Saying that nothing matches takes two finished searches. If one failed and the other came
    // back empty, the page reports the failure.
    if (m_matches.titles && m_matches.content)
        state = new NoSearchResultsNullViewController(m_query, m_library.switches);
    else
        state = new SearchFailedNullViewController;
    connect(state, &SearchNullState::buttonPressed, this, [this] {
        m_library.closeBookInfoPanel(true, true);
        m_library.openStoreInBrowser(false);
    });
    m_page->showContent(state);
    announceForAccessibility(state->accessibleName());
}

void LibrarySearchCoordinator::showResults(ResultsTabs firstTab)
{
    // The container must exist before its pages, because makeEmptyTab() connects to it.
    m_results = new ResultsContainerViewController;
    // Kept in a member so that addExploreResults() can rebuild the titles and put the same content
    // page back.
    m_contentPage = makeContentPage();
    m_results->populate(makeTitlesPage(), m_contentPage, firstTab);
    connect(m_results, &TabbedViewController::tabChanged, this,
            [this] { m_library.selectedBookViewModel.set(nullptr); });
    m_page->showContent(m_results);
    announceCounts();
}

/// Leaves the student at what they have begun to read.
void LibrarySearchCoordinator::addExploreResults(const ExploreMatches& results)
{
    // The results may have been replaced by another page while Explore was still working.
    if (results.isEmpty() || !m_results)
        return;
    m_matches.explore = results;
    // A page that already lists Explore titles is extended in place. Otherwise the titles tab is
    // made anew: if the library gave 0 titles and 2 content matches, that tab said it was empty,
    // and 4 titles from Explore now fill it. The content page and the chosen tab are kept.
    if (auto* titles = m_results->findChild<ExploreTitleResultsViewController*>())
        titles->addExploreResults(results);
    else
        m_results->populate(makeTitlesPage(), m_contentPage, m_results->selectedResults());
    announceCounts();
}

void LibrarySearchCoordinator::announceCounts() const
{
    announceForAccessibility(
        tr("Titles: %1. Book Content: %2.")
            .arg(resultCountText(m_matches.titleCount()), resultCountText(m_matches.contentCount())));
}

QWidget* LibrarySearchCoordinator::makeTitlesPage()
{
    // A list that is present but empty means no match; an absent one means that the search failed.
    if (m_matches.titleCount() == 0)
        return m_matches.titles ? makeEmptyTab(ResultsTabs::Titles) : new SearchFailedNullViewController;

    // The list can be absent even here, when the search of titles failed but Explore found some.
    const BookList titles = m_matches.titles.value_or(BookList());
    const LibraryViewModel_V2* model = m_library.libraryViewModel();
    // The Explore page is used even while Explore has given nothing, so that late results have a
    // page to join.
    if (model && model->hasExplore.value())
        return new ExploreTitleResultsViewController(titles, m_matches.explore, m_library, m_optionsMenu);
    return new TitleResultsViewController(titles, m_library, m_optionsMenu);
}

QWidget* LibrarySearchCoordinator::makeContentPage()
{
    if (m_matches.contentCount() == 0)
        return m_matches.content ? makeEmptyTab(ResultsTabs::Content) : new SearchFailedNullViewController;

    using List = LibraryContentResultsViewController;
    // A count above 0 proves that the list is present, so it can be dereferenced.
    auto* list = new List(*m_matches.content, m_query, m_library);
    connect(list, &List::allHitsWanted, this, [this](const Match& match, QWidget* opener) {
        m_panelOpening = showSearchPanel(match, m_query, opener);
    });
    // Relies on the match having a hit, which is why searchContent() keeps only results with text
    // hits. A first hit without a location opens nothing.
    connect(list, &List::firstHitWanted, this, [this](const Match& match) {
        if (const auto place = match.hits().first().location())
            openHit(match.bookViewModel, *place, m_query);
    });
    return list;
}

QWidget* LibrarySearchCoordinator::makeEmptyTab(ResultsTabs tab)
{
    const ResultsTabs other = tab == ResultsTabs::Titles ? ResultsTabs::Content : ResultsTabs::Titles;
    auto* state = new PartialSearchResultsNullViewController(tab, m_query);
    // With the container as context, the connection ends when the container is destroyed, so the
    // captured pointer is not used after that.
    connect(state, &SearchNullState::buttonPressed, m_results,
            [results = m_results.get(), other] { results->selectTab(other); });
    return state;
}

// The arguments are copies because the row that was pressed may be gone before the contents have
// loaded. The opener is then a null pointer.
Job<> LibrarySearchCoordinator::showSearchPanel(Match match, QString query, QPointer<QWidget> opener)
{
    const std::optional<FlattenedTOC> contents = co_await loadContents(this, match.bookViewModel->book);
    // The student may have left the page during the load, and the panel must not open over
    // something else.
    if (!m_page->isVisible())
        co_return;
    if (!m_panel) {
        m_panel = new SearchPanelViewController(m_library, &m_topView);
        connect(m_panel, &SearchPanelViewController::hitPicked, this, &LibrarySearchCoordinator::openHit);
    }
    m_panel->showResults(query, match, contents);
    emit searchPanelOpened(match.bookViewModel, opener);
}

void LibrarySearchCoordinator::removeSearchPanel()
{
    // Cancelling comes first: an opening that still waits for its contents would bring the panel
    // back after it was dismissed.
    m_panelOpening.cancel();
    if (m_panel && !m_panel->isHidden())
        m_panel->dismiss();
}

/// The title may have expired, or left the device, since it was searched.
void LibrarySearchCoordinator::openHit(const BookViewModelPtr& book, const LXBookLocation& place,
                                       const QString& query)
{
    if (book->isOnDevice() && !book->hasExpired())
        m_windows.openBookAtLocationWithQuery(book, place, query);
    else
        LXCollectionDataSourceItem(book).performPrimaryAction(m_library);
}
