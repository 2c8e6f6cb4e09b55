#pragma once

#include "praxion/speech/ServiceVoices.h"

namespace voices {
class Synthesizer;
}

/// The voices that can read one title, on the device and at the service, and the one that does. The
/// device's processes end with it. Owned by the speech controller.
class TitleVoices : public QObject
{
public:
    explicit TitleVoices(const BookPtr& book);

    const QString& contentLanguage() const { return m_language; }
    const Published<LXCloudSpeechStatusEnum>& serviceStatus() const { return m_service.status(); }
    bool mayUseService() const;

    QList<LXSpeechVoice> available() const;
    const LXSpeechVoice& current() const { return m_current; }
    /// False if that changes nothing.
    bool choose(const LXSpeechVoice& voice);

    /// False where speech that may never be heard would cost the student data or time.
    bool mayWorkAhead() const;

    /// Whether any voice on the device knows the text's script.
    bool canSay(const QString& text) const;
    /// With the current voice if it knows the text's script, and its `language` if that is named, or else
    /// with the device's best that does. None if it failed, or if there is no such voice.
    Job<std::optional<voices::Speech>> speak(QString text, QString language, std::stop_token stop);

private:
    const QString m_language;
    const std::shared_ptr<voices::Synthesizer> m_synthesizer;
    ServiceVoices m_service;
    LXSpeechVoice m_current;
};
