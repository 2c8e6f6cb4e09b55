/*
 * Groups the letters of a page into rows of clusters, and measures the blanks between neighbours
 * in a row. rowsOf hands its letters to a RowMaker, which sorts them, builds rows from the base
 * letters, takes out the strokes that lengthen Arabic words and only then hangs the marks on their
 * nearest clusters. Boxes say where a letter stands, while its place leads to its character in the
 * page's text. usualBlank finds a typical blank over many rows, and blankBetween needs that figure
 * to settle narrow gaps, for which it also asks the text.
 */
#include "formats/pdf/LetterRows.h"

#include "platform/StableSort.h"

#include <algorithm>
#include <functional>

namespace formats {
namespace {

/// Puts letters that stand side by side into rows.
class RowMaker
{
public:
    RowMaker(const PageLetters& page, double widestGap) : m_page(page), m_widestGap(widestGap) {}

    std::vector<LetterRow> rowsOf(std::vector<ReadLetter> letters)
    {
        const auto isMark = [this](const ReadLetter& letter) { return m_page.text[letter.place].isMark(); };
        // An alef without a width is drawn over its lam, which comes first.
        stableSort(letters, {}, [&](const ReadLetter& letter) {
            // Marks go to the end, so that the list can be split in two. Left edges count in
            // hundredths: 10.001 and 10.004 both give 1000, and then the narrower letter goes
            // first.
            return std::tuple(isMark(letter), std::lround(100 * letter.box.left()), letter.box.width());
        });
        const auto marks = std::ranges::find_if(letters, isMark);
        std::for_each(letters.begin(), marks, std::bind_front(&RowMaker::add, this));
        std::ranges::for_each(m_rows, std::bind_front(&RowMaker::joinStrokes, this));
        // Marks come after joinStrokes, so that none is hung on a stroke and erased with it.
        std::for_each(marks, letters.end(), std::bind_front(&RowMaker::addMark, this));
        for (LetterRow& row : m_rows) {
            for (LetterCluster& cluster : row)
                stableSort(cluster.letters, {}, [this](const ReadLetter& letter) {
                    // A base letter has combining class 0 and the sort is stable, so it stays in
                    // front, where letters.front() looks for it. A patah (17) goes before a dagesh
                    // (21).
                    return m_page.text[letter.place].combiningClass();
                });
        }
        // The rows are given away here, so a RowMaker is good for one call.
        return std::move(m_rows);
    }

private:
    void add(const ReadLetter& base)
    {
        const double size = base.size;
        const LetterCluster cluster{{base}, base.box, size};
        LetterRow* best = nullptr;
        double most = 0;
        for (LetterRow& row : m_rows) {
            // Letters arrive by their left edge, so a new one is weighed against the end of each
            // row.
            const LetterCluster& last = row.back();
            // Below 0 where the boxes overlap, which passes as well. With a widest gap of 2 and a
            // size of 10, it must stay under 20.
            const double gap = base.box.left() - last.box.right();
            // The height that both have in common. As `most` starts at 0, boxes that merely touch
            // in height share no row, and of several fitting rows the one with the greatest
            // overlap wins.
            const double shared =
                std::min(base.box.bottom(), last.box.bottom()) - std::max(base.box.top(), last.box.top());
            if (last.letters.front().turns == base.turns && areLevel(last.box, base.box) && shared > most
                && gap < m_widestGap * std::max(size, last.size)) {
                best = &row;
                most = shared;
            }
        }
        if (best)
            best->push_back(cluster);
        else
            m_rows.push_back({cluster});
    }

    /// Arabic words are made longer by strokes between their letters. Where the file names no character for
    /// them, there is a code that may mean any other.
    void joinStrokes(LetterRow& row) const
    {
        const auto characterOf = [this](const LetterCluster& cluster) {
            return m_page.text[cluster.letters.front().place];
        };
        // The letter left of the strokes is read after them and must join to its right, which both
        // types do. The one right of them must join to its left, so below only Joining_Dual will
        // do.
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
            // In a letter, two strokes and a letter, `first` is 1 and `end` is 3: the last
            // letter's box is stretched back over the strokes, and clusters 1 and 2 go. Strokes
            // that end a row stay.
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

    /// A point stands where its ink is, above or below its letter.
    void addMark(const ReadLetter& mark)
    {
        LetterCluster* nearest = nullptr;
        double least = 0;
        for (LetterRow& row : m_rows) {
            for (LetterCluster& cluster : row) {
                // Height counts threefold, to keep a mark in its line: a letter 5 aside and 2 off
                // in height (11) beats one 4 off in height alone (12).
                const double way =
                    wayTo(cluster, mark) + 3 * std::abs(cluster.box.center().y() - mark.box.center().y());
                if (!nearest || way < least) {
                    nearest = &cluster;
                    least = way;
                }
            }
        }
        // Without any base letter there are no rows, and the mark is dropped. The cluster's box
        // stays as it was.
        if (nearest)
            nearest->letters.push_back(mark);
    }

    /// The dot of a shin stands above its right end. A holam may stand above the left end of its letter, and
    /// lean on the next one.
    double wayTo(const LetterCluster& cluster, const ReadLetter& mark) const
    {
        constexpr QChar holam(0x05B9), shinDot(0x05C1), shin(0x05E9);
        const QChar character = m_page.text[mark.place];
        const double middle = mark.box.center().x(), way = std::abs(middle - cluster.box.center().x());
        if (character == shinDot && m_page.text[cluster.letters.front().place] != shin)
            return way + mark.size;
        // Over a box from 10 to 20, a holam at 11 is 4 from the centre but 1 from the left edge,
        // so 1 counts.
        return character == holam ? std::min(way, std::abs(middle - cluster.box.left())) : way;
    }

    const PageLetters& m_page;
    const double m_widestGap;
    std::vector<LetterRow> m_rows;
};

/// In a line that is set tightly. There it counts whether the page's text has a blank.
constexpr double thinnestBlank = 0.06;

bool isBlankInText(const LetterCluster& left, const LetterCluster& right, const PageLetters& page)
{
    // Places fall from left to right where the line runs leftward, hence the ordering. Letters
    // that are neighbours in the text have nothing between them, which gives false.
    const auto [first, second] = std::minmax(left.letters.front().place, right.letters.front().place);
    const QStringView between = QStringView(page.text).sliced(first + 1, std::max(second - first - 1, 0));
    const auto isSpace = [](QChar each) { return each.isSpace(); };
    return std::ranges::any_of(between, isSpace)
           && std::ranges::all_of(between, [&](QChar each) { return isSpace(each) || each.isMark(); });
}

/// In units of the type's size.
double gapBetween(const LetterCluster& left, const LetterCluster& right)
{
    return (right.box.left() - left.box.right()) / std::max(left.size, right.size);
}

} // namespace

std::vector<LetterRow> rowsOf(std::vector<ReadLetter> letters, const PageLetters& page, double widestGap)
{
    return RowMaker(page, widestGap).rowsOf(std::move(letters));
}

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
    if (gaps.size() < fewest)
        return 0;
    // Of 8 gaps this is index 6 by width; of the fewest, 3, it is the widest.
    const auto usual = gaps.begin() + std::ssize(gaps) * 3 / 4; // narrower ones may stand within words
    std::ranges::nth_element(gaps, usual);
    return *usual;
}

double blankBetween(const LetterCluster& left, const LetterCluster& right, const PageLetters& page,
                    double usual)
{
    const double size = std::max(left.size, right.size), gap = gapBetween(left, right);
    if (gap >= leastBlank)
        return gap * size;
    // A `usual` of 0, from too few gaps, leaves thinnestBlank as the limit. With 0.1, the gap must
    // exceed 0.07.
    const bool isBlank = gap > thinnestBlank && gap > 0.7 * usual && isBlankInText(left, right, page);
    // Whatever the gap measures, the result is no narrower than the least blank accepted above.
    return isBlank ? 1.1 * leastBlank * size : 0;
}

} // namespace formats
