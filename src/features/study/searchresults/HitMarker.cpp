/*
 * Ties rows to one remembered place: each tracked row follows it and sets it when pressed, while a
 * row without a place stays unconnected.
 */
#include "features/study/searchresults/HitMarker.h"

#include "features/study/common/PlaceRow.h"

void HitMarker::track(PlaceRow* row, const std::optional<LXBookLocation>& place)
{
    if (!place)
        return;
    m_current.subscribe(row, [row, place](const std::optional<LXBookLocation>& current) {
        row->setCurrentPage(current == place);
    });
    connect(row, &PlaceRow::pressed, this, [this, place] {
        emit picked(*place);
        m_current.set(place);
    });
}
