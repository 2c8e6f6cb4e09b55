#include "formats/pdf/LetterPlaces.h"

#include "formats/pdf/Cipher.h"
#include "formats/pdf/Fractions.h"
#include "formats/pdf/LetterMatch.h"
#include "formats/pdf/ReadingOrder.h"
#include "formats/pdf/RowPlaces.h"
#include "formats/pdf/SignFonts.h"
#include "formats/pdf/Spelling.h"
#include "formats/pdf/SquareLetters.h"
#include "formats/pdf/UprightLetters.h"
#include "formats/text/VisibleRuns.h"

#include <QRegularExpression>
#include <QTransform>

#include <algorithm>
#include <cmath>
#include <functional>
#include <numeric>
#include <span>
#include <unordered_map>

namespace formats {
namespace {

/// Two texts are told to be of the same page by this share of the shorter one.
constexpr double leastShared = 0.85;
/// A text that has nothing but numbers for its letters shares few characters by chance.
constexpr double mostSharedWithNumbers = 0.5;
constexpr size_t fewestNumbers = 100; // or they could mean anything

/// Beyond it, a page takes longer than anybody wants to wait.
constexpr size_t mostLetters = 30'000;

/// What comes from a decoder may be anything.
bool isSound(const QRectF& box)
{
    constexpr double farthest = 100'000; // no page is a fifth as large
    return std::ranges::all_of(std::array{box.left(), box.top(), box.right(), box.bottom()},
                               [](double edge) { return std::abs(edge) < farthest; })
           && box.width() >= 0 && box.height() >= 0;
}

PrintedLetters soundLetters(PrintedLetters printed)
{
    constexpr double largestType = 10'000;
    std::erase_if(printed.letters, [&](const PrintedLetters::Letter& letter) {
        return !isSound(letter.box) || !(letter.size >= 0 && letter.size < largestType) || letter.font < 0
               || letter.font >= int(printed.fonts.size()) || letter.character > QChar::LastValidCodePoint;
    });
    if (printed.letters.size() > mostLetters)
        printed.letters.clear();
    std::erase_if(printed.bars, [](const QRectF& bar) { return !isSound(bar); });
    return printed;
}

/// Where the page is shown to have them.
std::vector<QRectF> soundRuns(std::vector<QRectF> runs, const PrintedLetters& printed)
{
    const QTransform placement =
        QTransform::fromTranslate(printed.corner.x(), printed.corner.y()).rotate(90 * printed.quarterTurns);
    for (QRectF& run : runs) {
        run = placement.mapRect(run);
        if (!isSound(run))
            run = {};
    }
    return runs;
}

/// A line and the note on its left may be drawn in one go. The text tells where such a run begins.
void turnRuns(std::vector<LetterUnit>& letters, const std::vector<LetterUnit>& mine)
{
    const auto spell = [](std::span<const LetterUnit> units) {
        std::u32string characters;
        std::ranges::transform(units, std::back_inserter(characters), &LetterUnit::character);
        return characters;
    };
    const auto areApart = [](const LetterUnit& letter, const LetterUnit& next) {
        return next.box.left() - letter.box.right() > next.box.height();
    };
    const std::u32string text = spell(mine);
    const auto has = [&](const std::u32string& part) { return text.find(part) != std::u32string::npos; };
    for (auto first = letters.begin(), end = first; first != letters.end(); first = end) {
        end = std::find_if(first, letters.end(),
                           [&](const LetterUnit& letter) { return letter.run != first->run; });
        const auto gap = std::adjacent_find(first, end, areApart);
        if (gap == end || has(spell({first, end})))
            continue;
        const auto second = std::next(gap);
        if (has(spell({second, end}) + spell({first, second})))
            std::rotate(first, second, end);
    }
}

/// The letters of a page beside its text.
struct Match
{
    Match(const std::vector<LetterUnit>& mine, std::vector<LetterUnit> units, const auto& pair)
        : letters(std::move(units)), partners(pair(mine, letters))
    {
        const auto count = std::ranges::count_if(partners, [](const auto& each) { return !each.empty(); });
        share = double(count) / double(std::max<size_t>(std::min(mine.size(), letters.size()), 1));
    }

    std::vector<LetterUnit> letters;
    LetterPartners partners;
    double share; ///< of the shorter side that has partners
};

/// For each of the `letters` its run, which the same ones have that are `placed`.
std::vector<int> runsOf(const std::vector<LetterUnit>& letters, const std::vector<LetterUnit>& placed)
{
    std::unordered_map<int, int> runs;
    for (const LetterUnit& letter : placed)
        runs[letter.source] = letter.run;
    std::vector<int> all;
    std::ranges::transform(letters, std::back_inserter(all), [&](const LetterUnit& letter) {
        return letter.character == U'\n' ? -1 : runs[letter.source];
    });
    return all;
}

/// Whether Hebrew or Arabic letters that stand side by side in the text do so on the page. Some fonts have
/// wrong names for most of theirs, and then each of the others finds a partner in any word.
bool keepsWords(const std::vector<LetterUnit>& mine, const Match& match)
{
    constexpr double leastKept = 0.7; // strokes that make words longer part some
    constexpr int fewest = 10;
    std::vector<int> places(match.letters.size()); // among those letters
    std::transform_inclusive_scan(match.letters.begin(), match.letters.end(), places.begin(), std::plus(),
                                  [](const LetterUnit& unit) { return isLeftward(unit.character) ? 1 : 0; });
    int count = 0, kept = 0;
    const LetterUnit* last = nullptr;
    int lastPlace = 0;
    for (size_t at = 0; at < mine.size(); ++at) {
        if (match.partners[at].empty() || !isLeftward(mine[at].character))
            continue;
        const int place = places[match.partners[at].data() - match.letters.data()];
        if (last && mine[at].source == last->source + 1) {
            ++count;
            kept += std::abs(place - lastPlace) == 1 ? 1 : 0;
        }
        last = &mine[at];
        lastPlace = place;
    }
    return count < fewest || kept >= leastKept * count;
}

/// For each of the `letters` the character of the text that it is; -1 if it is none.
std::vector<int> charactersOf(const std::vector<LetterUnit>& mine, const Match& match)
{
    std::vector<int> characters(match.letters.size(), -1);
    for (size_t index = 0; index < mine.size(); ++index) {
        for (const LetterUnit& letter : match.partners[index])
            characters[&letter - match.letters.data()] = mine[index].source;
    }
    return characters;
}

/// Letters that the text has not even a number for are read with their neighbours.
void joinNeighbours(std::vector<int>& characters, const std::vector<LetterUnit>& letters)
{
    for (const auto& areNeighbours : {standTogether, areOnOneLine}) {
        for (size_t at = 1; at < letters.size(); ++at) {
            if (characters[at] < 0 && areNeighbours(letters[at - 1], letters[at]))
                characters[at] = characters[at - 1];
        }
        for (size_t at = letters.size(); at-- > 1;) {
            if (characters[at - 1] < 0 && areNeighbours(letters[at - 1], letters[at]))
                characters[at - 1] = characters[at];
        }
    }
}

/// Qt Pdf also has the lines that stand beyond the page's edge, and those that are drawn once more in the
/// same place, as shadows are. Nobody sees them.
void hideUnseenLines(PageLetters& page, const QRectF& shown)
{
    const auto hasRun = [](const Letter& letter) { return letter.run >= 0; };
    const auto isUnseen = [&](const QRectF& run) {
        constexpr double nearby = 2;
        const auto isSame = [&](const Letter& letter) {
            const QRectF other = hasRun(letter) ? page.runs[letter.run] : QRectF();
            return (other.topLeft() - run.topLeft()).manhattanLength() < nearby
                   && (other.bottomRight() - run.bottomRight()).manhattanLength() < nearby;
        };
        return !shown.intersects(run) || std::ranges::any_of(page.letters, isSame);
    };
    int before = -1; // the run of the last letter that has one
    for (auto line = page.letters.begin(); line != page.letters.end();) {
        const auto start = line - page.letters.begin();
        const auto feed = page.text.indexOf(u'\n', start);
        const auto end = feed < 0 ? page.letters.end() : page.letters.begin() + feed + 1;
        const auto next = std::find_if(line, page.letters.end(), hasRun);
        const int after = next == page.letters.end() ? int(page.runs.size()) : next->run;
        if (next >= end && before + 1 < after
            && std::all_of(page.runs.begin() + before + 1, page.runs.begin() + after, isUnseen))
            std::replace_if(page.text.begin() + start, page.text.begin() + (end - page.letters.begin()),
                            isVisible, wordJoiner);
        for (; line != end; ++line)
            before = hasRun(*line) ? line->run : before;
    }
}

/// A letter that poppler has no character for fills the gap that it left in its word, and one of two that
/// share a character there stands where the other does.
void placeBesideNeighbours(PageLetters& page)
{
    const int count = int(page.letters.size());
    const auto follow = [&](int at, int neighbour, int other) {
        const bool isSeen = !isBlank(page.text, at) && page.text[at] != u'\t' && page.text[at] != wordJoiner;
        if (!page.letters[at].box.isNull() || !isSeen)
            return;
        Letter& letter = page.letters[at] = page.letters[neighbour];
        const QRectF next = other >= 0 && other < count ? page.letters[other].box : QRectF();
        const double gap = next.left() - letter.box.right();
        if (!next.isNull() && next.top() == letter.box.top() && gap > letter.size / 10 && gap < letter.size)
            letter.box = {letter.box.right(), letter.box.top(), gap, letter.box.height()};
    };
    for (int at = 1; at < count; ++at)
        follow(at, at - 1, at + 1);
    for (int at = count - 2; at >= 0; --at)
        follow(at, at + 1, -1);
}

/// Qt Pdf tells what several glyphs stand for together once for each of them.
void hideRepeatedLetters(PageLetters& page)
{
    for (int at = 0; at < int(page.letters.size()); ++at) {
        QChar& character = page.text[at];
        if (page.letters[at].box.isNull() && (runsLeftward(character) || isPoint(character.unicode())))
            character = wordJoiner;
    }
}

/// What is drawn is seen, and browsers may have no other character for the hyphen.
void showHyphens(PageLetters& page)
{
    constexpr QChar softHyphen(0x00AD);
    for (int at = 0; at < int(page.letters.size()); ++at) {
        if (page.text[at] == softHyphen && page.letters[at].box.width() > 0)
            page.text[at] = u'-';
    }
}

/// A program that recognises text spreads each word over the place where it was seen, together with the blank
/// behind it. So the word ends a letter too early.
void widenRecognisedWords(PageLetters& page)
{
    const int font = int(std::ranges::find(page.fonts, recognisedFont) - page.fonts.begin());
    if (font == int(page.fonts.size()) || slantOf(page) != 0)
        return;
    const int count = int(page.letters.size());
    const auto boxOf = [&](int at) { return turnedUpright(page.letters[at].box, page.letters[at].turns); };
    const auto isLetter = [&](int at) {
        return at < count && page.letters[at].font == font && !page.letters[at].box.isNull()
               && !runsLeftward(page.text[at]);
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
        if (isLetter(end + 1) && areLevel(last, boxOf(end + 1)))
            isSpread = boxOf(end + 1).left() - last.right() > last.width();
        const double wider = 1 + 1. / (end - start);
        for (int at = start; isSpread && at < end; ++at) {
            const QRectF box = boxOf(at);
            const double left = first.left() + (box.left() - first.left()) * wider;
            page.letters[at].box =
                turnedBack({left, box.top(), box.width() * wider, box.height()}, page.letters[at].turns);
        }
    }
}

QString plainName(const QByteArray& font)
{
    static const QRegularExpression subset("^[A-Z]{6}\\+");
    return QString::fromLatin1(font).remove(subset);
}

} // namespace

PageLetters withPlaces(const PrintedText& text, PrintedLetters printed)
{
    printed = soundLetters(std::move(printed));
    PageLetters page{.text = withUsualForms(text.characters), .runs = soundRuns(text.runs, printed)};
    placeSquareLetters(printed, page.runs);
    const std::vector<LetterUnit> mine = unitsOf(text.characters);
    std::vector<LetterUnit> theirs = unitsOf(printed.letters, page.runs);
    turnRuns(theirs, mine);
    if (mine.empty() || theirs.empty())
        return page;

    const bool isLeftwardPage =
        std::ranges::any_of(printed.letters, isLeftward, &PrintedLetters::Letter::character);
    const auto pairInAnyOrder = [&](const auto& one, const auto& other) {
        return partnersInAnyOrder(one, other, runsOf(other, theirs));
    };
    Match match = isLeftwardPage ? Match(mine, unitsByRow(printed.letters), pairInAnyOrder)
                                 : Match(mine, theirs, partnersOf);
    if (isLeftwardPage && !keepsWords(mine, match)) {
        page.boxes = placesByRow(text.characters, match.letters);
        return page;
    }
    const bool isReadable = match.share > mostSharedWithNumbers;
    if (isReadable ? match.share < leastShared : mine.size() < fewestNumbers)
        return page;
    if (!isReadable) {
        match = Match(mine, enciphered(mine, theirs), partnersOf);
        if (match.share < leastShared)
            return page;
    }

    std::vector<int> characters = charactersOf(mine, match);
    if (!isReadable)
        joinNeighbours(characters, match.letters);
    page.letters.resize(page.text.size());
    std::vector<QString> spelling(page.text.size());
    std::vector<double> feet(page.text.size());
    for (size_t index = 0; index < characters.size(); ++index) {
        const int at = characters[index];
        if (at < 0)
            continue;
        const LetterUnit& unit = match.letters[index];
        const PrintedLetters::Letter& source = printed.letters[unit.source];
        // A character may stand for the end of a word and for the next.
        const double gap = unit.box.left() - page.letters[at].box.right();
        if (!spelling[at].isEmpty() && gap > leastBlank * source.size)
            spelling[at] += u' ';
        page.letters[at] = {page.letters[at].box | unit.box, source.font, source.size, source.quarterTurns,
                            unit.run};
        feet[at] = source.foot;
        const bool isPart = index > 0 && unit.source == match.letters[index - 1].source;
        const bool isSame = isReadable && source.character == page.text[at].unicode();
        if (!isPart && !isSame)
            spelling[at] += QString::fromUcs4(&source.character, 1);
    }
    hideUnseenLines(page, {{}, printed.pageSize});
    if (isLeftwardPage)
        hideRepeatedLetters(page);
    joinAccents(page, spelling);
    placeBesideNeighbours(page);
    showHyphens(page);
    correctSpelling(page, spelling, isReadable);
    std::ranges::transform(printed.fonts, std::back_inserter(page.fonts), plainName);
    widenRecognisedWords(page);
    nameSigns(page);
    page.fractions = fractionsOn(page, feet, std::move(printed.bars));
    mendBrackets(page);
    return page;
}

} // namespace formats
