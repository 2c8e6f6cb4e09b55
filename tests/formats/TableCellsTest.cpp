/*
 * Checks how tables are read, row by row with the lines of a cell joined, and that notes, prose in
 * columns and glossed sentences are not taken for tables. The tests print pages whose order of
 * drawing often differs from the order of reading, and compare what `read` gives with the expected
 * words. Where the whole text can't show where a cell ends, `cellWith` asks for the span of one
 * cell, and `readFrom` marks a part of the page. All pages are laid out with the fixed `habits` of
 * Print.h, so nothing is measured from them. Rules and walls have lists of their own and leave the
 * page's text as it is.
 */
#include "formats/support/Print.h"

#include "formats/decoder/Protocol.h"

#include <gmock/gmock.h>

using namespace formats;

namespace {

/// All of the table's cell that has those words; empty if they are in none.
std::string cellWith(const PageLetters& page, const QString& words)
{
    const SectionText text = readLines(page, 0, layOut(page).lines(), {});
    // The words are sought in the text as it is read, not as drawn, and their first place counts.
    // Words from two lines of a cell must therefore be given as the reading joins them.
    const TextSpan* cell = text.spanAt(int(text.text().indexOf(words)), TextSpan::Kind::Cell);
    return cell ? text.textOf(*cell).toStdString() : std::string();
}

TEST(PageLayout, ReadsACellOfASpreadsheetWholeThoughItIsDrawnLast)
{
    Print page;
    page.line(100, 50, "A1").line(130, 50, "1 May").line(350, 50, "3.5").line(390, 50, "Tom and Mira");
    page.line(100, 86, "A2").line(130, 86, "1 May").line(190, 86, "Nothing yet").line(350, 86, "0");
    page.line(100, 120, "That is all that we have seen in this spring.");
    page.lines(190, 50, {"The first shoots have come up", "between the stones and were", "eaten at night."});
    const std::string cell = "The first shoots have come up between the stones and were eaten at night.";
    EXPECT_THAT(read(page), testing::HasSubstr(cell));
    // Both ends are sought in the text as drawn, where this cell is one piece at the end. The mark
    // must give the cell alone, without the "3.5" that stands beside its first line.
    EXPECT_EQ(readFrom(page, "The first", "at night."), cell);
}

TEST(PageLayout, ReadsASpreadsheetRowByRowThoughCellsWithSeveralLinesAreDrawnLast)
{
    const auto printCells = [](Print& page) {
        page.line(100, 50, "Date").line(150, 50, "Work").line(350, 50, "Hours");
        // The date and hours stand at 74, beside the second line of the long cell, whose first is
        // at 62. Taken by height alone, "1 May" would come after the cell has begun.
        page.line(100, 74, "1 May").line(350, 74, "3.5");
        page.line(100, 86, "2 May").line(150, 86, "Nothing").line(350, 86, "0");
    };
    const auto printLongCell = [](Print& page) {
        page.lines(150, 62, {"The first shoots have come up", "between the stones"});
    };
    const std::string rows = "Date Work Hours\n1 May The first shoots have come up between the stones 3.5\n"
                             "2 May Nothing 0";
    Print ruled;
    for (const double y : {40, 53, 77, 89})
        ruled.rule(98, 400, y);
    printCells(ruled);
    printLongCell(ruled);
    EXPECT_EQ(read(ruled), rows);

    Print withFoot; // which is drawn first
    // With the same rules and the same two lambdas, the rows must read as before. The foot at 700
    // is now first in the page's text, but has to come last.
    withFoot.rules = ruled.rules;
    withFoot.line(230, 700, "Sheet");
    printCells(withFoot);
    printLongCell(withFoot);
    EXPECT_EQ(read(withFoot), rows + "\nSheet");
}

TEST(PageLayout, ReadsATableWhoseCellsTakeSeveralLinesCellByCell)
{
    const struct
    {
        QStringList cells[3];
        std::string expected;
    } rows[] = {{{{"Start of", "a word"}, {"Meaning"}, {"Example"}}, "Start of a word Meaning Example"},
                {{{"pre-"}, {"what comes before some", "other thing"}, {"a preface"}},
                 "pre- what comes before some other thing a preface"},
                {{{"inter- or", "intra-"}, {"between"}, {"an inter" + QString(brokenWord), "national game"}},
                 "inter- or intra- between an international game"}};
    for (const bool isCentred : {false, true}) {
        Print page;
        std::string expected;
        for (double top = 50; const auto& [cells, words] : rows) {
            // A row is as high as its longest cell: two lines give 24, so the next row begins 12
            // below this one's last line. That is also the step within a cell, so distance alone
            // doesn't part the rows. If centred, a cell of one line has 12 free and moves down by
            // 6.
            const double height = 12. * double(std::ranges::max(cells, {}, &QStringList::size).size());
            for (double x = 100; const QStringList& cell : cells) {
                const double free = height - 12. * double(cell.size());
                page.lines(x, top + (isCentred ? free / 2 : 0), cell);
                x += x == 100 ? 60 : 130;
            }
            top += height;
            expected += (expected.empty() ? "" : "\n") + words;
        }
        EXPECT_EQ(read(page), expected) << isCentred;
        // The mark runs over a line end within one cell, and must not take in "a preface" from the
        // cell beside it.
        EXPECT_EQ(readFrom(page, "before", "other"), "before some other");

        EXPECT_EQ(cellWith(page, "comes"), "what comes before some other thing");
    }

    Print typed; // with words of a program, which seem to be larger
    // Three rows of three lines, 36 apart, so again no wider gap lies between rows. The middle
    // line's type is 10.8, and it still has to be joined to the lines above and below it.
    for (double y = 50; y < 150; y += 36) {
        typed.line(100, y, "text").line(160, y, "mode").line(220, y, "It has the word");
        typed.line(220, y + 12, "input or output", 1.08 * size).line(220, y + 24, "and shows it.");
    }
    EXPECT_THAT(read(typed), testing::EndsWith("\ntext mode It has the word input or output and shows it."));
}

TEST(PageLayout, ReadsASentenceInOneLineThoughEachWordStandsAboveItsMeaning)
{
    const auto printWords = [](Print& page, double y, const std::vector<QStringList>& words) {
        for (double x = 100; const QStringList& rows : words) {
            page.lines(x, y, rows);
            // The next word starts 3 after the widest of these rows: "puella" above "girl" takes
            // 30, so "poetae" stands at 133. The words are thus drawn downwards first, while the
            // sentence is to be read across.
            x += size / 2 * double(std::ranges::max(rows, {}, &QString::size).size()) + 3;
        }
    };
    Print latin;
    latin.at(75, 50, "(1)");
    printWords(latin, 50, {{"puella", "girl"}, {"poetae", "poet.DAT"}, {"rosam", "rose.ACC"}});
    printWords(latin, 76, {{"dat", "gives"}}); // for which there was no room
    latin.line(100, 104, "The girl gives the poet a rose.");
    EXPECT_EQ(read(latin), "(1) puella poetae rosam\ngirl poet.DAT rose.ACC\ndat\ngives\n"
                           "The girl gives the poet a rose.");
    // In the order of drawing, "girl" and "poet.DAT" lie between these two words, but the mark
    // takes in the upper line alone.
    EXPECT_EQ(readFrom(latin, "puella", "rosam"), "puella poetae rosam");

    Print affixes; // of which one has less below it
    printWords(affixes, 50,
               {{"k" + QString(brokenWord), "CL"}, {"wapm", "V", "see"}, {"-uk", "AGR", "them"}});
    EXPECT_EQ(read(affixes), "k- wapm -uk\nCL V AGR\nsee them");

    Print cells; // of a narrow table
    // Printed by the same lambda with the same gap of 3, but here the lines below go on with those
    // above, so each cell is read downwards before the next.
    printWords(cells, 50, {{"matches any", "account"}, {"Choose", "accounts"}});
    EXPECT_EQ(read(cells), "matches any account\nChoose accounts");
}

TEST(PageLayout, ReadsATableOfNumbersByItsHeadWhoseCellsStandAtItsFoot)
{
    const std::string head = "Harbour Ships Highest flood Tides",
                      rows[] = {"\nWick 40 3.5 12", "\nLeith 37 2.8 11"};
    Print page;
    page.line(100, 62, "Harbour").line(170, 62, "Ships").lines(240, 50, {"Highest", "flood"});
    page.line(310, 62, "Tides");
    page.line(100, 80, "Wick").line(170, 80, "40").line(240, 80, "3.5").line(310, 80, "12");
    // Read once with a single row of numbers and again after a second is added to the same page,
    // as the head has to hold together in both. Only "Highest" stands at 50; the other words of
    // the head share the foot at 62.
    EXPECT_EQ(read(page), head + rows[0]);
    page.line(100, 98, "Leith").line(170, 98, "37").line(240, 98, "2.8").line(310, 98, "11");
    EXPECT_EQ(read(page), head + rows[0] + rows[1]);
}

TEST(PageLayout, ReadsEachRowOfATableByItself)
{
    // A cell may belong to two rows, and stand beside their middle.
    Print coasts;
    coasts.line(110, 50, "Coast").line(200, 50, "Harbour").line(310, 50, "Known for");
    // "North" has its foot at 76, midway between its rows at 70 and 82, and is read with the
    // first. "South" at 100 stands likewise between 94 and 106, and all these rows are 12 apart.
    coasts.line(100, 76, "North").line(190, 70, "Wick").line(270, 70, "herring, and the boats for it");
    coasts.line(190, 82, "Leith").line(270, 82, "ships");
    coasts.line(100, 100, "South").line(190, 94, "Rye").line(270, 94, "sand");
    coasts.line(190, 106, "Dover").line(270, 106, "white cliffs");
    EXPECT_EQ(read(coasts), "Coast Harbour Known for\nNorth Wick herring, and the boats for it\nLeith ships\n"
                            "South Rye sand\nDover white cliffs");

    Print errors;
    errors.line(171, 50, "Tide").line(200, 50, "0.12**").line(240, 50, "0.11**").line(280, 50, "0.14**");
    // Moved by 2.5 to be centred: five letters take 25 below the 30 of "0.12**". They still make a
    // row of their own and are not joined to the cells above.
    errors.line(202.5, 62, "(.03)").line(242.5, 62, "(.03)").line(282.5, 62, "(.04)");
    EXPECT_EQ(read(errors), "Tide 0.12** 0.11** 0.14**\n(.03) (.03) (.04)");

    Print votes; // whose head has no word for the first column
    // "Yes" and "12" start at different places but both end at 160. "Sailors" ends at 135, left of
    // where the head begins.
    votes.line(145, 50, "Yes")
        .line(170, 50, "No")
        .line(100, 62, "Sailors")
        .line(150, 62, "12")
        .line(170, 62, "30");
    EXPECT_EQ(read(votes), "Yes No\nSailors 12 30");

    Print narrow;
    narrow.line(100, 50, "Ship").line(145, 50, "Built").line(180, 50, "Lost");
    // The prose starts 12 below the last row, the same step as between the rows, so distance
    // doesn't show where the table ends.
    narrow.line(100, 62, "Anna R").line(145, 62, "1815").line(180, 62, "1852").lines(94, 74, tide);
    EXPECT_EQ(read(narrow), "Ship Built Lost\nAnna R 1815 1852\n" + tide.join(' ').toStdString());
}

TEST(PageLayout, ReadsATableThatHasRulesRowByRow)
{
    Print merged; // each cell has rules of its own, and those at both ends belong to two rows
    for (const double y : {40, 54, 68, 82}) {
        // At 54 only the middle is ruled, from 150 to 350, so the outer cells reach from 40 to 68
        // and their words stand at 58, between the heads at 51 and 65. Each rule ends 0.5 before
        // the next, so none is as wide as the table.
        for (double x = y == 54 ? 150 : 100; x < (y == 54 ? 350 : 400); x += 50)
            merged.rule(x, x + 49.5, y);
    }
    merged.line(105, 58, "Age").line(190, 51, "Men").line(285, 51, "Women").line(365, 58, "All");
    merged.line(170, 65, "n").line(220, 65, "%").line(270, 65, "n").line(320, 65, "%");
    merged.line(105, 79, "15-24").line(165, 79, "120").line(210, 79, "14.2");
    merged.line(265, 79, "131").line(310, 79, "15.0").line(365, 79, "251");
    EXPECT_EQ(read(merged), "Age Men Women All\nn % n %\n15-24 120 14.2 131 15.0 251");

    Print printed; // with its title close above, and a name beside the middle of two rows
    printed.line(120, 40, "Table 1: Tides").rule(100, 300, 44).line(205, 55, "Height");
    printed.line(100, 67, "Coast").line(150, 67, "Port").line(200, 67, "high").line(250, 67, "low");
    printed.rule(100, 300, 71).line(100, 88, "North").line(150, 82, "Wick").line(200, 82, "3.5");
    printed.line(250, 82, "0.4").line(150, 94, "Leith").line(200, 94, "5.6").line(250, 94, "0.8");
    printed.rule(100, 300, 98);
    EXPECT_EQ(read(printed),
              "Table 1: Tides\nHeight\nCoast Port high low\nNorth Wick 3.5 0.4\nLeith 5.6 0.8");

    Print elements; // with empty cells, and short lines in the others
    // Nothing stands at 205 and 255, and the second row has nothing at 155 either. The three lines
    // of each cell would also make rows across, such as "3 4 5 6"; the rules at 40, 80 and 120
    // enclose what belongs together.
    elements.rule(100, 400, 40).lines(105, 50, {"3", "Li", "6.94"}).lines(155, 50, {"4", "Be", "9.012"});
    elements.lines(305, 50, {"5", "B", "10.81"}).lines(355, 50, {"6", "C", "12.01"}).rule(100, 400, 80);
    elements.lines(105, 90, {"11", "Na", "22.99"}).lines(305, 90, {"13", "Al", "26.98"});
    elements.lines(355, 90, {"14", "Si", "28.09"}).rule(100, 400, 120);
    EXPECT_EQ(read(elements),
              "3 Li 6.94 4 Be 9.012 5 B 10.81 6 C 12.01\n11 Na 22.99 13 Al 26.98 14 Si 28.09");

    Print named; // beside its rules
    // The name ends at 145, before the rules begin at 160, and its second line at 62 is already
    // below the rule at 54. Both lines have to come before the first row, not one in each of two
    // rows.
    named.lines(100, 50, {"Ships and", "harbours"}).rule(160, 300, 40);
    for (const double y : {50, 72, 86})
        named.line(170, y, "ebb").line(220, y, "flood").line(260, y, "tide").rule(160, 300, y + 4);
    EXPECT_EQ(read(named), "Ships and harbours ebb flood tide\nebb flood tide\nebb flood tide");

    Print overleaf; // where the first line of its head comes again
    // The upper line of this head gives the words "The Sea", which `habits` in Print.h holds as
    // well. Changing either of them loses this case.
    overleaf.rule(100, 400, 13).lines(105, 25, {"The", "first"}).lines(205, 25, {"Sea", "second"});
    overleaf.rule(100, 400, 41);
    for (const double y : {53, 81, 109}) {
        overleaf.lines(105, y, {"Open", "harbour"}).line(205, y, "40").lines(305, y, {"Rising", "tide"});
        overleaf.rule(100, 400, y + 16);
    }
    EXPECT_EQ(cellWith(overleaf, "harbour"), "Open harbour");

    Print readings; // some of which are still to be written in
    // The same string is printed and expected, so "1.5" and "2.0" must each come out as a row
    // though their other cells are empty.
    const QString rows = "Load Up Down\n0.5 2.31 2.32\n1.0 2.54 2.56\n1.5\n2.0";
    readings.lines(100, 30, tide).rule(195, 300, 70);
    for (double y = 80; const QString& row : rows.split('\n')) {
        for (double x = 200; const QString& cell : row.split(' ')) {
            readings.line(x, y, cell);
            x += 40;
        }
        readings.rule(195, 300, y + 4);
        y += 14;
    }
    readings.lines(100, 160, tide);
    EXPECT_EQ(read(readings), (tide.join(' ') + "\n" + rows + "\n" + tide.join(' ')).toStdString());

    Print columns; // of text, between the page's rules
    const QStringList text =
        tide + QStringList{"the past.", "Ships wait for it in their harbours, all", "day."};
    // The widest line ends at 100 + 43 × 5 = 315, which leaves 25 before the second column, and
    // the rules run over both as a table's would. The expected text goes on down the left column
    // instead of across.
    columns.rule(100, 560, 40).lines(100, 52, text).lines(340, 52, text).rule(100, 560, 130);
    columns.lines(100, 142, text).lines(340, 142, text).rule(100, 560, 220);
    EXPECT_THAT(read(columns), testing::StartsWith(tide.join(' ').toStdString() + " the past.\nShips wait"));
}

TEST(PageLayout, PartsTheCellsOfATableWhereALineIsDrawnBetweenThem)
{
    Print doses; // whose numbers are set to the right
    doses.rule(95, 300, 40).at(100, 52, "Medicine").at(160, 52, "Dose").at(205, 52, "Remarks").end();
    doses.rule(95, 300, 56);
    for (double y = 68; const auto& [medicine, dose, remark] :
                        {std::tuple("Syrup", "1.2 g", "with food"), {"Drops", "3 g", "not at night"}}) {
        // The three cells are drawn with no blank or line end between them. A dose ends at 196 and
        // its remark starts at 203, with the wall at 199 in that gap of 7. `strlen` gives the
        // number of letters only because the doses are plain ASCII.
        doses.at(100, y, medicine).at(196 - size / 2 * double(strlen(dose)), y, dose);
        doses.line(203, y, remark).rule(95, 300, y + 4);
        y += 16;
    }
    doses.wall(150, 40, 88).wall(199, 40, 88);
    EXPECT_EQ(read(doses), "Medicine Dose Remarks\nSyrup 1.2 g with food\nDrops 3 g not at night");
    EXPECT_EQ(cellWith(doses, "3 g"), "3 g");
    EXPECT_EQ(cellWith(doses, "not"), "not at night");

    Print commands; // each of which is drawn amid what it does
    std::string expected;
    commands.rule(95, 400, 40);
    for (double y = 52; const QString& command : {"ebb", "flood"}) {
        // The command shares the foot of the first line but is drawn after the second, so it has
        // to be moved to the front of its row.
        commands.line(180, y, tide[0]).line(180, y + 12, tide[1]).line(100, y, command);
        commands.line(180, y + 24, tide[2]).wall(175, y - 12, y + 28).rule(95, 400, y + 28);
        expected += (expected.empty() ? "" : "\n") + (command + ' ' + tide.join(' ')).toStdString();
        y += 40;
    }
    EXPECT_EQ(read(commands), expected);

    Print terms; // in smaller type than what they mean, as notes in the margin are
    terms.lines(100, 30, tide);
    // Four rows of three lines, 36 apart, so the lines run on at steps of 12 from row to row. The
    // walls meet end to end as well, the first reaching from 80 to 116, and show no break between
    // rows either.
    for (double y = 90; y < 200; y += 36)
        terms.line(100, y, "flood tide", 7).lines(150, y, tide).wall(143, y - 10, y + 26);
    EXPECT_THAT(read(terms), testing::EndsWith("\nflood tide " + tide.join(' ').toStdString()));

    Print sentence; // that has such a line in it, and is no table
    // The gap from 195 to 202 is 7 wide with a wall at 199, just as between a dose and its remark
    // above. Here it is only a blank between words, which isn't drawn and has to be added in
    // reading.
    sentence.at(100, 50, "the water comes and").at(202, 50, "goes twice a day,").end().wall(199, 38, 54);
    EXPECT_EQ(read(sentence), "the water comes and goes twice a day,");
}

TEST(PageLayout, ReadsEachRowOfAScannedTableThoughTheNextSeemsToReachIntoIt)
{
    Print scan;
    // The feet are 8 apart whatever the type, so the last line, of type 12 at 74, reaches up to 62
    // and into the one before it, which spans 61 to 66. Four rows have to come out all the same.
    for (double y = 50; const double type : {5, 9, 5, 12}) {
        for (double x = 100; const char* cell : {"Wick", "1.53", "0.77"}) {
            scan.at(x, y, cell, type);
            x += 40;
        }
        scan.end();
        y += 8;
    }
    // Marks the letters as recognised in a picture, as `Print::recognise` does.
    for (Letter& letter : scan.letters)
        letter.stretch = 1;
    EXPECT_EQ(read(scan), "Wick 1.53 0.77\nWick 1.53 0.77\nWick 1.53 0.77\nWick 1.53 0.77");
}

TEST(PageLayout, ReadsATableCellByCellThoughItsLinesAreJustified)
{
    for (const bool hasRules : {false, true}) {
        SCOPED_TRACE(hasRules);
        Print page;
        page.line(100, 50, "Phrase").line(200, 50, "Meaning").line(300, 50, "Example");
        // The blanks after "to" and "make" are 15 wide, while the next cell starts 30 after "up".
        // Each word is drawn as a line of its own, so the page's text doesn't show which of them
        // belong to one line.
        page.line(100, 66, "to").line(125, 66, "make").line(160, 66, "up").line(100, 78, "ones mind");
        page.line(200, 66, "decide").line(300, 66, "She").line(335, 66, "made").line(300, 78, "up hers.");
        page.line(100, 90, "to let go").line(200, 90, "drop").line(300, 90, "He let go.");
        if (hasRules)
            page.rule(100, 400, 40).rule(100, 400, 54).rule(100, 400, 94);
        EXPECT_EQ(read(page), "Phrase Meaning Example\nto make up ones mind decide She made up hers.\n"
                              "to let go drop He let go.");
    }

    Print glossary; // whose narrow lines have many such blanks
    glossary.rule(100, 300, 40).line(100, 52, "Ebb").line(160, 52, "It goes out.").rule(100, 300, 56);
    for (double y = 68; y < 110; y += 40) {
        // The blanks within this cell are 12 to 25 wide, as after "moon" in its second line,
        // against 40 between "Tide" and "The". They must not be taken for gaps between columns.
        glossary.line(100, y, "Tide").line(160, y, "The").line(190, y, "way").line(220, y, "of");
        glossary.line(245, y, "all").line(275, y, "water");
        glossary.line(160, y + 12, "that").line(192, y + 12, "the").line(225, y + 12, "moon");
        glossary.line(270, y + 12, "pulls").line(160, y + 24, "back.").rule(100, 300, y + 28);
    }
    const std::string entry = "\nTide The way of all water that the moon pulls back.";
    EXPECT_EQ(read(glossary), "Ebb It goes out." + entry + entry);
}

TEST(PageLayout, KeepsTheNarrowColumnOfATableThatFillsThePage)
{
    Print page;
    for (double y = 50; const auto& [word, meaning] : {std::pair("ebb", "the water goes back to the sea"),
                                                       {"flood", "it comes up the beach"},
                                                       {"anchor", "a heavy thing that holds a ship"}}) {
        // The words end by 130 and the meanings start at 160, with no title or prose around them.
        // The short column must be read with its meanings, and not dropped or read by itself.
        page.line(100, y, word).line(160, y, meaning);
        y += 12;
    }
    EXPECT_EQ(read(page), "ebb the water goes back to the sea\nflood it comes up the beach\n"
                          "anchor a heavy thing that holds a ship");
}

TEST(PageLayout, ReadsAListOfSymbolsByRowThoughHeadingsPartIt)
{
    Print page;
    for (double y = 50; const auto& [symbol, meaning, unit] :
                        {std::tuple("h", "height of the tide at noon", "m"),
                         {"g", "pull of the moon", "N/kg"},
                         {"t", "time since the last flood", "s"},
                         {"Other symbols", "", ""},
                         {"u", "speed of the water", "m/s"},
                         {"k", "number of days", ""},
                         {"p", "weight of the water above, which grows with the depth", "Pa"},
                         {"q", "heat that the sea takes up", "kJ/(m² s K)"}}) {
        // "Other symbols" is 65 wide and reaches 125, across the start of the meanings at 90, so
        // the gap between these columns isn't free all the way down. An empty string stands for a
        // cell in which nothing is drawn.
        page.line(60, y, symbol);
        if (*meaning != 0)
            page.line(90, y, meaning);
        // Units are set to end at 420. Their letters are counted by QString, since "²" takes more
        // than one byte in UTF-8: the 11 letters of "kJ/(m² s K)" start at 365.
        if (*unit != 0)
            page.line(420 - size / 2 * double(QString(unit).size()), y, unit);
        y += 20;
    }
    EXPECT_EQ(readFrom(page, "pull", "heat that"),
              "pull of the moon N/kg\nt time since the last flood s\nOther symbols\n"
              "u speed of the water m/s\nk number of days\np weight of the water above, which grows with the "
              "depth Pa\nq heat that");
}

TEST(PageLayout, TakesNotesBesideParagraphsForNoTable)
{
    Print page;
    page.line(100, 30, "Tides", 14);
    std::string expected = "Tides\n";
    for (double y = 50; const QString& note : {"ebb", "flood", "spring"}) {
        // Each note shares the foot of a paragraph's first line, and the paragraphs follow at
        // steps of 12 without a gap, much like rows of a table. With no wall between them, the
        // note has to become a line of its own.
        page.line(40, y, note, 8).lines(100, y, tide).line(100, y + 36, "the past.");
        y += 48;
        expected += note.toStdString() + "\n" + tide.join(' ').toStdString() + " the past.\n";
    }
    EXPECT_EQ(read(page) + "\n", expected);

    Print broken;
    for (double y = 50; const QString& note : {"ebb", "flood", "spring"}) {
        broken.line(40, y, note)
            .lines(100, y,
                   {"on pulls at the water of the seas, which",
                    "comes and goes twice a day, and the mo" + QString(brokenWord)});
        y += 24;
    }
    // A paragraph ends in "mo" and the next begins with "on", so the word goes on past the note
    // beside that line. Reading by rows would put "flood" in the middle of "moon".
    EXPECT_THAT(read(broken), testing::HasSubstr("the moon pulls"));
}

} // namespace
