#include "praxion/view/pdf/PdfSource.h"

#include "formats/Pdf.h"
#include "formats/text/PdfPageBody.h"
#include "formats/text/PdfPageText.h"
#include "platform/OutsideWait.h"

#include <numeric>
#include <ranges>

namespace {

/// Each may take ten seconds.
constexpr int attemptsOnBusyComputer = 6;

/// Without a decoder, a page is as one that can't be read. As that is remembered, a busy computer is given
/// time.
template <typename F>
std::invoke_result_t<F> orEmpty(F ask)
{
    for (int attempt = 1; attempt <= attemptsOnBusyComputer; ++attempt) {
        try {
            return ask();
        } catch (const formats::DecoderUnavailable&) {
        }
    }
    return std::invoke_result_t<F>();
}

/// Whoever holds the mutex may be waiting for the decoder.
std::unique_lock<std::recursive_mutex> acquire(std::recursive_mutex& mutex)
{
    std::unique_lock lock(mutex, std::try_to_lock);
    if (!lock) {
        const OutsideWait wait;
        lock.lock();
    }
    return lock;
}

/// Qt Pdf gives a tight box for each run of one font; those of a line are joined into one band.
QList<QRectF> joinedByLine(const std::vector<QRectF>& runs)
{
    const auto continues = [](const QRectF& band, const QRectF& box) {
        const double reach = 2 * std::max(box.height(), band.height());
        return !(PdfRows::isUpright(band) && PdfRows::isUpright(box))
               && band.adjusted(-reach, 0, reach, 0).intersects(box);
    };
    QList<QRectF> bands;
    for (const QRectF& box : runs) {
        if (!bands.isEmpty() && continues(bands.last(), box))
            bands.last() |= box;
        else
            bands << box;
    }
    return bands;
}

/// Whether the page shows a blank between two parts of one row, or has them one above the other.
bool isGapBetween(const QRectF& earlier, const QRectF& later)
{
    const double gap = (later.left() - earlier.right()) / std::max(earlier.height(), later.height());
    return gap < -0.3 || gap > 0.25;
}

} // namespace

PdfSource::PdfSource(std::shared_ptr<const formats::Pdf> pdf)
    : m_pdf(std::move(pdf)), m_pageSizes(m_pdf->pageSizes().begin(), m_pdf->pageSizes().end())
{}

PdfSource::PdfSource(const QString& filePath) : PdfSource(std::make_shared<formats::Pdf>(filePath)) {}

PdfSource::PdfSource(const QByteArray& data) : PdfSource(std::make_shared<formats::Pdf>(data)) {}

QImage PdfSource::render(int page, QSize pixels, const std::stop_token& stop)
{
    return orEmpty([&] { return m_pdf->file().draw(page, pixels, stop); });
}

QString PdfSource::text(int page)
{
    const auto lock = acquire(m_mutex);
    return pageText(page).text;
}

QString PdfSource::textByRow(int page, int start, int end)
{
    const auto lock = acquire(m_mutex);
    QString text = pageText(page).text;
    const QList<Line> all = lines(page);

    // Each line that is looked up takes its time, most parts of a formula are short, and of many lines it is
    // quicker to know a few letters of each.
    constexpr int shortSelection = 500;
    const bool isShort = end - start < shortSelection;
    const int longestPart = isShort ? shortSelection : 20;
    const std::map<int, QRectF> letters = isShort ? std::map<int, QRectF>() : placesOf(page, commonLetters);
    const auto length = [](const Line& line) { return line.end - line.start; };
    const auto rowOf = [&](const Line& line) {
        const auto letter = letters.lower_bound(line.start);
        const bool isKnown = letter != letters.end() && letter->first < line.end;
        return rows(page).rowAt((isKnown ? letter->second : boxOf(page, line)).center());
    };
    const auto isBroken = [&](const Line& earlier, const Line& line) {
        return std::min(length(earlier), length(line)) <= longestPart
               || QStringView(u".,;:)]").contains(text[line.start]);
    };
    for (int index = 1; index < all.size(); ++index) {
        const Line& earlier = all[index - 1];
        const Line& line = all[index];
        if (earlier.end > start && line.start < end && isBroken(earlier, line)
            && rowOf(earlier) == rowOf(line))
            std::fill(text.begin() + earlier.end, text.begin() + line.start,
                      isGapBetween(boxOf(page, earlier), boxOf(page, line)) ? QChar(u' ')
                                                                            : formats::wordJoiner);
    }

    static const QRegularExpression sentenceEnd("[.!?:”\"]\r\n$");
    const QRectF selected = extent(page, start, end);
    for (const int row : rows(page).indented()) {
        if (!selected.intersects(rows(page).at(row).box))
            continue;
        const auto letter = std::ranges::find_if(
            letters, [&](const auto& each) { return rows(page).at(row).box.contains(each.second.center()); });
        const int next = letter == letters.end()
                             ? textOfRow(page, row).start
                             : std::ranges::upper_bound(all, letter->first, {}, &Line::end)->start;
        if (next > start && next < end && QStringView(text).first(next).contains(sentenceEnd))
            text[next - 2] = u'\n';
    }
    return text;
}

formats::SectionText PdfSource::paragraphs(int page)
{
    return orEmpty([&] { return m_pdf->readText(page); });
}

QString PdfSource::spellingsFor(QStringView text, int page)
{
    return orEmpty([&] { return m_pdf->spellingsFor(text, page); });
}

formats::TextExtent PdfSource::partOnPage(const formats::CfiRange& range, int page)
{
    const int first = range.start.spineIndex();
    const int last = range.end.spineIndex();
    if (page < first || page > last)
        return {};
    if (first == last)
        return {range.start.offset(), range.end.offset()};

    const auto lock = acquire(m_mutex);
    std::optional<formats::TextExtent>& body = pageText(page).body;
    if (!body)
        body = orEmpty([&] { return formats::bodyOfPdfPage(page, m_pdf->file()); });
    const int start = page == first ? range.start.offset() : body->start;
    return {start, std::max(start, page == last ? range.end.offset() : body->end)};
}

QList<PdfLink> PdfSource::links(int page)
{
    const auto links = orEmpty([&] { return m_pdf->file().links(page); });
    return {links.begin(), links.end()};
}

bool PdfSource::hasLinks(int page)
{
    const auto lock = acquire(m_mutex);
    return !m_pagesWithoutLinks.contains(page) && orEmpty([&] {
        const bool hasAny = !m_pdf->file().links(page).empty();
        if (!hasAny)
            m_pagesWithoutLinks.insert(page);
        return hasAny;
    });
}

std::set<int> PdfSource::pagesInContents() const
{
    std::set<int> pages;
    for (const formats::ContentsEntry& entry : m_pdf->readNavigation().contents) {
        if (entry.location)
            pages.insert(entry.location->spineIndex());
    }
    return pages;
}

QList<QRectF> PdfSource::boxes(int page, int start, int end)
{
    const auto lock = acquire(m_mutex);
    PageText& known = pageText(page);
    end = std::min(end, int(known.text.size()));
    if (start < 0 || start >= end)
        return {};
    const auto [entry, isNew] = known.boxes.try_emplace({start, end});
    if (isNew)
        entry->second = joinedByLine(orEmpty([&] { return m_pdf->file().boxes(page, start, end); }));
    return entry->second;
}

std::map<int, QRectF> PdfSource::placesOf(int page, QStringView characters)
{
    const auto lock = acquire(m_mutex);
    std::map<int, QRectF> places;
    for (const QChar character : characters) {
        const auto [entry, isNew] = pageText(page).places.try_emplace(character.toCaseFolded());
        if (isNew)
            entry->second = orEmpty([&] { return m_pdf->file().placesOf(page, character); });
        places.insert(entry->second.begin(), entry->second.end());
    }
    return places;
}

PdfRows PdfSource::rowsOn(int page)
{
    const auto lock = acquire(m_mutex);
    return rows(page);
}

std::optional<int> PdfSource::caretAt(int page, QPointF point, std::optional<QPointF> origin)
{
    const auto lock = acquire(m_mutex);
    const PdfRows& known = rows(page);
    if (known.isEmpty())
        return std::nullopt;
    const int first = known.rowAt(origin.value_or(point));
    return caretInRow(page, known.isLevel(first, point) ? first : known.rowAt(point), point);
}

QRectF PdfSource::rowAround(int page, QPointF point)
{
    const auto lock = acquire(m_mutex);
    const PdfRows& known = rows(page);
    return known.isEmpty() ? QRectF() : known.at(known.rowAt(point)).box;
}

std::optional<int> PdfSource::lineBelow(int page, QPointF corner)
{
    const auto lock = acquire(m_mutex);
    const auto row = rows(page).rowBelow(corner);
    return row ? std::optional(textOfRow(page, *row).start) : std::nullopt;
}

int PdfSource::caretInRow(int page, int row, QPointF point)
{
    const PdfRows::Row& known = rows(page).at(row);
    const RowText text = textOfRow(page, row);

    // What stands at either end of a formula need not be read first or last.
    const double left = known.along(known.box.topLeft()), right = known.along(known.box.bottomRight());
    const double slack = std::min(2.0, (right - left) / 2);
    if (known.along(point) < left + slack)
        return text.isBackward ? text.end : text.start;
    if (known.along(point) > right - slack)
        return text.isBackward ? text.start : text.end;

    // It may be one off, as beside punctuation and in text that doesn't run to the right.
    const QPointF letterAt = known.nearest(point);
    const int gap = std::clamp(gapAt(page, letterAt), text.start, text.end);
    const auto side = [&](int index) { // of the place that a character lies on; 0 if it's not in the row
        const QRectF letter = extent(page, index, index + 1);
        const double way = known.along(letter.center()) - known.along(letterAt);
        return letter.isNull() || !known.box.intersects(letter) ? 0 : (way < 0) == text.isBackward ? 1 : -1;
    };
    if (gap > text.start && side(gap - 1) > 0)
        return gap - 1;
    return gap < text.end && side(gap) < 0 ? gap + 1 : gap;
}

PdfSource::RowText PdfSource::textOfRow(int page, int row)
{
    PageText& known = pageText(page);
    const auto [entry, isNew] = known.rowTexts.try_emplace(row);
    if (!isNew)
        return entry->second;

    const PdfRows::Row& shape = rows(page).at(row);
    const auto gapAtEdge = [&](const QRectF& run, bool isFar) {
        return gapAt(page, shape.nearest(isFar ? run.bottomRight() : run.topLeft()));
    };
    // A formula's first and last signs needn't stand at its ends, so only a long run tells which way it is
    // read.
    const QRectF& longest = *std::ranges::max_element(
        shape.runs, {}, [](const QRectF& run) { return std::max(run.width(), run.height()); });
    QList<int> gaps{gapAtEdge(longest, false), gapAtEdge(longest, true)};
    const bool isBackward = gaps.first() > gaps.last();
    if (shape.runs.size() > 1)
        gaps << gapAtEdge(shape.runs.first(), isBackward) << gapAtEdge(shape.runs.last(), !isBackward);

    // An edge is found to within a letter, which is enough to tell its word.
    auto [start, end] = std::ranges::minmax(gaps);
    const QList<Line> all = lines(page);
    const auto first = std::ranges::upper_bound(all, start, {}, &Line::end);
    const auto last = std::ranges::lower_bound(all, end, {}, &Line::end);
    while (first != all.end() && start > first->start && !known.text.at(start - 1).isSpace())
        --start;
    while (last != all.end() && end < last->end && !known.text.at(end).isSpace())
        ++end;
    return entry->second = {start, end, isBackward};
}

int PdfSource::gapAt(int page, QPointF point)
{
    const int first = lines(page).value(0).start;
    const QPointF earlier = extent(page, first, first + 1).center();
    return orEmpty([&] { return m_pdf->file().gapAt(page, earlier, point); });
}

QPointF PdfSource::directionOf(int page, const Line& line)
{
    const QRectF box = boxOf(page, line);
    const QPointF way = box.center() - extent(page, line.start, line.start + 1).center();
    if (line.end - line.start > 2 && box.height() > box.width() && qAbs(way.y()) > qAbs(way.x()))
        return {0, way.y() < 0 ? -1.0 : 1.0};
    return {way.x() < 0 ? -1.0 : 1.0, 0};
}

PdfSource::PageText& PdfSource::pageText(int page)
{
    if (!m_texts.contains(page))
        m_texts.insert(page, new PageText{.text = orEmpty([&] { return m_pdf->file().text(page); })});
    return *m_texts[page];
}

const PdfRows& PdfSource::rows(int page)
{
    PageText& known = pageText(page);
    if (!known.rows)
        known.rows = PdfRows(orEmpty([&] { return m_pdf->file().boxes(page, 0, int(known.text.size())); }));
    return *known.rows;
}

QList<PdfSource::Line> PdfSource::lines(int page)
{
    const QString text = this->text(page);
    QList<Line> lines;
    for (const QStringView part : formats::printedLines(text)) {
        const QStringView line = part.trimmed();
        const int start = int(line.data() - text.constData());
        if (!line.isEmpty())
            lines.append({start, start + int(line.size())});
    }
    return lines;
}

QRectF PdfSource::boxOf(int page, const Line& line)
{
    const auto lock = acquire(m_mutex);
    return extent(page, line.start, line.end);
}

QRectF PdfSource::extent(int page, int start, int end)
{
    const QList<QRectF> parts = boxes(page, start, end);
    return std::accumulate(parts.begin(), parts.end(), QRectF(), std::bit_or());
}
