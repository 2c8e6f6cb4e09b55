#pragma once

#include "formats/SectionText.h"

#include <span>

/// What parts a letter from the one before it, the weakest first.
enum class Break : char { None, Word, Pause, Line };

/// The letters of a text without what parts them. A view.
struct LetterText
{
    QStringView letters;
    std::span<const Break> breaks; ///< before each letter; empty if they are not known

    int size() const { return int(letters.size()); }
    formats::TextExtent all() const { return {0, size()}; }
    Break breakAt(int at) const
    {
        if (at <= 0 || at >= size())
            return Break::Line;
        return breaks.empty() ? Break::None : breaks[size_t(at)];
    }
};

/// What an editor may have put into a passage.
constexpr int longestInsertion = 400;

/// Letters that two editions of a text have.
struct LetterPiece
{
    int former = 0;
    int updated = 0;
    int length = 0;

    int formerEnd() const { return former + length; }
    int updatedEnd() const { return updated + length; }
    LetterPiece part(int start, int end) const { return {former + start, updated + start, end - start}; }
    /// Whether the text still goes on from here to there.
    bool leadsTo(const LetterPiece& next) const
    {
        const int distance = next.updated - updatedEnd();
        return distance >= 0 && distance <= longestInsertion + next.former - formerEnd();
    }
};
