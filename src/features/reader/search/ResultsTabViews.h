#pragma once

#include "features/reader/search/IntegratedBookSearchViewModel.h"

#include <QWidget>

class BasicTableCellView;
class BasicTableView;
class ExpandCollapseBar;
class HitMarker;
class HitOutlineView;
class QStackedLayout;

/// The base of the tabs of a title's search results: a list, or a page that says why there is none.
class ResultsTabView : public QWidget
{
    Q_OBJECT

protected:
    /// Takes `emptyPage`. `marker` must last for as long as the tab is in use.
    ResultsTabView(QWidget* emptyPage, HitMarker& marker);

    /// Makes the list an outline under "Expand" and "Collapse".
    HitOutlineView* addOutline(const QString& name);
    void showList(bool shows);

    void resizeEvent(QResizeEvent* event) override;

    HitMarker& m_marker;

private:
    QStackedLayout* m_pages;
    ExpandCollapseBar* m_expandBar = nullptr;
};

class ContentResultsViewController : public ResultsTabView
{
    Q_OBJECT

public:
    explicit ContentResultsViewController(HitMarker& marker);
    void reloadResults(const BookSearchHits& hits);

private:
    HitOutlineView* m_outline;
};

class FigureResultsViewController : public ResultsTabView
{
    Q_OBJECT

public:
    FigureResultsViewController(BookPtr book, HitMarker& marker);
    void reloadResults(const BookSearchHits& hits);

private:
    const BookPtr m_book;
    HitOutlineView* m_outline;
};

/// Highlights, notes and bookmarks in one list. One that is deleted leaves it.
class WorkbookResultsViewController : public ResultsTabView
{
    Q_OBJECT

public:
    WorkbookResultsViewController(BookPtr book, HitMarker& marker);
    void reloadResults(const BookSearchHits& hits);

signals:
    void countChanged(qsizetype count);

private:
    void dropDeleted();
    void showHits();
    BasicTableCellView* makeRow(const WorkbookSearchHitViewModel& hit);

    const BookPtr m_book;
    BasicTableView* m_table;
    QList<WorkbookSearchHitViewModel> m_hits;
    QString m_searchTerm;
};
