/*
 * Checks that programs, printed output and algorithms keep their lines, indents and blanks, while
 * sentences that merely name a bit of code still flow together. A test sets words on a Print at x
 * and y, in points and with y growing down the page, and compares what read, readFrom or readLines
 * makes of them. One line is mostly 12 points below the other, and letters mostly take 5, so 20
 * points make an indent of four blanks. Where words fill columns, printOnSteps sets the letters,
 * and placeOnSteps has to work on the page before it is read.
 */
#include "formats/support/Print.h"

#include "formats/pdf/letters/SpacedWords.h"
#include "formats/pdf/letters/SteppedWords.h"

#include <gmock/gmock.h>

#include <functional>

using namespace formats;

namespace {

TEST(PageLayout, KeepsTheLinesAndIndentsOfAProgramButNotOfASentenceWithAWordOfIt)
{
    // The indent of 20 points gives the four blanks before print(letter). From 102 to 126 is twice
    // the usual step of 12, so an empty line is expected before end.
    Print page;
    page.lines(100, 50, tide).line(120, 90, "for letter in word:", size, Print::Typewriter);
    page.line(140, 102, "print(letter)", size, Print::Typewriter);
    page.line(120, 126, "end", size, Print::Typewriter);
    // A typewritten word with prose behind it must not make its line a program, so the line at 162
    // joins it with a blank.
    page.at(100, 150, "print", size, Print::Typewriter).at(130, 150, "writes a letter, and goes on to").end();
    page.line(100, 162, "the next one.");
    EXPECT_THAT(read(page), testing::EndsWith("\nfor letter in word:\n    print(letter)\n\nend\n"
                                              "print writes a letter, and goes on to the next one."));

    // The same words are read in two ways: with prose behind them at 86 they belong to the
    // sentence above, and alone at 110 they make a line of their own.
    Print sentence;
    sentence.lines(100, 50, tide)
        .at(100, 86, "print(letter)", size, Print::Typewriter)
        .line(170, 86, "does.");
    sentence.line(120, 110, "print(letter)", size, Print::Typewriter);
    EXPECT_THAT(read(sentence), testing::EndsWith(" as it always did in print(letter) does.\nprint(letter)"));

    Print above; // programs in smaller type
    above.at(100, 50, "tide.ebb()", size, Print::Typewriter).line(155, 50, "tells more.");
    above.line(100, 68, "print(ebb)", 8, Print::Typewriter).line(100, 78, "end", 8, Print::Typewriter);
    // Here the typewritten words have their line to themselves, yet they end the sentence above
    // and have to join it. The smaller lines below stay apart.
    above.lines(100, 100, tide).line(100, 136, "tide.now().", size, Print::Typewriter);
    above.line(100, 154, "print(letter)", 8, Print::Typewriter).line(100, 164, "end", 8, Print::Typewriter);
    EXPECT_THAT(read(above), testing::AllOf(testing::StartsWith("tide.ebb() tells more.\nprint(ebb)\nend\n"),
                                            testing::EndsWith(" did in tide.now().\nprint(letter)\nend")));

    Print named; // in the margin
    named.lines(100, 50, tide).line(100, 90, "print(letter)", size, Print::Typewriter);
    // The first piece stands 30 points left of the text's edge. Though two typewritten pieces open
    // this line, the words behind them make it prose, so it goes on into the line at 126.
    named.at(70, 114, "print", size, Print::Typewriter)
        .at(100, 114, "print(letters)", size, Print::Typewriter);
    named.line(175, 114, "writes the letters of").line(100, 126, "a word.");
    EXPECT_THAT(read(named),
                testing::EndsWith("\nprint(letter)\nprint print(letters) writes the letters of a word."));
}

TEST(PageLayout, ReadsAProgramWithoutTheNumbersOfItsLines)
{
    Print page;
    page.lines(100, 50, tide);
    const double blank = 1.1 * size / 2; // wider than letters, as TeX sets it
    const QStringList program{"for tide in tides:", "    if tide:", "        print(\"high␣tide\")"};
    for (int index = 0; index < program.size(); ++index) {
        const QString words = program[index].trimmed();
        // The difference of the two lengths counts the leading blanks: 0, 4 and 8, so the lines
        // start at 100, 122 and 144. Though 5.5 is more than a letter takes, the same counts have
        // to come back.
        const double y = 100 + 12 * index, indent = blank * double(program[index].size() - words.size());
        // The number is in smaller type and left of the edge at 100. It has to drop out, unlike
        // the numbers of printed rows in a later test.
        page.at(93, y, QString::number(index + 1), 7).line(100 + indent, y, words, size, Print::Typewriter);
    }
    // The sign for a visible blank is read as a plain blank, hence the replacement.
    const std::string expected = program.join('\n').replace("␣", " ").toStdString();
    EXPECT_THAT(read(page), testing::HasSubstr("\n" + expected + "\n"));
    // An excerpt from the first words to the last keeps the same indents as the page.
    EXPECT_EQ(readFrom(page, "for tide", "\")"), expected);

    Print overleaf; // where it goes on far from its edge
    overleaf.at(93, 50, "8", 7).line(320, 50, "moon);", size, Print::Typewriter);
    overleaf.at(93, 62, "9", 7).line(100, 62, "print(tide);", size, Print::Typewriter);
    // The line below has its edge at 100, so moon is 220 points in, which at 5 a letter makes 44
    // blanks.
    EXPECT_THAT(read(overleaf), testing::StartsWith(std::string(44, ' ') + "moon);\nprint(tide);"));
}

TEST(PageLayout, ReadsAProgramThatGoesOnInTheNextColumn)
{
    Print page;
    page.at(90, 100, "1", 5).line(110, 100, "import tide", size, Print::Typewriter);
    // This note in small type starts with a number as well, but it is no line of the program and
    // must not come between its two halves.
    page.line(110, 115, "1 Of the harbour, by night and by day.", 7);
    // Numbers with nothing beside them leave neither a digit nor an empty line in the result.
    page.line(390, 50, "2", 5).line(390, 62, "3", 5);
    page.at(390, 74, "4", 5).line(410, 74, "class Moon:", size, Print::Typewriter);
    // The indent counts from the edge of this column: 430 is 20 points right of class, which makes
    // four blanks.
    page.at(390, 86, "5", 5).line(430, 86, "pass", size, Print::Typewriter);
    EXPECT_THAT(read(page), testing::HasSubstr("import tide\nclass Moon:\n    pass"));
}

TEST(PageLayout, KeepsTheNumbersOfTheRowsThatAProgramPrints)
{
    const QStringList output{"> head(tides)", "      harbour height", "1   Lighthaven    3.2",
                             "2     Saltford    2.9"};
    // Without the command, the output starts with its indented heads. The digits below must count
    // as part of the rows in both cases, and not as numbers of lines.
    for (const QStringList& lines : {output, output.sliced(1)}) {
        Print page;
        page.lines(100, 50, tide);
        for (int index = 0; index < lines.size(); ++index)
            page.line(100, 100 + 12 * index, lines[index], size, Print::Typewriter);
        EXPECT_THAT(read(page), testing::EndsWith("\n" + lines.join('\n').toStdString()));
    }
}

TEST(PageLayout, JoinsTheLinesOfAProgramThatHadNoRoom)
{
    // TeX indents the rest of a line by a length of its own. Numbers may stand on either side.
    const struct
    {
        // Points from the edge at 100. With blanks of 5.5 points, 22 and 44 are indents of four
        // and eight; 20 is no whole number of blanks, as the rest of a broken line may be.
        double indent;
        // An empty number marks the rest of the line above, and nothing is printed beside it.
        QString number, words;
    } lines[]{{0, "1", "def rise(tide):"},
              {22, "2", "height = tide.height +"},
              {20, "", "tide.wind"},
              {22, "3", "if height > 3:"},
              {44, "4", "return height"}};
    for (const bool isOnLeft : {true, false}) {
        Print page;
        page.lines(100, 50, tide);
        double y = 100;
        for (const auto& [indent, number, words] : lines) {
            // Numbers on the left are added before the words and those on the right after them, so
            // the page has them in the order in which they stand.
            if (isOnLeft && !number.isEmpty())
                page.at(90, y, number, 7);
            page.at(100 + indent, y, words, size, Print::Typewriter);
            if (!isOnLeft && !number.isEmpty())
                page.at(350, y, number, 7);
            page.end();
            y += 12;
        }
        // A copy, as these edges hold for this page alone. They end the text at 330, which leaves
        // the numbers at 350 outside.
        PdfHabits withEdges = habits;
        withEdges.edges[0] = {100, 330};
        const SectionText text = readLines(page, 0, PageLayout(page, 0, withEdges).lines(), {});
        // The rest of the broken line joins with a single blank, and its own indent is lost.
        EXPECT_THAT(text.text().toStdString(),
                    testing::HasSubstr("\ndef rise(tide):\n    height = tide.height + tide.wind\n"
                                       "    if height > 3:\n        return height"));
    }
}

TEST(PageLayout, KeepsTheBlanksAndCommentsOfAProgram)
{
    Print page;
    // The sign ends at 105 and print starts at 120, so the 15 points between them make three
    // blanks.
    page.lines(100, 50, tide).at(100, 100, "+", size, Print::Typewriter);
    // The curly quotes and the long minus have to come back as the plain signs of a program.
    page.line(120, 100, "print(’tide’ − 1)", size, Print::Typewriter);
    // Ten points in make two blanks. The word ends at 125, and the 25 points up to its comment
    // make five more.
    page.at(110, 112, "ebb", size, Print::Typewriter).line(150, 112, "// when the water goes and");
    page.line(110, 124, "// comes back");
    page.line(110, 136, "/* twice").line(110, 148, "a day */");
    page.line(110, 160, "flood = the_highest_water_of_all_days *", size, Print::Typewriter);
    // The small arrow tells that the line above goes on. It drops out, and tide follows behind one
    // blank in spite of its own indent.
    page.at(130, 172, "↪", 7).line(145, 172, "tide", size, Print::Typewriter);
    EXPECT_THAT(
        read(page),
        testing::EndsWith(
            "\n+   print('tide' - 1)\n  ebb     // when the water goes and\n"
            "  // comes back\n  /* twice\n  a day */\n  flood = the_highest_water_of_all_days * tide"));
}

TEST(PageLayout, KeepsTheBracketsBesideTheIndentedLinesOfAProgram)
{
    Print page;
    // Three of the four lines are indented and only the bracket stands at the edge, so the place
    // where most lines begin must not be taken for the edge. The blanks are part of the words
    // here, and x is 100 throughout.
    const QStringList program{"    tide.height = tide.height + wind.speed * 3;",
                              "    tide.time = tide.time + moon.day / 28 + 1;", "}",
                              "    print(tide.height, tide.time, wind.speed, 1);"};
    for (int index = 0; index < program.size(); ++index)
        page.line(100, 100 + 12 * index, program[index], size, Print::Typewriter);
    EXPECT_EQ(read(page), program.join('\n').toStdString());
}

TEST(PageLayout, KeepsTheNamesOfPrintedRowsBesideTheirIndentedHeads)
{
    Print page;
    // The heads come three times among five lines, so most of the output starts far from the edge
    // at which low stands.
    const QString heads = "            State 1 State 2 State 3 State 4";
    const QStringList output{"$`Percentages foretold`", heads, heads, heads, "low         74.50"};
    for (int index = 0; index < output.size(); ++index)
        page.line(100, 100 + 12 * index, output[index], size, Print::Typewriter);
    EXPECT_EQ(read(page), output.join('\n').toStdString());
}

TEST(PageLayout, KeepsAnArrowInATableOfSignsThatLooksLikeThatOfABrokenLine)
{
    Print page;
    page.at(100, 100, "↦").line(115, 100, "\\mapsto", size, Print::Typewriter);
    // This arrow drops out where it marks the rest of a broken program line. Here the row above
    // has a sign in the same place, and both are entries of the table, so it stays.
    page.at(100, 112, "↪").line(115, 112, "\\hookrightarrow", size, Print::Typewriter);
    EXPECT_THAT(read(page), testing::EndsWith("↪ \\hookrightarrow"));
}

TEST(PageLayout, JoinsWhatASignTellsToBeBroken)
{
    Print page;
    // The bent arrow at the line's end drops out and no blank takes its place: tide_ and height
    // make one name, in prose as well as in the program below.
    page.lines(100, 50, tide).at(100, 86, "the past. It turns on the variable tide_").line(300, 86, "↩", 7);
    page.line(100, 98, "height of the harbour.");
    page.at(100, 122, "print(tide", size, Print::Typewriter).line(150, 122, "↩", 7);
    // The indent of 20 points must not turn into blanks either, or the name tide_height would fall
    // apart.
    page.line(120, 134, "_height)", size, Print::Typewriter);
    EXPECT_THAT(read(page),
                testing::EndsWith("the variable tide_height of the harbour.\nprint(tide_height)"));
}

TEST(PageLayout, TellsAProgramsLastLineFromThePagesFoot)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    // The pages end alike, with the same word at the same height, as they would with a foot that
    // is repeated. Only the chapter's name differs between them.
    for (const QString& chapter : {"Ebb and flood", "What the moon does", "Storms"}) {
        Print page;
        page.lines(100, 50, tide).line(100, 86, chapter);
        page.line(100, 110, "if tide:", size, Print::Typewriter);
        page.line(120, 122, "return", size, Print::Typewriter);
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    // The habits come from all three pages together, since what is repeated shows only across
    // pages.
    PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    // The fonts of programs are set here rather than left as measured, so that the typewritten
    // lines can be known as a program.
    measured.programFonts = habits.programFonts;
    EXPECT_EQ(PageLayout(*pages.back(), 2, measured).lines().back().kind, PageLine::Kind::Program);
}

TEST(PageLayout, ReadsAProgramWhoseLettersTeXSetsApart)
{
    Print page;
    page.lines(100, 50, tide);
    // Narrowing each t gives the prose letters of unequal width, unlike the program below, whose
    // letters lie 6 apart. One index serves text and letters, which run in step.
    for (int at = 0; at < page.text.size(); ++at) {
        if (page.text[at] == u't')
            page.letters[at].box.setWidth(2);
    }
    // All but a word's last letter reach to the next one. Qt Pdf has a blank for each gap.
    for (double y = 100;
         const QStringList& line : {QStringList{"for", " ", "tide", " ", "in", " ", "tides", ":"},
                                    {" ", " ", " ", " ", "print", "(", "tide", ")"}}) {
        double x = 120;
        for (const QString& word : line) {
            for (const QChar letter : word) {
                page.at(x, y, letter, size, Print::Typewriter).letters.back().box.setWidth(6);
                x += 6;
            }
            // The last letter is 5 wide on a step of 6, so with the 0.3 added below a gap of 1.3
            // opens before the next word, though no blank is meant there.
            page.letters.back().box.setWidth(word == " " ? 0 : 5);
            // A blank enters the text behind each word, also between print and its bracket. Only
            // the words that are blanks themselves, 6 points wide, may remain; four of them make
            // the second line's indent.
            page.at(x, y, " ");
            x += 0.3;
        }
        page.end();
        y += 12;
    }
    // The habits are measured on this page alone instead of taken from the shared ones, so the
    // page itself has to tell which lines are a program.
    const PdfHabits measured =
        PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(page); });
    EXPECT_THAT(readLines(page, 0, PageLayout(page, 0, measured).lines(), {}).text().toStdString(),
                testing::EndsWith("\nfor tide in tides:\n    print(tide)"));
}

/// Prints each word as wide as so many steps of 6 points, with its letters evenly in it. The file seems to
/// have a blank after each.
void printOnSteps(Print& page, double y, int indent, const QStringList& words,
                  const std::function<double(QChar)>& widthOf)
{
    constexpr double step = 6;
    double x = 100 + indent * step;
    for (const QString& word : words) {
        const double room = double(word.size()) * step;
        double width = 0;
        for (const QChar letter : word)
            width += widthOf(letter);
        // The spare room is split into equal gaps before, between and after the letters. If the
        // letters of fill are 3 wide, they take 12 of its 24 points, so its five gaps are 2.4
        // each.
        const double gap = (room - width) / double(word.size() + 1);
        double left = x + gap;
        // Blanks are not drawn, but their room still counts, so a word of two blanks leaves two
        // steps empty. Blanks have to be words of their own: a word with leading ones would start
        // as if it had none.
        for (const QChar letter : word.trimmed()) {
            page.at(left, y, letter).letters.back().box.setWidth(widthOf(letter));
            left += widthOf(letter) + gap;
        }
        // The blank gets the x at which the word began, not that at which it ended, so its place
        // tells nothing of a gap.
        page.at(x, y, " ");
        x += room;
    }
    page.end();
}

TEST(PageLayout, ReadsAProgramInTheTypeOfTheTextWhoseWordsFillColumns)
{
    const auto widthOf = [](QChar letter) { return QStringView(u"fijlt.:()”").contains(letter) ? 3. : 5.; };
    Print page;
    page.lines(100, 50, tide);
    // The two blanks before fill take columns 14 and 15. The bar added below lies in the second of
    // them, which leaves one blank and makes the name _fill.
    printOnSteps(page, 100, 0, {"def", " ", "tide", "(", "self", ",", "  ", "fill", "):"}, widthOf);
    printOnSteps(page, 112, 4, {"if", " ", "fill", ":"}, widthOf);
    printOnSteps(page, 124, 8, {"self", ".", "low", "  ", "=", " ", "”", "wide", "”"}, widthOf);
    page.lines(100, 150, tide);
    page.fonts.front() = "2015";                              // a bitmap font
    // Column 15 starts at 190, and a bar of 3 points set 1.5 in is centred on its step of 6.
    placeOnSteps(page, {{100 + 15 * 6 + 1.5, 99.5, 3, 0.1}}); // the "_"
    EXPECT_THAT(read(page), testing::HasSubstr("\ndef tide(self, _fill):\n    if fill:\n"
                                               "        self.low  = \"wide\"\nthe water comes and goes"));

    Print dotted; // names, and signs that are set one by one
    // The file name is one word, dot and all, while the brackets and quotes are words of one sign
    // each. The gaps around a sign, 1.5 on either side of a bracket, must not be read as blanks.
    printOnSteps(dotted, 100, 0, {"tide", "(", "”", "low", "”", ",", " ", "list.files", "(", ")", ")"},
                 widthOf);
    placeOnSteps(dotted, {});
    EXPECT_EQ(read(dotted), "tide(\"low\", list.files())");
}

TEST(PageLayout, KeepsTheNumbersOfPrintedRowsWhoseWordsFillColumns)
{
    Print page;
    page.lines(100, 50, tide);
    const auto print = [&](double y, int indent, const QStringList& words) {
        printOnSteps(page, y, indent, words, [](QChar letter) { return letter == u'l' ? 3. : 4.5; });
    };
    print(100, 4, {"harbour", "  ", "tide", "  ", "moon", "  ", "wind"});
    // The digits fill column 0, which the heads leave empty, and the names start in column 4 below
    // harbour. They look like numbers of lines, but belong to the rows and have to stay.
    print(112, 0, {"1", "   ", "Saltend", "  ", "high", "  ", "full", "  ", "west"});
    // A shorter word takes more blanks: low with three fills as many steps as high with two, so
    // the columns stay in line.
    print(124, 0, {"2", "   ", "Norwick", "  ", "low", "   ", "new", "   ", "east"});
    placeOnSteps(page, {});
    EXPECT_THAT(read(page),
                testing::EndsWith("\n    harbour  tide  moon  wind\n1   Saltend  high  full  west\n"
                                  "2   Norwick  low   new   east"));
}

TEST(PageLayout, ReadsTheDrawnUnderscoresOfAProgramWhoseWordsFillColumns)
{
    const auto widthOf = [](QChar letter) {
        return letter == u'_' ? 3.6 : QStringView(u"filt(),").contains(letter) ? 3 : 5.4;
    };
    Print page;
    printOnSteps(page, 100, 0, {"low_tide_of", "(", "__init__", ",", " ", "high_", ")", " ", "=", " ", "_x_"},
                 widthOf);
    std::vector<QRectF> bars;
    for (int at = 0; at < page.text.size(); ++at) {
        if (page.text[at] == u'_') {
            // The underscores were set as letters to find their places. A bar starts 0.6 into its
            // letter and is 3 wide, so it ends where the letter's 3.6 points do.
            bars.emplace_back(page.letters[at].box.left() + 0.6, 99.8, 3, 0);
            // The letter turns into a blank with an empty box instead of being removed, which
            // keeps text and letters in step for the places that follow.
            page.text[at] = u' ';
            page.letters[at] = {};
        }
    }
    // Two bars side by side have to give two underscores, as in __init__, and one at the start or
    // end of a word has to stay joined to it.
    placeOnSteps(page, bars);
    EXPECT_EQ(read(page), "low_tide_of(__init__, high_) = _x_");
}

TEST(PageLayout, TellsTheSmallNumbersOfLinesFromTheirWordsThatFillColumns)
{
    const auto widthOf = [](QChar letter) { return QStringView(u"ilt()").contains(letter) ? 3. : 5.; };
    Print page;
    // The number stands 8 points left of the first column, in type of 6. It has to drop out
    // without shifting the columns.
    page.lines(100, 50, tide).at(92, 100, "1", 6);
    printOnSteps(page, 100, 0, {"tide", " ", "=", " ", "low", "(", "moon", ")"}, widthOf);
    page.at(92, 112, "2", 6);
    printOnSteps(page, 112, 0, {"print", "(", "tide", ",", " ", "moon", ")"}, widthOf);
    placeOnSteps(page, {});
    EXPECT_THAT(read(page), testing::HasSubstr("\ntide = low(moon)\nprint(tide, moon)\n"));
}

TEST(PageLayout, ReadsATypewritersLettersThatFillWiderColumns)
{
    Print page;
    // With letters of 4.7, fill takes 18.8 of its 24 points, which leaves five gaps of 1.04.
    printOnSteps(page, 100, 0, {"fill", " ", "<-", " ", "new", "(", "\"", "tide", "\"", ",", " ", "low", ")"},
                 [](QChar) { return 4.7; });
    // This starts at 1, since a letter is compared with the one before it. The blank behind each
    // word keeps the letters of two words apart, and signs such as <- keep their gaps.
    for (size_t at = 1; at < page.letters.size(); ++at) { // within words, their boxes touch
        if (page.text[int(at)].isLetter() && page.text[int(at) - 1].isLetter())
            page.letters[at - 1].box.setRight(page.letters[at].box.left());
    }
    // Set after the loop, these letters keep their width of 4.7. They look like one word that is
    // set apart, but only the line above is checked.
    printOnSteps(page, 112, 0, {"f", " ", "i", " ", "l", " ", "n", " ", "e", " ", "t", " ", "d", " ", "o"},
                 [](QChar) { return 4.7; });
    placeOnSteps(page, {});
    // The words that placeOnSteps has found must come through this step unchanged.
    joinSpacedWords(page);
    EXPECT_THAT(read(page), testing::StartsWith("fill <- new(\"tide\", low)"));
}

TEST(PageLayout, KeepsTheStepsAndIndentsOfAnAlgorithm)
{
    Print page;
    // Key words stand between asterisks.
    const auto print = [&](double y, const QStringList& steps, const QStringList& numbers = {}) {
        for (int index = 0; index < steps.size(); ++index) {
            const QString words = steps[index].trimmed();
            // Three leading blanks move a step 15 points in, from 120 to 135.
            double x = 120 + size / 2 * double(steps[index].size() - words.size());
            // Past the end of the list, value gives an empty string, so an algorithm without
            // numbers needs no case of its own.
            page.at(110, y, numbers.value(index), 7);
            Print::Font font = Print::Plain;
            // The pieces are plain and bold by turns. A step that opens with an asterisk yields an
            // empty first piece, so its key word still comes out bold: *if* the tide splits into
            // nothing, if, and the rest.
            for (const QString& piece : words.split(u'*')) {
                page.at(x, y, piece, size, font);
                x += size / 2 * double(piece.size());
                font = font == Print::Plain ? Print::Bold : Print::Plain;
            }
            page.end();
            y += 12;
        }
    };
    page.lines(100, 50, tide).line(100, 86, "the past.");
    print(100, {"look at the moon", "*if* the tide is low *then*", "   wait for it", "*end if*"});
    page.lines(100, 150, tide);
    // The third step has no number and goes on with the second, so the two are read as one. Unlike
    // those of a program, the numbers stay, and the indent follows them.
    print(200,
          {"*while* the tide is low *do*", "   wait for the water in", "   a harbour", "   look at the moon",
           "*return* the tide"},
          {"1", "2", "", "3", "4"});
    EXPECT_THAT(read(page), testing::HasSubstr(" the past.\nlook at the moon\nif the tide is low then\n"
                                               "   wait for it\nend if\nthe water comes"));
    EXPECT_THAT(read(page), testing::EndsWith("\n1 while the tide is low do\n"
                                              "2    wait for the water in a harbour\n"
                                              "3    look at the moon\n4 return the tide"));
    // The excerpt starts at a word, yet the three blanks before it come along.
    EXPECT_EQ(readFrom(page, "wait for it", "end if"), "   wait for it\nend if");
}

} // namespace
