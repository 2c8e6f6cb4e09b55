/*
 * Checks when voices of the speech service are offered and what is reported when the service goes
 * away, slows down or may no longer be used. The tests open titles against the `TestEngine` of
 * `SpeechTest`, change the service or the title's entry while the controller lives, and wait for
 * the new status. What was spoken is then compared with the whole text of the title.
 */
#include "praxion/NetworkMonitor.h"
#include "praxion/view/speech/SpeechTest.h"

using testing::Contains;

namespace {

using Status = LXCloudSpeechStatusEnum;

struct ServiceVoice : SpeechTest
{
    // Waits until the delegate's latest status and the controller's own answer agree, so a status
    // that has already been replaced does not pass.
    bool reports(Status status)
    {
        return waitUntil(
            [&] { return heard.statuses.endsWith(status) && speech->cloudSpeechStatus() == status; });
    }

    // A voice that is not listed comes back from `voice` as a default value, so this can be asked
    // whether or not the service has any voices.
    bool isOffered() const { return voice("flite.rms").quality == LXSpeechVoiceQualityEnum::AIEnhanced; }
};

TEST_F(ServiceVoice, OnlyATitleOfTheServiceThatAllowsThemHasThem)
{
    open(engine.sideLoad("own.epub"));
    EXPECT_EQ(speech->cloudSpeechStatus(), Status::NotLicensed);
    EXPECT_FALSE(isOffered());

    open(tides(), {{"serviceVoices", false}});
    EXPECT_EQ(speech->cloudSpeechStatus(), Status::NotAllowed);
    EXPECT_FALSE(isOffered());

    open(engine.addDownloadedTitle("open", tides()));
    EXPECT_TRUE(isOffered());
    speech->setVoice(voice("flite.rms"));
    speech->playFromPageStart();
    EXPECT_EQ(hearToEnd(), allOfTides);

    // The entry changes while the title is open, so the refusal shows when it is played again.
    engine.addTitle("open", tides(), {{"serviceVoices", false}});
    speech->playFromPageStart();
    EXPECT_TRUE(reports(Status::NotAllowed));
    EXPECT_TRUE(waitUntil([&] { return speech->isPaused(); })) << "nobody chose another voice";
    EXPECT_THAT(heard.events, Contains("voices"));
    EXPECT_FALSE(isOffered());
}

TEST_F(ServiceVoice, WhenTheServiceGoesTheDelegateCarriesOnWithoutLosingAWord)
{
    open();
    // Playing is resumed from the location that the failure reports, with another voice. The
    // initial pause is switched off for this one call and on again after it.
    heard.onCloudFailure = [this](const LXBookLocation& location) {
        speech->setVoice(voice("flite.awb"));
        speech->playbackIsInitiallyPaused(false);
        speech->playFromLocation(location);
        speech->playbackIsInitiallyPaused(true);
    };
    speech->setVoice(voice("flite.slt"));
    speech->playFromPageStart();
    hear("Moon");
    engine.stopService();
    EXPECT_TRUE(reports(Status::Offline));
    // `hear` leaves the words in the recorder, so this text runs from the first word and shows
    // that none was lost or said twice at the change.
    EXPECT_EQ(hearToEnd(), allOfTides);
    EXPECT_TRUE(speech->getCurrentVoice().isOnDevice());

    engine.startService();
    EXPECT_TRUE(reports(Status::Usable));
}

TEST_F(ServiceVoice, ASlowOrMeteredLineIsReportedAndWaitingIsShown)
{
    open();
    // The delay is set while the service is stopped, so it holds from the moment it starts again.
    engine.stopService();
    engine.publisher().options.latency = 500ms;
    engine.startService();
    EXPECT_TRUE(reports(Status::SlowConnection));

    speech->setVoice(voice("flite.rms"));
    speech->playFromPageStart();
    hear("Moon");
    EXPECT_THAT(heard.events.mid(0, 3), testing::ElementsAre("started", "loading", "loaded"));

    NetworkMonitor::shared().setExpensive(true);
    EXPECT_TRUE(reports(Status::MeteredConnection));
}

} // namespace
