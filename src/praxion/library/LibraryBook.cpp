/*
 * Keeps a title's record, opens its file on demand and stores what the student does with it in the
 * `title_use` table. Content and annotations are made when first asked for and then kept, and
 * `setFilePath` is where both are told of another file: the content is dropped, the annotations
 * get a new version. Rank and favourite are also held in memory, and change there only once the
 * store has taken them. The last place is read from the store each time it is wanted.
 */
#include "praxion/library/LibraryBook.h"

#include "praxion/account/AccountContext.h"
#include "praxion/annotations/TitleAnnotations.h"
#include "praxion/content/TitleContent.h"

#include <QDir>

using sqlite::Database;

namespace {

constexpr auto restBeforeLookingAround = 5s;

} // namespace

LibraryBook::LibraryBook(std::shared_ptr<AccountContext> account, std::shared_ptr<Highlighters> highlighters,
                         TitleRecord record, TitleStanding standing)
    : m_account(std::move(account)), m_highlighters(std::move(highlighters)), m_record(std::move(record)),
      m_metadata(std::make_shared<LXBookMetadata>(m_record.fields)), m_standing(standing)
{}

bool LibraryBook::isDownloaded() const
{
    // The path alone proves nothing, since the file may have been removed from outside while the
    // title kept it.
    return !m_filePath.isEmpty() && QFile::exists(m_filePath);
}

std::shared_ptr<TitleContent> LibraryBook::content() const
{
    // Null while the file is not on the device. Content already made is returned without another
    // look at the disk.
    if (!m_content && isDownloaded()) {
        QDir().mkpath(m_account->indexFolder());
        m_content = std::make_shared<TitleContent>(id(), m_filePath, indexPath());
    }
    return m_content;
}

void LibraryBook::markOpened(Opening opening)
{
    // Not reset later, so `releaseMemory` keeps this title's content from here on.
    m_wasOpenedInThisRun = true;
    annotations()->anchorIn(content());
    if (opening == Opening::Chosen)
        putFirstInActivity();
    m_account->session().bookActivity.send(id());
}

void LibraryBook::markRead()
{
    if (putFirstInActivity())
        m_account->session().bookActivity.send(id());
}

/// False if it is first already, or that could not be stored.
bool LibraryBook::putFirstInActivity()
{
    const qint64 highest = m_account->store().read([&](Database& database) {
        return database
            .value<qint64>("SELECT max(opened_rank) FROM title_use WHERE account = ?", m_account->id())
            .value_or(0);
    });
    // Without the test for 0, a title that was never opened would pass for the first one while
    // nothing has a rank. With ranks 3 and 7, the title at 7 stops here, and the one at 3 goes on
    // to get 8.
    if (highest > 0 && m_standing.openedRank == highest)
        return false;
    const bool stored = m_account->store().write([&](Database& database) {
        database.execute("INSERT INTO title_use (account, title, opened_rank) VALUES (?1, ?2, ?3) ON "
                         "CONFLICT DO UPDATE SET opened_rank = ?3",
                         m_account->id(), id(), highest + 1);
    });
    if (stored)
        m_standing.openedRank = highest + 1;
    return stored;
}

std::optional<LXBookLocation> LibraryBook::lastLocation() const
{
    const auto cfi = m_account->store().read([&](Database& database) {
        return database.value<QString>("SELECT last_cfi FROM title_use WHERE account = ? AND title = ?",
                                       m_account->id(), id());
    });
    return cfi ? createLocation(*cfi) : std::nullopt;
}

double LibraryBook::lastMiddle() const
{
    const auto middle = m_account->store().read([&](Database& database) {
        return database.value<double>("SELECT last_middle FROM title_use WHERE account = ? AND title = ?",
                                      m_account->id(), id());
    });
    return middle.value_or(0.5);
}

void LibraryBook::setLastLocation(const LXBookLocation& location, double middle)
{
    // A place in another title must not be stored under this id.
    if (location.isEmpty() || location.bookId() != id())
        return;
    m_account->store().write([&](Database& database) {
        // In an SQLite upsert the right-hand sides see the old row, so `iif` compares the previous
        // place with the new one. What was kept in `last_around` survives only if the place is the
        // same.
        database.execute("INSERT INTO title_use (account, title, last_cfi, last_middle) "
                         "VALUES (?1, ?2, ?3, ?4) ON CONFLICT DO UPDATE SET last_cfi = ?3, last_middle = ?4, "
                         "last_around = iif(last_cfi = ?3, last_around, '')",
                         m_account->id(), id(), location.getCFI(), middle);
    });
    m_lookAround.start(restBeforeLookingAround, [this] { annotations()->lookAroundPlaces(); });
}

void LibraryBook::setRecord(TitleRecord record)
{
    m_record = std::move(record);
    // A new object instead of a change in place: whoever holds the old metadata goes on with a
    // consistent copy.
    m_metadata = std::make_shared<LXBookMetadata>(m_record.fields);
}

void LibraryBook::setFavorite(bool favorite)
{
    m_account->store().writeOrThrow([&](Database& database) {
        database.execute("INSERT INTO title_use (account, title, favorite) VALUES (?1, ?2, ?3) ON CONFLICT "
                         "DO UPDATE SET favorite = ?3",
                         m_account->id(), id(), favorite);
    });
    m_standing.isFavorite = favorite;
}

void LibraryBook::releaseMemory()
{
    // A count of 1 means that nobody outside this object is using the content.
    if (!m_wasOpenedInThisRun && m_content.use_count() == 1)
        m_content.reset();
}

std::shared_ptr<TitleAnnotations> LibraryBook::annotations() const
{
    if (!m_annotations) {
        m_annotations = std::make_shared<TitleAnnotations>(m_account, m_highlighters, id());
        // `setFilePath` informs only annotations that exist already, so new ones must be given the
        // version here.
        m_annotations->setVersion(fileVersion());
    }
    return m_annotations;
}

void LibraryBook::setFilePath(QString path)
{
    // The path comes first because `fileVersion` may be derived from it.
    m_filePath = std::move(path);
    m_content.reset();
    if (m_annotations)
        m_annotations->setVersion(fileVersion());
}

bool LibraryBook::deleteFile()
{
    // A file that has already vanished counts as deleted, and its index is still cleared away
    // below.
    if (m_filePath.isEmpty() || (isDownloaded() && !QFile::remove(m_filePath)))
        return false;
    // Lets go of the content before its index files are removed. The index path depends on the id
    // alone, so it stays the same.
    setFilePath({});
    for (const char* suffix : {"", "-wal", "-shm", TitleContent::surveySuffix, TitleContent::habitsSuffix,
                               TitleContent::coverlessSuffix})
        QFile::remove(indexPath() + suffix);
    return true;
}

QString LibraryBook::indexPath() const
{
    return m_account->indexFolder() + '/' + id() + ".index";
}
