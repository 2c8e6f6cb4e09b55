#pragma once

#include "state/AnnotationEventsObserver.h"

/// Follows the reader's bookmarks in one title. Owned by the control or list that shows them.
class UserBookmarkEventsObserver
    : public AnnotationEventsObserver<LXBookmarkCollection, &Book::observeUserBookmarks>
{
public:
    using AnnotationEventsObserver::AnnotationEventsObserver;

    /// The last collection reported, then each new one.
    Stream<std::optional<LXBookmarkCollection>> bookmarks() const { return latest(); }
};
