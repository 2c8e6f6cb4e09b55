/*
 * Checks how the letters of a page, known by where they stand, are parted into blocks and put in
 * reading order. A test prints its pages piece by piece with Print, giving a left edge, a foot
 * that grows down the page and, at times, a type size and a font. The page goes through
 * PageLayout, whose lines readLines turns into text, mostly by way of the helpers read and layOut.
 * In the expected text a line break parts two blocks, and a blank joins the lines of one
 * paragraph. The order of the calls on a page matters: several pages print their pieces in another
 * order than the one they must be read in.
 */
#include "formats/support/Print.h"

#include "formats/decoder/Protocol.h"

#include <gmock/gmock.h>

using namespace formats;

namespace {

// The middle line has to part from its neighbours by its place. It stands 16 below the line before
// it but just 12 above the notes, the same step as within the text, so room can't tell it from
// what follows; its left edge can, at 200 against 100.
TEST(PageLayout, PartsALineInTheMiddleFromTheTextBelow)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.").line(200, 102, "a = b + c + d");
    page.line(100, 114, "Notes: The water of the sea comes and goes twice a day,");
    page.line(100, 126, "and the moon pulls at it from far away while it turns it");
    // Looks for the break on both sides of the formula at once. If it ran on into the notes, or
    // were taken as the end of the sentence above, one of the two line breaks would be a blank.
    EXPECT_THAT(read(page), testing::HasSubstr("\na = b + c + d\nNotes: The water"));
}

// The heading is named from outside, by an extent that begins too early, with a number that may
// belong to the paragraph above. The layout has to decide whether that number is a part of the
// heading.
TEST(PageLayout, TellsTheNumberThatEndsAParagraphFromThatOfTheHeadingBelow)
{
    // Prints a page whose number stands at the given foot between the text, which ends at 74, and
    // a heading at 130, then returns the text of the last block. The callers change the number and
    // its foot and nothing else.
    const auto headingFrom = [](const QString& number, double foot) {
        Print page;
        // The number is in the type of the text and the heading in 14, so size speaks for the text
        // in both calls.
        page.lines(100, 50, tide).line(100, foot, number).line(100, 130, "High water", 14);
        // The return after "water" finds the word where it ends a line, not one within a sentence.
        // Adding 5, the length of "water", puts the end of the extent behind the word and before
        // the return.
        const TextExtent found{int(page.text.indexOf(number)), int(page.text.indexOf("water\r") + 5)};
        // The lines are read together with the heading found, so the extent and the parting of the
        // page both have a say in where the last block begins.
        const SectionText text =
            readLines(page, 0, layOut(page).lines(), {.headings = {{found, TextBlock::Role::Heading, 1}}});
        return text.textOf(text.blocks().back());
    };
    // At 86 the number is one step of 12 below the text and 44 above the heading, and its full
    // stop ends the sentence. The heading has to lose it, though the extent takes it in.
    EXPECT_EQ(headingFrom("1914.", 86), "High water");
    // At 110 it is 36 below the text and 20 above the heading, so it stays, joined to the heading
    // by a blank although the two are lines of different type.
    EXPECT_EQ(headingFrom("Chapter 2", 110), "Chapter 2 High water");
}

// Numbers in the margin share a foot with their words but begin further left. They must come right
// before those words, wherever they were printed, and must not become a column that is read by
// itself.
TEST(PageLayout, ReadsTheNumbersThatHangBesideTheirWords)
{
    Print page;
    // "§ 2" is printed before "Ships", but it stands to its right, at 70 against 10 on the same
    // foot. The expected text has "Ships" first, and a break between the two, as neither is the
    // number of the other.
    page.lines(100, 50, tide).line(100, 86, "the past.").line(70, 110, "§ 2").line(10, 110, "Ships");
    // The numbers hang 30 to the left of the text's edge at 100. The left edge of the row is thus
    // not that of the paragraphs, which must not make the row look like one that is set out or in.
    page.at(70, 122, "(1)").line(100, 122, "They wait in harbours.");
    page.at(70, 134, "(2)").line(100, 134, "Some are lost.");
    // The same place holds the numbers of headings: "3" beside larger type, and "3.1" beside a
    // title in the type of the text. Both stay in one line with their titles.
    page.at(70, 160, "3").line(100, 160, "Storms", 14).at(70, 175, "3.1").line(100, 175, "Their names");
    EXPECT_EQ(read(page), tide.join(' ').toStdString()
                              + " the past.\nShips\n§ 2\n(1) They wait in harbours.\n(2) Some are lost.\n"
                                "3 Storms\n3.1 Their names");

    // Programs that print web pages draw them last.
    Print late;
    late.lines(100, 50, tide).line(115, 98, "They wait in harbours.").line(115, 110, "Some are lost.");
    // Both numbers come after both items in the order of printing. Their feet, 98 and 110, pair
    // them with the items again; by order alone the page would end in "1. 2."
    late.line(100, 98, "1.").line(100, 110, "2.");
    EXPECT_EQ(read(late), tide.join(' ').toStdString() + "\n1. They wait in harbours.\n2. Some are lost.");

    // Or each after its item, and all of them after what is below.
    Print steps;
    // The tip at 140 is printed before the steps that stand above it, so here the order of
    // printing is wrong for whole paragraphs, too.
    steps.line(100, 50, "All about tides", 14).line(100, 140, "Tip: Watch the moon over the harbour.");
    // The first step has two lines, at 74 and 86, and its number is printed after both. It must be
    // read before the first, by its foot of 74, and not between "from a ship." and the second
    // step.
    steps.line(120, 74, "Look at the water").line(120, 86, "from a ship.").line(100, 74, "1");
    steps.line(120, 104, "Wait for the moon.").line(100, 104, "2");
    EXPECT_EQ(read(steps), "All about tides\n1 Look at the water from a ship.\n2 Wait for the moon.\n"
                           "Tip: Watch the moon over the harbour.");
}

// Here words hang beside the text instead of numbers. Nothing in their form tells that they belong
// to it, so the pages go through the places they may have: close, in a row above, far off, at the
// start of a line, and beside a sentence that runs on.
TEST(PageLayout, ReadsTheTermsThatHangBesideTheirMeanings)
{
    Print page;
    page.lines(100, 50, tide).line(100, 86, "the past.");
    // The terms begin at 75 and 65, so they share no left edge that would make them a column. Each
    // is joined to its meaning by the common foot, and the next term begins a new block.
    page.at(75, 110, "Ebb")
        .line(100, 110, "The water falls.")
        .at(65, 122, "Flood")
        .line(100, 122, "It rises.");
    EXPECT_EQ(read(page), tide.join(' ').toStdString() + " the past.\nEbb The water falls.\nFlood It rises.");

    // Some stand in a row above, and short ones far away.
    Print above;
    // "Flood" has a row to itself at 110 and its meaning begins at 122, so a break stays between
    // them. The "--" shares the foot 146 with its words and is joined to them, though it is 50
    // away.
    above.lines(100, 50, tide).line(100, 86, "the past.").line(50, 110, "Flood");
    above.line(100, 122, "It rises.").at(50, 146, "--").line(100, 146, "It rests.");
    EXPECT_EQ(read(above), tide.join(' ').toStdString() + " the past.\nFlood\nIt rises.\n-- It rests.");

    // What names its text is a part of it, however far away.
    Print label;
    label.lines(100, 50, tide).line(100, 86, "the past.");
    // The labels stand 90 to the left of their text, nearly twice as far as the "--" above. Their
    // colons say that something follows, so the distance must not part them from it.
    label.at(10, 110, "Use:").line(100, 110, "Go by boat.").at(10, 134, "Time:").line(100, 134, "Go early.");
    EXPECT_THAT(read(label), testing::EndsWith("\nUse: Go by boat.\nTime: Go early."));

    // One may begin its line, and stand out between two paragraphs.
    Print out;
    // Three lines begin at 120 and one at 100, where the bold term stands out to the left. That
    // line has to begin a paragraph although the step is 12 all the way down, and the lines after
    // it must not be cut off from it.
    out.line(120, 50, "The water comes and goes twice a day, always.")
        .at(100, 62, "eTide", size, Print::Bold);
    out.line(130, 62, "tells when, and how high it rises, for all").line(120, 74, "the harbours of the sea.");
    EXPECT_THAT(read(out), testing::HasSubstr("always.\neTide tells"));

    // Other pages may have text at a term's edge.
    Print single;
    single.lines(100, 50, tide).line(100, 86, "the past.").at(60, 110, "Ebb").line(100, 110, "It falls.");
    PdfHabits withEdges = habits;
    // The left edge of 60 is just where "Ebb" begins. Judged by the edges alone, the term would
    // stand at the start of a common line of text and not in the margin, yet the result has to be
    // the same as without them.
    withEdges.edges[0] = {60, 310};
    // The layout is built by hand here, since read takes no habits. The empty last argument names
    // no headings and sets no options.
    EXPECT_EQ(readLines(single, 0, PageLayout(single, 0, withEdges).lines(), {}).text().toStdString(),
              tide.join(' ').toStdString() + " the past.\nEbb It falls.");

    // Notes may stand right before their lines, too, but no meaning begins within a sentence.
    Print notes;
    // The words at 100 form one sentence from 50 down into tide: "as the" goes on with "sailors
    // know". Were the two notes read where they stand, they would fall into the middle of it.
    notes.at(75, 50, "Ebb").line(100, 50, "the water comes and goes twice a day, as the");
    notes.at(65, 62, "Flood").line(100, 62, "sailors know who wait for it in harbours all");
    notes.lines(100, 74, tide);
    // The sentence stays whole and the notes follow it, together in a block of their own. No word
    // is lost by being moved.
    EXPECT_EQ(read(notes),
              "the water comes and goes twice a day, as the sailors know who wait for it in harbours all "
                  + tide.join(' ').toStdString() + "\nEbb Flood");
}

// A list in two columns must be read down the left column and then down the right one, an entry to
// a line. Entries in the same row share a foot, as the cells of a table do, so reading by rows
// would mix the columns.
TEST(PageLayout, ReadsEachEntryOfAListInColumnsByItself)
{
    // The paragraph ends with a colon and the entries begin in lower case, have no full stop and
    // differ in length, so neither capitals nor ends of sentences help to part them.
    const QStringList text{"Most people live in the largest of the towns, such as Paris and",
                           "Lyon. Learn these words:"},
        left{"la côte – the coast", "la vallée – the valley", "le désert – the desert", "il va, elle va"},
        right{"nous allons", "vous allez", "ils vont, elles vont"};
    Print page; // whose entries stand further apart than the lines of its only paragraph
    page.lines(100, 50, text);
    // The columns begin at 100 and 260 and their entries are 16 apart, where the paragraph's lines
    // are 12 apart. The left one has four entries, at 100, 116, 132 and 148, the right one three,
    // so the last row is half empty.
    for (const auto& [x, column] : {std::pair(100, left), std::pair(260, right)}) {
        for (int index = 0; index < column.size(); ++index)
            page.line(x, 100 + 16 * index, column[index]);
    }
    // The paragraph's two lines are joined into the first element; then come the entries of the
    // left column and those of the right one, so one list gives both the order and the breaks.
    EXPECT_EQ(read(page), (QStringList(text.join(' ')) + left + right).join('\n').toStdString());
}

// In an index the left edge tells what a line is: 100 begins an entry, 110 one below it, and 120
// goes on with the line before, whichever of the two that was.
TEST(PageLayout, ReadsEachEntryOfAnIndexByItselfWithAllOfItsPages)
{
    Print page;
    // The comma after 21 leaves the entry open, and the line at 120 has nothing but pages. It must
    // go on with the herring's and not stand as an entry of numbers.
    page.lines(100, 50, {"harbour, 3, 14", "haven, see harbour", "herring, 7, 12, 19, 21,"});
    page.line(120, 86, "27–30, 41").line(100, 98, "ice").line(110, 110, "in rivers, 9");
    // The entry at 110 breaks off after "of the" and goes on at 120, which is 10 further in, while
    // that of the herring went 20 further in. The next line, back at 100, begins an entry again.
    page.line(110, 122, "in the harbours of the").line(120, 134, "north, 8 f.").line(100, 146, "island, 40");
    // The second column begins beside the top of the first, at 50. It has to be read after
    // "island, 40", which stands far below it.
    page.lines(260, 50, {"jetty, 5", "kelp, 16–18"});
    EXPECT_EQ(read(page),
              "harbour, 3, 14\nhaven, see harbour\nherring, 7, 12, 19, 21, 27–30, 41\nice\n"
              "in rivers, 9\nin the harbours of the north, 8 f.\nisland, 40\njetty, 5\nkelp, 16–18");
}

// One table of small pages, many of them in pairs that look alike but must be read differently.
// Lines that begin with dashes are items in one case and a sentence in another; lines with
// capitals are verses in one and prose in another. A rule that is bent to suit one page will
// mostly show in its neighbour.
TEST(PageLayout, PartsParagraphsItemsAndRowsAsThePageDoes)
{
    // The blank at the end lets a case add its last word, as in full + "one". Doubled, it makes a
    // line about twice as wide, for pages where a wide text stands beside narrow items or verses.
    // The same string goes into the page and the expected text, so its wording may change, but its
    // length decides which lines count as full.
    const QString full = "A line that is as long as lines are here, ";
    // Steps down the page carry much of the meaning. Lines of one paragraph are 12 apart. In "a
    // little room after a sentence that almost fills its line" the first two stand at 50 and 62
    // and the next at 77: 15 instead of 12 is enough for a break, since the line above ends a
    // sentence. In "items that stand further apart than their lines" the feet are 50, 65 and 77,
    // so the first step parts two items and the second one joins "full" to its own.
    const struct
    {
        // Shown when the case fails, so it should say what on the page decides. Some names tell
        // the odd feature that must not mislead, such as the small numbers whose feet are at 48.4
        // and 60.4 while their words stand at 50 and 62.
        const char* what;
        // Built in place from a chain of calls. Narrow differences between two cases are meant:
        // words at 100 and 180 in a narrow column are justified prose and run on, while prices at
        // 185 beside names at 100 are rows and keep their breaks. Bullets made with dot are drawn,
        // not written, so they part the items but leave no sign in the text.
        Print page;
        // A break stands where a block ends, a blank where a line goes on. For "a short line" the
        // page has four lines and this has one break: the first "ends." leaves most of its line
        // empty, so what follows is new, while the lines before each "ends." are full. Other signs
        // may change as well: a raised 2 in small type becomes "²", a word broken at a line's end
        // is closed up to "stormy", and the dots of contents vanish, though those between words
        // and their meanings stay.
        std::string expected;
    } cases[] = {
        {"an indent",
         Print().lines(100, 50, {full + "full."}).line(115, 62, full + "a.").line(100, 74, "And on."),
         (full + "full.\n" + full + "a. And on.").toStdString()},
        {"an indent after a Japanese full stop",
         Print().lines(100, 50, {full + "full．"}).line(115, 62, full + "a.").line(100, 74, "And on."),
         (full + "full．\n" + full + "a. And on.").toStdString()},
        {"an indent after a footnote's mark",
         Print()
             .at(100, 50, full + "full.")
             .line(335, 46, "2", 7)
             .line(115, 62, full + "a.")
             .line(100, 74, "And on."),
         (full + "full.²\n" + full + "a. And on.").toStdString()},
        {"an indent each, though one stands below the other",
         Print().lines(115, 50, {full + "a.", full + "b.", full + "and"}).line(100, 86, "so on."),
         (full + "a.\n" + full + "b.\n" + full + "and so on.").toStdString()},
        {"speeches that fill their lines", Print().lines(100, 50, {"“" + full + "so.”", "“" + full + "no.”"}),
         ("“" + full + "so.”\n“" + full + "no.”").toStdString()},
        {"speeches behind dashes that fill their lines",
         Print().lines(100, 50, {"—" + full + "a.", "—" + full + "b.", "—as they —all— say."}),
         ("—" + full + "a.\n—" + full + "b. —as they —all— say.").toStdString()},
        {"speeches that stand apart, each line of which begins with a capital",
         Print()
             .line(100, 50, "—The moon is full.")
             .line(100, 66, "—Who says so?")
             .line(100, 82, "—" + full + "a.")
             .line(100, 94, "Go and ask them.")
             .line(100, 110, "—Yes."),
         ("—The moon is full.\n—Who says so?\n—" + full + "a. Go and ask them.\n—Yes.").toStdString()},
        {"a short line", Print().lines(100, 50, {full + "one", "ends.", full + "two", "ends."}),
         (full + "one ends.\n" + full + "two ends.").toStdString()},
        {"a short line that ends where a name in the middle does",
         Print()
             .line(200, 50, "Ann Okafor.")
             .lines(100, 62, {"Tick one or two of these boxes.", full + "two", "ends."}),
         ("Ann Okafor.\nTick one or two of these boxes.\n" + full + "two ends.").toStdString()},
        {"paragraphs of one line each, with more room between them than within the last",
         Print()
             .line(100, 50, "I know the tides.")
             .line(100, 72, "I know the moon.")
             .line(100, 94, full + "a.")
             .line(100, 116, "Now go and ask me.")
             .lines(100, 138, {full + full + "one", "ends there and then."}),
         ("I know the tides.\nI know the moon.\n" + full + "a.\nNow go and ask me.\n" + full + full
          + "one ends there and then.")
             .toStdString()},
        {"a little room after a sentence that almost fills its line",
         Print()
             .lines(100, 50, {full + "one", full + "a."})
             .lines(100, 77, {full + "two", full + "and", "on."}),
         (full + "one " + full + "a.\n" + full + "two " + full + "and on.").toStdString()},
        {"a little room before a speech",
         Print()
             .lines(100, 50, {full + "one", full + "a."})
             .lines(100, 77, {"—" + full + "two", full + "and", "on."}),
         (full + "one " + full + "a.\n—" + full + "two " + full + "and on.").toStdString()},
        {"entries whose other lines hang in, one of which ends with an address",
         Print()
             .line(100, 30, "Sources")
             .line(100, 50, full + "as the pilots told us.")
             .line(115, 62, full + "http://ebb.uk/12345")
             .line(100, 74, full + "as the pilots tell us.")
             .line(115, 86, "Yes."),
         ("Sources\n" + full + "as the pilots told us. " + full + "http://ebb.uk/12345\n" + full
          + "as the pilots tell us. Yes.")
             .toStdString()},
        {"a heading", Print().line(100, 50, "On Tides", 14).lines(100, 70, {full + "one", "ends."}),
         ("On Tides\n" + full + "one ends.").toStdString()},
        {"an indent after a full last line",
         Print().lines(100, 50, {full + "one", full + "two", full + "a."}).lines(110, 86, {"Yours,", "Ann"}),
         (full + "one " + full + "two " + full + "a.\nYours,\nAnn").toStdString()},
        {"a signature at the right edge",
         Print()
             .lines(100, 50, {full + "one", "ends."})
             .line(265, 74, "Yours truly,")
             .line(285, 86, "Ann Pell"),
         (full + "one ends.\nYours truly,\nAnn Pell").toStdString()},
        {"items", Print().lines(100, 50, {"1. Cells are the units of life", "2. Membranes decide"}),
         "1. Cells are the units of life\n2. Membranes decide"},
        {"items as long as lines are", Print().lines(100, 50, {"– " + full + "one", "– " + full + "two"}),
         ("– " + full + "one\n– " + full + "two").toStdString()},
        {"items whose last line is a sentence",
         Print()
             .line(100, 50, "[1] " + full)
             .lines(115, 62, {full + "a.", "And on."})
             .line(100, 86, "[2] Ebb."),
         ("[1] " + full + full + "a. And on.\n[2] Ebb.").toStdString()},
        {"boxes to tick", Print().lines(100, 50, {"☐ " + full + "one", "☐ " + full + "two"}),
         ("☐ " + full + "one\n☐ " + full + "two").toStdString()},
        {"a sentence with dashes, two of which begin a line",
         Print().lines(100, 50, {full + "and", "– " + full + "a", "– as it is."}),
         (full + "and – " + full + "a – as it is.").toStdString()},
        {"items that stand further apart than their lines",
         Print().lines(100, 50, {"Sea water is salty"}).lines(100, 65, {"All of the harbours are", "full"}),
         "Sea water is salty\nAll of the harbours are full"},
        {"items whose small numbers stand in balls",
         Print()
             .at(100, 48.4, "1", 6)
             .line(108, 50, "Each ship waits for the tide there.")
             .at(100, 60.4, "2", 6)
             .line(108, 62, "Sails dry."),
         "1 Each ship waits for the tide there.\n2 Sails dry."},
        {"items, one of which goes on with a dash",
         Print()
             .line(100, 50, "• " + full + "a")
             .line(110, 62, "– as it is;")
             .line(100, 74, "• " + full + "b")
             .line(115, 86, "– one"),
         ("• " + full + "a – as it is;\n• " + full + "b\n– one").toStdString()},
        {"a line below an item that it doesn't go on with, as another one does",
         Print()
             .line(100, 50, "• " + full + "one")
             .line(110, 62, "and on.")
             .line(100, 74, "• " + full + "a.")
             .line(100, 86, "Ships wait."),
         ("• " + full + "one and on.\n• " + full + "a.\nShips wait.").toStdString()},
        {"an item after those within the one before it, which end where it does",
         Print()
             .line(100, 50, "1. " + full + "one")
             .line(120, 62, "• ships that have sails")
             .line(100, 74, "2. all of the harbours here")
             .line(100, 100, full + "two"),
         ("1. " + full + "one\n• ships that have sails\n2. all of the harbours here\n" + full + "two")
             .toStdString()},
        {"items whose bullets are drawn",
         Print()
             .line(100, 50, full + full + "one")
             .lines(120, 62, {"ships with sails", "quays"})
             .dot(110, 59)
             .dot(110, 71),
         (full + full + "one\nships with sails\nquays").toStdString()},
        {"ingredients, of which the longest comes before one in lower case",
         Print().lines(
             100, 50,
             {"1 kg potatoes", "2 carrots", "¾ l stock", "1 onion", "200 ml cream (30 %)", "salt, pepper"}),
         "1 kg potatoes\n2 carrots\n¾ l stock\n1 onion\n200 ml cream (30 %)\nsalt, pepper"},
        {"the last two ingredients, above text that is far wider",
         Print().lines(100, 50, {"50 g sugar", "cinnamon"}).line(100, 80, full + full + "a."),
         "50 g sugar\ncinnamon\n" + (full + full).toStdString() + "a."},
        {"items below a full line", Print().lines(100, 50, {full + "and"}).lines(110, 62, {"– one", "– two"}),
         full.toStdString() + "and\n– one\n– two"},
        {"short columns",
         Print().lines(100, 50, {"Passive", "• needs none"}).lines(250, 50, {"Active", "• needs it"}),
         "Passive\n• needs none\nActive\n• needs it"},
        {"answers to choose from",
         Print()
             .line(100, 50, full + "but why?")
             .lines(115, 62, {"A. It is.", "B. It was.", "C. It will be."}),
         full.toStdString() + "but why?\nA. It is.\nB. It was.\nC. It will be."},
        {"verse, where no line is full",
         Print().lines(100, 50,
                       {"He climbs at dusk the stair", "and counts aloud;",
                        "the harbour is cold and sto" + QString(brokenWord), "rmy"}),
         "He climbs at dusk the stair\nand counts aloud;\nthe harbour is cold and stormy"},
        {"long verses, which each begin with a capital",
         Print().lines(100, 50,
                       {"He climbs the winding stair at dusk, and counts aloud,", "Alone with all the lamps,",
                        "While far below the harbour lies asleep and cold", "And stormy waters rise."}),
         "He climbs the winding stair at dusk, and counts aloud,\nAlone with all the lamps,\n"
         "While far below the harbour lies asleep and cold\nAnd stormy waters rise."},
        {"a poem on a page without prose, with two stanzas and an indent",
         Print()
             .lines(100, 50,
                    {"Above the bay the lantern turns and sweeps",
                     "Across the water where the harbour sleeps;",
                     "The keeper counts each passing ship aloud,"})
             .line(112, 86, "And every mast that leans against a cloud.")
             .lines(100, 110,
                    {"Then comes the tide with all its heavy freight,",
                     "And those who wait for ships must wait"}),
         "Above the bay the lantern turns and sweeps\nAcross the water where the harbour sleeps;\n"
         "The keeper counts each passing ship aloud,\nAnd every mast that leans against a cloud.\n"
         "Then comes the tide with all its heavy freight,\nAnd those who wait for ships must wait"},
        {"a poem whose last verse goes on far in",
         Print()
             .lines(100, 50,
                    {"Above the bay the lantern turns and sweeps",
                     "Across the water where it sleeps all day;", "The keeper counts each ship aloud,",
                     "And every mast that leans against a heavy"})
             .line(130, 98, "cloud."),
         "Above the bay the lantern turns and sweeps\nAcross the water where it sleeps all day;\n"
         "The keeper counts each ship aloud,\nAnd every mast that leans against a heavy cloud."},
        {"a poem with the numbers of its lines, after the last two lines of another",
         Print()
             .lines(100, 50, {"The lamps are lit along the pier,", "And every sail is drawing near."})
             .lines(100, 110,
                    {"Above the bay the lantern turns,", "And all night long its candle burns;",
                     "The keeper counts the ships aloud,", "Their masts that lean against a cloud,"})
             .at(100, 158, "And those who wait along the quay")
             .line(310, 158, "5")
             .lines(100, 170,
                    {"Look out for sails upon the sea.", "Then comes the tide,",
                     "And brings them home with all their freight,", "While others wait"})
             .at(100, 218, "Until the night is very late.")
             .line(310, 218, "10"),
         "The lamps are lit along the pier,\nAnd every sail is drawing near.\n"
         "Above the bay the lantern turns,\nAnd all night long its candle burns;\n"
         "The keeper counts the ships aloud,\nTheir masts that lean against a cloud,\n"
         "And those who wait along the quay\nLook out for sails upon the sea.\n"
         "Then comes the tide,\nAnd brings them home with all their freight,\n"
         "While others wait\nUntil the night is very late.\n5\n10"},
        {"prose whose lines happen to begin with capitals",
         Print().lines(100, 50,
                       {"A harbour in the north has room for ships of all the",
                        "Baltic towns, and those that come from Norway to the",
                        "Danish islands and beyond wait for the high tide in", "Malmo."}),
         "A harbour in the north has room for ships of all the Baltic towns, and those that come from "
         "Norway to the Danish islands and beyond wait for the high tide in Malmo."},
        {"words with what they mean, of which one takes two lines",
         Print()
             .entry(50, "ebb", "falling water")
             .entry(62, "flood", "rising water, also one that comes with storms and covers all the")
             .line(100, 74, "land")
             .entry(86, "quay", "landing"),
         "ebb falling water\nflood rising water, also one that comes with storms and covers all the "
         "land\nquay landing"},
        {"words of a language, of which one takes two lines",
         Print().lines(100, 50,
                       {"se rendre compte de quelque chose – to notice something, also late", "and by chance",
                        "avoir l'habitude de quelque chose – to be used to something",
                        "faire semblant de faire quelque chose – to pretend to do it",
                        "tenir à quelque chose – to set great store by something"}),
         "se rendre compte de quelque chose – to notice something, also late and by chance\n"
         "avoir l'habitude de quelque chose – to be used to something\n"
         "faire semblant de faire quelque chose – to pretend to do it\n"
         "tenir à quelque chose – to set great store by something"},
        {"words with leaders to what they mean",
         Print().lines(100, 50,
                       {"la mer ................. the sea", "le quai .............. the quay",
                        "le port ........... the harbour", "la marée ............. the tide"}),
         "la mer ................. the sea\nle quai .............. the quay\n"
         "le port ........... the harbour\nla marée ............. the tide"},
        {"prose with as many dashes",
         Print().lines(100, 50,
                       {"the ships wait – as they must – while the tide is",
                        "low – nobody knows for how long they have to be",
                        "there – and the men sit in the sun that warms it",
                        "all – as it did before – until the water is back", "again – which it always is."}),
         "the ships wait – as they must – while the tide is low – nobody knows for how long they have to be "
         "there – and the men sit in the sun that warms it all – as it did before – until the water is back "
         "again – which it always is."},
        {"a dictionary's column, in which one entry is longer than the others",
         Print()
             .entry(50, "hub", "the middle of a wheel")
             .entry(62, "hue", "a colour")
             .entry(74, "hull", "the body of a ship without its masts; whatever covers a seed, as")
             .line(110, 86, "that of a pea")
             .entry(98, "hum", "to sing with closed lips")
             .entry(110, "hut", "a small house"),
         "hub the middle of a wheel\nhue a colour\nhull the body of a ship without its masts; whatever "
         "covers a seed, as that "
         "of "
         "a pea\nhum to sing with closed lips\nhut a small house"},
        {"verses in lower case that are as long as each other, set in from the text",
         Print()
             .lines(100, 50, {full + full + "a", full + full + "b", full + full + "c"})
             .lines(130, 98,
                    {"sing, goddess, of the anger that will bring him there,",
                     "where nobody has told them of the war to come and",
                     "they wait for ships that nobody has sent for yet"}),
         (full + full + "a " + full + full + "b " + full + full + "c").toStdString()
             + "\nsing, goddess, of the anger that will bring him there,\nwhere nobody has told them of the "
               "war "
               "to come and\n"
               "they wait for ships that nobody has sent for yet"},
        {"stanzas that begin in lower case, whose lines are about as long",
         Print()
             .lines(100, 50,
                    {"the boats lie still beside the wall", "and wait there for a fall of rain",
                     "that nobody has sent for yet."})
             .lines(100, 98,
                    {"at night they knock against the stones", "as if the sea had sent for them by name,",
                     "and nobody will let them in."}),
         "the boats lie still beside the wall\nand wait there for a fall of rain\n"
         "that nobody has sent for yet.\nat night they knock against the stones\n"
         "as if the sea had sent for them by name,\nand nobody will let them in."},
        {"prose that leaves room for a picture",
         Print().lines(100, 50,
                       {"he climbs at dusk the stair and counts", "aloud in a cold harbour, where all the",
                        "boats lie very still", "and wait for a storm", "to come from the sea",
                        "so that they may all", "sail."}),
         "he climbs at dusk the stair and counts aloud in a cold harbour, where all the boats lie very still "
         "and wait for a storm to come from the sea so that they may all sail."},
        {"prose in a narrow column",
         Print().lines(100, 50, {"he climbs at dusk the", "stair and counts aloud", "in the cold harbour"}),
         "he climbs at dusk the stair and counts aloud in the cold harbour"},
        {"justified prose in a column so narrow that blanks are as wide as gaps",
         Print()
             .lines(100, 38, {"he climbs at dusk the", "stair and counts them", "for the cold harbour,"})
             .at(100, 74, "aloud")
             .line(180, 74, "while")
             .at(100, 86, "boats")
             .line(180, 86, "knock")
             .at(100, 98, "beside")
             .line(180, 98, "their")
             .line(100, 110, "pier."),
         "he climbs at dusk the stair and counts them for the cold harbour, aloud while boats knock beside "
         "their pier."},
        {"prices in such a column",
         Print()
             .lines(100, 38, {"Cakes are made of the", "best flour we can buy", "in the whole old town"})
             .at(100, 74, "Coffee")
             .line(185, 74, "2.50")
             .at(100, 86, "Tea")
             .line(185, 86, "2.00")
             .at(100, 98, "Milk")
             .line(185, 98, "1.50"),
         "Cakes are made of the best flour we can buy in the whole old town\nCoffee 2.50\nTea 2.00\nMilk "
         "1.50"},
        {"rows",
         Print().at(100, 50, "Mars").line(200, 50, "2 moons").at(100, 62, "Venus").line(200, 62, "no moons"),
         "Mars 2 moons\nVenus no moons"},
        {"rows whose cells stand close",
         Print()
             .at(100, 50, "Ebb and flood")
             .at(177, 50, "0.12")
             .line(209, 50, "3.41")
             .at(100, 62, "Spring floods")
             .at(177, 62, "0.13")
             .line(209, 62, "0.29"),
         "Ebb and flood 0.12 3.41\nSpring floods 0.13 0.29"},
        {"rows whose first cells look like numbers, below their title",
         Print()
             .line(100, 50, "The codes of harbours")
             .at(100, 62, "OB")
             .line(122, 62, "Oban")
             .at(100, 74, "PE")
             .line(122, 74, "Port Ellen"),
         "The codes of harbours\nOB Oban\nPE Port Ellen"},
        {"a table's last row, below one whose long word almost closes the gap",
         Print()
             .at(100, 33, "IS")
             .line(129, 33, "Islay")
             .at(100, 50, "OBN")
             .line(129, 50, "Oban")
             .at(100, 67, "PE")
             .line(129, 67, "Port Ellen")
             .at(100, 84, "TBRMR")
             .line(129, 84, full + "and")
             .at(100, 101, "STW")
             .line(129, 101, "eastern Stornoway, on the Isle of Lewis"),
         ("IS Islay\nOBN Oban\nPE Port Ellen\nTBRMR " + full
          + "and\nSTW eastern Stornoway, on the Isle of Lewis")
             .toStdString()},
        {"an item behind a letter that looks like a circle",
         Print()
             .lines(100, 50, {full + "and so on", full + "and this:"})
             .at(118, 74, "o", size, Print::Typewriter)
             .line(134, 74, "when the sea falls, and how far it does so"),
         (full + "and so on " + full + "and this:\no when the sea falls, and how far it does so")
             .toStdString()},
        {"items behind long dashes",
         Print()
             .line(100, 50, full + "and those;")
             .line(118, 62, "— when the moon is new")
             .line(118, 74, "— when it is full again"),
         (full + "and those;\n— when the moon is new\n— when it is full again").toStdString()},
        {"items in lower case that stand a little further apart than lines",
         Print()
             .lines(100, 50, {full + "one", full + "two", full + "three", full + "a."})
             .line(100, 101, "ebb is when the sea falls as far as it does.")
             .line(100, 116, "flood is when it rises as far as it does."),
         (full + "one " + full + "two " + full + "three " + full
          + "a.\nebb is when the sea falls as far as it does.\nflood is when it rises as far as it does.")
             .toStdString()},
        {"commands with what they do",
         Print()
             .entry(50, "mv moon", "moves it on, as long as the lines are.")
             .entry(62, "cp tide", "copies all of that, up to the very end"),
         "mv moon moves it on, as long as the lines are.\ncp tide copies all of that, up to the very end"},
        {"an abstract with a name for each part",
         Print()
             .entry(50, "Aims:", "Storms fill the harbours of the coast.")
             .at(100, 62, "Methods:", size, Print::Typewriter)
             .at(145, 62, "Pilots told. ")
             .at(210, 62, "Results:", size, Print::Typewriter)
             .line(255, 62, "All are full."),
         "Aims: Storms fill the harbours of the coast. Methods: Pilots told. Results: All are full."},
        {"boxes to tick",
         Print()
             .line(100, 50, "Load all of the modules: [ ]")
             .at(100, 62, "Find disks:")
             .line(225, 62, "[ ]"),
         "Load all of the modules: [ ]\nFind disks: [ ]"},
        {"entries of contents",
         Print().lines(100, 50, {"Preface ............. ix", "the sea ............. 14"}),
         "Preface ix\nthe sea 14"},
    };
    // Each page is laid out by itself, so the cases may stand in any order. EXPECT_EQ goes on
    // after a failure, which shows at one run how many cases a changed rule upsets.
    for (const auto& each : cases)
        EXPECT_EQ(read(each.page), each.expected) << each.what;
}

// The page by itself has three lines at an even step of 17, which could just as well be a
// paragraph set wide. What tells them apart is the step in the rest of the file, so the habits are
// measured from another page than the one that is read.
TEST(PageLayout, PartsLinesThatStandFurtherApartThanThoseOfTheFilesText)
{
    Print text, list;
    // Eight long lines at a step of 12, from 50 to 134, give the measure something to find. They
    // are alike, as their words don't matter here.
    for (int line = 0; line < 8; ++line)
        text.line(100, 50 + 12 * line, "and so the sea goes on and on, as far as anybody can see from here");
    list.line(100, 50, "v1.0, the first of all of them")
        .line(100, 67, "v1.1, in which the tides are mended, and all that hangs on them")
        .line(100, 84, "v1.2, with a moon");
    // The function ignores the number it is given and returns the same page for it, so the three
    // pages measured agree on the step of 12.
    const PdfHabits measured =
        PdfHabits::measure(3, [&](int) { return std::make_shared<PageLetters>(text); });
    const PageLayout layout(list, 0, measured);
    // Three lines with two breaks between them are three blocks. The first and the last are short,
    // but the middle one is long and could seem to be a full line.
    EXPECT_EQ(readLines(list, 0, layout.lines(), {}).text().count(u'\n'), 2);
}

// With nothing else on the page, the verses themselves are the widest text, so they would look
// like full lines of prose. The edges of the page before have to show that there was room for
// more.
TEST(PageLayout, PartsTheLastVersesOfAPoemThatHaveAPageToThemselves)
{
    PdfHabits withEdges = habits;
    // The verses begin at 130, which is 30 inside the left edge given here, and end well before
    // the right one. Without these edges nothing would say that they are set in.
    withEdges.edges[1] = {100, 400}; // of the page before
    const QStringList verses{"when all the ships are in?", "A cat upon the staircase,",
                             "a whisker on his chin."};
    const Print page = Print().lines(130, 50, verses);
    EXPECT_EQ(readLines(page, 0, PageLayout(page, 0, withEdges).lines(), {}).text(), verses.join('\n'));
}

// Whether a gap becomes an empty line depends on what stands on both sides of it. The pages have
// the same gap, so a rule that looked at the room alone would fail on the lists, the address and
// the play.
TEST(PageLayout, CopiesAnEmptyLineBetweenStanzasButNotWithinListsAddressesOrPlays)
{
    const struct
    {
        QStringList first, second;
        // Stays false for the cases that don't name it, which are the words, the items, the
        // address and the speeches. For these the gap gives one line break, as between other
        // blocks.
        bool isPoem = false;
    } cases[] = {
        {{"The lamps are lit along the pier,", "And every sail is drawing near."},
         {"Then comes the tide,", "And brings them home with all their freight,", "While others wait."},
         true},
        {{"the boats lie still beside the wall", "and wait there", "for a fall of rain."},
         {"at night,", "they knock against the stones,", "as if at home."},
         true},
        {{"Ebb", "Flood", "Harbours of the north"}, {"Moon", "Quays", "Ships that wait for it"}},
        {{"• ropes,", "• sails,", "• masts,"}, {"• lamps,", "• oars."}},
        {{"Ada Quay,", "14 Harbour Street,", "Northport"}, {"Dear Ada,", "The boats are in."}},
        {{"ADA. Come.", "BEN. Where?", "ADA. To the boats by the quay."},
         {"BEN. Now?", "ADA. Now, or never."}},
    };
    for (const auto& [first, second, isPoem] : cases) {
        // Puts the second part 20 below the last line of the first, 8 more than the usual 12. With
        // two lines, at 50 and 62, it begins at 50 + 24 + 8 = 82; with three it begins at 94.
        const double below = 50 + 12 * double(first.size()) + 8;
        const Print page = Print().lines(100, 50, first).lines(100, below, second);
        const QString gap = isPoem ? "\n\n" : "\n";
        // Laid out once and read twice, so a difference between the two results comes from the
        // option and not from the parting into lines.
        const auto lines = layOut(page).lines();
        // The option may add nothing but the empty line: within both parts the breaks stay single,
        // also in the poems.
        EXPECT_EQ(readLines(page, 0, lines, {.partsStanzas = true}).text(),
                  first.join('\n') + gap + second.join('\n'));
        // Without the option the same lines give no empty line even between stanzas. Readers that
        // don't ask for stanzas depend on this.
        EXPECT_EQ(readLines(page, 0, lines, {}).text(), (first + second).join('\n'));
    }
}

// The other side of the tests above: these pages have something that looks like a reason for a
// break but isn't one. Each holds one paragraph, save for two at the end which must break exactly
// once, so that joining everything is no way to pass.
TEST(PageLayout, KeepsAParagraphWhole)
{
    Print open;
    // The line ends in an opening bracket, so its sentence can't be over. The expected blank after
    // the bracket shows that the lines are joined as they are, without mending the space.
    open.line(100, 50, "the water comes and goes twice a day, as [").lines(100, 62, tide);
    EXPECT_EQ(read(open), "the water comes and goes twice a day, as [ " + tide.join(' ').toStdString());

    Print hanging, pushed, headed, wide, initial, mixed;
    hanging.lines(100, 50, tide);
    // Moves the lower edge of one letter's box down by half the type size, so that it reaches
    // towards the next line. The place found in text serves for letters, too, as the two run in
    // step; tide therefore has to contain the word.
    hanging.letters[hanging.text.indexOf("moon")].box.adjust(0, 0, 0, size / 2);
    // The last line stands at 80 instead of 74, a step of 18 after one of 12, as when a tall
    // formula needs room. The sentence runs on, so the room must not part it.
    pushed.lines(100, 50, tide.first(2)).line(100, 80, tide.last());
    // The line begins in type 8 and goes on in the usual size at 240, on the same foot. A change
    // of size within a line must make neither a heading nor a column of its first part.
    headed.at(100, 50, "Tides. Of all the water in the sea ", 8).line(240, 50, "some comes");
    headed.line(100, 62, "and goes twice a day, and the");
    // This letter lies beyond U+FFFF, so a QString holds it as two halves, and the page has two
    // entries for it.
    wide.line(100, 50, QString::fromUcs4(U"\U0001D440 is the mass"));
    // Both halves get the same box, from 88 to 100, which lies to the left of where the line was
    // begun. The letter must still stay in its line and not be taken for something that hangs
    // beside it.
    for (const int half : {0, 1})
        wide.letters[half].box = {88, 40, 12, size};
    // The initial stands on the foot of the third line, 74, and its type of 34 reaches up to 40,
    // beside the first. By its foot it would belong to the third line, but it has to be read
    // before the first.
    initial.at(100, 74, "T", 34)
        .line(118, 50, "he water comes and goes and")
        .line(118, 62, "the moon pulls at it from so");
    initial.line(118, 74, "far away while it turns and");
    Print sentence;
    // The first line begins at 115 and the second at 119, and both end with a full stop. Neither
    // the small indent nor the ended sentence may part them, since the initial beside them is what
    // pushes them in; the third line is back at 100.
    sentence.at(100, 62, "T", 28).line(115, 50, "he water comes and goes all day.");
    sentence.line(119, 62, "It is salty, as sailors tell us.").line(100, 74, "All of them do.");
    // Twelve lines at one step of 12, the first six in type 6 and the rest in the usual size. For
    // type 6 that step is twice its size, which must not part its lines; the change of size may
    // part the page once.
    for (int line = 0; line < 12; ++line)
        mixed.line(100, 50 + 12 * line, "and so the water comes and goes", line < 6 ? 6 : size);
    Print meaning, indented, lowered;
    // The meaning begins 75 to the right of its term, and its second line is far in as well, with
    // nothing below the term. That line goes on with the meaning and is no new entry.
    meaning.at(85, 50, "flood")
        .line(160, 50, "the water that goes back to the sea, and")
        .line(160, 62, "the time");
    // The first line is indented to 115 and the next begins at 100, while the term hangs at 45.
    // The edge to compare with is that of the text, not that of the term.
    indented.at(45, 50, "flood")
        .line(115, 50, "the water that goes back to the sea, and")
        .line(100, 62, "the time");
    // The E stands on 92 while its neighbours stand on 86, half a step lower. It must neither
    // become a line of its own nor pull the line at 98 up into this one.
    lowered.lines(100, 50, tide)
        .at(100, 86, "the past, as they say in T")
        .at(230, 92, "E")
        .at(235, 86, "X, and nobody")
        .end();
    lowered.lines(100, 98, {"has found out why it should ever have been so", "but the sailors."});
    Print dashed, numbered;
    // Behind an indented line, the next ones begin with a dash in the middle of a sentence. The
    // lower case before and after the dash shows that it opens no item.
    dashed.line(115, 50, "the water comes and goes twice a day, and")
        .lines(100, 62, {"– so they say – the moon pulls at it from", "afar."});
    // "4. The moon" looks just like an item, with a number, a full stop and a capital. What stands
    // before it, "see page", needs the number to end its sentence.
    numbered.lines(100, 50,
                   {"the water comes and goes twice, see page", "4. The moon pulls at it from afar."});
    Print program;
    // Most of the last line is in the typewriter font and in type 8, which looks like a program
    // below the text. Its end at 180 is in the text's own type and closes the sentence.
    program.lines(100, 50, tide).at(100, 86, "\"harbour\", \"sailor\" ", 8, Print::Typewriter);
    program.line(180, 86, "or \"gull\".");
    Print stretched;
    // Three words spread over 100, 202.5 and 300, since the address that follows was too long to
    // share their line. The gaps are as wide as those between the cells of a table, yet the line
    // is prose.
    stretched.lines(100, 50, tide).at(100, 86, "past, ").at(202.5, 86, "says ").line(300, 86, "the");
    stretched.line(100, 98, "www.harbours.example/tides-and-ships page.");

    Print loose; // TeX could have taken in the next word, and leaves more room behind a comma
    // Words set 23 to 50 apart on one foot, between full lines and a short last one. The blanks
    // are wider than usual but must not turn into the edges of columns.
    loose.lines(100, 50, tide).at(100, 86, "past, ").at(150, 86, "as ").at(173, 86, "far ");
    loose.at(201, 86, "as ").at(224, 86, "is ").line(247, 86, "known").line(100, 98, "so far.");
    Print justified; // office programs break no word, and leave wide blanks instead
    justified.lines(100, 50,
                    {"the water comes and goes twice", "a day, and the moon pulls from",
                     "far away while the earth turns"});
    // Two rows whose words begin at nearly the same places, 190 in both of them, so they resemble
    // a table with four cells to a row. The sentence that runs from the lines above through both
    // to "at all." tells otherwise.
    justified.at(100, 86, "between ").at(155, 86, "its ").at(190, 86, "two ").line(225, 86, "poles");
    justified.at(100, 98, "where ").at(145, 98, "snows ").at(190, 98, "never ").line(235, 98, "end");
    justified.line(100, 110, "at all.");
    Print powered, called;
    // The power and the index both begin at 175, on feet of 82 and 89 around the line's 86. The
    // power goes on long after the index has ended, so a reader that sorts by place must not tear
    // it apart or make a line of its own out of it.
    powered.lines(100, 50, tide).at(100, 86, "the height of x").at(175, 82, "(j−1+k+m)", 7);
    powered.at(175, 89, "d", 7).line(207, 86, ", as it was.");
    called.lines(100, 50, tide).line(100, 86, "the past, with the heights of");
    // The function has no blank at which it could have been broken early, so the line before it
    // ends short. A short line is no end of a paragraph when the first piece of the next would not
    // have fitted into it.
    called.line(100, 98, "TN(a, b, c, d, e, f, g) by day.");
    Print named;
    named.lines(100, 50, tide)
        .line(100, 86, "those years, as was told to")
        .line(100, 98, "Mrs. Okaforson-Lindqvist.");
    Print quoted, credited, proved;
    // The source stands far to the right of the last words, with a wide gap before it. It belongs
    // to the sentence before it and must not become a column or a block.
    quoted.lines(100, 50, tide).at(100, 86, "the past.").line(265, 86, "[3, p. 4]");
    // The box that closes a proof stands even further right, at 305, and has no words with it. It
    // still ends the paragraph's last line.
    proved.lines(100, 50, tide).at(100, 86, "the past.").line(305, 86, "□");
    // At 220 the note stops before the right edge, so a rule that looks for sources at the margin
    // would miss it. The gap before it has to be bridged all the same.
    credited.lines(100, 50, tide).at(100, 86, "the past.").line(220, 86, "(note 4)");
    Print noted, ended, counted;
    noted.lines(100, 50, tide)
        .at(100, 86, "the past.")
        .at(165, 82, "b", 7)
        .line(170, 86, "So they say on all");
    noted.line(100, 98, "coasts.");
    // The last line is wholly in the typewriter font, so nothing in it is like the text above. At
    // the usual step it still ends the sentence.
    ended.lines(100, 50, tide).line(100, 86, "tide.now()", size, Print::Typewriter);
    // A colon ends the first line and "(i)" begins the second, which are the two signs of a list.
    // But "(ii)" follows within the same line, so the sentence only counts its parts.
    counted.lines(
        100, 50,
        {"the water comes and goes for two reasons:", "(i) the moon; and (ii) the sun, which pulls"});
    Print linked;
    // The link is in type 9 and the full stop behind it in the usual size. The bigger part of the
    // last line is thus smaller than the text, though it is no note below it.
    linked.lines(100, 50, tide).at(100, 86, "Section 4.10, “Tides”", 9).line(195, 86, ".");
    Print bracketed, addressed;
    addressed.line(100, 50, "[7] J. Okafor and M. Lind, http://tides.edu/");
    // The second line is indented, in another font, and goes on with an address that was cut after
    // its slash. The indent here is that of an entry whose further lines hang in.
    addressed.line(115, 62, "moon/harbours.html.", size, Print::Typewriter);
    // The line stands at 90, so the step is 16 instead of 12, and it begins with a bracket, as a
    // remark of its own would.
    bracketed.lines(100, 50, tide).line(100, 90, "(e.g. in the past), and will do so.");
    // The pages are copied into the table here, so it has to come after the last change to them. A
    // page that is changed further down would be tested in its earlier state.
    const std::pair<const char*, Print> cases[] = {{"with a sign that hangs below its line", hanging},
                                                   {"that ends with an address below an indent", addressed},
                                                   {"with a tall line that begins with a bracket", bracketed},
                                                   {"that ends with a link in smaller type", linked},
                                                   {"of notes behind their marks", noted},
                                                   {"that ends with a program's word", ended},
                                                   {"that counts its parts", counted},
                                                   {"whose source stands at the margin", quoted},
                                                   {"that ends a proof", proved},
                                                   {"whose source stands short of the margin", credited},
                                                   {"with a name that didn't fit into its line", named},
                                                   {"whose long address left a line of few words", stretched},
                                                   {"with a loose line", loose},
                                                   {"with very loose lines in a narrow column", justified},
                                                   {"with a power longer than its index", powered},
                                                   {"with a function that didn't fit in", called},
                                                   {"with a letter that hangs low", lowered},
                                                   {"that stands beside its term", meaning},
                                                   {"with an indent beside its term", indented},
                                                   {"whose lines begin with a dash", dashed},
                                                   {"with the number of a page", numbered},
                                                   {"that ends mostly in a program's words", program},
                                                   {"whose line a formula pushes down", pushed},
                                                   {"that begins with its heading", headed},
                                                   {"with a letter wider than its type", wide},
                                                   {"with a sentence beside its initial", sentence},
                                                   {"whose initial is three lines high", initial}};
    // Asks for no break at all and doesn't look at the words. A page that lost or shuffled some of
    // its text would pass here, so the ones where the order matters are checked separately.
    for (const auto& [what, page] : cases)
        EXPECT_THAT(read(page), testing::Not(testing::HasSubstr("\n"))) << what;
    // The loop can't see whether the initial was put before its word. It must be closed up with
    // it, without a blank, to give "The".
    EXPECT_THAT(read(initial), testing::StartsWith("The water"));
    Print entries;
    // The first line ends with a full stop after a shortened word, and the second is set in by 15.
    // The entry goes on over both, while the next number, back at 100, has to begin a new one.
    entries.line(100, 50, "[2] J. Okafor and M. Lind, Phys. Rev.").line(115, 62, "Lett. 13, 184.");
    EXPECT_EQ(read(entries.line(100, 74, "[3] P. Hahn, Tides.")),
              "[2] J. Okafor and M. Lind, Phys. Rev. Lett. 13, 184.\n[3] P. Hahn, Tides.");
    // One break is right here, where the type changes from 6 to the usual size in the middle of
    // the page. More would mean that the small type was parted line by line.
    EXPECT_EQ(QString::fromStdString(read(mixed)).count('\n'), 1) << "in a font that is said to be small";
}

// An initial stands on the foot of its last line, but its text belongs before the first. The pages
// differ in when it is printed: after its lines, between them, or before all of the others.
TEST(PageLayout, PutsInitialsBeforeTheFirstOfTheirLines)
{
    // Type 45 suits an initial that spans the feet 50, 62 and 74; type 28 suits one that spans two
    // of them.
    const double three = 45, two = 28; // lines high
    // Prints the initial and then raises the top of the boxes of all letters that are on the page
    // by now, not just of its own. Lines that are printed after the call keep their boxes, so the
    // order of calls is part of what is tested. An initial of 45 on the foot 74 gets its top at 74
    // - 54 = 20, well above the line that stands on 38, so its box overlaps a line that isn't its
    // own.
    const auto initial = [](Print& page, double foot, const QString& letters, double type) {
        page.line(100, foot, letters, type);
        for (Letter& letter : page.letters) // many fonts have room for accents
            letter.box.setTop(letter.foot - 1.2 * letter.size);
    };
    const QStringList words{"he water comes and goes and", "the moon pulls at it from so", "far away."};
    // Below a line that is indented, which its box reaches into.
    Print last, beforeLast, first, word;
    // The line above is indented to 112, so it begins to the right of the initial's left edge,
    // just like the lines beside it. It must not be counted among them, or the initial would be
    // read before "By a sailor".
    last.line(112, 38, "By a sailor of the coast").lines(125, 50, words);
    initial(last, 74, "T", three);
    // Same page, but the initial is printed before its third line, so in the order of printing it
    // interrupts the sentence.
    beforeLast.line(112, 38, "By a sailor of the coast").lines(125, 50, words.first(2));
    initial(beforeLast, 74, "T", three);
    beforeLast.line(125, 74, words.last());
    for (const Print& page : {last, beforeLast})
        EXPECT_EQ(
            read(page),
            "By a sailor of the coast\nThe water comes and goes and the moon pulls at it from so far away.");
    // Reading just a part has to work, too. The part is named by the initial and the last word,
    // and the words beside the initial were printed before it, so they would be missing if the
    // part followed the order of printing.
    EXPECT_THAT(readFrom(beforeLast, "T", "away."), testing::StartsWith("The water"));

    initial(first, 62, "T", two);
    // The initial is a quotation mark and a letter together, both in large type. The word it opens
    // is "It", so the mark has to move with the letter.
    initial(first, 98, "“I", two);
    // The initials are two lines high, so "far away." at 74 is back at the left edge, below the
    // first of them. It has to end that paragraph before the second initial, on 98, opens the
    // next.
    first.line(100, 38, "By a sailor of the coast")
        .lines(115, 50, words.first(2))
        .lines(100, 74, {words.last()});
    first.lines(131, 86, {"t goes”, he said, “and comes", "again.”"});
    EXPECT_EQ(read(first), "By a sailor of the coast\nThe water comes and goes and the moon pulls at it from "
                           "so far away.\n“It goes”, he said, “and comes again.”");

    // "A" is a word by itself, so here a blank must follow the initial. The page shows it by the
    // first line, which begins at 119 while the second begins at 115: those 4 are the blank.
    word.line(119, 50, "sailor knows that the water").line(115, 62, "comes and goes.");
    initial(word, 62, "A", two);
    EXPECT_EQ(read(word), "A sailor knows that the water comes and goes.");

    Print several; // that each begin a second line
    // The paragraphs begin at 50, 86 and 122 and have three lines each, so the step of 12 goes on
    // from one into the next. No room parts them; the initials have to.
    for (const double y : {50., 86., 122.}) {
        // The initial is printed between the first line and the second, on the foot of the second.
        // By order and foot it would begin that line and give "T" before "the moon".
        several.line(115, y, words[0]).at(100, y + 12, "T", two);
        several.line(115, y + 12, words[1]).line(100, y + 24, words[2]);
    }
    // Lowers the boxes by a quarter of the type, which is 7 for the initials, so that they reach
    // into the line below their own two. That line must not be counted as a third one beside the
    // initial.
    for (Letter& letter : several.letters) // with room for a "g"
        letter.box.adjust(0, 0, 0, letter.size / 4);
    // Looks at the last paragraph and the end of the one before, so the break between them is
    // checked as well as the place of the initial.
    EXPECT_THAT(read(several),
                testing::EndsWith("far away.\nThe water comes and goes and the moon pulls at it "
                                  "from so far away."));

    Print chapter; // whose number is no part of the first word
    // A large number takes the place of the letter. As a digit it can't open the word "he", so a
    // blank stays between them, though the lines beside it begin as they do beside a letter.
    initial(chapter, 62, "1", two);
    chapter.line(100, 38, "By a sailor of the coast").lines(116, 50, words.first(2));
    EXPECT_THAT(read(chapter),
                testing::EndsWith("\n1 he water comes and goes and the moon pulls at it from so"));
}

// Two pages on which a closing quotation mark stands at the page's edge. What counts is whether
// the sentence is over, since text that runs on must be joined to the next page's.
TEST(PageLayout, KeepsASentenceWholeOverThePagesEnd)
{
    Print quoting, quoted;
    quoting.lines(100, 50, tide).line(100, 86, "the past, when the sailors called it “ebb”");
    // The last word ends with a mark but no full stop, so the sentence is still open and the block
    // must go on overleaf.
    EXPECT_TRUE(layOut(quoting).endsWithinBlock()) << "after a quoted word";
    // The first line stands 30 further in than the text and 20 above it, which looks like the
    // start of a block. It begins in lower case and closes a quotation that it never opened, so it
    // goes on from the page before. The page needs text, as firstOfText is used without a check.
    quoted.line(130, 50, "the sailors feared.”").lines(100, 70, tide);
    EXPECT_FALSE(layOut(quoted).firstOfText()->beginsBlock) << "that ends a quotation, further in";
}

// Entries of contents have numbers at both ends, often far from the words. These must neither be
// read as columns nor be dropped as if they were the number of the page itself.
TEST(PageLayout, KeepsTheNumbersOfContentsWithTheirEntries)
{
    Print latin;
    std::string entries = "Contents";
    latin.line(80, 50, "Contents", 14);
    for (const QString chapter : {"1", "2", "3"}) {
        // Gives the feet 74, 98 and 122, a step of 24. With so much room between the entries, the
        // numbers at 80 and those at 400 each stand above one another like columns.
        const double y = 50 + 24 * chapter.toInt();
        latin.at(80, y, chapter).at(100, y, "What the moon does").at(400, y, "7").end();
        // The expected text grows along with the page, so both follow from the same list of
        // chapters.
        entries += '\n' + chapter.toStdString() + " What the moon does 7";
    }
    EXPECT_EQ(read(latin), entries);

    Print dotted; // before the pages of sections, not of the chapters, which are in smaller type
    dotted.line(115, 50, "1.1 Tides" + QString(" .").repeated(20) + " 7")
        .line(100, 74, "2 What ships do 8", 9);
    dotted.line(100, 98, "3 Harbours 9", 9);
    // Asks whether the lines still count as text, not how they read. The numbers at the ends and
    // the smaller type of two entries must not make the layout set them aside.
    EXPECT_TRUE(std::ranges::all_of(layOut(dotted).lines(), &PageLine::isText));

    Print crowded; // with room for few dots, and no text that goes on overleaf
    // The four dots here are far fewer than the ones in the entry below, yet both leaders have to
    // go from the text, leaving one blank before the page.
    crowded.line(100, 50, "1.1 What the moon and the sun do to the sea . . . . 7");
    crowded.line(100, 62, "1.2 What ships do . . . . . . . . . . . . . . . . . 8");
    // A note in type 7 at the foot of the page, far below the entries. It has to stay a block of
    // its own and not be taken as a further line of the last entry.
    crowded.line(100, 400, "* Not in May.", 7);
    EXPECT_EQ(read(crowded),
              "1.1 What the moon and the sun do to the sea 7\n1.2 What ships do 8\n* Not in May.");

    Print numbered; // where each section's number ends the dots
    // The section's page ends the dots and a second number stands at 480, the same on all three
    // lines, so a column of like numbers runs down the right side.
    for (const double y : {50, 62, 74})
        numbered.line(100, y, "Sorting" + QString(" .").repeated(30) + " 6").line(480, y, "1");
    // The habits are measured from the page itself, so what is repeated on it is also what the
    // layout is told to expect.
    const PdfHabits measured =
        PdfHabits::measure(1, [&](int) { return std::make_shared<PageLetters>(numbered); });
    EXPECT_TRUE(std::ranges::all_of(PageLayout(numbered, 0, measured).lines(), &PageLine::isText));

    // Arabic entries run from right to left, so the title begins at the right edge and the page's
    // number stands at the left. The leader ends in a blank, as its dots stand between the two.
    const QString entry = "مقدمة في اللغة العربية", leader = QString(" .").repeated(12) + ' ';
    Print page;
    // Prints leftward from 400, while the number is placed by its left edge at 50. In the text the
    // number has to come last, although it is leftmost on the page.
    page.leftward(400, 50, entry + leader).at(50, 50, "٤").end();
    page.leftward(400, 78, entry + leader).at(50, 78, "٥").end();
    // The number is stored before its entry here and there is no leader to show the way, yet this
    // line has to read like the two above it.
    page.at(50, 106, "٦").leftward(400, 106, entry).end(); // as Qt Pdf may sort it
    // One call of arg fills all three places, as each is %1. The leaders are gone from the first
    // two entries, so they differ from the third in nothing but the number.
    EXPECT_EQ(read(page), QString("%1 ٤\n%1 ٥\n%1 ٦").arg(entry).toStdString());
}

} // namespace
