#include "formats/pdf/letters/LetterPairs.h"

#include "formats/pdf/letters/SharedPhrases.h"
#include "platform/SharedSequence.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <array>
#include <numeric>
#include <set>
#include <span>

namespace formats {
namespace {

/// A character as both sides spell it: a ligature is several, and an accented letter the bare one.
struct Unit
{
    char32_t character = 0;
    char32_t code = 0; ///< which may stand in the text if nothing else is known
    int font = 0;
    int source = 0; ///< among the characters of its side
    QRectF box;
};

/// Qt Pdf knows but 16 bits of some characters, such as the letters of formulas.
char32_t asQtPdfKnows(char32_t character)
{
    if (character == brokenWord.unicode() || character == QChar::SoftHyphen || character == u'‐')
        return u'-';
    return character == u'ı' ? u'i' : character & 0xFFFF;
}

/// One side may have it on its letter, and the other one beside. The points of Hebrew and Arabic stand alone
/// on both.
bool isAccent(char32_t character)
{
    return QChar::isMark(character) && !isPoint(character);
}

void append(std::vector<Unit>& units, Unit unit)
{
    constexpr char32_t firstAccented = 0xA0, firstKorean = 0xAC00, lastKorean = 0xD7A3;
    unit.character = asQtPdfKnows(unit.character);
    // Korean letters are made of others, and those of formulas may pass for such.
    if (unit.character < firstAccented || (unit.character >= firstKorean && unit.character <= lastKorean)) {
        units.push_back(unit);
        return;
    }
    const bool isArabic = QChar::direction(unit.character) == QChar::DirAL; // whose hamza parts no letter
    const auto form = isArabic ? QString::NormalizationForm_KC : QString::NormalizationForm_KD;
    QList<uint> parts = QString::fromUcs4(&unit.character, 1).normalized(form).toUcs4();
    if (std::ranges::all_of(parts, isLeftward))
        std::ranges::reverse(parts);
    parts.removeIf(
        [](uint part) { return isAccent(part) || QChar::isSpace(part) || part == wordJoiner.unicode(); });
    if (parts.isEmpty())
        parts = {unit.character};
    const QRectF box = unit.box;
    const double width = box.width() / double(parts.size());
    for (int index = 0; index < parts.size(); ++index) {
        unit.character = parts[index];
        unit.box = {box.x() + index * width, box.y(), width, box.height()};
        units.push_back(unit);
    }
}

/// The places of a text's characters in the order in which the page shows them from left to right. Qt Pdf
/// turns the words of Hebrew and Arabic round, and their order too in lines that have mostly such.
std::vector<int> drawnOrder(const QString& text)
{
    enum class Way { Either, Rightward, Leftward };
    struct Run
    {
        int start;
        int end;
        Way way;
    };
    const auto wayOf = [](QChar character) {
        if (isLeftward(character.unicode()))
            return Way::Leftward;
        const QChar::Direction direction = character.direction();
        const bool isNumber = direction == QChar::DirEN || direction == QChar::DirAN;
        return direction == QChar::DirL || isNumber ? Way::Rightward : Way::Either;
    };

    std::vector<int> order(text.size());
    std::iota(order.begin(), order.end(), 0);
    if (std::ranges::none_of(text, [](QChar each) { return isLeftward(each.unicode()); }))
        return order;
    for (int start = 0, end = 0; start < text.size(); start = end + 2) {
        const auto feed = text.indexOf(u"\r\n", start);
        end = feed < 0 ? int(text.size()) : int(feed);
        std::vector<Run> runs;
        for (int at = start; at < end; ++at) {
            if (runs.empty() || runs.back().way != wayOf(text[at]))
                runs.push_back({at, at, wayOf(text[at])});
            runs.back().end = at + 1;
        }
        const auto leftward = std::ranges::count(runs, Way::Leftward, &Run::way);
        const bool isLeftwardLine =
            leftward > 0 && leftward >= std::ranges::count(runs, Way::Rightward, &Run::way);
        Way way = isLeftwardLine ? Way::Leftward : Way::Rightward;
        // Which turns round those runs that are not.
        if (isLeftwardLine)
            std::reverse(order.begin() + start, order.begin() + end);
        for (const Run& run : runs) {
            way = run.way == Way::Either ? way : run.way;
            const auto place = order.begin() + (isLeftwardLine ? start + end - run.end : run.start);
            if ((way == Way::Leftward) != isLeftwardLine)
                std::reverse(place, place + run.end - run.start);
        }
    }
    return order;
}

std::vector<Unit> unitsOf(const QString& text)
{
    std::vector<Unit> units;
    units.reserve(text.size());
    for (const int at : drawnOrder(text)) {
        const bool isPair = text[at].isHighSurrogate() && at + 1 < text.size();
        const bool isSize = at > 0 && isSizeOf(text[at - 1].unicode(), text[at].unicode());
        if (isBlank(text, at) || text[at].isLowSurrogate() || isSize)
            continue;
        append(units,
               {.character = isPair ? QChar::surrogateToUcs4(text[at], text[at + 1]) : text[at].unicode(),
                .code = text[at].unicode(),
                .source = at});
    }
    return units;
}

std::vector<Unit> unitsOf(const std::vector<PrintedLetter>& letters)
{
    std::vector<Unit> units;
    units.reserve(letters.size());
    for (int index = 0; index < int(letters.size()); ++index)
        append(units, {letters[index].character, letters[index].code, letters[index].font, index,
                       letters[index].box});
    return units;
}

/// What has no partner between two that do, on both sides.
struct Gap
{
    std::span<const Unit> mine;
    std::span<Unit> theirs;
    const Unit* before; ///< the last of mine that has a partner; null at the start
    const Unit* after;  ///< the next one; null at the end
};

std::vector<Gap> gapsIn(std::span<const Unit> mine, std::span<Unit> theirs, const std::vector<int>& shared)
{
    std::vector<Gap> gaps;
    for (size_t at = 0, other = 0; at <= mine.size(); ++at) {
        size_t end = at;
        while (end < mine.size() && shared[end] < 0)
            ++end;
        const size_t otherEnd = end < mine.size() ? size_t(shared[end]) : theirs.size();
        if (end > at || otherEnd > other)
            gaps.push_back({mine.subspan(at, end - at), theirs.subspan(other, otherEnd - other),
                            at > 0 ? &mine[at - 1] : nullptr, end < mine.size() ? &mine[end] : nullptr});
        at = end;
        other = otherEnd + 1;
    }
    return gaps;
}

bool areSame(const Unit& unit, const Unit& letter)
{
    return unit.character == letter.character || unit.code == letter.code;
}

/// Empty if they differ too much.
std::vector<int> sharedSequenceOf(std::span<const Unit> mine, std::span<const Unit> theirs)
{
    constexpr int mostDifferences = 2000;
    return sharedSequence(int(mine.size()), int(theirs.size()), mostDifferences,
                          [&](int at, int other) { return areSame(mine[at], theirs[other]); });
}

/// A page may show much that the text lacks, or the other way round, as hidden layers are. Then they are laid
/// beside each other from phrase to phrase, and only what lies between two is lost if it differs too much.
std::vector<int> sharedPieces(std::span<const Unit> mine, std::span<Unit> theirs)
{
    const auto lettersOf = [](std::span<const Unit> units) {
        QString letters;
        for (const Unit& unit : units)
            letters += QChar(char16_t(unit.character));
        return letters;
    };
    std::vector<int> shared = sharedPhrases(lettersOf(mine), lettersOf(theirs));
    for (const Gap& gap : gapsIn(mine, theirs, shared)) {
        const std::vector<int> piece = sharedSequenceOf(gap.mine, gap.theirs);
        const auto start = gap.mine.data() - mine.data(), otherStart = gap.theirs.data() - theirs.data();
        for (size_t at = 0; at < piece.size(); ++at)
            shared[start + at] = piece[at] < 0 ? -1 : int(otherStart) + piece[at];
    }
    return shared;
}

/// The page may have more than the text, such as a head that is drawn twice. A letter that finds its like
/// there belongs to those that follow it.
std::vector<int> sharedUnits(std::span<const Unit> mine, std::span<Unit> theirs)
{
    std::vector<int> shared = sharedSequenceOf(mine, theirs);
    if (shared.empty())
        shared = sharedPieces(mine, theirs);
    for (int at = int(shared.size()) - 2; at >= 0; --at) {
        const int partner = shared[at], beforeNext = shared[at + 1] - 1;
        const bool isAlone = at == 0 || shared[at - 1] != partner - 1;
        if (partner >= 0 && partner < beforeNext && isAlone && areSame(mine[at], theirs[beforeNext]))
            shared[at] = beforeNext;
    }
    return shared;
}

/// What stands between the same neighbours is the same under other names. It may be more on one side, as
/// ligatures are.
void pairUnderOtherNames(const Gap& gap, std::vector<LetterPair>& pairs)
{
    constexpr size_t longestLigature = 3;
    const size_t count = gap.mine.size(), otherCount = gap.theirs.size();
    const auto [least, most] = std::minmax(count, otherCount);
    if (most > longestLigature * least)
        return;
    for (size_t step = 0; step < most; ++step) {
        const size_t other = step * otherCount / most;
        // Those that share a letter, from left to right.
        const size_t first = (other * most + otherCount - 1) / otherCount;
        const size_t end = ((other + 1) * most + otherCount - 1) / otherCount;
        const Unit& letter = gap.theirs[other];
        const double width = letter.box.width() / double(end - first);
        pairs.push_back(
            {gap.mine[step * count / most].source,
             letter.source,
             {letter.box.x() + double(step - first) * width, letter.box.y(), width, letter.box.height()}});
    }
}

/// Letters that the text lacks are read with their neighbours.
void pairWithNeighbours(const Gap& gap, std::vector<LetterPair>& pairs)
{
    for (const Unit& letter : gap.theirs) {
        const bool isInLine =
            gap.before
            && std::abs((&gap.theirs.front() - 1)->box.center().y() - letter.box.center().y())
                   < letter.box.height() / 3;
        if (const Unit* neighbour = isInLine ? gap.before : gap.after)
            pairs.push_back({neighbour->source, letter.source, letter.box});
    }
}

/// A letter and its accent or point may come in either order, if one side has them in lines of their own. So
/// may a line and the note that is printed beside it a little higher, if only one side takes them for level.
void pairSwappedLetters(const std::vector<Gap>& gaps, std::vector<LetterPair>& pairs)
{
    constexpr size_t shortestNote = 3;
    const auto isMark = [](const Unit& unit) {
        const QChar::Category category = QChar::category(unit.character);
        return QChar::isMark(unit.character) || category == QChar::Symbol_Modifier
               || category == QChar::Letter_Modifier;
    };
    for (size_t index = 1; index < gaps.size(); ++index) {
        const Gap &first = gaps[index - 1], &next = gaps[index];
        const bool isMineFirst = first.theirs.empty();
        const auto [mine, theirs] =
            isMineFirst ? std::pair(first.mine, next.theirs) : std::pair(next.mine, first.theirs);
        const bool isAlone = isMineFirst ? next.mine.empty() : first.mine.empty() && next.theirs.empty();
        if (!isAlone || !std::ranges::equal(mine, theirs, {}, &Unit::character, &Unit::character))
            continue;
        const bool isMarkBesideLetter =
            mine.size() == 1 && first.after == next.before && (isMark(mine.front()) || isMark(*first.after));
        if (!isMarkBesideLetter && mine.size() < shortestNote)
            continue;
        for (size_t at = 0; at < mine.size(); ++at)
            pairs.push_back({mine[at].source, theirs[at].source, theirs[at].box});
    }
}

/// Points that stand off their line, and signs that are drawn in one go with others, may come before other
/// letters on one side than on the other.
void pairMovedLetters(const std::vector<Unit>& mine, const std::vector<Unit>& theirs,
                      std::vector<LetterPair>& pairs)
{
    constexpr int reach = 100; // about a line
    std::set<int> characters, letters;
    for (const LetterPair& pair : pairs) {
        characters.insert(pair.character);
        letters.insert(pair.letter);
    }
    for (int at = 0; at < int(mine.size()); ++at) {
        if (characters.contains(mine[at].source))
            continue;
        const auto isSame = [&](int other) {
            return other >= 0 && other < int(theirs.size()) && theirs[other].character == mine[at].character
                   && !letters.contains(theirs[other].source);
        };
        for (int distance = 0; distance < reach; ++distance) {
            if (const int other = isSame(at - distance) ? at - distance : at + distance; isSame(other)) {
                letters.insert(theirs[other].source);
                pairs.push_back({mine[at].source, theirs[other].source, theirs[other].box});
                break;
            }
        }
    }
}

/// Qt Pdf leaves out a letter whose code is that of the blank beside it, though in another font. So what is
/// seen where the text has nothing but a blank takes its place.
void pairWithBlanks(const std::vector<Gap>& gaps, const QString& text, std::vector<LetterPair>& pairs)
{
    std::set<int> known;
    for (const LetterPair& pair : pairs)
        known.insert(pair.letter);
    for (const auto& [mine, theirs, before, after] : gaps) {
        if (!mine.empty() || theirs.size() != 1 || !before || !after || known.contains(theirs.front().source))
            continue;
        const Unit& letter = theirs.front();
        const QRectF left = (&letter - 1)->box, right = (&letter + 1)->box;
        const QPointF middle = letter.box.center();
        // Fonts for formulas may have other signs under the names of commas and the like.
        const auto isInWordOfSameFont = [&](const Unit& other) {
            return other.font == letter.font && QChar::isLetter(other.character);
        };
        const bool isOfText = isInWordOfSameFont(*(&letter - 1)) || isInWordOfSameFont(*(&letter + 1));
        const bool isSeen = QChar::isLetterOrNumber(letter.character)
                            || (QChar::isPunct(letter.character) && isOfText)
                            || QChar::category(letter.character) == QChar::Symbol_Math;
        if (!isSeen || letter.character == letter.code || middle.x() < left.right()
            || middle.x() > right.left() || middle.y() < left.top() || middle.y() > left.bottom())
            continue;
        const std::array beside{before->source + 1, after->source - 1, before->source - 1, after->source + 1};
        const auto blank = std::ranges::find_if(
            beside, [&](int at) { return at >= 0 && at < text.size() && text[at] == u' '; });
        if (blank != beside.end())
            pairs.push_back({*blank, letter.source, letter.box});
    }
}

bool isSign(char32_t character)
{
    const QChar::Category category = QChar::category(character);
    return !fillsSquare(character)
           && (category == QChar::Symbol_Math || category == QChar::Symbol_Other
               || category == QChar::Punctuation_Open || category == QChar::Punctuation_Close);
}

/// Whether Qt Pdf may have left out a sign for its code. One that is drawn twice to look bold is known.
bool mayBeHidden(const Unit& letter)
{
    const bool isNamed = letter.character != 0 && letter.character != letter.code;
    const auto isRedrawn = [&](const Unit& neighbour) {
        return letter.character == neighbour.character
               && std::abs(letter.box.left() - neighbour.box.left()) < letter.box.width() / 4;
    };
    return letter.code != 0 && letter.code <= U' ' && !letter.box.isEmpty()
           && !(isNamed
                && (!isSign(letter.character) || isRedrawn(*(&letter - 1)) || isRedrawn(*(&letter + 1))));
}

bool standsBehind(const Unit& letter, const Unit& before)
{
    return std::abs(letter.box.left() - before.box.right()) < before.box.height() / 6
           && std::abs(letter.box.center().y() - before.box.center().y()) < before.box.height() / 2;
}

/// Of the signs that TeX's fonts have under the codes of blanks and hyphens, Qt Pdf has a blank at most.
/// Those that are drawn by themselves, as large brackets are, leave the end of a line behind. Several of the
/// same side by side, as in "((", share a blank. What has none is read with the character before it.
void pairHiddenSigns(const std::vector<Gap>& gaps, const QString& text, std::vector<LetterPair>& pairs)
{
    for (const Gap& gap : gaps) {
        if (!gap.mine.empty() || !gap.before || !gap.after)
            continue;
        qsizetype next = gap.before->source + 1;
        const Unit* last = nullptr;
        for (const Unit& letter : gap.theirs) {
            if (!mayBeHidden(letter) || std::ranges::count(pairs, letter.source, &LetterPair::letter) > 0)
                continue;
            const QStringView rest = QStringView(text).sliced(next, std::max(gap.after->source - next, 0LL));
            const qsizetype blank = rest.indexOf(u' '), place = blank < 0 ? rest.indexOf(u'\r') : blank;
            const bool isRepeated =
                last && last->code == letter.code && last->box.right() < letter.box.left() + 1;
            const bool isExtra = place < 0 && !isRepeated;
            if (isExtra && (!isSign(letter.character) || !standsBehind(letter, *(&letter - 1))))
                break;
            next += place + 1; // or nothing
            pairs.push_back({int(next - 1), letter.source, letter.box, isExtra});
            last = &letter;
        }
    }
}

bool isShared(int partner)
{
    return partner >= 0;
}

/// Not counting the points of a plot, which may be thousands, and have another name in their font.
bool haveMuchInCommon(const std::vector<Unit>& mine, const std::vector<Unit>& theirs,
                      const std::vector<int>& shared)
{
    constexpr double leastShared = 0.3;
    const auto isPlotted = [](const Unit& unit) {
        return QChar::category(unit.character) == QChar::Symbol_Other;
    };
    const auto count = std::min(mine.size() - std::ranges::count_if(mine, isPlotted), theirs.size());
    return !shared.empty() && double(std::ranges::count_if(shared, isShared)) >= leastShared * double(count);
}

} // namespace

bool isBlank(const QString& text, int at)
{
    const auto isLineEnd = [&](int first) {
        return first >= 0 && first + 1 < text.size() && text[first] == u'\r' && text[first + 1] == u'\n';
    };
    return text[at] == u' ' || isLineEnd(at) || isLineEnd(at - 1);
}

std::vector<LetterPair> pairsOf(const QString& text, const std::vector<PrintedLetter>& letters)
{
    const std::vector<Unit> mine = unitsOf(text);
    std::vector<Unit> theirs = unitsOf(letters);
    const std::vector<int> shared = sharedUnits(mine, theirs);
    if (!haveMuchInCommon(mine, theirs, shared))
        return {};
    std::vector<LetterPair> pairs;
    pairs.reserve(theirs.size());
    size_t names = 0;
    for (size_t at = 0; at < mine.size(); ++at) {
        if (!isShared(shared[at]))
            continue;
        const Unit& letter = theirs[shared[at]];
        pairs.push_back({mine[at].source, letter.source, letter.box});
        names += mine[at].character == letter.character ? 1 : 0;
    }
    // A few files number their letters as they come up. The text has nothing but those numbers, and not all.
    const bool isNumbered = names < pairs.size() / 2;
    const std::vector<Gap> gaps = gapsIn(mine, theirs, shared);
    for (const Gap& gap : gaps) {
        if (!gap.mine.empty() && !gap.theirs.empty())
            pairUnderOtherNames(gap, pairs);
        else if (isNumbered)
            pairWithNeighbours(gap, pairs);
    }
    pairSwappedLetters(gaps, pairs);
    if (std::ranges::any_of(mine, isLeftward, &Unit::character))
        pairMovedLetters(mine, theirs, pairs);
    pairWithBlanks(gaps, text, pairs);
    pairHiddenSigns(gaps, text, pairs);
    if (isNumbered)
        stableSort(pairs, {}, &LetterPair::letter);
    return pairs;
}

} // namespace formats
