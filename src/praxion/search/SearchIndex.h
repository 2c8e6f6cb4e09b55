#pragma once

#include "formats/Passage.h"
#include "praxion/LXBookTextCollection.h"

#include <functional>
#include <mutex>
#include <stop_token>

namespace formats {
class Publication;
}
namespace sqlite {
class Database;
}

/// One title's passages and figures in an FTS5 database of its own, so that a search never reads the
/// title. Owned by the title's content. The database is only a cache: one that is missing, stale or damaged
/// is built anew. Every member blocks, may be called from any worker thread and throws `PraxionError`.
class SearchIndex
{
public:
    /// Changes whenever titles are read in another way.
    static int version();

    using Opener = std::function<std::shared_ptr<formats::Publication>()>;

    SearchIndex(QString indexPath, QString titlePath, Opener openTitle);
    ~SearchIndex();

    void prepare();
    /// In reading order.
    QList<LXBookTextCollection::Hit> find(const SearchQuery& query, std::stop_token stop);
    QList<formats::Figure> figures();
    bool hasText();

private:
    void read(const std::function<void(sqlite::Database&)>& reader);
    bool readFromDisk(const std::function<void(sqlite::Database&)>& reader);
    bool buildOnDisk();
    void fill(sqlite::Database& database);
    QString fingerprint() const;

    const QString m_indexPath;
    const QString m_titlePath;
    const Opener m_openTitle;
    std::mutex m_mutex;
    std::unique_ptr<sqlite::Database> m_inMemory; ///< for when the disk won't take it
};
