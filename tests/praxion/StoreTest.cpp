/*
 * Tests the store from single typed values up to the recovery of broken database files.
 * StorageEntity and UserDataStore are checked for what they keep, in which order and for whom. The
 * Store tests then prepare a file, fill the disk, break open descriptors or overwrite pages, and
 * open a Store on the result; what counts is which rows are left and what failures() reports.
 * Files are damaged after the store that wrote them has closed, since closing moves the log into
 * the main file and the bytes on disk are then complete.
 */
#include "praxion/store/Store.h"
#include "platform/AppFolders.h"
#include "platform/SharedHome.h"
#include "praxion/SessionContext.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"
#include "support/FullDisk.h"

#include <gmock/gmock.h>

#include <fcntl.h>
#include <unistd.h>

using testing::ElementsAre;

namespace {

QStringList childNames(const StorageEntity& entity)
{
    QStringList names;
    for (int index = 0; index < entity.childCount(); ++index)
        names.append(entity.getChild(index)->name());
    return names;
}

// A file that can't be opened gives the same empty result as an empty file.
QByteArray contentsOf(const QString& path)
{
    QFile file(path);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

// Opening for writing truncates the file, so nothing of a longer former content remains. A short
// write throws, as a test on half a file would prove nothing.
void overwrite(const QString& path, const QByteArray& contents)
{
    QFile file(path);
    if (!file.open(QFile::WriteOnly) || file.write(contents) != contents.size())
        throw std::runtime_error("Cannot write " + path.toStdString());
}

/// Where the first page of a table or an index begins.
qint64 offsetOf(const QString& path, const QString& name)
{
    // SQLite numbers its pages from 1, so a root page of 5 begins at byte 16384. The name has to
    // exist in the schema, because the result is dereferenced unchecked.
    return 4096
           * (*sqlite::Database(path).value<qint64>("SELECT rootpage FROM sqlite_schema WHERE name = ?", name)
              - 1);
}

/// Ada's, with the account and the highlighter that they hang on.
void addNotes(sqlite::Database& database, int count, const std::function<QString(int)>& textOf)
{
    database.executeScript(R"(
        INSERT INTO accounts (id, guid, record) VALUES (7, 'ada', 'Lovelace');
        INSERT INTO highlighters (guid, account, label, color, shared) VALUES ('red', 7, 'Rad Red', 5, 0))");
    // With a count of 0 textOf isn't called, so it may then be an empty function.
    for (int i = 0; i < count; ++i) {
        database.execute(R"(
            INSERT INTO highlights (account, title, highlighter, start_cfi, end_cfi, selection, note, modified_ms)
            VALUES (7, 'cells', 'red', '/2', '/4', 'words', ?, 0))",
                         textOf(i));
    }
}

/// As when a file server has gone and come back: what was open can't be read or written any more.
void breakOpenFiles(const QString& path)
{
    // dup3 puts /dev/null in place of each matching descriptor under the same number. SQLite goes
    // on using its numbers, but reads find the end of the file at once and writes fail, as this
    // descriptor is read-only.
    const int nothing = ::open("/dev/null", O_RDONLY | O_CLOEXEC);
    for (const QFileInfo& descriptor : QDir("/proc/self/fd").entryInfoList(QDir::Files | QDir::System)) {
        if (descriptor.symLinkTarget().startsWith(path))
            ::dup3(nothing, descriptor.fileName().toInt(), O_CLOEXEC);
    }
    ::close(nothing);
}

/// Those that Ada can still see.
int countNotes(Store& store)
{
    // The inner joins drop a note whose highlighter or account is missing, so a rescued row counts
    // only if what it hangs on is there too.
    return store.read([](sqlite::Database& database) {
        return database
            .value<int>(R"(
            SELECT count(*) FROM highlights JOIN highlighters ON highlighter = highlighters.guid
            JOIN accounts ON highlights.account = accounts.id WHERE accounts.guid = 'ada')")
            .value();
    });
}

} // namespace

TEST(StorageEntity, KeepsTypedValuesForTheAnonymousUserAcrossSignInsAndRuns)
{
    TestEngine engine({.signedIn = false});
    // Fetched anew at each use, since the restart replaces the session.
    const auto settings = [&] {
        return engine.session()
            .appStorage()
            .getOrCreateChild(engine.session().user().anonymousUserGuid())
            .value();
    };
    EXPECT_TRUE(settings().setBool(false, "flag"));
    // Too large for 32 bits, so a narrower integer on the way would show.
    settings().setInt(1LL << 40, "count");
    // The fraction is an eighth, which a double holds exactly; the comparison below can therefore
    // be exact.
    settings().setFloat(1798281000.125, "time");
    settings().setText("'; DROP TABLE entities; -- 光", "text");
    // The length is given because the bytes contain a zero, at which a plain C string would end.
    settings().setBinary(QByteArray("a\0b", 3), "bytes");

    engine.signIn();
    engine.signOut();
    engine.restart();

    EXPECT_TRUE(settings().hasAttribute("flag"));
    EXPECT_EQ(settings().getInt("count"), 1LL << 40);
    EXPECT_EQ(settings().getFloat("time"), 1798281000.125);
    EXPECT_EQ(settings().getText("text"), "'; DROP TABLE entities; -- 光");
    EXPECT_EQ(settings().getBinary("bytes"), QByteArray("a\0b", 3));
    // A value is read back as the type it was stored as: the number isn't converted to true.
    EXPECT_FALSE(settings().getBool("count"));
    settings().removeAttribute("count");
    EXPECT_FALSE(settings().hasAttribute("count"));
}

TEST(StorageEntity, ListsChildrenInTheOrderOfTheirCreation)
{
    const StorageEntity root = StorageEntity::inMemory();
    const StorageEntity first = root.getOrCreateChild("z").value();
    first.getOrCreateChild("inner")->setInt(7, "n");
    // "z" exists already, so asking for it again must neither add a child nor move it to the end.
    for (const char* name : {"b", "a", "z"})
        root.getOrCreateChild(name);
    EXPECT_THAT(childNames(root), ElementsAre("z", "b", "a"));
    EXPECT_EQ(root.find("z/inner")->getInt("n"), 7);
    EXPECT_FALSE(root.find("missing"));
    EXPECT_FALSE(root.getOrCreateChild(""));

    root.removeChild("z");
    // The new "z" is another entity: it comes last, has no "inner", and the handle to the former
    // one must not write into it.
    root.getOrCreateChild("z");
    EXPECT_THAT(childNames(root), ElementsAre("b", "a", "z"));
    EXPECT_FALSE(root.find("z/inner"));
    EXPECT_FALSE(first.setInt(1, "through a stale handle"));

    root.setBool(true, "flag");
    root.clearStorageEntity();
    EXPECT_EQ(root.childCount(), 0);
    EXPECT_FALSE(root.hasAttribute("flag"));
    // Clearing empties the root but doesn't remove it, so the same handle can still be written
    // through.
    EXPECT_TRUE(root.setBool(true, "flag"));
}

TEST(Store, ReportsAFullDiskAndShowsNothingThatItDidNotKeep)
{
    TestEngine engine;
    const BookPtr book = engine.addTitle("tides");
    const LXHighlightToken token = book->createHighlight(passageIn(*book, 0), "tide").value();
    book->highlights().setNoteText(token, "kept");
    const Recorded failures(engine.session().storeFailures());
    const Recorded published(book->observeHighlights());

    // SQLite doesn't lower this limit below the file's present size, so the file just can't grow.
    // The long note needs new pages and fails as on a full disk, while what is stored stays
    // readable.
    engine.session().context().store->read(
        [](sqlite::Database& database) { database.execute("PRAGMA max_page_count = 1"); });
    EXPECT_FALSE(book->highlights().setNoteText(token, QString(100'000, 'x')));

    ASSERT_EQ(failures.values.size(), 1);
    EXPECT_TRUE(failures.values[0].isDiskFull());
    EXPECT_EQ(book->highlights().getNoteText(token), "kept");
    // The one value is that of the subscription itself; the failed write must not publish
    // anything.
    EXPECT_EQ(published.values.size(), 1);
}

TEST(Store, CanBeReadWhenOpenedOnAFullDiskAndWrittenOnceThereIsRoom)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    StorageEntity::rootOf(std::make_shared<Store>(path)).setText("old", "key");

    const StorageEntity root = [&] {
        // The disk is full only until the lambda returns, so the store is opened without room but
        // written to with it.
        const FullDisk disk(1024);
        return StorageEntity::rootOf(std::make_shared<Store>(path));
    }();

    EXPECT_EQ(root.getText("key"), "old");
    EXPECT_TRUE(root.setText("new", "key"));
}

TEST(Store, KeepsNotesAgainOnceALostFileServerIsBack)
{
    QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    Store store(path);
    ASSERT_TRUE(store.write([](auto& database) { addNotes(database, 1, [](int) { return "Kept"; }); }));
    // Only the log is cut off; the descriptor of the main file still works.
    breakOpenFiles(path + "-wal");
    const auto addNote = [](sqlite::Database& database) {
        database.execute(
            "INSERT INTO highlights (account, title, highlighter, start_cfi, end_cfi, selection, note, "
            "modified_ms) VALUES (7, 'cells', 'red', '/6', '/8', 'words', 'Later', 0)");
    };
    // The first write meets the dead descriptor and fails, and the next must succeed on the same
    // Store. A count of 2 shows that the failed attempt left no second copy of the note.
    EXPECT_FALSE(store.write(addNote));
    EXPECT_TRUE(store.write(addNote));
    EXPECT_EQ(countNotes(store), 2);
}

TEST(Store, KeepsNothingOfAComputerThatHasLostItsHomeToAnother)
{
    QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    // Runs in the child process of EXPECT_EXIT, so ending the process and setting the static hook
    // don't touch the other tests.
    const auto writeUntilTheHomeIsLost = [&] {
        SharedHome home;
        home.claim();
        sqlite::Database::beforeCommit = [&] { home.endIfTaken(); };
        Store store(path);
        store.write([](auto& database) { addNotes(database, 1, [](int) { return "Kept"; }); });
        overwrite(AppFolders::data() + "/in-use", "there 7d1c\n");
        // The hook runs before the deletion is committed, finds the other computer's mark and ends
        // the process with success. Reaching the line after this one means that it did not, which
        // the failure code reports.
        store.write([](auto& database) { database.execute("DELETE FROM highlights"); });
        std::_Exit(EXIT_FAILURE);
    };
    EXPECT_EXIT(writeUntilTheHomeIsLost(), testing::ExitedWithCode(EXIT_SUCCESS), "");
    Store store(path);
    // The first write was committed while the home was still held; the deletion must have left no
    // trace.
    EXPECT_EQ(countNotes(store), 1);
}

TEST(Store, IsNotTakenForDamagedAfterAFirstStartOnAFullDisk)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    {
        const FullDisk disk;
        // Whatever this attempt leaves on disk must not be reported as damage by the next start.
        EXPECT_EQ(Recorded(Store(path).failures()).values.size(), 1);
    }
    EXPECT_THAT(Recorded(Store(path).failures()).values, ElementsAre());
}

TEST(Store, SetsADamagedFileAsideUntouchedAndSaysSo)
{
    constexpr qsizetype pageSize = 4096;
    const QByteArray badPage(pageSize, 'x');
    const QTemporaryDir soundFolder;
    const QString soundPath = soundFolder.filePath("store.db");
    StorageEntity::rootOf(std::make_shared<Store>(soundPath)).setText("old", "key");
    const QByteArray sound = contentsOf(soundPath);
    // The first page holds the file's header, the fourth starts at byte 12288, and the last case
    // is a file of no bytes at all.
    for (const QByteArray& damaged :
         {QByteArray(sound).replace(0, pageSize, badPage),
          QByteArray(sound).replace(3 * pageSize, pageSize, badPage), QByteArray()}) {
        const QTemporaryDir folder;
        const QString path = folder.filePath("store.db");
        overwrite(path, damaged);

        const auto store = std::make_shared<Store>(path);

        const QFileInfoList aside = QDir(folder.path()).entryInfoList({"store.db.damaged-*"});
        ASSERT_EQ(aside.size(), 1);
        // The file set aside must match byte for byte, so recovery may not work on it in place.
        EXPECT_TRUE(contentsOf(aside[0].filePath()) == damaged);
        const Recorded failures(store->failures());
        ASSERT_EQ(failures.values.size(), 1);
        EXPECT_TRUE(failures.values[0].message().contains(aside[0].fileName()));
        EXPECT_TRUE(StorageEntity::rootOf(store).setText("new", "key"));
    }
}

TEST(Store, CarriesEveryReadableRowOutOfADamagedFileAndNamesWhatIsLost)
{
    constexpr int notes = 2000;
    struct Case
    {
        const char* damagedText; ///< The page that holds it gets 16 bad bytes.
        int leastNotesSaved;
        const char* outcome;
    };
    // Where the highlighter's or the account's row is lost, all notes must still be counted.
    // countNotes joins through both rows, so the recovery has to supply them again. For a damaged
    // page of notes, up to 120 of them may go.
    for (const auto& [damagedText, leastNotesSaved, outcome] :
         {Case{"SQLite format", notes, "Everything in it was saved."},
          Case{"tides", notes, "Some of your recent searches may be missing"},
          Case{"note 1000.", notes - 120, "Some of your highlights and notes may be missing"},
          Case{"Rad Red", notes, "Some of your highlighters may be missing"},
          Case{"Lovelace", notes, "Some of your sign-ins may be missing"}}) {
        const QTemporaryDir folder;
        const QString path = folder.filePath("store.db");
        Store(path).writeOrThrow([](sqlite::Database& database) {
            addNotes(database, notes, [](int i) { return QString("note %1.").arg(i); });
            database.execute(
                "INSERT INTO recent_searches (account, list, query) VALUES (7, 'library', 'tides')");
        });
        QFile file(path);
        // Dividing and multiplying rounds down to the start of the page: text found at byte 10000
        // lies in the page that begins at 8192. The bad bytes cover that page's header, or the
        // file's own header in the first case, so the page can't be read in the usual way.
        ASSERT_TRUE(file.open(QFile::ReadWrite)
                    && file.seek(contentsOf(path).indexOf(damagedText) / 4096 * 4096));
        file.write(QByteArray(16, 'x'));
        file.close();

        Store store(path);

        EXPECT_GE(countNotes(store), leastNotesSaved) << damagedText;
        EXPECT_THAT(Recorded(store.failures()).values.at(0).message().toStdString(),
                    testing::HasSubstr(outcome));
    }
}

TEST(Store, SaysSoWhenNotesAreLostAlongWithTheWayToTheOthers)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    Store(path).writeOrThrow([](sqlite::Database& database) {
        addNotes(database, 2000, [](int i) { return QString("note %1.").arg(i); });
    });
    const qint64 root = offsetOf(path, "highlights");
    QByteArray contents = contentsOf(path);
    // Two pages are zeroed: the root, through which the table's other pages are reached, and one
    // that holds notes. The remaining notes have to be found without the root.
    for (const qsizetype at : {qsizetype(root), contents.indexOf("note 1000.") / 4096 * 4096})
        contents.replace(at, 4096, QByteArray(4096, 0));
    overwrite(path, contents);

    Store store(path);

    EXPECT_GE(countNotes(store), 1880);
    // Guards the test itself: were no note really lost, the message below would have nothing to
    // report.
    EXPECT_LT(countNotes(store), 2000);
    EXPECT_THAT(Recorded(store.failures()).values.at(0).message().toStdString(),
                testing::HasSubstr("Some of your highlights and notes may be missing"));
}

TEST(Store, FindsNotesWhoseIndexIsOlderThanTheyAre)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    Store(path).writeOrThrow([](sqlite::Database& database) { addNotes(database, 0, {}); });
    const qint64 index = offsetOf(path, "highlights_of_title");
    // This page is valid in itself but lists no notes. Put back after the insert, it disagrees
    // with the table.
    const QByteArray indexOfNoNotes = contentsOf(path).mid(index, 4096);
    Store(path).writeOrThrow([](sqlite::Database& database) {
        database.execute("INSERT INTO highlights VALUES (1, 7, 'cells', 'red', '/2', '/4', 'words', '', 0, "
                         "'', 0, NULL, NULL, '', 0, NULL)");
    });
    overwrite(path, contentsOf(path).replace(index, 4096, indexOfNoNotes));

    Store store(path);

    // The condition matches what the index is named for, so a lookup through the old page would
    // find nothing although the row is there.
    EXPECT_EQ(store.read([](sqlite::Database& database) {
        return database.column<QString>(
            "SELECT selection FROM highlights WHERE account = 7 AND title = 'cells'");
    }),
              QStringList("words"));
    EXPECT_THAT(Recorded(store.failures()).values.at(0).message().toStdString(),
                testing::HasSubstr("Everything in it was saved."));
}

TEST(Store, StartsAMendingAnewThatWasKilledWithTheDamagedFileSetAside)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    Store(path).writeOrThrow(
        [](sqlite::Database& database) { addNotes(database, 9, [](int) { return "kept"; }); });
    overwrite(path, contentsOf(path).replace(0, 16, QByteArray(16, 'x')));
    // There is no store.db any more, as if the process had ended between setting the file aside
    // and putting the mended one in its place. The new start has to go back to the file set aside.
    QFile::rename(path, path + ".damaged-20260901-080000000");
    QDir(folder.path()).mkdir("store.db.mendingX7bQ2a");

    Store store(path);

    EXPECT_EQ(countNotes(store), 9);
    EXPECT_EQ(Recorded(store.failures()).values.size(), 1);
    // The abandoned work folder must be cleared away, and no new one may remain.
    EXPECT_EQ(QDir(folder.path()).entryList({"*.mending*"}, QDir::Dirs), QStringList());
}

TEST(Store, LosesNoMoreThanTheRowsOfOneDamagedPageWhicheverItIs)
{
    constexpr int pageSize = 4096;
    constexpr int notes = 150;
    constexpr int settings = 300;
    constexpr int mostOnAPage = 110;
    const QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    Store(path).writeOrThrow([&](sqlite::Database& database) {
        // The first note is longer than a page and spills over into further pages, so the loop
        // below also damages those.
        addNotes(database, 2 * notes, [](int i) { return QString(i == 0 ? 10'000 : 100, 'n'); });
        database.execute("DELETE FROM highlights WHERE id > ?", notes); // which leaves empty pages
        database.executeScript(R"(
            INSERT INTO flashcard_decks VALUES (1, 'deck', 7, 'cells', 'Exam', 0);
            INSERT INTO flashcards SELECT id, 'card ' || id, 1, 0, note, NULL, 0, '', NULL FROM highlights;
            INSERT INTO flashcard_marks SELECT id, printf('%036d', id), id, 1, 0 FROM flashcards;
            INSERT INTO bookmarks SELECT id, 7, 'cells', printf('/%036d', id), 0, '' FROM highlights;
            INSERT INTO title_use SELECT 7, printf('%036d', id), 1, 1, '/2', 0.5, '', '' FROM highlights)");
        // The settings hang on this entity, and they are counted through it further down.
        database.execute("INSERT INTO entities VALUES (2, 1, 'reader')");
        for (int i = 0; i < settings; ++i)
            database.execute("INSERT INTO attributes VALUES (2, ?, 1, 'a value of some length')",
                             "key " + QString::number(i));
    });
    const QByteArray sound = contentsOf(path);
    // Makes sure that the tables spread over enough pages for the loop to mean something.
    ASSERT_GT(sound.size(), 25 * pageSize);
    // The undamaged file must open without a report, or the losses below couldn't be put down to
    // the damage.
    ASSERT_THAT(Recorded(Store(path).failures()).values, ElementsAre());

    QByteArray noise(pageSize, 0);
    // A fixed sequence, so each run writes the same bytes. It starts with 1 * 16807 = 16807, which
    // shifted by 8 gives 65.
    for (qsizetype i = 0, last = 1; i < noise.size(); ++i)
        noise[i] = char((last = (last * 16'807) % 2'147'483'647) >> 8);
    // Each page in turn is spoiled twice, with zeros and with noise, and the rest is written
    // afresh from the sound copy, so the damage doesn't add up.
    for (qsizetype at = 0; at < sound.size(); at += pageSize) {
        for (const QByteArray& damage : {QByteArray(pageSize, 0), noise}) {
            QFile file(path);
            ASSERT_TRUE(file.open(QFile::WriteOnly));
            file.write(QByteArray(sound).replace(at, pageSize, damage));
            file.close();

            Store store(path);

            const int settingsLeft = store.read([](sqlite::Database& database) {
                return database.value<int>("SELECT count(*) FROM attributes JOIN entities ON entity = id")
                    .value();
            });
            // A flashcard counts only together with its deck, so a lost deck would cost all of its
            // cards.
            const int studyLeft = store.read([](sqlite::Database& database) {
                return database
                    .value<int>(R"(
                    SELECT (SELECT count(*) FROM flashcards JOIN flashcard_decks ON deck = flashcard_decks.id)
                        + (SELECT count(*) FROM flashcard_marks) + (SELECT count(*) FROM bookmarks)
                        + (SELECT count(*) FROM title_use))")
                    .value();
            });
            // Five tables have one row for each of the 150 notes, which makes 750, and the 300
            // settings bring the total to 1050.
            const int lost = 5 * notes + settings - countNotes(store) - settingsLeft - studyLeft;
            EXPECT_LE(lost, mostOnAPage) << at / pageSize;
            EXPECT_FALSE(store.read([](sqlite::Database& database) {
                // Trimming every 'n' must leave nothing. A remainder would mean that bytes of the
                // damaged page had been taken for a note.
                return database.value<bool>("SELECT 1 FROM highlights WHERE trim(note, 'n') <> ''");
            })) << at / pageSize;
            // Damage to an empty page or to an index needn't cost a row, so a loss is announced
            // only where there is one.
            if (lost > 0) {
                EXPECT_THAT(Recorded(store.failures()).values.at(0).message().toStdString(),
                            testing::HasSubstr("Some of your "));
            }
        }
    }
}

TEST(Store, CarriesOverWhatWasOnlyInTheLogOfADamagedFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("killed.db");
    {
        const Store first(folder.filePath("store.db")); // puts the tables into the file itself as it closes
    }
    {
        const auto store = std::make_shared<Store>(folder.filePath("store.db"));
        StorageEntity::rootOf(store).setText("just written", "key");
        // Both files are copied while the store is open, because closing it would move the log
        // into the main file. The log's copy takes the new database's name, without which SQLite
        // wouldn't connect the two.
        QFile::copy(folder.filePath("store.db"), path);
        QFile::copy(folder.filePath("store.db-wal"), path + "-wal");
    }
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadWrite));
    file.write(QByteArray(3 * 4096, 0)); // the schema
    file.close();

    // The text was in the log alone, so it can't have come from the damaged main file.
    EXPECT_EQ(StorageEntity::rootOf(std::make_shared<Store>(path)).getText("key"), "just written");
}

TEST(Store, LeavesAFileFromALaterVersionAlone)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    // Such a version is higher than this program knows, so it can't tell what the tables mean.
    sqlite::Database(path).execute("PRAGMA user_version = 999");
    const QByteArray before = contentsOf(path);

    const auto store = std::make_shared<Store>(path);
    StorageEntity::rootOf(store).setText("only in memory", "key");

    EXPECT_EQ(Recorded(store->failures()).values.size(), 1);
    // The write above must have gone to memory, and opening alone may not change the file either.
    EXPECT_TRUE(contentsOf(path) == before);
}

TEST(UserDataStore, KeepsRecentSearchesNewestFirstForEachListAndAccount)
{
    TestEngine engine;
    const BookPtr tides = engine.addTitle("tides");
    const BookPtr stars = engine.addTitle("stars");
    const UserDataStore searches = engine.session().user().dataStore().value();
    // The blank query is dropped, and "moon " is trimmed to the "moon" already listed, which moves
    // ahead of "sun" instead of appearing twice.
    for (const char* query : {"moon", "sun", "  ", "moon ", "sea"})
        searches.pushBookSearch(query, *tides);
    for (int index = 0; index < 60; ++index)
        searches.pushTocSearch(QString::number(index));

    EXPECT_THAT(searches.recentBookSearches(10, *tides), ElementsAre("sea", "moon", "sun"));
    EXPECT_THAT(searches.recentBookSearches(10, *stars), ElementsAre());
    EXPECT_THAT(searches.recentTocSearches(2), ElementsAre("59", "58"));
    // Of the 60 searches the newest 50 are kept, however many are asked for.
    EXPECT_EQ(searches.recentTocSearches(100).size(), 50);
    // SQLite takes a negative LIMIT as no limit at all, so this case has to be held back before it
    // gets that far.
    EXPECT_THAT(searches.recentTocSearches(-1), ElementsAre());

    engine.signIn("bob@example.org");
    EXPECT_THAT(engine.session().user().dataStore()->recentTocSearches(10), ElementsAre());
}
