#include "praxion/view/Printing.h"

#include "formats/PdfLibrary.h"
#include "praxion/PraxionError.h"

#include <QBuffer>
#include <QPagedPaintDevice>
#include <QPainter>
#include <QPdfDocument>
#include <QPdfSelection>
#include <QScopeGuard>

namespace {

constexpr double dotsPerInch = 300;

/// Qt Pdf can only give a picture of a page. Its text goes underneath, to be found and read aloud.
void paintText(QPainter& painter, QPdfDocument& document, int page)
{
    QFont font;
    font.setPixelSize(12);
    const QFontMetricsF metrics(font, painter.device());
    painter.setFont(font);
    painter.setPen(Qt::white);

    const QString text = document.getAllText(page).text();
    for (const QStringView part : text.tokenize(u'\n', Qt::SkipEmptyParts)) {
        const QStringView line = part.trimmed();
        const QRectF box =
            document.getSelectionAtIndex(page, int(line.data() - text.data()), int(line.size()))
                .boundingRectangle();
        const double width = metrics.horizontalAdvance(line.toString());
        if (box.isEmpty() || width <= 0)
            continue;
        painter.save();
        painter.translate(box.topLeft());
        painter.scale(box.width() / width, box.height() / metrics.height());
        painter.drawText(QPointF(0, metrics.ascent()), line.toString());
        painter.restore();
    }
}

void paintPage(QPainter& painter, QPdfDocument& document, int page)
{
    auto lock = formats::lockPdfLibrary();
    const QPaintDevice& device = *painter.device();
    const QSizeF points = document.pagePointSize(page);
    const QSizeF fitted = points.scaled(device.width(), device.height(), Qt::KeepAspectRatio);
    const QImage drawing = document.render(page, (fitted * dotsPerInch / device.logicalDpiX()).toSize());
    if (drawing.isNull())
        failToPrint();
    QImage opaque(drawing.size(), QImage::Format_RGB32);
    opaque.fill(Qt::white);
    QPainter(&opaque).drawImage(0, 0, drawing);

    painter.save();
    painter.translate((device.width() - fitted.width()) / 2, 0);
    painter.scale(fitted.width() / points.width(), fitted.height() / points.height());
    paintText(painter, document, page);
    lock.unlock(); // the title can be read on while the sheet is written
    painter.drawImage(QRectF({}, points), opaque);
    painter.restore();
}

int paintSources(const QList<PrintSource>& sources, QPagedPaintDevice& device)
{
    QPainter painter;
    if (sources.isEmpty() || !painter.begin(&device))
        failToPrint();
    painter.setRenderHint(QPainter::LosslessImageRendering);

    int sheets = 0;
    for (const PrintSource& source : sources) {
        QBuffer buffer;
        buffer.setData(source.data);
        buffer.open(QIODevice::ReadOnly);
        auto lock = formats::lockPdfLibrary();
        QPdfDocument document;
        if (source.filePath.isEmpty())
            document.load(&buffer);
        else
            document.load(source.filePath);
        if (document.status() != QPdfDocument::Status::Ready)
            failToPrint();
        const int lastPage = source.lastPage.value_or(document.pageCount() - 1);
        lock.unlock();
        const auto lockForClosing = qScopeGuard([&] { lock.lock(); });

        for (int page = source.firstPage; page <= lastPage; ++page) {
            if (sheets++ > 0 && !device.newPage())
                failToPrint();
            paintPage(painter, document, page);
        }
    }
    if (!painter.end())
        failToPrint();
    return sheets;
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
