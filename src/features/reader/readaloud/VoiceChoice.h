#pragma once

#include "features/reader/readaloud/VoiceLists.h"

#include <optional>

/// The language and the two voices that the student has chosen for titles in one language, among the voices
/// that there are. Both voices are always of the selected language. Choices are stored for the account as
/// they are made, and remembered for each language that is selected. A value in the read-aloud model.
class VoiceChoice
{
public:
    VoiceChoice() = default;

    /// Restores what is stored. `prefersAI` counts if no preference is.
    VoiceChoice(QList<LXSpeechVoice> voices, QString bookContentLanguage, bool prefersAI);

    const QList<LanguageItem>& languageList() const { return m_languageList; }
    const LanguageItem& selectedLanguage() const { return m_selectedLanguage; }
    const VoiceList& voiceList() const { return m_voiceList; }
    const VoiceList& aiVoiceList() const { return m_aiVoiceList; }

    // Ids of voices.
    const QString& readingVoice() const { return m_readingVoice; }
    const QString& aiReadingVoice() const { return m_aiReadingVoice; }

    /// True only if the language has an AI-enhanced voice, too.
    bool prefersAIVoice() const { return m_preferAIReadingVoice && !m_aiVoiceList.isEmpty(); }
    std::optional<LXSpeechVoice> voice(const QString& id) const;

    void updateVoices(QList<LXSpeechVoice> voices);
    void selectLanguage(const LanguageItem& language);

    // Each also makes its kind of voice the preferred one.
    void setReadingVoice(const QString& id);
    void setAIReadingVoice(const QString& id);

private:
    LanguageItem initialLanguage() const;
    void updateVoiceLists();
    void setPreferAI(bool prefersAI);
    void store() const;

    QList<LXSpeechVoice> m_voices;
    QString m_bookContentLanguage;
    QList<LanguageItem> m_languageList;
    LanguageItem m_selectedLanguage;
    VoiceList m_voiceList;
    VoiceList m_aiVoiceList;
    QString m_readingVoice;
    QString m_aiReadingVoice;
    bool m_preferAIReadingVoice = false;
};
