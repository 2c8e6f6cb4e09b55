/*
 * Holds the three lists of a search's results, each stacked with a page for when it is empty. The
 * base class owns the stack: page 0 is the empty page and page 1 the list, which each subclass
 * adds in its constructor. reloadResults fills the list and then picks the page. Figure and
 * workbook rows are made through callbacks, which register every row with the shared marker by its
 * place in the book. The workbook list also follows deletions in the book.
 */
#include "features/reader/search/ResultsTabViews.h"

#include "features/reader/search/FigureMatchItemCellView.h"
#include "features/reader/search/SearchEmptyPages.h"
#include "features/reader/search/WorkbookMatchRows.h"
#include "features/study/common/ExpandCollapseBar.h"
#include "features/study/searchresults/HitMarker.h"
#include "features/study/searchresults/HitOutlineView.h"
#include "state/PrintedPageLabel.h"
#include "ui/lists/BasicTableView.h"
#include "ui/support/TabOrder.h"

#include <QBoxLayout>
#include <QStackedLayout>

#include <set>

namespace {

// The variant's index is part of the key because a highlight and a bookmark may have the same id:
// id 7 gives 0_7 for the highlight and 1_7 for the bookmark.
QString keyOf(const WorkbookSearchHitViewModel& hit)
{
    const qint32 id = std::visit([](const auto& item) { return item.token.id; }, hit);
    return QString("%1_%2").arg(hit.index()).arg(id);
}

} // namespace

ResultsTabView::ResultsTabView(QWidget* emptyPage, HitMarker& marker)
    : m_marker(marker), m_pages(new QStackedLayout(this))
{
    m_pages->addWidget(emptyPage);
}

void ResultsTabView::showList(bool shows)
{
    // Index 1 exists only once a subclass has added its list, so that must happen before the first
    // call with true.
    m_pages->setCurrentIndex(shows ? 1 : 0);
}

void ResultsTabView::resizeEvent(QResizeEvent*)
{
    constexpr int roomyHeight = 160;
    // The workbook tab has no bar, and in the other tabs it is null until addOutline has run.
    if (m_expandBar)
        m_expandBar->setHasRoom(height() >= roomyHeight);
}

HitOutlineView* ResultsTabView::addOutline(const QString& name)
{
    auto* page = new QWidget;
    auto* outline = new HitOutlineView(page);
    outline->setAccessibleName(name);
    m_expandBar = new ExpandCollapseBar(*outline, page);

    auto* column = new QVBoxLayout(page);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(m_expandBar);
    column->addWidget(outline, 1);

    m_pages->addWidget(page);
    arrangeTabOrder({m_expandBar, outline});
    return outline;
}

ContentResultsViewController::ContentResultsViewController(HitMarker& marker)
    : ResultsTabView(new NoSearchResultsViewController(tr("No content results found.")), marker),
      m_outline(addOutline(tr("Content results")))
{}

void ContentResultsViewController::reloadResults(const BookSearchHits& hits)
{
    m_outline->setContentHits(hits.content, m_marker);
    showList(!hits.content.isEmpty());
}

FigureResultsViewController::FigureResultsViewController(BookPtr book, HitMarker& marker)
    : ResultsTabView(new NoSearchResultsViewController(tr("No figures results found."),
                                                       tr("Some figures may not be available to search.")),
                     marker),
      m_book(std::move(book)), m_outline(addOutline(tr("Figure results")))
{}

void FigureResultsViewController::reloadResults(const BookSearchHits& hits)
{
    QList<HitOutlineView::Chapter> chapters;
    for (const FiguresInTOCItem& chapter : hits.figures) {
        // The callback keeps its own copies of the chapter's figures and of the term, so it does
        // not depend on `hits` after this call. It does capture `this`, so it must not be called
        // once the tab is gone.
        const auto makeRow = [this, figures = chapter.figures, term = hits.term](int index) {
            const FigureViewModel& figure = figures[index];
            auto* row =
                new FigureMatchItemCellView(figure, printedPageLabel(*m_book, figure.location()), term);
            m_marker.track(row, figure.location());
            return row;
        };
        chapters.append({chapter.title, chapter.figures.size(), makeRow});
    }
    m_outline->setChapters(chapters);
    showList(!chapters.isEmpty());
}

WorkbookResultsViewController::WorkbookResultsViewController(BookPtr book, HitMarker& marker)
    : ResultsTabView(
        new NoSearchResultsViewController(
            tr("No workbook results found."), {},
            tr("Fill up your workbook! Make a highlight or note to save for later or add a bookmark "
               "to save your spot!")),
        marker),
      m_book(std::move(book)), m_table(new BasicTableView)
{
    m_table->setAccessibleName(tr("Workbook results"));
    m_table->configure<WorkbookSearchHitViewModel>(
        keyOf, [this](int, const WorkbookSearchHitViewModel& hit) { return makeRow(hit); });
    layout()->addWidget(m_table);

    // Both subscriptions lead to the same check, which returns at once while there are no hits.
    m_book->observeHighlights().subscribe(this, [this] { dropDeleted(); });
    m_book->observeUserBookmarks().subscribe(this, [this] { dropDeleted(); });
}

void WorkbookResultsViewController::reloadResults(const BookSearchHits& hits)
{
    m_table->updateContent(QList<WorkbookSearchHitViewModel>()); // no row keeps the former term
    // The hits and the term must both be in place before showHits, because makeRow reads
    // m_searchTerm for highlight rows.
    m_hits = hits.workbook;
    m_searchTerm = hits.term;
    showHits();
}

void WorkbookResultsViewController::dropDeleted()
{
    if (m_hits.isEmpty())
        return;
    const QList<LXHighlightToken> highlightList = m_book->highlights().tokens();
    const std::set highlights(highlightList.begin(), highlightList.end());
    const QList<LXBookmarkToken> bookmarks = m_book->userBookmarks().tokens();
    // A hit counts as deleted when its token is no longer in the book's current list. Nothing is
    // added here, so a new highlight that holds the term appears only with the next search.
    const auto isDeleted = [&](const WorkbookSearchHitViewModel& hit) {
        const auto* highlight = std::get_if<HighlightItem>(&hit);
        return highlight ? !highlights.contains(highlight->token)
                         : !bookmarks.contains(std::get<BookmarkViewModel>(hit).token);
    };
    // Other changes to highlights or bookmarks leave the table and the count alone. If one of
    // three hits is deleted, 2 is emitted and the tab shows (2). When the last one goes, showHits
    // turns to the empty page.
    if (m_hits.removeIf(isDeleted) > 0) {
        showHits();
        emit countChanged(m_hits.size());
    }
}

void WorkbookResultsViewController::showHits()
{
    m_table->updateContent(m_hits);
    showList(!m_hits.isEmpty());
}

BasicTableCellView* WorkbookResultsViewController::makeRow(const WorkbookSearchHitViewModel& hit)
{
    if (const auto* highlight = std::get_if<HighlightItem>(&hit)) {
        auto* row = new NotebookMatchItemCellView(*highlight, m_searchTerm);
        m_marker.track(row, highlight->location());
        return row;
    }
    const auto& bookmark = std::get<BookmarkViewModel>(hit);
    auto* row = new BookmarkMatchItemCellView(bookmark);
    m_marker.track(row, bookmark.location);
    return row;
}
