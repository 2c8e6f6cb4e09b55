#pragma once

#include <QString>

namespace formats {

/// Soft hyphens (a PDF's come as U+0002 or U+FFFE), joiners and byte order marks.
inline bool isInvisible(char16_t unit)
{
    return unit < 0x09 || unit == 0xAD || unit == 0x200B || unit == 0x2060 || unit == 0xFEFF
           || unit == 0xFFFE;
}

inline bool isVisible(QChar character)
{
    return !character.isSpace() && !isInvisible(character.unicode());
}

/// Such as "ﬁ".
inline bool isLigature(QChar character)
{
    return character >= QChar(0xFB00) && character <= QChar(0xFB04);
}

/// Cuts source text into the stretches that can be copied as they stand: words with single spaces
/// between them. `onRun` gets each with its index, and `onGap` is called for any other white space.
template <class OnRun, class OnGap>
void forEachVisibleRun(QStringView text, OnRun onRun, OnGap onGap)
{
    const char16_t* units = text.utf16();
    const int size = int(text.size());
    const auto isVisibleAt = [&](int at) {
        const char16_t unit = units[at];
        return (unit > u' ' && unit < 0x7F) || !(isInvisible(unit) || QChar::isSpace(unit));
    };
    for (int at = 0; at < size;) {
        if (!isVisibleAt(at)) {
            if (!isInvisible(units[at++]))
                onGap();
            continue;
        }
        int end = at;
        while (end < size
               && (isVisibleAt(end) || (units[end] == u' ' && end + 1 < size && isVisibleAt(end + 1))))
            ++end;
        onRun(text.sliced(at, end - at), at);
        at = end;
    }
}

} // namespace formats
