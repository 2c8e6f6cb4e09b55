#include "formats/pdf/formulas/LateNumbers.h"

#include "formats/pdf/letters/UprightLetters.h"

#include <QRegularExpression>

#include <algorithm>

namespace formats {
namespace {

/// Whether the number of an item stands right before what is drawn before it.
bool isLate(const PageLetters& page, TextExtent number)
{
    constexpr double highest = 0.95; // as a root's sign that hangs from its bar, in sizes of the type
    constexpr double leastPitch = 1.15, widestGap = 2;
    const Letter &first = page.letters[number.start], &last = page.letters[number.end - 1];
    const auto wayTo = [&](int at) { return std::abs(page.letters[at].foot - last.foot) / last.size; };
    const auto gapTo = [&](int at) { return (page.letters[at].box.left() - last.box.right()) / last.size; };
    const auto isBehind = [&](int at) {
        return at >= 0 && wayTo(at) < highest && page.letters[at].box.center().x() > last.box.right();
    };
    double gap = widestGap;
    int before = nextSeen(page, number.start, -1);
    for (; isBehind(before); before = nextSeen(page, before, -1))
        gap = std::min(gap, gapTo(before));
    const bool isBelowBar = // and no number, but a letter
        before >= 0 && wayTo(before) < leastPitch
        && first.box.left() - page.letters[before].box.right() < last.size;
    return gap < widestGap && !isBelowBar;
}

} // namespace

std::vector<TextExtent> lateNumbersOn(const PageLetters& page)
{
    static const QRegularExpression number( // and no "V" or "X", which mostly are letters
        R"((?<!\S)(\(?(\d{1,3}|[A-Za-z]|[ivxIVX]{1,4})[.)]|I{1,3}|I[VX]|VI{1,3})(?!\S))");
    std::vector<TextExtent> found;
    if (std::ranges::any_of(page.text, runsLeftward)) // whose letters come in another order
        return found;
    for (const auto& match : number.globalMatch(page.text)) {
        const TextExtent extent{int(match.capturedStart()), int(match.capturedEnd())};
        if (isSeen(page, extent.end - 1) && isLate(page, extent))
            found.push_back(extent);
    }
    return found;
}

WithoutNumbers::WithoutNumbers(std::vector<Letter>& letters, const std::vector<TextExtent>& numbers)
    : m_letters(letters)
{
    for (const TextExtent number : numbers) {
        for (int at = number.start; at < number.end; ++at)
            m_taken.emplace_back(at, std::exchange(letters[at], {}));
    }
}

WithoutNumbers::~WithoutNumbers()
{
    for (const auto& [at, letter] : m_taken)
        m_letters[at] = letter;
}

} // namespace formats
