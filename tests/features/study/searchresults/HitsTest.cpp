/*
 * Checks how search hits are emphasised, shortened, grouped and listed. The first tests give plain
 * strings to the text functions. HitsTest searches a title that it builds itself, groups the hits
 * with chapters(), and gives those groups to the outline list as well, whose picked hit is kept by
 * a HitMarker outside the list. The last tests look at the tabs and at the height of a hit's
 * button.
 */
#include "features/study/searchresults/Emphasis.h"
#include "features/study/searchresults/HitMarker.h"
#include "features/study/searchresults/HitOutlineView.h"
#include "features/study/searchresults/ResultsContainerViewController.h"
#include "features/study/searchresults/SearchResultsTextButton.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/lists/BasicTableCellView.h"
#include "ui/support/Driving.h"
#include "ui/support/Fonts.h"
#include "ui/support/TextBlock.h"

#include <QLabel>
#include <gtest/gtest.h>

namespace {

QStringList boldRuns(const AttributedText& text)
{
    QStringList runs;
    for (const auto& run : text.formats()) {
        // A run without length covers no text and would add an empty string to the answer.
        if (run.length > 0 && run.format.font().bold())
            runs << text.text().mid(run.start, run.length);
    }
    return runs;
}

TEST(EmphasisTest, MarksEveryOccurrenceAndWhatTheEngineMatches)
{
    // Case is ignored and a match may lie inside a word, as in "subcellular", but the text keeps
    // its own spelling.
    EXPECT_EQ(boldRuns(emphasised("Cell walls of subcellular CELLS", "cell")),
              (QStringList{"Cell", "cell", "CELL"}));
    // A term without accents finds the accented word, and the bold run covers the accented letter
    // too.
    EXPECT_EQ(boldRuns(emphasised("Un café noir", "cafe")), QStringList{"café"});
    for (const char* term : {"", "*", "tea"}) {
        EXPECT_EQ(emphasised("Un café", term).text(), "Un café");
        EXPECT_FALSE(containsTerm("Un café", term) || containsTerm({}, term));
    }
}

TEST(EmphasisTest, ASnippetBringsAFarMatchIntoSightWithItsWordWhole)
{
    // Three leads that push the match out of sight in different ways: 920 characters of words, 400
    // characters with no space to cut at, and 20 short lines, which are only 40 characters but
    // more than the 5 lines allowed.
    const QString filler = QString("green leaves and stems ").repeated(40);
    for (const QString& lead : {filler, QString("葉").repeated(400), QString("a\n").repeated(20)}) {
        const AttributedText snippet = makeSearchSnippet("photo", lead + "photosynthesis " + filler, 5, 200);
        EXPECT_TRUE(snippet.text().startsWith("..."));
        EXPECT_TRUE(TextBlock(snippet, Fonts::system(13), 200, 5).shownText().contains("photosynthesis"));
    }
    // A match that is near enough to the start, or missing, leaves the text uncut and without
    // dots.
    for (const QString& whole : QStringList{"A photo of " + filler, filler.left(60) + "photo", filler})
        EXPECT_EQ(makeSearchSnippet("photo", whole, 5, 200).text(), whole);
}

class HitsTest : public testing::Test
{
protected:
    // Makes headings of the first `headingCount` entries of the contents. With 0 the contents
    // themselves are withheld too, as for a title that has none.
    QList<ContentResultsDataItem> chapters(int headingCount)
    {
        const auto contents = await(book->loadTableOfContents());
        const auto results = await(book->search("ebb", LXSearchOptionEnum::Content));
        return interleaveSearchHits(SearchHitViewModel::hitsOf(book, *results),
                                    headingCount > 0 ? contents : std::nullopt,
                                    contents->tokens().mid(0, headingCount));
    }

    TestEngine engine;
    // "ebb" stands once in One, not at all in Dry, and 201 times in Ebb: 200 paragraphs and the
    // heading.
    BookPtr book =
        engine.addDownloadedTitle("tides", EpubBuilder("Tides")
                                               .chapter("One", "<p>First ebb.</p>")
                                               .chapter("Dry", "<p>Sand.</p>")
                                               .chapter("Ebb", QString("<p>Later ebb.</p>").repeated(200)));
};

TEST_F(HitsTest, StandUnderTheirChaptersOrElseUnderTheTitle)
{
    const auto outline = [this](int headingCount) {
        QStringList lines;
        for (const auto& [title, hits] : chapters(headingCount))
            lines << title + ' ' + QString::number(hits.size());
        return lines.join(", ");
    };
    // Dry has no hits and is left out. With two headings Ebb has none of its own, so its 201 hits
    // fall to Dry, the last heading before them. A single heading would part nothing, and the
    // title's name takes its place.
    EXPECT_EQ(outline(3), "One 1, Ebb 201");
    EXPECT_EQ(outline(2), "One 1, Dry 201");
    EXPECT_EQ(outline(1), "Tides 202");
    EXPECT_EQ(outline(0), "Tides 202");
}

TEST_F(HitsTest, ThePickOutlastsScrollingButNotAClearWhileItIsOutOfSight)
{
    HitMarker marker;
    HitOutlineView list;
    list.resize(320, 400);
    list.setContentHits(chapters(3), marker);
    showAndActivate(list);
    // There are 202 hits but fewer than 20 cells, so the cell of a row that is scrolled far away
    // does not last.
    EXPECT_LT(list.findChildren<BasicTableCellView*>().size(), 20);
    const ManualScheduler clock;

    click("First ebb.");
    // Row 150 takes the first hit out of sight; when it returns, its cell has to learn again that
    // it is picked.
    list.selectRow(150);
    list.selectRow(0);
    EXPECT_TRUE(isShowing("First ebb. - Current Page"));

    list.selectRow(150);
    // No cell of the first hit is in sight to be told of the clear, so it must show on the way
    // back.
    marker.clear();
    list.selectRow(0);
    EXPECT_EQ(findNamed("First ebb.")->toolTip(), "Go to First ebb.");

    list.selectRow(150);
    // New hits bring the list back to its top and drop the selection, although row 150 was
    // selected.
    list.setContentHits(chapters(3), marker);
    EXPECT_TRUE(isShowing("First ebb."));
    EXPECT_EQ(list.selectedRow(), -1);
}

TEST(ResultsContainerTest, OpensOnTheTabThatIsAskedFor)
{
    ResultsContainerViewController container;
    container.resize(600, 300);
    // Content is the second tab, so a container that just opened on its first would fail here.
    container.populate(new QLabel("cards"), new QLabel("passages"), ResultsTabs::Content);
    showAndActivate(container);
    EXPECT_TRUE(isShowing("passages") && !isShowing("cards"));

    container.selectTab(ResultsTabs::Titles);
    EXPECT_EQ(findNamed("Titles")->toolTip(), "Tab 1 of 2, selected");
    EXPECT_TRUE(isShowing("cards"));
}

TEST(SearchResultsTextButtonTest, NeverGrowsPastTwoLines)
{
    const QString longText = QString("The living planet ").repeated(40);
    SearchResultsTextButton hit;
    // Two lines that are sure to be two give the measure, so the test holds for whatever font is
    // used. The long title has 720 characters and would need far more at this width.
    hit.setTitle("two\nlines");
    const int twoLines = hit.heightForWidth(260);
    hit.setAttributedTitle(longText);
    EXPECT_EQ(hit.heightForWidth(260), twoLines);
}

} // namespace
