#pragma once

#include "platform/NotificationCenter.h"
#include "praxion/LXFlashcardRecords.h"

/// How well the student says they know a card. The values are the levels that the engine stores.
enum class ProficiencyType { unknown = -1, iKnowIt = 100, iDontKnowIt = 0 };

/// Which of a deck's cards are listed. `iDontKnowIt` takes in those that were never marked.
enum class ViewByConfidenceOptions { all = 0, iDontKnowIt = 1, iKnowIt = 2 };

/// Which of a deck's cards are studied: those that the filter of the same value keeps.
enum class ReviewType { all = 0, weak = 1 };

/// Posted by whoever has stored a mark, with its record.
inline constexpr NotificationName<LXFlashcardProficiencyRecord> proficiencyAddedNotification{
    QLatin1String("ProficiencyAddedNotification")};

/// The card's latest mark.
ProficiencyType proficiencyType(const LXFlashcardCardRecord& card);

bool passesFilter(const LXFlashcardCardRecord& card, ViewByConfidenceOptions filter);
