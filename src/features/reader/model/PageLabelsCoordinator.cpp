/*
 * Combines page labels from two sources that arrive independently: the table of contents, whenever
 * its root is published, and the labels loaded from the book. Each source fills its own list and
 * calls `updatePageLabels`, which publishes what is there so far. Sorting and merging by place
 * happen only when both lists have entries; a single list is published as it came.
 */
#include "features/reader/model/PageLabelsCoordinator.h"

#include "features/reader/model/TableOfContentsViewModel.h"
#include "praxion/PraxionError.h"
#include "state/BookViewModel.h"

#include <map>

namespace {

QList<PageLabel> labelsOf(const TableOfContentsItemViewModel& root)
{
    QList<PageLabel> labels;
    for (const auto& entry : root.descendants()) {
        // An entry without a place gets a default location, so in a merge such entries share one
        // key and only the last remains.
        if (const QString label = entry.pageLabel(); !label.isEmpty())
            labels.append({label, entry.bookLocation().value_or(LXBookLocation())});
    }
    return labels;
}

/// In reading order; of several labels at one place, the last stays, as it does for a bookmark.
QList<PageLabel> mergePageLabels(const QList<PageLabel>& labels)
{
    std::map<LXBookLocation, QString> byPlace;
    for (const auto& [label, location] : labels)
        byPlace.insert_or_assign(location, label);

    QList<PageLabel> merged;
    for (const auto& [location, label] : byPlace)
        merged.append({label, location});
    return merged;
}

} // namespace

PageLabelsCoordinator::PageLabelsCoordinator(BookViewModel& book) : m_book(book.book)
{
    // The contents are followed only for a title with page labels, but the book's own are loaded
    // either way.
    if (book.hasPageLabels()) {
        book.tableOfContentsViewModel()->rootItem.subscribe(this, [this](const auto& root) {
            // The list is replaced, not extended, because the root may be published again; a root
            // that is gone empties it.
            m_tocLabels = root ? labelsOf(*root) : QList<PageLabel>();
            updatePageLabels();
        });
    }
    loadPageLabels();
}

Job<> PageLabelsCoordinator::loadPageLabels()
{
    std::optional<LXPageLabelCollection> pages;
    try {
        pages = co_await m_book->getPageLabels();
    } catch (const PraxionError&) {
        // The labels of the contents will do.
    }
    // After a failed load the published labels stay as the contents left them.
    if (!pages)
        co_return;
    for (const LXPageLabelToken page : pages->tokens()) {
        m_pageLabelsFromLoad.append(
            {pages->getPageLabel(page), pages->getBookLocation(page).value_or(LXBookLocation())});
    }
    updatePageLabels();
}

void PageLabelsCoordinator::updatePageLabels()
{
    // The contents come first, so where both have a label at one place, the loaded one replaces
    // theirs in the merge.
    const QList<PageLabel> all = m_tocLabels + m_pageLabelsFromLoad;
    const bool hasBoth = !m_tocLabels.isEmpty() && !m_pageLabelsFromLoad.isEmpty();
    pageLabels.set(hasBoth ? mergePageLabels(all) : all);
}
