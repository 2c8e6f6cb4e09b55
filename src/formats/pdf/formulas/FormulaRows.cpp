/*
 * Finds the rows of matrices and case lists behind large brackets, and joins leading minus signs
 * to their entries. Each large opening bracket is followed letter by letter on a copy of the
 * letters laid flat, so the page's own stay put until the rows are known. The signs are closed
 * last, on the page itself, without shifting the places that the rows hold.
 */
#include "formats/pdf/formulas/FormulaRows.h"

#include "formats/pdf/formulas/FlatFormulas.h"
#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/pdf/letters/UprightLetters.h"

#include <algorithm>
#include <functional>

namespace formats {
namespace {

/// The rows behind the large bracket at `bracket`. TeX draws one after the other. `letters` have the parts of
/// fractions and sums in their lines.
BracketedRows rowsBehind(const PageLetters& page, const std::vector<Letter>& letters, int bracket)
{
    constexpr int longest = 2000; // characters
    constexpr double leastPitch = 0.8, widestPitch = 4;
    const qsizetype kind = openingBrackets.indexOf(page.text[bracket]);
    const Letter& large = letters[bracket];
    BracketedRows found{bracket};
    double foot = 0, size = large.size; // of the latest row, which may be in smaller type
    int depth = 0;                      // of large brackets within the rows
    for (int last = bracket, at = bracket; (at = nextSeen(page, at, 1)) >= 0 && at < bracket + longest
                                           && letters[at].box.left() > large.box.left();
         last = at) {
        const Letter& letter = letters[at];
        const bool isLarge = page.largeSigns.contains(at);
        // A closing bracket whose foot is half a size or more off still ends the rows, but doesn't
        // count as their partner.
        if (isLarge && depth == 0 && page.text[at] == closingBrackets[kind]) {
            found.closing = std::abs(letter.foot - large.foot) < large.size / 2 ? at : -1;
            break;
        }
        const double fall = (letter.foot - foot) / size;
        // A row begins where the letters drop and also go back left. With size 10 and foot 100, a
        // foot of 112 falls 1.2 and begins one; 105 falls 0.5 and stays, as an index does.
        if (found.rows.empty()
            || (depth == 0 && fall > leastPitch && fall < widestPitch
                && letter.box.left() < letters[last].box.right())) {
            found.rows.push_back({at, at});
            foot = letter.foot;
            size = letter.size;
        } else if (depth == 0 && std::abs(fall) > 0.65) {
            break;
        }
        found.rows.back().end = at + 1;
        // Bars look the same on both sides, so they can't be counted as opening or closing.
        if (isLarge && page.text[at] != u'|' && page.text[at] != u'∥')
            depth += openingBrackets.contains(page.text[at])   ? 1
                     : closingBrackets.contains(page.text[at]) ? -1
                                                               : 0;
    }
    // Only a brace may lack its partner. Empty rows tell the caller that nothing was found.
    if (found.rows.size() < 2 || !(found.closing >= 0 || page.text[bracket] == u'{'))
        found.rows.clear();
    return found;
}

std::vector<BracketedRows> rowsOn(const PageLetters& page)
{
    std::vector<BracketedRows> all;
    if (std::ranges::any_of(page.text, runsLeftward)) // whose letters come in another order
        return all;
    std::vector<Letter> letters;
    for (int at = 0; at < int(page.letters.size()); ++at) {
        if (!isSeen(page, at) || !page.largeSigns.contains(at) || !openingBrackets.contains(page.text[at]))
            continue;
        if (letters.empty()) {
            letters = page.letters;
            layFlat(letters, page);
        }
        if (const BracketedRows found = rowsBehind(page, letters, at); !found.rows.empty())
            all.push_back(found);
    }
    return all;
}

/// What seems to be a blank behind the sign of a matrix's entry is none, as in "−sin θ".
void closeSigns(PageLetters& page, TextExtent row)
{
    for (int at = row.start; at < row.end; ++at) {
        const int before = nextSeen(page, at, -1), after = nextSeen(page, at, 1);
        if (page.text[at] != u'−' || before < 0 || after < 0 || page.text[at + 1] != u' ')
            continue;
        Letter& sign = page.letters[at];
        const double gap = page.letters[after].box.left() - sign.box.right();
        // With size 10, gaps of 9 before and 3 behind make it a sign, as 9 > 3 + 5; equal gaps
        // leave it a minus between two terms.
        if (at == row.start || sign.box.left() - page.letters[before].box.right() > gap + sign.size / 2) {
            page.text[at + 1] = wordJoiner;
            sign.box.setRight(page.letters[after].box.left());
        }
    }
}

} // namespace

void findRows(PageLetters& page)
{
    page.rows = rowsOn(page);
    // Without std::ref, bind_front would copy the page and the changes would be lost.
    for (const BracketedRows& matrix : page.rows)
        std::ranges::for_each(matrix.rows, std::bind_front(closeSigns, std::ref(page)));
}

} // namespace formats
