/*
 * Checks the deck list model and the deck models it hands out against decks in the test engine's
 * store. Tests store or add decks, change them through marks, filters or list operations, and read
 * the observable values afterwards. A mark reaches a card's model at once but moves the card in or
 * out of a filtered list only at a load, so the order of these steps matters.
 */
#include "clients/DateClient.h"
#include "features/study/flashcards/model/FlashcardDeckListViewModel.h"
#include "features/study/flashcards/support/TestDecks.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

QStringList listedFronts(const FlashcardDeckViewModel& deck)
{
    QStringList fronts;
    for (const FlashcardCardViewModel& model : deck.filteredCards.value())
        fronts << model.card.front.value;
    return fronts;
}

class FlashcardModelsTest : public testing::Test
{
protected:
    TestEngine engine;
    const BookPtr book = engine.addTitle("tides");
};

} // namespace

TEST_F(FlashcardModelsTest, TheFilterGoesByEachCardsLatestMark)
{
    const QString uuid = storeDeck(*book, "Tides", {"unmarked", "learnt", "forgotten", "odd"});
    // The last mark counts: "learnt" goes from 0 to 100 and "forgotten" from 100 to 0. Level 50 is
    // neither answer, so "odd" stays unknown and is listed with the unmarked card.
    for (const auto [card, level] : {std::pair(1, 0), {1, 100}, {2, 100}, {2, 0}, {3, 50}})
        markCard(uuid, card, level);
    const auto deck = FlashcardDeckListViewModel(book).deck(uuid);

    deck->applyConfidenceFilter(ViewByConfidenceOptions::iDontKnowIt);
    EXPECT_TRUE(listedFronts(*deck).isEmpty());
    deck->setActive(true);
    EXPECT_THAT(listedFronts(*deck), ElementsAre("unmarked", "forgotten", "odd"));
    EXPECT_EQ(deck->filteredCards.value().last().currentProficiency(), ProficiencyType::unknown);
    EXPECT_EQ(deck->latestProficiencyCount(ProficiencyType::iKnowIt), 1);

    deck->applyConfidenceFilter(ViewByConfidenceOptions::iKnowIt);
    // The new card has no mark, yet it is listed under a filter for known cards, ahead of
    // "learnt".
    await(deck->addCard(LXFlashcardContentRecord::text("new"), {}));
    EXPECT_THAT(listedFronts(*deck), ElementsAre("new", "learnt"));
}

TEST_F(FlashcardModelsTest, AMarkShowsAtOnceButFiltersOnlyAfterALoad)
{
    const QString uuid = storeDeck(*book, "Tides", {"Moon", "Sun"});
    const QString other = storeDeck(*book, "Other", {"Wind"});
    const FlashcardDeckListViewModel list(book);
    const auto deck = list.deck(uuid);
    deck->applyConfidenceFilter(ViewByConfidenceOptions::iDontKnowIt);
    await(deck->load());

    // "Moon" no longer fits the filter but keeps its place, with the new mark, until the next load
    // drops it.
    markCard(uuid, 0, 100);
    EXPECT_EQ(deck->filteredCards.value().first().currentProficiency(), ProficiencyType::iKnowIt);
    EXPECT_TRUE(deck->hasBeenReviewed.value());
    EXPECT_FALSE(list.deck(other)->hasBeenReviewed.value());

    await(deck->load());
    EXPECT_THAT(listedFronts(*deck), ElementsAre("Sun"));
}

TEST_F(FlashcardModelsTest, ADeckKeepsItsModelThroughChangesToTheList)
{
    DependencyOverride<DateClient> clock;
    clock->now.answer(QDateTime({2026, 3, 9}, {14, 5}));
    FlashcardDeckListViewModel list(book);
    const auto older = await(list.addDeck("Older"));
    const auto newer = await(list.addDeck("Newer"));
    await(list.renameDeck(older->uuid, "Renamed"));

    // These are the very pointers that addDeck returned, newest first, so a rename neither
    // replaces a model nor moves its deck.
    EXPECT_THAT(list.decks.value().value(), ElementsAre(newer, older));
    EXPECT_EQ(older->deck.title, "Renamed");
    EXPECT_EQ(list.lastSynced.value(), "03/09/26 at 2:05 PM");

    setStoreWritable(false);
    EXPECT_THROW(await(list.deleteDeck(newer->uuid)), PraxionError);
    setStoreWritable(true);
    // Only "older" may be gone afterwards, which also shows that the refused delete left "newer"
    // in the list.
    await(list.deleteDeck(older->uuid));
    EXPECT_THAT(list.decks.value().value(), ElementsAre(newer));
}
