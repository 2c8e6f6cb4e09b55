#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/SampleBooks.h"
#include "praxion/view/support/TestEpubReader.h"

#include <QClipboard>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

struct RecordedMenu : QObject, LXMenuInteractionDelegate
{
    void hideMenuForInteraction() override { events << "hidden"; }
    void showMenuWithUpdatedTargetRect(const QRect&) override { events << "shown"; }
    void dismissMenu() override { events << "dismissed"; }

    QStringList events;
};

struct Marking : testing::Test
{
    BookPtr add(const QString& body, const QJsonObject& entry = {})
    {
        return engine.addDownloadedTitle(
            "tides", EpubBuilder().resource("leaf.png", EpubBuilder::png()).chapter("One", body), entry);
    }

    static LXHighlightToken highlight(TestEpubReader& reader, const QString& first, const QString& last = {})
    {
        reader.select(first, last);
        reader.view->highlightSelectedText({});
        return reader.heard.highlight.value();
    }

    /// Whether the highlight comes to be painted on that text, and nowhere else.
    static bool covers(TestEpubReader& reader, LXHighlightToken token, const QString& text)
    {
        return waitUntil(
            [&] { return TestReader::isNear(reader.extentOf(reader.tintOf(token)), reader.rectOf(text)); });
    }

    TestEngine engine;
};

} // namespace

TEST_F(Marking, ASelectionAcrossElementsIsReportedCopiedAndHighlighted)
{
    TestEpubReader reader(add("<p>Before. Salt <em>and</em>\n   <b>wa</b>ter</p> <p>make brine. After.</p>"));
    reader.select("Salt", "brine");
    EXPECT_EQ(reader.view->getSelectionText(), "Salt and water\nmake brine");
    EXPECT_EQ(reader.heard.selection->startLocation.getCFI(), "epubcfi(/6/2!/4/4/1:8)");
    EXPECT_EQ(reader.heard.selection->endLocation.getCFI(), "epubcfi(/6/2!/4/6/1:10)");
    EXPECT_TRUE(TestReader::isNear(reader.heard.menu->targetRect(),
                                   reader.rectOf("ter") | reader.rectOf("make brine")));

    reader.press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "Salt and water\nmake brine");

    const QString markup = reader.evaluate("return doc.body.outerHTML").toString();
    reader.view->highlightSelectedText("Note2Edit");
    EXPECT_EQ(reader.heard.events.last(), "highlight created Note2Edit");
    EXPECT_EQ(reader.view->book()->highlights().getSelectionText(*reader.heard.highlight),
              "Salt and water\nmake brine");
    reader.awaitColor(reader.tintOf(*reader.heard.highlight));
    EXPECT_EQ(reader.evaluate("return doc.body.outerHTML").toString(), markup);
}

TEST_F(Marking, ADoubleClickUnderTheLastLineSelectsNothingOfTheNextPage)
{
    TestEpubReader reader(
        add("<p>Before.</p><p style='break-before: column'>After.</p>"),
        [](ViewerBookViewController& view) { view.contentControls()->setPaginatedView(true); });
    const QPoint blank = reader.rectOf("Before.").bottomLeft() + QPoint(20, 200);
    reader.click(blank);
    reader.awaitEvent("tap");
    QTest::mouseDClick(reader.windowHandle(), Qt::LeftButton, {}, blank);
    EXPECT_TRUE(waitUntil([&] { return reader.evaluate("return doc.getSelection().isCollapsed").toBool(); }));
    EXPECT_FALSE(reader.heard.events.contains("selected"));
}

TEST_F(Marking, AHighlightThatCannotBeStoredIsReportedAndItsWordsStaySelected)
{
    TestEpubReader reader(add("<p>Salt and water</p>"));
    engine.session().context().store->read(
        [](sqlite::Database& database) { database.execute("PRAGMA query_only = ON"); });
    reader.view->setFastHighlightMode(true);
    reader.select("water");
    EXPECT_EQ(reader.heard.events.last(), "highlight failed");
    EXPECT_EQ(reader.view->getSelectionText(), "water");
}

TEST_F(Marking, AfterAnUpdateAHighlightIsDrawnOnItsWordsOrNowhere)
{
    const BookPtr book = add("<p>Salt and water</p>");
    auto reader = std::make_unique<TestEpubReader>(book);
    const auto salt = highlight(*reader, "Salt");
    const auto water = highlight(*reader, "water");
    reader.reset();
    book->deleteFromDevice();

    reader = std::make_unique<TestEpubReader>(add("<p>Sand, sugar and then water</p>"));
    EXPECT_TRUE(covers(*reader, water, "water"));
    EXPECT_TRUE(reader->view->book()->highlights().tokens().contains(salt));
}

TEST_F(Marking, CopyingKeepsWithinTheLimit)
{
    for (const int limit : {0, 1}) {
        TestEpubReader reader(
            engine.addDownloadedTitle(QString("limit%1").arg(limit), longBook(), {{"copyLimit", limit}}));
        QGuiApplication::clipboard()->clear();
        reader.press(Qt::Key_A, Qt::ControlModifier);
        reader.awaitEvent("selected");
        reader.press(Qt::Key_C, Qt::ControlModifier);
        reader.evaluate({});
        EXPECT_EQ(QGuiApplication::clipboard()->text().size(), limit * 2000);
    }
}

TEST_F(Marking, AHighlightStaysOnItsWordsAndAnswersClicks)
{
    LXHighlightToken token;
    {
        TestEpubReader reader(add("<p>Some words lead up to the estuary and go on.</p>"));
        reader.view->setFastHighlightMode(true);
        reader.select("estuary");
        EXPECT_EQ(reader.heard.events.last(), "highlight created fasthighlight");
        token = *reader.heard.highlight;
        EXPECT_TRUE(covers(reader, token, "estuary"));

        reader.view->setTextSize(10);
        reader.view->contentControls()->setAll(LXBookFontEnum::Monospace, 2, 5, LXBookContentModeEnum::Day,
                                               true);
        reader.resizeAndWait(600, 500);
        EXPECT_TRUE(covers(reader, token, "estuary"));
    }
    engine.restart();
    TestEpubReader reader(engine.book("tides"));
    EXPECT_TRUE(covers(reader, token, "estuary"));

    const LXHighlightToken wider = highlight(reader, "Some", "go on");
    reader.view->book()->highlights().setNoteText(wider, "A note");
    const QRect icon = reader.awaitColor(QColor(reader.view->book()->highlights().getHexColor(wider)));
    reader.saveSnapshot("highlights");
    reader.click(reader.rectOf("estuary").center());
    reader.awaitEvent("highlight clicked");
    EXPECT_EQ(reader.heard.highlight, token);
    reader.click(icon.topRight() + QPoint(-3, 3));
    reader.awaitEvent("note clicked");
    EXPECT_EQ(reader.heard.highlight, wider);

    reader.view->book()->highlights().remove(wider);
    EXPECT_TRUE(covers(reader, token, "estuary"));
}

TEST_F(Marking, AScaledFixedPageIsHighlightedToo)
{
    TestEpubReader reader(engine.addDownloadedTitle("leaves", pictureBook()));
    reader.nextPage();
    reader.awaitColor(Qt::black);
    const LXHighlightToken token = highlight(reader, "Leaf");
    const int width = reader.rectOf("Leaf").width();
    reader.view->setScale(1.3);
    EXPECT_TRUE(waitUntil([&] { return reader.rectOf("Leaf").width() > 1.4 * width; }));
    EXPECT_TRUE(covers(reader, token, "Leaf"));
}

TEST_F(Marking, QuestionsOnAWholeFixedPageStandAtItsFoot)
{
    TestEpubReader reader(engine.addDownloadedTitle("leaves", pictureBook()));
    LXContentPointOfInterestSet& margin = reader.view->contentPointOfInterestSet();
    margin.setMentivaEnrichmentCollection(
        LXMentivaEnrichmentCollection({{.token = {1}, .id = "leaf", .place = formats::Cfi(0)}}));
    double foot = 0;
    margin.reloaded().subscribe(&reader, [&](const LXContentPointsOfInterest& points) {
        if (!points.questions.isEmpty())
            foot = points.questions.first().yLocationBottom;
    });
    EXPECT_TRUE(waitUntil([&] { return foot > 0.8 * reader.view->height(); })) << foot;
}

TEST_F(Marking, MathematicsIsTypesetWithoutMovingAnyPlace)
{
    const QString fraction =
        R"(<math xmlns="http://www.w3.org/1998/Math/MathML"><mfrac><mi>a</mi><mi>b</mi></mfrac></math>)";
    TestEpubReader reader(add("<p>Take " + fraction + " twice over.</p>"));
    const QVariantList size =
        reader
            .evaluate(
                "const r = doc.querySelector('math').getBoundingClientRect(); return [r.width, r.height]")
            .toList();
    EXPECT_GT(size[1].toDouble(), 1.5 * size[0].toDouble()) << "a stands over b";

    const LXHighlightToken token = highlight(reader, "Take", "twice");
    const LXHighlightCollection highlights = reader.view->book()->highlights();
    EXPECT_EQ(highlights.getSelectionText(token), "Take a/b twice");
    EXPECT_EQ(highlights.getTextRange(token)->endLocation.getCFI(), "epubcfi(/6/2!/4/4/3:6)");
    reader.awaitColor(reader.tintOf(token));
    reader.saveSnapshot("maths");
}

TEST_F(Marking, SearchTermsAreMarkedUntilCleared)
{
    // Neither a soft hyphen nor a reading is part of the word.
    TestEpubReader reader(add("<p>A <i>Ca</i>&#xAD;fé by the <ruby>s<rt>es</rt>ea<rt>ee</rt></ruby>.</p>"));
    const QColor mark("#f4ed75");
    reader.view->search("cafe");
    EXPECT_TRUE(waitUntil([&] {
        return TestReader::isNear(reader.extentOf(mark), reader.rectOf("Ca") | reader.rectOf("fé"));
    }));
    reader.saveSnapshot("search");
    reader.view->search("sea");
    EXPECT_TRUE(waitUntil([&] { return reader.extentOf(mark).contains(reader.rectOf("ea").center()); }));
    reader.view->search({});
    EXPECT_TRUE(waitUntil([&] { return reader.extentOf(mark).isEmpty(); }));
}

TEST_F(Marking, AClickedImageIsTheFigureThatTheEngineListsAndHasItsMenuAtTheClick)
{
    TestEpubReader reader(
        add(R"(<figure><img src="leaf.png" alt="A leaf"/><figcaption>Figure 1</figcaption></figure>)"));
    const QRect picture = reader.awaitColor(Qt::darkCyan);
    const QPoint place = picture.topLeft() + QPoint(20, 10);
    reader.click(place);
    reader.awaitEvent(R"(image book/leaf.png "A leaf")");
    const auto figures = await(reader.view->book()->getFigures());
    EXPECT_EQ(reader.heard.image, figures->bookLocation(figures->tokens().first()));
    EXPECT_TRUE(TestReader::isNear(reader.heard.menu->targetRect(), QRect(place, QSize(1, 1))));
}

TEST_F(Marking, AMenuFollowsScrollingAndGoesWithAJump)
{
    TestEpubReader reader(engine.addDownloadedTitle("tides", longBook()));
    reader.select("Para1x3");
    const LXPopupMenuLocation location = *reader.heard.menu;
    RecordedMenu menu;
    location.setDelegate(&menu, &menu);

    reader.view->contentPointOfInterestSet().setScrollPos(100);
    ASSERT_TRUE(waitUntil([&] { return menu.events.contains("shown"); }));
    EXPECT_TRUE(TestReader::isNear(location.targetRect(), reader.rectOf("Para1x3")));
    reader.goToPage("9");
    EXPECT_THAT(menu.events, ElementsAre("hidden", "shown", "dismissed"));
    EXPECT_EQ(reader.view->getSelectionText(), "");
}

TEST_F(Marking, AMenuOutlastsALateChangeInTheChaptersLengthButNotANewTextSize)
{
    TestEpubReader reader(engine.addDownloadedTitle("tides", longBook()));
    reader.select("Para1x3");
    RecordedMenu menu;
    reader.heard.menu->setDelegate(&menu, &menu);

    QList<double> heights;
    reader.view->contentPointOfInterestSet().heightChanged().subscribe(
        &menu, [&](double height) { heights << height; });
    const double before = heights.last();
    reader.evaluate(R"(
        const latePicture = doc.body.appendChild(doc.createElement("div"));
        latePicture.style.height = "300px";
        latePicture.dispatchEvent(new Event("load"));)");
    ASSERT_TRUE(waitUntil([&] { return heights.last() > before; }));
    EXPECT_THAT(menu.events, testing::IsEmpty());

    reader.view->setTextSize(reader.view->maxTextSize());
    EXPECT_TRUE(waitUntil([&] { return menu.events.contains("dismissed"); }));
}

TEST_F(Marking, TheMarginIsFedNotesHeightAndScrollingBothWays)
{
    TestEpubReader reader(engine.addDownloadedTitle("tides", longBook()));
    LXContentPointOfInterestSet& margin = reader.view->contentPointOfInterestSet();
    LXContentPointsOfInterest points;
    QList<double> heights;
    QList<double> offsets;
    const QObject owner;
    margin.reloaded().subscribe(&owner, [&](const auto& value) { points = value; });
    margin.heightChanged().subscribe(&owner, [&](double value) { heights << value; });
    margin.scrolled().subscribe(&owner, [&](double value) { offsets << value; });
    ASSERT_EQ(points.pageBoundaries.size(), 1);
    EXPECT_EQ(points.pageBoundaries[0].height, heights.last());
    const int wordTop = reader.rectOf("Para1x22").top();

    reader.goToPage("3");
    EXPECT_NEAR(offsets.last(), wordTop - reader.rectOf("Para1x22").top(), 1);
    highlight(reader, "Para1x21");
    const LXHighlightToken token = highlight(reader, "Para1x22");
    reader.view->book()->highlights().setNoteText(token, "A note");
    ASSERT_TRUE(waitUntil([&] { return !points.notes.isEmpty(); }));
    ASSERT_EQ(points.notes.size(), 1);
    EXPECT_EQ(points.notes[0].highlight, token);
    EXPECT_NEAR(points.notes[0].yLocation, wordTop, 1);

    const double height = heights.last();
    const qsizetype reported = offsets.size();
    margin.setScrollHeight(height + 2000);
    margin.setScrollPos(height + 1000);
    ASSERT_TRUE(waitUntil([&] { return reader.heard.atEnd; }));
    EXPECT_NEAR(reader.rectOf("Para1x22").top(), wordTop - height - 1000, 1);
    EXPECT_THAT(heights, ElementsAre(height));
    EXPECT_EQ(offsets.size(), reported);

    reader.view->setTextSize(8);
    EXPECT_TRUE(waitUntil([&] { return heights.last() > height && points.notes[0].yLocation > wordTop; }));
}
