/*
 * Checks withPlaces, which brings together two accounts of one page: the text a reader extracted
 * and the letters the page draws, with their boxes, fonts and codes. Most tests fill a Page with
 * line(), which adds to both accounts at once, then alter boxes, fonts, codes or rules by hand
 * before the call. What comes back is indexed by position in the text: a box for a character, its
 * spelling where one character stands for several, and the corrected text. Characters that are
 * dropped or merged leave a word joiner behind, so the indexes stay valid. The tests of
 * underscores and of lines to write on also send the result through PageLayout and readLines.
 */
#include "formats/pdf/PageLetters.h"

#include "formats/pdf/PageLayout.h"
#include "formats/pdf/PdfText.h"

#include <gtest/gtest.h>

#include <span>

using namespace formats;

namespace {

// Letters advance by this width and lines lie 20 apart, so a left edge divided by width is a
// column in the printed string. Most expected places below are counted that way.
constexpr double width = 5, height = 10;

// The font is an index into the page's list of fonts. The code and the foot keep their defaults,
// so tests that depend on them must set them afterwards.
PrintedLetter letterAt(char32_t character, const QRectF& box)
{
    return {{.box = box, .font = 0, .size = height}, character};
}

/// Lines of letters that are all as wide, as each reader has them.
struct Page
{
    // Lines are joined with "\r\n" and the last has no break behind it. A character on the second
    // line therefore has an index two higher than the letters and blanks before it suggest.
    QString text;
    PrintedLetters letters{.fonts = {"ABCDEF+Plain"}};
    // Used as the top edge of the next line's boxes. Tests set it back to draw over an earlier
    // line, or far down to draw off the page.
    double foot = 0;

    // The two strings may differ in length and order, which is what most tests are about. The
    // shift moves the boxes both right and down, as a shadow would be.
    void line(const QString& characters, const QString& printed, double shift = 0)
    {
        // The break goes in front of a line, so once there is text, even an empty line adds one.
        // Callers that draw a second layer with empty characters chop these two units off again.
        if (!text.isEmpty())
            text += "\r\n";
        text += characters;
        double x = shift;
        // Taken by code point, so a letter outside the 16-bit range gets one box and one column,
        // though it takes two places in the text.
        for (const uint character : printed.toUcs4()) {
            // A blank gets no letter but still takes its column. Indexes into the printed letters
            // therefore skip blanks, while indexes into the text count them.
            if (character != ' ')
                letters.letters.push_back(letterAt(character, {x, foot + shift, width, height}));
            x += width;
        }
        foot += 20;
    }
};

// Replaces the default font, so the one given here has index 0, which is the index letterAt
// writes.
Page lineIn(const QByteArray& font, const QString& characters)
{
    Page page{.letters = {.fonts = {font}}};
    page.line(characters, characters);
    return page;
}

/// From a file that tells nothing but the codes of its letters.
PrintedLetters unnamed(PrintedLetters printed)
{
    // The code has to be copied before the character is cleared, or it would be lost.
    // QChar::isSpace holds for control characters such as U+000C too, so those keep their code but
    // lose their name. The argument is a copy, and the caller's page stays as it was.
    for (PrintedLetter& letter : printed.letters) {
        letter.code = letter.character;
        if (QChar::isSpace(letter.character))
            letter.character = 0;
    }
    return printed;
}

TEST(PageLetters, EachCharacterOfTheTextHasItsPlace)
{
    Page page;
    page.line("Roots drink", "Roots drink");
    page.line("water.", "water.");
    const PageLetters placed = withPlaces(page.text, page.letters);
    // 11 characters, 2 for the break and 6 for "water." make 19. Index 6 is the "d" in column 6,
    // so its left edge is 30; index 15 is the "t" of "water.", in column 2 of the line at 20. The
    // blank at 5 was not drawn and has a null box.
    ASSERT_EQ(placed.letters.size(), 19);
    EXPECT_EQ(placed.letters[6].box, QRectF(30, 0, width, height));
    EXPECT_EQ(placed.letters[15].box, QRectF(10, 20, width, height));
    EXPECT_TRUE(placed.letters[5].box.isNull());
    EXPECT_EQ(placed.fonts.front(), "Plain");

    Page shadow; // of the head, which the text has but once
    shadow.line("ROOTS", "ROOTSROOTS");
    shadow.line("Tides", "Tides");
    // Index 7 is the "T" behind "ROOTS" and its break. The five surplus letters of the shadow must
    // not push it out of its own line.
    EXPECT_EQ(withPlaces(shadow.text, shadow.letters).letters[7].box.top(), 20);

    Page bold; // of headings that begin alike, each drawn twice
    for (const QString words : {"Exercise 1", "Exercise 2"}) {
        bold.line(words, words);
        // Going back by one line puts the copy over the heading just drawn, 0.3 off. Without the
        // chop below, the empty line would leave a second break in the text.
        bold.foot -= 20;
        bold.line({}, words, 0.3);
        bold.text.chop(2);
    }
    // The second heading starts at 12, so 14 is its "e" and the last letter its "2". A top of
    // exactly 20 means the first drawing of the second line: the copy lies at 20.3, and the first
    // heading at 0.
    EXPECT_EQ(withPlaces(bold.text, bold.letters).letters.back().box.top(), 20);
    EXPECT_EQ(withPlaces(bold.text, bold.letters).letters[14].box.top(), 20);

    Page web; // where each letter is drawn right after its shadow
    web.line("Specifying Supported", "SSppeecciiffyyiinngg SSuuppppoorrtteedd");
    for (size_t at = 0; at < web.letters.letters.size(); ++at) {
        // Two drawn letters share a place, and after the 20 letters of "Specifying" one column is
        // left for the blank. Letter 20 thus goes to 20 / 2 + 1 = 11, the index of the "S" of
        // "Supported".
        const size_t place = at / 2 + (at < 20 ? 0 : 1);
        web.letters.letters[at].box.moveTo(double(place) * width, double(at % 2));
    }
    const PageLetters heading = withPlaces(web.text, web.letters);
    EXPECT_EQ(heading.text, web.text);
    // 13 and 14 are the two "p" of "Supported", drawn as four in a row. They must be split into
    // two pairs rather than taken for one letter with three shadows.
    for (const int at : {0, 5, 11, 13, 14, 19})
        EXPECT_EQ(heading.letters[at].box.left(), at * width);

    Page other;
    other.line("Roots drink", "Leaves catch light");
    // An empty list of letters is the answer when text and print have nothing to do with each
    // other. Other tests check that list for being empty before they index it.
    EXPECT_TRUE(withPlaces(other.text, other.letters).letters.empty());
}

TEST(PageLetters, ALetterHasItsAccentThoughThePageHasThatFirst)
{
    Page page;
    page.line("if θ\r\n¨+ x = 0", "if ¨θ+ x = 0");
    PrintedLetters& printed = page.letters;
    // Letter 2 is the diaeresis and letter 3 the theta, blanks not counted. Putting them at the
    // same left edge makes the accent lie over its letter, and the spelling at the theta's index
    // then has the combining form behind it.
    printed.letters[2].box.moveLeft(printed.letters[3].box.left());
    EXPECT_EQ(withPlaces(page.text, printed).spelling.at(3), "θ\u0308");
}

TEST(PageLetters, ANoteHasItsPlaceThoughThePageHasItBeforeTheLineBeside)
{
    Page page;
    page.line("Note the mean of both fore you read. More", "Note fore you read. the mean of both More");
    const PageLetters placed = withPlaces(page.text, page.letters);
    // The page draws "fore you read." before "the mean of both", the reverse of the text. Both
    // parts must be matched out of order: "fore" in column 5 and "the" 15 columns further, in
    // column 20.
    EXPECT_EQ(placed.letters.at(int(page.text.indexOf("fore"))).box.left(), 5 * width);
    EXPECT_EQ(placed.letters.at(int(page.text.indexOf("the"))).box.left(), 20 * width);
}

TEST(PageLetters, HebrewWordsThatAPageRepeatsStayInTheirOwnLines)
{
    Page page;
    for (const QString& line : {"ברוכים", "הבאים", "ברוכים הבאים"}) {
        QString printed = line;
        // Boxes are laid out from left to right, so a Hebrew line has to be reversed to be printed
        // as it looks. The first letter of the text then has the rightmost box.
        std::ranges::reverse(printed);
        page.line(line, printed);
    }
    const PageLetters placed = withPlaces(page.text, page.letters);
    ASSERT_FALSE(placed.letters.empty());
    // The first word has 6 letters, so its first is in column 5. The second line starts at index 8
    // and its first letter is in column 4. The third starts at 15 and is 12 columns long, so
    // column 11. The tops tell the repeated words apart.
    EXPECT_EQ(placed.letters[0].box, QRectF(5 * width, 0, width, height));
    EXPECT_EQ(placed.letters[8].box, QRectF(4 * width, 20, width, height));
    EXPECT_EQ(placed.letters[15].box, QRectF(11 * width, 40, width, height));
}

TEST(PageLetters, LettersWithWrongNamesHaveThePlacesOfTheirLine)
{
    Page page;
    // The Latin letters stand where the font gives a wrong name, so these words can be placed by
    // their neighbours and their position in the line, not by their letters alone.
    page.line("ברוכים הבאים 25 לספרייה", "aייbפcל 25 xיאyה xיzודב");
    page.line("שלום לכל הילדים בגן", "qגב xידwיh לyל wולש");
    page.line("שלום לכל התלמידים", "xידימwתה לyל wוL"); // whose first two letters are one glyph
    const PageLetters placed = withPlaces(page.text, page.letters);
    EXPECT_EQ(placed.text, page.text);
    ASSERT_FALSE(placed.letters.empty());
    // Gives the column of a letter of a word, counted from the left in letter widths. A word that
    // occurs in two lines needs a start for the search, or the earlier one is found.
    const auto leftOf = [&](const QString& word, int letter, int from = 0) {
        return placed.letters[page.text.indexOf(word, from) + letter].box.left() / width;
    };
    EXPECT_EQ(leftOf("ברוכים", 0), 22);
    EXPECT_EQ(leftOf("25", 0), 8);
    EXPECT_EQ(leftOf("לספרייה", 6), 0);
    EXPECT_EQ(leftOf("בגן", 2), 0);
    const int last = int(page.text.lastIndexOf("שלום"));
    // One glyph in column 15 stands for two letters, so its box is halved. Hebrew runs leftward:
    // the first letter gets the right half, at 15.5, and the second the left half, at 15.
    EXPECT_EQ(leftOf("שלום", 0, last), 15.5);
    EXPECT_EQ(leftOf("שלום", 1, last), 15);
    EXPECT_EQ(leftOf("לכל", 0, last), 11);
}

TEST(PageLetters, WhatIsDrawnInAnotherOrderInHebrewHasItsOwnPlace)
{
    Page page;
    page.line(")( שלום לכל הילדים", ")םידליה לכל םולש(");
    const PageLetters placed = withPlaces(page.text, page.letters);
    // The text has both brackets in front, while the page has one at each end of the line. The
    // second is in column 16, behind 15 columns of words and blanks and the first bracket.
    EXPECT_EQ(placed.letters.at(0).box.left(), 0);
    EXPECT_EQ(placed.letters.at(1).box.left(), 16 * width);
}

TEST(PageLetters, APointOfHebrewOrArabicIsReadOnce)
{
    Page page; // whose font names a letter together with the points that it had elsewhere
    page.line("ברא\u05B8\n\u05E9ית", "תי\u05E9\u05B4ארב");
    // The page draws U+05B4, not U+05B8, so the point that the text alone has must disappear.
    EXPECT_EQ(withPlaces(page.text, page.letters).text.count(u'\u05B8'), 0);

    Page arabic; // where a letter's name has the point of another one as well
    arabic.line("معل\u064E\u0651م", "م\u0651لعم");
    EXPECT_EQ(withPlaces(arabic.text, arabic.letters).text.count(u'\u064E'), 0);
}

TEST(PageLetters, ALineBesideWhichAllRulesEndPartsNoColumns)
{
    Page page;
    page.line("Roots drink", "Roots drink");
    // Bars are horizontal rules and walls vertical ones. At 0 and 100 the bars lie on one side
    // only; at 50 they lie on both, and the bottom one runs across. Only the wall at 50 is left.
    page.letters.bars = {{0, 0, 50, 0}, {50, 0, 50, 0}, {0, 40, 100, 0}};
    page.letters.walls = {{0, 0, 0, 40}, {50, 0, 0, 40}, {100, 0, 0, 40}};
    EXPECT_EQ(withPlaces(page.text, page.letters).walls, std::vector{QRectF(50, 0, 0, 40)});
}

TEST(PageLetters, WhatTheTextHasOnlyABlankForIsRead)
{
    Page page;
    page.line("שלום Linux לכל הילדים", "םידליה לכל Linux 6 םולש");
    const PageLetters placed = withPlaces(page.text, page.letters);
    const auto number = placed.text.indexOf(u'6');
    ASSERT_GE(number, 0);
    // The text has nothing but a blank between the first word and "Linux", yet the "6" is drawn
    // there. It stands behind 17 columns of the printed line, and it must get that box as well as
    // be added to the text.
    EXPECT_EQ(placed.letters[number].box.left(), 17 * width);

    Page formula; // in whose font a minus has the name of a semicolon
    formula.line("However a 2 3", "However, a 2;3");
    std::vector<PrintedLetter>& letters = formula.letters.letters;
    // Letters 7 and 10 are the comma and the semicolon, and both get the code of a blank. In the
    // plain font the comma is read in place of the blank; in CMSY10 the semicolon's name is not
    // believed and the text's blank stays.
    letters[7].code = letters[10].code = ' ';
    formula.letters.fonts.push_back("CMSY10");
    letters[10].font = 1;
    EXPECT_EQ(withPlaces(formula.text, formula.letters).text, "However,a 2 3");
}

TEST(PageLetters, LettersThatAreToldTwiceAreReadOnce)
{
    Page page;
    page.line("roots and so roots", "roots and so roots");
    // Empty boxes mark these five letters as a second telling of "roots". They come back as five
    // word joiners, which keeps the text's length.
    for (auto& letter : std::span(page.letters.letters).last(5))
        letter.box = {};
    const PageLetters placed = withPlaces(page.text, page.letters);
    EXPECT_EQ(placed.text.toStdString(), ("roots and so " + QString(5, wordJoiner)).toStdString());
}

TEST(PageLetters, BracketsOfAScanStayAsTheyAreWithoutHebrewOrArabic)
{
    Page page;
    for (int line = 0; line < 2; ++line)
        page.line("Then the sum of all is f((x)) again", "Then the sum of all is f((x)) again");
    // Tilts the lines by one unit in 50, so that the last letter, at 170, lies 3.4 lower than the
    // first. The nested brackets must not be turned or reordered because of it.
    for (PrintedLetter& letter : page.letters.letters)
        letter.box.translate(0, letter.box.x() / 50);
    EXPECT_EQ(withPlaces(page.text, page.letters).text, page.text);
}

TEST(PageLetters, RecognisedWordsEndWhereTheirBlanksBegin)
{
    // The blank behind each word was drawn as one of its letters.
    for (const auto& [printed, end] : {std::pair("Roots  drink  rain", 30), {"Roots drink rain", 25}}) {
        Page page{.letters = {.fonts = {"GlyphLessFont"}}};
        page.line("Roots drink rain ", printed);
        // Index 4 is the "s" of "Roots", drawn from 20 to 25. With two columns before the next
        // word it is widened to 30, which leaves one for the blank; with a single column it stays
        // at 25.
        EXPECT_EQ(withPlaces(page.text, page.letters).letters[4].box.right(), end);
    }

    Page askew{.letters = {.fonts = {"GlyphLessFont"}}};
    for (int line = 0; line < 2; ++line)
        askew.line("Roots drink the rain and leaves catch light ",
                   "Roots  drink  the  rain  and  leaves  catch  light");
    // The same widening must be found when the letters of a line don't share one height, as on a
    // page scanned at an angle.
    for (PrintedLetter& letter : askew.letters.letters)
        letter.box.translate(0, letter.box.x() / 30);
    EXPECT_EQ(withPlaces(askew.text, askew.letters).letters[4].box.right(), 30);
}

TEST(PageLetters, ThePageTellsWhatTheTextHasOnlyAStandInFor)
{
    // The first string goes into the text, the second onto the page, and the third is the expected
    // reading. Some literals are split behind a hexadecimal escape because a following "c" or "9"
    // would otherwise be taken as part of the number.
    const struct
    {
        QString characters;
        QString printed;
        QString read;
    } cases[] = {
        {"They \x1Drst o\x1E"
         "ce",
         "They first office", "They ﬁrst oﬃce"},
        {"signi\x0C"
         "cant",
         "signi\x0C"
         "cant",
         "signiﬁcant"},
        {"A\x0B"
         "yBatch",
         "A\x0B"
         "yBatch",
         "AﬀyBatch"},
        {"the \x0C-axis, 7\x15"
         "9",
         "the \x0C-axis, 7\x15"
         "9",
         "the \u200B-axis, 7–9"},
        {"if \uD465 > 0", QString::fromUcs4(U"if \U0001D465 > 0"), "if x > 0"},
        {"the vector ¹, 5 µm", "the vector θ, 5 μm", "the vector θ, 5 µm"},
        {"if µ f 5 2 a", "if γ ≤ 5 − a", "if γ ≤ 5 − a"},
        {"\uFFFE猫は, a word-", "吾猫は, a word-", "吾猫は, a word-"},
        {"a word\uFFFE", "a word-", "a word\uFFFE"},
        {"\u0088 Leaves, \u0088", "\u0088 Leaves, \u0088", "• Leaves, \u200B"},
        {"\u0088 Leaves \u0088 roots", "\u0088 Leaves      \u0088 roots", "• Leaves • roots"},
        {"\x01Leaves, \x01 3", "§Leaves, § 3", "▪Leaves, § 3"},
        {"a well\u00ADknown word", "a well\u00ADknown word", "a well-known word"},
        {"ओप निकल्प", "आप विकल्प", "आप विकल्प"},
        {"टिप्पणि$याँ $5", "टिप्पणियाँ $5", "टिप्पणि\u2060याँ $5"},
    };
    // The same sign may be read differently by where it stands: U+000C between letters becomes the
    // ligature that completes "significant", but alone before "-axis" it turns into U+200B. U+0088
    // is a bullet at the start of an item and U+200B at the end of a line.
    for (const auto& [characters, printed, read] : cases) {
        Page page;
        page.line(characters, printed);
        EXPECT_EQ(withPlaces(page.text, page.letters).text.toStdString(), read.toStdString());
    }

    // TeX's bitmap fonts have "–", "λ" and "≥" under the same code.
    for (const auto& [signWidth, read] : {std::pair(5, "5 – 10 mg"), {6, "5 \u200B 10 mg"}}) {
        Page page{.letters = {.fonts = {""}}};
        page.line("5 \x15 10 mg", "5 \x15 10 mg");
        // Letter 1 is the sign. With a size of 10, a width of 5 settles it as the dash; at 6 it is
        // left undecided and U+200B takes its place.
        page.letters.letters[1].box.setWidth(signWidth);
        EXPECT_EQ(withPlaces(page.text, page.letters).text.toStdString(), read);
    }

    // The code of "ë" was that of "Î" on old Macs.
    Page dutch;
    dutch.line("IndustriÎle", "Industriële");
    dutch.letters.letters[8].code = U'ë';
    EXPECT_EQ(withPlaces(dutch.text, dutch.letters).text.toStdString(), "Industriële");

    Page libertine; // whose ligatures Qt Pdf takes for capitals
    // One capital in the text faces two drawn letters. The reading has the single character "ﬀ",
    // so the text doesn't grow.
    libertine.line("diUerent", "different");
    EXPECT_EQ(withPlaces(libertine.text, libertine.letters).text.toStdString(), "diﬀerent");

    // Even if there is one too few.
    Page page;
    page.line("Light for \uFFFE\uFFFE\uFFFE\uFFFE all day", "Light for roots all day");
    const PageLetters placed = withPlaces(page.text, page.letters);
    EXPECT_EQ(placed.spelling.at(10), "ro");
    EXPECT_EQ(placed.text.sliced(11), "ots all day");
}

TEST(PageLetters, SignsThatOnlyTheirFontNamesAreThoseThatThePageShows)
{
    // The font decides what a code means: "!" is an arrow in one row, and "5" an operator in
    // another. The font in the last row settles nothing, and its code comes back unchanged.
    const struct
    {
        QByteArray font;
        QString characters;
        QString read;
    } cases[] = {{"Symbol", "\uF0B7 if \uF06C \uF0B3 0", "• if λ ≥ 0"},
                 {"ABCDEF+Wingdings-Regular", "\uF0D8 done \uF0FC", "➢ done ✓"},
                 {"ABCDEF+OpenSymbol", "\uF0A7 if \uF062 = 1", "▪ if β = 1"},
                 {"ABCDEF+LMMathSymbols10", "\uF8F1 A \uF8E6", "⎧ A ⏐"},
                 {"ABCDEF+CMMI10", "` = y, \u000F", "ℓ = y, ϵ"},
                 {"ABCDEF+CMSY10", "X> \u001F Y 7\u2212\u2192 Z", "X⊤ ≻ Y \u2060\u2060↦ Z"},
                 {"ABCDEF+MSAM10", "% . ,", "≿ ≲ ≜"},
                 {"ABCDEF+CMEX10", "1 [ 2 \\ 3", "1 ⋃ 2 ⋂ 3"},
                 {"ABCDEF+AdvMT_SY", "X ! 1", "X → ∞"},
                 {"ABCDEF+AdvPi1", "p 5 a 4 b", "p < a > b"},
                 {"ABCDEF+ArevSans-Oblique", "\uEBE1 = ƒ (\uEF23)", "a = f (Σ)"},
                 {"ABCDEF+Fourier-Math-Symbols", "\u2329a\u232A", "⟨a⟩"},
                 {"ABCDEF+STIXMathCalligraphy-Regular", "in \uE238", "in L"},
                 {"ABCDEF+LMRoman10", "a \u0338= b", "a \u2060≠ b"},
                 {"ABCDEF+txsyc", "j , i < a", "j ≠ i ∉ a"},
                 {"ABCDEF+rtxmi", "a \u000F b", "a ϵ b"},
                 {"ABCDEF+Minion", "in \uF731\uF735\uF733\uF733 \uF8F1", "in 1533 ⎧"},
                 {"ABCDEF+OldStandard", "\uF6C5ез \uF6C8ога", "без тога"},
                 {"ABCDEF+Garuda", "ได\uF70B ป\uF702", "ได้ ปี"},
                 {"ABCDEF+Music", "a clef \uF0CF", "a clef \uF0CF"}};
    for (const auto& [font, characters, read] : cases) {
        const Page page = lineIn(font, characters);
        // With unnamed() the codes equal the characters and blanks have no name, so the font's
        // name is what is left to go by.
        EXPECT_EQ(withPlaces(page.text, unnamed(page.letters)).text.toStdString(), read.toStdString());
    }

    for (const auto& [font, characters, ligature] :
         {std::tuple("ABCDEF+LinLibertineO", u"\uE049is", "Th"), {"ABCDEF+Quicksand", u"\uE026ush", "ffl"}}) {
        const Page page = lineIn(font, QString::fromUtf16(characters));
        // One character stands for two or three letters here. The spelling can hold them, while
        // the text has one place.
        EXPECT_EQ(withPlaces(page.text, page.letters).spelling.at(0), ligature);
    }

    const struct
    {
        QByteArray font;
        QString character;
        const char* read;
    } letters[] = {{"ABCDEF+MSBM10", "R", "ℝ"}, {"ABCDEF+PazoMathBlackboardBold", "R", "ℝ"},
                   {"ABCDEF+txsyb", "R", "ℝ"},  {"ABCDEF+txsy", "N", "𝒩"},
                   {"ABCDEF+EUFM10", "g", "𝔤"}, {"ABCDEF+CMSY10", "N", "𝒩"},
                   {"ABCDEF+Math", "𝒮", "𝒮"},   {"ABCDEF+Math", "𝔽", "𝔽"}};
    // The spelling is compared because a letter such as "𝒩" doesn't fit into one 16-bit unit of
    // the text. The last two rows have mathematical letters already and must keep them.
    for (const auto& [font, character, read] : letters) {
        const Page page = lineIn(font, character);
        EXPECT_EQ(withPlaces(page.text, page.letters).spelling.at(0).toStdString(), read);
    }
}

TEST(PageLetters, CodesThatOnlyTeXHasForSignsAreReadAsThose)
{
    Page page; // where a large bracket's size is told, and letters have codes that Unicode left free
    // Unicode leaves U+1D4A1 and U+1D455 unassigned, since ℱ and ℎ have code points elsewhere.
    // They must still be read as those letters, and U+FE02, which the page doesn't draw, must
    // vanish.
    page.line("\U0001D4A1\U0001D49F \U0001D455 (\uFE02x)\uFE02", "\U0001D4A1\U0001D49F \U0001D455 (x)");
    const PageLetters placed = withPlaces(page.text, page.letters);
    EXPECT_EQ(QString(placed.text).remove(wordJoiner).toStdString(), "ℱD h (x)");
    // The "x" is in column 6 of what is drawn, though letters of two units each before it make its
    // index in the text higher.
    EXPECT_EQ(placed.letters[placed.text.indexOf(u'x')].box.left(), 6 * width);
}

TEST(PageLetters, ALetterWithACodeThatUnicodeLeftFreeDoesntTakeThePlaceOfTheNext)
{
    Page page;
    page.line("a = \U0001D4A3\U0001D45A [x]", "a = ℋ\U0001D45A [x]");
    const PageLetters placed = withPlaces(page.text, page.letters);
    // Two behind the "=" is the first unit of the unassigned letter. It must have column 4, where
    // ℋ is drawn, and not column 5, which belongs to the letter after it.
    EXPECT_EQ(placed.letters[placed.text.indexOf(u'=') + 2].box.left(), 4 * width);
}

TEST(PageLetters, LinesThatNobodySeesAreNotRead)
{
    Page page;
    page.line("Roots drink water.", "Roots drink water.");
    // Draws the next line over the first one. The foot is then 20 again, the hidden line takes the
    // row up to 40, and the last visible line has its top there.
    page.foot = 0;
    page.line("Roots drink water.", "Roots drink water.", 0.5); // its shadow
    page.line("Answers: 1 C, 2 B", "");                         // in a hidden layer
    page.line("Leaves catch light.", "Leaves catch light.");
    page.foot = 500;
    page.line("Draft, page 7", "Draft, page 7");
    // The page ends at 400 and the draft was put at 500, so it lies outside what can be seen.
    page.letters.pageSize = {400, 400};
    PageLetters placed = withPlaces(page.text, page.letters);
    EXPECT_TRUE(placed.letters.back().box.isNull()) << "or the page's foot would seem to be there";
    EXPECT_EQ(placed.text.remove(wordJoiner).simplified().toStdString(),
              "Roots drink water. Leaves catch light.");
}

TEST(PageLetters, WhatStandsAroundAHiddenLayerHasItsPlaceHoweverLongThatIs)
{
    const QString hidden = QString("Choose between two ways to set these lines. ").repeated(60);
    // The long passage of 44 × 60 = 2640 characters is once in the text alone and once on the page
    // alone. Neither may keep the line behind it from being matched, and neither is read.
    for (const auto& [text, printed] : {std::pair(hidden, QString()), {{}, hidden}}) {
        Page page;
        page.line("Roots drink water.", "Roots drink water.");
        page.line(text, printed);
        page.line("Leaves catch light.", "Leaves catch light.");
        const PageLetters placed = withPlaces(page.text, page.letters);
        ASSERT_FALSE(placed.letters.empty());
        EXPECT_EQ(placed.letters.front().box, QRectF(0, 0, width, height));
        // The passage takes up one row whether drawn or not, so the last line is at 40. Its full
        // stop is the 19th character, in column 18.
        EXPECT_EQ(placed.letters.back().box, QRectF(18 * width, 40, width, height));
        EXPECT_EQ(QString(placed.text).remove(wordJoiner).simplified().toStdString(),
                  "Roots drink water. Leaves catch light.");
    }
}

TEST(PageLetters, AWordThatIsDrawnManyTimesIsReadOnce)
{
    Page page; // with a white rim around a word, which parts it from the line below
    page.line("1 Tides Tides Tides rise", "1 Tides");
    // Three more copies go around the word, which makes four drawn for the three in the text. The
    // foot is reset before each, as line() moves it on.
    for (const double shift : {0.5, 1.0, -0.5}) {
        page.foot = 0;
        page.line({}, "  Tides", shift);
        page.text.chop(2);
    }
    page.foot = 0;
    page.line({}, "        rise");
    page.text.chop(2);
    const PageLetters placed = withPlaces(page.text, page.letters);
    EXPECT_EQ(QString(placed.text).remove(wordJoiner).simplified().toStdString(), "1 Tides rise");
    // The copy that is kept has to be the unshifted one, at exactly 10; the others start at 9.5,
    // 10.5 and 11. The last "e" is in column 11, behind the eight blanks in front of "rise".
    EXPECT_EQ(placed.letters[2].box.left(), 2 * width);
    EXPECT_EQ(placed.letters.back().box.left(), 11 * width);
}

TEST(PageLetters, TheWordsBesideAPlotsPointsHaveTheirPlaces)
{
    Page plot; // where many values are the same
    plot.line("●", "●");
    // Some 3000 letters in one spot face a single dot in the text. That surplus must not count as
    // a mismatch, which would give an empty result.
    plot.letters.letters.resize(3000, plot.letters.letters.front());
    plot.line("5", "5");
    EXPECT_FALSE(withPlaces(plot.text, plot.letters).letters.empty());

    Page misnamed; // in whose font the points are letters
    misnamed.line("Tides", "Tides");
    // 50 of the 55 letters have a name that the text lacks, so the share of matching letters is
    // small. The five of "Tides" must be enough.
    misnamed.line(QString(50, u'●'), QString(50, u'l'));
    EXPECT_FALSE(withPlaces(misnamed.text, misnamed.letters).letters.empty());
}

TEST(PageLetters, LettersWithoutWidthAreNotRead)
{
    Page page{.letters = {.fonts = {"Plain", "ABCDEF+ZWAdobeF"}}};
    page.line("the KB1B line", "the KB1B line");
    // These are the two "B", counted without blanks. Their boxes are as wide as the others', so it
    // is the font's name that gives them away.
    for (const int at : {4, 6})
        page.letters.letters[at].font = 1;
    QString text = withPlaces(page.text, page.letters).text;
    EXPECT_EQ(text.remove(wordJoiner).toStdString(), "the K1 line");
}

TEST(PageLetters, AWatermarkIsNotInTheWayOfTheText)
{
    const QString draft = "DRAFT";
    // The first value is the top of the first letter and the second how far each following one
    // moves down. A negative step thus makes the word rise, as a diagonal stamp does.
    for (const auto& [top, step] : {std::pair(10, 0), {30, -10}, {300, -50}}) { // also below the text
        Page page;
        for (const char* line : {"Roots drink water.", "Leaves catch light.", "Seeds wait for rain."})
            page.line(line, line);
        page.text += "\r\n" + draft;
        for (int index = 0; index < draft.size(); ++index) {
            const QRectF box(30. * index, top + step * index, 30, 40);
            page.letters.letters.push_back(letterAt(draft[index].unicode(), box));
            // The letters are four times as large as the text's, and their feet are set by hand to
            // match their boxes.
            page.letters.letters.back().size = 40;
            page.letters.letters.back().foot = box.bottom();
        }
        const PageLetters placed = withPlaces(page.text, page.letters);
        EXPECT_FALSE(placed.text.contains(draft));
        // The watermark is the last thing in the text, so the last box is one of its letters and
        // must be null, while the line it crosses stays.
        EXPECT_TRUE(placed.letters.back().box.isNull());
        EXPECT_TRUE(placed.text.contains("Leaves catch light."));
    }
}

TEST(PageLetters, FormulasHaveTheirSignsThoughTheFileHasLettersForThem)
{
    Page page;
    page.line("a 6= hbi, X f0, so \\left on", "a 6= hbi, X f0, so \\left on");
    page.letters.fonts = {"ABCDEF+CMR10", "ABCDEF+CMSY10", "ABCDEF+CMEX10"};
    const QString signs = "6hi0";
    for (PrintedLetter& letter : page.letters.letters) {
        // Columns 19 to 23 hold "\left", which is set in the font of signs as a whole. Its letters
        // must stay letters, while "6", "h", "i" and "0" in the same font are read as signs.
        const bool isInName = letter.box.x() >= width * 19 && letter.box.x() < width * 24;
        const bool isSign = isInName || signs.contains(QChar(char16_t(letter.character)));
        letter.font = letter.character == U'X' ? 2 : isSign ? 1 : 0;
    }
    EXPECT_EQ(withPlaces(page.text, unnamed(page.letters)).text, "a \u2060≠ ⟨b⟩, ∑ f′, so \\left on");

    // Above, a letter both named and coded "0" in this font was a prime. Here the name is an
    // apostrophe and the code "0", and the name is kept.
    Page named = lineIn("ABCDEF+CMSY10", "X' Y"); // some files tell which sign it is
    named.letters.letters[1].code = '0';
    EXPECT_EQ(withPlaces(named.text, named.letters).text, "X' Y");

    const struct
    {
        QByteArray font;
        QString characters;
        QString codes;
        QString read;
    } misnamed[] = {{"ABCDEF+LMMathSymbols10", "¶α♢ ♣β♣ ¶", "fxg jyj {", "{α} |β| ¶"},
                    {"ABCDEF+LMMathExtension10", "\uF8F6 \uF8EE \uF8F7", "\x10 \x11 \x22", "( ) ["}};
    for (const auto& [font, characters, codes, read] : misnamed) {
        Page page = lineIn(font, characters);
        auto letter = page.letters.letters.begin();
        // Codes and letters are walked in step. Blanks have no letter, so both strings need theirs
        // in the same places.
        for (const QChar code : codes) {
            if (code != u' ')
                letter++->code = code.unicode();
        }
        // The code decides, not the name: in the first row "¶" with the code "f" is a brace, and
        // with the code "{" it stays "¶".
        EXPECT_EQ(withPlaces(page.text, page.letters).text.toStdString(), read.toStdString());
    }

    // The stroke may be drawn before or behind its sign. Either way the first of the two
    // characters turns into a word joiner and the second into the negated sign.
    const QString drawnInTwo = "j \u0338= i, x /∈ A, y ∈/ B";
    Page relations;
    relations.line(drawnInTwo, drawnInTwo);
    EXPECT_EQ(withPlaces(relations.text, relations.letters).text, "j \u2060≠ i, x \u2060∉ A, y \u2060∉ B");

    Page brackets;
    brackets.letters.fonts = {"ABCDEF+CMEX10"};
    brackets.line("\uFFFE \u0001 \u0010 ! \"", "\u0002 \u0001 \u0010 ! \"");
    // Code 2 is expected as "(" here, where the text has U+FFFE for it and a ")" follows. In the
    // test of large signs the same code in the same font is "[".
    EXPECT_EQ(withPlaces(brackets.text, unnamed(brackets.letters)).text, "( ) ( ) [");
}

TEST(PageLetters, ALetterThatLeansOverIsNotApartFromWhatFollows)
{
    struct Case
    {
        const char *font, *nextFont, *text, *read;
        double gap; // in points
    };
    // The first font is that of the letters before the blank, the second that of those behind it.
    // The same gap of 2 is none behind the slanted "V" of CMMI10 but a blank in CMR10, and behind
    // CMTI10 it depends on what follows: "'s" joins, "(" doesn't.
    constexpr Case cases[] = {
        {"CMMI10", "CMMI10", "V ar", "Var", 2},       {"LatinModernMath-Regular", "CMR10", "V ar", "Var", 2},
        {"CMR10", "CMR10", "V ar", "V ar", 2},        {"CMTI10", "CMR10", "12 (3)", "12(3)", 1.4},
        {"CMTI10", "CMR10", "12 (3)", "12 (3)", 2},   {"CMTI10", "CMR10", "Chef 's", "Chef's", 2},
        {"CMTI10", "CMR10", "ten to", "ten to", 1.6}, {"CMITT10", "CMR10", "FILE .", "FILE.", 1.74}};
    for (const auto& [font, nextFont, text, read, gap] : cases) {
        Page page;
        page.line(text, text);
        page.letters.fonts = {font, nextFont};
        const auto blank = size_t(QString(text).indexOf(u' '));
        // Each text has one blank, so its index in the text is also the index of the first drawn
        // letter behind it.
        for (PrintedLetter& letter : std::span(page.letters.letters).subspan(blank)) {
            // The letters were laid out with a full column for the blank. Moving them by gap -
            // width leaves just the gap.
            letter.box.translate(gap - width, 0);
            letter.font = 1;
        }
        EXPECT_EQ(withPlaces(page.text, page.letters).text.remove(u'\u2060'), read) << text << gap;
    }
}

TEST(PageLetters, UnderscoresThatAreDrawnAsLinesAreRead)
{
    struct Case
    {
        const char *printed, *text, *read;
    };
    // The text has a blank for those within a line, and nothing for those at either end.
    constexpr Case cases[] = {{"log_file", "log file", "log_file"}, {"log_ of", "log of", "log_ of"},
                              {"of _log", "of log", "of _log"},     {"f(__log__)", "f( log )", "f(__log__)"},
                              {"or _ is", "or is", "or _ is"},      {"__log_", "log", "__log_"}};
    for (const auto& [printed, text, read] : cases) {
        Page page;
        page.text = text;
        double x = 0;
        for (const char character : std::string_view(printed)) {
            // An underscore is a rule 3 wide that ends at the letters' feet, and it advances by
            // 3.6 instead of a whole column.
            if (character == '_')
                page.letters.bars.push_back({x + 0.6, height - 0.4, 3, 0.4});
            else if (character != ' ')
                page.letters.letters.push_back(letterAt(character, {x, 0, width, height}));
            x += character == '_' ? 3.6 : width;
        }
        for (PrintedLetter& letter : page.letters.letters)
            letter.foot = height;
        // This one starts at the feet and runs below three letters. It must not be taken for an
        // underscore.
        page.letters.bars.push_back({0, height, 3 * width, 0.4}); // which underlines
        const PageLetters placed = withPlaces(page.text, page.letters);
        EXPECT_EQ(readLines(placed, 0, PageLayout(placed, 0, {}).lines(), {}).text(), read);
    }

    Page wide;
    wide.line("s → z / V V", "s → z / V V");
    for (PrintedLetter& letter : wide.letters.letters)
        letter.foot = height;
    // The rule fills column 9 exactly, the blank between the two "V", and lies just below the
    // feet. Unlike the underline above, it has no letters over it, so it is read.
    wide.letters.bars = {{9 * width, height, width, 0.4}};
    EXPECT_EQ(withPlaces(wide.text, wide.letters).text, "s → z / V_V");
}

TEST(PageLetters, ALineToWriteOnIsReadWhereverASentenceHasOne)
{
    struct Case
    {
        const char *text, *printed, *read;
        double drop = 1.3; // below the letters' feet
        double dash = 10;  // of the line's pieces, which end 10 points apart
    };
    constexpr Case cases[] = {
        {"The sea is .", "The sea is         .", "The sea is ____."},
        {"The sea is", "The sea is", "The sea is ____"},
        {"The sea is .", "The sea is         .", "The sea is ____.", 1.3, 7.5},
        {"a) 7 · 8 = b) 9", "a) 7 · 8 =                     b) 9", "a) 7 · 8 = ____ b) 9"},
        {"=", "         =", "= ____"},                                // behind a fraction
        {"The sea is .", "The sea is         .", "The sea is .", 6}}; // a row's border
    for (const auto& [text, printed, read, drop, dash] : cases) {
        Page page;
        page.line(text, printed);
        for (PrintedLetter& letter : page.letters.letters)
            letter.foot = height;
        // The four pieces cover 55 to 95, from behind "is" to the full stop in column 19. With a
        // dash of 7.5 there are gaps of 2.5 between them, and they must still be read as one line
        // of four underscores.
        for (const double end : {65, 75, 85, 95})
            page.letters.bars.push_back({end - dash, height + drop, dash, 0.4});
        const PageLetters placed = withPlaces(page.text, page.letters);
        EXPECT_EQ(readLines(placed, 0, PageLayout(placed, 0, {}).lines(), {}).text(), read);
    }
}

TEST(PageLetters, LargeSignsOfFormulasAreReadInTheirLinesThoughTheTextLacksThem)
{
    PrintedLetters printed{.fonts = {"ABCDEF+CMR10", "ABCDEF+CMEX10"}};
    double x = 0;
    // Letters of the text font advance one by one. Pieces in the font of large signs stay in one
    // column, each 0.6 of the height below the last, and move on once at the end.
    const auto print = [&](const QString& codes, int font, double foot) {
        for (const QChar code : codes) {
            printed.letters.push_back(letterAt(code.unicode(), {x, foot - height, width, height}));
            printed.letters.back().font = font;
            printed.letters.back().foot = foot;
            foot += 0.6 * height; // of the pieces that a line is drawn in
            x += font == 0 ? width : 0;
        }
        x += font == 0 ? 0 : width;
    };
    print("E", 0, 50);
    print("\u0002", 1, 41.9);
    print("X", 0, 50);
    print(" ", 1, 32.9);
    print("Y", 0, 50);
    print("\u000C\u000C", 1, 41.5);
    print("Z", 0, 50);
    const PageLetters page = withPlaces("E\r\n\r\nX\r\n \r\nY\r\n\u000C\r\n\u000CZ", unnamed(printed));
    EXPECT_EQ(QString(page.text).remove("\r\n").remove(wordJoiner), "E[X(Y|Z");
    // The signs were drawn with feet between 32.9 and 42.1 or so, away from the line's 50. They
    // must be given the line's foot, or they would be read as standing in a line of their own.
    for (const Letter& letter : page.letters)
        EXPECT_TRUE(letter.box.isNull() || std::abs(letter.foot - 50) < 0.1);

    for (const QByteArray font : {"ABCDEF+CMEX10", "ABCDEF+LMMathExtension10"}) {
        Page tall = lineIn(font, "\uF8EB\uF8ED"); // a bracket, in two pieces
        // The pieces have their feet at 29.5 and 47.5, in the same column. They become one bracket
        // with the foot of the line it belongs to, at 50, and the second piece leaves a word
        // joiner.
        tall.letters.letters[0].foot = 50 - 2.05 * height;
        tall.letters.letters[1].foot = 50 - 0.25 * height;
        tall.letters.letters[1].box.moveLeft(0);
        const PageLetters placed = withPlaces(tall.text, tall.letters);
        EXPECT_EQ(placed.text, QString(u'(') + wordJoiner);
        EXPECT_NEAR(placed.letters[0].foot, 50, 0.1) << font.constData();
    }

    Page lacking; // a sign in whose place it hasn't even a blank
    lacking.line("f[x]", "f[⟨x]");
    lacking.letters.letters[2].code = 3;
    // Without a place of its own in the text, the sign joins the spelling of the character in
    // front of it.
    EXPECT_EQ(withPlaces(lacking.text, lacking.letters).spelling.at(1), "[⟨");

    Page doubled; // for which the text has one blank
    doubled.letters.fonts = {"ABCDEF+CMEX10"};
    doubled.line("X Y", "X  Y");
    // Both signs go in before the "Y", in the order of their places. They share the blank at index
    // 1, whose spelling then holds two brackets.
    for (const double x : {width, 2 * width})
        doubled.letters.letters.insert(doubled.letters.letters.end() - 1,
                                       letterAt(u' ', {x, 0, width, height}));
    EXPECT_EQ(withPlaces(doubled.text, unnamed(doubled.letters)).spelling.at(1), "((");
}

TEST(PageLetters, ATypewritersSignsAreNoAccents)
{
    Page page;
    // Letters of equal width mark a typewriter's font, where these signs are characters in their
    // own right.
    page.line("if xˆ2 ˜ tol", "if xˆ2 ˜ tol");
    EXPECT_EQ(withPlaces(page.text, page.letters).text, "if x^2 ~ tol");
    // One narrower letter is enough to end that. The circumflex between "x" and "2" is still read
    // as "^", but the lone tilde stays as it was.
    page.letters.letters[0].box.setWidth(width / 2); // as in other fonts
    EXPECT_EQ(withPlaces(page.text, page.letters).text, "if x^2 ˜ tol");

    Page close; // to its word
    close.line("x `mod` y", "x `mod` y");
    // Letter 5 is the second backtick. Moved by 2 it overlaps the "d" but must not be taken for
    // its accent.
    close.letters.letters[5].box.translate(-2, 0);
    EXPECT_EQ(withPlaces(close.text, close.letters).text, close.text);
}

TEST(PageLetters, ATypewritersQuotesAreThoseThatWereTyped)
{
    for (const auto& [text, typed] : {std::pair("print(’tide’)", "print('tide')"),
                                      {"cat ‘ls -1‘ ’a’", "cat `ls -1` 'a'"},
                                      {"the ‘high tide’", "the ‘high tide’"}}) {
        Page page;
        page.line(text, text);
        // The codes tell what was typed. They don't settle it alone: in the third row the quotes
        // have such codes too, but open and close a phrase as a proper pair, and stay.
        for (PrintedLetter& letter : page.letters.letters)
            letter.code = letter.character == u'’' ? '\'' : letter.character == u'‘' ? '`' : letter.character;
        EXPECT_EQ(withPlaces(page.text, page.letters).text, typed);
        page.letters.letters[0].box.setWidth(width / 2); // as in other fonts
        EXPECT_EQ(withPlaces(page.text, page.letters).text, text);
    }
}

TEST(PageLetters, TheOptionsOfACommandsManualAreThoseThatWereTyped)
{
    // A manual's page is known by its head, which has the same name and section at both ends. The
    // second head also has "f(1)" twice but doesn't begin with it, so its minus signs stay.
    for (const auto& [head, options] : {std::pair("TIDE(1) General Commands Manual TIDE(1)", "--all -n1"),
                                        {"The sum f(1) of −f(1)", "−−all −n1"}}) {
        Page page;
        for (const char* line : {head, "−−all −n1"})
            page.line(line, line);
        EXPECT_EQ(withPlaces(page.text, page.letters).text, QString(head) + "\r\n" + options);
    }
}

TEST(PageLetters, ALetterThatABlankOrANumberPartsFromItsColumnRunsDownwardToo)
{
    const QString text = "第章水約7％を";
    PrintedLetters printed{.fonts = {"Plain"}};
    double y = 0;
    for (const QChar letter : QString("第章 水約7％を")) {
        // The letters go down one column with a gap where the blank is, though the text has none
        // there. The number must not stand upright by itself: turns is 1 for all of them.
        if (letter != u' ')
            printed.letters.push_back(letterAt(letter.unicode(), {0, y, height, height}));
        y += height;
    }
    for (const Letter& letter : withPlaces(text, printed).letters)
        EXPECT_EQ(letter.turns, 1);
}

TEST(PageLetters, TheLettersOfFormulasAreThePlainOnes)
{
    Page page;
    page.line("if 𝑥 > ℎ𝜃", "if 𝑥 > ℎ𝜃");
    // A letter of two units becomes a plain one and a word joiner, so the length stays. "ℎ" is a
    // single unit and leaves none.
    EXPECT_EQ(withPlaces(page.text, page.letters).text, "if x\u2060 > hθ\u2060");
}

TEST(PageLetters, ABlankThatDoesntBreakIsLikeAnyOther)
{
    Page page;
    page.line("1.\u00A0Roots", "1. Roots");
    const PageLetters placed = withPlaces(page.text, page.letters);
    EXPECT_EQ(placed.text, "1. Roots");
    EXPECT_TRUE(placed.letters[2].box.isNull());
}

TEST(PageLetters, JapaneseLettersAreTheUsualOnes)
{
    Page page;
    page.line("⻘い‧空2⻑い", "⻘い‧空2⻑い");
    EXPECT_EQ(withPlaces(page.text, page.letters).text, "青い・空2長い");
}

TEST(PageLetters, ATextThatHasOnlyNumbersForItsLettersIsReadable)
{
    const QStringList lines{
        "Roots take in the water that a plant needs", "and hold it in the earth while the leaves",
        "catch the light of the sun, and make sugar", "from it and the air. All that eats a plant",
        "lives on what the leaves and roots have made"};
    QString numbered;
    Page page;
    for (const QString& line : lines) {
        QString codes;
        for (const QChar letter : line) {
            // Letters are numbered in the order they first occur, so "R" becomes 0x80, "o" 0x81
            // and "t" 0x82. The text then holds nothing but such numbers and blanks.
            if (letter != ' ' && !numbered.contains(letter))
                numbered += letter;
            codes += letter == ' ' ? letter : QChar(char16_t(0x80 + numbered.indexOf(letter)));
        }
        page.line(codes, line);
    }
    for (PrintedLetter& letter : page.letters.letters)
        letter.code = 0x80 + numbered.indexOf(QChar(char16_t(letter.character)));
    EXPECT_EQ(withPlaces(page.text, page.letters).text.toStdString(), lines.join("\r\n").toStdString());
}

} // namespace
