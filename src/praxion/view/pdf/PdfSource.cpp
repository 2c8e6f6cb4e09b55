#include "praxion/view/pdf/PdfSource.h"

#include "formats/Pdf.h"
#include "platform/OutsideWait.h"

#include <numeric>

namespace {

/// Without a decoder, a page is as one that can't be read.
template <typename F>
std::invoke_result_t<F> orEmpty(F ask)
try {
    return ask();
} catch (const formats::DecoderUnavailable&) {
    return {};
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

/// As a line is that runs up or down the page.
bool isUpright(const QRectF& box)
{
    return box.height() > 3 * box.width();
}

/// A step off a line weighs more than one along it, so that a drag past a line's end stays on it.
double distance(QPointF point, const QRectF& line)
{
    constexpr double offLineWeight = 8;
    const double across = std::max({line.left() - point.x(), point.x() - line.right(), 0.0});
    const double down = std::max({line.top() - point.y(), point.y() - line.bottom(), 0.0});
    return isUpright(line) ? across * offLineWeight + down : across + down * offLineWeight;
}

/// Qt Pdf gives a tight box for each run of one font; those of a line are joined into one band.
QList<QRectF> joinedByLine(const std::vector<QRectF>& runs)
{
    const auto continues = [](const QRectF& band, const QRectF& box) {
        const double reach = 2 * std::max(box.height(), band.height());
        return !(isUpright(band) && isUpright(box)) && band.adjusted(-reach, 0, reach, 0).intersects(box);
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

QList<PdfLink> PdfSource::links(int page)
{
    const auto links = orEmpty([&] { return m_pdf->file().links(page); });
    return {links.begin(), links.end()};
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

std::optional<int> PdfSource::caretAt(int page, QPointF point)
{
    const auto lock = acquire(m_mutex);
    const QList<Line> all = lines(page);
    if (all.isEmpty())
        return std::nullopt;
    const Line line = std::ranges::min(all, {}, [&](const Line& each) { return distance(point, each.box); });
    const QPointF direction = directionOf(page, line);
    const auto along = [&](QPointF place) { return QPointF::dotProduct(place, direction); };

    // The first character whose middle lies beyond the point. Blanks have no box of their own, so each
    // character is measured by how far it extends the line.
    const auto reachOf = [&](int end) {
        const QRectF box = extent(page, line.start, end);
        return box.isNull() ? std::min(along(line.box.topLeft()), along(line.box.bottomRight()))
                            : std::max(along(box.topLeft()), along(box.bottomRight()));
    };
    const auto isBefore = [&](double reach) { return reach < along(point); };
    int low = line.start;
    for (int high = line.end; low < high;) {
        const int middle = std::midpoint(low, high);
        if (isBefore(reachOf(middle + 1)))
            low = middle + 1;
        else
            high = middle;
    }
    return low < line.end && isBefore(std::midpoint(reachOf(low), reachOf(low + 1))) ? low + 1 : low;
}

QPointF PdfSource::directionOf(int page, const Line& line)
{
    const QPointF way = line.box.center() - extent(page, line.start, line.start + 1).center();
    if (line.end - line.start > 2 && line.box.height() > line.box.width() && qAbs(way.y()) > qAbs(way.x()))
        return {0, way.y() < 0 ? -1.0 : 1.0};
    return {way.x() < 0 ? -1.0 : 1.0, 0};
}

PdfSource::PageText& PdfSource::pageText(int page)
{
    if (!m_texts.contains(page))
        m_texts.insert(page, new PageText{.text = orEmpty([&] { return m_pdf->file().text(page); })});
    return *m_texts[page];
}

QList<PdfSource::Line> PdfSource::lines(int page)
{
    const auto lock = acquire(m_mutex);
    PageText& known = pageText(page);
    if (!known.lines) {
        known.lines.emplace();
        for (const QStringView part : known.text.tokenize(u'\n', Qt::SkipEmptyParts)) {
            const QStringView line = part.trimmed();
            const int start = int(line.data() - known.text.constData());
            const int end = start + int(line.size());
            if (const QRectF box = extent(page, start, end); !box.isNull())
                known.lines->append({start, end, box});
        }
    }
    return *known.lines;
}

QRectF PdfSource::extent(int page, int start, int end)
{
    const QList<QRectF> parts = boxes(page, start, end);
    return std::accumulate(parts.begin(), parts.end(), QRectF(), std::bit_or());
}
