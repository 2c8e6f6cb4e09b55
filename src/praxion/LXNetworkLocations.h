/*
 * Wraps a table of addresses, filled once by the constructor, in one getter for each name. A
 * getter looks up its fixed key through `at` and returns what it finds. The keys are an agreement
 * with whoever fills the table: one that is spelt differently there causes no error, just an empty
 * string. Only the sign-in address is a template that gets completed before it is returned.
 */
#pragma once

#include <QHash>
#include <QString>

/// The addresses of the service's pages, by name. They hold for this run only, since the embedded
/// service's port changes: ask `Session::getLocations` each time, and store none.
class LXNetworkLocations
{
public:
    // Without an argument the table is empty, and so is the answer of every getter.
    explicit LXNetworkLocations(QHash<QString, QString> addresses = {}) : m_addresses(std::move(addresses)) {}

    /// The sign-in page, which ends in a redirect to `callback`.
    QString getPortvaneUrl(const QString& callback) const;
    // Kept in the same table as the pages, so it too is empty when its name is missing.
    QString getSupportEmail() const { return at("supportEmail"); }

    // From here on the getters return the address exactly as the table has it, so a caller should
    // expect an empty one before opening it.
    QString getUserHelpUrl() const { return at("userHelp"); }
    QString getSupportUrl() const { return at("support"); }
    QString getClassesUrl() const { return at("classes"); }
    QString getExploreUrl() const { return at("explore"); }
    QString getRegistrationUrl() const { return at("registration"); }
    QString getForgotPasswordUrl() const { return at("forgotPassword"); }
    QString getPrivacyPolicyUrl() const { return at("privacyPolicy"); }
    QString getTermsOfServiceUrl() const { return at("termsOfService"); }
    QString getCookiesUrl() const { return at("cookies"); }
    QString getBookExpireCtaUrl() const { return at("bookExpireCta"); }
    QString getStoreMainUrl() const { return at("storeMain"); }
    QString getStoreToolbarUrl() const { return at("storeToolbar"); }
    QString getMentivaLearnMoreUrl() const { return at("mentivaLearnMore"); }
    QString getMentivaProductUrl() const { return at("mentivaProduct"); }
    // Separate from the next getter's key: neither stands in for the other when one is missing.
    QString getMacAppCenterSoftwareUpgradeUrl() const { return at("macAppCenterSoftwareUpgrade"); }
    QString getMacSoftwareUpgradeUrl() const { return at("macSoftwareUpgrade"); }
    QString getAccessCodeInstructionsUrl() const { return at("accessCodeInstructions"); }
    QString getLibraryFeedbackSurveyUrl() const { return at("libraryFeedbackSurvey"); }
    QString getReaderFeedbackSurveyUrl() const { return at("readerFeedbackSurvey"); }
    QString getAccessibilityStatementUrl() const { return at("accessibilityStatement"); }
    QString getAccessibilityPanelBaseUrl() const { return at("accessibilityPanelBase"); }
    QString getOnlineUrl() const { return at("online"); }
    QString getSsoAuthUrl() const { return at("ssoAuth"); }
    QString getContactSupportUrl() const { return at("contactSupport"); }
    QString getCloudReadAloudFeedbackUrl() const { return at("cloudReadAloudFeedback"); }
    QString getReadAloudFeedbackUrl() const { return at("readAloudFeedback"); }
    QString getFavoritesSupportUrl() const { return at("favoritesSupport"); }
    QString getLibrarySupportUrl() const { return at("librarySupport"); }
    QString getTitleSearchSupportUrl() const { return at("titleSearchSupport"); }
    QString getContentSearchSupportUrl() const { return at("contentSearchSupport"); }
    QString getMissingTextbookSupportUrl() const { return at("missingTextbookSupport"); }
    QString getAccessCodeCoursewareSupportUrl() const { return at("accessCodeCoursewareSupport"); }
    QString getPelloraFeaturesSupportUrl() const { return at("pelloraFeaturesSupport"); }
    QString getRedeemCodesSupportUrl() const { return at("redeemCodesSupport"); }
    QString getReadAloudSupportUrl() const { return at("readAloudSupport"); }
    QString getMarginNotesSupportUrl() const { return at("marginNotesSupport"); }
    QString getReaderPrefsSupportUrl() const { return at("readerPrefsSupport"); }

private:
    // A missing name gives an empty string and adds nothing to the table. The result is the
    // caller's own copy, which is why `getPortvaneUrl` can replace its placeholder in it and still
    // find the template intact next time.
    QString at(const char* name) const { return m_addresses.value(QLatin1String(name)); }

    // From name to address. Names are matched by exact case, so an entry "userhelp" would not be
    // found as "userHelp".
    QHash<QString, QString> m_addresses;
};
