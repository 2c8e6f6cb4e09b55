/*
 * Runs each flashcard call against the account's store, through a `FlashcardTables` made for that
 * call with the account's id. Changes go through `inTransaction`, the two getters read without a
 * transaction, and `keepDraft` has its own way into the store. The store work runs without a
 * `co_await`, and what it throws reaches the caller through the task.
 */
#include "praxion/Flashcards.h"

#include "praxion/account/Account.h"
#include "praxion/flashcards/FlashcardTables.h"

// Hands `work` the tables inside one transaction and returns its result, which may be void. `work`
// runs before this returns, so the callers' lambdas can capture their parameters by reference. The
// return type is deduced, so this definition must stay above its callers and can't be called from
// another source file.
template <class Work>
auto Flashcards::inTransaction(Work work) const
{
    const AccountContext& account = m_account->context();
    return account.store().readOrThrow([&](sqlite::Database& database) {
        return database.transaction([&] { return work(FlashcardTables(database, account.id())); });
    });
}

Task<QList<LXFlashcardDeckRecord>> Flashcards::getDeckList(QString lxbid) const
{
    // The reference stays good because nothing here suspends while it is in use.
    const AccountContext& account = m_account->context();
    co_return account.store().readOrThrow(
        [&](sqlite::Database& database) { return FlashcardTables(database, account.id()).decks(lxbid); });
}

Task<LXFlashcardDeckRecord> Flashcards::getDeck(QString uuid) const
{
    const AccountContext& account = m_account->context();
    co_return account.store().readOrThrow([&](sqlite::Database& database) {
        return FlashcardTables(database, account.id()).deckWithCards(uuid);
    });
}

Task<LXFlashcardDeckRecord> Flashcards::addDeck(QString title, QString lxbid) const
{
    co_return inTransaction([&](FlashcardTables tables) { return tables.addDeck(title, lxbid); });
}

Task<LXFlashcardDeckRecord> Flashcards::updateDeck(QString uuid, QString title) const
{
    co_return inTransaction([&](FlashcardTables tables) { return tables.renameDeck(uuid, title); });
}

Task<> Flashcards::removeDeck(QString uuid) const
{
    co_return inTransaction([&](FlashcardTables tables) { tables.removeDeck(uuid); });
}

Task<LXFlashcardCardRecord> Flashcards::addCard(QString deckUuid, LXFlashcardContentRecord front,
                                                LXFlashcardContentRecord back) const
{
    co_return inTransaction([&](FlashcardTables tables) { return tables.addCard(deckUuid, front, back); });
}

Task<LXFlashcardCardRecord> Flashcards::updateCard(QString uuid, LXFlashcardContentRecord front,
                                                   LXFlashcardContentRecord back) const
{
    co_return inTransaction([&](FlashcardTables tables) { return tables.updateCard(uuid, front, back); });
}

Task<> Flashcards::removeCard(QString uuid) const
{
    co_return inTransaction([&](FlashcardTables tables) { tables.removeCard(uuid); });
}

// Not a task: it has finished when it returns, which suits a caller that may be about to end, and
// the result comes from `writeDraft` rather than `readOrThrow`.
bool Flashcards::keepDraft(const LXFlashcardCardRecord& card) const
{
    const AccountContext& account = m_account->context();
    return account.store().writeDraft(
        [&](sqlite::Database& database) { FlashcardTables(database, account.id()).keepDraft(card); });
}

Task<LXFlashcardProficiencyRecord> Flashcards::addProficiency(QString cardUuid, qint32 level) const
{
    co_return inTransaction([&](FlashcardTables tables) { return tables.addMark(cardUuid, level); });
}
