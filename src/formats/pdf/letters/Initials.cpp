/*
 * Moves large initials and chapter numbers to just before the first of the lines they stand
 * beside, in the order of `letters`. placeInitials() goes by the size of type: largeWords()
 * proposes words, an Initial looks for the lines to the right of its word, and it is moved if
 * there are at least two. placeRecognisedInitials() is for scanned pages and goes by the order of
 * the letters and by the wording instead. Both change the letters' order, boxes and feet, but not
 * the page.
 */
#include "formats/pdf/letters/Initials.h"

#include "formats/pdf/Wording.h"
#include "platform/StableSort.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

namespace formats {
namespace {

/// Single capitals, short words or a chapter's number, in far larger type than the page's text.
std::vector<std::span<const ReadLetter>> largeWords(const std::vector<ReadLetter>& letters,
                                                    const PageLetters& page)
{
    constexpr size_t longest = 5, most = 100; // each is compared with the whole page
    std::vector<double> sizes;
    for (const ReadLetter& letter : letters)
        sizes.push_back(letter.size);
    const double leastSize = letters.empty() ? 0 : leastInitial * quantile(std::move(sizes));
    const auto isApart = [](const ReadLetter& one, const ReadLetter& next) {
        return one.size != next.size || !areLevel(one.box, next.box)
               || std::abs(next.box.left() - one.box.right()) > widestBlank * one.size;
    };
    const auto isCapital = [&](const ReadLetter& letter) { return page.text[letter.place].isUpper(); };
    const auto isDigit = [&](const ReadLetter& letter) { return page.text[letter.place].isDigit(); };
    std::vector<std::span<const ReadLetter>> words;
    for (auto end = letters.begin(); end != letters.end() && words.size() < most;) {
        const auto begin = end;
        end = std::adjacent_find(begin, letters.end(), isApart);
        // adjacent_find() gives the last letter of the word, so its end is one further, unless the
        // word runs up to the last letter of the page.
        end += end == letters.end() ? 0 : 1;
        const std::span<const ReadLetter> word(begin, end);
        if (word.front().size > leastSize && word.front().turns == 0 && word.size() <= longest
            && (std::ranges::any_of(word, isCapital) || std::ranges::all_of(word, isDigit)))
            words.push_back(word);
    }
    return words;
}

/// An initial, and the lines that stand beside it.
class Initial
{
public:
    /// `word` is among the letters of the page.
    Initial(std::span<const ReadLetter> word, const std::vector<ReadLetter>& letters, const PageLetters& page)
        : m_word(word.begin(), word.end()), m_isNumber(page.text[word.back().place].isDigit()),
          m_whole(page.letters[word.front().place])
    {
        m_whole.box |= page.letters[word.back().place].box;
        // The box may reach into the line above. An ornate capital is as high, but drawn before its word.
        m_top = m_whole.foot - 0.68 * m_whole.size;
        // `word` has to be a view into `letters` itself, as the letter after it is found through
        // its address. If that one stands beside the initial, the top goes at least half its size
        // above its foot, so that isLevel() accepts its line.
        const ReadLetter* next = word.data() + word.size();
        if (next != letters.data() + letters.size() && isBeside(*next))
            m_top = std::min(m_top, next->foot - next->size / 2);
        // With other text close before it, it is a large word within a line. Then m_lines stays
        // empty, and the word is left where it is.
        if (std::ranges::none_of(letters, [this](const ReadLetter& letter) { return isBefore(letter); }))
            findLines(letters);
    }

    // moveWithin() reads the first two lines unasked, so this has to be true before it is called.
    bool hasLines() const { return m_lines.size() > 1; }

    /// Puts it before the first of its lines, whenever it is drawn.
    void moveWithin(std::vector<ReadLetter>& letters)
    {
        const ReadLetter &first = m_lines[0], &second = m_lines[1];
        for (ReadLetter& letter : m_word) {
            letter.box.setTop(first.box.top());
            letter.box.setBottom(first.box.bottom());
            letter.foot = first.foot;
        }
        // All lines may keep away from it, but only the first has a blank there.
        const bool hasBlank = m_isNumber || first.box.left() - second.box.left() > 0.25 * first.size;
        // Where the first line begins at 43 in type of size 10 and the second at 40, 3 > 2.5 tells
        // of a blank, as after the word "A". Otherwise the box ends right where the first line
        // begins, as for "T" before "he".
        m_word.back().box.setRight(first.box.left() - (hasBlank ? 2 * leastBlank * m_whole.size : 0));
        std::erase_if(letters, [this](const ReadLetter& letter) {
            return std::ranges::find(m_word, letter.place, &ReadLetter::place) != m_word.end();
        });
        // The place is looked up after the old letters are gone, since erasing them would
        // invalidate it.
        letters.insert(std::ranges::find(letters, first.place, &ReadLetter::place), m_word.begin(),
                       m_word.end());
    }

private:
    bool isOfText(const ReadLetter& letter) const { return leastInitial * letter.size < m_whole.size; }

    bool isLevel(const ReadLetter& letter) const
    {
        // Feet grow downwards. For an initial of size 40 with its foot at 100, m_top is 72.8
        // unless the next letter raises it, so text of size 10 is level with a foot between 74.3
        // and 103.3.
        return letter.turns == 0 && letter.foot > m_top + 0.15 * letter.size
               && letter.foot < m_whole.foot + letter.size / 3;
    }

    /// Whether other text stands close before it.
    bool isBefore(const ReadLetter& letter) const
    {
        const double gap = m_whole.box.left() - letter.box.right();
        return isLevel(letter) && gap > -0.1 * m_whole.size && gap < widestBlank * letter.size;
    }

    bool isBeside(const ReadLetter& letter) const
    {
        constexpr double widestOverlap = 0.3; // of a slanting one
        const double gap = letter.box.left() - m_whole.box.right();
        return gap > -widestOverlap * m_whole.size && gap < widestBlank * letter.size;
    }

    void findLines(const std::vector<ReadLetter>& letters)
    {
        constexpr double leastPitch = 0.7;
        for (const ReadLetter& letter : letters) {
            if (!isOfText(letter) || !isLevel(letter) || letter.box.left() < m_whole.box.left())
                continue;
            const auto line = std::ranges::find_if(m_lines, [&](const ReadLetter& first) {
                return std::abs(first.foot - letter.foot) < leastPitch * letter.size;
            });
            if (line == m_lines.end())
                m_lines.push_back(letter);
            else if (letter.box.left() < line->box.left())
                *line = letter;
        }
        // This has to wait until the leftmost letter of each line is known. Earlier, a letter from
        // the middle of a line could pass or fail in place of its beginning.
        std::erase_if(m_lines, [this](const ReadLetter& first) { return !isBeside(first); });
        stableSort(m_lines, {}, &ReadLetter::foot);
    }

    std::vector<ReadLetter> m_word;
    bool m_isNumber; ///< which is no part of the first word
    Letter m_whole;
    double m_top = 0;
    std::vector<ReadLetter> m_lines; ///< the first letter of each, from the top
};

} // namespace

void placeInitials(std::vector<ReadLetter>& letters, const PageLetters& page)
{
    // The words are views into this copy, and all are measured on it, so moving one initial
    // neither invalidates nor shifts the others.
    const std::vector<ReadLetter> drawn = letters;
    for (const std::span<const ReadLetter> word : largeWords(drawn, page)) {
        if (Initial initial(word, drawn, page); initial.hasLines())
            initial.moveWithin(letters);
    }
}

void placeRecognisedInitials(std::vector<ReadLetter>& letters, const PageLetters& page)
{
    if (!wasScanned(page))
        return;
    const auto isUpper = [&](const ReadLetter& letter) { return page.text[letter.place].isUpper(); };
    size_t start = 0;
    for (size_t at = 1; at + 1 < letters.size(); ++at) {
        const ReadLetter &last = letters[at - 1], &initial = letters[at], &next = letters[at + 1];
        // The line goes on while letters are level and further to the right; anything else begins
        // a new one.
        if (areLevel(last.box, initial.box) && last.box.left() < initial.box.left())
            continue;
        // `above` is where the line that just ended began, and `start` is now the beginning of the
        // new one.
        const size_t above = std::exchange(start, at);
        const ReadLetter& first = letters[above];
        const bool isApart = next.box.left() - initial.box.right() > leastBlank * next.size;
        // For a large "T" read with the second line, as in "HE moun" and "T tains", all of this
        // holds, and the result is "THE moun" and "tains". The line above has to break off within
        // a word, which is judged by its last three characters or fewer.
        if (!isUpper(initial) || !isUpper(first) || !isApart || !page.text[next.place].isLower()
            || initial.box.right() > first.box.left()
            || !endsWithinWord(
                QStringView(page.text).first(last.place + 1).last(std::min(last.place + 1, 3))))
            continue;
        // A copy, because the rotation below shifts the letters that the references stand for. Its
        // box ends where the first letter begins, which leaves no blank between them.
        ReadLetter moved = initial;
        moved.size = 2 * first.size;
        moved.foot = first.foot;
        moved.box = QRectF(QPointF(initial.box.left(), first.box.top()), first.box.bottomLeft());
        const auto begin = letters.begin() + std::ptrdiff_t(above);
        std::rotate(begin, letters.begin() + std::ptrdiff_t(at), letters.begin() + std::ptrdiff_t(at) + 1);
        *begin = moved;
        // The rotation moved the letters of the line above one further, so the rest of this line
        // begins behind the initial's old place.
        start = at + 1;
    }
}

} // namespace formats
