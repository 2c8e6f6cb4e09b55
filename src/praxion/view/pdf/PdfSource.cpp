#include "praxion/view/pdf/PdfSource.h"

#include <QAbstractItemModel>
#include <QBuffer>
#include <QLibrary>
#include <QPdfDocument>
#include <QPdfLink>
#include <QPdfSelection>

#include <numeric>

namespace {

/// The smallest and largest side that the format allows.
constexpr double shortestSide = 3;
constexpr double longestSide = 14'400;

/// Qt 6.4 exports `QPdfLinkModel` but ships no header for it, so it is made through its meta-object.
std::unique_ptr<QAbstractItemModel> makeLinkModel()
{
    static const auto* type = reinterpret_cast<const QMetaObject*>(
        QLibrary::resolve("Qt6Pdf", QT_VERSION_MAJOR, "_ZN13QPdfLinkModel16staticMetaObjectE"));
    void* model = type ? type->metaType().create() : nullptr;
    return std::unique_ptr<QAbstractItemModel>(static_cast<QAbstractItemModel*>(model));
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
QList<QRectF> joinedByLine(const QList<QPolygonF>& runs, const QTransform& placement)
{
    const auto continues = [](const QRectF& band, const QRectF& box) {
        const double reach = 2 * std::max(box.height(), band.height());
        return !(isUpright(band) && isUpright(box)) && band.adjusted(-reach, 0, reach, 0).intersects(box);
    };
    QList<QRectF> bands;
    for (const QPolygonF& run : runs) {
        const QRectF box = placement.mapRect(run.boundingRect());
        if (!bands.isEmpty() && continues(bands.last(), box))
            bands.last() |= box;
        else
            bands << box;
    }
    return bands;
}

} // namespace

PdfSource::PdfSource(const QString& filePath) : m_filePath(filePath)
{
    const auto lock = formats::lockPdfLibrary();
    m_document->load(filePath);
    measurePages();
}

PdfSource::PdfSource(const QByteArray& data)
{
    const auto lock = formats::lockPdfLibrary();
    auto* buffer = new QBuffer(m_document.get());
    buffer->setData(data);
    buffer->open(QIODevice::ReadOnly);
    m_document->load(buffer);
    measurePages();
}

void PdfSource::measurePages()
{
    for (int page = 0; page < m_document->pageCount(); ++page) {
        const QSizeF size = m_document->pagePointSize(page);
        m_pageSizes << size.expandedTo({shortestSide, shortestSide}).boundedTo({longestSide, longestSide});
    }
}

QImage PdfSource::render(int page, QSize pixels, const std::stop_token& stop)
{
    const auto lock = formats::lockPdfLibrary();
    return stop.stop_requested() ? QImage() : formats::drawPdfPage(*m_document, page, pixels);
}

QString PdfSource::text(int page)
{
    const auto lock = formats::lockPdfLibrary();
    return pageText(page).text;
}

QList<PdfLink> PdfSource::links(int page)
{
    const auto lock = formats::lockPdfLibrary();
    const auto model = makeLinkModel();
    if (!model)
        return {};
    model->setProperty("document", QVariant::fromValue(m_document.get()));
    model->setProperty("page", page); // after the document, which resets it

    QList<PdfLink> links;
    const int linkRole = model->roleNames().key("link");
    for (int row = 0; row < model->rowCount(); ++row) {
        const auto link = model->index(row, 0).data(linkRole).value<QPdfLink>();
        for (const QRectF& area : link.rectangles())
            links << PdfLink{placement(page).mapRect(area.normalized()), link.url(), link.page()};
    }
    return links;
}

QList<QRectF> PdfSource::boxes(int page, int start, int end)
{
    const auto lock = formats::lockPdfLibrary();
    PageText& known = pageText(page);
    end = std::min(end, int(known.text.size()));
    if (start < 0 || start >= end)
        return {};
    const auto [entry, isNew] = known.boxes.try_emplace({start, end});
    if (isNew)
        entry->second =
            joinedByLine(m_document->getSelectionAtIndex(page, start, end - start).bounds(), placement(page));
    return entry->second;
}

std::optional<int> PdfSource::caretAt(int page, QPointF point)
{
    const auto lock = formats::lockPdfLibrary();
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

QTransform PdfSource::placement(int page)
{
    if (m_filePath.isEmpty())
        return {};
    if (!m_structure)
        m_structure.emplace(m_filePath);
    return m_structure->placement(page);
}

PdfSource::PageText& PdfSource::pageText(int page)
{
    if (!m_texts.contains(page))
        m_texts.insert(page, new PageText{.text = m_document->getAllText(page).text()});
    return *m_texts[page];
}

QList<PdfSource::Line> PdfSource::lines(int page)
{
    const auto lock = formats::lockPdfLibrary();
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
