#pragma once

#include "praxion/Book.h"
#include "ui/containers/TabbedViewController.h"

class ContentResultsViewController;
class FigureResultsViewController;
class HitMarker;
class WorkbookResultsViewController;
struct BookSearchHits;

/// The results of a search in one title, under the tabs "Content", "Figures" and "Workbook".
class BookResultsViewController : public TabbedViewController
{
    Q_OBJECT

public:
    /// `marker` must last for as long as the tabs are in use. A change of tab clears it.
    BookResultsViewController(const BookPtr& book, HitMarker& marker);

    /// Selects the first tab that has any.
    void showResults(const BookSearchHits& hits);

private:
    void setCount(int tab, qsizetype count);

    ContentResultsViewController* m_content;
    FigureResultsViewController* m_figures;
    WorkbookResultsViewController* m_workbook;
};
