/*
 * Drives a reader in a window with mouse, touch and keys, and checks the text, highlights, copies,
 * figures, menus and margin data that come of it. A test builds a small title, hands it to the
 * fixture's engine, opens it in a reader and looks at what that reader has recorded in heard. The
 * page works at its own pace, so tests wait for an event, a colour or a condition before they
 * compare. Where an earlier event of the same name could end such a wait, the recorded events are
 * cleared first. Places come from the text itself through rectOf and have to be read again after
 * anything that moves the text.
 */
#include "formats/Publication.h"
#include "praxion/SessionContext.h"
#include "praxion/content/TitleContent.h"
#include "praxion/store/Store.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/SampleBooks.h"
#include "praxion/view/support/TestEpubReader.h"

#include <QClipboard>
#include <QtGui/private/qhighdpiscaling_p.h>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// Keeps the calls that a menu's delegate gets as words in their order, so that a test can compare
// a whole sequence, such as hidden, shown, dismissed for a scroll followed by a jump. With its two
// bases one object can serve as both arguments of setDelegate, and also as the owner of a
// subscription.
struct RecordedMenu : QObject, LXMenuInteractionDelegate
{
    void hideMenuForInteraction() override { events << "hidden"; }
    void showMenuWithUpdatedTargetRect(const QRect&) override { events << "shown"; }
    void dismissMenu() override { events << "dismissed"; }

    QStringList events;
};

// Googletest builds a new fixture for each test, so no title or highlight passes from one test to
// the next through the engine. Readers are locals of the test bodies and are therefore gone before
// the engine is destroyed.
struct Marking : testing::Test
{
    // The title is named tides each time, so adding a second one stands for an update of the
    // first. The chapter's heading comes before the body: "One" is the first line that select all
    // takes, and the body's first element is the second one in the page, which is why places in it
    // begin with /4/4.
    BookPtr add(const QString& body, const QJsonObject& entry = {})
    {
        return engine.addDownloadedTitle(
            "tides", EpubBuilder().resource("leaf.png", EpubBuilder::png()).chapter("One", body), entry);
    }

    // Takes the way a user takes: select, then ask the view to highlight. The token comes back
    // through heard and not from the call, so it is the one reported last. Without a second text,
    // just the first is selected.
    static LXHighlightToken highlight(TestEpubReader& reader, const QString& first, const QString& last = {})
    {
        reader.select(first, last);
        reader.view->highlightSelectedText({});
        return reader.heard.highlight.value();
    }

    /// Whether the highlight comes to be painted on that text, and nowhere else.
    static bool covers(TestEpubReader& reader, LXHighlightToken token, const QString& text)
    {
        // Both boxes are measured anew at each try, since the text and its paint can still move.
        // The extent spans all pixels of the tint, so paint in a second place would make it too
        // large to match the text.
        return waitUntil(
            [&] { return TestReader::isNear(reader.extentOf(reader.tintOf(token)), reader.rectOf(text)); });
    }

    /// How many boxes the highlight is painted in, on a page that has no other.
    static int bandsOf(TestEpubReader& reader, LXHighlightToken token)
    {
        // The path exists only once the highlight is drawn, hence the wait. The bands are parts of
        // one path, and each part begins with an M, so a path of two bands splits into three
        // pieces, and 3 - 1 = 2. The first path found is the one counted, which is why the page
        // may have no other highlight.
        reader.awaitColor(reader.tintOf(token));
        return reader
            .evaluate(R"(
            const path = doc.documentElement.lastElementChild.shadowRoot.querySelector("path");
            return path.getAttribute("d").split("M").length - 1;)")
            .toInt();
    }

    TestEngine engine;
};

} // namespace

TEST_F(Marking, ASelectionAcrossElementsIsReportedCopiedAndHighlighted)
{
    TestEpubReader reader(add("<p>Before. Salt <em>and</em>\n   <b>wa</b>ter</p> <p>make brine. After.</p>"));
    reader.select("Salt", "brine");
    EXPECT_EQ(reader.view->getSelectionText(), "Salt and water\nmake brine");
    // Even steps count elements and odd ones the text between them. /4/4/1:8 is the body, its
    // second element, the first text in that, and 8 characters into it, behind "Before. ". The
    // end, /4/6/1:10, lies in the next paragraph behind the 10 characters of "make brine".
    EXPECT_EQ(reader.heard.selection->startLocation.getCFI(), "epubcfi(/6/2!/4/4/1:8)");
    EXPECT_EQ(reader.heard.selection->endLocation.getCFI(), "epubcfi(/6/2!/4/6/1:10)");
    // The two boxes together make the one around the whole selection: "make brine" gives its left
    // edge and its foot, "ter" its right edge and its top.
    EXPECT_TRUE(TestReader::isNear(reader.heard.menu->targetRect(),
                                   reader.rectOf("ter") | reader.rectOf("make brine")));
    // With the first menu forgotten, the one found after the right click must be new.
    reader.heard.menu.reset();
    reader.click(reader.rectOf("ter").center(), Qt::RightButton);
    EXPECT_TRUE(reader.heard.menu);

    reader.press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_TRUE(reader.awaitCopy("Salt and water\nmake brine"));

    // Places count elements and texts, so a highlight that wrapped words in elements of its own
    // would shift the places behind it. Comparing the body before and after shows that the paint
    // is kept outside it.
    const QString markup = reader.evaluate("return doc.body.outerHTML").toString();
    reader.view->highlightSelectedText("Note2Edit");
    EXPECT_EQ(reader.heard.events.last(), "highlight created Note2Edit");
    EXPECT_EQ(reader.view->book()->highlights().getSelectionText(*reader.heard.highlight),
              "Salt and water\nmake brine");
    reader.awaitColor(reader.tintOf(*reader.heard.highlight));
    EXPECT_EQ(reader.evaluate("return doc.body.outerHTML").toString(), markup);
}

TEST_F(Marking, ASelectionCanStartWithinTheOneBefore)
{
    TestEpubReader reader(add("<p>Salt and fresh water meet here.</p>"));
    reader.select("Salt", "water");
    reader.select("fresh", "meet");
    EXPECT_EQ(reader.view->getSelectionText(), "fresh water meet");
}

TEST_F(Marking, ACopyTakesWhatIsSelectedAtThatMoment)
{
    const QByteArray page =
        xhtml("<p>Salt and water</p>", "<meta name='viewport' content='width=600, height=800'/>");
    // The layout also serves as the title's name, so each round opens a title of its own.
    for (const QString& layout : {"reflowable", "pre-paginated"}) {
        const QString metadata = "<meta property='rendition:layout'>" + layout + "</meta>";
        TestEpubReader reader(
            engine.addDownloadedTitle(layout, EpubBuilder().metadata(metadata).document("page.xhtml", page)));
        // Two steps to the right add the blank and the a to "Salt". The copy is asked for without
        // waiting until the new selection is reported, so it has to go by what the page has
        // selected and not by the last report, which would still be "Salt".
        reader.select("Salt");
        reader.press(Qt::Key_Right, Qt::ShiftModifier);
        reader.press(Qt::Key_Right, Qt::ShiftModifier);
        reader.press(Qt::Key_C, Qt::ControlModifier);
        EXPECT_TRUE(reader.awaitCopy("Salt a"));
        EXPECT_TRUE(waitUntil([&] { return reader.view->getSelectionText() == "Salt a"; }));
        EXPECT_THAT(reader.heard.events.last(2), ElementsAre("deselected", "selected"))
            << "or else the menu would have gone on with the old words";

        // The click that drops the selection follows directly on the copy. The words must still be
        // those that were selected when the keys were pressed.
        reader.press(Qt::Key_A, Qt::ControlModifier);
        reader.press(Qt::Key_C, Qt::ControlModifier);
        reader.click(reader.rectOf("water").center());
        EXPECT_TRUE(reader.awaitCopy("Salt and water"));
    }
}

TEST_F(Marking, OnAPageWhoseLinesArePlacedADragTakesThoseItPassesWhereverItEnds)
{
    const char* const lines[] = {"Der Fluss stieg", "seit drei Tagen.", "The river rose", "for three days."};
    QByteArray body;
    for (int index = 0; index < 4; ++index)
        body += QString("<p style='position: absolute; margin: 0; left: %1px; top: %2px'>%3</p>")
                    .arg(index < 2 ? 40 : 320)
                    .arg(100 + index % 2 * 24)
                    .arg(lines[index])
                    .toUtf8();
    const QByteArray page = xhtml(body, "<meta name='viewport' content='width=600, height=800'/>");
    TestEpubReader reader(engine.addDownloadedTitle(
        "shores", EpubBuilder()
                      .metadata("<meta property='rendition:layout'>pre-paginated</meta>")
                      .document("page.xhtml", page)));
    // The drag begins 4 pixels before the first words and ends 15 pixels behind the last, so both
    // ends are in blank space where no line is directly under the pointer. The events have to be
    // cleared before it, or the "selected" of the drag before would end the wait too early.
    const auto drag = [&](const QString& first, const QString& last) {
        const QRect start = reader.rectOf(first), end = reader.rectOf(last);
        reader.heard.events.clear();
        reader.drag(QPoint(start.left() - 4, start.center().y()), QPoint(end.right() + 15, end.center().y()));
        reader.awaitEvent("selected");
        return reader.view->getSelectionText();
    };
    // The blank behind "Tagen." lies beside the right column, whose lines come next in the markup.
    // None of them may be taken along.
    EXPECT_EQ(drag("Der", "Tagen."), "Der Fluss stieg\nseit drei Tagen.");
    EXPECT_EQ(drag("The", "days."), "The river rose\nfor three days.");
    EXPECT_EQ(drag("for", "days."), "for three days.");
}

TEST_F(Marking, ADoubleClickSelectsTheWordThatIsUnderIt)
{
    TestEpubReader reader(
        add("<p><b style='float: left; font-size: 3em'>W</b>hen <i>up</i>on a time</p>"
            "<p style='clear: both'>high water, low</p><p>"
            "<img src='leaf.png' alt='Ornate T' style='float: left; height: 4em'/>here was</p>"
            "<p style='clear: both'>a rite<a href='#note'><sup>1</sup></a> of old. <sup>2</sup>Salt "
            "km<sup>2</sup></p><p>Fe<sub>3</sub>(PO<sub>4</sub>)<sub>2</sub>, "
            "MnO<sub>4</sub><sup>−</sup> and 10<sup>−3</sup></p>"));
    // A test makes many double clicks on one page, so the events are cleared each time and the
    // wait can only be met by the click just made.
    const auto doubleClick = [&](QPoint place) {
        reader.heard.events.clear();
        QTest::mouseDClick(reader.windowHandle(), Qt::LeftButton, {}, place);
        reader.awaitEvent("selected");
        return reader.view->getSelectionText();
    };
    EXPECT_EQ(doubleClick(reader.rectOf("water").center()), "water");
    // The gap between letters that is nearest to this point is the one behind the r, in front of
    // the comma. What counts is the letter under the pointer.
    EXPECT_EQ(doubleClick({reader.rectOf("water").right() - 1, reader.rectOf("water").center().y()}),
              "water");
    // The large W floats and is an element of its own, yet it belongs to the word, whichever of
    // the two parts is clicked.
    EXPECT_EQ(doubleClick(reader.rectOf("hen").center()), "When");
    EXPECT_EQ(doubleClick(reader.rectOf("W").center()), "When");
    // The T exists only as the last letter of the picture's alternative text, "Ornate T", and is
    // joined to "here".
    EXPECT_EQ(doubleClick(reader.rectOf("here").center()), "There");
    EXPECT_EQ(doubleClick(reader.rectOf("on a").topLeft() + QPoint(2, 5)), "upon");
    // Raised figures are told apart: the linked 1 behind "rite" and the 2 in front of "Salt" are
    // no part of those words, while the 2 behind "km" is part of the unit and is kept as ².
    EXPECT_EQ(doubleClick(reader.rectOf("rite").center()), "rite");
    EXPECT_EQ(doubleClick(reader.rectOf("Salt").center()), "Salt");
    EXPECT_EQ(doubleClick(reader.rectOf("km").center()), "km²");
    // A chemical formula is one word, brackets included, wherever in it the click falls.
    EXPECT_EQ(doubleClick(reader.rectOf("PO").center()), "Fe₃(PO₄)₂");
    EXPECT_EQ(doubleClick(reader.rectOf("MnO").center()), "MnO₄⁻");
    EXPECT_EQ(doubleClick(reader.rectOf("10").center()), "10⁻³");
}

TEST_F(Marking, AFingerThatRestsOnAWordSelectsFromThereWithoutScrolling)
{
    TestEpubReader reader(add("<p>Salt and fresh water</p><p>meet here.</p><p style='height: 2000px'></p>"));
    const QRect end = reader.rectOf("meet");
    QPointingDevice* screen = QTest::createTouchDevice();
    QTest::touchEvent(reader.windowHandle(), screen).press(0, reader.rectOf("fresh").center());
    // The finger has to rest until the page has selected the word, as a move before that would
    // count as a swipe. The reader's own "selected" is awaited only after the finger is lifted.
    EXPECT_TRUE(waitUntil([&] { return reader.evaluate("return `${doc.getSelection()}`") == "fresh"; }));
    for (const int right : {end.center().x(), end.right()})
        QTest::touchEvent(reader.windowHandle(), screen).move(0, {right, end.center().y()});
    QTest::touchEvent(reader.windowHandle(), screen).release(0, {end.right(), end.center().y()});
    reader.awaitEvent("selected");
    EXPECT_EQ(reader.view->getSelectionText(), "fresh water\nmeet");
    // The tall empty paragraph gives the page room to scroll, so an unchanged place for "meet"
    // shows that the moves went to the selection instead.
    EXPECT_EQ(reader.rectOf("meet"), end);
}

TEST_F(Marking, ADoubleClickUnderTheLastLineSelectsNothingOfTheNextPage)
{
    TestEpubReader reader(
        add("<p>Before.</p><p style='break-before: column'>After.</p>"),
        [](ViewerBookViewController& view) { view.contentControls()->setPaginatedView(true); });
    // "After." starts a new column, so there is no text below this point on the page shown, and
    // the next text in the markup belongs to the page after it.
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
    // With query_only set, SQLite refuses to write through this connection but goes on reading.
    // The title stays open and usable while storing the highlight fails.
    engine.session().context().store->read(
        [](sqlite::Database& database) { database.execute("PRAGMA query_only = ON"); });
    // In this mode the selection itself creates the highlight, and on success the selection is
    // emptied. On failure the words have to stay, so that the reader can still see and copy them.
    reader.view->setFastHighlightMode(true);
    reader.select("water");
    EXPECT_EQ(reader.heard.events.last(), "highlight failed");
    EXPECT_EQ(reader.view->getSelectionText(), "water");
}

TEST_F(Marking, AfterAnUpdateAHighlightIsDrawnOnItsWordsOrNowhere)
{
    const BookPtr book = add("<p>Salt dissolves in warm and clean water</p>");
    auto reader = std::make_unique<TestEpubReader>(book);
    const auto salt = highlight(*reader, "Salt");
    const auto water = highlight(*reader, "water");
    // The first reader is closed before its title is deleted, and the new text then comes in under
    // the same name, which is how the highlights find it.
    reader.reset();
    book->deleteFromDevice();

    // The longer beginning moves "water" from character 33 to 42, so a highlight kept by its
    // offset alone would land on other letters. "Salt" no longer occurs: its highlight has no
    // words to be drawn on, but its token must stay in the collection.
    reader = std::make_unique<TestEpubReader>(add("<p>So much sugar dissolves in warm and clean water</p>"));
    EXPECT_TRUE(covers(*reader, water, "water"));
    EXPECT_TRUE(reader->view->book()->highlights().tokens().contains(salt));
}

TEST_F(Marking, ACopyHasTheLettersThatOneTypes)
{
    TestEpubReader reader(add("<p>1.&#xA0; &#xA0; &#xA0; The ﬁrst&#xAD; e&#xAD;ﬀect</p>"));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    reader.press(Qt::Key_C, Qt::ControlModifier);
    // The mixed run of no-break spaces and blanks behind "1." becomes a single tab, the ligatures
    // become the letters f and i or f and f, and the soft hyphens vanish.
    EXPECT_TRUE(
        waitUntil([&] { return QGuiApplication::clipboard()->text().contains("1.\tThe first effect"); }));
}

TEST_F(Marking, WhatWasHighlightedAtOnceOrClickedCanStillBeCopiedAndCited)
{
    const BookPtr book =
        add(EpubBuilder::pageBreak("1") + "<p>Salt and</p>" + EpubBuilder::pageBreak("2") + "<p>water</p>");
    TestEpubReader reader(book);
    // The location to cite arrives later, so it is awaited before the title turns it into the
    // label of a page.
    const auto cited = [&] { return book->pageLabel(await(reader.view->citedLocation())); };
    reader.view->setFastHighlightMode(true);
    // Highlighting at once leaves the selection empty. The Edit menu's question, the copy and the
    // citation therefore all have to go by the words highlighted last, and the second round shows
    // that these replace the first.
    for (const auto& [words, page] : {std::pair("Salt", "1"), {"water", "2"}}) {
        reader.select(words);
        ASSERT_EQ(reader.view->getSelectionText(), "");
        QInputMethodQueryEvent query(Qt::ImCurrentSelection); // as the Edit menu asks
        QCoreApplication::sendEvent(reader.view->focusWidget(), &query);
        EXPECT_EQ(query.value(Qt::ImCurrentSelection), words);
        reader.press(Qt::Key_C, Qt::ControlModifier);
        EXPECT_TRUE(reader.awaitCopy(words));
        EXPECT_EQ(cited(), page);
    }
    // "water" on page 2 was highlighted last, so getting "Salt" and page 1 shows that a click on
    // an older highlight makes that one count.
    reader.click(reader.rectOf("Salt").center());
    reader.awaitEvent("highlight clicked");
    reader.press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_TRUE(reader.awaitCopy("Salt"));
    EXPECT_EQ(cited(), "1");
}

TEST_F(Marking, CopyingKeepsWithinTheLimit)
{
    for (const int limit : {0, 1}) {
        TestEpubReader reader(
            engine.addDownloadedTitle(QString("limit%1").arg(limit), longBook(), {{"copyLimit", limit}}));
        // Clearing keeps the words copied in an earlier round, or by another test, from being
        // taken for this round's.
        QGuiApplication::clipboard()->clear();
        reader.press(Qt::Key_A, Qt::ControlModifier);
        reader.awaitEvent("selected");
        reader.press(Qt::Key_C, Qt::ControlModifier);
        // The empty script is a round trip to the page. With a limit of 0 the clipboard should
        // stay as empty as it was made above, so without this the wait below would be met before
        // the page had handled the keys.
        reader.evaluate({});
        // A limit of 1 stands for 2000 characters, and the sample is long enough to be cut there.
        // A limit of 0 allows nothing at all.
        EXPECT_TRUE(waitUntil([&] { return QGuiApplication::clipboard()->text().size() == limit * 2000; }));
    }
}

TEST_F(Marking, AHighlightStaysOnItsWordsAndAnswersClicks)
{
    // The token lives outside the block because it has to outlast the first reader, which must be
    // closed before the engine restarts.
    LXHighlightToken token;
    {
        TestEpubReader reader(add("<p>Some words lead up to the estuary and go on.</p>"));
        reader.view->setFastHighlightMode(true);
        reader.select("estuary");
        EXPECT_EQ(reader.heard.events.last(), "highlight created fasthighlight");
        token = *reader.heard.highlight;
        EXPECT_TRUE(covers(reader, token, "estuary"));

        // Text size, font and window width each break the lines anew, so the paint has to be
        // worked out again from the words and not from its old place.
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
    // The note's icon is painted in the highlight's full colour and the words in its tint, so
    // waiting for the full colour finds the icon alone.
    const QRect icon = reader.awaitColor(QColor(reader.view->book()->highlights().getHexColor(wider)));
    reader.saveSnapshot("highlights");
    // Both highlights cover this word. The click has to go to the inner one, while the icon
    // further down belongs to the wider one.
    reader.click(reader.rectOf("estuary").center());
    reader.awaitEvent("highlight clicked");
    EXPECT_EQ(reader.heard.highlight, token);
    reader.click({icon.right() - 3, icon.center().y()});
    reader.awaitEvent("note clicked");
    EXPECT_EQ(reader.heard.highlight, wider);

    reader.view->book()->highlights().remove(wider);
    // Removing the outer highlight must leave the inner one painted exactly as it was before.
    EXPECT_TRUE(covers(reader, token, "estuary"));
}

TEST_F(Marking, ANotesIconCoversNoWord)
{
    for (const QString mode : {"horizontal-tb", "vertical-rl"}) {
        const QString text = "<p style='writing-mode: %1; line-height: 1'>"
                             "Salt <b>tides</b> rise<br/>and <i>high</i> water falls</p>";
        TestEpubReader reader(engine.addDownloadedTitle(mode, EpubBuilder().chapter("One", text.arg(mode))));
        const LXHighlightToken token = highlight(reader, "and", "water");
        reader.view->book()->highlights().setNoteText(token, "A note");
        const QRect icon = reader.awaitColor(QColor(reader.view->book()->highlights().getHexColor(token)));
        // Only the second line is highlighted, but the words of the first are checked as well:
        // with a line height of 1 there is hardly a gap between the lines where the icon could go
        // unnoticed. In vertical text the lines run side by side, so the icon needs another place
        // there.
        for (const char* word : {"Salt", "tides", "rise", "and", "high", "water", "falls"})
            EXPECT_FALSE(icon.intersects(reader.rectOf(word))) << mode.toStdString() << ' ' << word;
    }
}

TEST_F(Marking, AHighlightIsPaintedOnItsWordsOnAScreenAt125Percent)
{
    QHighDpiScaling::setGlobalFactor(1.25);
    // The factor holds for the whole process, so the guard puts it back however the test ends. The
    // reader is declared after the guard and is therefore closed while the factor is still 1.25.
    const auto reset = qScopeGuard([] { QHighDpiScaling::setGlobalFactor(1); });
    // The paragraphs in between move the word down the page. A wrong scale shifts paint in
    // proportion to its distance from the top, so it would show here more clearly than on the
    // first line.
    TestEpubReader reader(
        add("<p>Some words lead up</p>" + QString("<p>and on</p>").repeated(5) + "<p>the estuary</p>"));
    EXPECT_TRUE(covers(reader, highlight(reader, "estuary"), "estuary"));
}

TEST_F(Marking, AScaledFixedPageIsHighlightedToo)
{
    TestEpubReader reader(engine.addDownloadedTitle("leaves", pictureBook()));
    reader.nextPage();
    reader.awaitColor(Qt::black);
    // The highlight is made before the scale changes, so its paint has to grow and move along with
    // the word.
    const LXHighlightToken token = highlight(reader, "Leaf");
    const int width = reader.rectOf("Leaf").width();
    reader.view->setScale(1.3);
    EXPECT_TRUE(waitUntil([&] { return reader.rectOf("Leaf").width() > 1.4 * width; }));
    EXPECT_TRUE(covers(reader, token, "Leaf"));
}

TEST_F(Marking, SelectAllKeepsAFormulaThatIsSetOnlyLater)
{
    TestEpubReader reader(add(QString("<p>Tide</p>").repeated(200)
                              + "<math xmlns='http://www.w3.org/1998/Math/MathML'><mi>x</mi></math>"));
    // At this moment the formula is far below the window and not yet typeset. It is also the last
    // thing selected, so the end of the selection lies in markup that typesetting will replace.
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    reader.evaluate("doc.querySelector('math').scrollIntoView()");
    // The attribute appears once the formula has been typeset. Copying earlier would not test
    // whether the selection outlived the change.
    ASSERT_TRUE(waitUntil(
        [&] { return reader.evaluate("return doc.querySelector('[data-typeset]') !== null").toBool(); }));
    reader.press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_TRUE(waitUntil([&] { return QGuiApplication::clipboard()->text().endsWith("Tide\nx"); }));
}

TEST_F(Marking, SelectAllTakesTheFixedPageThatIsShown)
{
    TestEpubReader reader(engine.addDownloadedTitle("leaves", pictureBook()));
    reader.nextPage();
    for (const char* leaf : {"Leaf 2", "Leaf 3"}) {
        // Both rounds wait for an event of the same name, so the first round's must not be left
        // over for the second.
        reader.heard.events.clear();
        reader.press(Qt::Key_A, Qt::ControlModifier);
        reader.awaitEvent("selected");
        EXPECT_EQ(reader.view->getSelectionText(), leaf);
        reader.nextPage();
    }
}

TEST_F(Marking, SelectAllTakesTheFixedPageThatWasScrolledTo)
{
    TestEpubReader reader(engine.addDownloadedTitle("leaves", pictureBook()),
                          [](auto& view) { view.setContinuousScroll(true); });
    reader.goToPage("2");
    // The click leaves the page with "Leaf 2" as the one last touched. Select all must
    // nevertheless go by the page that the wheel has brought into view.
    reader.click(reader.rectOf("Leaf 2").center());
    // The wheel turns one notch at a time until the label changes, with a pause for the page to
    // follow. Ten notches are the most, so a label that stays the same cannot keep the test
    // running.
    for (int notch = 0; notch < 10 && reader.pageLabel() != "3"; ++notch) {
        reader.wheel(1);
        QTest::qWait(100);
    }
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    EXPECT_EQ(reader.view->getSelectionText(), "Leaf 3");
}

TEST_F(Marking, QuestionsOnAWholeFixedPageStandAtItsFoot)
{
    TestEpubReader reader(engine.addDownloadedTitle("leaves", pictureBook()));
    LXContentPointOfInterestSet& margin = reader.view->contentPointOfInterestSet();
    margin.setMentivaEnrichmentCollection(
        LXMentivaEnrichmentCollection({{.token = {1}, .id = "leaf", .place = formats::Cfi(0)}}));
    // Starting from 0, the wait below cannot be met before a question has been reported with a
    // place of its own.
    double foot = 0;
    margin.reloaded().subscribe(&reader, [&](const LXContentPointsOfInterest& points) {
        if (!points.questions.isEmpty())
            foot = points.questions.first().yLocationBottom;
    });
    // The question belongs to a whole page and not to words in it. In a view 600 pixels high its
    // lower edge would have to come out beyond 480.
    EXPECT_TRUE(waitUntil([&] { return foot > 0.8 * reader.view->height(); })) << foot;
}

TEST_F(Marking, MathematicsIsTypesetWithoutMovingAnyPlace)
{
    const QString fraction =
        R"(<math xmlns="http://www.w3.org/1998/Math/MathML"><mfrac><mi>a</mi><mi>b</mi></mfrac></math>)";
    TestEpubReader reader(add("<p>Take " + fraction + " twice over.</p>"));
    // The span that is a child of the formula is what gets drawn. Its height against its width
    // tells a stacked fraction from the letters a and b in a row.
    const QVariantList size = reader
                                  .evaluate("const r = doc.querySelector('math > "
                                            "span').getBoundingClientRect(); return [r.width, r.height]")
                                  .toList();
    EXPECT_GT(size[1].toDouble(), 1.5 * size[0].toDouble()) << "a stands over b";
    EXPECT_EQ(reader.evaluate("return doc.querySelectorAll('math *').length"), 1)
        << "the window waits for each element of a page to be described to a screen reader";

    const LXHighlightToken token = highlight(reader, "Take", "twice");
    const LXHighlightCollection highlights = reader.view->book()->highlights();
    EXPECT_EQ(highlights.getSelectionText(token), "Take a/b twice");
    // "Take " is the paragraph's first text, the formula is 2 and the text behind it is 3, of
    // which " twice" takes 6 characters. The step is the same as in the title's own markup, so
    // typesetting has put nothing beside the formula that would shift places.
    EXPECT_EQ(highlights.getTextRange(token)->endLocation.getCFI(), "epubcfi(/6/2!/4/4/3:6)");
    reader.awaitColor(reader.tintOf(token));
    reader.saveSnapshot("maths");
}

TEST_F(Marking, ACommaStaysBesideAFormulaThatFillsItsLine)
{
    const QString sum = R"(<math xmlns="http://www.w3.org/1998/Math/MathML">%1</math>)";
    TestEpubReader reader(
        add("<p>It is " + sum.arg(QString("<mi>a</mi><mo>+</mo>").repeated(30)) + ", and so on.</p>"));
    // A comma that had been pushed to the next line would have its top at or below the foot of the
    // formula. Thirty times a and + are there to fill the line, so that the comma is at risk of
    // being parted.
    EXPECT_TRUE(reader
                    .evaluate("const formula = doc.querySelector('math'), comma = doc.createRange();"
                              "comma.setStart(formula.nextSibling, 0);"
                              "comma.setEnd(formula.nextSibling, 1);"
                              "return comma.getBoundingClientRect().top "
                              "< formula.querySelector('span').getBoundingClientRect().bottom;")
                    .toBool());
}

TEST_F(Marking, APlaceWithinAFormulaMeansAllOfIt)
{
    // Search hits lead to its letters, and so do bookmarks and highlights that were made from them.
    const QString math = R"(<math xmlns="http://www.w3.org/1998/Math/MathML">%1</math>)";
    TestEpubReader reader(add("<p style='margin-top: 3000px'>Take "
                              + math.arg("<mfrac><mi>a</mi><mi>b</mi></mfrac><mo>=</mo><mi>c</mi>") + " or "
                              + math.arg("n") + R"( twice <span class="math">\(m\)</span>.</p>)"));
    const BookPtr& book = reader.view->book();
    // The places in this test are written from the paragraph on. Its children count as "Take" 1,
    // the first formula 2, "or" 3, the second formula 4, "twice" 5 and the one in backslashes 6.
    const auto at = [&](const char* place) {
        return LXBookLocation(book->id(), QString("epubcfi(/6/2!/4/4/%1)").arg(place));
    };
    // Takes a list of elements or ranges as script and gives the left edge of the first and the
    // right edge of the last, which are the edges that a highlight over all of them should have.
    const auto edgesOf = [&](const QString& parts) {
        return reader
            .evaluate("const formulas = doc.querySelectorAll('math > span');"
                      "const boxes = ["
                      + parts
                      + "].map((part) => part.getBoundingClientRect());"
                        "return [boxes[0].left, boxes.at(-1).right];")
            .toList();
    };
    // This place is behind the b of the first fraction, in markup that typesetting has replaced.
    // The paragraph starts 3000 pixels down, so "Take" comes into view only if the place is still
    // understood.
    reader.go(at("2/2/4/1:1"));
    reader.awaitText("Take");

    // Each case has a start, an end and the parts that should be painted. The third, for example,
    // starts at the c of the first formula and ends behind " or", yet the paint must begin at the
    // formula's left edge, because a place inside it stands for the whole.
    const std::tuple<const char*, const char*, const char*> cases[] = {
        {"2/2/2/1:0", "2/2/4/1:1", "formulas[0]"},
        {"1:0", "2/2/2/1:1", "rangeOf('Take'), formulas[0]"},
        {"2/6/1:0", "3:3", "formulas[0], rangeOf('or')"},
        {"4/1:0", "4/1:1", "formulas[1]"},
        {"6/1:0", "6/1:5", "formulas[2]"},
    };
    for (const auto& [start, end, covered] : cases) {
        const auto token = book->createHighlight({at(start), at(end)}, "a").value();
        EXPECT_TRUE(waitUntil([&] {
            const QRect tint = reader.extentOf(reader.tintOf(token));
            const QVariantList edges = edgesOf(covered);
            return std::abs(tint.left() - edges[0].toDouble()) < 4
                   && std::abs(tint.right() - edges[1].toDouble()) < 4;
        })) << start;
        // The next round measures all paint of that tint, so this highlight has to go first.
        book->highlights().remove(token);
    }
}

TEST_F(Marking, AFormulaKeepsToTheTextAroundIt)
{
    const QString formula =
        R"(<math xmlns="http://www.w3.org/1998/Math/MathML"> <mi>a</mi> <mo>+</mo> <mi>b</mi> </math>)";
    TestEpubReader reader(
        add("<p>Take (" + formula + "), " + formula + ", and the 2" + formula + "th one.</p><p>Next</p>"));
    // Extending to the end of the paragraph has to pass three formulas. If one of them counted as
    // the end of a paragraph, the last word would be one from before it.
    EXPECT_EQ(reader.evaluate(R"(
        const selection = doc.getSelection();
        selection.collapse(doc.querySelector("p").firstChild, 0);
        selection.modify("extend", "forward", "paragraphboundary"); // as a triple click does
        return selection.toString().trim().split(" ").at(-1);)"),
              "one.");
    // The paragraph is still selected from the step above. The formula must then have the very
    // background that selected text has, or it would look left out.
    EXPECT_TRUE(reader
                    .evaluate(R"(
        const color = (...of) => getComputedStyle(...of).backgroundColor;
        return color(doc.querySelector("math > span")) === color(doc.querySelector("p"), "::selection");)")
                    .toBool());
    // The paragraph is set in 100 widths, 100, 103 and so on up to 397, so that the lines break in
    // many places. The character behind a formula, which is a bracket, a comma or the t of "th",
    // has slipped to the next line if it stands to the left of the formula. Such characters are
    // collected, and there should be none.
    EXPECT_EQ(reader.evaluate(R"(
        const p = doc.querySelector("p"), range = doc.createRange();
        const parted = new Set();
        for (let width = 100; width < 400; width += 3) {
            p.style.width = width + "px";
            for (const formula of p.querySelectorAll("math")) {
                range.setStart(formula.nextSibling, 0);
                range.setEnd(formula.nextSibling, 1);
                if (range.getBoundingClientRect().left < formula.lastElementChild.getBoundingClientRect().left)
                    parted.add(range.toString());
            }
        }
        return [...parted].join("");)"),
              "");
}

TEST_F(Marking, ADragMayBeginAndEndOnAFormulaAndTakesAllOfIt)
{
    const QString math =
        R"(<math xmlns="http://www.w3.org/1998/Math/MathML" %1><mfrac><mi>%2</mi><mi>z</mi></mfrac></math>)";
    TestEpubReader reader(add("<p>Take " + math.arg("", "a") + " and " + math.arg("", "b") + " from</p>"
                              + math.arg("display='block'", "c") + "<p>as it stands.</p>"));
    // One letter names the formula that has it in its source, and anything longer is looked up as
    // text. The source is read from the formula's data, since the elements themselves are replaced
    // when it is typeset. The point lies a quarter of the way down, on the numerator, so a drag
    // starts well inside the formula.
    const auto placeOf = [&](const QString& what) {
        if (what.size() > 1)
            return reader.rectOf(what).center();
        const QVariantList center = reader
                                        .evaluate(QString(R"(
            const formula = [...doc.querySelectorAll("math")].find((m) => m.dataset.markup.includes(">%1<"));
            const { x, y, width, height } = formula.querySelector("span").getBoundingClientRect();
            return [x + width / 2, y + height / 4];)")
                                                      .arg(what))
                                        .toList();
        return QPoint(center[0].toInt(), center[1].toInt());
    };
    // A drag starts and ends at the middle of a word, hence "ke" from "Take" and "fr" from "from",
    // but a formula is taken whole from either side. Several cases run backwards and must give
    // their text in reading order. The number says how many formulas are marked as selected.
    const std::tuple<const char*, const char*, const char*, int> cases[] = {
        {"Take", "a", "ke a/z", 1},
        {"b", "from", "b/z fr", 1},
        {"a", "Take", "ke a/z", 1},
        {"a", "b", "a/z and b/z", 2},
        {"b", "a", "a/z and b/z", 2},
        {"c", "stands", "c/z\nas it sta", 1},
        {"c", "from", "om\nc/z", 1},
        {"Take", "c", "ke a/z and b/z from\nc/z", 3},
        {"stands", "a", "a/z and b/z from\nc/z\nas it sta", 3},
    };
    for (const auto& [from, to, text, formulas] : cases) {
        reader.heard.events.clear();
        reader.drag(placeOf(from), placeOf(to));
        reader.awaitEvent("selected");
        EXPECT_EQ(reader.view->getSelectionText(), text) << from << " to " << to;
        EXPECT_EQ(reader.evaluate("return doc.querySelectorAll('[data-selected]').length"), formulas);
    }
    // These drags are 8 pixels long and stay within a single formula, so they cover just a part of
    // it and must still take all.
    for (const char* formula : {"a", "c"}) {
        reader.heard.events.clear();
        reader.drag(placeOf(formula) - QPoint(4, 0), placeOf(formula) + QPoint(4, 0));
        reader.awaitEvent("selected");
        EXPECT_EQ(reader.view->getSelectionText(), QString(formula) + "/z");
    }
}

TEST_F(Marking, ADragFromALinkSelectsAndAnUnsteadyClickFollowsIt)
{
    TestEpubReader reader(add("<p>See <a href='#end' style='padding: 0 12px'>Figure 4.1</a> for both.</p>"
                              "<p style='margin-top: 3000px' id='end'>The end</p>"));
    const QRect link = reader.rectOf("Figure 4.1");
    const int y = link.center().y();
    // The link has 12 pixels of padding, so the first start is on the link but before its words,
    // and the second is on its first letter. Both have to begin a selection instead of dragging
    // the link away.
    for (const int start : {link.left() - 6, link.left() + 1}) {
        for (const int end : {link.right(), reader.rectOf("for both").right()}) {
            reader.heard.events.clear();
            reader.drag({start, y}, {end, y});
            reader.awaitEvent("selected");
            EXPECT_EQ(reader.view->getSelectionText(),
                      end == link.right() ? "Figure 4.1" : "Figure 4.1 for both");
        }
    }
    // Had one of the drags been taken for a click, the page would by now have jumped to the end,
    // 3000 pixels down.
    EXPECT_TRUE(reader.shows("Figure 4.1"));

    reader.heard.events.clear();
    // A slip of 4 pixels across and 1 down between press and release still counts as a click, so
    // the link is followed and nothing is selected.
    reader.drag({link.left() + 20, y}, {link.left() + 24, y + 1});
    reader.awaitText("The end");
    EXPECT_FALSE(reader.heard.events.contains("selected"));
}

TEST_F(Marking, AHighlightIsOneBandAlongEachLine)
{
    const QString math = R"(<math xmlns="http://www.w3.org/1998/Math/MathML">%1</math>)";
    TestEpubReader reader(
        add("<p style='font-size: 20px'><b style='float: left; font-size: 70px; line-height: 60px'>T</b>ake "
            + math.arg("<mi>m</mi>") + " of H<sub>2</sub>O,<br/>or "
            + math.arg("<mfrac><mi>a</mi><mi>b</mi></mfrac>") + " of the salt.</p>"));
    // The small formula, the lowered 2 and the fraction all have boxes of different heights. They
    // must merge with the words beside them, or the count would rise above three.
    const LXHighlightToken token = highlight(reader, "T", "salt");
    EXPECT_EQ(bandsOf(reader, token), 3) << "the initial and two lines";
}

TEST_F(Marking, AHighlightKeepsTheLinesOfVerticalTextApart)
{
    TestEpubReader reader(add("<div style='writing-mode: vertical-rl; height: 200px'>"
                              + QString("潮の満ち引き").repeated(8) + "、終わり。</div>"));
    // Eight times six characters and a short ending run in lines of 200 pixels, which takes more
    // than three of them. Lines that had merged with their neighbours would give fewer bands.
    EXPECT_GT(bandsOf(reader, highlight(reader, "潮", "終わり")), 3);
}

TEST_F(Marking, ANumberUprightInAVerticalLineIsSelectedWhole)
{
    TestEpubReader reader(add("<p style='writing-mode: vertical-rl; height: 400px; font-size: 40px'>潮は"
                              "<span style='text-combine-upright: all'>12</span>月から"
                              "<span style='-epub-text-combine: horizontal'>34</span>日</p>"));
    const auto middleOf = [&](const QString& text) { return reader.rectOf(text).center(); };
    // Both ends are in the middle of a number whose two digits share the place of one letter.
    // Going by the exact point would cut the numbers apart.
    reader.drag(middleOf("12"), middleOf("34"));
    reader.awaitEvent("selected");
    EXPECT_EQ(reader.view->getSelectionText(), "12月から34");
}

TEST_F(Marking, AFormulaDoesNotScrollForTheBlanksAtItsEnd)
{
    TestEpubReader reader(add(R"(<p><math xmlns="http://www.w3.org/1998/Math/MathML"><mtable><mtr>
        <mtd><mi>a</mi></mtd><mtd><mspace width="99em"/></mtd></mtr></mtable></math></p>)"));
    // The blank of 99em is wider than the view. Equal widths mean that there is nothing to scroll
    // to, and the check for more than 0 keeps a formula that was not laid out from passing.
    EXPECT_EQ(reader.evaluate("const { scrollWidth, clientWidth } = doc.querySelector('math > span');"
                              "return scrollWidth > 0 && scrollWidth === clientWidth"),
              true);
}

TEST_F(Marking, AWideFormulaBetweenEmptyCellsIsShown)
{
    const QString sum = QString("<mi>a</mi><mo>+</mo>").repeated(12) + "<mi>b</mi>";
    TestEpubReader reader(add(R"(<table style="width: 100%"><tr><td style="width: 50%"/><td>
        <math xmlns="http://www.w3.org/1998/Math/MathML" display="block">)"
                              + sum + R"(</math></td><td style="width: 50%"/></tr></table>)"));
    // The two empty cells claim half of the table each, which leaves the middle one no width of
    // its own. The formula has to hold its place with its full width, without a scroll bar.
    EXPECT_EQ(reader.evaluate("const host = doc.querySelector('math > span');"
                              "return host.clientWidth > 100 && host.scrollWidth === host.clientWidth"),
              true);
}

TEST_F(Marking, BracketsStandAsCloseToTheirFunctionInARowOfTheirOwn)
{
    const QString math = R"(<p><math xmlns="http://www.w3.org/1998/Math/MathML">%1</math></p>)";
    const QString argument = "<mo>(</mo><mi>t</mi><mo>)</mo>";
    TestEpubReader reader(add(math.arg("<mi>f</mi>" + argument + "<mi>x</mi>")
                              + math.arg("<mi>f</mi><mrow>" + argument + "</mrow><mi>x</mi>")));
    // Both formulas have the same letters and differ only in the row around the brackets, so any
    // difference in width is a difference in spacing. The lower bound keeps two undrawn formulas
    // from counting as equal.
    EXPECT_EQ(reader.evaluate("const [plain, rowed] = [...doc.querySelectorAll('math > span')]"
                              ".map((formula) => formula.getBoundingClientRect().width);"
                              "return plain > 10 && plain === rowed"),
              true);
}

TEST_F(Marking, AFaultyFormulaShowsItsLettersAndNoMessage)
{
    const QString math = R"(<p><math xmlns="http://www.w3.org/1998/Math/MathML">%1</math></p>)";
    TestEpubReader reader(add(math.arg("if <mi>x</mi>") + math.arg("<mfrac>stray<mi>y</mi></mfrac>")));
    // A formula that could be typeset has a span, and one that could not is shown as letters.
    // Loose text directly in a formula is accepted, but in a fraction with a single part it is
    // not. The blank in "stray y" is not in the markup: it is put between the parts.
    EXPECT_EQ(reader
                  .evaluate("return [...doc.querySelectorAll('math')].map((m) => m.querySelector('span') ? "
                            "'drawn' : m.textContent).join()")
                  .toString(),
              "drawn,stray y");
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    EXPECT_TRUE(reader.view->getSelectionText().contains("if x"));
}

TEST_F(Marking, FormulasAndPowersThatDifferDoSoInTheSelectionsText)
{
    // Brackets are added where the line of text would otherwise mean something else: 1 over 2x
    // becomes 1/(2x), while a half times x becomes (1/2)x. Raised and lowered characters are used
    // where they exist, as in m² and ∑ₖⁿ, and otherwise ^ and _, as in L^∞ and x_min. A raised
    // figure is not always a power, so H₂O, 1st and a note's mark each have a case.
    const std::pair<const char*, const char*> cases[] = {
        {"<mfrac><mn>1</mn><mrow><mn>2</mn><mi>x</mi></mrow></mfrac>", "1/(2x)"},
        {"<mfrac><mn>1</mn><mn>2</mn></mfrac><mi>x</mi>", "(1/2)x"},
        {"<mi>x</mi><mtext>=</mtext><mfrac><mn>1</mn><mn>2</mn></mfrac><mi>.</mi>", "x = 1/2."},
        {"<mfrac><mn>1</mn><mi>x</mi></mfrac><mtext>, where </mtext><mi>x</mi>", "1/x, where x"},
        {"<mi>y</mi><mo>:</mo><mo>=</mo><msub><mrow><mfrac><mi>a</mi><mi>b</mi></mfrac><mo>|</mo></mrow>"
         "<mn>0</mn></msub>",
         "y := a/b|₀"},
        {"<mn>2</mn><mfrac><mn>1</mn><mn>2</mn></mfrac>", "2 1/2"},
        {"<mfrac><mrow><mi>a</mi><mo>+</mo><mi>b</mi></mrow><msup><mi>m</mi><mn>2</mn></msup></mfrac>",
         "(a + b)/m²"},
        {"<mfrac><mrow><mi>d</mi><mi>y</mi></mrow><mrow><mi>d</mi><mi>t</mi></mrow></mfrac>", "dy/dt"},
        {"<msup><mi>e</mi><mrow><mn>2</mn><mi>x</mi></mrow></msup>", "e^(2x)"},
        {"<msup><mi>e</mi><mi mathvariant='italic'>iπ</mi></msup>", "e^(iπ)"},
        {"<msup><mi>L</mi><mi>∞</mi></msup>", "L^∞"},
        {"<msub><mi>x</mi><mi mathvariant='italic'>min</mi></msub>", "x_min"},
        {"<msup><mi>e</mi><mn>2</mn></msup><mi>x</mi>", "e²x"},
        {"<msup><mi>e</mi><mi>x</mi></msup><mi>y</mi>", "e^x y"},
        {"<msqrt><mi>x</mi><mi>y</mi></msqrt>", "√(xy)"},
        {"<msqrt><mi>x</mi></msqrt><mi>y</mi>", "(√x)y"},
        {"<mroot><mi>x</mi><mi>n</mi></mroot>", "ⁿ√x"},
        {"<msup><mtext>W/m</mtext><mn>2</mn></msup>", "W/m²"},
        {"<mo>(</mo><mfrac linethickness='0'><mi>n</mi><mi>k</mi></mfrac><mo>)</mo>", "(n choose k)"},
        {"<mo>(</mo><mfrac><mi>n</mi><mi>k</mi></mfrac><mo>)</mo>", "(n/k)"},
        {"<mfrac><mrow><mi>P</mi><mo>(</mo><mi>A</mi><mo>|</mo><mi>B</mi><mo>)</mo><mo>+</mo><mn>1</mn>"
         "</mrow><mn>2</mn></mfrac>",
         "(P(A|B) + 1)/2"},
        {"<mi>sin</mi><mo>&#x2061;</mo><mi>x</mi>", "sin x"},
        {"<mi>y</mi><mo>=</mo><mo>−</mo><mo>ln</mo><mfrac><mi>a</mi><mi>b</mi></mfrac>", "y = −ln(a/b)"},
        {"<munder><mover><mo>⇌</mo><mi>x</mi></mover><mn>2</mn></munder><mi>B</mi>", "⇌₂^x B"},
        {"<mover><mi>x</mi><mo>¯</mo></mover>", "x\u0304"},
        {"<mover><mo>Var</mo><mo>&#x302;</mo></mover><mo>(</mo><mi>b</mi><mo>)</mo>", "Va\u0302r(b)"},
        {"<mover><mrow><mi>a</mi><mi>b</mi></mrow><mo>¯</mo></mover>", "(ab)\u0304"},
        {"<mo>ln</mo><mi>M</mi><msub><mi>W</mi><mrow><mi>i</mi><mi>t</mi></mrow></msub>", "ln MW_(it)"},
        {"<mtable><mtr><mtd><mi>a</mi></mtd><mtd><mo>=</mo><mi>b</mi><mo>,</mo></mtd></mtr>"
         "<mtr><mtd><mi>c</mi></mtd><mtd><mo>=</mo><mi>d</mi></mtd></mtr></mtable>",
         "a = b, c = d"},
        {"<munderover><mo>∑</mo><mi>k</mi><mi>n</mi></munderover><msub><mi>x</mi><mi>k</mi></msub>",
         "∑ₖⁿ xₖ"},
        {"<msqrt><mfrac><mn>1</mn><mi>N</mi></mfrac><munder><mo>∑</mo><mi>k</mi></munder><mi>x</mi></msqrt>",
         "√((1/N)∑ₖ x)"},
        {"<mfrac><mn>1</mn><mi>h</mi></mfrac><munder><mo>lim</mo><mi>h</mi></munder><mi>f</mi>",
         "(1/h) limₕ f"},
        {"<msubsup><mrow><mi>S</mi><mi>O</mi></mrow><mn>4</mn><mrow><mn>2</mn><mo>−</mo></mrow></msubsup>",
         "SO₄²⁻"},
        {"<mi>x</mi><mo>∈</mo><mi mathvariant='double-struck'>R</mi>", "x ∈ ℝ"},
        {"<mmultiscripts><mi>U</mi><mprescripts/><mn>92</mn><mn>235</mn></mmultiscripts>", "²³⁵₉₂U"},
        {"<mfenced open='[' close=']'><mtable><mtr><mtd><mn>1</mn></mtd><mtd><mn>2</mn></mtd></mtr>"
         "<mtr><mtd><mn>3</mn></mtd><mtd><mn>4</mn></mtd></mtr></mtable></mfenced>",
         "[1 2; 3 4]"},
        {"10<sup>23</sup>", "10²³"},
        {"10<sup>−<i>n</i></sup>", "10⁻ⁿ"},
        {"10<sup>–3</sup> m, SO<sub>4</sub><sup>2–</sup>, the tide.<sup>5–7</sup>",
         "10⁻³ m, SO₄²⁻, the tide.⁵–⁷"},
        {"at 37<sup>o</sup>C or 37 C<sup>o</sup>", "at 37°C or 37 C°"},
        {"H<sub>2</sub>O, Na<sup>+</sup>, Cl<sup>-</sup>", "H₂O, Na⁺, Cl⁻"},
        {"<sup>235</sup><sub>92</sub>U", "²³⁵₉₂U"},
        {"e<sup><i>rt</i></sup>", "e^(rt)"},
        {"(AB)<sup>⊤</sup> = e<sup><i>r</i></sup><i>t</i>", "(AB)^⊤ = e^r t"},
        {"e<sup>x<sup>2</sup></sup>", "e^(x²)"},
        {"2<sup>ℵ<sub>0</sub></sup>", "2^(ℵ₀)"},
        {"m<span style='vertical-align: 30%; font-size: 60%'>3</span>", "m³"},
        {"the 1<sup>st</sup> tide.<sup>3, 4 </sup>So", "the 1st tide.³, ⁴ So"},
        {"£30,000<a href='#n' style='vertical-align: super'>3124</a> a year", "£30,000³¹²⁴ a year"},
        {"the moon.<a role='doc-backlink' href='#n'>↩︎</a>", "the moon."},
        {"in 1832<i style='position: relative; top: -0.4em; font-size: 70%'>7</i>", "in 1832⁷"},
        {"type <code style='vertical-align: 1px; font-size: 85%'>ls</code>", "type ls"},
    };
    QString body;
    QStringList expected;
    for (const auto& [markup, text] : cases) {
        // Markup that begins with <m is wrapped in a formula and the rest is taken as ordinary
        // text. A new case has to keep to this: a formula must start with one of its own elements,
        // and other markup must not start with an element in m.
        const bool isMath = QByteArrayView(markup).startsWith("<m");
        const QString paragraph =
            isMath ? R"(<p><math xmlns="http://www.w3.org/1998/Math/MathML">%1</math></p>)" : "<p>%1</p>";
        body += paragraph.arg(markup);
        expected << text;
    }
    TestEpubReader reader(add(body));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    // The first line is the chapter's heading and is skipped. After it each case stands for
    // exactly one line, so an expected text must not contain a line break.
    EXPECT_EQ(reader.view->getSelectionText().split('\n').mid(1), expected);
}

TEST_F(Marking, WhatIsCopiedIsAlsoFoundAndReadOut)
{
    const QString initial = "<span style='float: left; font-size: 3em'>%1</span>";
    // A fraction made by styles alone: a block with a line under it stands over the second part.
    // It must be read like a typeset one, with brackets around a sum, and behind a whole number
    // with a blank, so that 1 and a half does not become 11/2.
    const QString fraction = "<b style='display: inline-block; vertical-align: -.5em; font-size: 80%'> "
                             "<i style='display: block; border-bottom: 1px solid'>%1</i> <i>%2</i></b>";
    // What counts is how the text looks and what surrounds it, not only its markup. A floated
    // initial joins its word, but a floated "bar" in front of "a bank" stays apart. Page numbers
    // vanish even within a word, so that "peo" and "ple" meet again. A raised r is a leaf's side
    // in "17r–18v", but a power in a lone "2^r".
    const std::pair<QString, QString> cases[] = {
        {initial.arg("O") + "nce upon a time", "Once upon a time"},
        {"“" + initial.arg("W") + "hat is it?”", "“What is it?”"},
        {initial.arg("“I") + "t is late”", "“It is late”"},
        {"Over.</p><div style='float: left'>O</div>\n<p>nce more, and</p><div style='float: "
         "left'>A</div><p>wolf",
         "Over.\nOnce more, and\nA\nwolf"},
        {"Numbers<b style='float: right'>margin note</b>in the text", "Numbers in the text\nmargin note"},
        {"A <aside>term</aside> word <i style='position: absolute; right: 0'>cf. <b>12</b></i>here",
         "A word here\nterm\ncf. 12"},
        {"<b style='float: left'>Ann:</b> Good morning", "Ann: Good morning"},
        {"<b style='float: left'>bar</b>a bank of sand", "bar a bank of sand"},
        {"and look to see how far<i style='float: right'>5</i>", "and look to see how far 5"},
        {"The right <i class='pagenum' style='position: absolute; right: 0'>[Pg 213]</i>of the peo"
         "<i class='pagenum' style='position: absolute; right: 0'>[Pg 214]</i>ple",
         "The right of the people"},
        {"The ship<b><i class='pagenum' style='position: absolute; right: 0'>[13]</i></b>wright came "
         "<b><i class='pagenum' style='position: absolute; right: 0'>\u200B</i></b>ho"
         "<b><i class='pagenum' style='position: absolute; right: 0'>\u200B</i></b>me",
         "The shipwright came home"},
        {"one <i epub:type='pagebreak'>7</i><b>two</b>", "one two"},
        {"<label style='float: right'><a href='#o7'>7</a></label><i id='o7'>A numbered paragraph</i>",
         "A numbered paragraph"},
        {"<span style='display: inline-block; width: 2em'>(a)</span>first part", "(a) first part"},
        {"<b style='display: inline-block; width: 2em'>1.</b>Hanging number", "1. Hanging number"},
        {"<span style='display: inline-block; width: 45%'>A friction</span>"
         "<span style='display: inline-block; width: 45%'>B weight</span>",
         "A friction B weight"},
        {"<b>15</b>Now is the hour", "15 Now is the hour"},
        {"the sky <b>2</b>and the sea <b>3</b>“Is it 3D, on the <b>3</b>D or <b>4</b>th day?”",
         "the sky 2 and the sea 3 “Is it 3D, on the 3D or 4th day?”"},
        {"<b>2</b>Na + Cl<sub>2</sub>", "2Na + Cl₂"},
        {"He said <q>wait, <q>she</q> said</q> and <b style='visibility: hidden'>un</b>seen",
         "He said “wait, ‘she’ said” and seen"},
        {"In 10<sup>23</sup>, x<sup>k</sup>, 2<sup>bit depth</sup> and e<sup>−rt</sup> of CO<sub>2</sub>",
         "In 10²³, x^k, 2^(bit depth) and e^(−rt) of CO₂"},
        {"x<sub>1,2</sub> of F<sup>*2</sup> and F<sup>*n</sup>, by Lee<sup>∗2</sup>",
         "x_(1,2) of F^(*2) and F^(*n), by Lee∗2"},
        {"t<sub>½</sub> of HbA<sub>1c</sub> in R<sub>2c</sub>", "t½ of HbA1c in R_(2c)"},
        {"the 1<sup>st</sup> tide.<sup>3</sup> So<sup>[a]</sup> 海<sup>＊1</sup>, ज्वार<sup>५</sup> or the "
         "moon<sup>→ p. 14</sup>",
         "the 1st tide.³ So[a] 海＊1, ज्वार५ or the moon→ p. 14"},
        {"M<sup>r</sup> Darcy, Tho<sup>s</sup> Gray and M<sup>rs</sup> Hall in the XVII<b><sup>th</sup></b> "
         "century: 2<sup>a</sup> edición, 2<sup>a</sup>·3, M<sup>r</sup>",
         "Mr Darcy, Thos Gray and Mrs Hall in the XVIIth century: 2ª edición, 2^a·3, M^r"},
        {"the n<sup>th</sup> term in L<sup>A</sup>T<sub>E</sub>X", "the nth term in LATEX"},
        {"fol. 17<sup>r</sup>–18<sup>v</sup> of 2<sup>r</sup>", "fol. 17r–18v of 2^r"},
        {"<b style='display: flex'><i>der Hund</i><i>the dog</i></b>", "der Hund the dog"},
        {"<canvas>A cell</canvas> and <video><i>No film here</i></video>its core", "A cell and its core"},
        {"<epub:switch><epub:case required-namespace='http://www.w3.org/1998/Math/MathML'>"
         "<math xmlns='http://www.w3.org/1998/Math/MathML'><mi>x</mi></math></epub:case>"
         "<epub:default>the letter x</epub:default></epub:switch> is small",
         "x is small"},
        {"10<span class='superscript' style='vertical-align: super; font-size: 60%'>−9</span> m", "10⁻⁹ m"},
        {"6 × 10<i style='vertical-align: 4pt; font-size: 7pt'>23</i> of H<i style='vertical-align: -.2em; "
         "font-size: smaller'>2</i>O, 5 m<i style='vertical-align: top; font-size: 70%'>2</i> of x<i "
         "style='vertical-align: 1px; font-size: 85%'>3</i>",
         "6 × 10²³ of H₂O, 5 m² of x3"},
        {"<b style='float: left'>A</b>Paris <b style='margin-right: .5em'>B</b>Rome", "A Paris B Rome"},
        {"<b>bar</b><i style='margin: 0 .5em'>/bɑː/</i>noun", "bar /bɑː/ noun"},
        {"<label>Rome</label><input type='radio'/><label>Paris</label>", "Rome Paris"},
        {"<b style='display: inline-flex; flex-direction: column; align-items: center'><i>distance</i>"
         "<i style='position: absolute; clip: rect(0, 0, 0, 0)'>/</i><i style='border-top: 1px "
         "solid'>time</i></b>",
         "distance/time"},
        {"2<b><sup>1</sup>/<sub>2</sub></b> cups, <sup>3</sup>⁄<sub>4</sub> pint", "2 1/2 cups, 3⁄4 pint"},
        {"the mean " + fraction.arg("a + b", "2n") + ", x<sup>2</sup>" + fraction.arg("a", "b")
             + fraction.arg("c", "d") + " and 1" + fraction.arg("1", "2") + " cups",
         "the mean (a + b)/(2n), x²(a/b)(c/d) and 1 1/2 cups"},
    };
    QString body;
    QStringList expected{"One"};
    for (const auto& [markup, text] : cases) {
        // Clearing the floats keeps one case from running beside the next. The language settles
        // the quotation marks that the page puts around a quotation, “ ” outside and ‘ ’ inside.
        body += "<p lang='en' style='clear: both'>" + markup + "</p>";
        expected << text.split('\n');
    }
    TestEpubReader reader(add(body));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    EXPECT_EQ(reader.view->getSelectionText().split('\n'), expected);

    // The same lines must come from three sources: the page's selection, the passages that are
    // searched and the text that is read out. If one of them parted or joined words differently, a
    // search for copied words could fail.
    const auto title = reader.view->book()->content()->publication();
    QStringList found;
    for (const formats::Passage& passage : title->readSection(0).passages)
        found << passage.text;
    EXPECT_EQ(found, expected);
    EXPECT_EQ(title->readText(0).text().split('\n'), expected);

    // The floated note stands between these words in the markup. A selection across it leaves it
    // out, but it can still be selected by itself.
    reader.select("Numbers", "in the text");
    EXPECT_EQ(reader.view->getSelectionText(), "Numbers in the text");
    reader.select("margin note");
    EXPECT_EQ(reader.view->getSelectionText(), "margin note");
}

TEST_F(Marking, AListIsKeptAndFoundWithTheNumbersThatThePageShows)
{
    const QString body =
        R"(<ol><li><p>Fill it.</p><p>Slowly.</p><ol style="list-style-type: lower-alpha"><li>Stir</li><li value="4"> <i>Wait</i></li></ol></li></ol>
        <ol start="9" type="I"><li>Nine</li><li><sup>3</sup>He</li></ol><ol reversed=""><li>Two</li><li>One</li></ol>
        <ul><li>Salt</li></ul><ol style="list-style: none"><li>Verse</li></ol>)";
    // The numbers follow the list's attributes: the value 4 in a list of letters gives d, a start
    // of 9 in Roman numerals gives IX and then X, and a reversed list of two counts 2, 1. Only the
    // first paragraph of an item has the number, and lists with bullets or without a style have
    // none here.
    const QStringList expected{"One",    "1. Fill it.", "Slowly.", "a. Stir", "d. Wait", "IX. Nine",
                               "X. ³He", "2. Two",      "1. One",  "Salt",    "Verse"};
    TestEpubReader reader(add(body));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    EXPECT_EQ(reader.view->getSelectionText().split('\n'), expected);
    reader.select("Nine");
    EXPECT_EQ(reader.view->getSelectionText(), "Nine") << "who takes one item wants its words";
    // This selection starts before the nested item and runs into it, so the item's letter comes
    // along, unlike with "Nine" alone above.
    reader.select("low", "Stir");
    EXPECT_EQ(reader.view->getSelectionText(), "lowly.\na. Stir");

    QStringList found;
    for (const auto& passage : reader.view->book()->content()->publication()->readSection(0).passages)
        found << passage.text;
    EXPECT_EQ(found, expected);
}

TEST_F(Marking, WhatStylesCountAndPutBeforeABlockIsKeptFoundAndSaid)
{
    // The counters are set so that simple counting would go wrong. The part starts at 1 and the
    // heading makes it 2, hence "II.1" with the sub-counter set back. The figures start at -1 and
    // rise by 2, which gives 1. The hidden exercise is not counted, so the next is number 2, in a
    // section that sets the part to 9.
    const QByteArray markup = R"(<html><head><title/><style>
        .steps > li:before { content: "" counter(step, lower-latin) ") " } .steps > li { counter-increment: step }
        .steps.start { counter-reset: step 0 } ol { list-style-type: none } .hidden { display: none }
        body { counter-reset: part 1 task fig -1 } h2 { counter-increment: part; counter-reset: sub }
        h3 { counter-increment: sub } h3::before { content: counter(part, upper-roman) "." counter(sub) }
        .task { counter-increment: task } .task::before { content: "Exercise " counter(part) "." counter(task) }
        .law { counter-reset: law } .law > li::before { counter-increment: law; content: counters(law, ".") }
        figcaption { counter-increment: fig 2 } figcaption::before { content: 'Figure ' counter(fig) ': ' }
        p:not(.x) { counter-increment: some } p:not(.y) { counter-increment: other } p::before { content: counter(some) } .tick::before { content: "✓" }
        </style></head><body>
        <ol class="steps start"><li>Pour</li><li>Stir</li></ol><ol class="steps" start="3"><li>Rinse</li></ol>
        <h2>Area</h2><h3>Circles</h3><div class="task"><i>Draw</i> one.</div><div class="task hidden">No</div>
        <section style="counter-reset: part 9"><div class="task"><p>Why?</p></div></section>
        <ol class="law"><li>Law<ol class="law"><li>Clause</li></ol></li></ol>
        <figure><img src="tides.png" alt=""/><figcaption>Tides</figcaption></figure><div class="tick">Done</div></body></html>)";
    const BookPtr book = engine.addDownloadedTitle("steps", EpubBuilder().document("steps.xhtml", markup));
    TestEpubReader reader(book);
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    // "c)" goes on from the first list, because the second does not reset the counter, and its
    // start attribute has no say. The tick in front of "Done" is a mere sign and is left out.
    const QStringList expected{"a) Pour",
                               "b) Stir",
                               "c) Rinse",
                               "Area",
                               "II.1 Circles",
                               "Exercise 2.1 Draw one.",
                               "Exercise 9.2 Why?",
                               "1 Law",
                               "1.1 Clause",
                               "Figure 1: Tides",
                               "Done"};
    EXPECT_EQ(reader.view->getSelectionText().split('\n'), expected);
    const auto title = book->content()->publication();
    QStringList found;
    for (const auto& passage : title->readSection(0).passages)
        found << passage.text;
    EXPECT_EQ(found, expected);
    EXPECT_EQ(title->readSection(0).figures.front().captionTitle, "Figure 1:");
    const formats::SectionText text = title->readText(0);
    QStringList said;
    // The spoken text keeps a block's marker apart from its words. Bullets are taken off before
    // the two are joined, since the selection does not have them either.
    for (const auto& block : text.blocks())
        said << QString(block.marker).remove("• ") + text.textOf(block);
    EXPECT_EQ(said, expected);

    // From "Draw" to "one." is the whole block, so the number that styles put before it is kept.
    reader.select("Draw", "one.");
    EXPECT_EQ(reader.view->getSelectionText(), "Exercise 2.1 Draw one.");
    reader.select("Draw");
    EXPECT_EQ(reader.view->getSelectionText(), "Draw") << "who takes a part wants its words";
}

TEST_F(Marking, AnEmptyLineIsKeptBetweenStanzasButNotBetweenParagraphs)
{
    const QString stanzas = "Salt tide\nrises\n\nand falls\nagain";
    // The same poem is written in four ways: with a doubled break, with an empty paragraph
    // between, with a paragraph for each stanza, and with groups that a margin sets apart. Each
    // has to give one empty line. The fifth looks alike in its markup, but its lines are
    // paragraphs, so no empty line may appear.
    for (const auto& [body, text] :
         {std::pair(QString("<p>Salt tide<br/>rises<br/>\n<br/>and falls<br/>again<br/></p>"), stanzas),
          {"<p>Salt tide<br/>rises</p><p><br/></p><p>and falls<br/>again</p>", stanzas},
          {"<p>Salt tide<br/>rises</p> <p>and falls<br/>again</p>", stanzas},
          {"<style>.group { margin-top: 1em }</style>"
           "<div class='group'><div>Salt tide</div><div>rises</div></div>"
           "<div class='group'><div>and falls</div><div>again</div></div>",
           stanzas},
          {"<div><p>Salt tide</p><p>rises<br/></p></div><div><p>and falls</p><p>again</p></div>",
           "Salt tide\nrises\nand falls\nagain"}}) {
        // Each body needs a title of its own, and its hash serves as the name.
        TestEpubReader reader(
            engine.addDownloadedTitle(QString::number(qHash(body)), EpubBuilder().chapter("One", body)));
        reader.select("Salt", "again");
        EXPECT_EQ(reader.view->getSelectionText(), text) << body.toStdString();
    }
}

TEST_F(Marking, WordsThatAreAllPlacedAreKeptInTheirLines)
{
    const auto place = [](const QString& text, int x, int y) {
        return QString("<span style='position: absolute; left: %1px; top: %2px'>%3</span>")
            .arg(x)
            .arg(y)
            .arg(text);
    };
    // Each letter is 12 pixels wide.
    const auto words = [&](int y) {
        // "By" begins at 10 and ends at 34, and the year begins at 44, so the gap of 10 is read as
        // a blank. The year ends at 92, just where the "s" begins, and that ends at 104, where
        // "ea" begins, so these are joined without a blank.
        return place("By", 10, y) + place("1984", 44, y) + place("s", 92, y) + place("ea ", 104, y)
               + place("walls", 10, y + 30);
    };
    const QString body = "<div style='font: 20px monospace'>" + words(10) + "<p>" + words(70) + "</p><p>"
                         + place("rose.", 10, 130) + "</p></div>";
    TestEpubReader reader(engine.addDownloadedTitle(
        "placed",
        EpubBuilder()
            .metadata("<meta property='rendition:layout'>pre-paginated</meta>")
            .document("page.xhtml", xhtml(body, "<meta name='viewport' content='width=600, height=800'/>"))));
    reader.select("By", "rose.");
    // Placed words directly in the block are parted into lines by their height. The same words
    // within a paragraph stay in one line, as the paragraph already says that they belong
    // together.
    EXPECT_EQ(reader.view->getSelectionText(), "By 1984sea\nwalls\nBy 1984sea walls\nrose.");
}

TEST_F(Marking, APageThatIsThePictureOfOneCanBeMarkedAndFound)
{
    const QString run = "<text font-size='20'><tspan x='%1' y='%2'>%3</tspan></text>\n";
    // The seven characters of "High ti" are 12 pixels wide each, so from 12 they reach 96, where
    // "de" begins, and the two runs make one word. The last run closes its span and opens a second
    // one lower down within the same text, so "and" and "low" stay in one line with a blank
    // between.
    const QString picture =
        "<svg xmlns='http://www.w3.org/2000/svg' width='600' height='800'><rect width='600' height='9'/>"
        "<g font-family='monospace'>"
        + run.arg(12).arg(40).arg("High ti") + run.arg(96).arg(40).arg("de")
        + run.arg(12).arg(70).arg("and</tspan><tspan x='12' y='100'>low") + "</g></svg>";
    TestEpubReader reader(engine.addDownloadedTitle(
        "pictured",
        EpubBuilder()
            .metadata("<meta property='rendition:layout'>pre-paginated</meta>")
            .resource("page.svg", picture.toUtf8())
            .document("page.xhtml", xhtml("<p><img src='page.svg'/></p>",
                                          "<meta name='viewport' content='width=600, height=800'/>"))));
    reader.select("High", "low");
    EXPECT_EQ(reader.heard.events.last(), "selected");
    EXPECT_EQ(reader.view->getSelectionText(), "High tide\nand low");
    // The words are in the picture's file and not in the page that shows it, so finding them in
    // the title's text shows that the picture is read as well.
    EXPECT_TRUE(reader.view->book()->content()->publication()->readText(0).text().contains("and low"));
}

TEST_F(Marking, LinesToWriteOnAreKept)
{
    TestEpubReader reader(
        add("<p>She <u><span>&#160; &#160;</span></u> here.&#160;&#160;&#160;&#160;Why?</p>"
            "<p>I am <span style='text-decoration: underline'>&#160;&#160;&#160;&#160;</span></p>"
            "<style>.gap { display: inline-block; width: 5em; border-bottom: 1px solid }</style>"
            "<p>The <span class='gap'></span> pulls the <span class='gap'>&#160;</span>.</p>"));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    // Underlined blanks give an underscore for each character, here three and then four. A box
    // that has just a line beneath it gives three, whether it is empty or holds one blank. The
    // four blanks before "Why?" have no line, so they become a tab.
    EXPECT_EQ(reader.view->getSelectionText(), "One\nShe ___ here.\tWhy?\nI am ____\nThe ___ pulls the ___.");
}

TEST_F(Marking, SignsAreKeptThatOnlyStylesPutThere)
{
    TestEpubReader reader(add(R"(<style>.note::before { content: "[" } .note::after { content: "]" }
        .tip::before { content: "Tip: " }</style><p>See it <a class="note" href="#n">1</a> <b class="tip">now</b></p>)"));
    reader.select("See", "now");
    // The brackets around the 1 are kept, since they part it from the text, while the words "Tip:
    // " that another style adds are left out.
    EXPECT_EQ(reader.view->getSelectionText(), "See it [1] now");
}

TEST_F(Marking, AProgramIsKeptWithItsIndentsAndEmptyLines)
{
    const QString program = "def tide(x):\n    if x:\n\n        return x\n    return 0";
    QString coloured = program;
    for (const QString word : {"def", "if", "return"})
        coloured.replace(word, "<b>" + word + "</b>");
    QString numbered = "<i class='linenos'>1</i>" + coloured;
    // The search starts at the last insertion and steps past each line break. At the end indexOf
    // gives -1, which becomes 0 and stops the loop. The first line got its number beforehand, so
    // with five lines the numbers 2 to 5 are added here.
    for (int line = 2, at = 0; (at = int(numbered.indexOf('\n', at)) + 1) > 0; ++line)
        numbered.insert(at, QString("<i class='linenos'>%1</i>").arg(line));
    // Some listings have their white space in elements of its own.
    coloured.replace("    ", "<i>    </i>");
    TestEpubReader reader(add("<p>Run</p><pre>" + program + "\n</pre><p>or</p><pre>" + coloured
                              + "\n</pre><p>or</p><pre>" + numbered
                              + "\n</pre><p>or</p><div style='white-space: pre-wrap'>" + coloured
                              + "</div><p>or</p><p style='white-space: pre-line'>a  <b>b</b>\n\n c</p>"));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    // All four listings must come out as the same plain program, without colours, line numbers or
    // extra blanks. In the last paragraph breaks count but runs of blanks do not, so two blanks
    // become one and the one before the c goes.
    EXPECT_EQ(reader.view->getSelectionText().toStdString(),
              QStringList({"One\nRun", program, "or", program, "or", program, "or", program, "or\na b\n\nc"})
                  .join('\n')
                  .toStdString());
}

TEST_F(Marking, SomeLinesOfAProgramKeepTheFirstOnesIndent)
{
    TestEpubReader reader(add(
        "<pre><b>def</b> tide(x):\n    <b>if</b> x:\n        <b>return</b> x + 1\n</pre>"
        "<pre>while y:\n<i class='linenos'> 9</i>    ebb(y)\n<i class='linenos'>10</i>    wait()\n</pre>"));
    const LXHighlightToken lines = highlight(reader, "if", "+ 1");
    // The selection starts at "if", behind four blanks. As it goes on to a second line, those
    // blanks are put back, or the lines would no longer be indented against each other.
    EXPECT_EQ(reader.view->book()->highlights().getSelectionText(lines), "    if x:\n        return x + 1");
    EXPECT_EQ(bandsOf(reader, lines), 2);
    // Within a single line there is nothing to align, so no indent is added.
    reader.select("x:");
    EXPECT_EQ(reader.view->getSelectionText(), "x:");
    // The line numbers stand between the break and the indent. They are dropped, but the blanks
    // behind them have to stay.
    reader.select("ebb", "wait()");
    EXPECT_EQ(reader.view->getSelectionText(), "    ebb(y)\n    wait()");
}

TEST_F(Marking, WordsAreKeptWithoutTheirReadings)
{
    TestEpubReader reader(add("<p>この<ruby>書<rp>(</rp><rt>しょ</rt><rp>)</rp>生<rt>せい</rt></ruby>は"
                              "<ruby><rb>猫</rb><rtc><rt>ねこ</rt></rtc></ruby>を</p>"));
    // The two words have their readings marked up differently, with and without brackets and with
    // or without an element around the base. Neither reading may get between the letters, nor may
    // the brackets.
    reader.select("この", "を");
    EXPECT_EQ(reader.view->getSelectionText(), "この書生は猫を");
    // A reading that is selected by itself is still given, as there is no word with it that it
    // would repeat.
    reader.select("しょ");
    EXPECT_EQ(reader.view->getSelectionText(), "しょ");
}

TEST_F(Marking, ADragKeepsToItsWordsBesideWideReadings)
{
    TestEpubReader reader(add("<p>雨が降り、<ruby>傘<rt>かさたて</rt></ruby>を<i>持って</i>出た。</p>"
                              "<p>満潮は二度<ruby>来<rt>く</rt></ruby>る。<br/>干潮も。</p>"));
    const auto selected = [&](const QPoint& from, const QPoint& to) {
        reader.heard.events.clear();
        reader.drag(from, to);
        reader.awaitEvent("selected");
        return reader.view->getSelectionText();
    };
    // Four letters of reading stand over a single one, so the pair is wider than the word and
    // leaves blank space on both sides of it. The drags below begin or end in that space.
    const QRect word = reader.rectOf("傘");
    const QRect reading = reader.rectOf("かさたて");
    const int y = word.center().y();
    const QPoint end(reader.rectOf("持って").right(), y);
    EXPECT_EQ(selected({word.left() - 5, y}, end), "傘を持って");
    EXPECT_EQ(selected({word.left() - 5, y}, {word.right() + 5, y}), "傘");
    EXPECT_EQ(selected({word.left() + 2, word.bottom() + 3}, end), "傘を持って");
    // A press on the reading is ambiguous, and where the drag ends decides: in the line of words
    // it means the words, on the reading itself it means the reading.
    const QPoint above(reading.left() + 1, reading.center().y());
    EXPECT_EQ(selected(above, end), "傘を持って");
    EXPECT_EQ(selected(above, {reading.right() - 1, above.y()}), "かさたて");

    const QRect shortLine = reader.rectOf("干潮も。");
    // This point is beyond the end of the short line and right under the word with a reading in
    // the line above. The drag must stay in its own line instead of jumping up.
    const QPoint pastItsEnd(reader.rectOf("来").center().x(), shortLine.center().y());
    EXPECT_EQ(selected({shortLine.left() + 1, pastItsEnd.y()}, pastItsEnd), "干潮も。");
}

TEST_F(Marking, ADragBesideReadingsBeginsWhereItWasPressedThoughThePageHasScrolledSince)
{
    TestEpubReader reader(add("<p><ruby>雨<rt>あめ</rt></ruby>が降り</p><p>傘を</p><p>持って</p>"
                              "<p style='height: 2000px'>出た。</p>"));
    const QRect start = reader.rectOf("が降り");
    const QPoint pressed(start.left() + 1, start.center().y());
    QTest::mousePress(reader.windowHandle(), Qt::LeftButton, {}, pressed);
    QTest::mouseMove(reader.windowHandle(), pressed + QPoint(start.width() / 2, 0));
    EXPECT_TRUE(
        waitUntil([&] { return !reader.evaluate("return `${doc.getSelection()}`").toString().isEmpty(); }));
    // The page moves by 60 pixels while the button is held, so the point that was pressed now lies
    // over other text. The selection has to keep the text that was there when the button went
    // down.
    reader.evaluate("doc.scrollingElement.scrollTop = 60");
    // This place has to be read after the scrolling, as the earlier layout no longer matches the
    // window.
    const QRect end = reader.rectOf("持って");
    QTest::mouseMove(reader.windowHandle(), end.center());
    QTest::mouseMove(reader.windowHandle(), {end.right(), end.center().y()});
    QTest::mouseRelease(reader.windowHandle(), Qt::LeftButton, {}, {end.right(), end.center().y()});
    reader.awaitEvent("selected");
    EXPECT_EQ(reader.view->getSelectionText(), "が降り\n傘を\n持って");
}

TEST_F(Marking, AQuickDragEndsAtTheLineWhereItIsLetGoAlsoOutsideTheView)
{
    TestEpubReader reader(add("<p>Salt<br/>and fresh<br/>water meet<br/>in the river</p>"
                              "<p style='height: 2000px'></p>"));
    const QPoint start = reader.rectOf("Salt").center() - QPoint(reader.rectOf("Salt").width() / 2 - 1, 0);
    const int y = reader.rectOf("water").center().y();
    const int scrollBar = reader.width() - 5, beside = reader.width() + 200;
    // The drags end over the scroll bar, 200 pixels to the right of the window and 200 to the left
    // of it, all at the height of the third line. On the right the line is taken whole. On the
    // left the end comes before its first letter, so the selection stops with the line above.
    for (const auto& [end, text] : {std::tuple(QPoint(scrollBar, y), "Salt\nand fresh\nwater meet"),
                                    {QPoint(beside, y), "Salt\nand fresh\nwater meet"},
                                    {QPoint(-200, y), "Salt\nand fresh"}}) {
        reader.heard.events.clear();
        QTest::mousePress(reader.windowHandle(), Qt::LeftButton, {}, start);
        // A short move and a look at the page make sure that the drag has begun. After that there
        // is one move to the end and an immediate release, with no time for further moves to
        // correct the selection.
        QTest::mouseMove(reader.windowHandle(), start + QPoint(20, 0));
        EXPECT_TRUE(
            waitUntil([&] { return reader.evaluate("return !doc.getSelection().isCollapsed").toBool(); }));
        QTest::mouseMove(reader.windowHandle(), end);
        QTest::mouseRelease(reader.windowHandle(), Qt::LeftButton, {}, end);
        reader.awaitEvent("selected");
        EXPECT_EQ(reader.view->getSelectionText(), text) << end.x();
    }
}

TEST_F(Marking, ADragFromAPictureScrollsOnWhileItIsHeldPastTheEdge)
{
    TestEpubReader reader(add(R"(<img src="leaf.png" alt=""/>Leaf<p style="height: 3000px">Stem</p>)"));
    const QRect word = reader.rectOf("Leaf");
    // This point is on the picture, which stands in the line before the word. Without special
    // care, a browser takes a drag that starts there as dragging the picture itself.
    QTest::mousePress(reader.windowHandle(), Qt::LeftButton, {}, word.topLeft() - QPoint(20, 20));
    QTest::mouseMove(reader.windowHandle(), word.center());
    QTest::mouseMove(reader.windowHandle(), {word.x(), reader.height() + 50});
    // The pointer now rests 50 pixels below the window and is not moved again, so any further
    // scrolling has to come from the held button alone.
    EXPECT_TRUE(waitUntil(
        [&] { return reader.evaluate("return frames[0].contentWindow.scrollY").toDouble() > 300; }));
    QTest::mouseRelease(reader.windowHandle(), Qt::LeftButton);
}

TEST_F(Marking, AnUnsteadyClickWithShiftKeepsWhatWasSelectedBefore)
{
    TestEpubReader reader(add("<p>Salt and fresh water meet here.</p>"));
    reader.select("and");
    const QPoint end = reader.rectOf("meet").center();
    // Shift keeps the start of the old selection. The small moves before the release could be
    // taken for a new drag from "meet", which would lose the words from "and" on.
    QTest::mousePress(reader.windowHandle(), Qt::LeftButton, Qt::ShiftModifier, end - QPoint(10, 0));
    for (const QPoint& point : {end, QPoint(reader.rectOf("meet").right(), end.y())})
        QTest::mouseMove(reader.windowHandle(), point);
    QTest::mouseRelease(reader.windowHandle(), Qt::LeftButton, Qt::ShiftModifier,
                        {reader.rectOf("meet").right(), end.y()});
    EXPECT_TRUE(waitUntil([&] { return reader.view->getSelectionText() == "and fresh water meet"; }))
        << reader.view->getSelectionText().toStdString();
}

TEST_F(Marking, AClickWithShiftInAnotherChapterOrPageSelectsFromTheEdgeBetweenThem)
{
    const auto selectedTo = [](TestEpubReader& reader, const QString& word, const QString& text) {
        const QRect end = reader.rectOf(word);
        QTest::mouseClick(reader.windowHandle(), Qt::LeftButton, Qt::ShiftModifier,
                          {end.right(), end.center().y()});
        return waitUntil([&] { return reader.view->getSelectionText() == text; });
    };
    const EpubBuilder chapters =
        EpubBuilder().chapter("One", "<p>Salt and fresh.</p>").chapter("Two", "<p>High and low.</p>");
    TestEpubReader flowing(engine.addDownloadedTitle("flowing", chapters));
    flowing.select("fresh");
    flowing.nextPage();
    // Going forward, the selection runs from the start of the new chapter, heading included, to
    // the click. Going back, it runs from the click to the end of the chapter, so a click behind
    // "and" leaves "fresh.".
    EXPECT_TRUE(selectedTo(flowing, "High", "Two\nHigh"));
    flowing.previousPage();
    EXPECT_TRUE(selectedTo(flowing, "and", "fresh."));

    // With facing pages both leaves are in view at once, but they are still separate, so the
    // selection moves to the clicked one whole.
    TestEpubReader fixed(engine.addDownloadedTitle("fixed", pictureBook()),
                         [](auto& view) { view.setPreferFacingPages(true); });
    fixed.nextPage();
    fixed.select("Leaf 2");
    EXPECT_TRUE(selectedTo(fixed, "Leaf 3", "Leaf 3"));
}

TEST_F(Marking, ADragPastATablesRowKeepsToTheRow)
{
    TestEpubReader reader(
        add("<p>Words of the sea</p><table><tr><td>ebb</td><td>Ebbe<br/>Niedrigwasser</td></tr>"
            "<tr><td>tide</td><td></td></tr><tr><td>flood</td><td>Flut</td></tr></table>"
            "<p>Learn these words, and write down those that are missing.</p>"
            "<p style='height: 2000px'></p>"));
    // Each drag ends far to the right of the table, at the height of a row. The words wanted are
    // those up to that row's end: "flood" takes its neighbour along, and "Ebbe" stops at its own
    // line of the cell. The last case runs upwards, and as its end lies behind the row of "tide",
    // just the row of "flood" is left.
    for (const auto& [from, to, text] : {std::tuple("Ebbe", "Ebbe", "Ebbe"),
                                         {"Niedrig", "Niedrig", "Niedrigwasser"},
                                         {"tide", "tide", "tide"},
                                         {"flood", "flood", "flood\tFlut"},
                                         {"sea", "tide", "sea\nebb\tEbbe Niedrigwasser\ntide"},
                                         {"Learn", "tide", "flood\tFlut"}}) {
        const QRect word = reader.rectOf(from);
        reader.heard.events.clear();
        const QPoint start(word.left() + 1, word.center().y());
        const QPoint end(reader.rectOf("missing.").right(), reader.rectOf(to).center().y());
        QTest::mousePress(reader.windowHandle(), Qt::LeftButton, {}, start);
        // Where a page can scroll, the web engine selects anew while the button is held.
        for (const QPoint& point : {word.center(), end}) {
            QTest::mouseMove(reader.windowHandle(), point);
            QTest::qWait(100);
        }
        QTest::mouseRelease(reader.windowHandle(), Qt::LeftButton, {}, end);
        reader.awaitEvent("selected");
        EXPECT_EQ(reader.view->getSelectionText(), text);
    }
}

TEST_F(Marking, ADragToOrFromTheMarginTakesInWhatFloatsAtTheLinesStart)
{
    TestEpubReader reader(add(
        "<style>.big { float: left; font-size: 3em; line-height: 1 } dt { float: left; width: 8em }"
        "p.first::first-letter { float: left; font-size: 3em; line-height: 1 }</style>"
        "<p class='first'>In spring the tide is high.</p><p style='clear: left'><span class='big'>T</span>he"
        " moon pulls.</p><dl style='clear: left'><dt>ebb</dt><dd style='margin-left: 9em'>falling water</dd>"
        "</dl><p style='height: 2000px'></p>"));
    for (const auto& [from, to, text] : {std::tuple("spring", "high.", "In spring the tide is high."),
                                         {"moon", "pulls.", "The moon pulls."},
                                         {"falling", "water", "ebb\nfalling water"}}) {
        const QRect end = reader.rectOf(to);
        // The margin begins 5 pixels to the left of the heading and therefore of anything that
        // floats. The height comes from an ordinary word in the line, not from the float, which
        // may reach over several lines.
        const QPoint margin(reader.rectOf("One").left() - 5, reader.rectOf(from).center().y());
        const QPoint behind(end.right(), end.center().y());
        // Each drag is made in both directions, and both have to include the floated letter or
        // term that comes first in the line.
        for (const auto& [start, stop] : {std::pair(margin, behind), {behind, margin}}) {
            reader.heard.events.clear();
            reader.drag(start, stop);
            reader.awaitEvent("selected");
            EXPECT_EQ(reader.view->getSelectionText(), text);
        }
    }
}

TEST_F(Marking, ADragIntoTheNextColumnIsNotCaughtByATableBesideIt)
{
    TestEpubReader reader(
        add("<p>Start</p><table><tr><td>ebb</td></tr><tr><td style='height: 300px'>tide</td></tr>"
            "</table><p style='break-before: column; margin-bottom: 350px'>Next</p><p>Last</p>"),
        [](auto& view) {
            view.contentControls()->setPaginationColumnsMode(LXPaginationColumnsModeEnum::Two);
            view.contentControls()->setPaginatedView(true);
        });
    const QRect start = reader.rectOf("Start");
    const QRect next = reader.rectOf("Next");
    // The test means something only if "Next" really is in a column beside the table, so it stops
    // here if the window has no room for two.
    ASSERT_GT(next.left(), reader.rectOf("tide").right());
    // The drag ends in the wide gap below "Next", at the height of a table row in the other
    // column. Keeping to that row, as a drag beside a table does, would leave "Next" out.
    reader.drag({start.left() + 1, start.center().y()},
                {next.right() + 30, reader.rectOf("tide").center().y()});
    reader.awaitEvent("selected");
    EXPECT_THAT(reader.view->getSelectionText().toStdString(), testing::HasSubstr("Next"));
}

TEST_F(Marking, WhatATitleKeepsFromBeingSelectedIsSelected)
{
    TestEpubReader reader(
        add("<div style='user-select: none'><p style='user-select: none'>High <b>tide</b></p></div>"));
    reader.select("High", "tide");
    EXPECT_EQ(reader.view->getSelectionText(), "High tide");
}

TEST_F(Marking, PicturesOfFormulasAndSignsAreKeptAsWords)
{
    const QString picture = "<img src='leaf.png' alt='%1' style='width: 3em; height: %2em' class='%3'/>";
    // A picture counts as words if it stands in for them: the one with the class of a formula, and
    // the small one in the middle of a sentence. The leaf, 5em high, is an illustration, the small
    // ones at the start of a paragraph are signs, and the one in the program is a mark beside the
    // code, so none of these adds words.
    TestEpubReader reader(
        add("<p>" + picture.arg("R=V/I").arg(3).arg("math") + " from " + picture.arg("3 V").arg(1).arg("")
            + " on.</p><p>" + picture.arg("A leaf in autumn").arg(5).arg("") + "</p><p>"
            + picture.arg("Warning").arg(1).arg("") + "Stop</p><p>" + picture.arg("[注意]").arg(1).arg("")
            + "Go</p><pre>x = 1" + picture.arg("1").arg(1).arg("") + "</pre><p>End</p>"));
    const int formula =
        reader.evaluate("return doc.querySelector('.math').getBoundingClientRect().x").toInt();
    // The drag starts 4 pixels inside the picture and still has to take all of its text.
    reader.drag({formula + 4, reader.rectOf("from").center().y()}, reader.rectOf("End").bottomRight());
    reader.awaitEvent("selected");
    EXPECT_EQ(reader.view->getSelectionText(), "R = V/I from 3 V on.\nStop\nGo\nx = 1\nEnd");

    reader.view->highlightSelectedText({});
    reader.awaitColor(reader.tintOf(reader.heard.highlight.value()));
    const QString tint = "doc.documentElement.lastElementChild.shadowRoot.querySelector('path')";
    // The paint must begin at the very edge of the picture, so that it shows the formula as part
    // of the highlight.
    EXPECT_EQ(reader.evaluate("return " + tint + ".getBoundingClientRect().x").toInt(), formula);
}

TEST_F(Marking, ThePictureOfAFormulaGrowsWithTheTextAndIsCopiedAsAFormula)
{
    TestEpubReader reader(add(R"(<p>So <img src="leaf.png" class="math" alt="\frac{V}{R_1}"/> holds for</p>
        <p><img src="leaf.png" class="math" alt="V" style="width: 50px"/></p>)"));
    // Measured against the letters, the width should stay the same when the text grows. The second
    // picture has a width of its own in pixels and must keep to it.
    const auto widthInEm = [&] {
        return reader.evaluate("return doc.images[0].width / parseFloat(getComputedStyle(doc.body).fontSize)")
            .toDouble();
    };
    const double before = widthInEm();
    reader.view->setTextSize(reader.view->maxTextSize());
    EXPECT_TRUE(waitUntil([&] { return reader.evaluate("return doc.images[0].width").toInt() > 50; }));
    EXPECT_NEAR(widthInEm(), before, 0.1);
    EXPECT_EQ(reader.evaluate("return doc.images[1].width").toInt(), 50);

    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    // The alternative text holds the source of a formula. It is turned into the same plain form as
    // typeset mathematics, with a lowered 1 for R_1.
    EXPECT_EQ(reader.view->getSelectionText(), "One\nSo V/R₁ holds for\nV");
}

TEST_F(Marking, AllOfALongChapterIsSelectedAtOnce)
{
    const QString paragraph = "<p>" + QString("Some <i>salt</i> and <b>water</b>, ").repeated(10) + "</p>";
    TestEpubReader reader(add(paragraph.repeated(1500)));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    // A phrase has 21 characters, ten of them make a paragraph of about 210, and 1500 paragraphs
    // come to about 315,000. The limit lies just below, so a selection that broke off early would
    // fail.
    EXPECT_GT(reader.view->getSelectionText().size(), 300'000);
}

TEST_F(Marking, AChapterOfVeryManyParagraphsIsShown)
{
    TestEpubReader reader(add("<p>and water</p>" + QString("<p>Salt</p>").repeated(30'000)));
    // The words wanted stand at the top, so what is tested is whether 30,000 paragraphs behind
    // them keep the page from being shown and used.
    reader.select("and", "water");
    EXPECT_EQ(reader.view->getSelectionText(), "and water");
}

TEST_F(Marking, ATableIsCopiedWithALineForEachRow)
{
    TestEpubReader reader(add(R"(<table><caption>Tides</caption>
        <tr><th></th> <th colspan="2">High</th> <th>Low</th></tr>
        <tr><td rowspan="2"><p>Spring</p><p>(new moon)</p></td><td></td><td> 0.4<br/>m</td><td>or 0</td></tr>
        <tr><td>2.1</td><td></td><td>0.5</td></tr></table>
        <table><tr><td rowspan="2">Neap</td><td>1.4</td></tr><tr><td>1.5</td></tr></table>
        <table><tr><td><p>A frame</p><p>of text</p></td></tr></table>
        <style>.row { display: table-row } .row > div { display: table-cell }</style>
        <div class="row"><div>Ebb</div> <div><p>out</p></div></div><div class="row"><div>Flow</div><div>in</div></div>
        <div class="row"><div>Left</div><div><p>Two</p><p>lines</p></div></div>)"));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.awaitEvent("selected");
    // Cells are parted by tabs, and a cell that spans two columns or rows leaves the places it
    // covers empty, so the columns still line up in a spreadsheet. Paragraphs within a cell are
    // joined by a blank. A table of one cell is a mere frame, and blocks set side by side by
    // styles count as columns only while each holds a single line.
    EXPECT_EQ(reader.view->getSelectionText(),
              "One\nTides\n\tHigh\t\tLow\nSpring (new moon)\t\t0.4 m\tor 0\n\t2.1\t\t0.5\n"
              "Neap\t1.4\n\t1.5\nA frame\nof text\nEbb\tout\nFlow\tin\nLeft\nTwo\nlines");
}

TEST_F(Marking, SearchTermsAreMarkedUntilCleared)
{
    // Neither a soft hyphen nor a reading is part of the word.
    TestEpubReader reader(add("<p>A <i>Ca</i>&#xAD;fé by the <ruby>s<rt>es</rt>ea<rt>ee</rt></ruby>.</p>"));
    const QColor mark("#f4ed75");
    reader.view->search("cafe");
    // The search ignores capitals and accents as well as the soft hyphen and the edge of the
    // element within the word. The mark has to cover both parts of the word.
    EXPECT_TRUE(waitUntil([&] {
        return TestReader::isNear(reader.extentOf(mark), reader.rectOf("Ca") | reader.rectOf("fé"));
    }));
    reader.saveSnapshot("search");
    reader.view->search("sea");
    // The readings stand in the markup between the s and the "ea", so a search through the bare
    // markup would not find "sea" at all.
    EXPECT_TRUE(waitUntil([&] { return reader.extentOf(mark).contains(reader.rectOf("ea").center()); }));
    reader.view->search({});
    EXPECT_TRUE(waitUntil([&] { return reader.extentOf(mark).isEmpty(); }));
}

TEST_F(Marking, AClosedAnswerKeepsItsWordsUntilAJumpLeadsThere)
{
    TestEpubReader reader(add(R"(<p>What pulls?</p>
        <details><summary>Answer</summary><p>The moon.</p>
        <details><summary>More</summary>So does the sun.</details></details><p>Next</p>)"));
    // Both the outer answer and the one nested in it are set, since the word "sun" shows only when
    // both are open.
    const auto open = [&](bool isOpen) {
        reader.evaluate(QString("doc.querySelectorAll('details').forEach((each) => each.open = %1)")
                            .arg(isOpen ? "true" : "false"));
    };
    open(true);
    const LXHighlightToken token = highlight(reader, "sun");
    EXPECT_TRUE(covers(reader, token, "sun"));
    const QColor mark("#f4ed75");
    reader.view->search("moon");
    reader.awaitColor(mark);

    open(false);
    // What is closed has no place on the page, so neither the search mark nor the highlight may
    // leave paint behind.
    EXPECT_TRUE(waitUntil([&] { return reader.extentOf(mark).isEmpty(); }));
    EXPECT_TRUE(reader.extentOf(reader.tintOf(token)).isEmpty());
    reader.press(Qt::Key_A, Qt::ControlModifier);
    // "Answer" is still there because it is the heading of the outer part, which stays visible.
    // "More" belongs to the nested one and is hidden with the rest.
    EXPECT_TRUE(
        waitUntil([&] { return reader.view->getSelectionText() == "One\nWhat pulls?\nAnswer\nNext"; }));

    reader.view->clearTextSelection();
    // The jump to the highlight has to open both parts by itself. The search mark on "moon" then
    // returns too, without a new search.
    reader.go(reader.view->book()->highlights().getBookLocation(token).value());
    EXPECT_TRUE(covers(reader, token, "sun"));
    reader.awaitColor(mark);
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
    // The place that comes with the click must be equal to the one in the title's own list of
    // figures, so that the image can be looked up there.
    EXPECT_EQ(reader.heard.image, figures->bookLocation(figures->tokens().first()));
    // The menu's target is a single pixel at the click and not the whole picture, which might be
    // larger than the window.
    EXPECT_TRUE(TestReader::isNear(reader.heard.menu->targetRect(), QRect(place, QSize(1, 1))));

    reader.heard.events.clear();
    QTest::mouseDClick(reader.windowHandle(), Qt::LeftButton, {}, place);
    // A double click is two clicks, and each of them must be reported as one on the image.
    EXPECT_TRUE(waitUntil([&] { return reader.heard.events.count(R"(image book/leaf.png "A leaf")") == 2; }));
}

TEST_F(Marking, ADrawingInAnObjectIsAFigureWithItsPhotographAndItsMenu)
{
    const QByteArray drawing = R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">
        <image href="leaf.png" width="100" height="100"/></svg>)";
    const QString figure = R"(<figure><object data="leaf.svg" type="image/svg+xml">SVG</object></figure>)";
    TestEpubReader reader(engine.addDownloadedTitle("tides", EpubBuilder()
                                                                 .resource("leaf.png", EpubBuilder::png())
                                                                 .resource("leaf.svg", drawing)
                                                                 .chapter("One", figure)));
    reader.click(reader.awaitColor(Qt::darkCyan).center());
    // The photograph is what is painted, but the figure is the drawing that contains it, so the
    // drawing's name is the one reported.
    reader.awaitEvent(R"(image book/leaf.svg "")");
    const auto figures = await(reader.view->book()->getFigures());
    EXPECT_EQ(reader.heard.image, figures->bookLocation(figures->tokens().first()));
}

TEST_F(Marking, ADrawingInThePageIsAFigureWithItsMenuAndALinkLeadsToItsTop)
{
    TestEpubReader reader(add(R"(<p><a href="#fig">See it</a></p><p style="margin-top: 3000px">Before.</p>
        <figure id="fig"><svg viewBox="0 0 400 400" width="400" height="400" aria-label="A leaf">
        <rect width="400" height="400" fill="#008080"/><text x="9" y="390">Stem</text></svg>
        <figcaption>Figure 1</figcaption></figure><p style="margin-top: 3000px">After</p>)"));
    reader.click(reader.rectOf("See it").center());
    // The fill of the drawing is the same colour as Qt::darkCyan, so the box found is the visible
    // part of the drawing. Its words are at its foot, and a jump that led to them would leave most
    // of it above the window.
    const QRect drawing = reader.awaitColor(Qt::darkCyan);
    EXPECT_GT(drawing.height(), 300) << "its foot has its only words";

    reader.click(drawing.center());
    // A drawing within the page has no file of its own, so it is named by its place: the body is
    // 4, the figure is 8 as the fourth element behind the heading and two paragraphs, and the
    // drawing is 2 within it.
    reader.awaitEvent(R"(image book/c1.xhtml#4/8/2 "A leaf")");
    const auto figures = await(reader.view->book()->getFigures());
    ASSERT_EQ(figures->tokens().size(), 1);
    EXPECT_EQ(reader.heard.image, figures->bookLocation(figures->tokens().first()));
    EXPECT_TRUE(await(figures->loadImage(figures->tokens().first())));
}

TEST_F(Marking, AMenuFollowsScrollingAndGoesWithAJump)
{
    TestEpubReader reader(engine.addDownloadedTitle("tides", longBook()));
    reader.select("Para1x3");
    // This is the test's own copy of the menu's place, and its target is read again below to see
    // whether it has followed the text.
    const LXPopupMenuLocation location = *reader.heard.menu;
    RecordedMenu menu;
    location.setDelegate(&menu, &menu);

    reader.view->contentPointOfInterestSet().setScrollPos(100);
    ASSERT_TRUE(waitUntil([&] { return menu.events.contains("shown"); }));
    EXPECT_TRUE(TestReader::isNear(location.targetRect(), reader.rectOf("Para1x3")));
    reader.goToPage("9");
    // The scroll hides the menu and shows it at the new place. The jump adds nothing but the
    // dismissal, and the selection goes with it.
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
    // The current height is given on subscribing, which the next line relies on, as the list would
    // otherwise still be empty.
    reader.view->contentPointOfInterestSet().heightChanged().subscribe(
        &menu, [&](double height) { heights << height; });
    const double before = heights.last();
    // A block is added at the end and announces itself with a load event, as a picture that
    // arrives late does. The chapter grows, but the selected words stay where they are, so the
    // menu has no reason to move.
    reader.evaluate(R"(
        const latePicture = doc.body.appendChild(doc.createElement("div"));
        latePicture.style.height = "300px";
        latePicture.dispatchEvent(new Event("load"));)");
    ASSERT_TRUE(waitUntil([&] { return heights.last() > before; }));
    EXPECT_THAT(menu.events, testing::IsEmpty());

    // A new text size moves the words themselves, so the place that the menu points to is no
    // longer true and it has to go.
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
    // The word's place is taken before any scrolling, so it serves below as the distance from the
    // top of the chapter.
    const int wordTop = reader.rectOf("Para1x22").top();

    reader.goToPage("3");
    // The reported offset must be the distance by which the word has moved up in the window, to
    // within a pixel.
    EXPECT_NEAR(offsets.last(), wordTop - reader.rectOf("Para1x22").top(), 1);
    // This highlight has no note and must not turn up among the notes, which is why exactly one is
    // expected below.
    highlight(reader, "Para1x21");
    const LXHighlightToken token = highlight(reader, "Para1x22");
    reader.view->book()->highlights().setNoteText(token, "A note");
    ASSERT_TRUE(waitUntil([&] { return !points.notes.isEmpty(); }));
    ASSERT_EQ(points.notes.size(), 1);
    EXPECT_EQ(points.notes[0].highlight, token);
    EXPECT_NEAR(points.notes[0].yLocation, wordTop, 1);

    const double height = heights.last();
    const qsizetype reported = offsets.size();
    // Now the margin leads: it is made 2000 pixels longer than the chapter and scrolled 1000
    // beyond the chapter's end. The text must follow all the way, so the word ends up at its first
    // place less the height and less 1000.
    margin.setScrollHeight(height + 2000);
    margin.setScrollPos(height + 1000);
    ASSERT_TRUE(waitUntil([&] { return reader.heard.atEnd; }));
    EXPECT_NEAR(reader.rectOf("Para1x22").top(), wordTop - height - 1000, 1);
    // Neither the height nor the offset that the margin has set may be reported back to it, or the
    // two sides would go on answering each other.
    EXPECT_THAT(heights, ElementsAre(height));
    EXPECT_EQ(offsets.size(), reported);

    reader.view->setTextSize(8);
    // Larger text makes the chapter longer and moves the note down, and the margin has to hear of
    // both.
    EXPECT_TRUE(waitUntil([&] { return heights.last() > height && points.notes[0].yLocation > wordTop; }));
}
