#pragma once

#include "features/study/flashcards/model/Proficiency.h"
#include "platform/Job.h"
#include "praxion/Flashcards.h"

/// One card under review, which stores the student's answers. Owned by the deck's review.
class FlashcardCardReviewViewModel : public QObject
{
public:
    FlashcardCardReviewViewModel(Flashcards flashcards, LXFlashcardCardRecord card);

    const LXFlashcardCardRecord& card() const { return m_card; }
    ProficiencyType proficiencyType() const { return ::proficiencyType(m_card); }

    /// The card has the mark once that is stored. Throws if it could not be.
    Job<> markProficiency(ProficiencyType type);

private:
    const Flashcards m_flashcards;
    LXFlashcardCardRecord m_card;
};
