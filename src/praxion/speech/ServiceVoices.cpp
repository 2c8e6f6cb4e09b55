/*
 * Asks the service for speech and sums up refusals, connection and delays in one published status.
 * Requests and probes both record what they learn in the same members and then publish. While the
 * status is unavailable or slow, a timer sends probes. A standing refusal keeps `speak` from
 * asking at all, so it takes a successful probe to lift it.
 */
#include "praxion/speech/ServiceVoices.h"

#include "praxion/EngineLog.h"
#include "praxion/NetworkMonitor.h"
#include "praxion/account/AccountContext.h"
#include "praxion/library/LicensedBook.h"

namespace {

using Status = LXCloudSpeechStatusEnum;
/// How fast a line is shows in real time only, whatever the scheduler's clock says.
using LineClock = std::chrono::steady_clock;

constexpr auto slowRoundTrip = 250ms;
/// One late answer may be this program's own doing, as when it is busy opening the title.
constexpr int lateAnswersToBeSlow = 3;
constexpr auto probeInterval = 30s;
constexpr auto patience = 15s;
/// How much longer than its own length a sentence may take to arrive.
constexpr auto toleratedLag = 2s;

constexpr int statusForbidden = 403;
constexpr int statusNotFound = 404;

} // namespace

ServiceVoices::ServiceVoices(const BookPtr& book) : m_book(std::dynamic_pointer_cast<LicensedBook>(book))
{
    if (m_book && !m_book->record().allowsServiceVoices)
        m_refusal = Status::NotAllowed;
    NetworkMonitor::shared().expensiveStatus().subscribe(this, [this] { publishStatus(); });
    NetworkMonitor::shared().onlineStatus().subscribe(this, [this](bool isOnline) {
        // Both flags were measured on the connection as it was before, and say nothing of the new
        // one.
        m_answersLate = m_fallsBehind = false;
        publishStatus();
        if (isOnline && m_book && !m_probing.isRunning())
            m_probing = probe();
    });
}

ServiceVoices::~ServiceVoices()
{
    m_gone.request_stop();
}

Job<std::optional<voices::Speech>> ServiceVoices::speak(QString voiceId, QString text, std::stop_token stop)
{
    // Answers none at once, without a request and without touching the status.
    if (!m_book || m_refusal || !NetworkMonitor::shared().isOnline())
        co_return std::nullopt;
    std::optional<voices::Speech> speech;
    try {
        const auto start = LineClock::now();
        speech = voices::Speech::decode(
            co_await m_book->fetch({.method = "POST",
                                    .path = "/speech",
                                    .body = QJsonObject{{"voice", voiceId}, {"text", text}},
                                    .stop = stop,
                                    .patience = patience}));
        if (!speech)
            throw ServiceClient::badAnswer();
        // The wait covers the whole request and the decoding, as that is what a listener would sit
        // through.
        const auto wait = LineClock::now() - start;
        const auto length = 1000ms * speech->samples.size() / speech->sampleRate;
        // The limit depends on the present state, so that the status does not flicker. A sentence
        // of 4 s counts as behind if it takes more than 6 s, but after that one has to arrive
        // within 2 s to clear the flag.
        m_fallsBehind = wait > (m_fallsBehind ? length / 2 : length + toleratedLag);
    } catch (const PraxionError& error) {
        noteFailure(error);
    } catch (const Cancelled&) {
    }
    // Also reached after a cancelled request, which leaves the refusal and both flags as they
    // were.
    publishStatus();
    co_return speech;
}

Job<> ServiceVoices::probe()
{
    try {
        bool isLate = true;
        // The first prompt answer ends the loop, so only three late ones in a row count as slow.
        for (int attempt = 0; attempt < lateAnswersToBeSlow && isLate; ++attempt) {
            const auto start = LineClock::now();
            co_await m_book->fetch({.path = "/voices", .stop = m_gone.get_token(), .patience = patience});
            isLate = LineClock::now() - start > slowRoundTrip;
        }
        m_answersLate = isLate && !m_book->hasEmbeddedService();
        // Even late answers show that the service is willing. `m_fallsBehind` is left alone here:
        // a sentence that arrives in good time clears it, or a change of the online status.
        m_refusal.reset();
    } catch (const PraxionError& error) {
        noteFailure(error);
    }
    publishStatus();
}

void ServiceVoices::noteFailure(const PraxionError& error)
{
    qCInfo(engineLog) << "The service's voices cannot be used:" << error.what();
    // Of these three, only `Unavailable` keeps the timer probing.
    m_refusal = ServiceClient::isRefusal(error, statusForbidden)  ? Status::NotAllowed
                : ServiceClient::isRefusal(error, statusNotFound) ? Status::NotLicensed
                                                                  : Status::Unavailable;
}

void ServiceVoices::publishStatus()
{
    const Status status = currentStatus();
    if (status != Status::Unavailable && status != Status::SlowConnection)
        m_nextProbe.stop();
    else if (!m_nextProbe.isActive())
        m_nextProbe.start(probeInterval, [this] { m_probing = probe(); });
    if (status != m_status.value())
        m_status.set(status);
}

Status ServiceVoices::currentStatus() const
{
    // The order of these tests decides which of several reasons is shown.
    if (!m_book)
        return Status::NotLicensed;
    // Being offline hides other failures, which may have come from the lost connection.
    // `NotAllowed` holds with or without one.
    if (!NetworkMonitor::shared().isOnline() && m_refusal != Status::NotAllowed)
        return Status::Offline;
    if (m_refusal)
        return *m_refusal;
    // Comes before slowness, so that no timed probes are sent over an expensive connection.
    if (NetworkMonitor::shared().isExpensive())
        return Status::MeteredConnection;
    return m_answersLate || m_fallsBehind ? Status::SlowConnection : Status::Usable;
}
