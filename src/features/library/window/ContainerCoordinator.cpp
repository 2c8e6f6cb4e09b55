/*
 * Places the library's top view in the main widget and then swaps its page as the selected tab
 * changes. bindSelectedTab routes each tab change into showTab, which closes the details panel,
 * retitles the window and picks the page. showInfoPanel and removeInfoPanel lay a details panel
 * over that page, with m_bookInPanel remembering which title it holds. placeLibraryInMainVC has to
 * run before panels or overlays have any effect, since they do nothing while m_top is null.
 */
#include "features/library/window/ContainerCoordinator.h"

#include "features/common/WindowManaging.h"
#include "features/library/bookoptions/BookOptionsMenuCoordinator.h"
#include "features/library/details/PanelHolderViewController.h"
#include "features/library/details/ViewPanelViewController.h"
#include "features/library/explore/LibraryWebViewController.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/model/TabTitle.h"
#include "features/library/search/LibrarySearchCoordinator.h"
#include "features/library/window/TopViewController.h"
#include "ui/containers/LayoutHelpers.h"

ContainerCoordinator::ContainerCoordinator(LibraryActions& library, WindowManaging& windows,
                                           UserState& userState, QString urlScheme)
    : m_library(library), m_windows(windows), m_userState(userState), m_urlScheme(std::move(urlScheme)),
      m_optionsMenu(new BookOptionsMenuCoordinator(library, this))
{}

ContainerCoordinator::~ContainerCoordinator()
{
    // The QPointer is null if the view has been destroyed already, and deleting null does nothing.
    delete m_top;
}

TopViewController* ContainerCoordinator::topViewController() const
{
    return m_top;
}

void ContainerCoordinator::placeLibraryInMainVC(QWidget* mainView)
{
    // The search is given the top view, and showTab uses both, so both are made before the tab is
    // bound.
    m_top = new TopViewController(m_library, *m_optionsMenu, m_userState);
    connect(m_top, &DragAndDropView::openDroppedFiles, this,
            [this](const QList<QUrl>& files) { m_windows.openFiles(files); });
    m_search = new LibrarySearchCoordinator(m_library, m_windows, *m_optionsMenu, *m_top);
    connect(m_search, &LibrarySearchCoordinator::searchPanelOpened, this,
            [this] { m_top->setCoveredByPanel(true); });
    bindSelectedTab();
    myPresent(m_top, mainView);
    m_top->focusSidebar();
}

void ContainerCoordinator::bindSelectedTab()
{
    LibraryViewModel_V2* model = m_library.libraryViewModel();
    model->selectedTab.subscribe(m_top, [this](Tab tab) { showTab(tab); });
    // If Explore is withdrawn while it is the selected tab, the selection falls back to Home
    // rather than staying on a tab that is no longer offered.
    model->hasExplore.subscribe(m_top, [model](bool offered) {
        if (!offered && model->selectedTab.value() == Tab::explore)
            model->setSelectedTab(Tab::home);
    });
}

void ContainerCoordinator::showTab(Tab tab)
{
    m_library.closeBookInfoPanel(true, false);
    m_library.selectedBookViewModel.set(nullptr);
    m_windows.setWindowTitle(tabTitle(tab, m_library.switches.exploreName));

    // Kept before placeExploreController overwrites m_explore. Choosing Explore again thus makes a
    // new page and deletes the old one, but skips leaveExplore, which would null the pointer to
    // the new page.
    const QPointer formerExplore = m_explore;
    if (tab == Tab::explore)
        placeExploreController();
    else if (tab == Tab::search)
        m_top->showPage(m_search->showSearchPage());
    else
        m_top->showTab(tab);

    if (formerExplore) {
        formerExplore->deleteLater();
        if (tab != Tab::explore)
            leaveExplore();
    }
}

void ContainerCoordinator::placeExploreController()
{
    logEvent(AnalyticsEvent::explore_library);
    m_explore = new LibraryWebViewController(m_library.switches.exploreName, m_urlScheme);
    connect(m_explore, &LibraryWebViewController::linkActivated, this,
            [this](const QUrl& link) { m_windows.openFiles({link}); });
    m_top->showPage(m_explore);
}

void ContainerCoordinator::leaveExplore()
{
    // deleteLater leaves the old page alive until the event loop runs, so the pointer is cleared
    // by hand. Otherwise hideUpdatingOverlay could reload a page that is about to go.
    m_explore = nullptr;
    m_library.libraryViewModel()->updateLibrary(); // the page borrows without telling us
}

void ContainerCoordinator::showUpdatingOverlay()
{
    if (m_top)
        m_top->updateOverlay(tr("Updating Library"), tr("this may take a moment..."));
}

void ContainerCoordinator::hideUpdatingOverlay()
{
    if (m_top)
        m_top->updateOverlay(std::nullopt);
    if (m_explore)
        m_explore->reload(); // what can be borrowed may have changed
}

void ContainerCoordinator::showInfoPanel(const BookViewModelPtr& book, bool showsClaims)
{
    if (!m_top)
        return;
    m_search->removeSearchPanel();
    m_windows.focusLibraryWindow();
    if (usesDeclarativeLibrary)
        showPlainPanel(book);
    else
        showPanelWithTabs(book, showsClaims);
    m_top->setCoveredByPanel(true);
}

void ContainerCoordinator::showPlainPanel(const BookViewModelPtr& book)
{
    if (!m_panelHolder)
        m_panelHolder = new PanelHolderViewController(m_library, m_top);
    // The exchange stores the new title and yields the former one. Showing A, then A again, does
    // nothing the second time; B after A is shown.
    if (std::exchange(m_bookInPanel, book) != book)
        m_panelHolder->showDetails(book);
}

void ContainerCoordinator::showPanelWithTabs(const BookViewModelPtr& book, bool showsClaims)
{
    if (!m_infoPanel)
        m_infoPanel = new ViewPanelViewController(m_library, m_top);
    using PanelTab = ViewPanelViewController::Tab;
    const PanelTab tab = showsClaims ? PanelTab::Accessibility : PanelTab::Details;
    // A title that is already in the panel only changes tab. After removeInfoPanel the stored
    // title is null, so the same title goes through showBook again.
    if (std::exchange(m_bookInPanel, book) == book)
        m_infoPanel->selectTab(tab);
    else
        m_infoPanel->showBook(book, tab);
}

void ContainerCoordinator::removeInfoPanel()
{
    m_bookInPanel = nullptr;
    if (!m_top)
        return;
    m_search->removeSearchPanel();
    if (m_infoPanel)
        m_infoPanel->dismiss();
    if (m_panelHolder)
        m_panelHolder->dismiss();
    m_top->setCoveredByPanel(false);
}
