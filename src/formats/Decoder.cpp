/*
 * Sends requests to a helper process and decides what a failure says: something about the file, or
 * only about the computer. Both kinds of request pass through attempt, which starts a process if
 * there is none, sends, and lets a callback read the reply under the same deadline. Failures of
 * the process end in drop, which discards it and throws if the file is not to blame.
 */
#include "formats/Decoder.h"

#include <QLoggingCategory>

namespace formats {
namespace {

Q_LOGGING_CATEGORY(decoderLog, "pellora.decoder")

constexpr std::chrono::seconds timeToStart{30};
constexpr qsizetype bytesPerPixel = 4;

/// A file that takes too long keeps its decoder at work. One whose decoder had less than this share of the
/// time was held up by other programs, or by the disk.
constexpr int shareOfTimeAtWork = 10;

// Wraps the received bytes without copying the pixels. The byte array moves to the heap and
// belongs to the image, whose cleanup function deletes it. A size that doesn't fit the bytes gives
// a null image: 100 by 50 pixels need 20,000 bytes. The product is taken in 64 bits, as it could
// overflow an int.
QImage imageOf(const PixelLayout& layout, QByteArray rows)
{
    if (layout.size.isEmpty()
        || qint64(layout.size.width()) * layout.size.height() != rows.size() / bytesPerPixel)
        return {};
    auto* kept = new QByteArray(std::move(rows));
    return {reinterpret_cast<uchar*>(kept->data()),
            layout.size.width(),
            layout.size.height(),
            layout.hasAlpha ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32,
            [](void* bytes) { delete static_cast<QByteArray*>(bytes); },
            kept};
}

} // namespace

std::optional<QImage> Decoder::askForImage(const QByteArray& request)
{
    QImage image;
    const bool isAnswered = attempt(request, [&](QDeadlineTimer deadline) {
        // The reply comes as two messages, the layout and then the pixels, and must be read in
        // that order.
        PixelLayout layout;
        unpack(m_process->receive(deadline), layout);
        image = imageOf(layout, m_process->receive(deadline));
    });
    return isAnswered ? std::optional(image) : std::nullopt;
}

std::optional<PdfSummary> Decoder::summary()
{
    return m_process || start() ? std::optional(m_summary) : std::nullopt;
}

bool Decoder::start()
{
    m_isFresh = true;
    try {
        m_process.emplace(m_program,
                          ConfinedProcess::Options{.arguments = {m_pdf ? "--pdf" : "--pictures"},
                                                   .mostReplyBytes = mostDecodedPixels * bytesPerPixel});
        // An empty request waits until the process answers, so that a slow start isn't counted
        // against the time limit of the first real request.
        m_process->request({}, timeToStart);
        m_workBefore = m_process->processorTime();
    } catch (const ProcessError& error) {
        drop(error);
        throw DecoderUnavailable(
            tr("The part of Pellora that reads PDFs and pictures could not be started."));
    }
    // From here a failure is put down to the PDF and gives false, whereas one above means that no
    // decoder can run at all.
    try {
        if (m_pdf)
            unpack(m_process->request(pack(Request::OpenPdf), timeLimit.load(), m_pdf), m_summary);
        return true;
    } catch (const ProcessError& error) {
        drop(error);
        return false;
    }
}

bool Decoder::attempt(const QByteArray& request, const std::function<void(QDeadlineTimer)>& readReply)
{
    if (!m_process && !start())
        return false;
    // Only the first request after a start finds the process fresh.
    const bool wasFresh = std::exchange(m_isFresh, false);
    try {
        m_workBefore = m_process->processorTime();
        const QDeadlineTimer deadline(timeLimit.load());
        m_process->send(request, deadline);
        readReply(deadline);
        return true;
    } catch (const ProcessError& error) {
        // After drop there is no process, so the second attempt starts a fresh one, and if that
        // dies as well the request is given up. A request that overran its time isn't repeated.
        drop(error);
        // Its memory may have been used up by earlier requests.
        return error.reason() == ProcessError::Reason::Died && !wasFresh && attempt(request, readReply);
    } catch (...) {
        m_process.reset(); // nobody would take its reply
        throw;
    }
}

void Decoder::drop(const ProcessError& error)
{
    // Has to be worked out before the process is reset. With a limit of 10 seconds, less than 1
    // second of processor time means that it was held up.
    const bool wasHeldUp =
        m_process && error.reason() == ProcessError::Reason::TimedOut
        && m_process->processorTime() - m_workBefore < timeLimit.load() / shareOfTimeAtWork;
    m_process.reset();
    if (error.reason() == ProcessError::Reason::Killed)
        throw DecoderUnavailable(tr("Pellora is closing."));
    if (wasHeldUp)
        throw DecoderUnavailable(tr("This computer is too busy just now. Please try again in a moment."));
    qCWarning(decoderLog) << "A decoder was given up:" << error.what();
}

} // namespace formats
