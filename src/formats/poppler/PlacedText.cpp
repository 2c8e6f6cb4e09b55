/*
 * Collects where letters and thin level bars are drawn while a page is read, so that the letters
 * of fractions can be found again. drawChar() and addBar() fill the lists, which takePlace() then
 * searches. It sorts the letters once, at its first call on a page with bars, so the whole page
 * has to be drawn before.
 */
#include "formats/poppler/PlacedText.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <utility>

namespace formats {

PlacedText::Place PlacedText::takePlace(Unicode letter, double left, double foot)
{
    constexpr double slack = 0.1;
    Place wanted{letter, left, foot};
    if (m_bars.empty())
        return wanted;
    const auto order = [](const Place& place) { return std::pair(place.letter, place.left); };
    if (!std::exchange(m_areSorted, true))
        std::ranges::sort(m_places, {}, order);
    Place* nearest = nullptr;
    // Sorted by letter, then by left, so the candidates stand together: for a `left` of 100, from
    // 99.9 to just below 100.1. Of those not yet taken, the one with the nearest foot wins.
    for (auto place = std::ranges::lower_bound(m_places, std::pair(letter, left - slack), {}, order);
         place != m_places.end() && place->letter == letter && place->left < left + slack; ++place) {
        if (!place->isTaken && (!nearest || std::abs(place->foot - foot) < std::abs(nearest->foot - foot)))
            nearest = &*place;
    }
    if (!nearest)
        return wanted;
    nearest->isTaken = true;
    return *nearest;
}

void PlacedText::drawChar(GfxState* state, double x, double y, double dx, double dy, double originX,
                          double originY, CharCode code, int byteCount, const Unicode* characters, int count)
{
    double left = 0, right = 0, foot = 0, end = 0;
    state->transform(x, y, &left, &foot);
    state->transform(x + dx, y + dy, &right, &end);
    // A glyph of two letters that is 6 wide gives each of them 3. The 1 avoids a division by zero
    // if it stands for none.
    const double width = (right - left) / std::max(count, 1);
    for (int index = 0; index < count; ++index) // of a ligature
        m_places.push_back({characters[index], left + index * width, foot, width});
    TextOutputDev::drawChar(state, x, y, dx, dy, originX, originY, code, byteCount, characters, count);
}

void PlacedText::addBar(const GfxState& state, double thickness)
{
    constexpr size_t mostBars = 1000;
    constexpr int mostPoints = 5;
    constexpr double thickest = 2, shortest = 2;
    const GfxPath& path = *state.getPath();
    if (path.getNumSubpaths() != 1 || path.getSubpath(0)->getNumPoints() > mostPoints || thickness > thickest
        || m_bars.size() == mostBars)
        return;
    const GfxSubpath& line = *path.getSubpath(0);
    QPointF least(DBL_MAX, DBL_MAX), most = -least;
    for (int index = 0; index < line.getNumPoints(); ++index) {
        double x = 0, y = 0;
        state.transform(line.getX(index), line.getY(index), &x, &y);
        least = {std::min(least.x(), x), std::min(least.y(), y)};
        most = {std::max(most.x(), x), std::max(most.y(), y)};
    }
    const QRectF box(least, most);
    // A box 1.5 high has to be wider than 3, and one 0.5 high wider than 2, which leaves out dots
    // and small squares.
    if (box.height() < thickest && box.width() > std::max(shortest, 2 * box.height()))
        m_bars.push_back(box);
}

} // namespace formats
