#pragma once

#include "platform/Published.h"
#include "platform/Task.h"
#include "praxion/PraxionError.h"

#include <QCoreApplication>
#include <QUrl>

struct LXSessionConfig;

/// Where the publisher's service is: at the configured address, or else embedded, in which case this
/// starts it on another thread. Owned by the `ServiceClient`.
class ServiceHost
{
    Q_DECLARE_TR_FUNCTIONS(ServiceHost)

public:
    explicit ServiceHost(const LXSessionConfig& config);
    ~ServiceHost();

    bool isEmbedded() const { return m_configuredUrl.isEmpty(); }
    bool isOnThisMachine() const;

    /// What a call of an embedded service that doesn't answer ends in.
    static PraxionError notRunning();

    /// Tells one service from another, so that a token is never shown to one that didn't issue it.
    QString identity() const;

    /// What earlier versions stored in its place: the same for all services on one host.
    QString formerIdentity() const;

    /// Without a closing slash. Throws if the service didn't start, or its address isn't safe to use.
    Task<QString> address() const;

    /// What the embedded service lost as it started, if anything.
    const Published<std::optional<QString>>& damage() const { return *m_damage; }

    void stop();

private:
    struct Embedded;

    QUrl m_configuredUrl;
    std::shared_ptr<Published<std::optional<QString>>> m_damage;
    std::shared_ptr<Embedded> m_embedded;
    QFuture<void> m_starting;
};
