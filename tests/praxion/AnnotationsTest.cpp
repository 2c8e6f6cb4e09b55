/*
 * Exercises highlights, notes, highlighters and bookmarks through the public book and user
 * objects, on top of an engine that can be restarted in mid-test. A typical test makes changes,
 * checks the live collections or the values recorded from an observable, then restarts the engine
 * and reads again to see what was really stored. After a restart the title is fetched anew from
 * the engine, because the stored state is what counts there. Tokens are kept as plain values and
 * compared across restarts and sign-ins.
 */
#include "praxion/LXHighlightCollectionSorter.h"
#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using Color = LXHighlighterColorEnum;

namespace {

class AnnotationsTest : public testing::Test
{
protected:
    // Unwraps the result at once, so it suits only highlights that must succeed; tests that expect
    // a refusal call createHighlight themselves.
    LXHighlightToken highlight(int chapter, int offset = 0)
    {
        return book->createHighlight(passageIn(*book, chapter, offset), "text").value();
    }

    // Reads the list from a temporary recorder, which works only because subscribing delivers the
    // current value immediately; otherwise last() would run on an empty list.
    QList<LXHighlighter> highlighters() const { return Recorded(users.observeHighlighters()).values.last(); }

    // The initializer of book calls engine, and members are built in declaration order, so engine
    // has to stay above it.
    TestEngine engine;
    PraxionUserService users;
    BookPtr book = engine.addDownloadedTitle("tides");
};

} // namespace

TEST_F(AnnotationsTest, HighlightsAreInReadingOrderAndOutliveTheFileAndTheSignIn)
{
    // Created out of order on purpose. Offsets 9 and 10 also tell numeric order from text order,
    // in which "10" would come before "9".
    const auto late = highlight(2);
    const auto middle = highlight(0, 10);
    const auto early = highlight(0, 9);
    book->highlights().setNoteText(middle, "  as typed\n");
    EXPECT_THAT(book->highlights().tokens(), ElementsAre(early, middle, late));

    book->deleteFromDevice();
    // Highlights belong to the account: the second one sees none and cannot remove a token it does
    // not own. They return when the first account signs in again, although the download was
    // deleted.
    engine.signIn("bob@example.org");
    EXPECT_THAT(engine.book("tides")->highlights().tokens(), ElementsAre());
    EXPECT_FALSE(engine.book("tides")->highlights().remove(early));
    engine.restart();
    engine.signIn("ada@example.org");

    const LXHighlightCollection kept = engine.book("tides")->highlights();
    EXPECT_THAT(kept.tokens(), ElementsAre(early, middle, late));
    EXPECT_THAT(kept.filterByKind(LXHighlightKindEnum::WithNote, kept.tokens()), ElementsAre(middle));
    EXPECT_EQ(kept.getNoteText(middle), "  as typed\n");
    EXPECT_TRUE(kept.getTextRange(middle) == passageIn(*book, 0, 10));
}

TEST_F(AnnotationsTest, AHighlightThatAwaitsItsNoteIsStoredWithItOnceThereIsRoom)
{
    const auto add = [&](int chapter, bool awaitsNote) {
        return book->createHighlight(passageIn(*book, chapter), "text", awaitsNote);
    };
    sqlite::Database* database = nullptr;
    engine.session().context().store->read([&](sqlite::Database& opened) { database = &opened; });
    // SQLite now refuses writes on this connection, which stands in for a full disk. A plain
    // highlight fails, while one that awaits its note still gets a token and is listed from
    // memory.
    database->execute("PRAGMA query_only = ON");
    EXPECT_FALSE(add(0, false));
    const LXHighlightToken kept = add(0, true).value();
    const LXHighlightToken cancelled = add(1, true).value();
    EXPECT_THAT(book->highlights().tokens(), ElementsAre(kept, cancelled));
    EXPECT_FALSE(book->highlights().setNoteText(kept, "note"));
    // A highlight that was never written can be dropped while writes are still refused.
    EXPECT_TRUE(book->highlights().remove(cancelled));

    database->execute("PRAGMA query_only = OFF");
    const LXHighlightToken other = highlight(2);
    // The retry stores the highlight together with its note, so both are found after the restart,
    // and the cancelled one is not.
    EXPECT_TRUE(book->highlights().setNoteText(kept, "note"));
    engine.restart();
    EXPECT_THAT(engine.book("tides")->highlights().tokens(), ElementsAre(kept, other));
    EXPECT_EQ(engine.book("tides")->highlights().getNoteText(kept), "note");
}

TEST_F(AnnotationsTest, OnlyWhatWasBeingTypedWhenTheProgramWasKilledBecomesTheNote)
{
    const LXHighlightToken token = highlight(1);
    for (const bool isClosedInTime : {true, false}) {
        ASSERT_TRUE(book->highlights().setNoteText(token, "saved"));
        book->highlights().keepDraft(token, "saved and m");
        // An empty draft discards the earlier one, so the first pass keeps "saved". In the second
        // pass the leftover draft becomes the note, but only after the restart; until then
        // getNoteText returns the saved text.
        book->highlights().keepDraft(token, isClosedInTime ? "" : "saved and more");
        EXPECT_EQ(book->highlights().getNoteText(token), "saved");
        engine.restart();
        // The next pass writes through book, so it must point at the title of the restarted
        // engine.
        book = engine.book("tides");
        EXPECT_EQ(book->highlights().getNoteText(token), isClosedInTime ? "saved" : "saved and more");
    }
}

TEST_F(AnnotationsTest, ADraftNeverReplacesWhatWasSavedAfterIt)
{
    const LXHighlightToken token = highlight(1);
    book->highlights().keepDraft(token, "half wri");
    ASSERT_TRUE(book->highlights().setNoteText(token, "half written, then saved"));
    engine.restart(); // killed before the editor could drop its draft
    EXPECT_EQ(engine.book("tides")->highlights().getNoteText(token), "half written, then saved");
}

TEST_F(AnnotationsTest, WordsThatWereStoredBrokenAreShownWhole)
{
    // U+FFFE is a Unicode noncharacter in the middle of the word; it has to be gone when the text
    // is read back.
    const auto token = book->createHighlight(passageIn(*book, 0), u"a gov\uFFFE"
                                                                  u"ernment"_qs)
                           .value();
    engine.restart();
    EXPECT_EQ(engine.book("tides")->highlights().getSelectionText(token), "a government");
}

TEST_F(AnnotationsTest, EveryWriteIsPublishedAndOldCollectionsStaySafe)
{
    const Recorded all(book->observeHighlights());
    const Recorded inSecondChapter(book->observeHighlights({passageIn(*book, 1)}));
    const auto token = highlight(0);
    const LXHighlightCollection old = all.values.last();

    book->highlights().setNoteText(token, "note");
    book->highlights().setHighlighter(token, highlighters()[1]);
    book->highlights().remove(token);

    // One value on subscribing, then one each for the creation, the note, the highlighter change
    // and the removal: 1 + 4 = 5.
    EXPECT_EQ(all.values.size(), 5);
    EXPECT_THAT(all.values.last().tokens(), ElementsAre());
    // The collection was taken before the note and the colour were set, yet it shows both: it
    // follows later edits, keeps the last values of a deleted highlight and refuses new writes to
    // it.
    EXPECT_EQ(old.getNoteText(token), "note");
    EXPECT_EQ(old.getHexColor(token), "#f4ed75");
    EXPECT_FALSE(old.setNoteText(token, "after its deletion"));

    const auto next = highlight(1);
    // A deleted token is not handed out again, so an old collection cannot confuse the two
    // highlights.
    EXPECT_NE(next, token);
    highlight(2);
    EXPECT_THAT(inSecondChapter.values.last().tokens(), ElementsAre(next));
    EXPECT_FALSE(book->createHighlight(passageIn(*engine.addTitle("stars"), 0), "of another title"));
}

TEST_F(AnnotationsTest, DeletingAHighlighterTakesItsHighlightsButNeverTheLastOne)
{
    const LXHighlighter green = highlighters()[0];
    const LXHighlighter yellow = highlighters()[1];
    const auto kept = highlight(0);
    yellow.makeActive();
    highlight(1);
    const Recorded published(book->observeHighlights());

    yellow.setColor(Color::Teal);
    // Recolouring a highlighter republishes the highlights too: the initial value plus this one
    // makes 2.
    EXPECT_EQ(published.values.size(), 2);
    yellow.remove();
    // Green is the last one left, so this removal has no effect, and green takes over as the
    // active highlighter from the removed yellow.
    green.remove();

    EXPECT_THAT(published.values.last().tokens(), ElementsAre(kept));
    EXPECT_EQ(yellow.getLabel(), "Mellow Yellow");
    EXPECT_TRUE(green.isActive());
    engine.restart();
    EXPECT_TRUE(highlighters() == QList{green});
    EXPECT_THAT(engine.book("tides")->highlights().tokens(), ElementsAre(kept));
}

TEST_F(AnnotationsTest, AnObserverMayActivateAHighlighterWhileItIsBeingTold)
{
    QObject owner;
    // Calls makeActive from inside the notification, so the service must cope with being changed
    // while it is still telling its observers.
    users.observeHighlighters().subscribe(&owner,
                                          [](const QList<LXHighlighter>& list) { list.last().makeActive(); });

    users.createHighlighter("Exam", Color::Red, true);
    users.activeHighlighter()->setLabel("Final exam");

    engine.restart();
    const LXHighlighter active = users.activeHighlighter().value();
    EXPECT_EQ(active.getLabel(), "Final exam");
    EXPECT_EQ(active.getDarkHexColor(), "#bc2626");
    EXPECT_TRUE(active.isShared() && !active.isSubscribed());
}

TEST_F(AnnotationsTest, EveryHighlightIsFiledUnderSomeChapter)
{
    const auto first = highlight(0);
    const auto second = highlight(2);
    const auto third = highlight(2, 6);
    const auto toc = await(book->loadTableOfContents()).value();
    const auto chapters = toc.tokensForLevel(LXTableOfContentsKindEnum::Chapter);

    // mid(1) leaves out the first chapter, whose highlight must not get lost: it lands in the
    // first group, ahead of the chapter 2 group.
    const auto groups = book->highlights().getSorter().groupAll(toc, chapters.mid(1));

    ASSERT_EQ(groups.size(), 2);
    EXPECT_THAT(groups[0].highlightTokens, ElementsAre(first));
    EXPECT_EQ(groups[1].tocToken, chapters[2]);
    EXPECT_THAT(groups[1].highlightTokens, ElementsAre(second, third));
}

TEST_F(AnnotationsTest, APlaceIsBookmarkedOnce)
{
    const auto place = [&](int chapter) { return passageIn(*book, chapter).startLocation; };
    const Recorded published(book->observeUserBookmarks());
    // Chapter 2 comes twice; the repeat still reports success but adds no second bookmark.
    for (const int chapter : {2, 0, 2, 1})
        EXPECT_TRUE(book->addUserBookmark(place(chapter)));
    EXPECT_FALSE(book->addUserBookmark({}));
    // Tokens are in reading order, so index 1 is chapter 1, added last, and chapters 0 and 2
    // remain.
    book->userBookmarks().remove(book->userBookmarks().tokens()[1]);
    // Initial value, three new bookmarks and one removal make 5; the repeated place and the
    // refused empty location publish nothing.
    EXPECT_EQ(published.values.size(), 5);

    engine.restart();
    const LXBookmarkCollection kept = engine.book("tides")->userBookmarks();
    ASSERT_EQ(kept.tokens().size(), 2);
    EXPECT_TRUE(kept.getBookLocation(kept.tokens()[0]) == place(0));
    EXPECT_TRUE(kept.getBookLocation(kept.tokens()[1]) == place(2));
    EXPECT_TRUE(kept.getMarkedDate(kept.tokens()[0]).isValid());
}
