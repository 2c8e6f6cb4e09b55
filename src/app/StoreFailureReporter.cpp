/*
 * Shows failures that the store publishes as sheets, and holds back repeats of the same text. A
 * report passes the filter of recent messages, waits for a moment to interrupt, and then asks.
 */
#include "app/StoreFailureReporter.h"

#include "platform/Scheduler.h"
#include "praxion/PraxionError.h"
#include "praxion/PraxionSession.h"
#include "praxion/Session.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/Sheet.h"

namespace {

/// On a full disk every page turn fails to be stored.
constexpr auto silence = 5min;

QString headingOf(const PraxionError& error)
{
    if (error.domain() == LXTaskErrorDomainEnum::Service)
        return StoreFailureReporter::tr("A highlighter could not be shared");
    if (error.code() == PraxionError::StoreDamaged)
        return StoreFailureReporter::tr("Your saved data could not be read");
    return StoreFailureReporter::tr("Your changes could not be saved");
}

} // namespace

void StoreFailureReporter::start()
{
    PraxionSession::shared().storeFailures().queued().subscribe(
        this, [this](const PraxionError& error) { report(error); });
}

// The error is taken by value, since the job may outlast the reference that the subscriber was
// given.
Job<> StoreFailureReporter::report(PraxionError error)
{
    const QString message = error.message();
    if (m_recentMessages.contains(message))
        co_return;
    // Noted before the wait, so repeats that arrive while the sheet is held back are dropped too.
    // The silence starts once `present` completes: the same text is dropped four minutes later,
    // and shown again after six.
    m_recentMessages.insert(message);
    co_await present(headingOf(error), message);
    callAfter(silence, this, [this, message] { m_recentMessages.remove(message); });
}

Job<> StoreFailureReporter::present(QString heading, QString message)
{
    co_await momentToInterrupt(this);
    const auto presentAgain = [this, heading, message] {
        if (Sheet::attachedTo(Sheet::viewFor(nullptr))) // or else the student closed it
            present(heading, message);
    };
    askQuestion(nullptr, {.title = heading,
                          .question = message,
                          .trueChoice = tr("OK"),
                          .isUnasked = true,
                          .owner = this,
                          .cancelMethod = presentAgain});
}
