/*
 * Draws small pages by hand and checks how the layout code sorts and reads them: which lines are
 * running text, margin notes, footnotes, table cells or program lines, and in what order they come
 * out. Each test builds a Print from pieces with a position and, where it matters, a type size;
 * read() gives the text of a whole page, readFrom() that of a mark between two strings, and
 * layOut() the lines with their kinds. Tests in which other pages matter measure a PdfHabits first
 * and hand it to PageLayout. The positions carry the meaning: lines of text mostly stand 12 apart
 * and a letter counts as half its type size, so a small shift can change what a test covers.
 */
#include "formats/support/Print.h"

#include <gmock/gmock.h>

using namespace formats;

namespace {

TEST(PageLayout, ReadsWhatIsBesideTheTextBetweenItsParagraphs)
{
    // The lines of tide, shared by nearly all tests, break off in mid-sentence at 50, 62 and 74,
    // and "the past." at 86 completes them. Many cases lean on this: without that last line, the
    // sentence goes on overleaf and the reading order can change.
    Print page;
    page.line(100, 25, "The Sea 1").lines(100, 50, tide).line(330, 62, "the moon");
    page.line(100, 86, "the past.").line(110, 98, "Ships wait for it in their harbours, all");
    page.line(100, 400, "1A note on ships and harbours", 7);
    const std::string first = tide.join(' ').toStdString() + " the past.";
    // The last paragraph has no full stop, so it may go on overleaf and is read behind the
    // footnote, although it stands above it.
    EXPECT_EQ(read(page), "The Sea 1\n" + first + "\nthe moon\n1A note on ships and harbours\n"
                              + "Ships wait for it in their harbours, all");

    // Words of the text that stand in the margin too are not read out.
    const SectionText text = readLines(page, 0, layOut(page).lines(), {});
    // Block 0 is the running head, 1 the paragraph and 2 the note at 330. The picture below has no
    // running head, so its note is block 1.
    EXPECT_EQ(text.blocks().at(2).role, TextBlock::Role::Running);
    Print picture; // whose caption is
    picture.lines(100, 50, tide).line(100, 86, "the past (Figure 2).").line(330, 62, "Figure 2: the moon");
    EXPECT_EQ(readLines(picture, 0, layOut(picture).lines(), {}).blocks().at(1).role, TextBlock::Role::Note);

    // A note may be drawn between a line and the mark of its footnote.
    Print marked;
    marked.lines(100, 50, tide).line(100, 86, "the past.").at(330, 86, "the moon");
    // "the past." has 9 letters of 5 units, so it ends at 145, just where the mark begins, 4
    // higher. With the note drawn between the two, the order of drawing can't join them, but their
    // places can.
    marked.at(145, 82, "2", 7).end().line(110, 98, "Ships wait for it in their harbours, all");
    EXPECT_THAT(read(marked), testing::HasSubstr(" the past.²\n"));

    Print numbered;
    // The number stands at 330, where notes stand in other cases, but it belongs to the formula on
    // its line and has to stay with it.
    numbered.lines(100, 50, tide).line(180, 98, "a = b").line(330, 98, "(2)").lines(100, 120, tide);
    EXPECT_THAT(read(numbered), testing::HasSubstr("\na = b (2)\n"));

    // Notes drop out from between, but can be marked by themselves.
    EXPECT_EQ(readFrom(page, "always", "Ships"), "always did in the past.\nShips");
    EXPECT_EQ(readFrom(page, "the moon\r", "moon\r"), "the moon");
    page.line(330, 98, "a harbour");
    // A mark from one note to another takes in both and drops the text between them, here "the
    // past." and the start of the next paragraph.
    EXPECT_EQ(readFrom(page, "the moon\r", "a harbour"), "the moon\na harbour");
    EXPECT_EQ(readFrom(page, "note", "ships and"), "note on ships and");
}

TEST(PageLayout, KeepsWhatATablesRowHasBeyondTheText)
{
    Print page;
    page.lines(100, 50, tide);
    // The last cell of each row begins at 340, far enough out to pass for a note. Three rows with
    // cells at the same four places show that it belongs to a table.
    for (const double y : {100, 120, 140})
        page.at(100, y, "V").at(150, y, "3 dB").at(250, y, "14.5").at(340, y, "0.2").end();
    EXPECT_THAT(read(page), testing::EndsWith("\nV 3 dB 14.5 0.2\nV 3 dB 14.5 0.2\nV 3 dB 14.5 0.2"));
}

TEST(PageLayout, KeepsTheNotesBelowAPoemWholeThoughTheyReachBeyondItsVerses)
{
    Print page;
    page.lines(100, 50,
               {"The keeper counts the ships aloud,", "Their masts that lean against a cloud,",
                "And those who wait along the quay", "Look out for sails upon the sea."});
    // The longest verse has 38 letters and so ends near 290. This line of notes goes on at 300,
    // beyond all verses, and its second half must not be split off as a note in the margin.
    page.line(100, 200, "1 keeper ] pilot A 2 lean ] are leaning B 3 wait ] are", 7);
    page.line(300, 200, "4 sails ]", 7).line(100, 208, "ships A", 7);
    EXPECT_THAT(read(page), testing::EndsWith(" 3 wait ] are 4 sails ]\nships A"));
}

TEST(PageLayout, AMarkOverAWholePageTakesInItsNotes)
{
    const QString note = "1A note on ships and harbours";
    Print page;
    page.line(100, 25, "The Sea 1").lines(100, 50, tide).line(330, 62, "by Ada").line(100, 86, "the past.");
    page.line(110, 98, "Ships wait for it in their harbours, all").line(100, 400, note, 7);
    const std::string text = tide.join(' ').toStdString() + " the past.\n",
                      last = "Ships wait for it in their harbours, all";
    // The mark ends in the footnote, so both notes are taken in. The footnote comes last here, not
    // before the open paragraph as it does when a whole page is read.
    EXPECT_EQ(readFrom(page, "the water", note), text + "by Ada\n" + last + '\n' + note.toStdString());
    // With both ends in the text, "by Ada" and the footnote drop out.
    EXPECT_EQ(readFrom(page, "the water", "harbours, all"), text + last);
    EXPECT_EQ(readFrom(page, "the past", "A note"), "the past.\n" + last + "\n1A note");

    // It doesn't interrupt a sentence that goes on overleaf.
    Print sentence;
    sentence.lines(100, 50, tide).line(100, 400, note, 7);
    // The range begins on page 0 and ends on page 1, so the footnote lies between two parts of one
    // sentence and is left out.
    const std::vector<PageLine> lines = layOut(sentence).linesIn({Cfi::inPdf(0), Cfi::inPdf(1, 5)});
    EXPECT_EQ(readLines(sentence, 0, lines, {}).text(), tide.join(' '));
}

TEST(PageLayout, TellsTheNumberOfAFootnoteFromThatOfItsPage)
{
    // The footnotes count 1, 2, 3 from page to page, just as page numbers would, and stand on the
    // last line. All three pages are measured together, since a single one would not show this
    // likeness.
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (const QString& number : {"1", "2", "3"}) {
        Print page;
        page.lines(100, 50, tide).at(100, 86, "the past.").line(145, 82, number, 7);
        page.at(100, 396, number + " ", 7).line(110, 400, "See the map.");
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    // The index 2 has to match the page that is laid out, the last of the three that were
    // measured.
    EXPECT_EQ(PageLayout(*pages.back(), 2, measured).lines().back().kind, PageLine::Kind::Footnote);
}

TEST(PageLayout, PartsFootnotesThatAreEquallyLong)
{
    // Both notes of a pair have the same length, so no short line shows where the first one ends;
    // the marks have to. Each mark is a single QChar, which first(1) and last(1) rely on.
    for (const QString marks : {"12", "①②", "⋆⋄"}) {
        const QString notes = marks.first(1) + "See volume 3.\n" + marks.last(1) + "See volume 5.";
        Print page;
        page.lines(100, 50, tide).line(100, 86, "the past.").line(100, 400, notes.section('\n', 0, 0), 7);
        page.line(100, 408, notes.section('\n', 1), 7);
        EXPECT_THAT(read(page), testing::EndsWith('\n' + notes.toStdString()));
    }
}

TEST(PageLayout, PartsTheNotesOfATable)
{
    Print page;
    // The first note breaks off at "and", so no full stop parts it from the second. What does is
    // the small mark, drawn 3 higher than the words it belongs to.
    page.at(100, 47, "a", 5).line(105, 50, "The water comes and goes twice a day, and", 7);
    page.at(100, 56, "b", 5).line(105, 59, "Tides of the moon and the sun, in metres.", 7);
    page.at(100, 65, "†", 5).line(105, 68, "No more than a guess, which nobody tested", 7);
    // This line has no mark and begins at 100, left of the words above it at 105, yet it continues
    // the third note.
    page.line(100, 77, "and which may be wrong.", 7).lines(100, 110, tide);
    EXPECT_THAT(read(page), testing::StartsWith(
                                "a The water comes and goes twice a day, and\nb Tides of the moon and the "
                                "sun, in metres.\n† No more than a guess, which nobody tested and which "
                                "may be wrong.\n"));
}

TEST(PageLayout, KeepsALineOfAFootnoteThatIsNothingButAnAddress)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").line(110, 400, "1All tables: https://www.", 7);
    // The address is broken across two lines and has to be joined without a blank. Its second part
    // fills a line alone, in another typeface and further left than the notes, which could make it
    // look foreign to them.
    page.line(100, 408, "tides.edu/may", 7, Print::Typewriter).line(110, 416, "2See volume 5.", 7);
    EXPECT_THAT(read(page), testing::EndsWith("\n1All tables: https://www.tides.edu/may\n2See volume 5."));
}

TEST(PageLayout, BeginsAColumnWithASmallHeadingAfterFootnotes)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").line(100, 400, "* Not in May.", 8);
    // The heading has the same type size as the footnote that ends the first column, 8, and comes
    // right behind it. A mark across both must drop the one and keep the other.
    page.line(400, 50, "B. Harbours", 8).line(400, 70, "Ships wait for it in their harbours, all");
    EXPECT_EQ(readFrom(page, "past", "Ships wait"), "past.\nB. Harbours\nShips wait");
}

TEST(PageLayout, KeepsAnUnmarkedNoteAtAColumnsFootOutOfASentence)
{
    Print page;
    page.lines(100, 50, tide).line(100, 400, "Ada Moon teaches at the School of Tides.", 8);
    // The sentence runs from the foot of the first column to the head of the second. The note
    // between them has no number or star, so its smaller type and its place far below the text
    // must tell it apart.
    page.line(400, 50, "the past, when nobody had sailed the sea.");
    EXPECT_EQ(readFrom(page, "always", "nobody"), "always did in the past, when nobody");

    Print goesOnOverleaf;
    goesOnOverleaf.lines(100, 50, tide).line(100, 400, "Ada Moon teaches at the School of Tides.", 8);
    // With a single column nothing follows the note on the page, but its kind must be the same.
    EXPECT_EQ(layOut(goesOnOverleaf).lines().back().kind, PageLine::Kind::Footnote);
}

TEST(PageLayout, TellsTheRestOfAFootnoteByTheRuleAboveIt)
{
    // The parameters are the height of the rule and the left edge of the footnote's rest. That
    // rest has no mark of its own; the note below it has one and begins at 108, so the two edges
    // tried, 100 and 112, lie on either side of it.
    const auto print = [](double rule, double left) {
        Print page;
        page.lines(100, 50, tide).line(100, 98, "“The sea is high.”", 8).rule(100, 180, rule);
        page.line(left, 400, "and so on, as the pilots tell.", 7).line(108, 408, "2See volume 5.", 7);
        return layOut(page).lines();
    };
    const auto isFootnote = [](const PageLine& line) { return line.kind == PageLine::Kind::Footnote; };
    for (const double left : {100., 112.}) // below words that hang in
        EXPECT_EQ(std::ranges::count_if(print(390, left), isFootnote), 2) << left;
    // A rule at 99 lies right below the quotation at 98, so it opens no footnotes. Then not even
    // the line that begins with a 2 counts as one.
    EXPECT_EQ(std::ranges::count_if(print(99, 100), isFootnote), 0) << "which underlines a word";
}

TEST(PageLayout, TellsNotesInTheTypeOfTheTextByTheirNumbers)
{
    // A sentence that goes on overleaf is read behind them.
    Print page;
    page.at(100, 38, "The sea rose.").line(165, 34, "1", 7).lines(100, 50, tide);
    // The words of these notes have the default type of the text, and just their numbers are
    // smaller and raised. The 1 above at 165 stands where the 13 letters of "The sea rose." end,
    // which makes it the reference to the first note.
    page.at(100, 196, "1", 7)
        .line(106, 200, "See the map.")
        .at(100, 208, "2", 7)
        .line(106, 212, "Not in May.");
    EXPECT_EQ(read(page), "The sea rose.¹\n¹ See the map.\n² Not in May.\n" + tide.join(' ').toStdString());

    Print heading; // which is read with its paragraph
    // The paragraph is open at its end and moves behind the note. Its heading has to move with it,
    // or it would be left alone in front of the note.
    heading.at(100, 38, "The sea rose.").line(165, 34, "1", 7).line(100, 64, "Ships", 14);
    heading.lines(100, 80, tide).at(100, 196, "1", 7).line(106, 200, "See the map.");
    EXPECT_THAT(read(heading), testing::StartsWith("The sea rose.¹\n¹ See the map.\nShips\nthe water"));

    Print law; // whose sentences are numbered
    law.at(100, 38, "(2)").at(120, 34, "1", 7).line(124, 38, "The sea may rise.").lines(100, 50, tide);
    law.at(100, 196, "1", 7).line(106, 200, "Ships shall wait.");
    // Here the raised 1 above comes before its sentence, not behind one. If the last line were
    // taken for a footnote, the open sentence of tide would be read behind it and the page would
    // end differently.
    EXPECT_THAT(read(law), testing::EndsWith("Ships shall wait."));

    Print paper; // whose authors' schools are numbered
    paper.at(100, 20, "Ada Moon").at(140, 16, "1", 7).end();
    // The 1 behind the author's name and the 1 before the school look like a reference and its
    // footnote, but the school stands near the top with text below it.
    paper.at(100, 33, "1", 5).line(104, 36, "School of Tides", 8).lines(100, 60, tide);
    Print abstract; // with which the page ends
    abstract.at(100, 20, "Ada Moon", 12).at(148, 14, "1", 7).end();
    abstract.at(100, 33, "1", 5).line(104, 36, "School of Tides", 8);
    abstract.line(100, 60, "Abstract", 8).line(100, 72, "We asked all the pilots of the coast.", 8);
    for (const Print& page : {paper, abstract})
        EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));
}

TEST(PageLayout, ReadsASideColumnAsOne)
{
    Print page;
    page.line(100, 30, "Tides", 14).lines(100, 50, tide).line(100, 86, "the past.");
    page.line(110, 98, "Ships wait for it in their harbours, all").line(100, 110, "of them.");
    const QStringList words{"ebb: the water falls", "flood: it comes up", "tide: both of them",
                            "moon: it pulls at it"};
    // The entries of the side column stand 16 apart and the text 12, so their lines don't pair up.
    // Woven together by height, both would be torn apart.
    for (double y = 50; const QString& word : words) {
        page.line(330, y, word, 8);
        y += 16;
    }
    // The whole side column is read before the text, and each entry keeps a line of its own.
    EXPECT_EQ(read(page), "Tides\n" + words.join('\n').toStdString() + "\n" + tide.join(' ').toStdString()
                              + " the past.\nShips wait for it in their harbours, all of them.");
}

TEST(PageLayout, PartsAFootnotesNumberFromItsFirstWord)
{
    const struct
    {
        const char *mark, *words, *text;
    } cases[] = {{"1", "Also called ebb.", "¹ Also called ebb."},
                 {"a", "Up to the past.", "a Up to the past."},
                 {"b", "TV and papers tell.", "b TV and papers tell."}};
    for (const auto& [mark, words, text] : cases) {
        Print page;
        page.lines(100, 50, tide).line(100, 86, "the past.");
        // A mark of type 5 is 2.5 wide, so the words begin exactly where it ends. No gap calls for
        // a blank; it has to come from the change in size and height. Otherwise "a" and "Up" would
        // run into one word.
        page.at(100, 397, mark, 5).line(102.5, 400, words, 7);
        EXPECT_THAT(read(page), testing::EndsWith("\n" + std::string(text)));
    }

    Print source; // which begins with a number of its own
    source.lines(100, 50, tide).line(100, 86, "the past.");
    // The note's own first word is a 3, which must not be merged with the raised 2 before it.
    source.line(100, 397, "2", 5)
        .line(102.5, 400, "3 Ships 4:6.", 7)
        .line(400, 50, "Ships wait for the tide.");
    EXPECT_THAT(read(source), testing::EndsWith("\nShips wait for the tide.\n² 3 Ships 4:6."));
}

TEST(PageLayout, TakesAShortHeadingThatStandsOutToTheLeftForNoMargin)
{
    const struct
    {
        double left;
        const char* words;
        double type;
    } headings[] = {{100, "Note", 9}, {20, "Ebb", 12}, {20, "4.1 Ebb", size}};
    // All three headings end left of the text at 120: "Note" at about 118, the others well before.
    // By place alone they could be notes, but each has a line to itself between two paragraphs.
    for (const auto& [left, words, type] : headings) {
        Print page;
        page.lines(120, 50, tide).line(120, 86, "the past.").line(left, 102, words, type);
        page.lines(120, 118, tide);
        // The member function serves as the predicate, so a single line of another kind makes the
        // test fail, and the message names the heading.
        EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText)) << words;
    }
}

TEST(PageLayout, TakesATablesFirstCellsForNoMargin)
{
    Print page;
    page.lines(200, 50, tide);
    // Eight rows from 100 to 198 put a short, small word left of the column in which the text
    // above stands, much like a row of notes.
    for (double y = 100; y < 200; y += 14)
        page.line(100, y, "ebb", 9).line(200, y, "It falls there twice a day");
    EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));
}

TEST(PageLayout, TakesAProgramsLinesShorterThanTheIndentForNoMargin)
{
    Print page;
    // The first line is drawn at 120, as y is raised before it is used. "int moon;" ends near 140,
    // short of the text's edge at 180, so it lies wholly in what could be a margin.
    for (double y = 100; const char* line : {"int tide(moon, sun, harbour);", "int moon;", "int sun;"})
        page.line(100, y += 20, line, 9, Print::Typewriter);
    page.lines(180, 50, tide).lines(180, 190, tide);
    EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));

    Print besideFigure;
    besideFigure.lines(180, 50, tide + tide).line(100, 122, "This is how long the ships wait for it in all:");
    // The label of the figure shares the height of "end" at 150, so that short program line has
    // something beside it at 330 and must still count as text.
    besideFigure.line(330, 150, "0.5", 8).line(100, 140, "while_the_tide_rises()", 8, Print::Typewriter);
    besideFigure.line(100, 150, "end", 8, Print::Typewriter);
    besideFigure.line(100, 170, "show_the_tides()", 8, Print::Typewriter);
    EXPECT_TRUE(std::ranges::all_of(layOut(besideFigure).lines(), &PageLine::isText));
}

TEST(PageLayout, TakesWhatIsSaidBehindEachLineForNoMargin)
{
    Print page;
    for (double y = 50; const QString& line : tide + titles) {
        // Each remark begins 10 behind the end of its own line. As the lines differ in length, the
        // remarks have no common left edge, which a column of notes would have.
        page.line(100, y, line).line(110 + size / 2 * double(line.size()), y, "Seen in May.", 8);
        y += 12;
    }
    EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));
}

TEST(PageLayout, TakesALastLineShorterThanTheIndentForNoMargin)
{
    Print page;
    // "it." is 15 wide and ends at 115, just where the lines above begin. It shares no width with
    // them and still has to be joined to the last one.
    page.line(115, 50, tide[0]).line(115, 74, tide[1]).line(115, 98, tide[2]).line(100, 110, "it.");
    EXPECT_THAT(read(page), testing::EndsWith(tide[2].toStdString() + " it."));
}

TEST(PageLayout, TakesTheEndOfALineForNoMarginWhereTheTextIsLargerThanMostOfTheFile)
{
    Print page;
    for (const double y : {50, 60, 70})
        page.line(100, y, "while the tide rises: wait", size, Print::Typewriter);
    // The 28 letters of type 11 end at 254, so a blank of 16 parts them from "The sun". That is
    // wide when measured by the smaller type of the program lines, but here it is a loose blank
    // within a line.
    page.line(100, 94, "The moon pulls at the water.", 11).line(270, 94, "The sun", 11);
    for (double y = 94; const QString& line : tide)
        page.line(100, y += 12, line, 11);
    EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText));
}

TEST(PageLayout, TakesAColumnInSmallerTypeForNoMargin)
{
    Print page;
    page.lines(100, 50, tide).lines(100, 86, tide);
    const QStringList references{"Okafor, M. and Lind, T.: Tides and the ships",
                                 "that wait for them in all harbours, 3rd ed.,",
                                 "London, and the pages of them that they have"};
    for (int line = 0; line < references.size(); ++line)
        page.line(340, 50 + 9 * line, references[line], 7);
    // The first piece with its blank ends at 396 and the next begins at 415. A gap of 19 in type 7
    // must still be read as one blank.
    page.at(340, 77, "printed (2018). ", 7).line(415, 77, "See the harbours", 7); // loosely
    EXPECT_THAT(read(page), testing::HasSubstr("printed (2018). See the harbours"));
}

TEST(PageLayout, TakesAColumnOfListsBelowHeadingsForNoMargin)
{
    Print page;
    // The ingredients are short and stand left of a wider column, as notes would. The larger
    // heading above them shows that they are a column, which is read first and line by line.
    page.line(100, 50, "Stew", 14).lines(100, 66, {"1 onion", "250 g lentils"}).lines(250, 66, tide);
    EXPECT_THAT(read(page), testing::StartsWith("Stew\n1 onion\n250 g lentils"));
}

TEST(PageLayout, TakesWhatAProgramPrintedInAColumnForNoNotes)
{
    Print page;
    page.line(100, 38, "summary(model(tides, of=1998))", 8, Print::Typewriter);
    for (double y = 50; const QString name : {"high_water", "low_water", "moon"}) {
        // A letter of type 8 is 4 wide, so the cells at 148 and 172 are letters 12 and 18 of the
        // line. That gives the blanks expected below: two behind the 10 letters of "high_water",
        // eight behind "moon".
        page.line(100, y, name, 8, Print::Typewriter).line(148, y, "0.18", 8, Print::Typewriter);
        page.line(172, y, "0.59", 8, Print::Typewriter);
        y += 10;
    }
    page.line(100, 80, "signif_codes:_0.001_“***”_0.01", 8, Print::Typewriter);
    page.line(100, 90, "residual_error:_1.1_on_95_tides", 8, Print::Typewriter);
    page.lines(340, 38, tide).lines(340, 74, tide);
    EXPECT_THAT(read(page), testing::StartsWith("summary(model(tides, of=1998))\nhigh_water  0.18  0.59\n"
                                                "low_water   0.18  0.59\nmoon        0.18  0.59\nsignif"));
}

TEST(PageLayout, TakesTheCellsBesideTheWordsOfASpreadsheetForNoNotes)
{
    const QStringList goods{"Butter for all of the cakes", "Bread from the baker in town", "Eggs",
                            "Ten bottles of apple juice", "Plates and cups for forty"};
    Print prices, cashBook, recipe;
    for (double y = 50; const QString& words : goods) {
        // The prices stand at 330, like notes in other cases, but each belongs to the words on its
        // line. "Eggs" leaves a gap of more than 200 before its price.
        prices.line(100, y, words).line(330, y, "2,30");
        cashBook.line(100, y, "3 May").line(150, y, words).line(330, y, "2,30").line(380, y, "97,70");
        y += 12;
    }
    recipe.lines(100, 50, {"2 eggs", "salt", "butter", "sugar"}).lines(200, 50, tide);
    for (const Print& page : {prices, cashBook, recipe})
        EXPECT_TRUE(std::ranges::all_of(layOut(page).lines(), &PageLine::isText)) << read(page);
    // Dates and prices are part of the text, so a mark over a row takes in all four cells from
    // left to right.
    EXPECT_EQ(readFrom(cashBook, "3 May", "97,70"), "3 May Butter for all of the cakes 2,30 97,70");
}

TEST(PageLayout, KeepsNotesBelowASmallTableInTheMargin)
{
    Print page;
    page.rule(30, 80, 40).line(32, 50, "4").line(62, 50, "7").rule(30, 80, 54);
    // The table's last rule is at 68 and the note follows at 86, with the same left edge as the
    // first cells. It must not become another row, nor be lost with the table.
    page.line(32, 64, "6").line(62, 64, "12").rule(30, 80, 68).line(32, 86, "the moon");
    page.lines(100, 50, tide).lines(100, 86, tide);
    EXPECT_THAT(read(page), testing::HasSubstr("\nthe moon\n" + tide.front().toStdString()));
}

TEST(PageLayout, ReadsANoteInTheMarginWhoseTwoWordsFillALine)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.");
    // "High" ends at 32 and "tides:" begins at 62, so the blank is five times the type size. Both
    // words still make up one line, which the next one continues.
    page.at(20, 50, "High", 6).line(62, 50, "tides:", 6).line(20, 58, "see volume 3.", 6);
    EXPECT_THAT(read(page), testing::HasSubstr("High tides: see volume 3."));
}

TEST(PageLayout, KeepsWordsOfAProgramInTheMarginThoughNoTextStandsBesideThem)
{
    Print page;
    // The note stands at 98, in the gap that the text leaves between 86 and 110, so no line of
    // text shares its height.
    page.lines(100, 50, tide).line(100, 86, "the past.").line(330, 98, "high_water()", 8, Print::Typewriter);
    page.lines(100, 110, tide);
    EXPECT_EQ(std::ranges::count(layOut(page).lines(), PageLine::Kind::Margin, &PageLine::kind), 1);
}

TEST(PageLayout, KeepsTheLinesOfAListInTheMargin)
{
    const QStringList words{"the ebb: la marea baja", "the moon: la luna", "to ebb: bajar",
                            "the harbour: el puerto", "to rise: subir"};
    Print page;
    page.lines(100, 50, tide + tide);
    // The entries stand at 59, 68 and so on, at other heights than the text. Each is complete in
    // itself, so they must keep their line breaks rather than be joined like a sentence.
    for (double y = 50; const QString& each : words)
        page.line(330, y += 9, each, 7);
    EXPECT_THAT(read(page), testing::HasSubstr(words.join('\n').toStdString()));
}

TEST(PageLayout, KeepsNotesInTheMarginBesideWhatReachesOutThere)
{
    const QString wide = "See the tables of all tides and harbours at example.org/tides/of/the/north.html";
    const double width = size / 2 * double(wide.size());
    Print text;
    text.lines(100, 50, tide).line(100, 86, "the past.");
    Print address = text, box = text, heading = text, table = text, onLeft = text;
    address.line(100, 110, wide);
    box.lines(100, 110, {wide, "on the web."});
    heading.line(100, 122, "The sea at night, and why it shines so brightly", 14);
    table.rule(100, 100 + width, 100).rule(100, 100 + width, 114).rule(100, 100 + width, 128);
    table.line(110, 110, "ebb").line(230, 110, "flood").line(350, 110, "the spring tide");
    table.line(110, 124, "low").line(230, 124, "high").line(350, 124, "the highest one");
    onLeft.line(315 - width, 110, wide);
    // Pointers are needed because the loop adds to the pages: a list of the pages themselves would
    // hold constant copies.
    for (Print* page : {&address, &box, &heading, &table, &onLeft}) {
        // The wide line of onLeft ends at 315 and sticks out to the left instead, so its notes go
        // to that side, at 50.
        const double margin = page == &onLeft ? 50 : 330;
        page->lines(100, 140, tide + tide).line(margin, 152, "the moon", 8).line(margin, 161, "and sun", 8);
        const PageLayout layout = layOut(*page);
        EXPECT_EQ(std::ranges::count(layout.lines(), PageLine::Kind::Margin, &PageLine::kind), 2)
            << read(*page);
    }
}

TEST(PageLayout, KeepsNotesOutOfTheSentencesThatTheyAlmostTouch)
{
    const QString words = "and the moon pulls at it from far away,", note = "tide", number = "31";
    // The 39 letters end at 295, and a note on the right begins 7 behind that, hardly more than a
    // blank. The left edge is counted back from 100 by the length of the note, so that one ends 5
    // before the text.
    const double right = 100 + words.size() * size / 2, left = 100 - note.size() * size / 2;
    Print prose, onRight, inBold, behindLongLine, onLeft;
    // These lines have 39 letters as well, so the measured pages show the same right edge as the
    // text that is tested, 295.
    prose.lines(100, 50, QStringList(6, "The tide is high while the moon passes."));
    onRight.lines(100, 50, {words, words}).at(100, 74, words).line(right + 7, 74, note).line(100, 86, words);
    inBold.lines(100, 50, {words, words}).at(100, 74, words).line(right + 7, 74, note, 1.37 * size);
    inBold.line(100, 86, words);
    // This line is set in by 5 and so ends at 300, past the usual edge. The number at 304 is just
    // 4 away from it.
    behindLongLine.lines(100, 50, {words, words}).at(105, 74, words).line(right + 9, 74, number, 0.9 * size);
    behindLongLine.line(100, 86, words);
    onLeft.lines(100, 50, {words, words}).at(left - 5, 74, note).lines(100, 74, {words, words});
    for (const auto& [page, noted] : {std::pair(onRight, note), std::pair(inBold, note),
                                      std::pair(behindLongLine, number), std::pair(onLeft, note)}) {
        // The first two pages are plain prose and the third is the one under test, so what is
        // usual in the file comes from more than the page with the note.
        const PdfHabits measured = PdfHabits::measure(
            3, [&](int index) { return std::make_shared<PageLetters>(index == 2 ? page : prose); });
        EXPECT_EQ(readLines(page, 0, PageLayout(page, 2, measured).lines(), {}).text(),
                  QStringList(4, words).join(' ') + '\n' + noted);
    }
}

TEST(PageLayout, KeepsTheNotesBesideTwoColumnsOutOfTheirSentences)
{
    QStringList text;
    Print page;
    for (int line = 0; line < 12; ++line) {
        // The notes on the left stand 2 lower than the lines beside them, so they don't share a
        // height exactly.
        page.line(100, 50 + 12 * line, tide[line % 3]).line(40, 52 + 12 * line, "salt", 8);
        text += tide[line % 3];
    }
    for (int line = 0; line < 12; ++line) {
        // Every third line is cut to 20 letters, which leaves a wide gap before the note at 573.
        // The list collects the lines in the order they must be read, the left column first and
        // then the right.
        text += line % 3 < 2 ? tide[line % 3] : tide[2].first(20);
        page.at(350, 50 + 12 * line, text.back()).line(573, 50 + 12 * line, "ebb", 8);
    }
    EXPECT_THAT(read(page), testing::HasSubstr(text.join(' ').toStdString()));
}

TEST(PageLayout, KeepsANoteThatReachesDownToThePagesNumberOutOfTheText)
{
    Print page;
    page.lines(100, 50, tide)
        .line(100, 86, "the past, and will do for as long as it can,")
        .at(200, 122, "1")
        .end();
    // The notes run from 86 to 122, the height of the page's number. They link the last line of
    // the text with that number, and neither may slip into the sentence.
    for (int line = 0; line < 4; ++line)
        page.line(330, 86 + 12 * line, "the water", 8);
    EXPECT_THAT(read(page),
                testing::StartsWith(
                    (tide.join(' ') + " the past, and will do for as long as it can,\n").toStdString()));
}

TEST(PageLayout, KeepsNotesAndMarksBesideTheTextOutOfItsSentences)
{
    for (const QString& beside : {tide[1], QString("the moon pulls at it from so very far away.")}) {
        const QStringList text{tide[0], beside, tide[2], "the past."};
        Print justified;
        // The blanks between the words of the note are 20 wide, while the longer second line ends
        // at 315, just 15 before it. The width of a gap alone can't tell where the note begins.
        justified.lines(100, 50, text.first(2))
            .line(330, 62, "At")
            .line(360, 62, "full")
            .line(400, 62, "moon");
        justified.lines(100, 74, text.last(2));
        EXPECT_THAT(read(justified), testing::HasSubstr(text.join(' ').toStdString()));
    }

    Print amid; // whose notes are drawn where the text names them
    constexpr int named = 35;
    for (const double top : {50, 98, 146, 194}) {
        amid.at(100, top, tide[1].first(named)).line(330, top, "a note");
        // The line goes on at 275, behind its first 35 letters, after the note has been drawn. Its
        // halves must be joined across the note, which needs tide[1] to be longer than 35 letters.
        amid.line(100 + named * size / 2, top, tide[1].sliced(named))
            .lines(100, top + 12, {tide[2], "the past."});
    }
    EXPECT_THAT(read(amid), testing::HasSubstr((tide[1] + ' ' + tide[2]).toStdString()));

    for (const QString& marks : {"(6)", "[6 marks]"}) {
        Print exam;
        for (int question = 0; question < 4; ++question) {
            const double top = 50 + 48 * question;
            exam.line(100, top, "Show that the water comes and goes").line(330, top, marks);
            exam.lines(100, top + 12, {"twice a day, since " + tide[1].first(24), "goes about the earth."});
            exam.line(100, top + 36, "Say why the sea is salty.").line(330, top + 36, marks);
        }
        exam.lines(100, 260, tide);
        EXPECT_THAT(read(exam), testing::HasSubstr("comes and goes twice a day"));
        // The question of a single line keeps its marks at its end, whereas those of the longer
        // one may not stand between "goes" and "twice".
        EXPECT_THAT(read(exam), testing::HasSubstr("\nSay why the sea is salty. " + marks.toStdString()));
    }
}

TEST(PageLayout, KeepsANoteOutOfTheFewLinesOfAnOnlyPage)
{
    const QString words = "and the moon pulls at it from far away,";
    Print page;
    page.lines(100, 50, {words, words}).at(100, 74, words);
    page.line(100 + words.size() * size / 2 + 7, 74, "tide").line(100, 86, words);
    // No other page shows how long lines usually are, so the habits come from these four lines
    // alone, one of them with the note 7 behind it.
    const PdfHabits measured =
        PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(page); });
    EXPECT_EQ(readLines(page, 0, PageLayout(page, 0, measured).lines(), {}).text(),
              QStringList(4, words).join(' ') + "\ntide");
}

TEST(PageLayout, TellsANoteWithWideBlanksFromAColumnWithATable)
{
    const QStringList prose(4, "and the moon pulls at it from far away,");
    // The prose ends at 305 - 10 = 295. The note is spread from 305 to 375: "A" ends at 310 and
    // "note" begins at 355, a blank of 45.
    const double left = 110 + prose.first().size() * size / 2, right = left + 70;
    const std::pair<QString, QString> note[] = {{"A", "note"}, {"of", "several"}, {"lines", "that"}};
    for (const int times : {1, 2}) {
        Print page;
        // The height runs on from one round to the next, so the second puts three more rows below
        // the first.
        double y = 50;
        for (int time = 0; time < times; ++time) {
            for (const auto& [first, last] : note) {
                page.line(left, y, first).line(right - last.size() * size / 2, y, last);
                y += 12;
            }
        }
        page.lines(100, 50, prose);
        const PdfHabits measured =
            PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(page); });
        const PageLayout layout(page, 0, measured);
        // Three rows with wide blanks are a justified note, but six with the same two edges are a
        // table.
        EXPECT_EQ(std::ranges::any_of(layout.lines(), &PageLine::isInTable), times > 1);
    }
}

TEST(PageLayout, KeepsTheNumbersOfParagraphsOutOfThem)
{
    Print page;
    for (int paragraph = 0; paragraph < 4; ++paragraph) {
        const double top = 50 + 48 * paragraph;
        // The paragraphs follow each other without a gap, as 4 lines of 12 fill the 48 between
        // them. Their numbers, 2 to 5, stand beside first lines and must not cut these off from
        // the second.
        page.line(100, top, tide[1]).line(330, top, QString::number(paragraph + 2));
        page.lines(100, top + 12, {tide[2], tide[0], "the past."});
    }
    EXPECT_THAT(read(page), testing::HasSubstr((tide[1] + ' ' + tide[2]).toStdString()));

    Print manuscript; // whose lines are numbered, each after the first link in it
    for (int index = 0; index < tide.size(); ++index) {
        const double y = 50 + 12 * index;
        constexpr int link = 20;
        // The number is drawn in the middle of its line, after the first 20 letters, and the rest
        // goes on at 200. The order of drawing would put 27 into the sentence.
        manuscript.line(100, y, tide[index].first(link))
            .at(88, y, QString::number(index + 27), 5, Print::Typewriter);
        manuscript.line(100 + link * size / 2, y, tide[index].sliced(link));
    }
    EXPECT_THAT(read(manuscript), testing::HasSubstr(tide.join(' ').toStdString()));
}

TEST(PageLayout, ReadsAManuscriptWithoutTheNumbersOfItsLinesHoweverCloseTheyStand)
{
    const QStringList lines = tide + tide + tide;
    const std::string text = lines.join(' ').toStdString();
    const struct
    {
        double x;
        int first, step; ///< the first number, and how many lines there are from one to the next
    } columns[] = {{92, 1, 1}, {87, 98, 1}, {326, 1, 1}, {92, 5, 2}};
    for (const auto& [x, first, step] : columns) {
        Print page;
        for (int index = 0; index < lines.size(); ++index) {
            const double y = 50 + 20 * index;
            // With a step of 2 just every other line has a number: 5, 7, 9 and so on. In the
            // second case the numbers grow from 98 to 100, so they gain a digit on the way; "100 "
            // is 10 wide and ends at 97, right before the text at 100.
            const QString number = index % step == 0 ? QString::number(first + index) : QString();
            if (x < 100)
                page.at(x, y, number + ' ', 5).line(100, y, lines[index]);
            else
                page.at(100, y, lines[index] + ' ').line(x, y, number, 5);
        }
        EXPECT_THAT(read(page), testing::StartsWith(text)) << x << ' ' << first;
    }

    Print items;
    // These numbers rise by one from line to line too, but they are of the same type as the words
    // and belong to a list, so they have to stay.
    items.lines(
        80, 50,
        {"1 the first tide of the day;", "2 the tide that comes later;", "3 the tide of the new moon."});
    EXPECT_THAT(read(items),
                testing::AllOf(testing::HasSubstr("2 the tide"), testing::HasSubstr("3 the tide")));
}

} // namespace
