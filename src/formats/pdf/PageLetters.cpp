#include "formats/pdf/PageLetters.h"

#include "formats/pdf/Wording.h"
#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/pdf/formulas/PrintedFormulas.h"
#include "formats/pdf/formulas/ScatteredFormulas.h"
#include "formats/pdf/letters/Accents.h"
#include "formats/pdf/letters/LetterPairs.h"
#include "formats/pdf/letters/ReadingOrder.h"
#include "formats/pdf/letters/RecognisedText.h"
#include "formats/pdf/letters/SpacedWords.h"
#include "formats/pdf/letters/Spelling.h"
#include "formats/pdf/letters/SteppedWords.h"
#include "formats/pdf/letters/Underscores.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "formats/text/VisibleRuns.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>

namespace formats {
namespace {

/// Beyond it, a page takes longer than anybody wants to wait.
constexpr size_t mostLetters = 30'000;

constexpr double farthest = 100'000; ///< in points; no page is a fifth as large

/// What comes from a decoder may be anything.
bool isSound(const QRectF& box)
{
    return std::ranges::all_of(std::array{box.left(), box.top(), box.right(), box.bottom()},
                               [](double edge) { return std::abs(edge) < farthest; })
           && box.width() >= 0 && box.height() >= 0;
}

/// Some programs draw a line once more, a little aside, to make it bold, or a word many times over, in white,
/// to part it from the rule below. Qt Pdf tells few of them.
void removeRedrawnWords(std::vector<PrintedLetter>& letters)
{
    const auto isRedrawn = [](const PrintedLetter& letter, const PrintedLetter& next) {
        const QPointF way = next.box.center() - letter.box.center();
        return letter.character == next.character && std::hypot(way.x(), way.y()) < letter.size / 6;
    };
    constexpr size_t longestLine = 1000; // a plot may have all its points at one height
    std::vector<PrintedLetter> found;
    found.reserve(letters.size());
    size_t start = 0; // of the line that was drawn last
    for (auto next = letters.begin(); next != letters.end();) {
        const auto word = std::find_if(found.begin() + std::ptrdiff_t(start), found.end(),
                                       [&](const PrintedLetter& letter) { return isRedrawn(letter, *next); });
        const auto rest = std::mismatch(word, found.end(), next, letters.end(), isRedrawn).second;
        if (rest - next > 1) {
            next = rest;
            continue;
        }
        if (found.size() - start == longestLine || (!found.empty() && !areLevel(found.back().box, next->box)))
            start = found.size();
        found.push_back(*next++);
    }
    letters = std::move(found);
}

PrintedLetters soundLetters(PrintedLetters printed)
{
    constexpr double largestType = 10'000;
    std::erase_if(printed.letters, [&](const PrintedLetter& letter) {
        return !isSound(letter.box) || !(std::abs(letter.foot) < farthest)
               || !(letter.size >= 0 && letter.size < largestType)
               || !(letter.stretch >= 0 && letter.size * letter.stretch < largestType) || letter.font < 0
               || letter.font >= int(printed.fonts.size()) || letter.character > QChar::LastValidCodePoint;
    });
    // Web pages draw each letter of a heading together with its shadow, and plots one point for several. Qt
    // Pdf tells but one.
    const auto isShadow = [](const PrintedLetter& letter, const PrintedLetter& next) {
        const QPointF way = next.box.center() - letter.box.center();
        return letter.character == next.character && !next.box.isNull()
               && (QChar::isLetterOrNumber(next.character)
                       ? way.manhattanLength() < std::min(letter.size / 8, next.box.width() / 2)
                       : way.isNull());
    };
    const auto shadows = std::ranges::unique(printed.letters, isShadow);
    printed.letters.erase(shadows.begin(), shadows.end());
    removeRedrawnWords(printed.letters);
    if (printed.letters.size() > mostLetters)
        printed.letters.clear();
    for (std::vector<QRectF>* boxes : {&printed.bars, &printed.walls, &printed.dots})
        std::erase_if(*boxes, std::not_fn(isSound));
    return printed;
}

/// Turns upright letters that stand right below each other, and short numbers between them, as if their line
/// were turned.
void turnColumns(std::vector<PrintedLetter>& letters)
{
    // Numbers may lie in a column.
    struct Square
    {
        size_t first;
        size_t end;
        QRectF box;
    };
    std::vector<Square> squares;
    for (size_t first = 0, end = 0; first < letters.size(); first = end) {
        const auto isInNumber = [&](const PrintedLetter& letter) {
            return QChar::isDigit(letter.character) && letter.turns == 0
                   && letter.box.top() == letters[first].box.top();
        };
        QRectF box = letters[end++].box;
        while (isInNumber(letters[first]) && end < letters.size() && isInNumber(letters[end]))
            box |= letters[end++].box;
        squares.push_back({first, end, box});
    }
    const auto standBelowEachOther = [&](const Square& above, const Square& below) {
        constexpr double farthest = 2.2; // a blank may part them
        const PrintedLetter &letter = letters[above.first], &next = letters[below.first];
        const double size = std::max(letter.size, next.size);
        const QPointF way = below.box.center() - above.box.center();
        return letter.turns < 2 && next.turns < 2
               && (fillsSquare(letter.character) || fillsSquare(next.character))
               && std::abs(way.x()) < 0.2 * size && way.y() > 0.5 * size && way.y() < farthest * size
               && std::max(above.box.width(), below.box.width()) < 1.6 * size;
    };
    std::vector<bool> areTurned(squares.size());
    for (size_t index = 1; index < squares.size(); ++index) {
        if (standBelowEachOther(squares[index - 1], squares[index]))
            areTurned[index - 1] = areTurned[index] = true;
    }
    for (size_t index = 0; index < squares.size(); ++index) {
        const auto& [first, end, box] = squares[index];
        const double height = box.height() / double(end - first);
        for (size_t at = first; areTurned[index] && at < end; ++at) {
            if (std::exchange(letters[at].turns, 1) == 0)
                letters[at].foot = -box.center().x();
            if (end - first > 1)
                letters[at].box = {box.left(), box.top() + double(at - first) * height, box.width(), height};
        }
    }
}

void hide(PageLetters& page, qsizetype start, qsizetype end)
{
    std::replace_if(page.text.begin() + start, page.text.begin() + end, isVisible, wordJoiner);
    std::fill(page.letters.begin() + start, page.letters.begin() + end, Letter());
}

/// Qt Pdf also has the lines of hidden layers, which poppler doesn't draw, those that stand beyond the page's
/// edge, and those that are drawn once more in the same place, as shadows are. Nobody sees them.
void hideUnseenLines(PageLetters& page, const QRectF& shown)
{
    constexpr double nearby = 2;
    const QString text = page.text;
    std::multimap<QStringView, QPointF> lines;
    for (qsizetype start = 0, end = 0; start < text.size(); start = end) {
        const auto feed = text.indexOf(u'\n', start);
        end = feed < 0 ? text.size() : feed + 1;
        std::vector<QPointF> places;
        for (qsizetype at = start; at < end; ++at) {
            if (!page.letters[at].box.isNull())
                places.push_back(page.letters[at].box.center());
        }
        const QStringView line = QStringView(text).sliced(start, end - start).trimmed();
        const auto [first, last] = lines.equal_range(line);
        const bool isSeen = std::ranges::any_of(
            places, [&](QPointF place) { return shown.isEmpty() || shown.contains(place); });
        const bool isRepeated = isSeen && std::any_of(first, last, [&](const auto& other) {
                                    return (other.second - places.front()).manhattanLength() < nearby;
                                });
        if (!isSeen || isRepeated)
            hide(page, start, end);
        else
            lines.emplace(line, places.front());
    }
}

/// Of which a `share` of the letters are no larger.
double typeSize(const PageLetters& page, double share = 0.5)
{
    std::vector<double> sizes;
    for (const Letter& letter : page.letters) {
        if (!letter.box.isNull())
            sizes.push_back(letter.size);
    }
    return sizes.empty() ? 0 : quantile(std::move(sizes), share);
}

/// Files that office programs make by way of Acrobat have letters without width within their formulas.
void hideLettersWithoutWidth(PageLetters& page)
{
    const int font = int(std::ranges::find(page.fonts, "ZWAdobeF") - page.fonts.begin());
    for (int at = 0; font < int(page.fonts.size()) && at < int(page.letters.size()); ++at) {
        if (page.letters[at].font == font)
            hide(page, at, at + 1);
    }
}

/// Whether a word climbs across the page, or falls. The "E" of "TeX" only hangs lower.
bool runsAslant(const std::vector<Letter>& letters)
{
    constexpr double leastStep = 0.2; // in sizes of the type
    const double way = letters.back().foot < letters.front().foot ? -1 : 1;
    const auto staysLevel = [=](const Letter& letter, const Letter& next) {
        return way * (next.foot - letter.foot) < leastStep * letter.size;
    };
    return std::ranges::adjacent_find(letters, staysLevel) == letters.end();
}

/// A word that is printed large across the page, such as "DRAFT", is in the way of those who read the text or
/// mark it.
void hideWatermarks(PageLetters& page)
{
    constexpr double leastSize = 2; // in that of most letters
    constexpr size_t shortest = 3, leastText = 10;
    const auto isLarge = [&, least = leastSize * typeSize(page)](const Letter& letter) {
        return !letter.box.isNull() && letter.size >= least;
    };
    const auto coversText = [&](const Letter& letter) {
        const double top = letter.foot - 0.7 * letter.size; // the box may be taller than the ink
        const QRectF ink(letter.box.left(), top, letter.box.width(), letter.foot - top);
        return std::ranges::any_of(page.letters, [&](const Letter& other) {
            return !other.box.isNull() && !isLarge(other) && ink.contains(other.box.center());
        });
    };
    for (qsizetype start = 0, end = 0; start < page.text.size(); start = end) {
        const auto feed = page.text.indexOf(u'\n', start);
        end = feed < 0 ? page.text.size() : feed + 1;
        std::vector<Letter> word;
        std::copy_if(page.letters.begin() + start, page.letters.begin() + end, std::back_inserter(word),
                     isLarge);
        if (word.size() < shortest)
            continue;
        const bool isAcross =
            runsAslant(word) && page.letters.size() > leastText * word.size(); // and no cover
        if (isAcross || 2 * size_t(std::ranges::count_if(word, coversText)) > word.size())
            hide(page, start, end);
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
    const QString text = page.text;
    const int count = int(text.size());
    const auto isLost = [&](int at) {
        return page.letters[at].box.isNull() && (runsLeftward(text[at]) || isPoint(text[at].unicode()));
    };
    for (int first = 0, end = 0; first < count; first = ++end) {
        while (end < count && isLost(end))
            ++end;
        const auto repeats = [&](int step) {
            return first + step >= 0 && end + step <= count
                   && QStringView(text).sliced(first, end - first)
                          == QStringView(text).sliced(first + step, end - first);
        };
        const bool hasLetters = std::any_of(text.begin() + first, text.begin() + end, runsLeftward);
        for (int step = 1; step <= end - first; ++step) {
            if (!hasLetters || repeats(step) || repeats(-step)) {
                std::fill(page.text.begin() + first, page.text.begin() + end, wordJoiner);
                break;
            }
        }
    }
}

/// Whether so many characters from `start` on repeat those right before them, once or several times.
bool repeatsTextBefore(QStringView text, qsizetype start, qsizetype count)
{
    constexpr qsizetype shortest = 4, widestBlank = 2;
    for (qsizetype step = shortest; step <= std::min(start, count + widestBlank); ++step) {
        if (count >= shortest && text.sliced(start - step).startsWith(text.sliced(start, count)))
            return true;
    }
    return false;
}

/// Of a word that is drawn many times Qt Pdf may tell more than one.
void hideRepeatedWords(PageLetters& page)
{
    const QString text = page.text;
    const auto isLost = [](const Letter& letter) { return letter.box.isNull(); };
    for (auto end = page.letters.begin(); end != page.letters.end();) {
        const auto first = std::find_if(end, page.letters.end(), isLost);
        end = std::find_if_not(first, page.letters.end(), isLost);
        const qsizetype start = first - page.letters.begin();
        const QStringView words = QStringView(text).sliced(start, end - first).trimmed();
        if (repeatsTextBefore(text, words.data() - text.data(), words.size()))
            hide(page, start, end - page.letters.begin());
    }
}

/// Of a letter that several glyphs make up, Qt Pdf may also have the codes of the others.
void hideCodesInWords(PageLetters& page)
{
    const auto isIndicAt = [&](int at) { return isIndic(page.text[at].unicode()); };
    for (int at = 1; at + 1 < int(page.letters.size()); ++at) {
        if (page.letters[at].box.isNull() && !isBlank(page.text, at) && !isIndicAt(at) && isIndicAt(at - 1)
            && isIndicAt(at + 1))
            page.text[at] = wordJoiner;
    }
}

/// What is drawn is seen, and browsers may have no other character for the hyphen.
void showHyphens(PageLetters& page)
{
    for (int at = 0; at < int(page.letters.size()); ++at) {
        if (page.text[at] == QChar::SoftHyphen)
            page.text[at] = page.letters[at].box.width() > 0 ? u'-' : wordJoiner;
    }
}

/// Browsers and word processors have another name for a hyphen that they broke a word with.
void findOwnHyphens(PageLetters& page, const std::vector<LetterPair>& pairs,
                    const std::vector<PrintedLetter>& letters)
{
    const auto endsLine = [&](int at) {
        return page.text[at] == brokenWord || QStringView(page.text).sliced(at + 1).startsWith(u"\r\n");
    };
    std::set<int> fonts;
    for (const LetterPair& pair : pairs) {
        const char32_t name = letters[pair.letter].character;
        const bool isSoft =
            name == QChar::SoftHyphen ? page.text[pair.character] == brokenWord : name == u'‐';
        if (isSoft && endsLine(pair.character))
            fonts.insert(letters[pair.letter].font);
    }
    for (const LetterPair& pair : pairs) {
        const PrintedLetter& letter = letters[pair.letter];
        if (letter.character == u'-' && fonts.contains(letter.font) && endsLine(pair.character))
            page.ownHyphens.insert(pair.character);
    }
}

/// Whether the rules that an upright line meets lie all on one side of it. Then it parts no columns.
bool isFrameSide(const QRectF& wall, const std::vector<QRectF>& rules)
{
    constexpr double slack = 2, touching = 0.5;
    const double x = wall.center().x();
    bool isLeft = false, isRight = false;
    for (const QRectF& rule : rules) {
        if (rule.top() > wall.bottom() + touching || rule.bottom() < wall.top() - touching
            || rule.left() > x + slack || rule.right() < x - slack)
            continue;
        isLeft |= rule.left() < x - slack;
        isRight |= rule.right() > x + slack;
    }
    return isLeft != isRight;
}

QString plainName(const QByteArray& font)
{
    static const QRegularExpression subset("^[A-Z]{6}\\+");
    return QString::fromLatin1(font).remove(subset).replace("AdvMT_", "CM"); // which have TeX's order
}

} // namespace

std::vector<int> Fraction::Side::places() const
{
    std::vector<int> places;
    for (const TextExtent piece : pieces) {
        for (int at = piece.start; at < piece.end; ++at)
            places.push_back(at);
    }
    return places;
}

bool isSeen(const PageLetters& page, int at)
{
    const Letter& letter = page.letters[at];
    return !letter.box.isNull() && letter.turns == 0 && isVisible(page.text[at])
           && !page.text[at].isLowSurrogate();
}

int nextSeen(const PageLetters& page, int at, int step)
{
    do
        at += step;
    while (at >= 0 && at < int(page.letters.size()) && !isSeen(page, at));
    return at < int(page.letters.size()) ? at : -1;
}

QRectF boxOf(std::span<const Letter> letters, TextExtent extent)
{
    QRectF box;
    for (int at = extent.start; at < extent.end; ++at)
        box |= letters[at].box;
    return box;
}

void extend(TextExtent& extent, TextExtent by)
{
    extent.start = std::min(extent.start, by.start);
    extent.end = std::max(extent.end, by.end);
}

bool isBitmapFont(QStringView name)
{
    return isDigits(name);
}

/// Wider than high, in type that is read from afar. TeX's are small, and some have little text but their
/// title among heads and feet.
static bool isSlide(const PageLetters& page, QSizeF pageSize)
{
    constexpr double mostLines = 40, heightInTeX = 275;
    const double inSmallerType = pageSize.height() < heightInTeX ? 0.9 : 0.75;
    return pageSize.width() > pageSize.height()
           && mostLines * typeSize(page, inSmallerType) > pageSize.height();
}

PageLetters withPlaces(const QString& text, PrintedLetters printed)
{
    printed = soundLetters(std::move(printed));
    PageLetters page{.text = withUsualForms(text)};
    turnColumns(printed.letters);
    const std::vector<LetterPair> pairs = pairsOf(text, printed.letters);
    if (pairs.empty())
        return page;

    page.letters.resize(page.text.size());
    std::vector<QString> spelling(page.text.size());
    std::vector<quint32> codes(page.text.size());
    std::map<int, int> repeated;  // signs that share a blank, and how many more there are
    std::map<int, QString> extra; // signs behind a character
    int last = -1;
    for (const auto& [at, letter, box, isExtra] : pairs) {
        if (box.isNull()) { // it was told before
            page.text[at] = wordJoiner;
            continue;
        }
        const PrintedLetter& source = printed.letters[letter];
        if (isExtra) {
            extra[at] += QString::fromUcs4(&source.character, 1);
            page.letters[at].box |= box;
            continue;
        }
        // A font may name a letter together with a point that it has elsewhere, or a sign after a ligature.
        if (letter == last
            && (isPoint(source.character) || isMistakenFor(text[at].unicode(), source.character))) {
            page.text[at] = wordJoiner;
            continue;
        }
        if (isBlank(text, at) && source.code <= u' ') { // which Qt Pdf leaves out
            page.text[at] = QChar(char16_t(source.code));
            if (text[at] == u'\r')
                page.text[at + 1] = wordJoiner;
        }
        if (QChar::isSpace(source.character) && source.code == text[at].unicode()) {
            page.text[at] = u' ';
            continue;
        }
        // A character may stand for the end of a word and for the next.
        const double gap = box.left() - page.letters[at].box.right();
        if (!spelling[at].isEmpty() && gap > leastBlank * source.size)
            spelling[at] += u' ';
        if (isBlank(text, at) && !page.letters[at].box.isNull() && codes[at] == source.code)
            ++repeated[at];
        const QRectF whole = page.letters[at].box | box;
        page.letters[at] = source;
        page.letters[at].box = whole;
        codes[at] = source.code;
        const bool isSame = source.character == text[at].unicode();
        if (letter != std::exchange(last, letter) && !isSame && source.character != 0)
            spelling[at] += QString::fromUcs4(&source.character, 1);
        const bool isKnown =
            QChar::isPrint(source.character) && source.character != QChar::ReplacementCharacter;
        if (!isSame && isKnown && source.code == text[at].unicode())
            page.text[at] = QChar::ReplacementCharacter;
    }
    findOwnHyphens(page, pairs, printed.letters);
    hideUnseenLines(page, {{}, printed.pageSize});
    hideRepeatedWords(page);
    hideWatermarks(page);
    if (std::ranges::any_of(printed.letters, isLeftward, &PrintedLetter::character))
        hideRepeatedLetters(page);
    hideCodesInWords(page);
    showHyphens(page);
    placeBesideNeighbours(page);
    std::ranges::transform(printed.fonts, std::back_inserter(page.fonts), plainName);
    hideLettersWithoutWidth(page);
    correctSpelling(page, spelling, codes);
    for (const auto& [at, count] : repeated)
        page.spelling.emplace(at, QString(count + 1, page.text[at]));
    for (const auto& [at, signs] : extra)
        page.spelling.emplace(at, page.text[at]).first->second += signs;
    gatherFormulas(page, codes, printed.bars);
    putSignsInLine(page, codes);
    joinAccents(page);
    typeSigns(page, codes);
    closeItalics(page);
    page.slideWidth = isSlide(page, printed.pageSize) ? printed.pageSize.width() : 0;
    page.slant = slantOf(page);
    mendRecognisedText(page);
    placeOnSteps(page, printed.bars);
    joinSpacedWords(page);
    findUnderscores(page, printed.bars);
    page.rules = printed.bars;
    std::ranges::copy_if(printed.walls, std::back_inserter(page.walls),
                         [&](const QRectF& wall) { return !isFrameSide(wall, page.rules); });
    page.dots = std::move(printed.dots);
    findFormulaParts(page, std::move(printed.bars));
    mendBrackets(page);
    return page;
}

} // namespace formats
