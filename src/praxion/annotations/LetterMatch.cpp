#include "praxion/annotations/LetterMatch.h"

#include <algorithm>
#include <unordered_map>

namespace {

using Stretch = LetterMatch::Stretch;

/// So many letters, about four words, seldom stand twice in a title.
constexpr int seedLength = 20;

/// So many letters are not alike by chance, nor quoted.
constexpr int longestChance = 100;

/// Nor is a whole paragraph of so many.
constexpr int shortestParagraph = 32;

/// What two editions say in more pairs of places is looked for only in order.
constexpr size_t mostPairs = 64;

/// A few lines are looked for in no more places.
constexpr size_t mostPlaces = 100;

/// How much of the text around a word tells whether it is the same one.
constexpr int neighbourhood = 24;

/// How far text may go on alike by chance, or as a copy of it does, beyond each kind of break.
constexpr int reachBeyond(Break strength)
{
    constexpr int reaches[] = {0, seedLength, 2 * seedLength, longestChance};
    return reaches[int(strength)];
}

/// A place stands before what it shows: beyond a heading that has changed, not at the end of the chapter
/// before.
constexpr int longestHeading = 100;

/// Calls `use` with the place and hash of every few letters. Which ones depends only on what they are, so the
/// same are chosen in each text that has them.
template <class Use>
void forEachSeed(QStringView text, Use use)
{
    constexpr quint64 factor = 0x9E3779B97F4A7C15;
    quint64 power = 1;
    for (int count = 0; count < seedLength; ++count)
        power *= factor;
    quint64 hash = 0;
    for (int end = 0; end < text.size(); ++end) {
        hash = hash * factor + text[end].unicode() + 1;
        if (end >= seedLength)
            hash -= power * (text[end - seedLength].unicode() + 1);
        if (end + 1 >= seedLength && (hash ^ hash >> 32) % 4 == 0)
            use(end + 1 - seedLength, hash);
    }
}

} // namespace

LetterIndex::LetterIndex(LetterText text) : m_text(text)
{
    forEachSeed(text.letters, [this](int at, quint64 hash) { m_seeds.push_back({hash, at}); });
    std::ranges::sort(m_seeds);
}

std::span<const LetterIndex::Seed> LetterIndex::find(quint64 hash, Stretch extent) const
{
    return {std::ranges::lower_bound(m_seeds, Seed{hash, extent.start}),
            std::ranges::upper_bound(m_seeds, Seed{hash, extent.end - seedLength})};
}

LetterMatch::LetterMatch(LetterText former, const LetterIndex& updated, LetterPieces::Extent extent)
    : m_former(former), m_updated(updated), m_edited(former, updated.text()),
      m_pieces(extent, former.size(), updated.text().size())
{}

LetterMatch::LetterMatch(LetterText former, const LetterIndex& updated)
    : LetterMatch(former, updated, LetterPieces::Extent::Title)
{
    add(seedsIn(former.all(), updated.text().all(), Pairing::OnlyOnes));
    dropStrays();
    fillGaps();
    add(seedsIn(former.all(), updated.text().all(), Pairing::Any));
    dropStrays();
    m_pieces.add(movedLines());
}

std::vector<LetterMatch> LetterMatch::ofFragment(LetterText former, const LetterIndex& updated)
{
    constexpr size_t mostCompared = 16;
    const LetterMatch nowhere(former, updated, LetterPieces::Extent::Fragment);
    std::vector<LetterPiece> places =
        nowhere.extended(nowhere.seedsIn(former.all(), updated.text().all(), Pairing::Fragment));
    std::ranges::sort(places, std::greater(), &LetterPiece::length);
    std::vector<LetterMatch> best;
    int most = former.size() / 2; // less is only alike
    for (size_t index = 0; index < places.size(); ++index) {
        const bool isWhole = places[index].length == former.size();
        if (!isWhole && (index >= mostCompared || most == former.size()))
            break;
        LetterMatch match = nowhere;
        match.m_pieces.add({places[index]});
        int count = 0;
        for (const LetterPiece& piece : match.piecesIn(former.all()))
            count += piece.length;
        if (count > most)
            best.clear();
        if (count >= most)
            best.push_back(std::move(match));
        most = std::max(most, count);
    }
    return best;
}

/// What a title says often stands between the same neighbours as before.
void LetterMatch::fillGaps()
{
    for (size_t count = -1; count != m_pieces.all().size();) {
        count = m_pieces.all().size();
        std::vector<LetterPiece> seeds;
        for (size_t index = 0; index <= count; ++index) {
            const LetterPieces::Gap gap = m_pieces.gapBefore(index);
            for (const Stretch& updated : {gap.behind, gap.ahead}) {
                const auto found = seedsIn(gap.former, updated, Pairing::InOrder);
                seeds.insert(seeds.end(), found.begin(), found.end());
                if (gap.isOne())
                    break;
            }
        }
        add(std::move(seeds));
    }
}

/// A few words that now stand far from all that was around them are a quotation, or alike by chance, unless
/// they are all of a paragraph.
void LetterMatch::dropStrays()
{
    const auto isCertain = [this](const LetterPiece& piece) {
        return piece.length >= (isParagraph(piece) ? shortestParagraph : longestChance);
    };
    // How many letters have to be passed over to go on from one to the other.
    const auto detour = [](const LetterPiece& one, const LetterPiece& next) {
        return std::abs((next.updated - one.updated) - (next.former - one.former));
    };
    const LetterPiece start, end{m_former.size(), m_updated.text().size(), 0};
    std::vector<LetterPiece> kept;
    for (auto piece = m_pieces.all().begin(); piece != m_pieces.all().end(); ++piece) {
        const auto next = std::find_if(piece + 1, m_pieces.all().end(),
                                       [&](const LetterPiece& each) { return each.length >= piece->length; });
        const LetterPiece& before = kept.empty() ? start : kept.back();
        const LetterPiece& after = next == m_pieces.all().end() ? end : *next;
        const bool isBetween = next != m_pieces.all().end() && before.leadsTo(after);
        const bool isOnTheWay = isBetween ? detour(before, *piece) + detour(*piece, after)
                                                <= detour(before, after) + piece->length
                                          : before.leadsTo(*piece) || piece->leadsTo(after);
        if (isOnTheWay || isCertain(*piece))
            kept.push_back(*piece);
    }
    m_pieces.replaceBy(kept);
}

bool LetterMatch::isParagraph(const LetterPiece& piece) const
{
    return m_edited.commonBreak(piece, 0) == Break::Line
           && m_edited.commonBreak(piece, piece.length) == Break::Line;
}

/// Each line that either text has just once: a short paragraph may have moved by itself. "Chapter 5" may now
/// be another one.
std::vector<LetterPiece> LetterMatch::movedLines() const
{
    const auto linesOf = [](const LetterText& text) {
        QHash<QStringView, int> places;
        for (int start = 0, end = 0; start < text.size(); start = end) {
            for (end = start + 1; text.breakAt(end) != Break::Line;)
                ++end;
            const QStringView line = text.letters.sliced(start, end - start);
            places.insert(line, places.contains(line) ? -1 : start);
        }
        return places;
    };
    const auto updated = linesOf(m_updated.text());
    std::vector<LetterPiece> found;
    for (const auto& [line, place] : linesOf(m_former).asKeyValueRange()) {
        const bool isNumbered = std::ranges::any_of(line, [](QChar letter) { return letter.isDigit(); });
        if (const int there = updated.value(line, -1); place >= 0 && there >= 0 && !isNumbered)
            found.push_back({place, there, int(line.size())});
    }
    return found;
}

void LetterMatch::add(std::vector<LetterPiece> seeds)
{
    std::vector<LetterPiece> pieces = extended(std::move(seeds));
    std::ranges::transform(pieces, pieces.begin(),
                           [this](const LetterPiece& piece) { return withoutEnds(piece); });
    m_pieces.add(std::move(pieces));
}

/// Letters that both stretches have.
std::vector<LetterPiece> LetterMatch::seedsIn(Stretch former, Stretch updated, Pairing pairing) const
{
    using Seed = LetterIndex::Seed;
    std::vector<LetterPiece> found;
    if (former.length() < seedLength || updated.length() < seedLength)
        return found;
    std::vector<Seed> seeds;
    forEachSeed(m_former.letters.sliced(former.start, former.length()), [&](int at, quint64 hash) {
        seeds.push_back({hash, former.start + at});
    });
    std::ranges::sort(seeds);
    for (auto seed = seeds.begin(); seed != seeds.end();) {
        const std::span here(seed, std::ranges::upper_bound(seed, seeds.end(), seed->hash, {}, &Seed::hash));
        const std::span there = m_updated.find(seed->hash, updated);
        const size_t most = pairing == Pairing::Fragment ? mostPlaces
                            : pairing == Pairing::Any    ? mostPairs
                                                         : 0;
        if (here.size() * there.size() <= most) {
            for (const Seed& one : here) {
                for (const Seed& other : there)
                    found.push_back({one.at, other.at, seedLength});
            }
        } else if (here.size() == there.size() && (here.size() == 1 || pairing != Pairing::OnlyOnes)) {
            for (size_t each = 0; each < here.size(); ++each)
                found.push_back({here[each].at, there[each].at, seedLength});
        }
        seed += std::ssize(here);
    }
    return found;
}

/// To all that is the same around them.
std::vector<LetterPiece> LetterMatch::extended(std::vector<LetterPiece> seeds) const
{
    const QStringView former = m_former.letters, updated = m_updated.text().letters;
    std::vector<LetterPiece> pieces;
    std::unordered_map<int, int> reached; // how far, by the distance between the two texts
    std::ranges::sort(seeds, {}, &LetterPiece::former);
    for (LetterPiece piece : seeds) {
        int& end = reached[piece.updated - piece.former];
        if (piece.formerEnd() <= end
            || former.mid(piece.former, seedLength) != updated.mid(piece.updated, seedLength))
            continue;
        while (piece.former > 0 && piece.updated > 0
               && former[piece.former - 1] == updated[piece.updated - 1])
            piece = {piece.former - 1, piece.updated - 1, piece.length + 1};
        while (piece.formerEnd() < former.size() && piece.updatedEnd() < updated.size()
               && former[piece.formerEnd()] == updated[piece.updatedEnd()])
            ++piece.length;
        end = piece.formerEnd();
        pieces.push_back(piece);
    }
    return pieces;
}

/// Up to the strongest breaks near its ends. What is beyond them may belong to something else.
LetterPiece LetterMatch::withoutEnds(const LetterPiece& piece) const
{
    const auto cutFrom = [&](int end, int step) {
        int cut = end;
        Break strongest = Break::None;
        for (int distance = 0; distance < std::min(longestChance, piece.length / 2); ++distance) {
            const int at = end + step * distance;
            const Break found = m_edited.commonBreak(piece, at);
            if (found > strongest && distance <= reachBeyond(found)) {
                strongest = found;
                cut = at;
            }
        }
        return cut;
    };
    return piece.part(cutFrom(0, 1), cutFrom(piece.length, -1));
}

/// Those that reach into the stretch, whole.
std::vector<LetterPiece> LetterMatch::piecesIn(Stretch former) const
{
    const std::vector<LetterPiece>& pieces = m_pieces.all();
    std::vector<LetterPiece> found;
    const auto addBefore = [&](auto next) {
        for (const LetterPiece& piece :
             m_edited.piecesIn(m_pieces.gapBefore(size_t(next - pieces.begin())))) {
            if (piece.formerEnd() > former.start && piece.former < former.end)
                found.push_back(piece);
        }
    };
    auto next = std::ranges::upper_bound(pieces, former.start, {}, &LetterPiece::formerEnd);
    for (; next != pieces.end() && next->former < former.end; ++next) {
        if (next->former > former.start)
            addBefore(next);
        found.push_back(*next);
    }
    if (found.empty() || found.back().formerEnd() < former.end)
        addBefore(next);
    return found;
}

std::optional<Stretch> LetterMatch::passage(Stretch former) const
{
    // The most letters that have stayed together. A figure or a footnote may have moved from among them.
    struct Run
    {
        Stretch former;
        Stretch updated;
        int count = 0;
        int longest = 0;
        bool isTelling = false;
    };
    std::vector<Run> runs;
    for (const LetterPiece& piece : piecesIn(former)) {
        const LetterPiece part = piece.part(std::max(former.start - piece.former, 0),
                                            std::min(former.end - piece.former, piece.length));
        Run best{{part.former, 0}, {part.updated, 0}};
        for (const Run& run : runs) {
            const int distance = part.updated - run.updated.end;
            if (run.count > best.count && distance >= 0 && distance <= longestInsertion + former.length())
                best = run;
        }
        best.former.end = part.formerEnd();
        best.updated.end = part.updatedEnd();
        best.count += part.length;
        best.longest = std::max(best.longest, part.length);
        best.isTelling |= piece.length >= seedLength || isParagraph(piece);
        runs.push_back(best);
    }
    if (runs.empty())
        return std::nullopt;
    const Run& best = *std::ranges::max_element(runs, {}, &Run::count);
    const bool isKnown = 2 * best.count >= former.length() || best.longest >= seedLength;
    if (!isKnown || !(best.isTelling || isAmongItsNeighbours(former, best.updated)))
        return std::nullopt;
    return Stretch{startOf(former.start, best.former.start, best.updated.start),
                   endOf(former.end, best.former.end, best.updated.end)};
}

/// Where a passage now starts whose first letters up to `found` are no longer the same, but others may stand
/// for them.
int LetterMatch::startOf(int former, int found, int updated) const
{
    const auto before = partnerOf(former - 1);
    if (before && *before < updated && updated - *before - 1 <= 2 * (found - former))
        return *before + 1;
    while (m_former.breakAt(former) != Break::None && m_updated.text().breakAt(updated) == Break::None)
        --updated;
    return updated;
}

int LetterMatch::endOf(int former, int found, int updated) const
{
    const auto after = partnerOf(former);
    if (after && *after >= updated && *after - updated <= 2 * (former - found))
        return *after;
    while (m_former.breakAt(former) != Break::None && m_updated.text().breakAt(updated) == Break::None)
        ++updated;
    return updated;
}

std::optional<int> LetterMatch::partnerOf(int letter) const
{
    const std::vector<LetterPiece> pieces = piecesIn({letter, letter + 1});
    return pieces.empty() ? std::nullopt
                          : std::optional(pieces.front().updated + letter - pieces.front().former);
}

/// Whether most of what is just before it, or just after it, has stayed there. Else it is only the same word
/// in another sentence.
bool LetterMatch::isAmongItsNeighbours(Stretch former, Stretch updated) const
{
    const auto hasStayed = [&](Stretch side) {
        int count = 0;
        for (const LetterPiece& piece : piecesIn(side)) {
            if (piece.updatedEnd() > updated.start - longestInsertion
                && piece.updated < updated.end + longestInsertion)
                count += std::min(piece.formerEnd(), side.end) - std::max(piece.former, side.start);
        }
        return side.length() > 0 && 2 * count >= side.length();
    };
    return hasStayed({std::max(former.start - neighbourhood, 0), former.start})
           || hasStayed({former.end, std::min(former.end + neighbourhood, m_former.size())});
}

std::optional<int> LetterMatch::letter(int former) const
{
    std::optional<int> nearest;
    int distance = std::numeric_limits<int>::max();
    const auto consider = [&](const LetterPiece& piece) {
        if (piece.length == 0)
            return;
        const int letter = std::clamp(former, piece.former, piece.formerEnd() - 1);
        const int detour = letter < former ? former - letter + longestHeading : letter - former;
        if (detour < distance) {
            distance = detour;
            nearest = piece.updated + letter - piece.former;
        }
    };
    std::ranges::for_each(piecesIn({former, former + 1}), consider);
    const std::vector<LetterPiece>& pieces = m_pieces.all();
    const auto next = std::ranges::lower_bound(pieces, former, {}, &LetterPiece::former);
    if (const bool isGone = !nearest; isGone) {
        if (next != pieces.end())
            consider(*next);
        if (next != pieces.begin())
            consider(*std::prev(next));
    }
    return nearest;
}
