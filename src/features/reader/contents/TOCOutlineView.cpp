#include "features/reader/contents/TOCOutlineView.h"

#include "core/AnalyticsLogger.h"
#include "core/Colors.h"
#include "features/reader/contents/TOCItemCellView.h"
#include "features/reader/contents/TOCTreeModel.h"
#include "features/reader/model/PageLabel.h"

TOCOutlineView::TOCOutlineView(BookPtr book, QWidget* parent)
    : BasicOutlineView(parent), m_book(std::move(book))
{
    setBackgroundColor(Colors::PaletteTOCBackground);
    setAccessibleName(tr("Table of Contents"));
    connect(this, &BasicOutlineView::expansionChanged, this, &TOCOutlineView::moveMark);
}

void TOCOutlineView::setContents(TOCTreeModel* contents)
{
    m_contents = contents;
    setModel(contents, [this](const QModelIndex& item) { return makeRow(item); });
    if (contents->rowCount() == 1)
        expand(contents->index(0, 0)); // it only has the title's name, and all the chapters below it
}

void TOCOutlineView::markCurrentPage(const LXBookLocation& location, bool expand)
{
    if (!m_contents)
        return;
    m_currentPath = m_contents->pathTo(location);
    for (const QModelIndex& item : std::as_const(m_currentPath)) {
        const TOCViewModel& node = m_contents->node(item);
        if (expand && !node.children.empty() && node.location != location && !isItemExpanded(item))
            BasicOutlineView::expand(item);
    }
    moveMark();
}

void TOCOutlineView::scrollToCurrentPage()
{
    // A hidden list doesn't know its height.
    m_scrollsWhenShown = !isVisible();
    if (isVisible())
        scrollToRow(rowForItem(m_marked));
}

void TOCOutlineView::showEvent(QShowEvent* event)
{
    BasicOutlineView::showEvent(event);
    if (m_scrollsWhenShown)
        callSoon(this, [this] { scrollToCurrentPage(); });
}

BasicTableCellView* TOCOutlineView::makeRow(const QModelIndex& item)
{
    const TOCViewModel& node = m_contents->node(item);
    auto* row = new TOCItemCellView(node, printedPageLabel(*m_book, node.location));
    if (item == m_marked)
        row->setCurrent(true);
    if (node.location)
        connect(row, &TOCItemCellView::chosen, this, [this, &node] { emit locationChosen(*node.location); });
    connect(row, &TOCItemCellView::toggleRequested, this, [this, item] { toggleChapter(item); });
    return row;
}

void TOCOutlineView::toggleChapter(const QModelIndex& item)
{
    logEvent(isItemExpanded(item) ? AnalyticsEvent::toc_collapse : AnalyticsEvent::toc_expand,
             {{"lxbid", m_book->id()}});
    toggleItem(item);
}

void TOCOutlineView::moveMark()
{
    QModelIndex deepest;
    for (const QModelIndex& item : std::as_const(m_currentPath)) {
        if (rowForItem(item) >= 0)
            deepest = item;
    }
    if (deepest == m_marked)
        return;
    // The list is left to whoever has scrolled away from the mark to look through it.
    const bool isLookedThrough = !isMarkInSight() && (underMouse() || isAncestorOf(window()->focusWidget()));
    showMark(false);
    m_marked = deepest;
    showMark(true);
    // Tab enters the list at the selected row, and should not scroll it away from the reader's place.
    if (!isAncestorOf(window()->focusWidget()))
        markSelected(m_marked);
    if (!isLookedThrough)
        scrollToCurrentPage();
}

bool TOCOutlineView::isMarkInSight() const
{
    const QWidget* row = viewAtRow(rowForItem(m_marked));
    return row && !row->visibleRegion().isEmpty();
}

/// Changes the row where it is: one made afresh would lose a click that is being counted.
void TOCOutlineView::showMark(bool shown)
{
    if (auto* row = qobject_cast<TOCItemCellView*>(viewAtRow(rowForItem(m_marked))))
        row->setCurrent(shown);
}
