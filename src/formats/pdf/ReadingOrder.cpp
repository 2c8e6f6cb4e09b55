/*
 * Lays the letters of a page out in rows and has ICU's bidirectional algorithm, run backwards,
 * turn what stands from left to right into what is read. Rows that need this become one part each,
 * while other rows are broken into single letters; sorting the parts by their places in the text
 * then joins both kinds. A page with neither slant nor leftward letters skips all of this and
 * keeps its order. Mending brackets builds on that result: it walks the letters as read, and
 * writes into the page's text through the place that each letter carries.
 */
#include "formats/pdf/ReadingOrder.h"

#include <unicode/ubidi.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <numeric>

namespace formats {
namespace {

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
        // Counts clusters by their first character alone. Digits, blanks and punctuation belong to
        // neither side, so they don't sway which way the row runs.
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
        // Gets one UTF-16 unit for each entry of `parts`, blanks included, so that an index into
        // one is good for the other. Its characters matter only for their direction: a digit after
        // a Latin letter becomes "a" and so stays with the word, and a bracket becomes a neutral
        // "!".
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
            // The room reaches to the next cluster's left edge, less the blank, so that moved
            // parts still fill the row: with left edges at 10 and 18 and a blank of 3, the cluster
            // takes 5. Overlapping clusters would give a negative width, hence the 0.
            parts.back().second = std::max(next.box.left() - cluster.box.left() - blank, 0.);
            if (blank > 0) {
                seen += u' ';
                parts.emplace_back(nullptr, blank);
            }
        }

        // In the mirror x is negated, so a row from 100 to 500 starts at -500 and grows towards
        // -100.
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

    /// A row without any letter that runs leftward may end a sentence of those. Its full stop is on the left.
    bool isReadLeftward() const
    {
        return hasLeftward()
                   ? m_isPageLeftward || m_leftward > m_rightward
                   : m_isPageLeftward && QStringView(u".,;:!?)").contains(characterOf(m_row.front()));
    }

    /// The characters of `seen`, which stand from left to right, as they are read, and whether they run
    /// leftward.
    std::vector<int> order(const std::u16string& seen) const
    {
        // ICU does nothing once this holds a failure, so one test after the last call is enough.
        UErrorCode error = U_ZERO_ERROR;
        const std::unique_ptr<UBiDi, decltype(&ubidi_close)> bidi(ubidi_open(), ubidi_close);
        // Has to be set before the text is. The input then counts as what is seen and the output
        // as what is read, so the map gives, for each position in reading, the index into `seen`.
        ubidi_setReorderingMode(bidi.get(), UBIDI_REORDER_INVERSE_LIKE_DIRECT);
        ubidi_setPara(bidi.get(), seen.data(), int(seen.size()), isReadLeftward() ? 1 : 0, nullptr, &error);
        std::vector<int> places(seen.size());
        ubidi_getVisualMap(bidi.get(), places.data(), &error);
        // On failure the row stays as it stands, from left to right.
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

/// Whether wide blanks end below each other, as those between two columns do, and not the ones that fill a
/// line.
bool havePartingBlanks(const std::vector<LetterRow>& rows, double slant)
{
    constexpr double slack = 6;
    constexpr int fewest = 5;
    std::map<long, int> ends;
    int count = 0;
    for (const LetterRow& row : rows) {
        for (size_t index = 1; index < row.size(); ++index) {
            const QRectF &left = row[index - 1].box, &right = row[index].box;
            if (right.left() - left.right() < widestBlank * row[index].size)
                continue;
            ++count;
            // Adding the slant brings the blanks of a tilted column to one x, and rounding gathers
            // those within about 6 units of each other.
            ++ends[std::lround((right.left() + slant * right.top()) / slack)];
        }
    }
    // Of 40 wide blanks 10 must end at one place, of 12 still 5. A page with fewer than 5 never
    // passes.
    return std::ranges::any_of(ends,
                               [&](const auto& end) { return end.second >= std::max(fewest, count / 4); });
}

} // namespace

std::vector<ReadLetter> inReadingOrder(const PageLetters& page)
{
    const UprightPage upright = uprighted(page);
    std::vector<ReadLetter> letters;
    letters.reserve(upright.letters.size());
    for (int place = 0; const Letter& letter : upright.letters) {
        if (!letter.box.isNull())
            letters.push_back({letter, place});
        // Counts letters without a box too, since the place is an index into the page's text.
        ++place;
    }
    int leftward = 0, rightward = 0;
    for (const ReadLetter& letter : letters) {
        leftward += runsLeftward(page.text[letter.place]) ? 1 : 0;
        rightward += page.text[letter.place].direction() == QChar::DirL ? 1 : 0;
    }
    if (leftward == 0 && upright.slant == 0)
        return letters;

    std::vector<std::vector<ReadLetter>> parts; // each is read as a whole
    constexpr double widestJustified = 1.5;     // a program doesn't stretch the letters themselves
    std::vector<LetterRow> rows = rowsOf(letters, page, widestJustified);
    // Without leftward letters, only a slanted page gets this far. Its rows are all read as
    // wholes, so one that spans two columns would mix them.
    if (leftward == 0 && havePartingBlanks(rows, upright.slant))
        rows = rowsOf(std::move(letters), page, widestBlank);
    const double blank = usualBlank(rows, page);
    for (const LetterRow& row : rows) {
        const RowReader reader(row, page, blank, leftward > rightward);
        if (leftward > rightward || reader.hasLeftward() || upright.slant != 0) {
            parts.push_back(reader.read());
            continue;
        }
        // Single letters keep the order of the text, whatever row they stand in.
        for (const LetterCluster& cluster : row) {
            for (const ReadLetter& letter : cluster.letters)
                parts.push_back({letter});
        }
    }
    // The part is taken as a copy because finding its middle shuffles it. Places 40, 41, 42 and 90
    // give 42, so one stray letter doesn't move the row.
    std::ranges::sort(parts, {}, [](std::vector<ReadLetter> part) {
        const auto middle = part.begin() + std::ssize(part) / 2; // some may be drawn later
        std::ranges::nth_element(part, middle, {}, &ReadLetter::place);
        return middle->place;
    });
    letters.clear();
    for (const std::vector<ReadLetter>& part : parts)
        letters.insert(letters.end(), part.begin(), part.end());
    return letters;
}

void mendBrackets(PageLetters& page)
{
    if (std::ranges::none_of(page.text, runsLeftward))
        return;
    const std::vector<ReadLetter> letters = inReadingOrder(page);
    const auto isApart = [&](size_t before, size_t after) {
        // Before the first letter the index wraps round to a huge number, so both ends of the page
        // count as apart. The distance is absolute, as a new line jumps back.
        return before >= letters.size() || after >= letters.size()
               || std::abs(letters[after].box.left() - letters[before].box.right())
                      >= leastBlank * letters[after].size;
    };
    // Shared by all kinds of brackets, and carried on from line to line.
    int depth = 0;
    for (size_t index = 0; index < letters.size(); ++index) {
        const QChar character = page.text[letters[index].place];
        if (!letters[index].isMoved || !isBracket(character) || !character.hasMirrored())
            continue;
        const bool isAfterBlank = isApart(index - 1, index), isBeforeBlank = isApart(index, index + 1);
        // A blank on just one side decides: after it a bracket opens, before it one closes. With
        // blanks on both sides or on neither, as in "a(b)c", the first opens at depth 0 and the
        // second closes at depth 1.
        const bool opens = isAfterBlank == isBeforeBlank ? depth == 0 : isAfterBlank;
        depth = opens ? depth + 1 : std::max(depth - 1, 0);
        const bool isStoredAsOpening = character.category() == QChar::Punctuation_Open
                                       || character.category() == QChar::Punctuation_InitialQuote;
        if (opens != isStoredAsOpening)
            page.text[letters[index].place] = character.mirroredChar();
    }
}

} // namespace formats
