/*
 * Checks how a flat list of voices turns into menus grouped by region and into a list of
 * languages. The voices pass through the list functions together with the preferred languages, and
 * the groups are flattened into one string, so a single comparison covers grouping, order and
 * titles.
 */
#include "features/reader/readaloud/VoiceLists.h"

#include <gtest/gtest.h>

namespace {

using enum LXSpeechVoiceQualityEnum;

LXSpeechVoice voice(const QString& name, const QString& language, LXSpeechVoiceQualityEnum quality = Default)
{
    // The quality alone picks the synthesizer: `AIEnhanced` gives a service voice, the others a
    // device voice.
    return {quality == AIEnhanced ? LXSpeechVoice::serviceSynthId : LXSpeechVoice::deviceSynthId, name, name,
            language, quality};
}

QString menuOf(const VoiceList& list)
{
    QStringList rows;
    for (const auto& [language, voices] : list) {
        rows << language.code;
        std::ranges::transform(voices, std::back_inserter(rows), voiceMenuTitle);
    }
    return rows.join(", ");
}

TEST(VoiceLists, GroupByRegionWithTheBestFirst)
{
    const QList voices{voice("Uwe", "de-DE"),
                       voice("Gil", "en-GB"),
                       voice("Bo", "en-US"),
                       voice("Al", "en-US"),
                       voice("Yan", "en-US", Enhanced),
                       voice("Zed", "en-US", Premium),
                       voice("Kit", "en-AU"),
                       voice("Bare", "en"),
                       voice("Sam", "en-US", AIEnhanced),
                       voice("Tam", "en-GB", AIEnhanced),
                       voice("Eve", "fr-FR")};

    // Within en-US the quality ranks first and the name breaks ties, so Al precedes Bo although Bo
    // was added first. The voice for bare `en` has no region and appears in no group.
    EXPECT_EQ(menuOf(deviceVoicesOf(voices, {"en"})),
              "en-US, Zed (Premium), Yan (Enhanced), Al, Bo, en-AU, Kit, en-GB, Gil");
    EXPECT_EQ(menuOf(aiVoicesOf(voices, {"en"})), "en-GB, Tam (AI Enhanced), en-US, Sam (AI Enhanced)");
    // The preference fr-CA counts as fr and puts it in front.
    EXPECT_EQ(languagesOf(voices, {"fr-CA"}), (QList<LanguageItem>{{"fr"}, {"de"}, {"en"}}));
    EXPECT_EQ(languagesOf(voices, {"ja"}).first().code, "ja") << "which has no voice, and the list says so";

    EXPECT_EQ(LanguageItem{"en-GB"}.displayName(), "English (United Kingdom)");
    EXPECT_EQ(LanguageItem{"en-GB"}.flagEmoji(), QString("🇬🇧"));
    // 419 is a numeric area code and not a country, so there is no flag.
    EXPECT_EQ(LanguageItem{"es-419"}.flagEmoji(), "");
}

} // namespace
