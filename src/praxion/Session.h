#pragma once

#include "platform/Stream.h"
#include "platform/Task.h"
#include "praxion/LXHtmlZip.h"
#include "praxion/LXLink.h"
#include "praxion/LXNetworkLocations.h"
#include "praxion/PraxionError.h"
#include "praxion/StorageEntity.h"
#include "praxion/User.h"

class Accounts;
struct LXSessionConfig;
struct SessionContext;

/// The running engine. Owned by `PraxionSession`; it outlives every sign-in and sign-out. Making
/// it opens the store and restores the last sign-in, without waiting for the service or the keyring.
class Session
{
    Q_DISABLE_COPY_MOVE(Session)

public:
    explicit Session(const LXSessionConfig& config);
    ~Session();

    /// Whoever is using the app now; anonymous while nobody is signed in.
    User user() const;

    StorageEntity appStorage() const;
    QString libraryFolder() const;
    LXBrandKeyEnum brand() const;

    /// Why the service can't be used as it is set up, if so.
    std::optional<QString> serviceProblem() const;

    /// Throws if the service cannot be reached.
    Task<LXNetworkLocations> getLocations() const;

    /// None for a text that is neither a link of ours nor an address for the browser or mail program.
    std::optional<LXLink> createLink(const QString& text) const;

    /// None unless the file is a ZIP archive.
    std::optional<LXHtmlZip> openHtmlZip(const QString& path) const;

    /// Each write that the store could not make, for the app to show. A new subscriber first hears
    /// of a store that had to be set aside at this start.
    Stream<PraxionError> storeFailures() const;

    void applicationStartup();
    void applicationDidBecomeActive();
    void applicationWillResignActive();
    void applicationDidBecomeFrontmost() { applicationDidBecomeActive(); }
    void applicationWillResignFrontmost() { applicationWillResignActive(); }
    void applicationMemoryPressure();

    /// Stops the transfers and the embedded service. May be called again; the store stays usable.
    void applicationShutdown();

    /// For the engine's own services.
    SessionContext& context() const { return *m_context; }
    const std::shared_ptr<Accounts>& accounts() const { return m_accounts; }

private:
    std::shared_ptr<SessionContext> m_context;
    std::shared_ptr<Accounts> m_accounts;
};
