#pragma once

#include "core/BrandedButton.h"
#include "core/Palette.h"
#include "praxion/LXAppConfig.h"

#include <algorithm>
#include <array>

/// The brand's settings, and the engine's configuration. Filled by a subclass, owned by the
/// application and handed around as const: nothing but the engine's version changes after launch.
class AppConfiguration : public LXAppConfig
{
public:
    /// From the lightest step to the darkest.
    using Ramp = std::array<QColor, 10>;

    QString brand;
    QString brandKey;
    QString companyName;
    QString brandColorTheme;
    QString urlScheme;
    QString bookLinkingUrlHostnames;
    QString exploreName;
    /// The scheme and host of the encyclopedia in which a selected word is searched.
    QString encyclopediaSite = "https://en.wikipedia.org";
    bool shopNowEnabled = false;
    bool showABNTCitation = false;
    bool redeemEnabled = false;
    bool showAccountEnabled = false;
    bool appearanceEnabled = false;
    bool flashcardsEnabled = false;
    bool showExpirationBadging = false;
    bool expirationBookStoreEnabled = false;
    bool onboardingEnabled = false;
    bool helpEnableSupportEmail = false;

    // Names for `brandImage`.
    QString signInLogo;
    QString signInLogoLoader;
    QString signInLogoAbout;

    bool signInFillEntireScreen = false;
    bool signInSkipTermsOfService = false;
    bool signInEnableAccountCreation = false;
    bool signInEnableSupportLink = false;
    bool signInUsePortvane = true;

    QList<BrandedButton> readerBottomTabBarButtons;
    QList<BrandedButton> readerLeftTabBarButtons;
    bool expandBottomTabBar = false;

    Ramp themeColorsA;
    Ramp themeColorsB;
    Ramp themeColorsC;
    QColor defaultThemeColorA;
    QColor defaultThemeColorB;
    QColor primaryColor;
    QColor primaryTextColor;

    LXServiceTargetEnum serviceTarget = LXServiceTargetEnum::Production;
    LXNotesTargetEnum notesTarget = LXNotesTargetEnum::Default;
    LXPortvaneMethodEnum portvaneMethod = LXPortvaneMethodEnum::Default;
    bool mathJaxBeta = false;

    /// The engine's version, which is only known once the engine has been configured with this object.
    QString getPrxVersion() const { return m_prxVersion; }
    void setPrxVersion(const QString& version) const { m_prxVersion = version; }

    QString getAppBrand() const override { return brandKey; }
    LXServiceTargetEnum getServiceTarget() const override { return serviceTarget; }
    LXNotesTargetEnum getNotesTarget() const override { return notesTarget; }
    LXPortvaneMethodEnum getPortvaneMethod() const override { return portvaneMethod; }
    bool useExperimentalMathjaxBeta() const override { return mathJaxBeta; }

protected:
    static Ramp rampOf(const Palette& palette)
    {
        Ramp ramp;
        std::ranges::copy(palette.hex, ramp.begin());
        return ramp;
    }

private:
    mutable QString m_prxVersion;
};
