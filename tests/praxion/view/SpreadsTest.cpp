/*
 * Checks how a title is laid out in two columns or on facing pages, in a view 1000 pixels wide.
 * The tests build a small title, open it through the fixture and then measure the page by script
 * or look for where a text stands. Flowing titles are put into two columns and fixed ones get
 * facing pages, so the middle of the view parts left from right in both. Opening another title
 * replaces the reader, and measurements then concern the new one.
 */
#include "praxion/support/TestEngine.h"
#include "praxion/view/SampleBooks.h"
#include "praxion/view/support/TestEpubReader.h"

#include <gtest/gtest.h>

namespace {

// Holds one reader at a time. The engine is declared before it and therefore outlives it, as
// members are destroyed in reverse order.
class Spreads : public testing::Test
{
protected:
    // Each call counts up the title's name, "1", "2" and so on, so titles opened in one test stay
    // apart. The reference it returns is good only until the next call, which destroys that reader
    // and builds another in its place.
    TestEpubReader& open(const EpubBuilder& epub)
    {
        reader.emplace(engine.addDownloadedTitle(QString::number(++m_titles), epub),
                       [](ViewerBookViewController& view) {
                           // Columns are a matter for flowing text only; a fixed title gets its
                           // two sides from facing pages and skips the rest of the setup.
                           if (!view.isBookReflowable())
                               return view.setPreferFacingPages(true);
                           view.contentControls()->setPaginationColumnsMode(LXPaginationColumnsModeEnum::Two);
                           view.contentControls()->setPaginatedView(true);
                       });
        reader->resizeAndWait(width, 600);
        return *reader;
    }

    TestEpubReader& openChapter(const QString& body, const QString& css = {})
    {
        return open(EpubBuilder().document("a.xhtml", xhtml(body, "<style>" + css + "</style>")));
    }

    // Goes by the middle of the text's rectangle, so a text centred at x = 480 is on the left of
    // the 1000 pixels and one at 520 is not.
    bool isOnTheLeft(const QString& text) { return reader->rectOf(text).center().x() < width / 2; }

    static constexpr int width = 1000;
    TestEngine engine;
    std::optional<TestEpubReader> reader;

private:
    int m_titles = 0;
};

TEST_F(Spreads, AWideTableIsFittedToItsColumnOrElseScrolls)
{
    // Four cells should fit into the half of 500 pixels; thirty cannot be squeezed so far and must
    // scroll inside the table instead.
    for (const auto& [cells, scrolls] : {std::pair(4, false), {30, true}}) {
        const QString row = "<tr>" + QString("<td>Incomprehensibilities</td>").repeated(cells) + "</tr>";
        openChapter("<table>" + row.repeated(3) + "</table>");
        const QString table = "const table = doc.querySelector('table');";
        EXPECT_LT(reader->evaluate(table + "return table.getBoundingClientRect().right").toInt(), width / 2);
        // One pixel of difference is allowed for rounding, so only a table that really overflows
        // counts as scrolling.
        EXPECT_EQ(reader->evaluate(table + "return table.scrollWidth > table.clientWidth + 1"), scrolls);
    }
}

TEST_F(Spreads, NoHeadingOrFramedLineIsCutInTwoAtAColumnsFoot)
{
    const QString section = "<h2>" + QString("Incomprehensibilities ").repeated(6)
                            + "</h2><p>%1</p><div><table border='1'><tr><td>A<br/>B</td></tr></table></div>";
    QString body;
    // The paragraphs grow from 1 to 59 words, which moves the headings and tables to many
    // different heights, some of them near a column's foot.
    for (int words = 1; words < 60; ++words)
        body += section.arg(QString("word ").repeated(words));
    openChapter(body);
    // An element broken across columns has a client rectangle for each part, so more than one
    // means that it was cut.
    EXPECT_EQ(reader->evaluate("return [...doc.querySelectorAll('h2, table')]"
                               ".filter((whole) => whole.getClientRects().length > 1).length"),
              0);
}

TEST_F(Spreads, SectionsFillTheColumnsAndNoHeadingStandsAtAFoot)
{
    QString body;
    for (int words = 20; words < 120; words += 2)
        body += "<section><header><h3>Unit</h3></header><p>" + QString("word ").repeated(words)
                + "</p></section>";
    // The title asks for unbroken sections. Obeying that throughout would leave gaps at the feet,
    // and the last check wants more than five sections broken all the same.
    openChapter(body, "section { page-break-inside: avoid }");
    // A heading is parted from its text if the paragraph's first piece begins over 99 pixels
    // further right, which is the next column and not a mere indent.
    EXPECT_EQ(reader->evaluate(R"(
        const leftOf = (element) => element.getClientRects()[0].left;
        const isParted = (section) => leftOf(section.querySelector("p")) > leftOf(section.querySelector("h3")) + 99;
        return [...doc.querySelectorAll("section")].filter(isParted).length;)"),
              0);
    EXPECT_GT(reader
                  ->evaluate(R"(
        return [...doc.querySelectorAll("section")].filter((section) => section.getClientRects().length > 1).length;)")
                  .toInt(),
              5);
}

TEST_F(Spreads, ADragPastALinesEndBelowAHeadingSelectsThatLineAlone)
{
    openChapter("<h1>Preface</h1><p>Welcome.</p><h2>How to use this book</h2>"
                "<p>First read on. Try the questions.</p>");
    const QRect line = reader->rectOf("Try the questions.");
    // This is x = 490, beyond the end of the short line but still in the left half. A drag to
    // there must not take in the heading above or anything of the other column.
    const int inMargin = width / 2 - 10;
    reader->drag({line.left() + 1, line.center().y()}, {inMargin, line.center().y()});
    reader->awaitEvent("selected");
    EXPECT_EQ(reader->view->getSelectionText(), "Try the questions.");
}

TEST_F(Spreads, APictureThatLeavesNoRoomForWordsBesideItStandsAlone)
{
    // The width here is the picture's and hides the fixture's 1000. A column is under 500 wide, so
    // 120 leaves room for the long words beside the picture and 330 does not.
    for (const auto& [width, isAlone] : {std::pair(120, false), {330, true}}) {
        openChapter(QString("<img style='float: left; width: %1px; height: 90px'/><p>%2</p>")
                        .arg(width)
                        .arg(QString("Incomprehensibilities ").repeated(9)));
        EXPECT_EQ(reader->evaluate("return getComputedStyle(doc.querySelector('img')).float"),
                  isAlone ? "none" : "left");
    }
}

TEST_F(Spreads, TheSpreadAfterAScrollingTableIsNotTakenForItsHiddenCells)
{
    const QString row = "<tr>" + QString("<td>Incomprehensibilities</td>").repeated(30) + "</tr>";
    openChapter("<table>" + row.repeated(9) + "</table>" + paragraphs(1, 30));
    reader->nextPage();
    // One pixel more than the 600 set on opening makes this a real change of size, after which the
    // view has to find its place again. The cells that scroll out of sight to the right must not
    // be mistaken for that place.
    reader->resizeAndWait(width, 601);
    EXPECT_FALSE(reader->shows("Incomprehensibilities"));
}

TEST_F(Spreads, LinesKeepAReadableLengthInsideATitlesOwnPadding)
{
    const QString body =
        "<section>" + ("<p>" + QString("word ").repeated(60) + "</p>").repeated(9) + "</section>";
    const QString padding = "section { padding: 0 150px }";
    const QString columns = "return getComputedStyle(doc.documentElement).columnCount";

    // The padding takes 300 pixels of a column that has less than 500, so two columns would leave
    // lines too short to read.
    EXPECT_EQ(openChapter(body, padding).evaluate(columns), "1");
    // The same title keeps two columns if its own style drops the padding for narrow pages.
    EXPECT_EQ(
        openChapter(body, padding + "@media (max-width: 30em) { section { padding: 0 } }").evaluate(columns),
        "2");

    openChapter(body).resizeAndWait(520, 600); // a small window with the contents open
    EXPECT_EQ(reader->evaluate(columns), "2");
    // The window stays at 520 pixels; the larger letters alone use up the room for a second
    // column.
    reader->view->setTextSize(reader->view->maxTextSize());
    EXPECT_EQ(reader->evaluate(columns), "1");
}

TEST_F(Spreads, AChapterBeginsOnTheSideThatTheTitleAsksFor)
{
    const QString leftwards = R"(page-progression-direction="rtl")";
    // Without a wish of its own, a chapter begins on the left, or on the right if the spine runs
    // from right to left. A side named in the item's properties wins over both.
    for (const auto& [spine, side, isLeft] : {std::tuple(QString(), "", true),
                                              {QString(), "page-spread-right", false},
                                              {leftwards, "", false},
                                              {leftwards, "page-spread-left", true}}) {
        SCOPED_TRACE(spine.toStdString() + side);
        open(EpubBuilder().spineAttributes(spine).document("a.xhtml", xhtml(paragraphs(1, 30)),
                                                           QString(R"(properties="%1")").arg(side)));
        EXPECT_TRUE(reader->shows("Para1x1 "));
        EXPECT_EQ(isOnTheLeft("Para1x1 "), isLeft);
        // The spine's direction orders the pages only; the text in them still runs from left to
        // right.
        EXPECT_EQ(reader->evaluate("return getComputedStyle(doc.querySelector('p')).direction"), "ltr");
        reader->nextPage();
        EXPECT_FALSE(reader->shows("Para1x1 "));
    }
}

TEST_F(Spreads, FlowingTextThatAsksForASideFacesAFixedPage)
{
    const QString viewport = R"(<meta name="viewport" content="width=600, height=800"/>)";
    // The metadata makes the whole title fixed, and the first item alone asks to flow, so that
    // both kinds meet in one spread.
    open(EpubBuilder()
             .metadata(R"(<meta property="rendition:layout">pre-paginated</meta>)")
             .document("a.xhtml", xhtml(paragraphs(1, 30)),
                       R"(properties="rendition:layout-reflowable page-spread-left")")
             .document("b.xhtml", xhtml("<p>Plate</p>", viewport)));

    EXPECT_TRUE(reader->shows("Para1x1 ") && isOnTheLeft("Para1x1 "));
    EXPECT_TRUE(reader->shows("Plate") && !isOnTheLeft("Plate"));
    reader->view->setFocus();
    // The browser cuts the value down to the furthest place there is, so this scrolls to the end,
    // where the last of the 30 paragraphs must come into view.
    reader->evaluate("document.querySelector('.stage').scrollTop = 1e6");
    reader->awaitText("Para1x30 ");
}

TEST_F(Spreads, FlowingTextAmongFixedPagesHasAPageOfItsOwnColour)
{
    open(EpubBuilder()
             .metadata(R"(<meta property="rendition:layout">pre-paginated</meta>)")
             .document("a.xhtml",
                       xhtml("<p>Plate</p>", R"(<meta name="viewport" content="width=9, height=9"/>)"))
             .document("b.xhtml", xhtml("<p>Text</p>"), R"(properties="rendition:layout-reflowable")"));
    const QColor dark(0x141618);
    // A colour used for nothing else makes the surround easy to find: it has to appear around the
    // fixed page and be gone from the page of flowing text.
    reader->view->appearance().setColor(dark, LXAppearance::Key::FixedLayoutSurround);
    reader->awaitColor(dark);
    reader->nextPage();
    EXPECT_TRUE(waitUntil([&] { return reader->extentOf(dark).isEmpty(); }));
}

TEST_F(Spreads, ARepairedPageIsReported)
{
    // The entity is unknown to plain XML but must pass without a report. An unclosed paragraph and
    // a name with two colons are each reported once, and the text is shown in all three cases.
    for (const auto& [body, reports] : {std::pair("<p>Sound&nbsp;text</p>", 0),
                                        {"<p>Unclosed text", 1},
                                        {"<p::p>Misnamed text</p::p>", 1}}) {
        EXPECT_TRUE(openChapter(body).shows("text"));
        EXPECT_EQ(reader->heard.events.count("repaired page"), reports) << body;
    }
}

} // namespace
