/*
 * Spreads the hits of one book search over three tabs, puts the number of hits on each and picks
 * the tab to open. showResults sets all the counts at once; later the workbook tab reports a new
 * count itself when deleted items leave its list.
 */
#include "features/reader/search/BookResultsViewController.h"

#include "core/Colors.h"
#include "features/reader/search/ResultsTabViews.h"
#include "features/study/searchresults/HitMarker.h"

namespace {

// The numbers start at 1 and must follow the order of the list given to updateTabTitles.
enum TabNumber { contentTab = 1, figuresTab, workbookTab };

} // namespace

BookResultsViewController::BookResultsViewController(const BookPtr& book, HitMarker& marker)
    : m_content(new ContentResultsViewController(marker)),
      m_figures(new FigureResultsViewController(book, marker)),
      m_workbook(new WorkbookResultsViewController(book, marker))
{
    setBackgroundColor(Colors::PaletteAllOnes);
    updateTabTitles({{tr("Content"), "iconcontent_results", {}, m_content},
                     {tr("Figures"), "iconfigure_results", {}, m_figures},
                     {tr("Workbook"), "workbook", {}, m_workbook}});
    connect(this, &TabbedViewController::tabChanged, &marker, &HitMarker::clear);
    connect(m_workbook, &WorkbookResultsViewController::countChanged, this,
            [this](qsizetype count) { setCount(workbookTab, count); });
}

void BookResultsViewController::showResults(const BookSearchHits& hits)
{
    m_content->reloadResults(hits);
    m_figures->reloadResults(hits);
    m_workbook->reloadResults(hits);
    setCount(contentTab, hits.contentCount());
    setCount(figuresTab, hits.figureCount());
    setCount(workbookTab, hits.workbook.size());
    // With no content hits but two figures, the figures tab opens. The workbook tab is the
    // fallback, also when nothing was found.
    selectTab(!hits.content.isEmpty() ? contentTab : !hits.figures.isEmpty() ? figuresTab : workbookTab);
}

void BookResultsViewController::setCount(int tab, qsizetype count)
{
    setTabCount(tab, QString("(%1)").arg(count));
}
