#pragma once

#include "praxion/annotations/EditedText.h"
#include "praxion/annotations/LetterPieces.h"

#include <optional>

/// The letters of a title, ready to have the text of another edition found in them. Keeps a view of them.
class LetterIndex
{
public:
    /// A few letters, by which longer pieces are found.
    struct Seed
    {
        quint64 hash;
        int at;

        auto operator<=>(const Seed&) const = default;
    };

    explicit LetterIndex(LetterText text);

    const LetterText& text() const { return m_text; }
    /// Where those letters stand in `extent`, in order.
    std::span<const Seed> find(quint64 hash, formats::TextExtent extent) const;

private:
    LetterText m_text;
    std::vector<Seed> m_seeds; ///< in order
};

/// Which letters of a former text are which in another edition. Text may have come, gone, changed or moved
/// as a whole. Keeps views of both.
class LetterMatch
{
public:
    using Stretch = formats::TextExtent;

    /// Of a whole title.
    LetterMatch(LetterText former, const LetterIndex& updated);

    /// Of a few lines, in each place that has as much of them as any other.
    static std::vector<LetterMatch> ofFragment(LetterText former, const LetterIndex& updated);

    /// What is left of it, with what was put between; none if that is too little to know it by.
    std::optional<Stretch> passage(Stretch former) const;

    /// Where the letter stands, or else the nearest that is still there; none if no letter is.
    std::optional<int> letter(int former) const;

private:
    /// Which letters that stand several times may be the same.
    enum class Pairing {
        OnlyOnes, ///< none
        InOrder,  ///< if they stand as often as before
        Any,      ///< the same, and each with each of a few
        Fragment, ///< a few lines', wherever they stand
    };

    LetterMatch(LetterText former, const LetterIndex& updated, LetterPieces::Extent extent);

    void fillGaps();
    void dropStrays();
    bool isParagraph(const LetterPiece& piece) const;
    std::vector<LetterPiece> movedLines() const;
    void add(std::vector<LetterPiece> seeds);
    std::vector<LetterPiece> seedsIn(Stretch former, Stretch updated, Pairing pairing) const;
    std::vector<LetterPiece> extended(std::vector<LetterPiece> seeds) const;
    LetterPiece withoutEnds(const LetterPiece& piece) const;

    std::vector<LetterPiece> piecesIn(Stretch former) const;
    bool isAmongItsNeighbours(Stretch former, Stretch updated) const;
    int startOf(int former, int found, int updated) const;
    int endOf(int former, int found, int updated) const;
    std::optional<int> partnerOf(int letter) const;

    LetterText m_former;
    const LetterIndex& m_updated;
    EditedText m_edited;
    LetterPieces m_pieces;
};
