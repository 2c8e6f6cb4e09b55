#pragma once

#include "platform/Job.h"
#include "platform/Published.h"
#include "praxion/Book.h"
#include "praxion/LXSpeechVoice.h"
#include "voices/values/Speech.h"

class LicensedBook;
class PraxionError;

/// Has the service speak for one title, and keeps track of how well it can. Owned by `TitleVoices`.
class ServiceVoices : public QObject
{
public:
    explicit ServiceVoices(const BookPtr& book);
    ~ServiceVoices() override;

    const Published<LXCloudSpeechStatusEnum>& status() const { return m_status; }

    /// None if it failed. Unless `stop` ended it, the status then says why.
    Job<std::optional<voices::Speech>> speak(QString voiceId, QString text, std::stop_token stop);

private:
    Job<> probe();
    void noteFailure(const PraxionError& error);
    void publishStatus();
    LXCloudSpeechStatusEnum currentStatus() const;

    /// Null for a title that the service does not know.
    const std::shared_ptr<LicensedBook> m_book;
    Published<LXCloudSpeechStatusEnum> m_status;
    /// What the last failure came to, until the service is found willing again.
    std::optional<LXCloudSpeechStatusEnum> m_refusal;
    bool m_answersLate = false;
    bool m_fallsBehind = false;
    LatestJob<> m_probing;
    Timer m_nextProbe;
    std::stop_source m_gone;
};
