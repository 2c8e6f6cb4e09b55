#include "formats/pdf/columns/TextBoxes.h"

#include "formats/pdf/PdfHabits.h"
#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>
#include <iterator>
#include <ranges>
#include <span>

namespace formats {
namespace {

using Kind = PageLine::Kind;
using Lines = std::vector<PageLine>;

/// Lines that were drawn one after the other, down the page, with no other text between them.
struct Run
{
    size_t first = 0;
    size_t end = 0;
    QRectF area;
};

std::span<const PageLine> linesOf(const Run& run, const Lines& lines)
{
    return std::span(lines).subspan(run.first, run.end - run.first);
}

bool isAbove(const QRectF& one, const QRectF& other)
{
    return one.center().y() < other.top() && one.bottom() < other.center().y();
}

bool isTextBetween(const QRectF& above, const QRectF& below, const Lines& lines)
{
    return !areLevel(above, below) && std::ranges::any_of(lines, [&](const PageLine& line) {
        return line.kind == Kind::Text && isAbove(above, line.box) && isAbove(line.box, below)
               && line.box.left() < above.right() && line.box.right() > above.left();
    });
}

bool goesOnIn(const Run& run, const Lines& lines, size_t next)
{
    const PageLine &line = lines[next], &last = lines[next - 1];
    if (run.end != next || line.turns != last.turns)
        return false;
    // Browsers draw an item's number after the item.
    const auto isNumbered = [&](const PageLine& item) { return hangsBefore(line, item, 2); };
    return areLevel(line.box, last.box)
           || (line.wordCount == 1 && std::ranges::any_of(linesOf(run, lines), isNumbered))
           || (isAbove(last.box, line.box) && shareColumn(line.box, run.area)
               && (isRightBelow(line, last) || !isTextBetween(run.area, line.box, lines)));
}

std::vector<Run> runsOf(const Lines& lines)
{
    std::vector<Run> runs;
    for (size_t index = 0; index < lines.size(); ++index) {
        if (lines[index].kind != Kind::Text)
            continue;
        if (runs.empty() || !goesOnIn(runs.back(), lines, index))
            runs.push_back({index, index, {}});
        runs.back().end = index + 1;
        runs.back().area |= lines[index].box;
    }
    return runs;
}

int countLetters(std::span<const Run> runs, const Lines& lines)
{
    int count = 0;
    for (const Run& run : runs) {
        for (const PageLine& line : linesOf(run, lines))
            count += line.letterCount;
    }
    return count;
}

/// Whether a line is one of the text, and no formula or label.
bool isProse(const PageLine& line, double bodySize)
{
    constexpr int leastWords = 4;
    return line.wordCount >= leastWords && isSameSize(line.size, bodySize);
}

/// Tells which runs are boxes, and which the text.
class BoxFinder
{
public:
    BoxFinder(const PageLetters& page, const Lines& lines, double bodySize)
        : m_page(page), m_lines(lines), m_bodySize(bodySize), m_runs(runsOf(lines))
    {}

    /// In the order of the file.
    std::vector<Run> find() const
    {
        const auto isEarly = [this](const Run& run) {
            return isApart(run, std::span(m_lines).subspan(run.end), isAbove);
        };
        const auto isLate = [this](const Run& run) {
            const auto isBelow = [](const QRectF& one, const QRectF& other) { return isAbove(other, one); };
            return isApart(run, std::span(m_lines).first(run.first), isBelow);
        };
        const std::span runs(m_runs);
        const auto early = size_t(std::ranges::find_if_not(runs, isEarly) - runs.begin());
        const auto late = size_t(std::find_if_not(runs.rbegin(), runs.rend(), isLate) - runs.rbegin());
        // If text and boxes were drawn apart, either may pass for the other.
        const bool areEarly =
            late == 0
            || (early > 0
                && countLetters(runs.first(early), m_lines) < countLetters(runs.last(late), m_lines));
        return areEarly ? united(runs.first(early), runs.subspan(early))
                        : united(runs.last(late), runs.first(runs.size() - late));
    }

private:
    /// Whether some of the text that was drawn at another time is on that `side` of a run in its column,
    /// where it would not be if the file were in order. On the other side has to be text as well, or nothing.
    bool isApart(const Run& run, std::span<const PageLine> others, const auto& side) const
    {
        bool isInOrder = true, hasProseBeyond = false, hasAnyBeyond = false;
        for (const PageLine& line : others) {
            if (line.kind != Kind::Text || !shareColumn(line.box, run.area))
                continue;
            const bool isText = isProse(line, m_bodySize);
            if (side(line.box, run.area)) {
                isInOrder &= !isText;
            } else if (side(run.area, line.box)) {
                hasAnyBeyond = true;
                hasProseBeyond |= isText;
            }
        }
        return !isInOrder && (hasProseBeyond || !hasAnyBeyond);
    }

    /// Those that follow one another with none of the text between them, as the words of a drawing do.
    std::vector<Run> united(std::span<const Run> runs, std::span<const Run> text) const
    {
        const auto hasText = [&](const QRectF& area) {
            return std::ranges::any_of(text, [&](const Run& run) {
                return std::ranges::any_of(linesOf(run, m_lines), [&](const PageLine& line) {
                    return area.top() < line.box.center().y() && line.box.center().y() < area.bottom()
                           && line.box.left() < area.right() && line.box.right() > area.left();
                });
            });
        };
        std::vector<Run> boxes;
        for (const Run& run : runs) {
            if (!boxes.empty() && !hasText(boxes.back().area | run.area))
                boxes.back() = {boxes.back().first, run.end, boxes.back().area | run.area};
            else
                boxes.push_back(run);
        }
        std::erase_if(boxes, [this](const Run& box) { return isFormula(box); });
        return boxes;
    }

    /// Formulas are drawn after the text, too, but have few words.
    bool isFormula(const Run& run) const
    {
        static const QRegularExpression word(R"((?<!\p{L})\p{L}{3})");
        constexpr int fewest = 3;
        qsizetype count = 0;
        for (const PageLine& line : linesOf(run, m_lines))
            count += textOf(m_page, line).count(word);
        return count < fewest;
    }

    const PageLetters& m_page;
    const Lines& m_lines;
    const double m_bodySize;
    const std::vector<Run> m_runs;
};

/// Finds where the lines of a box go among those of the text.
class BoxPlacer
{
public:
    BoxPlacer(const PageLetters& page, const Lines& text, double bodySize, const QRectF& box)
        : m_page(page), m_text(text), m_bodySize(bodySize), m_box(box)
    {}

    /// Past the last line if there is no such place.
    size_t find() const
    {
        size_t place = 0;
        while (place <= m_text.size() && !fits(place))
            ++place;
        return place <= m_text.size() && isWithinSentence(place) ? pastSentence(place) : place;
    }

private:
    /// Whether the box stands between the line at `place` and the one before, either of which may be too
    /// short to reach it. At the page's top or foot, no column may begin or end beside it.
    bool fits(size_t place) const
    {
        const auto isOver = [this](const PageLine& line) {
            return line.kind != Kind::Text || isAbove(line.box, m_box);
        };
        const auto isBelow = [this](const PageLine& line) {
            return line.kind != Kind::Text || isAbove(m_box, line.box);
        };
        if (place == 0)
            return std::ranges::all_of(m_text, isBelow);
        if (place == m_text.size())
            return std::ranges::all_of(m_text, isOver);
        const PageLine &above = m_text[place - 1], &below = m_text[place];
        if (above.kind != Kind::Text || below.kind != Kind::Text)
            return false;
        const size_t first = std::max<size_t>(place, 2) - 2, end = std::min(place + 2, m_text.size());
        return isOver(above) && isBelow(below)
               && std::ranges::any_of(std::span(m_text).subspan(first, end - first),
                                      [this](const PageLine& line) { return shareColumn(line.box, m_box); });
    }

    bool isWithinSentence(size_t place) const
    {
        if (place > 0 && endsSentence(wordsOf(place - 1)))
            return false;
        if (place == m_text.size())
            return true;
        const PageLine& next = m_text[place];
        if (goesOnLower(wordsOf(place)))
            return !beginsItem(wordsOf(place));
        return place > 0 && isProse(next, m_bodySize)
               && !hasRoomForNext(m_page, m_text, place - 1, next.box.right());
    }

    /// After the paragraph around `place`, or before one that goes on overleaf.
    size_t pastSentence(size_t place) const
    {
        double right = m_box.right();
        for (const PageLine& line : m_text)
            right = shareColumn(line.box, m_box) ? std::max(right, line.box.right()) : right;
        const auto endsParagraph = [&](size_t line) {
            return endsSentence(wordsOf(line))
                   && (line + 1 == m_text.size() || hasRoomForNext(m_page, m_text, line, right));
        };
        for (size_t next = place; next < m_text.size(); ++next) {
            if (endsParagraph(next))
                return next + 1;
        }
        while (place > 0 && !endsParagraph(place - 1))
            --place;
        return place;
    }

    QStringView wordsOf(size_t line) const { return textOf(m_page, m_text[line]).trimmed(); }

    const PageLetters& m_page;
    const Lines& m_text;
    const double m_bodySize;
    const QRectF m_box;
};

} // namespace

void placeBoxes(const PageLetters& page, std::vector<PageLine>& lines, const PdfHabits& habits)
{
    constexpr size_t mostLines = 2000; // the work may grow with their square
    if (page.slideWidth > 0 || lines.size() > mostLines)
        return;
    const std::vector<Run> boxes = BoxFinder(page, lines, habits.bodySize).find();
    if (boxes.empty())
        return;
    Lines text;
    for (size_t index = 0; index < lines.size(); ++index) {
        const auto isIn = [=](const Run& box) { return box.first <= index && index < box.end; };
        if (std::ranges::none_of(boxes, isIn))
            text.push_back(lines[index]);
    }
    for (const Run& box : boxes) {
        const std::span found = std::span(lines).subspan(box.first, box.end - box.first);
        size_t place = BoxPlacer(page, text, habits.bodySize, box.area).find();
        const bool hasPlace = place <= text.size();
        if (!hasPlace)
            place = std::min(box.first, text.size()); // where it was drawn
        for (PageLine& line : found)
            line.kind = hasPlace ? Kind::Figure : Kind::Margin;
        text.insert(text.begin() + std::ptrdiff_t(place), found.begin(), found.end());
    }
    lines = std::move(text);
}

} // namespace formats
