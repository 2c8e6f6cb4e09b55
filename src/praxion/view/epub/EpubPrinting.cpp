#include "praxion/view/epub/EpubPrinting.h"

#include "formats/FormatError.h"
#include "praxion/view/Printing.h"
#include "praxion/view/epub/BookPage.h"
#include "praxion/view/epub/PageWatch.h"
#include "praxion/view/pdf/PdfSource.h"

#include <QWebEngineSettings>

namespace {

constexpr double pointsPerPixel = 0.75;
/// Flowing text keeps at least this clear of the paper's edge, in points.
constexpr double leastMargin = 48;

/// The printer's own margins are added when the result is painted, so the sheet is what lies within them.
QPageLayout sheetFor(const QPageLayout& paper, const QSizeF& pageSize)
{
    const auto sheet = [](const QSizeF& points, double margin) {
        return QPageLayout(QPageSize(points, QPageSize::Point, {}, QPageSize::ExactMatch),
                           QPageLayout::Portrait, QMarginsF(margin, margin, margin, margin));
    };
    if (!pageSize.isEmpty())
        return sheet(pageSize * pointsPerPixel + QSizeF(1, 1), 0);
    return sheet(paper.paintRect(QPageLayout::Point).size(),
                 std::max(0.0, leastMargin - paper.margins(QPageLayout::Point).left()));
}

bool isBlank(PdfSource& pdf, int page)
{
    constexpr double detail = 0.5; // enough to see a hairline by
    const QImage picture = pdf.render(page, (pdf.pageSizes()[page] * detail).toSize());
    QImage paper = picture;
    paper.fill(Qt::white);
    return !picture.isNull() && picture == paper;
}

/// The margins after a chapter's last words may need a sheet more than the words do.
int lastPrintedPage(PdfSource& pdf)
{
    int page = int(pdf.pageSizes().size()) - 1;
    while (page > 0 && isBlank(pdf, page))
        --page;
    return page;
}

std::shared_ptr<PdfSource> sourceOf(const QByteArray& printed)
try {
    return std::make_shared<PdfSource>(printed);
} catch (const formats::FormatError&) {
    failToPrint();
}

} // namespace

Job<PrintSource> printToPdf(const QObject*, QUrl url, QPageLayout paper, QSizeF pageSize)
{
    const auto page = std::make_unique<BookPage>();
    page->settings()->setAttribute(QWebEngineSettings::JavascriptEnabled, false);
    new PageWatch(page.get());

    const Deferred<bool> loaded;
    const Deferred<QByteArray> printed;
    // Every answer is queued: the page must not be destroyed from within one of its own calls.
    const QObject waiter;
    QObject::connect(
        page.get(), &BookPage::loadFinished, &waiter, [loaded](bool ok) { loaded.resolve(ok); },
        Qt::QueuedConnection);
    QObject::connect(
        page.get(), &BookPage::renderProcessTerminated, &waiter,
        [loaded, printed] {
            printed.resolve();
            loaded.resolve(false);
        },
        Qt::QueuedConnection);

    page->open(url);
    if (!co_await loaded.job())
        failToPrint();
    page->printToPdf(
        [printed](const QByteArray& pdf) { callSoon(qApp, [printed, pdf] { printed.resolve(pdf); }); },
        sheetFor(paper, pageSize), pageSize.isEmpty() ? QPageRanges() : QPageRanges::fromString("1"));
    const QByteArray data = co_await printed.job();
    if (data.isEmpty())
        failToPrint();
    co_return co_await inBackground([data] {
        const auto pdf = sourceOf(data);
        return PrintSource{.pdf = pdf, .lastPage = lastPrintedPage(*pdf)};
    });
}
