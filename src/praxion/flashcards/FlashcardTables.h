#pragma once

#include "praxion/LXFlashcardRecords.h"

#include <QCoreApplication>

namespace sqlite {
class Database;
struct Sql;
} // namespace sqlite

/// One account's rows in the flashcard tables, as records. Made for one piece of work on the store. A deck
/// or card that the account does not have throws `PraxionError`.
class FlashcardTables
{
    Q_DECLARE_TR_FUNCTIONS(FlashcardTables)

public:
    FlashcardTables(sqlite::Database& database, qint64 account) : m_database(database), m_account(account) {}

    QList<LXFlashcardDeckRecord> decks(const QString& lxbid);
    LXFlashcardDeckRecord deckWithCards(const QString& uuid);
    LXFlashcardDeckRecord addDeck(const QString& title, const QString& lxbid);
    LXFlashcardDeckRecord renameDeck(const QString& uuid, const QString& title);
    void removeDeck(const QString& uuid);

    LXFlashcardCardRecord addCard(const QString& deckUuid, const LXFlashcardContentRecord& front,
                                  const LXFlashcardContentRecord& back);
    LXFlashcardCardRecord updateCard(const QString& uuid, const LXFlashcardContentRecord& front,
                                     const LXFlashcardContentRecord& back);
    void removeCard(const QString& uuid);
    void keepDraft(const LXFlashcardCardRecord& card);

    /// The pictures on a title's cards, and where they are in a new edition.
    QStringList pictures(const QString& lxbid);
    void movePictures(const QString& lxbid, const QHash<QString, QString>& newPaths);

    LXFlashcardProficiencyRecord addMark(const QString& cardUuid, qint32 level);

private:
    struct CardRow
    {
        qint64 id;
        QString deckUuid;
    };

    void insert(sqlite::Sql statement, const LXFlashcardCardRecord& card);
    qint64 deckId(const QString& uuid);
    CardRow cardRow(const QString& uuid);
    LXFlashcardDeckRecord deck(qint64 id);

    sqlite::Database& m_database;
    qint64 m_account;
};
