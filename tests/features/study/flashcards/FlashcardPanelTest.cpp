/*
 * Drives the flashcard tab as a reader would, by clicks, keys and composed text, and checks the
 * visible names, the focus and what reached the store. A test prepares book, location and stored
 * decks first, because show() then builds the title model, the coordinator and the tab on top of
 * them. Time passes only where a test advances the manual scheduler or waits for loading work.
 * Many tests turn on one rule: text being written must survive reloads, failed saves, Tab and
 * Escape.
 */
#include "core/support/AnalyticsRecorder.h"
#include "features/study/flashcards/FlashcardPanelCoordinator.h"
#include "features/study/flashcards/WorkbookFlashcardsViewController.h"
#include "features/study/flashcards/rows/FlashcardPictureView.h"
#include "features/study/flashcards/support/TestDecks.h"
#include "state/BookViewModel.h"
#include "support/ManualScheduler.h"
#include "ui/lists/LXCollectionView.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"
#include "ui/text/BasicLabel.h"

#include <QPlainTextEdit>
#include <gmock/gmock.h>

using testing::Contains;
using Side = LXFlashcardContentRecord;

namespace {

const QString noDecks = "Create a new deck and add cards with key terms and images right from the book.";
const QString invalidName = "Please enter a valid deck name.";

class FlashcardPanelTest : public testing::Test
{
protected:
    // Reads book when called, so a test that needs another title must replace it beforehand. It
    // can be called again within a test to start over with a fresh panel on the same store.
    void show()
    {
        title = std::make_shared<BookViewModel>(book);
        // The coordinator asks for the location through this function, so it gets the fixture's
        // current value rather than a copy made here.
        panel = std::make_unique<FlashcardPanelCoordinator>(*title, [this] { return location; });
        QObject::connect(panel.get(), &FlashcardPanelCoordinator::reviewOutdated,
                         [this] { ++reviewsClosed; });
        tab = std::make_unique<WorkbookFlashcardsViewController>(*panel);
        tab->resize(420, 720);
        showAndActivate(*tab);
    }

    // Returns with the deck open. With no fronts the deck is empty, and the editor for its first
    // card is then already open with the focus in it.
    QString showDeckOf(const QStringList& fronts)
    {
        const QString uuid = storeDeck(*book, "Tides", fronts);
        show();
        click("Deck title Tides");
        drainEvents();
        return uuid;
    }

    /// Each letter goes to whatever has the focus by then.
    static void type(const QString& text)
    {
        for (const QChar letter : text)
            QTest::keyClicks(QApplication::focusWidget(), letter);
    }
    static QString textOf(const QString& field) { return findNamed<QPlainTextEdit>(field)->toPlainText(); }
    static QString focusedDescription() { return QApplication::focusWidget()->accessibleDescription(); }

    // The buttons for figures appear some time after the editor, hence the wait before the click;
    // the picker itself needs the scheduler to move on. A failed ASSERT leaves only this helper,
    // and the calling test goes on.
    void openPicker(const QString& button)
    {
        ASSERT_TRUE(waitUntil([&] { return isShowing(button); }));
        click(button);
        ASSERT_TRUE(scheduler.advanceUntil([] { return isShowing("Figures in book"); }));
    }

    // The item must contain an image view. Its image stays null until the picture has arrived.
    static bool hasLoaded(QWidget* item) { return !item->findChild<BasicImageView*>()->image().isNull(); }

    TestEngine engine;
    BookPtr book = engine.addDownloadedTitle("tides", titleWithFigures(3, 12));
    ManualScheduler scheduler;
    AnalyticsRecorder analytics;
    AnnouncementRecorder announced;
    LXBookLocation location;
    int reviewsClosed = 0;
    // Members are destroyed in reverse order, so the tab goes before the coordinator it was built
    // on, and the coordinator before its title.
    BookViewModelPtr title;
    std::unique_ptr<FlashcardPanelCoordinator> panel;
    std::unique_ptr<WorkbookFlashcardsViewController> tab;
};

} // namespace

TEST_F(FlashcardPanelTest, ASideLoadedTitleHasNoFlashcards)
{
    book = engine.sideLoad("own.epub");
    show();
    // With no deck named and none stored, a queued card would normally lead to naming a deck. Here
    // it must be dropped without entering edit mode.
    panel->queueCard({{}, Side::text("Moon")});

    EXPECT_TRUE(isShowing("Flashcards are unavailable for this book."));
    EXPECT_FALSE(isShowing("Add New Deck"));
    EXPECT_FALSE(panel->inEditMode.value());
}

TEST_F(FlashcardPanelTest, AFirstDeckAndCardAreMadeFromTheKeyboard)
{
    show();
    EXPECT_TRUE(isShowing(noDecks));
    saveSnapshots(*tab, "flashcards-empty");
    click("Add New Deck");
    type("Tides");
    // Return carries the whole flow: it saves the name and opens the deck, moves from front to
    // back, and on the back saves the card and puts the focus on it.
    pressKey(Qt::Key_Return);

    EXPECT_EQ(focusedName(), "Front of card");
    EXPECT_TRUE(isShowing("Study Tip"));
    type("Moon");
    pressKey(Qt::Key_Return);
    type("Pulls");
    pressKey(Qt::Key_Return);

    EXPECT_EQ(focusedName(), "Show back of card");
    EXPECT_FALSE(isShowing("Study Tip"));
    const auto card = storedDeck(storedDecks(*book).first().uuid).cards.first();
    EXPECT_EQ(card.front, Side::text("Moon"));
    EXPECT_EQ(card.back, Side::text("Pulls"));
    EXPECT_EQ(analytics.sent(AnalyticsEvent::flashcards_deck_create),
              (QList<QVariantMap>{{{"lxbid", "tides"}}}));

    click("Back to decks");
    EXPECT_TRUE(isShowing("1 card"));
}

TEST_F(FlashcardPanelTest, BackLeadsToTheDeckThatWasLeft)
{
    // The deck to return to is the middle one, so focus falling on the first or last row by
    // default could not pass.
    for (const QString deck : {"Older", "Left", "Newer"})
        storeDeck(*book, deck, {"Moon"});
    show();
    click("Deck title Left");
    drainEvents();
    click("Back to decks");
    drainEvents();
    EXPECT_EQ(focusedName(), "Deck title Left");
}

TEST_F(FlashcardPanelTest, ANameOfBlanksIsRefusedAndEscapeTakesTheRowAway)
{
    show();
    click("Add New Deck");
    type("  ");
    pressKey(Qt::Key_Return);

    EXPECT_TRUE(isShowing(invalidName));
    EXPECT_FALSE(findNamed("Save")->isEnabled());
    EXPECT_TRUE(storedDecks(*book).isEmpty());
    saveSnapshots(*tab, "flashcards-naming");

    // Nothing worth keeping was typed, so Escape removes the row without a question and the focus
    // returns to the button that opened it.
    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(isShowing(noDecks));
    EXPECT_EQ(focusedName(), "Add New Deck");
}

TEST_F(FlashcardPanelTest, ANameBeingTypedOutlastsANewListAClickAndAFailure)
{
    storeDeck(*book, "Existing", {"Moon", "Sun"});
    show();
    click("Add New Deck");
    type("Wa");
    // A fresh list arrives in the middle of the word. Had the row been rebuilt, "ves" would not
    // join "Wa", and the name saved at the end would not be "Waves".
    await(panel->flashcardDeckListViewModel.fetchDecks());
    type("ves");
    EXPECT_FALSE(findNamed("Study deck")->isEnabled());

    setStoreWritable(false);
    pressKey(Qt::Key_Return);
    // The name cannot be saved now, so opening another deck would lose it. The click leaves the
    // row in place with its error.
    click("Deck title Existing");
    EXPECT_FALSE(panel->openedDeck.value());
    EXPECT_TRUE(isShowing(panel->deckEdit.value()->error.value()));

    setStoreWritable(true);
    click("Save");
    EXPECT_EQ(panel->openedDeck.value()->deck.title, "Waves");
}

TEST_F(FlashcardPanelTest, ANameFieldWithNothingNewInItKeepsNoDeckShut)
{
    storeDeck(*book, "Tides");
    storeDeck(*book, "Waves");
    // An untouched field has nothing to lose, whether it is for a new deck or a rename, so the
    // click goes through. The count at the end shows that no nameless deck was stored on the way.
    for (const char* opening : {"Add New Deck", "Edit deck name"}) {
        show();
        click(opening);
        click("Deck title Tides");
        EXPECT_TRUE(panel->openedDeck.value()) << opening;
    }
    EXPECT_EQ(storedDecks(*book).size(), 2);
}

TEST_F(FlashcardPanelTest, ADeckIsRenamedInItsPlace)
{
    storeDeck(*book, "Older", {"Moon", "Sun"});
    storeDeck(*book, "Newer");
    show();
    EXPECT_TRUE(isShowing("2 cards") && isShowing("Add cards"));
    // The newest deck is listed first, so the last button belongs to "Older". Typing replaces the
    // old name, and markup in the new one must be shown and stored as plain characters.
    click(widgetsNamed("Edit deck name").last());
    type("<b>Tides</b> & more");
    pressKey(Qt::Key_Return);

    EXPECT_EQ(focusedName(), "Deck title <b>Tides</b> & more");
    EXPECT_EQ(storedDecks(*book).last().title, "<b>Tides</b> & more");
    saveSnapshots(*tab, "flashcards-decks");
}

TEST_F(FlashcardPanelTest, TheStudyWindowClosesWithItsDeckAndNotWithARefresh)
{
    const QString uuid = storeDeck(*book, "Tides", {"Moon"});
    show();
    QString studied;
    QObject::connect(panel.get(), &FlashcardPanelCoordinator::reviewWanted,
                     [&](const FlashcardDeckViewModelPtr& deck) { studied = deck->uuid; });
    click("Study deck");
    // A refresh fetches the list again, but the deck still exists, so the study window must stay.
    // Deleting the deck then reports it outdated exactly once.
    panel->refreshDeckList();
    EXPECT_EQ(studied, uuid);
    EXPECT_EQ(reviewsClosed, 0);

    click("Delete deck");
    EXPECT_TRUE(
        isShowing(R"(If you select Delete, all of your flashcards in "Tides" will be permanently deleted.)"));
    click("Delete");
    EXPECT_EQ(reviewsClosed, 1);
    EXPECT_TRUE(isShowing(noDecks));
}

TEST_F(FlashcardPanelTest, ABlankCardIsRefusedAndKeepsThePanelLocked)
{
    const QString uuid = showDeckOf({"Moon"});
    click("Add New Card");
    click("Save");

    EXPECT_TRUE(isShowing("Text field can't be blank"));
    EXPECT_THAT(announced.messages, Contains("Front of card is invalid, Text field can't be blank"));
    // While the card is refused, each way out of the editor and each action on other cards is
    // disabled, so the unsaved card cannot be left behind.
    for (const QString name : {"Back to decks", "Study", "Add New Card", "Edit card", "Delete card"})
        EXPECT_FALSE(findNamed(name)->isEnabled()) << name.toStdString();
    saveSnapshots(*tab, "flashcards-blank");

    type("Sun");
    EXPECT_FALSE(isShowing("Text field can't be blank"));
    // Swap moves "Sun" to the back and leaves the front empty. The save succeeds, so one filled
    // side is enough; only a card with nothing on it is refused.
    click("Swap");
    click("Save");
    EXPECT_EQ(storedDeck(uuid).cards.first().back, Side::text("Sun"));
    EXPECT_EQ(storedDeck(uuid).cards.first().front, Side());
}

TEST_F(FlashcardPanelTest, ACardBeingTypedOutlastsReloadsTheTitleAndAFailure)
{
    const QString uuid = showDeckOf({"Moon", "Sun"});
    // Editing starts with the caret behind the text of the back, so what is typed is appended to
    // "Back of Sun".
    click(widgetsNamed("Edit card").last());
    type(", the star");
    markCard(uuid, 1, 100);
    // The card was just marked as known, so this filter and the load take it out of the list while
    // it is being edited. The editor must not go with it.
    panel->openedDeck.value()->applyConfidenceFilter(ViewByConfidenceOptions::iDontKnowIt);
    await(panel->openedDeck.value()->load());
    await(panel->flashcardDeckListViewModel.fetchDecks());
    click("Tides");
    scheduler.advance(5s);
    EXPECT_EQ(focusedName(), "Back of card");

    setStoreWritable(false);
    pressKey(Qt::Key_Return);
    EXPECT_EQ(textOf("Back of card"), "Back of Sun, the star");
    EXPECT_TRUE(isShowing(panel->cardEdit.value()->error.value()));
    EXPECT_EQ(reviewsClosed, 0);

    setStoreWritable(true);
    pressKey(Qt::Key_Return);
    EXPECT_EQ(storedDeck(uuid).cards.last().back.value, "Back of Sun, the star");
    // The failed save left the study window alone; only the stored change makes its cards
    // outdated.
    EXPECT_EQ(reviewsClosed, 1);
}

TEST_F(FlashcardPanelTest, WhatStandsInTheEditorAtAKillIsACardAtTheNextStart)
{
    const QString uuid = showDeckOf({"Moon"});
    for (const bool isCancelled : {true, false}) {
        click("Add New Card");
        type(isCancelled ? "No" : "Sun");
        // The second lets the draft be kept before the editor is cancelled or the engine
        // restarted.
        scheduler.advance(1s);
        if (isCancelled) {
            pressKey(Qt::Key_Escape);
            click("Discard");
            // The question took the activation, and later keys would miss the tab without this.
            showAndActivate(*tab);
        }
    }
    EXPECT_EQ(storedDeck(uuid).cardCount, 1);

    engine.restart();
    // "Moon" and "Sun" make 2. The draft of "Sun" became a card only at the restart, and the
    // discarded "No" left none.
    ASSERT_EQ(storedDeck(uuid).cardCount, 2);
    EXPECT_EQ(storedDeck(uuid).cards.first().front, Side::text("Sun"));
}

TEST_F(FlashcardPanelTest, TheEditorFollowsItsTextAndKeepsTheFocusInSight)
{
    showDeckOf({});
    const QWidget* field = findNamed("Front of card");
    type(QString("A spring tide. ").repeated(4));
    const int wide = field->height();
    // The narrower tab wraps the same 60 characters onto more lines, so the field has to grow. It
    // is also too low for the whole editor, which makes the next steps depend on scrolling.
    tab->resize(280, 300);
    ASSERT_TRUE(waitUntil([&] { return field->height() > wide; }));

    for (const QString next : {"Swap", "Back of card"}) {
        pressKey(Qt::Key_Tab);
        EXPECT_EQ(focusedName(), next);
        // The visible region equals the full rectangle only if no part of the focused widget is
        // cut off by the scroll area.
        EXPECT_EQ(QApplication::focusWidget()->visibleRegion().boundingRect(),
                  QApplication::focusWidget()->rect());
    }
}

TEST_F(FlashcardPanelTest, OnlyAProgramsLinesBeginUnderOneAnother)
{
    // Both texts have a line break, but only the second has an indented line. Centring would
    // destroy that indentation, so it is aligned left.
    showDeckOf({"The moon\npulls", "if tide:\n    swim()"});
    for (const auto& [words, alignment] : {std::pair("moon", Qt::AlignHCenter), {"swim", Qt::AlignLeft}}) {
        const auto labels = tab->findChildren<BasicLabel*>();
        const auto label =
            std::ranges::find_if(labels, [&](BasicLabel* each) { return each->text().contains(words); });
        ASSERT_NE(label, labels.end()) << words;
        EXPECT_TRUE((*label)->alignment().testFlag(alignment)) << words;
    }
}

TEST_F(FlashcardPanelTest, ACardFlipsExpandsAndShowsItsMark)
{
    const QString uuid = showDeckOf({QString("Tides rise and fall. ").repeated(30), "Sun", "Wind"});
    EXPECT_EQ(widgetsNamed("more").size(), 1);
    // Missing marks are not mentioned while no card in the deck has one. Once two are marked
    // below, the third is labelled as unmarked.
    EXPECT_FALSE(isShowing("Card not marked as I know or Don't know"));
    const int collapsed = findNamed("Show back of card")->height();
    click("more");
    drainEvents();
    EXPECT_GT(findNamed("Show back of card")->height(), collapsed);

    click("Show back of card");
    scheduler.advance(1s);
    EXPECT_EQ(focusedName(), "Show front of card");
    EXPECT_TRUE(focusedDescription().startsWith("Back of Tides"));
    // Each side is expanded on its own: the back still offers "more" after the front was opened,
    // and the front still offers "less" when it is turned up again.
    EXPECT_TRUE(isShowing("more"));
    pressKey(Qt::Key_Space);
    scheduler.advance(1s);
    click("less");

    markCard(uuid, 0, 100);
    markCard(uuid, 1, 0);
    drainEvents();
    for (const QString mark : {"Card marked as: I Know it", "Card marked as: I Don't Know it",
                               "Card not marked as I know or Don't know"})
        EXPECT_TRUE(isShowing(mark)) << mark.toStdString();
    saveSnapshots(*tab, "flashcards-cards");
}

TEST_F(FlashcardPanelTest, WhoWritesOnAfterTabLosesNothing)
{
    const QString uuid = showDeckOf({});
    // Tab lands on a button, not in the next field, so the first letter typed there has to be
    // passed on. After a front it goes to the back; after a back it saves the card and begins
    // another, which is how four texts become two cards.
    for (const QString text : {"ebb tide", "falls, of course", "flood tide", "rises"}) {
        type(text);
        pressKey(Qt::Key_Tab);
    }
    click("Save");
    pressKey(Qt::Key_Tab); // from the saved card to its bin
    type("neap tide");
    EXPECT_EQ(textOf("Front of card"), "neap tide");

    // The newest card comes first, so "flood tide" is at 0. "neap tide" is still in the editor and
    // does not count.
    const auto cards = storedDeck(uuid).cards;
    ASSERT_EQ(cards.size(), 2);
    EXPECT_EQ(cards[1].front, Side::text("ebb tide"));
    EXPECT_EQ(cards[1].back, Side::text("falls, of course"));
    EXPECT_EQ(cards[0].front, Side::text("flood tide"));
    EXPECT_EQ(cards[0].back, Side::text("rises"));
}

TEST_F(FlashcardPanelTest, EscapeAsksBeforeItDropsAPassageFromThePage)
{
    show();
    // No deck is named and none exists, so the passage has to wait until a first deck has been
    // made.
    panel->queueCard({{}, Side::text("What pulls the water?")});
    const auto pressEscapeInPassing = [this] {
        pressKey(Qt::Key_Escape);
        // The focus starts on the harmless answer, so a hasty Return keeps the passage.
        ASSERT_EQ(focusedName(), "Keep Writing");
        pressKey(Qt::Key_Return);
        showAndActivate(*tab);
    };
    pressEscapeInPassing(); // where the first deck is named
    type("Tides");
    click("Save");
    pressEscapeInPassing();
    click("Save");
    EXPECT_EQ(storedDecks(*book).first().cardCount, 1);
}

TEST_F(FlashcardPanelTest, TheAnswerToAPassageFromThePageFindsItsCardAfterTab)
{
    const QString uuid = showDeckOf({"Moon"});
    panel->queueCard({uuid, Side::text("What pulls the water?")});
    pressKey(Qt::Key_Tab); // the caret was behind the question already
    type("The moon");
    EXPECT_EQ(textOf("Back of card"), "The moon");

    pressKey(Qt::Key_Escape);
    ASSERT_EQ(focusedName(), "Keep Writing");
    pressKey(Qt::Key_Return);
    click("Save");
    EXPECT_EQ(storedDeck(uuid).cards.first().back, Side::text("The moon"));
}

TEST_F(FlashcardPanelTest, WhatIsBeingComposedIsSavedWithTheNameAndTheCard)
{
    show();
    click("Add New Deck");
    // The text is still in composition, not committed to the field. It must count for enabling
    // Save and be part of what Save stores.
    compose("물");
    EXPECT_TRUE(findNamed("Save")->isEnabled());
    click("Save");
    const auto deck = storedDecks(*book).first();
    EXPECT_EQ(deck.title, "물");

    compose("달");
    pressKey(Qt::Key_Tab);
    compose("끈"); // on the button for a figure
    click("Save");
    const auto card = storedDeck(deck.uuid).cards.first();
    EXPECT_EQ(card.front, Side::text("달"));
    EXPECT_EQ(card.back, Side::text("끈"));
}

TEST_F(FlashcardPanelTest, ACardIsDeletedOnlyOnceConfirmed)
{
    const QString uuid = showDeckOf({"Moon", "Sun"});
    click("Delete card");
    ASSERT_TRUE(isShowing("Delete this card?"));
    // With the focus on Cancel, Return alone does not delete.
    EXPECT_EQ(focusedName(), "Cancel");
    click("Delete");
    showAndActivate(*tab);
    EXPECT_EQ(focusedDescription(), "Sun");

    click("Delete card");
    click("Delete");
    showAndActivate(*tab);
    // Deleting the last card opens the editor for a new one. Cancelling that leaves an empty deck,
    // so the panel goes back to the list.
    EXPECT_EQ(storedDeck(uuid).cardCount, 0);
    EXPECT_EQ(focusedName(), "Front of card");
    click("Cancel");
    EXPECT_TRUE(isShowing("My Decks") && isShowing("Add cards"));
}

TEST_F(FlashcardPanelTest, AFigureIsPickedFromTheChapterBeingRead)
{
    const auto figures = await(book->getFigures()).value();
    // The last figure is in the third chapter, so the picker should open at section 2, counted
    // from zero.
    location = figures.bookLocation(figures.tokens().last()).value();
    const QString uuid = showDeckOf({});
    type("x");
    ASSERT_TRUE(waitUntil([] { return isShowing("Select a Figure for card front"); }));
    // A side holds either text or a figure, so the typed "x" blocks a figure for the front.
    EXPECT_FALSE(findNamed("Select a Figure for card front")->isEnabled());

    openPicker("Select a Figure for card back");
    EXPECT_EQ(findNamed<LXCollectionView>("Figures in book")->selectedIndexPath(), (IndexPath{.section = 2}));
    click("Add to Card");
    EXPECT_TRUE(isShowing("Please select a figure"));

    for (const QString number : {"3.1", "3.2"}) {
        QWidget* item = findNamed("Figure: Figure " + number + ", not selected");
        ASSERT_TRUE(waitUntil([&] { return hasLoaded(item); }));
        click(item);
    }
    // The second pick replaces the first. The filter text begins with the comma, so names ending
    // in ", not selected" do not match it.
    EXPECT_EQ(visibleNames().filter(", selected"), QStringList("Figure: Figure 3.2, selected"));
    saveSnapshots(*findNamed("Figures in book")->window(), "flashcards-picker");
    click("Add to Card");
    EXPECT_TRUE(isShowing("Back card figure"));
    saveSnapshots(*tab, "flashcards-figure");
    click("Save");

    const Side back = storedDeck(uuid).cards.first().back;
    // Chapters hold 12 figures each, so tokens 24 to 35 belong to chapter 3 and token 25 is its
    // second figure, 3.2. The caption "Figure 3.2 A view." is split into title and text.
    EXPECT_EQ(back,
              Side::image(figures.imageDataPath(figures.tokens()[25]), "Alt 3.2", "Figure 3.2", "A view."));

    click("Edit card");
    click("Delete figure");
    click("Save");
    EXPECT_EQ(storedDeck(uuid).cards.first().back, Side());
}

TEST_F(FlashcardPanelTest, AFigureWithoutACaptionIsNamedByItsDescription)
{
    book = engine.addDownloadedTitle(
        "cells", EpubBuilder()
                     .resource("cell.png", EpubBuilder::png())
                     .chapter("Cells", R"(<figure><img src="cell.png" alt="A plant cell"/></figure>)"));
    showDeckOf({});
    openPicker("Select a Figure for card back");
    EXPECT_TRUE(isShowing("Figure: A plant cell, not selected"));
}

TEST_F(FlashcardPanelTest, TheStudyTipOffersAFigureForTheSideInUse)
{
    showDeckOf({});
    ASSERT_TRUE(waitUntil([] { return isShowing("Select a Figure for card back"); }));
    // The tip has no side of its own and takes the one with the focus, which would otherwise be
    // the front.
    findNamed("Back of card")->setFocus();
    openPicker("Study Tip");
    QWidget* item = findNamed("Figure: Figure 1.1, not selected");
    ASSERT_TRUE(waitUntil([&] { return hasLoaded(item); }));
    click(item);
    click("Add to Card");
    EXPECT_TRUE(isShowing("Back card figure"));
}

TEST_F(FlashcardPanelTest, ALatePictureStaysOnItsOwnSide)
{
    const auto figures = await(book->getFigures()).value();
    const QString uuid = showDeckOf({"Moon"});
    // The figure is queued without a description, yet the saved card carries "Alt 1.1" from the
    // book. Its front is taken, so typing goes to the back.
    panel->queueCard({uuid, Side::image(figures.imageDataPath(figures.tokens().first()), {})});
    ASSERT_TRUE(waitUntil([] { return isShowing("Select a Figure for card back"); }));
    type("Answer");
    pressKey(Qt::Key_Return);
    EXPECT_EQ(focusedDescription(), "Alt 1.1");

    QWidget* face = QApplication::focusWidget();
    // The card is turned over before the picture is waited for. When the picture arrives it must
    // stay hidden, because the answer is now facing up.
    pressKey(Qt::Key_Space);
    scheduler.advance(1s);
    ASSERT_TRUE(waitUntil([&] { return hasLoaded(face); }));
    EXPECT_FALSE(face->findChild<BasicImageView*>()->isVisible());
    EXPECT_EQ(focusedDescription(), "Answer");
}

TEST(FlashcardPictureView, DropsThePictureOfAnEarlierFill)
{
    FlashcardPictureView view;
    const Deferred<QPixmap> earlier;
    const Deferred<QPixmap> later;
    view.load(earlier.job().toTask());
    view.load(later.job().toTask());
    // The loads finish in reverse order. The sizes tell the pictures apart: a width of 1 would
    // mean that the stale one had replaced the current one.
    later.resolve(QPixmap(2, 2));
    earlier.resolve(QPixmap(1, 1));
    drainEvents();
    EXPECT_EQ(view.image().width(), 2);
}

TEST_F(FlashcardPanelTest, ACardFromThePageWaitsForAnEditThatCannotBeSaved)
{
    const QString other = storeDeck(*book, "Other", {"Wind"});
    const QString uuid = showDeckOf({});
    type("Typed");
    setStoreWritable(false);
    // The queued card belongs to another deck, and going there would lose "Typed" while it cannot
    // be saved. The card waits, and the next successful save opens its deck with "Selected" in the
    // editor.
    panel->queueCard({other, Side::text("Selected")});
    EXPECT_EQ(textOf("Front of card"), "Typed");

    setStoreWritable(true);
    click("Save");
    EXPECT_EQ(storedDeck(uuid).cards.first().front.value, "Typed");
    EXPECT_EQ(panel->openedDeck.value()->uuid, other);
    EXPECT_EQ(textOf("Front of card"), "Selected");
}
