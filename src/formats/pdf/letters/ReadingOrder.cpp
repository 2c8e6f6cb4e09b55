#include "formats/pdf/letters/ReadingOrder.h"

#include "formats/pdf/PageLines.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/letters/Initials.h"
#include "formats/pdf/letters/Spelling.h"
#include "formats/text/VisibleRuns.h"
#include "platform/StableSort.h"

#include <QRegularExpression>

#include <unicode/ubidi.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <numeric>
#include <span>
#include <utility>

namespace formats {
namespace {

/// A letter with the accents or points that belong to it.
struct LetterCluster
{
    std::vector<ReadLetter> letters;
    QRectF box;
    double size = 0;
};

/// What stands side by side, from left to right.
using LetterRow = std::vector<LetterCluster>;

/// Puts letters that stand side by side into rows.
class RowMaker
{
public:
    RowMaker(const PageLetters& page, const std::vector<ReadLetter>& letters)
        : m_page(page), m_letters(letters)
    {}

    std::vector<LetterRow> make()
    {
        std::vector<ReadLetter> letters = m_letters;
        const auto isMark = [this](const ReadLetter& letter) {
            const QChar character = m_page.text[letter.place];
            return character.isMark() && !isIndic(character.unicode());
        };
        // An alef without a width is drawn over its lam, which comes first.
        stableSort(letters, {}, [&](const ReadLetter& letter) {
            return std::tuple(isMark(letter), std::lround(100 * letter.box.left()), letter.box.width());
        });
        const auto marks = std::ranges::find_if(letters, isMark);
        std::for_each(letters.begin(), marks, std::bind_front(&RowMaker::add, this));
        std::ranges::for_each(m_rows, std::bind_front(&RowMaker::joinStrokes, this));
        std::for_each(marks, letters.end(), std::bind_front(&RowMaker::addMark, this));
        for (LetterRow& row : m_rows) {
            for (LetterCluster& cluster : row)
                stableSort(cluster.letters, {}, [this](const ReadLetter& letter) {
                    return m_page.text[letter.place].combiningClass();
                });
        }
        return std::move(m_rows);
    }

private:
    void add(const ReadLetter& base)
    {
        const LetterCluster cluster{{base}, base.box, base.size};
        LetterRow* best = nullptr;
        double most = 0;
        for (LetterRow& row : m_rows) {
            const LetterCluster& last = row.back();
            const double shared =
                std::min(base.box.bottom(), last.box.bottom()) - std::max(base.box.top(), last.box.top());
            // Recognised letters are said to be so tall that lines overlap each other, if they have points.
            if (last.letters.front().turns == base.turns && areLevel(last.box, base.box) && shared > most
                && (shared > base.box.height() / 2 || !base.isRecognised()) && areInLine(last, base)) {
                best = &row;
                most = shared;
            }
        }
        if (best)
            best->push_back(cluster);
        else
            m_rows.push_back({cluster});
    }

    bool areInLine(const LetterCluster& left, const ReadLetter& right) const
    {
        constexpr double widestJustified = 1.5; // a program doesn't stretch the letters themselves
        const double gap = (right.box.left() - left.box.right()) / std::max(left.size, right.size);
        return gap < widestBlank || (gap < widestJustified && !areInColumns(left, right));
    }

    /// Columns may be as close to each other as the words of a justified line. But the page's text has them
    /// in lines of their own, and there is room between the lines above or below too. A page's number may
    /// stand over the first ones.
    bool areInColumns(const LetterCluster& left, const ReadLetter& right) const
    {
        const auto [first, last] = std::minmax(left.letters.front().place, right.place);
        if (!QStringView(m_page.text).sliced(first, last - first).contains(u'\n'))
            return false;
        const double width = widestBlank * std::max(left.size, right.size), reach = 3 * right.box.height();
        const auto isEmpty = [&](const QRectF& room) {
            return std::ranges::none_of(
                m_letters, [&](const ReadLetter& letter) { return room.contains(letter.box.center()); });
        };
        const auto isFree = [&](double start) {
            const double middle = right.box.center().y();
            return isEmpty({start, middle - reach, width, reach}) || isEmpty({start, middle, width, reach});
        };
        return isFree(left.box.right()) || isFree(right.box.left() - width);
    }

    /// Arabic words are made longer by strokes between their letters. Where the file names no character for
    /// them, there is a code that may mean any other.
    void joinStrokes(LetterRow& row) const
    {
        const auto characterOf = [this](const LetterCluster& cluster) {
            return m_page.text[cluster.letters.front().place];
        };
        const auto joins = [&](const LetterCluster& cluster) {
            const QChar::JoiningType type = characterOf(cluster).joiningType();
            return type == QChar::Joining_Dual || type == QChar::Joining_Right;
        };
        const auto isStroke = [&](const LetterCluster& cluster) {
            const QChar character = characterOf(cluster);
            const QChar::Category category = character.category();
            return !runsLeftward(character) && !character.isPunct() && category != QChar::Other_Format
                   && category != QChar::Symbol_Math;
        };
        for (size_t first = 1; first < row.size(); ++first) {
            size_t end = first;
            while (end < row.size() && isStroke(row[end]) && touch(row[end - 1], row[end]))
                ++end;
            if (end == first || end == row.size() || !joins(row[first - 1]) || !touch(row[end - 1], row[end])
                || characterOf(row[end]).joiningType() != QChar::Joining_Dual)
                continue;
            row[end].box.setLeft(row[first].box.left());
            row.erase(row.begin() + std::ptrdiff_t(first), row.begin() + std::ptrdiff_t(end));
        }
    }

    static bool touch(const LetterCluster& left, const LetterCluster& right)
    {
        return right.box.left() - left.box.right() < leastBlank * right.size;
    }

    /// A point stands where its ink is, above or below its letter. Where text was recognised, it takes as
    /// much room as a letter, and follows its own.
    void addMark(const ReadLetter& mark)
    {
        const QPointF place(mark.isRecognised() ? mark.box.right() : mark.box.center().x(),
                            mark.box.center().y());
        LetterCluster* nearest = nullptr;
        double least = 0;
        for (LetterRow& row : m_rows) {
            for (LetterCluster& cluster : row) {
                if (!isVisible(m_page.text[cluster.letters.front().place]))
                    continue; // perhaps the code of another point
                const QPointF way = cluster.box.center() - place;
                const double distance = std::abs(way.x()) + 3 * std::abs(way.y());
                if (!nearest || distance < least) {
                    nearest = &cluster;
                    least = distance;
                }
            }
        }
        if (!nearest)
            return;
        nearest->letters.push_back(mark);
        if (mark.isRecognised())
            nearest->box |= mark.box;
    }

    const PageLetters& m_page;
    const std::vector<ReadLetter>& m_letters;
    std::vector<LetterRow> m_rows;
};

/// In a line that is set tightly. There it counts whether the page's text has a blank.
constexpr double thinnestBlank = 0.06;

bool isBlankInText(const LetterCluster& left, const LetterCluster& right, const PageLetters& page)
{
    const auto [first, second] = std::minmax(left.letters.front().place, right.letters.front().place);
    const QStringView between = QStringView(page.text).sliced(first + 1, std::max(second - first - 1, 0));
    return std::ranges::any_of(between, [](QChar each) { return each.isSpace(); });
}

/// In units of the type's size.
double gapBetween(const LetterCluster& left, const LetterCluster& right)
{
    return (right.box.left() - left.box.right()) / std::max(left.size, right.size);
}

/// How wide most blanks in rows are, in units of the type's size; 0 if there are too few to tell.
double usualBlank(std::span<const LetterRow> rows, const PageLetters& page)
{
    constexpr size_t fewest = 3;
    std::vector<double> gaps;
    for (const LetterRow& row : rows) {
        for (size_t index = 1; index < row.size(); ++index) {
            const double gap = gapBetween(row[index - 1], row[index]);
            if (gap > thinnestBlank && gap < widestBlank && isBlankInText(row[index - 1], row[index], page))
                gaps.push_back(gap);
        }
    }
    return gaps.size() < fewest ? 0 : quantile(gaps, 0.75); // narrower ones may stand within words
}

/// How wide the blank between neighbours in a row is, where it is `usual` that wide; 0 if there is none.
double blankBetween(const LetterCluster& left, const LetterCluster& right, const PageLetters& page,
                    double usual)
{
    const double size = std::max(left.size, right.size), gap = gapBetween(left, right);
    if (gap >= leastBlank)
        return gap * size;
    const auto characterOf = [&](const LetterCluster& cluster) {
        return page.text[cluster.letters.front().place];
    };
    constexpr double leastBesideKaf = 0.04; // whose stroke reaches over the blank before it
    constexpr QStringView kafs = u"\u0643\u06A9\u06AF";
    constexpr QChar tehMarbuta(0x0629); // which only ends words
    const bool isApart =
        kafs.contains(characterOf(left)) ? gap > leastBesideKaf : gap > thinnestBlank && gap > 0.7 * usual;
    const bool isStretched = right.letters.front().isStretched();
    const bool isBlank =
        (isApart || isStretched) && (characterOf(right) == tehMarbuta || isBlankInText(left, right, page));
    return isBlank ? 1.1 * leastBlank * size : 0;
}

bool isBracket(QChar character)
{
    const QChar::Category category = character.category();
    return category == QChar::Punctuation_Open || category == QChar::Punctuation_Close
           || category == QChar::Punctuation_InitialQuote || category == QChar::Punctuation_FinalQuote;
}

/// Lays a row out as if it ran rightward, or in the mirror of a page that runs leftward.
class RowReader
{
public:
    RowReader(const LetterRow& row, const PageLetters& page, double usualBlank, bool isPageLeftward)
        : m_row(row), m_page(page), m_usualBlank(usualBlank), m_isPageLeftward(isPageLeftward)
    {
        const auto count = [&](QChar::Direction direction, QChar::Direction other) {
            return std::ranges::count_if(row, [&](const LetterCluster& cluster) {
                const auto own = characterOf(cluster).direction();
                return own == direction || own == other;
            });
        };
        m_leftward = count(QChar::DirR, QChar::DirAL);
        m_rightward = count(QChar::DirL, QChar::DirL);
        m_isArabic = count(QChar::DirAL, QChar::DirAL) > 0;
    }

    bool hasLeftward() const { return m_leftward > 0; }

    std::vector<ReadLetter> read() const
    {
        std::u16string seen;
        std::vector<std::pair<const LetterCluster*, double>>
            parts; // null for a blank; with the room that it takes
        const double own = usualBlank({&m_row, 1}, m_page), usual = own > 0 ? own : m_usualBlank;
        bool isAfterRightward = false;
        for (size_t index = 0; index < m_row.size(); ++index) {
            const LetterCluster& cluster = m_row[index];
            const QChar character = characterOf(cluster);
            // A number after an English word belongs to it, as in "Linux 6.1".
            if (character.isLetter())
                isAfterRightward = !runsLeftward(character);
            // Which way a bracket is stored says nothing.
            if (character.isDigit())
                seen += isAfterRightward ? u'a' : m_isArabic ? u'\u0660' : character.unicode();
            else
                seen += isBracket(character) ? u'!' : character.unicode();
            parts.emplace_back(&cluster, cluster.box.width());
            if (index + 1 == m_row.size())
                break;
            const LetterCluster& next = m_row[index + 1];
            const double blank = blankBetween(cluster, next, m_page, usual);
            parts.back().second = std::max(next.box.left() - cluster.box.left() - blank, 0.);
            if (blank > 0) {
                seen += u' ';
                parts.emplace_back(nullptr, blank);
            }
        }

        bindBrackets(seen);
        double x = m_isPageLeftward ? -m_row.back().box.right() : m_row.front().box.left();
        std::vector<ReadLetter> letters;
        for (const int at : order(seen)) {
            const auto& [cluster, width] = parts[at];
            QRectF box = cluster ? QRectF(x, cluster->box.y(), width, cluster->box.height()) : QRectF();
            for (ReadLetter letter : cluster ? cluster->letters : std::vector<ReadLetter>()) {
                letter.box = box;
                letter.turns |= m_isPageLeftward ? mirrored : 0;
                letter.isMoved = true;
                letters.push_back(letter);
                box.setLeft(box.right()); // of the points behind it
            }
            x += width;
        }
        return letters;
    }

private:
    QChar characterOf(const LetterCluster& cluster) const
    {
        return m_page.text[cluster.letters.front().place];
    }

    /// What explains a foreign word in its own language goes on from it, with its brackets: "RAM (random
    /// access memory)" amid Hebrew.
    void bindBrackets(std::u16string& seen) const
    {
        static const QRegularExpression rightward(
            R"([A-Za-z][^!\w\x{0590}-\x{08FF}]{0,3}(!)(?! )[^!\x{0590}-\x{08FF}]*[A-Za-z][^!\x{0590}-\x{08FF}]*(!))");
        static const QRegularExpression leftward(
            R"((!)[^!A-Za-z]*[\x{0590}-\x{08FF}][^!A-Za-z]*(?<! )(!)[^!\w\x{0590}-\x{08FF}]{0,3}[\x{0590}-\x{08FF}])");
        const bool isLeftward = isReadLeftward();
        const auto found = (isLeftward ? rightward : leftward).globalMatch(QString::fromStdU16String(seen));
        for (const QRegularExpressionMatch& match : found) {
            for (const int bracket : {1, 2})
                seen[size_t(match.capturedStart(bracket))] = isLeftward ? u'a' : u'\u05D0';
        }
    }

    /// Whether a foreign word names what follows it, as in "Arabic: بسم". If the row ran leftward, the colon
    /// would stand on the word's left.
    bool beginsWithLabel() const
    {
        const auto isLetter = [this](const LetterCluster& cluster) {
            return characterOf(cluster).isLetter();
        };
        const auto runs = [this](const LetterCluster& cluster) { return runsLeftward(characterOf(cluster)); };
        const auto colon = std::ranges::find(
            m_row, u':', [this](const LetterCluster& cluster) { return characterOf(cluster).unicode(); });
        if (colon == m_row.begin() || colon == m_row.end() || !isLetter(*std::prev(colon))
            || std::any_of(m_row.begin(), colon, runs))
            return false;
        const auto next = std::find_if(colon, m_row.end(), isLetter);
        return next != m_row.end() && runs(*next) && gapBetween(*colon, *std::next(colon)) >= leastBlank;
    }

    /// A row without any letter that runs leftward may end a sentence of those. Its full stop is on the left.
    bool isReadLeftward() const
    {
        if (beginsWithLabel())
            return false;
        return hasLeftward()
                   ? m_isPageLeftward || m_leftward > m_rightward
                   : m_isPageLeftward && QStringView(u".,;:!?)").contains(characterOf(m_row.front()));
    }

    /// The characters of `seen`, which stand from left to right, as they are read, and whether they run
    /// leftward.
    std::vector<int> order(const std::u16string& seen) const
    {
        UErrorCode error = U_ZERO_ERROR;
        const std::unique_ptr<UBiDi, decltype(&ubidi_close)> bidi(ubidi_open(), ubidi_close);
        ubidi_setReorderingMode(bidi.get(), UBIDI_REORDER_INVERSE_LIKE_DIRECT);
        ubidi_setPara(bidi.get(), seen.data(), int(seen.size()), isReadLeftward() ? 1 : 0, nullptr, &error);
        std::vector<int> places(seen.size());
        ubidi_getVisualMap(bidi.get(), places.data(), &error);
        if (U_FAILURE(error))
            std::iota(places.begin(), places.end(), 0);
        return places;
    }

    const LetterRow& m_row;
    const PageLetters& m_page;
    const double m_usualBlank; ///< on the page
    const bool m_isPageLeftward;
    std::ptrdiff_t m_leftward = 0;
    std::ptrdiff_t m_rightward = 0;
    bool m_isArabic = false; ///< where a sign of percent stands on a number's left
};

/// Most files draw what is above a sum before its sign.
void putSignsFirst(std::vector<ReadLetter>& letters, const std::vector<Limits>& all)
{
    for (const Limits& limits : all) {
        const auto find = [&](int place) {
            return std::ranges::lower_bound(letters, place, {}, &ReadLetter::place);
        };
        const auto above = find(limits.above.start), sign = find(limits.sign.start);
        if (limits.above.length() > 0 && above < sign)
            std::rotate(above, sign, std::max(sign, find(limits.sign.end)));
    }
}

/// A root's sign that begins a line may come before the end of the line above.
void putRootsBeforeTheirNumbers(std::vector<ReadLetter>& letters, const std::vector<Covered>& all)
{
    for (const Covered& covered : all) {
        const auto sign = std::ranges::find(letters, covered.root, &ReadLetter::place);
        const auto number = std::ranges::find(letters, covered.start, &ReadLetter::place);
        if (sign < number && number != letters.end())
            std::rotate(sign, std::next(sign), number);
    }
}

/// Some files draw both sides of a fraction in turns, or the text has something else between them.
void partFractions(std::vector<ReadLetter>& letters, const std::vector<Fraction>& all)
{
    for (const Fraction& fraction : all) {
        const auto isWithin = [extent = fraction.extent()](const ReadLetter& letter) {
            return extent.contains(letter.place);
        };
        const auto rank = [&](const ReadLetter& letter) {
            return fraction.above.holds(letter.place) ? 0 : fraction.below.holds(letter.place) ? 1 : 2;
        };
        const auto first = std::ranges::find_if(letters, isWithin);
        std::span whole(first, std::find_if_not(first, letters.end(), isWithin));
        stableSort(whole, {}, rank);
    }
}

/// Puts the number of an item before its formula, which was drawn first.
void placeLateNumbers(std::vector<ReadLetter>& letters, const std::vector<TextExtent>& all)
{
    for (const TextExtent number : all) {
        const auto isOfNumber = [&](const ReadLetter& letter) { return number.contains(letter.place); };
        const auto start = std::ranges::find_if(letters, isOfNumber);
        const auto end = std::find_if_not(start, letters.end(), isOfNumber);
        if (start == end)
            continue;
        const ReadLetter& last = *std::prev(end);
        const auto isOfFormula = [&](const ReadLetter& letter) {
            return letter.box.center().x() > last.box.right()
                   && std::abs(letter.foot - last.foot) < last.size;
        };
        std::rotate(std::find_if_not(std::reverse_iterator(start), letters.rend(), isOfFormula).base(), start,
                    end);
    }
}

/// Office programs draw the signs of another font before or after the words around them. Puts them between
/// those, so that the room for them passes for no gap.
void placeSigns(std::vector<ReadLetter>& letters, const PageLetters& page)
{
    const auto areApart = [](const ReadLetter& one, const ReadLetter& next) {
        return one.turns != next.turns || std::abs(one.foot - next.foot) > 0.01 * one.size;
    };
    const auto goesBack = [](const ReadLetter& one, const ReadLetter& next) {
        return one.font != next.font && one.box.left() > next.box.right();
    };
    for (auto end = letters.begin(); end != letters.end();) {
        const auto begin = end;
        end = std::adjacent_find(begin, letters.end(), areApart);
        end += end == letters.end() ? 0 : 1;
        if (std::adjacent_find(begin, end, goesBack) == end)
            continue;
        const std::vector<ReadLetter> sorted = fromTheLeft({begin, end}, page);
        // The numbers of lines may be drawn after them, too.
        if (!sorted.empty() && sorted.front().place == begin->place)
            std::ranges::copy(sorted, begin);
    }
}

/// Recognised Arabic is drawn word by word from the right, so Qt Pdf may take several lines for one, and have
/// the last of them first.
void turnClimbingRows(std::vector<std::vector<ReadLetter>>& rows)
{
    const auto climbs = [](const std::vector<ReadLetter>& row, const std::vector<ReadLetter>& next) {
        constexpr double mostPitch = 2;
        const QRectF box = row.front().box | row.back().box, above = next.front().box | next.back().box;
        const double step = box.center().y() - above.center().y();
        return row.front().isRecognised() && next.front().isRecognised() && shareColumn(box, above)
               && step > box.height() / 2 && step < mostPitch * box.height();
    };
    for (auto end = rows.begin(); end != rows.end();) {
        const auto first = end;
        end = std::adjacent_find(first, rows.end(), std::not_fn(climbs));
        end += end == rows.end() ? 0 : 1;
        std::reverse(first, end);
    }
}

} // namespace

std::vector<ReadLetter> fromTheLeft(std::span<const ReadLetter> letters, const PageLetters& page)
{
    constexpr double mostOverlap = 0.3; // of the narrower letter
    std::vector<std::span<const ReadLetter>> clusters;
    for (auto end = letters.begin(); end != letters.end();) {
        const auto begin = end;
        end = std::find_if_not(std::next(begin), letters.end(),
                               [&](const ReadLetter& letter) { return page.text[letter.place].isMark(); });
        clusters.emplace_back(begin, end);
    }
    const auto boxOf = [](std::span<const ReadLetter> cluster) { return cluster.front().box; };
    stableSort(clusters, {}, [&](const auto& cluster) { return boxOf(cluster).left(); });
    const auto collide = [&](const auto& cluster, const auto& next) {
        const double narrower = std::min(boxOf(cluster).width(), boxOf(next).width());
        return cluster.data() + cluster.size() != next.data()
               && boxOf(cluster).right() - boxOf(next).left() > mostOverlap * narrower;
    };
    std::vector<ReadLetter> sorted;
    if (std::ranges::adjacent_find(clusters, collide) == clusters.end()) {
        for (const std::span<const ReadLetter> cluster : clusters)
            sorted.insert(sorted.end(), cluster.begin(), cluster.end());
    }
    return sorted;
}

std::vector<ReadLetter> inReadingOrder(const PageLetters& page)
{
    std::vector<ReadLetter> letters;
    letters.reserve(page.letters.size());
    for (int place = 0; const Letter& letter : uprighted(page)) {
        if (!letter.box.isNull())
            letters.push_back({letter, place});
        ++place;
    }
    putSignsFirst(letters, page.limits);
    putRootsBeforeTheirNumbers(letters, page.covered);
    partFractions(letters, page.fractions);
    placeLateNumbers(letters, page.lateNumbers);
    int leftward = 0, rightward = 0;
    for (const ReadLetter& letter : letters) {
        leftward += runsLeftward(page.text[letter.place]) ? 1 : 0;
        rightward += page.text[letter.place].direction() == QChar::DirL ? 1 : 0;
    }
    if (leftward == 0 && page.slant == 0) {
        placeSigns(letters, page);
        placeInitials(letters, page);
        placeRecognisedInitials(letters, page);
        return letters;
    }

    std::vector<std::vector<ReadLetter>> parts; // each is read as a whole
    const std::vector<LetterRow> rows = RowMaker(page, letters).make();
    const double blank = usualBlank(rows, page);
    for (const LetterRow& row : rows) {
        const RowReader reader(row, page, blank, leftward > rightward);
        if (leftward > rightward || reader.hasLeftward() || page.slant != 0) {
            parts.push_back(reader.read());
            continue;
        }
        for (const LetterCluster& cluster : row) {
            for (const ReadLetter& letter : cluster.letters)
                parts.push_back({letter});
        }
    }
    std::ranges::sort(parts, {}, [](std::vector<ReadLetter> part) {
        const auto middle = part.begin() + std::ssize(part) / 2; // some may be drawn later
        std::ranges::nth_element(part, middle, {}, &ReadLetter::place);
        return middle->place;
    });
    turnClimbingRows(parts);
    letters.clear();
    for (const std::vector<ReadLetter>& part : parts)
        letters.insert(letters.end(), part.begin(), part.end());
    placeRecognisedInitials(letters, page);
    return letters;
}

void mendBrackets(PageLetters& page)
{
    if (std::ranges::none_of(page.text, runsLeftward))
        return;
    const std::vector<ReadLetter> letters = inReadingOrder(page);
    const auto isApart = [&](size_t before, size_t after) {
        return before >= letters.size() || after >= letters.size()
               || std::abs(letters[after].box.left() - letters[before].box.right())
                      >= leastBlank * letters[after].size;
    };
    int depth = 0;
    for (size_t index = 0; index < letters.size(); ++index) {
        const QChar character = page.text[letters[index].place];
        if (!letters[index].isMoved || !isBracket(character) || !character.hasMirrored())
            continue;
        const bool isAfterBlank = isApart(index - 1, index), isBeforeBlank = isApart(index, index + 1);
        const bool opens = isAfterBlank == isBeforeBlank ? depth == 0 : isAfterBlank;
        depth = opens ? depth + 1 : std::max(depth - 1, 0);
        const bool isStoredAsOpening = character.category() == QChar::Punctuation_Open
                                       || character.category() == QChar::Punctuation_InitialQuote;
        if (opens != isStoredAsOpening)
            page.text[letters[index].place] = character.mirroredChar();
    }
}

} // namespace formats
