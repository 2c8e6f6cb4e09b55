/*
 * Checks that data written by the first release survives the upgrade, first value by value in the
 * database files and then through the eyes of a student. SQL dumps are turned back into files,
 * which the present stores then open and bring up to date. The first test reads the files before
 * and after with SQLite directly, so a fault in the stores cannot hide itself. The journey swaps
 * the files in while the services are down, and then finds notes, bookmarks and allowance in the
 * app.
 */
#include "journeys/StudyJourney.h"
#include "praxion/store/Store.h"
#include "publisher/Store.h"

#include <sqlite3.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::IsSupersetOf;

namespace {

/// Each row of the answer as one line. Owes nothing to the code under test.
QStringList runSql(const QString& path, const QString& script)
{
    sqlite3* opened = nullptr;
    sqlite3_open(qUtf8Printable(path), &opened);
    // SQLite usually hands out a connection even when opening fails, and it has to be closed all
    // the same. It is owned from here on, so a throw below does not leak it.
    const std::unique_ptr<sqlite3, decltype(&sqlite3_close)> connection(opened, sqlite3_close);

    QStringList rows;
    const auto addRow = [](void* list, int count, char** values, char**) {
        *static_cast<QStringList*>(list) << QStringList(values, values + count).join('|');
        return 0;
    };
    if (sqlite3_exec(opened, qUtf8Printable(script), addRow, &rows, nullptr) != SQLITE_OK)
        throw std::runtime_error(sqlite3_errmsg(opened));
    return rows;
}

/// The dumps in first-release/ are of files that the first release wrote, with a row in every table. Never
/// bring them up to date.
void restore(const QString& dump, const QString& path)
{
    // A log left beside the old file could be applied to the new one, so it has to go too. A file
    // that does not exist is no matter.
    for (const char* suffix : {"", "-wal", "-shm"})
        QFile::remove(path + suffix);
    QFile file(QString(FIRST_RELEASE_FOLDER) + '/' + dump);
    if (!file.open(QFile::ReadOnly))
        throw std::runtime_error("Cannot read " + dump.toStdString());
    runSql(path, QString::fromUtf8(file.readAll()));
}

void expectEveryValueToOutlast(const QString& path, const std::function<void()>& opening)
{
    // Maps each query to its rows from before the upgrade. The same text is run again afterwards.
    QMap<QString, QStringList> answers;
    for (const QString& table : runSql(path, "SELECT name FROM sqlite_schema WHERE type = 'table'")) {
        // For a table t with columns a and b the query becomes SELECT quote(a), quote(b) FROM t.
        // Quoting keeps a NULL apart from an empty text, and the number 1 from the text '1'. As
        // the columns are named, ones that the upgrade adds do not disturb the comparison.
        const QStringList columns =
            runSql(path, QString("SELECT 'quote(' || name || ')' FROM pragma_table_info('%1')").arg(table));
        const QString query = QString("SELECT %1 FROM %2").arg(columns.join(", "), table);
        answers.insert(query, runSql(path, query));
        // An empty table would pass the comparison without proving anything.
        EXPECT_THAT(answers[query], Not(IsEmpty())) << table.toStdString();
    }

    opening();
    EXPECT_GT(runSql(path, "PRAGMA user_version").first().toInt(), 1);
    // The check of foreign keys gives a row for each violation and none otherwise, so "ok" from
    // the integrity check must be the whole answer.
    EXPECT_THAT(runSql(path, "PRAGMA integrity_check; PRAGMA foreign_key_check"), ElementsAre("ok"));
    for (const auto& [query, rows] : answers.asKeyValueRange())
        EXPECT_THAT(runSql(path, query), IsSupersetOf(rows)) << query.toStdString();
}

TEST(Upgrade, EveryValueOfTheFirstReleaseIsStillThere)
{
    const QTemporaryDir folder;
    const QString store = folder.filePath("store.db");
    restore("store.sql", store);
    // The store is a temporary that is destroyed at once, so the file is closed again before it is
    // read.
    expectEveryValueToOutlast(store, [&] { Store{store}; });
    EXPECT_THAT(runSql(store, "SELECT in_file_order FROM highlights"), testing::Each("1"));

    publisher::ServerOptions options;
    options.dataFolder = folder.path();
    const QString service = folder.filePath("publisher.sqlite");
    restore("publisher.sql", service);
    expectEveryValueToOutlast(service, [&] { publisher::Store{options}; });
}

using UpgradeJourney = StudyJourney;

TEST_F(UpgradeJourney, AStudentOfTheFirstReleaseFindsAllOfHerWorkAndAddsToIt)
{
    // The publisher is stopped before its file is replaced and started again before the sign-in,
    // which needs it running to issue a token.
    app.engine.restart([this] {
        TestPublisher& publisher = app.engine.publisher();
        publisher.stop();
        restore("publisher.sql", publisher.options.dataFolder + "/publisher.sqlite");
        restore("store.sql", app.engine.config().dataFolder + "/store.db");
        publisher.start();

        // The one of that time would have run out.
        QFile token(app.engine.config().dataFolder + "/token-5c89bc81-3931-4c53-a13d-bfafb98a96c1");
        ASSERT_TRUE(token.open(QFile::WriteOnly));
        token.write(publisher.signIn("ada@example.org").toUtf8());
    });
    app.launch();
    // She is signed in without a step of her own, by the token that was put in place.
    see("Account: ada@example.org");
    knowTheTips();
    goToShelf("Favorites");
    see("Book card for The Living Planet");
    startDownload("A Primer of Logic");
    scrollToCard("Book card for downloaded book: A Primer of Logic");

    downloadAndOpen(inHandbook.title);
    seePage(inHandbook.page);
    see("Remove Bookmark");
    seeNoteInMargin("Try this on the lawn");

    downloadAndOpen(inTextbook.title);
    seePage(inTextbook.page);
    see("Remove Bookmark");
    seeNoteInMargin("The commonest protein");
    // What she had printed before still counts against her allowance.
    EXPECT_EQ(await(app.engine.book("living-planet")->getPrintAllowance()).used, 3);
    // From here on she adds to the old work: a new selection and a first deck beside the notes
    // that were carried over.
    select(inTextbook.neighbour);
    see("Exam");
    makeFirstCard("Terms", "Green bodies");
    openWorkbook("Highlights & Notes");
    seeHighlightRow(inTextbook.words, "The commonest protein");

    goToShelf("Home");
    redeem("LOGIC-ONCE-2026");
    seeMentionOf("Code is not valid or has been redeemed");
}

} // namespace
