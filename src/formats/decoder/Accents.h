#pragma once

#include <QString>

namespace formats {

class PageText;

/// Puts accents on their letters where a page draws each as a glyph of its own, as TeX's older fonts have
/// them: "Poincar´e" becomes "Poincaré". Stored places count in this text, so an accent leaves an invisible
/// character behind.
QString withAccentsOnLetters(const PageText& page);

} // namespace formats
