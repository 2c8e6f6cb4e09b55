// Decodes what a title holds, on behalf of formats::Decoder: one PDF, or any number of pictures and formulas.

#include "formats/decoder/Formulas.h"
#include "formats/decoder/PdfReader.h"
#include "formats/decoder/Pictures.h"
#include "formats/decoder/WorkAhead.h"
#include "platform/process/Confinement.h"

#include <QCoreApplication>
#include <QLoggingCategory>
#include <QStandardPaths>

#include <cstring>
#include <malloc.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace formats;

namespace {

/// Room for the largest picture. Three decoders at this limit leave Pellora within 1.5 GB.
constexpr qint64 memoryLimit = 320 << 20;

QStringList fontFolders()
{
    using Paths = QStandardPaths;
    return Paths::standardLocations(Paths::FontsLocation)
           + QStringList{"/etc/fonts",
                         "/usr/share/fontconfig",
                         "/usr/share/fonts",
                         "/usr/share/X11/fonts",
                         "/usr/local/share/fonts",
                         "/var/cache/fontconfig",
                         Paths::writableLocation(Paths::GenericCacheLocation) + "/fontconfig",
                         Paths::writableLocation(Paths::GenericConfigLocation) + "/fontconfig"};
}

void reply(Channel& channel, const auto& value)
{
    channel.send(pack(value));
}

void reply(Channel& channel, const QImage& image)
{
    channel.send(pack(PixelLayout{image.size(), image.hasAlphaChannel()}));
    channel.send({image.constBits(), image.sizeInBytes()});
}

/// Replies with what `work` makes of the request's arguments.
template <typename... Arguments>
void answer(const QByteArray& request, Channel& channel, const auto& work)
{
    Request kind{};
    std::tuple<Arguments...> arguments;
    std::apply([&](auto&... each) { unpack(request, kind, each...); }, arguments);
    reply(channel, std::apply(work, arguments));
}

void serve(Channel::Message message, Channel& channel, std::optional<PdfReader>& pdf, WorkAhead& texts)
{
    const auto ofPdf = [&](auto member) { return std::bind_front(member, &pdf.value()); };
    const QByteArray& request = message.bytes;
    Request kind{};
    unpack(request, kind);
    switch (kind) {
    case Request::OpenPdf:
        return reply(channel, pdf.emplace(std::move(message.file)).summary());
    case Request::PageSizes:
        return answer<int, int>(request, channel, ofPdf(&PdfReader::pageSizes));
    case Request::PageLabels:
        return answer(request, channel, ofPdf(&PdfReader::pageLabels));
    case Request::Outline:
        return answer(request, channel, ofPdf(&PdfReader::outline));
    case Request::PageText:
        return texts.answer(request, channel, ofPdf(&PdfReader::text));
    case Request::PageLetters:
        break; // is for pellora-poppler
    case Request::TextBetween:
        return answer<int, int, int>(request, channel, ofPdf(&PdfReader::textBetween));
    case Request::PageLinks:
        return answer<int>(request, channel, ofPdf(&PdfReader::links));
    case Request::DrawPage:
        return answer<int, QSize>(request, channel, ofPdf(&PdfReader::draw));
    case Request::MeasureBitmap:
        return answer<QByteArray>(request, channel, pictures::measureBitmap);
    case Request::DrawPicture:
        return answer<QByteArray, QSize>(request, channel, pictures::draw);
    case Request::DrawPart:
        return answer<QByteArray, QSize, QRect>(request, channel, pictures::drawPart);
    case Request::ReadFormulas:
        return answer<std::vector<QString>>(request, channel, formulas::read);
    }
}

} // namespace

/// Takes the place of the system's own, also for libraries. Qt Pdf gives back the memory of each few letters,
/// up to 170 times a page, and wants it again at once. It gets it as from the system, empty, but in half the
/// time.
extern "C" Q_DECL_EXPORT int madvise(void* start, size_t length, int advice) noexcept
{
    constexpr size_t mostKept = 256 << 10;
    if (advice != MADV_DONTNEED || length > mostKept)
        return int(::syscall(SYS_madvise, start, length, advice));
    std::memset(start, 0, length);
    return 0;
}

int main(int argc, char** argv)
{
    qputenv("QT_NO_GLIB", "1");
    qputenv("QV4_FORCE_INTERPRETER", "1"); // its compiler would need shared memory
    const QCoreApplication application(argc, argv);
    // A page's picture takes megabytes, and so does each font that a file leaves out. To get them from the
    // system anew for each request takes as long as the drawing itself.
    ::mallopt(M_MMAP_THRESHOLD, 32 << 20);
    ::mallopt(M_TRIM_THRESHOLD, 32 << 20);
    if (QCoreApplication::arguments().contains("--pictures"))
        pictures::loadCodecs();
    QLoggingCategory::setFilterRules("default.warning=false"); // Qt Pdf wonders about texts that it has found
    confine({.memoryBytes = memoryLimit, .readablePaths = fontFolders()});

    std::optional<PdfReader> pdf;
    WorkAhead texts;
    return serveRequests([&](Channel::Message message, Channel& channel) {
        if (message.bytes.isEmpty())
            channel.send({});
        else
            serve(std::move(message), channel, pdf, texts);
    });
}
