#pragma once

#include "platform/Published.h"
#include "praxion/LXBookLocation.h"

class PlaceRow;

/// Remembers the hit that was picked last, and has its row say "Current Page" however often that row is made
/// anew. Owned by whoever shows the lists.
class HitMarker : public QObject
{
    Q_OBJECT

public:
    /// From now on a press on `row` picks `place`.
    void track(PlaceRow* row, const std::optional<LXBookLocation>& place);
    void clear() { m_current.set(std::nullopt); }

signals:
    /// Sent before the mark moves, so a `clear` in answer to it removes only the former mark.
    void picked(const LXBookLocation& place);

private:
    Published<std::optional<LXBookLocation>> m_current;
};
