/*
 * Turns a flat list of speech voices into what the voice menus show: the languages to choose from
 * and, for one language, its voices in sections by region. deviceVoicesOf and aiVoicesOf share
 * sectionsOf, which filters and sorts the voices and then starts a section wherever the language
 * code changes. Nothing is kept between calls.
 */
#include "features/reader/readaloud/VoiceLists.h"

#include <QCoreApplication>
#include <QLocale>

namespace {

using Quality = LXSpeechVoiceQualityEnum;

constexpr char32_t regionalIndicatorA = 0x1F1E6;

auto rankOf(Quality quality)
{
    // The position in this list is the rank, so Premium gets 0 and Default 3. A quality that is
    // not listed would get 4 and sort last.
    static constexpr std::array order{Quality::Premium, Quality::Enhanced, Quality::AIEnhanced,
                                      Quality::Default};
    return std::ranges::find(order, quality) - order.begin();
}

bool comesBefore(const LXSpeechVoice& one, const LXSpeechVoice& other)
{
    if (one.language != other.language)
        return one.language < other.language;
    // Quality counts only for voices on the device. sectionsOf filters by isOnDevice first, so the
    // voices it sorts all take the same branch here and the order stays consistent.
    if (one.isOnDevice() && one.quality != other.quality)
        return rankOf(one.quality) < rankOf(other.quality);
    return one.name.localeAwareCompare(other.name) < 0;
}

VoiceList sectionsOf(QList<LXSpeechVoice> voices, const LanguageItem& language, bool onDevice)
{
    voices.removeIf([&](const LXSpeechVoice& voice) {
        // The hyphen keeps "en" from matching a longer code that merely begins with the same
        // letters.
        return voice.isOnDevice() != onDevice || !voice.language.startsWith(language.code + '-');
    });
    std::ranges::sort(voices, comesBefore);

    VoiceList sections;
    for (const LXSpeechVoice& voice : std::as_const(voices)) {
        // This needs sorted voices: equal codes must be neighbours, or a region would get two
        // sections.
        if (sections.isEmpty() || sections.last().language.code != voice.language)
            sections << VoiceListSection{{voice.language}, {}};
        sections.last().voices << voice;
    }
    return sections;
}

} // namespace

QString LanguageItem::displayName() const
{
    const QLocale::Language language = QLocale::codeToLanguage(languageCode());
    const QString name =
        language == QLocale::AnyLanguage ? languageCode() : QLocale::languageToString(language);
    const QLocale::Territory region = QLocale::codeToTerritory(regionCode());
    return region == QLocale::AnyTerritory ? name : name + " (" + QLocale::territoryToString(region) + ')';
}

QString LanguageItem::flagEmoji() const
{
    const QString region = regionCode().toUpper();
    if (region.size() != 2)
        return {};
    std::u32string flag;
    // Each letter moves by its distance from A: for "GB", G adds 6 and B adds 1, and the two
    // indicators together are drawn as one flag.
    for (const QChar letter : region)
        flag += regionalIndicatorA + letter.unicode() - 'A';
    return QString::fromStdU32String(flag);
}

QList<LanguageItem> languagesOf(const QList<LXSpeechVoice>& voices, const LanguageItem& titleLanguage)
{
    QList<LanguageItem> languages{{titleLanguage.languageCode()}};
    for (const LXSpeechVoice& voice : voices) {
        const LanguageItem language{LanguageItem{voice.language}.languageCode()};
        if (!languages.contains(language))
            languages << language;
    }
    return languages;
}

VoiceList deviceVoicesOf(const QList<LXSpeechVoice>& voices, const LanguageItem& language)
{
    VoiceList sections = sectionsOf(voices, language, true);
    const auto usual = std::ranges::find(sections, LanguageItem{"en-US"}, &VoiceListSection::language);
    // Moves en-US to the front and keeps the rest in order: AU, GB, US, ZA becomes US, AU, GB, ZA.
    if (usual != sections.end())
        std::rotate(sections.begin(), usual, usual + 1);
    return sections;
}

VoiceList aiVoicesOf(const QList<LXSpeechVoice>& voices, const LanguageItem& language)
{
    return sectionsOf(voices, language, false);
}

QString voiceMenuTitle(const LXSpeechVoice& voice)
{
    switch (voice.quality) {
    case Quality::Enhanced:
        return QCoreApplication::translate("Voices", "%1 (Enhanced)").arg(voice.name);
    case Quality::Premium:
        return QCoreApplication::translate("Voices", "%1 (Premium)").arg(voice.name);
    case Quality::AIEnhanced:
        return QCoreApplication::translate("Voices", "%1 (AI Enhanced)").arg(voice.name);
    case Quality::Default:
        break;
    }
    return voice.name;
}
