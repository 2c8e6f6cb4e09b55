#include "formats/text/WordBreaks.h"

#include <unicode/ubrk.h>

#include <memory>

namespace formats {

std::vector<WordSegment> wordSegmentsOf(QStringView text)
{
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UBreakIterator, decltype(&ubrk_close)> breaks(
        ubrk_open(UBRK_WORD, "", text.utf16(), int(text.size()), &error), ubrk_close);
    if (U_FAILURE(error))
        return {{{0, int(text.size())}, true}};
    std::vector<WordSegment> segments;
    for (int start = ubrk_first(breaks.get()), end = 0; (end = ubrk_next(breaks.get())) != UBRK_DONE;
         start = end)
        segments.push_back({{start, end}, ubrk_getRuleStatus(breaks.get()) >= UBRK_WORD_NONE_LIMIT});
    return segments;
}

} // namespace formats
