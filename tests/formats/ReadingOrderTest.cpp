/*
 * Checks that letters set down at given places on a page are read back in the order a person would
 * read them. A test fills a Print with strings that start from a left edge, a right edge or the
 * top of a column, and compares what read returns with the sentence that was meant. The order of
 * the calls is the order in which the page stores its letters, so it counts as much as the
 * coordinates. Whatever changes the page, such as mendBrackets, recognise or the slant, has to
 * come before the reading.
 */
#include "formats/support/Print.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/letters/ReadingOrder.h"
#include "formats/pdf/letters/UprightLetters.h"

#include <gmock/gmock.h>

using namespace formats;

namespace {

TEST(PageLayout, ReadsWhatQtPdfHasInAnotherOrderFromLeftToRight)
{
    // Office programs draw the signs of another font last.
    Print signs;
    // A letter takes five units, so the first thirteen fill 100 to 165, where the tick stands, and
    // " or " goes on at 171. The signs are stored last and find their gaps by x alone.
    signs.at(100, 50, "Mark it with ")
        .at(171, 50, " or ")
        .at(198, 50, " here. ")
        .at(165, 50, "✓")
        .at(192, 50, "✗");
    EXPECT_EQ(read(signs.end()), "Mark it with ✓ or ✗ here.");

    Print wide; // with words that would pass for a note in the margin
    wide.lines(100, 50, tide)
        .at(100, 86, "the past, which is the reason why a tide")
        .at(314, 86, "32 lower.");
    // The words before the sign end at 300 and the number starts at 314, so the sign at 304 closes
    // the gap that would part "32 lower." from its line.
    wide.at(304, 86, "≈", size, Print::Typewriter).end().lines(100, 98, tide);
    EXPECT_THAT(read(wide), testing::HasSubstr("why a tide ≈ 32 lower."));

    Print hindi; // with marks that take no room, to the left of their letters' right edge
    // The blank of " )" covers 130 to 135, where the B already stands, so none may be read before
    // the bracket.
    hindi.at(100, 50, "म")
        .at(102, 50, "े")
        .at(105, 50, "टा (")
        .at(130, 50, " )")
        .at(125, 50, "AB")
        .at(140, 50, " है");
    for (int at = 0; at < hindi.text.size(); ++at) {
        if (hindi.text[at].isMark())
            hindi.letters[at].box.setWidth(0);
    }
    EXPECT_EQ(read(hindi.end()), "मेटा (AB) है");

    Print sounds;
    // The blanks at 130 and 145 lie just where the two signs are drawn later, so the signs take
    // their place.
    sounds.at(100, 50, "niño [ ni o]").at(130, 50, "ˈ").at(145, 50, "ɲ");
    EXPECT_EQ(read(sounds.end()), "niño [ˈniɲo]");
}

TEST(PageLayout, ReadsHebrewHoweverItIsStored)
{
    Print asRead;
    asRead.leftward(400, 50, "בשנת ").at(355, 50, "1905").leftward(350, 50, "כתב (").at(295, 50, "Albert");
    asRead.leftward(295, 50, ") ספר.");
    Print asSeen, wordByWord;
    // 27 letters from 265 end at 400, the right edge of the first page, but they are stored from
    // left to right.
    asSeen.at(265, 50, ".רפס (Albert) בתכ 1905 תנשב"); // with brackets as they look
    wordByWord.at(380, 50, "תנשב").at(355, 50, "1905").at(335, 50, "בתכ");
    for (PageLetters page : {asRead, asSeen}) {
        mendBrackets(page);
        EXPECT_EQ(read(page), "בשנת 1905 כתב (Albert) ספר.");
    }
    EXPECT_EQ(read(wordByWord), "בשנת 1905 כתב");
    // The ב that opens the line is stored last in its word, so the part up to "1905" has to be cut
    // in reading order.
    EXPECT_EQ(readFrom(wordByWord, "ב", "1905"), "בשנת 1905");
}

TEST(PageLayout, ReadsHebrewColumnsOneAfterTheOther)
{
    Print page;
    for (const double right : {400., 290.}) {
        for (const double y : {50., 62., 74., 86.})
            page.leftward(right, y, "המים באים והולכים כל").end();
    }
    const QString column = QStringList(4, "המים באים והולכים כל").join(' ');
    EXPECT_EQ(read(page), (column + ' ' + column).toStdString());
    EXPECT_EQ(layOut(page).lines().at(1).box.top(), 52);
}

TEST(PageLayout, KeepsTheBracketsOfAWordsMeaningAroundItInHebrew)
{
    Print page;
    page.leftward(400, 50, "המחשבים שלנו ")
        .at(270, 50, "RAM (is fast)")
        .leftward(265, 50, "ולכל ")
        .at(220, 50, "g(x)");
    // The brackets around the Latin words are stored as they are meant, so mending has to leave
    // them as they are.
    mendBrackets(page);
    EXPECT_EQ(read(page), "המחשבים שלנו RAM (is fast) ולכל g(x)");
}

TEST(PageLayout, ReadsWhatNamesAHebrewLineBeforeIt)
{
    Print label, end;
    // The colon decides which part comes first: here it ends the Latin word, on the next page it
    // ends the Hebrew ones, which are then read before "Hebrew".
    label.line(50, 20, tide.front()).at(50, 50, "Hebrew: ").leftward(175, 50, "המים באים והולכים");
    end.line(50, 20, tide.front()).at(50, 50, "Hebrew").leftward(175, 50, "המים באים והולכים:");
    EXPECT_THAT(read(label), testing::EndsWith("Hebrew: המים באים והולכים"));
    EXPECT_THAT(read(end), testing::EndsWith("המים באים והולכים: Hebrew"));
}

TEST(PageLayout, LeavesThePointsOfHebrewOnLettersThatAreSeen)
{
    Print page; // where the text has a code more than there are glyphs
    // ש covers 115 to 120. The unseen code before the point stands there too, and must not get the
    // point in its place.
    page.leftward(120, 50, "שלום").at(116, 50, "\u200B").at(116, 50, "\u05B8");
    EXPECT_EQ(read(page), "שָלום");
}

TEST(PageLayout, TakesNoPageForAScanWhoseFileHasHebrewAsItLooks)
{
    Print page;
    for (const double y : {50., 62., 74., 86.})
        page.line(50, y, QString("םימה ").repeated(20));
    EXPECT_EQ(slantOf(page), 0);
}

TEST(PageLayout, APointBelongsToTheLetterThatItStandsAt)
{
    const auto pointAt = [](Print& page, double middle, QChar point) {
        // Half a unit to the left and a width of 1 put the middle of the box at the given x.
        page.at(middle - 0.5, 50, point);
        page.letters.back().box.setWidth(1);
    };
    Print page; // "לֹא פְּנֵי", with the points drawn after the letters, and blanks where Qt Pdf guesses them
    page.leftward(400, 50, "לא פני");
    // ל covers 395 to 400, פ 380 to 385 and נ 375 to 380, so each point falls on one letter. The
    // stray blank between the two points of פ must not part them.
    pointAt(page, 397, u'\u05B9');
    pointAt(page, 382.5, u'\u05B0');
    page.at(0, 0, " ");
    pointAt(page, 382.5, u'\u05BC');
    pointAt(page, 377.5, u'\u05B5');
    EXPECT_EQ(read(page), "לֹא פְּנֵי");
}

TEST(PageLayout, KeepsPointedLinesApart)
{
    Print page;
    for (const double y : {50., 62., 74.}) {
        for (double x = 400; const QChar letter : QString("ספר תהלים מזמור לדוד")) {
            page.at(x -= size / 2, y, letter);
            if (letter != u' ')
                page.at(x, y, "ָ");
        }
        page.end();
    }
    EXPECT_EQ(layOut(page).lines().size(), 3);
}

TEST(PageLayout, ReadsArabicWordsWithoutTheStrokesThatMakeThemLonger)
{
    Print page; // has some code in place of each stroke
    // The 99 inside a word has to go, while 1999 stands by itself and stays. The last letter
    // starts at 325, where the year does, so no blank comes between them.
    page.leftward(400, 50, "جمي99ع عام ").at(325, 50, "1999").leftward(325, 50, "م");
    EXPECT_EQ(read(page), "جميع عام 1999م");
}

TEST(PageLayout, PartsArabicWordsThatStandCloserThanUsual)
{
    Print page; // whose words end in letters that would touch the next one, or can't have any
    page.leftward(400, 50, "صفحه ");
    // A code without a box still needs its Letter, or text and letters would no longer match index
    // by index.
    page.text += wordJoiner; // in place of what nobody sees
    page.letters.emplace_back();
    // The first word ends at 380 and the next starts at 379.5. The last two words are as close,
    // with no blank stored between them.
    page.leftward(379.5, 50, "کلید ").leftward(354.5, 50, "نقطة").leftward(334, 50, "كل");
    EXPECT_EQ(read(page), "صفحه کلید نقطة كل");
}

TEST(PageLayout, KeepsHebrewLinesApartWhoseLettersAreSaidToBeTaller)
{
    Print page;
    for (const double y : {50., 60.5, 71.})
        page.leftward(400, y, "בשנת הים").end();
    // The tops rise while the bottoms stay, so rows 10.5 apart overlap. A null box stays null, as
    // it marks a letter without a place.
    for (Letter& letter : page.letters)
        letter.box.adjust(0, letter.box.isNull() ? 0 : -0.45 * size, 0, 0);
    EXPECT_EQ(read(page), "בשנת הים בשנת הים בשנת הים");

    Print recognised; // whose points make the letters seem larger than they are
    recognised.leftward(400, 50, "בשנת הים הגדול שב").end().leftward(398, 63, "אל החוף").end().recognise();
    for (Letter& letter : recognised.letters) {
        letter.box.adjust(0, letter.box.isNull() ? 0 : -0.8 * size, 0, 0);
        letter.size = 1.8 * size;
    }
    EXPECT_EQ(read(recognised), "בשנת הים הגדול שב אל החוף");

    Print climbing; // as Qt Pdf may have lines whose words were drawn from the right
    climbing.leftward(398, 62, "אל החוף").end().leftward(400, 50, "בשנת הים הגדול שב").end().recognise();
    EXPECT_EQ(read(climbing), "בשנת הים הגדול שב אל החוף");

    Print head; // that almost touches the first line
    head.leftward(230, 50, "עמוד ג").end();
    for (const double y : {61., 78., 95.})
        head.leftward(400, y, "בשנת הים הגדול שב אל החוף וכל אשר בו").end();
    for (Letter& letter : head.letters)
        letter.box.adjust(0, letter.box.isNull() ? 0 : -0.48 * size, 0, 0);
    EXPECT_THAT(read(head), testing::StartsWith("עמוד ג"));
}

TEST(PageLayout, ReadsLinesThatRunDownwardWithoutTheReadingsOfTheirWords)
{
    Print page;
    // The half-size text beside the column is the reading of a word and is left out. The sentence
    // goes on in the column to the left, at 280.
    page.downward(300, 50, "吾輩は猫である。名前").downward(310, 50, "わがはい", size / 2);
    page.downward(280, 50, "はまだ無い。");
    EXPECT_EQ(read(page), "吾輩は猫である。名前はまだ無い。");

    Print number; // which is no reading
    number.line(100, 50, "1887", size / 2).line(100, 62, "Tides");
    EXPECT_EQ(read(number), "1887\nTides");
}

TEST(PageLayout, KeepsAJapaneseParagraphWholeWhoseLatinWordsAreLarger)
{
    Print page;
    page.line(100, 50, "細胞はすべての生物の基本単位であり年に入り", 9);
    // Four letters of size 9 end at 118 and twelve of size 10 at 178, so the parts meet exactly
    // and no blank belongs between them.
    page.at(100, 62, "顕微鏡で", 9).at(118, 62, "Robert Hooke", 10).at(178, 62, "が発見", 9);
    EXPECT_EQ(read(page), "細胞はすべての生物の基本単位であり年に入り顕微鏡でRobert Hookeが発見");
}

TEST(PageLayout, ReadsARecognisedLineWholeThoughTwoOfItsWordsStandFarApart)
{
    Print page;
    // The gap from 170 to 188 is wide enough for one between columns, but the rows above and below
    // run across it.
    page.line(100, 50, tide[0]).at(100, 62, "the moon pulls").line(188, 62, "at it from far away while");
    page.line(100, 74, tide[2]).line(100, 86, "the past.").recognise();
    EXPECT_EQ(read(page), tide[0].toStdString() + " the moon pulls at it from far away while "
                              + tide[2].toStdString() + " the past.");

    Print table; // where there is no word above the gap, nor below it
    for (const double y : {50., 62., 74., 86.})
        table.at(100, y, "Low tide").line(188, y, "comes in the morning").recognise();
    EXPECT_THAT(read(table), testing::HasSubstr("morning\nLow"));
}

TEST(PageLayout, ReadsLinesThatWereScannedAskew)
{
    Print page;
    for (double y = 50; const QString& line : tide) {
        for (double x = 100; const QString& word : line.split(' ')) {
            page.at(x, y + 0.03 * x, word + ' ');
            x += 5 * double(word.size() + 1);
        }
        page.end();
        y += 12;
    }
    // The reading uses the slant kept in the page, so it has to be measured and stored first.
    page.slant = slantOf(page);
    EXPECT_EQ(read(page), tide.join(' ').toStdString());

    // What stands behind a wide blank may be recognised first.
    Print justified;
    const QStringList lines = tide + tide;
    for (int index = 0; index < lines.size(); ++index) {
        // The search starts two letters further on in each line. Every line needs a blank from
        // there on, or the index would be -1.
        const int blank = int(lines[index].indexOf(' ', 8 + 2 * index)); // nowhere below each other
        const auto print = [&](double x, const QString& words) {
            for (const QChar letter : words) {
                justified.at(x, 50 + 12 * index + 0.03 * x, letter);
                x += 5;
            }
        };
        // The rest would follow at 105 + 5 * blank, so 113 makes the blank 13 wide instead of 5.
        print(113 + 5 * blank, lines[index].sliced(blank + 1));
        print(100, lines[index].first(blank));
        justified.end();
    }
    justified.slant = slantOf(justified);
    EXPECT_EQ(read(justified), lines.join(' ').toStdString());

    Print columns; // that are close to each other, with the page's number above the room between them
    const QStringList column{"the water comes and goes twice", "a day while the moon pulls all",
                             "of it from so far away, and we", "know it as well as sailors do."};
    // The number covers 250 to 265 and so bridges the room between the columns, from 250 to 262.
    columns.line(250, 38 + 0.03 * 250, "312");
    for (const double left : {100., 262.}) {
        for (double y = 50; const QString& line : column) {
            for (int at = 0; at < line.size(); ++at)
                columns.at(left + 5 * at, y + 0.03 * (left + 5 * at), line[at]);
            columns.end();
            y += 12;
        }
    }
    columns.slant = slantOf(columns);
    EXPECT_THAT(read(columns), testing::HasSubstr(column.join(' ').toStdString()));

    Print level; // though the second half of its line reaches lower
    // A step of 0.5 between two level halves is no slope, though a line fitted through both would
    // sink.
    level.at(100, 50, QString(30, 'a')).line(250, 50.5, QString(25, 'b'));
    EXPECT_EQ(slantOf(level), 0);
}

} // namespace
