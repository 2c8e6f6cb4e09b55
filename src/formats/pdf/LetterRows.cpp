#include "formats/pdf/LetterRows.h"

#include "platform/StableSort.h"

#include <algorithm>
#include <functional>

namespace formats {
namespace {

/// Which may be a ligature with a lam.
bool isAlef(QChar character)
{
    return QStringView(u"اأإآ").contains(character);
}

/// Puts letters that stand side by side into rows.
class RowMaker
{
public:
    RowMaker(const PageLetters& page, double widestGap) : m_page(page), m_widestGap(widestGap) {}

    std::vector<LetterRow> rowsOf(std::vector<ReadLetter> letters)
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
        const double size = base.size;
        const LetterCluster cluster{{base}, base.box, size};
        LetterRow* best = nullptr;
        double most = 0;
        for (LetterRow& row : m_rows) {
            const LetterCluster& last = row.back();
            const double gap = base.box.left() - last.box.right();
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

    bool isLetter(const LetterRow& row, size_t index, QChar letter) const
    {
        return index < row.size() && m_page.text[row[index].letters.front().place] == letter;
    }

    /// Of a ligature, only the whole has a place. Its letters come in their order, with equal shares of that.
    bool isLigature(const LetterRow& row, size_t first, QStringView letters) const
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
        const auto ligatureAt = [this](const LetterRow& row, size_t first) {
            return std::ranges::find_if(ligatures,
                                        [&](QStringView each) { return isLigature(row, first, each); });
        };
        std::vector<double> lams;
        for (const LetterRow& row : m_rows) {
            for (size_t index = 0; index < row.size(); ++index) {
                if (const auto ligature = ligatureAt(row, index); ligature != std::end(ligatures))
                    index += size_t(ligature->size()) - 1;
                else if (isLetter(row, index, u'ل'))
                    lams.push_back(row[index].box.width() / row[index].size);
            }
        }
        const auto isLam = [&](const LetterCluster& cluster) {
            return std::ranges::any_of(lams, [&](double width) {
                return std::abs(width - cluster.box.width() / cluster.size) < 0.001;
            });
        };
        for (LetterRow& row : m_rows) {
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
        const bool isPlaceless = mark.box.width() < 0.1 * mark.size;
        const double middle = mark.box.center().x() + (isPlaceless ? usualReach * mark.size : 0);
        LetterCluster* nearest = nullptr;
        double least = 0;
        for (LetterRow& row : m_rows) {
            for (LetterCluster& cluster : row) {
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
    const double m_widestGap;
    std::vector<LetterRow> m_rows;
};

} // namespace

std::vector<LetterRow> rowsOf(std::vector<ReadLetter> letters, const PageLetters& page, double widestGap)
{
    return RowMaker(page, widestGap).rowsOf(std::move(letters));
}

Blanks::Blanks(const std::vector<LetterRow>& rows, const PageLetters& page) : m_page(page)
{
    for (const LetterRow& row : rows) {
        bool endsWord = true;
        for (size_t index = 0; index < row.size(); ++index) {
            const LetterCluster& cluster = row[index];
            if (cluster.letters.size() == 1)
                m_widths[kindOf(cluster, endsWord)].insert(cluster.box.width() / cluster.size);
            endsWord = index + 1 == row.size() || !page.text[cluster.letters.front().place].isLetter()
                       || row[index + 1].box.left() - cluster.box.right() >= leastBlank * cluster.size;
        }
    }
}

double Blanks::between(const LetterCluster& left, const LetterCluster& right, bool leftEndsWord) const
{
    const double size = std::max(left.size, right.size);
    const double apart = right.box.left() - left.box.right();
    if (apart < 0.02 * size || reaches(left, right, leftEndsWord))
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

Blanks::Kind Blanks::kindOf(const LetterCluster& cluster, bool endsWord) const
{
    const int place = cluster.letters.front().place;
    return {cluster.letters.front().font, m_page.text[place], endsWord};
}

/// Some files say that a letter ends where its point begins, which takes no room, and have a blank behind it.
/// There is none if the letter is as wide elsewhere as the way to the next one.
bool Blanks::reaches(const LetterCluster& left, const LetterCluster& right, bool leftEndsWord) const
{
    constexpr double slack = 0.04; // they round where letters stand
    const auto usual = m_widths.find(kindOf(left, leftEndsWord));
    if (left.letters.size() == 1 || left.letters.back().box.width() > 0 || usual == m_widths.end())
        return false;
    const bool isCut = left.box.width() / left.size < 0.95 * *usual->second.begin();
    const double way = (right.box.left() - left.box.left()) / left.size;
    return isCut
           && std::ranges::any_of(usual->second, [&](double width) { return std::abs(width - way) < slack; });
}

/// The box of a letter with points may end where they begin. It is as wide as without them.
double Blanks::widthOf(const LetterCluster& cluster, bool endsWord) const
{
    if (cluster.letters.size() == 1)
        return cluster.box.width();
    constexpr double likelyWidth = 0.55;
    const auto usual = m_widths.find(kindOf(cluster, endsWord));
    return std::max(cluster.box.width(),
                    cluster.size * (usual == m_widths.end() ? likelyWidth : *usual->second.begin()));
}

} // namespace formats
