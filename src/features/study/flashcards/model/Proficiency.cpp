/*
 * Reads a card's state from the first of its marks, and decides from that whether a filter keeps
 * it.
 */
#include "features/study/flashcards/model/Proficiency.h"

ProficiencyType proficiencyType(const LXFlashcardCardRecord& card)
{
    if (card.proficiencies.isEmpty())
        return ProficiencyType::unknown;
    const auto type = ProficiencyType(card.proficiencies.first().level);
    // Any other stored level, such as 50, counts as unknown.
    const bool isAnswer = type == ProficiencyType::iKnowIt || type == ProficiencyType::iDontKnowIt;
    return isAnswer ? type : ProficiencyType::unknown;
}

bool passesFilter(const LXFlashcardCardRecord& card, ViewByConfidenceOptions filter)
{
    const bool isKnown = proficiencyType(card) == ProficiencyType::iKnowIt;
    // An unmarked card gives false == false under `iDontKnowIt` and is kept; under `iKnowIt`,
    // false == true leaves it out.
    return filter == ViewByConfidenceOptions::all || isKnown == (filter == ViewByConfidenceOptions::iKnowIt);
}
