/*
 * Turns the boxes of letters as if all lines ran to the right, and back again, so that they can be
 * compared whichever way the page is read. `uprightLetters` first gives a place to visible letters
 * that lack one, then mends boxes that are too tall, and leaves out letters that still have no
 * box. `turnedBack` undoes `turnedUpright` only if it gets the same turns.
 */
#include "formats/pdf/LetterBoxes.h"

#include "formats/text/VisibleRuns.h"

#include <algorithm>

namespace formats {
namespace {

QRectF inMirror(const QRectF& box)
{
    // The right edge becomes the left one, on the other side of 0; doing it twice gives the first
    // box again.
    return {-box.right(), box.y(), box.width(), box.height()};
}

/// Counterclockwise, by quarters.
QRectF turned(const QRectF& box, int turns)
{
    switch (turns & 3) {
    case 1:
        return {box.top(), -box.right(), box.height(), box.width()};
    case 2:
        return {-box.right(), -box.bottom(), box.width(), box.height()};
    case 3:
        return {-box.bottom(), box.left(), box.height(), box.width()};
    default:
        return box;
    }
}

/// The boxes of the page's letters as if its lines ran to the right. One without a place is taken to follow
/// the letter before it. Some fonts say that a sign is as tall as two lines; it then stands in that of its
/// neighbour.
std::vector<QRectF> uprightBoxes(const PageLetters& page)
{
    constexpr double tallest = 1.5;
    std::vector<QRectF> boxes;
    QRectF last;
    for (int at = 0; at < int(page.letters.size()); ++at) {
        const Letter& letter = page.letters[at];
        QRectF box = letter.box.isNull() ? QRectF() : turnedUpright(letter.box, letter.turns);
        // The guessed box becomes `last` in turn, so several letters without a place follow one
        // another instead of lying on one spot.
        if (box.isNull() && !last.isNull() && isVisible(page.text[at]))
            box = last.translated(last.width() + (page.text[at - 1].isSpace() ? last.height() / 3 : 0), 0);
        boxes.push_back(box);
        last = box.isNull() ? last : box;
    }
    const auto isTall = [&](size_t at) { return boxes[at].height() > tallest * sizeOf(page.letters[at]); };
    size_t previous = boxes.size();
    for (size_t at = 0; at < boxes.size(); ++at) {
        if (boxes[at].isNull())
            continue;
        if (isTall(at)) {
            size_t next = at + 1;
            while (next < boxes.size() && boxes[next].isNull())
                ++next;
            // The letter before goes first. Widening the box by one size on both sides bridges a
            // small gap, but the two still have to overlap in height.
            for (const size_t neighbour : {previous, next}) {
                const double size = sizeOf(page.letters[at]);
                if (neighbour < boxes.size() && !isTall(neighbour)
                    && boxes[neighbour].intersects(boxes[at].adjusted(-size, 0, size, 0))) {
                    boxes[at].setTop(boxes[neighbour].top());
                    boxes[at].setBottom(boxes[neighbour].bottom());
                    break;
                }
            }
        }
        previous = at;
    }
    return boxes;
}

} // namespace

double sizeOf(const Letter& letter)
{
    return std::max(letter.size, 1.);
}

std::vector<ReadLetter> uprightLetters(const PageLetters& page)
{
    const std::vector<QRectF> boxes = uprightBoxes(page);
    std::vector<ReadLetter> letters;
    for (int at = 0; at < int(boxes.size()); ++at) {
        if (!boxes[at].isNull())
            letters.push_back({at, boxes[at], page.letters[at].turns});
    }
    return letters;
}

QRectF turnedUpright(const QRectF& box, int turns)
{
    const QRectF upright = turned(box, turns);
    return turns & mirrored ? inMirror(upright) : upright;
}

QRectF turnedBack(const QRectF& box, int turns)
{
    // The mirror came last on the way there, so it is undone first, and then the turn is completed
    // to four quarters.
    return turned(turns & mirrored ? inMirror(box) : box, 4 - (turns & 3));
}

bool areLevel(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.bottom(), other.bottom()) - std::max(one.top(), other.top());
    // A power that is 5 high needs more than 1.75 of its height in common with its letter.
    return shared > 0.35 * std::min(one.height(), other.height());
}

} // namespace formats
