#pragma once

#include <QString>

#include <vector>

namespace formats {

/// For each letter of a text its partner in another, or -1: those of phrases that both have, in the same
/// order. However much only one of them has between, it finds the way, since it goes by where each phrase
/// comes first.
std::vector<int> sharedPhrases(const QString& text, const QString& other);

} // namespace formats
