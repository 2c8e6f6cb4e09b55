#include "formats/pdf/MovedText.h"

#include <QChar>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <unordered_map>

namespace formats {
namespace {

/// The characters of a text that are no points, and their places there.
struct Letters
{
    explicit Letters(const std::u32string& text)
    {
        for (int at = 0; at < int(text.size()); ++at) {
            if (!QChar::isMark(text[at])) {
                places.push_back(at);
                characters += std::min(text[at], char32_t(QChar::mirroredChar(text[at])));
            }
        }
    }

    std::vector<int> places;
    std::u32string characters;
};

/// Finds the longest stretches that both texts have, forward or backward.
class LetterMatcher
{
public:
    LetterMatcher(const std::u32string& mine, const std::u32string& theirs)
        : m_mine(mine), m_theirs(theirs), m_partners(mine.size(), -1), m_isTaken(theirs.size())
    {
        for (int at = 0; at < int(theirs.size()); ++at)
            m_places[theirs[at]].push_back(at);
    }

    std::vector<int> match()
    {
        for (const int least : std::array{12, 6, 3, 1}) {
            for (int at = 0; at < int(m_mine.size()); ++at) {
                const Stretch best = longestFrom(at);
                if (best.length < least)
                    continue;
                m_usualStep = best.length > 2 ? best.step : m_usualStep;
                for (int index = 0; index < best.length; ++index) {
                    const int partner = best.start + index * best.step;
                    m_partners[at + index] = partner;
                    m_isTaken[partner] = true;
                }
            }
        }
        return std::move(m_partners);
    }

private:
    /// Of `m_theirs`, read forward or backward.
    struct Stretch
    {
        int start = 0;
        int step = 1;
        int length = 0;
    };

    /// Of those that are equally long, the nearest to the partner of what stands before.
    Stretch longestFrom(int at) const
    {
        Stretch best;
        const auto places = m_places.find(m_mine[at]);
        if (m_partners[at] >= 0 || places == m_places.end())
            return best;
        const int expected = lastPartnerBefore(at);
        for (const int start : places->second) {
            for (const int step : {m_usualStep, -m_usualStep}) {
                const int length = lengthOf(at, start, step);
                if (length > best.length
                    || (length == best.length
                        && std::abs(start - expected) < std::abs(best.start - expected)))
                    best = {start, step, length};
            }
        }
        return best;
    }

    int lastPartnerBefore(int at) const
    {
        while (at > 0 && m_partners[at - 1] < 0)
            --at;
        return at > 0 ? m_partners[at - 1] : 0;
    }

    int lengthOf(int at, int start, int step) const
    {
        int length = 0;
        for (; at < int(m_mine.size()) && start >= 0 && start < int(m_theirs.size()); ++at, start += step) {
            if (m_mine[at] != m_theirs[start] || m_partners[at] >= 0 || m_isTaken[start])
                break;
            ++length;
        }
        return length;
    }

    const std::u32string& m_mine;
    const std::u32string& m_theirs;
    std::unordered_map<char32_t, std::vector<int>> m_places;
    std::vector<int> m_partners;
    std::vector<bool> m_isTaken;
    int m_usualStep = 1; ///< for what reads the same either way
};

/// Pairs each point with the one that is nearest to the partners of the letters around it. What is left there
/// on both sides is the same under other names.
void matchPoints(const std::u32string& mine, const std::u32string& theirs, std::vector<int>& partners)
{
    constexpr int reach = 3;
    std::vector<bool> isTaken(theirs.size());
    for (const int partner : partners) {
        if (partner >= 0)
            isTaken[partner] = true;
    }
    const auto match = [&](int at, int least, const auto& isPartner) {
        std::vector<int> around;
        for (const int neighbour : {at - 2, at - 1, at + 1, at + 2}) {
            if (neighbour >= 0 && neighbour < int(mine.size()) && !QChar::isMark(mine[neighbour]))
                around.push_back(partners[neighbour]);
        }
        for (int other = 0; other < int(theirs.size()); ++other) {
            if (isTaken[other] || !isPartner(theirs[other]))
                continue;
            for (const int partner : around) {
                if (partner >= 0 && std::abs(partner - other) < least) {
                    least = std::abs(partner - other);
                    partners[at] = other;
                }
            }
        }
        if (partners[at] >= 0)
            isTaken[partners[at]] = true;
    };
    for (const int farthest : {reach, int(theirs.size())}) {
        for (int at = 0; at < int(mine.size()); ++at) {
            if (partners[at] < 0 && QChar::isMark(mine[at]))
                match(at, farthest, [&](char32_t each) { return each == mine[at]; });
        }
    }
    for (int at = 0; at < int(mine.size()); ++at) {
        if (partners[at] < 0 && !QChar::isMark(mine[at]))
            match(at, reach, [](char32_t each) { return each != U'\n'; });
    }
    // Among other points, any that is left does.
    for (int at = 0; at < int(mine.size()); ++at) {
        for (int other = 0; partners[at] < 0 && QChar::isMark(mine[at]) && other < int(theirs.size());
             ++other) {
            if (!isTaken[other] && theirs[other] == mine[at]) {
                partners[at] = other;
                isTaken[other] = true;
            }
        }
    }
}

} // namespace

std::vector<int> partnersOfMoved(const std::u32string& mine, const std::u32string& theirs)
{
    const Letters letters(mine), others(theirs);
    const std::vector<int> matched = LetterMatcher(letters.characters, others.characters).match();
    std::vector<int> partners(mine.size(), -1);
    for (size_t index = 0; index < matched.size(); ++index) {
        if (matched[index] >= 0)
            partners[letters.places[index]] = others.places[matched[index]];
    }
    matchPoints(mine, theirs, partners);
    return partners;
}

} // namespace formats
