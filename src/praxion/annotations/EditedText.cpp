/*
 * Finds which letters of a replaced stretch of text live on in what replaced it, as pieces that
 * pair a run in the former text with one in the updated text. piecesIn() first takes whole words
 * from both ends of the gap, then hands what is left to addPieces(), at most 600 letters from
 * either end. That splits the text around the longest shared run and calls itself on both sides;
 * where no run is long enough, it looks for a respelt word. Pieces are appended from front to
 * back, which piecesIn() relies on when it reads the last one found.
 */
#include "praxion/annotations/EditedText.h"

#include "platform/SharedSequence.h"

#include <algorithm>
#include <cmath>

namespace {

/// How far into text that was replaced its letters are compared.
constexpr int comparedLength = 600;

} // namespace

std::vector<LetterPiece> EditedText::piecesIn(LetterPieces::Gap gap) const
{
    auto& [former, behind, ahead] = gap;
    const bool isOne = gap.isOne();
    std::vector<LetterPiece> found;
    if (former.length() <= 0)
        return found;

    // Whole words that go on from what is there belong to it.
    const int most = std::min(former.length(), behind.length());
    const int first = wordsAtStart({former.start, behind.start, most});
    if (first > 0)
        found.push_back({former.start, behind.start, first});
    former.start += first;
    behind.start += first;
    // With `isOne`, `behind` and `ahead` are treated as the same stretch of the updated text, so
    // what is cut from one must be cut from the other, here at the start and below at the end.
    if (isOne)
        ahead.start = behind.start;
    // Measured after the first words were cut, so that no former letter is paired twice when the
    // same words stand at both ends.
    const int mostLeft = std::min(former.length(), ahead.length());
    const int last = wordsAtEnd({former.end - mostLeft, ahead.end - mostLeft, mostLeft});
    former.end -= last;
    ahead.end -= last;
    if (isOne)
        behind.end = ahead.end;

    // Caps the work: longestPiece() compares every letter with every other, so at most 600 × 600 =
    // 360,000 pairs a call.
    const auto startOf = [](Extent extent) {
        return Extent{extent.start, std::min(extent.end, extent.start + comparedLength)};
    };
    const auto endOf = [](Extent extent) {
        return Extent{std::max(extent.start, extent.end - comparedLength), extent.end};
    };
    addPieces(startOf(former), startOf(behind), found);
    // For a single stretch of up to 600 letters, the first pass has seen everything. Of 1,000
    // letters, the two passes see 0 to 600 and 400 to 1,000; if the last piece found ended at 550,
    // the second begins there, so that pieces don't overlap.
    if (!isOne || std::max(former.length(), behind.length()) > comparedLength) {
        if (!found.empty()) {
            former.start = std::max(former.start, found.back().formerEnd());
            ahead.start = std::max(ahead.start, isOne ? found.back().updatedEnd() : ahead.start);
        }
        addPieces(endOf(former), endOf(ahead), found);
    }
    // Both ends were moved back by `last`, so they are now where these words begin.
    if (last > 0)
        found.push_back({former.end, ahead.end, last});
    return found;
}

Break EditedText::commonBreak(const LetterPiece& piece, int at) const
{
    return std::min(m_former.breakAt(piece.former + at), m_updated.breakAt(piece.updated + at));
}

// Counts letters, up to the last break that both texts share. `thecat` and `thecar` agree in five
// letters, but if the last common break is after `the`, the result is 3.
int EditedText::wordsAtStart(const LetterPiece& piece) const
{
    int words = 0;
    for (int at = 0; at < piece.length && isSame(piece.former + at, piece.updated + at); ++at) {
        if (commonBreak(piece, at + 1) != Break::None)
            words = at + 1;
    }
    return words;
}

int EditedText::wordsAtEnd(const LetterPiece& piece) const
{
    int words = 0;
    for (int at = piece.length; at > 0 && isSame(piece.former + at - 1, piece.updated + at - 1); --at) {
        if (commonBreak(piece, at - 1) != Break::None)
            words = piece.length - at + 1;
    }
    return words;
}

void EditedText::addPieces(Extent former, Extent updated, std::vector<LetterPiece>& found) const
{
    if (former.length() <= 0 || updated.length() <= 0 || addMisspelt(former, updated, found))
        return;
    LetterPiece longest = longestPiece(former, updated);
    // Longer than what any two texts of this length have in common.
    const double byChance = std::log(double(former.length()) * updated.length()) / std::log(12.0);
    // A whole word in the place of a few others is less likely to be, but one in a long new text is not.
    const bool isInItsPlace = updated.length() <= 2 * former.length()
                              && commonBreak(longest, 0) != Break::None
                              && commonBreak(longest, longest.length) != Break::None;
    // For 12 letters against 12, chance gives log(144) / log(12) = 2, so a run needs 4 letters
    // (3.5), or 3 (2.2) as a whole word in its place. A former text shorter than that limit must
    // be found whole.
    if (longest.length < std::min<double>(former.length(), byChance + (isInItsPlace ? 0.2 : 1.5))) {
        addRespelt(former, updated, found);
        return;
    }
    // Letters trimmed here go back into the two calls around the piece, where they may still count
    // as respelt. The piece isn't empty at this point, so both calls get less than this one did
    // and the recursion ends.
    longest = withoutPartsOfWords(longest);
    addPieces({former.start, longest.former}, {updated.start, longest.updated}, found);
    found.push_back(longest);
    addPieces({longest.formerEnd(), former.end}, {longest.updatedEnd(), updated.end}, found);
}

/// What is left of such a word is no longer like it. A piece of a single word stays as it is.
LetterPiece EditedText::withoutPartsOfWords(const LetterPiece& piece) const
{
    int start = 0;
    while (start < piece.length && commonBreak(piece, start) == Break::None)
        ++start;
    int end = piece.length;
    while (end > start && commonBreak(piece, end) == Break::None)
        --end;
    return start < end ? piece.part(start, end) : piece;
}

/// Several words, if each is spelt in another way.
bool EditedText::addMisspelt(Extent former, Extent updated, std::vector<LetterPiece>& found) const
{
    const auto nextWord = [](const LetterText& text, Extent extent) {
        int end = extent.start + 1;
        while (end < extent.end && text.breakAt(end) == Break::None)
            ++end;
        return Extent{extent.start, end};
    };
    // Collected apart, so that `found` stays untouched if a later pair of words is too unlike or
    // one text has words left over.
    std::vector<LetterPiece> pieces;
    while (former.length() > 0 && updated.length() > 0) {
        const Extent word = nextWord(m_former, former), other = nextWord(m_updated, updated);
        const size_t count = pieces.size();
        addRespelt(word, other, pieces);
        if (pieces.size() == count)
            return false;
        former.start = word.end;
        updated.start = other.end;
    }
    if (former.length() > 0 || updated.length() > 0)
        return false;
    found.insert(found.end(), pieces.begin(), pieces.end());
    return true;
}

/// What stands in the place of other words and has two thirds of their letters is the same, spelt in another
/// way. Another number is not.
void EditedText::addRespelt(Extent former, Extent updated, std::vector<LetterPiece>& found) const
{
    const auto isDigit = [](QChar letter) { return letter.isDigit(); };
    // 2018 and 2019 share three letters of four, which would be enough below.
    if (std::ranges::all_of(m_former.letters.sliced(former.start, former.length()), isDigit))
        return;
    // Two thirds of the longer one, rounded up. `colour` and `color` need (2 × 6 + 2) / 3 = 4
    // shared letters, so 6 + 5 - 2 × 4 = 3 may lack a partner; only the `u` does. With 2 and 7
    // letters the result is -1: their lengths alone rule it out.
    const int needed = (2 * std::max(former.length(), updated.length()) + 2) / 3;
    const int mostDifferences = former.length() + updated.length() - 2 * needed;
    if (mostDifferences < 0)
        return;
    const std::vector<int> partners =
        sharedSequence(former.length(), updated.length(), mostDifferences,
                       [&](int at, int other) { return isSame(former.start + at, updated.start + other); });
    for (int at = 0; at < std::ssize(partners); ++at) {
        if (partners[size_t(at)] >= 0)
            found.push_back({former.start + at, updated.start + partners[size_t(at)], 1});
    }
}

/// Of several, that whose distance from either end has changed least.
LetterPiece EditedText::longestPiece(Extent former, Extent updated) const
{
    // Text added in front moves a piece away from the start but not from the end. At 6 of 10
    // letters before and at 10 of 14 now, it is 4 off from the start and 0 from the end, so its
    // shift is 0.
    const auto shift = [&](const LetterPiece& piece) {
        return std::min(std::abs((piece.former - former.start) - (piece.updated - updated.start)),
                        std::abs((former.end - piece.former) - (updated.end - piece.updated)));
    };
    LetterPiece longest{former.start, updated.start, 0};
    // Holds, for each updated letter, the length of the shared run that ends there and at the
    // previous former letter. `diagonal` saves the value of the column before, which is about to
    // be overwritten, so one row is enough.
    std::vector<int> lengths(size_t(updated.length()) + 1);
    for (int at = former.start; at < former.end; ++at) {
        int diagonal = 0;
        for (int index = 0; index < updated.length(); ++index) {
            const int length = isSame(at, updated.start + index) ? diagonal + 1 : 0;
            diagonal = std::exchange(lengths[index + 1], length);
            if (length < std::max(longest.length, 1))
                continue;
            const LetterPiece piece{at + 1 - length, updated.start + index + 1 - length, length};
            if (length > longest.length || shift(piece) < shift(longest))
                longest = piece;
        }
    }
    return longest;
}
