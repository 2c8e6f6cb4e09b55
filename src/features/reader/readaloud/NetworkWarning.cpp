/*
 * Decides whether a warning about the connection is due, words it and remembers that it was
 * accepted. There are four stored flags, one for each pairing of metered or slow with playing or
 * changing the voice, so accepting one leaves the others due.
 */
#include "features/reader/readaloud/NetworkWarning.h"

#include "clients/StorageClients.h"
#include "platform/Dependencies.h"

namespace {

QString seenKey(bool isCellular, bool changesVoice)
{
    // A metered connection on playing gives "readAloud_userHasSeenCellularWarningKey". These names
    // are stored, so changing one would bring back warnings that were already accepted.
    return QString("readAloud_userHasSeen%1%2WarningKey")
        .arg(changesVoice ? "ChangeVoice" : "", isCellular ? "Cellular" : "LowBandwidth");
}

} // namespace

std::optional<NetworkWarning> NetworkWarning::dueFor(LXCloudSpeechStatusEnum status, const QString& voiceId)
{
    const bool isCellular = status == LXCloudSpeechStatusEnum::MeteredConnection;
    if (!isCellular && status != LXCloudSpeechStatusEnum::SlowConnection)
        return std::nullopt;
    if (dependency<LexoraUserStorageEntityClient>().getBool(seenKey(isCellular, !voiceId.isEmpty())))
        return std::nullopt;
    // The voice is kept along with the kind of connection so that `markAsSeen` arrives at the same
    // key that was tested here.
    return NetworkWarning{isCellular, voiceId};
}

void NetworkWarning::resetNetworkWarnings()
{
    for (const bool changesVoice : {false, true}) {
        for (const bool isCellular : {true, false})
            dependency<LexoraUserStorageEntityClient>().setBool(false, seenKey(isCellular, changesVoice));
    }
}

QString NetworkWarning::title() const
{
    return isCellular ? tr("Use Cellular Data") : tr("Slow Connection");
}

QString NetworkWarning::message() const
{
    return isCellular ? tr("AI-enhanced voices download their sound as they read, and your connection is "
                           "metered. Device voices use no data.")
                      : tr("Your connection is slow, so an AI-enhanced voice may stop to load. Device voices "
                           "need no connection.");
}

void NetworkWarning::markAsSeen() const
{
    dependency<LexoraUserStorageEntityClient>().setBool(true, seenKey(isCellular, !voiceId.isEmpty()));
}
