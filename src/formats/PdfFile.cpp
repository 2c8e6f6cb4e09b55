#include "formats/PdfFile.h"

#include "platform/OutsideWait.h"

#include <QFile>

#include <sys/mman.h>

namespace formats {
namespace {

/// A file states its own number of pages, and each costs time and memory whether it exists or not.
constexpr int mostPages = 100'000;

/// After these, no more text is asked for: indexing a file of nothing but such pages would never end.
constexpr size_t mostFailures = 8;

constexpr QSizeF letterPaper(612, 792);

/// The smallest and largest side that the format allows.
constexpr double shortestSide = 3;
constexpr double longestSide = 14'400;

FileDescriptor fileHolding(const QByteArray& data)
{
    FileDescriptor descriptor(::memfd_create("pdf", MFD_CLOEXEC));
    if (QFile file; descriptor && file.open(descriptor.number(), QFile::WriteOnly))
        file.write(data);
    return descriptor;
}

} // namespace

PdfFile::PdfFile(const QString& path) : PdfFile(FileDescriptor::openForReading(path)) {}

PdfFile::PdfFile(const QByteArray& data) : PdfFile(fileHolding(data)) {}

PdfFile::PdfFile(FileDescriptor file)
    : m_decoder(file ? std::move(file) : throw FormatError(tr("The title's file can't be opened.")))
{
    const OutsideWait wait;
    const auto summary = m_decoder.summary();
    if (!summary)
        throw FormatError(tr("The PDF is damaged, or takes too much time or memory to open."));
    if (summary->isProtected)
        throw FormatError(tr("The PDF is protected, and can't be read here."));
    if (summary->pageCount < 1 || summary->pageCount > mostPages)
        throw FormatError(tr("The PDF is damaged or incomplete."));
    m_summary = *summary;
}

template <typename Reply>
Reply PdfFile::ask(Request request, const auto&... arguments)
{
    const OutsideWait wait;
    const std::scoped_lock lock(m_mutex);
    return m_decoder.ask<Reply>(pack(request, arguments...)).value_or(Reply());
}

template <typename Reply>
Reply PdfFile::askOfPage(Request request, int page, const auto&... arguments)
{
    const OutsideWait wait;
    const std::scoped_lock lock(m_mutex);
    if (page < 0 || page >= m_summary.pageCount || m_failed.contains({request, page})
        || m_failed.size() >= mostFailures)
        return {};
    auto reply = m_decoder.ask<Reply>(pack(request, page, arguments...));
    if (!reply)
        m_failed.emplace(request, page);
    return std::move(reply).value_or(Reply());
}

std::vector<QSizeF> PdfFile::pageSizes(int count)
{
    constexpr int mostAtOnce = 1000; // or the longest manuals would take too long on a busy computer
    std::vector<QSizeF> sizes;
    while (std::ssize(sizes) < count) {
        const int first = int(sizes.size()), next = std::min(count, first + mostAtOnce);
        std::ranges::copy(ask<std::vector<QSizeF>>(Request::PageSizes, first, next - first),
                          std::back_inserter(sizes));
        sizes.resize(next, letterPaper);
    }
    for (QSizeF& size : sizes) {
        const bool isNumber = !qIsNaN(size.width() + size.height());
        size = isNumber ? size.expandedTo({shortestSide, shortestSide}).boundedTo({longestSide, longestSide})
                        : letterPaper;
    }
    return sizes;
}

std::vector<QString> PdfFile::pageLabels()
{
    auto labels = ask<std::vector<QString>>(Request::PageLabels);
    while (std::ssize(labels) < m_summary.pageCount)
        labels.push_back(QString::number(labels.size() + 1));
    labels.resize(m_summary.pageCount);
    return labels;
}

std::vector<PdfOutlineEntry> PdfFile::outline()
{
    return ask<std::vector<PdfOutlineEntry>>(Request::Outline);
}

QString PdfFile::text(int page)
{
    {
        const std::scoped_lock lock(m_textsMutex);
        if (const QString* known = m_texts[page])
            return *known;
    }
    const auto text = askOfPage<QString>(Request::PageText, page);
    const std::scoped_lock lock(m_textsMutex);
    m_texts.insert(page, new QString(text));
    return text;
}

std::vector<PdfLink> PdfFile::links(int page)
{
    return askOfPage<std::vector<PdfLink>>(Request::PageLinks, page);
}

std::vector<QRectF> PdfFile::boxes(int page, int start, int end)
{
    return askOfPage<std::vector<QRectF>>(Request::TextBoxes, page, start, end);
}

std::vector<std::pair<int, QRectF>> PdfFile::placesOf(int page, QChar character)
{
    return askOfPage<std::vector<std::pair<int, QRectF>>>(Request::PlacesOf, page, character);
}

int PdfFile::gapAt(int page, QPointF earlier, QPointF point)
{
    return askOfPage<int>(Request::TextGap, page, earlier, point);
}

QImage PdfFile::draw(int page, QSize pixels, const std::stop_token& stop)
{
    const OutsideWait wait;
    const std::scoped_lock lock(m_mutex);
    if (stop.stop_requested() || m_failed.contains({Request::DrawPage, page}))
        return {};
    const auto image = m_decoder.askForImage(pack(Request::DrawPage, page, pixels));
    if (!image)
        m_failed.emplace(Request::DrawPage, page);
    return image.value_or(QImage());
}

} // namespace formats
