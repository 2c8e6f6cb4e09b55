#include "formats/pdf/letters/RecognisedText.h"

#include "formats/pdf/letters/UprightLetters.h"

#include <algorithm>
#include <span>

namespace formats {
namespace {

/// A font that some programs take for all text. Its letters are all as wide.
constexpr QStringView withoutLetters = u"GlyphLessFont";

/// A program that recognises text spreads each word over the place where it was seen, together with the blank
/// behind it. So the word ends a letter too early.
void widenRecognisedWords(PageLetters& page)
{
    const int font = int(std::ranges::find(page.fonts, withoutLetters) - page.fonts.begin());
    if (font == int(page.fonts.size()) || std::ranges::any_of(page.text, runsLeftward))
        return;
    const int count = int(page.letters.size());
    const auto boxOf = [&](int at) { return turnedUpright(page.letters[at].box, page.letters[at].turns); };
    const auto isLetter = [&](int at) {
        return at < count && page.letters[at].font == font && !page.letters[at].box.isNull();
    };
    const auto goesOn = [&](int at) { // and not in the next line, as a broken word does
        return isLetter(at) && boxOf(at).left() > boxOf(at - 1).left();
    };
    bool isSpread = false; // or else the blank was drawn by itself
    for (int start = 0, end = 0; start < count; start = end) {
        end = start + 1;
        if (!isLetter(start))
            continue;
        while (goesOn(end))
            ++end;
        const QRectF first = boxOf(start), last = boxOf(end - 1);
        double room = last.width();
        if (isLetter(end + 1) && areLevel(last, boxOf(end + 1))) {
            const double gap = boxOf(end + 1).left() - last.right();
            isSpread = gap > last.width();
            room = std::min(room, gap - 2 * leastBlank * page.letters[start].size);
        }
        const double wider = 1 + std::max(room, 0.) / (last.right() - first.left());
        for (int at = start; isSpread && at < end; ++at) {
            const QRectF box = boxOf(at);
            const double left = first.left() + (box.left() - first.left()) * wider;
            page.letters[at].box =
                turnedBack({left, box.top(), box.width() * wider, box.height()}, page.letters[at].turns);
        }
    }
}

/// Leaves it on its foot.
void scaleTo(Letter& letter, double size)
{
    if (letter.size <= 0)
        return;
    QRectF box = turnedUpright(letter.box, letter.turns);
    box.setTop(letter.foot + (box.top() - letter.foot) * size / letter.size);
    box.setBottom(letter.foot + (box.bottom() - letter.foot) * size / letter.size);
    letter.box = turnedBack(box, letter.turns);
    letter.size = size;
}

/// Programs take a line to be as large as it is tall, which depends on its letters, and on an initial. How
/// far its words are stretched tells more.
void estimateSizes(PageLetters& page)
{
    constexpr double largestPower = 0.6; // in sizes of its line's type
    const int count = int(page.letters.size());
    for (int start = 0, end = 0; start < count; start = end) {
        const auto feed = page.text.indexOf(u'\n', start);
        end = feed < 0 ? count : int(feed) + 1;
        std::vector<double> sizes;
        for (Letter& letter : std::span(page.letters).subspan(start, end - start)) {
            if (letter.isRecognised() && page.fonts[letter.font] != withoutLetters) {
                scaleTo(letter, letter.size * letter.stretch);
                sizes.push_back(letter.size);
            }
        }
        if (sizes.empty())
            continue;
        const double usual = quantile(std::move(sizes));
        for (Letter& letter : std::span(page.letters).subspan(start, end - start)) {
            if (letter.isRecognised() && letter.size > largestPower * usual)
                scaleTo(letter, usual);
        }
    }
}

/// An initial is recognised with the second line beside it, as if it were no taller. But it is wide.
void enlargeInitials(PageLetters& page)
{
    constexpr double usualWidth = 0.6; // of a capital, in sizes of its type
    constexpr double twoLines = 2.9;   // how large an initial is, in sizes of its text's
    for (int at = 0; at + 2 < int(page.letters.size()); ++at) {
        Letter& letter = page.letters[at];
        const Letter& next = page.letters[at + 2];
        const bool isAlone = (at == 0 || page.text[at - 1].isSpace()) && page.text[at + 1].isSpace();
        const double size = turnedUpright(letter.box, letter.turns).width() / usualWidth;
        if (letter.isRecognised() && next.isRecognised() && isAlone && page.text[at].isUpper()
            && size > leastInitial * next.size)
            scaleTo(letter, twoLines * next.size);
    }
}

} // namespace

void mendRecognisedText(PageLetters& page)
{
    widenRecognisedWords(page);
    estimateSizes(page);
    enlargeInitials(page);
}

} // namespace formats
