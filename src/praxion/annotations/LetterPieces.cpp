/*
 * Collects the pieces that two texts have in common and tells which stretches between them are
 * still open. `add()` settles overlaps in favour of longer pieces, and two ordered maps from start
 * to end record what is taken in either text. `gapBefore()` reads those maps and the neighbouring
 * pieces, so it relies on `m_pieces` being in the order of the former text.
 */
#include "praxion/annotations/LetterPieces.h"

#include <algorithm>
#include <queue>

using formats::TextExtent;

namespace {

/// Less says nothing of where it belongs.
constexpr int shortestPiece = 10;

/// Two pieces of so many letters may lead to the same place: a title that said something twice now says it
/// once.
constexpr int longestRepetition = 1000;

/// Of a piece, by its own count.
TextExtent takenPart(const std::map<int, int>& taken, int start, int length)
{
    // The last stretch that starts before the piece ends. With 10 to 20 taken, a piece of 10
    // letters at 15 gives 0 to 5. Without overlap the length comes out as zero or less.
    const auto next = taken.lower_bound(start + length);
    if (next == taken.begin())
        return {};
    const auto [from, to] = *std::prev(next);
    return {std::max(from - start, 0), std::min(to - start, length)};
}

} // namespace

LetterPieces::Gap LetterPieces::gapBefore(size_t index) const
{
    const LetterPiece* before = index > 0 ? &m_pieces[index - 1] : nullptr;
    const LetterPiece* after = index < m_pieces.size() ? &m_pieces[index] : nullptr;
    // An index equal to the number of pieces means the gap after the last. If the piece before
    // ends at 300 and the one after starts at 100, `behind` runs from 300 to the next taken
    // stretch, and `ahead` from the end of the previous one to 100.
    Gap gap{{before ? before->formerEnd() : 0, after ? after->former : m_formerSize}, {}, {}};
    if (before || m_extent == Extent::Title) {
        const int start = before ? before->updatedEnd() : 0;
        const auto next = m_takenUpdated.lower_bound(start);
        gap.behind = {start, next == m_takenUpdated.end() ? m_updatedSize : next->first};
    }
    if (after || m_extent == Extent::Title) {
        const int end = after ? after->updated : m_updatedSize;
        const auto next = m_takenUpdated.lower_bound(end);
        gap.ahead = {next == m_takenUpdated.begin() ? 0 : std::prev(next)->second, end};
    }
    // What has been found between them may be a copy of other text.
    if (before && after && before->leadsTo(*after))
        gap.behind = gap.ahead = {before->updatedEnd(), after->updated};
    return gap;
}

void LetterPieces::add(std::vector<LetterPiece> pieces)
{
    const auto isShorter = [](const LetterPiece& a, const LetterPiece& b) { return a.length < b.length; };
    // Longest first, so a short piece gets no more than what longer ones have left.
    std::priority_queue queue(isShorter, std::move(pieces));
    while (!queue.empty()) {
        const LetterPiece piece = queue.top();
        queue.pop();
        TextExtent taken = takenPart(m_takenFormer, piece.former, piece.length);
        if (taken.length() <= 0 && piece.length < longestRepetition)
            taken = takenPart(m_takenUpdated, piece.updated, piece.length);
        if (taken.length() <= 0) {
            take(piece);
            continue;
        }
        // Both remainders queue again, as other pieces may cover them too. Of 40 letters with 5 to
        // 25 taken, the first 5 are dropped and the last 15 go back.
        for (const LetterPiece& rest : {piece.part(0, taken.start), piece.part(taken.end, piece.length)}) {
            if (rest.length >= shortestPiece)
                queue.push(rest);
        }
    }

    // Again whole where nothing else came between.
    std::ranges::sort(m_pieces, {}, &LetterPiece::former);
    std::vector<LetterPiece> joined;
    for (const LetterPiece& piece : m_pieces) {
        if (!joined.empty() && joined.back().formerEnd() == piece.former
            && joined.back().updatedEnd() == piece.updated)
            joined.back().length += piece.length;
        else
            joined.push_back(piece);
    }
    m_pieces = std::move(joined);
}

void LetterPieces::replaceBy(const std::vector<LetterPiece>& pieces)
{
    // The maps are emptied too, which frees the letters of dropped pieces. Nothing is sorted here,
    // so the pieces must come in order.
    m_pieces.clear();
    m_takenFormer.clear();
    m_takenUpdated.clear();
    std::ranges::for_each(pieces, [this](const LetterPiece& piece) { take(piece); });
}

void LetterPieces::take(const LetterPiece& piece)
{
    m_pieces.push_back(piece);
    m_takenFormer.emplace(piece.former, piece.formerEnd());
    // Long repetitions may start at the same updated letter, so the farther end counts.
    int& end = m_takenUpdated[piece.updated];
    end = std::max(end, piece.updatedEnd());
}
