/*
 * Gives each card that passes the chosen filter a review of its own and moves an index through
 * that list. The list is filled once; shuffling changes its order but not its content.
 */
#include "features/study/review/FlashcardDeckReviewViewModel.h"

#include "features/study/flashcards/model/FlashcardDeckViewModel.h"

#include <QRandomGenerator>

FlashcardDeckReviewViewModel::FlashcardDeckReviewViewModel(const FlashcardDeckViewModel& deck,
                                                           ReviewType type)
{
    for (const LXFlashcardCardRecord& card : deck.deck.cards) {
        // The cast relies on both enumerations using the same values for the same choices.
        if (passesFilter(card, ViewByConfidenceOptions(type)))
            m_cards.push_back(std::make_unique<FlashcardCardReviewViewModel>(deck.flashcards, card));
    }
}

bool FlashcardDeckReviewViewModel::setCurrentCard(int index)
{
    if (index < 0 || index >= reviewCount())
        return false;
    m_index = index;
    return true;
}

void FlashcardDeckReviewViewModel::shuffle()
{
    // Only the pointers change places, so a reference to a card's review stays valid.
    std::ranges::shuffle(m_cards, *QRandomGenerator::global());
    repeatReview();
}
