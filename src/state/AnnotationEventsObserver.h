/*
 * Keeps the latest value of one of a book's annotation streams for derived classes. Each change of
 * filter replaces the subscription, and what the new stream delivers goes into the same stored
 * value.
 */
#pragma once

#include "platform/Published.h"
#include "praxion/Book.h"

/// Follows one kind of a title's annotations, within a filter that can change.
template <class Collection, Stream<Collection> (Book::*observe)(QList<LXBookTextRange>) const>
class AnnotationEventsObserver : public QObject
{
public:
    /// An empty filter is the whole title.
    explicit AnnotationEventsObserver(BookPtr book, const QList<LXBookTextRange>& filter = {},
                                      QObject* parent = nullptr)
        : QObject(parent), m_book(std::move(book))
    {
        setFilter(filter);
    }

    const QList<LXBookTextRange>& filter() const { return m_filter; }

    void setFilter(const QList<LXBookTextRange>& filter)
    {
        m_filter = filter;
        // The old subscription ends before the new one starts, so results for the old filter can't
        // mix with those for the new one.
        m_observation.cancel();
        m_observation =
            std::invoke(observe, m_book, filter).subscribe(this, [this](const Collection& latest) {
                m_latest.set(latest);
            });
    }

protected:
    // Holds nullopt until the first delivery. A new filter doesn't reset it, so the former value
    // stays until the new stream delivers.
    Stream<std::optional<Collection>> latest() const { return m_latest.stored(); }

private:
    BookPtr m_book;
    QList<LXBookTextRange> m_filter;
    Subscription m_observation;
    Published<std::optional<Collection>> m_latest;
};
