/*
 * Checks how a page's text is read when it holds formulas: fractions, roots, sums with limits,
 * matrices, accents, powers and indices. Each test builds a Print from pieces set at a place, in
 * the order the file would have them, and compares what `read` gives for the whole or `readFrom`
 * for a marked part. Bars go to `withBars`, which runs `findFormulaParts` on a copy. Where signs
 * come in pieces, `putSignsInLine` goes before that, and `gatherFormulas` before both. Places
 * count y downwards, and a letter is taken to be half its type size wide.
 */
#include "formats/support/Print.h"

#include "formats/pdf/formulas/FormulaSigns.h"
#include "formats/pdf/formulas/PrintedFormulas.h"
#include "formats/pdf/formulas/ScatteredFormulas.h"
#include "formats/pdf/letters/Accents.h"

#include <gmock/gmock.h>

using namespace formats;

namespace {

// The line's 46 letters of 5 units each end at 330, where the "4" begins; the charge begins at
// 333.5, where the "4" ends. So the two stand side by side, not one above the other, and both must
// still be read as belonging to "SO", with the full stop behind them.
TEST(PageLayout, KeepsTheChargeThatEndsTheLongestLine)
{
    Print page;
    page.lines(100, 50, tide).at(100, 98, "Barium sulphate falls out when the ions met SO");
    page.at(330, 100.5, "4", 7).at(333.5, 94, "2−", 7).at(340.5, 98, ".").end();
    EXPECT_THAT(read(page), testing::EndsWith("met SO₄²⁻."));
}

// Takes the page by value, so that a test can read the same page with several sets of bars, or
// without them. Each bar is a rectangle of left, top, width and height, and is thin compared with
// the letters.
Print withBars(Print page, const std::vector<QRectF>& bars)
{
    findFormulaParts(page, bars);
    return page;
}

// A bar makes a fraction only of what stands close above and below it. Sides that are sums,
// products or begin with a sign get brackets, as "a/b" in one line would otherwise be read
// differently; single numbers, words and calls do without.
TEST(PageLayout, ReadsAFractionInItsLine)
{
    const struct
    {
        // `type` is the size of both sides: 7 for a small fraction that fits its line, or `size`
        // for one as large as the text around it.
        QString above, below;
        double type;
        const char* read;
    } cases[] = {{"3", "4", 7, "with 3/4 of it"},
                 {"a + b", "2c", size, "with (a + b)/(2c) of it"},
                 {"f(a + b)", "[HA]", size, "with f(a + b)/[HA] of it"},
                 {"∑x", "∑y", size, "with (∑x)/(∑y) of it"},
                 {"way", "time", size, "with way/time of it"},
                 {"1", "jωC", size, "with 1/(jωC) of it"}};
    for (const auto& [above, below, type, expected] : cases) {
        // The bar is as wide as the longer side, and `bar` is its middle. For "3" over "4" in type
        // 7, the width is 3.5 and the middle 133.75, so that both digits begin at 132, where the
        // bar does.
        const double width = type / 2 * double(std::max(above.size(), below.size())), bar = 132 + width / 2;
        Print page;
        page.line(100, 50, "with").line(bar - type / 4 * double(above.size()), 47.5 - type / 3, above, type);
        page.line(bar - type / 4 * double(below.size()), 47.5 + 0.9 * type, below, type);
        page.line(135 + width, 50, "of it");
        // "way" over "time" is set in a text font and needs no brackets, but in this font the
        // letters of "jωC" are variables that are multiplied, so that "1/jωC" would be ambiguous.
        if (below == u"jωC")
            page.fonts[Print::Plain] = "CMMI10"; // which has no words
        const Print whole = withBars(page, {{132, 47.5, width, 0.5}});
        EXPECT_EQ(read(whole), expected);
        // A mark that begins in the lower side and goes on behind the fraction takes in the upper
        // side too, though that comes earlier in the text.
        if (type < size)
            EXPECT_EQ(readFrom(whole, below, "of"), "3/4 of");
        // The 6 characters cut off are " of it": a mark that starts before the fraction and ends
        // in its upper side takes the whole fraction.
        EXPECT_EQ(readFrom(whole, "with", above), std::string(expected).substr(0, strlen(expected) - 6));
        // A mark within one side gives that side alone, without a bar or brackets.
        EXPECT_EQ(readFrom(whole, above, above), type < size ? "3" : above.toStdString());
        // The page itself has not been changed by `withBars`, and without the bar nothing makes a
        // fraction of the two rows.
        EXPECT_THAT(read(page), testing::Not(testing::HasSubstr("/")));
    }

    // The "10" is an index of the word before the fraction. The fraction is what the logarithm is
    // taken of, so it gets brackets, which keep "log₁₀ a/b" from being read as a quotient of the
    // logarithm.
    Print logarithm;
    logarithm.at(100, 50, "is log").at(130, 51.5, "10", 7).end().line(140, 44, "a").line(140, 57, "b");
    EXPECT_EQ(read(withBars(logarithm.line(150, 50, "of it"), {{140, 47.5, 5, 0.4}})),
              "is log₁₀ (a/b) of it");

    // The "2" ends at 120 and the fraction begins at 121. That gap of 1 is too small for a blank
    // in the text, but one has to be put in, or the number would read "21/3".
    Print mixed; // which are no 21 thirds
    mixed.line(100, 50, "is 2").line(121, 45.2, "1", 7).line(121, 53.8, "3", 7).line(130, 50, "of it");
    EXPECT_EQ(read(withBars(mixed, {{121, 47.5, 3.5, 0.5}})), "is 2 1/3 of it");

    Print scripts; // which need no brackets
    scripts.at(100, 50, "is L").line(121, 46, "d", size).at(121, 57, "T", size).at(126, 58.5, "c", 7);
    EXPECT_EQ(read(withBars(scripts.end().line(135, 50, "of it"), {{121, 47.5, 8.5, 0.5}})),
              "is L d/T_c of it");

    // The bar lies at 43, well above the 47.5 of a fraction in the line, and both digits are in
    // type 5. That makes the whole fraction a power of the "2".
    Print root;
    root.line(100, 50, "is 2").line(121, 42, "1", 5).line(121, 47.5, "3", 5).line(130, 50, "of it");
    EXPECT_EQ(read(withBars(root, {{121, 43, 2.5, 0.5}})), "is 2^(1/3) of it");

    // The "2" above the "x" is in type 5 like the "x" itself, so only its foot, 41.3 against 43.1,
    // tells that it is a power.
    Print power; // whose own power is in the same type
    power.at(100, 50, "e").at(105, 46, "−", 7).line(109, 43.1, "x", 5).line(111.5, 41.3, "2", 5);
    power.at(110.2, 48.5, "2", 5).at(115, 50, " is").end();
    EXPECT_EQ(read(withBars(power, {{109, 44.2, 5, 0.4}})), "e^(−x²/2) is");

    // The "2" comes before the "1" in the text, yet the index is to be read first. Nothing ends a
    // line between the two sides here, so the text itself does not part "a" from "b".
    Print indexed; // whose power is drawn first
    indexed.at(100, 46, "a")
        .at(105, 42, "2", 7)
        .at(105, 48, "1", 7)
        .at(102, 59, "b")
        .at(110, 52, " is")
        .end();
    EXPECT_EQ(read(withBars(indexed, {{100, 49.5, 9, 0.4}})), "a₁²/b is");

    // A fraction right before a factor gets brackets, so that the factor is not read as part of
    // the lower side. A "|" counts as the start of a factor only when another one closes it: "|x −
    // y|" does, "| of it" does not.
    for (const auto& [factor, expected] :
         {std::pair("X of it", "is (1/n)X of it"), std::pair("|x − y|", "is (1/n)|x − y|"),
          std::pair("Δx", "is (1/n)Δx"), std::pair("| of it", "is 1/n| of it")}) {
        Print page;
        page.at(100, 50, "is ").at(115, 46, "1", 7).end().at(115, 54.5, "n", 7).end().at(119.5, 50, factor);
        EXPECT_EQ(read(withBars(page.end(), {{115, 47.5, 3.5, 0.4}})), expected);
    }

    // The bar's left end, 113, is where the inner power "2" of the "x" ends, at 108.5 plus 2.5,
    // but for a gap of 2. The power before the fraction must stay out of its upper side.
    Print derivative; // behind a power within a power
    derivative.at(100, 50, "e")
        .at(105, 46, "x", 7)
        .at(108.5, 43, "2", 5)
        .line(113, 43, "d")
        .at(118, 39, "n", 7);
    derivative.end().at(114, 57, "dx").line(130, 50, "of it");
    EXPECT_EQ(read(withBars(derivative, {{113, 47.5, 11, 0.4}})), "e^(x²) dⁿ/dx of it");

    // The bar is exactly as wide as "Tides", 5 letters of 5 units, and the bullet's foot at 61.8
    // is nearer to it than that of its words at 63. It must still be read as an underline, with
    // the lines kept apart.
    Print underlined; // with a bullet that stands higher than its words
    underlined.line(100, 50, "Tides").at(100, 61.8, "▶").line(105, 63, " Water comes and goes");
    EXPECT_EQ(read(withBars(underlined, {{100, 53, 25, 0.5}})), "Tides\n▶ Water comes and goes");
}

// These bars lie above or below the usual place in the line, and what they divide is in small
// type, so the fraction as a whole has to be written behind "^" or "_".
TEST(PageLayout, ReadsTheFractionsOfAPower)
{
    // The "i" stands 1.6 below the "x" and the second "2" 1.5 above the "σ", in the same type 5.
    // The lower side gets brackets of its own within those of the power.
    Print small; // close below a line, and with an index and a power that have no smaller type
    small.line(100, 38, "The sea is").at(100, 50, "e").at(105, 45.5, "−", 7).end().at(111, 41.6, "x", 5);
    small.at(113.5, 43.2, "i", 5).end().at(109.5, 48.9, "2σ", 5).at(114.5, 47.4, "2", 5).at(118, 50, " or");
    EXPECT_EQ(read(withBars(small.end(), {{109.5, 43.7, 7.5, 0.4}})), "The sea is\ne^(−x_i/(2σ²)) or");

    // There are two fractions in one power. The first gets brackets because a factor follows it,
    // while those around "x/σ" are the page's own and must not be doubled.
    Print density; // whose brackets are as large as the letters of the line
    density.at(100, 50, "e").at(105, 45.7, "−", 7).end().at(109, 43, "1", 5).end().at(109, 48.1, "2", 5);
    density.end().at(112, 46.4, "(").end().at(117.5, 42.5, "x", 5).end().at(117.5, 48.1, "σ", 5).end();
    density.at(120.5, 46.4, ")").at(125.5, 41.4, "2", 5).end().at(128.5, 50, " is").end();
    EXPECT_EQ(read(withBars(density, {{109, 43.9, 2.5, 0.4}, {117.5, 43.9, 2.5, 0.4}})),
              "e^(−(1/2)(x/σ)²) is");

    // The letter "x" ends at 120 and its fraction begins only at 122, above the index "i", which
    // starts at 120. The second fraction has the same gap of 2 behind "y", but no index below it.
    Print utility; // far above an index, and with some room before it
    utility.at(100, 50, "of x").at(122, 42.3, "1", 6).end().at(122, 48.5, "2", 6).end();
    utility.at(120, 53.3, "i", 7).at(126, 50, " or y").at(153, 42.3, "1", 6).end().at(153, 48.5, "2", 6);
    EXPECT_EQ(
        read(withBars(utility.end().at(157, 50, " is").end(), {{122, 43.2, 3, 0.4}, {153, 43.2, 3, 0.4}})),
        "of x_i^(1/2) or y^(1/2) is");

    // The second bar lies at 36.3, almost 14 above the foot of the line. It is still a power, as
    // it stands right behind a bracket as tall as the first fraction.
    Print mean; // far above the line, behind a large bracket
    mean.at(100, 50, "as ").at(115, 50, "(", size, Print::LargeSigns).end().at(120, 43, "a").end();
    mean.at(120, 57, "b").end().at(125, 50, ")", size, Print::LargeSigns).at(130.5, 35.4, "1", 5).end();
    mean.at(130.5, 40.4, "p", 5).end().at(136, 50, "+ x is").end();
    EXPECT_EQ(read(withBars(mean, {{120, 47.3, 5, 0.4}, {130.5, 36.3, 2.5, 0.4}})), "as (a/b)^(1/p) + x is");

    // The bar is at 49.5, lower than one in the line, and its sides are in type 5. So "n/2" is an
    // index of "x", not a fraction beside it.
    Print index;
    index.at(100, 50, "of x").at(120, 48.6, "n", 5).end().at(120, 53.7, "2", 5).at(123.5, 50, " is").end();
    EXPECT_EQ(read(withBars(index, {{120, 49.5, 2.5, 0.4}})), "of x_(n/2) is");
}

// A bar that begins where a root sign ends covers what the root is taken of. It becomes brackets
// when there is more than one letter below it, unless the page has brackets there already.
TEST(PageLayout, ReadsWhatARootIsTakenOf)
{
    const struct
    {
        // The index is the small number or letter before the sign; empty for a square root. A "3"
        // gives the sign of the cube root, an "n" is raised, and a "q" is written behind "^".
        QString index, radicand;
        const char* read;
    } cases[] = {{"", "n", "where √n is"},  {"", "(n)", "where √(n) is"}, {"", "a + b", "where √(a + b) is"},
                 {"3", "n", "where ∛n is"}, {"n", "c", "where ⁿ√c is"},   {"q", "c", "where ^q√c is"}};
    for (const auto& [index, radicand, expected] : cases) {
        const double width = size / 2 * double(radicand.size());
        Print page; // TeX hangs the sign from its bar
        page.at(100, 50, "where ").at(130, 42, "√").end().at(130, 46, index, 5).at(135, 50, radicand);
        page.at(135 + width, 50, " is").end();
        EXPECT_EQ(read(withBars(page, {{135, 41.5, width, 0.4}})), expected);
    }

    // Of the two bars, the one at 47.5 is the fraction's and begins with the sign at 115; the one
    // at 48.8 is the root's and begins at 118.5, where the sign ends. They are only 1.3 apart, so
    // their left ends have to tell them apart.
    Print density; // whose root comes before what it divides
    density.at(100, 50, "is ").at(115, 49, "√", 7).end().at(120, 46, "1", 7).end().at(118.5, 55, "2π", 7);
    density.at(126, 50, " of it").end();
    EXPECT_EQ(read(withBars(density, {{115, 47.5, 10.5, 0.4}, {118.5, 48.8, 7, 0.4}})), "is 1/√(2π) of it");

    // Three bars are nested: the first divides "x−y" by the root, the second covers what the root
    // is taken of, and the third divides "a" by "b" within it. The "+c" stands beside the inner
    // fraction and belongs under the root.
    Print apart; // likewise, and far below the fraction's bar
    apart.at(100, 50, "is ")
        .at(115, 50, "√")
        .end()
        .line(117, 46, "x−y")
        .line(120, 59.5, "a")
        .line(120, 71, "b");
    apart.line(125, 63.5, "+c").line(137, 50, " of it");
    EXPECT_EQ(read(withBars(apart, {{115, 47.5, 20, 0.4}, {120, 49.5, 15, 0.4}, {120, 61, 5, 0.4}})),
              "is (x−y)/√(a/b+c) of it");

    // The bars begin at 125 and 125.8, nearly at the same place. The upper one, at 35.5, has
    // nothing above it and is the root's; the lower one, at 47.5, has a side above and one below.
    Print quotient; // whose bar begins where that of the root does, as browsers print it
    quotient.at(100, 50, "is 2").at(120, 51.8, "√").end().line(125.8, 42.3, "m").line(125.8, 58.8, "k");
    quotient.line(132, 50, ", and");
    EXPECT_EQ(read(withBars(quotient, {{125, 35.5, 6.6, 0.4}, {125.8, 47.5, 5, 0.4}})), "is 2√(m/k), and");

    // The bar is 43 above the foot of the sign's piece, much further than the height of a letter,
    // and must still be joined to it.
    Print tall; // of which only the lowest piece of the sign is a letter
    tall.at(100, 50, "is 2").at(120, 55, "⎷").end().line(125.8, 42.3, "m").line(125.8, 58.8, "k");
    tall.line(132, 50, ", and");
    EXPECT_EQ(read(withBars(tall, {{125, 12, 6.6, 0.4}, {125.8, 47.5, 5, 0.4}})), "is 2√(m/k), and");

    // The "±" ends at 130 and the root sign begins at 132.3. The root belongs to the upper side,
    // whose bar reaches from 115 to 142.3 and so covers both "b ±" and the root.
    Print zeros; // which are told by the room before the root
    zeros.at(100, 50, "is ").line(115, 43, "b ±").line(132.3, 43, "√").line(137.3, 43, "c");
    zeros.line(123, 57, "2a").line(145, 50, "of it");
    EXPECT_EQ(read(withBars(zeros, {{115, 47, 27.3, 0.4}, {137.3, 33.5, 5, 0.4}})), "is (b ± √c)/(2a) of it");

    // The lower side of the first fraction has its foot at 59, and the upper side of the next one
    // at 72, with a line's words between. The root must not reach down into the second fraction.
    Print next; // above another fraction
    next.at(100, 50, "is ").at(115, 50, "√").end().line(117, 46, "x−y").line(120, 59, "b+c");
    next.line(137, 50, " of it")
        .line(100, 76, "or")
        .line(120, 72, "a")
        .line(120, 83, "b")
        .line(130, 76, "of it");
    EXPECT_EQ(read(withBars(next, {{115, 47.5, 20, 0.4}, {120, 49.5, 15, 0.4}, {120, 73.5, 5, 0.4}})),
              "is (x−y)/√(b+c) of it or a/b of it");

    // The sum's sign comes first in the text and begins at the left end of the bar, as the root
    // did in `density`, but its foot at 55 puts it into the lower side.
    Print share; // and so does this sum
    share.at(100, 50, "is ").at(115, 55, "∑", 7).end().at(118.5, 46, "a", 7).end().at(118.5, 55, "2x", 7);
    share.at(126, 50, " of it").end();
    EXPECT_EQ(read(withBars(share, {{115, 48.8, 10.5, 0.4}})), "is a/(∑2x) of it");

    // Two roots in lines that follow each other. Each sign has to find its own bar, half a unit
    // above its foot, and the newline between the lines has to stay.
    Print above; // another that is taken of less
    above.at(100, 50, "is ").at(115, 42, "√").end().line(120, 50, "a+b");
    above.at(100, 69, "or ").at(115, 61, "√").end().line(120, 69, "c");
    EXPECT_EQ(read(withBars(above, {{120, 41.5, 15, 0.4}, {120, 60.5, 5, 0.4}})), "is √(a+b)\nor √c");

    // The text has the sign between "by" and "(1 +", though it belongs to the line below. Its bar
    // at 53.5 starts where the sign ends, and leads it to the "5".
    Print broken; // whose sign comes before the end of the line above
    broken.line(100, 50, "the water rises by").at(100, 54, "√").end().line(195, 50, "(1 +");
    broken.line(105, 62, "5) metres");
    EXPECT_EQ(read(withBars(broken, {{105, 53.5, 5, 0.4}})), "the water rises by (1 + √5) metres");
}

// Limits stand above and below their sign on the page but have to be read beside it, the lower one
// first, whatever their order in the text.
TEST(PageLayout, ReadsTheLimitsOfASumBesideItsSign)
{
    const struct
    {
        QString sign, above, below;
        // A sign of 5 units at 120 has its middle at 122.5. The limits' feet stay at 37.5 and 62
        // even where the sign's own foot is moved up to 40.5, so the foot alone can't tell where
        // the sign stands.
        double foot; ///< TeX hangs some signs from above their line
        const char* read;
    } cases[] = {{"∑", "n", "i=1", 40.5, "is ∑_(i=1)ⁿ x of"}, {"∏", "n", "i=1", 50, "is ∏_(i=1)ⁿ x of"},
                 {"⋃", "", "i∈I", 50, "is ⋃_(i∈I) x of"},     {"∑", "n", "", 50, "is ∑ⁿ x of"},
                 {"∬", "", "D", 50, "is ∬_D x of"},           {"=", "D", "", 50, "is =^D x of"},
                 {"→", "P", "n→∞", 50, "is →_(n→∞)^P x of"}};
    for (const auto& [sign, above, below, foot, expected] : cases) {
        Print page;
        page.at(100, 50, "is ").at(120, foot, sign).end();
        // Half of a limit's width, 1.75 for each letter in type 7, is taken off to put it in the
        // middle: "i=1" starts at 117.25. An empty limit adds no letters.
        page.at(122.5 - 1.75 * double(above.size()), 37.5, above, 7).end();
        page.at(122.5 - 1.75 * double(below.size()), 62, below, 7).end().at(130, 50, "x of").end();
        EXPECT_EQ(read(withBars(page, {})), expected);
    }

    // The sign comes between "n" and "−1" in the text, though both are at 37.5 and belong to the
    // same limit. They are to be joined again as "n−1".
    Print parted; // whose upper limit begins before the sign
    parted.at(100, 50, "is ").at(117, 37.5, "n", 7).at(120, 50, "∑").at(120.5, 37.5, "−1", 7).end();
    parted.at(117, 62, "i=1", 7).end().at(130, 50, "x of").end();
    EXPECT_EQ(read(withBars(parted, {})), "is ∑_(i=1)ⁿ⁻¹ x of");

    // The "k" is 3.1 higher than the "2" and in smaller type, so the upper limit has a power of
    // its own and needs brackets.
    Print power; // in its upper limit, before the sign
    power.at(100, 50, "is ").at(119, 37.5, "2", 7).end().at(122.5, 34.4, "k", 5).end().at(120, 50, "∑").end();
    power.at(117, 62, "i=1", 7).end().at(130, 50, "x of").end();
    EXPECT_EQ(read(withBars(power, {})), "is ∑_(i=1)^(2^k) x of");

    Print first; // marked from its upper limit on, which the file has first
    first.at(122, 37.5, "n", 7).end().at(120, 50, "∑").end().at(117, 62, "i=1", 7).end();
    // This adds to `first` itself, so the next check has the "x is" too. A mark that begins in the
    // upper limit begins with the sign when it is read, as the sign comes first there.
    EXPECT_EQ(readFrom(withBars(first.at(130, 50, "x is").end(), {}), "n", "x"), "∑_(i=1)ⁿ x");
    EXPECT_EQ(readFrom(withBars(first, {}), "n", "1"), "∑_(i=1)ⁿ");

    Print arrow; // that TeX makes of two
    arrow.at(100, 50, "is ")
        .at(121, 44, "d", 7)
        .end()
        .at(117, 50, "←")
        .at(121, 50, "−")
        .at(132, 50, "of")
        .end();
    // There has to be one code for each character, so the vector is made only when the text is
    // complete. The arrow's two pieces must become one sign before the limit above it can be
    // joined to that sign.
    putSignsInLine(arrow, std::vector<quint32>(arrow.text.size()));
    EXPECT_EQ(read(withBars(arrow, {})), "is ←^d of");

    Print rows; // both below their sum
    rows.at(100, 50, "is ").at(120, 50, "∑").end().at(115, 62, "i<n", 7).end().at(115, 69, "j<m", 7).end();
    EXPECT_EQ(read(withBars(rows.at(130, 50, "x of").end(), {})), "is ∑_(i<n j<m) x of");

    // The "T" has its foot 7 below that of the line, too low for an index of ordinary letters. It
    // is one here because the bracket before it is in the font of large signs.
    Print constant; // at the foot of a bracket that is hardly taller than its line
    constant.at(100, 50, "as ").at(115, 50, "(", size, Print::LargeSigns).end().at(120, 46, "a", 7).end();
    constant.at(120, 54.5, "b", 7).end().at(123.5, 50, ")", size, Print::LargeSigns).at(128.5, 57, "T", 7);
    EXPECT_EQ(read(withBars(constant.at(132, 50, " is").end(), {{120, 47.5, 3.5, 0.4}})), "as (a/b)_T is");

    Print reciprocals; // beside whose fraction stands nothing but the sum
    reciprocals.at(120, 50, "∑").end().at(120.75, 62, "n", 7).end().line(130, 44, "1").line(130, 57, "n");
    EXPECT_EQ(read(withBars(reciprocals, {{130, 47.5, 5, 0.4}})), "∑ₙ 1/n");

    // The word "max" reaches from 115 to 130, so its middle is 122.5, and "all x" with its 17.5
    // units begins at 113.75 to share that middle. The limit is longer than its word but belongs
    // to the word alone, not to "is".
    Print words;
    words.at(100, 50, "is max").at(113.75, 61, "all x", 7).end().at(135, 50, "y of").end();
    EXPECT_EQ(read(withBars(words, {})), "is max_(all x) y of");

    // Six characters stand for one brace over or under a formula. The loop below takes away the
    // places of the four joiners, so that the brace is known by its characters only and what it
    // spans has to come from the letters nearby.
    const QString brace = "\u2060 \u2060\u2060 \u2060";
    Print below, above, square, half, hidden;
    below.at(100, 50, "is ").at(115, 50, "a+a").end().at(0, 0, brace).end().at(120.75, 64, "n", 7).end();
    below.at(135, 50, "of").end();
    // Twelve such characters are no longer read as one brace, so the "n" stays a word of its own
    // behind "a+a".
    hidden.at(100, 50, "is ").at(115, 50, "a+a").end().at(0, 0, brace + brace).end();
    hidden.at(120.75, 64, "n", 7).end().at(135, 50, "of").end();
    above.at(100, 50, "is ").end().at(120.75, 34, "n", 7).end().at(0, 0, brace).end();
    above.at(115, 50, "a+a").at(135, 50, "of").end();
    // The "n" stands in the middle of "a+a" with its power, from 115 to 133.5, so the power has to
    // be inside the brackets.
    square.at(100, 50, "is ").at(115, 50, "a+a").at(130, 46, "2", 7).end().at(0, 0, brace).end();
    square.at(122.5, 64, "n", 7).end().at(137, 50, "of").end();
    // The brace spans the fraction and "mv", from 115 to 132, with the "n" in the middle. The
    // fraction must be found as well, as both its brackets and those of the brace are to be read.
    half.at(100, 50, "is ").line(115, 43, "a").line(115, 57, "b").at(122, 50, "mv").end().at(0, 0, brace);
    half.end().at(121.75, 68, "n", 7).end().at(137, 50, "of").end();
    const std::vector<QRectF> bar{{115, 47.5, 5, 0.4}};
    for (auto [page, bars, expected] : {std::tuple(below, std::vector<QRectF>(), "is (a+a)ₙ of"),
                                        {above, {}, "is (a+a)ⁿ of"},
                                        {square, {}, "is (a+a²)ₙ of"},
                                        {half, bar, "is ((a/b)mv)ₙ of"},
                                        {hidden, {}, "is a+a n of"}}) {
        // The page is a copy made by the loop, so its letters may be changed. Letters and text
        // share their positions, which is why `at` serves for both.
        for (int at = 0; at < page.text.size(); ++at) {
            if (page.text[at] == u'\u2060')
                page.letters[at] = {};
        }
        EXPECT_EQ(read(withBars(page, bars)), expected);
    }

    // The sum is in type 7 with limits in type 5, so what counts as small depends on the type
    // around it. The mark begins with the line's end between "n" and the sign, as a mere "n" would
    // be found in the words above.
    Print footnote; // which is read before the last line
    footnote.lines(100, 50, tide).line(100, 86, "the past.");
    footnote.line(110, 98, "Ships wait for it in their harbours, all").at(100, 400, "1A note on ", 7).end();
    footnote.at(151.5, 391.3, "n", 5).end().at(150, 400, "∑", 7).end().at(148, 408.4, "i=1", 5).end();
    footnote.at(157, 400, "x is", 7).end();
    EXPECT_EQ(readFrom(withBars(footnote, {}), "n\r\n∑", "x is"), "∑_(i=1)ⁿ x is");

    Print limit;
    limit.at(100, 50, "is lim").at(116, 56, "n→∞", 7).end().at(134, 50, "x of").end();
    EXPECT_EQ(read(withBars(limit, {})), "is lim_(n→∞) x of");
    // A mark that begins in the limit takes the word it belongs to, and one that comes from before
    // the word takes the limit with it, but a mark of nothing but "lim" stays as it is.
    EXPECT_EQ(readFrom(withBars(limit, {}), "∞", "x"), "lim_(n→∞) x");
    EXPECT_EQ(readFrom(withBars(limit, {}), "is", "lim"), "is lim_(n→∞)");
    EXPECT_EQ(readFrom(withBars(limit, {}), "lim", "lim"), "lim");

    // The text has the upper limit before the sign and the lower one after it. With no plain lines
    // around, the formulas alone have to show which size is that of the text.
    Print formulas; // on a page without any other text
    for (const double y : {50, 90}) {
        formulas.at(100, y, "x").at(105, y + 1.5, "i", 7).at(110, y, "= ").at(119, y - 12.5, "n", 7);
        formulas.at(122.5, y - 11, "j", 5).end().at(120, y, "∑").end().at(117, y + 12, "i=1", 7).end();
        formulas.at(130, y, "x").at(135, y - 4, "2", 7).at(134.5, y + 2.5, "i", 7).end();
    }
    // The taller boxes bring the letters of limits, powers and indices closer to each other or let
    // them overlap, so the order has to come from more than a gap between boxes.
    for (Letter& letter : formulas.letters)
        letter.box.setHeight(1.25 * letter.box.height());
    EXPECT_EQ(read(withBars(formulas, {})), "x_i = ∑_(i=1)^(n_j) x_i² x_i = ∑_(i=1)^(n_j) x_i²");

    // The sign ends at 120, but its lower limit begins at 116.5, before that end, while the upper
    // one begins right behind it. This is read without `withBars`.
    Print integral; // which leans over its lower limit
    integral.at(100, 50, "so ∫")
        .at(120, 44.5, "1", 7)
        .end()
        .at(116.5, 55, "0", 7)
        .end()
        .at(125, 50, "f")
        .end();
    EXPECT_EQ(read(integral), "so ∫₀¹ f");

    // The types 7.6 and 7.9 and the sign's 9 differ slightly, but the minus and the "x" belong to
    // one limit all the same.
    Print mixed; // whose minus and sign are of other fonts, in other sizes, than the letters
    mixed.at(100, 50, "so ").at(115, 50, "∫", 9).at(120, 41, "1", 7.6).end();
    mixed.at(117, 58, "−", 7.9).at(121, 58, "x", 7.6).end().at(127, 50, "f").end();
    EXPECT_EQ(read(withBars(mixed, {})), "so ∫₋ₓ¹ f");
}

// Rows within a large bracket are read from top to bottom, parted by "; ", with the bracket put
// around them once. Without this, its pieces and the line's own words would end up between the
// rows.
TEST(PageLayout, ReadsTheRowsInALargeBracketInOrder)
{
    Print matrix; // whose brackets are drawn in pieces
    matrix.at(100, 50, "B = ").at(120, 29.5, "⎡", size, Print::LargeSigns).end();
    matrix.at(120, 47.5, "⎣", size, Print::LargeSigns).end();
    matrix.at(125, 36, "1").line(140, 36, "2").at(125, 50, "3").line(140, 50, "4").at(125, 64, "5");
    matrix.line(140, 64, "6").at(145, 29.5, "⎤", size, Print::LargeSigns).end();
    matrix.at(145, 47.5, "⎦", size, Print::LargeSigns).line(155, 50, "is");
    // The pieces have to be made into one bracket first, since `findFormulaParts` is to see the
    // rows within it as a whole.
    putSignsInLine(matrix, std::vector<quint32>(matrix.text.size()));
    matrix = withBars(matrix, {});
    EXPECT_EQ(read(matrix), "B = [1 2; 3 4; 5 6] is");
    // A mark within the matrix keeps the "; " between its rows but adds no brackets, as they are
    // outside the mark.
    EXPECT_EQ(readFrom(matrix, "1", "4"), "1 2; 3 4");

    // Here the pieces are in the font of the letters, not in one of large signs, so the characters
    // themselves have to tell that they are parts of a bracket.
    Print standing; // as LuaTeX draws them
    standing.at(100, 50, "B = ").at(120, 45.6, "⎡").at(120, 50, "⎢").end().line(120, 64.2, "⎣");
    standing.line(125, 36, "1 2").line(125, 50, "3 4").line(125, 64, "5 6");
    standing.at(145, 45.6, "⎤").at(145, 50, "⎥").end().at(145, 64.2, "⎦").line(155, 50, "is");
    standing.fonts[Print::Plain] = "LatinModernMath-Regular";
    putSignsInLine(standing, std::vector<quint32>(standing.text.size()));
    EXPECT_EQ(read(withBars(standing, {})), "B = [1 2; 3 4; 5 6] is");

    // The minus ends at 167 and "sin a" begins at 168.7, while "cos a" ends at 150, 12 before the
    // minus. So the sign goes with the word behind it, in the same entry.
    Print rotation; // with an entry whose sign stands apart from its word
    rotation.at(100, 50, "B = ").at(120, 50, "(", size, Print::LargeSigns).end();
    rotation.at(125, 43, "cos a ").at(162, 43, "− ").at(168.7, 43, "sin a").end();
    rotation.at(125, 57, "sin a ").at(165, 57, "cos a").end().line(195, 50, ")", size, Print::LargeSigns);
    EXPECT_EQ(read(withBars(rotation, {})), "B = (cos a −sin a; sin a cos a)");

    // A brace without a partner on the right has its rows parted by line ends instead of "; ", and
    // no closing bracket is added.
    Print cases;
    cases.at(100, 50, "f = ").at(120, 50, "{", size, Print::LargeSigns).end();
    cases.line(125, 36, "1 if x = 0").line(125, 50, "2 if x = 1").line(125, 64, "3 if not");
    EXPECT_EQ(read(withBars(cases, {})), "f = {1 if x = 0\n2 if x = 1\n3 if not");

    // The rows stand like the sides of a small fraction, but there is no bar between them, so they
    // are read as two rows and not as a quotient.
    Print binomial; // within a sentence
    binomial.at(100, 50, "is ").at(115, 50, "(", size, Print::LargeSigns).end().line(120, 46, "n", 7);
    binomial.line(120.5, 53.8, "k", 7).at(125, 50, ")", size, Print::LargeSigns).line(130, 50, "p");
    EXPECT_EQ(read(withBars(binomial, {})), "is (n; k)p");

    Print dots; // each drawn by itself
    dots.at(100, 50, "A = ").at(120, 41.9, "(", size, Print::LargeSigns).end().line(125, 43, "a b");
    for (const double x : {125, 135}) {
        // At 125 the three dots are below each other and make "⋮"; at 135 each is also 4 further
        // to the right, which makes "⋱".
        for (int dot = 0; dot < 3; ++dot)
            dots.line(x + (x > 125 ? 4 * dot : 0), 52 + 3 * dot, ".");
    }
    dots.line(150, 41.9, ")", size, Print::LargeSigns);
    putSignsInLine(dots, std::vector<quint32>(dots.text.size()));
    EXPECT_EQ(read(withBars(dots, {})), "A = (a b; ⋮ ⋱)");
}

// These programs set a common font's sign in larger type, so its foot is below that of the line
// although its middle is not.
TEST(PageLayout, ReadsSignsThatOfficeProgramsAndBrowsersEnlarge)
{
    // Puts the signs into a font of their own and the other letters into the plain one, then takes
    // the same steps as for a page: signs first, bars after. It has its own copy of the page, so a
    // test can read one page with two fonts.
    const auto readEnlarged = [](Print page, const QString& font) {
        page.fonts.push_back(font);
        for (int at = 0; at < page.text.size(); ++at)
            page.letters[at].font =
                QString("∑∫([])").contains(page.text[at]) ? int(page.fonts.size()) - 1 : Print::Plain;
        putSignsInLine(page, std::vector<quint32>(page.text.size()));
        return read(withBars(page, {}));
    };
    // The sign is 7.5 wide at 117, so its middle is 120.75, which is also that of the "n" above
    // it. The lower limit, 14 wide, starts well before the sign.
    for (const QString& sign : {"∑", "∫"}) { // lower than their line, as they are drawn around its middle
        Print page;
        page.at(100, 50, "is ").at(117, 51.5, sign, 15).end().at(113.5, 60.5, "−100", 7).end();
        page.at(119, 36.5, "n", 7).end().at(130, 50, "x of").end();
        EXPECT_EQ(readEnlarged(page, "OpenSymbol"), "is " + sign.toStdString() + "₋₁₀₀ⁿ x of");
    }

    Print matrix;
    matrix.at(100, 50, "is ").at(115, 54, "[", 25).end().at(128, 43, "1").at(143, 43, "2").end();
    matrix.at(128, 57, "3").at(143, 57, "4").end().at(148, 54, "]", 25).end().at(164, 50, "of").end();
    EXPECT_EQ(readEnlarged(matrix, "OpenSymbol"), "is [1 2; 3 4] of");
    for (Letter& letter : matrix.letters) { // browsers have taller brackets in type of the same size
        // The foot is changed before the size, because the test for a large bracket needs the size
        // as it was. The other way round, the next line would have made them the same size and no
        // foot would move.
        letter.foot = letter.size > size ? 50 : letter.foot;
        letter.size = std::min(letter.size, size);
    }
    EXPECT_EQ(readEnlarged(matrix, ""), "is [1 2; 3 4] of");

    // The rows have their feet at 44.3 and 52.5, and the line has its at 50. The lower one is as
    // low as an index would be, but between these brackets it is a row.
    Print vector; // whose lower row is close to the line
    vector.at(100, 50, "is ").at(115, 50, "(").end().line(125, 44.3, "x").line(125, 52.5, "y");
    vector.at(135, 50, ")").at(145, 50, "of").end();
    EXPECT_EQ(readEnlarged(vector, ""), "is (x; y) of");
}

// The formulas begin at 180 and the words around them at 100, so each formula is a line of its
// own. The last line begins at 110, only a little further in, and goes on with the sentence
// although it looks like a formula.
TEST(PageLayout, PartsADisplayedFormulaFromItsSentence)
{
    Print page;
    page.lines(100, 50, tide)
        .line(100, 86, "the past is")
        .line(180, 98, "x = a + b,")
        .line(180, 110, "y = a");
    page.line(100, 122, "where a is as high as").line(110, 134, "b = 2 is low.");
    EXPECT_EQ(read(page), tide.join(' ').toStdString()
                              + " the past is\nx = a + b,\ny = a\nwhere a is as high as b = 2 is low.");
}

// The upper limit lies between the fraction's bar and the foot of its sign, so it is nearer to the
// bar than the sum is. It must stay a limit and not become a row of the fraction.
TEST(PageLayout, ReadsASumWithLimitsBelowAFractionsBar)
{
    Print page;
    page.at(100, 50, "is ").at(123, 44, "a").end().at(115, 59, "∑").at(120, 52.8, "n", 7).end();
    page.at(120, 61.5, "i=1", 7).end().at(130.5, 59, "x").end().at(138, 50, " of it").end();
    EXPECT_EQ(read(withBars(page, {{115, 47.3, 20.5, 0.4}})), "is a/(∑_(i=1)ⁿx) of it");

    // The "i" has its foot at 45, just above the bar at 47.3, while the sign and the "x" have
    // theirs at 35. The upper side is all of it, not only what is next to the bar.
    Print above; // where the limits are nearer to the bar than what is summed
    above.at(100, 50, "is ").at(116, 35, "∑").end().at(116, 45, "i", 7).end().at(122, 35, "x").end();
    above.at(119, 59, "a").end().at(131, 50, "of it").end();
    EXPECT_EQ(read(withBars(above, {{115, 47.3, 13, 0.4}})), "is (∑_i x)/a of it");
}

// The bars reach from 115, 127 and 136 to the same right end, 141, and the type goes from the
// text's size to 7 and 5. Each inner fraction belongs to the lower side of the one around it, and
// its brackets keep that order.
TEST(PageLayout, ReadsAFractionWithinAnothersFraction)
{
    Print page;
    page.at(100, 50, "is ").end().at(125, 45, "a").end().at(115, 57, "b+").end().at(133.2, 53, "c", 7).end();
    page.at(128, 62.5, "d+", 7).end().at(137.2, 59, "e", 5).end().at(137.2, 65.5, "f", 5).end();
    page.line(150, 50, "of it");
    EXPECT_EQ(read(withBars(page, {{115, 47.3, 26, 0.4}, {127, 54.5, 14, 0.4}, {136, 60.3, 5, 0.4}})),
              "is a/(b+c/(d+e/f)) of it");

    // The inner fraction fills the whole lower side. Its brackets are still needed, as "a/b/c"
    // would be another value.
    Print last; // with nothing beside the inner one
    last.at(100, 50, "is ").at(116, 44, "a").end().at(116.5, 54, "b", 7).end().line(116.5, 62, "c", 7);
    EXPECT_EQ(read(withBars(last, {{115, 47.3, 7, 0.4}, {116.5, 55.5, 4, 0.4}})), "is a/(b/c)");
}

// Such files draw the letters of one font before those of the next, so the text has the signs of a
// formula far behind its letters. `gatherFormulas` has to bring them together before anything else
// can read them.
TEST(PageLayout, ReadsAFormulaThatIsDrawnFontByFont)
{
    // The slot of another font is given a new name in `gathered`, so its letters count as signs of
    // that font.
    constexpr Print::Font symbols = Print::Typewriter;
    const std::vector<QRectF> bars{{135.2, 47.5, 6.6, 0.4}};
    const auto gathered = [&](Print page) {
        page.fonts[symbols] = "SymbolMT";
        // The codes belong to the characters by position, and the same vector goes through both
        // steps, first to `gatherFormulas` and then to `putSignsInLine`.
        std::vector<quint32> codes(page.text.size());
        gatherFormulas(page, codes, bars);
        putSignsInLine(page, codes);
        return page;
    };
    // The plain letters come first and row by row: the limits "i" and "1" stand side by side, but
    // the "=" between them is drawn only near the end. The last line must stay behind the formula.
    Print sum;
    sum.line(100, 20, "It is given by").line(122, 38, "N", 7).at(118.5, 62, "i", 7).line(125.5, 62, "1", 7);
    sum.line(136, 44, "a").line(100, 50, "y").line(136, 57, "b");
    sum.at(130, 44, "⎡", size, symbols).at(142, 44, "⎤", size, symbols).at(110, 50, "=", size, symbols);
    sum.at(120, 52, "∑", 15, symbols).at(130, 57, "⎣", size, symbols).at(142, 57, "⎦", size, symbols);
    sum.line(122, 62, "=", 7, symbols).line(100, 90, "where y is known.");
    EXPECT_EQ(read(withBars(gathered(sum), bars)), "It is given by y = ∑_(i=1)^N[a/b]\nwhere y is known.");

    // The bar passed by `gathered` ends at 141.8, left of these letters, which begin at 150. It
    // doesn't touch them, so the text has to come back unchanged rather than in a guessed order.
    Print rows; // without a bar, where nothing tells what belongs together
    rows.line(160, 44, "a + b").line(160, 53, "c + d").line(150, 48, "=", size, symbols);
    EXPECT_EQ(gathered(rows).text, rows.text);
}

// Both sides have a sum, and the text goes from the upper one to the lower one and back. Each
// letter has to be given to its side by its place above or below the bar, and each index to its
// own sum.
TEST(PageLayout, ReadsAFractionWhoseSidesAreDrawnInTurns)
{
    // The index of the upper sum stands in the middle above the lower one, which comes next in the file.
    Print page;
    page.at(100, 50, "is 2").end().at(121, 43, "∑").at(126, 45.5, "i", 7).end().at(123.5, 57, "∑").end();
    page.at(131, 43, "x").at(136, 44.5, "i", 7).at(140, 43, "w").end().at(129, 58, "i", 7).end();
    page.at(134, 57, "w").end().at(148, 50, " of it").end();
    EXPECT_EQ(read(withBars(page, {{121, 47.3, 24, 0.4}})), "is 2(∑_i x_i w)/(∑_i w) of it");
}

// An item's number stands at the left of its line but may come later in the text. It has to be
// read first, without breaking up the fractions and roots around it.
TEST(PageLayout, ReadsTheNumberOfAnItemFirstThoughTheTextHasItAmidItsFormula)
{
    Print sum;
    sum.line(120, 45.2, "1", 7).at(120, 53.8, "2", 7).line(128, 50, "+").line(138, 45.2, "1", 7);
    sum.at(100, 50, "a) ").at(138, 53.8, "4", 7).at(146, 50, "=").end();
    const Print sums = withBars(sum, {{120, 47.5, 3.5, 0.4}, {138, 47.5, 3.5, 0.4}});
    EXPECT_EQ(read(sums), "a) 1/2 + 1/4 =");
    // The text has "1/2" before "a)", but a mark from "a)" on takes it as well, as it is read
    // behind the number.
    EXPECT_EQ(readFrom(sums, "a)", "="), "a) 1/2 + 1/4 =");

    Print roots; // TeX hangs the signs from their bars
    roots.at(120, 42, "√").end().at(125, 50, "9 + ").at(145, 42, "√").end();
    roots.at(100, 50, "b) ").at(150, 50, "4").end();
    EXPECT_EQ(read(withBars(roots, {{125, 41.5, 5, 0.4}, {150, 41.5, 5, 0.4}})), "b) √9 + √4");

    // The mark goes from the "4" to the "c", the last line in the text. As the number is read
    // first, the mark ends up with the whole item.
    Print whole; // before the number, to which a mark from there to the end goes back
    whole.at(120, 50, "x = ").line(140, 45.2, "3", 7).line(140, 53.8, "4", 7).line(100, 50, "c)");
    EXPECT_EQ(readFrom(withBars(whole, {{140, 47.5, 3.5, 0.4}}), "4", "c"), "c) x = 3/4");

    // The "I " is moved to the front, because it stands at 100 although it comes second in the
    // text. The "II " at 180 is already in its place between the two formulas.
    Print angles;
    angles.line(120, 50, "2x = 90").at(100, 50, "I ").at(180, 50, "II ").line(200, 50, "x = y");
    EXPECT_EQ(read(withBars(angles, {})), "I 2x = 90 II x = y");

    // The "I" looks like the number of an item, but it stands below the bar, at 122 between 115
    // and 132.5, and so is the lower side of the fraction.
    Print current; // which is no number
    current.at(100, 50, "is ").line(115, 46, "U + V", 7).at(122, 54, "I", 7).at(135, 50, " of it").end();
    EXPECT_EQ(read(withBars(current, {{115, 47.8, 17.5, 0.4}})), "is (U + V)/I of it");
}

// A number above a bar and one below it are a fraction when nothing else is near. A further number
// or bar above them means a sum in writing or a frame, and then no "/" may be read.
TEST(PageLayout, ReadsAFractionThatStandsAloneButNoNumbersThatAreAddedInWriting)
{
    const std::vector<QRectF> bar{{100, 47.5, 10, 0.4}};
    Print alone;
    alone.line(100, 44, "12").line(100, 57, "25");
    EXPECT_EQ(read(withBars(alone, bar)), "12/25");

    Print added;
    added.line(100, 32, "13").line(100, 44, "12").line(100, 57, "25");
    EXPECT_THAT(read(withBars(added, bar)), testing::Not(testing::HasSubstr("/")));

    Print framed;
    framed.line(100, 44, "12").line(100, 57, "25");
    EXPECT_THAT(read(withBars(framed, {bar[0], {100, 34.5, 10, 0.4}})),
                testing::Not(testing::HasSubstr("/")));

    // The fraction starts at the left margin on a line of its own, but the line above is full and
    // ends in "=", so the sentence goes on and no line end is read between them.
    Print next; // below a full line that goes on in it
    next.line(100, 30, "The ships that wait for the tide go at v =");
    next.line(100, 41, "a+b", 7).line(100, 49, "c+d", 7);
    EXPECT_EQ(read(withBars(next, {{100, 42.5, 10.5, 0.4}})),
              "The ships that wait for the tide go at v = (a+b)/(c+d)");
}

// What stands right below a formula must not be drawn into it, even where bars begin at the same x
// or the text has the letters of both in turns.
TEST(PageLayout, ReadsRootsAndFractionsWithOthersRightBelow)
{
    Print roots; // whose bars begin at the same place
    roots.at(100, 42, "√").end().line(105, 50, "49 is").at(100, 54, "√").end().line(105, 62, "9 is");
    EXPECT_EQ(read(withBars(roots, {{105, 41.5, 10, 0.4}, {105, 53.5, 5, 0.4}})), "√49 is √9 is");

    // The bar at 47.8 belongs to "3" and "4", the one at 55.5 to the root in the next line. The
    // sign at 100 is left of the fraction, which keeps it out of its sides.
    Print fraction; // between whose sides the text has the sign of the next line's root
    fraction.at(100, 50, "is ").line(115, 46, "3", 7).at(100, 56, "√").at(115, 54.5, "4", 7).end();
    fraction.line(105, 64, "2 is");
    EXPECT_EQ(read(withBars(fraction, {{115, 47.8, 3.5, 0.4}, {105, 55.5, 5, 0.4}})), "is 3/4 √2 is");
}

// A single bar over one letter becomes a mark on that letter. Over several it goes to the brackets
// around them, and below a letter it counts only where the letter is a variable, as plain words
// are often underlined.
TEST(PageLayout, ReadsALineOverOrUnderLettersAsTheirs)
{
    Print mean;
    mean.line(100, 50, "The mean x of A and B is their");
    // The "x" is the tenth character and begins at 145, which is where the bar begins, with the
    // same width of 5.
    EXPECT_EQ(read(withBars(mean, {{145, 44, 5, 0.4}})), "The mean x̄ of A and B is their");
    // This bar reaches from 165 to 200, from the blank before "A" to the blank before "B". It
    // matches no formula, so the words stay as they are.
    EXPECT_EQ(read(withBars(mean, {{165, 42, 35, 0.4}})), "The mean x of A and B is their");
    EXPECT_EQ(read(withBars(mean, {{145, 53, 5, 0.4}})), "The mean x of A and B is their");

    Print wage;
    // The "w" gets a font whose letters are variables. That is why a line below it is kept here,
    // unlike the one below the plain "x" above.
    wage.fonts[Print::Bold] = "CMMI10";
    wage.at(100, 50, "The wage ").at(145, 50, "w", size, Print::Bold).at(150, 52, "st", 7);
    wage.line(157, 50, " of A");
    EXPECT_EQ(read(withBars(wage, {{145, 52, 5, 0.4}})), "The wage w̲ₛₜ of A");
    EXPECT_EQ(read(withBars(wage, {{145, 44, 5, 0.4}})), "The wage w̄ₛₜ of A");

    Print both;
    both.line(100, 50, "But A ∪ B is");
    EXPECT_EQ(read(withBars(both, {{120, 42, 25, 0.4}})), "But (A ∪ B)̄ is");
    // One bar above and one below the same letters are the sides of a frame, so neither is read as
    // a mark.
    EXPECT_EQ(read(withBars(both, {{120, 42, 25, 0.4}, {120, 53, 25, 0.4}})), "But A ∪ B is"); // in a frame
}

// The arrow comes before its letters in the text, but its mark has to follow them. Two letters get
// brackets, so that the mark goes over both.
TEST(PageLayout, ReadsAnArrowOverLettersAsTheirs)
{
    Print page; // the second arrow is wider than its letter, and has an index behind it
    page.at(100, 50, "is ").at(115, 43, "→").at(115, 50, "AB +").at(140, 43, "→").at(142.5, 50, "v");
    page.at(150, 51.5, "i", 7).at(153.5, 50, " or").end();
    // These are the positions of the two arrows in the text: "is " takes 0 to 2 and "AB +" takes 4
    // to 7. With a width of 10, the first spans "AB" and the second reaches 2.5 beyond the "v" on
    // both sides.
    for (const int arrow : {3, 8})
        page.letters[arrow].box.setWidth(10);
    EXPECT_EQ(read(withBars(page, {})), "is (AB)⃗ + v⃗_i or");
}

// An index and a power that begin at the same place are read with the index first, whichever the
// text has first. Where a letter has no small form in use here, such as "i", the whole index is
// written behind "_".
TEST(PageLayout, ReadsAnIndexBeforeThePowerAboveIt)
{
    Print sulphate; // as TeX draws it
    sulphate.at(100, 50, "An SO").at(125, 46, "2−", 7).at(125, 52.5, "4", 7).at(133, 50, " ion").end();
    EXPECT_EQ(read(sulphate), "An SO₄²⁻ ion");
    // The "4" is last in the text but the charge comes behind it when read, so a mark up to the
    // "4" has to take in the charge too.
    EXPECT_EQ(readFrom(sulphate, "SO", "4"), "SO₄²⁻"); // marked up to the index, which the file has last

    Print others;
    others.at(100, 50, "CO").at(110, 51, "2", 7).at(113.5, 50, " of x").at(138.5, 46, "2", 7);
    others.at(138.5, 52.5, "ij", 7).at(146, 50, "y").at(151, 52, "k", 7).at(154.5, 50, " is").end();
    EXPECT_EQ(read(others), "CO₂ of x_(ij)²yₖ is");

    Print sign; // as an index
    sign.at(100, 50, "as y").at(120, 46, "r", 7).at(120, 52.5, "−", 7).at(127, 50, " is").end();
    EXPECT_EQ(read(sign), "as y₋^r is");

    // The index has a blank and so reaches to 127, while the "+" begins at 125. The letters may
    // overlap like this without losing their order.
    Print tight; // as in a fraction, which is wider than its room in the line
    tight.at(100, 50, "as x").at(120.3, 46, "2", 7).at(120, 52.5, "1 ", 7).at(125, 50, "+ y").end();
    EXPECT_EQ(read(tight), "as x₁² + y");

    // The power begins 1.5 behind its "V", and the prime is higher and smaller than the "j" but
    // still belongs to the index, which puts both into brackets.
    Print slanted; // with a gap for what leans into it
    slanted.at(100, 50, "as V").at(121.5, 46, "−1", 7).at(128.5, 50, "and x").at(153.5, 52.5, "j", 7);
    slanted.at(157, 50.2, "′", 5).at(159.5, 50, " is").end();
    EXPECT_EQ(read(slanted), "as V⁻¹and x_(j′) is");
    // The mark begins at 147.5, within the blank that reaches from 145 to 150. It belongs to the
    // word, so the blank must not be read between them.
    for (const auto& [mark, text] : {std::pair("a", "packaging^a"), std::pair("12", "packaging¹²")}) {
        Print note; // behind a blank
        note.at(100, 50, "packaging ").at(147.5, 45.5, mark, 7).end();
        EXPECT_EQ(read(note), text);
    }
    Print word;
    word.at(100, 50, "as δP").at(127.8, 46, "n+k", 7).at(140, 50, "and ST").at(171.5, 52.5, "u", 7);
    word.at(175, 50, " of ε").at(201.5, 46, "n+1", 7).end();
    EXPECT_EQ(read(word), "as δP^(n+k) and ST_u of εⁿ⁺¹");
    Print mean;
    mean.at(100, 50, "The mean Y").at(150, 51.5, "··", 7).at(157, 50, " of ∇").at(182, 51.5, "θ", 7);
    mean.at(185.5, 50, " or Z").at(210.5, 51.5, "⋯", 7).end();
    EXPECT_EQ(read(mean), "The mean Y_(··) of ∇_θ or Z_⋯");

    // A "∗" right before a word is a mark and is read as a plain asterisk, while one with blanks
    // on both sides stays a sign. The "1c" behind letters of a name is read without "_".
    Print typed; // as people type it
    typed.at(100, 50, "∗p of HbA").at(145, 51.5, "1c", 7).at(152, 50, " a ∗ b").end();
    EXPECT_EQ(read(typed), "*p of HbA1c a ∗ b");

    // The hyphen ends its line behind an index. The next line goes on right behind it, with the
    // hyphen kept, as it belongs to the compound.
    Print hyphen;
    hyphen.at(100, 50, "When noise is well-behaved, the p").at(265, 51.5, "1", 7).at(268.5, 50, "-").end();
    hyphen.line(100, 62, "regularized least squares are usual.");
    EXPECT_EQ(read(hyphen), "When noise is well-behaved, the p₁-regularized least squares are usual.");

    Print century; // the file has a line's end before the hyphen
    century.at(100, 50, "In the trade of the late and the early 19").at(305, 46, "th", 7).end();
    century.at(312, 50, "-").end().line(100, 62, "century, fol. 17").at(180, 58, "r", 7).end();
    EXPECT_EQ(read(century), "In the trade of the late and the early 19th-century, fol. 17r");
}

// What is raised behind a letter may be a power, a note's mark, the end of an ordinal or a degree.
// What stands before and behind it decides: "∗2" is a power behind the single letter "F" but a
// mark behind the name "Lee".
TEST(PageLayout, ReadsWhatIsRaisedAsAPower)
{
    const struct
    {
        // The power gets brackets when it has several letters without small forms. After a bare
        // one a blank may be needed: "p^k q" would otherwise read as a power "kq", while the
        // bracket in "θ^(t)X" ends the power by itself.
        QString before, raised, after;
        std::string text;
    } cases[] = {
        {"about 10", "5.0 − 4.76", " = 1.74", "about 10^(5.0 − 4.76) = 1.74"},
        {"on e", "−kt", " and x", "on e^(−kt) and x"},
        {"on e", "−(x−a)/(2s)−(y−b)/(2t)−cz", " and x", "on e^(−(x−a)/(2s)−(y−b)/(2t)−cz) and x"},
        {"so θ", "(t)", "X is", "so θ^(t)X is"},
        {"as F", "∗n", " or", "as F^(∗n) or"},
        {"as F", "*n", " or", "as F^(*n) or"},
        {"as F", "∗2", " or", "as F^(∗2) or"},
        {"as in Lee", "∗2", " or", "as in Lee∗2 or"},
        {"は", "*2", "）", "は*2）"},
        {"as in Lee", "*,1", " or", "as in Lee*,¹ or"},
        {"a prime p", "k", "q", "a prime p^k q"},
        {"it was 5.4.", "2,4", " Then", "it was 5.4.²,⁴ Then"},
        {"the n", "th", " term", "the nth term"},
        {"all", "②", " of it", "all② of it"},
        {"as HO", "·", " is", "as HO· is"},
        {"to +", "m", "x", "to +mx"},
        {"to →", "m", "x", "to →^m x"},
        {"to ∂", "α", " f", "to ∂^α f"},
        {"", "14", "C decays", "¹⁴C decays"},
        {"at 45", "◦", " or", "at 45° or"},
        {"at 0 ", "◦", "C and", "at 0 °C and"},
        {"in (", "◦", "C) and", "in (°C) and"},
        {"at 37", "o", "C and", "at 37°C and"},
        {"", "14", "See the map", "¹⁴ See the map"},
        {"", "1", "/2 a cup", "1/2 a cup"},
    };
    for (const auto& [before, raised, after, text] : cases) {
        Print page;
        // Each piece begins exactly where the one before it ends, 5 units for a letter of the text
        // and 3.5 for a raised one. With nothing before it, the raised piece opens the line at
        // 100.
        const double x = 100 + 5 * double(before.size());
        // In these cases the raised piece has no letter to belong to on its left, so it is a
        // number before a word, a note's or the upper part of "1/2".
        if (!before.isEmpty())
            page.at(100, 50, before);
        page.at(x, 46, raised, 7).at(x + 3.5 * double(raised.size()), 50, after).end();
        EXPECT_EQ(read(page), text);
    }
}

// The lines are only 10 apart, so the raised digits with their feet at 76 come close to the line
// at 70. They must stay in the line at 80, where the "1" with the lowered "2" makes a fraction and
// the last "2" a power.
TEST(PageLayout, ReadsPowersBetweenLinesThatStandClose)
{
    Print page;
    for (const double y : {50, 60, 70})
        page.line(100, y, "the water comes and goes twice a day, and");
    page.at(100, 80, "so 1").at(120, 76, "1", 8).at(124, 80, "/").at(129, 82, "2", 8);
    page.at(133, 80, " of it fill 3 m").at(208, 76, "2", 8).end();
    EXPECT_THAT(read(page), testing::EndsWith("so 1 1/2 of it fill 3 m²"));
}

// Arrows and other signs may be built from pieces that overlap. They are to be read as one sign,
// and what is above or below an arrow as its conditions.
TEST(PageLayout, ReadsAReactionsArrowsAndCharges)
{
    const struct
    {
        std::vector<std::tuple<double, double, const char*>> pieces; ///< TeX's, which overlap
        const char* read;
    } cases[] = {{{{115, 50, "−"}, {119, 50, "→"}}, "so → is"},
                 {{{115, 50, "−"}, {117, 50, "−"}}, "so −− is"},
                 {{{115, 50, "←"}, {119, 50, "−"}, {123, 50, "→"}}, "so ↔ is"},
                 {{{115, 49, "−"}, {115, 51, "↽"}, {119, 51, "−"}, {119, 49, "⇀"}}, "so ⇌ is"},
                 {{{115, 50, ","}, {118, 50, "→"}}, "so ↪ is"},
                 {{{118, 49, "∼"}, {118, 51, "="}}, "so ≅ is"},
                 {{{120, 48, "–"}, {120, 50, "–"}, {120, 52, "–"}}, "so ≡ is"}};
    // A piece is 5 wide, so a minus at 115 and an arrow at 119 overlap by 1 and become "→". Two
    // minuses that overlap by 3 stay two, as no head makes an arrow of them.
    for (const auto& [pieces, expected] : cases) {
        Print page;
        page.at(100, 50, "so ");
        for (const auto& [x, y, piece] : pieces)
            page.at(x, y, piece);
        page.at(130, 50, " is").end();
        putSignsInLine(page, std::vector<quint32>(page.text.size()));
        EXPECT_EQ(read(page), expected);
    }

    // The charge is drawn as a "2" and a dash, and the dash is read as a raised minus since it
    // follows a raised number.
    Print ion;
    ion.at(100, 50, "so SO")
        .at(125, 52, "4", 7)
        .at(128.5, 46, "2", 7)
        .at(135.5, 46, "–", 7)
        .at(140, 50, " is")
        .end();
    EXPECT_EQ(read(ion), "so SO₄²⁻ is");

    Print state; // which stands behind the charge, not below it
    state.at(100, 50, "so SO").at(125, 52, "4", 7).at(128.5, 46, "2–", 7).at(136, 52, "(aq)", 7);
    EXPECT_EQ(read(state.at(150, 50, " is").end()), "so SO₄²⁻(aq) is");

    // The dash has its foot on the line and the text's size, unlike the one in a charge, so it
    // stays a dash between the two groups.
    Print bond;
    bond.at(100, 50, "so CH").at(125, 52, "3", 7).at(130.3, 50, "–").at(136.3, 50, "OH is").end();
    EXPECT_EQ(read(bond), "so CH₃–OH is");

    // The arrow ends at 130 and the "14" begins at 135, so the numbers are right of the arrow, not
    // above or below it. They belong to the "N" behind them.
    Print nucleus; // behind the arrow, unlike its conditions
    nucleus.at(100, 50, "so C → ").at(135, 46, "14", 7).end().at(138.5, 52, "7", 7).at(142, 50, "N is").end();
    EXPECT_EQ(read(nucleus), "so C → ¹⁴₇N is");

    // The "2+" is raised like the "I", but it begins at 125, where "Hg" ends, and not above the
    // arrow at 138. The minus above the "I" is a power within the condition.
    Print ions; // the first is no part of what stands above the arrow
    ions.at(100, 50, "so Hg").at(125, 46, "2+", 7).at(140, 44, "I", 7).at(143.5, 41.5, "−", 5).end();
    ions.at(138, 50, "→").at(150, 50, "HgI").end();
    EXPECT_EQ(read(withBars(ions, {})), "so Hg²⁺ →^(I⁻) HgI");

    Print filled; // up to what the arrow leads to
    filled.at(100, 50, "so A ").at(125, 50, "→").at(130, 44, "heat", 7).at(144, 50, "B").end();
    EXPECT_EQ(read(filled), "so A →^(heat) B");

    // There are six pieces in two rows, which have to become one sign before `withBars` can put
    // "k" above it and the rest below. The lower condition has an index of its own.
    Print both; // whose arrow has as many pieces as a brace
    both.at(100, 50, "so ").at(120, 44, "k", 7).end();
    both.at(115, 49, "−").at(117, 49, "−").at(119, 49, "⇀");
    both.at(115, 51, "↽").at(117, 51, "−").at(119, 51, "−");
    both.end().at(115, 57, "r", 7).at(118.5, 58, "– ", 5).at(121.6, 58, "1", 5).end().at(130, 50, "is").end();
    putSignsInLine(both, std::vector<quint32>(both.text.size()));
    EXPECT_EQ(read(withBars(both, {})), "so ⇌_(r₋₁)^k is");
}

// Small numbers that end where a letter begins belong to that letter, not to what is before them.
// They are read with the upper one first, unlike those behind a letter.
TEST(PageLayout, ReadsThePowersAndIndicesBeforeALetter)
{
    Print page; // whose shorter number begins below the other
    page.at(100, 50, "so ").at(115, 46, "235", 7).end().at(115, 52, "92", 7).end().at(125.5, 50, "U is");
    page.at(150, 52, "2", 7).at(153.5, 50, "F").at(158.5, 52, "1", 7).at(162, 50, " or").end();
    EXPECT_EQ(read(page), "so ²³⁵₉₂U is ₂F₁ or");

    // Nothing but the gaps parts "+" from the numbers behind it. The "0" and the "−1" begin at
    // different places but both end at 142.5, where the "e" begins.
    Print thin; // the blanks before them
    thin.at(107, 46, "4", 7).end().at(107, 52, "2", 7).at(110.5, 50, "He + ");
    thin.at(139, 46, "0", 7).end().at(135.5, 52, "−1", 7).at(142.5, 50, "e + 3 ").at(169.5, 46, "1", 7).end();
    thin.at(169.5, 52, "0", 7).at(173, 50, "n").end();
    EXPECT_EQ(read(thin), "⁴₂He + ⁰₋₁e + 3 ¹₀n");

    Print tall; // as some fonts say that their letters are
    tall.at(107, 46, "4", 7).end().at(107, 52, "2", 7).at(110.5, 50, "He").at(122.5, 50, "+").end();
    // The tops of the larger letters are moved up by 3 and those of the smaller ones down by 0.5,
    // so that the boxes no longer show the real heights. Letters without a box are left out, as
    // they would get one by this.
    for (Letter& letter : tall.letters) {
        if (!letter.box.isNull())
            letter.box.setTop(letter.box.top() + (letter.size == size ? -3 : 0.5));
    }
    EXPECT_EQ(read(tall), "⁴₂He +");
}

// Type and foot together tell how deep a letter is nested. After a power of a power, the reading
// has to come back to the outer power and then to the line.
TEST(PageLayout, ReadsThePowersAndIndicesOfAPower)
{
    Print twice;
    twice.at(100, 50, "e").at(105, 46, "−t", 7).at(112, 43, "2", 5).at(114.5, 46, "/a", 7);
    EXPECT_EQ(read(twice.at(121.5, 50, "dt").end()), "e^(−t²/a)dt");

    Print both; // the power first, as TeX draws it
    both.at(100, 50, "e").at(105, 46, "x", 7).at(108.5, 43, "⊤", 5).end().at(108.5, 49, "i", 5).end();
    EXPECT_EQ(read(both.at(111.5, 46, "β", 7).at(115, 50, " or").end()), "e^(x_i^⊤ β) or");

    Print alone;
    alone.at(100, 50, "2").at(105, 46, "2", 7).at(108.5, 43, "n", 5).at(111, 50, " or x");
    alone.at(136, 51.5, "p", 7).at(139.5, 52.5, "i", 5).at(142, 50, " is").end();
    EXPECT_EQ(read(alone), "2^(2ⁿ) or x_(p_i) is");

    // The "k" has the same type 5 as the "n" before it, but its foot is 1.7 lower, which makes it
    // an index. The "+1" is back at 51.5 in type 7, so it goes on with the outer index.
    Print smallest; // there is no smaller type for the "k" and the "l"
    smallest.at(100, 50, "2").at(105, 46, "2", 7).at(108.5, 43, "n", 5).at(111, 44.7, "k", 5);
    smallest.at(113.5, 50, " or x").at(138.5, 51.5, "n", 7).at(142, 52.5, "k", 5).at(144.5, 54.3, "l", 5);
    smallest.at(147, 51.5, "+1", 7).at(154, 50, " is").end();
    EXPECT_EQ(read(smallest), "2^(2^(nₖ)) or x_(n_(kₗ)+1) is");

    // The line ends between the pieces, so the text doesn't join the index to its own index. The
    // places do, and the power "2" above is still read last.
    Print below; // a power, where each is drawn by itself
    below.line(100, 50, "or x").line(120, 46, "2", 7).at(120, 52.4, "n", 7).at(123.5, 53.5, "k", 5);
    below.line(126, 55.2, "l", 5).line(130, 50, "and 2").at(155, 46, "ℵ", 7).line(158.5, 47, "0", 5);
    EXPECT_EQ(read(below), "or x_(n_(kₗ))² and 2^(ℵ₀)");

    // The sign is higher than the "j" and could belong to the "r" above, but it follows the "j"
    // and stands only 2 above its foot. So it is read within the index.
    for (const auto& [sign, text] : {std::pair("′", "of x_(j′)^r or"), std::pair("∗", "of x_(j*)^r or")}) {
        Print beside; // a power of the letter, not of its index
        beside.at(100, 50, "of x").at(120, 46, "r", 7).end().at(120, 52.5, "j", 7).at(123.5, 50.5, sign, 5);
        EXPECT_EQ(read(beside.at(126, 50, " or").end()), text);
    }

    // The power comes between two parts of the index in the text. The index has to be read whole
    // before it, or the "1" would be cut off from "t−".
    Print amid; // drawn before the index ends, as in turned lines
    amid.at(100, 50, "of b").at(120, 52.5, "t−", 7).at(120, 45.5, "φ", 7).at(127, 52.5, "1", 7);
    EXPECT_EQ(read(amid.at(130.5, 50, " is").end()), "of bₜ₋₁^φ is");
}

// The gaps are only 1.1 in the line and 0.8 in the index, too small for a blank by themselves. The
// change of font is what makes one needed between a word and a variable.
TEST(PageLayout, ReadsAVariableApartFromTheWordBeforeIt)
{
    Print page; // in other type, behind a thin blank
    page.at(100, 50, "as deg").at(131.1, 50, "x", 10, Print::Typewriter).at(136.1, 50, " or q");
    page.at(161.1, 53, "rank", 7).at(175.9, 53, "M", 7, Print::Typewriter).at(179.4, 50, " is").end();
    EXPECT_EQ(read(page), "as deg x or q_(rank M) is");
}

// Boxes may be higher or lower than what is drawn, and marks, accents and brackets have feet of
// their own. An index or a power is therefore measured against the foot of the line's letters.
TEST(PageLayout, TellsAPowerByTheLettersFeetRatherThanTheirBoxes)
{
    Print index; // behind a sign whose box reaches lower than its letter's
    index.at(100, 50, "N − x").at(125, 51.5, "i", 7).at(128.5, 50, " and").end();
    // This is the "−", the third character. Its box now ends 10 below the line, so that an "i"
    // compared with it would seem to be raised.
    index.letters[2].box.setBottom(60);
    EXPECT_EQ(read(index), "N − x_i and");

    Print item; // behind a mark in larger type
    item.at(100, 50, "•", 11.5).at(110, 50, "x").at(115, 51.5, "i", 7).at(118.5, 50, " and").end();
    EXPECT_EQ(read(item), "• x_i and");

    Print mean; // with its accent
    mean.at(100, 50, "x").at(100, 47, "¯").at(105, 46.4, "2", 7).at(108.5, 50, " and").end();
    // The accent is a piece of its own between "x" and the power. Once joined, the power follows
    // its letter directly.
    joinAccents(mean);
    EXPECT_EQ(read(mean), "x̄² and");

    // Large brackets hang from above.
    Print power, binomial;
    // The brackets have their feet at 43, above that of the "2" at 45. Against the bracket alone
    // it would be an index; against the line at 50 it is a power.
    power.at(100, 50, "is ").at(115, 43, "(").at(120, 50, "1 + x").at(145, 43, ")").at(150, 45, "2", 7);
    EXPECT_EQ(read(power.end()), "is (1 + x)²");
    binomial.at(100, 50, "the").at(118, 43, "(").at(123, 45.5, "N", 7).at(123, 53, "n", 7).at(127, 43, ")");
    EXPECT_EQ(read(binomial.end()), "the (N n)");
    // These rows are read without `withBars`, so they are parted by a blank and not by "; ". They
    // must be neither a power nor an index of the bracket.
    Print choice; // whose brackets are put into its line
    choice.at(100, 50, "is ").at(115, 50, "(", 9.5).at(120, 46, "m+n", 7).at(123.5, 54, "r", 7);
    choice.at(130.5, 50, ")(", 9.5).at(143.5, 46, "n", 7).at(140, 54, "r−k", 7).at(150.5, 50, ")", 9.5);
    EXPECT_EQ(read(choice.end()), "is (m+n r)(n r−k)");
    // Each row is a line that ends, at 43 and 58, around the formula's line at 50. They have to go
    // between its brackets, while the sentence below stays a line of its own.
    Print alone; // in a formula of its own, where the rows are lines
    alone.at(100, 50, "P(k) = (").at(140, 43, "n").end().at(140, 58, "k").end().line(145, 50, ")p");
    EXPECT_EQ(read(alone.line(100, 80, "is known.")), "P(k) = (n k)p\nis known.");
    Print units;
    units.at(100, 50, "of (Z/nZ)").at(145, 46, "×", 7).at(148.5, 50, ".").end();
    EXPECT_EQ(read(units), "of (Z/nZ)^×.");
    Print transposed;
    transposed.at(100, 50, "is (AB)").at(135, 46, "⊤", 7).at(138.5, 50, " or").end();
    EXPECT_EQ(read(transposed), "is (AB)^⊤ or");
    Print sum; // with its limits beside it
    sum.at(100, 50, "or ")
        .at(115, 42, "∑")
        .at(120, 46, "∞", 7)
        .at(120, 53, "i=1", 7)
        .at(130.5, 50, "x")
        .end();
    EXPECT_EQ(read(sum), "or ∑_(i=1)^∞ x");
    // The sign's 8.3 is smaller than the text's size, and its limits' 6.6 is closer to that than
    // in the other cases. The relation of the sizes has to decide, not a fixed one.
    Print smaller; // in the same type as in any other document, here with larger letters
    smaller.at(100, 50, "or ").at(115, 49.5, "∑", 8.3).at(119.2, 46, "N", 6.6).end();
    smaller.at(119.2, 50.7, "i=1", 6.6).at(131, 50, "x is").end();
    EXPECT_EQ(read(smaller), "or ∑_(i=1)^N x is");
    // The "t" is smaller than the sign before it and has its foot 2 higher, but it is a letter of
    // the line and no power of the sign.
    Print large; // in larger type than what it is taken of
    large.at(100, 50, "or ").at(115, 52, "∑", 15).at(122.5, 50, "t").at(127.5, 46, "u", 7).end();
    EXPECT_EQ(read(large.at(127.5, 52.5, "1", 7).at(131, 50, " is").end()), "or ∑t₁^u is");
    // The words "time T." reach from 100 to 135, below the sign and its limits. The "0" with its
    // foot at 53.5 must be read with the sign and not with the line at 62.
    Print integral; // in a line that a short word of the next one reaches
    integral.at(100, 50, "and ").at(120, 50, "∫").at(125, 44.5, "T", 7).end().at(123, 53.5, "0", 7).end();
    integral.at(131, 50, "f is").end().at(100, 62, "time T.").end();
    EXPECT_EQ(read(integral), "and ∫₀ᵀ f is time T.");
    // With brackets of type 20, the text between them is only half as large and 4 higher, but it
    // is the text and not a power.
    Print bracket; // in much larger type, as some fonts have it
    bracket.at(100, 50, "t = ").at(120, 54, "(", 20).at(130, 50, "a − b").at(155, 54, ")", 20).end();
    EXPECT_EQ(read(bracket), "t = (a − b)");
}

} // namespace
