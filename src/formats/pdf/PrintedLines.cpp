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
        if (!m_pieces.empty())
            finishPiece();
        return std::move(m_pieces);
    }

private:
    void add(int at)
    {
        const Letter& letter = m_page.letters[at];
        const QRectF box = turnedUpright(letter.box, letter.turns);
        if (m_pieces.empty()) {
            startPiece(at, box);
        } else {
            Stretch& stretch = m_pieces.back().stretches.back();
            const QStringView between = QStringView(m_page.text).sliced(stretch.end, at - stretch.end);
            const Step step{box.left() - m_box.right(), std::max({letter.size, stretch.size, 1.}),
                            areLevel(m_box, box)};
            if (m_pieces.back().turns != letter.turns || !step.isSideBySide()) {
                finishPiece();
                startPiece(at, box);
            } else if (between.contains(u'\n') || step.showsBlank() != !between.isEmpty()
                       || !isSameSize(letter.size, stretch.size)) {
                const bool isClosing = QStringView(u".,;:!?)]").contains(m_page.text[at]);
                const bool isBlank = step.showsBlank() || (between.contains(u' ') && !isClosing);
                m_pieces.back().stretches.push_back({{at, at + 1}, box, letter.size, isBlank});
            } else {
                stretch.end = at + 1;
                stretch.box |= box;
            }
        }
        m_box = box;
    }

    void startPiece(int at, const QRectF& box)
    {
        const Letter& letter = m_page.letters[at];
        m_pieces.push_back(
            {.stretches = {{{at, at + 1}, box, letter.size}}, .box = box, .turns = letter.turns});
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
