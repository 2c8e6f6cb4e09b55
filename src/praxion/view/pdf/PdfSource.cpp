#include "praxion/view/pdf/PdfSource.h"

#include "formats/PdfLock.h"

#include <QAbstractItemModel>
#include <QLibrary>
#include <QPainter>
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

/// A step up or down weighs more than one sideways, so that a drag past a line's end stays on it.
double distance(QPointF point, const QRectF& box)
{
    constexpr double verticalWeight = 8;
    const double across = std::max({box.left() - point.x(), point.x() - box.right(), 0.0});
    const double down = std::max({box.top() - point.y(), point.y() - box.bottom(), 0.0});
    return across + down * verticalWeight;
}

/// Qt Pdf gives a tight box for each run of one font; those of a line are joined into one band.
QList<QRectF> joinedByLine(const QList<QPolygonF>& runs)
{
    QList<QRectF> bands;
    for (const QPolygonF& run : runs) {
        const QRectF box = run.boundingRect();
        const double reach = bands.isEmpty() ? 0 : 2 * std::max(box.height(), bands.last().height());
        if (reach > 0 && bands.last().adjusted(-reach, 0, reach, 0).intersects(box))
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
    m_document = std::make_unique<QPdfDocument>();
    m_document->load(filePath);
    for (int page = 0; page < m_document->pageCount(); ++page) {
        const QSizeF size = m_document->pagePointSize(page);
        m_pageSizes << size.expandedTo({shortestSide, shortestSide}).boundedTo({longestSide, longestSide});
    }
    // It handles no events, and any thread may be the last to let go of it.
    m_document->moveToThread(nullptr);
}

PdfSource::~PdfSource()
{
    const auto lock = formats::lockPdfLibrary();
    m_document.reset();
}

QImage PdfSource::render(int page, QSize pixels, const std::stop_token& stop)
{
    const auto lock = formats::lockPdfLibrary();
    if (stop.stop_requested())
        return {};
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    const QImage drawing = m_document->render(page, pixels, options);
    if (drawing.isNull())
        return {};
    QImage opaque(drawing.size(), QImage::Format_RGB32);
    opaque.fill(Qt::white);
    QPainter(&opaque).drawImage(0, 0, drawing);
    return opaque;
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
            links << PdfLink{area.normalized(), link.url(), link.page()};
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
        entry->second = joinedByLine(m_document->getSelectionAtIndex(page, start, end - start).bounds());
    return entry->second;
}

std::optional<int> PdfSource::caretAt(int page, QPointF point)
{
    const auto lock = formats::lockPdfLibrary();
    const QList<Line> all = lines(page);
    if (all.isEmpty())
        return std::nullopt;
    const Line line = std::ranges::min(all, {}, [&](const Line& each) { return distance(point, each.box); });
    const bool runsLeft =
        QStringView(pageText(page).text).sliced(line.start, line.end - line.start).isRightToLeft();

    // The first character whose middle lies beyond the point. Blanks have no box of their own, so each
    // character is measured by how far it extends the line.
    const auto reachOf = [&](int end) {
        const QRectF box = end > line.start ? extent(page, line.start, end) : QRectF();
        if (box.isNull())
            return runsLeft ? line.box.right() : line.box.left();
        return runsLeft ? box.left() : box.right();
    };
    const auto isBefore = [&](double x) { return runsLeft ? x > point.x() : x < point.x(); };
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

PdfSource::PageText& PdfSource::pageText(int page)
{
    if (!m_texts.contains(page))
        m_texts.insert(page, new PageText{.text = m_document->getAllText(page).text()});
    return *m_texts[page];
}

const QList<PdfSource::Line>& PdfSource::lines(int page)
{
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
