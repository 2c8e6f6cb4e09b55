/*
 * Turns a key press into a caret move and works out where that move ends in one section's
 * transcript. CaretReading calls `of` as the key arrives, `in` to fit arrows to the script at the
 * caret when no screen reader runs, and then `from` or `asSeen` for the target. If the section has
 * no more, `into` finds the place in a neighbour. The functions keep no state: they take an offset
 * and a transcript, and give back an offset or none. `destination` hands back the offset it was
 * given when it can't move, and `from` decides what that means.
 */
#include "praxion/view/text/CaretMove.h"

#include "platform/LatinKeys.h"

#include <QKeyEvent>

namespace {

using Kind = Transcript::Landmark::Kind;
using Reach = CaretMove::Reach;
using Unit = Transcript::Unit;

// Counts only for Page Up and Page Down that select, or that `CaretReading::scrollByScreen` has
// declined, as it otherwise scrolls by what the view shows.
constexpr int linesOnAScreen = 20;

std::optional<Kind> landmarkOf(const QKeyEvent& key)
{
    switch (latinKey(key)) {
    case Qt::Key_H:
        return Kind::Heading;
    case Qt::Key_K:
        return Kind::Link;
    case Qt::Key_T:
        return Kind::Table;
    case Qt::Key_G:
        return Kind::Picture;
    default:
        return std::nullopt;
    }
}

int withoutTrailingSpace(const Transcript& transcript, Transcript::Extent extent)
{
    // The length is checked first, so that a line of nothing but spaces ends at its own start.
    while (extent.length() > 0 && transcript.text()[extent.end - 1].isSpace())
        --extent.end;
    return extent.end;
}

/// With the marks on it, but not with a dash that stands apart.
int endOfWord(const Transcript& transcript, Transcript::Extent word)
{
    const auto text = QStringView(transcript.text()).sliced(word.start, word.length());
    return word.start
           + int(std::ranges::find_if(text, [](QChar each) { return each.isSpace(); }) - text.begin());
}

/// The end of the word, as in other text fields: a screen reader says what the caret has passed.
int endOfNextWord(const Transcript& transcript, int offset)
{
    const Transcript::Extent word = transcript.unitAt(offset, Unit::Word);
    const int end = endOfWord(transcript, word);
    // In "one two", offset 0 leads to 3. From 3 the first word has no more to pass, so the next
    // one is taken, and its end is 7.
    return end > offset ? end : endOfWord(transcript, transcript.unitAt(word.end, Unit::Word));
}

// Stops early at the first or last unit and keeps what it has reached: with five lines below, a
// screen forward ends at the start of the fifth. An unchanged offset means that there was no
// neighbour at all.
int startOfNeighbour(const Transcript& transcript, int offset, Unit unit, bool isForward, int count = 1)
{
    for (; count > 0; --count) {
        const Transcript::Extent here = transcript.unitAt(offset, unit);
        if (isForward ? here.end == transcript.size() : here.start == 0)
            break;
        offset = isForward ? here.end : transcript.unitAt(here.start - 1, unit).start;
    }
    return offset;
}

// Relies on landmarks being sorted by their start: forward keeps the first match, back the last
// one. With headings at 0, 40 and 90, offset 40 leads to 90 or to 0, never to itself.
std::optional<int> nextLandmark(const Transcript& transcript, int offset, const CaretMove& move)
{
    std::optional<int> found;
    for (const Transcript::Landmark& each : transcript.landmarks()) {
        if (each.kind == move.landmark
            && (move.isForward() ? !found && each.start > offset : each.start < offset))
            found = each.start;
    }
    return found;
}

int destination(const Transcript& transcript, int offset, const CaretMove& move)
{
    const bool isForward = move.isForward();
    switch (move.reach) {
    case Reach::Character:
        return isForward ? transcript.unitAt(offset, Unit::Character).end
                         : transcript.unitAt(offset - 1, Unit::Character).start;
    case Reach::Word:
        // After trailing space, the last word may end before the caret, and a forward move must
        // not go back.
        return isForward ? std::max(offset, endOfNextWord(transcript, offset))
                         : transcript.unitAt(offset - 1, Unit::Word).start;
    case Reach::Line:
        return startOfNeighbour(transcript, offset, Unit::Line, isForward);
    case Reach::LineEdge: {
        const Transcript::Extent line = transcript.unitAt(offset, Unit::Line);
        // The offset at a line's end already belongs to the next line, so End stops one short of
        // it, except at the end of the transcript. A line from 10 to 20 without trailing space
        // gives 19, or 20 if the text ends there.
        return isForward ? std::min(withoutTrailingSpace(transcript, line),
                                    line.end - (line.end < transcript.size()))
                         : line.start;
    }
    case Reach::Paragraph:
        // Back leads to the start of the paragraph that the caret is in, or, from that start, to
        // the one before. A line up, in contrast, always leaves the current line.
        return isForward ? startOfNeighbour(transcript, offset, Unit::Paragraph, true)
                         : transcript.unitAt(offset - 1, Unit::Paragraph).start;
    case Reach::Screen:
        return startOfNeighbour(transcript, offset, Unit::Line, isForward, linesOnAScreen);
    case Reach::Section:
    case Reach::Everything:
        return isForward ? transcript.size() : 0;
    case Reach::Landmark:
        return nextLandmark(transcript, offset, move).value_or(offset);
    }
    Q_UNREACHABLE();
}

} // namespace

std::optional<CaretMove> CaretMove::of(const QKeyEvent& key)
{
    // Has to come before the checks of modifiers, since Ctrl+A would be turned away by `isWide`.
    if (key.matches(QKeySequence::SelectAll))
        return CaretMove{Reach::Everything, Direction::Forward, true};
    if (key.modifiers() & (Qt::AltModifier | Qt::MetaModifier))
        return std::nullopt;
    const bool isShifted = key.modifiers() & Qt::ShiftModifier;
    const bool isWide = key.modifiers() & Qt::ControlModifier;
    const auto towards = [](bool isForward) { return isForward ? Direction::Forward : Direction::Back; };

    switch (key.key()) {
    case Qt::Key_Left:
    case Qt::Key_Right:
        return CaretMove{isWide ? Reach::Word : Reach::Character, towards(key.key() == Qt::Key_Right),
                         isShifted};
    case Qt::Key_Up:
    case Qt::Key_Down:
        return CaretMove{isWide ? Reach::Paragraph : Reach::Line, towards(key.key() == Qt::Key_Down),
                         isShifted};
    case Qt::Key_Home:
    case Qt::Key_End:
        return CaretMove{isWide ? Reach::Section : Reach::LineEdge, towards(key.key() == Qt::Key_End),
                         isShifted};
    default:
        break;
    }
    if (isWide)
        return std::nullopt;
    if (key.key() == Qt::Key_PageUp || key.key() == Qt::Key_PageDown)
        return CaretMove{Reach::Screen, towards(key.key() == Qt::Key_PageDown), isShifted};
    const auto landmark = landmarkOf(key);
    // Shift reverses the search here instead of selecting: Shift+H goes to the previous heading.
    return landmark ? std::optional(CaretMove{Reach::Landmark, towards(!isShifted), false, *landmark})
                    : std::nullopt;
}

// In vertical writing the arrows swap axes, and Ctrl keeps its wider step: Ctrl+Down, a paragraph,
// becomes a word. Home, End, screens and landmarks mean the same in any writing.
CaretMove CaretMove::in(Writing writing) const
{
    const bool isAlong = reach == Reach::Character || reach == Reach::Word;
    if (writing == Writing::Rightward || !(isAlong || reach == Reach::Line || reach == Reach::Paragraph))
        return *this;
    CaretMove move = *this;
    const auto turnBack = [&] { move.direction = isForward() ? Direction::Back : Direction::Forward; };
    if (writing == Writing::Leftward) {
        if (isAlong)
            turnBack();
        return move;
    }
    const bool isWide = reach == Reach::Word || reach == Reach::Paragraph;
    move.reach =
        isAlong ? (isWide ? Reach::Paragraph : Reach::Line) : (isWide ? Reach::Word : Reach::Character);
    // Downward, Right becomes a step to the previous line, while Down goes to the next character.
    // In the remaining writing it is the other way round: Right leads to the next line, and Down
    // to the previous character.
    if (isAlong == (writing == Writing::Downward))
        turnBack();
    return move;
}

CaretMove CaretMove::whenEntering() const
{
    // A paragraph needs no such change, as its move back from the end already leads to the start
    // of the last one.
    CaretMove move = *this;
    if (!isForward() && reach == Reach::Line)
        move.reach = Reach::LineEdge; // or the last line would be passed over
    return move;
}

std::optional<int> CaretMove::from(int offset, const Transcript& transcript) const
{
    const int target = destination(transcript, offset, *this);
    // End at the end of a line is no failure, so the caret stays and the section is not left.
    // Other moves that get nowhere give none, or the section's edge if they select: Shift+Up from
    // offset 5 in the first line gives 0.
    if (target != offset || reach == Reach::LineEdge || reach == Reach::Section)
        return target;
    // A selection stays within its section.
    return selects ? std::optional(isForward() ? transcript.size() : 0) : std::nullopt;
}

std::optional<int> CaretMove::asSeen(int offset, const Transcript& transcript,
                                     const std::optional<formats::CaretPlace>& byLine) const
{
    const formats::CaretPlace start = transcript.caretAt(offset);
    if (byLine) {
        const int there = transcript.offsetOf(*byLine);
        const bool isOnward = isForward() ? there > offset : there < offset;
        // The page's answer counts only if it leads onward to another visible place. Otherwise
        // Home and End stay put, and a line move falls back on the transcript's own lines.
        if (isOnward && transcript.caretAt(there) != start)
            return there;
        if (reach == Reach::LineEdge)
            return offset;
    }
    auto target = from(offset, transcript);
    // Repeats the move while the caret would be drawn where it was, as on a cue. It must also end
    // when the offset no longer changes: a selection at the section's edge gets that same edge
    // back each time.
    while (reach != Reach::Landmark && target && *target != offset && transcript.caretAt(*target) == start)
        target = from(offset = *target, transcript);
    return target;
}

std::optional<int> CaretMove::pastNotes(int target, const Transcript& transcript) const
{
    const auto notes = transcript.notesAt(target);
    // With notes from 50 to 80, a move goes on from 81 or 49. Notes that touch either end of the
    // transcript have no text on both sides, so the move ends in them.
    if (!notes || notes->start == 0 || notes->end + 1 >= transcript.size())
        return std::nullopt;
    return isForward() ? notes->end + 1 : notes->start - 1;
}

std::optional<int> CaretMove::into(const Transcript& transcript) const
{
    // The search starts outside the text, at -1 when going forward, so that a landmark at offset 0
    // is found too. If there is none, `CaretReading::leaveSection` tries the next section.
    if (reach == Reach::Landmark)
        return nextLandmark(transcript, isForward() ? -1 : transcript.size(), *this);
    if (isForward())
        return 0;
    if (reach == Reach::Character || reach == Reach::Word)
        return transcript.size();
    // Every other move back, also by screen, arrives at the start of the last line.
    const Unit unit = reach == Reach::Paragraph ? Unit::Paragraph : Unit::Line;
    return transcript.unitAt(transcript.size(), unit).start;
}
