/*
 * Runs the sharing of highlights end to end: the engine sends a user's public highlighters to a
 * real local service, and followers receive copies of them. The first tests act as Ada and look at
 * the service through Bob's HTTP client; the later ones mostly sign Bob in on the same engine and
 * publish for Ada by plain requests. Timed work hangs on a manual scheduler, so a test has to
 * advance it before a delayed upload or refresh can happen, and then wait for the real network to
 * answer. Further tests give the two users different editions and check where a copy ends up.
 */
#include "fixtures/PdfBuilder.h"
#include "praxion/SessionContext.h"
#include "praxion/annotations/FollowedHighlighters.h"
#include "praxion/annotations/HighlightPublisher.h"
#include "praxion/store/Store.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"
#include "publisher/support/HttpClient.h"
#include "support/ManualScheduler.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Ada is signed in, and Bob follows her.
class SharingTest : public testing::Test
{
protected:
    // The account page is used as a browser would use it, with a cookie in place of Bob's token.
    // Visiting the address that the redirect request returns sets that cookie, and what stands
    // before its first ';' is the name and value to send back; the rest are attributes for the
    // browser.
    SharingTest()
    {
        const HttpAnswer landing = bob.get(bob.post("/api/redirect", {{"to", "/account"}})["url"].toString());
        const HttpClient browser{
            bob.service, {}, {{"Cookie", landing.headers["Set-Cookie"].section(';', 0, 0)}}};
        browser.postForm("/account/follow", {{"email", "ada@example.org"}});
    }

    // Counts on the observable delivering its current value on subscription, as an empty record
    // has no last value.
    QList<LXHighlighter> highlighters() const { return Recorded(users.observeHighlighters()).values.last(); }
    LXHighlightCollection highlights() const { return engine.book("tides")->highlights(); }

    // createHighlight isn't told which highlighter to use, so the wanted one is made active first,
    // and it stays active for whatever the test creates next.
    LXHighlightToken note(const LXHighlighter& highlighter, const QString& text)
    {
        highlighter.makeActive();
        const BookPtr book = engine.book("tides");
        const LXHighlightToken token = book->createHighlight(passageIn(*book, 0), "text").value();
        highlights().setNoteText(token, text);
        return token;
    }

    // Asks as Bob, so this shows what a follower is given. The notes of all followed highlighters
    // come in one flat list, in the order of the answer.
    QStringList notesAtService() const
    {
        QStringList notes;
        for (const QJsonValue highlighter : bob.get("/api/followed")["highlighters"].toArray()) {
            for (const QJsonValue highlight : highlighter["highlights"].toArray())
                notes << highlight["note"].toString();
        }
        return notes;
    }

    // The clock is moved past the pause that holds back an upload, then the request gets real time
    // to arrive. The comparison includes the order. An empty list also matches a service that was
    // never sent anything, so it proves a withdrawal only after something was seen there.
    bool serviceComesToHold(const QStringList& notes)
    {
        scheduler.advance(HighlightPublisher::editPause);
        return waitUntil([&] { return notesAtService() == notes; });
    }

    /// As Ada's other computer would, on the words of a page.
    void publishAsAda(const QStringList& notes, const QString& page = "2")
    {
        QJsonArray published;
        for (const QString& text : notes) {
            // The size is read before the append, so the ids run from 1 by position. Publishing a
            // changed list therefore edits the same highlights: "one, edited" has the id 1 that
            // "one" had. The start and end name a chapter and no place inside it, which leaves the
            // words to tell where the highlight belongs.
            published.append(QJsonObject{{"id", published.size() + 1},
                                         {"title", "tides"},
                                         {"start", "epubcfi(/6/2)"},
                                         {"end", "epubcfi(/6/2)"},
                                         {"text", "This is page " + page + '.'},
                                         {"note", text},
                                         {"modified", "2026-03-01T10:00:00Z"}});
        }
        publishHighlights(published);
    }

    void publishHighlights(const QJsonArray& highlights)
    {
        // The address is the same on each call, so a later list takes the place of the former one,
        // and an empty list withdraws them all.
        HttpClient{bob.service, engine.tokenFor()}.post(
            "/api/highlighters/other", {{"label", "Exam"}, {"color", 5}, {"highlights", highlights}});
    }

    // Declared ahead of the engine, so that it exists before the engine is built and is destroyed
    // after it.
    ManualScheduler scheduler;
    TestEngine engine;
    PraxionUserService users;
    const BookPtr tides = engine.addDownloadedTitle("tides");
    const HttpClient bob{engine.publisher().url(), engine.tokenFor("bob@example.org")};
};

} // namespace

TEST_F(SharingTest, OnlyPublicHighlightersAreSentAndEachChangeFollows)
{
    const LXHighlighter open = highlighters()[0];
    const LXHighlighter secret = highlighters()[1];
    note(secret, "secret");
    const auto first = note(open, "first");
    // The note was made before its highlighter became public, and has to be sent all the same.
    open.setShared(true);
    EXPECT_TRUE(serviceComesToHold({"first"}));

    const auto second = note(open, "second");
    EXPECT_TRUE(serviceComesToHold({"first", "second"}));
    // Moving a highlight to a private highlighter must withdraw it, just as removing it does.
    highlights().setHighlighter(first, secret);
    EXPECT_TRUE(serviceComesToHold({"second"}));
    highlights().remove(second);
    EXPECT_TRUE(serviceComesToHold({}));

    note(open, "third");
    EXPECT_TRUE(serviceComesToHold({"third"}));
    open.setShared(false);
    EXPECT_TRUE(serviceComesToHold({}));
}

TEST_F(SharingTest, OneThatTheServiceRefusesIsWithdrawnAndTheStudentIsToldOnce)
{
    const Recorded failures(engine.session().storeFailures());
    const LXHighlighter open = highlighters()[0];
    open.setShared(true);
    note(open, "short");
    ASSERT_TRUE(serviceComesToHold({"short"}));

    // The service refuses a highlighter as a whole: with this note of 2.2 million characters in
    // it, "short" disappears for followers too.
    const auto huge = note(open, QString(2'200'000, 'x'));
    ASSERT_TRUE(serviceComesToHold({}));
    // Another change while the highlighter is still too large leads to another attempt, which must
    // not produce a second message.
    note(open, "more");
    scheduler.advance(HighlightPublisher::editPause);
    highlights().remove(huge);
    // With the huge note gone, the highlighter is accepted again and "short" and "more" are both
    // back.
    ASSERT_TRUE(scheduler.advanceUntil([&] { return notesAtService().size() == 2; }));
    ASSERT_EQ(failures.values.size(), 1);
    EXPECT_TRUE(failures.values.first().message().contains(open.getLabel()));
}

TEST_F(SharingTest, WhatChangedOfflineIsSentOnceTheServiceIsBackEvenAfterARestart)
{
    highlighters()[0].setShared(true);
    engine.stopService();
    note(highlighters()[0], "offline");
    engine.startService();
    EXPECT_TRUE(serviceComesToHold({"offline"}));

    engine.stopService();
    highlighters()[0].remove();
    scheduler.advance(HighlightPublisher::editPause);
    // The service starts again during the restart, so the removal has to have been kept on disk to
    // be sent by the new run.
    engine.restart([&] { engine.publisher().start(); });
    highlights();
    EXPECT_TRUE(serviceComesToHold({}));
}

TEST_F(SharingTest, ALastCorrectionIsSentBeforeTheSignOutUnlessTheServiceIsAway)
{
    highlighters()[0].setShared(true);
    const auto corrected = note(highlighters()[0], "sihgted");
    ASSERT_TRUE(serviceComesToHold({"sihgted"}));
    highlights().setNoteText(corrected, "sighted");
    // The clock hasn't moved since the correction, so the sign-out itself has to send it. The
    // check after it doesn't wait, which means that the upload must be complete when signOut
    // returns.
    engine.signOut();
    EXPECT_THAT(notesAtService(), ElementsAre("sighted"));

    engine.signIn();
    highlights().setNoteText(corrected, "later");
    engine.stopService();
    // This correction can't be delivered, and the sign-out must still come to an end.
    engine.signOut();
    EXPECT_FALSE(users.isSignedIn());
}

TEST_F(SharingTest, WhatTheServiceHasLostIsSentAgainAtTheNextSignIn)
{
    highlighters()[0].setShared(true);
    note(highlighters()[0], "lost");
    ASSERT_TRUE(serviceComesToHold({"lost"}));
    engine.signOut();
    engine.publisher().stop();
    // The rows are deleted while the service is stopped. The device knows nothing of it and no
    // edit follows, so the sign-in alone has to bring about the new upload.
    sqlite::Database(engine.publisher().options.dataFolder + "/publisher.sqlite")
        .execute("DELETE FROM public_highlighters");
    engine.publisher().start();

    engine.signIn();
    EXPECT_TRUE(serviceComesToHold({"lost"}));
}

TEST_F(SharingTest, AFollowerInTheSameStoreGetsACopyThatCannotBeChanged)
{
    const LXHighlighter original = highlighters()[0];
    original.setShared(true);
    const auto adas = note(original, "mine");
    ASSERT_TRUE(serviceComesToHold({"mine"}));

    engine.signIn("bob@example.org");
    ASSERT_EQ(highlights().tokens().size(), 1);
    const auto copy = highlights().tokens().first();
    EXPECT_EQ(highlights().getNoteText(copy), "mine");
    EXPECT_EQ(highlights().publishedBy(copy), "Ada Lovelace");
    // Both highlighters live in one store, where a shared GUID would make them the same one.
    EXPECT_NE(highlights().getHighlighter(copy)->getGUID(), original.getGUID());
    // Both changes have to be refused: the removal is tried only after setNoteText has returned
    // false.
    EXPECT_FALSE(highlights().setNoteText(copy, "Bob's") || highlights().remove(copy));

    engine.signIn("ada@example.org");
    // Bob's copy is in the same store but must not show up beside Ada's own highlight.
    EXPECT_THAT(highlights().tokens(), ElementsAre(adas));
    EXPECT_FALSE(highlights().isSubscribed(adas));
}

TEST_F(SharingTest, TheWindowGetsItsTurnsWhileMuchThatIsFollowedIsStored)
{
    engine.signIn("bob@example.org");
    publishAsAda(QStringList(500, "read this"));
    // SQL's count of a column skips rows where it is NULL, so highlights without a source aren't
    // counted.
    const auto countCopies = [&] {
        return engine.session().context().store->read([](sqlite::Database& database) {
            return *database.value<int>("SELECT count(source_id) FROM highlights");
        });
    };

    // The refresh is left running while waitUntil looks at the store. Were all 500 copies written
    // in one transaction, the first count above zero would already be 500.
    auto refreshing = PraxionLibraryService().refresh();
    EXPECT_TRUE(waitUntil([&] { return countCopies() > 0; }));
    EXPECT_LT(countCopies(), 500);
    await(std::move(refreshing));
    EXPECT_EQ(countCopies(), 500);
}

TEST_F(SharingTest, CopiesFollowAtAnUpdateAndAtOpeningAndOutlastAnOutage)
{
    engine.signIn("bob@example.org");
    const BookPtr book = TestEngine::download(engine.book("tides"));
    // Bob's highlighters before any copy arrives; the followed one has to be gone again at the
    // end.
    const qsizetype own = highlighters().size();
    publishAsAda({"one", QString(100'000, 'x')});
    await(PraxionLibraryService().refresh());
    ASSERT_EQ(highlights().tokens().size(), 2);
    EXPECT_EQ(highlights().getNoteText(highlights().tokens().last()).size(),
              LXHighlightCollection::longestNote);
    // This token must stay valid through each edit and move below, which shows that a copy is
    // updated in place and not replaced.
    const auto kept = highlights().tokens().first();

    publishAsAda({"one, edited"});
    // No refresh is asked for here: opening the book has to fetch the edit. The published place
    // has no steps within its chapter, so steps appear once the words have been found in the book.
    book->markOpened();
    EXPECT_TRUE(waitUntil([&] {
        return highlights().getNoteText(kept) == "one, edited"
               && !highlights().getBookLocation(kept)->cfi().steps().isEmpty();
    }));
    EXPECT_THAT(highlights().tokens(), ElementsAre(kept));

    publishAsAda({"one, corrected"});
    // This time neither an opening nor a refresh helps; the copies' age alone has to cause the
    // update.
    scheduler.advance(FollowedHighlighters::longestAge);
    EXPECT_TRUE(waitUntil([&] { return highlights().getNoteText(kept) == "one, corrected"; }));

    const auto placeOf = [&] { return highlights().getBookLocation(kept)->getCFI(); };
    const QString firstPlace = placeOf();
    publishAsAda({"one, moved"}, "3");
    await(PraxionLibraryService().refresh());
    // A moved copy may hold the bare published place until its new words are found, so that place
    // doesn't count as an arrival.
    EXPECT_TRUE(waitUntil([&] { return placeOf() != firstPlace && placeOf() != "epubcfi(/6/2)"; }));

    engine.stopService();
    // With the service away, the copies can come from nowhere but the store.
    engine.restart();
    EXPECT_THAT(highlights().tokens(), ElementsAre(kept));
    engine.startService();
    publishAsAda({});
    await(PraxionLibraryService().refresh());
    EXPECT_THAT(highlights().tokens(), IsEmpty());
    EXPECT_EQ(highlighters().size(), own);
}

TEST_F(SharingTest, CopiesStayWhileATitlesFileIsBeingReplaced)
{
    engine.signIn("bob@example.org");
    publishAsAda({"for the lesson"});
    await(PraxionLibraryService().refresh());
    const auto kept = highlights().tokens();
    ASSERT_EQ(kept.size(), 1);

    const QString file = engine.publisher().catalogFolder() + "/tides.epub";
    // Takes the title's file from the service while the highlights stay published. The copies must
    // outlast a refresh in this state.
    ASSERT_TRUE(QFile::rename(file, file + ".aside"));
    engine.publisher().writeCatalogFile({});
    await(PraxionLibraryService().refresh());
    EXPECT_EQ(highlights().tokens(), kept);

    publishAsAda({});
    // The highlighter was emptied before the file came back, so this refresh reports a real
    // withdrawal and the copies have to go.
    ASSERT_TRUE(QFile::rename(file + ".aside", file));
    await(PraxionLibraryService().refresh());
    EXPECT_THAT(highlights().tokens(), IsEmpty());
}

TEST_F(SharingTest, AFollowerWithANewerEditionSeesThemOnTheSameWords)
{
    const auto edition = [](const QStringList& chapters) {
        EpubBuilder epub;
        for (const QString& text : chapters)
            epub.chapter("Cells", "<p>" + text + "</p>");
        return epub;
    };
    // The fixture's book gives way to an edition whose text is known to the character.
    tides->deleteFromDevice();
    engine.addDownloadedTitle("tides", edition({"Each cell has a wall, and a cell without one bursts."}));
    engine.book("tides")->markOpened();
    const LXHighlighter open = highlighters()[0];
    open.setShared(true);
    open.makeActive();
    const auto place = [](int chapter, int offset) {
        return LXBookLocation("tides", formats::Cfi(chapter, {4, 4, 1}, offset));
    };
    engine.book("tides")->createHighlight({place(0, 29), place(0, 33)}, "cell");
    // The words around the highlight may be sent after the highlight itself, so the clock is
    // advanced on each try. Without them a follower couldn't tell this "cell" from the others.
    EXPECT_TRUE(waitUntil([&] {
        scheduler.advance(HighlightPublisher::editPause);
        const QJsonValue sent = bob.get("/api/followed")["highlighters"][0]["highlights"][0];
        return !sent["around"].toString().isEmpty();
    }));

    engine.addTitle("tides",
                    edition({"On every cell.", "New: a cell. Each cell has a wall, and a cell without "
                                               "one bursts."}));
    engine.signIn("bob@example.org");
    TestEngine::download(engine.book("tides"))->markOpened();
    ASSERT_EQ(highlights().tokens().size(), 1);
    const auto copy = highlights().tokens().first();
    EXPECT_TRUE(waitUntil([&] { return highlights().isAnchored(copy); }));
    // The sentence now stands in the second chapter behind "New: a cell. ", which is 13 characters
    // long, so offset 29 becomes 42. The other places with the word "cell" must not be chosen.
    EXPECT_EQ(highlights().getBookLocation(copy), place(1, 42));
}

TEST_F(SharingTest, ACorrectionReachesFollowersWhoeverHasTheNewEditionFirst)
{
    const auto edition = [](const QString& year) {
        return EpubBuilder().chapter("Cells", "<p>Robert Hooke was the first to see a cell, in the year "
                                                  + year + ", and he found it in a slice of cork.</p>");
    };
    const auto passageOf = [](const QString& year) {
        return "Robert Hooke was the first to see a cell, in the year " + year
               + ", and he found it in a slice";
    };
    tides->deleteFromDevice();
    const BookPtr book = engine.addDownloadedTitle("tides", edition("1656"));
    book->markOpened();
    highlighters()[0].setShared(true);
    highlighters()[0].makeActive();
    const formats::Cfi start(0, {4, 4, 1});
    const QString words = passageOf("1656");
    // The passage opens its paragraph, so it starts at offset 0 and its end lies its own length
    // further on.
    book->createHighlight({{"tides", start}, {"tides", start.advancedBy(int(words.size()))}}, words);
    const auto serviceHas = [&](const QString& year) {
        return waitUntil([&] {
            scheduler.advance(HighlightPublisher::editPause);
            const QJsonValue sent = bob.get("/api/followed")["highlighters"][0]["highlights"][0];
            return sent["text"] == passageOf(year) && !sent["around"].toString().isEmpty();
        });
    };
    EXPECT_TRUE(serviceHas("1656"));

    // The correction of the year falls inside the highlighted words, so they can't be found letter
    // for letter in the new edition.
    engine.addTitle("tides", edition("1665"));
    engine.signIn("bob@example.org");
    TestEngine::download(engine.book("tides"))->markOpened();
    const auto copied = [&] { return highlights().getSelectionText(highlights().tokens().value(0)); };
    EXPECT_TRUE(waitUntil([&] { return copied() == passageOf("1665"); }));
    // The refresh brings Ada's words with 1656 once more, and they must not overwrite what was
    // taken from Bob's edition.
    await(PraxionLibraryService().refresh());
    EXPECT_EQ(copied(), passageOf("1665")) << "though Ada still has the former edition";

    engine.signIn("ada@example.org");
    // Waits until nothing is left to send, so that the corrected words seen at the end must stem
    // from the new edition and not from the sign-in.
    EXPECT_TRUE(waitUntil([&] {
        scheduler.advance(HighlightPublisher::editPause);
        return engine.session().context().store->read([](sqlite::Database& database) {
            return database.value<int>("SELECT count(*) FROM unsent_changes");
        }) == 0;
    })) << "signing in sends them all";
    EXPECT_TRUE(await(engine.book("tides")->versionCheck()));
    TestEngine::download(engine.book("tides"));
    EXPECT_EQ(copied(), passageOf("1665"));
    EXPECT_TRUE(serviceHas("1665"));
}

TEST_F(SharingTest, ACopyFromAProgramThatReadPdfsInTheirFilesOrderTakesInWhatItsOwnerSees)
{
    engine.signIn("bob@example.org");
    const QTemporaryDir folder;
    // "sugar" and "dreams" are drawn 400 units to the right of their neighbours' starting point,
    // so the order in the file and the order on the page can differ.
    const BookPtr book = engine.addDownloadedFile(
        "leaves",
        PdfBuilder::writePage(
            folder.filePath("leaves.pdf"),
            "72 700 Td (Leaves catch the light of the sun, and from it and the) Tj "
            "0 -16 Td (air they make what a plant lives on, all day long, and) Tj 400 0 Td (sugar) Tj "
            "-400 -16 Td (at night they rest, as the plant does, and as we all do) Tj "
            "0 -16 Td (at home, where some of us see what has never been, and) Tj 400 0 Td (dreams) Tj "
            "-400 -16 Td (wake up.) Tj"));
    // The text follows the file's order, with each of the two words straight after its line.
    const QJsonObject marked{{"id", 1},
                             {"title", "leaves"},
                             {"start", "epubcfi(/6/2!/4/1:111)"},
                             {"end", "epubcfi(/6/2!/4/1:236)"},
                             {"text",
                              "sugar at night they rest, as the plant does, and as we all do at home, "
                              "where some of us see what has never been, and dreams"},
                             {"note", ""},
                             {"modified", "2026-03-01T10:00:00Z"}};
    publishHighlights({marked});
    await(PraxionLibraryService().refresh());
    book->markOpened();
    const LXHighlightCollection copies = book->highlights();
    ASSERT_EQ(copies.tokens().size(), 1);
    const auto copy = copies.tokens().first();
    EXPECT_TRUE(waitUntil([&] { return copies.isAnchored(copy); }));
    const LXBookTextRange range = copies.getTextRange(copy).value();
    // Both ends must stay exactly as published once the copy is anchored.
    EXPECT_EQ(range.startLocation.getCFI(), marked["start"].toString());
    EXPECT_EQ(range.endLocation.getCFI(), marked["end"].toString());
}
