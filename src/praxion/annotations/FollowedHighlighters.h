#pragma once

#include "platform/Task.h"
#include "platform/Timer.h"

#include <QJsonArray>
#include <QJsonObject>

class AccountContext;
class Highlighters;

/// Keeps copies, in the store, of the public highlighters of those whom an account follows. Owned by the
/// `Library`.
class FollowedHighlighters : public std::enable_shared_from_this<FollowedHighlighters>
{
public:
    /// A correction also reaches those who leave the title open.
    static constexpr auto longestAge = 15min;

    FollowedHighlighters(std::shared_ptr<AccountContext> account, std::shared_ptr<Highlighters> highlighters);

    /// Never fails: without an answer, the copies stay as they are.
    Task<> fetch();

private:
    Task<> keep(QJsonObject followed);

    /// A few at a time, so that the window lives on. False if `answer` became outdated.
    Task<bool> keepHighlights(QString guid, QJsonArray highlights, int answer);

    /// A newer one has come, or the account has gone.
    bool isOutdated(int answer) const;

    std::shared_ptr<AccountContext> m_account;
    std::shared_ptr<Highlighters> m_highlighters;
    int m_lastAsked = 0;
    int m_lastAnswered = 0;
    QString m_awaitedTitles; ///< As JSON. The service can't tell just now what is in them.
    std::optional<QJsonObject> m_kept;
    Timer m_nextFetch;
};
