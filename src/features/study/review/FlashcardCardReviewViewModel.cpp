/*
 * Stores an answer first, and only then puts the stored mark at the head of the card's own list
 * and posts it to the rest of the program, so a failure leaves the card as it was.
 */
#include "features/study/review/FlashcardCardReviewViewModel.h"

#include "features/study/flashcards/model/LoggingFailure.h"

FlashcardCardReviewViewModel::FlashcardCardReviewViewModel(Flashcards flashcards, LXFlashcardCardRecord card)
    : m_flashcards(std::move(flashcards)), m_card(std::move(card))
{}

Job<> FlashcardCardReviewViewModel::markProficiency(ProficiencyType type)
{
    const LXFlashcardProficiencyRecord mark = co_await loggingFailure(
        "=== Unexpected error status:", m_flashcards.addProficiency(m_card.uuid, qint32(type)));
    m_card.proficiencies.prepend(mark);
    NotificationCenter::shared().post(proficiencyAddedNotification, mark);
}
