#include "praxion/view/Printing.h"

#include "praxion/PraxionError.h"
#include "praxion/view/pdf/PdfSource.h"

#include <QCoreApplication>
#include <QPagedPaintDevice>
#include <QPainter>

namespace {

constexpr double dotsPerInch = 300;

struct Page
{
    PdfSource& pdf;
    int index;
};

/// Qt Pdf can only give a picture of a page. Its text goes underneath, to be found and read aloud.
void paintText(QPainter& painter, const Page& page, bool isTurned)
{
    QFont font;
    font.setPixelSize(12);
    const QFontMetricsF metrics(font, painter.device());
    painter.setFont(font);
    painter.setPen(Qt::white);

    const auto places = page.pdf.places(page.index);
    for (const PdfPlaces::Line& line : places->lines()) {
        const QRectF written = metrics.tightBoundingRect(line.words);
        const QRectF& box = line.box;
        if (written.isEmpty() || box.isEmpty())
            continue;
        // Never upside down, since viewers would then read it backwards.
        const double way = places->directionOf(line).y();
        const double angle = isTurned && way != 0 ? 90 : 90 * way;
        const QSizeF room = angle == 0 ? box.size() : box.size().transposed();
        painter.save();
        painter.translate(box.center());
        painter.rotate(angle);
        // Letters that are taller than they should be would be read with blanks between them.
        const double scale = room.width() / written.width();
        painter.scale(scale, scale);
        painter.drawText(-written.center(), line.words);
        painter.restore();
    }
}

void paintPage(QPainter& painter, const Page& page)
{
    const QPaintDevice& device = *painter.device();
    const QSizeF points = page.pdf.pageSizes().at(page.index);
    const QSizeF sheet(device.width(), device.height());
    const auto fittedOn = [&](const QSizeF& room) { return points.scaled(room, Qt::KeepAspectRatio); };
    const bool isTurned = fittedOn(sheet.transposed()).width() > fittedOn(sheet).width();
    const QSizeF room = isTurned ? sheet.transposed() : sheet;
    const QSizeF fitted = fittedOn(room);
    const QImage picture =
        page.pdf.render(page.index, (fitted * dotsPerInch / device.logicalDpiX()).toSize());
    if (picture.isNull())
        failToPrint();

    painter.save();
    if (isTurned) {
        painter.translate(0, sheet.height());
        painter.rotate(-90); // as books do, with its top at the left
    }
    painter.translate((room.width() - fitted.width()) / 2, 0);
    painter.scale(fitted.width() / points.width(), fitted.height() / points.height());
    paintText(painter, page, isTurned);
    painter.drawImage(QRectF({}, points), picture);
    painter.restore();
}

/// Qt cannot call off a job once it has begun: the sheets so far would be printed. So each page is tried
/// first.
std::vector<Page> soundPagesOf(const QList<PrintSource>& sources)
{
    std::vector<Page> pages;
    for (const auto& [pdf, firstPage, lastPage] : sources) {
        if (lastPage < firstPage)
            failToPrint();
        for (int page = firstPage; page <= lastPage; ++page) {
            if (pdf->render(page, {1, 1}).isNull())
                failToPrint();
            pages.push_back({*pdf, page});
        }
    }
    return pages;
}

int paintSources(const QList<PrintSource>& sources, QPagedPaintDevice& device)
{
    const std::vector<Page> pages = soundPagesOf(sources);
    QPainter painter;
    if (pages.empty() || !painter.begin(&device))
        failToPrint();
    painter.setRenderHint(QPainter::LosslessImageRendering);

    for (const Page& page : pages) {
        if (&page != &pages.front() && !device.newPage())
            failToPrint();
        paintPage(painter, page);
    }
    if (!painter.end())
        failToPrint();
    return int(pages.size());
}

} // namespace

Task<int> paintPages(Task<QList<PrintSource>> sources, std::shared_ptr<QPagedPaintDevice> device)
{
    const QList<PrintSource> ready = co_await sources;
    co_return co_await inBackground([ready, device] { return paintSources(ready, *device); });
}

void failToPrint()
{
    throw PraxionError::taskFailed(
        LXTaskErrorDomainEnum::Content, PraxionError::Unreadable,
        QCoreApplication::translate("Printing", "The pages could not be printed."));
}
