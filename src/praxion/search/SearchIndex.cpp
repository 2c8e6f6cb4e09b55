/*
 * Keeps a title's passages and figures in an SQLite file and answers searches from it. The queries
 * go through `read`, which under a lock tries the file, builds it if it is missing or stale and
 * tries again, and at last fills a database in memory that serves from then on. A fingerprint
 * stored in the file tells whether it still fits the title. `find` lets FTS5 choose passages, then
 * locates the matches in their original text and cuts excerpts around them. A reader may be run
 * more than once for one query, so it must not build on what an earlier run left.
 */
#include "praxion/search/SearchIndex.h"

#include "formats/Publication.h"
#include "platform/OutsideWait.h"
#include "platform/sqlite/Database.h"
#include "praxion/PraxionError.h"
#include "praxion/search/SearchQuery.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QTemporaryFile>
#include <QThreadPool>

#include <cstdio>
#include <future>
#include <queue>

namespace {

using Hit = LXBookTextCollection::Hit;

/// Raise it whenever the tables, the folding or the extraction of text change.
constexpr int indexVersion = 51;

constexpr int leadLength = 220;
// Counted from the excerpt's start; a match that ends farther on extends it.
constexpr int excerptLength = 440;
/// Of an excerpt, from its match on, that a row of results has room for.
constexpr int lengthInSight = 70;
// Checked between passages, so the hits of the last one may go beyond it.
constexpr qsizetype mostHits = 100'000;

// The words arrive folded and parted by spaces, so the plainest tokenizer leaves them as they are.
constexpr sqlite::Sql schema = R"(
    CREATE TABLE source (fingerprint TEXT NOT NULL);
    CREATE TABLE passage (id INTEGER PRIMARY KEY, text TEXT NOT NULL, positions BLOB NOT NULL);
    CREATE VIRTUAL TABLE passage_words USING fts5(words, content = '', columnsize = 0, tokenize = 'ascii');
    CREATE TABLE figure (id INTEGER PRIMARY KEY, cfi TEXT, path TEXT, title TEXT, body TEXT, alt TEXT);
)";

PraxionError indexingFailed()
{
    return PraxionError::taskFailed(
        LXTaskErrorDomainEnum::Content, PraxionError::Unreadable,
        QCoreApplication::translate("SearchIndex", "The title can't be searched."));
}

void addSection(sqlite::Database& database, const formats::SectionContent& section)
{
    for (const formats::Passage& passage : section.passages) {
        database.execute("INSERT INTO passage (text, positions) VALUES (?, ?)", passage.text,
                         passage.positions.toBytes());
        // Sharing the rowid is what leads `find` from a word back to its passage, as the FTS5
        // table keeps no text. No other insert may come between these two.
        database.execute("INSERT INTO passage_words (rowid, words) VALUES (?, ?)", database.lastInsertId(),
                         SearchQuery::wordsToIndex(passage.text));
    }
    for (const formats::Figure& figure : section.figures) {
        database.execute("INSERT INTO figure (cfi, path, title, body, alt) VALUES (?, ?, ?, ?, ?)",
                         figure.location.toString(), figure.imagePath, figure.captionTitle,
                         figure.captionBody, figure.altText);
    }
}

/// Several threads read the next sections while earlier ones are added.
void addSections(sqlite::Database& database, const std::shared_ptr<formats::Publication>& title)
{
    // Declared before the queue and so destroyed after it. If an error leaves this function, the
    // pool's destructor still waits for the reads already started.
    QThreadPool threads;
    threads.setMaxThreadCount(title->prepareForManyThreads());
    std::queue<std::future<formats::SectionContent>> sections;
    // Starts reading the next section, if there is one. The queue holds the futures in the order
    // of the sections, so passages are stored in reading order whichever thread ends first.
    auto readOn = [&, next = 0]() mutable {
        if (next >= title->sectionCount())
            return;
        // Shared because a `packaged_task` can't be copied, as a function given to the pool may
        // have to be. What the task throws comes out of `get` below.
        const auto reading =
            std::make_shared<std::packaged_task<formats::SectionContent()>>([title, index = next++] {
                // Quitting waits for the workers.
                return QCoreApplication::closingDown() ? throw indexingFailed() : title->readSection(index);
            });
        sections.push(reading->get_future());
        threads.start([reading] { (*reading)(); });
    };
    // With 4 threads, 8 sections are being read or wait to be added. Each one taken starts one
    // more, which bounds the memory used by a long title.
    for (int ahead = 0; ahead < 2 * threads.maxThreadCount(); ++ahead)
        readOn();
    for (; !sections.empty(); sections.pop()) {
        const formats::SectionContent section = [&] {
            const OutsideWait wait;
            return sections.front().get();
        }();
        // Before the adding, so that the threads have work while the database is written.
        readOn();
        addSection(database, section);
    }
}

/// The text around `match`, beginning no earlier than `earliest`, and cut between words where there are any.
/// Of a word that is longer than an excerpt, the start has to do.
TextSpan excerptAround(QStringView text, TextSpan match, int earliest)
{
    // Otherwise a very long match would stretch the excerpt without limit.
    match.end = std::min(match.end, match.start + excerptLength);
    // For a match at 1000 to 1010 this gives 780. If the first space after that is at 784, the
    // excerpt starts at 785. Without a space `indexOf` gives -1, and the added 1 leaves the start
    // where it was.
    int start = std::max(earliest, match.start - leadLength);
    if (start > 0)
        start += int(text.sliced(start, match.start - start).indexOf(u' ')) + 1;
    // A cut inside a surrogate pair would leave half a character, so the start moves past it.
    if (text[start].isLowSurrogate())
        ++start;

    // The lower bound keeps the whole match in. From 785 this gives 1225, or the end of a shorter
    // text.
    int end = std::clamp(start + excerptLength, match.end, int(text.size()));
    if (end < text.size()) {
        // Only the part after the match is searched for a space, so the cut can't fall within the
        // match.
        if (const auto space = text.sliced(match.end, end - match.end).lastIndexOf(u' '); space >= 0)
            end = match.end + int(space);
        if (text[end].isLowSurrogate())
            --end;
    }
    return {start, end};
}

void addHits(QList<Hit>& hits, const formats::Passage& passage, const SearchQuery& query)
{
    int endOfSight = 0;
    int endOfLastMatch = 0;
    for (const TextSpan match : query.findIn(passage.text)) {
        // A match that the previous row already shows gets none of its own. After one at 100,
        // sight ends at 170 at the latest: a match at 120 to 125 is skipped, and one at 168 to 174
        // gets a row.
        if (match.end > endOfSight) {
            const TextSpan excerpt = excerptAround(passage.text, match, endOfLastMatch);
            endOfSight = std::min(excerpt.end, match.start + lengthInSight);
            hits.append({passage.text.sliced(excerpt.start, excerpt.end - excerpt.start),
                         passage.positions.rangeOf(match.start, match.end)});
        }
        // Moves on for skipped matches too, so the next excerpt doesn't repeat them.
        endOfLastMatch = match.end;
    }
}

} // namespace

int SearchIndex::version()
{
    return indexVersion;
}

SearchIndex::SearchIndex(QString indexPath, QString titlePath, Opener openTitle)
    : m_indexPath(std::move(indexPath)), m_titlePath(std::move(titlePath)), m_openTitle(std::move(openTitle))
{}

SearchIndex::~SearchIndex() = default;

void SearchIndex::prepare()
{
    // Reading nothing is enough to have the index built where it is needed.
    read([](sqlite::Database&) {});
}

QList<Hit> SearchIndex::find(const SearchQuery& query, std::stop_token stop)
{
    QList<Hit> hits;
    if (query.isEmpty() || stop.stop_requested())
        return hits;
    read([&](sqlite::Database& database) {
        // An attempt that failed midway may have left hits here.
        hits.clear();
        // The ids rise in reading order, which FTS5 by itself doesn't promise for the result.
        for (const auto& row : database.query("SELECT text, positions FROM passage WHERE id IN "
                                              "(SELECT rowid FROM passage_words(?)) ORDER BY id",
                                              query.matchExpression())) {
            if (stop.stop_requested() || hits.size() >= mostHits)
                break;
            addHits(hits, {row.text(0), formats::PositionMap::fromBytes(row.blob(1))}, query);
        }
    });
    return hits;
}

QList<formats::Figure> SearchIndex::figures()
{
    QList<formats::Figure> figures;
    read([&](sqlite::Database& database) {
        figures.clear();
        for (const auto& row : database.query("SELECT cfi, path, title, body, alt FROM figure ORDER BY id")) {
            // A figure whose location can't be parsed is kept, with an empty one.
            figures.append({formats::Cfi::parse(row.text(0)).value_or(formats::Cfi()), row.text(1),
                            row.text(2), row.text(3), row.text(4)});
        }
    });
    return figures;
}

bool SearchIndex::hasText()
{
    bool hasText = false;
    read([&](sqlite::Database& database) {
        hasText = database.value<bool>("SELECT 1 FROM passage LIMIT 1").value_or(false);
    });
    return hasText;
}

void SearchIndex::read(const std::function<void(sqlite::Database&)>& reader)
try {
    // Held during building as well, so threads that come meanwhile wait for that index instead of
    // building their own. The mutex isn't recursive: a reader must not call another query of this
    // object.
    const std::scoped_lock lock(m_mutex);
    if (!m_inMemory) {
        // Only database errors make these give false. A title that can't be read throws a
        // `FormatError` past them, and no attempt in memory follows.
        if (readFromDisk(reader) || (buildOnDisk() && readFromDisk(reader)))
            return;
        auto database = std::make_unique<sqlite::Database>(":memory:");
        fill(*database);
        // Set only after the filling succeeded, so a partly filled database is never kept.
        m_inMemory = std::move(database);
    }
    reader(*m_inMemory);
} catch (const sqlite::Error&) {
    throw indexingFailed();
} catch (const formats::FormatError&) {
    throw indexingFailed();
}

// The file is opened each time, or a search of a large library would run out of descriptors.
bool SearchIndex::readFromDisk(const std::function<void(sqlite::Database&)>& reader)
try {
    if (!QFile::exists(m_indexPath))
        return false;
    sqlite::Database database(m_indexPath);
    // An index without a stored fingerprint gives no value, which counts as different too.
    if (database.value<QString>("SELECT fingerprint FROM source") != fingerprint())
        return false;
    // A database error in the reader also ends in the handler below, so damage found midway leads
    // to a new index.
    reader(database);
    return true;
} catch (const sqlite::Error&) {
    return false;
}

// Built aside and moved into place, so that no one ever finds half an index.
bool SearchIndex::buildOnDisk()
try {
    QFileInfo(m_indexPath).dir().mkpath(".");
    // In the same folder, so that the rename stays within one file system and replaces the old
    // index in one step. A draft that isn't moved is deleted at the end of this function.
    QTemporaryFile draft(m_indexPath + ".XXXXXX");
    if (m_indexPath.isEmpty() || !draft.open())
        return false;
    {
        // The block closes the database before its file is renamed.
        sqlite::Database database(draft.fileName());
        // Little of what was written is read again, so a small cache does.
        database.executeScript(
            "PRAGMA journal_mode = OFF; PRAGMA synchronous = OFF; PRAGMA cache_size = -256");
        // Filled without a journal, since a broken draft is simply dropped. The WAL mode set
        // afterwards is stored in the file and holds for later connections.
        fill(database);
        database.executeScript("PRAGMA journal_mode = WAL");
    }
    // A title that was removed meanwhile must not leave an index behind.
    return QFile::exists(m_titlePath)
           && std::rename(QFile::encodeName(draft.fileName()), QFile::encodeName(m_indexPath)) == 0;
} catch (const sqlite::Error&) {
    return false;
}

void SearchIndex::fill(sqlite::Database& database)
{
    // Taken before the title is opened. If the file changes during the reading, the index carries
    // the old fingerprint and is rebuilt at the next use.
    const QString source = fingerprint();
    const std::shared_ptr<formats::Publication> title = m_openTitle();
    database.transaction([&] {
        database.executeScript(schema);
        addSections(database, title);
        database.execute("INSERT INTO source VALUES (?)", source);
    });
}

// The index version comes first, so raising it makes every stored index stale. The time is that of
// the metadata, which on Unix also moves when a file is replaced by one with an older modification
// time.
QString SearchIndex::fingerprint() const
{
    const QFileInfo file(m_titlePath);
    return QString("%1 %2 %3")
        .arg(indexVersion)
        .arg(file.size())
        .arg(file.metadataChangeTime().toMSecsSinceEpoch());
}
