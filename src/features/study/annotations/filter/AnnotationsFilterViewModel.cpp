/*
 * Reads the one published filter and narrows a collection to the highlights with a note or to
 * those of one highlighter, or returns it unchanged.
 */
#include "features/study/annotations/filter/AnnotationsFilterViewModel.h"

std::optional<LXHighlighter> AnnotationsFilterViewModel::filteredByHighlighter() const
{
    // Empty both without a filter and when notes filter; isFilteredByNotes() tells the two apart.
    return filter.value() ? filter.value()->highlighter : std::nullopt;
}

LXHighlightCollection AnnotationsFilterViewModel::apply(const LXHighlightCollection& highlights) const
{
    if (isFilteredByNotes())
        return highlights.filtered(
            highlights.filterByKind(LXHighlightKindEnum::WithNote, highlights.tokens()));
    if (const auto highlighter = filteredByHighlighter())
        return highlights.filtered(highlights.filterByHighlighter(*highlighter, highlights.tokens()));
    return highlights;
}

void AnnotationsFilterViewModel::selectHighlighter(const LXHighlighter& highlighter)
{
    // An empty optional equals no highlighter, so with no filter, or with the one for notes, this
    // goes on to set the new one.
    if (filteredByHighlighter() == highlighter)
        clearFilters();
    else
        filter.set(AnnotationsFilter{highlighter});
}
