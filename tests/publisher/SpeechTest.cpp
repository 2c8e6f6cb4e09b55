/*
 * Asks the service to speak short texts, and checks that speech comes back only for a title that
 * the reader may read and that allows voices, and only in a voice offered for it.
 */
#include "voices/values/Speech.h"
#include "publisher/ServiceTest.h"

TEST_F(ServiceTest, ItSpeaksOnlyForALicensedTitleThatAllowsIt)
{
    libraryOf(ada);
    // The defaults make a request that is granted to Ada for living-planet, so each refusal below
    // differs from it in one thing.
    const auto speak = [](const HttpClient& client, const QString& title, const QString& voice = "flite.rms",
                          const QString& text = "Good morning.") {
        return client.post("/api/titles/" + title + "/speech", {{"voice", voice}, {"text", text}});
    };

    const QJsonArray offered = ada.get("/api/titles/living-planet/voices")["voices"].toArray();
    ASSERT_THAT(idsOf(offered), testing::ElementsAre("flite.rms", "flite.slt"));
    const auto speech = voices::Speech::decode(speak(ada, "living-planet").body);
    ASSERT_TRUE(speech);
    EXPECT_EQ(speech->marks.size(), 2);

    EXPECT_THAT(speak(stranger, "living-planet"), IsRefusal(401, "unauthorized"));
    EXPECT_THAT(speak(ada, "star-atlas"), IsRefusal(403, "voices_forbidden"));
    // The code covers winter-term, whose time is over, but not logic-primer, hence two different
    // errors.
    ada.post("/api/codes/redeem", {{"code", "LAST-TERM-2025"}});
    EXPECT_THAT(speak(ada, "winter-term"), IsRefusal(403, "expired"));
    EXPECT_THAT(speak(ada, "logic-primer"), IsRefusal(403, "not_licensed"));
    EXPECT_THAT(speak(ada, "living-planet", "flite.awb"), IsRefusal(400, "bad_request"));
    EXPECT_THAT(speak(ada, "living-planet", "flite.rms", QString(400, '.')), IsRefusal(400, "bad_request"));
}
