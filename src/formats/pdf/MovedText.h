#pragma once

#include <string>
#include <vector>

namespace formats {

/// For each character of `mine` its partner among `theirs`, or -1: for two texts that have the same ones in
/// another order. So it is where letters run leftward: programs store them as they are read, as they look, or
/// as a mixture, points before their letter or after it, and brackets either way round.
/// `runs` tells for each of `theirs` in which of the stretches that make up `mine` it stands; -1 if in none.
std::vector<int> partnersOfMoved(const std::u32string& mine, const std::u32string& theirs,
                                 const std::vector<int>& runs);

} // namespace formats
