#pragma once

#include "praxion/annotations/LetterText.h"

#include <map>

/// The pieces that two editions are known to have in common. None has letters of another.
class LetterPieces
{
public:
    /// A whole title begins and ends where its other edition does, whatever they say there.
    enum class Extent { Title, Fragment };
    LetterPieces(Extent extent, int formerSize, int updatedSize)
        : m_extent(extent), m_formerSize(formerSize), m_updatedSize(updatedSize)
    {}

    /// Text between two pieces, and where it may stand now: after what was before it, or before what was
    /// after it.
    struct Gap
    {
        formats::TextExtent former;
        formats::TextExtent behind;
        formats::TextExtent ahead;

        bool isOne() const { return behind == ahead; }
    };

    /// In the order of the former text.
    const std::vector<LetterPiece>& all() const { return m_pieces; }
    /// Before the piece with this index, or after the last one.
    Gap gapBefore(size_t index) const;

    /// Adds whatever is free of them. Where two want the same letters, the longer one has them.
    void add(std::vector<LetterPiece> pieces);
    void replaceBy(const std::vector<LetterPiece>& pieces);

private:
    void take(const LetterPiece& piece);

    Extent m_extent;
    int m_formerSize;
    int m_updatedSize;
    std::vector<LetterPiece> m_pieces;
    /// Where the letters end that are taken, by where they start.
    std::map<int, int> m_takenFormer;
    std::map<int, int> m_takenUpdated;
};
