#pragma once

#include "state/AnnotationEventsObserver.h"

/// Follows the highlights of one title. Owned by the panel or list that shows them.
class HighlightEventsObserver
    : public AnnotationEventsObserver<LXHighlightCollection, &Book::observeHighlights>
{
public:
    using AnnotationEventsObserver::AnnotationEventsObserver;

    /// The last collection reported, then each new one.
    Stream<std::optional<LXHighlightCollection>> highlightsSubject() const { return latest(); }
};
