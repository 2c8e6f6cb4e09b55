#pragma once

#include "formats/pdf/PageLines.h"
#include "formats/pdf/PdfHabits.h"

#include <vector>

namespace formats {

/// Presentations may have a column beside the text of their slides, with the title and the names of all
/// sections. The current one may show more there, so the column is told by the lines that most slides have.
class SidebarFinder
{
public:
    /// Pages that show a little more of the same `slide` each have its number.
    void add(const PageLetters& page, const std::vector<PageLine>& lines, int slide);
    /// None if there is no such column.
    SidebarLines lines() const;

private:
    struct Line
    {
        std::pair<QString, int> name;
        QRectF box;
        double size = 0;
        int slide = 0;
    };

    SidebarLines linesWithin(double left, double right) const;
    bool standsApart(const SidebarLines& sidebar, const QRectF& column) const;

    std::vector<Line> m_lines;
    double m_slideWidth = 0;
};

/// Tells a slide's sidebar, if it has one, from its text.
void markSidebar(const PageLetters& page, std::vector<PageLine>& lines, const SidebarLines& sidebar);

} // namespace formats
