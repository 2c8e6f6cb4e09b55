/*
 * Finds the address that calls go to, and runs the embedded server when none is configured. The
 * constructor starts that server on a worker thread, and `address` waits for the start to finish
 * before it looks at the result. The `Embedded` state is shared between the host, the worker and
 * waiting coroutines, so it outlives whichever ends first. A failed start is only logged, and
 * shows as an empty `server`, for which `address` throws.
 */
#include "praxion/service/ServiceHost.h"

#include "platform/Addresses.h"
#include "platform/sqlite/Database.h"
#include "praxion/EngineLog.h"
#include "praxion/LXLink.h"
#include "praxion/LXSessionConfig.h"
#include "publisher/Server.h"

#include <QDir>
#include <QJsonDocument>

#include <unistd.h>

namespace {

/// Its address may change with each start.
constexpr QLatin1String embeddedIdentity("embedded");

/// Leaves out whoever is signed in at another service. Reads the store on the service's thread.
QStringList findGuids(const QString& store, const QString& email)
{
    QStringList guids;
    try {
        sqlite::Database database(store);
        // An account without a recorded service counts as one of the embedded service. The address
        // is inside the JSON record, so it is compared here and not in the query.
        for (const sqlite::Statement& account :
             database.query("SELECT guid, record FROM accounts "
                            "WHERE ifnull(signed_in_at_service, ?1) = ?1 ORDER BY id",
                            QString(embeddedIdentity))) {
            if (QJsonDocument::fromJson(account.blob(1))["email"] == email)
                guids << account.text(0);
        }
    } catch (const sqlite::Error& error) {
        qCWarning(engineLog) << "Could not look for the notes of a new account:" << error.what();
    }
    return guids;
}

} // namespace

struct ServiceHost::Embedded
{
    void start(const LXSessionConfig& config);

    std::function<void(const QString&)> reportDamage;
    std::optional<publisher::Server> server;
};

void ServiceHost::Embedded::start(const LXSessionConfig& config)
{
    const QString ownCatalog = config.dataFolder + "/Catalog";
    QDir().mkpath(ownCatalog);

    publisher::ServerOptions options;
    options.dataFolder = config.dataFolder + "/Publisher";
    options.catalogFolders = {publisher::sampleCatalogFolder(), ownCatalog};
    options.catalogFolders.removeAll(QString());
    options.schemes = LXLink::schemesOf(*config.appConfig);
    options.reportDamage = reportDamage;
    options.knownGuids = std::bind_front(findGuids, config.dataFolder + "/store.db");
    options.onlyForUser = getuid(); // the catalogue holds the student's own books
    try {
        // If this throws, `server` stays empty, which is how `address` learns of the failure.
        server.emplace(std::move(options));
    } catch (const std::exception& error) {
        qCWarning(engineLog) << "The embedded service did not start:" << error.what();
    }
}

ServiceHost::ServiceHost(const LXSessionConfig& config)
    : m_configuredUrl(config.serviceUrl), m_damage(std::make_shared<Published<std::optional<QString>>>())
{
    if (!isEmbedded())
        return;
    m_embedded = std::make_shared<Embedded>();
    // Comes from the server's side, so the value is set on the application's thread. It holds
    // `m_damage` itself and not the host, which may be gone by then. It must be in place before
    // the start below, which copies it into the options.
    m_embedded->reportDamage = [damage = m_damage](const QString& message) {
        QMetaObject::invokeMethod(qApp, [damage, message] { damage->set(message); });
    };
    m_starting = QtConcurrent::run(&workers(), [embedded = m_embedded, config] { embedded->start(config); });
}

ServiceHost::~ServiceHost()
{
    stop();
}

PraxionError ServiceHost::notRunning()
{
    return PraxionError::taskFailed(
        LXTaskErrorDomainEnum::Network, PraxionError::Unreachable,
        tr("The part of the app that keeps your account and your library on this computer does not answer. "
           "Please restart the app or, if that doesn’t help, the computer."));
}

bool ServiceHost::isOnThisMachine() const
{
    return isEmbedded() || ::isOnThisMachine(m_configuredUrl);
}

QString ServiceHost::identity() const
{
    if (isEmbedded())
        return embeddedIdentity;
    QUrl origin = m_configuredUrl;
    if (isOnThisMachine())
        origin.setHost("localhost");
    // Leaves scheme, host and port, so two services on different ports of one machine stay apart,
    // while different names for this machine give the same identity.
    return origin.toString(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery
                           | QUrl::RemoveFragment);
}

QString ServiceHost::formerIdentity() const
{
    return isOnThisMachine() ? "localhost" : m_configuredUrl.host();
}

Task<QString> ServiceHost::address() const
{
    if (const auto embedded = m_embedded) {
        auto starting = qCoro(m_starting);
        // The worker writes `server`, so it may be read only once the start has finished.
        co_await starting.waitForFinished();
        if (!embedded->server)
            throw notRunning();
        co_return embedded->server->url().toString();
    }

    if (!isSecureAddress(m_configuredUrl))
        throw PraxionError::taskFailed(
            LXTaskErrorDomainEnum::Network, PraxionError::UnsafeAddress,
            tr("The address of the library service must use HTTPS, unless it is on this computer."));
    const QString url = m_configuredUrl.toString(QUrl::RemoveQuery | QUrl::RemoveFragment);
    // Request paths begin with a slash of their own: "/base/" becomes "/base", and with
    // "/api/status" gives "/base/api/status".
    co_return url.endsWith('/') ? url.chopped(1) : url;
}

void ServiceHost::stop()
{
    if (m_embedded) {
        // Blocks until the start is over, since the worker may still be filling `server`. A second
        // call, as from the destructor after `shutDown`, finds nothing left to do.
        m_starting.waitForFinished();
        m_embedded->server.reset();
    }
}
