#pragma once

#include "formats/pdf/LetterUnits.h"

#include <span>

namespace formats {

/// What each unit of one side is on the other: nothing, the same letter, or the parts of a ligature.
using LetterPartners = std::vector<std::span<const LetterUnit>>;

LetterPartners partnersOf(const std::vector<LetterUnit>& mine, const std::vector<LetterUnit>& theirs);
/// Where letters run leftward, the two have them in different orders. `runs` has the one that each of
/// `theirs` was drawn in.
LetterPartners partnersInAnyOrder(const std::vector<LetterUnit>& mine, const std::vector<LetterUnit>& theirs,
                                  const std::vector<int>& runs);

/// For each of `mine` its partner among `theirs`, or -1: the longest sequence that both have. None at all if
/// the two have little in common.
std::vector<int> sharedUnits(const std::vector<LetterUnit>& mine, const std::vector<LetterUnit>& theirs);

} // namespace formats
