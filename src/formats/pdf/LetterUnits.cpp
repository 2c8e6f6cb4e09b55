/*
 * Turns a page's text, and the letters printed on it, into lists of units that can be compared.
 * Both sides pass through appendUnits, which folds characters that the two may spell differently
 * and drops accents and spaces, while each unit keeps the index of its source. Printed letters
 * come in one of two orders: unitsOf sorts them into the runs they were drawn in, found by the
 * class Runs, and unitsByRow sorts them by height and then from left to right. The remaining
 * functions judge whether units are neighbours and which characters of the text are blank.
 */
#include "formats/pdf/LetterUnits.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <span>

namespace formats {
namespace {

using Letters = std::vector<PrintedLetters::Letter>;

/// Qt Pdf knows but 16 bits of some characters, such as the letters of formulas.
char32_t asQtPdfKnows(char32_t character)
{
    // Several hyphens become one, so that a word broken at a line's end compares alike on both
    // sides.
    if (character == brokenWord.unicode() || character == QChar::SoftHyphen || character == u'‐')
        return u'-';
    // The mask leaves characters below 0x10000 as they are; U+1D44E becomes 0xD44E.
    return character == u'ı' ? u'i' : character & 0xFFFF;
}

/// One side may have it on its letter, and the other one beside. The points of Hebrew and Arabic stand alone
/// on both.
bool isAccent(char32_t character)
{
    return QChar::isMark(character) && !isPoint(character);
}

// Adds the units of one character, which may be none, one or several. An é gives e alone, and the
// ligature ﬁ gives f and i, each with half of the box.
void appendUnits(std::vector<LetterUnit>& units, char32_t character, int source, const QRectF& box = {})
{
    constexpr char32_t firstAccented = 0xA0;
    character = asQtPdfKnows(character);
    if (character < firstAccented) {
        units.push_back({character, source, box});
        return;
    }
    const size_t first = units.size();
    const bool isArabic = QChar::direction(character) == QChar::DirAL; // whose hamza parts no letter
    // Form KC undoes ligatures but keeps a hamza composed with its letter, where KD would split it
    // off as a mark.
    const QString parts =
        QString::fromUcs4(&character, 1)
            .normalized(isArabic ? QString::NormalizationForm_KC : QString::NormalizationForm_KD);
    for (const uint part : parts.toUcs4()) {
        if (!isAccent(part) && !QChar::isSpace(part) && part != wordJoiner.unicode())
            units.push_back({part, source, box});
    }
    // A no-break space leaves no unit at all, so the divisor is held at 1 or more.
    const double width = box.width() / double(std::max<size_t>(units.size() - first, 1));
    for (size_t index = first; index < units.size(); ++index) {
        // Arabic parts are laid out from the right: of two, the first gets step 1, the right half.
        const size_t step = isArabic ? units.size() - 1 - index : index - first;
        units[index].box = {box.x() + double(step) * width, box.y(), width, box.height()};
    }
}

/// The share of a stretch that lies outside another.
double shareOutside(double start, double end, double otherStart, double otherEnd)
{
    // Negative where the stretches lie apart, so the result goes on growing with the distance: 0
    // to 10 lies 0.4 outside 4 to 20, but 1.5 outside 15 to 20. A stretch without length gives its
    // plain distance, or 0 if it lies within the other.
    const double inside = std::min(end, otherEnd) - std::max(start, otherStart);
    return end > start ? 1 - inside / (end - start) : std::max(0., -inside);
}

/// The runs of a page, to be found by their height.
class Runs
{
public:
    // Keeps a reference to the boxes, which must outlive this object.
    explicit Runs(const std::vector<QRectF>& boxes) : m_boxes(boxes), m_bands(bandCount)
    {
        for (size_t run = 0; run < boxes.size(); ++run) {
            // A run is listed in each band it crosses, as one from 10 to 45 is in bands 0, 1 and
            // 2, so a letter need only look through its own bands. The limit for a band bounds
            // that search; runs beyond it are not listed there.
            for (int band = bandAt(boxes[run].top()); band <= bandAt(boxes[run].bottom()); ++band) {
                if (m_bands[band].size() < mostInBand)
                    m_bands[band].push_back(run);
            }
        }
    }

    /// The one that a letter was drawn in; the number of them if there is none. A letter's box is as high as
    /// its line, and as wide as it makes room; a run's is that of its ink.
    size_t runOf(const PrintedLetters::Letter& letter) const
    {
        // Swaps x and y for letters turned sideways, so that below, left to right is along the
        // line and top to bottom across it. The bands go by height on the page, and so take the
        // box unswapped.
        const auto upright = [isUpright = letter.quarterTurns % 2 == 0](const QRectF& box) {
            return isUpright ? box : QRectF(box.y(), box.x(), box.height(), box.width());
        };
        const QRectF box = upright(letter.box);
        const int lastBand = bandAt(letter.box.bottom());
        size_t nearest = m_boxes.size();
        // A run at a distance of 2 or more is no match, and the letter then gets the number of
        // runs.
        double least = 2;
        for (int band = bandAt(letter.box.top()); band <= lastBand; ++band) {
            for (const size_t run : m_bands[band]) {
                const QRectF other = upright(m_boxes[run]);
                const double offset =
                    std::abs(other.center().y() - box.center().y()) / std::max(box.height(), 1.);
                // The two shares are never negative, so the offset alone already rules this run
                // out.
                if (offset >= least)
                    continue; // as most, which are in other lines
                // Measured against the letter's width here, but against the run's height below, as
                // the letter's box is the taller one.
                const double aside = shareOutside(box.left(), box.right(), other.left(), other.right());
                const double above = shareOutside(other.top(), other.bottom(), box.top(), box.bottom());
                if (const double distance = aside + above + offset; distance < least) {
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
    static constexpr size_t mostInBand = 2000;

    // Heights off the scale fall into the first or last band, so the index is always valid.
    static int bandAt(double y) { return y > 0 ? int(std::min(y / bandHeight, bandCount - 1.)) : 0; }

    const std::vector<QRectF>& m_boxes;
    std::vector<std::vector<size_t>> m_bands;
};

/// How far along its run a letter stands.
double wayAlong(const PrintedLetters::Letter& letter, int quarterTurns)
{
    const QPointF center = letter.box.center();
    // Turned once, a line runs down the page; twice, leftward; three times, upward. The mask also
    // brings -1 to 3.
    return std::array{center.x(), center.y(), -center.x(), -center.y()}[quarterTurns & 3];
}

/// Qt Pdf has the letters of an Arabic ligature in the order of a line that runs rightward. Each has an equal
/// share of its box, unlike its neighbours.
void turnLigatures(std::span<LetterUnit> row)
{
    // For the first pair, at - 2 wraps round to a huge index, which the bounds check answers with
    // false.
    const auto areAsWide = [&](size_t one, size_t other) {
        return other < row.size() && std::abs(row[one].box.width() - row[other].box.width()) < 0.001;
    };
    for (size_t at = 1; at < row.size(); ++at) {
        const char16_t left = char16_t(row[at - 1].character);
        // Sorted from left to right, the alef stands before its lam. They count as a ligature if
        // they touch and are equally wide, while the units on either side have other widths.
        const bool isLigature = row[at].character == U'ل' && QStringView(u"اأإآ").contains(QChar(left))
                                && areAsWide(at, at - 1) && !areAsWide(at, at + 1) && !areAsWide(at, at - 2)
                                && std::abs(row[at - 1].box.right() - row[at].box.left()) < 0.01;
        if (isLigature)
            std::swap(row[at - 1], row[at]);
    }
}

} // namespace

bool areOnOneLine(const LetterUnit& letter, const LetterUnit& next)
{
    // Only the first letter's height sets the tolerance, so the order of arguments matters: at a
    // height of 12, the centres must be less than 4 apart.
    return std::abs(next.box.center().y() - letter.box.center().y()) < letter.box.height() / 3;
}

bool standTogether(const LetterUnit& letter, const LetterUnit& next)
{
    // At a height of 10, the edges may be up to 0.8 apart, as a gap or an overlap.
    return areOnOneLine(letter, next)
           && std::abs(next.box.left() - letter.box.right()) < 0.08 * letter.box.height();
}

bool isBlank(const QString& text, int at)
{
    const auto isLineEnd = [&](int first) {
        return first >= 0 && first + 1 < text.size() && text[first] == u'\r' && text[first + 1] == u'\n';
    };
    // Both halves of a \r\n are blank. A \r or \n by itself is not, and gets a unit.
    return text[at] == u' ' || isLineEnd(at) || isLineEnd(at - 1);
}

std::vector<LetterUnit> unitsOf(const QString& text)
{
    std::vector<LetterUnit> units;
    units.reserve(text.size());
    for (int at = 0; at < text.size(); ++at) {
        if (isBlank(text, at))
            continue;
        const bool isPair = text[at].isHighSurrogate() && at + 1 < text.size();
        appendUnits(units, isPair ? QChar::surrogateToUcs4(text[at], text[at + 1]) : text[at].unicode(), at);
        // Skips the second half of the pair; the source stays the index of the first.
        at += isPair ? 1 : 0;
    }
    return units;
}

std::vector<LetterUnit> unitsOf(const Letters& letters, const std::vector<QRectF>& boxes)
{
    const Runs runs(boxes);
    // The extra list at the end takes the letters without a run.
    std::vector<std::vector<int>> lettersOfRuns(boxes.size() + 1);
    for (int index = 0; index < int(letters.size()); ++index)
        lettersOfRuns[runs.runOf(letters[index])].push_back(index);
    std::vector<LetterUnit> units;
    units.reserve(letters.size());
    for (size_t run = 0; run < lettersOfRuns.size(); ++run) {
        std::vector<int>& members = lettersOfRuns[run];
        const size_t first = units.size();
        const int turns = members.empty() ? 0 : letters[members.front()].quarterTurns;
        // The index settles ties, so letters at the same spot stay in the order they were given.
        std::ranges::sort(members, {},
                          [&](int index) { return std::pair(wayAlong(letters[index], turns), index); });
        for (const int index : members)
            appendUnits(units, letters[index].character, index, letters[index].box);
        // Letters without a run keep the unit's default, as the number of runs would be no valid
        // index.
        for (size_t index = first; index < units.size() && run < boxes.size(); ++index)
            units[index].run = int(run);
    }
    return units;
}

std::vector<LetterUnit> unitsByRow(const Letters& letters)
{
    constexpr double closest = 0.05; // or a letter is drawn twice, to look bold

    std::vector<int> order(letters.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, [&](int index) { return letters[index].box.center().y(); });
    std::vector<LetterUnit> units;
    for (auto row = order.begin(); row != order.end();) {
        const QRectF& first = letters[*row].box;
        // A row reaches half a height below the centre of its topmost letter: with a centre at 100
        // and a height of 12, down to 106. As the order is by height, the first letter beyond that
        // ends the row.
        const auto end = std::find_if(row, order.end(), [&](int index) {
            return letters[index].box.center().y() > first.center().y() + first.height() / 2;
        });
        std::sort(row, end, [&](int one, int other) {
            return std::pair(letters[one].box.x(), one) < std::pair(letters[other].box.x(), other);
        });
        const size_t begin = units.size();
        for (const PrintedLetters::Letter* last = nullptr; row != end; ++row) {
            const PrintedLetters::Letter& letter = letters[*row];
            // Compared with the letter just before, which may be a repeat itself, so a third copy
            // is caught too. At a size of 12, copies are less than 0.6 apart.
            const bool isRepeated = last && last->character == letter.character
                                    && letter.box.left() - last->box.left() < closest * letter.size
                                    && std::abs(letter.box.top() - last->box.top()) < closest * letter.size;
            if (isRepeated)
                units.back().box |= letter.box;
            else
                appendUnits(units, letter.character, *row, letter.box);
            last = &letter;
        }
        // Only this row's units are passed, so no pair is made across two rows.
        turnLigatures(std::span(units).subspan(begin));
        // Marks the end of the row, the last one included, and belongs to no printed letter.
        units.push_back({.character = U'\n'});
    }
    return units;
}

} // namespace formats
