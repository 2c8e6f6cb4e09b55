#pragma once

// How a speech controller's voices are grouped, ordered and named for the student.

#include "praxion/LXSpeechVoice.h"

#include <QList>

/// A language such as "en", or one of its regions such as "en-GB".
struct LanguageItem
{
    QString code;

    QString languageCode() const { return code.section('-', 0, 0); }
    QString regionCode() const { return code.section('-', 1, 1); }

    /// Such as "English (United Kingdom)". A language that has no name goes by its code.
    QString displayName() const;
    /// Empty unless the region is a country.
    QString flagEmoji() const;

    bool operator==(const LanguageItem&) const = default;
};

struct VoiceListSection
{
    /// With its region.
    LanguageItem language;
    QList<LXSpeechVoice> voices;

    bool operator==(const VoiceListSection&) const = default;
};

using VoiceList = QList<VoiceListSection>;

/// In the order in which they first appear, but with the title's own language in front, also if it has no
/// voice.
QList<LanguageItem> languagesOf(const QList<LXSpeechVoice>& voices, const LanguageItem& titleLanguage);

// The voices of one language, region by region. The first is the default.
VoiceList deviceVoicesOf(const QList<LXSpeechVoice>& voices, const LanguageItem& language);
VoiceList aiVoicesOf(const QList<LXSpeechVoice>& voices, const LanguageItem& language);

/// The name, with the quality if that is more than plain.
QString voiceMenuTitle(const LXSpeechVoice& voice);
