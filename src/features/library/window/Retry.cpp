/*
 * Asks the user whether to try again. Both public functions fill in a question and hand it to a
 * shared helper, which adds the Close button and puts the retry off to a later turn. The offline
 * check passes itself as the retry, so the network is looked at anew after each press.
 */
#include "features/library/window/Retry.h"

#include "clients/NetworkMonitorClient.h"
#include "ui/sheets/Question.h"

#include <QCoreApplication>

namespace {

// Gives the free functions here a translation context.
struct Retry
{
    Q_DECLARE_TR_FUNCTIONS(Retry)
};

void ask(Question question, std::function<void()> retry)
{
    question.falseChoice = Retry::tr("Close");
    question.falseToolTip = Retry::tr("Close error message");
    // The owner is copied out, as this function's question is gone by the time of the press.
    question.okMethod = [owner = question.owner, retry] { callSoon(owner, retry); };
    askQuestion(nullptr, question);
}

} // namespace

void whenOnline(const QObject* owner, const QString& retryToolTip, std::function<void()> action)
{
    if (dependency<NetworkMonitorClient>().isOnline())
        return action();
    // Still offline after Retry, the same question comes again, for as long as the user presses
    // it.
    ask({.title = Retry::tr("You are offline"),
         .question = Retry::tr("Please connect to a network and try again."),
         .trueChoice = Retry::tr("Retry"),
         .trueTooltip = retryToolTip,
         .owner = owner},
        [=] { whenOnline(owner, retryToolTip, action); });
}

void offerRetry(const QObject* owner, const QString& title, const QString& text, std::function<void()> retry,
                std::function<void()> giveUp)
{
    ask({.title = title,
         .question = text,
         .trueChoice = Retry::tr("Try Again"),
         .isUnasked = true,
         .owner = owner,
         .cancelMethod = std::move(giveUp)},
        std::move(retry));
}
