#include "formats/pdf/ReadingOrder.h"

#include "platform/StableSort.h"

#include <unicode/ubidi.h>

#include <algorithm>
#include <functional>
#include <map>
#include <memory>
#include <numeric>

namespace formats {
namespace {

/// Added to the quarter turns of a page that is read leftward: it is seen in a mirror.
constexpr int mirrored = 4;

bool runsLeftward(QChar character)
{
    return character.direction() == QChar::DirR || character.direction() == QChar::DirAL;
}

QRectF inMirror(const QRectF& box)
{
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

/// Which may be a ligature with a lam.
bool isAlef(QChar character)
{
    return QStringView(u"اأإآ").contains(character);
}

/// A letter with the accents or points that belong to it.
struct Cluster
{
    std::vector<ReadLetter> letters;
    QRectF box;
    double size = 0;
};

/// What stands side by side, from left to right.
using Row = std::vector<Cluster>;

/// Puts letters that stand side by side into rows.
class RowMaker
{
public:
    explicit RowMaker(const PageLetters& page) : m_page(page) {}

    std::vector<Row> rowsOf(std::vector<ReadLetter> letters)
    {
        const auto isMark = [this](const ReadLetter& letter) {
            const QChar character = m_page.text[letter.place];
            return character.isMark() || (letter.box.width() <= 0 && isAlef(character));
        };
        stableSort(letters, {},
                   [&](const ReadLetter& letter) { return std::pair(isMark(letter), letter.box.left()); });
        const auto marks = std::ranges::find_if(letters, isMark);
        std::for_each(letters.begin(), marks, std::bind_front(&RowMaker::add, this));
        joinLigatures();
        std::for_each(marks, letters.end(), std::bind_front(&RowMaker::addMark, this));
        for (Row& row : m_rows) {
            for (Cluster& cluster : row)
                stableSort(cluster.letters, {}, [this](const ReadLetter& letter) {
                    return m_page.text[letter.place].combiningClass();
                });
        }
        return std::move(m_rows);
    }

private:
    void add(const ReadLetter& base)
    {
        constexpr double widestGap = 2; // in justified text, in units of the type's size
        const double size = std::max(m_page.letters[base.place].size, 1.);
        const Cluster cluster{{base}, base.box, size};
        Row* best = nullptr;
        double most = 0;
        for (Row& row : m_rows) {
            const Cluster& last = row.back();
            const double gap = base.box.left() - last.box.right();
            const double shared =
                std::min(base.box.bottom(), last.box.bottom()) - std::max(base.box.top(), last.box.top());
            if (last.letters.front().turns == base.turns && areLevel(last.box, base.box) && shared > most
                && gap < widestGap * std::max(size, last.size)) {
                best = &row;
                most = shared;
            }
        }
        if (best)
            best->push_back(cluster);
        else
            m_rows.push_back({cluster});
    }

    bool isLetter(const Row& row, size_t index, QChar letter) const
    {
        return index < row.size() && m_page.text[row[index].letters.front().place] == letter;
    }

    /// Of a ligature, only the whole has a place. Its letters come in their order, with equal shares of that.
    bool isLigature(const Row& row, size_t first, QStringView letters) const
    {
        const QRectF box = row[first].box;
        for (qsizetype index = 0; index < letters.size(); ++index) {
            if (!isLetter(row, first + index, letters[index])
                || std::abs(row[first + index].box.width() - box.width()) > 0.001
                || std::abs(row[first + index].box.left() - box.left() - double(index) * box.width()) > 0.01)
                return false;
        }
        return true;
    }

    /// An article may look like the ligature of a lam and an alef, but has a lam like others.
    void joinLigatures()
    {
        static constexpr QStringView ligatures[] = {u"لا", u"لأ", u"لإ", u"لآ", u"لله"};
        const auto ligatureAt = [this](const Row& row, size_t first) {
            return std::ranges::find_if(ligatures,
                                        [&](QStringView each) { return isLigature(row, first, each); });
        };
        std::vector<double> lams;
        for (const Row& row : m_rows) {
            for (size_t index = 0; index < row.size(); ++index) {
                if (const auto ligature = ligatureAt(row, index); ligature != std::end(ligatures))
                    index += size_t(ligature->size()) - 1;
                else if (isLetter(row, index, u'ل'))
                    lams.push_back(row[index].box.width() / row[index].size);
            }
        }
        const auto isLam = [&](const Cluster& cluster) {
            return std::ranges::any_of(lams, [&](double width) {
                return std::abs(width - cluster.box.width() / cluster.size) < 0.001;
            });
        };
        for (Row& row : m_rows) {
            for (size_t first = 0; first < row.size(); ++first) {
                const auto ligature = ligatureAt(row, first);
                if (ligature == std::end(ligatures) || isLam(row[first]))
                    continue;
                const auto second = row.begin() + std::ptrdiff_t(first) + 1,
                           end = second + ligature->size() - 1;
                for (auto other = second; other != end; ++other) {
                    row[first].letters.push_back(other->letters.front());
                    row[first].box |= other->box;
                }
                row.erase(second, end);
            }
        }
    }

    /// A point has its place right behind its letter, or wherever the font draws it from, to stand in the
    /// letter's middle.
    void addMark(const ReadLetter& mark)
    {
        constexpr double touching = 0.05, usualReach = 0.33;
        const bool isPlaceless = mark.box.width() < 0.1 * m_page.letters[mark.place].size;
        const double middle =
            mark.box.center().x() + (isPlaceless ? usualReach * m_page.letters[mark.place].size : 0);
        Cluster* nearest = nullptr;
        double least = 0;
        for (Row& row : m_rows) {
            for (Cluster& cluster : row) {
                const double behind = std::abs(cluster.box.right() - mark.box.left());
                const double way = (behind < touching ? 0 : std::abs(cluster.box.center().x() - middle))
                                   + 3 * std::abs(cluster.box.center().y() - mark.box.center().y());
                if (!nearest || way < least) {
                    nearest = &cluster;
                    least = way;
                }
            }
        }
        if (!nearest)
            return;
        nearest->letters.push_back(mark);
        if (mark.box.width() > 0)
            nearest->box |= mark.box;
    }

    const PageLetters& m_page;
    std::vector<Row> m_rows;
};

bool isBracket(QChar character)
{
    const QChar::Category category = character.category();
    return category == QChar::Punctuation_Open || category == QChar::Punctuation_Close
           || category == QChar::Punctuation_InitialQuote || category == QChar::Punctuation_FinalQuote;
}

/// Tells where blanks stand between neighbours on the page.
class Blanks
{
public:
    Blanks(const std::vector<Row>& rows, const PageLetters& page) : m_page(page)
    {
        for (const Row& row : rows) {
            bool endsWord = true;
            for (size_t index = 0; index < row.size(); ++index) {
                const Cluster& cluster = row[index];
                if (cluster.letters.size() == 1) {
                    const double width = cluster.box.width() / cluster.size;
                    const auto [known, isNew] = m_widths.try_emplace(kindOf(cluster, endsWord), width);
                    known->second = std::min(known->second, width);
                }
                endsWord = index + 1 == row.size()
                           || row[index + 1].box.left() - cluster.box.right() >= leastBlank * cluster.size;
            }
        }
    }

    /// As wide as it is; 0 if there is none. Arabic letters are wider where they end a word, which is on its
    /// left.
    double between(const Cluster& left, const Cluster& right, bool leftEndsWord) const
    {
        const double size = std::max(left.size, right.size);
        const double apart = right.box.left() - left.box.right();
        if (apart < 0.02 * size)
            return 0;
        const double least = leastBlank * size;
        const double gap = right.box.left() - left.box.left() - widthOf(left, leftEndsWord);
        // Where the text has two letters as they are read, it knows best, and so around points.
        const int first = right.letters.front().place, second = left.letters.front().place;
        const bool areLetters = runsLeftward(m_page.text[first]) && runsLeftward(m_page.text[second]);
        const bool havePoints = left.letters.size() > 1 || right.letters.size() > 1;
        if (first < second && (areLetters || havePoints)) {
            const QStringView between = QStringView(m_page.text).sliced(first + 1, second - first - 1);
            const auto isBlank = [](QChar character) { return character.isSpace(); };
            if (std::ranges::all_of(between, [&](QChar each) { return each.isMark() || isBlank(each); }))
                return std::ranges::any_of(between, isBlank) ? std::max(gap, 1.5 * least) : 0;
        }
        return gap < least ? 0 : gap;
    }

private:
    using Kind = std::tuple<int, QChar, bool>;

    Kind kindOf(const Cluster& cluster, bool endsWord) const
    {
        const int place = cluster.letters.front().place;
        return {m_page.letters[place].font, m_page.text[place], endsWord};
    }

    /// The box of a letter with points may end where they begin. It is as wide as without them.
    double widthOf(const Cluster& cluster, bool endsWord) const
    {
        if (cluster.letters.size() == 1)
            return cluster.box.width();
        constexpr double likelyWidth = 0.55;
        const auto usual = m_widths.find(kindOf(cluster, endsWord));
        return std::max(cluster.box.width(),
                        cluster.size * (usual == m_widths.end() ? likelyWidth : usual->second));
    }

    const PageLetters& m_page;
    std::map<Kind, double> m_widths; ///< of letters without points, in units of their size
};

/// Lays a row out as if it ran rightward, or in the mirror of a page that runs leftward.
class RowReader
{
public:
    RowReader(const Row& row, const PageLetters& page, const Blanks& blanks, bool isPageLeftward)
        : m_row(row), m_page(page), m_blanks(blanks), m_isPageLeftward(isPageLeftward)
    {
        const auto count = [&](QChar::Direction direction, QChar::Direction other) {
            return std::ranges::count_if(row, [&](const Cluster& cluster) {
                const auto own = characterOf(cluster).direction();
                return own == direction || own == other;
            });
        };
        m_leftward = count(QChar::DirR, QChar::DirAL);
        m_rightward = count(QChar::DirL, QChar::DirL);
    }

    bool hasLeftward() const { return m_leftward > 0; }

    std::vector<ReadLetter> read() const
    {
        std::u16string seen;
        std::vector<std::pair<const Cluster*, double>> parts; // null for a blank; with the room that it takes
        bool isAfterRightward = false, endsWord = true;
        for (size_t index = 0; index < m_row.size(); ++index) {
            const Cluster& cluster = m_row[index];
            const QChar character = characterOf(cluster);
            // A number after an English word belongs to it, as in "Linux 6.1".
            if (character.isLetter())
                isAfterRightward = !runsLeftward(character);
            // Which way a bracket is stored says nothing.
            seen += isAfterRightward && character.isDigit() ? u'a'
                    : isBracket(character)                  ? u'!'
                                                            : character.unicode();
            parts.emplace_back(&cluster, cluster.box.width());
            if (index + 1 == m_row.size())
                break;
            const Cluster& next = m_row[index + 1];
            const double blank = m_blanks.between(cluster, next, endsWord);
            endsWord = blank > 0;
            parts.back().second = std::max(next.box.left() - cluster.box.left() - blank, 0.);
            if (endsWord) {
                seen += u' ';
                parts.emplace_back(nullptr, blank);
            }
        }

        double x = m_isPageLeftward ? -m_row.back().box.right() : m_row.front().box.left();
        std::vector<ReadLetter> letters;
        for (const int at : order(seen)) {
            const auto& [cluster, width] = parts[at];
            for (ReadLetter letter : cluster ? cluster->letters : std::vector<ReadLetter>()) {
                letter.box = {x, cluster->box.y(), width, cluster->box.height()};
                letter.turns |= m_isPageLeftward ? mirrored : 0;
                letter.isMoved = true;
                letters.push_back(letter);
            }
            x += width;
        }
        return letters;
    }

private:
    QChar characterOf(const Cluster& cluster) const { return m_page.text[cluster.letters.front().place]; }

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

    const Row& m_row;
    const PageLetters& m_page;
    const Blanks& m_blanks;
    const bool m_isPageLeftward;
    std::ptrdiff_t m_leftward = 0;
    std::ptrdiff_t m_rightward = 0;
};

} // namespace

std::vector<ReadLetter> inReadingOrder(const PageLetters& page)
{
    std::vector<ReadLetter> letters;
    int leftward = 0, rightward = 0;
    for (int at = 0; at < int(page.letters.size()); ++at) {
        const Letter& letter = page.letters[at];
        if (letter.box.isNull())
            continue;
        letters.push_back({at, turnedUpright(letter.box, letter.turns), letter.turns});
        leftward += runsLeftward(page.text[at]) ? 1 : 0;
        rightward += page.text[at].direction() == QChar::DirL ? 1 : 0;
    }
    if (leftward == 0)
        return letters;

    std::vector<std::vector<ReadLetter>> parts; // each is read as a whole
    const std::vector<Row> rows = RowMaker(page).rowsOf(letters);
    const Blanks blanks(rows, page);
    for (const Row& row : rows) {
        const RowReader reader(row, page, blanks, leftward > rightward);
        if (leftward > rightward || reader.hasLeftward()) {
            parts.push_back(reader.read());
            continue;
        }
        for (const Cluster& cluster : row) {
            for (const ReadLetter& letter : cluster.letters)
                parts.push_back({letter});
        }
    }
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
    const std::vector<ReadLetter> letters = inReadingOrder(page);
    const auto isApart = [&](size_t before, size_t after) {
        return before >= letters.size() || after >= letters.size()
               || std::abs(letters[after].box.left() - letters[before].box.right())
                      >= leastBlank * page.letters[letters[after].place].size;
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

QRectF turnedUpright(const QRectF& box, int turns)
{
    const QRectF upright = turned(box, turns);
    return turns & mirrored ? inMirror(upright) : upright;
}

QRectF turnedBack(const QRectF& box, int turns)
{
    return turned(turns & mirrored ? inMirror(box) : box, 4 - (turns & 3));
}

bool areLevel(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.bottom(), other.bottom()) - std::max(one.top(), other.top());
    return shared > 0.35 * std::min(one.height(), other.height());
}

} // namespace formats
