#pragma once

#include "formats/pdf/PageLines.h"

#include <algorithm>

namespace formats {

/// The room between two columns, which each line may turn out to leave narrower.
class Gutter
{
public:
    /// Between a line of either column. `leastRoom` is in sizes of the type.
    Gutter(const PageLine& line, const PageLine& next, double leastRoom = widestBlank)
        : m_left(std::min(line.box.right(), next.box.right())),
          m_right(std::max(line.box.left(), next.box.left())),
          m_leastRoom(leastRoom * std::min(line.size, next.size)), m_turns(line.turns)
    {}

    bool isEmpty() const { return m_left >= m_right; }
    bool isRightOf(const PageLine& line) const { return line.box.right() < m_right; }

    /// Whether a line stands on either side, and leaves enough room.
    bool isLeftBy(const PageLine& line)
    {
        const double left = isRightOf(line) ? std::max(m_left, line.box.right()) : m_left;
        const double right = isRightOf(line) ? m_right : std::min(m_right, line.box.left());
        if (line.turns != m_turns || right - left < m_leastRoom)
            return false;
        m_left = left;
        m_right = right;
        return true;
    }

private:
    double m_left;
    double m_right;
    double m_leastRoom;
    int m_turns;
};

} // namespace formats
