/*
 * Turns the rows that hold places in one title for one account into records, and writes changed
 * records back. Highlights and bookmarks are read as pairs of token and record, where the token is
 * the row's id; later changes find the row by that id alone. What the student edits and where a
 * place has moved to are written by separate statements, so neither overwrites the other. The last
 * place read and the edition that places hold for share one row of `title_use`, found by account
 * and title.
 */
#include "praxion/annotations/AnnotationTables.h"

#include "formats/decoder/Protocol.h"
#include "platform/sqlite/Database.h"

namespace {

// In UTC, which spares a look at the time zone's rules for each of thousands of rows.
QDateTime timeFrom(qint64 milliseconds)
{
    // Writers store `toMSecsSinceEpoch()`, which is the same number in any time zone, so a time
    // survives the round trip.
    return QDateTime::fromMSecsSinceEpoch(milliseconds, Qt::UTC);
}

} // namespace

std::vector<AnnotationTables::Highlight> AnnotationTables::highlights()
{
    std::vector<Highlight> highlights;
    for (const auto& row : m_database.query(
             "SELECT id, start_cfi, end_cfi, highlighter, selection, note, modified_ms, anchored_in, "
             "lost, around, in_file_order FROM highlights WHERE account = ? AND title = ?",
             m_account, m_title)) {
        // The indices follow the order of the columns in the SELECT, so a column added in its
        // middle shifts those after it. `brokenWord` is taken out only of the record; the row
        // keeps it until `move` writes the selection back.
        highlights.push_back({{row.get<qint32>(0)},
                              {.range = {{m_title, row.text(1)}, {m_title, row.text(2)}},
                               .highlighterGuid = row.text(3),
                               .selectionText = row.text(4).remove(formats::brokenWord),
                               .note = row.text(5),
                               .modified = timeFrom(row.integer(6)),
                               .anchoredIn = row.text(7),
                               .isLost = row.get<bool>(8),
                               .around = row.text(9),
                               .isInFileOrder = row.get<bool>(10)}});
    }
    return highlights;
}

// With a token, the row is inserted under that id, and an id already in use makes the insert fail.
// The note is not written here, nor are `isLost` and `isInFileOrder`: a note needs `update`
// afterwards, the other two `move`.
LXHighlightToken AnnotationTables::add(const HighlightRecord& record, std::optional<LXHighlightToken> token)
{
    m_database.execute("INSERT INTO highlights (id, account, title, highlighter, start_cfi, end_cfi, "
                       "selection, modified_ms, anchored_in, around) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)",
                       token ? std::optional(token->id) : std::nullopt, m_account, m_title,
                       record.highlighterGuid, record.range.startLocation.getCFI(),
                       record.range.endLocation.getCFI(), record.selectionText,
                       record.modified.toMSecsSinceEpoch(), record.anchoredIn, record.around);
    return {qint32(m_database.lastInsertId())};
}

qint32 AnnotationTables::latestHighlightId()
{
    // SQLite keeps the highest id ever given to an AUTOINCREMENT table here, even after its row is
    // deleted, so this can exceed every id in the table. Before the first insert there is no
    // entry, which gives 0.
    return m_database.value<qint32>("SELECT seq FROM sqlite_sequence WHERE name = 'highlights'").value_or(0);
}

void AnnotationTables::update(const Highlight& highlight)
{
    const auto& [token, record] = highlight;
    m_database.execute("UPDATE highlights SET highlighter = ?, note = ?, modified_ms = ? WHERE id = ?",
                       record.highlighterGuid, record.note, record.modified.toMSecsSinceEpoch(), token.id);
}

// Leaves the note, the highlighter and `modified_ms` alone, so finding a highlight again in
// another edition does not count as a change by the student.
void AnnotationTables::move(const Highlight& highlight)
{
    const auto& [token, record] = highlight;
    m_database.execute("UPDATE highlights SET start_cfi = ?, end_cfi = ?, selection = ?, anchored_in = ?, "
                       "lost = ?, around = ?, in_file_order = ? WHERE id = ?",
                       record.range.startLocation.getCFI(), record.range.endLocation.getCFI(),
                       record.selectionText, record.anchoredIn, record.isLost, record.around,
                       record.isInFileOrder, token.id);
}

void AnnotationTables::remove(LXHighlightToken token)
{
    m_database.execute("DELETE FROM highlights WHERE id = ?", token.id);
}

void AnnotationTables::keepDraft(LXHighlightToken token, const QString& typed)
{
    // Without the DELETE, clearing the text would leave an empty draft behind. REPLACE keeps one
    // draft for each highlight, provided that `highlight` is unique in the table.
    if (typed.isEmpty())
        m_database.execute("DELETE FROM highlight_drafts WHERE highlight = ?", token.id);
    else
        m_database.execute("REPLACE INTO highlight_drafts VALUES (?, ?)", token.id, typed);
}

std::vector<AnnotationTables::Bookmark> AnnotationTables::bookmarks()
{
    std::vector<Bookmark> bookmarks;
    for (const auto& row :
         m_database.query("SELECT id, cfi, marked_ms, around FROM bookmarks WHERE account = ? AND title = ?",
                          m_account, m_title)) {
        bookmarks.push_back(
            {{row.get<qint32>(0)}, {{m_title, row.text(1)}, timeFrom(row.integer(2)), row.text(3)}});
    }
    return bookmarks;
}

// `around` is not stored here; it reaches the row through `move`.
LXBookmarkToken AnnotationTables::add(const BookmarkRecord& record)
{
    m_database.execute("INSERT INTO bookmarks (account, title, cfi, marked_ms) VALUES (?, ?, ?, ?)",
                       m_account, m_title, record.location.getCFI(), record.marked.toMSecsSinceEpoch());
    return {qint32(m_database.lastInsertId())};
}

void AnnotationTables::move(const std::vector<Bookmark>& bookmarks)
{
    // One may take the place that another is about to leave.
    for (const auto& [token, record] : bookmarks)
        m_database.execute("UPDATE bookmarks SET cfi = id WHERE id = ?", token.id);
    // With 1 going from A to B and 2 from B to C, writing B straight away would replace row 2,
    // which still held B. The first loop prevents this by parking each row on its own id, which no
    // other row shares. If both really end at B, the later one in the list stays. Between the
    // loops `cfi` holds no place, so both must take effect together.
    for (const auto& [token, record] : bookmarks)
        m_database.execute("UPDATE OR REPLACE bookmarks SET cfi = ?, around = ? WHERE id = ?",
                           record.location.getCFI(), record.around, token.id);
}

void AnnotationTables::remove(LXBookmarkToken token)
{
    m_database.execute("DELETE FROM bookmarks WHERE id = ?", token.id);
}

std::optional<LastPlace> AnnotationTables::lastPlace()
{
    // `setPlacesVersion` can create a row without a last place, hence the check for NULL. The loop
    // returns at the first row.
    for (const auto& row : m_database.query("SELECT last_cfi, last_around FROM title_use "
                                            "WHERE account = ? AND title = ? AND last_cfi IS NOT NULL",
                                            m_account, m_title))
        return LastPlace{LXBookLocation(m_title, row.text(0)).cfi(), row.text(1)};
    return std::nullopt;
}

void AnnotationTables::moveLastPlace(const formats::Cfi& former, const LastPlace& present)
{
    // `former` is compared as text within the UPDATE itself. Once another place has been stored,
    // no row matches and nothing changes.
    m_database.execute("UPDATE title_use SET last_cfi = ?, last_around = ? "
                       "WHERE account = ? AND title = ? AND last_cfi = ?",
                       present.place.toString(), present.around, m_account, m_title, former.toString());
}

QString AnnotationTables::placesVersion()
{
    return m_database
        .value<QString>("SELECT places_in FROM title_use WHERE account = ? AND title = ?", m_account, m_title)
        .value_or(QString());
}

// Creates the row if the title has none yet; otherwise only `places_in` changes and the last place
// stays. The numbered parameters let `version` be bound once and used twice.
void AnnotationTables::setPlacesVersion(const QString& version)
{
    m_database.execute("INSERT INTO title_use (account, title, places_in) VALUES (?1, ?2, ?3) "
                       "ON CONFLICT DO UPDATE SET places_in = ?3",
                       m_account, m_title, version);
}
