#include "formats/pdf/LetterMatch.h"

#include "formats/pdf/MovedText.h"
#include "formats/pdf/SquareLetters.h"
#include "platform/SharedSequence.h"

#include <algorithm>

namespace formats {
namespace {

class Matcher
{
public:
    Matcher(const std::vector<LetterUnit>& mine, const std::vector<LetterUnit>& theirs)
        : m_mine(mine), m_theirs(theirs), m_partners(mine.size()), m_isTaken(theirs.size())
    {}

    LetterPartners match()
    {
        const std::vector<int> shared = sharedUnits(m_mine, m_theirs);
        pair(shared);
        if (!shared.empty()) {
            pairMoved();
            pairUnderOtherNames();
        }
        return std::move(m_partners);
    }

    LetterPartners matchMoved(const std::vector<int>& runs)
    {
        pair(partnersOfMoved(charactersOf(m_mine), charactersOf(m_theirs), runs));
        return std::move(m_partners);
    }

private:
    static std::u32string charactersOf(const std::vector<LetterUnit>& units)
    {
        std::u32string characters;
        std::ranges::transform(units, std::back_inserter(characters), &LetterUnit::character);
        return characters;
    }

    void pair(const std::vector<int>& partners)
    {
        for (size_t at = 0; at < partners.size(); ++at) {
            if (partners[at] >= 0)
                pair(at, size_t(partners[at]));
        }
    }

    void pair(size_t mine, size_t first, size_t length = 1)
    {
        m_partners[mine] = std::span(m_theirs).subspan(first, length);
        std::fill_n(m_isTaken.begin() + ptrdiff_t(first), length, true);
    }

    /// Where the partner of `mine` stands, or else the end.
    size_t placeOf(size_t mine) const
    {
        return mine < m_partners.size() ? size_t(m_partners[mine].data() - m_theirs.data()) : m_theirs.size();
    }

    /// Office programs draw the signs of another font after the rest of their line. Then either those have no
    /// partners yet, or the words around them.
    void pairMoved()
    {
        constexpr size_t reach = 200;
        size_t last = 0; // the partner of the character before
        for (size_t at = 0; at < m_mine.size(); ++at) {
            if (!m_partners[at].empty()) {
                last = placeOf(at);
                continue;
            }
            size_t end = at;
            while (end < m_mine.size() && m_partners[end].empty())
                ++end;
            const size_t next = std::min(placeOf(end), m_theirs.size() - 1);
            for (size_t other = last - std::min(last, reach); other < std::min(last + reach, m_theirs.size());
                 ++other) {
                const bool isInLine = areOnOneLine(m_theirs[other], m_theirs[last])
                                      || areOnOneLine(m_theirs[other], m_theirs[next]);
                const size_t length = isInLine ? sharedLength(at, other) : 0;
                if (isWords(at, length) || (length == 1 && isAlone(other))) {
                    for (size_t index = 0; index < length; ++index)
                        pair(at + index, other + index);
                    break;
                }
            }
        }
    }

    /// How many characters that have no partners yet are the same on both sides.
    size_t sharedLength(size_t mine, size_t theirs) const
    {
        size_t length = 0;
        while (mine + length < m_mine.size() && theirs + length < m_theirs.size()
               && m_partners[mine + length].empty() && !m_isTaken[theirs + length]
               && m_mine[mine + length].character == m_theirs[theirs + length].character)
            ++length;
        return length;
    }

    /// Rather than a single letter, which may be any, or Chinese.
    bool isWords(size_t first, size_t length) const
    {
        const char32_t character = m_mine[first].character;
        const QChar::Category category = QChar::category(character);
        const bool isSign = category == QChar::Symbol_Math || category == QChar::Symbol_Other
                            || (character >= U'\u2100' && character < U'\u2150'); // such as "ℕ"
        return length > (isSign ? 0 : 1) && !fillsSquare(character);
    }

    /// Whether it is a letter or number that was drawn alone, and its line has no other such one without a
    /// partner.
    bool isAlone(size_t letter) const
    {
        const char32_t character = m_theirs[letter].character;
        const auto isClear = [&](int step) {
            for (size_t other = letter + size_t(step);
                 other < m_theirs.size() && areOnOneLine(m_theirs[other], m_theirs[letter]);
                 other += size_t(step)) {
                const bool isBeside = other == letter + size_t(step);
                if (!m_isTaken[other] && (isBeside || m_theirs[other].character == character))
                    return false;
            }
            return true;
        };
        return QChar::isLetterOrNumber(character) && !fillsSquare(character) && isClear(-1) && isClear(1);
    }

    /// Qt Pdf may have nothing else for a stretch of letters, and one too few.
    bool hasOnlyHyphens(size_t first, size_t end) const
    {
        return std::all_of(m_mine.begin() + ptrdiff_t(first), m_mine.begin() + ptrdiff_t(end),
                           [](const LetterUnit& unit) { return unit.character == u'-'; });
    }

    /// What stands alone between the same neighbours, as many on one side as on the other, are the same
    /// letters. One alone may be a ligature.
    void pairUnderOtherNames()
    {
        constexpr size_t longestLigature = 3;
        for (size_t at = 0, other = 0; at < m_partners.size(); ++at) {
            size_t end = at, otherEnd = other;
            while (end < m_partners.size() && m_partners[end].empty())
                ++end;
            while (otherEnd < m_theirs.size() && !m_isTaken[otherEnd])
                ++otherEnd;
            const size_t count = end - at, otherCount = otherEnd - other;
            const bool isLigature = count == 1 && otherCount > 0 && otherCount <= longestLigature;
            const bool isUnreadable = count > 1 && otherCount == count + 1 && hasOnlyHyphens(at, end);
            if ((isLigature || isUnreadable) && otherEnd == placeOf(end)) {
                pair(at, other, otherCount - count + 1);
                for (size_t index = 1; index < count; ++index)
                    pair(at + index, other + otherCount - count + index);
            } else if (count == otherCount) {
                for (size_t index = 0; index < count; ++index)
                    pair(at + index, other + index);
            }
            other = std::min(placeOf(end) + 1, m_theirs.size());
            at = end;
        }
    }

    const std::vector<LetterUnit>& m_mine;
    const std::vector<LetterUnit>& m_theirs;
    LetterPartners m_partners;
    std::vector<bool> m_isTaken; ///< of theirs
};

} // namespace

std::vector<int> sharedUnits(const std::vector<LetterUnit>& mine, const std::vector<LetterUnit>& theirs)
{
    constexpr int mostDifferences = 2000;
    return sharedSequence(int(mine.size()), int(theirs.size()), mostDifferences,
                          [&](int at, int other) { return mine[at].character == theirs[other].character; });
}

LetterPartners partnersOf(const std::vector<LetterUnit>& mine, const std::vector<LetterUnit>& theirs)
{
    return Matcher(mine, theirs).match();
}

LetterPartners partnersInAnyOrder(const std::vector<LetterUnit>& mine, const std::vector<LetterUnit>& theirs,
                                  const std::vector<int>& runs)
{
    return Matcher(mine, theirs).matchMoved(runs);
}

} // namespace formats
