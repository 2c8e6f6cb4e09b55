#pragma once

#include "core/AppAnalytics.h"
#include "core/AppConfiguration.h"

#include <QCoreApplication>

class BrandFile;

/// The configuration that the program runs with: the brand file, under the developer's overrides from
/// the user defaults. Reading it also sets the application's appearance.
class JSONAppConfiguration : public AppConfiguration
{
    Q_DECLARE_TR_FUNCTIONS(JSONAppConfiguration)

public:
    /// Reads `<resourceName>.json` of the resources. A missing or faulty file raises the fatal alert.
    explicit JSONAppConfiguration(const QString& resourceName = "brand");

    /// Throws `BrandFile::Error`.
    explicit JSONAppConfiguration(const BrandFile& file);

    QString getAppName() const override;
    QString getAppVersion() const override;
    QString getSideLoadedBooksFolder() const override;
    QStringList getInitialHighlighterNames() const override;
    QList<LXHighlighterColorEnum> getInitialHighlighterColors() const override;
    QString getDefaultHighlighterName() const override { return tr("Highlighter"); }
    QStringList getBookLinkingUrlSchemes() const override { return {urlScheme}; }
    QStringList getBookLinkingUrlHostnames() const override;
    bool preferOfflineDeepLinks() const override { return m_prefersOfflineDeepLinks; }
    LXAppAnalytics* getAppAnalytics() const override { return &m_appAnalytics; }
    bool enableSelectImage() const override { return flashcardsEnabled; }
    QString getLocalizedSelectImageLabel() const override { return tr("Figures Options"); }
    int getEpubCustomScrollbarImplementation() const override { return 1; }

private:
    void readDeveloperOverrides();
    void readBrand(const BrandFile& file);
    void readSignIn(const BrandFile& signIn);
    void readLibrary(const BrandFile& library);
    void readReader(const BrandFile& reader);
    void readThemeColors(const BrandFile& file);
    void applyAppearance() const;

    bool m_prefersOfflineDeepLinks = false;
    mutable AppAnalytics m_appAnalytics;
};
