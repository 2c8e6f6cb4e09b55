#include "formats/pdf/LetterPlaces.h"

#include "formats/pdf/MovedText.h"
#include "formats/pdf/ReadingOrder.h"
#include "formats/pdf/SingleLetters.h"
#include "formats/pdf/Spelling.h"

#include <QRegularExpression>

#include <algorithm>
#include <cmath>
#include <span>

namespace formats {
namespace {

using Letters = std::vector<PrintedLetters::Letter>;

/// Two texts are told to be of the same page by this share of the shorter one.
constexpr double leastShared = 0.95;

/// A character as both sides spell it: a ligature is several, and an accented letter the bare one.
struct Unit
{
    char32_t character = 0;
    int source = 0; ///< among the characters of its side
    QRectF box;
};

/// Qt Pdf knows but 16 bits of some characters, such as the letters of formulas.
char32_t asQtPdfKnows(char32_t character)
{
    if (character == brokenWord.unicode() || character == QChar::SoftHyphen || character == u'‐')
        return u'-';
    return character & 0xFFFF;
}

/// One side may have it on its letter, and the other one beside. The points of Hebrew and Arabic stand alone
/// on both.
bool isAccent(char32_t character)
{
    return QChar::isMark(character) && (character < 0x0590 || character >= 0x0700);
}

void appendUnits(std::vector<Unit>& units, char32_t character, int source, const QRectF& box = {})
{
    constexpr char32_t firstAccented = 0xA0;
    character = asQtPdfKnows(character);
    if (character < firstAccented) {
        units.push_back({character, source, box});
        return;
    }
    const size_t first = units.size();
    const bool isArabic = QChar::direction(character) == QChar::DirAL; // whose hamza parts no letter
    const QString parts =
        QString::fromUcs4(&character, 1)
            .normalized(isArabic ? QString::NormalizationForm_KC : QString::NormalizationForm_KD);
    for (const uint part : parts.toUcs4()) {
        if (!isAccent(part) && !QChar::isSpace(part) && part != wordJoiner.unicode())
            units.push_back({part, source, box});
    }
    const double width = box.width() / double(std::max<size_t>(units.size() - first, 1));
    for (size_t index = first; index < units.size(); ++index)
        units[index].box = {box.x() + double(index - first) * width, box.y(), width, box.height()};
}

/// Whether a line ends there. A lone one of these characters is the code of a letter.
bool isLineEnd(const QString& text, int at)
{
    return QStringView(text).sliced(at).startsWith(u"\r\n")
           || (at > 0 && QStringView(text).sliced(at - 1).startsWith(u"\r\n"));
}

std::vector<Unit> unitsOf(const QString& text)
{
    std::vector<Unit> units;
    for (int at = 0; at < text.size(); ++at) {
        if (text[at] == u' ' || isLineEnd(text, at))
            continue;
        const bool isPair = text[at].isHighSurrogate() && at + 1 < text.size();
        appendUnits(units, isPair ? QChar::surrogateToUcs4(text[at], text[at + 1]) : text[at].unicode(), at);
        at += isPair ? 1 : 0;
    }
    return units;
}

/// The share of a stretch that lies outside another.
double shareOutside(double start, double end, double otherStart, double otherEnd)
{
    const double inside = std::min(end, otherEnd) - std::max(start, otherStart);
    return end > start ? 1 - inside / (end - start) : std::max(0., -inside);
}

/// The runs of a page, to be found by their height.
class Runs
{
public:
    explicit Runs(const std::vector<QRectF>& boxes) : m_boxes(boxes), m_bands(bandCount)
    {
        for (size_t run = 0; run < boxes.size(); ++run) {
            for (int band = bandAt(boxes[run].top()); band <= bandAt(boxes[run].bottom()); ++band)
                m_bands[band].push_back(run);
        }
    }

    /// The one that a letter was drawn in; the number of them if there is none. A letter's box is as high as
    /// its line, and as wide as it makes room; a run's is that of its ink.
    size_t runOf(const PrintedLetters::Letter& letter) const
    {
        const QRectF& box = letter.box;
        const bool isUpright = letter.quarterTurns % 2 == 0;
        size_t nearest = m_boxes.size();
        double least = 2;
        for (int band = bandAt(box.top()); band <= bandAt(box.bottom()); ++band) {
            for (const size_t run : m_bands[band]) {
                const double distance = isUpright ? distanceBetween(box, m_boxes[run])
                                                  : distanceBetween(turned(box), turned(m_boxes[run]));
                if (distance < least) {
                    nearest = run;
                    least = distance;
                }
            }
        }
        return nearest;
    }

private:
    static constexpr double bandHeight = 20;
    static constexpr int bandCount = 1000;

    static int bandAt(double y) { return int(std::clamp(y / bandHeight, 0., bandCount - 1.)); }

    static double distanceBetween(const QRectF& letter, const QRectF& run)
    {
        const double aside = shareOutside(letter.left(), letter.right(), run.left(), run.right());
        const double above = shareOutside(run.top(), run.bottom(), letter.top(), letter.bottom());
        return aside + above
               + std::abs(run.center().y() - letter.center().y()) / std::max(letter.height(), 1.);
    }

    static QRectF turned(const QRectF& box) { return {box.y(), box.x(), box.height(), box.width()}; }

    const std::vector<QRectF>& m_boxes;
    std::vector<std::vector<size_t>> m_bands;
};

/// How far along its run a letter stands.
double wayAlong(const PrintedLetters::Letter& letter, int quarterTurns)
{
    const QPointF center = letter.box.center();
    return std::array{center.x(), center.y(), -center.x(), -center.y()}[quarterTurns & 3];
}

bool isLeftward(const PrintedLetters::Letter& letter)
{
    const QChar::Direction direction = QChar::direction(letter.character);
    return direction == QChar::DirR || direction == QChar::DirAL;
}

std::vector<Unit> unitsOf(const Letters& letters, const std::vector<QRectF>& boxes)
{
    const Runs runs(boxes);
    std::vector<std::vector<int>> lettersOfRuns(boxes.size() + 1);
    for (int index = 0; index < int(letters.size()); ++index)
        lettersOfRuns[runs.runOf(letters[index])].push_back(index);
    std::vector<Unit> units;
    for (std::vector<int>& members : lettersOfRuns) {
        const int turns = members.empty() ? 0 : letters[members.front()].quarterTurns;
        std::ranges::sort(members, {},
                          [&](int index) { return std::pair(wayAlong(letters[index], turns), index); });
        for (const int index : members)
            appendUnits(units, letters[index].character, index, letters[index].box);
    }
    return units;
}

/// For each of `mine` its partner among `theirs`, or -1: the longest sequence that both have, as Eugene Myers
/// finds it. None at all if the two have little in common.
std::vector<int> sharedUnits(const std::vector<Unit>& mine, const std::vector<Unit>& theirs)
{
    constexpr int mostDifferences = 2000; // the work grows with their square
    const int count = int(mine.size()), otherCount = int(theirs.size());
    const auto follow = [&](int at, int diagonal) {
        while (at < count && at - diagonal < otherCount
               && mine[at].character == theirs[at - diagonal].character)
            ++at;
        return at;
    };

    // How far along `mine` each diagonal is followed with so many differences, from diagonal -n up to n in
    // steps of two.
    std::vector<std::vector<int>> reached{{follow(0, 0)}};
    const auto stepTo = [&](int differences, int index) {
        const std::vector<int>& before = reached[differences - 1];
        const bool isDown = index == 0 || (index < differences && before[index - 1] < before[index]);
        return isDown ? std::pair(before[index], 0) : std::pair(before[index - 1] + 1, 1);
    };
    const auto isDone = [&] {
        const int last = int(reached.size()) - 1, index = count - otherCount + last;
        return index >= 0 && index <= 2 * last && index % 2 == 0 && reached[last][index / 2] >= count;
    };
    while (!isDone()) {
        const int differences = int(reached.size());
        if (differences > mostDifferences)
            return {};
        std::vector<int> next(differences + 1);
        for (int index = 0; index <= differences; ++index)
            next[index] = follow(stepTo(differences, index).first, 2 * index - differences);
        reached.push_back(std::move(next));
    }

    std::vector<int> partners(count, -1);
    int diagonal = count - otherCount, end = count;
    for (int differences = int(reached.size()) - 1; differences >= 0; --differences) {
        const int index = (diagonal + differences) / 2;
        const auto [start, step] = differences > 0 ? stepTo(differences, index) : std::pair(0, 0);
        for (int at = start; at < end; ++at)
            partners[at] = at - diagonal;
        end = start - step;
        diagonal += step ? -1 : 1;
    }
    return partners;
}

/// From top to bottom and from left to right, with a line feed after each row.
std::vector<Unit> unitsByRow(const Letters& letters)
{
    std::vector<int> order(letters.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, [&](int index) { return letters[index].box.center().y(); });
    std::vector<Unit> units;
    for (auto row = order.begin(); row != order.end();) {
        const QRectF& first = letters[*row].box;
        const auto end = std::find_if(row, order.end(), [&](int index) {
            return letters[index].box.center().y() > first.center().y() + first.height() / 2;
        });
        std::sort(row, end, [&](int one, int other) {
            return std::pair(letters[one].box.x(), one) < std::pair(letters[other].box.x(), other);
        });
        for (; row != end; ++row)
            appendUnits(units, letters[*row].character, *row, letters[*row].box);
        units.push_back({.character = U'\n'});
    }
    return units;
}

std::u32string charactersOf(const std::vector<Unit>& units)
{
    std::u32string characters;
    std::ranges::transform(units, std::back_inserter(characters), &Unit::character);
    return characters;
}

/// How the letters of a page lie beside its text.
class Match
{
public:
    Match(const std::vector<Unit>& mine, const PrintedText& text, const Letters& letters)
        : theirs(std::ranges::any_of(letters, isLeftward) ? unitsByRow(letters)
                                                          : unitsOf(letters, text.runs)),
          partners(mine.size()), m_isTaken(theirs.size())
    {
        const bool isMoved = std::ranges::any_of(letters, isLeftward);
        const std::vector<int> shared =
            isMoved ? partnersOfMoved(charactersOf(mine), charactersOf(theirs)) : sharedUnits(mine, theirs);
        for (size_t at = 0; at < shared.size(); ++at) {
            if (shared[at] >= 0)
                pair(at, size_t(shared[at]));
        }
        if (!isMoved)
            pairUnderOtherNames();
        count = std::ranges::count_if(partners, [](const auto& partner) { return !partner.empty(); });
    }

    std::vector<Unit> theirs;
    std::vector<std::span<const Unit>> partners; ///< of each unit of the text
    std::ptrdiff_t count = 0;                    ///< of those that have any

private:
    void pair(size_t mine, size_t first, size_t length = 1)
    {
        partners[mine] = std::span(theirs).subspan(first, length);
        std::fill_n(m_isTaken.begin() + ptrdiff_t(first), length, true);
    }

    /// What stands alone between the same neighbours, as many on one side as on the other, are the same
    /// letters. One alone may be a ligature.
    void pairUnderOtherNames()
    {
        constexpr size_t longestLigature = 3;
        for (size_t at = 0, next = 0; at < partners.size(); ++at) {
            size_t end = at;
            while (end < partners.size() && partners[end].empty())
                ++end;
            const size_t nextTaken =
                end < partners.size() ? size_t(partners[end].data() - theirs.data()) : theirs.size();
            const size_t alone = end - at;
            const size_t othersAlone = std::find(m_isTaken.begin() + ptrdiff_t(next), m_isTaken.end(), true)
                                       - m_isTaken.begin() - next;
            if (alone == 1 && othersAlone > 0 && othersAlone <= longestLigature
                && next + othersAlone == nextTaken)
                pair(at, next, othersAlone);
            else if (alone == othersAlone) {
                for (size_t index = 0; index < alone; ++index)
                    pair(at + index, next + index);
            }
            next = std::min(nextTaken + 1, theirs.size());
            at = end;
        }
    }

    std::vector<bool> m_isTaken; ///< of theirs
};

/// A letter that only one side has, or that two share there, stands where its neighbour in the word does.
void placeBesideNeighbours(PageLetters& page)
{
    const auto follow = [&](int at, int neighbour) {
        const QChar character = page.text[at];
        if (page.letters[at].box.isNull() && !character.isSpace() && character != wordJoiner)
            page.letters[at] = page.letters[neighbour];
    };
    const int count = int(page.letters.size());
    for (int at = 1; at < count; ++at)
        follow(at, at - 1);
    for (int at = count - 2; at >= 0; --at)
        follow(at, at + 1);
}

QString plainName(const QByteArray& font)
{
    static const QRegularExpression subset("^[A-Z]{6}\\+");
    return QString::fromLatin1(font).remove(subset);
}

} // namespace

PageLetters withPlaces(const PrintedText& text, const PrintedLetters& printed)
{
    PageLetters page{.text = text.characters};
    const std::vector<Unit> mine = unitsOf(text.characters);
    const Match match(mine, text, printed.letters);
    if (mine.empty()
        || double(match.count) < leastShared * double(std::min(mine.size(), match.theirs.size())))
        return page;

    page.letters.resize(page.text.size());
    std::vector<QString> spelling(page.text.size());
    for (size_t index = 0; index < mine.size(); ++index) {
        const int at = mine[index].source;
        int last = -1;
        for (const Unit& unit : match.partners[index]) {
            const PrintedLetters::Letter& source = printed.letters[unit.source];
            page.letters[at] = {page.letters[at].box | unit.box, source.font, source.size,
                                source.quarterTurns};
            if (std::exchange(last, unit.source) != unit.source)
                spelling[at] += QString::fromUcs4(&source.character, 1);
        }
    }
    correctSpelling(page, spelling);
    placeSingleLetters(page, text.runs);
    placeBesideNeighbours(page);
    std::ranges::transform(printed.fonts, std::back_inserter(page.fonts), plainName);
    mendBrackets(page);
    return page;
}

} // namespace formats
