#pragma once

#include "features/library/details/SidePanel.h"
#include "state/BookViewModel.h"

class BasicScrollView;
class LibraryActions;

/// The plainer "Book Information" panel, around a `BookInfoView`. It can stand in for the
/// `ViewPanelViewController`, and is owned by the view that it covers.
class PanelHolderViewController : public SidePanel
{
    Q_OBJECT

public:
    PanelHolderViewController(LibraryActions& library, QWidget* parent);

    /// Fills the panel and slides it in.
    void showDetails(const BookViewModelPtr& book);

private:
    LibraryActions& m_library;
    BasicScrollView* m_scrollView;
};
