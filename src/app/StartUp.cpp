/*
 * Readies everything that windows depend on, and keeps the stored flag that tells a crash from a
 * clean end. `startUp` goes from the flag through the look, the configuration and analytics to the
 * session, which is created from the configuration. The flag is set at the start and cleared by
 * `recordCleanExit`, so a run that never gets there is noticed by the next.
 */
#include "app/StartUp.h"

#include "core/BrandImages.h"
#include "core/DeveloperOverrides.h"
#include "core/FatalAlert.h"
#include "core/JSONAppConfiguration.h"
#include "core/Log.h"
#include "core/ServiceAnalyticsLogger.h"
#include "core/Theme.h"
#include "platform/AccessibilityEvents.h"
#include "platform/Appearance.h"
#include "platform/Composition.h"
#include "platform/LatinKeys.h"
#include "platform/ScreenReader.h"
#include "platform/Text.h"
#include "platform/UserDefaults.h"
#include "praxion/PraxionSession.h"
#include "praxion/Session.h"
#include "ui/popups/PassPressOn.h"

#include <QApplication>

namespace {

constexpr QLatin1String dirtyExitKey("AppDirtyExit");

void recordStart()
{
    // If the flag is still set, the last run never cleared it. It then stays as it is, and already
    // covers this run too.
    const bool wasDirty = UserDefaults::value(dirtyExitKey).toBool();
    logMessage("appDirtyExit " + textOf(wasDirty));
    if (wasDirty)
        logMessage("Crashed on previous run");
    else
        UserDefaults::set(dirtyExitKey, true);
}

std::shared_ptr<const AppConfiguration> configureEngine()
{
    logMessage("Parsing appConfig...");
    // An engine that has been configured before keeps its configuration, and the lines below use
    // that one.
    if (!PraxionSession::isConfigured())
        PraxionSession::configure(sessionConfigFor(std::make_shared<JSONAppConfiguration>()));
    // The cast is not checked at run time, so whoever configures the engine must give it an
    // `AppConfiguration`.
    auto config = std::static_pointer_cast<const AppConfiguration>(PraxionSession::appConfig());
    config->setPrxVersion(PraxionSession::sessionConfig().getPraxionVersion());
    logMessage("config parsed.");
    return config;
}

void createSession()
{
    logMessage("Creating session ...");
    try {
        Session& session = PraxionSession::shared();
        logMessage("Session created");
        session.applicationStartup();
    } catch (const std::exception& error) {
        logMessage(error.what());
        presentFatalError(QCoreApplication::translate("Application", "Unable to create session"));
    }
}

void logAppVersion()
{
    // `ifdefVersion` keeps two parts of the kernel's version: `6.8.0-45-generic` on Linux gives
    // `linux_6.8`.
    logEvent(AnalyticsEvent::app_version,
             {{"name", QCoreApplication::applicationName()},
              {"version", QCoreApplication::applicationVersion()},
              {"build", QSysInfo::buildAbi()},
              {"osVersion", QSysInfo::prettyProductName()},
              {"ifdefVersion", QSysInfo::kernelType() + '_' + QSysInfo::kernelVersion().section('.', 0, 1)}});
}

} // namespace

std::shared_ptr<const AppConfiguration> startUp()
{
    recordStart();
    installTheme();
    Appearance::shared().followDesktop();
    ScreenReader::shared().followDesktop();
    filterAccessibilityEvents();
    Composition::follow();
    LatinKeys::follow();
    letQtsPopupsPassPressesOn();
    QApplication::setWindowIcon(applicationIcon());

    auto config = configureEngine();
    AnalyticsLogger::shared().install(std::make_shared<ServiceAnalyticsLogger>());
    logMessage("Analytics configured");
    logMessage("app: " + config->getAppName());
    createSession();
    logAppVersion();
    return config;
}

LXSessionConfig sessionConfigFor(std::shared_ptr<const LXAppConfig> appConfig)
{
    LXSessionConfig config(std::move(appConfig));
    // `appConfig` has been moved from and is null by now, so the target is read through `config`.
    if (config.appConfig->getServiceTarget() == LXServiceTargetEnum::Development) {
        config.serviceUrl =
            QUrl(UserDefaults::value(DeveloperOverrides::developmentAddress).toString().trimmed());
        config.dataFolder += "/Development";
        config.cacheFolder += "/Development";
    }
    return config;
}

void recordCleanExit(const QString& occasion)
{
    logMessage(occasion + " - cleanly");
    logMessage(QString(60, '-') + '\n');
    UserDefaults::set(dirtyExitKey, false);
}
