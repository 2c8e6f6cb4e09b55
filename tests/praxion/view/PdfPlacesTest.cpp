/*
 * Builds small pages letter by letter at known coordinates and checks which words a caret, a
 * link's target or a drag picks out of them. The print helpers fill `text` and `letters` in step,
 * a PageLayout is made from the finished page, and PdfPlaces answers from both. Drags go through
 * draggedOver, whose two ends characterAfter and characterBefore turn back into indexes in the
 * page's text. A letter printed at size 10 is 5 wide and 10 high, so the x of a word's edge
 * follows from its line's left and the count of characters before it.
 */
#include "praxion/view/pdf/PdfPlaces.h"

#include "formats/pdf/PdfText.h"
#include "formats/pdf/formulas/PrintedFormulas.h"

#include <gmock/gmock.h>

using namespace formats;

namespace {

/// Of a line that goes on.
void printPart(PageLetters& page, QPointF place, const QString& words, double size)
{
    // One entry goes into `letters` for each character, even a space, which gets an empty Letter
    // but still moves the place on. Without that entry, indexes in `text` would no longer match
    // those in `letters`.
    for (const QChar letter : words) {
        const QRectF box(place, QSizeF(size / 2, size));
        page.letters.push_back(letter.isSpace() ? Letter() : Letter{box, 0, size});
        place.rx() += size / 2;
    }
    page.text += words;
}

// Ends the line with a newline in the text and an empty letter to match it, so the next call
// starts a new line with both still in step. Words that share a line but not a size are printed
// with printPart first, then this.
void print(PageLetters& page, QPointF place, const QString& words, double size)
{
    printPart(page, place, words, size);
    page.text += u'\n';
    page.letters.emplace_back();
}

/// Of a page with nothing but a formula, whose fractions have these `bars`.
PdfPlaces placesInFormula(PageLetters page, const std::vector<QRectF>& bars = {})
{
    // The foot has to be set before findFormulaParts sees the page. It lies a fifth of the size
    // above the box's bottom: for size 10 at y 50, the box ends at 60 and the foot is at 58.
    for (Letter& letter : page.letters)
        letter.foot = letter.box.bottom() - 0.2 * letter.size;
    findFormulaParts(page, bars);
    // The page is a copy of the caller's, so callers that look words up in their own page rely on
    // the text being left as it was.
    return {page, PageLayout(page, 0, {.bodySize = 10})};
}

// The second line starts 10 further right, as a new paragraph would. The notes are smaller and
// more than 300 below the text, which sets them apart from it.
PageLetters pageWithFootnotes()
{
    PageLetters page{.fonts = {"Plain"}};
    print(page, {200, 20}, "TIDES", 14);
    print(page, {100, 50}, "The moon pulls at the water of the seas.", 10);
    print(page, {110, 62}, "Ships wait for it in their harbours, all", 10);
    print(page, {100, 74}, "day and all night, until the water rises", 10);
    print(page, {100, 400}, "1See volume 3 of the same work.", 7);
    print(page, {100, 408}, "2See volume 5 of the same work.", 7);
    return page;
}

struct Drag
{
    QPointF from;
    QPointF to;
    const char* first; ///< the mark's first words
    const char* last;
};

// Checks a drag by the words it should begin and end with. Both are looked up with indexOf, so a
// mark's words must be chosen such that their first occurrence on the page is the one meant.
void expectDragsToTake(const PageLetters& page, const PdfPlaces& places, const std::vector<Drag>& drags)
{
    for (const auto& [from, to, first, last] : drags) {
        // An empty result makes value() throw, which fails the test.
        auto [start, end] = places.draggedOver(from, to).value();
        // A drag may run backwards, from a later place to an earlier one. Ordering the ends by
        // depth lets the same expectation serve both directions.
        if (places.depthOf(end) < places.depthOf(start))
            std::swap(start, end);
        EXPECT_EQ(places.characterAfter(start), page.text.indexOf(first)) << first;
        // The index of the last character is the word's start plus its length less one. strlen
        // counts bytes, so `last` has to be ASCII for this to match QString's count.
        EXPECT_EQ(places.characterBefore(end), page.text.indexOf(last) + int(strlen(last)) - 1) << last;
    }
}

TEST(PdfPlaces, ACaretFollowsALineTheWayItIsReadHoweverItIsStored)
{
    constexpr double size = 10;
    // The two Hebrew lines show the same word in the same direction, stored differently: one in
    // reading order from right to left, the other from left to right with its letters reversed.
    // Both must be read leftward.
    const struct
    {
        QString text;
        QPointF start, step;
        Writing writing;
    } lines[] = {
        {"Roots", {100, 50}, {size, 0}, Writing::Rightward},
        {"שלום", {200, 50}, {-size, 0}, Writing::Leftward},
        {"םולש", {100, 50}, {size, 0}, Writing::Leftward},
        {"吾輩は猫", {300, 50}, {0, size}, Writing::Downward},
    };
    for (const auto& [text, start, step, writing] : lines) {
        SCOPED_TRACE(text.toStdString());
        PageLetters page{.text = text, .fonts = {"Plain"}};
        // Boxes here are square, unlike printed ones, so that one step is a full `size` along
        // either axis.
        for (int at = 0; at < text.size(); ++at)
            page.letters.push_back({{start + at * step, QSizeF(size, size)}, 0, size, step.y() > 0 ? 1 : 0});
        const PageLayout layout(page, 0, {});
        const SectionText read = readLines(page, 0, layout.lines(), {});
        const PdfPlaces places(page, layout);

        // The way the caret moves is not always the way the letters are stored: the reversed line
        // has a step of +10 but is read by steps of -10.
        const QPointF way = writing == Writing::Leftward ? QPointF(-size, 0) : step;
        // A line of n letters has n + 1 carets, the last one after its final letter, hence the
        // `<=`.
        for (int at = 0; at <= text.size(); ++at) {
            const CaretPlace caret = read.caretAt(at);
            EXPECT_EQ(read.offsetOf(caret), at);
            // Centres are compared, so the expected shift holds whatever the caret's own width is.
            // After 2 letters of a leftward line it is -20, after 3 of the downward one +30 in y.
            EXPECT_EQ(places.caretBox(caret).center() - places.caretBox(read.caretAt(0)).center(), at * way);
            EXPECT_EQ(places.writingAt(caret), writing);
            EXPECT_EQ(read.offsetOf(places.edgeOfLine(caret, false).value()), 0);
            EXPECT_EQ(read.offsetOf(places.edgeOfLine(caret, true).value()), text.size());
        }
    }
}

// The points lie left of the text and a little above the line they should lead to. 406 is the
// tightest: it is still within the first note's height, 400 to 407, but the second note begins at
// 408 and is the one meant.
TEST(PdfPlaces, ALinkLeadsToAFootnoteAsWellAsToTheTextAboveIt)
{
    const PageLetters page = pageWithFootnotes();
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10}));
    for (const auto& [height, words] :
         {std::pair(10, "TIDES"), {46, "The moon"}, {72, "day and"}, {398, "1See"}, {406, "2See"}})
        EXPECT_EQ(places.targetAt({95, double(height)}), page.text.indexOf(words)) << words;
}

TEST(PdfPlaces, ADragThatStraysIntoTheMarginMeansTheText)
{
    PageLetters page{.fonts = {"Plain"}};
    // The note in the margin is printed before the text, so its letters come first in storage
    // although it stands beside the second line.
    print(page, {330, 62}, "the moon", 8);
    for (const int line : {0, 1, 2, 3})
        print(page, {100, 50 + 12. * line}, QString("line %1 of the water that rises and falls").arg(line),
              10);
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10}));
    const QPointF start(99, 55), stray(360, 66);
    for (const auto& [from, to] : {std::pair(start, stray), {stray, start}}) {
        const auto [one, other] = places.draggedOver(from, to).value();
        const auto [first, last] = std::minmax(places.depthOf(one), places.depthOf(other));
        // Depth leaves out spaces: each line counts 32 letters, so two whole lines make 64, with
        // nothing added for the note.
        EXPECT_EQ(last - first, 2 * QString("line0ofthewaterthatrisesandfalls").size());
    }
}

TEST(PdfPlaces, ADragToTheEndOfACaptionWithinAParagraphTakesItIn)
{
    PageLetters page{.fonts = {"Plain"}};
    const QString caption = "Figure 2: A day at the sea";
    for (const int line : {0, 1, 2, 4, 6, 7})
        print(page, {100, 50 + 12. * line},
              line == 4 ? caption : "the water that rises and falls with the moon", 10);
    const PageLayout layout(page, 0, {.bodySize = 10});
    // Makes sure that the layout took the caption for a figure's. Otherwise the drag below would
    // pass or fail for another reason than the one tested.
    ASSERT_EQ(std::ranges::count(layout.lines(), PageLine::Kind::Figure, &PageLine::kind), 1);
    // The drag starts left of the third line and ends at x 300, well past the caption's end at
    // 230.
    const auto [start, end] = PdfPlaces(page, layout).draggedOver({99, 79}, {300, 103}).value();
    EXPECT_EQ(PdfPlaces(page, layout).characterBefore(end), page.text.indexOf(caption) + caption.size() - 1);
}

TEST(PdfPlaces, ADragIntoTheFootnotesTakesInTheTextAboveThem)
{
    PageLetters page = pageWithFootnotes();
    print(page, {200, 450}, "12", 10);
    // The numbering tells the layout that 12 is this page's number, so a drag down to it should
    // end with the last note instead.
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10, .numbering = {12}}));
    const std::vector<Drag> drags = {
        {{109, 67}, {300, 412}, "Ships", "5 of the same work."},
        {{300, 412}, {109, 67}, "Ships", "5 of the same work."},
        {{109, 67}, {300, 455}, "Ships", "5 of the same work."}, // at the page's number
        {{99, 55}, {99, 403}, "The moon", "rises"},
        {{99, 55}, {119, 90}, "The moon", "day"},
    };
    expectDragsToTake(page, places, drags);
}

TEST(PdfPlaces, ADragBetweenTwoColumnsStaysInItsOwnUntilItReachesTheOther)
{
    PageLetters page{.fonts = {"Plain"}};
    print(page, {200, 20}, "THE MOON AND THE SEA", 14);
    // An empty string leaves a line's height blank, and a leading space becomes an indent of 10.
    // The space itself is trimmed off, so it is not in the page's text.
    const auto printColumn = [&](double left, const QStringList& lines) {
        for (int line = 0; line < lines.size(); ++line) {
            if (const bool isIndented = lines[line].startsWith(u' '); !lines[line].isEmpty())
                print(page, {left + (isIndented ? 10 : 0), 50 + 12. * line}, lines[line].trimmed(), 10);
        }
    };
    printColumn(100, {"The moon pulls at the water of the seas", "and lakes, which rise and fall", "with it.",
                      "", "Harbours", "", "Ships wait for the water in a harbour,",
                      "all day and all night, until it rises", "far enough. Some of them have to wait",
                      "for a whole month, since the water", "is never as high",
                      "as when the moon is new, or full."});
    printColumn(310, {"Nobody knows who was the first to see", "that the two go together.",
                      " Sailors did, or so they tell.", "They had to know when to come home",
                      "and when to leave. Others had no need", "to look up at night.", "Today tables tell."});
    // The left column's longest line ends at 295 and the right one begins at 310. A point between
    // them belongs to the column that the drag came from: from (99, 55) to (309, 79) ends at "with
    // it.", while x 600 reaches the other column and takes its line in.
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10}));
    expectDragsToTake(page, places,
                      {
                          {{99, 55}, {309, 79}, "The moon pulls", "with it."},
                          {{309, 79}, {99, 67}, "and lakes", "with it."},
                          {{309, 79}, {205, 139}, "Harbours", "all day and all night"},
                          {{99, 55}, {309, 103}, "The moon pulls", "Harbours"},
                          {{99, 55}, {309, 92}, "The moon pulls", "Harbours"},
                          {{99, 55}, {600, 79}, "The moon pulls", "so they tell."},
                          {{99, 67}, {350, 180}, "and lakes", "Today tables tell."},
                          {{310, 79}, {304, 115}, "Sailors did", "no need"},
                          {{410, 115}, {297, 79}, "Sailors did", "to look up at night."},
                      });
}

TEST(PdfPlaces, ADragBesideAShortLineAboveOrBelowColumnsTakesInNoneOfThem)
{
    PageLetters page{.fonts = {"Plain"}};
    print(page, {100, 50}, "Harbours by day", 10);
    // The left column is one line longer, so the columns end at 144 and 132, and the short lines
    // below them at 158 and 182 stand under columns of unequal depth.
    for (const double left : {100, 310}) {
        for (int line = 0; line < (left == 100 ? 6 : 5); ++line)
            print(page, {left, 74 + 12. * line}, "The moon pulls at the water of the seas", 10);
    }
    print(page, {120, 158}, "Ships that wait", 10);
    print(page, {350, 182}, "Boats at night", 10);
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10}));
    expectDragsToTake(page, places,
                      {
                          {{99, 55}, {190, 55}, "Harbours", "by day"},
                          {{99, 55}, {400, 55}, "Harbours", "by day"},
                          {{400, 55}, {99, 55}, "Harbours", "by day"},
                          {{99, 55}, {400, 64}, "Harbours", "by day"}, // nearer to it than to the column
                          {{119, 163}, {400, 163}, "Ships", "wait"},
                          {{400, 163}, {119, 163}, "Ships", "wait"},
                          {{119, 163}, {100, 187}, "Ships", "wait"},
                          {{430, 187}, {100, 187}, "Boats", "at night"},
                      });
}

// In storage "10 cm" comes before "20 cm" although it is lower on the page. Dragging from the
// start of the upper one to the end of the lower therefore covers no letters in between in that
// order, but the pointer did cross words and some must be marked.
TEST(PdfPlaces, ADragOverWordsTakesInSomeThoughNothingIsReadBetweenItsEnds)
{
    PageLetters page{.fonts = {"Plain"}};
    print(page, {100, 50}, "The moon pulls at the water.", 10);
    print(page, {100, 80}, "low tide", 10);
    print(page, {100, 92}, "Ships wait", 10);
    print(page, {300, 80}, "high tide", 10);
    print(page, {300, 92}, "Boats leave", 10);
    print(page, {100, 220}, "10 cm", 10); // from the lowest up
    print(page, {100, 200}, "20 cm", 10);
    print(page, {200, 450}, "12", 10);
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10, .numbering = {12}}));
    expectDragsToTake(page, places,
                      {
                          {{140, 85}, {345, 85}, "high tide", "high tide"},
                          {{99, 205}, {126, 225}, "10 cm", "10 cm"},
                          {{126, 225}, {211, 455}, "12", "12"},
                      });
    // Unlike from the end of a line, or a column, to the start of the next.
    for (const auto& [from, to] : {std::pair(QPointF(141, 85), QPointF(99, 97)), {{149, 97}, {301, 85}}}) {
        const auto [start, end] = places.draggedOver(from, to).value();
        EXPECT_EQ(places.depthOf(start), places.depthOf(end)) << from.x();
    }
}

// The numerator spans 115 to 130 and the denominator 100 to 145. The drag starts at x 108, left of
// the first but over the second, and must still begin with the "a".
TEST(PdfPlaces, ADragFromBesideTheNarrowerSideOfAFractionTakesInAllOfIt)
{
    PageLetters page{.fonts = {"Plain"}};
    print(page, {115, 43}, "a+b", 10);
    print(page, {100, 58}, "c+d+e+f+g", 10);
    print(page, {150, 50}, "= x + y", 10);
    const PdfPlaces places = placesInFormula(page, {{100, 55, 45, 0.5}});
    // The expectations below hold for a formula read as a single line, so the test stops here if
    // its parts were not joined.
    ASSERT_EQ(places.lines().size(), 1);
    const auto [start, end] = places.draggedOver({108, 48}, {146, 64}).value();
    EXPECT_EQ(places.characterAfter(start), 0);
    EXPECT_EQ(places.characterBefore(end), page.text.indexOf("g"));
}

// The big "S" reaches down to 65 and the next line starts at 66. At y 68 the pointer is close to
// both, and x 190 is exactly where "the moon" ends.
TEST(PdfPlaces, ADragIntoTheLineBelowATallOneEndsThere)
{
    PageLetters page{.fonts = {"Plain"}};
    printPart(page, {100, 50}, "The sum of all tides is ", 10);
    print(page, {220, 45}, "S", 20);
    print(page, {100, 66}, "more than the moon can pull, as we know.", 10);
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10}));
    expectDragsToTake(page, places, {{{99, 55}, {190, 68}, "The sum", "the moon"}});
}

// The icon is 24 high, from 50 to 74, and so stands beside both lines. It is stored with the
// first, so a drag along the second must not take it in.
TEST(PdfPlaces, ADragBesideATallIconTakesInTheLineThatItBeginsIn)
{
    PageLetters page{.fonts = {"Plain"}};
    printPart(page, {75, 50}, "⚠", 24);
    print(page, {100, 50}, "The moon pulls at the water of the seas,", 10);
    print(page, {100, 62}, "and ships wait for it in their harbours.", 10);
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10}));
    expectDragsToTake(page, places, {{{99, 67}, {400, 67}, "and ships", "harbours."}});
}

// The index spans 100 to 145.5 under a word that spans 115 to 130. The three starts are left of
// both, over the index's first letter and just before the word; none of them may skip "min".
TEST(PdfPlaces, ADragFromLeftOfAWordAboveItsWiderIndexTakesInTheWord)
{
    PageLetters page{.fonts = {"Plain"}};
    print(page, {115, 50}, "min", 10);
    print(page, {100, 61}, "a+b+c+d+e+f+g", 7);
    print(page, {150, 50}, "x + y", 10);
    const PdfPlaces places = placesInFormula(page);
    ASSERT_EQ(places.lines().size(), 1);
    for (const auto& [to, last] : {std::pair(129, "min"), std::pair(149, "g"), std::pair(180, "y")}) {
        for (const double from : {98, 102, 112}) {
            const auto [start, end] = places.draggedOver({from, 55}, {double(to), 55}).value();
            EXPECT_EQ(places.characterAfter(start), 0) << from << " to " << last;
            EXPECT_EQ(places.characterBefore(end), page.text.indexOf(last) + int(strlen(last)) - 1) << from;
        }
    }
}

// The first verse ends at 410, so x 400 is within the width of the block though far past
// "harbours", which ends at 140. The depths are level with the last verse, just below it and far
// below it.
TEST(PdfPlaces, ADragFarPastTheEndOfAShortVerseOrBelowItTakesInAllOfIt)
{
    PageLetters page{.fonts = {"Plain"}};
    const QStringList verses{"The moon pulls at the water of the seas, which rises and falls", "and ships",
                             "wait for", "it in their", "harbours"};
    for (int verse = 0; verse < verses.size(); ++verse)
        print(page, {100, 50 + 16. * verse}, verses[verse], 10);
    const PdfPlaces places(page, PageLayout(page, 0, {}));
    for (const double depth : {119, 130, 200}) {
        const auto [start, end] = places.draggedOver({99, 55}, {400, depth}).value();
        EXPECT_EQ(places.characterBefore(end), page.text.indexOf("harbours") + 7) << depth;
    }
}

// The bracket is 5 wide, from 240 to 245, and the program's widest line ends at 405. The ends at
// 260 and 330 are thus still within the program's width, and 500 is beyond it.
TEST(PdfPlaces, ADragFarPastAProgramsLastBracketTakesItInBesideAnotherColumn)
{
    PageLetters page{.fonts = {"Plain"}};
    for (int line = 0; line < 8; ++line)
        print(page, {40, 50 + 12. * line}, "The moon pulls at the water of seas", 10);
    const QStringList program{"while (moon)", "{", "    if (rises)", "        water += pull(moon, sea);",
                              "}"};
    // Lines keep their leading spaces here. Spaces have no box but take up room, so "if" starts at
    // 260.
    for (int line = 0; line < program.size(); ++line)
        print(page, {240, 50 + 12. * line}, program[line], 10);
    const PdfPlaces places(page, PageLayout(page, 0, {}));
    for (const double way : {260, 330, 500}) {
        const auto [start, end] = places.draggedOver({239, 55}, {way, 103}).value();
        EXPECT_EQ(places.characterAfter(start), page.text.indexOf("while"));
        EXPECT_EQ(places.characterBefore(end), page.text.lastIndexOf(u'}')) << way;
    }
}

// The rows are 36 apart and the middle cells fill three lines of 12, so the distance between lines
// gives no hint of where a row ends. Past a row's last cell, whole cells are taken; within a
// cell's words, the mark ends at the pointer.
TEST(PdfPlaces, ADragAlongATablesRowTakesInAllLinesOfItsCells)
{
    PageLetters page{.fonts = {"Plain"}};
    const auto printCell = [&](double x, double y, const QStringList& lines) {
        for (const QString& line : lines) {
            print(page, {x, y}, line, 10);
            y += 12;
        }
    };
    for (double y = 50; const QString row : {"one", "two", "six"}) {
        printCell(100, y, {row + " ships", "and boats"});
        printCell(200, y, {row + " seas and", "their tides", "at night"});
        printCell(300, y, {row + " harbours", "by day"});
        y += 36;
    }
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10}));
    const struct
    {
        QPointF from;
        QPointF to;
        const char* first;
        const char* last;
    } drags[] = {
        {{99, 91}, {370, 91}, "two ships", "by day"},
        {{370, 91}, {99, 91}, "two ships", "by day"},
        {{99, 103}, {370, 103}, "two ships", "by day"},
        {{99, 91}, {314, 91}, "two ships", "two"}, // up to a word
        {{99, 91}, {170, 91}, "two ships", "ships"},
        {{199, 91}, {275, 115}, "two seas", "at night"},
        {{99, 91}, {370, 117}, "two ships", "by day"}, // beside the last line of another cell
        {{99, 55}, {370, 91}, "one ships", "two harbours"},
    };
    // The end is compared by the text leading up to it, since "by day" stands in every row and
    // indexOf would find the first one.
    for (const auto& [from, to, first, last] : drags) {
        SCOPED_TRACE(testing::Message() << from.x() << " to " << to.x() << ", " << to.y());
        auto [start, end] = places.draggedOver(from, to).value();
        if (places.depthOf(end) < places.depthOf(start))
            std::swap(start, end);
        EXPECT_EQ(places.characterAfter(start), page.text.indexOf(first));
        EXPECT_EQ(page.text.first(places.characterBefore(end) + 1).last(strlen(last)).toStdString(), last);
    }
}

// A fraction is 4 wide and 17 high, two lines of digits beside one value. At y 81 the pointer is
// at the numerator's bottom edge, and the denominator must come along.
TEST(PdfPlaces, ADragAlongATablesRowTakesInAFractionThatIsHigherThanWide)
{
    PageLetters page{.fonts = {"Plain"}};
    std::vector<QRectF> bars;
    for (double y = 50; const QString row : {"1 2 0.50", "1 4 0.25", "3 4 0.75"}) {
        print(page, {100, y}, row.first(1), 8);
        print(page, {100, y + 9}, row.sliced(2, 1), 8);
        print(page, {200, y + 4}, row.sliced(4), 10);
        bars.emplace_back(100, y + 8, 4, 0.4);
        page.rules.emplace_back(98, y + 20, 150, 0);
        y += 23;
    }
    // The newline that print adds makes "1\n4" unique: it is the second row's fraction, not the
    // first row's "1\n2".
    expectDragsToTake(page, placesInFormula(page, bars), {{{99, 81}, {225, 81}, "1\n4", "0.25"}});
}

// The last two rows have nothing in the second and third columns. Dragging to x 265 there has no
// word to land on, so the row's first cell must end the mark; so must the last row's when the
// pointer is below the table.
TEST(PdfPlaces, ADragToATablesEmptyCellTakesInItsRow)
{
    PageLetters page = pageWithFootnotes();
    page.rules.emplace_back(145, 97, 120, 0);
    for (double y = 98;
         const QString row : {"Load Up Down", "0.5 2.31 2.32", "1.0 2.54 2.56", "1.5", "2.0"}) {
        for (double x = 150; const QString& cell : row.split(' ')) {
            print(page, {x, y}, cell, 10);
            x += 50;
        }
        page.rules.emplace_back(145, y + 11, 120, 0);
        y += 14;
    }
    const PdfPlaces places(page, PageLayout(page, 0, {.bodySize = 10}));
    expectDragsToTake(page, places,
                      {{{149, 103}, {265, 159}, "Load", "2.0"},
                       {{149, 103}, {265, 145}, "Load", "1.5"},
                       {{149, 103}, {265, 190}, "Load", "2.0"}});
}

TEST(PdfPlaces, ABracketWhoseFontHasRoomBelowLeavesThatToTheNextLine)
{
    PageLetters page{.fonts = {"Plain"}};
    print(page, {100, 50}, "the numbers {1} rise", 10);
    print(page, {100, 63}, "as the water falls.", 10);
    for (Letter& letter : page.letters)
        letter.foot = letter.box.bottom() - 2.5;
    // The box grows only after the feet are set, so the bracket's foot stays level with its
    // neighbours' at 57.5 while its box reaches 68, into the next line at 63. The drag's end at y
    // 65 must go by that line.
    page.letters[page.text.indexOf(u'{')].box.setHeight(18);
    const PdfPlaces places(page, PageLayout(page, 0, {}));
    const auto [start, end] = places.draggedOver({99, 55}, {196, 65}).value();
    EXPECT_EQ(places.characterAfter(start), 0);
    EXPECT_EQ(places.characterBefore(end), page.text.indexOf(u'.'));
}

// The full stop has no box. The line's far edge must still come after it, at index 5, and not
// after the "s" at 4.
TEST(PdfPlaces, ALetterThatNobodyKnowsThePlaceOfIsMarkedWithTheOneBeforeIt)
{
    PageLetters page{.text = "Roots.", .fonts = {"Plain"}};
    for (int at = 0; at < 5; ++at)
        page.letters.push_back({{100. + 5 * at, 50, 5, 10}, 0, 10});
    page.letters.emplace_back();
    const PdfPlaces places(page, PageLayout(page, 0, {}));
    EXPECT_EQ(places.characterBefore(places.edgeOfLine(Cfi::inPdf(0), true).value()), 5);
}

// The third and fourth letters share the box at 100, as a ligature's would. Dragging leftward past
// it takes both, and the end is after index 2 because index 3 is read before it.
TEST(PdfPlaces, LettersOfOneGlyphAreMarkedTogetherHoweverTheyAreStored)
{
    PageLetters page{.text = "דבאגה", .fonts = {"Plain"}};
    for (const double left : {120., 110., 100., 100., 80.})
        page.letters.push_back({{left, 50, 10, 10}, 0, 10});
    const PdfPlaces places(page, PageLayout(page, 0, {}));
    const auto [start, end] = places.draggedOver({119, 55}, {99, 55}).value();
    EXPECT_EQ(places.characterAfter(start), 1);
    EXPECT_EQ(places.characterBefore(end), 2); // which is read last
}

// The Hebrew runs leftward from 200 to 160 and the Latin rightward from 130 to 150. Up to offset 6
// the mark has "x" but not "y", which lies between the two boxes; with "y" included they join into
// one, the space's gap and all.
TEST(PdfPlaces, MarksOnlyTheWordsThatWereMeantWhereScriptsMix)
{
    PageLetters page{.text = "אבגד xy", .fonts = {"Plain"}};
    for (const double left : {190., 180., 170., 160., 0., 130., 140.})
        page.letters.push_back(left == 0 ? Letter() : Letter{{left, 50, 10, 10}, 0, 10});
    const PdfPlaces places(page, PageLayout(page, 0, {}));
    EXPECT_THAT(places.boxesOf({Cfi::inPdf(0, 0), Cfi::inPdf(0, 6)}),
                testing::UnorderedElementsAre(QRectF(160, 50, 40, 10), QRectF(130, 50, 10, 10)));
    EXPECT_EQ(places.boxesOf({Cfi::inPdf(0, 0), Cfi::inPdf(0, 7)}), QList{QRectF(130, 50, 70, 10)});
}

} // namespace
