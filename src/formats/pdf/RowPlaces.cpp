#include "formats/pdf/RowPlaces.h"

#include "formats/pdf/UprightLetters.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <functional>
#include <numeric>

namespace formats {
namespace {

using Units = std::vector<LetterUnit>;

constexpr LetterUnit blank{.character = U' '};

bool isBlank(const LetterUnit& unit)
{
    return unit.character == blank.character;
}

int lettersIn(const Units& units)
{
    return int(std::ranges::count_if(units, std::not_fn(isBlank)));
}

/// That a line and its row must reach: less may be by chance. The strokes that make words longer are all
/// alike.
int leastScore(const Units& line)
{
    return lettersIn(line) - int(std::ranges::count(line, U'ـ', &LetterUnit::character));
}

std::vector<Units> linesOf(const QString& text)
{
    std::vector<Units> lines;
    int last = 0;
    for (const LetterUnit& unit : unitsOf(text)) {
        const QStringView between = QStringView(text).sliced(last, unit.source - last);
        if (lines.empty() || between.contains(u'\n') || between.contains(brokenWord))
            lines.emplace_back();
        else if (between.contains(u' '))
            lines.back().push_back(blank);
        lines.back().push_back(unit);
        last = unit.source;
    }
    return lines;
}

/// From left to right, even within ligatures.
std::vector<Units> rowsOf(const Units& letters)
{
    std::vector<Units> rows;
    for (auto first = letters.begin(), end = first; first != letters.end(); first = std::next(end)) {
        end = std::ranges::find(first, letters.end(), U'\n', &LetterUnit::character); // which ends every row
        Units row(first, end);
        stableSort(row, {}, [](const LetterUnit& letter) { return letter.box.left(); });
        for (size_t at = 1; at < row.size(); ++at) {
            if (row[at].box.left() - row[at - 1].box.right() > leastBlank * row[at].box.height())
                row.insert(row.begin() + ptrdiff_t(at++), blank);
        }
        if (!row.empty())
            rows.push_back(std::move(row));
    }
    return rows;
}

/// A line as it looks. The text has the letters of each word in the order in which they are read, and the
/// words from the left or from the right.
Units asPrinted(Units line, bool isFromRight)
{
    const auto isWordEnd = [](const LetterUnit& letter, const LetterUnit& next) {
        return isBlank(letter) || isBlank(next) || isLeftward(letter.character) != isLeftward(next.character)
               || QChar::isLetterOrNumber(letter.character) != QChar::isLetterOrNumber(next.character);
    };
    for (auto word = line.begin(); word != line.end();) {
        const auto last = std::adjacent_find(word, line.end(), isWordEnd);
        const auto end = last == line.end() ? last : std::next(last);
        if (isLeftward(word->character) != isFromRight)
            std::reverse(word, end);
        word = end;
    }
    if (isFromRight)
        std::ranges::reverse(line);
    return line;
}

bool haveSameName(const LetterUnit& letter, const LetterUnit& glyph)
{
    const auto plain = [](char32_t character) {
        const int digit = QChar::digitValue(character);
        return digit < 0 ? std::min(character, char32_t(QChar::mirroredChar(character)))
                         : U'0' + char32_t(digit);
    };
    return plain(letter.character) == plain(glyph.character);
}

/// How a line fits a stretch of a row.
struct Fit
{
    size_t line = 0;
    size_t row = 0;
    Units letters;              ///< of the line, from left to right
    std::vector<size_t> glyphs; ///< of the row, one for each of them
    int score = 0;
};

int likeness(const LetterUnit& letter, const LetterUnit& glyph)
{
    if (isBlank(letter) || isBlank(glyph))
        return isBlank(letter) && isBlank(glyph) ? 1 : -8;
    return haveSameName(letter, glyph) ? 3 : isLeftward(letter.character) ? 0 : -2;
}

/// Pairs letters one by one. Where the line has more of them than the row, some share a glyph with the one on
/// their left; where it has fewer, glyphs are skipped, as those beside the line are.
void pairLetters(Fit& fit, const Units& row, const std::vector<bool>& isTaken)
{
    enum class Step : char { Pair, Share, Skip };
    constexpr int never = -1000;
    const auto costOf = [](const LetterUnit& unit) { return isBlank(unit) ? 1 : 4; };
    const size_t count = fit.letters.size(), width = row.size() + 1;
    std::vector<int> scores((count + 1) * width); // for each number of letters and of glyphs
    std::vector<Step> steps(scores.size());
    for (size_t at = width; at < scores.size(); ++at) {
        const LetterUnit& letter = fit.letters[at / width - 1];
        scores[at] = scores[at - width] - costOf(letter);
        steps[at] = Step::Share;
        if (at % width == 0)
            continue;
        const size_t glyph = at % width - 1;
        const int pair = scores[at - width - 1] + (isTaken[glyph] ? never : likeness(letter, row[glyph]));
        const int skip = scores[at - 1] - (at / width == count ? 0 : costOf(row[glyph]));
        if (std::max(pair, skip) >= scores[at]) {
            scores[at] = std::max(pair, skip);
            steps[at] = pair >= skip ? Step::Pair : Step::Skip;
        }
    }
    fit.score = scores.back();
    fit.glyphs.resize(count);
    for (size_t letter = count, end = row.size(); letter > 0;) {
        const Step step = steps[letter * width + end];
        if (step != Step::Skip)
            fit.glyphs[--letter] = std::max<size_t>(end, 1) - 1;
        if (step != Step::Share)
            --end;
    }
}

/// Between two that have the same name on both sides, letters that are more or fewer than the glyphs get
/// equal shares of their width.
void spreadLetters(Fit& fit, const Units& row)
{
    const auto widthOf = [](const LetterUnit& glyph) { return glyph.box.width(); };
    const size_t count = fit.letters.size();
    size_t first = 0, glyph = fit.glyphs.front();
    for (size_t at = 0; at <= count; ++at) {
        if (at < count && !haveSameName(fit.letters[at], row[fit.glyphs[at]]))
            continue;
        const size_t end = at < count ? fit.glyphs[at] : fit.glyphs.back() + 1;
        if (glyph < end && end - glyph != at - first) {
            const double width = std::transform_reduce(row.begin() + ptrdiff_t(glyph),
                                                       row.begin() + ptrdiff_t(end), 0., std::plus(), widthOf)
                                 / double(at - first);
            for (double x = width / 2; first < at; ++first, x += width) {
                for (; glyph + 1 < end && x > widthOf(row[glyph]); ++glyph)
                    x -= widthOf(row[glyph]);
                fit.glyphs[first] = glyph;
            }
        }
        first = at + 1;
        glyph = end + 1;
    }
}

/// Finds the row of each line.
class RowFinder
{
public:
    RowFinder(const QString& text, const Units& letters)
        : m_lines(linesOf(text)), m_rows(rowsOf(letters)), m_isPlaced(m_lines.size()), m_boxes(text.size())
    {
        for (const Units& row : m_rows)
            m_isTaken.emplace_back(row.size());
    }

    std::vector<QRectF> places()
    {
        constexpr size_t mostPairs = 40'000; // scattered letters may each be a line
        if (m_lines.size() * m_rows.size() > mostPairs)
            return {};
        placeInWholeRows();
        placeInParts();
        return std::move(m_boxes);
    }

private:
    /// Of as many letters. The surest come first, since many lines begin alike.
    void placeInWholeRows()
    {
        std::vector<Fit> fits;
        for (size_t line = 0; line < m_lines.size(); ++line) {
            const int count = lettersIn(m_lines[line]);
            for (size_t row = 0; row < m_rows.size(); ++row) {
                if (lettersIn(m_rows[row]) != count)
                    continue;
                if (Fit fit = fitOf(line, row); fit.score >= leastScore(m_lines[line]))
                    fits.push_back(std::move(fit));
            }
        }
        stableSort(fits, std::greater(), &Fit::score);
        for (const Fit& fit : fits) {
            if (!m_isPlaced[fit.line] && !m_isTaken[fit.row].front())
                place(fit);
        }
    }

    void placeInParts()
    {
        for (size_t line = 0; line < m_lines.size(); ++line) {
            Fit best;
            for (size_t row = 0; row < m_rows.size() && !m_isPlaced[line]; ++row) {
                if (std::ranges::find(m_isTaken[row], false) == m_isTaken[row].end())
                    continue;
                if (Fit fit = fitOf(line, row); fit.score > best.score)
                    best = std::move(fit);
            }
            if (!best.letters.empty() && best.score >= leastScore(m_lines[line]))
                place(std::move(best));
        }
    }

    Fit fitOf(size_t line, size_t row) const
    {
        Fit fromLeft{.line = line, .row = row, .letters = asPrinted(m_lines[line], false)};
        Fit fromRight{.line = line, .row = row, .letters = asPrinted(m_lines[line], true)};
        pairLetters(fromLeft, m_rows[row], m_isTaken[row]);
        pairLetters(fromRight, m_rows[row], m_isTaken[row]);
        return fromLeft.score > fromRight.score ? fromLeft : fromRight;
    }

    void place(Fit fit)
    {
        const Units& row = m_rows[fit.row];
        if (lettersIn(fit.letters) == lettersIn(row))
            m_isTaken[fit.row].assign(row.size(), true);
        else
            spreadLetters(fit, row);
        m_isPlaced[fit.line] = true;
        for (size_t first = 0, end = 0; first < fit.letters.size(); first = end) {
            const size_t glyph = fit.glyphs[first];
            while (end < fit.letters.size() && fit.glyphs[end] == glyph)
                ++end;
            m_isTaken[fit.row][glyph] = true;
            QRectF box = row[glyph].box;
            box.setWidth(box.width() / double(end - first));
            for (size_t at = first; at < end; ++at, box.translate(box.width(), 0)) {
                if (!isBlank(fit.letters[at]))
                    m_boxes[fit.letters[at].source] |= box;
            }
        }
    }

    const std::vector<Units> m_lines;
    const std::vector<Units> m_rows;
    std::vector<bool> m_isPlaced;             ///< for each line
    std::vector<std::vector<bool>> m_isTaken; ///< for each glyph of the rows
    std::vector<QRectF> m_boxes;              ///< for each character of the text
};

} // namespace

std::vector<QRectF> placesByRow(const QString& text, const std::vector<LetterUnit>& letters)
{
    constexpr size_t mostLetters = 5000; // more would take longer than anybody wants to wait
    if (std::max(size_t(text.size()), letters.size()) > mostLetters)
        return {};
    return RowFinder(text, letters).places();
}

} // namespace formats
