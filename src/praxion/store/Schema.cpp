/*
 * Holds the SQL steps that build the store, and the code that puts its rows in order at opening.
 * Store::open hands the steps and adoptOrphans to sqlite::openOrSalvage, then runs adoptDrafts on
 * the database that it gets. Much of the bookkeeping is done by triggers: changes to a shared
 * highlighter or its highlights add rows to unsent_changes, and saving a changed note or a card
 * deletes its draft. Code that writes to these tables therefore needs to do neither itself, but a
 * new column that followers should hear of needs a trigger of its own.
 */
#include "praxion/store/Schema.h"

#include <QCoreApplication>

namespace {

// Nothing refers to `titles`: what a student did with a title outlives its licence and its file.
constexpr sqlite::Sql migrations[] = {R"(
    CREATE TABLE device (anonymous_guid TEXT NOT NULL);

    CREATE TABLE entities (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        parent INTEGER REFERENCES entities ON DELETE CASCADE,
        name TEXT NOT NULL,
        UNIQUE (parent, name));
    INSERT INTO entities (id, name) VALUES (1, '');

    CREATE TABLE attributes (
        entity INTEGER NOT NULL REFERENCES entities ON DELETE CASCADE,
        key TEXT NOT NULL,
        type INTEGER NOT NULL,
        value,
        PRIMARY KEY (entity, key)) WITHOUT ROWID;

    CREATE TABLE accounts (
        id INTEGER PRIMARY KEY,
        guid TEXT NOT NULL UNIQUE,
        record BLOB NOT NULL,
        signed_in_at_service TEXT,
        active_highlighter TEXT);

    CREATE TABLE titles (
        account INTEGER NOT NULL REFERENCES accounts,
        id TEXT NOT NULL,
        record BLOB NOT NULL,
        side_loaded INTEGER NOT NULL,
        added_rank INTEGER NOT NULL,
        PRIMARY KEY (account, id));

    CREATE TABLE title_use (
        account INTEGER NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        favorite INTEGER NOT NULL DEFAULT 0,
        opened_rank INTEGER NOT NULL DEFAULT 0,
        last_cfi TEXT,
        PRIMARY KEY (account, title)) WITHOUT ROWID;

    CREATE TABLE recent_searches (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account INTEGER NOT NULL REFERENCES accounts,
        list TEXT NOT NULL,
        query TEXT NOT NULL,
        UNIQUE (account, list, query));

    CREATE TABLE highlighters (
        position INTEGER PRIMARY KEY,
        guid TEXT NOT NULL UNIQUE,
        account INTEGER NOT NULL REFERENCES accounts,
        label TEXT NOT NULL,
        color INTEGER NOT NULL,
        shared INTEGER NOT NULL,
        published_by TEXT);

    CREATE TABLE highlights (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account INTEGER NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        highlighter TEXT NOT NULL REFERENCES highlighters (guid) ON DELETE CASCADE,
        start_cfi TEXT NOT NULL,
        end_cfi TEXT NOT NULL,
        selection TEXT NOT NULL,
        note TEXT NOT NULL DEFAULT '',
        modified_ms INTEGER NOT NULL);
    CREATE INDEX highlights_of_title ON highlights (account, title);

    CREATE TABLE bookmarks (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account INTEGER NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        cfi TEXT NOT NULL,
        marked_ms INTEGER NOT NULL,
        UNIQUE (account, title, cfi));
)",
                                      R"(
    -- The version of the title that the place holds for, and whether the words were not found in it.
    ALTER TABLE highlights ADD COLUMN anchored_in TEXT NOT NULL DEFAULT '';
    ALTER TABLE highlights ADD COLUMN lost INTEGER NOT NULL DEFAULT 0;

    -- Its owner's id of a followed highlight.
    ALTER TABLE highlights ADD COLUMN source_id INTEGER;
    CREATE UNIQUE INDEX highlights_of_highlighter ON highlights (highlighter, source_id);

    -- What the service has yet to hear of public highlighters, noted along with each change.
    CREATE TABLE unsent_changes (
        id INTEGER PRIMARY KEY AUTOINCREMENT,
        account INTEGER NOT NULL,
        highlighter TEXT NOT NULL);
    INSERT INTO unsent_changes SELECT NULL, account, guid FROM highlighters WHERE shared;

    CREATE TRIGGER highlighter_added AFTER INSERT ON highlighters WHEN new.shared BEGIN
        INSERT INTO unsent_changes VALUES (NULL, new.account, new.guid);
    END;
    CREATE TRIGGER highlighter_changed AFTER UPDATE ON highlighters WHEN old.shared OR new.shared BEGIN
        INSERT INTO unsent_changes VALUES (NULL, new.account, new.guid);
    END;
    CREATE TRIGGER highlighter_deleted AFTER DELETE ON highlighters WHEN old.shared BEGIN
        INSERT INTO unsent_changes VALUES (NULL, old.account, old.guid);
    END;
    CREATE TRIGGER highlight_added AFTER INSERT ON highlights BEGIN
        INSERT INTO unsent_changes SELECT NULL, account, guid FROM highlighters
            WHERE shared AND guid = new.highlighter;
    END;
    CREATE TRIGGER highlight_changed AFTER UPDATE OF highlighter, note ON highlights BEGIN
        INSERT INTO unsent_changes SELECT NULL, account, guid FROM highlighters
            WHERE shared AND guid IN (old.highlighter, new.highlighter);
    END;
    CREATE TRIGGER highlight_deleted AFTER DELETE ON highlights BEGIN
        INSERT INTO unsent_changes SELECT NULL, account, guid FROM highlighters
            WHERE shared AND guid = old.highlighter;
    END;
)",
                                      R"(
    CREATE TABLE flashcard_decks (
        id INTEGER PRIMARY KEY,
        uuid TEXT NOT NULL UNIQUE,
        account INTEGER NOT NULL REFERENCES accounts,
        title TEXT NOT NULL,
        name TEXT NOT NULL,
        created_ms INTEGER NOT NULL);
    CREATE INDEX flashcard_decks_of_title ON flashcard_decks (account, title);

    CREATE TABLE flashcards (
        id INTEGER PRIMARY KEY,
        uuid TEXT NOT NULL UNIQUE,
        deck INTEGER NOT NULL REFERENCES flashcard_decks ON DELETE CASCADE,
        front_kind INTEGER NOT NULL,
        front_value TEXT NOT NULL,
        front_metadata BLOB,
        back_kind INTEGER NOT NULL,
        back_value TEXT NOT NULL,
        back_metadata BLOB);
    CREATE INDEX flashcards_of_deck ON flashcards (deck);

    CREATE TABLE flashcard_marks (
        id INTEGER PRIMARY KEY,
        uuid TEXT NOT NULL,
        card INTEGER NOT NULL REFERENCES flashcards ON DELETE CASCADE,
        level INTEGER NOT NULL,
        marked_ms INTEGER NOT NULL);
    CREATE INDEX flashcard_marks_of_card ON flashcard_marks (card);
)",
                                      R"(
    -- Where its owner has a followed highlight; NULL in a row from before this was kept.
    ALTER TABLE highlights ADD COLUMN source_place TEXT;
)",
                                      R"(
    -- What has been typed into a note that is open.
    CREATE TABLE highlight_drafts (
        highlight INTEGER PRIMARY KEY REFERENCES highlights ON DELETE CASCADE,
        note TEXT NOT NULL);
)",
                                      R"(
    -- The card that is open in a deck: a new one, or a newer version of one that the deck has.
    CREATE TABLE flashcard_drafts (
        deck INTEGER PRIMARY KEY REFERENCES flashcard_decks ON DELETE CASCADE,
        uuid TEXT NOT NULL,
        front_kind INTEGER NOT NULL,
        front_value TEXT NOT NULL,
        front_metadata BLOB,
        back_kind INTEGER NOT NULL,
        back_value TEXT NOT NULL,
        back_metadata BLOB);

    -- Whatever is saved is newer than its draft.
    CREATE TRIGGER note_saved AFTER UPDATE OF note ON highlights WHEN new.note <> old.note BEGIN
        DELETE FROM highlight_drafts WHERE highlight = new.id;
    END;
    CREATE TRIGGER flashcard_added AFTER INSERT ON flashcards BEGIN
        DELETE FROM flashcard_drafts WHERE deck = new.deck;
    END;
    CREATE TRIGGER flashcard_changed AFTER UPDATE ON flashcards BEGIN
        DELETE FROM flashcard_drafts WHERE deck = new.deck;
    END;
)",
                                      R"(
    -- Which part of a page that is wider than the view was in its middle.
    ALTER TABLE title_use ADD COLUMN last_middle REAL NOT NULL DEFAULT 0.5;
)",
                                      R"(
    -- What is written around a place, by which it is found in another edition; empty until it is looked up.
    ALTER TABLE highlights ADD COLUMN around TEXT NOT NULL DEFAULT '';
    ALTER TABLE bookmarks ADD COLUMN around TEXT NOT NULL DEFAULT '';
    ALTER TABLE title_use ADD COLUMN last_around TEXT NOT NULL DEFAULT '';

    -- The version of the title that its bookmarks and its last place hold for; empty if that is not known.
    ALTER TABLE title_use ADD COLUMN places_in TEXT NOT NULL DEFAULT '';

    -- They were looked for near their places only.
    UPDATE highlights SET anchored_in = '' WHERE lost;

    -- Followers may have another edition.
    CREATE TRIGGER highlight_described AFTER UPDATE OF around ON highlights
        WHEN new.around <> old.around BEGIN
        INSERT INTO unsent_changes SELECT NULL, account, guid FROM highlighters
            WHERE shared AND guid = new.highlighter;
    END;
)",
                                      R"(
    -- Some in Hebrew and Arabic PDFs end at a point that is read with another letter now. Whatever has nothing
    -- noted around it is looked at when its title is opened.
    UPDATE highlights SET around = '' WHERE selection GLOB '*[א-ۿ]*';
)",
                                      R"(
    -- Whether the place and the words are from when a PDF was read in the order of its file.
    ALTER TABLE highlights ADD COLUMN in_file_order INTEGER NOT NULL DEFAULT 0;
    UPDATE highlights SET in_file_order = 1 WHERE around = '';
)",
                                      R"(
    -- What a followed highlight says in its owner's edition. In one's own, it may say something else.
    ALTER TABLE highlights ADD COLUMN source_text TEXT;
    UPDATE highlights SET source_text = selection WHERE source_id IS NOT NULL;

    -- Followers see what a new edition has corrected.
    CREATE TRIGGER highlight_corrected AFTER UPDATE OF selection ON highlights
        WHEN new.selection <> old.selection BEGIN
        INSERT INTO unsent_changes SELECT NULL, account, guid FROM highlighters
            WHERE shared AND guid = new.highlighter;
    END;
)"};

} // namespace

// The order of the steps matters, as later ones work on what earlier ones left. The eighth adds
// `around`, the ninth empties it for highlights with Hebrew or Arabic letters, and the tenth marks
// each highlight where it is empty as in_file_order. Triggers from earlier steps are in force
// meanwhile: where the ninth step empties a filled `around`, highlight_described queues the
// highlighter if it is shared. In the unique index on highlighter and source_id, SQLite treats
// NULLs as distinct, so a highlighter can have many highlights without a source_id.
std::span<const sqlite::Sql> storeMigrations()
{
    // The span points at the static array, so it stays valid for as long as the program runs.
    return migrations;
}

// The first stem found anywhere in the table's name decides, so the order of the list matters.
// "highlighters" contains both "highlighter" and "highlight", and would be called notes if the
// shorter stem came first. "flashcard_decks" already matches "card", and "title_use" matches
// "title". Tables that match no stem, such as "attributes" and "entities", are called settings. A
// new table needs a stem here unless one of these suits it.
QString contentsOfTable(const QString& table)
{
    // QT_TRANSLATE_NOOP only marks the words for the translators. This list is built once, so the
    // translation itself is looked up at each call, in the language that is installed then.
    static constexpr std::pair<QLatin1String, const char*> names[] = {
        {QLatin1String("highlighter"), QT_TRANSLATE_NOOP("Store", "highlighters")},
        {QLatin1String("highlight"), QT_TRANSLATE_NOOP("Store", "highlights and notes")},
        {QLatin1String("bookmark"), QT_TRANSLATE_NOOP("Store", "bookmarks")},
        {QLatin1String("card"), QT_TRANSLATE_NOOP("Store", "flashcards")},
        {QLatin1String("deck"), QT_TRANSLATE_NOOP("Store", "flashcards")},
        {QLatin1String("search"), QT_TRANSLATE_NOOP("Store", "recent searches")},
        {QLatin1String("title"), QT_TRANSLATE_NOOP("Store", "library entries")},
        {QLatin1String("account"), QT_TRANSLATE_NOOP("Store", "sign-ins")}};
    for (const auto& [stem, name] : names) {
        if (table.contains(stem))
            return QCoreApplication::translate("Store", name);
    }
    return QCoreApplication::translate("Store", "settings");
}

// Notes come first, then cards, and each kind gets rid of its drafts in its own way. Store::open
// runs this through Store::write, as one transaction, so a draft is not deleted unless its text is
// saved along with it. With no drafts, none of the statements changes a row.
void adoptDrafts(sqlite::Database& database)
{
    // The update fires the triggers on `note`: highlight_changed queues the highlighter if it is
    // shared, and note_saved deletes the draft if the text differs.
    database.execute(R"(
        UPDATE highlights SET note = draft.note, modified_ms = ?
        FROM highlight_drafts AS draft WHERE draft.highlight = highlights.id)",
                     QDateTime::currentMSecsSinceEpoch());
    // A draft that equals the saved note is still there, because note_saved fires only when the
    // text changes. Without this it would be adopted again at each opening, with a new modified_ms
    // each time.
    database.execute("DELETE FROM highlight_drafts");
    // `SELECT *` relies on flashcard_drafts having its columns in just the order of the list above
    // it; a column added there must be added here too. SQLite needs the `WHERE true` to tell the
    // upsert's ON from that of a join. A draft with a new uuid becomes a new card, and one with a
    // known uuid overwrites both sides of that card, which keeps its id and so its marks. No
    // DELETE follows, because flashcard_added and flashcard_changed remove the drafts of the deck.
    database.execute(R"(
        INSERT INTO flashcards (deck, uuid, front_kind, front_value, front_metadata, back_kind, back_value,
                                back_metadata)
        SELECT * FROM flashcard_drafts WHERE true
        ON CONFLICT (uuid) DO UPDATE SET
            front_kind = excluded.front_kind, front_value = excluded.front_value,
            front_metadata = excluded.front_metadata, back_kind = excluded.back_kind,
            back_value = excluded.back_value, back_metadata = excluded.back_metadata)");
}

// Rebuilds missing parent rows from the indexes of the damaged file, which may still be readable
// where the table is not. An SQLite index entry holds the indexed columns and then the row's id,
// and the number passed along is that of the indexed columns. Ids are kept, since other rows refer
// to them. Each insert ignores conflicts, so a row that was salvaged whole wins over its
// makeshift. Accounts come before the decks and highlighters that refer to them. The index names
// are part of the schema: renaming an index or reordering UNIQUE constraints there means a change
// here.
void adoptOrphans(const sqlite::DamagedFile& damaged, sqlite::Database& salvaged)
{
    // The index on (parent, name) with the id covers all three columns of the table, so an entity
    // comes back complete and its attributes belong to it again.
    for (const auto& [_, entity] : damaged.entriesOf("sqlite_autoindex_entities_1", 2)) {
        salvaged.execute("INSERT OR IGNORE INTO entities (parent, name, id) VALUES (?, ?, ?)", entity[0],
                         entity[1], entity[2]);
    }
    // The index has only the guid and the id, so the record stays empty. An entry ("g", 3) gives
    // back account 3, and titles and highlights of account 3 have their owner again.
    for (const auto& [_, account] : damaged.entriesOf("sqlite_autoindex_accounts_1", 1)) {
        salvaged.execute("INSERT OR IGNORE INTO accounts (guid, id, record) VALUES (?, ?, '')", account[0],
                         account[1]);
    }
    const QString recovered = QCoreApplication::translate("Store", "Recovered");
    for (const auto& [_, deck] : damaged.entriesOf("flashcard_decks_of_title", 2)) {
        // Only decks that still have cards return, so an empty one stays lost. The index knows the
        // account, the title and the id; the rest is made up: a common name, 16 random bytes as 32
        // hex digits for the uuid, and 0 for the time. An entry (1, "t", 5) brings back deck 5 if
        // a flashcard still names deck 5.
        salvaged.execute("INSERT OR IGNORE INTO flashcard_decks (account, title, id, name, uuid, created_ms) "
                         "SELECT ?1, ?2, ?3, ?4, lower(hex(randomblob(16))), 0 "
                         "WHERE EXISTS (SELECT 1 FROM flashcards WHERE deck = ?3)",
                         deck[0], deck[1], deck[2], recovered);
    }
    // Highlights name both their highlighter and its account, so no index is needed here. A guid
    // that exists is skipped through its UNIQUE constraint. The new ones are not shared, so
    // highlighter_added does not queue them for the service, and SQLite gives them a position,
    // since none is named.
    salvaged.execute(R"(
        INSERT OR IGNORE INTO highlighters (guid, account, label, color, shared)
        SELECT DISTINCT highlighter, account, ?, 0, 0 FROM highlights)",
                     recovered);
}
