#include "praxion/annotations/LetterMatch.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <span>
#include <unordered_map>

namespace {

using Stretch = LetterMatch::Stretch;

/// So many letters, about four words, seldom stand twice in a title.
constexpr int seedLength = 20;

/// A passage of so many letters is known although it was edited.
constexpr int distinctiveLength = 32;

/// What an editor may have put into a passage.
constexpr int longestInsertion = 400;

/// So many letters are not alike by chance, nor quoted.
constexpr int longestChance = 100;

/// Of so many, a title may have had a second copy.
constexpr int longestRepetition = 1000;

/// What a title says more often is no help.
constexpr size_t mostRepetitions = 8;

/// How far into text that was replaced its letters are compared.
constexpr int comparedLength = 600;

/// How much of the text around a word tells whether it is the same one.
constexpr int neighbourhood = 24;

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

LetterIndex::LetterIndex(QStringView letters) : m_letters(letters)
{
    forEachSeed(letters, [this](int at, quint64 hash) { m_seeds.push_back({hash, at}); });
    std::ranges::sort(m_seeds);
}

LetterMatch::LetterMatch(QStringView former, const LetterIndex& updated, Extent extent)
    : m_former(former), m_updated(updated)
{
    findPieces(extent);
    if (extent == Extent::Title) {
        dropStrays();
        m_pieces.insert(m_pieces.begin(), {0, 0, 0});
        m_pieces.push_back({int(former.size()), int(updated.letters().size()), 0});
    }
    for (const Piece& piece : m_pieces)
        m_taken.push_back({piece.updated, piece.updatedEnd()});
    std::ranges::sort(m_taken, {}, &Stretch::start);
}

/// Letters that the title has as often as before are the same ones, in the same order. Of others, the longest
/// piece tells which they are. A fragment doesn't say how often the title had them, so there may be only one
/// place.
void LetterMatch::findPieces(Extent extent)
{
    std::vector<Piece> sure;
    std::vector<Piece> likely;
    const auto most = extent == Extent::Title ? mostRepetitions : 1;
    const LetterIndex index(m_former);
    for (auto seed = index.m_seeds.begin(); seed != index.m_seeds.end();) {
        const auto hasOtherHash = [hash = seed->hash](const auto& each) { return each.hash != hash; };
        const std::span seeds(seed, std::find_if(seed, index.m_seeds.end(), hasOtherHash));
        const auto found =
            std::ranges::equal_range(m_updated.m_seeds, seed->hash, {}, &LetterIndex::Seed::hash);
        if (extent == Extent::Title && seeds.size() == found.size()) {
            for (size_t each = 0; each < seeds.size(); ++each)
                sure.push_back({seeds[each].at, found[each].at, seedLength});
        } else if (seeds.size() <= mostRepetitions && found.size() <= most) {
            for (const auto& one : seeds) {
                for (const auto& other : found)
                    likely.push_back({one.at, other.at, seedLength});
            }
        }
        seed += std::ssize(seeds);
    }
    Claims claims;
    claim(extended(std::move(sure)), claims);
    claim(extended(std::move(likely)), claims);
    std::ranges::sort(m_pieces, {}, &Piece::former);
}

/// To all that is the same around them.
std::vector<LetterMatch::Piece> LetterMatch::extended(std::vector<Piece> seeds) const
{
    const QStringView updated = m_updated.letters();
    std::vector<Piece> pieces;
    std::unordered_map<int, int> reached; // how far, by the distance between the two texts
    std::ranges::sort(seeds, {}, &Piece::former);
    for (Piece piece : seeds) {
        int& end = reached[piece.updated - piece.former];
        if (piece.formerEnd() <= end
            || m_former.mid(piece.former, seedLength) != updated.mid(piece.updated, seedLength))
            continue;
        while (piece.former > 0 && piece.updated > 0
               && m_former[piece.former - 1] == updated[piece.updated - 1])
            piece = {piece.former - 1, piece.updated - 1, piece.length + 1};
        while (piece.formerEnd() < m_former.size() && piece.updatedEnd() < updated.size()
               && m_former[piece.formerEnd()] == updated[piece.updatedEnd()])
            ++piece.length;
        end = piece.formerEnd();
        pieces.push_back(piece);
    }
    return pieces;
}

/// Where two pieces want the same letters, the longer one has them. Two long ones may lead to the same place,
/// as when a title that said something twice now says it once.
void LetterMatch::claim(std::vector<Piece> pieces, Claims& claims)
{
    const auto freePart = [](const std::map<int, int>& taken, int start, int length) {
        const auto next = taken.upper_bound(start);
        const int from = next == taken.begin() ? start : std::max(start, std::prev(next)->second);
        const int end = next == taken.end() ? start + length : std::min(start + length, next->first);
        return Stretch{from - start, end - start};
    };
    std::ranges::sort(pieces, std::greater(), &Piece::length);
    for (const Piece& piece : pieces) {
        Stretch part = freePart(claims.former, piece.former, piece.length);
        if (piece.length < longestRepetition) {
            const Stretch other = freePart(claims.updated, piece.updated, piece.length);
            part = {std::max(part.start, other.start), std::min(part.end, other.end)};
        }
        if (part.length() < seedLength / 2)
            continue;
        m_pieces.push_back({piece.former + part.start, piece.updated + part.start, part.length()});
        claims.former.emplace(m_pieces.back().former, m_pieces.back().formerEnd());
        claims.updated.emplace(m_pieces.back().updated, m_pieces.back().updatedEnd());
    }
}

/// A few words that now stand far from all that was around them are a quotation, or alike by chance.
void LetterMatch::dropStrays()
{
    const auto isNear = [](const Piece& one, const Piece& next) {
        const int distance = next.updated - one.updatedEnd();
        return distance >= 0 && distance <= longestInsertion + next.former - one.formerEnd();
    };
    std::vector<Piece> kept;
    for (size_t index = 0; index < m_pieces.size(); ++index) {
        const Piece& piece = m_pieces[index];
        if (piece.length >= longestChance || (!kept.empty() && isNear(kept.back(), piece))
            || (index + 1 < m_pieces.size() && isNear(piece, m_pieces[index + 1])))
            kept.push_back(piece);
    }
    m_pieces = std::move(kept);
}

/// Those that reach into the stretch, whole.
std::vector<LetterMatch::Piece> LetterMatch::piecesIn(Stretch former) const
{
    std::vector<Piece> found;
    auto next = std::ranges::upper_bound(m_pieces, former.start, {}, &Piece::formerEnd);
    const auto addBetween = [&](auto after) {
        const Piece* before = after == m_pieces.begin() ? nullptr : &*std::prev(after);
        for (const Piece& piece : piecesBetween(before, after == m_pieces.end() ? nullptr : &*after)) {
            if (piece.formerEnd() > former.start && piece.former < former.end)
                found.push_back(piece);
        }
    };
    for (; next != m_pieces.end() && next->former < former.end; ++next) {
        if (next->former > former.start)
            addBetween(next);
        found.push_back(*next);
    }
    if (found.empty() || found.back().formerEnd() < former.end)
        addBetween(next);
    return found;
}

/// What is left of edited text, which stands after what was before it, or before what was after it.
std::vector<LetterMatch::Piece> LetterMatch::piecesBetween(const Piece* before, const Piece* after) const
{
    const Stretch former{before ? before->formerEnd() : 0, after ? after->former : int(m_former.size())};
    if (former.length() <= 0)
        return {};
    const int size = int(m_updated.letters().size());
    std::vector<Piece> found;
    Stretch following{0, 0};
    if (before) {
        const auto next = std::ranges::lower_bound(m_taken, before->updatedEnd(), {}, &Stretch::start);
        following = {before->updatedEnd(), next == m_taken.end() ? size : next->start};
        addPieces({former.start, std::min(former.end, former.start + comparedLength)},
                  {following.start, std::min(following.end, following.start + comparedLength)}, found);
    }
    if (!after
        || (before && following.end == after->updated && following.length() <= comparedLength
            && former.length() <= comparedLength))
        return found;

    const auto next = std::ranges::lower_bound(m_taken, after->updated, {}, &Stretch::start);
    const int start = next == m_taken.begin() ? 0 : std::prev(next)->end;
    const int formerStart = found.empty() ? former.start : found.back().formerEnd();
    const int updatedStart = found.empty() ? start : std::max(start, found.back().updatedEnd());
    addPieces(
        {std::max(formerStart, former.end - comparedLength), former.end},
        {std::max(following.end == after->updated ? updatedStart : start, after->updated - comparedLength),
         after->updated},
        found);
    return found;
}

void LetterMatch::addPieces(Stretch former, Stretch updated, std::vector<Piece>& found) const
{
    if (former.length() <= 0 || updated.length() <= 0)
        return;
    const Piece longest = longestPiece(former, updated);
    // Longer than what any two texts of this length have in common.
    const double byChance = std::log(double(former.length()) * updated.length()) / std::log(12.0);
    if (longest.length < std::min<double>(former.length(), byChance + 1.5))
        return;
    addPieces({former.start, longest.former}, {updated.start, longest.updated}, found);
    found.push_back(longest);
    addPieces({longest.formerEnd(), former.end}, {longest.updatedEnd(), updated.end}, found);
}

/// Of several, that whose distance from either end has changed least.
LetterMatch::Piece LetterMatch::longestPiece(Stretch former, Stretch updated) const
{
    const QStringView letters = m_updated.letters();
    const auto shift = [&](const Piece& piece) {
        return std::min(std::abs((piece.former - former.start) - (piece.updated - updated.start)),
                        std::abs((former.end - piece.former) - (updated.end - piece.updated)));
    };
    Piece longest{former.start, updated.start, 0};
    std::vector<int> lengths(size_t(updated.length()) + 1);
    for (int at = former.start; at < former.end; ++at) {
        int diagonal = 0;
        for (int index = 0; index < updated.length(); ++index) {
            const int length = m_former[at] == letters[updated.start + index] ? diagonal + 1 : 0;
            diagonal = std::exchange(lengths[index + 1], length);
            if (length < std::max(longest.length, 1))
                continue;
            const Piece piece{at + 1 - length, updated.start + index + 1 - length, length};
            if (length > longest.length || shift(piece) < shift(longest))
                longest = piece;
        }
    }
    return longest;
}

std::optional<Stretch> LetterMatch::passage(Stretch former) const
{
    // The most letters that have stayed together.
    Stretch best;
    int bestCount = 0;
    Stretch run;
    int count = 0;
    bool isTelling = false;
    for (const Piece& piece : piecesIn(former)) {
        isTelling |= piece.length >= seedLength;
        const int cut = std::max(former.start - piece.former, 0);
        const Stretch updated{piece.updated + cut,
                              piece.updatedEnd() - std::max(piece.formerEnd() - former.end, 0)};
        if (count == 0 || updated.start < run.end
            || updated.start - run.end > longestInsertion + former.length()) {
            run = updated;
            count = 0;
        }
        run.end = updated.end;
        count += updated.length();
        if (count > bestCount) {
            best = run;
            bestCount = count;
        }
    }
    const int needed = former.length() < distinctiveLength ? former.length() : former.length() / 2;
    return bestCount >= needed && (isTelling || isAmongItsNeighbours(former, best)) ? std::optional(best)
                                                                                    : std::nullopt;
}

/// Whether most of what is just before it, or just after it, has stayed there. Else it is only the same word
/// in another sentence.
bool LetterMatch::isAmongItsNeighbours(Stretch former, Stretch updated) const
{
    const auto hasStayed = [&](Stretch side) {
        int count = 0;
        for (const Piece& piece : piecesIn(side)) {
            if (piece.updatedEnd() > updated.start - longestInsertion
                && piece.updated < updated.end + longestInsertion)
                count += std::min(piece.formerEnd(), side.end) - std::max(piece.former, side.start);
        }
        return side.length() > 0 && 2 * count >= side.length();
    };
    return hasStayed({std::max(former.start - neighbourhood, 0), former.start})
           || hasStayed({former.end, std::min(former.end + neighbourhood, int(m_former.size()))});
}

std::optional<int> LetterMatch::letter(int former) const
{
    std::optional<int> nearest;
    int distance = int(m_former.size()) + 1;
    const auto consider = [&](const Piece& piece) {
        if (piece.length == 0)
            return;
        const int letter = std::clamp(former, piece.former, piece.formerEnd() - 1);
        if (std::abs(letter - former) < distance) {
            distance = std::abs(letter - former);
            nearest = piece.updated + letter - piece.former;
        }
    };
    std::ranges::for_each(piecesIn({former, former + 1}), consider);
    if (nearest || m_pieces.empty())
        return nearest;
    const auto next = std::ranges::lower_bound(m_pieces, former, {}, &Piece::former);
    if (next != m_pieces.end())
        consider(*next);
    if (next != m_pieces.begin())
        consider(*std::prev(next));
    return nearest;
}
