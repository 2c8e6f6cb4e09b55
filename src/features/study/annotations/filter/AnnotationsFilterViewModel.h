#pragma once

#include "platform/Published.h"
#include "praxion/LXHighlightCollection.h"

/// Which of a title's highlights a list shows: all, those of one highlighter, or those with a note. Owned
/// by the list's model; the filter bar changes it. Never stored.
class AnnotationsFilterViewModel
{
public:
    struct AnnotationsFilter
    {
        /// None for the highlights that have a note.
        std::optional<LXHighlighter> highlighter;

        bool operator==(const AnnotationsFilter&) const = default;
    };

    /// None shows every highlight.
    Published<std::optional<AnnotationsFilter>> filter;

    bool isFilteredByNotes() const { return filter.value() && !filter.value()->highlighter; }
    std::optional<LXHighlighter> filteredByHighlighter() const;

    /// The highlights that the filter lets through.
    LXHighlightCollection apply(const LXHighlightCollection& highlights) const;

    void clearFilters() { filter.set(std::nullopt); }
    void filterByNotes() { filter.set(AnnotationsFilter{}); }

    /// Takes the place of any other filter; for the highlighter that filters already, clears it.
    void selectHighlighter(const LXHighlighter& highlighter);
};
