/*
 * Republishes one title's highlights under a filter that can be changed later.
 */
#include "state/HighlightEventsObserver.h"

HighlightEventsObserver::HighlightEventsObserver(BookPtr book, const QList<LXBookTextRange>& filter,
                                                 QObject* parent)
    : QObject(parent), m_book(std::move(book))
{
    setFilter(filter);
}

void HighlightEventsObserver::setFilter(const QList<LXBookTextRange>& filter)
{
    m_filter = filter;
    // The former subscription ends first, so collections for the old filter no longer reach
    // m_highlights.
    m_observation.cancel();
    m_observation = m_book->observeHighlights(filter).subscribe(
        this, [this](const LXHighlightCollection& highlights) { m_highlights.set(highlights); });
}
