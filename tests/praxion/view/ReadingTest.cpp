/*
 * Drives the reading view as a reader would, with keys, wheel, links and settings, and checks the
 * places, events and pictures that result, also when the web engine's process dies or hangs. A
 * test adds a built title to the fixture's engine and opens it in a test reader, whose record of
 * events, moves, scrolls and errors is then compared. The pages live in another process, so their
 * state is polled or awaited rather than read once. Tests that depend on pauses or on the time
 * between crashes install a ManualScheduler before they open the reader.
 */
#include "fixtures/PdfBuilder.h"
#include "platform/Workers.h"
#include "praxion/PraxionError.h"
#include "praxion/content/TitleContent.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/SampleBooks.h"
#include "praxion/view/epub/PageWatch.h"
#include "praxion/view/support/TestEpubReader.h"
#include "support/ManualScheduler.h"
#include "support/OwnProcesses.h"

#include <QBuffer>
#include <QLayout>
#include <QLineEdit>
#include <QPdfWriter>
#include <QScopedValueRollback>
#include <QSemaphore>
#include <QThreadPool>
#include <QWebEnginePage>
#include <gmock/gmock.h>

#include <csignal>

using testing::ElementsAre;
using testing::IsEmpty;
using Cause = LXNavigation::Cause;

namespace {

// Serves both as the preparation handed to a reader before its first page and as a change to a
// view already in use.
void paginate(ViewerBookViewController& view)
{
    view.contentControls()->setPaginationColumnsMode(LXPaginationColumnsModeEnum::Two);
    view.contentControls()->setPaginatedView(true);
}

/// Returns once another has taken its place.
void killProcessOf(TestEpubReader& reader)
{
    const qint64 process = reader.page()->renderProcessPid();
    // A pid of 0 means that no process is there, and kill() with 0 would signal the whole process
    // group of the test.
    ASSERT_GT(process, 0);
    kill(pid_t(process), SIGKILL);
    // The old pid may still be reported just after the kill, and 0 while there is no successor.
    // Neither counts, and a new pid counts only when its page has stopped loading.
    ASSERT_TRUE(waitUntil([&] {
        return !QList<qint64>{0, process}.contains(reader.page()->renderProcessPid())
               && !reader.page()->isLoading();
    }));
}

/// Has everything wait that is done in the background.
class BusyWorkers
{
    Q_DISABLE_COPY_MOVE(BusyWorkers)

public:
    // Puts one blocked task on every thread that the pool may have: with a maximum of 8, eight
    // tasks wait at the gate. Work started later queues up behind them until this object is
    // destroyed.
    BusyWorkers()
    {
        for (int worker = 0; worker < workers().maxThreadCount(); ++worker)
            workers().start([this] { m_gate.acquire(); });
    }
    ~BusyWorkers()
    {
        // One permit for each blocked task. The tasks reach the gate through this object, so they
        // have to be done before it goes. The wait also covers the work that queued up meanwhile.
        m_gate.release(workers().maxThreadCount());
        workers().waitForDone();
    }

private:
    // Begins without permits, so an acquire blocks until the destructor releases.
    QSemaphore m_gate;
};

// Nothing if the book opens, otherwise the kind of its BookOpenError. Any other exception passes
// through and fails the test.
std::optional<BookOpenError::Kind> openFailure(const BookPtr& book)
{
    try {
        await(ViewerBookViewController::create(book));
        return std::nullopt;
    } catch (const BookOpenError& error) {
        return error.kind();
    }
}

struct Reading : testing::Test
{
    // The id is fixed, and tests rely on it when they fetch the book again after a restart or
    // build a location by hand. A test that needs several titles side by side gives them ids of
    // its own.
    BookPtr add(const EpubBuilder& epub = longBook()) { return engine.addDownloadedTitle("tides", epub); }

    TestEngine engine;
};

/// The one that shows pages, which the web engine starts by others of its own; 0 if there is none yet.
pid_t findPageProcess()
{
    QList<pid_t> processes = childrenOf("self");
    // A breadth-first walk: the children of each process are appended to the list being walked. It
    // goes by index because appending may move the elements, which would break iterators.
    for (qsizetype index = 0; index < processes.size(); ++index) {
        const QString process = QString::number(processes[index]);
        QFile command("/proc/" + process + "/cmdline");
        // A process may have ended since it was listed; its file then doesn't open and the walk
        // goes on. The arguments are separated by zero bytes, which a QByteArray search passes
        // over.
        if (command.open(QFile::ReadOnly) && command.readAll().contains("--type=renderer"))
            return processes[index];
        processes += childrenOf(process);
    }
    return 0;
}

} // namespace

TEST_F(Reading, ReportsEachMoveInOrderAndWithItsOwnIdentity)
{
    TestEpubReader reader(add());
    EXPECT_THAT(reader.heard.events,
                ElementsAre("show", "hide", "navigated", "complete", "at start", "not at end"));
    EXPECT_EQ(reader.heard.moves.last().cause, Cause::Opening);
    EXPECT_FALSE(reader.view->hasPreviousPage());

    reader.heard.events.clear();
    reader.goToPage("3");
    // Page 3 lies in the chapter that is already open, so the jump completes without a new page
    // being brought up.
    EXPECT_THAT(reader.heard.events, testing::Not(testing::Contains("show")));
    EXPECT_THAT(reader.heard.events, testing::Contains("complete"));
    // The first number is the chapter, the second the paragraph. The space at the end matters:
    // without it, Para1x2 would also be found in Para1x21.
    EXPECT_TRUE(reader.shows("Para1x21 "));

    const LXBookLocation page9 = reader.locationOfPage("9");
    const LXBookLocation page15 = reader.locationOfPage("15");
    reader.heard.events.clear();
    // The second jump sets out before this one has arrived. The events must then read like those
    // of a single move, and the identity returned here must not turn up among the moves.
    const LXNavigation overtaken = reader.view->navigate(page9);
    reader.go(page15);
    EXPECT_THAT(reader.heard.events,
                ElementsAre("show", "hide", "navigated", "complete", "not at start", "not at end"));
    EXPECT_FALSE(reader.heard.moves.contains(overtaken));
    EXPECT_EQ(reader.view->currentLocation(), page15);
    EXPECT_TRUE(reader.shows("Para3x21 "));
    EXPECT_THAT(reader.heard.scrolls, IsEmpty());
}

TEST_F(Reading, TakesSettingsAndAPlaceBeforeTheFirstPage)
{
    const BookPtr book = add();
    // Index 9 is the page labelled 10. The sample has six pages to a chapter and ten paragraphs to
    // a page, so this is the fourth page of chapter 2, which begins with paragraph 31.
    const auto place = await(book->getPageLabels())->getBookLocation({9});
    LXNavigation jump;
    TestEpubReader reader(book, [&](ViewerBookViewController& view) {
        // A size beyond the range is cut to the largest one instead of being refused, so 99
        // becomes 11.
        view.setTextSize(99);
        EXPECT_EQ(view.textSize(), 11);
        view.contentControls()->setMode(LXBookContentModeEnum::Night);
        jump = view.navigate(*place);
    });
    // The jump takes the place of the opening move: it is the one move heard, and there is no
    // earlier place to go back to.
    EXPECT_THAT(reader.heard.moves, ElementsAre(jump));
    EXPECT_THAT(reader.view->backNavigationList(), IsEmpty());
    EXPECT_TRUE(reader.shows("Para2x31 "));
    // The night colour has to reach all four edges of the view, margins included.
    EXPECT_TRUE(waitUntil([&] { return reader.extentOf(QColor("#2f2f38")) == reader.view->rect(); }));
}

TEST_F(Reading, AtNightOnlyAPictureIsBrightAndItsPaperEndsWithIt)
{
    // The drawing has no shapes, so any white found later is the paper laid behind it. Its sides
    // are two to one, which the check of width against height relies on.
    const QByteArray drawing = R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 100"/>)";
    TestEpubReader reader(add(EpubBuilder()
                                  .resource("wide.svg", drawing)
                                  .document("a.xhtml", R"(<html xmlns="http://www.w3.org/1999/xhtml">
                                      <body style="border: 40px solid #eee">
                                      <img src="wide.svg" style="width: 100%"/></body></html>)")),
                          [](auto& view) { view.contentControls()->setMode(LXBookContentModeEnum::Night); });
    // The view is so low that height is what limits the picture: 800 pixels of width would need
    // 400 of height. The paper has to shrink along with it and stay two to one.
    reader.resizeAndWait(900, 350);
    EXPECT_TRUE(waitUntil([&] {
        const QSize paper = reader.extentOf(Qt::white).size();
        return paper.height() > 100 && std::abs(paper.width() - 2 * paper.height()) < 4;
    }));
    EXPECT_TRUE(reader.extentOf(QColor("#77778a")).isEmpty());
}

TEST_F(Reading, ANarrowHeadingBreaksBetweenItsWords)
{
    // No-break spaces join all the words, so the line offers no ordinary place to break, and 8em
    // is too narrow for the whole heading.
    TestEpubReader reader(
        add(EpubBuilder().chapter("One", "<h2 style='width: 8em'>Chapter&#160;1.&#160;Overview</h2>")));
    // A range has one rectangle for each line that it touches, so a single one means that the last
    // word is in one piece.
    EXPECT_EQ(reader.evaluate(R"(
        const text = doc.querySelector("h2").firstChild;
        const word = doc.createRange();
        word.setStart(text, text.data.indexOf("Overview"));
        word.setEnd(text, text.length);
        return word.getClientRects().length;)"),
              1);
}

TEST_F(Reading, KeepsThePlaceThroughEverySettingResizeAndRestart)
{
    LXBookLocation place;
    {
        TestEpubReader reader(add());
        reader.goToPage("9");
        reader.wheel(3);
        ASSERT_TRUE(waitUntil([&] { return !reader.heard.scrolls.isEmpty(); }));
        reader.goToPage("10");
        place = reader.view->currentLocation();

        LXBookContentControls& controls = *reader.view->contentControls();
        // The changes build on one another without a jump in between, so a small drift in one
        // layout would be carried into the next and show up as another location.
        const std::vector<std::function<void()>> changes{
            [&] { reader.view->setTextSize(9); },
            [&] { controls.setAll(LXBookFontEnum::OpenDyslexic, 2, 5, LXBookContentModeEnum::Sepia, false); },
            [&] { reader.resizeAndWait(500, 400); },
            [&] { paginate(*reader.view); },
            [&] { reader.resizeAndWait(1100, 800); },
            [&] { reader.view->setTextSize(1); },
            [&] { controls.resetAllToDefault(); },
        };
        for (const auto& change : changes) {
            change();
            reader.awaitText("Para2x31 ");
            EXPECT_EQ(reader.view->currentLocation(), place);
        }
    }
    // The first reader has closed with its scope, so the place can come only from what was stored.
    // The book is fetched again from the restarted engine.
    engine.restart();
    TestEpubReader reader(engine.book("tides"));
    EXPECT_EQ(reader.view->currentLocation(), place);
    EXPECT_TRUE(reader.shows("Para2x31 "));
}

TEST_F(Reading, TextSizeReachesSizesThatTheTitleStatesOutright)
{
    // Three ways to a size: pixels by a class, points on the element itself, and nothing stated.
    // Scaling the root size alone would enlarge just the third.
    const QString body = R"(<p class="a">Alpha</p><p style="font-size: 9pt">Beta</p><p>Gamma</p>)";
    TestEpubReader reader(
        add(EpubBuilder().document("a.xhtml", xhtml(body, "<style>.a { font-size: 14px }</style>"))));
    const QStringList words{"Alpha", "Beta", "Gamma"};
    QMap<QString, int> widths;
    for (const QString& word : words)
        widths[word] = reader.rectOf(word).width();

    // The words were measured at the default size. Each has to become more than 2.3 times as wide,
    // so none may lag behind the others.
    reader.view->setTextSize(11);
    for (const QString& word : words)
        EXPECT_TRUE(waitUntil([&] { return reader.rectOf(word).width() > 2.3 * widths[word]; }))
            << word.toStdString();
}

TEST_F(Reading, ABoxGrowsWithItsText)
{
    const QString style = "<style>div { height: 40px; overflow: hidden } h2 { height: 30px }</style>";
    // Twelve repeats wrap into many lines at the largest size, and the heading has two. The
    // heights in the style sheet, 40 and 30 pixels, can hold neither.
    const QString body =
        "<div>" + QString("High water ").repeated(12) + "</div><h2>Low<br/>tide</h2><p>End</p>";
    TestEpubReader reader(add(EpubBuilder().document("a.xhtml", xhtml(body, style))));
    reader.view->setTextSize(reader.view->maxTextSize());
    EXPECT_TRUE(waitUntil([&] { return reader.rectOf("End").height() > 40; }));
    // Were the box still 40 pixels high, the heading would follow after about one line and the
    // rest would be cut off. Five line heights show that it has grown.
    EXPECT_GE(reader.rectOf("Low").top(), reader.rectOf("High").top() + 5 * reader.rectOf("High").height());
    // The second line of the heading would run over the paragraph below if its box kept 30 pixels.
    EXPECT_GE(reader.rectOf("End").top(), reader.rectOf("tide").bottom());
}

TEST_F(Reading, AScrolledPictureFitsTheViewUnlessThatWouldLeaveAStrip)
{
    // In a view 600 pixels high, the first picture fitted to the height would be 400 wide, but the
    // second only about 130. The second therefore keeps its width and is scrolled through.
    TestEpubReader reader(
        add(EpubBuilder()
                .resource("page.png", EpubBuilder::png({800, 1200}))
                .resource("strip.png", EpubBuilder::png({800, 3700}))
                .chapter("One", R"(<img src="page.png" alt=""/><img src="strip.png" alt=""/>)")));
    const auto sizeOf = [&](const QString& name) {
        return reader
            .evaluate(
                QString("const { width, height } = doc.querySelector('[src^=%1]').getBoundingClientRect();"
                        "return [width, height]")
                    .arg(name))
            .toList();
    };
    EXPECT_LT(sizeOf("page")[1].toDouble(), reader.view->height());
    EXPECT_TRUE(waitUntil([&] { return sizeOf("strip")[0].toDouble() > 700; }));
    // A cover, which has a page to itself, doesn't scroll.
    EXPECT_EQ(reader.evaluate("doc.querySelectorAll('h1, [src^=strip]').forEach((other) => other.remove());"
                              "return doc.documentElement.offsetHeight <= innerHeight"),
              true);
}

TEST_F(Reading, WhatIsTooWideForScrolledTextScrollsByItself)
{
    const QString wide = "Incomprehensibilities";
    // Neither body can wrap: the cells stand in one row and hold one long word each, and the pre
    // keeps its line whole.
    for (const QString& body :
         {"<table><tr>" + ("<td>" + wide + "</td>").repeated(30) + "</tr></table>",
          "<pre style='white-space: pre'>" + QString(wide + " ").repeated(30) + "</pre>"}) {
        TestEpubReader reader(add(EpubBuilder().chapter("One", body)));
        // Equal widths mean that the document as a whole cannot be scrolled sideways.
        EXPECT_EQ(reader.evaluate("const { scrollWidth, clientWidth } = doc.documentElement;"
                                  "return scrollWidth === clientWidth"),
                  true)
            << body.first(6).toStdString();
        // The overflow has to be reachable within the element itself, which is therefore wider
        // inside than out.
        EXPECT_EQ(reader.evaluate("const { scrollWidth, clientWidth } = doc.querySelector('table, pre');"
                                  "return scrollWidth > clientWidth"),
                  true);
    }
}

TEST_F(Reading, WhatStandsInATitlesMarginsStaysInSight)
{
    // The note stands from 1em to 7em beyond the text's right edge and the heading starts 3em
    // before its left one. Both fit within margins of 9em, but would be cut off if those were
    // simply taken away.
    const QString style =
        "<style>body { margin: 0 9em } p { position: relative } h2 { font-size: 1em; margin-left: -3em }"
        "b { position: absolute; right: -7em; width: 6em }</style>";
    const QString body = "<h2>Tides</h2><p>Water <b>Marginal</b> rises.</p>";
    for (const bool isPaginated : {false, true}) {
        TestEpubReader reader(
            engine.addDownloadedTitle(isPaginated ? "paged" : "scrolled",
                                      EpubBuilder().document("a.xhtml", xhtml(body, style))),
            [&](ViewerBookViewController& view) { isPaginated ? paginate(view) : void(); });
        // On facing columns the note must stay within the left half; beyond it, it would lie over
        // the text of the next column.
        const int column = isPaginated ? reader.width() / 2 : reader.width();
        EXPECT_GE(reader.rectOf("Tides").left(), 0);
        EXPECT_GT(reader.rectOf("Marginal").left(), reader.rectOf("rises").right());
        EXPECT_LE(reader.rectOf("Marginal").right(), column);

        // There is no room for them any more.
        const int height = reader.rectOf("Marginal").height();
        // The larger letters would make the 9em margins wider than the view can spare. The note
        // may now lie closer to the text, but nothing may leave the view.
        reader.view->setTextSize(reader.view->maxTextSize());
        EXPECT_TRUE(waitUntil([&] { return reader.rectOf("Marginal").height() > 2 * height; }));
        EXPECT_GE(reader.rectOf("Tides").left(), 0);
        EXPECT_LE(reader.rectOf("Marginal").right(), reader.width());
    }
}

TEST_F(Reading, TheSignsOfAProgramAreAllOfOneWidthAndNotSpreadOverTheLine)
{
    const QString style = "<style>body { text-align: justify } kbd { font-family: Menlo, monospace }</style>";
    // Many fonts lack these bracket pieces, and letters taken from another font may have another
    // width. The three samples get their font in different ways: from the pre element, from the
    // title's style sheet and from a style attribute.
    const QString body = "<pre>xx ⎛⎞</pre><pre>" + QString("yy ").repeated(99)
                         + "</pre><p><kbd>zz ⎝⎠</kbd></p>" + "<p style='font: 20px monospace'>ww ⎡⎤</p>";
    TestEpubReader reader(add(EpubBuilder().document("a.xhtml", xhtml(body, style))));
    const auto widthOf = [&](const QString& text) {
        return reader.evaluate("return rangeOf('" + text + "').getBoundingClientRect().width").toDouble();
    };
    EXPECT_NEAR(widthOf("xx"), widthOf("⎛⎞"), 0.5);
    EXPECT_NEAR(widthOf("zz"), widthOf("⎝⎠"), 0.5);
    EXPECT_NEAR(widthOf("ww"), widthOf("⎡⎤"), 0.5);
    // Five characters against two make 2.5 times the width. Justified text would stretch the space
    // between them and break the proportion.
    EXPECT_NEAR(widthOf("yy yy"), 2.5 * widthOf("yy"), 0.5);
}

TEST_F(Reading, PagesThroughColumnsWithoutLosingAParagraphInAnyDirectionOfWriting)
{
    const QList<std::pair<QString, QString>> writings{
        {"ltr", ""}, {"rtl", R"(dir="rtl")"}, {"vertical", R"(style="writing-mode: vertical-rl")"}};
    for (const auto& [name, attributes] : writings) {
        SCOPED_TRACE(name.toStdString());
        const QString style = "<style>p:last-child { background: red }</style>";
        const auto epub = EpubBuilder()
                              .document("a.xhtml", xhtml(paragraphs(1, 17), style, attributes))
                              .chapter("Last", "<p>Finis</p>");
        TestEpubReader reader(engine.addDownloadedTitle(name, epub), paginate);

        int seen = 0;
        // At least one new paragraph is expected on each spread, so 17 turns are enough. The bound
        // also ends the loop if the view stops moving.
        for (int spreads = 0; spreads < 17 && !reader.shows("Finis"); ++spreads) {
            // Paragraphs are counted strictly in order. If a turn skipped one, the count would
            // stick at the one before it and never reach 17.
            while (reader.shows(QString("Para1x%1 ").arg(seen + 1)))
                ++seen;
            if (seen == 17)
                reader.awaitColor(Qt::red); // painted, as well as laid out
            const LXBookLocation before = reader.view->currentLocation();
            reader.nextPage();
            // Locations have to grow with each turn, whichever way the columns run on the screen.
            EXPECT_GT(reader.view->currentLocation(), before);
        }
        EXPECT_EQ(seen, 17);
        EXPECT_FALSE(reader.view->hasNextPage());

        // Turning back from the last chapter has to land on the final spread of the one before,
        // not on its beginning.
        reader.previousPage();
        EXPECT_TRUE(reader.heard.atEnd);
        EXPECT_FALSE(reader.shows("Para1x1 "));
    }
}

TEST_F(Reading, ContainersLoseTheirRolesOnlyInColumnsAndNeverTheirLook)
{
    const QString body = R"(<section role="doc-chapter" aria-label="One"><p>Salt</p></section>)";
    // Gives the role and the label in one string, so a label that has been taken away reads as
    // null.
    const auto semantics = [](TestEpubReader& reader) {
        return reader.evaluate(
            "const s = doc.querySelector('section'); return `${s.getAttribute('role')} ${s.ariaLabel}`");
    };
    TestEpubReader reader(add(EpubBuilder().chapter("One", body)), paginate);
    EXPECT_EQ(semantics(reader), "none null");
    reader.view->contentControls()->setPaginatedView(false);
    EXPECT_TRUE(waitUntil([&] { return semantics(reader) == "doc-chapter One"; }));

    // A title may select by the very attribute that is replaced in columns. The red shows that
    // such a rule still applies.
    const QString style = "<style>[role=doc-chapter] { background: red }</style>";
    TestEpubReader styled(
        engine.addDownloadedTitle("styled", EpubBuilder().document("a.xhtml", xhtml(body, style))), paginate);
    styled.awaitColor(Qt::red);
}

TEST_F(Reading, WheelAndKeysScrollAndThenTurnThePage)
{
    TestEpubReader reader(add());
    // At the very start there is nothing before the page, which is reported as an event instead of
    // a move.
    reader.press(Qt::Key_PageUp);
    EXPECT_EQ(reader.heard.events.last(), "before first page");
    reader.press(Qt::Key_PageDown);
    ASSERT_TRUE(waitUntil([&] { return !reader.heard.atStart; }));
    reader.press(Qt::Key_End);
    ASSERT_TRUE(waitUntil([&] { return reader.heard.atEnd; }));
    EXPECT_EQ(reader.pageLabel(), "6");
    // The blocked workers hold up the next chapter until the end of this block, so the second key
    // falls into a turn that is still under way. It must not count as another turn.
    reader.move([&] {
        const BusyWorkers slowly;
        reader.press(Qt::Key_Space);
        reader.press(Qt::Key_PageDown); // out of impatience
    });
    // The same key that turned the page now scrolls again, which takes the view away from the
    // start of the new chapter.
    reader.press(Qt::Key_Space);
    ASSERT_TRUE(waitUntil([&] { return !reader.heard.atStart; }));
    EXPECT_EQ(reader.pageLabel(), "7");

    paginate(*reader.view);
    // The key comes straight after the switch to columns. It must turn a page by the new mode, as
    // the cause of the move shows, and not scroll by the old one.
    reader.move([&] { reader.press(Qt::Key_Down); }); // before the page has answered
    EXPECT_FALSE(reader.shows("Para2x1 "));
    EXPECT_EQ(reader.heard.moves.last().cause, Cause::PageTurn);

    TestEpubReader paged(engine.book("tides"), paginate);
    const LXBookLocation start = paged.view->currentLocation();
    // In columns a single notch of the wheel turns the page, since there is nothing to scroll.
    paged.move([&] { paged.wheel(1); });
    EXPECT_GT(paged.view->currentLocation(), start);
}

TEST_F(Reading, APictureThatComesInTakesNoScrollBack)
{
    TestEpubReader reader(add());
    // The script below scrolls and sends a load event in one step, so the page hears of the
    // picture before it hears of the scroll. Restoring the place known until then would undo the
    // scroll.
    const LXBookLocation start = reader.view->currentLocation();
    // The scroll's own event comes later.
    reader.evaluate("doc.scrollingElement.scrollTop = 900; doc.body.dispatchEvent(new Event('load'));");
    EXPECT_TRUE(waitUntil([&] { return reader.view->currentLocation() > start; }));
    EXPECT_FALSE(reader.shows("Para1x1 "));
}

TEST_F(Reading, AFlickOfTheWheelTurnsOnePageAndSteadyTurningGoesOn)
{
    ManualScheduler time;
    const QTemporaryDir folder;
    EpubBuilder epub;
    PdfBuilder pdf;
    // The same six labels go into an EPUB and a PDF, so that both kinds of title can be put
    // through the same steps.
    for (const QString page : {"1", "2", "3", "4", "5", "6"}) {
        epub.chapter(page, EpubBuilder::pageBreak(page) + "<p>Short</p>");
        pdf.page(page, "Short");
    }
    const BookPtr books[] = {add(epub),
                             engine.addDownloadedFile("notes", pdf.write(folder.filePath("notes.pdf")))};
    for (const BookPtr& book : books) {
        TestReader reader(book, [](auto& view) { view.fitToHeight(); });
        // Eight notches at once turn a single page, from 1 to 2.
        reader.move([&] { reader.wheel(8); });
        // No time has passed since the flick, so these 25 notches still belong to it and turn
        // nothing.
        reader.wheel(25);
        // After a pause of 300 ms the next notches count as a new gesture, which leads to page 3.
        time.advance(300ms);
        reader.move([&] { reader.wheel(2); });
        EXPECT_EQ(reader.pageLabel(), "3");

        // One notch every 100 ms never leaves the pause that ended the flick. Pages must
        // nevertheless go on turning until the last one, or steady turning would get stuck.
        EXPECT_TRUE(waitUntil([&] {
            reader.wheel(1);
            time.advance(100ms);
            return reader.pageLabel() == "6";
        }));

        // The last argument marks the event as the automatic repeat of a key held down. Nine of
        // them in a row turn back one page, from 6 to 5.
        QKeyEvent held(QEvent::KeyPress, Qt::Key_PageUp, Qt::NoModifier, {}, true);
        reader.move([&] {
            for (int repeat = 0; repeat < 9; ++repeat)
                QCoreApplication::sendEvent(reader.windowHandle(), &held);
        });
        EXPECT_EQ(reader.pageLabel(), "5");
    }
}

TEST_F(Reading, ASelectionDraggedPastTheEdgeScrollsFasterTheFurtherItGoes)
{
    TestEpubReader reader(add());
    const QPoint start = reader.rectOf("Para1x4 ").center();
    QTest::mousePress(reader.windowHandle(), Qt::LeftButton, {}, start);
    // Measures how long the page takes to scroll 100 pixels further with the pointer this far
    // below the view. The button stays pressed from before the first call until after the last, or
    // the moves would drag no selection.
    const auto timeToScroll = [&](int pointerPastEdge) {
        QTest::mouseMove(reader.windowHandle(), {start.x(), reader.height() + pointerPastEdge});
        const double goal = reader.evaluate("return frames[0].contentWindow.scrollY").toDouble() + 100;
        QElapsedTimer timer;
        timer.start();
        EXPECT_TRUE(waitUntil(
            [&] { return reader.evaluate("return frames[0].contentWindow.scrollY").toDouble() >= goal; }));
        return timer.elapsed();
    };
    // Just past the edge the scrolling has to be slow enough to stop at a chosen line, so 100
    // pixels take more than 300 ms.
    const qint64 near = timeToScroll(2);
    EXPECT_GT(near, 300);
    // Beside the readings of words, the page script selects by itself.
    reader.evaluate("doc.body.append(doc.createElement('ruby'))");
    EXPECT_LT(timeToScroll(200), near);
    QTest::mouseRelease(reader.windowHandle(), Qt::LeftButton);
}

TEST_F(Reading, TabEntersTheViewWithoutLosingThePlace)
{
    // The first link is in sight when the title opens, the other lies thirty paragraphs further
    // down. Opening one or the other tells where the focus went.
    const QString body = R"(<p><a href="https://example.org/">Link</a></p>)" + paragraphs(1, 30)
                         + R"(<a href="https://example.org/unseen">Unseen</a>)";
    TestEpubReader reader(add(EpubBuilder().chapter("One", body)));
    // The layout makes the reader the parent of the field, which therefore deletes it.
    auto* field = new QLineEdit;
    reader.layout()->addWidget(field);
    ASSERT_TRUE(waitUntil([&] { return field->isVisible(); }));
    field->setFocus();

    // This enters the view from behind, where the last link would be the nearest. The place must
    // hold, so that Tab and Return then open the link in sight.
    QTest::keyClick(field, Qt::Key_Backtab);
    reader.press(Qt::Key_Tab);
    reader.press(Qt::Key_Return);
    EXPECT_TRUE(waitUntil([&] { return reader.heard.openedUrls == QList{QUrl("https://example.org/")}; }));
}

TEST_F(Reading, AKeyPressedAsTheKeyboardComesBackToANewChapterCounts)
{
    TestEpubReader reader(add());
    auto* field = new QLineEdit;
    reader.layout()->addWidget(field);
    ASSERT_TRUE(waitUntil([&] { return field->isVisible(); }));
    field->setFocus();
    reader.goToPage("7");
    // The field had the keyboard while the chapter with page 7 was loading. The key follows at
    // once, without a wait, and must still reach the new document.
    reader.view->setFocus();
    reader.press(Qt::Key_PageDown);
    EXPECT_TRUE(waitUntil([&] { return !reader.heard.atStart; }));
}

TEST_F(Reading, AClickGivesTheViewTheKeyboardWhileTheFirstPageLoads)
{
    QWidget window;
    auto* field = new QLineEdit;
    const QTemporaryDir folder;
    // The page never finishes loading, which keeps the view in the state before its first page.
    // The empty location below confirms it.
    engine.addDownloadedFile("pdf", PdfBuilder().endlessPage("1").write(folder.filePath("a.pdf")));
    // The pointer is released because the layout makes the window the parent of the view, and the
    // window deletes its children.
    auto* view = await(ViewerBookViewController::create(engine.book("pdf"))).release();
    auto* column = new QVBoxLayout(&window);
    column->addWidget(field);
    column->addWidget(view);
    window.resize(600, 600);
    field->setFocus();

    window.show();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&window));
    QTest::mouseClick(window.windowHandle(), Qt::LeftButton);
    EXPECT_TRUE(view->currentLocation().isEmpty());
    EXPECT_TRUE(view->hasFocus());
}

TEST_F(Reading, ArrowsAndTabLeaveTheView)
{
    const QString body = R"(<p><a href="https://example.org/">Link</a></p>)" + paragraphs(1, 30)
                         + R"(<a href="#x">Unseen</a>)";
    TestEpubReader reader(add(EpubBuilder().chapter("One", body)));
    auto* field = new QLineEdit;
    reader.layout()->addWidget(field);

    // Scrolled text has no use for the sideways arrows, so they come out of the view again for
    // others to take.
    reader.press(Qt::Key_Right);
    reader.press(Qt::Key_Left);
    EXPECT_THAT(reader.passedKeys, ElementsAre(Qt::Key_Right, Qt::Key_Left));

    reader.press(Qt::Key_Tab);
    reader.press(Qt::Key_Return);
    EXPECT_TRUE(waitUntil([&] { return reader.heard.openedUrls == QList{QUrl("https://example.org/")}; }));
    // The remaining link is out of sight. Tab has to leave for the field instead of scrolling down
    // to it.
    reader.press(Qt::Key_Tab);
    EXPECT_TRUE(waitUntil([&] { return field->hasFocus(); }));

    TestEpubReader mirrored(
        engine.addDownloadedTitle("rtl", longBook().spineAttributes(R"(page-progression-direction="rtl")")));
    // In a title read from right to left, the left arrow leads onwards. It is passed on as the
    // right one, which leads onwards elsewhere.
    mirrored.press(Qt::Key_Left);
    EXPECT_THAT(mirrored.passedKeys, ElementsAre(Qt::Key_Right));
}

TEST_F(Reading, LinksAndJumpsMakeAHistoryThatPageTurnsClear)
{
    // The notes stand between the two chapters but are marked as not linear. A link may lead into
    // them, while turning the page from the first chapter goes straight to the last.
    const auto epub =
        EpubBuilder()
            .chapter("One", R"(<p><a href="c2.xhtml#far">See the note</a></p>)")
            .chapter("Notes", paragraphs(1, 30) + R"(<p id="far">The note itself</p>)", R"(linear="no")")
            .chapter("Two", "<p>Finis</p>");
    TestEpubReader reader(add(epub));
    ViewerBookViewController& view = *reader.view;
    view.setClearsNavigationHistoryOnPageTurn(true);
    const LXBookLocation start = view.currentLocation();

    reader.move([&] { reader.click(reader.rectOf("See the note").center()); });
    const LXBookLocation note = view.currentLocation();
    EXPECT_EQ(reader.heard.moves.last().cause, Cause::Link);
    EXPECT_TRUE(reader.shows("The note itself"));
    EXPECT_THAT(view.backNavigationList(), ElementsAre(start));

    reader.move([&] { view.back(); });
    EXPECT_EQ(view.currentLocation(), start);
    EXPECT_THAT(view.backNavigationList(), IsEmpty());
    EXPECT_THAT(view.forwardNavigationList(), ElementsAre(note));

    const QPoint centre = reader.rect().center();
    reader.move([&] { reader.click(centre, Qt::ForwardButton); });
    EXPECT_EQ(view.currentLocation(), note);
    reader.move([&] { reader.click(centre, Qt::BackButton); });
    // Both lists of places are about to be compared with where the view stands, so this click must
    // change nothing. It isn't wrapped in a move because none will come.
    reader.click(centre, Qt::BackButton); // has nowhere to go
    EXPECT_EQ(view.currentLocation(), start);

    // The turn skips the notes and, as the setting above asks, drops the place that lay ahead in
    // the history.
    reader.nextPage();
    EXPECT_TRUE(reader.shows("Finis"));
    EXPECT_THAT(view.forwardNavigationList(), IsEmpty());
    EXPECT_TRUE(reader.heard.events.contains("history cleared"));

    ASSERT_TRUE(view.makeUserBookmark());
    const LXBookmarkCollection bookmarks = view.book()->userBookmarks();
    EXPECT_EQ(bookmarks.getBookLocation(bookmarks.tokens().first()), view.currentLocation());
}

TEST_F(Reading, AJumpWithinFacingPagesLeavesNoWayBack)
{
    // Three pages of one line each fit on the first spread, so the jump between two of them
    // changes nothing that is in sight. The sixty paragraphs after them fill further spreads.
    QString text;
    for (const char* page : {"i", "ii", "iii"})
        text += EpubBuilder::pageBreak(page) + "<p>A line</p>";
    const EpubBuilder flowing = EpubBuilder().chapter("One", text + paragraphs(1, 60));
    const auto facePages = [](ViewerBookViewController& view) { view.setPreferFacingPages(true); };
    for (const auto& [id, epub, prepare] :
         {std::tuple("flowing", flowing, std::function(paginate)), {"fixed", pictureBook(), facePages}}) {
        TestEpubReader reader(engine.addDownloadedTitle(id, epub), prepare);
        const auto pages = await(reader.view->book()->getPageLabels());
        const auto go = [&](int page) { reader.go(*pages->getBookLocation({page})); };
        go(1);
        // The count is taken after the first jump, since that may itself have added an entry. What
        // matters is how it changes from here.
        const auto way = reader.view->backNavigationList().size();
        go(2);
        EXPECT_EQ(reader.view->backNavigationList().size(), way);
        // In the picture book, indexes 1 and 2 are the facing leaves 2 and 3, while index 4 is
        // leaf 5 on another spread. Leaving the spread adds exactly one way back.
        go(4);
        EXPECT_EQ(reader.view->backNavigationList().size(), way + 1);
    }
}

TEST_F(Reading, FixedPagesFitZoomFaceAndScroll)
{
    TestEpubReader reader(add(pictureBook()));
    ViewerBookViewController& view = *reader.view;
    // A leaf is 600 wide at a scale of 1, so the extent of its red tells the scale actually
    // painted. Three pixels are allowed for rounding.
    const auto awaitRedWidth = [&](double width) {
        return waitUntil([&] { return std::abs(reader.extentOf(Qt::red).width() - width) < 3; });
    };
    EXPECT_EQ(view.contentControls(), nullptr);
    EXPECT_TRUE(awaitRedWidth(600 * view.scale()));
    EXPECT_NEAR(800 * view.scale(), view.height(), 40);
    view.fitToWidth();
    EXPECT_NEAR(600 * view.scale(), view.width(), 50);
    EXPECT_TRUE(awaitRedWidth(600 * view.scale()));
    view.setScale(0.5);
    EXPECT_FALSE(view.isFitToWidth());
    EXPECT_TRUE(awaitRedWidth(300));
    // One notch towards the reader's larger view adds a tenth: the scale goes from 0.5 to 0.55 and
    // the width from 300 to 330.
    reader.wheel(-1, Qt::ControlModifier);
    EXPECT_TRUE(awaitRedWidth(330));

    view.setPreferFacingPages(true);
    reader.nextPage();
    EXPECT_EQ(reader.text(), "Leaf 2 Leaf 3");
    // The distance is exactly the width of one leaf, so there is no gap between facing pages.
    EXPECT_EQ(reader.rectOf("Leaf 3").left() - reader.rectOf("Leaf 2").left(), 330);

    view.setContinuousScroll(true);
    EXPECT_FALSE(view.preferFacingPages());
    ASSERT_TRUE(
        waitUntil([&] { return reader.rectOf("Leaf 3").top() > reader.rectOf("Leaf 2").top() + 400; }));
    EXPECT_EQ(view.currentLocation().cfi().spineIndex(), 1);
    reader.wheel(2);
    EXPECT_TRUE(waitUntil([&] { return reader.rectOf("Leaf 2").top() < 0; }));
    // At a scale of 0.55 a leaf of 800 is 440 high. Gaps aside, 1400 lies just past three of them
    // (1320), hence in the fourth, which has index 3.
    view.contentPointOfInterestSet().setScrollPos(1400);
    reader.awaitText("Leaf 5");
    EXPECT_TRUE(waitUntil([&] { return view.currentLocation().cfi().spineIndex() == 3; }));
}

TEST_F(Reading, ZoomingAFixedPageKeepsWhatIsUnderThePointer)
{
    TestEpubReader reader(add(pictureBook()), [](auto& view) { view.setContinuousScroll(true); });
    reader.nextPage();
    const QPoint pointer = reader.view->rect().center() + QPoint(40, 60);
    // The pointer's position as fractions of the second page's width and height, followed by the
    // page's width. The fractions stay the same when the page grows around the pointer.
    const auto pageAt = [&] {
        return reader
            .evaluate(QString("const box = document.querySelectorAll('.row')[1].getBoundingClientRect();"
                              "return [(%1 - box.x) / box.width, (%2 - box.y) / box.height, box.width]")
                          .arg(pointer.x())
                          .arg(pointer.y()))
            .toList();
    };
    const QVariantList before = pageAt();
    // Eight notches of a tenth each multiply to 1.1 to the eighth, about 2.14, so the page becomes
    // more than twice as wide.
    reader.wheel(-8, Qt::ControlModifier, pointer);
    EXPECT_TRUE(waitUntil([&] { return pageAt().at(2).toDouble() > 2 * before.at(2).toDouble(); }));
    EXPECT_NEAR(pageAt().at(0).toDouble(), before.at(0).toDouble(), 0.01);
    EXPECT_NEAR(pageAt().at(1).toDouble(), before.at(1).toDouble(), 0.01);
}

TEST_F(Reading, GoingBackShowsTheEndOfAFixedPage)
{
    // At three times its size the page is larger than the view, so its top and its end are
    // different places.
    TestEpubReader reader(add(pictureBook()), [](auto& view) { view.setScale(3); });
    // The scroll position may be a fraction while the heights are whole numbers, hence the
    // allowance of 2 pixels. A position above 0 rules out a page that fits and is at its end
    // anyway.
    const auto isAtEnd = [&] {
        return reader
            .evaluate("const { scrollTop, clientHeight, scrollHeight } = document.querySelector('.stage');"
                      "return scrollTop > 0 && scrollTop + clientHeight > scrollHeight - 2")
            .toBool();
    };
    reader.nextPage();
    EXPECT_FALSE(isAtEnd());
    reader.previousPage();
    EXPECT_TRUE(isAtEnd());
}

TEST_F(Reading, FacingPagesOfARightToLeftTitleRunLeftwards)
{
    TestEpubReader reader(add(pictureBook().spineAttributes(R"(page-progression-direction="rtl")")),
                          [](auto& view) { view.setPreferFacingPages(true); });
    reader.nextPage();
    EXPECT_LT(reader.rectOf("Leaf 3").left(), reader.rectOf("Leaf 2").left());
}

TEST_F(Reading, AMissingChaptersPageSaysSoItselfAndTheReaderLivesOn)
{
    TestEpubReader reader(add(longBook().file("book/c2.xhtml", {})));
    reader.nextPage();
    EXPECT_TRUE(reader.shows("This page can’t be shown"));
    reader.nextPage();
    EXPECT_TRUE(reader.shows("Para3x1 "));
    // The message stands in the place of the chapter, so the failure isn't reported a second time
    // as an error.
    EXPECT_THAT(reader.heard.errors, testing::IsEmpty());
}

TEST_F(Reading, ComesBackAtTheSamePlaceWhenItsProcessDies)
{
    TestEpubReader reader(add(), [](auto& view) { view.setTextSize(7); });
    reader.goToPage("10");
    const QRect before = reader.rectOf("Para2x31 ");

    killProcessOf(reader);
    reader.awaitText("Para2x31 ");
    // An equal rectangle means that the new process got the text size of 7 as well as the place.
    EXPECT_EQ(reader.rectOf("Para2x31 "), before);

    // Scrolled text turns by whole chapters, so page 10 in the second chapter is followed by 13,
    // where the third begins.
    reader.nextPage();
    EXPECT_EQ(reader.pageLabel(), "13");
    // Keys have to find their way through the new process too, and those that the page has no use
    // for still have to come out.
    reader.view->setFocus();
    reader.press(Qt::Key_Right);
    EXPECT_THAT(reader.passedKeys, ElementsAre(Qt::Key_Right));
}

TEST_F(Reading, NoChapterShowsUnderAnothersNameAfterItsProcessDies)
{
    EpubBuilder epub;
    for (const QString name : {"One", "Two", "Three", "Four"})
        epub.chapter(name, "<p>Text of " + name + "</p>");
    TestEpubReader reader(add(epub));
    // Starts a move without waiting for it to arrive. The empty script does wait for an answer, by
    // which time the page has received the request.
    const auto go = [&](int section) {
        const LXNavigation move = reader.view->navigate({reader.view->book()->id(), formats::Cfi(section)});
        reader.evaluate(""); // the script has heard of it
        return move;
    };

    // As long as the workers are blocked, no chapter can be delivered, so requests made before and
    // after the kill are open together. It is built in place because it can be neither copied nor
    // moved.
    std::optional<BusyWorkers> delay(std::in_place);
    go(1);
    killProcessOf(reader);
    ASSERT_TRUE(
        waitUntil([&] { return reader.evaluate("return !!document.querySelector('.stage')").toBool(); }));
    go(2);
    const LXNavigation last = go(3); // by now, the new script has asked as often as the old one had
    // Now the answers come in together. One meant for the old script must not be taken for the new
    // script's request, though both have made the same number. Index 3 is the chapter called Four.
    delay.reset();
    ASSERT_TRUE(waitUntil([&] { return reader.heard.moves.contains(last); }));
    EXPECT_TRUE(reader.shows("Text of Four"));
}

TEST_F(Reading, BeginsThoughTheProcessThatWaitedForItHasDied)
{
    // Starts a process ahead of any reader. The test kills it while nobody uses it, and the reader
    // that comes next has to notice and get another.
    ViewerBookViewController::warmUp();
    pid_t waiting = 0;
    ASSERT_TRUE(waitUntil([&] { return (waiting = findPageProcess()) != 0; }));
    await(delay(500ms)); // for its shell to load
    kill(waiting, SIGKILL);
    await(delay(100ms));
    TestEpubReader reader(add());
    reader.awaitText("Para1x1 ");
}

TEST_F(Reading, GivesUpAPageThatKeepsKillingItsProcess)
{
    ManualScheduler frozenTime; // or a slow machine would forget one crash before the next
    TestEpubReader reader(add());
    // Three deaths on the same page, with nothing else read in between, are held against the page.
    // The view then shows the message instead of loading the chapter once more.
    for (int round = 0; round < 3; ++round) {
        reader.awaitText("Para1x1 ");
        killProcessOf(reader);
    }
    reader.awaitText("This page can’t be shown");
    reader.nextPage();
    EXPECT_TRUE(reader.shows("Para2x1 "));
}

TEST_F(Reading, AProcessThatDiesNowAndThenIsNotHeldAgainstAChapter)
{
    ManualScheduler frozenTime;
    TestEpubReader reader(add());
    const LXBookLocation start = reader.view->currentLocation();
    // Four deaths are more than it takes to give up a page. As time stands still, what clears the
    // count must be the visit to another chapter in each round.
    for (int round = 0; round < 4; ++round) {
        killProcessOf(reader);
        reader.awaitText("Para1x1 ");
        reader.nextPage();
        reader.go(start);
        EXPECT_TRUE(reader.shows("Para1x1 ")) << round;
    }
}

TEST_F(Reading, AChapterThatPassesALimitIsShownAsFailedAndTheOthersAreRead)
{
    QString bomb = R"(<svg xmlns="http://www.w3.org/2000/svg"><defs><rect id="u0" width="9" height="9"/>)";
    // Each level uses the one below ten times, so level 1 draws 10 squares, level 2 draws 100 and
    // level 9 a thousand million, all from a tiny file.
    for (int level = 1; level <= 9; ++level)
        bomb += QString(R"(<g id="u%1">%2</g>)")
                    .arg(level)
                    .arg(QString(R"(<use href="#u%1"/>)").arg(level - 1).repeated(10));
    bomb += R"(</defs><use href="#u9"/></svg>)";
    const BookPtr book = add(EpubBuilder()
                                 .chapter("One", EpubBuilder::pageBreak("1") + "<p>First words</p>")
                                 .chapter("Two", R"(<img src="bomb.svg" alt="Bomb"/>)")
                                 .chapter("Three", EpubBuilder::pageBreak("3") + "<p>Last words</p>")
                                 .resource("bomb.svg", bomb.toUtf8()));

    const QScopedValueRollback usual(PageWatch::limits);
    // In each case one limit is tight and the other generous, so that it is clear which one is
    // hit: 400 MiB with a minute to spare, or 2 seconds with 2000 MiB.
    const std::pair<PageWatch::Limits, QString> cases[] = {{{400 << 20, 60s}, "It needs too much memory."},
                                                           {{2000 << 20, 2s}, "It takes too long to show."}};
    for (const auto& [limits, reason] : cases) {
        PageWatch::limits = limits;
        TestEpubReader reader(book);
        // The round before leaves the title at page 3, where this reader would otherwise open.
        reader.goToPage("1");
        reader.nextPage();
        EXPECT_TRUE(reader.shows(reason));
        reader.goToPage("3");
        EXPECT_TRUE(reader.shows("Last words"));
    }
}

TEST_F(Reading, APageThatKeepsAnsweringMayWorkForEverEvenAfterARestart)
{
    TestEpubReader reader(add());
    // The kill makes the rest of the test run against a successor, whose page has to be watched in
    // the same way as the first.
    killProcessOf(reader);
    reader.awaitText("Para1x1 ");
    const qint64 process = reader.page()->renderProcessPid();

    const QScopedValueRollback limit(PageWatch::limits.work, std::chrono::milliseconds(1500));
    // Eighty slices of 50 ms come to 4 seconds, well over the limit of 1.5. Each slice ends with
    // an answer, so the limit must count from the last answer and not add up the work.
    for (int slice = 0; slice < 80; ++slice)
        reader.evaluate("for (const end = Date.now() + 50; Date.now() < end;);");
    EXPECT_EQ(reader.page()->renderProcessPid(), process);
}

TEST_F(Reading, APageThatHangsOutOfSightIsStoppedToo)
{
    TestEpubReader reader(add());
    const qint64 process = reader.page()->renderProcessPid();
    reader.hide();
    ASSERT_FALSE(reader.page()->isVisible());

    const QScopedValueRollback limit(PageWatch::limits.work, std::chrono::milliseconds(1500));
    // Unlike evaluate(), this doesn't wait for a result, which an endless loop would never give.
    reader.page()->runJavaScript("for (;;);");
    EXPECT_TRUE(waitUntil([&] { return reader.page()->renderProcessPid() != process; }));
}

TEST_F(Reading, AWebEngineThatKeepsDyingIsReportedAndThenTriedOnlyOnRequest)
{
    ManualScheduler frozenTime;
    TestEpubReader reader(add());
    // Doesn't wait for a successor as killProcessOf() does, because after the last of these deaths
    // none comes by itself.
    const auto killOnceShown = [&] {
        TestReader::require([&] { return !reader.text().isEmpty(); }, "a page");
        kill(pid_t(reader.page()->renderProcessPid()), SIGKILL);
    };
    // Each of these five deaths is still followed by a new process. The sixth, below, is the one
    // that gets reported.
    for (int round = 0; round < 5; ++round)
        killProcessOf(reader);
    killOnceShown();
    ASSERT_TRUE(
        waitUntil([&] { return reader.heard.errors.contains("The web engine could not be started."); }));
    EXPECT_EQ(reader.page()->renderProcessPid(), 0);

    QBuffer output;
    // Printing needs the web engine as well, and has to fail with an error instead of waiting for
    // ever.
    EXPECT_THROW(await(reader.view->print({0}, {0}, std::make_shared<QPdfWriter>(&output))), PraxionError);

    reader.heard.errors.clear();
    // After the report a single further death is enough to bring it up again; the view doesn't go
    // through another five attempts.
    killOnceShown();
    ASSERT_TRUE(
        waitUntil([&] { return reader.heard.errors.contains("The web engine could not be started."); }));
    // A jump asked for by the reader is such a request: it starts the engine again and arrives as
    // usual.
    reader.goToPage("7");
    EXPECT_TRUE(reader.shows("Para2x1 "));
}

TEST_F(Reading, AFixedPageThatFailedToLoadIsTriedAgain)
{
    TestEpubReader reader(add(pictureBook()), [](auto& view) {
        view.setContinuousScroll(true);
        view.setScale(1);
    });
    // Once, the last page's frame gets a document of another origin, as it does when its request fails.
    reader.evaluate(R"(
        const lastSlot = [...document.querySelectorAll(".slot")].at(-1);
        new MutationObserver((changes, observer) => {
            const frame = lastSlot.querySelector("iframe");
            if (!frame) return;
            frame.src = "data:,";
            observer.disconnect();
        }).observe(lastSlot, { childList: true, subtree: true });)");
    // Index 4 is the last leaf, whose frame the script above spoils once and then leaves alone.
    // The failure is reported as one error.
    reader.go({"tides", formats::Cfi(4)});
    EXPECT_EQ(reader.heard.errors.size(), 1);

    // The same location is asked for again. The view must not take the page as loaded, and an
    // unchanged number of errors shows that the second attempt succeeded.
    reader.go({"tides", formats::Cfi(4)});
    EXPECT_EQ(reader.heard.errors.size(), 1);
    EXPECT_TRUE(reader.shows("Leaf 5"));
}

TEST_F(Reading, AnExpiredTitleShowsNothingAndGoesNowhere)
{
    TestEpubReader reader(add(pictureBook()));
    // The page has to be painted before the title expires, or the missing red at the end would
    // prove nothing.
    reader.awaitColor(Qt::red);
    reader.view->bookHasExpired();
    // The target exists, so it is the expiry alone that blocks the move.
    reader.view->navigate({"tides", formats::Cfi(2)});
    EXPECT_EQ(reader.heard.events.last(), "blocked");
    EXPECT_TRUE(reader.extentOf(Qt::red).isEmpty());
    EXPECT_FALSE(reader.view->hasNextPage());
}

TEST_F(Reading, SaysWhyATitleWillNotOpen)
{
    EXPECT_EQ(openFailure(engine.addTitle("absent")), BookOpenError::Kind::NotDownloaded);

    // An EPUB is a ZIP archive, which keeps its directory at the end. Cut down to its first 100
    // bytes, the file can no longer be read as one.
    const QString path = add()->content()->filePath();
    engine.restart([&] { QFile::resize(path, 100); });
    EXPECT_EQ(openFailure(engine.book("tides")), BookOpenError::Kind::Corrupted);
}
