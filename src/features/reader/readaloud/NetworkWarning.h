#pragma once

#include "praxion/LXSpeechVoice.h"

#include <QCoreApplication>

#include <optional>

/// The question that comes before an AI-enhanced voice is used over a slow or metered connection. Once
/// accepted it is not asked again, until the connection has been good.
struct NetworkWarning
{
    Q_DECLARE_TR_FUNCTIONS(NetworkWarning)

public:
    /// The one that is due, if any: on choosing the voice `voiceId`, or without one on playing.
    static std::optional<NetworkWarning> dueFor(LXCloudSpeechStatusEnum status, const QString& voiceId = {});
    static void resetNetworkWarnings();

    bool isCellular = false;
    QString voiceId;

    QString title() const;
    QString message() const;
    void markAsSeen() const;
};
