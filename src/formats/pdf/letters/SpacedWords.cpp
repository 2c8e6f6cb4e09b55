#include "formats/pdf/letters/SpacedWords.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/letters/ReadingOrder.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <limits>
#include <set>
#include <span>

namespace formats {
namespace {

/// A line, or a part of one. In words that are set apart, all letters stand apart by about the same space,
/// the spacing, and such words by a clearly wider one. But before the first of them there may only be a usual
/// blank, which may be as wide as the spacing, or even narrower.
class Row
{
public:
    Row(std::span<const ReadLetter> letters, const QString& text)
    {
        for (const ReadLetter& letter : letters) {
            const ReadLetter* previous = &letter == letters.data() ? nullptr : &letter - 1;
            m_gaps.push_back(previous ? (letter.box.left() - previous->box.right()) / letter.size : edge);
            m_text += text[letter.place];
        }
        m_gaps.push_back(edge);
        m_usualBlank = findUsualBlank();
    }

    /// 0 if no word is long enough to tell it.
    double findSpacing() const
    {
        constexpr int fewest = 3; // gaps
        for (int first = 1, end = 0; first < count(); first = end) {
            end = first + 1;
            if (!areSetApart(first))
                continue;
            while (areSetApart(end) && isLike(m_gaps[end], m_gaps[first]))
                ++end;
            const double spacing = quantile({m_gaps.begin() + first, m_gaps.begin() + end});
            if (end - first >= fewest && spacing < widestBlank && isInWord(first, spacing))
                return spacing;
        }
        return 0;
    }

    bool hasSpacing(double spacing) const
    {
        for (int at = 1; at < count(); ++at) {
            if (areSetApart(at) && isLike(m_gaps[at], spacing))
                return true;
        }
        return false;
    }

    /// What is seen as a blank before each letter, in sizes of the type. 0 if its word isn't set apart.
    std::vector<double> leastBlanks(double spacing) const
    {
        const bool isAmongOthers = spacing > 0 && m_usualBlank < edge;
        if (!isAmongOthers && isTypewritten())
            return typewrittenBlanks();
        std::vector<double> blanks(m_gaps.size());
        for (int first = 0, end = 0; spacing > 0 && first < count(); first = end) {
            end = endOfWord(first, spacing);
            if (end - first > 1 && isSetOff(first, end, spacing))
                std::fill(blanks.begin() + first + 1, blanks.begin() + end, widestIn(spacing));
            if (end < count() && isSignOfWord(end, spacing))
                blanks[end] = spacing + slack;
        }
        return blanks;
    }

private:
    static constexpr double edge = std::numeric_limits<double>::infinity();
    static constexpr double slack = 0.035; ///< some pairs of letters stand a little farther apart than others
    static constexpr double rounding = 0.02;

    int count() const { return int(m_text.size()); }

    static bool isLike(double gap, double spacing) { return std::abs(gap - spacing) < 0.01 + spacing / 10; }

    /// TeX sets the letters of a program's words apart, so that they fill their columns. Its blanks are wider
    /// than those of prose, where most letters touch, though some words may be a program's.
    bool isTypewritten() const
    {
        constexpr double least = 0.08, most = 0.24, leastBetweenWords = 0.45;
        constexpr int fewestTogether = 3, fewestWide = 2;
        int apart = 0, touching = 0, wide = 0, together = 0, mostTogether = 0;
        for (int at = 1; at < count(); ++at) {
            const double gap = m_gaps[at];
            if (gap > most && gap < leastBetweenWords && isLetterPair(at))
                return false;
            const bool isApart = m_text[at].isLetter() && gap > least && gap < most;
            apart += isApart ? 1 : 0;
            touching += isLetterPair(at) && gap < least / 2 ? 1 : 0;
            wide += gap > leastBetweenWords ? 1 : 0;
            together = isApart ? together + 1 : 0;
            mostTogether = std::max(mostTogether, together);
        }
        return mostTogether >= fewestTogether && apart > touching
               && (wide >= fewestWide || 3 * apart > count());
    }

    /// A typewriter's type has all letters equally far apart, and may have narrower blanks. Its quotation
    /// marks may be those of another one, which have more room beside them.
    std::vector<double> typewrittenBlanks() const
    {
        std::vector<double> gaps, blanks(m_text.size(), 3 * leastBlank);
        for (int at = 1; at < count(); ++at) {
            if (isLetterPair(at))
                gaps.push_back(m_gaps[at]);
        }
        const double usual = quantile(gaps);
        const auto isUsual = [usual](double gap) { return std::abs(gap - usual) < 0.25 * usual; };
        const bool isEven = 4 * std::ranges::count_if(gaps, isUsual) > 3 * std::ssize(gaps);
        for (int at = 1; isEven && at < count(); ++at) {
            const QChar last = m_text[at - 1];
            if ((last.isLetterOrNumber() || last == u',') && m_text[at].isLetterOrNumber())
                blanks[at] = std::max(2 * usual, leastBlank);
        }
        return blanks;
    }

    bool isLetterPair(int at) const
    {
        return at > 0 && at < count() && m_text[at].isLetter() && m_text[at - 1].isLetter();
    }

    bool areTogether(int at) const { return isLetterPair(at) && m_gaps[at] < leastBlank / 2; }
    bool standsAlone(int letter) const { return !areTogether(letter) && !areTogether(letter + 1); }
    bool areSetApart(int at) const { return isLetterPair(at) && standsAlone(at - 1) && standsAlone(at); }

    /// The narrowest beside a word whose letters stand together. Two of them may do so in any word.
    double findUsualBlank() const
    {
        double least = edge;
        for (int at = 1; at < count(); ++at) {
            const int before = areTogether(at - 1) ? 1 + areTogether(at - 2) : 0,
                      behind = areTogether(at + 1) ? 1 + areTogether(at + 2) : 0;
            const bool isInProse = isLetterPair(at) || QStringView(u",.;:!?").contains(m_text[at - 1]);
            if (isInProse && m_gaps[at] > leastBlank && before + behind > 1)
                least = std::min(least, m_gaps[at]);
        }
        return least;
    }

    bool areBlanksWider(double spacing) const { return m_usualBlank > spacing + rounding; }

    /// The gap between two letters of such a word.
    double widestIn(double spacing) const
    {
        return spacing + (areBlanksWider(spacing) ? std::min(slack, (m_usualBlank - spacing) / 2) : slack);
    }

    bool isOfWord(int at) const
    {
        return m_text[at].isLetterOrNumber() || m_text[at].isMark()
               || QStringView(u"-'’").contains(m_text[at]);
    }

    /// Some letters stand closer than others, or even together. But where a blank may be as wide as the
    /// spacing, those are of a usual word.
    int endOfWord(int first, double spacing) const
    {
        const bool isNarrow = widestIn(spacing) + slack < m_usualBlank;
        const auto belongs = [&](int at) { return isOfWord(at) && (isNarrow || standsAlone(at)); };
        int end = first + 1;
        const bool isArticle = std::abs(m_gaps[end] - m_usualBlank) <= rounding
                               && std::abs(m_gaps[end] - spacing) > rounding; // as in "a word"
        if (isArticle || !belongs(first))
            return end;
        while (end < count() && m_gaps[end] < widestIn(spacing) && belongs(end))
            ++end;
        return end;
    }

    /// Whether the letters from `first` to `end` are no words of one letter each.
    bool isSetOff(int first, int end, double spacing) const
    {
        constexpr int fewest = 5; // that are surely a word
        if (m_usualBlank < edge && areBlanksWider(spacing))
            return true;
        const auto isWide = [&](int at) { return m_gaps[at] > spacing + 2 * slack && m_gaps[at] < edge; };
        const bool isBeforeSign = end == count() || !isOfWord(end);
        if (m_usualBlank == edge && first > 0 && !isWide(first))
            return false;
        return isWide(end)
               || (isBeforeSign && (isWide(first) || (end - first >= fewest && isWord(first, end))));
    }

    /// Whether there is no blank between a sign and the letter, or sign, beside it.
    bool isSignOfWord(int at, double spacing) const
    {
        if (m_gaps[at] > spacing + slack || (isOfWord(at - 1) && isOfWord(at)))
            return false;
        const bool endsWord =
            isOfWord(at - 1) && standsAlone(at - 1) && QStringView(u",.;:!?)]”“’»…").contains(m_text[at]);
        const bool beginsWord = isOfWord(at) && standsAlone(at) && m_gaps[at - 1] > spacing + slack
                                && QStringView(u"([„“‘«¿¡").contains(m_text[at - 1]);
        return (m_gaps[at] < leastBlank && isLike(m_gaps[at], spacing)) || endsWord || beginsWord;
    }

    /// Whether the letter at `at` is in a word that is surely set apart.
    bool isInWord(int at, double spacing) const
    {
        int first = 0, end = endOfWord(0, spacing);
        while (end <= at) {
            first = end;
            end = endOfWord(first, spacing);
        }
        return isSetOff(first, end, spacing) && isWord(first, end);
    }

    /// The letters of a list stand apart as well, but in order, and those of a sequence repeat. If it is all
    /// of the line, a word is a title.
    bool isWord(int first, int end) const
    {
        static const QRegularExpression word(R"(^(\p{Lu}+|\p{Lu}?\p{Ll}+(\p{Lu}\p{Ll}+)*)$)"),
            title(R"(^(\p{Lu}{5,}|\p{Lu}\p{Ll}{5,})$)");
        QString letters = m_text.sliced(first, end - first);
        const bool isAll = letters == m_text;
        letters.removeIf([](QChar each) { return !each.isLetter(); });
        QString plain = letters.normalized(QString::NormalizationForm_D).toLower();
        plain.removeIf([](QChar each) { return each.isMark(); });
        int backward = 0;
        for (qsizetype at = 1; at < plain.size(); ++at)
            backward += plain[at] < plain[at - 1] ? 1 : 0;
        const std::set<QChar> different(plain.begin(), plain.end());
        return 5 * backward >= plain.size() && 2 * std::ssize(different) > plain.size()
               && (isAll ? title : word).match(letters).hasMatch();
    }

    std::vector<double> m_gaps; ///< before each letter, and after the last, in sizes of the type
    QString m_text;
    double m_usualBlank = edge;
};

/// The letters of each line, upright. A wide gap parts one.
std::vector<std::vector<ReadLetter>> rowsOf(const PageLetters& page)
{
    constexpr double widestGap = 2; // in sizes of the type
    const auto continues = [](const ReadLetter& last, const ReadLetter& next) {
        const double gap = next.box.left() - last.box.right();
        return last.turns == next.turns && areLevel(last.box, next.box) && gap > -last.size
               && gap < widestGap * last.size;
    };
    std::vector<std::vector<ReadLetter>> rows;
    for (int at = 0; at < int(page.letters.size()); ++at) {
        ReadLetter letter{page.letters[at], at};
        if (letter.box.isNull() || letter.size <= 0)
            continue;
        letter.box = turnedUpright(letter.box, letter.turns);
        if (rows.empty() || !continues(rows.back().back(), letter))
            rows.emplace_back();
        rows.back().push_back(letter);
    }
    return rows;
}

/// `blanks` as `Row::leastBlanks` has them.
void joinLetters(PageLetters& page, std::span<const ReadLetter> row, const std::vector<double>& blanks)
{
    for (size_t at = 1; at < row.size(); ++at) {
        const ReadLetter &last = row[at - 1], &next = row[at];
        const auto between =
            std::span(page.text).subspan(size_t(last.place) + 1, size_t(next.place - last.place) - 1);
        const bool isNear = (next.box.left() - last.box.right()) / next.size < blanks[at];
        if (blanks[at] <= 0 || !isNear || std::ranges::find(between, u'\n') != between.end())
            continue;
        page.spacedLetters.insert(next.place);
        std::ranges::replace(between, QChar(u' '), QChar(wordJoiner));
    }
}

} // namespace

void joinSpacedWords(PageLetters& page)
{
    const std::vector<std::vector<ReadLetter>> letters = rowsOf(page);
    std::vector<Row> rows;
    std::vector<double> spacings;
    for (const auto& row : letters) {
        rows.emplace_back(row, page.text);
        spacings.push_back(rows.back().findSpacing());
    }
    // Short words tell nothing by themselves, so they go by the others of the page.
    const auto known = std::ranges::find_if(spacings, [](double spacing) { return spacing > 0; });
    double spacing = known == spacings.end() ? 0 : *known;
    for (size_t index = 0; index < rows.size(); ++index) {
        if (spacings[index] > 0)
            spacing = spacings[index];
        joinLetters(page, letters[index],
                    rows[index].leastBlanks(rows[index].hasSpacing(spacing) ? spacing : 0));
    }
}

} // namespace formats
