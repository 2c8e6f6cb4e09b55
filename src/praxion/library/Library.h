#pragma once

#include "platform/Job.h"
#include "platform/Timer.h"
#include "praxion/LXCategory.h"
#include "praxion/library/SideLoadedBook.h"

#include <QCoreApplication>
#include <QFileInfo>

class FollowedHighlighters;
class HighlightPublisher;

/// One account's titles, licensed and side-loaded, all in memory and mirrored in the store. Owned by
/// the `Account`. The list changes only after the store has, and in one step.
class Library : public QObject, public std::enable_shared_from_this<Library>
{
    Q_DECLARE_TR_FUNCTIONS(Library)

public:
    Library(std::shared_ptr<AccountContext> account, std::shared_ptr<Highlighters> highlighters);

    int count() const { return int(m_books.size()); }
    /// By its id, or by the alias that links may use. Null when there is none.
    BookPtr book(const QString& name) const;
    QList<BookPtr> books(LXCategoryKindEnum category, LXLibraryFilterEnum filter,
                         LXLibrarySortOrderEnum order) const;

    /// Whether the title is here with a licence that has not run out.
    bool isLicensed(const QString& id) const;

    CategoryPtr category(LXCategoryKindEnum kind) const;
    bool contains(LXCategoryKindEnum category, const QString& id) const;
    void setFavorite(const QString& id, bool favorite);

    bool isFresh() const;
    Task<> refresh();
    Task<QList<TitleRecord>> redeem(QString code);
    Task<> borrow(QString id);
    /// Titles whose files are gone leave at once; new and changed files are read in the background.
    Task<> scanSideLoaded();

    /// Lets those who follow the account see the last changes of its public highlighters.
    Task<> finishSharing();

    void releaseMemory();

private:
    enum class Source { Service, SideLoaded };

    /// A slow file is read in seconds, while a mistake in the service's catalogue may stand for a day.
    static constexpr std::chrono::milliseconds shortestWaitForTheRest = 5s;

    /// Titles of one source that are new or different, and those that are gone.
    struct Changes
    {
        bool isEmpty() const { return records.isEmpty() && removedIds.isEmpty(); }

        Source source;
        QList<TitleRecord> records = {};
        QStringList removedIds = {};
    };

    Task<Changes> lookInto(QStringList ids);
    void load();
    void add(Source source, TitleRecord record, TitleStanding standing,
             const QHash<QString, QString>& downloads);
    Changes licenceChanges(const QList<TitleRecord>& titles) const;
    QFileInfoList sideLoadedFiles() const;
    bool isCurrent(const QFileInfo& file) const;
    Changes sideLoadedChanges() const;
    Task<> resolveAfterScan(Deferred<> scanned);
    void applySideLoaded();
    QStringList idsExcept(Source source, const QSet<QString>& kept) const;
    qint64 store(const Changes& changes);
    void apply(const Changes& changes);
    void grant(const QList<TitleRecord>& titles);
    void awaitNextExpiry();

    std::shared_ptr<AccountContext> m_account;
    std::shared_ptr<Highlighters> m_highlighters;
    std::shared_ptr<HighlightPublisher> m_publisher;
    std::shared_ptr<FollowedHighlighters> m_followed;
    QHash<QString, std::shared_ptr<LibraryBook>> m_books;
    /// By `SideLoadedBook::versionOf`; none for a file that is no readable EPUB.
    QHash<QString, std::optional<TitleRecord>> m_readFiles;
    std::optional<std::chrono::milliseconds> m_refreshedAt;
    int m_grantCount = 0;
    Timer m_nextExpiry;
    Timer m_nextRefresh;
    std::chrono::milliseconds m_waitForTheRest = shortestWaitForTheRest;
};
