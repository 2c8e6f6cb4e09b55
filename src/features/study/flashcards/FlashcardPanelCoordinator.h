#pragma once

#include "core/AnalyticsEvent.h"
#include "features/study/common/DraftTimer.h"
#include "features/study/figures/model/FigureListViewModel.h"
#include "features/study/flashcards/FlashcardEdits.h"
#include "features/study/flashcards/model/FlashcardDeckListViewModel.h"

class BookViewModel;

/// A card that waits for its deck to be opened, or made.
struct PendingFlashcardData
{
    /// Empty for the newest deck.
    QString deckUuid;
    LXFlashcardContentRecord front;
};

/// What a reader's flashcards tab shows, and all that can be done in it. It has no views: they follow its
/// state, and it outlives them. One name or card is edited at a time, and while that lasts nothing here
/// leaves the page or starts another edit.
class FlashcardPanelCoordinator : public QObject
{
    Q_OBJECT

public:
    FlashcardPanelCoordinator(BookViewModel& title, std::function<LXBookLocation()> lastLocation);

    const BookPtr book;
    FlashcardDeckListViewModel& flashcardDeckListViewModel;
    /// Loads when a deck is first opened.
    FigureListViewModel& figureListViewModel;
    /// Where the student is reading.
    const std::function<LXBookLocation()> lastLocation;

    /// Null while the decks are listed.
    Published<FlashcardDeckViewModelPtr> openedDeck;

    /// Whether one of the two edits is set.
    Published<bool> inEditMode;
    Published<FlashcardDeckEdit> deckEdit;
    Published<FlashcardCardEdit> cardEdit;

    void showDeckList();
    void refreshDeckList();
    /// A deck without cards opens with a new one.
    Job<> selectDeck(FlashcardDeckViewModelPtr deck);
    Job<> deleteDeck(FlashcardDeckViewModelPtr deck);
    void studyDeck(const FlashcardDeckViewModelPtr& deck);

    /// A card in the open deck, or else a deck.
    void addNewItem();
    void editDeckName(const FlashcardDeckViewModel& deck);
    void editCard(const LXFlashcardCardRecord& card);
    Job<> deleteCard(QString uuid);

    /// Ends the edit once it is stored. Otherwise it goes on, and says what is wrong.
    void saveEdit();
    /// Whether `cancelEdit` would lose something that the student has written, or put on a card, also on one
    /// that waits for its deck's name.
    bool hasUnsavedText() const;
    void cancelEdit();
    /// For an edit that is in the way: stores what there is, and drops one that has nothing in it.
    void finishEdit();
    /// Why the edit could not be stored; empty if it could, or there is none.
    QString editError() const;

    /// Opens the card's deck with the card in the editor, as soon as there is such a deck and no other edit.
    void queueCard(const PendingFlashcardData& card);

    /// Reports it for the title.
    void log(AnalyticsEvent event) const;

signals:
    void reviewWanted(const FlashcardDeckViewModelPtr& deck);
    /// Cards are changing, or the studied deck is gone: the title's study window, if it has one, must close.
    void reviewOutdated();
    /// The keyboard belongs in the open editor.
    void editorWanted();

private:
    void followDecks();
    void placePendingCard();
    void startCardIfNeeded();
    void setEdit(FlashcardDeckEdit deck, FlashcardCardEdit card);
    void endEdit();
    Job<> saveDeck(FlashcardDeckEdit edit);
    Job<> addEarlierCards(FlashcardDeckViewModelPtr deck);
    Job<> saveCard(FlashcardCardEdit edit);
    bool keepDraft(const LXFlashcardCardRecord& card) const;
    LXFlashcardCardRecord typedCard() const;
    LXFlashcardContentRecord withAltText(LXFlashcardContentRecord side) const;

    std::optional<PendingFlashcardData> m_pending;
    /// Of cards that were chosen before that one, while their first deck is being named.
    QList<LXFlashcardContentRecord> m_earlierFronts;
    QString m_deckBeingReviewed;
    /// The deck list's counts are out of date.
    bool m_cardsEdited = false;
    LatestJob<> m_save;
    DraftTimer m_drafting;
};
