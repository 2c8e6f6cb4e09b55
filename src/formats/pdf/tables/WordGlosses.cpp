#include "formats/pdf/tables/WordGlosses.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Wording.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <span>

namespace formats {
namespace {

constexpr size_t mostRows = 5;

/// Pieces that follow one another as words do that each have their meaning below them.
class GlossedWords
{
public:
    /// The first of the `pieces` ends with the first word.
    GlossedWords(const PageLetters& page, std::span<const PageLine> pieces, size_t mostRows)
        : m_page(page), m_pieces(pieces), m_mostRows(mostRows), m_right(pieces.front().box.right())
    {
        while (m_rows.size() < pieces.size() && add(pieces[m_rows.size()]))
            continue;
    }

    size_t pieceCount() const { return m_rows.size(); }
    size_t rowCount() const { return m_starts.size(); }
    size_t rowOf(size_t piece) const { return m_rows[piece]; }

    /// Whether there are so many that have something below them. A bracket may have nothing.
    bool areAtLeast(size_t fewest) const
    {
        return m_glossedCount >= fewest && 2 * m_glossedCount >= m_wordCount;
    }
    bool isSingle() const
    {
        return m_wordCount == 1 && rowCount() == m_mostRows && m_pieces.front().wordCount == 1;
    }

private:
    bool add(const PageLine& piece)
    {
        const auto isBeside = [&](size_t start) { return areLevel(m_pieces[start].box, piece.box); };
        const auto row = size_t(std::ranges::find_if(m_starts, isBeside) - m_starts.begin());
        const bool isWord = row == 0;
        if (!piece.isPlain() || piece.turns != m_pieces.front().turns
            || !(isWord ? isNextWord(piece) : row > m_rows.back() && isBelowWord(piece, row)))
            return false;
        const size_t index = m_rows.size();
        if (isWord) {
            m_word = index;
            ++m_wordCount;
        } else if (m_rows.back() == 0) {
            ++m_glossedCount;
        }
        if (row == m_starts.size())
            m_starts.push_back(index);
        m_rows.push_back(row);
        m_right = std::max(m_right, piece.box.right());
        return true;
    }

    bool isNextWord(const PageLine& piece) const
    {
        constexpr int mostWords = 3; // with one meaning, unlike those of a table's cell
        const double gap = piece.box.left() - m_right;
        return piece.wordCount <= mostWords && gap > -slack && gap < widestBlank * piece.size;
    }

    /// Whether a piece begins below a letter of the word's, which may have a bracket before it, or the
    /// sentence's number.
    bool isBelowWord(const PageLine& piece, size_t row) const
    {
        const auto isAligned = [&](const PageLine::Part& part) {
            const auto letters = std::span(m_page.letters).subspan(size_t(part.start), size_t(part.length()));
            return std::ranges::any_of(letters, [&](const Letter& letter) {
                return std::abs(turnedUpright(letter.box, piece.turns).left() - piece.box.left()) < slack;
            });
        };
        return (row < m_starts.size() || isNextRow(piece))
               && std::ranges::any_of(m_pieces[m_word].parts, isAligned);
    }

    /// Some words have less below them than others. It may be set in smaller type, or in small capitals.
    bool isNextRow(const PageLine& piece) const
    {
        constexpr double widestPitch = 1.7;
        const PageLine& last = m_pieces[m_starts.back()];
        const double pitch = piece.foot - last.foot;
        return m_starts.size() < m_mostRows && pitch > 0
               && pitch < widestPitch * std::max(piece.size, last.size);
    }

    static constexpr double slack = 0.5;

    const PageLetters& m_page;
    const std::span<const PageLine> m_pieces;
    const size_t m_mostRows;
    std::vector<size_t> m_starts{0}; ///< the first piece of each row
    std::vector<size_t> m_rows{0};   ///< of each piece
    double m_right;                  ///< of all pieces so far
    size_t m_word = 0;               ///< the last one's piece
    size_t m_wordCount = 1;
    size_t m_glossedCount = 0; ///< of which have something below them
};

/// The first piece of the sentence. Its number may stand far before it.
size_t withNumber(std::span<const PageLine> pieces, size_t first)
{
    constexpr double widestGap = 5;
    constexpr int mostWords = 2;
    while (first > 0 && pieces[first - 1].isPlain() && pieces[first - 1].wordCount <= mostWords
           && hangsBefore(pieces[first - 1], pieces[first], widestGap))
        --first;
    return first;
}

} // namespace

int markGlosses(const PageLetters& page, std::vector<PageLine>& pieces)
{
    int rowCount = 0;
    size_t end = 0; // of the last line of a sentence
    const auto markFrom = [&](size_t first, const GlossedWords& words) {
        const size_t start = withNumber(pieces, first);
        end = first + words.pieceCount();
        for (size_t index = start; index < end; ++index)
            pieces[index].cell.row = rowCount + 1 + (index < first ? 0 : int(words.rowOf(index - first)));
        std::span sentence = std::span(pieces).subspan(start, end - start);
        stableSort(sentence, {}, [](const PageLine& piece) { return piece.cell.row; });
        rowCount += int(words.rowCount());
    };
    for (size_t first = 0; first < pieces.size(); first = std::max(first + 1, end)) {
        const GlossedWords words(page, std::span(pieces).subspan(first), mostRows);
        // Two may also be the cells of a table.
        const bool isOfSentence = end > 0 && first == end;
        if (!words.areAtLeast(isOfSentence ? 2 : 3))
            continue;
        markFrom(first, words);
        if (end == pieces.size())
            break;
        const GlossedWords last(page, std::span(pieces).subspan(end), words.rowCount());
        if (last.isSingle()) // which had no room beside the others
            markFrom(end, last);
    }
    return rowCount;
}

void removeReadings(const PageLetters& page, std::vector<PageLine>& lines)
{
    const auto isKana = [](QChar letter) {
        const QChar::Script script = letter.script();
        const bool isCommon = script == QChar::Script_Common;
        return script == QChar::Script_Hiragana || script == QChar::Script_Katakana
               || (isCommon && (fillsSquare(letter.unicode()) || letter.isSpace()));
    };
    const auto hasWordBelow = [&](const PageLine& reading) {
        return std::ranges::any_of(lines, [&](const PageLine& line) {
            const double way = line.box.top() - reading.box.bottom();
            return line.turns == reading.turns && line.size > 1.6 * reading.size
                   && std::abs(way) < reading.size && line.box.left() < reading.box.center().x()
                   && line.box.right() > reading.box.center().x();
        });
    };
    std::vector<PageLine> others;
    std::ranges::copy_if(lines, std::back_inserter(others), [&](const PageLine& line) {
        return !std::ranges::all_of(textOf(page, line).trimmed(), isKana) || !hasWordBelow(line);
    });
    lines = std::move(others);
}

} // namespace formats
