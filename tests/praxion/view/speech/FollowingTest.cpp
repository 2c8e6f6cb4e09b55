/*
 * Checks that the view keeps up with the voice: the spoken sentence and word are tinted, and pages
 * scroll or turn as the voice moves on. A test opens a title, starts the speech, waits with hear
 * until a given word is spoken, and then looks at colours, places and events in the reader.
 * Following is switched by setAutomaticallyScroll and has to give way while the reader is busy on
 * the page. Scrolling and fixed EPUBs and a PDF are covered, as the view marks and moves them all.
 */
#include "fixtures/PdfBuilder.h"
#include "platform/ScreenReader.h"
#include "praxion/view/speech/SpeechTest.h"

#include <QAbstractScrollArea>
#include <QAccessible>
#include <QApplication>
#include <QScopeGuard>
#include <QScrollBar>

namespace {

// These are the exact colours looked for among the painted pixels. The word's tint lies within the
// sentence's, so they have to differ for the two extents to be measured apart.
constexpr QColor sentenceTint(0xe8, 0xe4, 0xff);
constexpr QColor wordTint(0xbd, 0xb3, 0xff);

// Turns each pair of begin and end calls into one signed distance: from 500 to 300 is -200,
// upwards. A begin must come before its end, as it sets the start.
struct DragRecorder : LXBookReaderDelegate
{
    void userWillBeginScrollDragging(const QPointF& offset) override { start = offset; }
    void userDidEndScrollDragging(const QPointF& offset, const QSizeF&) override
    {
        distances << offset.y() - start.y();
    }

    QPointF start;
    QList<double> distances;
};

struct Following : SpeechTest
{
    // The gap opens the paragraph that follows it and puts 1500 pixels below that. "Far below."
    // and "Last." are thus out of sight of the paragraphs before them, and the view has to move to
    // show them.
    static EpubBuilder tall()
    {
        const QString gap = R"(<p style="margin-bottom: 1500px">)";
        return EpubBuilder()
            .chapter("One",
                     "<p>Skip me. The <b>moon</b> pulls. And me.</p>" + gap + "Near.</p><p>Far below.</p>")
            .chapter("Two", gap + "Next chapter.</p><p>Last.</p>");
    }

    // The 32 line breaks push "Far below." down the first page, and the second page has no text,
    // so that reading must pass over it to reach "Last."
    void openPdf()
    {
        const QTemporaryDir folder;
        PdfBuilder pdf;
        pdf.page("1", "Skip me. The moon pulls." + QString(32, '\n') + "Far below.")
            .page("2", "")
            .page("3", "Last.");
        open(engine.addDownloadedFile("notes", pdf.write(folder.filePath("notes.pdf"))));
    }

    // Both rectangles are measured again at each try, since the tint may arrive, or the page may
    // move, after the word is heard.
    bool marks(const QString& text, const QColor& color)
    {
        return waitUntil([&] { return TestReader::isNear(reader->extentOf(color), reader->rectOf(text)); });
    }
};

TEST_F(Following, TheSentenceIsTintedAndTheWordMarkedUntilSpeechStops)
{
    open(tall());
    speech->playFromPageStart();
    hear("moon");
    EXPECT_TRUE(marks("moon", wordTint));
    // The first and last words joined give the extent of the whole sentence.
    const QRect sentence = reader->rectOf("The ") | reader->rectOf("pulls.");
    EXPECT_TRUE(TestReader::isNear(reader->extentOf(sentenceTint), sentence));
    reader->saveSnapshot("spoken-epub");

    // A new text size moves the words, and the mark has to move along while the speech is still
    // under way.
    reader->view->setTextSize(reader->view->maxTextSize());
    EXPECT_TRUE(marks("moon", wordTint));
    speech->stopSpeaking();
    EXPECT_TRUE(waitUntil([&] { return reader->extentOf(sentenceTint).isEmpty(); }));
}

TEST_F(Following, TheViewFollowsAcrossChaptersWithoutHistoryAndOnlyWhenAsked)
{
    // Notes for each navigation whether the speech was turning the page at that moment, which
    // tells its moves from the reader's own.
    struct : LXBookReaderDelegate
    {
        void didNavigate(const LXBookLocation&, const LXNavigation&) override
        {
            ours << speech->isTurningPage();
        }
        LXBookSpeechController* speech;
        QList<bool> ours;
    } moves;

    for (const bool isPaginated : {false, true}) {
        open(tall());
        reader->view->contentControls()->setPaginatedView(isPaginated);
        reader->go({"tides", formats::Cfi(0)});
        // Emptied after the jump to the start, so that an entry found later could only come from
        // following the voice.
        reader->view->clearNavigationHistory();
        // Set before the delegate is installed, because didNavigate reads the pointer.
        moves.speech = speech.get();
        reader->view->setBookReaderDelegate(&moves);
        speech->setAutomaticallyScroll(true);
        speech->playFromPageStart();
        hear("chapter");
        reader->awaitText("Next chapter");
        EXPECT_TRUE(marks("chapter", wordTint));

        // With following off, the voice goes on to "Last" while the view stays, until
        // scrollToHighlight fetches it once.
        speech->setAutomaticallyScroll(false);
        hear("Last");
        EXPECT_TRUE(reader->shows("Next chapter"));
        speech->scrollToHighlight();
        EXPECT_TRUE(marks("Last", wordTint));
        EXPECT_TRUE(waitUntil([&] { return !speech->isTurningPage(); }));
        EXPECT_FALSE(reader->view->canGoBack());
        // Takes the list and leaves it empty, so that the reader's own jump below is judged by
        // itself.
        EXPECT_THAT(std::exchange(moves.ours, {}), testing::Each(true));

        reader->view->navigate({"tides", formats::Cfi(0)});
        EXPECT_TRUE(waitUntil([&] { return moves.ours == QList{false}; }));
        moves.ours.clear();
    }
}

TEST_F(Following, APdfIsMarkedAndFollowedDownThePageAndPastEmptyOnes)
{
    openPdf();
    reader->view->setScale(1.5);
    speech->setAutomaticallyScroll(true);
    speech->playFromPageStart();
    hear("moon");
    // The sentence must stick out on both sides of the word. A word tint covering the whole
    // sentence would fail here.
    EXPECT_TRUE(waitUntil([&] {
        const QRect word = reader->extentOf(wordTint), sentence = reader->extentOf(sentenceTint);
        return !word.isEmpty() && sentence.left() < word.left() && word.right() < sentence.right();
    }));
    reader->saveSnapshot("spoken-pdf");

    reader->move([&] { hear("Far"); });
    // An offset above 0 shows that the view moved down within the first page, not just on to
    // another one.
    EXPECT_GT(reader->view->currentLocation().cfi().offset(), 0);
    reader->awaitColor(wordTint);
    hear("Last");
    EXPECT_TRUE(waitUntil([&] { return reader->pageLabel() == "3"; }));
    reader->awaitColor(wordTint);
    EXPECT_FALSE(reader->view->canGoBack());
    EXPECT_EQ(hearToEnd(), "Skip me The moon pulls Far below Last");
}

TEST_F(Following, TheReaderIsWhereTheVoiceStoppedAlsoAfterARestart)
{
    const QString fixed = R"(properties="rendition:layout-pre-paginated")";
    // A scrolling title, a fixed one and a PDF, as a place is kept differently in each: the voice
    // must find "moon" again in all three.
    const std::function<void()> openings[] = {
        [&] { open(tall()); }, [&] { open(EpubBuilder().chapter("One", "<p>The moon pulls.</p>", fixed)); },
        [&] { openPdf(); }};
    for (const auto& openTitle : openings) {
        openTitle();
        speech->setAutomaticallyScroll(true);
        speech->playFromPageStart();
        hear("moon");
        speech->stopSpeaking();

        // Opens the same book in a new reader, as after a restart. The words are then cleared so
        // that only the second reading is judged.
        open(BookPtr(reader->view->book()));
        heard.words.clear();
        speech->playFromPageStart();
        EXPECT_TRUE(hearToEnd().startsWith("moon"));
    }
}

TEST_F(Following, ALookAsideLeavesThePlaceAndAnotherPageTakesIt)
{
    open(tall());
    speech->setAutomaticallyScroll(true);
    speech->playFromPageStart();
    hear("moon");
    speech->pauseSpeaking();
    const LXBookLocation place = reader->view->currentLocation();
    // Following is turned off first, so that the voice does not pull the page back. The wait makes
    // sure that the new place has been noted before anything is compared with it.
    const auto scrollAside = [&] {
        speech->setAutomaticallyScroll(false);
        reader->evaluate("doc.scrollingElement.scrollTop += 900");
        return waitUntil([&] { return reader->view->currentLocation() != place; });
    };
    EXPECT_TRUE(scrollAside());
    // Turning following on again while paused is enough to bring the view back to the spoken
    // place.
    speech->setAutomaticallyScroll(true);
    EXPECT_EQ(reader->view->currentLocation(), place);

    speech->resumeSpeaking();
    hear("And");
    EXPECT_TRUE(scrollAside());
    const LXBookLocation aside = reader->view->currentLocation();
    // Stopping while the reader looks elsewhere must leave the view there and not return it to the
    // last word.
    speech->stopSpeaking();
    EXPECT_EQ(reader->view->currentLocation(), aside);
}

TEST_F(Following, ThePageStaysAsLongAsTheReaderIsAtWorkOnIt)
{
    struct : QObject, LXMenuInteractionDelegate
    {
        void hideMenuForInteraction() override {}
        void showMenuWithUpdatedTargetRect(const QRect&) override {}
        void dismissMenu() override {}
    } menu;
    const auto awaitNote = [this](std::optional<LXHighlightToken> token) {
        reader->view->contentPointOfInterestSet().highlightAwaitingNote.set(token);
    };
    // Each pair begins a piece of work on the page and ends it: a menu open on a selection, a
    // highlight waiting for its note, and a selection held by the keyboard's caret.
    const std::pair<std::function<void()>, std::function<void()>> works[] = {
        {[&] {
             reader->select("moon");
             reader->heard.menu->setDelegate(&menu, &menu);
         },
         [&] { reader->heard.menu->popupWasDismissed(); }},
        {[&] { awaitNote(LXHighlightToken{1}); }, [&] { awaitNote(std::nullopt); }},
        {[&] {
             reader->select("moon");
             reader->press(Qt::Key_F7);
             // The key takes effect later, so the test waits until the focused widget itself
             // reports a selection. Going on sooner could let the voice move the page before the
             // work has begun.
             TestReader::require(
                 [] {
                     QAccessibleInterface* page =
                         QAccessible::queryAccessibleInterface(QApplication::focusWidget());
                     return page && page->textInterface() && page->textInterface()->selectionCount() > 0;
                 },
                 "the caret to take the selection over");
         },
         [&] { reader->press(Qt::Key_Escape); }},
    };
    for (const auto& [begin, end] : works) {
        open(tall());
        reader->go({"tides", formats::Cfi(0)});
        speech->setAutomaticallyScroll(true);
        speech->playFromPageStart();
        hear("moon");
        begin();
        // "Far" is 1500 pixels further down. Without the work in hand, the view would scroll there
        // and lose "moon".
        hear("Far");
        reader->evaluate("0"); // the page has heard of the word by now
        drainEvents();
        EXPECT_TRUE(!speech->isTurningPage() && reader->shows("moon"));

        end();
        // Once the work is over, the view must catch up by itself, here even into the next
        // chapter.
        hear("chapter");
        reader->awaitText("Next chapter");
    }
}

TEST_F(Following, AScreenReadersCaretComesToWhereTheVoicePaused)
{
    ScreenReader::shared().isRunning.set(true);
    // The setting is shared by the whole process, so it is put back even if the test ends early.
    const QScopeGuard restore([] { ScreenReader::shared().isRunning.set(false); });
    open(tall());
    speech->setAutomaticallyScroll(true);
    speech->playFromPageStart();
    hear("moon");
    speech->pauseSpeaking();
    // Focus and text interface may be missing for a while, which simply counts as not yet. The
    // text from the cursor on has to begin with the word at which the voice paused.
    EXPECT_TRUE(waitUntil([] {
        QAccessibleInterface* page = QAccessible::queryAccessibleInterface(QApplication::focusWidget());
        QAccessibleTextInterface* text = page ? page->textInterface() : nullptr;
        return text && text->text(text->cursorPosition(), text->characterCount()).startsWith("moon");
    }));
}

TEST_F(Following, WhatHasBeenReadToItsEndStartsAtThePageAgain)
{
    open(EpubBuilder().chapter("One", "<p>The moon pulls. Water rises.</p>"));
    speech->setAutomaticallyScroll(true);
    // The second round would have nothing left to say if the end of the first were kept as the
    // place to go on from.
    for (int i = 0; i < 2; ++i) {
        speech->playFromPageStart();
        EXPECT_EQ(hearToEnd(), "One The moon pulls Water rises");
    }
}

TEST_F(Following, ReadingFromHereStartsInTheMiddleOfAScrolledPdfPage)
{
    openPdf();
    reader->view->setScale(1.5);
    // Scrolls past the first line of the enlarged page, so that the words at its top are left out
    // of the reading.
    reader->findChild<QAbstractScrollArea*>()->verticalScrollBar()->setValue(400);
    speech->playFromScrollLocation();
    ASSERT_TRUE(waitUntil([this] { return speech->isSpeaking(); }));
    EXPECT_EQ(hearToEnd(), "Far below Last");
}

TEST_F(Following, FixedPagesAreMarkedAndTurned)
{
    const QString fixed = R"(properties="rendition:layout-pre-paginated")";
    // Each page is a chapter of its own, so hearing "elephant" means that the voice has crossed to
    // the next page and the view must have turned.
    open(EpubBuilder().chapter("One", "<p>A cat.</p>", fixed).chapter("Two", "<p>An elephant.</p>", fixed));
    speech->setAutomaticallyScroll(true);
    speech->playFromPageStart();
    hear("elephant");
    reader->awaitText("elephant");
    EXPECT_TRUE(marks("elephant", wordTint));
}

TEST_F(Following, WheelAndScrollBarDragButFollowingDoesNot)
{
    DragRecorder drags;
    // Runs one action, waits for its drag to end and takes that distance out of the list. The
    // oldest entry is taken, so a drag reported earlier without being asked for would show up as a
    // wrong number.
    const auto dragOf = [&](const std::function<void()>& action) {
        action();
        TestReader::require([&] { return !drags.distances.isEmpty(); }, "a drag to end");
        return drags.distances.takeFirst();
    };

    open(tall());
    reader->view->setBookReaderDelegate(&drags);
    speech->playFromPageStart();
    reader->awaitColor(wordTint); // a page takes no wheel before it has been painted
    EXPECT_GT(dragOf([&] { reader->wheel(3); }), 100);
    EXPECT_EQ(dragOf([&] { reader->evaluate("doc.scrollingElement.scrollTop += 300"); }), 300);

    openPdf();
    reader->view->setScale(1.5);
    reader->view->setBookReaderDelegate(&drags);
    speech->setAutomaticallyScroll(true);
    speech->playFromPageStart();
    QScrollBar* bar = reader->findChild<QAbstractScrollArea*>()->verticalScrollBar();
    hear("Far");
    // The bar must stand above 200 to have room for going back by 200, and the speech must have
    // finished moving it. Had following been reported as a drag, its distance would be found here
    // instead of -200.
    ASSERT_TRUE(waitUntil([&] { return bar->value() > 200 && !speech->isTurningPage(); }));
    EXPECT_EQ(dragOf([&] { bar->setValue(bar->value() - 200); }), -200);
}

} // namespace
