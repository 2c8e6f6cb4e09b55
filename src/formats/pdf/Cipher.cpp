#include "formats/pdf/Cipher.h"

#include "formats/pdf/LetterMatch.h"

#include <algorithm>

namespace formats {
namespace {

/// Each word as one unit, with its length in place of a character, and the place of its first letter.
std::vector<LetterUnit> wordsOf(const std::vector<LetterUnit>& units, const auto& isSameWord)
{
    std::vector<LetterUnit> words;
    for (size_t at = 0; at < units.size(); ++at) {
        if (at == 0 || !isSameWord(units[at - 1], units[at]))
            words.push_back({.source = int(at)});
        ++words.back().character;
    }
    return words;
}

/// How often each letter seems to have each number.
using Tally = std::map<char32_t, std::map<char32_t, int>>;

/// From the words that are as long on both sides. They count for more if those beside them are, too.
Tally tallyOfWords(const std::vector<LetterUnit>& text, const std::vector<LetterUnit>& letters)
{
    const auto mine = wordsOf(text, [](const LetterUnit& letter, const LetterUnit& next) {
        return next.source == letter.source + 1;
    });
    const auto theirs = wordsOf(letters, standTogether);
    const std::vector<int> shared = sharedUnits(mine, theirs);
    Tally tally;
    const auto followEachOther = [&](size_t word) {
        return word > 0 && word < shared.size() && shared[word] == shared[word - 1] + 1;
    };
    for (size_t word = 0; word < shared.size(); ++word) {
        const int weight = 1 + (followEachOther(word) ? 4 : 0) + (followEachOther(word + 1) ? 4 : 0);
        for (int at = 0; shared[word] >= 0 && at < int(mine[word].character); ++at)
            tally[letters[theirs[shared[word]].source + at].character]
                 [text[mine[word].source + at].character] += weight;
    }
    return tally;
}

Tally tallyOfPartners(const std::vector<LetterUnit>& text, const std::vector<LetterUnit>& letters,
                      const std::vector<LetterUnit>& enciphered)
{
    const LetterPartners partners = partnersOf(text, enciphered);
    Tally tally;
    for (size_t at = 0; at < partners.size(); ++at) {
        if (partners[at].size() == 1)
            ++tally[letters[partners[at].data() - enciphered.data()].character][text[at].character];
    }
    return tally;
}

/// Where two letters seem to have the same number, it is that of the one which has it more often, and seldom
/// others.
std::vector<LetterUnit> encipheredBy(const Tally& tally, std::vector<LetterUnit> letters)
{
    struct Owner
    {
        char32_t letter = 0;
        double certainty = 0;
    };
    std::map<char32_t, Owner> owners;
    std::map<char32_t, char32_t> numbers;
    for (const auto& [letter, counts] : tally) {
        int total = 0;
        for (const auto& [number, count] : counts)
            total += count;
        const auto [number, count] =
            *std::ranges::max_element(counts, {}, [](const auto& each) { return each.second; });
        numbers[letter] = number;
        if (const double certainty = double(count) * count / total; certainty > owners[number].certainty)
            owners[number] = {letter, certainty};
    }
    for (LetterUnit& letter : letters) {
        const char32_t number = numbers[letter.character];
        letter.character = owners[number].letter == letter.character ? number : QChar::ReplacementCharacter;
    }
    return letters;
}

} // namespace

std::vector<LetterUnit> enciphered(const std::vector<LetterUnit>& text,
                                   const std::vector<LetterUnit>& letters)
{
    const auto first = encipheredBy(tallyOfWords(text, letters), letters);
    return encipheredBy(tallyOfPartners(text, letters, first), letters);
}

} // namespace formats
