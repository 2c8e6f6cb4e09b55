#include "praxion/annotations/FileOrder.h"

#include "formats/Pdf.h"
#include "formats/pdf/Wording.h"
#include "formats/pdf/letters/UprightLetters.h"
#include "praxion/annotations/TitleLetters.h"

#include <limits>

using formats::Cfi;
using formats::CfiRange;
using formats::PageLine;

namespace {

/// What the file has in `range` on its first or its last page.
formats::PrintedText partOn(int page, const CfiRange& range, const formats::Pdf& pdf)
{
    const int start = page == range.start.spineIndex() ? range.start.offset() : 0;
    const int end = page == range.end.spineIndex() ? range.end.offset() : std::numeric_limits<int>::max();
    return pdf.file().textBetween(page, start, end);
}

/// The parts of a line were painted as one.
std::vector<QRectF> joinedByLine(const std::vector<QRectF>& runs)
{
    const auto goesOn = [](const QRectF& line, const QRectF& run) {
        const double reach = 2 * std::max(run.height(), line.height());
        const bool areUpright = formats::isUprightLine(line) && formats::isUprightLine(run);
        return !areUpright && line.adjusted(-reach, 0, reach, 0).intersects(run);
    };
    std::vector<QRectF> lines;
    for (const QRectF& run : runs) {
        if (!lines.empty() && goesOn(lines.back(), run))
            lines.back() |= run;
        else
            lines.push_back(run);
    }
    return lines;
}

/// One page of a mark: its characters in reading order.
class MarkedPage
{
public:
    MarkedPage(int page, const formats::Pdf& pdf)
        : m_letters(pdf.file().letters(page)), m_layout(pdf.text().layout(page))
    {}

    /// What the file has in `range`, and what else lies in its boxes. The ink of a full stop, or of an
    /// accent, is not at the centre of its letter.
    std::vector<int> paintedFor(const CfiRange& range, const formats::PrintedText& part) const
    {
        const std::vector<QRectF> boxes = joinedByLine(part.runs);
        std::vector<PageLine> lines = m_layout->lines();
        if (range.start.spineIndex() != range.end.spineIndex())
            std::erase_if(lines, [](const PageLine& line) { return !line.isText(); });
        return charactersOf(lines, [&](int at) {
            constexpr double slack = 1;
            const Cfi place = Cfi::inPdf(m_layout->page(), at);
            const QPointF centre = m_letters->letters[at].box.center();
            return (!part.areRunsNearby && range.start <= place && place < range.end)
                   || std::ranges::any_of(boxes, [&](const QRectF& box) {
                          return box.adjusted(0, -slack, 0, slack).contains(centre);
                      });
        });
    }

    std::vector<int> takenInBy(const CfiRange& range) const
    {
        return charactersOf(m_layout->linesIn(range), [](int) { return true; });
    }

private:
    std::vector<int> charactersOf(const std::vector<PageLine>& lines, const auto& isMeant) const
    {
        std::vector<int> found;
        for (const PageLine& line : lines) {
            for (const PageLine::Part& part : line.parts) {
                for (int at = part.start; at < part.end && at < int(m_letters->letters.size()); ++at) {
                    if (!m_letters->letters[at].box.isNull() && isMeant(at))
                        found.push_back(at);
                }
            }
        }
        return found;
    }

    std::shared_ptr<const formats::PageLetters> m_letters;
    std::shared_ptr<const formats::PageLayout> m_layout;
};

/// How many characters only one of them has.
qsizetype difference(std::vector<int> painted, std::vector<int> takenIn)
{
    std::ranges::sort(painted);
    std::ranges::sort(takenIn);
    std::vector<int> differing;
    std::ranges::set_symmetric_difference(painted, takenIn, std::back_inserter(differing));
    return std::ssize(differing);
}

/// Takes in just what was painted, if a range can. If that stands around other words, it takes in those too,
/// but only within a line: else, they could be half a page. A range whose runs are nearby is wrong anyway.
CfiRange rangeOfPainted(const CfiRange& range, const formats::Pdf& pdf)
{
    const int first = range.start.spineIndex(), last = range.end.spineIndex();
    bool isPaintedNearby = false;
    const auto paintedOn = [&](int page) {
        const formats::PrintedText part = partOn(page, range, pdf);
        isPaintedNearby |= part.areRunsNearby;
        return MarkedPage(page, pdf).paintedFor(range, part);
    };
    const std::vector<int> start = paintedOn(first), end = first == last ? start : paintedOn(last);
    if (start.empty() || end.empty())
        return range;
    int from = start.front(), to = end.back();
    if (first == last && from > to) // the file has them in another order
        std::swap(from, to);
    const CfiRange found{Cfi::inPdf(first, from), Cfi::inPdf(last, to + 1)};
    const auto missedBy = [&](const CfiRange& each) {
        return difference(start, MarkedPage(first, pdf).takenInBy(each))
               + difference(end, MarkedPage(last, pdf).takenInBy(each));
    };
    const qsizetype missed = missedBy(found);
    const bool isInLine = first == last && pdf.text().layout(first)->linesIn(found).size() == 1;
    return missed == 0 || ((isInLine || isPaintedNearby) && missed <= missedBy(range)) ? found : range;
}

/// Whether an anchor's range still reads as what was marked. One that begins within a word was only moved
/// there, by signs that Qt Pdf can't name.
bool isSound(const Anchor& anchor, const formats::Pdf& pdf)
{
    const auto page = pdf.file().letters(anchor.range.start.spineIndex());
    const int start = std::min(anchor.range.start.offset(), int(page->text.size()));
    return formats::wordBefore(page->text, start).isEmpty()
           && TitleLetters::of(pdf.text().textIn(anchor.range)) == TitleLetters::of(anchor.words);
}

} // namespace

bool isWhereItWasMade(const Anchor& anchor, const formats::Publication& title)
{
    const int first = anchor.range.start.spineIndex(), last = anchor.range.end.spineIndex();
    if (title.format() != formats::Publication::Format::Pdf || last >= title.sectionCount())
        return false;
    const auto& pdf = static_cast<const formats::Pdf&>(title);
    const QString start = partOn(first, anchor.range, pdf).characters;
    const QString end = first == last ? start : partOn(last, anchor.range, pdf).characters;
    // A page's head and foot may stand between the two.
    constexpr int enough = 40;
    const QString words = TitleLetters::of(anchor.words);
    return !start.isEmpty() && words.startsWith(TitleLetters::of(start).left(enough))
           && words.endsWith(TitleLetters::of(end).right(enough));
}

Anchor inReadingOrder(Anchor anchor, const formats::Publication& title)
{
    anchor.isInFileOrder = false;
    if (title.format() != formats::Publication::Format::Pdf)
        return anchor;
    const auto& pdf = static_cast<const formats::Pdf&>(title);
    if (isSound(anchor, pdf))
        return anchor;
    anchor.range = rangeOfPainted(anchor.range, pdf);
    const QString words = pdf.text().textIn(anchor.range);
    if (!words.isEmpty() && TitleLetters::of(words) != TitleLetters::of(anchor.words))
        anchor.words = words;
    return anchor;
}
