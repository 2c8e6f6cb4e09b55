#pragma once

#include "praxion/annotations/LetterPieces.h"

/// Compares what was edited letter by letter, where so little is left the same that it may stand anywhere.
/// Keeps views of both texts.
class EditedText
{
public:
    EditedText(LetterText former, LetterText updated) : m_former(former), m_updated(updated) {}

    /// What is left in a gap, in order.
    std::vector<LetterPiece> piecesIn(LetterPieces::Gap gap) const;

    /// What both texts have before the piece's letter.
    Break commonBreak(const LetterPiece& piece, int at) const;

private:
    using Extent = formats::TextExtent;

    bool isSame(int former, int updated) const
    {
        return m_former.letters[former] == m_updated.letters[updated];
    }
    int wordsAtStart(const LetterPiece& piece) const;
    int wordsAtEnd(const LetterPiece& piece) const;
    LetterPiece withoutPartsOfWords(const LetterPiece& piece) const;
    void addPieces(Extent former, Extent updated, std::vector<LetterPiece>& found) const;
    bool addMisspelt(Extent former, Extent updated, std::vector<LetterPiece>& found) const;
    void addRespelt(Extent former, Extent updated, std::vector<LetterPiece>& found) const;
    LetterPiece longestPiece(Extent former, Extent updated) const;

    LetterText m_former;
    LetterText m_updated;
};
