#pragma once

#include "formats/FormatError.h"
#include "formats/decoder/Protocol.h"
#include "platform/process/ConfinedProcess.h"

#include <QCoreApplication>
#include <QImage>

#include <functional>
#include <optional>

namespace formats {

/// No decoder could be started, the computer was too busy to let it work, or Pellora is ending. It says
/// nothing about the file, and is not to be held against it.
class DecoderUnavailable : public FormatError
{
public:
    using FormatError::FormatError;
};

/// A confined process that decodes for its owner, started when it is first needed and again after a
/// failure. Calls block, and are for one thread at a time. They throw DecoderUnavailable.
class Decoder
{
    Q_DECLARE_TR_FUNCTIONS(Decoder)

public:
    /// For pictures.
    Decoder() = default;
    Decoder(QString program, FileDescriptor pdf) : m_program(std::move(program)), m_pdf(std::move(pdf)) {}

    /// None if the request killed the process, or overran its time. What is to be done `meanwhile` may be
    /// done again if the request is.
    template <typename Reply>
    std::optional<Reply> ask(const QByteArray& request, const std::function<void()>& meanwhile = {})
    {
        Reply reply;
        const bool isAnswered = attempt(request, [&](QDeadlineTimer deadline) {
            if (meanwhile)
                meanwhile();
            unpack(m_process->receive(deadline), reply);
        });
        return isAnswered ? std::optional(std::move(reply)) : std::nullopt;
    }

    /// As `ask`. The image is null if the process lived, but could draw nothing.
    std::optional<QImage> askForImage(const QByteArray& request);

    /// Of the PDF, which is opened for it; none if that fails as `ask` can.
    std::optional<PdfSummary> summary();

    /// How long any one request may take. Tests shorten it.
    static inline std::atomic<std::chrono::milliseconds> timeLimit{std::chrono::seconds(10)};

private:
    bool start();
    bool attempt(const QByteArray& request, const std::function<void(QDeadlineTimer)>& readReply);
    void drop(const ProcessError& error);

    QString m_program = "pellora-decoder";
    FileDescriptor m_pdf;
    PdfSummary m_summary;
    std::optional<ConfinedProcess> m_process;
    std::chrono::nanoseconds m_workBefore{}; ///< of the process, for earlier requests
    bool m_isFresh = true;
};

} // namespace formats
