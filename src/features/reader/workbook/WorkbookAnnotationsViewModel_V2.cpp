/*
 * Turns the book's highlights into the chapters that the list shows. A change of the highlights,
 * the contents or the filter leads to updateSections(), which does nothing while the model is
 * inactive or the contents are loading. Becoming active runs it too, which makes up for changes
 * passed over in the meantime.
 */
#include "features/reader/workbook/WorkbookAnnotationsViewModel_V2.h"

#include "features/reader/model/TableOfContentsViewModel2.h"
#include "praxion/LXHighlightCollectionSorter.h"

WorkbookAnnotationsViewModel_V2::WorkbookAnnotationsViewModel_V2(BookPtr book,
                                                                 TableOfContentsViewModel2& contents)
    : m_book(std::move(book)), m_contents(contents)
{
    m_contents.loadTableOfContents();

    const auto update = [this] { updateSections(); };
    m_book->observeHighlights().subscribe(this, update);
    m_contents.state.subscribe(this, update);
    filterViewModel.filter.subscribe(this, update);
    didBecomeActive().subscribe(this, update);
}

void WorkbookAnnotationsViewModel_V2::updateSections()
{
    if (active() && m_contents.state.value() != TOCState::loading)
        sections.set(group(filterViewModel.apply(m_book->highlights())));
}

QList<HighlightListSection>
WorkbookAnnotationsViewModel_V2::group(const LXHighlightCollection& highlights) const
{
    if (highlights.tokens().isEmpty())
        return {};
    const std::optional<FlattenedTOC>& toc = m_contents.flattenedTOC.value();
    // Without usable contents all highlights form one section under the book's title, with 0 as
    // its id.
    if (!toc || toc->tokens.isEmpty())
        return {{0, m_book->title(), highlights.tokens()}};

    // Sections stand in the order in which their ids first come up: entries 5, 7, 5 give sections
    // 5 and 7, with the last tokens added at the end of section 5.
    QList<HighlightListSection> chapters;
    for (const auto& [entry, tokens] : highlights.getSorter().groupAll(toc->collection, toc->tokens)) {
        // Contents that are out of reading order can bring a chapter up twice.
        if (const auto known = std::ranges::find(chapters, entry.id, &HighlightListSection::id);
            known != chapters.end())
            known->items += tokens;
        else
            chapters.append({entry.id, toc->collection.getTitle(entry), tokens});
    }
    return chapters;
}
