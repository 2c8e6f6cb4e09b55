/*
 * Keeps count of printed pages as one row per job in print_jobs. No running total is stored:
 * pagesUsed() sums the rows, so charge() spends pages by inserting a row and refund() gives them
 * back by deleting it. Checks and writes that belong together share a transaction.
 */
#include "publisher/licences/PrintLedger.h"

#include "publisher/Refusal.h"
#include "publisher/Store.h"
#include "publisher/catalog/Title.h"

#include <QJsonArray>

#include <chrono>

namespace publisher {
namespace {

constexpr std::chrono::seconds refundPeriod = std::chrono::hours(1);

// Stops at 0 when a limit is lowered below what was already printed: limit 20 with 25 used leaves
// 0, not -5. No limit is passed on as noLimit, which callers must test for before comparing.
qint64 pagesLeft(const Title& title, qint64 used)
{
    return title.printLimit == noLimit ? noLimit : std::max<qint64>(title.printLimit - used, 0);
}

} // namespace

PrintLedger::PrintLedger(Store& store) : m_store(store) {}

QJsonObject PrintLedger::allowance(const QString& account, const Title& title)
{
    // One transaction, so that the history and the totals describe the same set of jobs.
    return m_store.transaction([&](sqlite::Database& database) {
        QJsonArray history;
        for (const auto& row :
             database.query("SELECT id, pages, first_label, last_label, printed FROM print_jobs "
                            "WHERE account = ? AND title = ? ORDER BY id DESC",
                            account, title.id)) {
            history.append(QJsonObject{{"id", row.integer(0)},
                                       {"pages", row.integer(1)},
                                       {"from", row.text(2)},
                                       {"to", row.text(3)},
                                       {"printed", isoTime(row.integer(4))}});
        }
        const qint64 used = pagesUsed(account, title);
        return QJsonObject{{"limit", title.printLimit},
                           {"used", used},
                           {"remaining", pagesLeft(title, used)},
                           {"history", history}};
    });
}

qint64 PrintLedger::charge(const QString& account, const Title& title, const Job& job)
{
    // A negative count would lower the sum and so add to the allowance.
    if (job.pages < 1)
        throw Refusal(Refusal::BadRequest, tr("A print job needs at least one page."));
    if (title.printLimit == 0)
        throw Refusal(Refusal::PrintLimit, tr("The publisher does not allow this title to be printed."));

    return m_store.transaction([&](sqlite::Database& database) {
        // Checked in the transaction that inserts the job, so that two jobs can't both spend the
        // same last pages. With a limit of 50 and 45 used, a job of 5 passes and one of 6 is
        // refused.
        if (const qint64 left = pagesLeft(title, pagesUsed(account, title));
            left != noLimit && job.pages > left) {
            throw Refusal(Refusal::PrintLimit,
                          tr("This is more than you may still print of this title. Pages left: %1 of %2.")
                              .arg(left)
                              .arg(title.printLimit));
        }
        database.execute("INSERT INTO print_jobs (account, title, pages, first_label, last_label, printed) "
                         "VALUES (?, ?, ?, ?, ?, ?)",
                         account, title.id, job.pages, job.firstLabel, job.lastLabel, m_store.now());
        return database.lastInsertId();
    });
}

void PrintLedger::refund(const QString& account, const Title& title, qint64 jobId)
{
    m_store.transaction([&](sqlite::Database& database) {
        // Account and title must match as well, so an id alone can't refund somebody else's job.
        // Times are in seconds: at 10000, jobs printed after 6400 qualify. A second refund finds
        // no row and is refused.
        if (!database.execute(
                "DELETE FROM print_jobs WHERE id = ? AND account = ? AND title = ? AND printed > ?", jobId,
                account, title.id, m_store.now() - refundPeriod.count()))
            throw Refusal(Refusal::NotFound, tr("There is no such print job in the last hour."));
    });
}

qint64 PrintLedger::pagesUsed(const QString& account, const Title& title)
{
    return m_store.transaction([&](sqlite::Database& database) {
        // SQLite's sum() over no rows is NULL, hence the fallback to 0.
        return database
            .value<qint64>("SELECT sum(pages) FROM print_jobs WHERE account = ? AND title = ?", account,
                           title.id)
            .value_or(0);
    });
}

} // namespace publisher
