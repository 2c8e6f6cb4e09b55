/*
 * Declares one operation for each address, all with the same result: a task that holds an optional
 * string. Callers await the task and must check the optional before they use the address, as a
 * failed request, a missing sign-in and a missing implementation all look the same to them. The
 * reason is only in the log or the report.
 */
#pragma once

#include "clients/Operation.h"

/// The addresses of the publisher's pages, asked of the engine at each call. An operation never
/// throws: a failure is logged and gives no address.
struct LocationsClient
{
    using Address = Task<std::optional<QString>>;

    static constexpr auto clientName = "LocationsClient";

    // In the live client this and `getExploreUrl` need a signed-in user; the others don't check
    // for one.
    CLIENT_OPERATION(getMyAccountUrl, Address());
    CLIENT_OPERATION(getSupportUrl, Address());
    CLIENT_OPERATION(getClassesUrl, Address());
    CLIENT_OPERATION(getExploreUrl, Address());
    CLIENT_OPERATION(getCreateAccountUrl, Address());
    CLIENT_OPERATION(getForgotPasswordUrl, Address());
    CLIENT_OPERATION(getPrivacyPolicyUrl, Address());
    CLIENT_OPERATION(getTermsOfServiceUrl, Address());
    CLIENT_OPERATION(getCookiesUrl, Address());
    CLIENT_OPERATION(getBookExpireCtaUrl, Address());
    // The one operation with an argument. The callback is taken by value, as it is built into the
    // address only after the locations have arrived.
    CLIENT_OPERATION(getPortvaneUrl, Address(QString callback));
    CLIENT_OPERATION(getRegistrationUrl, Address());
    CLIENT_OPERATION(getStoreMainUrl, Address());
    CLIENT_OPERATION(getStoreToolbarUrl, Address());
    CLIENT_OPERATION(getMentivaLearnMoreUrl, Address());
    CLIENT_OPERATION(getMacAppCenterSoftwareUpgradeUrl, Address());
    CLIENT_OPERATION(getMacSoftwareUpgradeUrl, Address());
    CLIENT_OPERATION(getAccessCodeInstructionsUrl, Address());
    CLIENT_OPERATION(getLibraryFeedbackSurveyUrl, Address());
    CLIENT_OPERATION(getReaderFeedbackSurveyUrl, Address());
    CLIENT_OPERATION(getAccessibilityStatementUrl, Address());
    CLIENT_OPERATION(getFavoritesSupportUrl, Address());
    CLIENT_OPERATION(getLibrarySupportUrl, Address());
    CLIENT_OPERATION(getOnlineUrl, Address());
    CLIENT_OPERATION(getTitleSearchSupportUrl, Address());
    CLIENT_OPERATION(getContentSearchSupportUrl, Address());
    CLIENT_OPERATION(getMissingTextbookSupportUrl, Address());
    CLIENT_OPERATION(getAccessCodeCoursewareSupportUrl, Address());
    CLIENT_OPERATION(getPelloraFeaturesSupportUrl, Address());
    CLIENT_OPERATION(getRedeemCodesSupportUrl, Address());
    CLIENT_OPERATION(getSsoAuthUrl, Address());
    CLIENT_OPERATION(getSupportEmail, Address());
    CLIENT_OPERATION(getContactSupportUrl, Address());
    CLIENT_OPERATION(getReadAloudSupportUrl, Address());
    CLIENT_OPERATION(getMarginNotesSupportUrl, Address());
    CLIENT_OPERATION(getReaderPrefsSupportUrl, Address());
    CLIENT_OPERATION(getMentivaProductUrl, Address());
    CLIENT_OPERATION(getAccessibilityPanelBaseUrl, Address());
    CLIENT_OPERATION(getCloudReadAloudFeedbackUrl, Address());
    CLIENT_OPERATION(getReadAloudFeedbackUrl, Address());

    static LocationsClient liveValue();
    static LocationsClient previewValue() { return {}; }
    // No operation has a function here, so each call is reported. It still gives an empty optional
    // and doesn't throw, because `Operation` treats exactly this result type as a missing address;
    // with another type in `Address`, awaiting would fail instead.
    static LocationsClient testValue() { return {}; }
};
