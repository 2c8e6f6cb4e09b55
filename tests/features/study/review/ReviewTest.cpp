/*
 * Drives the flashcard review screen as a reader would, by names, clicks and keys, and checks what
 * is shown, what has the focus and what the deck's view model holds. study() reads the stored deck
 * into a new view model and puts a new screen over it, so marks have to be stored before it is
 * called, and another deck is studied by changing `uuid` first. Time moves only when a test moves
 * it, which lets one look at a card halfway through its turn.
 */
#include "features/study/review/FlashcardReviewViewController.h"

#include "clients/UserServiceClient.h"
#include "features/study/flashcards/support/TestDecks.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"

#include <QSignalSpy>
#include <gmock/gmock.h>

namespace {

class ReviewTest : public testing::Test
{
protected:
    void study()
    {
        // Destroys the former screen while its view model is still held here, and before a second
        // window with the same names is shown.
        screen.reset();
        deck = std::make_shared<FlashcardDeckViewModel>(*dependency<UserServiceClient>().flashcards(),
                                                        storedDeck(uuid), book);
        screen = std::make_unique<FlashcardReviewViewController>(deck);
        screen->resize(1100, 700);
        showAndActivate(*screen);
        settle();
    }

    void settle()
    {
        // Events come first, so that a timer which they start is already waiting when the clock
        // moves on.
        drainEvents();
        time.advance(2s);
    }

    void press(const QString& name)
    {
        click(name);
        settle();
    }

    // Members are destroyed from the last to the first, so the engine and the clock outlive the
    // deck and the screen that work with them.
    TestEngine engine;
    ManualScheduler time;
    BookPtr book = engine.addTitle("cells");
    QString uuid = storeDeck(*book, "Cell biology", {"Nucleus", "Ribosome", "Vacuole"});
    FlashcardDeckViewModelPtr deck;
    std::unique_ptr<FlashcardReviewViewController> screen;
};

TEST_F(ReviewTest, SheFlipsAndMarksEachCardAndTheSummaryCountsWhatSheJustMarked)
{
    study();
    EXPECT_EQ(focusedName(), "Nucleus");
    EXPECT_TRUE(isShowing("Card 1 of 3"));
    EXPECT_FALSE(isShowing("Show previous card"));
    pressKey(Qt::Key_Space);
    EXPECT_EQ(focusedName(), "Show front of card") << "while the card still turns";
    settle();
    EXPECT_EQ(focusedName(), "Back of Nucleus");

    // Pressing a mark that is already selected leaves it selected, and marking does not move on to
    // the next card.
    press("I Know it, not selected");
    press("I Know it, selected");
    EXPECT_TRUE(isShowing("I Know it, selected"));
    EXPECT_TRUE(isShowing("Card 1 of 3"));
    saveSnapshots(*screen, "review-card");
    press("Show next card");
    EXPECT_EQ(focusedName(), "Ribosome");
    press("I Don't Know it, not selected");
    press("Show previous card");
    EXPECT_TRUE(isShowing("I Know it, selected"));

    // Two steps from card 1 lead past Ribosome to Vacuole, which stays unmarked: hence one card of
    // each kind in the summary.
    press("Show next card");
    press("Show next card");
    press("Show summary menu");
    EXPECT_EQ(focusedName(), "Done");
    saveSnapshots(*screen, "review-menu");
    press("Done");
    EXPECT_THAT(visibleNames(), testing::IsSupersetOf(
                                    {"1 card you know", "1 card you don't know", "1 card you didn't mark"}));
    saveSnapshots(*screen, "review-summary");
    QSignalSpy closing(screen.get(), &FlashcardReviewViewController::closeWanted);
    pressKey(Qt::Key_Return);
    EXPECT_EQ(closing.size(), 1);
}

TEST_F(ReviewTest, WeakCardsAreOfferedOnlyWhileSomeAreKnownAndSomeAreNot)
{
    // Two cards are known and Vacuole has no mark, which counts as weak: 3 cards in all, 1 weak.
    markCard(uuid, 0, 100);
    markCard(uuid, 1, 100);
    study();
    EXPECT_EQ(focusedName(), "Study all cards (3)");
    saveSnapshots(*screen, "review-choice");
    press("Study weak cards (1)");
    EXPECT_EQ(focusedName(), "Vacuole");
    EXPECT_EQ(deck->filteredCards.value().size(), 1);

    press("I Know it, not selected");
    press("Show summary menu");
    // Shuffle stays within the filtered list, whose single card is Vacuole; Reset is what widens
    // the list to 3 again.
    press("Shuffle");
    EXPECT_EQ(focusedName(), "Vacuole");
    press("Show summary menu");
    press("Reset");
    EXPECT_TRUE(isShowing("Card 1 of 3"));
    EXPECT_EQ(deck->filteredCards.value().size(), 3);

    uuid = storeDeck(*book, "Empty");
    study();
    EXPECT_TRUE(isShowing("No cards to study"));
}

TEST_F(ReviewTest, TheDeckListsAllItsCardsAgainAfterAReviewOfWeakOnes)
{
    markCard(uuid, 0, 100);
    study();
    press("Study weak cards (2)");
    // Closing the screen halfway has to undo the filter, because the deck outlives it.
    screen.reset();
    EXPECT_EQ(deck->filteredCards.value().size(), 3);

    study();
    press("Study weak cards (2)");
    // One round for each weak card: the first leads on to the second, and the second to the menu,
    // so this review ends by its summary.
    for (const QString next : {"Show next card", "Show summary menu"}) {
        press("I Know it, not selected");
        press(next);
    }
    press("Done");
    EXPECT_EQ(deck->filteredCards.value().size(), 3);
}

TEST_F(ReviewTest, AMarkThatIsNotStoredIsTakenBackAndAFlipDuringASlideShowsTheNewCard)
{
    markCard(uuid, 1, 0);
    study();
    // Nothing settles between the two double clicks, so the flip arrives during the slide. Each
    // counts once: two steps would end at Vacuole, and two flips at the front.
    doubleClick(findNamed("Show next card"));
    doubleClick(findNamed("Show back of card"));
    settle();
    EXPECT_TRUE(isShowing("Back of Ribosome"));

    // The level 0 stored at the start is what the screen has to fall back to.
    setStoreWritable(false);
    press("I Know it, not selected");
    EXPECT_TRUE(isShowing("I Don't Know it, selected"));
    EXPECT_TRUE(isShowing("Your answer could not be saved"));
}

} // namespace
