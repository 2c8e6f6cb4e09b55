#include "formats/pdf/PrintedLines.h"

#include "formats/text/VisibleRuns.h"

#include <algorithm>

namespace formats {
namespace {

/// All in units of the type's size.
constexpr double leastBlank = 0.15;
constexpr double widestBlank = 0.9;
constexpr double thinnestBlank = 0.04; ///< that the page's text may have

/// Some files say that theirs is nothing.
double sizeOf(const Letter& letter)
{
    return std::max(letter.size, 1.);
}

/// Two letters that follow each other on the page.
struct Step
{
    double gap;  ///< between them
    double size; ///< of the larger one's type
    bool isLevel;
    bool isAfterAccent; ///< whose letter is told to be as narrow

    bool isSideBySide() const { return isLevel && gap > -size && gap < widestBlank * size; }
    bool showsBlank() const { return gap >= (isAfterAccent ? 4 : 1) * leastBlank * size; }
};

bool hasAccent(QChar letter)
{
    return letter.decompositionTag() == QChar::Canonical || letter.category() == QChar::Symbol_Modifier
           || letter.category() == QChar::Letter_Modifier;
}

bool isVisible(QChar character)
{
    return !character.isSpace() && !isInvisible(character.unicode());
}

/// The boxes of the page's letters as if its lines ran to the right. One without a place is taken to follow
/// the letter before it. Some fonts say that a sign is as tall as two lines; it then stands in that of its
/// neighbour.
std::vector<QRectF> uprightBoxes(const PageLetters& page)
{
    constexpr double tallest = 1.5;
    std::vector<QRectF> boxes;
    QRectF last;
    for (int at = 0; at < int(page.letters.size()); ++at) {
        const Letter& letter = page.letters[at];
        QRectF box = letter.box.isNull() ? QRectF() : turnedUpright(letter.box, letter.turns);
        if (box.isNull() && !last.isNull() && isVisible(page.text[at]))
            box = last.translated(last.width() + (page.text[at - 1].isSpace() ? last.height() / 3 : 0), 0);
        boxes.push_back(box);
        last = box.isNull() ? last : box;
    }
    const auto isTall = [&](size_t at) { return boxes[at].height() > tallest * sizeOf(page.letters[at]); };
    size_t previous = boxes.size();
    for (size_t at = 0; at < boxes.size(); ++at) {
        if (boxes[at].isNull())
            continue;
        if (isTall(at)) {
            size_t next = at + 1;
            while (next < boxes.size() && boxes[next].isNull())
                ++next;
            for (const size_t neighbour : {previous, next}) {
                const double size = sizeOf(page.letters[at]);
                if (neighbour < boxes.size() && !isTall(neighbour)
                    && boxes[neighbour].intersects(boxes[at].adjusted(-size, 0, size, 0))) {
                    boxes[at].setTop(boxes[neighbour].top());
                    boxes[at].setBottom(boxes[neighbour].bottom());
                    break;
                }
            }
        }
        previous = at;
    }
    return boxes;
}

/// Gathers letters, and the characters between them that have no place of their own.
class PieceMaker
{
public:
    explicit PieceMaker(const PageLetters& page) : m_page(page), m_boxes(uprightBoxes(page)) {}

    std::vector<PrintedLine> make()
    {
        for (int at = 0; at < int(m_page.letters.size()); ++at) {
            if (!m_boxes[at].isNull())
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
        const QRectF& box = m_boxes[at];
        if (m_pieces.empty()) {
            startPiece(at);
        } else {
            Stretch& stretch = m_pieces.back().stretches.back();
            const QStringView between = QStringView(m_page.text).sliced(stretch.end, at - stretch.end);
            const Step step{box.left() - m_box.right(), std::max(sizeOf(letter), stretch.size),
                            areLevel(m_box, box), hasAccent(m_page.text[stretch.end - 1])};
            if (m_pieces.back().turns != letter.turns || !step.isSideBySide()) {
                finishPiece();
                startPiece(at);
            } else if (between.contains(u'\n') || step.showsBlank() != !between.isEmpty()
                       || !isSameSize(sizeOf(letter), stretch.size)) {
                const bool isClosing = QStringView(u".,;:!?)]").contains(m_page.text[at]);
                const bool isThin = step.gap < (isClosing ? leastBlank : thinnestBlank) * step.size;
                const bool isBlank = step.showsBlank() || (between.contains(u' ') && !isThin);
                m_pieces.back().stretches.push_back({{at, at + 1}, box, sizeOf(letter), isBlank});
            } else {
                stretch.end = at + 1;
                stretch.box |= box;
            }
        }
        m_box = box;
    }

    void startPiece(int at)
    {
        const Letter& letter = m_page.letters[at];
        m_pieces.push_back({.stretches = {{{at, at + 1}, m_boxes[at], sizeOf(letter)}},
                            .box = m_boxes[at],
                            .turns = letter.turns});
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
                const bool isSeen = isVisible(m_page.text[at]);
                letters += isSeen ? 1 : 0;
                piece.wordCount += isSeen && !std::exchange(isInWord, isSeen) ? 1 : 0;
                isInWord = isSeen;
            }
            piece.letterCount += letters;
            if (letters > most) {
                most = letters;
                piece.size = each.size;
            }
        }
    }

    const PageLetters& m_page;
    const std::vector<QRectF> m_boxes;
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
    return shared > 0.25 * std::min(one.height(), other.height());
}

bool shareColumn(const QRectF& one, const QRectF& other)
{
    const double shared = std::min(one.right(), other.right()) - std::max(one.left(), other.left());
    return shared > std::min(one.width(), other.width()) / 2;
}

void PrintedLine::append(const PrintedLine& other)
{
    const double gap = other.box.left() - stretches.back().box.right();
    const double unit = std::max(size, other.size);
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
