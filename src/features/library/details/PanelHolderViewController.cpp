/*
 * Fills a side panel with a scrolling view of one title's details, made anew each time, and lets
 * the library decide what a request to close does.
 */
#include "features/library/details/PanelHolderViewController.h"

#include "features/library/details/BookInfoView.h"
#include "features/library/model/LibraryActions.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/views/BasicScrollView.h"

PanelHolderViewController::PanelHolderViewController(LibraryActions& library, QWidget* parent)
    : SidePanel(tr("Book Information"), parent), m_library(library), m_scrollView(new BasicScrollView)
{
    m_scrollView->setAcceptsFirst(false);
    addFullViewConstraints(m_scrollView, body());
    connect(this, &SidePanel::closeRequested, this, [this] { m_library.closeBookInfoPanel(true, true); });
}

void PanelHolderViewController::showDetails(const BookViewModelPtr& book)
{
    book->setActive(true);
    // The content must be in place before slideIn, which looks in the body for the first view to
    // focus.
    m_scrollView->setDocumentView(new BookInfoView(book, m_library));
    slideIn(tr("Showing book information for %1").arg(book->book->title()));
}
