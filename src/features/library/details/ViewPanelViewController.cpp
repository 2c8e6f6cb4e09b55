/*
 * Builds one scrolling column of header, tabs and three stacked pages, and refills it for each
 * title. showBook stores the title before it selects a tab, because showPage reads m_book to
 * choose between the two claims pages. Both the header's close button and the base panel's own
 * requests end in closeRequested, which asks the library to close the panel.
 */
#include "features/library/details/ViewPanelViewController.h"

#include "core/Colors.h"
#include "features/library/details/AccessibilityClaimsViewController.h"
#include "features/library/details/BookDetailsViewController.h"
#include "features/library/details/BookPanelHeader.h"
#include "features/library/details/NoAccessibilityClaimsViewController.h"
#include "features/library/model/LibraryActions.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/containers/TabbedViewController.h"
#include "ui/views/BasicScrollView.h"

#include <QBoxLayout>
#include <QScrollBar>

ViewPanelViewController::ViewPanelViewController(LibraryActions& library, QWidget* parent)
    : SidePanel(tr("Book Information"), parent), m_library(library), m_scrollView(new BasicScrollView),
      m_header(new BookPanelHeader), m_tabs(new TabbedViewController), m_detailsHolder(new QWidget),
      m_claims(new AccessibilityClaimsViewController), m_noClaims(new NoAccessibilityClaimsViewController)
{
    // The pages are not the tab view's, which would make each as tall as the tallest.
    m_tabs->updateTabTitles({{.title = tr("Details")}, {.title = tr("Accessibility")}});
    m_tabs->setSpreadsTabs(false);
    m_tabs->setBackgroundColor(Colors::PaletteAllOnes);

    auto* content = new QWidget;
    auto* column = new QVBoxLayout(content);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_header);
    column->addWidget(m_tabs);
    // A box layout gives hidden widgets no room, so the one visible page gets all the height that
    // is left.
    for (QWidget* page : QWidgetList{m_detailsHolder, m_claims, m_noClaims})
        column->addWidget(page, 1);
    m_scrollView->setAcceptsFirst(false);
    m_scrollView->setDocumentView(content);
    addFullViewConstraints(m_scrollView, body());

    // The number is cast straight to Tab, which starts at 1, so the titles set above must keep the
    // order of the enum: 1 is Details, 2 is Accessibility.
    connect(m_tabs, &TabbedViewController::tabChanged, this, [this](int number) { showPage(Tab(number)); });
    connect(m_header, &BookPanelHeader::closePressed, this, &SidePanel::closeRequested);
    connect(m_header, &BookPanelHeader::coverPressed, this, &ViewPanelViewController::coverPressed);
    connect(this, &SidePanel::closeRequested, this, [this] { m_library.closeBookInfoPanel(true, true); });
}

void ViewPanelViewController::showBook(const BookViewModelPtr& book, Tab tab)
{
    // Taken away first, so that the content is swapped out of sight and a panel already open for
    // another title slides in afresh.
    dismiss();
    m_book = book;
    book->setActive(true);
    m_header->configure(book);
    myPresent(new BookDetailsViewController(book, m_library), m_detailsHolder);
    m_claims->setBookId(book->bookid);
    selectTab(tab);
    // The scroll view outlives each title and would otherwise keep the position reached in the
    // last one.
    m_scrollView->verticalScrollBar()->setValue(0);
    slideIn(tr("Showing book information for %1").arg(book->book->titleNoEdition()));
}

void ViewPanelViewController::selectTab(Tab tab)
{
    m_tabs->selectTab(int(tab));
}

void ViewPanelViewController::showPage(Tab tab)
{
    // Side-loaded books get the page without claims, though their id has been passed to the other
    // one as well.
    QWidget* const claims = m_book->book->isSideLoaded() ? m_noClaims : m_claims;
    QWidget* const shown = tab == Tab::Details ? m_detailsHolder : claims;
    for (QWidget* page : QWidgetList{m_detailsHolder, m_claims, m_noClaims})
        page->setVisible(page == shown);
}

void ViewPanelViewController::coverPressed()
{
    // The copy keeps the title alive through the calls below, even if m_book is replaced
    // meanwhile.
    const BookViewModelPtr book = m_book;
    m_library.openOrDownloadBook(book);
    // An e-book that is not on the device yet leaves the panel open. Anything other than an e-book
    // closes it at once.
    if (!book->isEBook())
        m_library.closeBookInfoPanel(true, true);
    else if (book->downloadState.value() == DownloadState::bookOnDevice)
        m_library.closeBookInfoPanel(true, false); // the reader takes the focus
}
