/*
 * Opens the database and turns what SQLite throws into errors with a text for the student. A write
 * passes from write through writeOrThrow to readOrThrow, which runs the transaction and translates
 * its errors; write then reports them, while writeDraft drops them. An opening failure is kept in
 * m_openingFailure, because nobody can listen to m_failures while the constructor runs.
 */
#include "praxion/store/Store.h"

#include "praxion/EngineLog.h"
#include "praxion/store/Schema.h"

namespace {

PraxionError storageError(PraxionError::Code code, const QString& message)
{
    return PraxionError::taskFailed(LXTaskErrorDomainEnum::Storage, code, message);
}

} // namespace

Store::Store(const QString& path)
{
    try {
        open(path);
    } catch (const sqlite::Error& error) {
        m_openingFailure = storageError(
            error.isDiskFull() ? PraxionError::DiskFull : PraxionError::WriteFailed,
            tr("Your notes and settings could not be opened (%1). Changes made now will not be kept.")
                .arg(QString::fromUtf8(error.what())));
        // The path could not be opened, so the session goes on in memory. An error from this
        // second attempt leaves the constructor.
        open(inMemory);
    }
    if (m_openingFailure)
        qCWarning(engineLog).noquote() << m_openingFailure->debugDescription();
}

// Whoever asks gets the opening failure first, however late they ask.
Stream<PraxionError> Store::failures() const
{
    return m_openingFailure ? merge(Stream<PraxionError>::just(*m_openingFailure), m_failures)
                            : Stream<PraxionError>(m_failures);
}

bool Store::write(const std::function<void(sqlite::Database&)>& work)
{
    try {
        writeOrThrow(work);
        return true;
    } catch (const PraxionError& error) {
        report(error);
        return false;
    }
}

void Store::writeOrThrow(const std::function<void(sqlite::Database&)>& work)
{
    // Only sqlite::Error is translated here. A PraxionError that `work` throws itself reaches the
    // caller as it is.
    readOrThrow([&](sqlite::Database& database) { database.transaction([&] { work(database); }); });
}

bool Store::writeDraft(const std::function<void(sqlite::Database&)>& work)
{
    try {
        writeOrThrow(work);
        return true;
    } catch (const PraxionError&) { // saving it will tell the student
        return false;
    }
}

void Store::flush()
{
    m_database->flush();
}

void Store::releaseMemory()
{
    read([](sqlite::Database& database) { database.execute("PRAGMA shrink_memory"); });
}

PraxionError Store::describe(const sqlite::Error& error)
{
    if (error.isDiskFull())
        return storageError(PraxionError::DiskFull,
                            tr("Your change could not be saved because the disk is full."));
    if (error.isDamage())
        return storageError(PraxionError::StoreDamaged,
                            tr("The file with your notes and settings is damaged. Please restart the app."));
    return storageError(PraxionError::WriteFailed,
                        tr("Your change could not be saved (%1).").arg(QString::fromUtf8(error.what())));
}

// Several tables can share one name: "flashcards" and "flashcard_decks" are both flashcards to the
// student, who should read that once.
PraxionError Store::describe(const sqlite::Damage& damage)
{
    QStringList lost;
    for (const QString& table : damage.incompleteTables)
        lost << contentsOfTable(table);
    lost.removeDuplicates();

    QString outcome = tr("Everything in it was saved.");
    if (damage.wasUnreadable)
        outcome = tr("Nothing in it could be read, so a new one was started.");
    else if (!lost.isEmpty())
        outcome = tr("Some of your %1 may be missing. Everything else was saved.")
                      .arg(QLocale().createSeparatedList(lost));
    return storageError(
        PraxionError::StoreDamaged,
        tr("The file with your notes and settings was damaged. %1 The old file was kept as %2.")
            .arg(outcome, damage.keptAs));
}

// m_database must be set before write uses it. If adopting the drafts fails, write reports that
// and the store stays open, whereas an error from openOrSalvage goes to the constructor.
void Store::open(const QString& path)
{
    auto [database, damage] = sqlite::openOrSalvage(path, storeMigrations(), adoptOrphans);
    m_database = std::move(database);
    write(adoptDrafts);
    if (damage)
        m_openingFailure = describe(*damage);
}

void Store::report(const PraxionError& error)
{
    qCWarning(engineLog).noquote() << error.debugDescription();
    m_failures.send(error);
}
