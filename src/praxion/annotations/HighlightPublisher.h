#pragma once

#include "platform/Job.h"
#include "platform/Timer.h"

#include <QObject>
#include <QSet>

class AccountContext;
class Highlighters;
class PraxionError;

/// Keeps the service's copy of an account's public highlighters up to date, and withdraws those that are
/// public no longer. The store itself notes what is still to be sent, so nothing is forgotten while the
/// service is away or the program is not running. Owned by the `Library`.
class HighlightPublisher : public std::enable_shared_from_this<HighlightPublisher>
{
public:
    /// Lets a note follow its highlight.
    static constexpr auto editPause = 1s;
    static constexpr auto retryWait = 1min;

    HighlightPublisher(std::shared_ptr<AccountContext> account, Highlighters& highlighters);

    /// Sends what still waits, as nothing can be sent once the account is signed out. A slow service holds
    /// up nobody for long.
    Task<> finish();

private:
    struct Change
    {
        QString guid;
        qint64 latestId;
    };

    void sendAfter(std::chrono::milliseconds wait);
    Task<> sendAll();
    Task<> send(QString guid);
    void reportRefusal(const QString& guid, const QString& label, const PraxionError& refusal);
    std::optional<Change> nextChange() const;

    std::shared_ptr<AccountContext> m_account;
    bool m_isSending = false;
    Deferred<> m_end; ///< of the sending under way

    /// Every later edit is refused again, and the student need hear it only once.
    QSet<QString> m_refused;
    Timer m_nextSending;
    QObject m_subscriber;
};
