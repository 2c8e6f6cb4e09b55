#pragma once

#include "formats/SectionText.h"

#include <map>
#include <optional>

/// The letters of a title, ready to have the text of another edition found in them. Keeps a view of them.
class LetterIndex
{
public:
    explicit LetterIndex(QStringView letters);

    QStringView letters() const { return m_letters; }

private:
    friend class LetterMatch;

    /// A few letters, by which longer pieces are found.
    struct Seed
    {
        quint64 hash;
        int at;

        auto operator<=>(const Seed&) const = default;
    };

    QStringView m_letters;
    std::vector<Seed> m_seeds; ///< in order
};

/// Which letters of a former text are which in another edition. Text may have come, gone, changed or moved
/// as a whole. Keeps views of both.
class LetterMatch
{
public:
    using Stretch = formats::TextExtent;

    /// A whole title begins and ends where its other edition does, whatever they say there.
    enum class Extent { Title, Fragment };
    LetterMatch(QStringView former, const LetterIndex& updated, Extent extent);

    /// None once its words are gone. A short passage must be the same to the letter, a long one may have been
    /// edited.
    std::optional<Stretch> passage(Stretch former) const;

    /// Where the letter stands, or else the nearest that is still there; none if no letter is.
    std::optional<int> letter(int former) const;

private:
    /// Letters that both texts have. The longest there are, so what lies between two was edited.
    struct Piece
    {
        int former;
        int updated;
        int length;

        int formerEnd() const { return former + length; }
        int updatedEnd() const { return updated + length; }
    };

    /// Where the letters end that are taken, by where they start.
    struct Claims
    {
        std::map<int, int> former;
        std::map<int, int> updated;
    };

    void findPieces(Extent extent);
    std::vector<Piece> extended(std::vector<Piece> seeds) const;
    void claim(std::vector<Piece> pieces, Claims& claims);
    void dropStrays();
    std::vector<Piece> piecesIn(Stretch former) const;
    std::vector<Piece> piecesBetween(const Piece* before, const Piece* after) const;
    void addPieces(Stretch former, Stretch updated, std::vector<Piece>& found) const;
    Piece longestPiece(Stretch former, Stretch updated) const;
    bool isAmongItsNeighbours(Stretch former, Stretch updated) const;

    QStringView m_former;
    const LetterIndex& m_updated;
    std::vector<Piece> m_pieces;  ///< in the order of the former text
    std::vector<Stretch> m_taken; ///< what they take of the updated text, in its order
};
