#include "voices/Scripts.h"
#include "voices/Synthesizer.h"

#include <QCborArray>
#include <QCborMap>
#include <gmock/gmock.h>

using namespace voices;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {

const Voice& voice(const QString& id)
{
    return *findVoice(deviceVoices(), id);
}

QList<int> markedCharacters(const Speech& speech)
{
    QList<int> characters;
    std::ranges::transform(speech.marks, std::back_inserter(characters), &Speech::Mark::character);
    return characters;
}

TEST(Voices, EveryVoiceHasARegionAndSpeaks)
{
    Synthesizer synthesizer;
    ASSERT_GT(deviceVoices().size(), 80);
    for (const Voice& each : deviceVoices() + serviceVoices()) {
        SCOPED_TRACE(each.id().toStdString());
        EXPECT_TRUE(each.language.contains(QRegularExpression("^[a-z]{2,3}-([A-Z]{2}|[0-9]{3})$")));
        EXPECT_FALSE(each.name.isEmpty());
        const auto speech = synthesizer.speak(each, "Hello 12");
        ASSERT_TRUE(speech);
        EXPECT_GT(speech->samples.size(), speech->sampleRate / 5);
    }
}

TEST(Voices, ATextIsReadByAVoiceThatKnowsItsScript)
{
    const std::tuple<const char*, const char*, const char*> cases[] = {{"The tide", "fr-CA", "fr-FR"},
                                                                       {"The tide", "he", "en-US"},
                                                                       {"سلام", "en", "ar-EG"},
                                                                       {"धर्मक्षेत्रे कुरुक्षेत्रे", "sa", "hi-IN"},
                                                                       {"Прилив", "en", "ru-RU"},
                                                                       {"Plima", "sr", "sr-RS"},
                                                                       {"潮汐", "yue", "yue-HK"},
                                                                       {"λόγος", "en", "el-GR"},
                                                                       {"α + β = 90°, 𝑥 = 2", "en", "en-US"}};
    for (const auto& [text, declared, expected] : cases) {
        const Voice* voice = deviceVoiceFor(text, declared);
        ASSERT_TRUE(voice) << text;
        EXPECT_EQ(voice->language, expected) << text;
        EXPECT_TRUE(canSay(voice->language, text)) << text;
    }
    EXPECT_FALSE(canSay("en-US", "Прилив"));
}

TEST(Voices, WhatNoVoiceCanReadIsNeitherTriedNorSpelledOut)
{
    const std::pair<const char*, const char*> cases[] = {{"潮汐", "zh"},         {"潮汐", "en"},
                                                         {"潮の満ち引き", "ja"}, {"שלום", "he"},
                                                         {"น้ำขึ้นน้ำลง", "th"},     {"བོད་སྐད་", "en"}};
    for (const auto& [text, declared] : cases)
        EXPECT_FALSE(deviceVoiceFor(text, declared)) << text;

    EXPECT_EQ(withoutUnknownLetters("The tide (潮汐 or コーヒー𠀀, Привет, α) turns", "en-GB"),
              "The tide (   or       , Привет, α) turns");
    EXPECT_EQ(withoutUnknownLetters("潮汐", "yue-HK"), "潮汐");
}

TEST(Voices, MarksCountTheCharactersOfTheTextAsItWasGiven)
{
    Synthesizer synthesizer;
    const QString text = "“Café” 😀 β-rays weigh ½ gram—truly.";
    for (const char* id : {"flite.awb", "espeak.gmw/en-US"}) {
        SCOPED_TRACE(id);
        const Speech speech = synthesizer.speak(voice(id), text).value();
        EXPECT_THAT(markedCharacters(speech), IsSupersetOf({text.indexOf("weigh"), text.indexOf("gram")}));
        EXPECT_GT(speech.marks.last().sample, speech.samples.size() / 2);
    }
}

TEST(Voices, OddTextIsSpokenAndUnknownVoicesAreRefused)
{
    Synthesizer synthesizer;
    for (const char* id : {"flite.awb", "espeak.gmw/en-US"}) {
        for (const QString& text :
             {"Index" + QString(400, '.'), QString(100, '7'), QString(". ").repeated(200) + 'a',
              QString("≈").repeated(60), QString("日本語"), QString("\1 99S a"), QString()})
            EXPECT_TRUE(synthesizer.speak(voice(id), text)) << id << ' ' << text.toStdString();
    }
    EXPECT_FALSE(synthesizer.speak({Voice::Program::Flite, "nobody"}, "Hello"));
    EXPECT_TRUE(synthesizer.speak(voice("flite.awb"), "Hello"));
}

TEST(Voices, SpeechFromElsewhereIsChecked)
{
    const auto decode = [](int rate, const QCborArray& marks) {
        return Speech::decode(
            QCborValue(QCborMap{{"sampleRate", rate}, {"samples", QByteArray(200, 'x')}, {"marks", marks}})
                .toCbor());
    };
    EXPECT_FALSE(Speech::decode("not speech"));
    EXPECT_FALSE(decode(0, {}));
    const auto speech = decode(16'000, {QCborArray{-1, 0}, QCborArray{2, 50}, QCborArray{2, 60},
                                        QCborArray{4, 10}, QCborArray{6, 101}, "x", QCborArray{8, 100}});
    EXPECT_THAT(markedCharacters(speech.value()), ElementsAre(2, 8));
}

} // namespace
