/*
 * Declares the application's access to the engine's session, from start to shutdown. Most
 * operations answer at once; the locations come as a task.
 */
#pragma once

#include "clients/Operation.h"
#include "praxion/LXHtmlZip.h"
#include "praxion/LXLink.h"
#include "praxion/LXNetworkLocations.h"
#include "praxion/PraxionEnums.h"
#include "praxion/User.h"

// A declaration is enough for a `std::shared_ptr` in a signature; code that reads the
// configuration must include its header.
class AppConfiguration;

/// The engine's session: its configuration, user, links and life cycle.
struct SessionClient
{
    static constexpr auto clientName = "SessionClient";

    CLIENT_OPERATION(getAppConfig, std::shared_ptr<const AppConfiguration>());
    // Empty when the operation has no implementation, as in tests.
    CLIENT_OPERATION(getUser, std::optional<User>());
    CLIENT_OPERATION(applicationStartup, void());
    CLIENT_OPERATION(applicationWillResignActive, void());
    CLIENT_OPERATION(applicationDidBecomeActive, void());
    CLIENT_OPERATION(applicationMemoryPressure, void());
    CLIENT_OPERATION(applicationShutdown, void());
    CLIENT_OPERATION(getLibraryFolder, QString());
    CLIENT_OPERATION(createLink, std::optional<LXLink>(const QString& text));
    CLIENT_OPERATION(openHtmlZip, std::optional<LXHtmlZip>(const QString& path));
    CLIENT_OPERATION(getServiceProblem, std::optional<QString>());
    // Unlike the operations of `LocationsClient`, this one lets an exception reach whoever awaits
    // it.
    CLIENT_OPERATION(getLocations, Task<LXNetworkLocations>());
    CLIENT_OPERATION(getBrand, LXBrandKeyEnum());
    CLIENT_OPERATION(getAppVersion, QString());
    CLIENT_OPERATION(getPraxionVersion, QString());

    static SessionClient liveValue();
    // Previews share the test client, so their calls are reported too.
    static SessionClient previewValue() { return testValue(); }
    static SessionClient testValue();
};
