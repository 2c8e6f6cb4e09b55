/*
 * Lays out the sidebar, a stack of pages and the download strip, and keeps an overlay outside the
 * layout. Tabs are turned into pages on demand and go through the same page switch as pages made
 * elsewhere. Much of the rest looks after the keyboard focus: it moves to the sidebar before a
 * page it was on gives way, and is remembered while the overlay has it.
 */
#include "features/library/window/TopViewController.h"

#include "clients/NotificationCenterClient.h"
#include "core/Colors.h"
#include "features/library/downloads/DownloadsViewController.h"
#include "features/library/home/HomeViewController.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/shelves/BookListViewController.h"
#include "features/library/sidebar/SidebarViewController.h"
#include "state/BookNotifications.h"
#include "ui/containers/UpdateOverlay.h"
#include "ui/support/TabOrder.h"

#include <QBoxLayout>
#include <QStackedLayout>

TopViewController::TopViewController(LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu,
                                     UserState& userState)
    : m_library(library), m_optionsMenu(optionsMenu), m_userState(userState),
      m_sidebar(new SidebarViewController(library, this)), m_downloadStrip(makeDownloadStrip()),
      m_overlay(new UpdateOverlay(this))
{
    setBackgroundColor(Colors::PaletteTOCBackground);

    auto* mainView = new QWidget(this);
    m_pageStack = new QStackedLayout(mainView);

    auto* column = new QVBoxLayout;
    // The stretch of 1 gives the page area the spare height, and the strip keeps what it needs.
    column->addWidget(mainView, 1);
    column->addWidget(m_downloadStrip);

    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(m_sidebar);
    row->addLayout(column, 1);
}

// Runs in the constructor's initialiser list, before the page stack and the overlay are set, so it
// must not use either.
QWidget* TopViewController::makeDownloadStrip()
{
    auto* strip = new DownloadsViewController(this);
    const auto& center = dependency<NotificationCenterClient>();
    center.publisher(BookDownloadWasRequestedNotification)
        .subscribe(strip, [this, strip](const BookPtr& book) {
            // The notice carries a book but the strip takes a view model; a book that the library
            // can't find is skipped.
            if (const BookViewModelPtr title = m_library.findBookViewModel(book->id()))
                strip->addDownload(title);
        });
    center.publisher(BookDownloadCanceledNotification).subscribe(strip, [strip](const BookPtr& book) {
        strip->updateProgress(book);
    });
    return strip;
}

void TopViewController::showTab(Tab tab)
{
    // The map holds plain pointers and reuses them on the next visit, so these pages must not be
    // deleted while this view lives, unlike those given straight to showPage.
    if (!m_pages.contains(tab))
        m_pages.insert(tab, makePage(tab));
    showPage(m_pages[tab]);
    // This follows the page switch, which may have sent the focus to the sidebar. The home page is
    // no shelf, so there the cast gives null and the focus stays.
    if (auto* shelf = qobject_cast<BookListViewController*>(m_pages[tab]))
        shelf->takeFocusSoon();
}

QWidget* TopViewController::makePage(Tab tab)
{
    if (tab == Tab::myLibrary || tab == Tab::favorites) {
        const ShelfType shelf = tab == Tab::myLibrary ? ShelfType::myLibrary : ShelfType::favorites;
        return new BookListViewController(shelf, m_library, m_optionsMenu, m_userState);
    }
    // Any tab that is not one of the two shelves gets the home page.
    return new HomeViewController(m_library, m_optionsMenu, m_userState);
}

void TopViewController::showPage(QWidget* page)
{
    QWidget* const mainView = m_pageStack->parentWidget();
    if (m_pageStack->indexOf(page) < 0) {
        m_pageStack->addWidget(page);
        // A new page's widgets join the tab order late, so it is set again: sidebar, page, strip.
        arrangeTabOrder({m_sidebar, mainView, m_downloadStrip});
    }
    // The stack would hand the focus to anything on the new page, and scroll to that.
    if (page != m_pageStack->currentWidget() && mainView->isAncestorOf(window()->focusWidget()))
        focusSidebar();
    m_pageStack->setCurrentWidget(page);
}

void TopViewController::focusSidebar()
{
    // With no entry selected, the focus stays where it is.
    if (QWidget* entry = m_sidebar->selectedEntry())
        entry->setFocus();
}

void TopViewController::setCoveredByPanel(bool covered)
{
    setDragAndDropDisabled(covered);
    // Raised above its siblings, the sidebar can still be clicked beside a panel that covers this
    // view.
    if (covered)
        m_sidebar->raise();
}

void TopViewController::updateOverlay(const std::optional<QString>& title, const QString& subtitle)
{
    // If the text changes while the overlay has the focus, the widget remembered from the first
    // call is kept. Otherwise the overlay would be remembered as the place to go back to.
    const bool holdsFocus = focusWidget() == m_overlay;
    if (title) {
        if (!holdsFocus)
            m_focusUnderOverlay = focusWidget();
        m_overlay->present(*title, subtitle);
        if (isVisible())
            m_overlay->setFocus();
        return;
    }
    // The focus goes back before the overlay hides, since Qt would pass it to some other widget on
    // hiding. If the user has moved it meanwhile, or the old widget is deleted, nothing is handed
    // back.
    if (holdsFocus && m_focusUnderOverlay)
        m_focusUnderOverlay->setFocus();
    m_overlay->hide();
}

/// The page scrolls while the keyboard is in the sidebar, too, as it is after a click there.
void TopViewController::keyPressEvent(QKeyEvent* event)
{
    // A page that can't scroll, or that does not take the key, leaves it to the base class.
    auto* page = qobject_cast<BasicScrollView*>(m_pageStack->currentWidget());
    if (!page || !page->scrollBy(*event))
        DragAndDropView::keyPressEvent(event);
}

void TopViewController::resizeEvent(QResizeEvent* event)
{
    DragAndDropView::resizeEvent(event);
    // No layout holds the overlay, so its size has to follow the view's by hand.
    m_overlay->setGeometry(rect());
}
