#pragma once

#include "platform/Task.h"
#include "platform/Timer.h"
#include "praxion/PraxionError.h"
#include "praxion/service/ServiceHost.h"

#include <QJsonObject>
#include <QNetworkAccessManager>

#include <stop_token>

/// One call of the publisher's service; see docs/publisher.md.
struct ServiceRequest
{
    QByteArray method = "GET";

    /// From the service's root, percent-encoded.
    QString path;
    std::optional<QJsonObject> body = {};
    QString token = {};
    std::stop_token stop = {};

    /// How long the service may stay silent.
    std::chrono::milliseconds patience = 60s;

    /// Takes the answer piece by piece in place of the caller; more is read only as it keeps up.
    std::function<Task<>(QByteArray)> sink = {};
};

/// Speaks HTTP to the publisher's service, and keeps `NetworkMonitor` told whether it answers.
/// Shared by the parts of one session. A call throws `PraxionError`, or `Cancelled` when stopped.
class ServiceClient : public std::enable_shared_from_this<ServiceClient>
{
    Q_DECLARE_TR_FUNCTIONS(ServiceClient)

public:
    explicit ServiceClient(const LXSessionConfig& config);

    static PraxionError unreachable();
    static PraxionError badAnswer();

    /// Whether the service itself refused a call with this HTTP status.
    static bool isRefusal(const PraxionError& error, int status);

    const ServiceHost& host() const { return m_host; }

    Task<QByteArray> fetch(ServiceRequest request);

    /// Fetches, and parses the answer.
    Task<QJsonObject> call(ServiceRequest request);
    static Task<QJsonObject> parse(QByteArray json);

    /// Finds out now whether a separate service can be reached, and goes on doing so.
    void watchReachability();
    Task<> probe();

    /// Breaks off every call and stops the embedded service, for good.
    void shutDown();

private:
    QNetworkReply* send(QNetworkAccessManager& network, const QString& address,
                        const ServiceRequest& request) const;
    void throwIfStopped(const ServiceRequest& request) const;
    void throwIfFailed(const QNetworkReply& reply, const QByteArray& body, int call);
    void followSystemNetwork();
    void learnFrom(int call, bool isAnswered, bool isUnclear);
    void setReachable(bool reachable);

    ServiceHost m_host;
    QNetworkAccessManager m_network;
    int m_latestCall = 0;
    int m_latestHeard = 0; ///< Of the calls that told whether the service answers.
    std::stop_source m_shutdown;
    Timer m_nextProbe;
};
