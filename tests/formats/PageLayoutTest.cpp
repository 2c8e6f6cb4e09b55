/*
 * Builds pages by placing words at coordinates, with y growing downward, and checks what kind of
 * line they become and in what order they are read. The order of the Print calls is the order of
 * drawing, which many tests set against the order on the page. Where a head shows by what pages
 * share, PdfHabits::measure sees the pages first and PageLayout then takes one of them with the
 * result. Tests of order compare the text from read, or from readFrom for a stretch between two
 * phrases. The sample tide has three lines and stops within a sentence, so later words may
 * continue it.
 */
#include "formats/support/Print.h"

#include "formats/decoder/Protocol.h"

#include <gmock/gmock.h>

using namespace formats;

namespace {

TEST(PageLayout, TellsAPagesNumberThoughItsTypeIsLarger)
{
    Print page;
    page.lines(100, 50, tide).line(200, 400, "1", 12);
    const PageLayout layout = layOut(page);
    EXPECT_EQ(layout.lines().back().kind, PageLine::Kind::Running);
    // The text stops at "always did in". The number below it must not count as the page's end, or
    // a paragraph that goes on overleaf would be cut.
    EXPECT_TRUE(layout.endsWithinBlock());
}

TEST(PageLayout, KeepsTheFirstLineOfTheTextThoughThePagesNumberStandsBesideIt)
{
    Print page;
    // The number shares the height 50 with the first line but stands 40 to its left. It is read
    // last, so that the two columns join into one text without it.
    page.line(60, 50, "1").lines(100, 50, tide).lines(400, 50, tide);
    EXPECT_EQ(read(page), (tide + tide).join(' ').toStdString() + "\n1");
}

TEST(PageLayout, TellsAHeadThatNamesTheChapterBesideTheTitleFromTheFirstLineOfAForm)
{
    // Both beginnings stand in the same place and repeat on all three pages, so neither place nor
    // repetition can decide. The two cases differ in these words alone.
    for (const auto& [repeated, kind] : {std::pair("All about tides", PageLine::Kind::Running),
                                         std::pair("Purpose:", PageLine::Kind::Text)}) {
        std::vector<std::shared_ptr<const PageLetters>> pages;
        for (const QString& chapter : {"Ebb and flood", "What the moon does", "Storms"}) {
            Print page;
            page.line(100, 25, repeated).line(300, 25, chapter).line(100, 37, tide[int(pages.size())]);
            pages.push_back(std::make_shared<PageLetters>(page));
        }
        const PdfHabits measured =
            PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
        EXPECT_EQ(PageLayout(*pages.back(), 2, measured).lines().front().kind, kind) << repeated;
    }
}

TEST(PageLayout, KeepsTheFirstRowsOfTablesThatHaveNamesInCommon)
{
    const auto row = [](Print& page, double y, const QStringList& cells) {
        for (int index = 0; index < cells.size(); ++index)
            page.at(100 + 80 * index, y, cells[index]);
        page.end();
    };
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (const QString& height : {"0.7", "1.2", "4.9"}) {
        Print page;
        row(page, 25, {"Harbours", "Ebb tide", "Flood tide"});
        // The cells are strings: for "0.7" they read 0.7, 0.71, 0.72 and 0.73. The names repeat at
        // the same heights, as a head would, while the numbers change from page to page.
        row(page, 37, {"Port Ellen", height, height + "1"});
        row(page, 49, {"Oban", height + "2", height + "3"});
        pages.push_back(std::make_shared<PageLetters>(page.line(100, 100, tide[int(pages.size())])));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    const PageLayout layout(*pages.back(), 2, measured);
    for (const PageLine& line : layout.lines())
        EXPECT_EQ(line.kind, PageLine::Kind::Text) << textOf(*pages.back(), line).toString().toStdString();
}

TEST(PageLayout, TellsAHeadThatTouchesThePagesNumber)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (const QString& line : tide) {
        Print page;
        // The three heads begin with 8, 9 and 10 and no blank follows, so no two of the lines are
        // equal as a whole. The third number is also a digit longer, which shifts the words after
        // it.
        page.line(100, 25, QString::number(pages.size() + 8) + "WHAT THE MOON DOES").line(100, 50, line);
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    EXPECT_EQ(PageLayout(*pages.back(), 2, measured).lines().front().kind, PageLine::Kind::Running);
}

TEST(PageLayout, TellsAHeadThatNamesTheSectionFromAHeading)
{
    const QStringList sections{"Ebb and flood", "What the moon does", "Ships and harbours", "Storms"};
    for (const bool hasHeads : {true, false}) {
        std::vector<std::shared_ptr<const PageLetters>> pages;
        for (int index = 0; index < 3; ++index) { // each section but the first begins at the end of a page
            Print page;
            page.line(100, 25, sections[index]).line(100, 50, tide[index]);
            // With heads, the last page's first line, "Ships and harbours", has already stood as a
            // heading at the end of the page before. Without them it appears once and is itself
            // the heading. The last page ends with the fourth name, so three pages need four.
            page.line(100, 80, hasHeads ? sections[index + 1] : "The sea rose.");
            pages.push_back(std::make_shared<PageLetters>(page));
        }
        const PdfHabits measured = PdfHabits::measure(3, [&](int page) { return pages[page]; });
        const PageLayout layout(*pages.back(), 2, measured);
        EXPECT_EQ(layout.lines().front().kind, hasHeads ? PageLine::Kind::Running : PageLine::Kind::Text);
        EXPECT_TRUE(layout.lines().at(1).isText());
    }
}

/// The second page of an article that has two.
PageLayout layOutSecond(const Print& first, const Print& second)
{
    const std::vector<std::shared_ptr<const PageLetters>> pages{std::make_shared<PageLetters>(first),
                                                                std::make_shared<PageLetters>(second)};
    return {second, 1, PdfHabits::measure(2, [&](int page) { return pages[page]; })};
}

TEST(PageLayout, TellsTheOnlyHeadOfAnArticleFromItsText)
{
    Print first;
    first.line(100, 60, "What the Moon Does", 1.4 * size).line(100, 90, "by Ada Marsh").lines(100, 120, tide);
    const QStringList paragraph{"Ships wait for it in their harbours, all",
                                "of them, and leave when it falls."};
    // The words stand 25 above the text, about twice the usual distance of lines. Part of the
    // author's name, set apart at 300, is a head. The title at the left edge, over a paragraph
    // that starts anew, is a heading. The name with a full stop may end a sentence from the page
    // before.
    const struct
    {
        QString words;
        double x;
        QStringList below;
        PageLine::Kind kind;
    } rows[] = {{"Marsh", 300, paragraph, PageLine::Kind::Running},
                {"Sea and Coast 7 (1921)", 100, tide, PageLine::Kind::Running},
                {"What the Moon Does", 100, paragraph, PageLine::Kind::Text}, // a heading
                {"Ada Marsh.", 100, tide, PageLine::Kind::Text},              // the end of a paragraph
                {"Tide = Moon", 200, tide, PageLine::Kind::Text}};
    for (const auto& [words, x, below, kind] : rows) {
        const Print second = Print().line(x, 25, words).lines(100, 50, below);
        EXPECT_EQ(layOutSecond(first, second).lines().front().kind, kind) << words.toStdString();
    }
}

TEST(PageLayout, KeepsTheLineThatSeveralPagesBeginWithIfTheTextGoesOnFromIt)
{
    const auto beginning = [](const QString& rest) {
        // Both pages start with the same line, but its last word is broken and ends in the next
        // line, as "sai-" and "lors". Dropping the line as a head would leave half a word.
        return Print().lines(100, 50, {"The water comes and goes, and the sai-", rest});
    };
    const PageLayout layout = layOutSecond(beginning("lors wait for it."), beginning("lors leave with it."));
    EXPECT_TRUE(layout.lines().front().isText());
}

TEST(PageLayout, KeepsAFootnoteThatSeveralPagesHave)
{
    // The words at 86 differ between the pages, while the two small lines at 392 and 400 are the
    // same. Both must come out as footnotes and not as something that runs through the pages.
    const auto endingWith = [](const QString& words) {
        return Print()
            .lines(100, 50, tide)
            .line(100, 86, words)
            .line(100, 392, "*The names of all ships were changed, since", 7)
            .line(100, 400, "their owners asked us for it.", 7);
    };
    const PageLayout layout = layOutSecond(endingWith("the past."), endingWith("the old days."));
    EXPECT_EQ(std::ranges::count(layout.lines(), PageLine::Kind::Footnote, &PageLine::kind), 2);
}

TEST(PageLayout, TellsAllRowsOfAHeadInABox)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (int index = 0; index < 8; ++index) {
        const double top = index < 4 ? 25 : 30; // so that neither height is that of most pages
        Print page;
        page.line(300, top, "The sea").line(100, top + 12, "All about tides", 1.2 * size);
        page.line(300, top + 24, QString("Page %1/8").arg(index + 1));
        page.line(100, 80, tide.first().sliced(index));
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(8, [&](int page) { return pages[page]; });
    const PageLayout layout(*pages.back(), 7, measured);
    // On the last page the rows stand at 30, 42 and 54, the middle one in larger type and the last
    // reading "Page 8/8". None of them may be left in the text.
    EXPECT_EQ(std::ranges::count(layout.lines(), PageLine::Kind::Running, &PageLine::kind), 3);
}

TEST(PageLayout, MeasuresTheTypeOfTheTextThoughProgramsFillMostOfThePage)
{
    Print page;
    page.lines(100, 50, tide);
    // Twelve lines of 33 characters outweigh the three lines of text, so a plain count of letters
    // would find size 8.
    for (int line = 0; line < 12; ++line)
        page.line(100, 100 + 10 * line, "for letter in word: print(letter)", 8, Print::Typewriter);
    // The text and its letters run in parallel, so one index serves both. A narrow t makes the
    // plain letters unequal, as in proportional type, while the change to d leaves the
    // typewriter's letters nearly alike.
    for (int at = 0; at < page.text.size(); ++at) {
        Letter& letter = page.letters[at];
        if (letter.font == Print::Plain && page.text[at] == u't')
            letter.box.setWidth(2);
        if (letter.font == Print::Typewriter && page.text[at] == u'd') // which ends a word
            letter.box.setWidth(3.9);
    }
    EXPECT_EQ(PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(page); }).bodySize, size);
}

TEST(PageLayout, MeasuresWhereTheTextBeginsAsExactlyAsAProgramsBlanksNeedIt)
{
    Print page;
    page.lines(100.4, 50, QStringList(3, tide[0]));
    const PdfHabits measured =
        PdfHabits::measure(2, [&](int) { return std::make_shared<PageLetters>(page); });
    // Rounding to half a unit would give 100.5 and miss the tolerance of 0.01.
    EXPECT_NEAR(measured.edgesOn(0).left, 100.4, 0.01);
}

TEST(PageLayout, TellsTheNumberOfAPageFromOneThatEndsALine)
{
    Print page;
    // This line stands 12 above the text, as close as the text's own lines, and ends with the same
    // digit that stands alone at 400. Taking it for the number would lose a line.
    page.line(100, 38, "The moon goes around the earth in 27 days, 1")
        .lines(100, 50, tide)
        .line(200, 400, "1");
    const PageLayout layout = layOut(page);
    EXPECT_EQ(layout.lines().front().kind, PageLine::Kind::Text);
    EXPECT_EQ(layout.lines().back().kind, PageLine::Kind::Running);
}

TEST(PageLayout, TellsTheNumbersOfTablesAndFormulasFromThatOfTheirPage)
{
    std::vector<std::shared_ptr<const PageLetters>> pages;
    // The numerals rise by one from page to page, as page numbers do, in the top line, at the
    // start of the text and at the foot. They belong to a table or a formula, so the lines remain
    // text.
    for (const QString& number : {"I", "II", "III", "IV", "V"}) {
        Print page;
        page.line(100, 25, "Table " + number).line(100, 50, number + " " + tide.first());
        page.line(100, 400, "x = y (" + number + ")");
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    const PageLayout layout(*pages.back(), 4, measured);
    EXPECT_TRUE(std::ranges::all_of(layout.lines(), &PageLine::isText));
}

TEST(PageLayout, ReadsABoxBetweenParagraphsThoughItIsDrawnBeforeThemOrAfter)
{
    const std::string paragraph = tide.join(' ').toStdString() + " the past.\n",
                      box = "ebb = 6 // hours that the water\ntakes to go back\nText 2: Ebb\n",
                      next = "Ships wait for it in their harbours.";
    struct Case
    {
        const char* name;
        int linesAbove; ///< of the paragraph
    };
    // With 4, the paragraph ends at 86 and the box starts at 110. With 2, the box stands from 86
    // to 110 and the paragraph goes on at 134. Both must read alike, with the box after the
    // finished paragraph.
    for (const auto& [name, linesAbove] : {Case{"between", 4}, Case{"within a sentence", 2}}) {
        const auto printText = [&](Print& page) {
            const QStringList lines = tide + QStringList("the past.");
            page.lines(100, 50, lines.first(linesAbove));
            page.lines(100, 110 + 12 * linesAbove, lines.sliced(linesAbove));
            page.line(100, 180, QString::fromStdString(next));
        };
        const auto printBox = [&](Print& page) {
            const double y = 62 + 12 * linesAbove;
            page.at(110, y, "ebb = 6").at(200, y, "// hours that the water").end();
            page.line(110, y + 12, "takes to go back").line(150, y + 24, "Text 2: Ebb");
        };
        Print first, last;
        printBox(first);
        printText(first);
        printText(last);
        printBox(last);
        EXPECT_EQ(read(first), paragraph + box + next) << name;
        EXPECT_EQ(read(last), paragraph + box + next) << name;
    }
}

TEST(PageLayout, ReadsABoxAtTheTopOfAColumnThoughItIsDrawnLast)
{
    const QStringList next{"Ships wait for it in their harbours, and all", "leave as soon as it falls."};
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").lines(340, 74, next);
    // Drawn last, but it stands at 50, above the column's text at 74. The left column ends with a
    // full stop, so no sentence has to be finished before the box is read.
    page.line(340, 50, "Ebb: the water goes back.");
    EXPECT_EQ(read(page),
              (tide.join(' ') + " the past.\nEbb: the water goes back.\n" + next.join(' ')).toStdString());
}

TEST(PageLayout, ReadsABoxBetweenTheParagraphsThatRunAroundIt)
{
    const auto printText = [](Print& page) {
        // The lines at 74 and 86 are short and leave room for the box at 240, which has its lines
        // at the same heights. Reading row by row would put its words into the sentence. The
        // indent at 110 starts the next paragraph, and the box is expected before it.
        page.lines(100, 50, tide.first(2)).line(100, 74, "turns about the earth, as");
        page.line(100, 86, "it always did.").line(110, 98, tide.last());
    };
    const auto printBox = [](Print& page) {
        page.line(240, 74, "Ebb: the water").line(240, 86, "goes back.");
    };
    Print first, last;
    printBox(first);
    printText(first);
    printText(last);
    printBox(last);
    for (const Print& page : {first, last})
        EXPECT_EQ(read(page), tide.first(2).join(' ').toStdString()
                                  + " turns about the earth, as it always did.\nEbb: the water goes back.\n"
                                  + tide.last().toStdString());
}

TEST(PageLayout, ReadsAFigureAfterTheParagraphThatItStandsIn)
{
    // None of these begins a sentence, so the text at 86 goes on from the page before and is read
    // ahead of the figure above it. The word "flood" is a label of the figure and stays with the
    // caption.
    for (const QString start : {"and so ", "(since ", "2019), when "}) {
        Print page;
        page.line(100, 50, "flood").line(100, 62, "FIG. 2: A day at the sea").line(100, 86, start + tide[0]);
        page.line(100, 98, "the past.").line(110, 110, "Ships wait for it in their harbours.");
        EXPECT_EQ(read(page),
                  (start + tide[0]).toStdString()
                      + " the past.\nflood\nFIG. 2: A day at the sea\nShips wait for it in their harbours.");
        EXPECT_EQ(readFrom(page, "the past", "Ships"), "the past.\nShips"); // which stand below it
    }

    // So are two of them. In upper case, only the page before tells whether a sentence goes on below them.
    for (const QString start : {"and so ", "Ada says that "}) {
        Print two;
        two.line(100, 50, "FIG. 2: A day at the sea")
            .line(100, 100, "FIG. 3: A night at the sea, when no ship");
        two.line(100, 112, "can leave.").line(100, 150, start + tide[0]).line(100, 162, "the past.");
        two.line(110, 180, "Ships wait for it in their harbours, all");
        // The callback tells whether the page before ends within a sentence. It answers false for
        // "and so ", where the small letter alone must suffice, and true for "Ada says that ".
        const PageLayout layout(two, 1, habits, [&] { return start.front().isUpper(); });
        EXPECT_THAT(readLines(two, 1, layout.lines(), {}).text().toStdString(),
                    testing::StartsWith((start + tide[0]).toStdString()
                                        + " the past.\nFIG. 2: A day at the sea\nFIG. 3"));
    }

    // Or before it, if it goes on overleaf.
    Print within;
    // The indented paragraph from 98 is interrupted by the figure at 150, goes on at 180 and has
    // no end on this page, so the figure cannot wait for one. A mark that ends above the figure
    // leaves the caption out.
    within.lines(100, 50, tide)
        .line(100, 86, "the past.")
        .line(110, 98, "Ships wait for it in all of their harbours, and")
        .line(100, 110, "nobody can sail away before it comes, since");
    within.line(100, 150, "Figure 2: A day at the sea").lines(100, 180, tide);
    EXPECT_EQ(readFrom(within, "the past", "harbours"),
              "the past.\nShips wait for it in all of their harbours");

    // It stands above a short line, too, though not right above its words.
    Print aside;
    aside.line(250, 50, "flood").line(200, 62, "FIG. 2: A day at the sea").lines(100, 86, tide);
    aside.line(100, 122, "the past.").line(110, 134, "Ships wait for it in their harbours.");
    EXPECT_EQ(readFrom(aside, "past.", "Ships"), "past.\nShips");

    // What it says may be drawn first in the next column.
    Print label;
    label.lines(100, 50, tide).line(100, 86, "the past, when nobody sailed the sea.");
    // The word "quarter" starts with a small letter and is drawn right after the left column, but
    // that column ends with a full stop, so the word goes to the figure and not to the sentence.
    label.line(450, 50, "quarter").line(350, 80, "Figure 2: A day at the sea");
    EXPECT_THAT(read(label), testing::EndsWith(" sea.\nquarter\nFigure 2: A day at the sea"));

    // Signs in the caption may hang lower than its letters.
    Print signs;
    signs.line(100, 50, "flood").line(100, 62, "FIG. 2: The water by day and by night,");
    // These 15 characters, at 5 each, run from 100 to 175, where the sign begins, so the caption's
    // second row has no gap there.
    signs.at(100, 74, "while the moon ")
        .at(175, 74, "−")
        .line(185, 74, "and the sun pass by")
        .lines(100, 98, tide);
    // Moves just the bottom edge, by 8, toward the text that starts at 98. The sign must still be
    // read in its place within the caption's second row.
    signs.letters[signs.text.indexOf(u'−')].box.adjust(0, 0, 0, 8);
    signs.line(100, 134, "the past.");
    EXPECT_EQ(read(signs), tide.join(' ').toStdString()
                               + " the past.\nflood\nFIG. 2: The water by day and by night, while the moon − "
                                 "and the sun pass by");

    // Nothing but what stands beside the text may be drawn before and after its caption.
    Print column;
    // Between "did in" and its continuation at 400 come a label at 60, the caption and a small
    // note. The two columns must still form one sentence.
    column.lines(100, 50, tide).line(60, 100, "metres").line(100, 112, "Figure 2: A day at the sea");
    column.line(100, 300, "* Not in May.", 7).line(400, 50, "the past, when nobody had sailed the sea.");
    EXPECT_THAT(read(column), testing::HasSubstr("did in the past, when"));

    // The text around one may seem to be smaller where it was scanned, and is no part of it.
    Print scan;
    scan.lines(100, 50, tide).line(100, 86, "the past, and will do", 9).line(150, 120, "flood");
    scan.line(100, 150, "Figure 2: A day at the sea")
        .line(100, 180, "ships wait for it in their harbours, and all", 9);
    scan.line(100, 192, "leave as soon as it falls.").recognise();
    EXPECT_THAT(read(scan), testing::HasSubstr("always did in the past, and will do"));

    // A line is no part of it because its first word is a little larger.
    Print slanted;
    slanted.lines(100, 50, tide).at(100, 86, "spring, ", 10.65);
    // The first word ends at 142.6: its 8 characters are each half of 10.65 wide, 42.6 together.
    // The sizes 10.65 and 10.03 differ within the line, which must still continue the sentence as
    // a whole.
    slanted.line(142.6, 86, "when all ships leave their harbours.", 10.03).line(150, 120, "flood");
    slanted.line(100, 150, "Figure 2: A day at the sea");
    EXPECT_THAT(read(slanted), testing::HasSubstr("always did in spring, when"));

    // A sentence may name one where its line begins.
    Print sentence;
    sentence.lines(100, 50, tide)
        .line(100, 86, "Figure 2. The moon is far away, and the sun")
        .lines(100, 98, tide);
    // The line stands 12 below the one before and 12 above the next, without the gap that sets the
    // captions above apart, so it stays in the sentence.
    EXPECT_EQ(read(sentence), tide.join(' ').toStdString() + " Figure 2. The moon is far away, and the sun "
                                  + tide.join(' ').toStdString());

    Print foot;
    foot.lines(100, 50, tide).line(100, 86, "the past.").line(150, 200, "flood");
    foot.line(100, 300, "Figure 2: A day at the sea");
    EXPECT_EQ(readFrom(foot, "always", "past."), "always did in the past.");

    // A mark across a program and its caption takes in both, though a sentence goes on below them.
    Print program;
    program.line(100, 50, "print(tide)", size, Print::Typewriter).line(100, 74, "Figure 2: A day at the sea");
    program.lines(100, 98, tide);
    EXPECT_EQ(readFrom(program, "print", "sea"), "print(tide)\nFigure 2: A day at the sea");
    EXPECT_THAT(readFrom(program, "tide)", "comes"), testing::HasSubstr("\nFigure 2: A day at the sea\n"));
}

TEST(PageLayout, ReadsATableApartFromTheSentenceThatItInterrupts)
{
    // The end of the first column decides. After "June", the small "or" goes on with the sentence.
    // After "of" the sentence is open, so even the capital of "May" goes on with it. After the
    // colon, "Nobody" starts anew and the table is read where it stands.
    const struct
    {
        QString end; ///< of the column before
        QString rest;
        std::string text;
    } columns[] = {
        {"it rises until noon, at some time in June", "or in May.",
         "it rises until noon, at some time in June or in May.\nTable 2: Tides\nShips"},
        {"it rises until noon, also in the month of", "May, as everyone who lives there can tell.",
         "it rises until noon, also in the month of May, as everyone who lives there can tell.\nTable 2: "
         "Tides"},
        {"it rises until noon, and then as follows:", "Nobody knows why it does so at that time.",
         "it rises until noon, and then as follows:\nTable 2: Tides\nNobody"},
    };
    for (const auto& [end, rest, text] : columns) {
        Print page;
        page.line(100, 120, tide[0]).line(100, 132, end).line(316, 50, "Table 2: Tides").line(316, 96, rest);
        page.line(326, 108, "Ships wait for it in a harbour, as they do");
        EXPECT_THAT(read(page), testing::HasSubstr(text));
    }

    Print within;
    within.line(100, 50, tide[0]).line(100, 62, tide[2]).line(150, 100, "Table 2: Tides");
    within.line(100, 140, "the past, when nobody had sailed any sea.");
    EXPECT_EQ(read(within), (tide[0] + ' ' + tide[2]).toStdString()
                                + " the past, when nobody had sailed any sea.\nTable 2: Tides");
}

TEST(PageLayout, ReadsAFormulaWhereItStandsThoughItIsDrawnLast)
{
    Print page;
    page.lines(100, 50, tide).line(100, 110, "so that nobody").at(230, 110, "knows why it does.").end();
    page.line(100, 122, "It is a long story that the sailors tell.").lines(100, 134, tide);
    // At 5 a character, "so that nobody" ends at 170 and the formula fills 180 to 225, the gap
    // before 230. It is read inside the line, and a mark that crosses it or ends in it must give
    // the same order.
    page.at(180, 110, "x = y + z");
    EXPECT_THAT(read(page), testing::HasSubstr("so that nobody x = y + z knows why it does."));
    EXPECT_EQ(readFrom(page, "nobody", "knows"), "nobody x = y + z knows");
    EXPECT_EQ(readFrom(page, "nobody", "y + z"), "nobody x = y + z");

    // The page's number may be drawn before what stands above it.
    Print number;
    // The first of the two lines at 200 ends with "a day, and", so they must join although the
    // number is drawn between them and the text above.
    number.lines(100, 50, tide).line(250, 400, "9").lines(100, 200, {tide.first(), "the moon."});
    EXPECT_THAT(read(number), testing::HasSubstr("a day, and the moon."));
}

TEST(PageLayout, ReadsAHeadingBeforeItsColumnsThoughItIsDrawnLast)
{
    Print page;
    page.line(100, 20, "The Sea 1").lines(100, 90, tide).lines(330, 90, tide);
    // In drawing order this comes last. By its place at 50 it belongs after the line at 20 and
    // before the columns, which start at 90.
    page.line(100, 50, "How the water comes and goes", 16);
    const QString text = tide.join(' ');
    EXPECT_EQ(read(page), "The Sea 1\nHow the water comes and goes\n" + (text + ' ' + text).toStdString());

    // Unlike the top of a second column, which a larger letter may raise above the first.
    Print columns;
    // The right column starts at 84, which is 6 above the left, and in size 11. Taken for a
    // heading of the page, this line would be read before the left column.
    columns.lines(100, 90, tide).line(330, 84, "How the water comes and goes", 11).lines(330, 97, tide);
    EXPECT_THAT(read(columns), testing::StartsWith(text.toStdString()));
}

TEST(PageLayout, ReadsEachHeadingAboveItsTextThoughABrowserDrawsAllOfThemLast)
{
    const std::string text = tide.join(' ').toStdString() + " the past.";
    Print page;
    // The first two paragraphs end at 86 and 166, so the headings at 110 and 190 fall into the
    // gaps before 130 and 210. In drawing order both would come after the last paragraph.
    for (const int y : {50, 130, 210})
        page.lines(100, y, tide).line(100, y + 36, "the past.");
    page.line(100, 110, "How the water comes", 14).line(100, 190, "How the water goes", 14);
    EXPECT_EQ(read(page), text + "\nHow the water comes\n" + text + "\nHow the water goes\n" + text);
}

TEST(PageLayout, ReadsColumnsOfProseWholeThoughTheirLinesAreDrawnInTurns)
{
    const QStringList left = tide
                             + QStringList{"the past.", "Ships wait for it in their harbours, and all",
                                           "leave as soon as it falls."};
    const QStringList right{
        "el agua sube y baja dos veces al día, y la",  "luna tira de ella desde muy lejos mientras",
        "gira alrededor de la tierra, como siempre",   "ha hecho. Todos los barcos la esperan en su",
        "puerto, y salen cuando baja hasta que sube",  "otra vez, por la noche o por la mañana, con",
        "el viento que entonces sopla desde la costa", "hacia las islas, donde viven los pescadores",
        "que conocen cada una de las rocas, y saben",  "cuándo hay que volver."};
    const QString heading = "A sentence about tides, in two languages that have many words for them.";
    Print page;
    page.line(100, 30, heading);
    // Left and right lines alternate in the drawing at equal heights, and the right column is four
    // lines longer. The marks 5R and 10R stand at 575, beside its fifth and tenth lines, and are
    // read after the text.
    for (int index = 0; index < right.size(); ++index) {
        const double y = 50 + 12 * index;
        if (index < left.size())
            page.line(100, y, left[index]);
        page.line(340, y, right[index]);
        if (index % 5 == 4)
            page.line(575, y, QString("%1R").arg(index + 1), 7);
    }
    page.line(100, 182, "Both are old.");
    const QString text = tide.join(' ') + " the past.\n" + left.mid(4).join(' ') + '\n' + right.join(' ');
    EXPECT_EQ(read(page), (heading + '\n' + text + "\nBoth are old.\n5R\n10R").toStdString());
    EXPECT_EQ(readFrom(page, "always", "past"), "always did in the past");

    Print tasks; // with numbers, whose lines a program took for those of one text
    const QStringList sums{"25. A baker has sold 120 rolls by 8,", "and as many again until noon. So how",
                           "many are that?", "26. A ship takes 2 hours, and 3 with",
                           "the wind against it. How far is it?"};
    for (double y = 50; const QString& line : sums) {
        tasks.at(100, y, line).at(300, y, line).end();
        y += 12;
    }
    const std::string both = (sums.first(3).join(' ') + '\n' + sums.sliced(3).join(' ')).toStdString();
    EXPECT_EQ(read(tasks.recognise()), both + '\n' + both);

    Print phrases; // each with its translation
    for (double y = 50; const auto& [phrase, translation] :
                        {std::pair("the water comes and goes", "el agua sube y baja"),
                         {"as it always did", "como siempre ha hecho"},
                         {"far away from the harbour", "lejos del puerto"},
                         {"as soon as it falls again", "en cuanto baja otra vez"},
                         {"by night or in the morning", "por la noche o por la mañana"}}) {
        // The columns stand where those of the prose above do, at 100 and 340 with rows 12 apart,
        // yet here a row is complete in itself and is read across.
        phrases.line(100, y, phrase).line(340, y, translation);
        y += 12;
    }
    EXPECT_THAT(read(phrases), testing::StartsWith("the water comes and goes el agua sube y baja\nas it"));
}

TEST(PageLayout, ReadsALineWholeThoughTheStartsOfSeveralWereRecognisedFirst)
{
    const std::pair<QString, QString> lines[] = {
        {"Tides", "The water comes and goes twice a day, as the moon"},
        {"pulls at it. Ships", "Nobody leaves a harbour before noon,"},
        {"since the water is low. Moon", "It turns about the earth,"}};
    // A character is half the type size wide and the line begins at 100, so the rest starts 12
    // after the end of its start, whatever the length.
    const auto restAt = [](const QString& start) { return 112 + size / 2 * double(start.size()); };
    Print page;
    std::string text;
    for (double y = 50; const auto& [start, rest] : lines) {
        page.line(100, y, start);
        text += (start + ' ' + rest + ' ').toStdString();
        y += 12;
    }
    for (double y = 50; const auto& [start, rest] : lines) {
        page.line(restAt(start), y, rest);
        y += 12;
    }
    page.line(100, 86, tide[2]);
    EXPECT_EQ(read(page), text + tide[2].toStdString());
}

TEST(PageLayout, ReadsTheTopOfAColumnWhereASentenceGoesOnThereThoughItIsDrawnLast)
{
    const QStringList next{"Ships wait for it in their harbours, and all", "leave as soon as it falls."};
    Print page;
    // In the right column, the lines from 86 are drawn first and those from 50 last. The words
    // "the past" complete "always did in", so the top of the column comes between the left column
    // and the paragraph below it.
    page.lines(100, 50, tide)
        .lines(340, 86, next)
        .lines(340, 50, {"the past, when nobody had sailed", "it."});
    EXPECT_EQ(read(page),
              (tide.join(' ') + " the past, when nobody had sailed it.\n" + next.join(' ')).toStdString());
}

TEST(PageLayout, PartsAParagraphFromWhatIsDrawnAfterItFarAbove)
{
    Print page;
    page.lines(100, 200, tide).line(150, 100, "Metres above the sea");
    EXPECT_EQ(read(page), "Metres above the sea\n" + tide.join(' ').toStdString());
}

TEST(PageLayout, ReadsAMagazinesColumnsBelowTheirHeadingThoughTheyAreDrawnBackward)
{
    Print page;
    // Twelve lines run from 90 to 222 in both columns. The right column is drawn first, then the
    // left, then the heading, so the drawing order would put the heading last and the columns the
    // wrong way round.
    page.lines(340, 90, QStringList(12, tide[1])).lines(100, 90, QStringList(12, tide[0]));
    page.line(100, 50, "Of the Sea", 14).line(100, 66, "by a fisherman");
    EXPECT_EQ(read(page), "Of the Sea\nby a fisherman\n" + QStringList(12, tide[0]).join(' ').toStdString()
                              + ' ' + QStringList(12, tide[1]).join(' ').toStdString());
}

TEST(PageLayout, ReadsTheCaptionsOfFiguresSideBySideFromTheLeftHoweverTheyAreDrawn)
{
    Print page;
    // All three captions start at 50 and stand 150 apart, so their rows are level with one
    // another. Each is read whole before the next, in the order of x and against that of drawing.
    page.lines(400, 50, {"Figure 3: The sea at", "noon."});
    page.lines(250, 50, {"Figure 2: The sea as", "the sun rises over all", "of the harbours."});
    page.lines(100, 50, {"Figure 1: The sea at", "night."});
    EXPECT_EQ(read(page), "Figure 1: The sea at night.\n"
                          "Figure 2: The sea as the sun rises over all of the harbours.\n"
                          "Figure 3: The sea at noon.");
}

TEST(PageLayout, ReadsEachOfTheCaptionsSideBySideWhole)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past, when nobody had sailed it so far.");
    // The rows stand at 200, 212 and 224, and the second figure's caption at 212 is level with the
    // middle one. Reading by rows would put it into the first caption.
    page.lines(100, 200, {"Figure 1: The sea as the", "sun rises over all of the", "harbours"});
    page.lines(300, 212, {"Figure 2: The sea at night"});
    page.lines(100, 300, {"Figure 3: High tide"}).lines(300, 300, {"Figure 4: Low tide"});
    EXPECT_THAT(read(page),
                testing::EndsWith("\nFigure 1: The sea as the sun rises over all of the harbours\n"
                                  "Figure 2: The sea at night\n"
                                  "Figure 3: High tide\nFigure 4: Low tide"));
    EXPECT_TRUE(
        std::ranges::all_of(layOut(page).lines(), [](const PageLine& line) { return line.formula == 0; }));
}

TEST(PageLayout, ReadsRecognisedColumnsOneByOneThoughNotAllOfTheirLinesWere)
{
    Print page; // whose first lines were taken for one, and the left column's end for a text of its own
    page.line(100, 34, "Ebb").line(300, 34, "Flood");
    // One end closes both halves, so they come as a single line at 62 that has to be parted. The
    // left half opens the left column, and the right half continues "in one breath", the left
    // column's last line.
    page.at(100, 62, "Write to the keeper of a harbour").at(300, 62, "what the keeper has answered.").end();
    page.lines(100, 74, {"and ask him when the water comes", "back. He may tell you of his own", "ship."});
    page.lines(300, 80,
               {"Draw a ship in a harbour at noon", "and another one at low tide, with", "its crew."});
    page.line(300, 122, "Find out where the next port is.");
    page.line(100, 116, "Tell your neighbour in one breath");
    page.line(100, 142, "Tides", 15).line(100, 158, "Both are old.").recognise();
    EXPECT_EQ(read(page),
              "Ebb Flood\nWrite to the keeper of a harbour and ask him when the water comes back. "
              "He may tell you of his own ship.\n"
              "Tell your neighbour in one breath what the keeper has answered.\n"
              "Draw a ship in a harbour at noon and another one at low tide, with its crew.\n"
              "Find out where the next port is.\nTides\nBoth are old.");

    Print parts; // whose short heading was taken for one of the left column
    parts.lines(100, 50, {"the water comes and goes twice a", "day, and the moon pulls at it from"});
    // The heading divides the page into two bands. Above it the left column runs on into the
    // right, from "from" to "far away", and below it "so" runs on to "low". Reading the whole left
    // column first would tear both sentences.
    parts.line(100, 90, "Ships", 15)
        .lines(100, 110, {"Nobody leaves a harbour at night,", "when it is dark and the water so"});
    parts.lines(300, 50, {"far away while it turns about the", "earth."});
    parts.lines(300, 110, {"low that all ships lie in the mud", "and wait."}).recognise();
    EXPECT_EQ(read(parts),
              "the water comes and goes twice a day, and the moon pulls at it from far away while it "
              "turns about the earth.\nShips\nNobody leaves a harbour at night, when it is dark "
              "and the water so low that all ships lie in the mud and wait.");
}

TEST(PageLayout, ReadsByItsLinesAPageWhoseLettersHaveNoPlace)
{
    // With text alone there are no boxes to measure, so the line ends in the text have to serve.
    // The first stays a break after the short title, the second becomes a blank, and brokenWord
    // vanishes to join "an" and "cients".
    const PageLetters page{.text =
                               "Tides\r\nThe water comes and goes twice a day, and the moon\r\npulls at it. "
                               "That is known since the an"
                               + QString(brokenWord) + "cients."};
    EXPECT_EQ(read(page),
              "Tides\nThe water comes and goes twice a day, and the moon pulls at it. That is known since "
              "the ancients.");
    EXPECT_EQ(readFrom(page, "goes", "moon"), "goes twice a day, and the moon");
}

} // namespace
