/*
 * Fills the inherited configuration fields with fixed values in the constructor, so an instance is
 * complete as soon as it is built.
 */
#include "core/support/MockAppConfiguration.h"

MockAppConfiguration::MockAppConfiguration()
{
    brand = "Pellora";
    brandKey = "lxt";
    companyName = "lexora";
    brandColorTheme = "ocean";
    exploreName = "Explore";
    signInLogo = signInLogoAbout = "logo_sign_in";
    signInLogoLoader = "logo_sign_in_loader";

    shopNowEnabled = showABNTCitation = redeemEnabled = showAccountEnabled = appearanceEnabled = true;
    flashcardsEnabled = showExpirationBadging = expirationBookStoreEnabled = true;
    signInFillEntireScreen = signInEnableAccountCreation = signInEnableSupportLink = true;
    onboardingEnabled = expandBottomTabBar = true;

    themeColorsA = rampOf(Palette::ocean);
    themeColorsB = rampOf(Palette::orange);
    themeColorsC = rampOf(Palette::magic);
    // Both defaults are step 7 of the palettes that also supply ramps A and B, so a change of
    // palette has to be made in both places.
    defaultThemeColorA = Palette::ocean.step(7);
    defaultThemeColorB = Palette::orange.step(7);
    primaryColor = primaryTextColor = Qt::white;
}
