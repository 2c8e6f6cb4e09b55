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
    // The QFile doesn't own a number that it is opened on: its end writes out what it has
    // buffered, and the descriptor stays open to be returned.
    if (QFile file; descriptor && file.open(descriptor.number(), QFile::WriteOnly))
        file.write(data);
    return descriptor;
}

/// With a place of its own, which two readers can't share.
FileDescriptor openAgain(const FileDescriptor& file)
{
    // A duplicated descriptor would share its offset with the first. Opening the link under /proc
    // makes a separate one, and works for a memfd too, which has no path.
    return FileDescriptor::openForReading(QString("/proc/self/fd/%1").arg(file.number()));
}

} // namespace

PdfFile::PdfFile(const QString& path) : PdfFile(FileDescriptor::openForReading(path)) {}

PdfFile::PdfFile(const QByteArray& data) : PdfFile(fileHolding(data)) {}

// Members start in the order of their declaration, so the first checks the descriptor for all
// four, and only the last may take it over.
PdfFile::PdfFile(FileDescriptor file)
    : m_reader{.decoder = Decoder("pellora-decoder",
                                  file ? openAgain(file)
                                       : throw FormatError(tr("The title's file can't be opened.")))},
      m_letterReader{.decoder = Decoder("pellora-poppler", openAgain(file))},
      m_secondReader{.decoder = Decoder("pellora-decoder", openAgain(file))},
      m_secondLetterReader{.decoder = Decoder("pellora-poppler", std::move(file))}
{
    const OutsideWait wait;
    const auto summary = m_reader.decoder.summary();
    if (!summary)
        throw FormatError(tr("The PDF is damaged, or takes too much time or memory to open."));
    if (summary->isProtected)
        throw FormatError(
            tr("The PDF is locked with a password or copy protection, and can't be read here."));
    if (summary->pageCount < 1 || summary->pageCount > mostPages)
        throw FormatError(tr("The PDF is damaged or incomplete."));
    m_summary = *summary;
}

// A failure isn't noted here, so the next call asks again.
template <typename Reply>
Reply PdfFile::ask(Request request, const auto&... arguments)
{
    const OutsideWait wait;
    const std::scoped_lock lock(m_reader.mutex);
    return m_reader.decoder.ask<Reply>(pack(request, arguments...)).value_or(Reply());
}

template <typename Reply>
Reply PdfFile::askOfPage(Reader& reader, Request request, int page, int next,
                         const std::function<void()>& meanwhile)
{
    const OutsideWait wait;
    const std::scoped_lock lock(reader.mutex);
    // Looked up under the lock, as the thread that held it before may just have failed on this
    // page. Failures of all kinds count together: the eighth ends every page request to this
    // reader except drawing.
    if (page < 0 || page >= m_summary.pageCount || reader.failed.contains({request, page})
        || reader.failed.size() >= mostFailures)
        return {};
    const auto attempt = [&] { return reader.decoder.ask<Reply>(pack(request, page, next), meanwhile); };
    // The reader may still be busy with the page it was told to read on in. If that was 7 and 12
    // is wanted, a failure may be due to 7, so 12 gets a second attempt. If 7 itself is wanted,
    // one failure is enough.
    const int begun = std::exchange(reader.next, next);
    auto reply = attempt();
    if (!reply && begun >= 0 && begun != page)
        reply = attempt(); // the other page may have been to blame
    if (!reply)
        reader.failed.emplace(request, page);
    return std::move(reply).value_or(Reply());
}

std::vector<QSizeF> PdfFile::pageSizes(int count)
{
    constexpr int mostAtOnce = 1000; // or the longest manuals would take too long on a busy computer
    std::vector<QSizeF> sizes;
    while (std::ssize(sizes) < count) {
        // 2500 pages are asked for as 0 to 999, 1000 to 1999 and 2000 to 2499, and other requests
        // can have the reader in between.
        const int first = int(sizes.size()), next = std::min(count, first + mostAtOnce);
        std::ranges::copy(ask<std::vector<QSizeF>>(Request::PageSizes, first, next - first),
                          std::back_inserter(sizes));
        // Fills up a short reply and cuts a long one, so the loop moves on even if nothing came.
        sizes.resize(next, letterPaper);
    }
    for (QSizeF& size : sizes) {
        // The sum is NaN if either side is, which comparing with the limits wouldn't reliably
        // remove. A page of 0 by 20,000 becomes 3 by 14,400.
        const bool isNumber = !qIsNaN(size.width() + size.height());
        size = isNumber ? size.expandedTo({shortestSide, shortestSide}).boundedTo({longestSide, longestSide})
                        : letterPaper;
    }
    return sizes;
}

std::vector<QString> PdfFile::pageLabels()
{
    auto labels = ask<std::vector<QString>>(Request::PageLabels);
    // With three labels for five pages, the last two become 4 and 5. Surplus labels are cut, so
    // that a page's index always finds its label.
    while (std::ssize(labels) < m_summary.pageCount)
        labels.push_back(QString::number(labels.size() + 1));
    labels.resize(m_summary.pageCount);
    return labels;
}

std::vector<PdfOutlineEntry> PdfFile::outline()
{
    return ask<std::vector<PdfOutlineEntry>>(Request::Outline);
}

QString PdfFile::characters(int page)
{
    return askOfPage<QString>(m_reader, Request::PageText, page);
}

std::shared_ptr<const PageLetters> PdfFile::letters(int page)
{
    return m_letters.get(page, [this, page] { return readLetters(page); });
}

int PdfFile::prepareForManyThreads()
{
    m_isReadByMany = true;
    return 3; // which make text of the letters while the next are read
}

PageLetters PdfFile::readLetters(int page)
{
    constexpr int pagesForOne = 1200; // more decoders take memory, and time to start
    // Of 1500 pages, the second pair of readers takes the odd ones: while it reads page 7, it is
    // told to go on with 9. With a single pair the remainder is always 0.
    const int readers = m_isReadByMany && m_summary.pageCount > pagesForOne ? 2 : 1;
    const bool isForSecond = page % readers == 1;
    const int next = m_isReadByMany && page + readers < m_summary.pageCount ? page + readers : -1;
    std::optional<QString> text;
    // Asks only once, however often it is called: the request for letters may be attempted twice,
    // or be turned down before it gets to call this, which the call below makes up for.
    const std::function<void()> readText = [&] {
        if (!text)
            text = askOfPage<QString>(isForSecond ? m_secondReader : m_reader, Request::PageText, page, next);
    };
    // Both programs read the page at the same time.
    PrintedLetters printed = askOfPage<PrintedLetters>(isForSecond ? m_secondLetterReader : m_letterReader,
                                                       Request::PageLetters, page, next, readText);
    readText();
    return withPlaces(*text, std::move(printed));
}

PrintedText PdfFile::textBetween(int page, int start, int end)
{
    return ask<PrintedText>(Request::TextBetween, page, start, end);
}

std::vector<PdfLink> PdfFile::links(int page)
{
    return askOfPage<std::vector<PdfLink>>(m_reader, Request::PageLinks, page);
}

QImage PdfFile::draw(int page, QSize pixels, const std::stop_token& stop)
{
    const OutsideWait wait;
    const std::scoped_lock lock(m_reader.mutex);
    // The stop counts only until the drawing begins. Failures of other pages don't prevent this
    // one, but a failed drawing adds to the limit in askOfPage.
    if (stop.stop_requested() || m_reader.failed.contains({Request::DrawPage, page}))
        return {};
    const auto image = m_reader.decoder.askForImage(pack(Request::DrawPage, page, pixels));
    if (!image)
        m_reader.failed.emplace(Request::DrawPage, page);
    return image.value_or(QImage());
}

} // namespace formats
