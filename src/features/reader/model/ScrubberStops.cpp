/*
 * Turns slider positions into stops and locations into stop indexes; the binary search needs the
 * stops sorted by location.
 */
#include "features/reader/model/ScrubberStops.h"

#include <cmath>

std::optional<ScrubberStop> ScrubberStops::at(float position) const
{
    if (m_stops.isEmpty() || std::isnan(position))
        return std::nullopt;
    // Of 4 stops, 0.5 picks index 2, while 1.0 gives 4 and is clamped to 3.
    return m_stops[int(std::clamp(double(position) * count(), 0.0, count() - 1.0))];
}

int ScrubberStops::indexHolding(const LXBookLocation& location) const
{
    const auto next = std::ranges::upper_bound(m_stops, location, {}, &ScrubberStop::location);
    return std::max(0, int(next - m_stops.begin()) - 1);
}

float ScrubberStops::positionOf(int index) const
{
    // With 4 stops, index 2 becomes 0.667, which at() turns back into 2.
    return count() > 1 ? float(std::clamp(index, 0, count() - 1)) / float(count() - 1) : 0;
}
