#pragma once

#include "features/library/details/SidePanel.h"
#include "state/BookViewModel.h"

class AccessibilityClaimsViewController;
class BasicScrollView;
class BookPanelHeader;
class LibraryActions;
class TabbedViewController;

/// The "Book Information" panel: a title's cover and name over its details and its accessibility claims.
/// The library makes one over its view, and keeps it for every title.
class ViewPanelViewController : public SidePanel
{
    Q_OBJECT

public:
    enum class Tab { Details = 1, Accessibility };

    ViewPanelViewController(LibraryActions& library, QWidget* parent);

    /// Fills the panel and slides it in.
    void showBook(const BookViewModelPtr& book, Tab tab);
    void selectTab(Tab tab);

private:
    void showPage(Tab tab);
    void coverPressed();

    LibraryActions& m_library;
    BookViewModelPtr m_book;

    BasicScrollView* m_scrollView;
    BookPanelHeader* m_header;
    TabbedViewController* m_tabs;
    QWidget* m_detailsHolder;
    AccessibilityClaimsViewController* m_claims;
    QWidget* m_noClaims;
};
