#include "formats/pdf/SpacedWords.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>

namespace formats {
namespace {

/// How much wider the gap between two such words is than those within them.
constexpr double leastWidening = 1.5;

class Row
{
public:
    Row(std::span<const ReadLetter> letters, const QString& text)
    {
        constexpr double edge = std::numeric_limits<double>::infinity();
        for (const ReadLetter& letter : letters) {
            const ReadLetter* previous = &letter == letters.data() ? nullptr : &letter - 1;
            m_gaps.push_back(previous ? (letter.box.left() - previous->box.right()) / letter.size : edge);
            m_text += text[letter.place];
        }
        m_gaps.push_back(edge);
    }

    std::vector<double> blanks() const
    {
        if (isTypewritten())
            return typewrittenBlanks();
        std::vector<double> blanks(m_gaps.size() - 1);
        const double spacing = findSpacing();
        for (size_t at = 1; spacing > 0 && at < blanks.size(); ++at) {
            const bool isSignOfWord = m_gaps[at] < leastBlank && isLike(m_gaps[at], spacing);
            if ((isLetterPair(at) || isSignOfWord) && isApart(at - 1, spacing) && isApart(at + 1, spacing))
                blanks[at] = leastWidening * spacing;
        }
        return blanks;
    }

private:
    /// TeX sets the letters of a program's words apart, so that they fill their columns. Its blanks are wider
    /// than those of prose, where most letters touch, though some words may be a program's.
    bool isTypewritten() const
    {
        constexpr double least = 0.08, most = 0.24, leastBetweenWords = 0.45;
        constexpr int fewestTogether = 3, fewestWide = 2;
        size_t apart = 0, touching = 0;
        int wide = 0, together = 0, mostTogether = 0;
        for (size_t at = 1; at + 1 < m_gaps.size(); ++at) {
            const double gap = m_gaps[at];
            if (gap > most && gap < leastBetweenWords && isLetterPair(at))
                return false;
            const bool isApart = m_text[qsizetype(at)].isLetter() && gap > least && gap < most;
            apart += isApart ? 1 : 0;
            touching += isLetterPair(at) && gap < least / 2 ? 1 : 0;
            wide += gap > leastBetweenWords ? 1 : 0;
            together = isApart ? together + 1 : 0;
            mostTogether = std::max(mostTogether, together);
        }
        return mostTogether >= fewestTogether && apart > touching
               && (wide >= fewestWide || 3 * apart > m_gaps.size() - 1);
    }

    /// A typewriter's type has all letters equally far apart, and may have narrower blanks. Its quotation
    /// marks may be those of another one, which have more room beside them.
    std::vector<double> typewrittenBlanks() const
    {
        std::vector<double> gaps, blanks(m_gaps.size() - 1, 3 * leastBlank);
        for (size_t at = 1; at < blanks.size(); ++at) {
            if (isLetterPair(at))
                gaps.push_back(m_gaps[at]);
        }
        const double usual = quantile(gaps);
        const auto isUsual = [usual](double gap) { return isLike(gap, usual); };
        const bool isEven = 4 * std::ranges::count_if(gaps, isUsual) > 3 * std::ssize(gaps);
        for (size_t at = 1; isEven && at < blanks.size(); ++at) {
            const QChar last = m_text[qsizetype(at) - 1];
            if ((last.isLetterOrNumber() || last == u',') && m_text[qsizetype(at)].isLetterOrNumber())
                blanks[at] = std::max(2 * usual, leastBlank);
        }
        return blanks;
    }

    bool isLetterPair(size_t at) const
    {
        return at > 0 && at + 1 < m_gaps.size() && m_text[qsizetype(at)].isLetter()
               && m_text[qsizetype(at) - 1].isLetter();
    }

    /// Whether a gap is no narrower than those of a word with that spacing, or stands beside a sign.
    bool isApart(size_t at, double spacing) const
    {
        return !isLetterPair(at) || m_gaps[at] * leastWidening > spacing;
    }

    static bool isLike(double gap, double spacing) { return std::abs(gap - spacing) < 0.25 * spacing; }

    /// How far apart the letters of a word are that is emphasised so, or of a title; 0 if there is none.
    double findSpacing() const
    {
        constexpr size_t fewest = 3; // gaps
        for (size_t first = 1, end = 0; first + 1 < m_gaps.size(); first = end) {
            const double spacing = m_gaps[first];
            end = first + 1;
            while (isLetterPair(first) && isLetterPair(end) && isLike(m_gaps[end], spacing))
                ++end;
            if (isLetterPair(first) && end - first >= fewest && spacing > leastBlank / 2
                && spacing < widestBlank && isWord(first - 1, end) && isBesideOthers(first - 1, end, spacing))
                return spacing;
        }
        return 0;
    }

    /// Whether wider gaps, or signs, part a word from others. A title may have none.
    bool isBesideOthers(size_t before, size_t after, double spacing) const
    {
        const auto isWide = [&](size_t at) { return m_gaps[at] > leastWidening * spacing; };
        const auto isEdge = [&](size_t at) { return isWide(at) || !isLetterPair(at); };
        const auto endsSigns = [&](size_t at) { return isWide(at) || isLetterPair(at); };
        size_t left = before, right = after; // with the signs at its ends
        while (!endsSigns(left))
            --left;
        while (!endsSigns(right))
            ++right;
        return isEdge(before) && isEdge(after) && (isWide(left) || isWide(right));
    }

    /// The letters of a list stand apart as well, but in order. If they are all of the line, a word is a
    /// title in capitals.
    bool isWord(size_t first, size_t end) const
    {
        static const QRegularExpression word(R"(^(\p{Lu}+|\p{Lu}?\p{Ll}+(\p{Lu}\p{Ll}+)*)$)"),
            title(R"(^\p{Lu}{5,}$)");
        const QString letters = m_text.sliced(qsizetype(first), qsizetype(end - first));
        QString plain = letters.normalized(QString::NormalizationForm_D).toLower();
        plain.removeIf([](QChar each) { return each.isMark(); });
        int backward = 0;
        for (qsizetype at = 1; at < plain.size(); ++at)
            backward += plain[at] < plain[at - 1] ? 1 : 0;
        return 5 * backward >= plain.size() && (letters == m_text ? title : word).match(letters).hasMatch();
    }

    std::vector<double> m_gaps; ///< before each letter, and after the last
    QString m_text;
};

} // namespace

std::vector<double> blanksBetweenSpacedWords(std::span<const ReadLetter> row, const QString& text)
{
    return Row(row, text).blanks();
}

} // namespace formats
