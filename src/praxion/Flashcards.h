#pragma once

#include "platform/Task.h"
#include "praxion/LXFlashcardRecords.h"

#include <memory>

class Account;

/// An account's decks, cards and marks, which are kept on the device: a cheap handle. A change is in the
/// store before its call returns. The tasks fail with `PraxionError`, also for a uuid that is not the
/// account's.
class Flashcards
{
public:
    explicit Flashcards(std::shared_ptr<Account> account) : m_account(std::move(account)) {}

    /// Newest first, without their cards.
    Task<QList<LXFlashcardDeckRecord>> getDeckList(QString lxbid) const;
    Task<LXFlashcardDeckRecord> getDeck(QString uuid) const;
    Task<LXFlashcardDeckRecord> addDeck(QString title, QString lxbid) const;
    Task<LXFlashcardDeckRecord> updateDeck(QString uuid, QString title) const;
    /// With its cards and their marks.
    Task<> removeDeck(QString uuid) const;

    Task<LXFlashcardCardRecord> addCard(QString deckUuid, LXFlashcardContentRecord front,
                                        LXFlashcardContentRecord back) const;
    /// The card keeps its place and its marks.
    Task<LXFlashcardCardRecord> updateCard(QString uuid, LXFlashcardContentRecord front,
                                           LXFlashcardContentRecord back) const;
    Task<> removeCard(QString uuid) const;

    /// Keeps the card that is open in its deck, new if it has no uuid, in case the program is killed: the
    /// next run saves it. Saving any card of the deck drops it, and so does a blank one.
    bool keepDraft(const LXFlashcardCardRecord& card) const;

    Task<LXFlashcardProficiencyRecord> addProficiency(QString cardUuid, qint32 level) const;

private:
    template <class Work>
    auto inTransaction(Work work) const;

    std::shared_ptr<Account> m_account;
};
