#pragma once

#include "formats/pdf/paragraphs/LineEdges.h"

namespace formats {

/// Tells how far a page's lines stand below each other within sentences, and which ones stand further apart.
class LineSteps
{
public:
    LineSteps(const PageLetters& page, const std::vector<PageLine>& lines, const PdfHabits& habits);

    /// From line to line, in points.
    double usual() const { return m_step; }
    /// From line to line of a sentence in type of that size.
    double within(double size) const;
    /// Whether a line stands further below the one before than those within sentences do.
    bool standsApart(size_t index) const;

    static constexpr double leastApart = 1.18; ///< in steps from line to line within sentences

private:
    const std::vector<PageLine>& m_lines;
    const PdfHabits& m_habits;
    double m_pitch = 1.2; ///< from line to line, in units of the type's size
    double m_step = 0;    ///< the same in points
};

} // namespace formats
