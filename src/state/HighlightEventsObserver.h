#pragma once

#include "platform/Published.h"
#include "praxion/Book.h"

/// Follows the highlights of one title. Owned by the panel or list that shows them.
class HighlightEventsObserver : public QObject
{
public:
    /// An empty filter is the whole title.
    explicit HighlightEventsObserver(BookPtr book, const QList<LXBookTextRange>& filter = {},
                                     QObject* parent = nullptr);

    const QList<LXBookTextRange>& filter() const { return m_filter; }
    void setFilter(const QList<LXBookTextRange>& filter);

    /// The last collection reported, then each new one.
    Stream<std::optional<LXHighlightCollection>> highlightsSubject() const { return m_highlights.stored(); }

private:
    BookPtr m_book;
    QList<LXBookTextRange> m_filter;
    Subscription m_observation;
    Published<std::optional<LXHighlightCollection>> m_highlights;
};
