/*
 * Drives the voice settings of an open title while the language, the connection and the title's
 * permissions change. The status of the cloud speech service decides whether the AI voices can be
 * used, must be asked about or give way to a device voice. The tests change the line or the
 * service, wait for that status to arrive and then look at the controls, the current voice and
 * whether reading goes on.
 */
#include "clients/AppClient.h"
#include "features/reader/readaloud/ReadAloudTest.h"
#include "features/reader/readaloud/VoiceControls.h"
#include "praxion/NetworkMonitor.h"
#include "ui/buttons/BasicButton.h"

namespace {

using enum Command;
using Status = LXCloudSpeechStatusEnum;

struct Voices : ReadAloudTest
{
    // The network monitor is shared by the process, so a metered line left on would reach the
    // tests that follow.
    ~Voices() override { NetworkMonitor::shared().setExpensive(false); }

    static QComboBox* popup(const QString& name) { return findNamed<QComboBox>(name); }
    static BasicButton* radio(const QString& name) { return findNamed<BasicButton>(name); }

    static void choose(const QString& popupName, const QString& item)
    {
        // `setCurrentText` does not send `activated`, which Qt keeps for a choice made by the
        // user, so the signal is emitted by hand.
        QComboBox* box = popup(popupName);
        box->setCurrentText(item);
        emit box->activated(box->currentIndex());
    }

    bool becomes(Status status)
    {
        return time.advanceUntil([&] { return model().cloudSpeechStatus.value() == status; });
    }

    void setMetered(bool isMetered)
    {
        NetworkMonitor::shared().setExpensive(isMetered);
        // The model follows the monitor with a delay, and callers look at the result right away. A
        // title must be open and the service running, or `Usable` is not reached.
        EXPECT_TRUE(becomes(isMetered ? Status::MeteredConnection : Status::Usable));
    }

    bool speaksOnDevice() const { return model().currentVoice().isOnDevice(); }
};

TEST_F(Voices, FollowTheLanguageAndAreRememberedForEach)
{
    openPlayer(addTitle());
    showSettings("Voice");
    EXPECT_EQ(popup("Language")->itemText(0), "English");
    EXPECT_TRUE(popup("Device voice")->currentText().endsWith("(Enhanced)"));
    choose("AI-enhanced voice", "Stella (AI Enhanced)");

    choose("Language", "French");
    EXPECT_FALSE(isShowing("AI-Enhanced Voices"));
    EXPECT_TRUE(model().currentVoice().language.startsWith("fr-"));

    // Opening the title again builds a new view model, so the French voice can only come from what
    // was stored.
    openPlayer(engine.book("tides"));
    EXPECT_TRUE(model().currentVoice().language.startsWith("fr-"));
    showSettings("Voice");
    choose("Language", "English");
    // Stella was chosen before the change to French, so the voice is kept per language.
    EXPECT_EQ(model().currentVoice().name, "Stella");

    // A title in German starts with its own language, whatever was chosen for the other one.
    open(engine.addDownloadedTitle("gezeiten", tallPagedTitle().metadata("<dc:language>de</dc:language>")));
    EXPECT_EQ(model().voices().languageList().first().code, "de");
    EXPECT_TRUE(model().currentVoice().language.startsWith("de-"));
}

TEST_F(Voices, OfflineTheDeviceCarriesOnAndThePreferenceIsKept)
{
    openPlayer(addTitle());
    click("Play");
    speaker.playUntil([&] { return !speaker.samples.isEmpty(); });
    EXPECT_FALSE(speaksOnDevice());

    engine.stopService();
    ASSERT_TRUE(becomes(Status::Offline));
    // The count is captured before playing on, so 20'000 further samples show that speech
    // continues after the service has gone.
    speaker.playUntil(
        [&, before = speaker.samples.size()] { return speaker.samples.size() > before + 20'000; });
    EXPECT_TRUE(speaksOnDevice());
    EXPECT_TRUE(isReading());

    // Reopened offline, the controls show the device voice in use, but the preference is
    // untouched: once the service is back, the AI voice returns without a click.
    openPlayer(engine.book("tides"));
    showSettings("Voice");
    EXPECT_TRUE(speaksOnDevice());
    EXPECT_TRUE(radio("Device Voices")->isOn());
    EXPECT_TRUE(popup("Device voice")->isEnabled());
    EXPECT_FALSE(radio("AI-Enhanced Voices")->isEnabled());
    EXPECT_EQ(popup("AI-enhanced voice")->currentText(), "Not Available");

    engine.startService();
    ASSERT_TRUE(becomes(Status::Usable));
    EXPECT_TRUE(radio("AI-Enhanced Voices")->isOn());
    EXPECT_FALSE(speaksOnDevice());
}

TEST_F(Voices, ATitleThatForbidsThemSaysSo)
{
    openPlayer(addTitle("sky", {{"serviceVoices", false}}));
    showSettings("Voice");
    EXPECT_EQ(popup("AI-enhanced voice")->currentText(), "Not Available");
    click("Feature Not Available.");
    EXPECT_TRUE(isShowing("This title does not allow for AI-enhanced voices."));
}

TEST_F(Voices, ACostlyLineIsAskedAboutOnceUntilItHasBeenGood)
{
    const QString question = "Use Cellular Data";
    openPlayer(addTitle());
    click("Play");
    // The line turns costly in the middle of reading, which stops until the question is answered.
    setMetered(true);
    EXPECT_FALSE(isReading());
    showAndActivate(*findNamed("Continue")->window());
    // Escape is no consent, so the next Play asks again.
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isReading());

    click("Play");
    click("Continue");
    EXPECT_TRUE(isReading());
    // Consent outlasts a pause.
    click("Pause");
    click("Play");
    EXPECT_FALSE(isShowing(question));

    // A good line in between ends the consent, which is why the AI voices raise the question again
    // further down.
    setMetered(false);
    showSettings("Voice");
    click("Device Voices");
    setMetered(true);
    EXPECT_TRUE(isReading()) << "a device voice costs nothing";
    EXPECT_FALSE(isShowing(question));

    click("AI-Enhanced Voices");
    click("Cancel");
    EXPECT_TRUE(radio("Device Voices")->isOn());
    click("AI-Enhanced Voices");
    click("Continue");
    EXPECT_FALSE(speaksOnDevice());

    // The voice is stored but the consent is not: the reopened title keeps the AI voice and asks
    // at the first Play.
    openPlayer(engine.book("tides"));
    EXPECT_FALSE(speaksOnDevice()) << "the choice was stored";
    click("Play");
    EXPECT_TRUE(isShowing(question));
}

TEST_F(Voices, OnASlowLineReadingFromAPlaceWaitsForAnAnswer)
{
    open(addTitle());
    engine.stopService();
    // Set between stop and start, so the delay is in force from the first request to the restarted
    // service.
    engine.publisher().options.latency = 300ms;
    engine.startService();
    model();
    ASSERT_TRUE(becomes(Status::SlowConnection));

    // The selection menu sends this same signal for "Read aloud from here". Reading holds back
    // until Continue is clicked.
    emit title->host.readAloudWanted(title->view.currentLocation());
    time.advance(1s);
    EXPECT_TRUE(isShowing("Slow Connection"));
    EXPECT_FALSE(isReading());
    click("Continue");
    EXPECT_TRUE(isReading());
}

TEST_F(Voices, FeedbackCanBeLeftForAPdfToo)
{
    QUrl opened;
    const DependencyOverride<AppClient> browser;
    // Catches the address in place of starting a browser; `opened` stays invalid until the hook is
    // called.
    browser->openExternalBrowser = [&](const QUrl& url) { opened = url; };
    openPlayer(engine.addDownloadedPdf("notes"));
    showSettings("Content Settings");
    click("Leave Feedback");
    EXPECT_TRUE(waitUntil([&] { return opened.isValid(); }));
}

} // namespace
