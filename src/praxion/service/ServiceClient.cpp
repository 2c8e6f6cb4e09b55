/*
 * Sends requests to the service over HTTP and turns what comes back into bytes, JSON or an
 * exception. `fetch` asks the host for the address, sends, gathers the answer or passes it on as
 * it arrives, and hands the ended reply to `throwIfFailed`. That judges the reply and also lets
 * `learnFrom` draw from it whether the service answers. `setReachable` tells the monitor and, for
 * a separate service, sets the timer for the next `probe`, which is itself a `fetch`, so the watch
 * keeps itself going until `shutDown`.
 */
#include "praxion/service/ServiceClient.h"

#include "platform/HttpStatus.h"
#include "platform/Job.h"
#include "praxion/NetworkMonitor.h"

#include <QJsonDocument>
#include <QNetworkInformation>
#include <QNetworkProxy>
#include <QNetworkReply>

namespace {

constexpr auto probeIntervalOnline = 30s;
constexpr auto probeIntervalOffline = 3s;
constexpr auto probePatience = 10s;
constexpr auto probedPath = "/api/status";

constexpr qint64 readAheadBytes = 4 << 20;
constexpr qsizetype largestAnswer = 64 << 20;
constexpr qsizetype largestAnswerParsedInPlace = 64 << 10;
constexpr int statusUnauthorized = 401;

int statusOf(const QNetworkReply& reply)
{
    return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
}

bool isSuccess(int status)
{
    return status >= 200 && status < 300;
}

/// Ends once there is more to read, or nothing more will come. It resumes from the event loop, so
/// the caller may then destroy the reply.
Task<> activityOf(const QNetworkReply* reply)
{
    const Deferred<> activity;
    const QObject waiter;
    const auto resolve = [activity] { activity.resolve(); };
    QObject::connect(reply, &QNetworkReply::readyRead, &waiter, resolve, Qt::QueuedConnection);
    QObject::connect(reply, &QNetworkReply::finished, &waiter, resolve, Qt::QueuedConnection);
    co_await activity.job().toTask();
}

QJsonObject parseObject(const QByteArray& json)
{
    const auto document = QJsonDocument::fromJson(json);
    if (!document.isObject())
        throw ServiceClient::badAnswer();
    return document.object();
}

} // namespace

ServiceClient::ServiceClient(const LXSessionConfig& config) : m_host(config)
{
    NetworkMonitor::shared().setExpensive(false);
    NetworkMonitor::shared().setOnline(true);
    if (!m_host.isOnThisMachine())
        callSoon(&m_network, [this] { followSystemNetwork(); });
}

PraxionError ServiceClient::unreachable()
{
    return PraxionError::taskFailed(
        LXTaskErrorDomainEnum::Network, PraxionError::Unreachable,
        tr("The library service could not be reached. Check your connection and try again."));
}

PraxionError ServiceClient::badAnswer()
{
    return PraxionError::taskFailed(LXTaskErrorDomainEnum::Network, PraxionError::BadAnswer,
                                    tr("The library service gave an answer that could not be understood."));
}

bool ServiceClient::isRefusal(const PraxionError& error, int status)
{
    return error.domain() == LXTaskErrorDomainEnum::Service && error.code() == status;
}

Task<QByteArray> ServiceClient::fetch(ServiceRequest request)
{
    // Keeps the client alive while this coroutine is suspended.
    const auto self = shared_from_this();
    QString address;
    try {
        address = co_await m_host.address();
    } catch (const PraxionError&) {
        setReachable(false);
        throw;
    }
    throwIfStopped(request);

    // Counted only after the wait for the address, so that a higher number means sent later, which
    // `learnFrom` relies on.
    const int call = ++m_latestCall;
    // A manager keeps only six connections, which long transfers must not take from other calls.
    std::optional<QNetworkAccessManager> ownNetwork;
    // Declared after its manager so that it is destroyed first. A manager deletes the replies it
    // still has, and this pointer would then delete one again.
    const std::unique_ptr<QNetworkReply> reply(
        send(request.sink ? ownNetwork.emplace() : m_network, address, request));
    // Queued, because a stop may be requested on another thread or in the midst of other work,
    // while `abort` emits its signals at once.
    const auto abort = [&reply] {
        QMetaObject::invokeMethod(reply.get(), &QNetworkReply::abort, Qt::QueuedConnection);
    };
    const std::stop_callback onStop(request.stop, abort);
    const std::stop_callback onShutdown(m_shutdown.get_token(), abort);

    QByteArray body;
    for (;;) {
        // Comes before the reply is judged, so that a call broken off on purpose isn't taken for a
        // service that doesn't answer.
        throwIfStopped(request);
        const QByteArray piece = reply->isOpen() ? reply->readAll() : QByteArray();
        if (piece.isEmpty() && reply->isFinished())
            break;
        // Only a successful answer goes to the sink. A refusal is gathered in `body`, where
        // `throwIfFailed` looks for its message.
        if (piece.isEmpty())
            co_await activityOf(reply.get());
        else if (request.sink && isSuccess(statusOf(*reply)))
            co_await request.sink(piece);
        else if (body.size() + piece.size() <= largestAnswer)
            body += piece;
        else
            throw badAnswer();
    }
    throwIfFailed(*reply, body, call);
    co_return body;
}

Task<QJsonObject> ServiceClient::call(ServiceRequest request)
{
    co_return co_await parse(co_await fetch(std::move(request)));
}

Task<QJsonObject> ServiceClient::parse(QByteArray json)
{
    if (json.size() <= largestAnswerParsedInPlace)
        co_return parseObject(json);
    co_return co_await inBackground([json] { return parseObject(json); });
}

void ServiceClient::watchReachability()
{
    if (!m_host.isEmbedded())
        probe();
}

void ServiceClient::shutDown()
{
    // Must come first: from here on `setReachable` does nothing, so the calls that end now can't
    // set the timer again.
    m_shutdown.request_stop();
    m_nextProbe.stop();
    m_host.stop();
}

QNetworkReply* ServiceClient::send(QNetworkAccessManager& network, const QString& address,
                                   const ServiceRequest& request) const
{
    if (m_host.isOnThisMachine())
        network.setProxy(QNetworkProxy::NoProxy);

    QNetworkRequest http(QUrl(address + request.path));
    // Limits the silence, not the whole transfer: by default a long download goes on while
    // something arrives within each 60,000 ms.
    http.setTransferTimeout(int(request.patience.count()));
    // Following a redirect would show the token to whoever it names.
    http.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
    if (!request.token.isEmpty())
        http.setRawHeader("Authorization", "Bearer " + request.token.toUtf8().toPercentEncoding());
    // Otherwise Qt would ask for compression by itself. The sink is to get the bytes as they are
    // sent.
    if (request.sink)
        http.setRawHeader("Accept-Encoding", "identity");

    QByteArray body;
    if (request.body) {
        http.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
        body = QJsonDocument(*request.body).toJson(QJsonDocument::Compact);
    }
    QNetworkReply* reply =
        request.method == "GET" ? network.get(http) : network.sendCustomRequest(http, request.method, body);
    // Once 4 MiB wait unread, Qt stops taking more from the connection, so a slow sink holds the
    // sender back instead of filling the memory.
    reply->setReadBufferSize(readAheadBytes);
    return reply;
}

void ServiceClient::throwIfStopped(const ServiceRequest& request) const
{
    if (request.stop.stop_requested())
        throw Cancelled();
    if (m_shutdown.stop_requested())
        throw unreachable();
}

void ServiceClient::throwIfFailed(const QNetworkReply& reply, const QByteArray& body, int call)
{
    const int status = statusOf(reply);
    const QJsonObject refusal = isSuccess(status) ? QJsonObject() : QJsonDocument::fromJson(body).object();
    // The status is 0 if no HTTP response came. A gateway's status counts as the service's own
    // only with an "error" in its JSON; with a proxy's HTML page, `refusal` is empty and the
    // service counts as not reached.
    const bool isReached = status != 0 && (refusal.contains("error") || !isGatewayFailure(status));
    const bool hasBrokenOff = isSuccess(status) && reply.error() != QNetworkReply::NoError;
    // A 200 that breaks off midway is unclear and leads to a probe. If the probe itself breaks off
    // so, it counts as not answered; were it unclear too, it would start the next probe at once,
    // without the timer's pause.
    learnFrom(call, isReached && !hasBrokenOff, hasBrokenOff && !reply.url().path().endsWith(probedPath));
    // Must precede the check of `isReached`, since a failed handshake brings no status and would
    // be reported as merely unreachable.
    if (reply.error() == QNetworkReply::SslHandshakeFailedError) {
        throw PraxionError::taskFailed(
            LXTaskErrorDomainEnum::Network, PraxionError::UnsafeAddress,
            tr("This computer does not trust the certificate of the library service at %1.")
                .arg(reply.url().host()));
    }
    if (!isReached)
        throw m_host.isEmbedded() ? ServiceHost::notRunning() : unreachable();

    if (!isSuccess(status)) {
        const QString message = refusal["message"].toString(tr("The library service refused the request."));
        throw status == statusUnauthorized
            ? PraxionError::auth(LXTaskErrorDomainEnum::Service, status, message)
            : PraxionError::taskFailed(LXTaskErrorDomainEnum::Service, status, message);
    }
    if (reply.error() != QNetworkReply::NoError)
        throw PraxionError::taskFailed(LXTaskErrorDomainEnum::Network, PraxionError::Interrupted,
                                       tr("The connection to the library service was lost."));
}

void ServiceClient::followSystemNetwork()
{
    if (!QNetworkInformation::loadBackendByFeatures(QNetworkInformation::Feature::Reachability))
        return;
    const QNetworkInformation* system = QNetworkInformation::instance();
    const auto setExpensive = [](bool metered) { NetworkMonitor::shared().setExpensive(metered); };
    setExpensive(system->isMetered());
    QObject::connect(system, &QNetworkInformation::isMeteredChanged, &m_network, setExpensive);
    // The system knows only of the network, not of the service, so its news is a reason to ask and
    // not an answer.
    QObject::connect(system, &QNetworkInformation::reachabilityChanged, &m_network, [this] { probe(); });
}

/// Of a call that broke off, or that contradicts a later one, it can't be told what it says of the service as
/// it is now.
void ServiceClient::learnFrom(int call, bool isAnswered, bool isUnclear)
{
    // If call 7 was answered and call 5 fails only afterwards, 5 is older news that contradicts
    // the monitor, so a new call decides. Had 5 agreed, it would be accepted, and `m_latestHeard`
    // would stay 7.
    if (isUnclear || (call < m_latestHeard && isAnswered != NetworkMonitor::shared().isOnline())) {
        probe();
    } else {
        m_latestHeard = std::max(m_latestHeard, call);
        setReachable(isAnswered);
    }
}

void ServiceClient::setReachable(bool reachable)
{
    if (m_shutdown.stop_requested())
        return;
    if (!m_host.isEmbedded())
        m_nextProbe.start(reachable ? probeIntervalOnline : probeIntervalOffline, [this] { probe(); });
    NetworkMonitor::shared().setOnline(reachable || m_host.isEmbedded()); // which needs no network
}

Task<> ServiceClient::probe()
{
    try {
        co_await fetch({.path = probedPath, .patience = probePatience});
    } catch (const PraxionError&) {
        // Like any call, it has already told the monitor.
    }
}
