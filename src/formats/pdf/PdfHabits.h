#pragma once

#include <QMap>
#include <QSet>

#include <functional>
#include <limits>
#include <memory>
#include <tuple>
#include <vector>

namespace formats {

struct PageLetters;
struct PageLine;

/// Lines by their words and by where they begin, in points from the left.
using SidebarLines = QSet<std::pair<QString, int>>;

/// All that stands at one height across a page.
struct PageRow
{
    std::vector<size_t> lines; ///< their indexes, from left to right
    QString words;             ///< without the page's number
    QStringList parts;         ///< its longer ones, if it has several
    std::vector<int> numbers;  ///< at either end
    int height = 0;            ///< on the page, in points
    double size = 0;           ///< of its largest type
    double gap = 0;            ///< between it and the nearest one
    bool isTitle = false;      ///< of a slide, which may have it in common with others
};

/// The first or last row among the page's `lines` that is yet to be told from the text; its `lines` are empty
/// if there is none.
PageRow outermostRow(const PageLetters& page, const std::vector<PageLine>& lines, bool isFirst);

/// Where the text's lines begin and end.
struct TextEdges
{
    double left = -std::numeric_limits<double>::infinity();
    double right = std::numeric_limits<double>::infinity();
};

/// What was measured over a whole PDF and tells what is what on each of its pages. A value.
struct PdfHabits
{
    double bodySize = 0;                 ///< of the type in which most of the text is set, in points
    QMap<QString, double> programFonts;  ///< those whose letters are all equally wide, and how wide, in ems
    QSet<int> numbering;                 ///< the number printed on a page, less the page's index
    QSet<std::pair<QString, int>> heads; ///< what several pages have at their edge: its words and height
    QSet<int> headHeights;               ///< where pages name their sections, in points
    QMap<int, std::pair<double, double>> edges; ///< of the text, on a book's right pages and on its left ones
    bool breaksWords = true;                    ///< at the ends of lines
    SidebarLines sidebar;                       ///< of a presentation, on most of its slides
    double bodyStep = 0; ///< from line to line within sentences, in points; 0 if too few tell it

    /// To be raised whenever the fields, or the way they are found, change.
    static constexpr int version = 27;

    /// Looks at some of the file's pages.
    static PdfHabits measure(int pageCount,
                             const std::function<std::shared_ptr<const PageLetters>(int page)>& read);

    /// They are unknown if the text has columns, or lines that end anywhere.
    TextEdges edgesOn(int page) const;
    /// The same, or else those of the book's other side.
    TextEdges likelyEdgesOn(int page) const;
    bool isNumbered(const PageRow& row, int page) const;
    /// Whether other pages have the same there, or name their sections.
    bool isRepeated(const PageRow& row) const;
    /// Whether other pages have all of its words there.
    bool isWhollyRepeated(const PageRow& row) const;

    static auto fields(auto& self)
    {
        return std::tie(self.bodySize, self.programFonts, self.numbering, self.heads, self.headHeights,
                        self.edges, self.breaksWords, self.sidebar, self.bodyStep);
    }
};

} // namespace formats
