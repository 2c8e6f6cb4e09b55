/*
 * Drives the reader's flashcard panel from the wish for a card to what the store then holds. The
 * fixture emits flashcardWanted on the reader's host, types into whatever has the focus and reads
 * the decks back from the book. A test that starts with decks stores them before it calls open().
 * The panel has to move the focus to the right field by itself, as the tests never click into one.
 */
#include "features/reader/flashcards/FlashcardsCoordinator.h"

#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/workbook/WorkbookCoordinator.h"
#include "features/study/flashcards/support/TestDecks.h"
#include "ui/support/Driving.h"

#include <QPlainTextEdit>
#include <gtest/gtest.h>

using Side = LXFlashcardContentRecord;

namespace {

class FlashcardsCoordinatorTest : public testing::Test
{
protected:
    void open()
    {
        reader = std::make_unique<HostedTitle>(book);
        reader->add<FlashcardsCoordinator>();
        reader->add<WorkbookCoordinator>();
        reader->showFirstPage();
    }

    void want(const QString& deck, const Side& front) { emit reader->host.flashcardWanted(deck, front); }
    // Goes to the focused widget rather than to a named one, so a focus that went astray shows up
    // as wrong or absent text.
    static void type(const QString& text) { QTest::keyClicks(QApplication::focusWidget(), text); }
    static QString front() { return findNamed<QPlainTextEdit>("Front of card")->toPlainText(); }

    TestEngine engine;
    const BookPtr book = engine.addDownloadedTitle("tides");
    // Declared last, so that the reader is destroyed before the book and the engine it uses.
    std::unique_ptr<HostedTitle> reader;
};

} // namespace

TEST_F(FlashcardsCoordinatorTest, ASelectionOpensItsDeckAndAnOpenEditorIsSavedFirst)
{
    const QString older = storeDeck(*book, "Older", {"Moon"});
    const QString newer = storeDeck(*book, "Newer", {"Sun"});
    open();

    want(older, Side::text("A spring tide"));
    ASSERT_TRUE(waitUntil([] { return isShowing("Older"); }));
    EXPECT_EQ(focusedName(), "Back of card");
    EXPECT_EQ(front(), "A spring tide");
    type("The highest");

    // An empty deck id names no deck, and this card ends up in the newer one. Nothing waits here,
    // so the older card's back must be in the store by the time want() returns.
    want({}, Side::text("A neap tide"));
    EXPECT_EQ(storedDeck(older).cards.first().back.value, "The highest");
    EXPECT_EQ(front(), "A neap tide");
    type("The lowest");

    // While the store refuses writes, a closed panel still holds the typed text: storeTypedText()
    // reports false and the panel comes back at the field in question.
    setStoreWritable(false);
    await(reader->host.panels.setTrailingVC(TrailingPanelType::none, {.animate = false}));
    EXPECT_FALSE(isShowing("Front of card"));
    EXPECT_FALSE(reader->host.storeTypedText());
    EXPECT_TRUE(waitUntil([] { return focusedName() == "Back of card"; }))
        << "what the student is asked about";
    setStoreWritable(true);
    EXPECT_TRUE(reader->host.storeTypedText());
    EXPECT_EQ(storedDeck(newer).cards.first().back.value, "The lowest");
}

TEST_F(FlashcardsCoordinatorTest, WithoutDecksAllCardsWaitForOneToBeNamed)
{
    open();
    want({}, Side::text("A spring tide"));
    ASSERT_TRUE(waitUntil([] { return isShowing("My Decks"); }));
    EXPECT_EQ(focusedName(), "Deck Name");
    type("Ti");
    // Takes the focus away, so "des" completes "Ti" to "Tides" only if the second wish returns it
    // to the name field and leaves the typed part unselected.
    reader->view.setFocus();
    want({}, Side::image("book/leaf.png", "A green leaf"));
    type("des");
    pressKey(Qt::Key_Return);

    EXPECT_TRUE(isShowing("Tides"));
    EXPECT_EQ(findNamed("Front card figure")->accessibleDescription(), "A green leaf");
    EXPECT_TRUE(isShowing("A spring tide"));
}

TEST_F(FlashcardsCoordinatorTest, WhoComesBackToADeckWithoutANameWritesOn)
{
    open();
    const auto isInNameField = [] { return focusedName() == "Deck Name"; };
    want({}, Side::text("A spring tide"));
    ASSERT_TRUE(waitUntil(isInNameField));
    type("Ti");
    await(reader->host.panels.setTrailingVC(TrailingPanelType::none, {.animate = false}));
    reader->view.setFocus();
    await(reader->host.panels.setTrailingVC(TrailingPanelType::workbook, {.animate = false}));
    EXPECT_TRUE(waitUntil(isInNameField));

    // Wants the same passage again while its first card still waits for the deck to be named.
    want({}, Side::text("A spring tide"));
    type("des");
    pressKey(Qt::Key_Return);
    EXPECT_TRUE(waitUntil([] { return focusedName() == "Back of card"; }));
    type("The highest");
    EXPECT_TRUE(reader->host.storeTypedText());
    EXPECT_EQ(storedDeck(storedDecks(*book).first().uuid).cards.size(), 1) << "the passage is on one card";
}
