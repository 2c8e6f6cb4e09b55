#pragma once

#include <QString>

enum class LXSpeechVoiceQualityEnum { Default = 0, Enhanced = 1, Premium = 2, AIEnhanced = 3 };

/// Whether the service's voices can read a title.
enum class LXCloudSpeechStatusEnum {
    Usable = 0,
    Offline = 1,
    /// The title's publisher forbids them.
    NotAllowed = 2,
    /// The service doesn't know the title, as with a side-loaded one.
    NotLicensed = 3,
    /// The service answers, but cannot speak.
    Unavailable = 4,
    /// These two are usable as well.
    SlowConnection = 5,
    MeteredConnection = 6,
};

/// A voice to read aloud with, on this device or at the service. A value.
struct LXSpeechVoice
{
    static constexpr QLatin1String deviceSynthId{"AVSpeechSynthesis"};
    static constexpr QLatin1String serviceSynthId{"PublisherService"};

    QString synthId;
    QString voiceId;
    QString name;
    /// A language, a hyphen and a region, such as "en-US".
    QString language;
    LXSpeechVoiceQualityEnum quality = LXSpeechVoiceQualityEnum::Default;

    /// What a voice is stored and compared by.
    QString id() const
    {
        return synthId.isEmpty() && voiceId.isEmpty() ? QString() : synthId + '.' + voiceId;
    }
    bool isOnDevice() const { return synthId == deviceSynthId; }

    bool operator==(const LXSpeechVoice&) const = default;
};

/// What is left out of the speech. A formula that is not left out is spoken in words.
struct LXBookSpeechFilterOptions
{
    bool filterImageAltText = false;
    /// With their captions.
    bool filterFigures = false;
    bool filterTables = false;
    /// References to notes and sources.
    bool filterCitations = false;
    /// Web addresses that are written out. The words of a link are part of their sentence, and stay.
    bool filterHyperlinks = false;
    bool filterMath = false;

    static LXBookSpeechFilterOptions all(bool isOn) { return {isOn, isOn, isOn, isOn, isOn, isOn}; }

    bool operator==(const LXBookSpeechFilterOptions&) const = default;
};
