#include "formats/pdf/letters/SharedPhrases.h"

#include <QHash>

#include <algorithm>

namespace formats {
namespace {

constexpr int phraseLength = 8;

struct Phrase
{
    int place;
    int partner; ///< its place in the other text
};

QHash<QStringView, int> firstPlaces(QStringView text)
{
    QHash<QStringView, int> places;
    for (qsizetype at = text.size() - phraseLength; at >= 0; --at)
        places[text.sliced(at, phraseLength)] = int(at);
    return places;
}

std::vector<Phrase> phrasesInBoth(const QString& text, const QString& other)
{
    const QHash<QStringView, int> partners = firstPlaces(other);
    std::vector<Phrase> phrases;
    for (const auto& [phrase, place] : firstPlaces(text).asKeyValueRange()) {
        if (const auto partner = partners.find(phrase); partner != partners.end())
            phrases.push_back({place, *partner});
    }
    std::ranges::sort(phrases, {}, &Phrase::place);
    return phrases;
}

/// As many as come in the same order in both texts.
std::vector<Phrase> inSameOrder(const std::vector<Phrase>& phrases)
{
    // The last of each sequence that is the longest so far or shorter, and what each phrase follows in its
    // own.
    std::vector<int> last, previous;
    for (int index = 0; index < int(phrases.size()); ++index) {
        const auto partnerOf = [&](int each) { return phrases[each].partner; };
        const auto longer = std::ranges::lower_bound(last, phrases[index].partner, {}, partnerOf);
        previous.push_back(longer == last.begin() ? -1 : *std::prev(longer));
        if (longer == last.end())
            last.push_back(index);
        else
            *longer = index;
    }
    std::vector<Phrase> sequence;
    for (int index = last.empty() ? -1 : last.back(); index >= 0; index = previous[index])
        sequence.push_back(phrases[index]);
    std::ranges::reverse(sequence);
    return sequence;
}

} // namespace

std::vector<int> sharedPhrases(const QString& text, const QString& other)
{
    std::vector<int> partners(text.size(), -1);
    int end = 0, otherEnd = 0; // of the phrases so far, which may overlap
    for (const auto& [place, partner] : inSameOrder(phrasesInBoth(text, other))) {
        for (int step = std::max({end - place, otherEnd - partner, 0}); step < phraseLength; ++step)
            partners[place + step] = partner + step;
        end = place + phraseLength;
        otherEnd = partner + phraseLength;
    }
    return partners;
}

} // namespace formats
