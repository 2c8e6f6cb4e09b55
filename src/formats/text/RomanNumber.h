#pragma once

#include <QString>

#include <utility>

namespace formats {

/// In small letters; empty for what the Romans could not write.
inline QString romanNumber(long long number)
{
    constexpr std::pair<int, const char*> numerals[] = {
        {1000, "m"}, {900, "cm"}, {500, "d"}, {400, "cd"}, {100, "c"}, {90, "xc"}, {50, "l"},
        {40, "xl"},  {10, "x"},   {9, "ix"},  {5, "v"},    {4, "iv"},  {1, "i"}};
    QString roman;
    for (const auto& [value, numeral] : numerals) {
        for (; number >= value; number -= value)
            roman += numeral;
    }
    return roman;
}

} // namespace formats
