/*
 * Covers how JSONAppConfiguration turns a brand's JSON into settings: which keys it demands, what
 * stands in for the optional ones, and how saved defaults and the desktop's accent take part. Most
 * tests edit the small object from leastBrand() and call read(), which builds a new configuration
 * from the brand, UserDefaults and Appearance as they are at that moment. The last two are shared
 * by the process, so the fixture's destructor resets them. The fatal alert is tried in a death
 * test because it ends the program.
 */
#include "core/BrandFile.h"
#include "core/BrandImages.h"
#include "core/JSONAppConfiguration.h"
#include "platform/Appearance.h"
#include "platform/UserDefaults.h"

#include <QMessageBox>
#include <QTemporaryDir>

namespace {

QJsonObject json(const QByteArray& text)
{
    return QJsonDocument::fromJson(text).object();
}

QJsonObject leastBrand()
{
    auto brand = json(R"({"brand": "B", "brand_key": "key", "company_name": "C", "enable_shop_now": false,
        "SignIn": {"logo": "l", "logo_loader": "ll", "use_portvane": false, "skip_terms_of_service": false,
                   "enable_account_creation": false, "enable_support_link": false},
        "Onboarding": {"enabled": false}, "Library": {"enable_redeem": false, "enable_flashcards": false},
        "Reader": {}})");
    QJsonObject ramp{{"default", "#777"}};
    // Steps are written in hexadecimal as three-digit colours: step 6 is "#006", which reads as
    // 0x000066, and step 10 is "#00a".
    for (int step = 1; step <= 10; ++step)
        ramp[QString("color%1").arg(step)] = QString("#00%1").arg(step, 0, 16);
    for (const char* key : {"theme_colors_a", "theme_colors_b", "theme_colors_c"})
        brand[key] = ramp;
    return brand;
}

QString faultOf(const std::function<BrandFile()>& file)
{
    // The file is produced inside the try block, so faults in reading it are caught as well as
    // faults in its contents. An empty result means there was none.
    try {
        JSONAppConfiguration{file()};
        return {};
    } catch (const BrandFile::Error& error) {
        return error.message;
    }
}

void dismissTheNextAlert()
{
    // The timer fires only once an event loop runs, which here is the alert's own. It must
    // therefore be set before the alert opens and blocks.
    QTimer::singleShot(0,
                       [] { qobject_cast<QMessageBox*>(qApp->activeModalWidget())->buttons()[0]->click(); });
}

} // namespace

class Configuration : public testing::Test
{
protected:
    ~Configuration() override
    {
        for (const char* key : {"LXLoginServer", "LXPortvaneMethod", "Appearance"})
            UserDefaults::set(key, {});
        Appearance::shared().accent.set({});
        Appearance::shared().setPreference(Appearance::Preference::System);
    }

    JSONAppConfiguration read() const { return JSONAppConfiguration(BrandFile(brand)); }

    QJsonObject brand = leastBrand();
};

TEST_F(Configuration, TheShippedBrandIsComplete)
{
    const JSONAppConfiguration config;
    EXPECT_EQ(config.brand, "Pellora");
    EXPECT_THAT(config.getBookLinkingUrlSchemes(), testing::ElementsAre("pellora"));
    // brandImage() gives a null image for a name it does not know, so this proves that the logos
    // named by the brand exist.
    for (const QString& logo : {config.signInLogo, config.signInLogoLoader, config.signInLogoAbout})
        EXPECT_FALSE(brandImage(logo, {64, 64}).isNull());
}

TEST_F(Configuration, OptionalKeysThatAreAbsentOrOfAnotherKindTakeTheirDefaults)
{
    // A number for explore_name and a string for Help count as absent, not as faults.
    brand["explore_name"] = 7;
    brand["book_linking_url_hostnames"] = QJsonArray{"books.example"};
    brand["Help"] = "none";
    const auto config = read();

    EXPECT_EQ(config.exploreName, "Explore");
    EXPECT_EQ(config.brandColorTheme, "ocean");
    // Two defaults come from other keys: the about logo repeats the sign-in logo "l", and the app
    // brand is the value of brand_key.
    EXPECT_EQ(config.signInLogoAbout, "l");
    EXPECT_EQ(config.getAppBrand(), "key");
    EXPECT_TRUE(config.showAccountEnabled);
    EXPECT_FALSE(config.helpEnableSupportEmail || config.enableSelectImage() || config.signInUsePortvane);
    EXPECT_TRUE(config.getBookLinkingUrlHostnames().isEmpty());
    // This is step 6 of the ramp, "#006" with each digit doubled.
    EXPECT_EQ(config.primaryColor, QColor(0x000066));
}

TEST_F(Configuration, ButtonsKeepTheirOrderAndNeedEveryKey)
{
    QByteArray reader = R"({"LeftTabBar": {"Buttons": [
        {"name": "contents", "enabled": false, "icon": "i", "title": "t", "label": "l", "hint": "h"},
        {"name": "Figures", "enabled": true, "icon": "", "title": "", "label": "", "hint": ""}]}})";
    brand["Reader"] = json(reader);
    const auto buttons = read().readerLeftTabBarButtons;
    ASSERT_EQ(buttons.size(), 2);
    EXPECT_EQ(buttons[0], (BrandedButton{"contents", false, "i", "t", "l", "h"}));
    // An unknown name such as "Figures" still makes a button; it just has no action.
    EXPECT_EQ(brandedActionNamed(buttons[0].name), BrandedActionType::tocRequest);
    EXPECT_EQ(brandedActionNamed(buttons[1].name), std::nullopt);

    // Renaming the key takes "hint" away from both buttons. An empty value was accepted above, but
    // a missing key is a fault.
    brand["Reader"] = json(reader.replace("hint", "tip"));
    EXPECT_THROW(read(), BrandFile::Error);
}

TEST_F(Configuration, EachFaultOfTheFileIsNamed)
{
    const QTemporaryDir folder;
    const auto read = [&] { return BrandFile::read(folder.filePath("brand.json")); };
    EXPECT_EQ(faultOf(read), "BrandedAppConfiguration json is missing");

    // An absent Help section is allowed, but once the object is there its keys are required.
    brand["Help"] = QJsonObject();
    const std::pair<QByteArray, QString> cases[] = {
        {"{", "Unable to parse brand.json"},
        {"[]", "Failed to parse property list"},
        {QJsonDocument(brand).toJson(),
         "The brand configuration has no valid value for “enable_support_email”"},
    };
    for (const auto& [content, fault] : cases) {
        QFile file(folder.filePath("brand.json"));
        // The file is still open when faultOf() reads it by path, so the content must not wait in
        // a buffer. Opening for writing also empties it of the previous case.
        file.open(QFile::WriteOnly | QFile::Unbuffered);
        file.write(content);
        EXPECT_EQ(faultOf(read), fault);
    }
}

TEST_F(Configuration, OnlyTheTextOneChoosesTheDevelopmentService)
{
    // The number 1 is not the text "1", so the service stays Production, and the unknown method
    // "7" gives Default.
    UserDefaults::set("LXLoginServer", 1);
    UserDefaults::set("LXPortvaneMethod", "7");
    EXPECT_EQ(read().getServiceTarget(), LXServiceTargetEnum::Production);
    EXPECT_EQ(read().getPortvaneMethod(), LXPortvaneMethodEnum::Default);

    UserDefaults::set("LXLoginServer", "1");
    // With one ramp missing, the c ramp changes too: its entry 5 is no longer 0x000066, although
    // its own key is still in the brand.
    brand.remove("theme_colors_a");
    const auto config = read();
    EXPECT_EQ(config.getServiceTarget(), LXServiceTargetEnum::Development);
    EXPECT_TRUE(config.signInUsePortvane);
    EXPECT_EQ(config.themeColorsC[5], QColor(0xE53872));
}

TEST_F(Configuration, TheDesktopsAccentIsThePrimaryColour)
{
    Appearance::shared().accent.set(QColor(Qt::green));
    EXPECT_EQ(read().primaryColor, QColor(Qt::green));
    // The accent replaces the primary colour alone; the ramps keep the brand's colours.
    EXPECT_EQ(read().themeColorsB[5], QColor(0x000066));
}

TEST_F(Configuration, TheSavedAppearanceAppliesOnlyWhereTheBrandAllowsIt)
{
    using enum Appearance::Preference;
    for (const auto& [saved, expected] : {std::pair(1, Light), {7, System}, {2, Dark}}) {
        UserDefaults::set("Appearance", saved);
        // The object is built for its effect on Appearance and dropped at once.
        JSONAppConfiguration();
        EXPECT_EQ(Appearance::shared().preference(), expected);
    }
    // The saved value is still 2, for Dark, but leastBrand() does not enable appearances, so Light
    // is set.
    read();
    EXPECT_EQ(Appearance::shared().preference(), Light);
}

TEST(FatalAlertDeathTest, EndsTheProgramOnceDismissed)
{
    // In this style the child starts the test program afresh instead of going on from a fork,
    // which matters in a process that may have other threads.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    // The comma operator queues the dismissal first; the constructor would otherwise wait at the
    // alert.
    EXPECT_EXIT((dismissTheNextAlert(), JSONAppConfiguration("absent")), testing::ExitedWithCode(1),
                "Fatal error: BrandedAppConfiguration json is missing");
}
