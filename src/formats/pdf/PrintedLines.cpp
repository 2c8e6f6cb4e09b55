#include "formats/pdf/PrintedLines.h"

#include "formats/pdf/UprightLetters.h"

#include <algorithm>

namespace formats {
namespace {

/// All in units of the type's size.
constexpr double leastBlank = 0.15;
constexpr double widestBlank = 0.9;
constexpr double thinnestBlank = 0.04; ///< that the page's text may have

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

/// Gathers letters, and the characters between them that have no place of their own.
class PieceMaker
{
public:
    explicit PieceMaker(const PageLetters& page) : m_text(page.text), m_letters(uprightLetters(page)) {}

    std::vector<PrintedLine> make()
    {
        for (int at = 0; at < int(m_letters.size()); ++at) {
            if (!m_letters[at].box.isNull())
                add(at);
        }
        if (!m_pieces.empty())
            finishPiece();
        return std::move(m_pieces);
    }

private:
    void add(int at)
    {
        const Letter& letter = m_letters[at];
        const QRectF& box = letter.box;
        if (m_pieces.empty()) {
            startPiece(at);
        } else {
            Stretch& stretch = m_pieces.back().stretches.back();
            const QStringView between = QStringView(m_text).sliced(stretch.end, at - stretch.end);
            const Step step{box.left() - m_box.right(), std::max(letter.size, stretch.size),
                            areLevel(m_box, box), hasAccent(m_text[stretch.end - 1])};
            if (m_pieces.back().turns != letter.turns || !step.isSideBySide()) {
                finishPiece();
                startPiece(at);
            } else if (between.contains(u'\n') || step.showsBlank() != !between.isEmpty()
                       || !isSameSize(letter.size, stretch.size)) {
                const bool isClosing = QStringView(u".,;:!?)]").contains(m_text[at]);
                const bool isThin = step.gap < (isClosing ? leastBlank : thinnestBlank) * step.size;
                const bool isBlank = step.showsBlank() || (between.contains(u' ') && !isThin);
                m_pieces.back().stretches.push_back({{at, at + 1}, box, letter.size, isBlank});
            } else {
                stretch.end = at + 1;
                stretch.box |= box;
            }
        }
        m_box = box;
    }

    void startPiece(int at)
    {
        const Letter& letter = m_letters[at];
        m_pieces.push_back({.stretches = {{{at, at + 1}, letter.box, letter.size}},
                            .box = letter.box,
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
                const bool isSeen = isVisible(m_text[at]);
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

    const QString& m_text;
    const std::vector<Letter> m_letters;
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

} // namespace formats
