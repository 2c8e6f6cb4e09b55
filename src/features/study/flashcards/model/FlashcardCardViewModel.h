#pragma once

#include "features/study/flashcards/model/Proficiency.h"

/// One saved card, as its deck lists it. A cheap value.
struct FlashcardCardViewModel
{
    LXFlashcardCardRecord card;

    ProficiencyType currentProficiency() const { return proficiencyType(card); }

    bool operator==(const FlashcardCardViewModel&) const = default;
};
