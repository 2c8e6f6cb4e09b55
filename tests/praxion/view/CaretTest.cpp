/*
 * Opens generated EPUB and PDF titles in a reader, works it with keys, pointer and accessibility
 * calls, and checks what is read out, selected, painted, copied and announced. The fixture reports
 * a running screen reader before a test opens its reader; tests of the caret for sighted use
 * switch that off and press F7. The helpers ask whichever control has the focus, anew at each try,
 * because pages load and focus moves while a test waits. Moves that change the page are therefore
 * waited for with comesTo, selects or reader.move before the text is read directly.
 */
#include "fixtures/PdfBuilder.h"
#include "platform/Announcements.h"
#include "platform/ScreenReader.h"
#include "platform/TextInParts.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/SampleBooks.h"
#include "praxion/view/support/TestEpubReader.h"
#include "praxion/view/text/CaretMove.h"
#include "support/ManualScheduler.h"

#include <QAccessible>
#include <QApplication>
#include <QClipboard>
#include <QLayout>
#include <QLineEdit>
#include <gmock/gmock.h>
#include <ranges>

using testing::ElementsAre;

namespace {

/// What a selection of the caret's makes of a white page, in an EPUB and in a PDF.
constexpr QColor epubSelection(0xb4, 0xd4, 0xff);
// Kept apart from epubSelection because the two kinds of page are painted with slightly different
// blues, and the tests look for the exact colour.
constexpr QColor pdfSelection(0xb3, 0xd7, 0xff);
constexpr QColor epubCaret(0x00, 0x50, 0xd0);

/// Knows of the text only what a screen reader is told about the control that has the focus.
struct CaretTest : testing::Test
{
    // Runs after the members exist, so the subscription has its listener. The flag is set before
    // the test body opens a reader; tests without a screen reader reset it first thing.
    CaretTest()
    {
        ScreenReader::shared().isRunning.set(true);
        announcements().subscribe(&listener, [this](const QString& message) { announced = message; });
    }
    // The flag belongs to a shared object and would otherwise carry over into the next test of
    // this process.
    ~CaretTest() override { ScreenReader::shared().isRunning.set(false); }

    static QAccessibleInterface* focused()
    {
        // Null while nothing has the focus, which can happen as a page is being replaced. Callers
        // that may run at such a moment check for it.
        return QAccessible::queryAccessibleInterface(QApplication::focusWidget());
    }

    // The unit of text around the caret, without surrounding white space. It is empty when there
    // is no focused text, so a waiting caller just tries again.
    static QString at(QAccessible::TextBoundaryType unit)
    {
        QAccessibleTextInterface* text = focused() ? focused()->textInterface() : nullptr;
        int start = 0, end = 0;
        return text ? text->textAtOffset(text->cursorPosition(), unit, &start, &end).trimmed() : QString();
    }

    // Only the beginning is compared, so comesTo("Heading") accepts any heading. The unit matters
    // beyond the comparison: asking for a line is what a screen reader does, and
    // ASelectionWaitsForNoScreenReaderWhereNoneAsksForLines asks for words to avoid it.
    static testing::AssertionResult comesTo(const QString& words,
                                            QAccessible::TextBoundaryType unit = QAccessible::LineBoundary)
    {
        if (waitUntil([&] { return at(unit).startsWith(words); }))
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << "The caret is at: " << at(unit).toStdString();
    }

    // The selection must equal the words exactly, and is polled because it reaches the view some
    // time after the key.
    static bool selects(TestReader& reader, const QString& words)
    {
        return waitUntil([&] { return reader.view->getSelectionText() == words; });
    }

    // Chapter One has one line of each kind that the keys can step to. Chapter Two is long and has
    // no table, link or picture, so a search has to pass through it. Chapter Three ends in a
    // heading, after which H finds nothing; the link in chapter One leads to that heading.
    BookPtr addLesson(const QJsonObject& entry = {})
    {
        return engine.addDownloadedTitle(
            "tides",
            EpubBuilder()
                .resource("leaf.png", EpubBuilder::png())
                .chapter("One", R"(<p>Salt <em>and</em> water. See <a href="c3.xhtml#end">the end</a> now.</p>
                    <ol start="4"><li>Boil <math><msup><mi>x</mi><mn>2</mn></msup></math></li></ol>
                    <p><img src="leaf.png" alt="A leaf"/></p>
                    <table><tr><th>Sea</th><th>Salt</th></tr><tr><td>Dead</td><td>34</td></tr></table>)")
                .chapter("Two", paragraphs(2, 60))
                .chapter("Three", "<p>First.</p><h2 id='end'>Last words</h2>"),
            entry);
    }

    // The outline entry names the first line, which the caret then meets as a heading. Page 2 is
    // empty, so moves between pages 1 and 3 have to cross a page without text. The link on page 3
    // leads to page index 0, which is page 1.
    BookPtr addPdf()
    {
        PdfBuilder pdf;
        pdf.page("1", "Roots\nRoots drink water from the soil all day long.\nLeaves catch light.")
            .outline("Roots", 0);
        pdf.page("2", "").page("3", "Back to the roots.").link("0");
        return engine.addDownloadedFile("pdf", pdf.write(folder.filePath("title.pdf")));
    }

    TestEngine engine;
    QTemporaryDir folder;
    QObject listener;
    // Holds the latest announcement alone. Check it before the next key is pressed, or wait for
    // the expected one, since a later message overwrites it.
    QString announced;
};

} // namespace

TEST_F(CaretTest, AChapterIsReadByLineWordAndCharacterWithItsStructureInWords)
{
    TestEpubReader reader(addLesson());
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    EXPECT_TRUE(focused()->state().readOnly);

    QStringList lines;
    // One press for each line after the heading. The list goes on from its start value of 4, and
    // the cells of a later row are read with their column's header: "Sea: Dead; Salt: 34".
    for (int i = 0; i < 5; ++i) {
        reader.press(Qt::Key_Down);
        lines << at(QAccessible::LineBoundary);
    }
    EXPECT_THAT(lines,
                ElementsAre("Salt and water. See the end (link) now.", "4. Boil x squared", "Picture: A leaf",
                            "Table of 2 rows by 2 columns. Row 1: Sea; Salt", "Row 2: Sea: Dead; Salt: 34"));

    reader.press(Qt::Key_Home, Qt::ControlModifier);
    reader.press(Qt::Key_Down);
    EXPECT_EQ(at(QAccessible::SentenceBoundary), "Salt and water.");
    // Ctrl+Right stops at the end of a word, not at the start of the next. From "Salt and water"
    // at offset 0 it goes to 4, Right goes to 5, within "and", and the next Right to 6, which is
    // the "n".
    reader.press(Qt::Key_Right, Qt::ControlModifier);
    reader.press(Qt::Key_Right);
    EXPECT_EQ(at(QAccessible::WordBoundary), "and");
    reader.press(Qt::Key_Right);
    EXPECT_EQ(at(QAccessible::CharBoundary), "n");
    // passedKeys collects the keys that the view leaves to others. An arrow that moved the caret
    // must not be among them, or it would act twice.
    EXPECT_FALSE(reader.passedKeys.contains(Qt::Key_Right));
}

TEST_F(CaretTest, CtrlUpGoesToTheStartOfItsParagraphAndThenToTheOneBefore)
{
    // 4 + 30 * 10 = 304 characters, enough to fill several lines of the page. That tells a whole
    // paragraph from a single line of it.
    const QString salt = "Salt" + QString(" and water").repeated(30);
    TestEpubReader reader(engine.addDownloadedTitle(
        "salt", EpubBuilder().chapter("One", "<p>" + salt + "</p>").chapter("Two", "<p>Sugar</p>")));
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_End, Qt::ControlModifier);
    // From the end of the chapter this selects back to the start of the paragraph. The moving end
    // now stands at that start, so the next Ctrl+Up goes on to the heading instead of stopping at
    // the same place.
    reader.press(Qt::Key_Up, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_TRUE(selects(reader, salt)) << qUtf8Printable(reader.view->getSelectionText());
    reader.press(Qt::Key_Up, Qt::ControlModifier);
    EXPECT_TRUE(comesTo("Heading level 1: One"));

    reader.press(Qt::Key_End, Qt::ControlModifier);
    reader.move([&] { reader.press(Qt::Key_Down, Qt::ControlModifier); });
    ASSERT_TRUE(comesTo("Heading level 1: Two"));
    reader.move([&] { reader.press(Qt::Key_Up, Qt::ControlModifier); });
    EXPECT_TRUE(comesTo(salt)); // the whole of it, though it is new to a screen reader
    reader.press(Qt::Key_Down);
    // Once the paragraph has been read whole, Down goes by the page's lines: this one begins in
    // mid-paragraph and is shorter than half of the 304 characters.
    EXPECT_TRUE(comesTo("water and"));
    EXPECT_LT(at(QAccessible::LineBoundary).size(), salt.size() / 2);
}

TEST_F(CaretTest, PowersAreReadInWordsAndSelectedAsTheyStand)
{
    TestEpubReader reader(engine.addDownloadedTitle(
        "powers",
        EpubBuilder().chapter(
            "One", "<p>So 10<sup>23</sup> of H<sub>2</sub>O</p><p>Let &#x1D441; be 3 👩🏽‍🔬.</p>")));
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_Down);
    // What is read and what is selected differ on purpose: the power is put into words here, while
    // the selection below keeps the raised and lowered digits as characters.
    EXPECT_EQ(at(QAccessible::LineBoundary), "So 10 to the power 23   of H2O");
    reader.press(Qt::Key_End, Qt::ShiftModifier);
    EXPECT_TRUE(waitUntil([&] { return reader.view->getSelectionText() == "So 10²³ of H₂O"; }));

    // A screen reader would count each character of two halves once, and leave out the line's end.
    reader.press(Qt::Key_Down);
    // The line must have as many characters as the text has UTF-16 units. The mathematical N takes
    // two units and becomes "N" and one U+2060. The emoji takes 2 + 2 + 1 + 2 = 7 units but is
    // four characters, so three U+2060 after it make up the seven.
    EXPECT_EQ(at(QAccessible::LineBoundary), "Let N\u2060 be 3 👩🏽‍🔬\u2060\u2060\u2060.");
}

// The full stops of "Dr." and "J." must not end the sentence, the one after "Li" must, and the
// number of the list item belongs to what is read.
TEST_F(CaretTest, AScreenReaderGetsASentenceWholeThatHasShortForms)
{
    TestEpubReader reader(engine.addDownloadedTitle(
        "li", EpubBuilder().chapter("One", "<ol><li>Ask Dr. J. Li. Ada knows.</li></ol>")));
    ASSERT_TRUE(comesTo("Heading"));
    reader.press(Qt::Key_Down);
    EXPECT_EQ(at(QAccessible::SentenceBoundary), "1. Ask Dr. J. Li.");
}

TEST_F(CaretTest, ThePageAndTheSavedPlaceFollowTheCaretAcrossChapters)
{
    const BookPtr book = addLesson();
    {
        // This reader lives in a block of its own, so it is gone, and has left its place with the
        // book, before the second one opens.
        TestEpubReader reader(book);
        ASSERT_TRUE(comesTo("Heading level 1: One"));
        reader.press(Qt::Key_Up);
        EXPECT_EQ(announced, "Beginning of the book");

        reader.press(Qt::Key_End, Qt::ControlModifier);
        reader.move([&] { reader.press(Qt::Key_Down); });
        EXPECT_TRUE(comesTo("Heading level 1: Two"));
        EXPECT_THAT(focused()->text(QAccessible::Name).toStdString(), testing::EndsWith("Two"));
        // Walking into the next chapter with the arrows is reading on, not a jump, so it leaves
        // nothing to go back to. Compare the landmark keys, whose jump across chapters
        // view->back() undoes.
        EXPECT_FALSE(reader.view->canGoBack());
        reader.move([&] { reader.press(Qt::Key_Up); });
        EXPECT_TRUE(comesTo("Row 2"));
        reader.move([&] { reader.press(Qt::Key_Down); });

        // As a screen reader does while it says all.
        QAccessibleTextInterface* text = focused()->textInterface();
        // Moves the caret through the accessibility interface, with no key involved. The page has
        // to follow it, and the place that is saved is this one.
        text->setCursorPosition(int(text->text(0, text->characterCount()).indexOf("Para2x40")));
        reader.awaitText("Para2x40");
    }
    TestEpubReader reopened(book);
    // Asked by word, because the caret was put at the start of this word and the new reader must
    // find it there and not merely on the same page.
    EXPECT_TRUE(comesTo("Para2x40", QAccessible::WordBoundary));
}

TEST_F(CaretTest, KeysStepToHeadingsLinksTablesAndPicturesAndEnterActsOnThem)
{
    TestEpubReader reader(addLesson());
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    // T goes forward over the link, the list and the picture to the table; Shift+G then goes back
    // to the picture. Both announce where they land.
    reader.press(Qt::Key_T);
    EXPECT_TRUE(announced.startsWith("Table of 2 rows"));
    reader.press(Qt::Key_G, Qt::ShiftModifier);
    EXPECT_EQ(announced, "Picture: A leaf");
    reader.press(Qt::Key_Return);
    reader.awaitEvent("image book/leaf.png \"A leaf\"");
    EXPECT_NEAR(reader.heard.menu->targetRect().height(), 90, 1);
    // The words of its description are on no page.
    reader.heard.events.clear();
    // Selects the words "Picture: A leaf", which exist for the listener alone. With nothing of the
    // page selected, the menu key still reports the picture. The events were cleared so that the
    // earlier one cannot satisfy the wait.
    reader.press(Qt::Key_End, Qt::ShiftModifier);
    reader.press(Qt::Key_F10, Qt::ShiftModifier);
    reader.awaitEvent("image book/leaf.png \"A leaf\"");

    reader.press(Qt::Key_K, Qt::ShiftModifier);
    EXPECT_EQ(announced, "the end (link)");
    reader.press(Qt::Key_Home); // a listener hears the whole line
    reader.move([&] { reader.press(Qt::Key_Return); });
    EXPECT_TRUE(comesTo("Heading level 2: Last words"));
    reader.press(Qt::Key_H);
    // The caret is on the last heading of the last chapter. The search ends with a message and
    // leaves the caret where it is, which back() further down relies on.
    EXPECT_TRUE(waitUntil([&] { return announced == "No next heading"; }));

    reader.move([&] { reader.press(Qt::Key_T, Qt::ShiftModifier); }); // past a chapter that has none
    EXPECT_TRUE(comesTo("Table of 2 rows"));
    // The jump to the table left chapter Three, so going back returns to the heading there.
    reader.move([&] { reader.view->back(); });
    EXPECT_TRUE(comesTo("Heading level 2: Last words"));
}

// While the answer is closed its text is left out altogether: Down goes from "Answer" straight to
// "Next". Enter on the summary puts "Moon" between the two and changes the cue from opening to
// closing.
TEST_F(CaretTest, EnterOpensAnAnswerWhichIsNotThereBefore)
{
    TestEpubReader reader(engine.addDownloadedTitle(
        "course",
        EpubBuilder().chapter("One", "<details><summary>Answer</summary><p>Moon</p></details><p>Next</p>")));
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_Down);
    EXPECT_TRUE(comesTo("Answer (Enter opens it)"));
    reader.press(Qt::Key_Down);
    EXPECT_TRUE(comesTo("Next"));
    reader.press(Qt::Key_Up);
    reader.press(Qt::Key_Return);
    EXPECT_TRUE(comesTo("Answer (Enter closes it)"));
    reader.press(Qt::Key_Down);
    EXPECT_TRUE(comesTo("Moon"));
}

TEST_F(CaretTest, EnterPlaysARecordingAndStopsItAndNonePlaysUnasked)
{
    // The length is passed because the bytes contain zeros, at which a constructor without it
    // would stop. The literal is split before "data" because a hexadecimal escape takes in all hex
    // digits that follow, and "d" and "a" are such digits.
    const QByteArray header("RIFF\x24\x00\x02\x00WAVEfmt \x10\x00\x00\x00\x01\x00\x01\x00\x40\x1f\x00\x00"
                            "\x40\x1f\x00\x00\x01\x00\x08\x00"
                            "data\x00\x00\x02\x00",
                            44);
    TestEpubReader reader(engine.addDownloadedTitle(
        "course", EpubBuilder()
                      .resource("hello.wav", header + QByteArray(0x20000, '\x80'))
                      .chapter("One", R"(<audio controls="" aria-label="Hello" src="hello.wav"/>
                          <p><a href="#">Hello!</a></p><iframe src="hello.wav"/>
                          <iframe src="https://example.org/"/>)")));
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_K);
    EXPECT_EQ(announced, "Recording: Hello (Enter plays it)");

    const auto isPaused = [&] {
        return reader.evaluate("return doc.querySelector('audio').paused").toBool();
    };
    // K has only moved to the recording. Its sound must not start until Enter is pressed, and the
    // second Enter has to stop it.
    EXPECT_TRUE(isPaused());
    reader.press(Qt::Key_Return);
    EXPECT_TRUE(waitUntil([&] { return !isPaused(); }));
    reader.press(Qt::Key_Return);
    EXPECT_TRUE(waitUntil(isPaused));

    // Looks into the first iframe, whose source is the recording itself. The browser shows it in a
    // document with a video element, which a page's own rules for audio elements would not reach.
    const auto inFrame = [&](const QString& property) {
        return reader.evaluate("return doc.querySelector('iframe').contentDocument.querySelector('video')."
                               + property);
    };
    // 4 is HAVE_ENOUGH_DATA. Waiting for it matters, because a recording that has not loaded yet
    // is paused in any case and would prove nothing.
    EXPECT_TRUE(waitUntil([&] { return inFrame("readyState").toInt() == 4; }));
    EXPECT_TRUE(inFrame("paused").toBool());
}

TEST_F(CaretTest, TheNextKeyCallsOffALongSearch)
{
    TestEpubReader reader(engine.addDownloadedTitle(
        "long", EpubBuilder()
                    .chapter("One", paragraphs(1, 60))
                    .chapter("Two", paragraphs(2, 600))
                    .chapter("Three", "<table><tr><th>Sea</th><th>Salt</th></tr><tr><td>Dead</td>"
                                      "<td>34</td></tr></table>")));
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    // The table lies beyond the 600 paragraphs of chapter Two, so the search is still under way
    // when Down arrives and must give up its jump.
    reader.press(Qt::Key_T);
    reader.press(Qt::Key_Down);
    // Expects the wait to run out. A passing test therefore takes the whole two seconds.
    EXPECT_FALSE(waitUntil([] { return at(QAccessible::LineBoundary).startsWith("Table"); }, 2s));
}

// The page has no space between the raised number and the text. Without one being added, the
// listener would hear the number and "Some" run together.
TEST_F(CaretTest, AFootnotesFirstWordIsApartFromItsNumber)
{
    TestEpubReader reader(engine.addDownloadedTitle(
        "notes", EpubBuilder().chapter("One", "<p><sup><a href='#up'>1</a></sup>Some cells</p>")));
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_Down);
    EXPECT_TRUE(comesTo("note 1 (link) Some cells"));
}

TEST_F(CaretTest, ThatALinkIsOneIsSaidInItsLine)
{
    const QString words = QString("sea ").repeated(28); // the cue would begin the next line
    TestEpubReader reader(engine.addDownloadedTitle(
        "seas", EpubBuilder().chapter("One", "<p>" + words + "<a href='#up'>tide</a>.</p>")));
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_Down);
    reader.press(Qt::Key_Down);
    // The second line holds both the link and its cue. The cue is not on the page, so it must not
    // be allowed to alter where the lines break.
    EXPECT_TRUE(comesTo("tide (link)."));
}

// The target is not in the book. Enter has to end in an event that the host can show, not in a
// jump or in silence.
TEST_F(CaretTest, ALinkToAMissingChapterSaysSo)
{
    TestEpubReader reader(engine.addDownloadedTitle(
        "torn", EpubBuilder().chapter("One", "<p><a href='lost.xhtml'>The lost chapter</a></p>")));
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_K);
    reader.press(Qt::Key_Return);
    reader.awaitEvent("dead link");
}

TEST(CaretMoveTest, LettersAreFoundByTheirPlaceOnAKeyboardOfAnotherScript)
{
    using Kind = Transcript::Landmark::Kind;
    // Each row is the key, its place on the keyboard and the expected landmark. Place 43 gives a
    // heading and place 28 a table if the key is a letter of another script. J at place 43 gives
    // nothing, since a Latin letter counts as itself, and Escape gives nothing because it is no
    // letter.
    const std::tuple<int, int, std::optional<Kind>> cases[] = {{0x420, 43, Kind::Heading},    // Russian
                                                               {0x5D0, 28, Kind::Table},      // Hebrew
                                                               {Qt::Key_J, 43, std::nullopt}, // a Latin one
                                                               {Qt::Key_Escape, 43, std::nullopt}};
    for (const auto& [key, place, landmark] : cases) {
        const auto move = CaretMove::of({QEvent::KeyPress, key, {}, quint32(place), 0, 0});
        // Comparing optionals covers both outcomes at once: no move at all equals nullopt, and a
        // move is compared by its landmark.
        EXPECT_EQ(move ? std::optional(move->landmark) : std::nullopt, landmark) << key;
    }
}

TEST_F(CaretTest, AnnouncedWordsThatAreNotOnThePageAreNeverSelectedAlone)
{
    TestEpubReader reader(addLesson());
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    // The caret stands before the announced "Heading level 1: ". One step with Shift therefore has
    // to pass over all of it and take the first character that the page has, "O".
    reader.press(Qt::Key_Right, Qt::ShiftModifier);
    EXPECT_TRUE(selects(reader, "O"));
    reader.press(Qt::Key_Home);
    // The same by word: it is "One" that is selected, not the announced "Heading".
    reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_TRUE(selects(reader, "One"));
}

TEST_F(CaretTest, TheLineThatAScreenReaderCallsSelectedIsSelected)
{
    TestEpubReader reader(addLesson());
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_Down);
    // The moving end of the selection now lies at the end of the line or at the start of the next.
    // A screen reader that asks for the current line must still get the one just selected, or it
    // would call the wrong line selected.
    reader.press(Qt::Key_Down, Qt::ShiftModifier);
    EXPECT_EQ(at(QAccessible::LineBoundary), "Salt and water. See the end (link) now.");
}

TEST_F(CaretTest, ASelectionShowsOnThePageAndTheMenuKeyReportsItOrAHighlight)
{
    TestEpubReader reader(addLesson());
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_Down);
    reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
    reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
    ASSERT_TRUE(selects(reader, "Salt and"));
    // Selecting with the keys must not open the menu by itself; it comes on request, with
    // Shift+F10 below.
    EXPECT_FALSE(reader.heard.menu) << "it would take the next key";
    // The selection is painted as one area over both words, so it is compared with their united
    // rectangles.
    const QRect words = reader.rectOf("Salt") | reader.rectOf("and");
    // The first word may be painted alone for a moment.
    EXPECT_TRUE(waitUntil([&] { return TestReader::isNear(reader.extentOf(epubSelection), words); }));

    reader.press(Qt::Key_F10, Qt::ShiftModifier);
    ASSERT_TRUE(waitUntil([&] { return reader.heard.menu.has_value(); }));
    EXPECT_TRUE(TestReader::isNear(reader.heard.menu->targetRect(), words));

    reader.view->highlightSelectedText({});
    QAccessibleTextInterface* text = focused()->textInterface();
    EXPECT_EQ(text->selectionCount(), 0);
    int start = 0, end = 0;
    const int salt = int(text->text(0, text->characterCount()).indexOf("Salt"));
    // attributes() sets start and end to the run that shares the formatting. The highlight is the
    // run "Salt and"; the text before it is a run without attributes that ends where the highlight
    // begins.
    EXPECT_TRUE(text->attributes(salt, &start, &end).startsWith("background-color:rgb("));
    EXPECT_EQ(text->text(start, end), "Salt and");
    EXPECT_EQ(text->attributes(0, &start, &end), "");
    EXPECT_EQ(end, salt);
    // Takes the reported highlight out of the record. The comparison at the end then holds only if
    // the menu key has reported the same one again.
    const auto highlight = std::exchange(reader.heard.highlight, std::nullopt);
    // Moves the caret past the highlight but keeps it in the same line, where the menu key still
    // finds the highlight.
    reader.press(Qt::Key_End);
    reader.press(Qt::Key_Menu);
    reader.awaitEvent("highlight clicked");
    EXPECT_EQ(reader.heard.highlight, highlight);

    // This selection is not made with the caret's keys. Once the view has the focus, the
    // accessibility interface has to report it all the same.
    reader.select("water");
    reader.view->setFocus();
    focused()->textInterface()->selection(0, &start, &end);
    EXPECT_EQ(focused()->textInterface()->text(start, end), "water");
}

// In columns the end of the chapter is several pages away, so Ctrl+End has to turn to it. Turning
// back with previousPage must in turn bring the caret along: it is painted again although the last
// paragraph is out of sight.
TEST_F(CaretTest, ColumnsTurnToWhereTheCaretGoes)
{
    TestEpubReader reader(engine.addDownloadedTitle("long", longBook()),
                          [](auto& view) { view.contentControls()->setPaginatedView(true); });
    ASSERT_TRUE(comesTo("Heading"));
    reader.press(Qt::Key_End, Qt::ControlModifier);
    reader.awaitText("Para1x60");
    EXPECT_EQ(reader.pageLabel(), "6");
    reader.previousPage();
    EXPECT_TRUE(
        waitUntil([&] { return !reader.extentOf(epubCaret).isEmpty() && !reader.shows("Para1x60"); }));
}

TEST_F(CaretTest, TheCaretAndAJumpBringTheCellOfAWideTableIntoView)
{
    // 50 rows of 30 wide cells, and a last row with one cell more. "Farthest" thus lies beyond the
    // view in both directions.
    const QString cells = QString("<td>Incomprehensibilities</td>").repeated(30);
    const QString table = "<table><tr><td>Nearest</td></tr>" + ("<tr>" + cells + "</tr>").repeated(50)
                          + "<tr>" + cells + "<td>Farthest</td></tr></table>";
    const BookPtr book = engine.addDownloadedTitle("wide", EpubBuilder().chapter("One", table));
    for (const bool isPaginated : {true, false}) {
        TestEpubReader reader(book,
                              [=](auto& view) { view.contentControls()->setPaginatedView(isPaginated); });
        const auto comesIntoView = [&](const QString& word) {
            // Asks which element is on top one pixel inside the word's right edge. The answer is
            // the word's own cell only if the point is within the view and nothing covers it;
            // being laid out somewhere on the page is not enough.
            const QString isUncovered = "const range = rangeOf('%1'), box = range.getBoundingClientRect();"
                                        "return doc.elementFromPoint(box.right - 1, box.y + 4) === "
                                        "range.startContainer.parentElement";
            return waitUntil([&] { return reader.evaluate(isUncovered.arg(word)).toBool(); });
        };
        // Waits for any line at all, because the second round opens the same book where the first
        // has left it.
        ASSERT_TRUE(waitUntil([] { return !at(QAccessible::LineBoundary).isEmpty(); }));
        reader.press(Qt::Key_End, Qt::ControlModifier);
        reader.press(Qt::Key_Left, Qt::ControlModifier);
        EXPECT_TRUE(comesIntoView("Farthest")) << isPaginated;
        const LXBookLocation farthest = reader.view->currentLocation();

        // Goes to the start of the table, which is the opposite corner. The jump to the stored
        // location then has the whole way to cover again.
        reader.press(Qt::Key_T, Qt::ShiftModifier);
        EXPECT_TRUE(comesIntoView("Nearest")) << isPaginated;
        reader.go(farthest);
        EXPECT_TRUE(comesIntoView("Farthest")) << isPaginated;
    }
}

TEST_F(CaretTest, ThatAPageCannotBeShownIsAnnouncedOnce)
{
    int notices = 0;
    QObject counter;
    // contains() adds 0 or 1, so this counts the matching messages and ignores all others.
    announcements().subscribe(&counter,
                              [&](const QString& message) { notices += message.contains("can’t be shown"); });
    TestEpubReader reader(engine.addDownloadedTitle(
        "missing", EpubBuilder().document("a.xhtml", xhtml("<p>Sound</p>")).document("b.xhtml", {})));
    ASSERT_TRUE(comesTo("Sound"));
    EXPECT_EQ(notices, 0);
    // Enters the missing chapter, leaves it and enters it again. The count stays at 1 throughout:
    // coming back to the same page must not repeat the notice.
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Up, Qt::Key_Down}) {
        reader.move([&] { reader.press(key); });
        EXPECT_EQ(notices, 1);
    }
}

TEST_F(CaretTest, AScreenReaderHearsOfANewPageBeforeWhatIsSelectedThere)
{
    const BookPtr book = engine.addDownloadedFile(
        "pdf", PdfBuilder().page("1", "One").page("2", "Two").write(folder.filePath("title.pdf")));
    TestReader reader(book);
    ASSERT_TRUE(comesTo("One"));
    const auto selections = [] { return focused()->textInterface()->selectionCount(); };

    // From here on the test decides when time passes. The order of events, and not the speed of
    // the machine, then settles when the selection is reported.
    ManualScheduler time;
    reader.press(Qt::Key_Down, Qt::ShiftModifier);
    reader.press(Qt::Key_Down, Qt::ShiftModifier);
    ASSERT_TRUE(waitUntil([] { return focused()->text(QAccessible::Name).startsWith("Page 2"); }));
    // A second has gone by since the page changed, but no line has been asked for yet, so the
    // selection is held back still.
    time.advance(1s);
    EXPECT_EQ(selections(), 0) << "or a slow one would read the line after it";
    ASSERT_TRUE(comesTo("Two"));
    EXPECT_EQ(selections(), 0) << "or its line would be said to be selected";
    // Now that the line has been fetched, a further pause is what releases the selection. Both are
    // needed, in this order.
    time.advance(1s);
    EXPECT_TRUE(waitUntil([&] { return selections() == 1; }));
}

TEST_F(CaretTest, ASelectionWaitsForNoScreenReaderWhereNoneAsksForLines)
{
    const BookPtr book = engine.addDownloadedFile(
        "pdf", PdfBuilder().page("1", "One").page("2", "Two").write(folder.filePath("title.pdf")));
    TestReader reader(book);
    ASSERT_TRUE(comesTo("One", QAccessible::WordBoundary));

    // Time is never advanced in this test, so the selection is reached only if it waits for no
    // delay. No line is asked for either; both checks above and below avoid that.
    const ManualScheduler time;
    reader.press(Qt::Key_Down, Qt::ShiftModifier);
    reader.press(Qt::Key_Down, Qt::ShiftModifier);
    EXPECT_TRUE(selects(reader, "One Two"));
}

// In this script the text runs to the left, yet Right has to go from the first letter to the
// second. Without a screen reader the arrows go by direction on the page instead, as in
// TheArrowsGoTheWayALineIsRead.
TEST_F(CaretTest, ForAScreenReaderRightIsForwardInAnyScript)
{
    TestEpubReader reader(
        engine.addDownloadedTitle("arabic", EpubBuilder()
                                                .spineAttributes(R"(page-progression-direction="rtl")")
                                                .document("a.xhtml", xhtml("<p dir='rtl'>ملح وماء</p>"))));
    ASSERT_TRUE(comesTo("ملح"));
    reader.press(Qt::Key_Right);
    EXPECT_EQ(at(QAccessible::CharBoundary), "ل");
}

TEST_F(CaretTest, ACopyIsAnnouncedWhereAScreenReaderFindsOtherTextThanItCallsSelected)
{
    const QString said = "Selected text copied to clipboard";
    TestEpubReader reader(addLesson());
    ASSERT_TRUE(comesTo("Heading level 1: One"));
    reader.press(Qt::Key_Down);
    reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
    reader.press(Qt::Key_C, Qt::ControlModifier);
    ASSERT_TRUE(reader.awaitCopy("Salt"));
    // The word is the same on the page and in what is read, so there is nothing to add. The copy
    // has been awaited first; otherwise an announcement might still be to come.
    EXPECT_NE(announced, said);

    // Extends the selection over a line that is read with the cue "(link)". The copied text lacks
    // it, so the message has to come from the application.
    reader.press(Qt::Key_Down, Qt::ShiftModifier);
    reader.press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_TRUE(waitUntil([&] { return announced == said; }));
}

TEST_F(CaretTest, TheCopyLimitHolds)
{
    TestEpubReader reader(engine.addDownloadedTitle("limited", longBook(), {{"copyLimit", 1}}));
    ASSERT_TRUE(comesTo("Heading"));
    // Emptied first, so that the wait for any text cannot be met by what an earlier test has
    // copied.
    QGuiApplication::clipboard()->clear();
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.press(Qt::Key_C, Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([] { return !QGuiApplication::clipboard()->text().isEmpty(); }));
    // A limit of 1 lets 2000 characters through. The copy is cut at exactly that length, and the
    // words that only a listener gets do not count towards it or appear in it.
    EXPECT_EQ(QGuiApplication::clipboard()->text().size(), 2000);
    EXPECT_FALSE(QGuiApplication::clipboard()->text().contains("Heading level"));
}

TEST_F(CaretTest, AJumpMadeElsewhereIsAnnouncedAndTabFindsTheTextOnce)
{
    TestEpubReader reader(engine.addDownloadedTitle("long", longBook()));
    auto* field = new QLineEdit;
    reader.layout()->addWidget(field);
    field->show();
    field->setFocus();
    // The focus is in the field, so the listener would not notice the jump without an
    // announcement.
    reader.goToPage("8");
    EXPECT_TRUE(waitUntil([&] { return announced.startsWith("Page 8"); }));

    // The first Tab reaches the text at the place of the jump, and the second is back in the
    // field: the text is a single stop in the order of focus.
    reader.press(Qt::Key_Tab);
    EXPECT_TRUE(comesTo("Para2x1"));
    reader.press(Qt::Key_Tab);
    EXPECT_TRUE(field->hasFocus());

    // As the table of contents does for who listens.
    reader.move([&] {
        reader.view->navigate(reader.locationOfPage("10"));
        // The focus comes back before the new page has arrived. Until it does, the control reports
        // that it is busy, and the old text is not read.
        reader.view->setFocus();
        EXPECT_TRUE(focused()->state().busy) << "or the page that is left would be read first";
    });
    EXPECT_TRUE(comesTo("Para2x31"));
    EXPECT_FALSE(focused()->state().busy);
    EXPECT_TRUE(reader.shows("Para2x31"));
}

// The jump stays in the same chapter, and the book has no page numbers to name. The control must
// go on being called "One", not lose its name or take that of a page.
TEST_F(CaretTest, AJumpWithinAChapterWithoutPageNumbersNamesTheChapter)
{
    const QString text = "<p><a href='#end'>Skip</a></p>" + QString("<p>The tide comes in.</p>").repeated(60)
                         + "<p id='end'>Last words</p>";
    TestEpubReader reader(engine.addDownloadedTitle("tides", EpubBuilder().chapter("One", text)));
    const auto nameOfText = [] { return focused() ? focused()->text(QAccessible::Name) : QString(); };
    EXPECT_TRUE(waitUntil([&] { return nameOfText() == "One"; })) << nameOfText().toStdString();
    reader.press(Qt::Key_K);
    reader.move([&] { reader.press(Qt::Key_Return); });
    EXPECT_TRUE(comesTo("Last words"));
    EXPECT_EQ(nameOfText(), "One");
}

TEST_F(CaretTest, WhatOnlyScrollsInPassingLeavesThePlaceWithTheCaret)
{
    TestEpubReader reader(engine.addDownloadedTitle("long", longBook()));
    ASSERT_TRUE(comesTo("Heading"));
    const LXBookLocation place = reader.view->currentLocation();
    auto* margin = new QLineEdit;
    reader.layout()->addWidget(margin);
    margin->show();
    margin->setFocus();
    drainEvents();
    reader.resizeAndWait(reader.width(), reader.height());       // the page makes room for the field
    // A scroll that the program makes. It takes the heading out of sight, yet the current location
    // has to stay with the caret.
    reader.view->contentPointOfInterestSet().setScrollPos(2000); // as the margin does, to show a card
    ASSERT_TRUE(waitUntil([&] { return !reader.shows("Chapter 1"); }));
    EXPECT_EQ(reader.view->currentLocation(), place);

    // Returning to the text brings the page back to the caret, not the caret to where the page has
    // been scrolled.
    reader.view->setFocus();
    EXPECT_TRUE(waitUntil([&] { return reader.shows("Chapter 1"); }));
    EXPECT_TRUE(comesTo("Heading"));

    margin->setFocus();
    // The outer wait turns the wheel again each time the inner one has passed a second without
    // effect.
    EXPECT_TRUE(waitUntil([&] {
        // The student's own doing. A busy web engine drops a turn of the wheel until there has been a pause.
        reader.wheel(20);
        return waitUntil([&] { return reader.view->currentLocation() != place; }, 1s);
    }));
}

TEST_F(CaretTest, AfterANoteHasMovedThePageALittleTheKeysGoOnFromWhereTheyWere)
{
    // Without a screen reader the caret is there only after F7, and the saved location may follow
    // the scroll, which the test above rules out for a listener.
    ScreenReader::shared().isRunning.set(false);
    TestEpubReader reader(engine.addDownloadedTitle("long", longBook()));
    auto* note = new QLineEdit;
    reader.layout()->addWidget(note);
    note->show();
    drainEvents();
    reader.resizeAndWait(reader.width(), reader.height());
    reader.press(Qt::Key_F7);
    ASSERT_TRUE(comesTo("Heading"));
    for (int line = 0; line < 5; ++line)
        reader.press(Qt::Key_Down);
    // Selects a word and clears the selection again. The caret stays behind in the text, and the
    // word around it is what the keys must find afterwards.
    reader.press(Qt::Key_Right, Qt::ShiftModifier | Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([&] { return !reader.view->getSelectionText().isEmpty(); }));
    reader.view->clearTextSelection();
    const QString word = at(QAccessible::WordBoundary);

    note->setFocus();
    const LXBookLocation before = reader.view->currentLocation();
    reader.view->contentPointOfInterestSet().setScrollPos(60);
    // The changed location shows that the small scroll has arrived. Without this wait the focus
    // might return before there was anything to resist.
    ASSERT_TRUE(waitUntil([&] { return reader.view->currentLocation() != before; }));
    reader.evaluate({});
    reader.view->setFocus();
    EXPECT_EQ(at(QAccessible::WordBoundary), word);
}

TEST_F(CaretTest, APdfIsReadPageAfterPageWithItsHeadingsAndLinks)
{
    TestReader reader(addPdf());
    ASSERT_TRUE(comesTo("Heading level 1: Roots"));
    reader.press(Qt::Key_Down);
    reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_TRUE(selects(reader, "Roots"));
    // PDF text is drawn as part of the page, so the selection is found by its colour and then
    // compared with the area that the menu points at.
    const QRect painted = reader.awaitColor(pdfSelection);
    reader.press(Qt::Key_Menu);
    ASSERT_TRUE(waitUntil([&] { return reader.heard.menu.has_value(); }));
    EXPECT_TRUE(painted.intersects(reader.heard.menu->targetRect()));

    reader.press(Qt::Key_End, Qt::ControlModifier);
    reader.move([&] { reader.press(Qt::Key_Down); });
    // A page without text gets a line that says so, which gives the caret somewhere to stand.
    // Otherwise Down could not stop on page 2.
    EXPECT_TRUE(comesTo("There is no text on this page."));
    EXPECT_EQ(reader.pageLabel(), "2");

    // The search for a link goes on over the end of the page, here from the empty page 2 to page
    // 3.
    reader.move([&] { reader.press(Qt::Key_K); });
    EXPECT_TRUE(comesTo("Back to the roots (link)."));
    reader.press(Qt::Key_H);
    EXPECT_TRUE(waitUntil([&] { return announced == "No next heading"; }));
    reader.move([&] { reader.press(Qt::Key_H, Qt::ShiftModifier); });
    EXPECT_TRUE(comesTo("Heading level 1: Roots"));
    reader.press(Qt::Key_K, Qt::ShiftModifier);
    EXPECT_TRUE(waitUntil([&] { return announced == "No previous link"; }));
    reader.move([&] { reader.press(Qt::Key_K); });
    reader.move([&] { reader.press(Qt::Key_Return); });
    EXPECT_TRUE(comesTo("Heading level 1: Roots"));
}

TEST_F(CaretTest, AScreenReaderThatReadsAllOfATitleGoesOnWithTheNextPage)
{
    TestReader reader(addPdf());
    ASSERT_TRUE(comesTo("Heading level 1: Roots"));
    QAccessibleTextInterface* text = focused()->textInterface();
    // The cast throws if the focused control does not hold its text in parts, and the test then
    // fails at once.
    auto& pages = dynamic_cast<TextInParts&>(*focused()->object());
    reader.press(Qt::Key_End, Qt::ControlModifier);
    text->removeSelection(0);
    // Keys have brought the caret to the end, which is no sign that the page was read aloud. Only
    // a cursor moved through the accessibility interface, as in the loop below, lets the text go
    // on.
    EXPECT_FALSE(await(pages.readOn())) << "the student has only looked at the end";

    text->setCursorPosition(0);
    for (const QString label : {"2", "3"}) {
        // The count is taken anew each time, since the same interface holds the text of another
        // page after each step. The empty page 2 is not skipped: the listener is told that it has
        // no text.
        text->setCursorPosition(text->characterCount());
        reader.move([&] { EXPECT_TRUE(await(pages.readOn())); });
        EXPECT_EQ(reader.pageLabel(), label);
        EXPECT_EQ(focused()->textInterface(), text) << "it would hear of a new page, and fall silent";
        EXPECT_TRUE(focused()->text(QAccessible::Name).startsWith("Page " + label)) << "if it is asked";
    }
    EXPECT_EQ(text->text(0, text->characterCount()), "Back to the roots (link).");
    text->setCursorPosition(text->characterCount());
    EXPECT_FALSE(await(pages.readOn())) << "the book ends here";
}

TEST_F(CaretTest, APdfsLinkThatGoesOnInTheNextLineIsOne)
{
    const QString area = "<</Subtype/Link/Rect[72 %1 300 %2]/A<</S/URI/URI(https://example.org/)>>>>";
    PdfBuilder pdf;
    // The numbers fill in the rectangles' lower and upper edges: [72 716 300 734] over the first
    // line and [72 698 300 715] over the second. Both have the same address, so they count as one
    // link with one cue, after the last of its words.
    pdf.page("1", "Salt and water\nand all the rest")
        .pageEntries("/Annots[" + area.arg(716).arg(734) + area.arg(698).arg(715) + ']');
    TestReader reader(engine.addDownloadedFile("pdf", pdf.write(folder.filePath("title.pdf"))));
    ASSERT_TRUE(comesTo("Salt"));
    const QAccessibleTextInterface* text = focused()->textInterface();
    EXPECT_EQ(text->text(0, text->characterCount()).count("(link)"), 1)
        << qUtf8Printable(text->text(0, text->characterCount()));
}

TEST_F(CaretTest, APdfsRunningHeadAndFootAreNoLines)
{
    PdfBuilder pdf;
    // Each page has the same first and last line and one line of its own in between. Repetition is
    // what marks "Tides" and "Notes" as head and foot.
    for (const QString text : {"The moon pulls", "Water rises", "It falls", "The moon is gone"})
        pdf.page("", "Tides\n" + text + "\nNotes");
    TestReader reader(engine.addDownloadedFile("tides", pdf.write(folder.filePath("tides.pdf"))));
    ASSERT_TRUE(comesTo("The moon pulls"));
    reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_TRUE(selects(reader, "The"));

    // The single line left on the page is both its first and its last, so one press already turns
    // the page.
    reader.move([&] { reader.press(Qt::Key_Down); });
    ASSERT_TRUE(comesTo("Water rises"));
    reader.move([&] { reader.press(Qt::Key_Up); });
    EXPECT_TRUE(comesTo("The moon pulls"));
}

TEST_F(CaretTest, AWordThatIsBrokenOverAPagesEndIsReadOnceAndWhole)
{
    PdfBuilder pdf;
    // The word is cut into "es-" and "pecially". It is read whole on page 7, where it begins, and
    // page 8 then starts with "large.". The page numbers at the foot must not come between the
    // halves.
    pdf.page("7", "Waves are es-\n7").page("8", "pecially large.\n8").page("9", "So are tides.\n9");
    TestReader reader(engine.addDownloadedFile("waves", pdf.write(folder.filePath("waves.pdf"))));
    ASSERT_TRUE(comesTo("Waves are especially"));
    reader.press(Qt::Key_End);
    reader.press(Qt::Key_Left, Qt::ControlModifier);
    EXPECT_EQ(at(QAccessible::WordBoundary), "especially");
    reader.move([&] { reader.press(Qt::Key_Down); });
    EXPECT_TRUE(comesTo("large."));

    reader.press(Qt::Key_End, Qt::ShiftModifier); // the page's own line
    EXPECT_TRUE(selects(reader, "pecially large."));
}

TEST_F(CaretTest, AParagraphIsSelectedWithoutTheMarginsTermThatComesNext)
{
    // The term is drawn within the second paragraph, and belongs before it.
    const QString page =
        "72 700 Td (Roots take in the water that a plant needs, and hold it) Tj "
        "0 -16 Td (in the earth, where it stands in rain and in storms, and) Tj 0 -16 Td (are long.) Tj "
        "14 -16 Td (Leaves catch the light of the sun, and from it and the) Tj "
        "-14 -16 Td (air they make what a plant lives on, all day long, and) Tj 400 0 Td (the light) Tj "
        "-400 -16 Td (at night they rest, as the plant does, and as we all do) Tj 0 -16 Td (at home.) Tj";
    // Each Td moves from the start of the line before it. The second paragraph begins at 86, 652,
    // and its next line at 72, 636; the term is then drawn at 472, 636, level with that line, and
    // -400 leads back to the margin.
    TestReader reader(
        engine.addDownloadedFile("pdf", PdfBuilder::writePage(folder.filePath("title.pdf"), page)));
    ASSERT_TRUE(comesTo("Roots take in"));
    // Has to end with the first paragraph. If the term were taken for its continuation, the
    // selection would end in "the light".
    reader.press(Qt::Key_Down, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_TRUE(waitUntil([&] { return reader.view->getSelectionText().endsWith("are long."); }))
        << qUtf8Printable(reader.view->getSelectionText());
}

TEST_F(CaretTest, WithoutAScreenReaderF7GivesACaretThatMovesByThePagesOwnLines)
{
    ScreenReader::shared().isRunning.set(false);
    const QString words = QString("word ").repeated(60);
    TestEpubReader reader(engine.addDownloadedTitle(
        "narrow", EpubBuilder().chapter("One", "<p style='width: 5em'>Alpha beta " + words + "</p>")));
    reader.press(Qt::Key_Right);
    // Before F7 there is no caret, so the arrow is left to others. The same holds after the second
    // F7 at the end of the test.
    EXPECT_EQ(reader.passedKeys, QList<int>{Qt::Key_Right});

    reader.press(Qt::Key_F7);
    ASSERT_TRUE(comesTo("Heading"));
    // One step from the start of the heading leads from "O" to "n". The words "Heading level 1: "
    // are still in the accessible text, but the caret on the page does not walk through them.
    reader.press(Qt::Key_Right);
    EXPECT_TRUE(comesTo("n", QAccessible::CharBoundary)) << "the cue takes no room";
    EXPECT_TRUE(
        waitUntil([&] { return qAbs(reader.extentOf(epubCaret).left() - reader.rectOf("ne").left()) <= 2; }));

    reader.press(Qt::Key_Down, Qt::ControlModifier);
    reader.press(Qt::Key_Down, Qt::ShiftModifier);
    ASSERT_TRUE(waitUntil([&] { return reader.view->getSelectionText().startsWith("Alpha"); }));
    // The column is so narrow that "Alpha beta", 10 characters, is the most its first line can
    // hold. A longer selection would mean that Down had moved by a listener's line.
    EXPECT_LE(reader.view->getSelectionText().size(), 10);

    reader.press(Qt::Key_F7);
    EXPECT_EQ(reader.view->getSelectionText(), "");
    reader.press(Qt::Key_Left);
    EXPECT_EQ(reader.passedKeys.last(), Qt::Key_Left);
}

TEST_F(CaretTest, TheArrowsGoTheWayALineIsRead)
{
    ScreenReader::shared().isRunning.set(false);
    // For each direction of writing: the arrow that goes on in the line, the one that goes to the
    // next line, and what the first step by letter and by word selects.
    const struct
    {
        const char* style;
        const char* text;
        Qt::Key onward, nextLine;
        const char *letter, *word;
    } scripts[] = {
        {"direction: ltr", "Salt water", Qt::Key_Right, Qt::Key_Down, "S", "Salt"},
        {"direction: rtl", "שלום עולם", Qt::Key_Left, Qt::Key_Down, "ש", "שלום"},
        {"writing-mode: vertical-rl", "吾輩は猫である", Qt::Key_Down, Qt::Key_Left, "吾", "吾輩"},
    };
    for (const auto& [style, text, onward, nextLine, letter, word] : scripts) {
        SCOPED_TRACE(style);
        const QString chapter = QString("<div style='%1'><p>%2</p><p>%2</p></div>").arg(style, text);
        // The arrow's number serves as the title's id. It differs in the three rows, so no round
        // opens a book that has a saved place.
        TestEpubReader reader(
            engine.addDownloadedTitle(QString::number(onward), EpubBuilder().chapter("One", chapter)));
        reader.press(Qt::Key_F7);
        ASSERT_TRUE(comesTo("Heading"));
        reader.press(Qt::Key_Down, Qt::ControlModifier);
        ASSERT_TRUE(comesTo(text));
        // The second step extends the first: from one selected letter to the end of its word.
        for (const auto& [modifier, selected] :
             {std::pair(Qt::NoModifier, letter), {Qt::ControlModifier, word}}) {
            reader.press(onward, Qt::ShiftModifier | modifier);
            EXPECT_TRUE(selects(reader, selected)) << qUtf8Printable(reader.view->getSelectionText());
        }
        // Drops the selection and returns to the start of the line. The paragraph fits in one
        // line, so a step to the next line with Shift selects exactly its text.
        reader.press(Qt::Key_Home);
        reader.press(nextLine, Qt::ShiftModifier);
        EXPECT_TRUE(selects(reader, text)) << qUtf8Printable(reader.view->getSelectionText());
    }
}

TEST_F(CaretTest, ASelectionGoesOnOverTheEndOfAPdfsPage)
{
    const QString last = "light.", both = last + "\nBack to the roots.";
    const BookPtr book = addPdf();
    for (const bool isHeard : {false, true}) {
        ScreenReader::shared().isRunning.set(isHeard);
        TestReader reader(book);
        if (!isHeard)
            reader.press(Qt::Key_F7);
        // Waits for any word, since the second round opens the book where the first has left it.
        // That is on page 1 again, so Ctrl+End finds the same last line.
        ASSERT_TRUE(waitUntil([] { return !at(QAccessible::WordBoundary).isEmpty(); }));
        reader.press(Qt::Key_End, Qt::ControlModifier);
        reader.press(Qt::Key_Left, Qt::ControlModifier);
        reader.press(Qt::Key_End, Qt::ShiftModifier);
        ASSERT_TRUE(selects(reader, last));
        reader.move([&] { reader.press(Qt::Key_Down, Qt::ShiftModifier); }); // a page without text
        // The selection now runs from page 1 over the empty page 2 to the first word of page 3.
        // The empty page adds nothing to the text; the parts are joined by a single line break.
        reader.move([&] { reader.press(Qt::Key_Right, Qt::ShiftModifier | Qt::ControlModifier); });
        EXPECT_TRUE(selects(reader, last + "\nBack"));
        reader.press(Qt::Key_End, Qt::ShiftModifier);
        EXPECT_TRUE(selects(reader, both));
        reader.press(Qt::Key_C, Qt::ControlModifier);
        EXPECT_TRUE(reader.awaitCopy(both));

        // Takes the selection back the same way: to the start of page 3, to page 2, and then one
        // character into page 1, which leaves "light" without its full stop.
        reader.press(Qt::Key_Home, Qt::ShiftModifier);
        reader.move([&] { reader.press(Qt::Key_Up, Qt::ShiftModifier); });
        reader.move([&] { reader.press(Qt::Key_Left, Qt::ShiftModifier); });
        EXPECT_TRUE(selects(reader, "light"));
    }
}

TEST_F(CaretTest, SelectAllTakesBothPagesOfASpread)
{
    PdfBuilder pdf;
    pdf.page("1", "Roots drink.").page("2", "Leaves catch light.").page("3", "Back to the roots.");
    TestReader reader(engine.addDownloadedFile("pdf", pdf.write(folder.filePath("trees.pdf"))),
                      [](auto& view) { view.setPreferFacingPages(true); });
    // With facing pages, 2 and 3 stand side by side. The caret is on page 3, but the copy has to
    // begin with the text of page 2 and leave out page 1.
    reader.goToPage("3");
    ASSERT_TRUE(comesTo("Back"));
    reader.press(Qt::Key_A, Qt::ControlModifier);
    reader.press(Qt::Key_C, Qt::ControlModifier);
    EXPECT_TRUE(reader.awaitCopy("Leaves catch light.\nBack to the roots."));
}

TEST_F(CaretTest, WhatIsCopiedIsWhatTheKeysBeforeSelected)
{
    ScreenReader::shared().isRunning.set(false);
    TestReader reader(addPdf());
    reader.press(Qt::Key_F7);
    ASSERT_TRUE(comesTo("Heading"));
    // A known old value shows that the copy did take place.
    QGuiApplication::clipboard()->setText("old");
    reader.press(Qt::Key_End, Qt::ShiftModifier);
    reader.press(Qt::Key_C, Qt::ControlModifier);
    // Pressed at once, without waiting for the copy. It drops the selection, so a copy that looked
    // at the selection only later would find nothing.
    reader.press(Qt::Key_Down);
    EXPECT_TRUE(reader.awaitCopy("Roots"));
}

TEST_F(CaretTest, AnArrowLeavesASelectionAtItsEndSoThatTheNextParagraphIsMarkedWhole)
{
    const EpubBuilder food = EpubBuilder()
                                 .chapter("One", "<p>Salt and water</p><p>Oil – and fat</p>")
                                 .chapter("Two", "<p>Rice</p>");
    for (const bool isHeard : {false, true}) {
        ScreenReader::shared().isRunning.set(isHeard);
        // A title for each round, so that the second starts at the heading and not at a saved
        // place.
        TestEpubReader reader(engine.addDownloadedTitle(isHeard ? "heard" : "seen", food));
        if (!isHeard)
            reader.press(Qt::Key_F7);
        ASSERT_TRUE(comesTo("Heading"));
        reader.press(Qt::Key_Down, Qt::ControlModifier);
        ASSERT_TRUE(comesTo("Salt"));
        reader.press(Qt::Key_Down, Qt::ControlModifier | Qt::ShiftModifier);
        ASSERT_TRUE(selects(reader, "Salt and water"));
        // Drops the selection and stays at its end. If it also moved on a character, the caret
        // would be inside the second paragraph, and "Oil" would lose its first letter in the
        // selection that follows.
        reader.press(Qt::Key_Right);
        reader.press(Qt::Key_Down, Qt::ControlModifier | Qt::ShiftModifier);
        EXPECT_TRUE(selects(reader, "Oil – and fat"));
        // The other way round, Left leaves the caret at the start of the selection, before "Oil".
        reader.press(Qt::Key_Left);
        reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
        EXPECT_TRUE(selects(reader, "Oil"));

        reader.press(Qt::Key_End);
        reader.press(Qt::Key_Down, Qt::ControlModifier | Qt::ShiftModifier); // there is nothing left to mark
        EXPECT_TRUE(comesTo("Heading level 1: Two"));
    }
}

TEST_F(CaretTest, F7GoesOnFromWhatThePointerSelected)
{
    ScreenReader::shared().isRunning.set(false);
    {
        TestEpubReader reader(addLesson());
        const QRect word = reader.rectOf("water");
        // Drawn from right to left, so the moving end is at the start of the word. The keys must
        // extend from there, which adds "and" and keeps "water".
        reader.drag({word.right(), word.center().y()}, {word.left(), word.center().y()});
        ASSERT_TRUE(selects(reader, "water"));
        reader.press(Qt::Key_F7);
        ASSERT_TRUE(comesTo("water", QAccessible::WordBoundary));
        reader.press(Qt::Key_Left, Qt::ControlModifier | Qt::ShiftModifier);
        EXPECT_TRUE(selects(reader, "and water"));
    }
    TestReader reader(addPdf());
    reader.press(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(waitUntil([&] { return reader.view->getSelectionText().startsWith("Roots"); }));
    const QString all = reader.view->getSelectionText();
    reader.press(Qt::Key_F7);
    // The caret starts at the far end of what was selected, so its position is above zero, and
    // Ctrl+Shift+Left makes the selection shorter from that end.
    ASSERT_TRUE(waitUntil([] { return focused() && focused()->textInterface()->cursorPosition() > 0; }));
    reader.press(Qt::Key_Left, Qt::ControlModifier | Qt::ShiftModifier);
    EXPECT_TRUE(waitUntil([&] {
        const QString rest = reader.view->getSelectionText();
        return rest.startsWith("Roots") && rest.size() < all.size();
    }));

    reader.press(Qt::Key_F7);
    reader.press(Qt::Key_A, Qt::ControlModifier);
    ASSERT_TRUE(selects(reader, all));
    // The selected page has been left by now. F7 has to start on page 3, which is in sight, and
    // not return to the old selection.
    reader.goToPage("2");
    reader.nextPage();
    reader.press(Qt::Key_F7);
    EXPECT_TRUE(comesTo("Back")) << "where the reader is by now";
}

TEST_F(CaretTest, AClickPutsTheCaretInTheTextUnderIt)
{
    {
        TestEpubReader reader(addLesson());
        ASSERT_TRUE(comesTo("Heading level 1: One"));
        reader.click(reader.rectOf("water").center());
        EXPECT_TRUE(comesTo("water", QAccessible::WordBoundary));
        reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
        // The middle of "water" falls at its third letter, so the caret stands before "ter".
        EXPECT_TRUE(waitUntil([&] { return reader.view->getSelectionText().startsWith("ter"); }));

        const QRect word = reader.rectOf("water");
        reader.drag({word.right(), word.center().y()}, {word.left(), word.center().y()});
        ASSERT_TRUE(selects(reader, "water"));
        reader.press(Qt::Key_Left, Qt::ControlModifier | Qt::ShiftModifier);
        EXPECT_TRUE(selects(reader, "and water"));
    }
    TestReader reader(addPdf());
    ASSERT_TRUE(comesTo("Heading level 1: Roots"));
    reader.press(Qt::Key_Down);
    reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
    // The painted selection tells where the word is on the PDF's page. The caret then leaves for
    // the heading, so that the click has to bring it back.
    const QPoint roots = reader.awaitColor(pdfSelection).center();
    reader.press(Qt::Key_Up);
    ASSERT_TRUE(comesTo("Heading"));
    reader.click(roots);
    EXPECT_TRUE(comesTo("Roots drink"));

    reader.drag(roots + QPoint(60, 0), roots);
    ASSERT_TRUE(waitUntil([&] { return !reader.view->getSelectionText().isEmpty(); }));
    reader.press(Qt::Key_Home, Qt::ShiftModifier);
    EXPECT_TRUE(waitUntil([&] { return reader.view->getSelectionText().startsWith("Roots"); }));
}

TEST_F(CaretTest, AClickDoesntScrollBackToWhereTheCaretWas)
{
    TestEpubReader reader(engine.addDownloadedTitle("long", longBook()));
    ASSERT_TRUE(comesTo("Heading"));
    int last = 2;
    // Finds the last paragraph that is wholly in view. The space after the number keeps "Para1x1 "
    // from matching Para1x10.
    while (reader.rectOf(QString("Para1x%1 ").arg(last + 1)).bottom() < reader.height() - 5)
        ++last;
    reader.select(QString("Para1x%1 ").arg(last));
    const QRect above = reader.rectOf("Para1x2 ");
    reader.click(above.center());
    ASSERT_TRUE(comesTo("Para1x2"));
    // The same rectangle as before the click means that the page has not moved, neither to the old
    // selection near its lower edge nor to the clicked paragraph.
    EXPECT_EQ(reader.rectOf("Para1x2 "), above);
}

TEST_F(CaretTest, AClickOnAHighlightLeavesNothingSelectedAndIsWhereTheKeysGoOn)
{
    ScreenReader::shared().isRunning.set(false);
    for (const auto& [book, word] : {std::pair(addLesson(), "Salt"), {addPdf(), "Roots"}}) {
        SCOPED_TRACE(word);
        TestReader reader(book);
        reader.press(Qt::Key_F7);
        ASSERT_TRUE(comesTo("Heading"));
        reader.press(Qt::Key_Down);
        reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
        ASSERT_TRUE(selects(reader, word));
        reader.view->highlightSelectedText({});
        const QRect highlight = reader.awaitColor(reader.tintOf(*reader.heard.highlight));
        // One pixel inside the highlight, which is before the middle of its first letter, so the
        // caret lands at the start of the word.
        const QPoint start(highlight.left() + 1, highlight.center().y());

        reader.press(Qt::Key_Right, Qt::ControlModifier | Qt::ShiftModifier);
        ASSERT_TRUE(waitUntil([&] { return reader.view->getSelectionText().size() > 1; }));
        reader.click(start);
        reader.awaitEvent("highlight clicked");
        reader.view->setFocus(); // as when the highlight's menu closes
        ASSERT_TRUE(comesTo(word, QAccessible::WordBoundary));
        reader.press(Qt::Key_Right, Qt::ShiftModifier);
        // One letter proves two things: that the earlier selection is gone, and that the caret
        // stands at the start of the highlight.
        EXPECT_TRUE(selects(reader, QString(word).left(1)));

        reader.press(Qt::Key_Home, Qt::ControlModifier);
        ASSERT_TRUE(comesTo("Heading"));
        // Switches the caret off, clicks the highlight without it, and switches it on again. The
        // click must count as the place to start from even so.
        reader.press(Qt::Key_F7);
        reader.click(start);
        reader.press(Qt::Key_F7);
        EXPECT_TRUE(comesTo(word, QAccessible::WordBoundary));
    }
}

TEST_F(CaretTest, PageDownSkipsNothingThatWasOutOfSight)
{
    for (const bool isHeard : {false, true}) {
        ScreenReader::shared().isRunning.set(isHeard);
        TestEpubReader reader(engine.addDownloadedTitle(isHeard ? "heard" : "seen", longBook()));
        if (!isHeard)
            reader.press(Qt::Key_F7);
        ASSERT_TRUE(comesTo("Heading"));

        // Counts the paragraphs from 1 to 59 that are in view.
        const int lastInSight = int(std::ranges::count_if(std::views::iota(1, 60), [&](int paragraph) {
            return reader.shows(QString("Para1x%1 ").arg(paragraph));
        }));
        const auto paragraphsPassed = [] {
            QAccessibleTextInterface* text = focused()->textInterface();
            return text->text(0, text->cursorPosition()).count("Para");
        };
        reader.press(Qt::Key_Right, Qt::ShiftModifier); // a selection doesn't hold the caret back
        reader.press(Qt::Key_PageDown);
        ASSERT_TRUE(waitUntil([&] { return paragraphsPassed() > 1; })) << isHeard;
        // With N paragraphs in view, the caret may have passed at most N. It then stands no
        // further than the start of the first one that was out of sight, so nothing is skipped.
        EXPECT_LE(paragraphsPassed(), lastInSight) << isHeard;
    }
}

TEST_F(CaretTest, PageDownLeavesAChapterThatEndsInATallLine)
{
    // The last line fills 80 hundredths of the view's height. Page Down must not stay caught in it
    // but has to reach the next chapter within a few presses.
    const QString tall = "<p>Above</p><p style='font-size: 80vh; line-height: 1'>A</p>";
    TestEpubReader reader(engine.addDownloadedTitle(
        "tall", EpubBuilder().chapter("One", tall).chapter("Two", "<p>Beyond</p>")));
    ASSERT_TRUE(comesTo("Heading"));
    const auto isOnNext = [] { return at(QAccessible::LineBoundary).endsWith("Two"); };
    for (int presses = 0; presses < 4 && !waitUntil(isOnNext, 1s); ++presses)
        reader.press(Qt::Key_PageDown);
    EXPECT_TRUE(isOnNext());
}

TEST_F(CaretTest, PageDownTellsOfThePageThatAColumnOfPagesComesTo)
{
    PdfBuilder pdf;
    for (const QString number : {"1", "2", "3"})
        pdf.page(number, "Page number " + number);
    TestReader reader(engine.addDownloadedFile("pdf", pdf.write(folder.filePath("title.pdf"))),
                      [](auto& view) { view.setContinuousScroll(true); });
    ASSERT_TRUE(comesTo("Page number 1"));
    for (int presses = 0; presses < 5 && !at(QAccessible::LineBoundary).endsWith('3'); ++presses) {
        // Name and line are noted before the key. The line shows that the caret has moved, and the
        // name must then change too, since each press in this column comes to another page.
        const QString name = focused()->text(QAccessible::Name);
        const QString line = at(QAccessible::LineBoundary);
        reader.press(Qt::Key_PageDown);
        ASSERT_TRUE(waitUntil([&] { return at(QAccessible::LineBoundary) != line; }));
        EXPECT_TRUE(waitUntil([&] { return focused()->text(QAccessible::Name) != name; }));
    }
}
