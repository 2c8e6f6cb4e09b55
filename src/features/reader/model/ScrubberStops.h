#pragma once

#include "praxion/LXBookLocation.h"

#include <QList>

/// A page or a chapter that the slider can be set to.
struct ScrubberStop
{
    QString chapterTitle;
    QString pageLabel;
    LXBookLocation location;
};

/// The places that the slider runs over, in reading order, with the sums between a place in the title and a
/// position from 0 to 1. A value.
class ScrubberStops
{
public:
    ScrubberStops() = default;
    explicit ScrubberStops(QList<ScrubberStop> stops) : m_stops(std::move(stops)) {}

    const QList<ScrubberStop>& all() const { return m_stops; }
    int count() const { return int(m_stops.size()); }

    /// None without stops, or if `position` is not a number.
    std::optional<ScrubberStop> at(float position) const;

    /// The index of the stop that `location` lies in; 0 before them all.
    int indexHolding(const LXBookLocation& location) const;

    float positionOf(int index) const;

private:
    QList<ScrubberStop> m_stops;
};
