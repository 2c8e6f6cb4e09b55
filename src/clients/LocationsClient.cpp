/*
 * Finds page addresses in the network locations, which the session is asked for at each call. A
 * getter picks one address; `readLocation` runs it, and `redirectLocation` adds a second request
 * that turns the address into one for the signed-in user. Both log an exception and end in an
 * empty optional. `liveValue` only binds getters to operations, so no request starts before an
 * operation is called.
 */
#include "clients/LocationsClient.h"

#include "core/Log.h"
#include "praxion/PraxionSession.h"
#include "praxion/Session.h"

#include <QLocale>

namespace {

using Address = LocationsClient::Address;
using Getter = std::function<QString(const LXNetworkLocations&)>;

// Takes the getter by value, so that the coroutine owns it while it waits for the locations; a
// reference to a caller's temporary could dangle by then.
Address readLocation(Getter getter)
{
    try {
        // The getter runs inside the `try` as well, so an exception from it is handled like one
        // from the request.
        co_return getter(co_await PraxionSession::shared().getLocations());
    } catch (const std::exception& error) {
        qCCritical(Log::error, "LocationsClient location error - %s", error.what());
    }
    co_return std::nullopt;
}

/// The address that opens the page as the signed-in user.
Address redirectLocation(Getter getter)
{
    const auto address = co_await readLocation(std::move(getter));
    // No message here, as `readLocation` has already logged the reason.
    if (!address)
        co_return std::nullopt;
    // Read after the first wait, so this is the user at that moment, not at the time of the call.
    // The local object also lasts through the wait for the redirect.
    const User user = PraxionSession::shared().user();
    if (!user.isSignedIn()) {
        qCCritical(Log::error, "LocationsClient unable to get Praxion user");
        co_return std::nullopt;
    }
    try {
        co_return co_await user.getRedirect(*address);
    } catch (const std::exception& error) {
        qCCritical(Log::error, "LocationsClient redirect error - %s", error.what());
    }
    co_return std::nullopt;
}

// Appends with `&`, so the address must already have a query. For the locale `de_DE` it adds
// `&locale=de-DE`; for the C locale, `&locale=en`.
QString withLocale(const QString& address)
{
    const QLocale locale;
    // The C locale's name is "C", which is no language tag, hence the fallback to English.
    const bool isUnset = locale.language() == QLocale::C;
    return address + "&locale=" + (isUnset ? QString("en") : locale.name().replace('_', '-'));
}

QString exploreAddress(const LXNetworkLocations& locations)
{
    return withLocale(locations.getExploreUrl());
}

// Puts the application's own scheme where the template has its placeholder. An address without the
// placeholder comes back unchanged.
QString registrationAddress(const LXNetworkLocations& locations)
{
    return locations.getRegistrationUrl().replace("{url-to-redirect-to}", "lbk://");
}

// Not a coroutine itself: it returns the task of `readLocation`. The lambda copies `callback`,
// because it runs after the wait, when this function's parameter is gone.
Address signInAddress(QString callback)
{
    return readLocation([callback](const LXNetworkLocations& locations) {
        return withLocale(locations.getPortvaneUrl(callback));
    });
}

// Makes an operation out of a getter. The bound getter stays in the operation and each call passes
// on a copy, so the operation can be called again.
auto reading(Getter getter)
{
    return std::bind_front(readLocation, std::move(getter));
}

} // namespace

LocationsClient LocationsClient::liveValue()
{
    LocationsClient client;
    // The account page is found under `getUserHelpUrl`. This operation and the next go through the
    // redirect, so without a sign-in they log an error and give no address.
    client.getMyAccountUrl = std::bind_front(redirectLocation, &LXNetworkLocations::getUserHelpUrl);
    client.getExploreUrl = std::bind_front(redirectLocation, exploreAddress);
    // Creating an account and registering lead to the same address.
    client.getCreateAccountUrl = reading(registrationAddress);
    client.getRegistrationUrl = reading(registrationAddress);
    client.getPortvaneUrl = signInAddress;

    // A pointer to a member function serves as a getter too: `std::function` calls it on the
    // locations that it is given.
    client.getSupportUrl = reading(&LXNetworkLocations::getSupportUrl);
    client.getClassesUrl = reading(&LXNetworkLocations::getClassesUrl);
    client.getForgotPasswordUrl = reading(&LXNetworkLocations::getForgotPasswordUrl);
    client.getPrivacyPolicyUrl = reading(&LXNetworkLocations::getPrivacyPolicyUrl);
    client.getTermsOfServiceUrl = reading(&LXNetworkLocations::getTermsOfServiceUrl);
    client.getCookiesUrl = reading(&LXNetworkLocations::getCookiesUrl);
    client.getBookExpireCtaUrl = reading(&LXNetworkLocations::getBookExpireCtaUrl);
    client.getStoreMainUrl = reading(&LXNetworkLocations::getStoreMainUrl);
    client.getStoreToolbarUrl = reading(&LXNetworkLocations::getStoreToolbarUrl);
    client.getMentivaLearnMoreUrl = reading(&LXNetworkLocations::getMentivaLearnMoreUrl);
    client.getMacAppCenterSoftwareUpgradeUrl =
        reading(&LXNetworkLocations::getMacAppCenterSoftwareUpgradeUrl);
    client.getMacSoftwareUpgradeUrl = reading(&LXNetworkLocations::getMacSoftwareUpgradeUrl);
    client.getAccessCodeInstructionsUrl = reading(&LXNetworkLocations::getAccessCodeInstructionsUrl);
    client.getLibraryFeedbackSurveyUrl = reading(&LXNetworkLocations::getLibraryFeedbackSurveyUrl);
    client.getReaderFeedbackSurveyUrl = reading(&LXNetworkLocations::getReaderFeedbackSurveyUrl);
    client.getAccessibilityStatementUrl = reading(&LXNetworkLocations::getAccessibilityStatementUrl);
    client.getFavoritesSupportUrl = reading(&LXNetworkLocations::getFavoritesSupportUrl);
    client.getLibrarySupportUrl = reading(&LXNetworkLocations::getLibrarySupportUrl);
    client.getOnlineUrl = reading(&LXNetworkLocations::getOnlineUrl);
    client.getTitleSearchSupportUrl = reading(&LXNetworkLocations::getTitleSearchSupportUrl);
    client.getContentSearchSupportUrl = reading(&LXNetworkLocations::getContentSearchSupportUrl);
    client.getMissingTextbookSupportUrl = reading(&LXNetworkLocations::getMissingTextbookSupportUrl);
    client.getAccessCodeCoursewareSupportUrl =
        reading(&LXNetworkLocations::getAccessCodeCoursewareSupportUrl);
    client.getPelloraFeaturesSupportUrl = reading(&LXNetworkLocations::getPelloraFeaturesSupportUrl);
    client.getRedeemCodesSupportUrl = reading(&LXNetworkLocations::getRedeemCodesSupportUrl);
    client.getSsoAuthUrl = reading(&LXNetworkLocations::getSsoAuthUrl);
    client.getSupportEmail = reading(&LXNetworkLocations::getSupportEmail);
    client.getContactSupportUrl = reading(&LXNetworkLocations::getContactSupportUrl);
    client.getReadAloudSupportUrl = reading(&LXNetworkLocations::getReadAloudSupportUrl);
    client.getMarginNotesSupportUrl = reading(&LXNetworkLocations::getMarginNotesSupportUrl);
    client.getReaderPrefsSupportUrl = reading(&LXNetworkLocations::getReaderPrefsSupportUrl);
    client.getMentivaProductUrl = reading(&LXNetworkLocations::getMentivaProductUrl);
    client.getAccessibilityPanelBaseUrl = reading(&LXNetworkLocations::getAccessibilityPanelBaseUrl);
    client.getCloudReadAloudFeedbackUrl = reading(&LXNetworkLocations::getCloudReadAloudFeedbackUrl);
    client.getReadAloudFeedbackUrl = reading(&LXNetworkLocations::getReadAloudFeedbackUrl);
    return client;
}
