#include "praxion/view/pdf/PdfPlaces.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/text/VisibleRuns.h"
#include "praxion/view/pdf/PdfColumns.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>
#include <ranges>
#include <span>
#include <tuple>
#include <utility>

using formats::CaretPlace;
using formats::Cfi;
using formats::PageLetters;
using formats::PageLine;

namespace {

double gapTo(double place, double start, double end)
{
    return std::max({start - place, place - end, 0.0});
}

/// Whether `other` stands beside `column`, on the side of `place` and no further away.
bool standsTowards(const QRectF& place, const QRectF& column, const QRectF& other)
{
    const double middle = place.center().x();
    return (column.right() <= std::min(place.left(), other.left()) && other.left() <= middle)
           || (std::max(place.right(), other.right()) <= column.left() && middle <= other.right());
}

double along(const PdfPlaces::Line& line, QPointF point)
{
    return line.isUpright ? point.y() : point.x();
}

/// How far a pointer is above or below a line, or beside an upright one.
double gapAcross(const PdfPlaces::Line& line, QPointF point)
{
    return line.isUpright ? gapTo(point.x(), line.box.left(), line.box.right())
                          : gapTo(point.y(), line.box.top(), line.box.bottom());
}

/// How far a pointer is from a line, whatever else stands beside it.
double distanceTo(const PdfPlaces::Line& line, QPointF point)
{
    constexpr double offLineWeight = 4;
    constexpr double pastEndWeight = 0.05;
    const auto distance = [&](const QRectF& box) {
        const double across = gapTo(point.x(), box.left(), box.right());
        const double down = gapTo(point.y(), box.top(), box.bottom());
        return line.isUpright ? across * offLineWeight + down : down * offLineWeight + across * pastEndWeight;
    };
    constexpr double besideInitial = 0.5; // where another line may begin
    return line.initial.isNull() ? distance(line.box)
                                 : std::min(distance(line.box), distance(line.initial) + besideInitial);
}

/// About where its ink may be. Many fonts tell more room above and below, which other lines have.
QRectF inkOf(const formats::Letter& letter, const QRectF& box)
{
    const double height = letter.turns % 2 == 0 ? box.height() : box.width();
    const double excess = letter.size > 0 ? std::max(height - letter.size, 0.) : 0;
    if (letter.turns == 0) {
        const double below = std::clamp(box.bottom() - letter.foot - 0.25 * letter.size, 0., excess);
        return box.adjusted(0, excess - below, 0, -below);
    }
    return letter.turns == 2 ? box.adjusted(0, excess / 2, 0, -excess / 2)
                             : box.adjusted(excess / 2, 0, -excess / 2, 0);
}

} // namespace

PdfPlaces::PdfPlaces(const PageLetters& page, formats::PageLayout layout)
    : m_text(page.text), m_slant(page.slant), m_layout(std::move(layout)), m_letterOf(page.text.size(), -1)
{
    if (page.letters.empty()) // nobody could tell where they stand
        return;
    for (const PageLine& line : m_layout.lines())
        append(line, page);
    m_columns = findColumns(m_lines);
}

void PdfPlaces::append(const PageLine& line, const PageLetters& page)
{
    const std::vector<formats::Letter>& letters = page.letters;
    const bool isFootnote = line.kind == PageLine::Kind::Footnote;
    Line placed{.isText = line.isText(),
                .isFootnote = isFootnote,
                .isAside = isFootnote || line.kind == PageLine::Kind::Figure,
                .row = line.isInTable() ? line.cell.row : -line.formula,
                .cell = line.cell.column,
                .first = m_letters.size()};
    const bool hasInitial = formats::hasInitial(m_text, line) || formats::hasIcon(m_text, line);
    for (const PageLine::Part& part : line.parts) {
        if (part.isAfterBlank)
            placed.words += u' ';
        for (int at = part.start; at < part.end; ++at) {
            const auto spelled = page.spelling.find(at);
            placed.words += spelled == page.spelling.end() ? QString(m_text[at]) : spelled->second;
            const QRectF& place = letters[at].box;
            if (place.isNull()) {
                if (formats::isVisible(m_text[at]) && m_letters.size() > placed.first) { // nobody knew where
                    m_letters.back().last = at;
                    m_letterOf[at] = int(m_letters.size()) - 1;
                }
                continue;
            }
            const QRectF box = levelled(place);
            // The second half of a character, a letter that shares its neighbour's place, or an accent.
            const Letter* before = m_letters.size() > placed.first ? &m_letters.back() : nullptr;
            const bool isNext = before && std::abs(before->last - at) == 1; // in the file
            if (before && (m_text[at].isMark() || (isNext && before->box == box)))
                m_letters.back().last = at;
            else
                m_letters.push_back({at, at, box, m_lines.size()});
            m_letterOf[at] = int(m_letters.size()) - 1;
            if (m_text[at].isMark()) // which may be told to stand in another line
                continue;
            QRectF ink = inkOf(letters[at], box);
            if (hasInitial && &part == &line.parts.front()) {
                // A capital ends at its foot. What is below is the next line's.
                const double foot = box.bottom() - (place.bottom() - letters[at].foot);
                ink.setBottom(std::min(ink.bottom(), foot + 0.05 * letters[at].size));
                placed.initial |= ink;
            } else {
                placed.box |= ink;
            }
        }
    }
    placed.end = m_letters.size();
    placed.isUpright = line.turns % 2 != 0 && formats::isUprightLine(placed.box);
    placed.words = placed.words.remove(formats::wordJoiner).simplified().replace(formats::brokenWord, u'-');
    if (placed.end > placed.first)
        m_lines.push_back(placed);
}

QPointF PdfPlaces::directionOf(const Line& line) const
{
    const QPointF way = m_letters[line.end - 1].box.center() - m_letters[line.first].box.center();
    return line.isUpright ? QPointF(0, way.y() < 0 ? -1 : 1) : QPointF(way.x() < 0 ? -1 : 1, 0);
}

QList<QRectF> PdfPlaces::boxesOf(const formats::CfiRange& range) const
{
    QList<QRectF> boxes;
    for (const PageLine& line : m_layout.linesIn(range)) {
        std::set<size_t> letters;
        for (const formats::TextExtent& part : line.parts) {
            for (int at = part.start; at < part.end; ++at) {
                if (m_letterOf[at] >= 0)
                    letters.insert(size_t(m_letterOf[at]));
            }
        }
        if (letters.empty())
            continue;
        const Line& whole = m_lines[m_letters[*letters.begin()].line];
        if (letters.contains(whole.first) && !whole.initial.isNull())
            boxes.append(asScanned(whole.initial));
        for (const QRectF& stretch : stretchesOf(letters)) {
            const QRectF band =
                whole.isUpright
                    ? QRectF(whole.box.left(), stretch.top(), whole.box.width(), stretch.height())
                    : QRectF(stretch.left(), whole.box.top(), stretch.width(), whole.box.height());
            // A box can't be askew, but several small ones can follow the line.
            const int parts = m_slant == 0 ? 1 : int(std::ceil(band.width() / (3 * band.height())));
            for (int part = 0; part < parts; ++part) {
                const double width = band.width() / parts;
                boxes.append(asScanned({band.left() + part * width, band.top(), width, band.height()}));
            }
        }
    }
    return boxes;
}

/// What of one line stands together. In a line of Hebrew or Arabic with English words, others may stand
/// between letters that are read one after the other.
std::vector<QRectF> PdfPlaces::stretchesOf(const std::set<size_t>& letters) const
{
    const Line& line = m_lines[m_letters[*letters.begin()].line];
    std::vector<size_t> order(letters.begin(), letters.end());
    if (std::ranges::any_of(line.words, formats::runsLeftward)) {
        order.resize(line.end - line.first);
        std::iota(order.begin(), order.end(), line.first);
        std::ranges::sort(order, {}, [this](size_t letter) { return m_letters[letter].box.center().x(); });
    }
    std::vector<QRectF> stretches;
    bool isInside = false;
    for (const size_t letter : order) {
        const bool wasInside = std::exchange(isInside, letters.contains(letter));
        if (isInside && !wasInside)
            stretches.emplace_back();
        if (isInside)
            stretches.back() |= m_letters[letter].box;
    }
    return stretches;
}

/// Before a letter, or after the word or line that ends there.
std::optional<PdfPlaces::Spot> PdfPlaces::spotOf(const CaretPlace& caret) const
{
    const auto isSeen = [](int letter) { return letter >= 0; };
    const int offset = caret.place.offset() + (caret.isAfter ? 1 : 0);
    const auto place = m_letterOf.begin() + std::clamp(offset, 0, int(m_letterOf.size()));
    if (caret.isAfter && place != m_letterOf.begin() && isSeen(*std::prev(place)))
        return Spot{size_t(*std::prev(place)), true};
    if (place != m_letterOf.begin() && isSeen(*std::prev(place))
        && (place == m_letterOf.end() || !isSeen(*place)))
        return Spot{size_t(*std::prev(place)), true};
    if (const auto next = std::find_if(place, m_letterOf.end(), isSeen); next != m_letterOf.end())
        return Spot{size_t(*next), false};
    const auto last = std::find_if(m_letterOf.rbegin(), m_letterOf.rend(), isSeen);
    return last == m_letterOf.rend() ? std::nullopt : std::optional(Spot{size_t(*last), true});
}

QRectF PdfPlaces::letterFrom(int offset) const
{
    const auto place = m_letterOf.begin() + std::clamp(offset, 0, int(m_letterOf.size()));
    const auto found = std::find_if(place, m_letterOf.end(), [](int letter) { return letter >= 0; });
    if (found == m_letterOf.end())
        return {};
    const Letter& letter = m_letters[*found];
    const QRectF& line = m_lines[letter.line].box;
    return asScanned({letter.box.left(), line.top(), letter.box.width(), line.height()});
}

QRectF PdfPlaces::caretBox(const CaretPlace& caret) const
{
    const auto spot = spotOf(caret);
    return spot ? asScanned(caretOf(*spot)) : QRectF();
}

QRectF PdfPlaces::caretOf(const Spot& spot) const
{
    const Letter& letter = m_letters[spot.letter];
    const Line& line = m_lines[letter.line];
    const bool isAtEnd = spot.isAfter == (wayAt(spot.letter) > 0);
    if (line.isUpright)
        return {line.box.left(), isAtEnd ? letter.box.bottom() : letter.box.top(), line.box.width(), 0};
    return {isAtEnd ? letter.box.right() : letter.box.left(), line.box.top(), 0, line.box.height()};
}

/// Whether reading goes on to the right of a letter, or down from it, and not the other way. The nearest
/// letter that is level with it tells.
double PdfPlaces::wayAt(size_t index) const
{
    const Letter& letter = m_letters[index];
    const Line& line = m_lines[letter.line];
    double way = 0;
    const auto look = [&](size_t from, size_t to) {
        const QPointF step = m_letters[to].box.center() - m_letters[from].box.center();
        const QPointF aside = line.isUpright ? step.transposed() : step;
        const double height = line.isUpright ? letter.box.width() : letter.box.height();
        if (std::abs(aside.y()) < height / 2 && aside.x() != 0
            && (way == 0 || std::abs(aside.x()) < std::abs(way)))
            way = aside.x();
    };
    if (index + 1 < line.end)
        look(index, index + 1);
    if (index > line.first)
        look(index - 1, index);
    return way == 0 ? 1 : way;
}

CaretPlace PdfPlaces::placeOf(const Spot& spot) const
{
    const Letter& letter = m_letters[spot.letter];
    return {Cfi::inPdf(m_layout.page(), spot.isAfter ? letter.last : letter.first), spot.isAfter};
}

PdfPlaces::Spot PdfPlaces::spotIn(size_t index, QPointF point) const
{
    const Line& line = m_lines[index];
    const auto distanceTo = [&](const Letter& letter) {
        const double across = gapTo(point.x(), letter.box.left(), letter.box.right());
        const double down = gapTo(point.y(), letter.box.top(), letter.box.bottom());
        const double off = (letter.box.center() - point).manhattanLength();
        return line.isUpright ? std::tuple(down, across, off) : std::tuple(across, down, off);
    };
    // What stands at either end of a formula need not be read first or last.
    const double slack = 0.5;
    const double start = along(line, line.box.topLeft()) + slack,
                 end = along(line, line.box.bottomRight()) - slack;
    const QPointF way = directionOf(line);
    const bool isForward = way.x() + way.y() > 0;
    if (along(line, point) <= start)
        return isForward ? Spot{line.first, false} : Spot{line.end - 1, true};
    if (along(line, point) >= end)
        return isForward ? Spot{line.end - 1, true} : Spot{line.first, false};

    const auto letters = std::span(m_letters).subspan(line.first, line.end - line.first);
    size_t nearest = size_t(&*std::ranges::min_element(letters, {}, distanceTo) - m_letters.data());
    for (const formats::Fraction& fraction : m_layout.fractions()) {
        // Beside the narrower side, a pointer means that, though the other one reaches to its place.
        const bool isAbove = point.y() < fraction.bar.center().y();
        const auto isOn = [](const formats::Fraction::Side& side) {
            return [&](const Letter& letter) { return side.contains(letter.first); };
        };
        auto meant = letters | std::views::filter(isOn(isAbove ? fraction.above : fraction.below));
        if (isOn(isAbove ? fraction.below : fraction.above)(m_letters[nearest]) && !meant.empty())
            nearest = size_t(&*std::ranges::min_element(meant, {}, distanceTo) - m_letters.data());
    }
    const double past = along(line, point) - along(line, m_letters[nearest].box.center());
    return {nearest, (past > 0) == (wayAt(nearest) > 0)};
}

std::optional<CaretPlace> PdfPlaces::gapAt(QPointF point) const
{
    point = levelled(point);
    return m_lines.empty() ? std::nullopt : std::optional(placeOf(spotIn(lineAt(point), point)));
}

std::optional<std::pair<CaretPlace, CaretPlace>> PdfPlaces::draggedOver(QPointF from, QPointF to) const
{
    if (m_lines.empty())
        return std::nullopt;
    from = levelled(from);
    to = levelled(to);
    auto [start, end] = endsOfDrag(from, to);
    const bool runsRightward = directionOf(m_lines[m_letters[start.letter].line]).x() > 0;
    if (depthOf(start) == depthOf(end) && runsRightward)
        std::tie(start, end) = endsInOneLine(from, to);
    return std::pair(placeOf(start), placeOf(end));
}

/// Nothing may be read between two places though there are words: those of a page's head above the start of
/// its text, those beside the end of another column's line, or the numbers of a chart, which are often read
/// from the lowest up. Then a drag means those of the line where it ends, or else where it began. Lines have
/// to run to the right.
std::pair<PdfPlaces::Spot, PdfPlaces::Spot> PdfPlaces::endsInOneLine(QPointF from, QPointF to) const
{
    const size_t first = lineAt(from), last = lineAt(to);
    const auto isBefore = [](const Line& line, const Line& other) {
        const bool isBeside = line.box.right() < other.box.left() || other.box.right() < line.box.left();
        return isBeside && line.isText && other.isText ? line.box.left() < other.box.left()
                                                       : line.box.top() < other.box.top();
    };
    const auto spotOn = [&](const Line& line, size_t nearest, QPointF point) {
        const Line& other = m_lines[nearest];
        if (formats::areLevel(line.box, other.box))
            return spotIn(size_t(&line - m_lines.data()), point);
        return isBefore(other, line) ? Spot{line.first, false} : Spot{line.end - 1, true};
    };
    const auto endsOn = [&](const Line& line) {
        return std::pair(spotOn(line, first, from), spotOn(line, last, to));
    };
    const auto ends = endsOn(m_lines[last]);
    return depthOf(ends.first) == depthOf(ends.second) ? endsOn(m_lines[first]) : ends;
}

/// A drag that is still level with the line where it began stays in its row: past that may lie another
/// column.
std::pair<PdfPlaces::Spot, PdfPlaces::Spot> PdfPlaces::endsOfDrag(QPointF from, QPointF to) const
{
    size_t line = 0, nearest = 0;
    const auto findLines = [&](bool (Line::*isMeant)() const) {
        const QRectF& aim = columnOf(nearestLine(to, std::mem_fn(isMeant)));
        const bool isReached = from.x() < to.x() ? aim.left() <= to.x() : to.x() <= aim.right();
        line = isReached ? lineAt(from, aim, isMeant) : lineAt(from, isMeant);
        nearest = lineAt(to, columnOf(line), isMeant);
    };
    findLines(&Line::isAny);
    // What stands around the text is not marked along with it, so a pointer that strays there means the text,
    // or the footnotes below it.
    const bool isAcross = m_lines[line].isMarkedWithText() != m_lines[nearest].isMarkedWithText();
    if (isAcross)
        findLines(&Line::isTextOrAside);
    const bool isIntoFootnotes = isAcross && (isBelowText(line, from) || isBelowText(nearest, to));
    if (isAcross && !isIntoFootnotes)
        findLines(&Line::isMarkedWithText);
    // The next line may begin where a tall one still counts as level.
    const bool isInNextLine = m_lines[nearest].column == m_lines[line].column
                              && gapAcross(m_lines[nearest], to) < gapAcross(m_lines[line], to);
    const bool isLevelDrag = isLevel(line, to) && !isInNextLine;
    if (isLevelDrag)
        nearest = partAt(line, to);
    const auto spotAt = isIntoFootnotes ? &PdfPlaces::spotBelowText : &PdfPlaces::spotDraggedTo;
    Spot start = (this->*spotAt)(line, from), end = (this->*spotAt)(nearest, to);
    // The index below a word may begin before it.
    const bool isWithinSum =
        m_layout.sumAround(m_letters[start.letter].first).contains(m_letters[end.letter].first);
    const bool isForward = isWithinSum ? from.x() <= to.x() : depthOf(start) <= depthOf(end);
    if (isLevelDrag) {
        start = edgeOfCell(start, end, !isForward);
        end = edgeOfCell(end, start, isForward);
    }
    return {outermost(start, from, to, !isForward), outermost(end, to, from, isForward)};
}

const PdfPlaces::Line* PdfPlaces::lastOfText() const
{
    const auto last = std::ranges::find_if(m_lines.rbegin(), m_lines.rend(), &Line::isText);
    return last == m_lines.rend() ? nullptr : &*last;
}

/// Whether a pointer is among the footnotes, and not just a little too low. With several columns, only those
/// below the last one follow the text.
bool PdfPlaces::isBelowText(size_t line, QPointF point) const
{
    const Line* last = lastOfText();
    if (!m_lines[line].isFootnote || !last)
        return false;
    const QRectF &column = m_columns[last->column].box, &note = m_lines[line].box;
    return point.y() >= std::ranges::find_if(m_lines, &Line::isFootnote)->box.top()
           && column.bottom() <= note.center().y() && column.left() < note.right()
           && note.left() < column.right();
}

/// Well below the last line of a column, a pointer means all of it, and well above the first, all from there.
PdfPlaces::Spot PdfPlaces::spotDraggedTo(size_t index, QPointF point) const
{
    const Line& line = m_lines[index];
    if (line.isUpright || wayOff(index, point) <= line.box.height())
        return spotIn(index, point);
    return point.y() > line.box.bottom() ? Spot{line.end - 1, true} : Spot{line.first, false};
}

/// Who stops before the first footnote means the text up to its end.
PdfPlaces::Spot PdfPlaces::spotBelowText(size_t line, QPointF point) const
{
    const Spot spot = spotIn(line, point);
    const bool isBeforeAll =
        m_lines[line].isFootnote && spot.gap() == std::ranges::find_if(m_lines, &Line::isFootnote)->first;
    return isBeforeAll ? Spot{lastOfText()->end - 1, true} : spot;
}

/// Whoever drags straight along a table's row, from or to where a cell's line ends, means all of that cell.
PdfPlaces::Spot PdfPlaces::edgeOfCell(const Spot& spot, const Spot& other, bool isEnd) const
{
    const Line &line = m_lines[m_letters[spot.letter].line], &far = m_lines[m_letters[other.letter].line];
    const Spot edge = isEnd ? Spot{line.end - 1, true} : Spot{line.first, false};
    if (line.row <= 0 || line.row != far.row || line.cell == far.cell || spot != edge)
        return spot;
    const auto isInCell = [&](const Line& each) { return each.isInCellOf(line); };
    return isEnd ? Spot{std::ranges::find_if(m_lines.rbegin(), m_lines.rend(), isInCell)->end - 1, true}
                 : Spot{std::ranges::find_if(m_lines, isInCell)->first, false};
}

/// Whoever drags across a formula means all of it. Between its lines, or past one that ends before the
/// others, a pointer means all that lies up to there.
PdfPlaces::Spot PdfPlaces::outermost(const Spot& spot, QPointF point, QPointF other, bool isEnd) const
{
    const std::span<const Letter> formula = formulaAround(spot.letter);
    if (formula.empty())
        return spot;
    const auto wayBetween = [side = isEnd ? 1 : -1](double place, double end) {
        return side * (end - place);
    };
    const auto wayTo = [&](const Letter& letter) { return wayBetween(letter.box.center().x(), point.x()); };
    const auto isPassed = [&](const Letter& letter) {
        return wayTo(letter) > 0 && wayBetween(other.x(), letter.box.center().x()) > 0;
    };
    const Letter& nearest = m_letters[spot.letter];
    const double height = nearest.box.height();
    const double wayToEdge = wayTo(std::ranges::min(formula, {}, wayTo));
    const bool isLevel = gapTo(point.y(), nearest.box.top(), nearest.box.bottom()) < 0.1 * height;
    const bool isAtEdge = wayTo(nearest) < wayToEdge + height / 2;
    if (isLevel && (wayToEdge < 0 || isAtEdge) && !std::ranges::all_of(formula, isPassed))
        return spot;
    Spot found = spot;
    for (const Letter& letter : formula) {
        const size_t index = size_t(&letter - m_letters.data());
        if (wayTo(letter) > 0 && (isEnd ? index >= found.letter : index < found.letter))
            found = {index, isEnd};
    }
    return found;
}

std::span<const PdfPlaces::Letter> PdfPlaces::formulaAround(size_t letter) const
{
    const int row = m_lines[m_letters[letter].line].row;
    const formats::TextExtent sum = m_layout.sumAround(m_letters[letter].first);
    const auto isPart = [&](const Letter& each) {
        return row < 0 ? m_lines[each.line].row == row : sum.contains(each.first);
    };
    const auto first = std::ranges::find_if(m_letters, isPart);
    return {first, std::find_if_not(first, m_letters.end(), isPart)};
}

std::pair<CaretPlace, CaretPlace> PdfPlaces::allOfFormula(const CaretPlace& caret) const
{
    const auto spot = spotOf(caret);
    const auto formula = spot ? formulaAround(spot->letter) : std::span<const Letter>();
    if (formula.empty())
        return {caret, caret};
    const size_t first = size_t(formula.data() - m_letters.data());
    return {placeOf({first, false}), placeOf({first + formula.size() - 1, true})};
}

int PdfPlaces::depthOf(const CaretPlace& caret) const
{
    const auto spot = spotOf(caret);
    return spot ? depthOf(*spot) : caret.place.offset();
}

int PdfPlaces::depthOf(const Spot& spot) const
{
    const auto isInFootnote = [this](size_t letter) { return m_lines[m_letters[letter].line].isFootnote; };
    const size_t gap = spot.gap();
    // What ends right before the first footnote ends with the text there.
    const bool isPastText = isInFootnote(spot.letter) && gap > 0 && isInFootnote(gap - 1);
    return int(gap + (isPastText ? m_letters.size() : 0));
}

bool PdfPlaces::isInText(const CaretPlace& caret) const
{
    const auto spot = spotOf(caret);
    return spot && m_lines[m_letters[spot->letter].line].isText;
}

CaretPlace PdfPlaces::pastNotes(const CaretPlace& caret, int step) const
{
    const auto spot = spotOf(caret);
    if (!spot)
        return caret;
    const bool isAfter = step < 0;
    size_t letter = spot->gap() - (isAfter ? 1 : 0);
    while (letter < m_letters.size() && !m_lines[m_letters[letter].line].isText)
        letter += size_t(step);
    return letter < m_letters.size() ? placeOf({letter, isAfter}) : caret;
}

int PdfPlaces::characterAfter(const CaretPlace& caret) const
{
    const auto spot = spotOf(caret);
    if (!spot)
        return caret.place.offset();
    return spot->gap() < m_letters.size() ? m_letters[spot->gap()].first : int(m_text.size());
}

int PdfPlaces::characterBefore(const CaretPlace& caret) const
{
    const auto spot = spotOf(caret);
    if (!spot)
        return caret.place.offset() - 1;
    return spot->gap() > 0 ? m_letters[spot->gap() - 1].last : -1;
}

QRectF PdfPlaces::lineAround(QPointF point) const
{
    return m_lines.empty() ? QRectF() : asScanned(m_lines[lineAt(levelled(point))].box);
}

const PdfPlaces::Line* PdfPlaces::firstBelow(QPointF corner, bool Line::*kind) const
{
    const auto found = std::ranges::find_if(m_lines, [&](const Line& line) {
        return line.*kind && line.box.top() >= corner.y() && line.box.right() > corner.x();
    });
    return found == m_lines.end() ? nullptr : &*found;
}

std::optional<int> PdfPlaces::lineBelow(QPointF corner) const
{
    const Line* line = firstBelow(corner, &Line::isText);
    return line ? std::optional(m_letters[line->first].first) : std::nullopt;
}

std::optional<int> PdfPlaces::targetAt(QPointF corner) const
{
    const Line* text = firstBelow(corner, &Line::isText);
    const Line* aside = firstBelow(corner, &Line::isAside);
    const auto distanceTo = [&](const Line* line) {
        return (line->box.topLeft() - corner).manhattanLength();
    };
    const auto isTextFirst = [&] { // if it stands higher, but for a line in the next column
        return text->box.top() <= aside->box.top()
               && (text->box.left() < aside->box.right() || distanceTo(text) < distanceTo(aside));
    };
    const Line* target = !aside || (text && isTextFirst()) ? text : aside;
    return target ? std::optional(m_letters[target->first].first) : std::nullopt;
}

formats::TextExtent PdfPlaces::lettersIn(const QRectF& area) const
{
    formats::TextExtent found;
    for (const Letter& letter : m_letters) {
        if (!area.contains(asScanned(letter.box).center()))
            continue;
        const auto [first, last] = std::minmax(letter.first, letter.last);
        found.start = found.end == 0 ? first : std::min(found.start, first);
        found.end = std::max(found.end, last + 1);
    }
    return found;
}

std::optional<CaretPlace> PdfPlaces::edgeOfLine(const CaretPlace& caret, bool isEnd) const
{
    const auto spot = spotOf(caret);
    if (!spot)
        return std::nullopt;
    const Line& line = m_lines[m_letters[spot->letter].line];
    return placeOf({isEnd ? line.end - 1 : line.first, isEnd});
}

std::optional<CaretPlace> PdfPlaces::besideInLine(const CaretPlace& caret, int step) const
{
    const auto spot = spotOf(caret);
    if (!spot)
        return std::nullopt;
    const size_t line = m_letters[spot->letter].line + size_t(step);
    if (line >= m_lines.size())
        return std::nullopt;
    const QPointF here = caretOf(*spot).center(), there = m_lines[line].box.center();
    return placeOf(
        spotIn(line, m_lines[line].isUpright ? QPointF(there.x(), here.y()) : QPointF(here.x(), there.y())));
}

/// A single letter may be as tall and narrow as a line that runs down the page.
Writing PdfPlaces::writingAt(const CaretPlace& caret) const
{
    const auto spot = spotOf(caret);
    if (!spot)
        return Writing::Rightward;
    const Line& line = m_lines[m_letters[spot->letter].line];
    const QPointF way = directionOf(line);
    if (line.isUpright && line.end - line.first > 1)
        return way.y() > 0 ? Writing::Downward : Writing::Upward;
    // A formula may end left of where it begins.
    const bool isLeftward = way.x() < 0 && std::ranges::any_of(line.words, formats::runsLeftward);
    return isLeftward ? Writing::Leftward : Writing::Rightward;
}

size_t PdfPlaces::lineAt(QPointF point, const QRectF& rest, bool (Line::*isMeant)() const) const
{
    const size_t nearest = nearestLine(point, std::mem_fn(isMeant));
    const Line& line = m_lines[nearest];
    const QRectF& column = columnOf(nearest);
    const auto isBeside = [&](const QRectF& box) { return gapTo(point.x(), box.left(), box.right()) > 0; };
    if (line.isUpright || !isBeside(line.box) || !isBeside(column))
        return nearest;

    const bool isOnSideOfRest = (point.x() < column.left()) == (rest.center().x() < column.left());
    const auto isMeantInstead = [&](const Line& each) {
        constexpr double leastLines = 5; // that two columns have beside each other
        const QRectF& other = m_columns[each.column].box;
        const double shared = std::min(column.bottom(), other.bottom()) - std::max(column.top(), other.top());
        const bool isTowardsRest = shared > 0 && isOnSideOfRest && standsTowards(rest, column, other);
        // It may end further up than the one beside it.
        const bool isPointedAt =
            shared > leastLines * line.box.height() && standsTowards({point, QSizeF()}, column, other);
        return (each.*isMeant)() && (each.isText || !line.isText) && (isTowardsRest || isPointedAt);
    };
    return std::ranges::any_of(m_lines, isMeantInstead) ? nearestLine(point, isMeantInstead) : nearest;
}

size_t PdfPlaces::nearestLine(QPointF point, const std::function<bool(const Line&)>& isMeant) const
{
    constexpr double unmeant = std::numeric_limits<double>::infinity();
    std::vector<double> distances(m_lines.size(), unmeant);
    for (size_t line = 0; line < m_lines.size(); ++line) {
        if (isMeant(m_lines[line]))
            distances[line] = distance(line, point);
    }
    const size_t nearest = size_t(std::ranges::min_element(distances) - distances.begin());

    // Past the end of a short line, a longer one of its column may seem nearer, though it stands further up
    // or down.
    const auto wayTo = [&](size_t line) { return std::pair(wayOff(line, point), distances[line]); };
    size_t found = nearest;
    for (size_t line = 0; line < m_lines.size(); ++line) {
        if (distances[line] != unmeant && m_lines[line].column == m_lines[nearest].column
            && wayTo(line) < wayTo(found))
            found = line;
    }
    return inItsRow(found, point);
}

/// In a table, a pointer means the cell above or below it, though another one may have a line beside it, and
/// the next rows may be nearer than the end of a short cell, or have none there.
size_t PdfPlaces::inItsRow(size_t line, QPointF point) const
{
    if (m_lines[line].row <= 0)
        return line;
    const auto isNearer = [&](const Line& beside) {
        return beside.row > 0 && std::abs(beside.row - m_lines[line].row) <= 1
               && wayOff(size_t(&beside - m_lines.data()), point) < wayOff(line, point);
    };
    auto next = std::ranges::find_if(m_lines, isNearer);
    while (next != m_lines.end()) {
        line = size_t(next - m_lines.begin());
        next = std::ranges::find_if(m_lines, isNearer);
    }
    return partAt(line, point);
}

double PdfPlaces::wayOff(size_t line, QPointF point) const
{
    const QRectF& initial = m_lines[line].initial;
    const bool isBesideInitial = initial.top() < point.y() && point.y() < initial.bottom();
    return isBesideInitial || isLevel(line, point) ? 0 : gapAcross(m_lines[line], point);
}

size_t PdfPlaces::partAt(size_t line, QPointF point) const
{
    if (m_lines[line].row == 0)
        return line;
    const auto wayAside = [&](const Line& part) {
        return part.isUpright ? gapTo(point.y(), part.box.top(), part.box.bottom())
                              : gapTo(point.x(), part.box.left(), part.box.right());
    };
    const auto wayTo = [&](const Line& part) { return distanceTo(part, point); };
    auto row = m_lines | std::views::filter([&](const Line& part) { return part.row == m_lines[line].row; });
    const Line& nearest = *std::ranges::min_element(row, {}, wayAside);
    auto cell = row | std::views::filter([&](const Line& part) { return part.isInCellOf(nearest); });
    return size_t(&*std::ranges::min_element(cell, {}, wayTo) - m_lines.data());
}

bool PdfPlaces::isLevel(size_t line, QPointF point) const
{
    constexpr double slack = 0.25; // which fills the space between lines
    const QRectF& box = m_lines[line].box;
    return gapAcross(m_lines[line], point) <= slack * (m_lines[line].isUpright ? box.width() : box.height());
}

/// A step out of the line's column weighs more than one past the line's end, and one off the line more still.
double PdfPlaces::distance(size_t line, QPointF point) const
{
    const auto& [box, room] = m_columns[m_lines[line].column];
    const QRectF& column = gapTo(point.y(), room.top(), room.bottom()) == 0 ? room : box;
    return distanceTo(m_lines[line], point)
           + (m_lines[line].isUpright ? 0 : gapTo(point.x(), column.left(), column.right()));
}
