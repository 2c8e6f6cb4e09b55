/*
 * Fills the configuration's fields from the sections of a brand file, with developer overrides and
 * the user's saved appearance mixed in. The constructor that takes a resource name reads the file
 * and delegates to the one that takes the parsed file, which runs the readers one after another.
 * Their order matters: the service target decides how sign-in and theme colours are read, and the
 * library section decides whether the saved appearance counts. The getters then answer from these
 * fields, from fixed lists or from the application object.
 */
#include "core/JSONAppConfiguration.h"

#include "core/BrandFile.h"
#include "core/DeveloperOverrides.h"
#include "core/FatalAlert.h"
#include "core/HexColor.h"
#include "platform/AppFolders.h"
#include "platform/Appearance.h"
#include "platform/UserDefaults.h"

namespace {

/// The one that the desktop entry registers.
constexpr QLatin1String registeredUrlScheme("pellora");

// Counted from 1, like the colour keys in the file, so code that indexes a ramp subtracts 1: step
// 6 is element 5.
constexpr int primaryStep = 6;
constexpr Palette developmentRamp{
    {0xFDF2F5, 0xFBCADA, 0xF8A2BF, 0xF57AA3, 0xF35288, 0xE53872, 0xD81E5D, 0xBF1B52, 0xA61747, 0x8C143C}};

// Step 1 comes from the key color1 and lands in element 0, and so on up to the size of the ramp. A
// given primary replaces step 6, and color6 is then not looked up; the other steps still come from
// the file.
AppConfiguration::Ramp readRamp(const BrandFile& colors, std::optional<QColor> primary = {})
{
    AppConfiguration::Ramp ramp;
    for (int step = 1; step <= std::ssize(ramp); ++step)
        ramp[step - 1] = step == primaryStep && primary
                             ? *primary
                             : colorFromHex(colors.text(QString("color%1").arg(step)));
    return ramp;
}

QList<BrandedButton> readButtons(const BrandFile& bar)
{
    QList<BrandedButton> buttons;
    for (const BrandFile& entry : bar.list("Buttons")) {
        buttons.append({entry.text("name"), entry.flag("enabled"), entry.text("icon"), entry.text("title"),
                        entry.text("label"), entry.text("hint")});
    }
    return buttons;
}

} // namespace

// The function try block covers the delegation's argument too, so an error from reading the file
// and one from interpreting it both reach the alert. A constructor can't swallow an exception: if
// the handler came to its end, the error would be thrown again.
JSONAppConfiguration::JSONAppConfiguration(const QString& resourceName)
try : JSONAppConfiguration(BrandFile::read(":/" + resourceName + ".json")) {
} catch (const BrandFile::Error& error) {
    presentFatalError(error.message);
}

JSONAppConfiguration::JSONAppConfiguration(const BrandFile& file)
{
    urlScheme = registeredUrlScheme;
    // Has to come before readSignIn and readThemeColors, which both branch on serviceTarget.
    readDeveloperOverrides();
    readBrand(file);
    readSignIn(file.section("SignIn"));
    onboardingEnabled = file.section("Onboarding").flag("enabled");
    if (const auto help = file.optionalSection("Help"))
        helpEnableSupportEmail = help->flag("enable_support_email");
    readLibrary(file.section("Library"));
    // Has to follow readLibrary, which sets appearanceEnabled; any earlier, the file's choice
    // would not count.
    applyAppearance();
    readReader(file.section("Reader"));
    readThemeColors(file);
}

QString JSONAppConfiguration::getAppName() const
{
    return QCoreApplication::applicationName();
}

QString JSONAppConfiguration::getAppVersion() const
{
    const QString version = QCoreApplication::applicationVersion();
    return version.isEmpty() ? "8.2.0" : version;
}

QString JSONAppConfiguration::getSideLoadedBooksFolder() const
{
    return AppFolders::data() + "/Sideloaded";
}

// The names line up by position with getInitialHighlighterColors, Groovy Green with Green and so
// on, so adding or moving one needs the same change there.
QStringList JSONAppConfiguration::getInitialHighlighterNames() const
{
    return {tr("Groovy Green"), tr("Mellow Yellow"), tr("Outrageous Orange"), tr("Peachy Pink")};
}

QList<LXHighlighterColorEnum> JSONAppConfiguration::getInitialHighlighterColors() const
{
    using enum LXHighlighterColorEnum;
    return {Green, Yellow, Orange, Pink};
}

QStringList JSONAppConfiguration::getBookLinkingUrlHostnames() const
{
    // The setting is taken as one name and isn't split. Without the test, an empty setting would
    // give a list holding one empty name instead of an empty list.
    return bookLinkingUrlHostnames.isEmpty() ? QStringList() : QStringList{bookLinkingUrlHostnames};
}

void JSONAppConfiguration::readDeveloperOverrides()
{
    // An override that is off assigns nothing, so the target keeps its initial value.
    if (DeveloperOverrides::isOn(DeveloperOverrides::loginServer))
        serviceTarget = LXServiceTargetEnum::Development;
    if (DeveloperOverrides::isOn(DeveloperOverrides::notesServer))
        notesTarget = LXNotesTargetEnum::Alternate;
    portvaneMethod = DeveloperOverrides::portvaneMethod();
    mathJaxBeta = DeveloperOverrides::isOn(DeveloperOverrides::whichMathJax);
}

void JSONAppConfiguration::readBrand(const BrandFile& file)
{
    brand = file.text("brand");
    brandKey = file.text("brand_key");
    companyName = file.text("company_name");
    brandColorTheme = file.text("theme_a", "ocean");
    shopNowEnabled = file.flag("enable_shop_now");
    showABNTCitation = file.flag("show_abnt_citation", false);
    exploreName = file.text("explore_name", "Explore");
    m_prefersOfflineDeepLinks = file.flag("prefer_offline_deep_links", false);
    bookLinkingUrlHostnames = file.text("book_linking_url_hostnames", {});
}

void JSONAppConfiguration::readSignIn(const BrandFile& signIn)
{
    signInLogo = signIn.text("logo");
    signInLogoLoader = signIn.text("logo_loader");
    // Falls back on the logo read above, so signInLogo has to be set first.
    signInLogoAbout = signIn.text("logo_about", signInLogo);
    // Any target but production turns this on without asking the file; in production the file
    // decides.
    signInUsePortvane = serviceTarget != LXServiceTargetEnum::Production || signIn.flag("use_portvane", true);
    signInFillEntireScreen = signIn.flag("fill_entire_screen", false);
    signInSkipTermsOfService = signIn.flag("skip_terms_of_service");
    signInEnableAccountCreation = signIn.flag("enable_account_creation");
    signInEnableSupportLink = signIn.flag("enable_support_link");
}

void JSONAppConfiguration::readLibrary(const BrandFile& library)
{
    redeemEnabled = library.flag("enable_redeem");
    showAccountEnabled = library.flag("enable_show_account", true);
    appearanceEnabled = library.flag("enable_appearance", false);
    flashcardsEnabled = library.flag("enable_flashcards");
    showExpirationBadging = library.flag("enable_expiration_badging", false);
    expirationBookStoreEnabled = library.flag("enable_expiring_book_store_link", false);
}

void JSONAppConfiguration::readReader(const BrandFile& reader)
{
    // Passing the present value as the fallback keeps it when the file names no site.
    encyclopediaSite = reader.text("encyclopedia_site", encyclopediaSite);
    // Without this section the buttons and the expanded state stay as they were.
    if (const auto bottom = reader.optionalSection("BottomTab")) {
        expandBottomTabBar = bottom->flag("expand_by_default");
        readerBottomTabBarButtons = readButtons(*bottom);
    }
    if (const auto left = reader.optionalSection("LeftTabBar"))
        readerLeftTabBarButtons = readButtons(*left);
}

void JSONAppConfiguration::readThemeColors(const BrandFile& file)
{
    const std::optional<QColor> accent = Appearance::shared().accent.value();
    // For the development target none of the file's colours are read: the three themes share one
    // built-in ramp. An accent then replaces step 6 in all three, while for other targets it
    // reaches theme A only. The default theme colours ignore the accent in both branches.
    if (serviceTarget == LXServiceTargetEnum::Development) {
        Ramp ramp = rampOf(developmentRamp);
        ramp[primaryStep - 1] = accent.value_or(ramp[primaryStep - 1]);
        themeColorsA = themeColorsB = themeColorsC = ramp;
        defaultThemeColorA = defaultThemeColorB = developmentRamp.step(7);
    } else {
        const BrandFile a = file.section("theme_colors_a");
        themeColorsA = readRamp(a, accent);
        defaultThemeColorA = colorFromHex(a.text("default"));
        const BrandFile b = file.section("theme_colors_b");
        themeColorsB = readRamp(b);
        defaultThemeColorB = colorFromHex(b.text("default"));
        themeColorsC = readRamp(file.section("theme_colors_c"));
    }
    // Taken from the finished ramp, so an accent colour shows up here as well.
    primaryColor = primaryTextColor = themeColorsA[primaryStep - 1];
}

void JSONAppConfiguration::applyAppearance() const
{
    using enum Appearance::Preference;
    // The cast accepts any number, so the next line turns everything but Light and Dark into
    // System. That includes the 0 that toInt gives for text that is no number, unless 0 is itself
    // one of those two.
    const auto saved = Appearance::Preference(UserDefaults::value("Appearance").toInt());
    const auto chosen = saved == Light || saved == Dark ? saved : System;
    // With the feature switched off, a choice saved earlier is passed over and the application is
    // set to Light.
    Appearance::shared().setPreference(appearanceEnabled ? chosen : Light);
}
