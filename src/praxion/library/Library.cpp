/*
 * Holds an account's titles in memory, both those licensed by the service and those side-loaded
 * from a folder, and keeps them in step with the store. Each source works out a `Changes` value:
 * `licenceChanges` from the service's answers, `sideLoadedChanges` from the folder. `apply` then
 * writes it to the store, updates `m_books`, and notifies observers, in that order. A change from
 * one source does not remove titles of the other. The coroutines hold a shared pointer to the
 * library, as it could otherwise be destroyed while they wait.
 */
#include "praxion/library/Library.h"

#include "platform/Text.h"
#include "praxion/LXAssetEventsMonitor.h"
#include "praxion/account/AccountContext.h"
#include "praxion/annotations/FollowedHighlighters.h"
#include "praxion/annotations/HighlightPublisher.h"
#include "praxion/library/Downloads.h"
#include "praxion/library/LicensedBook.h"

#include <QDir>
#include <QJsonDocument>

using sqlite::Database;

namespace {

constexpr auto freshness = 1h;
constexpr std::chrono::milliseconds longestWaitForTheRest = 5min;
constexpr auto patienceWithSideLoaded = 1500ms;
constexpr std::chrono::milliseconds longestExpiryWait = 24h;

// What the service answers for a title that the account no longer has.
constexpr int statusNotLicensed = 403;
constexpr int statusWithdrawn = 410;

bool isIn(LXCategoryKindEnum category, const LibraryBook& book)
{
    switch (category) {
    case LXCategoryKindEnum::Favorites:
        return book.standing().isFavorite;
    case LXCategoryKindEnum::SideLoaded:
        return book.isSideLoaded();
    case LXCategoryKindEnum::AllTitles:
        break;
    }
    return true;
}

bool passes(LXLibraryFilterEnum filter, const Book& book)
{
    switch (filter) {
    case LXLibraryFilterEnum::Downloaded:
        return book.isDownloaded();
    case LXLibraryFilterEnum::Expired:
        return book.metadata()->hasExpired();
    case LXLibraryFilterEnum::All:
        break;
    }
    return true;
}

void sort(QList<std::shared_ptr<LibraryBook>>& books, LXLibrarySortOrderEnum order)
{
    // Natural order, with upper and lower case alike.
    QCollator collator = naturalOrder();
    collator.setCaseSensitivity(Qt::CaseInsensitive);

    // Negative puts `a` first, as in a three-way comparison. Ranks are subtracted the other way
    // round, so that the highest comes first: opened ranks 5 and 2 give 2 - 5 = -3, and the title
    // with 5 leads. Among equal ranks, featured titles lead.
    const auto compare = [&](const LibraryBook& a, const LibraryBook& b) -> qint64 {
        switch (order) {
        case LXLibrarySortOrderEnum::Author:
            return collator.compare(a.record().fields.authors.value(0), b.record().fields.authors.value(0));
        case LXLibrarySortOrderEnum::RecentActivity:
            if (a.standing().openedRank == b.standing().openedRank)
                return b.record().isFeatured() - a.record().isFeatured();
            return b.standing().openedRank - a.standing().openedRank;
        case LXLibrarySortOrderEnum::RecentlyAdded:
            return b.standing().addedRank - a.standing().addedRank;
        case LXLibrarySortOrderEnum::Title:
            break;
        }
        return 0;
    };
    std::ranges::sort(books, [&](const auto& a, const auto& b) {
        qint64 difference = compare(*a, *b);
        if (difference == 0)
            difference = collator.compare(a->record().fields.title, b->record().fields.title);
        // The id settles what is left, so that the order is the same each time although the sort
        // is not stable.
        return difference == 0 ? a->record().id() < b->record().id() : difference < 0;
    });
}

TitleStanding storedStanding(Database& database, qint64 account, const QString& id, qint64 addedRank)
{
    auto row = database.query("SELECT opened_rank, favorite FROM title_use WHERE account = ? AND title = ?",
                              account, id);
    // Without a row in `title_use`, only the added rank is set.
    return row.step() ? TitleStanding{addedRank, row.integer(0), row.get<bool>(1)} : TitleStanding{addedRank};
}

} // namespace

Library::Library(std::shared_ptr<AccountContext> account, std::shared_ptr<Highlighters> highlighters)
    : m_account(std::move(account)), m_highlighters(std::move(highlighters)),
      m_publisher(std::make_shared<HighlightPublisher>(m_account, *m_highlighters)),
      m_followed(std::make_shared<FollowedHighlighters>(m_account, m_highlighters))
{
    // The titles must be loaded first, because `awaitNextExpiry` looks through them for the
    // nearest date.
    load();
    awaitNextExpiry();
    m_account->session().bookActivity.subscribe(this, [this](const QString& id) {
        // `isLicensed` comes first because it also makes sure that `book(id)` is not null.
        // Side-loaded titles and a retired account cause no fetch.
        if (isLicensed(id) && !book(id)->isSideLoaded() && !m_account->retired().stop_requested())
            m_followed->fetch();
    });
}

QList<BookPtr> Library::books(LXCategoryKindEnum category, LXLibraryFilterEnum filter,
                              LXLibrarySortOrderEnum order) const
{
    // A copy of the list, so filtering and sorting leave `m_books` alone.
    auto chosen = m_books.values();
    chosen.removeIf([&](const auto& book) { return !isIn(category, *book) || !passes(filter, *book); });
    sort(chosen, order);
    return {chosen.cbegin(), chosen.cend()};
}

BookPtr Library::book(const QString& name) const
{
    // An id wins over an alias of the same name.
    if (const auto found = m_books.value(name))
        return found;
    const auto hasAlias = [&](const auto& book) { return book->record().alias == name; };
    const auto found = std::ranges::find_if(m_books, hasAlias);
    // An empty name would otherwise match the first title that has no alias.
    return found == m_books.cend() || name.isEmpty() ? nullptr : *found;
}

bool Library::isLicensed(const QString& id) const
{
    // Goes through `book`, so an alias is accepted here too, unlike in `contains` and
    // `setFavorite`.
    const BookPtr found = book(id);
    return found && !found->metadata()->hasExpired();
}

CategoryPtr Library::category(LXCategoryKindEnum kind) const
{
    const QString name = kind == LXCategoryKindEnum::Favorites    ? QString(LXCategory::favoritesName)
                         : kind == LXCategoryKindEnum::SideLoaded ? tr("Side-loaded")
                                                                  : tr("All Titles");
    // Counted anew on each call. `apply` relies on this to compare the favourites before and after
    // a change.
    const auto members =
        std::count_if(m_books.cbegin(), m_books.cend(), [&](const auto& book) { return isIn(kind, *book); });
    return std::make_shared<LXCategory>(name, kind, int(members));
}

bool Library::contains(LXCategoryKindEnum category, const QString& id) const
{
    const auto found = m_books.value(id);
    return found && isIn(category, *found);
}

void Library::setFavorite(const QString& id, bool favorite)
{
    const auto found = m_books.value(id);
    if (!found)
        throw PraxionError::debug(tr("This title is not in your library."));
    // Setting the same state again neither stores anything nor notifies anyone.
    if (found->standing().isFavorite == favorite)
        return;
    found->setFavorite(favorite);
    m_account->session().categoryChanged.send(category(LXCategoryKindEnum::Favorites));
}

bool Library::isFresh() const
{
    // Before the first refresh that gets far enough to set the time, nothing is fresh. After one
    // at 10:00, the list is fresh until just before 11:00.
    return m_refreshedAt && Scheduler::current().now() - *m_refreshedAt < freshness;
}

Task<> Library::refresh()
{
    const auto self = shared_from_this();
    // A file that takes long to read joins the others later.
    const Deferred<> scanned;
    // Either the scan or the timer of 1500 ms lets the refresh go on. A scan that takes longer
    // still runs to its end and applies its files itself.
    resolveAfterScan(scanned);
    callAfter(patienceWithSideLoaded, this, [scanned] { scanned.resolve(); });
    co_await scanned.job().toTask();

    QJsonObject answer;
    // A list made before a title was borrowed or redeemed would take that title away again.
    for (int grants = -1; grants != m_grantCount;) {
        // `grant` raises the count. If it was 2 when the request went out and a borrowed title
        // made it 3 meanwhile, the answer may lack that title, so it is dropped and the list is
        // asked for again.
        grants = m_grantCount;
        answer = co_await m_account->call({.path = "/api/library"});
    }

    const QList<TitleRecord> titles = TitleRecord::listFrom(answer["titles"]);
    QSet<QString> licensed;
    for (const TitleRecord& title : titles)
        licensed.insert(title.id());
    Changes unlisted{Source::Service};
    // Only a complete list says anything about the titles it lacks, so only then are they looked
    // into. Without the field, the list counts as complete.
    if (answer["isComplete"].toBool(true)) {
        unlisted = co_await lookInto(idsExcept(Source::Service, licensed));
        m_waitForTheRest = shortestWaitForTheRest;
    } else {
        m_nextRefresh.start(m_waitForTheRest, [this] { refresh(); });
        // The wait doubles with each incomplete answer up to five minutes, so four minutes are
        // followed by five, not eight. A complete answer sets it back to the shortest.
        m_waitForTheRest = std::min(2 * m_waitForTheRest, longestWaitForTheRest);
    }

    // Titles that were looked into and kept go through the same comparison as the listed ones, so
    // only those that differ are stored.
    Changes changes = licenceChanges(titles + unlisted.records);
    changes.removedIds = unlisted.removedIds;
    // Set before `apply`, so observers that it notifies already find the library fresh. A refresh
    // that throws earlier leaves the old time in place.
    m_refreshedAt = Scheduler::current().now();
    apply(changes);
    QMap<QString, QString> refusedFiles;
    for (const QJsonValue refused : answer["refusedFiles"].toArray())
        refusedFiles.insert(refused["file"].toString(), refused["reason"].toString());
    // Replaces the whole map, so a file that is no longer refused disappears from it.
    m_account->session().refusedFiles.set(refusedFiles);
    co_await m_followed->fetch();
}

/// That a list lacks a title is not enough to delete its file: the service must say that the title is gone,
/// or that it is offered under another id now. In that case it stays with whoever may have notes in it.
Task<Library::Changes> Library::lookInto(QStringList ids)
{
    const auto self = shared_from_this();
    Changes changes{Source::Service};
    for (const QString& id : std::as_const(ids)) {
        try {
            const TitleRecord title =
                TitleRecord::require(co_await m_account->call({.path = "/api/titles/" + id}));
            // Looked up after the wait, since the title may have been removed in the meantime.
            const auto known = m_books.value(id);
            // Only a title that was never opened gives way to its new id. One that was opened
            // keeps its entry, and its record is brought up to date.
            if (known && known->standing().openedRank == 0 && title.json.contains("offeredAs"))
                changes.removedIds.append(id);
            else
                changes.records.append(title);
        } catch (const PraxionError& error) {
            if (error.kind() == PraxionError::Kind::Auth)
                throw; // the sign-in has ended
            // Only these two answers remove a title. After another error, such as a lost
            // connection, the id is in neither list and the title stays as it is.
            if (ServiceClient::isRefusal(error, statusWithdrawn)
                || ServiceClient::isRefusal(error, statusNotLicensed))
                changes.removedIds.append(id);
        }
    }
    co_return changes;
}

Task<QList<TitleRecord>> Library::redeem(QString code)
{
    const auto self = shared_from_this();
    const QJsonObject answer = co_await m_account->call(
        {.method = "POST", .path = "/api/codes/redeem", .body = QJsonObject{{"code", code}}});
    const QList<TitleRecord> titles = TitleRecord::listFrom(answer["titles"]);
    // Applied before returning, so the caller finds the titles in the library.
    grant(titles);
    co_return titles;
}

Task<> Library::borrow(QString id)
{
    const auto self = shared_from_this();
    // Encoded so that the id stays one segment of the path: "a/b" becomes "a%2Fb".
    const QString path = "/api/explore/" + QString::fromLatin1(QUrl::toPercentEncoding(id)) + "/borrow";
    grant({TitleRecord::require(
        co_await m_account->call({.method = "POST", .path = path, .body = QJsonObject()}))});
}

Task<> Library::scanSideLoaded()
{
    const auto self = shared_from_this();
    // A first pass with what is already known. Deleted files disappear at once, without waiting
    // for new ones to be read.
    applySideLoaded();

    QFileInfoList unread = sideLoadedFiles();
    // Files are remembered by version, including those that gave no record, so each is read again
    // only when it has changed.
    unread.removeIf([this](const QFileInfo& file) {
        return m_readFiles.contains(SideLoadedBook::versionOf(file)) || isCurrent(file);
    });
    if (unread.isEmpty())
        co_return;

    // The worker fills a hash of its own, which is merged into `m_readFiles` only after the wait.
    // The library's state is not touched from the worker.
    m_readFiles.insert(co_await inBackground([unread] {
        QHash<QString, std::optional<TitleRecord>> records;
        for (const QFileInfo& file : unread)
            records.insert(SideLoadedBook::versionOf(file), SideLoadedBook::describe(file));
        return records;
    }));
    applySideLoaded();
}

Task<> Library::resolveAfterScan(Deferred<> scanned)
{
    co_await scanSideLoaded();
    scanned.resolve();
}

void Library::applySideLoaded()
{
    // A failure of the store is reported and goes no further, so the scan still finishes and
    // `resolveAfterScan` can let a waiting refresh go on.
    try {
        apply(sideLoadedChanges());
    } catch (const PraxionError& error) {
        m_account->store().report(error);
    }
}

Task<> Library::finishSharing()
{
    return m_publisher->finish();
}

void Library::releaseMemory()
{
    for (const auto& book : std::as_const(m_books))
        book->releaseMemory();
}

void Library::load()
{
    // One look at the folder serves all the titles below.
    const auto downloads = findDownloads(*m_account);
    m_account->store().read([&](Database& database) {
        for (const auto& row :
             database.query("SELECT record, side_loaded, added_rank, opened_rank, favorite FROM titles "
                            "LEFT JOIN title_use ON title_use.account = titles.account AND title = id WHERE "
                            "titles.account = ?",
                            m_account->id())) {
            // The left join also brings titles without a row in `title_use`. A stored record that
            // can't be read is skipped.
            if (auto record = TitleRecord::from(QJsonDocument::fromJson(row.blob(0)).object()))
                add(row.get<Source>(1), std::move(*record),
                    {row.integer(2), row.integer(3), row.get<bool>(4)}, downloads);
        }
    });
}

void Library::add(Source source, TitleRecord record, TitleStanding standing,
                  const QHash<QString, QString>& downloads)
{
    const QString id = record.id();
    if (source == Source::SideLoaded) {
        // The book may outlive the library, so the callback holds a `QPointer` and does nothing
        // once the library is gone.
        const auto rescan = [library = QPointer(this)] {
            if (library)
                library->applySideLoaded();
        };
        m_books.insert(id, std::make_shared<SideLoadedBook>(m_account, m_highlighters, std::move(record),
                                                            standing, rescan));
    } else {
        const auto book =
            std::make_shared<LicensedBook>(m_account, m_highlighters, std::move(record), standing);
        // Gets an empty path if the title has no download.
        book->adoptDownload(downloads.value(id));
        m_books.insert(id, book);
    }
}

Library::Changes Library::licenceChanges(const QList<TitleRecord>& titles) const
{
    Changes changes{Source::Service};
    for (const TitleRecord& title : titles) {
        // The service has no say over a side-loaded title, whatever id it uses.
        const auto known = m_books.value(title.id());
        // Comparing the whole JSON keeps an unchanged list from causing writes and notifications.
        if (!known || (!known->isSideLoaded() && known->record().json != title.json))
            changes.records.append(title);
    }
    return changes;
}

QFileInfoList Library::sideLoadedFiles() const
{
    const QString folder = m_account->session().appConfig().getSideLoadedBooksFolder();
    // An empty path must not reach `QDir`, which would take it as the current directory.
    return folder.isEmpty() ? QFileInfoList() : QDir(folder).entryInfoList(QDir::Files | QDir::Hidden);
}

bool Library::isCurrent(const QFileInfo& file) const
{
    // The cast gives null for a licensed title under the same id, which therefore never counts as
    // the file's title.
    const auto known = std::dynamic_pointer_cast<SideLoadedBook>(book(SideLoadedBook::idOf(file.fileName())));
    return known && known->isCurrent(file);
}

/// A file that has not been read as it is now changes nothing yet.
Library::Changes Library::sideLoadedChanges() const
{
    Changes changes{Source::SideLoaded};
    QSet<QString> present;
    for (const QFileInfo& file : sideLoadedFiles()) {
        const auto read = m_readFiles.constFind(SideLoadedBook::versionOf(file));
        // Three cases. A file read with a record adds that record and counts as present. One read
        // without a record is skipped, so a title that it had before is removed below. One not yet
        // read in this version, or already current, counts as present and keeps its title.
        if (read != m_readFiles.cend() && !isCurrent(file)) {
            if (!*read)
                continue;
            changes.records.append(**read);
        }
        present.insert(SideLoadedBook::idOf(file.fileName()));
    }
    changes.removedIds = idsExcept(Source::SideLoaded, present);
    return changes;
}

QStringList Library::idsExcept(Source source, const QSet<QString>& kept) const
{
    QStringList ids;
    for (const auto& book : m_books) {
        // The first test picks the titles of the given source, so a change from the folder can't
        // remove licensed titles, nor the other way round.
        if (book->isSideLoaded() == (source == Source::SideLoaded) && !kept.contains(book->id()))
            ids.append(book->id());
    }
    return ids;
}

/// Answers the rank of the titles that are new.
qint64 Library::store(const Changes& changes)
{
    qint64 rank = 0;
    m_account->store().writeOrThrow([&](Database& database) {
        // One above the highest so far: after 7, all new titles of this change get 8. They share
        // the rank, so sorting by recently added falls back to their names.
        rank =
            1
            + database.value<qint64>("SELECT max(added_rank) FROM titles WHERE account = ?", m_account->id())
                  .value_or(0);
        for (const TitleRecord& record : changes.records) {
            // For a known title only the record is replaced, so it keeps its added rank.
            database.execute(
                "INSERT INTO titles VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE SET record = ?3",
                m_account->id(), record.id(), QJsonDocument(record.json).toJson(QJsonDocument::Compact),
                changes.source, rank);
        }
        for (const QString& id : changes.removedIds)
            database.execute("DELETE FROM titles WHERE account = ? AND id = ?", m_account->id(), id);
    });
    return rank;
}

void Library::apply(const Changes& changes)
{
    if (changes.isEmpty())
        return;
    const auto self = shared_from_this(); // an observer may sign out
    // Has to be counted before `m_books` changes.
    const int favoritesBefore = category(LXCategoryKindEnum::Favorites)->getBookCount();
    // Throws if the write fails, and so comes before any change in memory.
    const qint64 rank = store(changes);

    const auto downloads = findDownloads(*m_account);
    for (const TitleRecord& record : changes.records) {
        if (const auto known = m_books.value(record.id())) {
            known->setRecord(record);
        } else {
            // A new title may already have a row in `title_use`, so its opened rank and favourite
            // mark are read from there.
            add(changes.source, record, m_account->store().read([&](Database& database) {
                return storedStanding(database, m_account->id(), record.id(), rank);
            }),
                downloads);
        }
    }
    QList<BookPtr> removed;
    for (const QString& id : changes.removedIds) {
        if (const BookPtr book = m_books.take(id)) // another refresh may have been first
            removed.append(book);
    }

    SessionContext& session = m_account->session();
    // Files are deleted only for titles that the service took away, and only if the configuration
    // asks for it. A side-loaded title leaves because of its file, so nothing is deleted for it
    // here.
    if (changes.source == Source::Service && session.appConfig().automaticallyDeleteUnlicensedLbks())
        std::ranges::for_each(removed, &Book::deleteFromDevice);
    awaitNextExpiry();

    // Sent only now that the store, `m_books` and the expiry timer are up to date, because
    // observers read the library when they are told.
    session.bookListChanged.send();
    if (const CategoryPtr favorites = category(LXCategoryKindEnum::Favorites);
        favorites->getBookCount() != favoritesBefore)
        session.categoryChanged.send(favorites);
    if (changes.source == Source::Service)
        NotificationCenter::shared().post(LXAssetEventsMonitor::LicensesDidUpdateNotification);
}

void Library::grant(const QList<TitleRecord>& titles)
{
    // Raised before the titles are applied, so a refresh waiting for its list knows that the
    // answer may be too old.
    ++m_grantCount;
    apply(licenceChanges(titles));
}

// Nothing in a record changes when its licence runs out, but whoever shows the list should look again.
void Library::awaitNextExpiry()
{
    const QDateTime now = QDateTime::currentDateTimeUtc();
    std::optional<QDateTime> next;
    for (const auto& book : std::as_const(m_books)) {
        // Dates that have passed are ignored, so an expired title does not set the timer off
        // again.
        if (const auto& expiration = book->record().fields.expiration;
            expiration > now && (!next || expiration < next))
            next = expiration;
    }
    // Also stops a timer left from a title that has since been removed or extended.
    if (!next)
        return m_nextExpiry.stop();

    // Waits a day at most and then looks again. For an expiry in 60 hours it wakes after 24, 48
    // and 60 hours, and only the last time has `next` been reached and the list announced as
    // changed.
    m_nextExpiry.start(std::min(std::chrono::milliseconds(now.msecsTo(*next)), longestExpiryWait),
                       [this, next] {
                           awaitNextExpiry();
                           if (*next <= QDateTime::currentDateTimeUtc())
                               m_account->session().bookListChanged.send();
                       });
}
