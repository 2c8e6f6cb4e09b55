#pragma once

#include "formats/SectionText.h"

namespace formats {

/// A word, or what stands between two.
struct WordSegment : TextExtent
{
    bool isWord = false;
};

/// The whole of `text`. Where a script has no blanks, as in Japanese and Thai, a dictionary parts the words.
std::vector<WordSegment> wordSegmentsOf(QStringView text);

} // namespace formats
