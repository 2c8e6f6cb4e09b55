#pragma once

#include "formats/pdf/PageLetters.h"

namespace formats {

/// The numbers of items that are drawn after their formulas, as `PageLetters::lateNumbers`.
std::vector<TextExtent> lateNumbersOn(const PageLetters& page);

/// Keeps the numbers of items out of their formulas for as long as it lives.
class WithoutNumbers
{
public:
    WithoutNumbers(std::vector<Letter>& letters, const std::vector<TextExtent>& numbers);
    ~WithoutNumbers();
    Q_DISABLE_COPY_MOVE(WithoutNumbers)

private:
    std::vector<Letter>& m_letters;
    std::vector<std::pair<int, Letter>> m_taken;
};

} // namespace formats
