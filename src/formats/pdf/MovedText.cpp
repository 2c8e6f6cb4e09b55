#include "formats/pdf/MovedText.h"

#include <QChar>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <limits>
#include <numeric>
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

/// For each run the number of letters that stand in those before it, and at the end that of all.
std::vector<int> startsOf(const std::vector<int>& runs)
{
    std::vector<int> starts(1);
    for (const int run : runs) {
        starts.resize(std::max(starts.size(), size_t(run + 2)));
        if (run >= 0)
            ++starts[run + 1];
    }
    std::partial_sum(starts.begin(), starts.end(), starts.begin());
    return starts;
}

/// Finds the longest stretches that both texts have, forward or backward.
class LetterMatcher
{
public:
    /// `runs` has one for each of `theirs`.
    LetterMatcher(const std::u32string& mine, const std::u32string& theirs, const std::vector<int>& runs)
        : m_mine(mine), m_theirs(theirs), m_runs(runs), m_runStarts(startsOf(runs)),
          m_partners(mine.size(), -1), m_isTaken(theirs.size())
    {
        for (int at = 0; at < int(theirs.size()); ++at)
            m_places[theirs[at]].push_back(at);
    }

    std::vector<int> match()
    {
        for (const int least : std::array{12, 6, 3})
            pairStretches(least);
        growWords();
        pairStretches(1);
        pairStretches(1, true);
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

    void pairStretches(int least, bool mayBeFar = false)
    {
        for (int at = 0; at < int(m_mine.size()); ++at) {
            const Stretch best = bestFrom(at, mayBeFar);
            if (best.length < least)
                continue;
            m_usualStep = best.length > 2 ? best.step : m_usualStep;
            for (int index = 0; index < best.length; ++index)
                pair(at + index, best.start + index * best.step);
        }
    }

    void pair(int at, int partner)
    {
        m_partners[at] = partner;
        m_isTaken[partner] = true;
    }

    /// A letter may be drawn in another run than the rest of its word.
    void growWords()
    {
        const int last = int(m_mine.size()) - 1;
        for (int at = 0; at < last; ++at)
            growWord(at, at + 1);
        for (int at = last; at > 0; --at)
            growWord(at, at - 1);
    }

    void growWord(int at, int next)
    {
        if (m_partners[at] < 0 || m_partners[next] >= 0 || !QChar::isLetter(m_mine[next]))
            return;
        for (const int step : {m_usualStep, -m_usualStep}) {
            const int partner = m_partners[at] + (next - at) * step;
            if (lengthOf(next, partner, step) > 0) {
                pair(next, partner);
                return;
            }
        }
    }

    /// A page may say the same words twice. So a stretch is the better the longer it is, and the nearer to
    /// where the text goes on; and of equal ones, that which is nearest to the partner of what stands before.
    /// It is far if the way there is longer than the stretch itself.
    Stretch bestFrom(int at, bool mayBeFar) const
    {
        Stretch best;
        const auto places = m_places.find(m_mine[at]);
        if (m_partners[at] >= 0 || places == m_places.end())
            return best;
        int last = at - 1;
        while (last >= 0 && m_partners[last] < 0)
            --last;
        const int expected = last < 0 ? 0 : m_partners[last];
        std::pair least(mayBeFar ? std::numeric_limits<int>::max() : 0, 0);
        for (const int start : places->second) {
            const int detour = detourTo(start, last, at);
            for (const int step : {m_usualStep, -m_usualStep}) {
                const int length = lengthOf(at, start, step);
                const std::pair cost(detour - length, std::abs(start - expected));
                if (length > 0 && cost < least) {
                    best = {start, step, length};
                    least = cost;
                }
            }
        }
        return best;
    }

    /// By how many letters the run of `start` misses the place that the text has reached `at`, counted from
    /// its `last` letter with a partner.
    int detourTo(int start, int last, int at) const
    {
        const int run = m_runs[start];
        const int lastRun = last < 0 ? 0 : m_runs[m_partners[last]];
        if (run < 0 || lastRun < 0)
            return 0;
        const int farthest = m_runStarts[lastRun + 1] + at - last - 1;
        return std::max({m_runStarts[lastRun] - m_runStarts[run], m_runStarts[run] - farthest, 0});
    }

    int lengthOf(int at, int start, int step) const
    {
        int length = 0;
        for (; at < int(m_mine.size()) && start >= 0 && start < int(m_theirs.size()); ++at, start += step) {
            if (m_mine[at] != m_theirs[start] || m_partners[at] >= 0 || m_isTaken[start]
                || (length > 0 && !mayFollow(start, start - step)))
                break;
            ++length;
        }
        return length;
    }

    /// Whether the text goes on from the run of `last` to that of `next`, or both are the same.
    bool mayFollow(int next, int last) const
    {
        const int run = m_runs[next], lastRun = m_runs[last];
        return run < 0 || lastRun < 0 || (run >= lastRun && m_runStarts[run] <= m_runStarts[lastRun + 1]);
    }

    const std::u32string& m_mine;
    const std::u32string& m_theirs;
    const std::vector<int>& m_runs;
    const std::vector<int> m_runStarts;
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

std::vector<int> partnersOfMoved(const std::u32string& mine, const std::u32string& theirs,
                                 const std::vector<int>& runs)
{
    const Letters letters(mine), others(theirs);
    std::vector<int> runsOfOthers;
    std::ranges::transform(others.places, std::back_inserter(runsOfOthers), [&](int at) { return runs[at]; });
    const std::vector<int> matched =
        LetterMatcher(letters.characters, others.characters, runsOfOthers).match();
    std::vector<int> partners(mine.size(), -1);
    for (size_t index = 0; index < matched.size(); ++index) {
        if (matched[index] >= 0)
            partners[letters.places[index]] = others.places[matched[index]];
    }
    matchPoints(mine, theirs, partners);
    return partners;
}

} // namespace formats
