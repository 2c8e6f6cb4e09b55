/*
 * Checks decks, cards, proficiency marks and drafts through the flashcard service, and looks into
 * the database where the service cannot show enough. The fixture fetches the service anew for each
 * call, so its helpers follow whichever account is signed in, also after a restart. The tests
 * cover order, survival offline, separation of accounts, removal, drafts left by an ended run and
 * a full disk. The last test works without the engine and upgrades an old store.
 */
#include "praxion/SessionContext.h"
#include "praxion/store/Schema.h"
#include "praxion/store/Store.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using Side = LXFlashcardContentRecord;

namespace {

class FlashcardsTest : public testing::Test
{
protected:
    // Needs a signed-in account, since there is no flashcard service to take the value of after
    // signing out.
    Flashcards service() const { return engine.session().user().flashcards().value(); }
    QString addDeck(const QString& name) const { return await(service().addDeck(name, "tides")).uuid; }

    LXFlashcardCardRecord addCard(const QString& deck, const QString& front) const
    {
        return await(service().addCard(deck, Side::text(front), {}));
    }

    QStringList deckNames(const QString& title = "tides") const
    {
        QStringList names;
        for (const LXFlashcardDeckRecord& deck : await(service().getDeckList(title)))
            names << deck.title;
        return names;
    }

    // Asks the store directly, so that rows whose deck or card is gone would still be counted.
    int rowsIn(sqlite::Sql count) const
    {
        return engine.session().context().store->read(
            [&](sqlite::Database& database) { return database.value<int>(count).value(); });
    }

    TestEngine engine;
};

} // namespace

TEST_F(FlashcardsTest, DecksCardsAndMarksComeNewestFirst)
{
    const QString deck = addDeck("Older");
    addDeck("Newer");
    const auto moon = addCard(deck, "Moon");
    const auto sun = addCard(deck, "Sun");
    const auto unsure = await(service().addProficiency(moon.uuid, 0));
    const auto sure = await(service().addProficiency(moon.uuid, 100));
    const auto changed =
        await(service().updateCard(moon.uuid, Side::image("a.png", "Alt", "1.1", "Body"), {}));
    await(service().updateDeck(deck, "Renamed"));

    // The order follows creation, not the last change: the renamed deck stays behind "Newer", and
    // below the edited Moon card stays behind Sun.
    EXPECT_THAT(deckNames(), ElementsAre("Newer", "Renamed"));
    EXPECT_THAT(changed.proficiencies, ElementsAre(sure, unsure));
    EXPECT_THAT(await(service().getDeck(deck)).cards, ElementsAre(sun, changed));
    const LXFlashcardDeckRecord listed = await(service().getDeckList("tides")).last();
    EXPECT_EQ(listed.cardCount, 2);
    // Each card contributes at most its newest mark. Moon has 0 and then 100, so only the 100 is
    // listed, and Sun has no mark to add.
    EXPECT_THAT(listed.latestProficiencies, ElementsAre(sure));
}

TEST_F(FlashcardsTest, WhatIsSavedOfflineOutlastsTheDownloadTheSignInAndTheRun)
{
    const BookPtr book = engine.addDownloadedTitle("tides");
    engine.stopService();
    // The quote and the SQL in this name, like the line break, the markup and the non-Latin
    // character in the card, must be stored as plain text. If the name were run as SQL, the card
    // could not be read back below.
    const QString deck = addDeck("'); DROP TABLE flashcards; --");
    const auto card = addCard(deck, "潮\n<b>tide</b>");
    engine.startService();

    book->deleteFromDevice();
    engine.signOut();
    EXPECT_FALSE(engine.session().user().flashcards());
    engine.restart();
    engine.signIn();

    EXPECT_THAT(await(service().getDeck(deck)).cards, ElementsAre(card));
}

TEST_F(FlashcardsTest, AnotherAccountOrTitleHasNoneOfIt)
{
    const QString deck = addDeck("Mine");
    const auto card = addCard(deck, "Moon");
    EXPECT_TRUE(deckNames("waves").isEmpty());

    engine.signOut();
    engine.signIn("grace@example.org");
    EXPECT_TRUE(deckNames().isEmpty());
    // The ids exist, but under the first account. Reading, changing, removing and adding all
    // answer NotFound, so the second account cannot tell them from ids that were never given out.
    for (const PraxionError& error :
         {failureOf(service().getDeck(deck)), failureOf(service().updateDeck(deck, "Hers")),
          failureOf(service().removeDeck(deck)), failureOf(service().addCard(deck, {}, {})),
          failureOf(service().updateCard(card.uuid, {}, {})), failureOf(service().removeCard(card.uuid)),
          failureOf(service().addProficiency(card.uuid, 0))})
        EXPECT_EQ(error.code(), PraxionError::NotFound);
}

TEST_F(FlashcardsTest, RemovingTakesWhatIsInsideAlong)
{
    const QString deck = addDeck("Tides");
    const auto moon = addCard(deck, "Moon");
    await(service().addProficiency(moon.uuid, 100));
    await(service().addProficiency(addCard(deck, "Sun").uuid, 0));

    await(service().removeCard(moon.uuid));
    // Of the two marks, Moon's goes with its card and Sun's remains. Removing the deck then has to
    // clear the other card and its mark, which makes the sum 0.
    EXPECT_EQ(rowsIn("SELECT count(*) FROM flashcard_marks"), 1);
    await(service().removeDeck(deck));
    EXPECT_EQ(rowsIn("SELECT (SELECT count(*) FROM flashcards) + (SELECT count(*) FROM flashcard_marks)"), 0);
}

TEST_F(FlashcardsTest, OnlyACardThatWasOpenWhenTheProgramWasKilledIsSavedByTheNextRun)
{
    const auto old = addCard(addDeck("Old"), "Moon");
    const auto mark = await(service().addProficiency(old.uuid, 100));
    const auto figure = Side::image("a.png", "Alt", "1.1", "Body");
    // A draft that carries a card's uuid becomes a change to that card, which keeps its id and its
    // mark.
    service().keepDraft({old.uuid, old.deckUuid, figure, Side::text("Pulls")});
    const QString fresh = addDeck("Fresh");
    service().keepDraft({.deckUuid = fresh, .front = Side::text("Su")});
    // A later draft for the same new card replaces the earlier one, so "Sun" is saved and "Su" is
    // not.
    service().keepDraft({.deckUuid = fresh, .front = Side::text("Sun")});
    const QString cancelled = addDeck("Cancelled");
    service().keepDraft({.deckUuid = cancelled, .front = Side::text("Wind")});
    // An empty draft withdraws the one before it, so this deck stays without cards.
    service().keepDraft({.deckUuid = cancelled});
    const QString saved = addDeck("Saved");
    service().keepDraft({.deckUuid = saved, .front = Side::text("Wav")});
    // Saving the card properly also ends its draft; otherwise the next run would add "Wav" as a
    // second card.
    addCard(saved, "Wave");
    EXPECT_EQ(await(service().getDeck(fresh)).cardCount, 0);

    // The first restart turns the drafts into cards. The second shows that they are used up,
    // because the counts stay the same.
    for (const char* run : {"killed", "next"}) {
        engine.restart();
        EXPECT_THAT(
            await(service().getDeck(old.deckUuid)).cards,
            ElementsAre(LXFlashcardCardRecord{old.uuid, old.deckUuid, figure, Side::text("Pulls"), {mark}}))
            << run;
        const auto cards = await(service().getDeck(fresh)).cards;
        ASSERT_EQ(cards.size(), 1) << run;
        EXPECT_EQ(cards.first().front, Side::text("Sun"));
        EXPECT_EQ(await(service().getDeck(cancelled)).cardCount, 0) << run;
        EXPECT_EQ(await(service().getDeck(saved)).cardCount, 1) << run;
    }
}

TEST_F(FlashcardsTest, AFullDiskFailsTheCallAndKeepsNothingOfIt)
{
    const QString deck = addDeck("Tides");
    // SQLite does not lower this limit below the present size of the database, so the effect is
    // that the file cannot grow. The card of 100,000 characters below needs new pages and fails.
    engine.session().context().store->read(
        [](sqlite::Database& database) { database.execute("PRAGMA max_page_count = 1"); });

    EXPECT_TRUE(failureOf(service().addCard(deck, Side::text(QString(100'000, 'x')), {})).isDiskFull());
    EXPECT_EQ(await(service().getDeck(deck)).cardCount, 0);
}

TEST(FlashcardsMigration, LeavesAStoreOfTheFirstVersionWhole)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("store.db");
    {
        sqlite::Database old(path);
        // Applies the first migration alone, which gives a store as the first version left it. The
        // block closes this connection before Store opens the same file and applies the rest.
        old.migrate(storeMigrations().first(1));
        old.executeScript(
            "INSERT INTO accounts (id, guid, record) VALUES (1, 'ada', '{}');"
            "INSERT INTO bookmarks (account, title, cfi, marked_ms) VALUES (1, 'tides', 'c', 5)");
    }

    Store store(path);
    EXPECT_TRUE(Recorded(store.failures()).values.isEmpty());
    store.readOrThrow([](sqlite::Database& database) {
        EXPECT_EQ(database.value<int>("SELECT marked_ms FROM bookmarks"), 5);
        EXPECT_EQ(database.value<int>("SELECT count(*) FROM flashcard_decks"), 0);
    });
}
