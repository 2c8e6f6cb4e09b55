/*
 * Checks how PageLayout reads slides: which repeated lines count as running ones, where one item
 * ends and the next begins, and in what order columns, sidebars and answers come. Pages are
 * printed by hand with Print, and the places, type sizes and order of drawing make up each case.
 * Tests about repetition gather several pages in `Slides`, which measures PdfHabits over all of
 * them and reads the last without its running lines; the first test does its own measuring. The
 * other tests set `slideWidth` on a single page and read it with the fixed `habits` from Print.h.
 */
#include "formats/support/Print.h"

#include <gmock/gmock.h>

#include <ranges>

using namespace formats;

namespace {

TEST(PageLayout, KeepsTheItemsOfASlideThatIsShownStepByStep)
{
    const QStringList items{"Ships leave", "Water falls", "Sand dries", "Gulls come", "Ships return"};
    std::vector<std::shared_ptr<const PageLetters>> pages;
    for (int index = 0; index < 8; ++index) {
        Print page;
        page.line(100, 25, "Harbours and tides", 1.3 * size);
        // The first four slides have other text, which also moves down by 3 on each, so the five
        // items stand alike on slides 4 to 7 only. That is how a list shown step by step repeats,
        // while the title is on all eight.
        if (index < 4)
            page.lines(100, 50 + 3 * index, tide)
                .line(100, 86 + 3 * index, QString(index + 3, u'a') + " day");
        else
            page.lines(100, 50, items);
        pages.push_back(std::make_shared<PageLetters>(page));
    }
    const PdfHabits measured = PdfHabits::measure(int(pages.size()), [&](int page) { return pages[page]; });
    const PageLayout layout(*pages.back(), 7, measured);
    EXPECT_EQ(layout.lines().front().kind, PageLine::Kind::Running) << "though its type is larger";
    EXPECT_TRUE(std::ranges::all_of(layout.lines() | std::views::drop(1), &PageLine::isText));
}

/// A presentation of 400 points' width, each slide with what others have as well.
class Slides
{
public:
    void add(Print page)
    {
        // The width has to be set first, as the stored page is const. Print adds no fields to
        // PageLetters, so nothing is lost by storing only that part of it.
        page.slideWidth = 400;
        m_pages.push_back(std::make_shared<PageLetters>(std::move(page)));
    }

    /// What is read of the last one.
    std::string readLast() const
    {
        // Needs at least one slide, or the index would be -1. The habits come from all slides,
        // since a single one can't show what repeats, and the layout gets the last page's index
        // among them.
        const int last = int(m_pages.size()) - 1;
        const PdfHabits measured = PdfHabits::measure(last + 1, [this](int page) { return m_pages[page]; });
        std::vector<PageLine> lines = PageLayout(*m_pages[last], last, measured).lines();
        // Running lines go before the text is joined, so a line wrongly taken for one is missing
        // from the result, and a sidebar that was not recognised shows up in it.
        std::erase_if(lines, [](const PageLine& line) { return line.kind == PageLine::Kind::Running; });
        return readLines(*m_pages[last], 0, lines, {}).text().toStdString();
    }

private:
    std::vector<std::shared_ptr<const PageLetters>> m_pages;
};

TEST(PageLayout, ReadsNoSlidesSidebar)
{
    // At 330 the sidebar stands right of the text and still fits the slide: its widest line, "Of
    // Ships and harbours", ends at 333 + 21 × 2 = 375 of 400.
    for (const auto& [sidebar, hasSections] : {std::pair(10, true), {330, true}, {10, false}}) {
        Slides slides;
        for (int index = 0; index < titles.size(); ++index) {
            Print page;
            page.line(sidebar, 24, "All about tides", 5).line(100, 25, titles[index], 14);
            page.line(sidebar, 40, "Ada Marsh", 5);
            if (hasSections) {
                page.line(sidebar, 50, "Causes", 5);
                // Changes with each slide, so repetition alone doesn't give it away. It stands
                // between two lines that do repeat and has to go with them.
                page.line(sidebar + 3, 58, "Of " + titles[index], 4); // the current one
                page.line(sidebar, 70, "Tables", 5);
            }
            slides.add(page.line(100, 72, "Water " + titles[index]));
        }
        EXPECT_EQ(slides.readLast(), "Flood\nWater Flood") << sidebar << hasSections;
    }
}

TEST(PageLayout, KeepsTheWordsThatBeginTheParagraphsOfEachSlide)
{
    Slides slides;
    for (const QString& title : titles) {
        Print page;
        // Both words at the left come again at the same place on each slide, as a sidebar would,
        // but they share the foot and type of the text beside them. They have to stay; the test
        // leaves open where they are read.
        page.line(100, 25, title, 14).line(10, 50, "Before").line(100, 50, "Low " + title);
        slides.add(page.line(10, 80, "After").line(100, 80, "High " + title));
    }
    EXPECT_THAT(slides.readLast(), testing::AllOf(testing::HasSubstr("Before"), testing::HasSubstr("After")));
}

TEST(PageLayout, TellsTheSectionsAboveASlidesTitleFromItsText)
{
    Slides slides;
    for (int index = 0; index < titles.size(); ++index) {
        Print page;
        // The third line differs from slide to slide, but follows 8 below the second in the same
        // type of 6, just as the second follows the first. The title comes 19 lower in type 14,
        // and the expected text begins there.
        page.line(20, 10, "Causes", 6).line(20, 18, "Tables", 6).line(20, 26, "Of " + titles[index], 6);
        slides.add(page.line(20, 45, titles[index], 14).line(40, 100, "Water " + titles[index]));
    }
    EXPECT_EQ(slides.readLast(), "Flood\nWater Flood");
}

TEST(PageLayout, KeepsTheLastLineOfASlideThatReachesDownToItsFoot)
{
    Slides slides;
    for (const QString& title : titles) {
        Print page;
        // The second line's foot is at 270 + 12 = 282, one below that of the repeated words at
        // 281. The two overlap in height, and only the words at 320 may be dropped.
        page.line(20, 25, title, 14).lines(20, 270, {"Water comes", "with the " + title.toLower()});
        slides.add(page.line(320, 281, "All about tides", 5));
    }
    EXPECT_EQ(slides.readLast(), "Flood\nWater comes\nwith the flood");
}

TEST(PageLayout, KeepsTheTitleThatSomeSlidesShare)
{
    Slides slides;
    for (const QString& title : titles.first(4))
        slides.add(Print().line(20, 25, title, 1.09 * size).line(40, 60, "Tide"));
    // Three of the seven slides share this title, at the place where the first four have one of
    // their own. Its type of 10.9 is hardly larger than the text's 10, so size says little about
    // what it is.
    for (const QString& words : titles.last(3))
        slides.add(Print().line(20, 25, "Sea", 1.09 * size).line(40, 60, words));
    EXPECT_EQ(slides.readLast(), "Sea\nFlood");
}

TEST(PageLayout, TakesTheItemsThatASlideAddsForNoPageNumbers)
{
    Slides slides;
    slides.add(Print().line(20, 25, "All about tides", 14));
    for (const int count : {2, 3, 4}) {
        Print page;
        page.line(20, 25, "Outline", 14);
        // The last lines begin with 2, 3 and 4, going up by one from slide to slide as page
        // numbers do. Here the numbers belong to the items and must be kept.
        for (int item = 2; item <= count; ++item)
            page.line(40, 40 + 20 * item, QString("%1 ").arg(item) + titles[item]);
        slides.add(page);
    }
    EXPECT_EQ(slides.readLast(), "Outline\n2 Storms\n3 Ships and harbours\n4 Flood");
}

TEST(PageLayout, PartsTheItemsOfASlideWhoseBulletsAreDrawn)
{
    Print page;
    page.slideWidth = 400;
    page.line(20, 25, "Tides", 1.4 * size).line(100, 50, "They come twice a day");
    // No letter marks where an item begins. "at about noon" ends at 120 + 13 × 4 = 172, though the
    // next line reaches 292, so "and" would have had room and begins an item. "the harbour"
    // follows that full line and is joined to it.
    page.line(120, 62, "at about noon", 8)
        .line(120, 72, "and at night, when the moon has risen above", 8)
        .line(120, 82, "the harbour", 8);
    page.line(100, 102, "the sun pulls").line(100, 118, "harbours wait for the water");
    page.line(80, 140, "ebb The water goes.").line(70, 156, "high tide It is there.");
    EXPECT_EQ(read(page),
              "Tides\nThey come twice a day\nat about noon\nand at night, when the moon has risen above the "
              "harbour\n"
              "the sun pulls\nharbours wait for the water\nebb The water goes.\nhigh tide It is there.");
}

TEST(PageLayout, ReadsTheLinesOfASlideAsItemsIfTheyHadRoomForMore)
{
    struct Case
    {
        const char* reason;
        QStringList lines; ///< a blank before one for each step to the right
        double step;
        const char* text;
    };
    // Several cases differ in one respect from another: a step of 16 parts two plain lines, but
    // not those of a bulleted item whose second line starts 10 to the right, just below the words
    // after the bullet.
    const Case cases[] = {
        {"short", {"wind", "waves"}, 12, "wind\nwaves"},
        {"a sentence beside a picture",
         {"The moon pulls at the sea while", "Earth turns, and the water", "comes and goes"},
         12,
         "The moon pulls at the sea while Earth turns, and the water comes and goes"},
        {"capitals",
         {"Tides of the North Sea", "Tides of the Baltic Sea"},
         12,
         "Tides of the North Sea\nTides of the Baltic Sea"},
        {"far apart",
         {"the water comes and goes", "the moon pulls at the sea"},
         16,
         "the water comes and goes\nthe moon pulls at the sea"},
        {"within an item as far apart",
         {"• The water comes and goes", "  as the moon pulls"},
         16,
         "• The water comes and goes as the moon pulls"},
        {"an item after the text",
         {"Result: both depend on the moon", "    ebb"},
         16,
         "Result: both depend on the moon\nebb"},
        {"a bibliography",
         {"[1] A. Berg. The Tides of the", "    North Sea. Bergen"},
         12,
         "[1] A. Berg. The Tides of the North Sea. Bergen"},
    };
    for (const auto& [reason, lines, step, text] : cases) {
        Print page;
        page.slideWidth = 400;
        // Each leading blank moves a line by 5, half the type's size, so the four before "ebb" put
        // it at 60. A blank at the end would be counted too, so the cases must have none.
        for (int index = 0; const QString& line : lines) {
            const auto words = line.trimmed();
            page.line(40 + size / 2 * double(line.size() - words.size()), 50 + step * index++, words);
        }
        EXPECT_EQ(read(page), text) << reason;
    }
}

TEST(PageLayout, ReadsTheLettersOfASlidesAnswersWithThemThoughTheyAreDrawnFirst)
{
    Print quiz;
    // The letters come before the question in the page's text, so the order of drawing can't be
    // followed. Each shares its foot with its answer and ends at 116, 14 before it.
    for (int answer = 0; answer < 4; ++answer)
        quiz.line(100, 150 + 40 * answer, QString("%1.").arg(QChar('a' + answer)), 16);
    quiz.line(80, 80, "What pulls at the water of all seas?", 16);
    for (int answer = 0; answer < 4; ++answer)
        quiz.line(130, 150 + 40 * answer, titles[answer], 16);
    quiz.slideWidth = 500;
    EXPECT_EQ(read(quiz), "What pulls at the water of all seas?\na. Ebb\nb. What the moon does\nc. "
                          "Storms\nd. Ships and harbours");
}

TEST(PageLayout, ReadsTheColumnsOfASlideOneAfterTheOther)
{
    const auto slide = [](const QStringList& left, const QStringList& right) {
        Print page;
        page.slideWidth = 400;
        // The right column starts at the foot of the left one's last line: two lines on the left
        // put it at 62. The lambda's deduced return type drops the reference that `lines` gives,
        // so a copy is returned and not a reference to the local page.
        return page.lines(50, 50, left).lines(250, 50 + 12 * double(left.size() - 1), right);
    };
    EXPECT_EQ(read(slide({"look at the water", "from a ship"}, {"repeat"})),
              "look at the water from a ship\nrepeat");
    const Print columns = slide({"ebb"}, {"flow", "spring tide"});
    EXPECT_EQ(read(columns), "ebb\nflow\nspring tide");
    EXPECT_EQ(layOut(columns).lines().front().formula, 0) << "or a drag would take in both";

    EXPECT_EQ(read(slide({"• ebb"}, {"• flow"})), "• ebb\n• flow");

    Print table;
    table.slideWidth = 400;
    // Both sides have words at both heights, 50 and 62, so this is read across, unlike the columns
    // above.
    table.line(50, 50, "ebb").line(250, 50, "noon").line(50, 62, "high tide").line(250, 62, "six");
    EXPECT_EQ(read(table), "ebb noon\nhigh tide six");
}

TEST(PageLayout, KeepsTheFormulasOfASlideThatReachFurtherThanItsItems)
{
    Print page;
    page.slideWidth = 600;
    // The formulas start at 250, right of where the longest item ends (50 + 24 × 5 = 170), and so
    // could pass for a second column. They have to stay between the items by height.
    page.line(50, 50, "Take the force of water").line(250, 66, "F = −pA");
    page.line(50, 82, "Divide it by the mass")
        .line(250, 98, "a = −g")
        .line(50, 114, "The mass drops out again");
    EXPECT_EQ(read(page), "Take the force of water\nF = −pA\nDivide it by the mass\na = −g\n"
                          "The mass drops out again");
}

TEST(PageLayout, ReadsTheSidebarOfASlideAfterItsText)
{
    Print page;
    page.slideWidth = 500;
    // Drawn first, and its height from 67 to 74 overlaps the second line's 70 to 80, yet it is
    // read last. The "3" has the same small type but stands 11.5 before its line's words, and
    // stays with them.
    page.line(400, 74, "The Moon", 7).line(100, 50, "Ships wait for their tide");
    page.line(100, 80, "Ships sail with their tide")
        .line(85, 110, "3", 7)
        .line(100, 110, "All of them come back");
    EXPECT_EQ(read(page),
              "Ships wait for their tide\nShips sail with their tide\n3 All of them come back\nThe Moon");
}

} // namespace
