#pragma once

#include "features/study/review/FlashcardCardReviewViewModel.h"

class FlashcardDeckViewModel;

/// One pass through a deck: which cards, in which order, and where the student is. Marks that are given on
/// the way don't change the list. Owned by the study screen.
class FlashcardDeckReviewViewModel
{
public:
    /// Takes the cards as `deck` has last loaded them.
    FlashcardDeckReviewViewModel(const FlashcardDeckViewModel& deck, ReviewType type);

    int reviewCount() const { return int(m_cards.size()); }
    int cardIndex() const { return m_index; }

    /// There must be a card.
    FlashcardCardReviewViewModel& currentReviewedFlashcard() const { return *m_cards.at(m_index); }

    /// False, and nothing changes, if there is no such card.
    bool setCurrentCard(int index);

    /// Both go back to the first card.
    void shuffle();
    void repeatReview() { m_index = 0; }

private:
    std::vector<std::unique_ptr<FlashcardCardReviewViewModel>> m_cards;
    int m_index = 0;
};
