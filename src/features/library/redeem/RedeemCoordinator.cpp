/*
 * Takes codes from the sheet to the service and brings the result back. showRedeem opens the
 * sheet, whose codesEntered signal starts redeem. That sends the codes one after another through
 * redeemOne, joins their reports into a single question and refreshes the library if a code
 * brought titles. Codes that failed return to a new sheet on OK, while after a cancel they wait in
 * m_abandonedCodes for the next showRedeem.
 */
#include "features/library/redeem/RedeemCoordinator.h"

#include "clients/LibraryServiceClient.h"
#include "core/Log.h"
#include "features/library/redeem/RedeemViewController.h"
#include "praxion/PraxionError.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/SheetTitlebarViewController.h"

namespace {

struct Outcome
{
    // Ends with a line break, so that reports can simply be joined.
    QString report;
    bool addedTitles = false;
};

// Drops whatever is not a letter, a combining mark or a digit: “AB12-cd 34” becomes “AB12cd34”.
// Case is kept, and so are the marks of letters typed in decomposed form.
QString cleaned(QString code)
{
    static const QRegularExpression separators(R"([^\p{L}\p{M}\p{N}])");
    return code.remove(separators);
}

/// Whether the service has judged the code: it doesn't know it, or it was used before. After any other
/// failure, such as too many attempts, the code is worth trying again.
bool isVerdict(const PraxionError& error)
{
    constexpr int unknownCode = 404;
    constexpr int usedCode = 409;
    return error.domain() == LXTaskErrorDomainEnum::Service
           && (error.code() == unknownCode || error.code() == usedCode);
}

// Turns the exceptions caught here into an Outcome, so that one failed code doesn't stop those
// after it. An answer without records counts as a failure too, with the reason set at the top.
Task<Outcome> redeemOne(QString code)
{
    QList<LXAssetRedemptionRecord> records;
    QString reason = RedeemCoordinator::tr("Code is not valid or has been redeemed");
    try {
        records = co_await dependency<LibraryServiceClient>().redeemCode(code);
    } catch (const PraxionError& error) {
        // A verdict keeps the general reason, and another service failure explains itself.
        if (!isVerdict(error))
            reason = error.message();
    } catch (const std::exception& error) {
        qCWarning(Log::error) << "A code could not be redeemed:" << error.what();
    }
    if (records.isEmpty())
        co_return {code + ": " + reason + '\n'};

    QString report = RedeemCoordinator::tr("You've redeemed:\n");
    for (const LXAssetRedemptionRecord& record : std::as_const(records))
        report += "    " + record.title + " - " + record.author + '\n';
    co_return {report, true};
}

} // namespace

RedeemCoordinator::RedeemCoordinator(LibraryActions& library, QObject* parent)
    : QObject(parent), m_library(library)
{}

void RedeemCoordinator::showRedeem(QWidget* focus, const QStringList& codes)
{
    // One sheet at a time. m_sheet is a QPointer, so it reads as null once the sheet is deleted.
    if (m_sheet && m_sheet->isVisible()) {
        m_sheet->window()->raise();
        m_sheet->activateWindow();
        return;
    }
    // The exchange empties the store, so abandoned codes are offered once and are kept again only
    // if this sheet is closed as well.
    m_sheet = new RedeemViewController(codes + std::exchange(m_abandonedCodes, {}));
    connect(m_sheet, &RedeemViewController::codesEntered, this,
            [this, focus = QPointer(focus)](const QStringList& codes) { redeem(codes, focus); });
    SheetTitlebarViewController::show(
        nullptr, m_sheet, tr("Redeem Code"),
        {.owner = this, .closeMethod = [this] { m_abandonedCodes = m_sheet->enteredCodes(); }});
}

// The arguments are copies because the coroutine outlives the signal that started it. The widget
// may be destroyed during the waits, and then its QPointer is null.
Job<> RedeemCoordinator::redeem(QStringList codes, QPointer<QWidget> focus)
{
    QString summary;
    QStringList failedCodes;
    for (const QString& code : std::as_const(codes)) {
        // Asked before each code, since the account can change while the one before is awaited.
        if (!m_library.libraryViewModel())
            co_return; // signed out
        const Outcome outcome = co_await redeemOne(cleaned(code));
        summary += outcome.report;
        // Keeps the code as typed, not as cleaned, so that the student can recognise and correct
        // it.
        if (!outcome.addedTitles)
            failedCodes << code;
    }
    // True if at least one code worked: with three codes, one failure gives 1 < 3, but three
    // failures give 3 < 3.
    const bool addedTitles = failedCodes.size() < codes.size();
    co_await nextTurn();

    // The summary repeats the codes that failed, and those may still be good.
    askQuestion(focus && focus->isVisible() ? focus->window() : nullptr,
                {.title = tr("Redeem Code"),
                 .question = summary,
                 .trueChoice = tr("OK"),
                 .trueTooltip = addedTitles ? tr("Close Window") : tr("Close error message"),
                 .isConfidential = true,
                 .owner = this,
                 .okMethod =
                     [this, focus, failedCodes] {
                         if (!failedCodes.isEmpty()) // one may have been mistyped
                             showRedeem(focus, failedCodes);
                     },
                 .cancelMethod = [this, failedCodes] { m_abandonedCodes = failedCodes + m_abandonedCodes; }});
    if (addedTitles) {
        logMessage("updating library after redeem");
        m_library.refreshLibrary(focus);
    }
}
