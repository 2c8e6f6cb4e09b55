/*
 * Sets up a panel's page and leaves every navigation that Qt asks about to the guard.
 */
#include "platform/web/GuardedPage.h"

#include "platform/web/WebEngine.h"

#include <QWebEngineSettings>

GuardedPage::GuardedPage(QWebEngineProfile* profile, Guard guard, QObject* parent)
    : QWebEnginePage(profile, parent), m_guard(std::move(guard))
{
    // Or else a link into the program would not even be asked about.
    settings()->setUnknownUrlSchemePolicy(QWebEngineSettings::AllowAllUnknownUrlSchemes);
    settings()->setAttribute(QWebEngineSettings::FocusOnNavigationEnabled, false);
    settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    WebEngine::announceAlerts(this);
    WebEngine::trustSystemCertificates(this);
}

bool GuardedPage::acceptNavigationRequest(const QUrl& url, NavigationType type, bool)
{
    // Only a clicked link counts as the user's doing; a submitted form or a redirect does not.
    // Frames are asked about just like the page itself.
    return m_guard(url, type == NavigationTypeLinkClicked);
}
