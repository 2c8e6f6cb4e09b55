#pragma once

#include "features/study/flashcards/model/FlashcardCardViewModel.h"
#include "platform/Job.h"
#include "praxion/Book.h"
#include "praxion/Flashcards.h"
#include "state/RxViewModel.h"

/// One deck and its cards, which load when it first becomes active. Made by the deck list, once for each
/// deck, and shared by the panel and the study screen. It follows the marks that are given to its cards.
class FlashcardDeckViewModel : public RxViewModel
{
    Q_OBJECT

public:
    using Cards = QList<FlashcardCardViewModel>;

    FlashcardDeckViewModel(Flashcards flashcards, LXFlashcardDeckRecord record, BookPtr book);

    const Flashcards flashcards;
    const BookPtr book;
    const QString uuid;

    /// As last fetched: cards and marks that came since are not in its counts.
    LXFlashcardDeckRecord deck;

    Published<bool> isLoading;
    Published<bool> hasBeenReviewed;
    Published<Cards> filteredCards;

    /// Whatever the filter. None until the first load has succeeded.
    const std::optional<Cards>& cards() const { return m_cards; }
    bool isEmpty() const { return m_cards && m_cards->isEmpty(); }

    /// Joins a load that is under way. A failure is logged and changes nothing.
    Job<> load();

    /// Lasts for later loads. A card that is added or marked meanwhile is listed all the same.
    void applyConfidenceFilter(ViewByConfidenceOptions filter);

    int latestProficiencyCount(ProficiencyType type) const;

    /// Each logs a failure and throws it on. A new card comes first.
    Job<> addCard(LXFlashcardContentRecord front, LXFlashcardContentRecord back);
    Job<> updateCard(QString cardUuid, LXFlashcardContentRecord front, LXFlashcardContentRecord back);
    Job<> removeCard(QString cardUuid);

private:
    Job<> fetch();
    void changeCards(const std::function<void(Cards&)>& change);
    void changeCard(const QString& cardUuid, const std::function<void(LXFlashcardCardRecord&)>& change);
    void handleProficiencyAdded(const LXFlashcardProficiencyRecord& mark);

    std::optional<Cards> m_cards;
    ViewByConfidenceOptions m_filter = ViewByConfidenceOptions::all;
    LatestJob<> m_load;
};

using FlashcardDeckViewModelPtr = std::shared_ptr<FlashcardDeckViewModel>;
