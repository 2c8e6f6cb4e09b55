#include "formats/pdf/PrintedLines.h"

#include "formats/text/VisibleRuns.h"

#include <algorithm>

namespace formats {
namespace {

/// All in units of the type's size.
constexpr double leastBlank = 0.15;
constexpr double widestBlank = 0.9;

/// Two letters that follow each other on the page.
struct Step
{
    double gap;  ///< between them
    double size; ///< of the larger one's type
    bool isLevel;

    bool isSideBySide() const { return isLevel && gap > -size && gap < widestBlank * size; }
    bool showsBlank() const { return gap >= leastBlank * size; }
};

/// Gathers letters, and the characters between them that have no place of their own.
class PieceMaker
{
public:
    explicit PieceMaker(const PageLetters& page) : m_page(page) {}

    std::vector<PrintedLine> make()
    {
        for (int at = 0; at < int(m_page.letters.size()); ++at) {
            if (!m_page.letters[at].box.isNull())
                add(at);
        }
        if (!m_pieces.empty()) {
            stretch().end = int(m_page.text.size());
            finishPiece();
        }
        return std::move(m_pieces);
    }

private:
    Stretch& stretch() { return m_pieces.back().stretches.back(); }

    void add(int at)
    {
        const Letter& letter = m_page.letters[at];
        const QRectF box = turnedUpright(letter.box, letter.turns);
        const QStringView between =
            m_pieces.empty() ? QStringView() : QStringView(m_page.text).sliced(m_last + 1, at - m_last - 1);
        const auto feed = between.lastIndexOf(u'\n');
        const int start = m_pieces.empty() ? 0 : feed < 0 ? at : m_last + 2 + int(feed);
        const bool isBlank = between.contains(u' ');

        const double size = std::max({letter.size, m_pieces.empty() ? 0 : stretch().size, 1.});
        const Step step{box.left() - m_box.right(), size, areLevel(m_box, box)};
        if (m_pieces.empty() || m_pieces.back().turns != letter.turns || !step.isSideBySide()) {
            if (!m_pieces.empty()) {
                stretch().end = start;
                finishPiece();
            }
            m_pieces.push_back(
                {.stretches = {{{start}, box, letter.size}}, .box = box, .turns = letter.turns});
        } else if (feed >= 0 || (step.showsBlank() && !isBlank) || !isSameSize(letter.size, stretch().size)) {
            stretch().end = start;
            m_pieces.back().stretches.push_back({{start}, box, letter.size, isBlank || step.showsBlank()});
        }
        stretch().box |= box;
        m_box = box;
        m_last = at;
    }

    void finishPiece()
    {
        PrintedLine& piece = m_pieces.back();
        int most = 0;
        bool isInWord = false;
        for (const Stretch& each : piece.stretches) {
            piece.box |= each.box;
            int letters = 0;
            isInWord &= !each.isAfterBlank;
            for (int at = each.start; at < each.end; ++at) {
                const bool isVisible = !m_page.text[at].isSpace() && !isInvisible(m_page.text[at].unicode());
                letters += isVisible ? 1 : 0;
                piece.wordCount += isVisible && !std::exchange(isInWord, isVisible) ? 1 : 0;
                isInWord = isVisible;
            }
            piece.letterCount += letters;
            if (letters > most) {
                most = letters;
                piece.size = each.size;
            }
        }
    }

    const PageLetters& m_page;
    std::vector<PrintedLine> m_pieces;
    QRectF m_box; ///< of the last letter
    int m_last = -1;
};

} // namespace

QStringView textOf(const PageLetters& page, const PrintedLine& line)
{
    const Stretch& last = line.stretches.back();
    const int start = line.stretches.front().start;
    return QStringView(page.text).mid(start, std::max(last.end, start) - start);
}

bool isSameSize(double one, double other)
{
    return std::abs(one - other) < 0.06 * std::max(one, other);
}

bool areLevel(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.bottom(), other.bottom()) - std::max(one.top(), other.top());
    return shared > 0.35 * std::min(one.height(), other.height());
}

bool shareColumn(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.right(), other.right()) - std::max(one.left(), other.left());
    return shared > std::min(one.width(), other.width()) / 2;
}

void PrintedLine::append(const PrintedLine& other)
{
    const double gap = other.box.left() - stretches.back().box.right();
    const double unit = std::max({size, other.size, 1.});
    const size_t index = stretches.size();
    stretches.insert(stretches.end(), other.stretches.begin(), other.stretches.end());
    stretches[index].isAfterBlank = gap >= leastBlank * unit || gap < -leastBlank * unit;
    box |= other.box;
    if (other.letterCount > letterCount)
        size = other.size;
    letterCount += other.letterCount;
    wordCount += other.wordCount;
}

std::vector<PrintedLine> piecesOf(const PageLetters& page)
{
    return PieceMaker(page).make();
}

QRectF turnedUpright(const QRectF& box, int turns)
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

QRectF turnedBack(const QRectF& box, int turns)
{
    return turnedUpright(box, 4 - (turns & 3));
}

} // namespace formats
