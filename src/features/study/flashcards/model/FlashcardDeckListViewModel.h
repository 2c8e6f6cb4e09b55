#pragma once

#include "features/study/flashcards/model/FlashcardDeckViewModel.h"

/// The decks of one title. The title's child view model, shared by the panel and the menus that offer decks.
class FlashcardDeckListViewModel : public QObject
{
    Q_OBJECT

public:
    using Decks = QList<FlashcardDeckViewModelPtr>;

    /// Fetches the decks, if the title can have any.
    explicit FlashcardDeckListViewModel(BookPtr book);

    /// False for a side-loaded title, and without a sign-in.
    bool isAvailable() const { return m_flashcards.has_value(); }

    Published<bool> isLoading;
    /// When the list last arrived, as text; empty before that.
    Published<QString> lastSynced;
    /// Newest first; none until the first list has arrived. A deck keeps its model from list to list.
    Published<std::optional<Decks>> decks;

    /// Null for a deck that is not listed.
    FlashcardDeckViewModelPtr deck(const QString& uuid) const;

    /// Joins a fetch that is under way. A failure is logged and changes nothing.
    Job<> fetchDecks();

    /// Each logs a failure and throws it on, and ends with the list up to date.
    Job<FlashcardDeckViewModelPtr> addDeck(QString title);
    Job<> renameDeck(QString uuid, QString title);
    Job<> deleteDeck(QString uuid);

private:
    Job<> fetch();
    Job<> fetchAfterChange();
    FlashcardDeckViewModelPtr modelFor(const LXFlashcardDeckRecord& record) const;

    BookPtr m_book;
    std::optional<Flashcards> m_flashcards;
    LatestJob<> m_fetch;
};
