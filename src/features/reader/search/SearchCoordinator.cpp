/*
 * Connects the search panel, the search box, the book page and the search model. A submitted term
 * goes through showSearching, which stops the previous search and starts searchBookContent; the
 * outcome reaches the view as results or as a notice. Typed text takes another path, through a
 * throttled signal to suggestPlaces. m_searchTerm holds the submitted term and
 * m_typeAheadSearchTerm the text being typed, and both paths pass their term on to the page.
 * m_view is created by makePanel, so the panel must have been made before a search is shown.
 */
#include "features/reader/search/SearchCoordinator.h"

#include "clients/UserDataStoreClient.h"
#include "core/AnalyticsLogger.h"
#include "core/Colors.h"
#include "core/Log.h"
#include "features/library/model/LibraryActions.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/model/ScanNotice.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/search/SearchViewController.h"
#include "features/study/common/PanelFrame.h"
#include "features/study/searchresults/Emphasis.h"
#include "features/study/searchresults/SearchBoxViewController.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/support/Fonts.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/text/FocusEventSearchField.h"

#include <QScopedValueRollback>

namespace {

constexpr auto typeAheadInterval = 1s;

} // namespace

SearchCoordinator::SearchCoordinator(ReaderHost& host) : m_host(host), m_model(*host.reader.bookViewModel)
{
    host.panels.addPanel(TrailingPanelType::search, {.title = tr("Search"),
                                                     .makeView = [this] { return makePanel(); },
                                                     .willShow = [this] { willShow(); },
                                                     .didLeave = [this] { didLeave(); }});
    m_takesFocus = true;
    offerCommands();
    host.callouts << FeatureCallout{host.toolbar.searchButton, tr("Search"),
                                    tr("Find words in the text, the figures and your workbook.")};

    connect(&host.panels, &BookPanelsCoordinator::searchRequested, this, [this](const QString& term) {
        // While this is false, willShow does not put the focus in the search field. The former
        // value returns when the lambda ends, also after an exception.
        const QScopedValueRollback leftToThePage(m_takesFocus, false);
        showPanel({.animate = false});
        // The panel has to come first: makePanel creates m_view, and willShow clears the search
        // box, which would wipe the term if it ran afterwards.
        showSearching(term);
    });
    connect(&host, &ReaderHost::aboutToClose, this, [this] { m_search.cancel(); });
    m_typed.throttle(typeAheadInterval).subscribe(this, [this] { suggestPlaces(); });

    connect(&m_marker, &HitMarker::picked, this, [this](const LXBookLocation& place) {
        m_host.reader.navigationProtocol.search(m_searchTerm); // another may have been typed since
        m_ownMove = m_host.reader.navigation.navigate(place);
    });
    host.reader.bookReaderDelegate.didEndMove.subscribe(this, [this](const BookReaderDelegate::Move& move) {
        // m_ownMove is what navigate returned for the picked hit. If that is 7, the end of move 7
        // keeps the mark, while the end of move 8, a later one, clears it.
        if (move.navigation.id > m_ownMove)
            m_marker.clear();
    });
}

SearchCoordinator::~SearchCoordinator()
{
    // A search that is still running may hold a token of this source, and this asks it to stop.
    m_stop.request_stop();
}

void SearchCoordinator::offerCommands()
{
    BookPanelsCoordinator& panels = m_host.panels;
    m_host.commands.add(Command::Find, [this] {
        showPanel({});
        // showPanel does nothing if the panel is already open, so the focus must be set here as
        // well.
        m_view->searchBox->focusSearchField();
    });
    // The lambdas refer to the object in m_host and not to the local name, so they stay valid
    // after this function returns.
    m_host.commands.add(
        Command::ShowSearchPanel, [&panels] { panels.toggleTrailingPanel(TrailingPanelType::search); },
        [&panels] {
            const bool isOpen = panels.trailingPanelType.value() == TrailingPanelType::search;
            return CommandState{.title = isOpen ? tr("Close search panel") : tr("Show search panel")};
        });
}

void SearchCoordinator::showPanel(BookPanelsCoordinator::Transition transition)
{
    if (m_host.panels.trailingPanelType.value() != TrailingPanelType::search)
        m_host.panels.setTrailingVC(TrailingPanelType::search, transition);
}

QWidget* SearchCoordinator::makePanel()
{
    m_view = new SearchViewController(m_host.reader.bookViewModel->book, m_marker);
    connect(m_view, &SearchViewController::librarySearchWanted, &m_host.library,
            &LibraryActions::showLibrarySearch);
    bindSearchBox();

    auto* panel = new PanelFrame(tr("Search"), m_view);
    connect(panel, &PanelFrame::closeWanted, this, [this] {
        // The focus leaves the panel before the panel goes, so that it is not left on a widget
        // that disappears.
        m_host.toolbar.searchButton->setFocus();
        m_host.panels.setTrailingVC(TrailingPanelType::none, {});
    });
    return panel;
}

void SearchCoordinator::bindSearchBox()
{
    using Box = SearchBoxViewController;
    Box* box = m_view->searchBox;
    showRecentSearches();
    connect(box, &Box::searchWanted, this, &SearchCoordinator::showSearching);
    connect(box, &Box::searchCanceled, this, &SearchCoordinator::clearSearch);
    connect(box, &Box::leaveWanted, &m_host.reader.navigationProtocol, qOverload<>(&QWidget::setFocus));
    connect(box, &Box::cleared, this, [this] { m_host.library.selectedBookViewModel.set(nullptr); });
    connect(box, &Box::typeAheadWanted, this, [this](const QString& term) {
        m_typeAheadSearchTerm = term;
        m_typed.send();
    });
    // suggestPlaces has given the page the typed text, so the submitted term is put back.
    connect(box, &Box::typeAheadEnded, this,
            [this] { m_host.reader.navigationProtocol.search(m_searchTerm); });
    connect(box, &Box::typeAheadPicked, this, [this](const TypeAheadResults& item) {
        // A throttled signal that is still due then stops at the empty check in suggestPlaces, and
        // the suggestions do not come back after the choice.
        m_typeAheadSearchTerm.clear();
        // std::get throws if the entry holds anything but a location. suggestPlaces stores a
        // location in every entry it makes.
        m_host.reader.navigation.navigate(std::get<LXBookLocation>(item.resultType));
        if (!isFullKeyboardAccessEnabled())
            m_host.reader.navigationProtocol.setFocus(); // where the keys turn pages
    });
}

void SearchCoordinator::showRecentSearches()
{
    m_view->searchBox->setRecentSearches(dependency<UserDataStoreClient>().recentBookSearches(
        SearchBoxViewController::mostRows, *m_host.reader.bookViewModel->book));
}

void SearchCoordinator::willShow()
{
    m_view->searchBox->clearSearch();
    if (m_takesFocus)
        m_view->searchBox->focusSearchField();
}

void SearchCoordinator::didLeave()
{
    clearSearch();
    m_host.reader.navigationProtocol.clearTextSelection();
}

void SearchCoordinator::showSearching(const QString& term)
{
    if (term.isEmpty())
        return;
    // This must come before searchBookContent, which takes its token from m_stop. Otherwise the
    // new search would share a source with the old one and be stopped along with it.
    stopSearch();
    m_searchTerm = term;
    m_view->searchBox->showTerm(term);
    m_view->showSearching(term);

    dependency<UserDataStoreClient>().pushBookSearch(term, *m_host.reader.bookViewModel->book);
    showRecentSearches();

    m_search = searchBookContent(term);
    m_host.reader.navigationProtocol.search(term);
}

Job<> SearchCoordinator::searchBookContent(QString term)
{
    const QString bookId = m_host.reader.bookViewModel->bookid;
    logMessage(QString("searchBookContent: %1 for '%2'").arg(bookId, term));
    logEvent(AnalyticsEvent::search_perform, {{"book.lxbid", bookId}, {"search.text", term}});
    try {
        const BookSearchHits hits = co_await m_model.search(term, m_stop.get_token());
        // The scan notice is asked for only when nothing was found. If it is empty too, the view
        // gets the empty results and shows its usual pages.
        const QString scanNotice =
            hits.count() == 0 ? co_await noticeForScan(m_host.reader.bookViewModel->book) : QString();
        if (scanNotice.isEmpty())
            m_view->showResults(hits);
        else
            m_view->showNotice(scanNotice, "search_icon");
    } catch (const std::exception& error) {
        qCWarning(Log::error) << "Unable to search" << bookId << error.what();
        m_view->showNotice(tr("The search failed. Try again, or download this book anew."),
                           "exclamation_circle");
    }
}

void SearchCoordinator::stopSearch()
{
    m_search.cancel();
    // A stop source cannot be reset once a stop is requested, so a fresh one takes its place for
    // the next search and the old one is told to stop.
    std::exchange(m_stop, {}).request_stop();
    m_typeAheadSearchTerm.clear();
    m_marker.clear();
    m_view->searchBox->collapse();
}

void SearchCoordinator::clearSearch()
{
    stopSearch();
    m_searchTerm.clear();
    m_view->showNullScreen();
    m_host.reader.navigationProtocol.search({});
}

void SearchCoordinator::suggestPlaces()
{
    const QString& typed = m_typeAheadSearchTerm;
    // The throttled signal can arrive late. If "cel" was stored but the field now reads "cell", or
    // a suggestion was picked meanwhile, nothing is done.
    if (!m_view || typed.isEmpty() || typed != m_view->searchBox->searchField->text())
        return;
    m_host.reader.navigationProtocol.search(typed);

    // In a book without page labels the detail of each suggestion stays empty; otherwise a label
    // such as xii becomes "Page xii".
    const bool hasPages = m_host.reader.bookViewModel->book->containsPageLabels();
    QList<TypeAheadResults> places;
    for (const auto& entry : m_model.searchContents(typed, SearchBoxViewController::mostRows)) {
        const QString page = hasPages ? entry.pageLabel() : QString();
        // Entries without a location are left out, since picking one needs a place to go to, so
        // fewer than mostRows may appear.
        if (const auto location = entry.bookLocation())
            places.append(
                {emphasised(entry.title(), typed, HitStyle::boldTerm(13, Colors::PaletteBrightText)),
                 {page.isEmpty() ? page : tr("Page %1").arg(page),
                  {Fonts::system(12), Colors::PaletteUnselectedButton}},
                 *location});
    }
    m_view->searchBox->showTypeAheadResults(places);
}
