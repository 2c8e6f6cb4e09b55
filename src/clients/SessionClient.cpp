/*
 * Connects the session operations to the engine. The lambdas fetch the shared session when they
 * are called, so making a client doesn't touch it.
 */
#include "clients/SessionClient.h"

#include "core/AppConfiguration.h"
#include "core/Log.h"
#include "praxion/PraxionSession.h"
#include "praxion/Session.h"

namespace {

// Gives the engine's configuration as the application's own type, with shared ownership. The
// result is null, after a log entry, if there is no configuration or it has another type, so
// callers must check it.
std::shared_ptr<const AppConfiguration> appConfiguration()
{
    auto configuration = std::dynamic_pointer_cast<const AppConfiguration>(PraxionSession::appConfig());
    if (!configuration)
        qCCritical(Log::general) << "Failed to cast AppConfiguration from PraxionSession.appConfig";
    return configuration;
}

} // namespace

SessionClient SessionClient::liveValue()
{
    SessionClient client;
    client.getAppConfig = appConfiguration;
    // The optional holds a user even when nobody is signed in; ask `isSignedIn()` for that.
    client.getUser = [] { return PraxionSession::shared().user(); };
    client.applicationStartup = [] { PraxionSession::shared().applicationStartup(); };
    client.applicationWillResignActive = [] { PraxionSession::shared().applicationWillResignActive(); };
    client.applicationDidBecomeActive = [] { PraxionSession::shared().applicationDidBecomeActive(); };
    client.applicationMemoryPressure = [] { PraxionSession::shared().applicationMemoryPressure(); };
    client.applicationShutdown = [] { PraxionSession::shared().applicationShutdown(); };
    client.getLibraryFolder = [] { return PraxionSession::shared().libraryFolder(); };
    client.createLink = [](const QString& text) { return PraxionSession::shared().createLink(text); };
    client.openHtmlZip = [](const QString& path) { return PraxionSession::shared().openHtmlZip(path); };
    client.getServiceProblem = [] { return PraxionSession::shared().serviceProblem(); };
    client.getLocations = [] { return PraxionSession::shared().getLocations(); };
    client.getBrand = [] { return PraxionSession::shared().brand(); };
    // Uses the configuration without the cast, so the version doesn't depend on the application's
    // own type.
    client.getAppVersion = [] { return PraxionSession::appConfig()->getAppVersion(); };
    client.getPraxionVersion = [] { return PraxionSession::sessionConfig().getPraxionVersion(); };
    return client;
}

// Three operations give fixed values, but still report each call. The others report and give empty
// results, except `getLocations`, whose task throws.
SessionClient SessionClient::testValue()
{
    SessionClient client;
    client.getBrand.reportAndAnswer(LXBrandKeyEnum::Pellora);
    client.getAppVersion.reportAndAnswer("11.0");
    client.getPraxionVersion.reportAndAnswer("3.0.1.5204");
    return client;
}
