/*
 * Keeps one account's flashcard decks, cards, drafts and marks in SQLite and turns rows into
 * records. Uuids from callers go through `deckId` or `cardRow`, which check the account and throw
 * if there is no match; later statements can then use the row id alone. `deck` builds the summary
 * that the deck methods answer with, and `sideAt` and `marksIn` read the parts of a card. In the
 * deck table the column `title` holds the lxbid, and `name` holds what the records call the title.
 */
#include "praxion/flashcards/FlashcardTables.h"

#include "formats/decoder/Protocol.h"
#include "platform/sqlite/Database.h"
#include "praxion/PraxionError.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <QUuid>

// Row ids give the order: they grow even when the clock is set back.

namespace {

QString newUuid()
{
    return QUuid::createUuid().toString(QUuid::WithoutBraces);
}

QDateTime dateAt(const sqlite::Statement& row, int column)
{
    return QDateTime::fromMSecsSinceEpoch(row.integer(column), Qt::UTC);
}

PraxionError notFound(const QString& message)
{
    return PraxionError::taskFailed(LXTaskErrorDomainEnum::Storage, PraxionError::NotFound, message);
}

/// As a JSON object; none for a side that has no metadata.
std::optional<QByteArray> storedMetadata(const LXFlashcardContentRecord& side)
{
    // Stored as NULL, which `sideAt` reads back as an empty map.
    if (side.metadata.isEmpty())
        return std::nullopt;
    // JSON keys have to be strings, so key 3 is written as "3" and `sideAt` turns it back with
    // `toInt`.
    QJsonObject object;
    for (const auto [key, text] : side.metadata.asKeyValueRange())
        object.insert(QString::number(key), text);
    return QJsonDocument(object).toJson(QJsonDocument::Compact);
}

/// From the kind, value and metadata that begin at `column`.
LXFlashcardContentRecord sideAt(const sqlite::Statement& row, int column)
{
    // Reads three columns in a row: kind, value, metadata. Every occurrence of `brokenWord` is
    // taken out of the value on reading, while the stored row keeps it.
    LXFlashcardContentRecord side{row.get<LXFlashcardContentKindEnum>(column),
                                  row.text(column + 1).remove(formats::brokenWord)};
    if (row.isNull(column + 2))
        return side;
    const QJsonObject metadata = QJsonDocument::fromJson(row.blob(column + 2)).object();
    for (auto entry = metadata.begin(); entry != metadata.end(); ++entry)
        side.metadata.insert(entry.key().toInt(), entry->toString());
    return side;
}

/// From rows of the mark's uuid, its card's uuid, its level and its time.
QList<LXFlashcardProficiencyRecord> marksIn(sqlite::Statement rows, const QString& deckUuid)
{
    // The rows carry no deck uuid, so the caller passes it. Their order is kept, and callers sort
    // by descending id to put the newest mark first.
    QList<LXFlashcardProficiencyRecord> marks;
    for (const auto& row : rows)
        marks.append({row.text(0), deckUuid, row.text(1), row.get<qint32>(2), dateAt(row, 3)});
    return marks;
}

} // namespace

QList<LXFlashcardDeckRecord> FlashcardTables::decks(const QString& lxbid)
{
    QList<LXFlashcardDeckRecord> records;
    for (const qint64 id : m_database.column<qint64>(
             "SELECT id FROM flashcard_decks WHERE account = ? AND title = ? ORDER BY id DESC", m_account,
             lxbid))
        records.append(deck(id));
    return records;
}

LXFlashcardDeckRecord FlashcardTables::deckWithCards(const QString& uuid)
{
    // Throws for an unknown deck before anything is read. The queries below rely on this check and
    // filter by row id only.
    const qint64 id = deckId(uuid);
    // One query fetches the marks of the whole deck, grouped here by card uuid, so that the loop
    // over the cards needs no query of its own for each card.
    QHash<QString, QList<LXFlashcardProficiencyRecord>> marksOfCard;
    for (const auto& mark :
         marksIn(m_database.query("SELECT m.uuid, c.uuid, level, marked_ms "
                                  "FROM flashcard_marks m JOIN flashcards c ON c.id = card "
                                  "WHERE deck = ? ORDER BY m.id DESC",
                                  id),
                 uuid))
        marksOfCard[mark.cardUuid].append(mark);

    LXFlashcardDeckRecord record = deck(id);
    for (const auto& row :
         m_database.query("SELECT uuid, front_kind, front_value, front_metadata, back_kind, back_value, "
                          "back_metadata FROM flashcards WHERE deck = ? ORDER BY id DESC",
                          id)) {
        const QString card = row.text(0);
        // Columns 1 to 3 are the front and 4 to 6 the back. `take` moves the marks out of the
        // hash, and gives an empty list for a card without marks.
        record.cards.append({card, uuid, sideAt(row, 1), sideAt(row, 4), marksOfCard.take(card)});
    }
    return record;
}

LXFlashcardDeckRecord FlashcardTables::addDeck(const QString& title, const QString& lxbid)
{
    // Mind the crossed names: the argument `lxbid` goes into the column `title`, and the argument
    // `title` into `name`.
    m_database.execute(
        "INSERT INTO flashcard_decks (uuid, account, title, name, created_ms) VALUES (?, ?, ?, ?, ?)",
        newUuid(), m_account, lxbid, title, QDateTime::currentMSecsSinceEpoch());
    // Has to follow the insert directly, since another insert on this connection would change the
    // id.
    return deck(m_database.lastInsertId());
}

LXFlashcardDeckRecord FlashcardTables::renameDeck(const QString& uuid, const QString& title)
{
    // The account is checked here, which is why the update needs only the id.
    const qint64 id = deckId(uuid);
    m_database.execute("UPDATE flashcard_decks SET name = ? WHERE id = ?", title, id);
    return deck(id);
}

void FlashcardTables::removeDeck(const QString& uuid)
{
    m_database.execute("DELETE FROM flashcard_decks WHERE id = ?", deckId(uuid));
}

LXFlashcardCardRecord FlashcardTables::addCard(const QString& deckUuid, const LXFlashcardContentRecord& front,
                                               const LXFlashcardContentRecord& back)
{
    // The record is built first so that its new uuid is both stored and returned. `insert` throws
    // if the deck is gone, so a card is returned only once it has been written.
    const LXFlashcardCardRecord card{newUuid(), deckUuid, front, back};
    insert("INSERT INTO flashcards (deck, uuid, front_kind, front_value, front_metadata, back_kind, "
           "back_value, back_metadata) VALUES (?, ?, ?, ?, ?, ?, ?, ?)",
           card);
    return card;
}

LXFlashcardCardRecord FlashcardTables::updateCard(const QString& uuid, const LXFlashcardContentRecord& front,
                                                  const LXFlashcardContentRecord& back)
{
    // Gives the row id for the update and the deck's uuid for the returned record, and throws if
    // the card is not this account's.
    const auto [id, deckUuid] = cardRow(uuid);
    m_database.execute("UPDATE flashcards SET front_kind = ?, front_value = ?, front_metadata = ?, "
                       "back_kind = ?, back_value = ?, back_metadata = ? WHERE id = ?",
                       front.kind, front.value, storedMetadata(front), back.kind, back.value,
                       storedMetadata(back), id);
    // `marksIn` expects the card's uuid as its second column. Here it is the same for all rows, so
    // it is bound as a constant instead of being joined in.
    return {
        uuid, deckUuid, front, back,
        marksIn(m_database.query(
                    "SELECT uuid, ?, level, marked_ms FROM flashcard_marks WHERE card = ? ORDER BY id DESC",
                    uuid, id),
                deckUuid)};
}

void FlashcardTables::removeCard(const QString& uuid)
{
    m_database.execute("DELETE FROM flashcards WHERE id = ?", cardRow(uuid).id);
}

void FlashcardTables::keepDraft(const LXFlashcardCardRecord& card)
{
    // A draft with nothing on it is not stored; it clears what the deck had as its draft.
    if (card.isBlank()) {
        m_database.execute("DELETE FROM flashcard_drafts WHERE deck = ?", deckId(card.deckUuid));
    } else {
        // The argument is const, so a copy receives the uuid. A draft that already has one keeps
        // it.
        LXFlashcardCardRecord named = card;
        if (named.uuid.isEmpty())
            named.uuid = newUuid();
        // No columns are named, so the table's own column order must match the order in which
        // `insert` binds its values.
        insert("REPLACE INTO flashcard_drafts VALUES (?, ?, ?, ?, ?, ?, ?, ?)", named);
    }
}

QStringList FlashcardTables::pictures(const QString& lxbid)
{
    constexpr auto image = LXFlashcardContentKindEnum::Image;
    // UNION drops duplicates, so a picture used on both sides or on several cards is listed once.
    // The numbered parameters let both halves share three bound values.
    return m_database.column<QString>(
        "SELECT front_value FROM flashcards JOIN flashcard_decks d ON d.id = deck "
        "WHERE account = ?1 AND title = ?2 AND front_kind = ?3 "
        "UNION SELECT back_value FROM flashcards JOIN flashcard_decks d ON d.id = deck "
        "WHERE account = ?1 AND title = ?2 AND back_kind = ?3",
        m_account, lxbid, image);
}

void FlashcardTables::movePictures(const QString& lxbid, const QHash<QString, QString>& newPaths)
{
    if (newPaths.isEmpty())
        return;
    // Each side is looked up once, so moves do not chain: with a→b and b→c, a card showing a ends
    // up at b, not c. A path without an entry falls back to itself.
    const auto move = [&](LXFlashcardContentRecord& side) {
        if (side.isImage())
            side.value = newPaths.value(side.value, side.value);
    };
    for (const LXFlashcardDeckRecord& deck : decks(lxbid)) {
        for (LXFlashcardCardRecord card : deckWithCards(deck.uuid).cards) {
            // Kept for the comparison below, so that only cards with a changed path are written.
            const LXFlashcardCardRecord former = card;
            move(card.front);
            move(card.back);
            if (card != former)
                updateCard(card.uuid, card.front, card.back);
        }
    }
}

LXFlashcardProficiencyRecord FlashcardTables::addMark(const QString& cardUuid, qint32 level)
{
    const auto [id, deckUuid] = cardRow(cardUuid);
    // The time is taken once, so the stored milliseconds and the returned record agree.
    const LXFlashcardProficiencyRecord mark{newUuid(), deckUuid, cardUuid, level,
                                            QDateTime::currentDateTimeUtc()};
    m_database.execute("INSERT INTO flashcard_marks (uuid, card, level, marked_ms) VALUES (?, ?, ?, ?)",
                       mark.uuid, id, level, mark.markedDate.toMSecsSinceEpoch());
    return mark;
}

void FlashcardTables::insert(sqlite::Sql statement, const LXFlashcardCardRecord& card)
{
    // Binds eight values in a fixed order: deck id, card uuid, then kind, value and metadata of
    // the front and of the back. A statement passed in must have its placeholders in that order.
    m_database.execute(statement, deckId(card.deckUuid), card.uuid, card.front.kind, card.front.value,
                       storedMetadata(card.front), card.back.kind, card.back.value,
                       storedMetadata(card.back));
}

qint64 FlashcardTables::deckId(const QString& uuid)
{
    // A deck of another account gives no row here, and so is reported just like one that was
    // deleted.
    if (const auto id = m_database.value<qint64>(
            "SELECT id FROM flashcard_decks WHERE uuid = ? AND account = ?", uuid, m_account))
        return *id;
    throw notFound(tr("The deck no longer exists."));
}

FlashcardTables::CardRow FlashcardTables::cardRow(const QString& uuid)
{
    // The query takes the account from the deck, so the join is what confines cards to this
    // account.
    auto row = m_database.query("SELECT c.id, d.uuid FROM flashcards c JOIN flashcard_decks d ON d.id = deck "
                                "WHERE c.uuid = ? AND account = ?",
                                uuid, m_account);
    if (!row.step())
        throw notFound(tr("The card no longer exists."));
    return {row.integer(0), row.text(1)};
}

LXFlashcardDeckRecord FlashcardTables::deck(qint64 id)
{
    // Does not check the account itself. Callers pass an id that comes from an account-bound
    // lookup or from their own insert, which is also why the result of `step` is not looked at.
    auto row = m_database.query("SELECT uuid, name, created_ms, title, "
                                "(SELECT count(*) FROM flashcards WHERE deck = d.id) "
                                "FROM flashcard_decks d WHERE id = ?",
                                id);
    row.step();
    LXFlashcardDeckRecord record{.uuid = row.text(0),
                                 .title = row.text(1),
                                 .createdAt = dateAt(row, 2),
                                 .lxbid = row.text(3),
                                 .cardCount = row.get<int>(4)};
    // Picks for each card the mark with the highest id: of marks 4 and 9, only 9 is listed. The
    // inner join leaves out cards that were never marked. The highest id is the latest mark even
    // if the clock went back.
    record.latestProficiencies =
        marksIn(m_database.query("SELECT m.uuid, c.uuid, level, marked_ms FROM flashcards c "
                                 "JOIN flashcard_marks m "
                                 "ON m.id = (SELECT max(id) FROM flashcard_marks WHERE card = c.id) "
                                 "WHERE deck = ? ORDER BY m.id DESC",
                                 id),
                record.uuid);
    return record;
}
