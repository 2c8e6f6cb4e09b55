/*
 * Keeps the chosen language and voices in step with the voices that there are, and reads and
 * writes them in the user's store. Two sets of keys are in use, one by the title's language and
 * one by the selected language, and each stored choice goes to both. The constructor restores from
 * the first set, and selecting a language restores from the second. Whenever the voices or the
 * language change, the lists are made anew and ids that they lack are replaced.
 */
#include "features/reader/readaloud/VoiceChoice.h"

#include "clients/StorageClients.h"
#include "platform/Dependencies.h"

namespace {

/// The beginnings of keys that end in a language.
struct Keys
{
    QLatin1String voice;
    QLatin1String aiVoice;
    QLatin1String preferAI;
};

// For a title in "en" that is read by a voice of "es", the id is stored under
// "readAloud_readingVoiceKey_en" and under "readAloud_defaultVoice_es".
constexpr Keys forTitleLanguage{QLatin1String("readAloud_readingVoiceKey_"),
                                QLatin1String("readAloud_aiReadingVoiceKey_"),
                                QLatin1String("readAloud_preferAIReadingVoiceKey_")};
constexpr Keys forSelectedLanguage{QLatin1String("readAloud_defaultVoice_"),
                                   QLatin1String("readAloud_defaultAIVoice_"),
                                   QLatin1String("readAloud_defaultPreferAI_")};

const LexoraUserStorageEntityClient& userStore()
{
    return dependency<LexoraUserStorageEntityClient>();
}

bool storedFlag(const QString& key, bool fallback)
{
    // Asking for the attribute first tells a stored false from nothing stored.
    return userStore().hasAttribute(key) ? userStore().getBool(key) : fallback;
}

/// An empty list leaves the choice alone, for when its voices are back.
QString listedOrDefault(const QString& id, const VoiceList& list)
{
    const auto hasIt = [&](const VoiceListSection& section) {
        return std::ranges::count(section.voices, id, &LXSpeechVoice::id) > 0;
    };
    // An id that isn't listed gives way to the first voice of the first section, so a section must
    // never be empty.
    return list.isEmpty() || std::ranges::any_of(list, hasIt) ? id : list.first().voices.first().id();
}

} // namespace

// The arguments are moved from, so the later initializers read the members instead. These must
// stay declared before the ones that depend on them.
VoiceChoice::VoiceChoice(QList<LXSpeechVoice> voices, QString bookContentLanguage, bool prefersAI)
    : m_voices(std::move(voices)), m_bookContentLanguage(std::move(bookContentLanguage)),
      m_languageList(languagesOf(m_voices, {m_bookContentLanguage})),
      m_readingVoice(userStore().getText(forTitleLanguage.voice + m_bookContentLanguage)),
      m_aiReadingVoice(userStore().getText(forTitleLanguage.aiVoice + m_bookContentLanguage)),
      m_preferAIReadingVoice(storedFlag(forTitleLanguage.preferAI + m_bookContentLanguage, prefersAI))
{
    m_selectedLanguage = initialLanguage();
    updateVoiceLists();
}

LanguageItem VoiceChoice::initialLanguage() const
{
    // The saved device voice decides, and the title's language counts only when that voice isn't
    // among the present ones.
    const auto saved = voice(m_readingVoice);
    return {LanguageItem{saved ? saved->language : m_bookContentLanguage}.languageCode()};
}

std::optional<LXSpeechVoice> VoiceChoice::voice(const QString& id) const
{
    const auto found = std::ranges::find(m_voices, id, &LXSpeechVoice::id);
    return found == m_voices.end() ? std::nullopt : std::optional(*found);
}

void VoiceChoice::updateVoices(QList<LXSpeechVoice> voices)
{
    // Nothing is stored here: a replaced id stays in memory until the next choice.
    m_voices = std::move(voices);
    m_languageList = languagesOf(m_voices, {m_bookContentLanguage});
    updateVoiceLists();
}

void VoiceChoice::updateVoiceLists()
{
    m_voiceList = deviceVoicesOf(m_voices, m_selectedLanguage);
    m_aiVoiceList = aiVoicesOf(m_voices, m_selectedLanguage);
    m_readingVoice = listedOrDefault(m_readingVoice, m_voiceList);
    m_aiReadingVoice = listedOrDefault(m_aiReadingVoice, m_aiVoiceList);
}

void VoiceChoice::selectLanguage(const LanguageItem& language)
{
    // Stores the choice for the old language before its code is overwritten. Both ways out below
    // store again, now for the new language.
    store();
    m_selectedLanguage = language;
    m_readingVoice = userStore().getText(forSelectedLanguage.voice + language.code);
    m_aiReadingVoice = userStore().getText(forSelectedLanguage.aiVoice + language.code);
    updateVoiceLists();
    // Where there is nothing to choose between, the preference stays as it is for the other titles.
    if (m_aiVoiceList.isEmpty())
        store();
    else
        setPreferAI(storedFlag(forSelectedLanguage.preferAI + language.code, m_preferAIReadingVoice));
}

void VoiceChoice::setReadingVoice(const QString& id)
{
    // Set before setPreferAI(), which stores the ids.
    m_readingVoice = id;
    setPreferAI(false);
}

void VoiceChoice::setAIReadingVoice(const QString& id)
{
    m_aiReadingVoice = id;
    setPreferAI(true);
}

void VoiceChoice::setPreferAI(bool prefersAI)
{
    // The title's preference is written here and not in store(), so selecting a language without
    // AI voices leaves it untouched.
    m_preferAIReadingVoice = prefersAI;
    userStore().setBool(prefersAI, forTitleLanguage.preferAI + m_bookContentLanguage);
    store();
}

void VoiceChoice::store() const
{
    const auto storeVoices = [this](const Keys& keys, const QString& language) {
        // An empty AI id is skipped below, so that a language without such voices doesn't wipe out
        // the one stored earlier for the title.
        userStore().setText(m_readingVoice, keys.voice + language);
        if (!m_aiReadingVoice.isEmpty())
            userStore().setText(m_aiReadingVoice, keys.aiVoice + language);
    };
    storeVoices(forTitleLanguage, m_bookContentLanguage);
    storeVoices(forSelectedLanguage, m_selectedLanguage.code);
    userStore().setBool(m_preferAIReadingVoice, forSelectedLanguage.preferAI + m_selectedLanguage.code);
}
