#pragma once

#include "praxion/view/Renderer.h"
#include "praxion/view/text/Transcript.h"

class QKeyEvent;

/// What a key does to the caret, within one transcript. A value.
struct CaretMove
{
    enum class Reach { Character, Word, Line, LineEdge, Paragraph, Screen, Section, Everything, Landmark };

    /// What the key does in a line that is read rightward. None for one that moves nothing.
    static std::optional<CaretMove> of(const QKeyEvent& key);
    /// The same arrow in a line that is read another way.
    CaretMove in(Writing writing) const;
    /// What it selects from the edge of a section that it enters, or of notes that it passes.
    CaretMove whenEntering() const;

    /// None when the transcript has no more in that direction.
    std::optional<int> from(int offset, const Transcript& transcript) const;
    /// The same for the eye: what is only spoken takes no room. `byLine` is where the page's own lines lead,
    /// if the move goes by them and that is known.
    std::optional<int> asSeen(int offset, const Transcript& transcript,
                              const std::optional<formats::CaretPlace>& byLine = std::nullopt) const;
    /// Where a move that selects text in a PDF goes on from, if `target` is in notes between two paragraphs:
    /// they would not be marked. None if it ends there.
    std::optional<int> pastNotes(int target, const Transcript& transcript) const;
    /// Where the move ends in a transcript that it enters from a neighbour; none if it has to go further.
    std::optional<int> into(const Transcript& transcript) const;

    bool operator==(const CaretMove&) const = default;
    bool isForward() const { return direction == Direction::Forward; }
    bool isByLine() const { return reach == Reach::Line || reach == Reach::LineEdge; }

    Reach reach = Reach::Character;
    Direction direction = Direction::Forward;
    bool selects = false;
    Transcript::Landmark::Kind landmark = {};
};
