/*
 * Drives a PDF view the way a reader would and checks what it shows, selects, copies, cites,
 * prints and saves. Small PDFs are written to a temporary folder and then opened in one of two
 * ways: in a TestReader, which takes clicks, keys and wheel turns and notes what the view reports,
 * or as a bare PdfSource, whose text, line boxes, links and pictures are compared directly.
 * Gesture tests first find where words are drawn by searching for them and looking for the colour
 * of the marks, and then aim at that rectangle. Words and places are looked up in background
 * workers, so a gesture's result is awaited, and the last report is cleared beforehand so that a
 * stale one can't pass for it.
 */
#include "fixtures/PdfBuilder.h"
#include "formats/Decoder.h"
#include "platform/Workers.h"
#include "praxion/PraxionError.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/pdf/PdfCanvas.h"
#include "praxion/view/pdf/PdfCaret.h"
#include "praxion/view/pdf/PdfPageView.h"
#include "praxion/view/pdf/PdfRenderer.h"
#include "praxion/view/support/TestReader.h"
#include "support/OwnProcesses.h"

#include <QBuffer>
#include <QPdfDocument>
#include <QPdfSelection>
#include <QPdfWriter>
#include <QScrollBar>
#include <QThreadPool>
#include <gmock/gmock.h>

#include <functional>
#include <latch>

using formats::Cfi;
using formats::CfiRange;
using testing::ElementsAre;

namespace {

// Has to be the colour in which the view marks search hits, as rectOfWords() finds words by
// nothing else.
constexpr QColor searchColor(0xf4, 0xed, 0x75);

// Entries for the page dictionary, one set for each page of pagesOfEveryShape(), so that shapes[i]
// belongs to page i. The second box is 612 by 792 points, but its corner is off zero: 522 - -90
// and 992 - 200. The last one is both cropped and turned by a negative angle.
const QStringList shapes{"/CropBox[40 300 500 760]", "/MediaBox[-90 200 522 992]", "/Rotate 90",
                         "/Rotate 180", "/CropBox[40 300 500 760]/Rotate -90"};

/// With a running head and foot as they are on the pages around it.
const QString turnedTable =
    "72 750 Td (A running head) Tj 0 1 -1 0 100 50 Tm (Planet Moons) Tj 0 -12 Td (Mars 2) Tj "
    "0 -12 Td (Neptune 14) Tj 1 0 0 1 72 40 Tm (A running) Tj 60 6 Td (foot) Tj";

// The words and the link are the same on each page, so what differs between the pages comes from
// their boxes and turns alone.
PdfBuilder pagesOfEveryShape()
{
    PdfBuilder pdf;
    for (const QString& shape : shapes)
        pdf.page("1", "Roots drink water.\nLeaves catch light.").link("0").pageEntries(shape);
    return pdf;
}

/// Around all that is drawn on the page, in points.
QRect inkOn(PdfSource& source, int page)
{
    // One pixel for each point, so pixels of the picture can be compared with boxes in points
    // without scaling.
    const QImage picture = source.render(page, source.pageSizes()[page].toSize(), {});
    QRect ink;
    for (int y = 0; y < picture.height(); ++y) {
        // Greys from 200 up count as paper, which leaves out the faint rims of smoothed letters.
        // Uniting with a null rectangle changes nothing, so a blank page gives a null one.
        for (int x = 0; x < picture.width(); ++x)
            ink |= qGray(picture.pixel(x, y)) < 200 ? QRect(x, y, 1, 1) : QRect();
    }
    return ink;
}

/// Has all that is looked up wait for as long as it lives.
class BusyWorkers
{
public:
    // Starts one waiting task for each thread of the pool, so what is queued later finds no thread
    // free until the latch opens.
    BusyWorkers()
    {
        for (int i = 0; i < workers().maxThreadCount(); ++i)
            workers().start([end = m_end] { end->wait(); });
    }
    // Lets the waiting tasks go but doesn't wait for them: what was queued meanwhile runs after
    // this returns.
    ~BusyWorkers() { m_end->count_down(); }

private:
    // Shared with the tasks, which may still be leaving wait() when this object is gone. A count
    // of one is enough, as a single count_down() frees all who wait.
    const std::shared_ptr<std::latch> m_end = std::make_shared<std::latch>(1);
};

class PdfReadingTest : public testing::Test
{
protected:
    // The limit is static and outlives a test. Setting it here undoes the zero that one of the
    // tests below puts in.
    PdfReadingTest() { PdfRenderer::longestLookup = 1min; }

    // Writes to the same path at each call, so a test that needs two files at once has to name
    // them itself.
    BookPtr add(const PdfBuilder& pdf)
    {
        return engine.addDownloadedFile("pdf", pdf.write(folder.filePath("title.pdf")));
    }

    // Goes by isVisible(), which tells whether a widget is shown or hidden, not whether it lies
    // within the scrolled area. The order is that of the child widgets.
    static QList<PdfPageView*> pagesInSight(const TestReader& reader)
    {
        auto pages = reader.findChildren<PdfPageView*>();
        pages.removeIf([](const QWidget* page) { return !page->isVisible(); });
        return pages;
    }

    // Here the text is a run of PDF operators, not plain words. Td moves from the start of the
    // last piece, not from its end: after "72 700 Td (lim) Tj", "-12 -9 Td" leads to 60, 691.
    // Upward is positive, and parentheses within a string need a backslash.
    QString writePage(const QString& text, const QString& entries = {}) const
    {
        return PdfBuilder::writePage(folder.filePath("page.pdf"), text, entries);
    }

    // Has the view search for the words and takes the rectangle of the marks' colour, in the
    // reader's coordinates. It is one rectangle however many marks there are, so tests pick words
    // that are in sight only once. It holds until the view scrolls, zooms or is resized, after
    // which it has to be asked for again.
    static QRect rectOfWords(TestReader& reader, const QString& words)
    {
        reader.view->search(words);
        const QRect rect = reader.awaitColor(searchColor);
        // The marks have to be gone before this returns, or the next call could take them for its
        // own.
        reader.view->search({});
        TestReader::require([&] { return reader.extentOf(searchColor).isNull(); }, "the marks to go");
        return rect;
    }

    // Forgets the last report, acts, and waits for a new one, so the text can't be that of an
    // earlier selection. An action that selects nothing fails here, which is why tests that expect
    // no selection don't use this.
    static QString selectedBy(TestReader& reader, const std::function<void()>& act)
    {
        reader.heard.selection.reset();
        act();
        TestReader::require([&] { return reader.heard.selection.has_value(); }, "a selection");
        return reader.view->getSelectionText();
    }

    // Goes in at the window, so that the event takes the usual way through Qt to the widget under
    // the point.
    static void doubleClick(TestReader& reader, QPoint point)
    {
        QTest::mouseDClick(reader.windowHandle(), Qt::LeftButton, {}, point);
    }

    // Waits for the double click's own selection before the third click. Otherwise the second wait
    // might end with the word and not with the paragraph. The last click still has to come soon
    // enough to count as the third.
    static QString textOfTripleClick(TestReader& reader, QPoint point)
    {
        selectedBy(reader, [&] { doubleClick(reader, point); });
        return selectedBy(reader, [&] { reader.click(point); });
    }

    TestEngine engine;
    // Deleted with its files at the end of each test, so the names in it may recur from test to
    // test.
    QTemporaryDir folder;
};

// The title's pages are labelled i, ii, 1, 2, 3 and so on. In pairs the first stands alone, so ii
// is shown beside 1, and one turn of the wheel leads to the pair that begins with 2.
TEST_F(PdfReadingTest, TurnsPagesAloneAndInPairsAndReopensAtThePlace)
{
    const BookPtr book = engine.addDownloadedPdf("pdf");
    {
        TestReader reader(book);
        EXPECT_THAT(reader.heard.events,
                    ElementsAre("show", "hide", "navigated", "complete", "at start", "at end"));
        EXPECT_FALSE(reader.view->hasPreviousPage());
        reader.move([&] { reader.press(Qt::Key_PageDown); });
        EXPECT_EQ(reader.pageLabel(), "ii");

        reader.view->setPreferFacingPages(true);
        EXPECT_EQ(pagesInSight(reader).size(), 2);
        reader.move([&] { reader.wheel(1); });
        EXPECT_EQ(reader.pageLabel(), "2");
        reader.saveSnapshot("pdf-facing");

        // Far beyond the last page, and expected to end up on it.
        reader.go(LXBookLocation(book->id(), Cfi::inPdf(999)));
        EXPECT_FALSE(reader.view->hasNextPage());
        reader.goToPage("3");
    }
    // The first reader was closed at the end of the block above, so this one can know page 3 only
    // from the place kept with the book.
    const TestReader reader(book);
    EXPECT_EQ(reader.pageLabel(), "3");
    // The page is shown before its text has been read, so the text is awaited.
    TestReader::require([&] { return pagesInSight(reader).at(0)->text().contains("This is page 3."); },
                        "the page's text");
}

// Opens a column of 300 pages in its midst and changes zoom and size three times. The page that
// was gone to has to stay at the top, and the widgets must stay few, as one for each page would
// cost far too much.
TEST_F(PdfReadingTest, AColumnOfPagesKeepsItsPlaceAndOnlyThePagesNearIt)
{
    PdfBuilder pdf;
    for (int page = 1; page <= 300; ++page)
        pdf.page(QString::number(page), QString("This is page %1.").arg(page));
    TestReader reader(add(pdf), [](auto& view) { view.setContinuousScroll(true); });
    reader.goToPage("150");
    for (const double scale : {3.0, 0.3, 1.0}) {
        reader.view->setScale(scale);
        reader.resize(reader.size() + QSize(30, -20));
        // The new layout may rest on queued events. They are handled now, so that each step begins
        // where the last one has settled.
        drainEvents();
    }
    // Keeping the place while the layout changes must not be reported as if the reader had
    // scrolled.
    EXPECT_TRUE(reader.heard.scrolls.isEmpty());
    // The page begins 16 pixels below the top edge, just as after a jump to it.
    EXPECT_EQ(pagesInSight(reader).at(0)->y(), 16);
    EXPECT_LE(reader.findChildren<PdfPageView*>().size(), 4);

    reader.wheel(10);
    EXPECT_EQ(reader.pageLabel(), "151");
}

TEST_F(PdfReadingTest, AHighlightLiesOnTheDraggedWordsAtAnyZoomAndFeedsTheMargin)
{
    const BookPtr book =
        add(PdfBuilder().page("1", "Cover").page("2", "Roots drink water.\nLeaves catch the light."));
    TestReader reader(book);
    reader.goToPage("2");
    const QRect from = rectOfWords(reader, "drink"), to = rectOfWords(reader, "catch");
    // From the left edge of one word to the right edge of another on the next line, so both are
    // taken in whole. The line's end within the paragraph is copied as a blank.
    reader.drag({from.left(), from.center().y()}, {to.right(), to.center().y()});
    TestReader::require([&] { return reader.heard.selection.has_value(); }, "a selection");
    EXPECT_EQ(reader.view->getSelectionText(), "drink water. Leaves catch");

    reader.view->highlightSelectedText({});
    reader.view->clearTextSelection();
    const auto token = reader.heard.highlight.value();
    book->highlights().setNoteText(token, "A note");

    // Another zoom moves the words, so the places below are looked up anew and the ones from above
    // aren't used again.
    reader.view->fitToWidth();
    LXContentPointsOfInterest points;
    reader.view->contentPointOfInterestSet().reloaded().subscribe(&reader,
                                                                  [&](const auto& now) { points = now; });
    TestReader::require([&] { return !points.notes.isEmpty(); }, "the note's point");
    // "light" comes after the highlight on its second line, and "Roots" before it on the first.
    // The highlight runs from "drink" to "catch", so neither word is in it.
    const QRect inside = rectOfWords(reader, "light"), word = rectOfWords(reader, "Roots");
    EXPECT_NEAR(points.notes.first().yLocation, word.top(), 6);
    reader.saveSnapshot("pdf-highlight");

    // Making the highlight has already reported its token, which has to go before clicks are
    // tested.
    reader.heard.highlight.reset();
    reader.click(inside.center());
    EXPECT_EQ(reader.heard.highlight, std::nullopt);
    // The left edge of "Roots" at the height of the second line is the start of "Leaves", which is
    // highlighted.
    reader.click({word.left() + 4, inside.center().y()});
    EXPECT_EQ(reader.heard.highlight, token);
}

// Also covers a raised digit, which belongs to its word: "m²" is taken whole and without the full
// stop after it.
TEST_F(PdfReadingTest, ADoubleClickSelectsTheWordUnderItButNoneFromAfar)
{
    TestReader reader(add(PdfBuilder().page("1", "Roots drink water of 5 m².")));
    const QPoint word = rectOfWords(reader, "drink").center();
    // Well below the only line, where a nearest word could be found but must not be selected.
    doubleClick(reader, word + QPoint(0, 200));
    rectOfWords(reader, "water"); // by now a selection would have been reported
    EXPECT_FALSE(reader.heard.selection);
    EXPECT_EQ(selectedBy(reader, [&] { doubleClick(reader, word); }), "drink");
    const QPoint area = rectOfWords(reader, "m²").center();
    EXPECT_EQ(selectedBy(reader, [&] { doubleClick(reader, area); }), "m²");
}

TEST_F(PdfReadingTest, ADoubleClickThatIsDraggedOnTakesInWholeWords)
{
    TestReader reader(add(PdfBuilder().page("1", "Roots drink water all day.")));
    const QPoint word = rectOfWords(reader, "drink").center();
    QWidget* viewport = reader.findChild<PdfCanvas*>()->viewport();
    // Events are sent straight to the viewport, as the button has to stay down after the double
    // click, while QTest's double click also lets it go.
    const auto send = [&](QEvent::Type type, QPoint point, Qt::MouseButtons held) {
        const QPoint place = viewport->mapFrom(&reader, point);
        // In Qt a move has no button of its own. What is held down is told by the other argument.
        const Qt::MouseButton button = type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, place, viewport->mapToGlobal(place), button, held, {});
        QCoreApplication::sendEvent(viewport, &event);
    };
    // Once forward and once back. The word that was clicked first stays whole either way: going
    // back to "Roots" gives "Roots drink", not only what lies before the pointer's first place.
    for (const auto& [end, selected] : {std::pair("all", "drink water all"), {"Roots", "Roots drink"}}) {
        const QPoint there = rectOfWords(reader, end).center();
        const QString text = selectedBy(reader, [&] {
            send(QEvent::MouseButtonDblClick, word, Qt::LeftButton);
            QTest::qWait(50); // nobody moves on at once
            EXPECT_FALSE(reader.heard.selection) << "before the button was up";
            send(QEvent::MouseMove, there, Qt::LeftButton);
            send(QEvent::MouseButtonRelease, there, {});
        });
        EXPECT_EQ(text, selected);
    }
}

// The start of "drink" stays fixed through all the steps while the other end is moved, and each
// step goes on from where the last one left that end.
TEST_F(PdfReadingTest, WithShiftAKeyOrAClickMovesTheSelectionsEnd)
{
    const QString text = "Roots drink water.\nLeaves catch light.";
    TestReader reader(add(PdfBuilder().page("1", "Trees").page("2", text).page("3", "Seeds sleep.")));
    reader.goToPage("2");
    const QRect word = rectOfWords(reader, "drink"), later = rectOfWords(reader, "light");
    selectedBy(reader, [&] { doubleClick(reader, word.center()); });

    // The first step only adds the blank after "drink", which the text leaves out. Down from the
    // last line leads to the next page. Home with Ctrl goes to the start of the page, and pressed
    // again there to the start of the page before. That last step puts the moving end before the
    // fixed one, so what is left is "Roots", the words between the start of page 2 and "drink".
    const struct
    {
        Qt::Key key;
        Qt::KeyboardModifiers modifiers;
        QString selected;
    } steps[] = {
        {Qt::Key_Right, {}, "drink"},
        {Qt::Key_Right, {}, "drink w"},
        {Qt::Key_Right, Qt::ControlModifier, "drink water."},
        {Qt::Key_Down, {}, "drink water. Leaves catch light"},
        {Qt::Key_End, {}, "drink water. Leaves catch light."},
        {Qt::Key_Down, {}, "drink water. Leaves catch light.\nSeeds sleep."},
        {Qt::Key_Home, Qt::ControlModifier, "drink water. Leaves catch light."},
        {Qt::Key_Right, Qt::ControlModifier, "drink water. Leaves catch light.\nSeeds"},
        {Qt::Key_Home, Qt::ControlModifier, "drink water. Leaves catch light."},
        {Qt::Key_Home, Qt::ControlModifier, "Roots"},
    };
    for (const auto& [key, modifiers, selected] : steps)
        EXPECT_EQ(selectedBy(reader, [&] { reader.press(key, Qt::ShiftModifier | modifiers); }), selected);

    // At the left edge of "light", so the selection ends with the blank after "catch", which isn't
    // part of the text.
    const auto clickWithShift = [&] {
        QTest::mouseClick(reader.windowHandle(), Qt::LeftButton, Qt::ShiftModifier,
                          {later.left(), later.center().y()});
    };
    EXPECT_EQ(selectedBy(reader, clickWithShift), "drink water. Leaves catch");
    reader.click(word.center());
    // The plain click has set a new start amid "drink". Whether that is before or after the middle
    // letter depends on pixels, so only what follows from "k" on is compared.
    EXPECT_TRUE(selectedBy(reader, clickWithShift).endsWith("k water. Leaves catch"));
}

// Turning the page keeps a selection, so that it can be extended on the next one. The highlight
// made of it then has to show on both pages, with its note beside the line that is in sight.
TEST_F(PdfReadingTest, AMarkGoesOnOverleafOnceThePageIsTurned)
{
    const BookPtr book = add(PdfBuilder()
                                 .page("1", "Trees\nRoots drink the rain")
                                 .page("2", "that falls.")
                                 .page("3", "Seeds sleep."));
    TestReader reader(book);
    const QRect from = rectOfWords(reader, "drink");
    selectedBy(reader, [&] { doubleClick(reader, from.center()); });
    reader.nextPage();
    const QRect to = rectOfWords(reader, "that");
    const auto clickWithShift = [&] {
        // QRect's right() is the last pixel within the rectangle, so one more is the edge behind
        // the last letter.
        QTest::mouseClick(reader.windowHandle(), Qt::LeftButton, Qt::ShiftModifier,
                          {to.right() + 1, to.center().y()});
    };
    EXPECT_EQ(selectedBy(reader, clickWithShift), "drink the rain that");
    EXPECT_EQ(book->pageLabel(reader.view->destination()), "2") << "what a bookmark would be for";

    LXContentPointsOfInterest points;
    reader.view->contentPointOfInterestSet().reloaded().subscribe(&reader,
                                                                  [&](const auto& now) { points = now; });
    reader.view->highlightSelectedText({});
    const LXHighlightToken token = reader.heard.highlight.value();
    book->highlights().setNoteText(token, "A note");
    // The points of interest come in later than the page does, so the note is awaited before its
    // height and that of the mark are compared. Six pixels allow for the space between a line's
    // box and its marks.
    const auto expectMarkAndNoteAt = [&](const QRect& line) {
        const auto isBesideTheLine = [&] {
            return points.notes.size() == 1 && qAbs(points.notes.first().yLocation - line.top()) < 6;
        };
        TestReader::require(isBesideTheLine, "the note in the margin");
        EXPECT_NEAR(reader.awaitColor(reader.tintOf(token)).top(), line.top(), 6);
    };
    expectMarkAndNoteAt(to);
    reader.previousPage();
    expectMarkAndNoteAt(from);

    // The workers are held up until the page has been turned, so the word is looked up when its
    // page is no longer shown. It must still be the word that was clicked, not the one now under
    // that point.
    const auto selectAndTurnAtOnce = [&] {
        const BusyWorkers slowToLookUp;
        doubleClick(reader, from.center());
        reader.nextPage();
    };
    EXPECT_EQ(selectedBy(reader, selectAndTurnAtOnce), "drink");
    EXPECT_FALSE(reader.heard.menu) << "nothing that is selected is in sight";
    // The selection survives a jump to its own page, but not the next one, to a page it has no
    // part in.
    reader.goToPage("1");
    EXPECT_EQ(reader.view->getSelectionText(), "drink");
    reader.goToPage("3");
    EXPECT_EQ(reader.view->getSelectionText(), "") << "after a jump";
}

// Clicks and drags come faster than their words can be looked up. Late answers must not replace
// newer ones or mix with them.
TEST_F(PdfReadingTest, QuickGesturesEachSelectAndCopyTheirOwnWords)
{
    TestReader reader(
        add(PdfBuilder().page("1", "Roots drink water.\nLeaves catch light.").page("2", "Seeds sleep.")));
    const QRect first = rectOfWords(reader, "Roots");
    const QRect from = rectOfWords(reader, "Leaves"), to = rectOfWords(reader, "catch");
    const auto clickAndDrag = [&] {
        const BusyWorkers slowToLookUp;
        reader.click(first.center());
        reader.drag({from.left(), from.center().y()}, {to.right(), to.center().y()});
    };
    // Nothing is awaited between the rounds, so their lookups pile up. Only the round after these
    // is checked.
    for (int round = 0; round < 40; ++round)
        clickAndDrag();
    EXPECT_EQ(selectedBy(reader, clickAndDrag), "Leaves catch");

    // Copies and turns the page while the drag may still be looked up. The copied words have to be
    // those of the drag, neither an older selection nor something on the new page.
    clickAndDrag();
    reader.press(Qt::Key_C, Qt::ControlModifier);
    reader.move([&] { reader.press(Qt::Key_PageDown); });
    EXPECT_TRUE(reader.awaitCopy("Leaves catch"));
}

// Also covers a word that is broken at the end of a line: a drag along the line leaves out the
// hyphen, while a double click takes both halves as one word.
TEST_F(PdfReadingTest, EachLineIsSelectedByADragAlongIt)
{
    const BookPtr book = add(PdfBuilder().page("1", "Leaves catch the light of the sun for photosyn-\n"
                                                    "thesis, which feeds the plant, and all that\n"
                                                    "eats it.\n"
                                                    "Roots take in the water that a plant needs."));
    TestReader reader(book);
    const int farRight = reader.width() - 40;
    const QRect top = rectOfWords(reader, "Leaves"), bottom = rectOfWords(reader, "Roots");
    const auto dragAlong = [&](int line) {
        const int y = top.center().y() + line * (bottom.top() - top.top()) / 3;
        return selectedBy(reader, [&] { reader.drag({top.left(), y}, {farRight, y}); });
    };
    EXPECT_EQ(dragAlong(0), "Leaves catch the light of the sun for photosyn");
    EXPECT_EQ(dragAlong(1), "thesis, which feeds the plant, and all that");
    EXPECT_EQ(dragAlong(2), "eats it.");

    // Just within "thesis", the second half of the broken word. The paragraph around it ends with
    // the short line "eats it.", so the fourth line isn't part of it.
    const QPoint word(top.left() + 10, top.center().y() + (bottom.top() - top.top()) / 3);
    EXPECT_EQ(selectedBy(reader, [&] { doubleClick(reader, word); }), "photosynthesis");
    EXPECT_EQ(
        textOfTripleClick(reader, word),
        "Leaves catch the light of the sun for photosynthesis, which feeds the plant, and all that eats it.");
}

// A broken word is taken in whole from either page, but the rest of the paragraph isn't: on page 1
// the text stops after "photosynthesis", and on page 2 it begins with that word.
TEST_F(PdfReadingTest, AClickTakesInAllOfAWordThatGoesOnOverleaf)
{
    TestReader reader(add(PdfBuilder()
                              .page("1", "Leaves catch light for photosyn-")
                              .page("2", "thesis, which feeds the plant.")));
    const QPoint start = rectOfWords(reader, "photosynthesis").center();
    EXPECT_EQ(selectedBy(reader, [&] { doubleClick(reader, start); }), "photosynthesis");
    EXPECT_EQ(textOfTripleClick(reader, start), "Leaves catch light for photosynthesis");
    reader.goToPage("2");
    const QPoint after = rectOfWords(reader, "which").center();
    EXPECT_EQ(textOfTripleClick(reader, after), "photosynthesis, which feeds the plant.");
}

// Three layouts in which lines are easily mistaken. The turned table is upright once the page is
// turned. In the second, "x to zero" is set 9 points below "lim" and begins 12 to the left of it,
// yet belongs to the same line. In the third, a single letter stands 20 points above a word and is
// a line of its own.
TEST_F(PdfReadingTest, ADragAlongALineSelectsAllOfItAndNothingElse)
{
    const struct
    {
        QString entries;
        QString text;
        QStringList lines;
    } pages[] = {
        {"/Rotate 90", turnedTable, {"Planet Moons", "Mars 2", "Neptune 14"}},
        {"", "72 700 Td (lim) Tj -12 -9 Td (x to zero) Tj 60 9 Td (f = 1) Tj", {"lim x to zero f = 1"}},
        {"", "72 700 Td (i) Tj 0 -20 Td (Roots) Tj", {"i", "Roots"}},
    };
    for (const auto& [entries, text, lines] : pages) {
        PdfSource source(writePage(text, entries));
        for (const QString& line : lines) {
            const auto places = source.places(0);
            const int start = int(places->text().indexOf(line));
            // The row is found from the line's first letter. The drag then runs through its middle
            // from the left edge to 200 points past the right one, as a hand would overshoot.
            const QRectF row = places->lineAround(places->letterFrom(start).center());
            const QPointF from(row.left(), row.center().y()), to(row.right() + 200, row.center().y());
            const auto [begin, end] = places->draggedOver(from, to).value();
            // Compares offsets and not text, so even one letter or blank too many would show.
            EXPECT_EQ(rangeBetween(source, begin, end),
                      (CfiRange{Cfi::inPdf(0, start), Cfi::inPdf(0, start + int(line.size()))}))
                << line.toStdString();
        }
    }
}

/// On the first page.
QPointF middleOfWord(PdfSource& source, const char* word)
{
    const auto places = source.places(0);
    // This is the middle of the word's first letter, not of the whole word, so a few points to the
    // left of it already lie before the word. The word has to be on the page, as indexOf() would
    // give -1 otherwise.
    return places->letterFrom(int(places->text().indexOf(word))).center();
}

// In points from the top left of the page as it is shown, so y grows downward here, unlike in the
// operators that place the text.
struct Drag
{
    QPointF from;
    QPointF to;
    const char* words;
};

// Asks the source itself, without a window or workers, so a failure here lies in how text is found
// and not in how gestures are handled.
void expectDragsToTake(PdfSource& source, const std::vector<Drag>& drags)
{
    for (const auto& [from, to, words] : drags) {
        const auto [start, end] = source.places(0)->draggedOver(from, to).value();
        EXPECT_EQ(source.textIn(rangeBetween(source, start, end)).toStdString(), words);
    }
}

// The left column has lines at heights 700, 684, 636 and 620, and the formula lies at 660 in the
// gap, indented to 130. The right column begins at 320, level with the first two lines. The text
// must follow the places: the formula is read between the second line and the third, and the right
// column stays out of drags along the left one.
TEST_F(PdfReadingTest, ADragBesideALineOrOnAFormulaTakesInWhatTheEyeExpects)
{
    // The formula is drawn after the text of its column.
    PdfSource source(
        writePage("72 700 Td (Roots take in the water that) Tj 0 -16 Td (a plant needs, and hold it) Tj "
                  "0 -48 Td (in the earth. A tree's go as) Tj 0 -16 Td (deep as it is tall.) Tj "
                  "58 40 Td (a = b + c) Tj 190 40 Td (Leaves catch the light of the) Tj "
                  "0 -16 Td (sun to make sugar.) Tj"));
    // Bound by reference, so that the calls share one source instead of needing a copy of it.
    const auto middleOf = std::bind_front(middleOfWord, std::ref(source));
    // The second drag starts 4 points too high and the first ends 5 too low, as hands do. The last
    // two are the same drag in opposite directions and have to give the same text.
    expectDragsToTake(
        source,
        {
            {middleOf("deep") - QPointF(30, 0), middleOf("tall") + QPointF(90, 5), "deep as it is tall."},
            {middleOf("Leaves") - QPointF(9, 4), middleOf("of the") + QPointF(200, 0),
             "Leaves catch the light of the"},
            {middleOf("Leaves") - QPointF(60, 0), middleOf("sugar") + QPointF(90, 0),
             "Leaves catch the light of the sun to make sugar."},
            {middleOf("hold") - QPointF(4, 0), middleOf("+ c") + QPointF(60, 3), "hold it\na = b + c"},
            {middleOf("a =") - QPointF(30, 0), middleOf("earth") - QPointF(4, 0), "a = b + c\nin the"},
            {middleOf("earth") - QPointF(4, 0), middleOf("a =") - QPointF(30, 0), "a = b + c\nin the"},
        });
}

// "f =" is at height 650, beside three cases at 668, 650 and 632 that begin at 162. The initial
// stands at 72 with a baseline between those of the two lines beside it, which begin at 96. The
// line after them starts at 72 again.
TEST_F(PdfReadingTest, ADragAcrossAFormulaOrBesideAnInitialTakesInAllThatItPasses)
{
    // The formula is read as four lines, and the initial is as high as two.
    PdfSource source(writePage(
        "72 700 Td (How far a number is from zero) Tj 60 -50 Td (f =) Tj 30 18 Td (x if more) Tj "
        "0 -18 Td (0 if equal) Tj 0 -18 Td (y or else) Tj -90 -32 Td (tells how long the way is.) Tj /F 34 "
        "Tf 0 -60 Td (T) Tj "
        "/F 14 Tf 24 12 Td (he moon pulls at the water of) Tj 0 -16 Td (the seas, which rises and falls) Tj "
        "-24 -16 Td (as the earth turns below the moon) Tj"));
    const auto middleOf = std::bind_front(middleOfWord, std::ref(source));
    const QPointF formula = middleOf("f ="), line = middleOf("he moon"), next = middleOf("the seas");
    // Long enough to leave the line on the right, and short enough to start just before its first
    // letter.
    const QPointF past(300, 0), before(9, 0);
    // A drag along the middle row of the formula takes in all three cases, in either direction,
    // while one along the last case takes only that. Beside the initial the start decides: 4
    // points before the second line is still next to that line, but 30 points before it is at the
    // initial, so the selection begins with "The" and takes in the first line too.
    expectDragsToTake(source, {
                                  {formula - before, formula + past, "f = x if more\n0 if equal y or else"},
                                  {formula + past, formula - before, "f = x if more\n0 if equal y or else"},
                                  {formula - before, middleOf("more") - QPointF(4, 0), "f = x if"},
                                  {middleOf("y or") - before, middleOf("y or") + past, "y or else"},
                                  {line - QPointF(30, 0), line + past, "The moon pulls at the water of"},
                                  {next - QPointF(4, 0), next + past, "the seas, which rises and falls"},
                                  {next - QPointF(30, 0), next + past,
                                   "The moon pulls at the water of the seas, which rises and falls"},
                              });

    // A large numeral beside two lines is laid out like an initial, but a drag that starts at the
    // second line must leave out both the numeral and the first line.
    PdfSource chapter(writePage("/F 34 Tf 72 700 Td (1) Tj /F 14 Tf 24 12 Td (In the beginning there was) Tj "
                                "0 -16 Td (nothing but the water of the seas) Tj"));
    const QPointF second = middleOfWord(chapter, "nothing");
    expectDragsToTake(chapter,
                      {{second - QPointF(4, 0), second + past, "nothing but the water of the seas"}});
}

TEST_F(PdfReadingTest, ADragAlongATablesRowTakesInEachCellWhole)
{
    PdfSource source(
        writePage("72 700 Td (Root) Tj 78 0 Td (drinks the water) Tj 0 -14 Td (that plants need) Tj "
                  "150 14 Td (deep) Tj -228 -40 Td (Leaf) Tj 78 0 Td (catches the light) Tj "
                  "0 -14 Td (of the sun) Tj 150 14 Td (green) Tj"));
    const auto places = source.places(0);
    const auto firstOf = [&](const char* word) {
        return places->letterFrom(int(places->text().indexOf(word))).center();
    };
    // Starts a little before the first cell and ends well past the last, so both end cells should
    // be whole as well.
    const auto [start, end] =
        places->draggedOver(firstOf("Root") - QPointF(9, 0), firstOf("deep") + QPointF(90, 0)).value();
    EXPECT_EQ(source.textIn(rangeBetween(source, start, end)), "Root drinks the water that plants need deep");
}

TEST_F(PdfReadingTest, AnIndentPartsParagraphsWhoseLinesAreFull)
{
    const QString first = "Roots take in the water that a plant needs, and hold it in the earth.";
    const QString second = "Leaves catch the light of the sun, and from it and the air they make";
    // Lines at 740 and 724, then one indented by 14 points at 708, and "sugar." at 692. The line
    // before the indent is as full as the others, so its length doesn't tell that a paragraph ends
    // there. Both places marked %1 get the same line.
    const QString page =
        QString("72 740 Td (%1) Tj 0 -16 Td (%1) Tj 14 -16 Td (%2) Tj -14 -16 Td (sugar.) Tj");
    TestReader reader(engine.addDownloadedFile("pdf", writePage(page.arg(first, second))));
    const QPoint word = rectOfWords(reader, "Leaves").center(), end = rectOfWords(reader, "sugar").center();
    EXPECT_EQ(textOfTripleClick(reader, word), second + " sugar.");
    // Starts a line higher, to the left of the text there, so one full line of the first paragraph
    // is selected. The break between the paragraphs has to be kept, while the one before "sugar."
    // becomes a blank.
    const auto dragFromTheLineAbove = [&] { reader.drag(word - QPoint(60, 16), end + QPoint(300, 0)); };
    EXPECT_EQ(selectedBy(reader, dragFromTheLineAbove), first + '\n' + second + " sugar.");
}

// The double click within a triple click already highlights its word. The third click has to
// replace that highlight with the paragraph's.
TEST_F(PdfReadingTest, ATripleClickHighlightsTheParagraphAtOnceAndNoWordInIt)
{
    // The interval holds for the whole application, so it is put back however the test ends.
    const auto restored = qScopeGuard(
        [usual = QApplication::doubleClickInterval()] { QApplication::setDoubleClickInterval(usual); });
    QApplication::setDoubleClickInterval(10'000); // on a busy computer, too
    TestReader reader(add(PdfBuilder().page("1", "Roots drink.")));
    reader.view->setFastHighlightMode(true);
    // Fetches the highlights anew at each call, as it is used to wait for them to change.
    const auto highlighted = [&] {
        const LXHighlightCollection highlights = reader.view->book()->highlights();
        QStringList texts;
        for (const LXHighlightToken token : highlights.tokens())
            texts << highlights.getSelectionText(token);
        return texts;
    };
    const QPoint word = rectOfWords(reader, "drink").center();
    const QStringList paragraph{"Roots drink."};
    // In the second round the paragraph is already highlighted. It must be listed once afterwards
    // and not twice, and the word must be gone again.
    for (const QStringList& before : {QStringList(), paragraph}) {
        reader.click({9, 9}); // or the next click would belong to the last
        doubleClick(reader, word);
        EXPECT_TRUE(waitUntil([&] { return highlighted() == before + QStringList{"drink"}; }));
        reader.click(word);
        EXPECT_TRUE(waitUntil([&] { return highlighted() == paragraph; }));
        reader.press(Qt::Key_C, Qt::ControlModifier);
        EXPECT_TRUE(reader.awaitCopy(paragraph.first()));
    }
}

// The spreads are 1, then 2 and 3, then 4 and 5, then 6. A citation goes by the page of the marked
// words, a bookmark by the place of the view, and the two differ when the words are on the
// right-hand page.
TEST_F(PdfReadingTest, ACitationIsForThePageOfWhatWasMarkedWhileThatIsInSight)
{
    PdfBuilder pdf;
    for (const char* label : {"1", "2", "3", "4", "5", "6"})
        pdf.page(label, QString("Page %1 begins.").arg(label));
    const BookPtr book = add(pdf);
    TestReader reader(book, [](auto& view) { view.setPreferFacingPages(true); });
    const auto cited = [&] { return book->pageLabel(await(reader.view->citedLocation())); };
    const auto select = [&](const QString& words) {
        const QRect rect = rectOfWords(reader, words);
        selectedBy(reader, [&] { doubleClick(reader, rect.center()); });
    };
    reader.goToPage("2");
    EXPECT_EQ(cited(), "2");
    select("3");
    EXPECT_EQ(cited(), "3");
    reader.resize(reader.width() - 300, reader.height()); // as a panel opens
    EXPECT_EQ(cited(), "3");
    EXPECT_TRUE(reader.view->makeUserBookmark());
    const LXBookmarkCollection bookmarks = book->userBookmarks();
    // The bookmark is for page 2, where the view is, although a citation at the same moment is for
    // page 3.
    EXPECT_EQ(book->pageLabel(bookmarks.getBookLocation(bookmarks.tokens().first())), "2");
    reader.view->highlightSelectedText({});
    reader.resize(reader.width() + 300, reader.height());
    EXPECT_EQ(cited(), "3");
    // The highlighted words are out of sight now, so the citation falls back on the page that is
    // shown.
    reader.nextPage();
    EXPECT_EQ(cited(), "4");
    reader.nextPage();
    reader.previousPage();
    EXPECT_EQ(reader.pageLabel(), "4") << "by which the spread was known before";

    // At this scale several pages are in sight at once, so words on page 2 can be marked while the
    // view still counts as being on page 1.
    reader.view->setContinuousScroll(true);
    reader.view->setScale(0.4);
    reader.goToPage("1");
    select("2");
    reader.wheel(1);
    EXPECT_EQ(reader.pageLabel(), "1");
    EXPECT_EQ(cited(), "2");
    reader.wheel(10);
    // The selection is still there, but it has scrolled away, so it no longer decides what is
    // cited.
    EXPECT_FALSE(reader.view->getSelectionText().isEmpty());
    EXPECT_EQ(cited(), reader.pageLabel());
}

// Each page has a changing head, one line of text and a constant foot. The foot of page 2 and the
// head of page 3 lie between "rain-" and "water", but the halves have to be joined as one word.
// Selecting all takes in the two pages in sight and not the outer two.
TEST_F(PdfReadingTest, WhatIsMarkedAcrossPagesLeavesOutTheirRunningHeadsAndFeet)
{
    PdfBuilder pdf;
    for (const auto& [label, line] :
         {std::pair("1", "Seeds sleep."), std::pair("2", "Roots drink rain-"),
          std::pair("3", "water that falls."), std::pair("4", "Leaves catch light.")})
        pdf.page(label, QString("Trees %1\n%2\nA short book").arg(label, line));
    TestReader reader(add(pdf), [](auto& view) { view.setPreferFacingPages(true); });
    reader.goToPage("2");
    const QRect from = rectOfWords(reader, "drink"), to = rectOfWords(reader, "that");
    const auto drag = [&] { reader.drag({from.left(), from.center().y()}, {to.right(), to.center().y()}); };
    EXPECT_EQ(selectedBy(reader, drag), "drink rainwater that");
    const auto selectAll = [&] { reader.press(Qt::Key_A, Qt::ControlModifier); };
    EXPECT_EQ(selectedBy(reader, selectAll), "Roots drink rainwater that falls.");
}

// The indented line is full and ends without a full stop, so its paragraph may go on overleaf. The
// small note stands 60 points below it. What is selected has to give the paragraph first and the
// note after it.
TEST_F(PdfReadingTest, AParagraphThatGoesOnOverleafIsMarkedBeforeTheFootnotes)
{
    const QString first = "Roots take in the water that a plant needs, and hold it in the earth.";
    const QString last = "Leaves catch the light of the sun, and from it and the air they make";
    const QString note = "1 See volume 3 of the same work.";
    const QString page =
        QString("72 740 Td (%1) Tj 0 -16 Td (%1) Tj 14 -16 Td (%2) Tj /F 9 Tf -14 -60 Td (%3) Tj");
    TestReader reader(engine.addDownloadedFile("pdf", writePage(page.arg(first, last, note))));
    const QRect start = rectOfWords(reader, last), end = rectOfWords(reader, "Leaves");
    const auto selectAll = [&] { reader.press(Qt::Key_A, Qt::ControlModifier); };
    EXPECT_EQ(selectedBy(reader, selectAll), QStringList({first + ' ' + first, last, note}).join('\n'));

    // From the right of the line above to the end of the first word below. Only that word is
    // passed, so neither the line above nor the note may come along.
    const auto dragFromTheLineAbove = [&] {
        reader.drag({start.right() + 40, start.center().y() - start.height()},
                    {end.right(), end.center().y()});
    };
    EXPECT_EQ(selectedBy(reader, dragFromTheLineAbove), "Leaves");

    // The keys find it after the note, but can't mark both.
    const auto extended = [&](const QString& word, Qt::Key key) {
        const QRect place = rectOfWords(reader, word);
        selectedBy(reader, [&] { doubleClick(reader, place.center()); });
        return selectedBy(reader, [&] { reader.press(key, Qt::ShiftModifier); });
    };
    // Down stops at the end of the note, although the unfinished paragraph is next for the keys.
    EXPECT_EQ(extended("volume", Qt::Key_Down), "volume 3 of the same work.");
    // Up from "catch" leads to the line above and not to the note. The selection then runs from
    // there to the start of "catch".
    EXPECT_TRUE(extended("catch", Qt::Key_Up).endsWith("in the earth.\nLeaves"));
}

// Places are looked up by a character's number, so glyphs without a known character must not shift
// the numbers of those that follow.
TEST_F(PdfReadingTest, WordsLieWhereTheyAreReadBesideGlyphsThatNoCharacterIsKnownFor)
{
    const QString words = "Leaves catch light.";
    PdfSource plain(PdfBuilder().page("1", "f(n)\n" + words).write(folder.filePath("plain.pdf")));
    // Puts the character of code 2 wherever the pattern has a hyphen, and then code 0 at the very
    // start. The words on the second line are the same as in the plain file, and so should be
    // their places.
    const QString formula = QString("- f(--) = - -\n").replace(u'-', QChar(2)).replace(0, 1, QChar(0));
    PdfSource source(PdfBuilder().page("1", formula + words).write(folder.filePath("formula.pdf")));

    const QString text = source.places(0)->text();
    EXPECT_TRUE(text.endsWith(words)) << qUtf8Printable(text);
    // Goes both ways: from the numbers of the letters to their box, and from the middle of that
    // box back to a number, counted from the word's start. The counts differ between the two files
    // before that word, so only the difference can be compared.
    const auto lightOn = [](PdfSource& page) {
        const auto places = page.places(0);
        const int start = int(places->text().indexOf("light"));
        const QRectF box = places->boxesOf({Cfi::inPdf(0, start), Cfi::inPdf(0, start + 5)}).value(0);
        return std::pair(box, places->characterAfter(places->gapAt(box.center()).value()) - start);
    };
    EXPECT_EQ(lightOn(source), lightOn(plain));
}

// "y =" and "+ d" stand at height 684, with "a + b" 9 points above them and "2c" 9 points below,
// as in a fraction. They are read from left to right as one line, with the upper part before the
// lower one.
TEST_F(PdfReadingTest, AFormulaIsSelectedAndCopiedAsOneLine)
{
    const QString prose = "A line that is as long as lines of prose are, which is rather long";
    const QString path = writePage(QString("72 740 Td (%1) Tj 0 -16 Td (%1.) Tj 0 -40 Td (y =) Tj "
                                           "30 9 Td (a + b) Tj 8 -18 Td (2c) Tj 34 9 Td (+ d) Tj "
                                           "-72 -40 Td (%1) Tj 0 -16 Td (%1.) Tj")
                                       .arg(prose));
    TestReader reader(engine.addDownloadedFile("pdf", path));
    const QRect start = rectOfWords(reader, "y =");
    // Along the height of "y =", between the two parts of the fraction, which must both be taken
    // in.
    reader.drag({start.left(), start.center().y()}, {reader.width() - 40, start.center().y()});
    TestReader::require([&] { return reader.heard.selection.has_value(); }, "a selection");
    EXPECT_EQ(reader.view->getSelectionText(), "y = a + b 2c + d");

    reader.heard.selection.reset();
    QKeyEvent selectAll(QEvent::KeyPress, Qt::Key_A, Qt::ControlModifier);
    QCoreApplication::sendEvent(reader.windowHandle(), &selectAll);
    TestReader::require([&] { return reader.heard.selection.has_value(); }, "a longer selection");
    // The line break after the formula has to stay, so that it isn't run into the prose below it.
    EXPECT_TRUE(reader.view->getSelectionText().contains("y = a + b 2c + d\n"));
}

// The small digits are raised by 6 points. They become raised characters in the copied text, and
// the moves between the pieces must not be taken for blanks. The only blanks are those within the
// strings.
TEST_F(PdfReadingTest, APowerAndANotesNumberAreCopiedRaisedAndWithoutBlanks)
{
    const QString path =
        writePage("72 740 Td (x) Tj /F 9 Tf 7 6 Td (3) Tj /F 14 Tf 5 -6 Td ( + 10) Tj "
                  "/F 9 Tf 31.6 6 Td (14) Tj /F 14 Tf 10 -6 Td (, as Gauss) Tj /F 9 Tf 66 6 Td (2) Tj "
                  "/F 14 Tf 5 -6 Td ( said in 1801) Tj");
    TestReader reader(engine.addDownloadedFile("pdf", path));
    QKeyEvent selectAll(QEvent::KeyPress, Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(selectedBy(reader, [&] { QCoreApplication::sendEvent(reader.windowHandle(), &selectAll); }),
              "x³ + 10¹⁴, as Gauss² said in 1801");
}

TEST_F(PdfReadingTest, AProgramIsCopiedWithItsLinesAndIndentsAndProseWithout)
{
    QString page =
        writePage("72 740 Td (Try this with some roots and leaves:) Tj /C 14 Tf "
                  "20 -16 Td (def grow\\(plant\\):) Tj 33.6 -10 Td (for root in plant:) Tj "
                  "33.6 -10 Td (drink\\(root, 1\\)) Tj -33.6 -10 Td (return plant) Tj -33.6 -10 Td (end) Tj "
                  "/F 14 Tf -20 -16 Td (Then the plant grows, and its leaves) Tj 0 -16 Td (grow too.) Tj");
    TestReader reader(engine.addDownloadedFile("pdf", page));
    const QRect start = rectOfWords(reader, "Try"), end = rectOfWords(reader, "too");
    EXPECT_EQ(selectedBy(reader,
                         [&] {
                             // Ends to the right of the last word, so the full stop is taken in as
                             // well.
                             reader.drag({start.left(), start.center().y()}, end.center() + QPoint(99, 0));
                         }),
              "Try this with some roots and leaves:\n"
              "def grow(plant):\n    for root in plant:\n        drink(root, 1)\n    return plant\nend\n"
              "Then the plant grows, and its leaves grow too.");
}

// At size 10 a letter of Courier is 6 points wide, so 24 points make four blanks. The program is
// split between two pages: "drink" at 120 is on the second, while the "def" it is measured from,
// at 72, is on the first.
TEST_F(PdfReadingTest, AProgramKeepsItsIndentsOverThePagesEnd)
{
    const auto stream = [](const QString& commands) {
        return QString("<</Length %1>>\nstream\n%2\nendstream").arg(commands.size()).arg(commands);
    };
    // The number put in is that of the object with the page's drawing commands.
    const QString page = "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Contents %1 0 R/Resources<</Font<<"
                         "/F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"
                         "/C<</Type/Font/Subtype/Type1/BaseFont/Courier>>>>>>>>";
    // Objects are numbered from 1 in the order of this list: the pages are 3 and 5, and their
    // streams 6 and 7. An object put in between would shift the references after it.
    PdfSource source(PdfBuilder::write(
        folder.filePath("program.pdf"),
        {"<</Type/Catalog/Pages 2 0 R>>", "<</Type/Pages/Kids[3 0 R 5 0 R]/Count 2>>", page.arg(6),
         "<</Title(Program)>>", page.arg(7),
         stream("BT /F 10 Tf 72 108 Td (Try this with some roots and leaves:) Tj /C 10 Tf "
                "0 -24 Td (def grow\\(plant\\):) Tj 24 -12 Td (for root in plant:) Tj ET"),
         stream("BT /C 10 Tf 120 730 Td (drink\\(root, 1\\)) Tj -24 -12 Td (return plant) Tj /F 10 Tf "
                "-24 -24 Td (Then the plant grows, and its leaves grow too.) Tj ET")}));
    // Takes the text from a word on the first page up to the prose on the second. Indents count
    // from the line at which the range begins: "drink" gets eight blanks after "def", but four
    // after "for".
    const auto textFrom = [&](const char* word) {
        return source.textIn({Cfi::inPdf(0, int(source.places(0)->text().indexOf(word))),
                              Cfi::inPdf(1, int(source.places(1)->text().indexOf("Then")))});
    };
    EXPECT_EQ(textFrom("def").toStdString(),
              "def grow(plant):\n    for root in plant:\n        drink(root, 1)\n    return plant");
    EXPECT_EQ(textFrom("for").toStdString(), "for root in plant:\n    drink(root, 1)\nreturn plant");
}

TEST_F(PdfReadingTest, ATurnedLineIsCopiedAsOneLine)
{
    PdfSource source(writePage(turnedTable, "/Rotate 90"));
    // The end lies beyond the page's last character, so that the whole page is taken in without
    // knowing its length.
    const QString text = source.textIn({Cfi::inPdf(0), Cfi::inPdf(0, 1000)});
    EXPECT_TRUE(text.contains("Planet Moons")) << qUtf8Printable(text);
}

// The pointer is moved below the window and then rests there. No more events are sent, so the view
// has to go on scrolling by itself until it reports its end.
TEST_F(PdfReadingTest, ADragThatIsHeldPastTheEdgeScrollsOn)
{
    TestReader reader(add(PdfBuilder().page("1", QString("A line of text\n").repeated(34))),
                      [](auto& view) { view.setScale(2); });
    QTest::mousePress(reader.windowHandle(), Qt::LeftButton, {}, {300, 300});
    QTest::mouseMove(reader.windowHandle(), {300, 500});
    QTest::mouseMove(reader.windowHandle(), {300, reader.height() + 20});
    reader.awaitEvent("at end");
    QTest::mouseRelease(reader.windowHandle(), Qt::LeftButton, {}, {300, reader.height() + 20});
}

// Compares what the text layer says with the drawn picture, so a box or turn that is left out of
// only one of the two shows up.
TEST_F(PdfReadingTest, TextAndLinksLieWhereTheyAreDrawnOnCroppedAndTurnedPages)
{
    PdfSource source(pagesOfEveryShape().write(folder.filePath("shapes.pdf")));

    for (int page = 0; page < shapes.size(); ++page) {
        SCOPED_TRACE(shapes[page].toStdString());
        const auto places = source.places(page);
        // Asserted, as both lines are read by index right after it.
        ASSERT_EQ(places->lines().size(), 2);
        EXPECT_TRUE(TestReader::isNear((places->lines()[0].box | places->lines()[1].box).toRect(),
                                       inkOn(source, page)));

        const auto indexOf = [&](const char* letters) { return int(places->text().indexOf(letters)); };
        const auto middleOf = [&](int index) { return places->letterFrom(index).center(); };
        EXPECT_TRUE(source.links(page).at(0).area.contains(middleOf(indexOf("drink"))));
        const int letter = indexOf("catch");
        // The middle of a letter is as near to the gap before it as to the one behind. The
        // character after the gap is the letter itself in the first case and the next one in the
        // second.
        EXPECT_THAT(places->characterAfter(places->gapAt(middleOf(letter)).value()),
                    testing::AnyOf(letter, letter + 1));
    }
}

TEST_F(PdfReadingTest, AFormShowsWhatIsFilledInAlsoIfItWasStoredWithoutItsLook)
{
    // A look that fills its whole box, so the ink shows exactly where and how large the field is
    // drawn.
    const QString stored =
        "<</Type/XObject/Subtype/Form/BBox[0 0 200 50]/Length 24>>\nstream\n0 0 200 50 re f\nendstream";
    // Each call writes the file anew. The fifth object is the field, listed both in the form and
    // on the page, and the sixth is its stored look, used only if the field refers to it.
    const auto inkOfField = [&](const QString& form, const QString& look) {
        PdfSource source(PdfBuilder::write(
            folder.filePath("form.pdf"),
            {"<</Type/Catalog/Pages 2 0 R/AcroForm<</Fields[5 0 R]" + form + ">>>>",
             "<</Type/Pages/Kids[3 0 R]/Count 1>>",
             "<</Type/Page/Parent 2 0 R/MediaBox[0 0 612 792]/Annots[5 0 R]>>", "<</Title(Form)>>",
             "<</Type/Annot/Subtype/Widget/FT/Tx/T(name)/V(Ada)/F 4/Rect[100 600 300 650]" + look + ">>",
             stored}));
        return inkOn(source, 0);
    };
    // The field's rectangle goes from 600 to 650, counted from the foot of a page 792 high. From
    // the top that is 792 - 650 = 142, with a height of 50.
    EXPECT_TRUE(TestReader::isNear(inkOfField({}, "/AP<</N 6 0 R>>"), {100, 142, 200, 50}));

    const QString font = "/DR<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>/DA(/F 12 Tf 0 g)";
    // Without a stored look the value itself has to be drawn, as a short word at the field's left
    // end. An empty field would fail as well, since no rectangle contains a null one.
    for (const QString& form : {font, font + "/NeedAppearances true"})
        EXPECT_TRUE(QRect(100, 142, 40, 50).contains(inkOfField(form, {}))) << form.toStdString();
}

// Fitting 3 points into, say, 600 pixels takes a scale of 200. At that scale a column of 1000
// pages of 14400 points would be 2.88 billion pixels high, more than a 32-bit int can hold, and
// pages could end up out of order.
TEST_F(PdfReadingTest, FittingATinyPageLeavesAColumnOfHugeOnesInOrder)
{
    PdfBuilder pdf;
    pdf.page("tiny", {}).pageEntries("/MediaBox[0 0 3 3]");
    for (int page = 1; page <= 1000; ++page)
        pdf.page(QString::number(page), {}).pageEntries("/MediaBox[0 0 14400 14400]");
    TestReader reader(add(pdf), [](auto& view) { view.setContinuousScroll(true); });
    reader.press(Qt::Key_End);
    EXPECT_EQ(reader.pageLabel(), "1000");
    EXPECT_EQ(pagesInSight(reader).size(), 1);
}

// Twice as many endless drawings as there are threads are started, enough to fill the pool and a
// queue behind it. The other title's page has to be drawn before even one of them gives up.
TEST_F(PdfReadingTest, NoTitleWaitsForAnotherWhosePageNeverEnds)
{
    const auto endless =
        std::make_shared<PdfSource>(PdfBuilder().endlessPage("1").write(folder.filePath("a.pdf")));
    const auto sound = std::make_shared<PdfSource>(PdfBuilder::textbook().write(folder.filePath("b.pdf")));
    // Shared with the tasks, along with the source, so that both live on even if the test ends
    // before the tasks do.
    const auto ended = std::make_shared<std::atomic<int>>();
    const int drawings = 2 * workers().maxThreadCount();
    for (int drawing = 0; drawing < drawings; ++drawing)
        workers().start([endless, ended] { *ended += endless->render(0, {100, 100}).isNull(); });

    EXPECT_FALSE(await(inBackground([sound] { return sound->render(0, {100, 100}); })).isNull());
    // Checked after the sound page has come, to show that it didn't merely wait for the endless
    // ones to end. They do end later, each with a null picture.
    EXPECT_EQ(*ended, 0);
    EXPECT_TRUE(waitUntil([&] { return *ended == drawings; }));
}

// The failure is told on the page itself. It isn't reported as an error of the whole view and
// doesn't keep the reader from turning on.
TEST_F(PdfReadingTest, APageThatCannotBeDrawnSaysSoAndTheNextIsShown)
{
    TestReader reader(add(PdfBuilder().endlessPage("1").page("2", "Sound")));
    EXPECT_EQ(reader.findChild<PdfPageView*>()->notice(), "This page can’t be shown.");
    reader.nextPage();
    EXPECT_EQ(reader.pageLabel(), "2");
    EXPECT_THAT(reader.heard.errors, testing::IsEmpty());
}

// Draws the page a quarter of a pixel off and a little larger, as happens when the screen's scale
// isn't whole. The picture must equal the one drawn in place, so its pixels must not be smoothed
// over their neighbours.
TEST_F(PdfReadingTest, APageThatBeginsAmidAPixelIsNotBlurred)
{
    TestReader reader(add(PdfBuilder().page("1", "Roots drink water.")));
    PdfPageView* page = pagesInSight(reader).at(0);
    const auto shownWith = [&](double part) { // of a pixel, before the page and beyond it
        QImage canvas(page->size(), QImage::Format_RGB32);
        QPainter painter(&canvas);
        painter.translate(part, part);
        // Enlarges the page by a quarter of a pixel in all. Together with the shift, its far edge
        // lies half a pixel beyond the usual place.
        painter.scale(1 + part / page->width(), 1 + part / page->height());
        page->render(&painter);
        return canvas.copy(QRect({2, 2}, page->size() - QSize(4, 4))); // without its frame
    };
    EXPECT_EQ(shownWith(0.25), shownWith(0));
}

TEST_F(PdfReadingTest, ASearchHitScrollsToItsWord)
{
    const BookPtr book =
        add(PdfBuilder().page("1", "One").page("2", QString("Filler\n").repeated(30) + "A needle here"));
    TestReader reader(book, [](auto& view) { view.setScale(2); });
    const auto hits = await(book->search("needle", LXSearchOptionEnum::Content))->getTextHits();
    reader.go(hits->getBookLocation(hits->tokens().first()).value());
    // Means that the word lies at least 20 pixels within the top and bottom edges: for a height of
    // 800, 400 give or take 380 is 20 to 780.
    EXPECT_NEAR(rectOfWords(reader, "needle").top(), reader.height() / 2., reader.height() / 2. - 20);
}

// The hit is one although it spans two pages. The hyphen at the break and the head of the next
// page must not keep it from being found, and each page marks its own part.
TEST_F(PdfReadingTest, WordsThatGoOnOverleafAreFoundAndMarkedOnBothPages)
{
    PdfBuilder pdf;
    for (const auto& [label, text] :
         {std::pair("1", "Trees 1\nRoots drink rain-"), std::pair("2", "Trees 2\nwater that falls."),
          std::pair("3", "Trees 3\nSeeds sleep.")})
        pdf.page(label, text);
    const BookPtr book = add(pdf);
    const QString words = "drink rainwater that";
    EXPECT_EQ(await(book->search(words, LXSearchOptionEnum::Content))->getTextHits()->tokens().size(), 1);
    TestReader reader(book);
    EXPECT_FALSE(rectOfWords(reader, words).isNull());
    reader.goToPage("2");
    EXPECT_FALSE(rectOfWords(reader, words).isNull());
}

// The pages are higher than the window, so "End" is in sight only if going back leads to the foot
// of the page and not to its top.
TEST_F(PdfReadingTest, GoingBackAPageLandsAtItsEnd)
{
    const QString page = QString("Filler\n").repeated(32);
    TestReader reader(add(PdfBuilder().page("1", page + "End of one").page("2", page + "End of two")),
                      [](auto& view) { view.fitToWidth(); });
    // At the top of a page, two steps of the wheel aren't enough to turn it, and a third is. The
    // steps have to add up even though events are handled in between.
    const QList<std::function<void()>> waysBack{[&] { reader.press(Qt::Key_PageUp); },
                                                [&] {
                                                    reader.wheel(-2); // not yet a push firm enough
                                                    drainEvents();
                                                    EXPECT_EQ(reader.pageLabel(), "2");
                                                    reader.wheel(-1);
                                                },
                                                [&] { reader.view->previousPage(); }};
    for (const auto& goBack : waysBack) {
        reader.nextPage();
        EXPECT_EQ(reader.pageLabel(), "2");
        reader.move(goBack);
        EXPECT_EQ(reader.pageLabel(), "1");
        EXPECT_FALSE(rectOfWords(reader, "End").isEmpty());
    }
}

TEST_F(PdfReadingTest, AHeldKeyShowsEachPageDrawn)
{
    PdfBuilder pdf;
    for (int page = 1; page <= 21; ++page)
        pdf.page(QString::number(page), QString("A line of text\n").repeated(34));
    TestReader reader(add(pdf));
    for (const bool isFacing : {false, true}) {
        reader.view->setPreferFacingPages(isFacing);
        reader.goToPage("1");
        // Moves are counted from here on, so the jump to the first page isn't among them.
        const qsizetype moves = reader.heard.moves.size();
        bool isHeld = false;
        TestReader::require(
            [&] {
                // Each time the condition is tried, one more key press is sent. The first is a
                // fresh one and the others are repeats, as when a key is held down.
                QKeyEvent event(QEvent::KeyPress, Qt::Key_PageDown, {}, {}, std::exchange(isHeld, true));
                QCoreApplication::sendEvent(reader.windowHandle(), &event);
                // Checked right after each press, so a page that is turned to while it is still
                // being drawn fails here.
                for (const PdfPageView* page : pagesInSight(reader))
                    EXPECT_FALSE(page->drawn().isRunning());
                // From the first of 21 pages it takes 20 moves to the last. In pairs the first
                // stands alone and the other 20 make ten spreads, so it takes 10.
                return reader.heard.moves.size() - moves == (isFacing ? 10 : 20);
            },
            "each page to be reported");
    }
}

TEST_F(PdfReadingTest, ALineThatWasScrolledToIsReturnedToLaterAndAfterAJump)
{
    QString lines;
    for (int line = 10; line < 44; ++line)
        lines += QString("Line %1\n").arg(line);
    const BookPtr book = add(PdfBuilder().page("1", lines).page("2", lines));
    for (const bool isContinuous : {false, true}) {
        // The same layout each time the title is opened, so that places can be compared between
        // readers.
        const auto prepare = [&](ViewerBookViewController& view) {
            view.fitToWidth();
            view.setContinuousScroll(isContinuous);
        };
        QRect line;
        {
            TestReader reader(book, prepare);
            // Needed for the second round, in which the title opens where the first one left it.
            reader.goToPage("1");
            const LXBookLocation top = reader.view->currentLocation();
            reader.wheel(3);
            // The place is looked up in the background. The jump below must not come before the
            // line is known, or going back could only lead to the old place.
            TestReader::require([&] { return reader.view->currentLocation() != top; }, "the line's place");
            line = rectOfWords(reader, "Line 25");
            reader.goToPage("2");
            reader.move([&] { reader.view->back(); });
            EXPECT_TRUE(TestReader::isNear(rectOfWords(reader, "Line 25"), line));
        }
        {
            TestReader reader(book, prepare);
            EXPECT_TRUE(TestReader::isNear(rectOfWords(reader, "Line 25"), line));
            reader.wheel(-2);
            line = rectOfWords(reader, "Line 25"); // and the title is closed right away
        }
        TestReader reader(book, prepare);
        // Less strict than above, as the reader was closed right after scrolling: the place may
        // come back up to one and a half lines off.
        EXPECT_NEAR(rectOfWords(reader, "Line 25").top(), line.top(), 1.5 * line.height());
    }
}

// With the limit at zero the title closes before the line is known. The page alone would give an
// offset of 0, so a greater one shows that the lookup still ended and was saved after the reader
// had gone.
TEST_F(PdfReadingTest, APlaceThatIsStillLookedUpAsTheTitleClosesIsSavedAfterwards)
{
    PdfRenderer::longestLookup = 0ms;
    const BookPtr book = add(PdfBuilder().page("1", QString("Roots drink water.\n").repeated(40)));
    {
        TestReader reader(book, [](auto& view) { view.fitToWidth(); });
        reader.wheel(3);
    }
    TestReader::require([&] { return book->lastLocation().value().cfi().offset() > 0; }, "the line");
}

TEST_F(PdfReadingTest, ABusyComputerLeavesNoPageWithoutItsWords)
{
    PdfSource source(writePage("72 700 Td (Roots) Tj"));
    // The limit is shared by the whole program. It is shortened here, and the usual value is kept
    // to be put back at the end.
    const auto usual = formats::Decoder::timeLimit.exchange(1s);
    const PausedProcesses busy;
    EXPECT_EQ(source.places(0)->text().trimmed(), "Roots");
    formats::Decoder::timeLimit = usual;
}

TEST_F(PdfReadingTest, AReaderWhoLeftAtTheFootOfAPageReturnsThere)
{
    const BookPtr book =
        add(PdfBuilder().page("1", QString("Tree\n").repeated(20) + "Root").page("2", "Leaf"));
    const auto prepare = [](ViewerBookViewController& view) {
        view.setScale(1);
        view.setContinuousScroll(true);
    };
    {
        TestReader reader(book, prepare);
        // Scrolls by keys until the last line of the page is almost at the top, so the next page
        // fills most of the window. The place saved must still be that line and not the page after
        // it.
        while (rectOfWords(reader, "Root").top() > 45)
            reader.press(Qt::Key_Down);
    }
    TestReader reader(book, prepare);
    EXPECT_LT(rectOfWords(reader, "Root").top(), 100);
}

// Offset 5 is at the very start of the second line, after "Top" and the break. At this scale it
// would be easy to show the start and cut off "End".
TEST_F(PdfReadingTest, ALineIsShownWholeIfItFits)
{
    const BookPtr book = add(PdfBuilder().page("1", "Top\nA line of some forty-five letters up to its End"));
    TestReader reader(book, [](auto& view) { view.setScale(2); });
    reader.go(LXBookLocation(book->id(), Cfi::inPdf(0, 5)));
    EXPECT_FALSE(rectOfWords(reader, "End").isEmpty());
}

TEST_F(PdfReadingTest, ZoomingKeepsTheWordUnderThePointerAndTheViewComesBackAsItWas)
{
    const QString lines = QString("Roots drink water from the soil all day long\n").repeated(20);
    // The line with "sunlight" has twenty others above and below it, so the word can stay under
    // the pointer without the page's edges getting in the way.
    const BookPtr book =
        add(PdfBuilder().page("1", lines).page("2", lines + "It has some sunlight too.\n" + lines));
    for (const bool isContinuous : {false, true}) {
        double scale = 0;
        QRect zoomed;
        {
            TestReader reader(book, [=](auto& view) { view.setContinuousScroll(isContinuous); });
            reader.goToPage("2");
            const QRect word = rectOfWords(reader, "sunlight");
            // Zooms in with the pointer on the word. Its box must more than double in width and
            // still contain the point it was zoomed at.
            reader.wheel(-10, Qt::ControlModifier, word.center());
            const QRect held = rectOfWords(reader, "sunlight");
            EXPECT_GT(held.width(), 2 * word.width());
            EXPECT_TRUE(held.contains(word.center()));

            // With Shift the wheel goes sideways only: the word moves left and keeps its height.
            reader.wheel(1, Qt::ShiftModifier);
            zoomed = rectOfWords(reader, "sunlight");
            EXPECT_LT(zoomed.left(), held.left());
            EXPECT_EQ(zoomed.top(), held.top());
            scale = reader.view->scale();
        }
        // The scale is handed over by the test, so only the place has to come from the book.
        // Sideways it must be nearly exact.
        TestReader reader(book, [=](auto& view) {
            view.setContinuousScroll(isContinuous);
            view.setScale(scale);
        });
        const QRect back = rectOfWords(reader, "sunlight");
        EXPECT_NEAR(back.left(), zoomed.left(), 2);
        EXPECT_NEAR(back.top(), zoomed.top(), 50); // a line comes back where lines are read
    }
}

// The heading is short and already in sight, so a jump to it must not scroll sideways to where its
// line begins.
TEST_F(PdfReadingTest, AJumpGoesSidewaysOnlyToShowItsLine)
{
    const QString line = "A line of text that is as long as lines of prose are";
    const BookPtr book = add(PdfBuilder().page("1", line + "\nHeading\n" + line));
    TestReader reader(book, [](auto& view) { view.setScale(1.2); });
    const int left = rectOfWords(reader, "Heading").left();
    // Two past the long line's length, to get over the line break to the heading's start.
    reader.go(LXBookLocation(book->id(), Cfi::inPdf(0, int(line.size()) + 2)));
    EXPECT_EQ(rectOfWords(reader, "Heading").left(), left);
}

TEST_F(PdfReadingTest, WhatWasMarkedStaysInSightWhenThePageBecomesTooWide)
{
    TestReader reader(add(PdfBuilder().page("1", "Roots drink")), [](auto& view) { view.setScale(1); });
    const QRect words = rectOfWords(reader, "Roots drink");
    reader.drag({words.left(), words.center().y()}, {words.right(), words.center().y()});
    TestReader::require([&] { return reader.heard.selection.has_value(); }, "a selection");
    reader.resize(500, reader.height());
    reader.view->clearTextSelection();
    // The full width shows that the words aren't cut off by the narrower window and that the scale
    // is unchanged.
    EXPECT_EQ(rectOfWords(reader, "Roots drink").width(), words.width());
}

// Object 7 is the second page, as the builder numbers its pages 5, 7 and so on. The target is a
// point near the foot of that page, so "Target" is in sight only if the height is followed too,
// not just the page.
TEST_F(PdfReadingTest, ALinkLeadsToItsTargetAlsoFromWithinAHighlight)
{
    TestReader reader(
        add(PdfBuilder()
                .page("1", "Link")
                .pageEntries("/Annots[<</Subtype/Link/Rect[72 716 300 734]/Dest[7 0 R/XYZ 70 134 null]>>]")
                .page("2", QString("Filler\n").repeated(30) + "Target")),
        [](auto& view) { view.fitToWidth(); });
    const QRect link = rectOfWords(reader, "Link");
    reader.drag({link.left(), link.center().y()}, {link.right(), link.center().y()});
    TestReader::require([&] { return reader.heard.selection.has_value(); }, "a selection");
    reader.view->highlightSelectedText({});
    // The link lies under the highlight, and the click has to follow it and not merely pick the
    // highlight.
    reader.move([&] { reader.click(link.center()); });
    EXPECT_EQ(reader.pageLabel(), "2");
    EXPECT_FALSE(rectOfWords(reader, "Target").isEmpty());
}

// Targets count from 0, so "2" leads to the page labelled 3. The links are in the same place on
// each page, which is why one point serves for all the clicks. Of the two addresses only the web
// one may be opened, so exactly one is heard of.
TEST_F(PdfReadingTest, LinksLeadToPagesAndOnlySafeOnesLeave)
{
    TestReader reader(add(PdfBuilder()
                              .page("1", "Link")
                              .link("2")
                              .page("2", "Link")
                              .link("file:///etc/passwd")
                              .page("3", "Link")
                              .link("https://example.org/")));
    const QPoint link = rectOfWords(reader, "Link").center();
    reader.move([&] { reader.click(link); });
    EXPECT_EQ(reader.pageLabel(), "3");
    EXPECT_TRUE(reader.view->canGoBack());
    reader.click(link);
    reader.previousPage();
    reader.click(link);
    EXPECT_THAT(reader.heard.openedUrls, ElementsAre(QUrl("https://example.org/")));
}

// On the first page the address is in the text and also has a link drawn over it, which must count
// as one. On the second there is only the text, and the link has to be made from it.
TEST_F(PdfReadingTest, AnAddressInTheTextIsALinkOnce)
{
    PdfSource source(PdfBuilder()
                         .page("1", "https://example.org/leaves")
                         .link("https://example.org/leaves")
                         .page("2", "https://example.org/roots")
                         .write(folder.filePath("addresses.pdf")));
    EXPECT_EQ(source.links(0).size(), 1) << "drawn over the text";
    EXPECT_EQ(source.links(1).size(), 1) << "only in the text";
}

TEST_F(PdfReadingTest, PrintsTheChosenPagesWithTheirText)
{
    const BookPtr book = engine.addDownloadedPdf("pdf");
    TestReader reader(book);
    const auto pages = await(book->getPageLabels())->tokens();
    const QString path = folder.filePath("printed.pdf");
    // With the labels i, ii, 1, 2, 3 these are pages 2 and 3, so the second sheet holds "This is
    // page 3."
    EXPECT_EQ(await(reader.view->print(pages[3], pages[4], std::make_shared<QPdfWriter>(path))), 2);

    QPdfDocument printed;
    printed.load(path);
    ASSERT_EQ(printed.pageCount(), 2);
    EXPECT_TRUE(printed.getAllText(1).text().contains("This is page 3."));
}

// A printed page is a picture with its text laid beneath. Reading the print back and comparing the
// boxes of its lines with the ink shows whether the two still match for each shape of page.
TEST_F(PdfReadingTest, PrintedTextLiesBeneathItsPictureOnCroppedAndTurnedPages)
{
    const BookPtr book = add(pagesOfEveryShape());
    const TestReader reader(book);
    const auto pages = await(book->getPageLabels())->tokens();
    const QString path = folder.filePath("printed.pdf");
    await(reader.view->print(pages.first(), pages.last(), std::make_shared<QPdfWriter>(path)));

    PdfSource printed(path);
    for (int page = 0; page < shapes.size(); ++page) {
        SCOPED_TRACE(shapes[page].toStdString());
        const auto places = printed.places(page);
        QRectF text;
        for (const PdfPlaces::Line& line : places->lines())
            text |= line.box;
        EXPECT_TRUE(TestReader::isNear(text.toRect(), inkOn(printed, page)));
        EXPECT_THAT(places->text().toStdString(), testing::HasSubstr("Roots drink water."));
    }
}

// The second page is twice as wide as it is high pages' usual 612 points, so at one common scale
// it would stick out of the column. Each page is fitted on its own instead.
TEST_F(PdfReadingTest, ALandscapePageFitsTheWidthOfAColumnAndFillsItsSheet)
{
    const BookPtr book = add(PdfBuilder()
                                 .page("1", "Upright")
                                 .page("2", "A long enough line")
                                 .pageEntries("/MediaBox[0 0 1224 792]"));
    const TestReader reader(book, [](auto& view) {
        view.setContinuousScroll(true);
        view.fitToWidth();
    });
    for (const PdfPageView* page : reader.findChildren<PdfPageView*>())
        EXPECT_NEAR(page->width(), reader.width(), 50);

    const auto pages = await(book->getPageLabels())->tokens();
    const QString path = folder.filePath("printed.pdf");
    await(reader.view->print(pages.last(), pages.last(), std::make_shared<QPdfWriter>(path)));
    PdfSource printed(path);
    const QRect ink = inkOn(printed, 0);
    // The page was turned to fill an upright sheet, so its one line now runs along the sheet's
    // height.
    EXPECT_GT(ink.height(), ink.width());
    EXPECT_LT(ink.center().x(), printed.pageSizes()[0].width() / 2); // its top lies on the left
}

// At 1.1 the page is about 1346 by 330 pixels. The bar needed for its width must not bring up the
// other one.
TEST_F(PdfReadingTest, APageThatIsOnlyTooWideScrollsOnlySideways)
{
    TestReader reader(add(PdfBuilder().page("1", "Wide").pageEntries("/MediaBox[0 0 1224 300]")),
                      [](auto& view) { view.setScale(1); });
    reader.view->setScale(1.1);
    for (const QScrollBar* bar : reader.findChildren<QScrollBar*>())
        EXPECT_EQ(bar->maximum() > 0, bar->orientation() == Qt::Horizontal);
}

TEST_F(PdfReadingTest, AJobWithAPageThatCannotBeDrawnPrintsNothing)
{
    QFile file(PdfBuilder().page("1", "Sound").page("2", "Lost").write(folder.filePath("title.pdf")));
    ASSERT_TRUE(file.open(QIODevice::ReadWrite));
    // Points the second page at object 0, which is never a real one. The text has the same length
    // as before, so the positions of the objects in the file's table still hold.
    const QByteArray damaged = file.readAll().replace("5 0 R 7 0 R", "5 0 R 0 0 R");
    // Written over the old content from the start, and flushed so that it is on disk before the
    // file is opened by its name.
    ASSERT_TRUE(file.reset() && file.write(damaged) && file.flush());
    const BookPtr book = engine.addDownloadedFile("pdf", file.fileName());
    const TestReader reader(book);
    const auto pages = await(book->getPageLabels())->tokens();

    QBuffer output;
    output.open(QIODevice::WriteOnly);
    EXPECT_THROW(await(reader.view->print(pages[0], pages[1], std::make_shared<QPdfWriter>(&output))),
                 PraxionError);
    // The first page is sound, but not even that may reach the output when a later one fails.
    EXPECT_EQ(output.size(), 0);
}

} // namespace
