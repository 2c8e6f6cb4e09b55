/*
 * Tells how a student works with cards, the voice, the search and notes, and whether her work
 * survives a kill, a restart, a sign-out or a change of title. The journeys that should go alike
 * in both formats take a passage as parameter, the others use the textbook or both titles at once.
 * They build on words that stand once in a sample title, so a single hit or card can be told from
 * a wrong one. LeavingJourney sets up the same unfinished state for two ways of leaving, and
 * checks the same things after both.
 */
#include "journeys/StudyJourney.h"

#include <QApplication>

namespace {

using CardJourney = InBothFormats<>;

TEST_P(CardJourney, ACardMadeFromASelectionOutlivesAKillAndIsStudied)
{
    const Passage& passage = GetParam();
    inARunThatIsKilled([&] {
        openAt(passage);
        select(passage.words);
        makeFirstCard("Terms", "Look it up");
    });

    // No sign-in follows: the account as well as the card must have outlived the kill.
    app.launch();
    open(passage.title);
    openWorkbook("Flashcards");
    press("Study deck");
    see("Card 1 of 1");
    // The front of the card bears the selected words and holds the focus, so Space turns this card
    // over.
    seeFocusOn(passage.words);
    pressKey(Qt::Key_Space);
    seeFocusOn("Look it up");
    press("I Know it, not selected");
    press("Show summary menu");
    press("Done");
    see("1 card you know");
    seeFocusOn("Close");
    pressKey(Qt::Key_Return);

    seeTitleOpen(passage.title);
    press("Deck title Terms");
    // The mark was made during study, and must have reached the deck's own list in the workbook.
    see("Card marked as: I Know it");
}

INSTANTIATE_TEST_SUITE_P(, CardJourney, testing::Values(inTextbook, inHandbook), CardJourney::formatName);

TEST_F(StudyJourney, OfAFigureAndAWordInOneDeckTheOneThatSheMissedIsOfferedAgain)
{
    const auto seeFigure = [this] {
        // The wait has to come first, because the description is read from whatever has the focus
        // at that moment.
        seeFocusOn("Front card figure");
        EXPECT_THAT(QApplication::focusWidget()->accessibleDescription().toStdString(),
                    testing::HasSubstr("A graph of absorption"));
    };
    launchSignedIn();
    // Only title and page are given, as a figure has no words to select.
    openAt({inTextbook.title, "4"});
    clickFigure();
    makeFirstCard("Terms", "Why leaves are green");

    goToPage(inTextbook.page);
    select(inTextbook.words);
    press("Create Flashcard");
    // Searches the open menu alone, so that the same name elsewhere in the window is not clicked.
    click("Terms", QApplication::activePopupWidget());
    seeFocusOn("Back of card");
    write("An enzyme");
    pressKey(Qt::Key_Return);

    press("Study");
    // The word comes up first, although the figure's card was made before it.
    seeFocusOn(inTextbook.words);
    press("I Know it, not selected");
    press("Show next card");
    seeFigure();
    press("I Don't Know it, not selected");

    app.restart();
    seeTitleOpen(inTextbook.title);
    openWorkbook("Flashcards");
    press("Study deck");
    // One card was marked as known and one as not, so the count is 1 and the figure is the card to
    // come.
    press("Study weak cards (1)");
    seeFigure();
    pressKey(Qt::Key_Space);
    seeFocusOn("Why leaves are green");
}

struct ChapterEnd
{
    // The voice starts at these words, close before the next chapter, so little has to be played
    // until the page turns.
    Passage lastWords;
    QString nextPage;
};

using ListeningJourney = InBothFormats<ChapterEnd>;

TEST_P(ListeningJourney, TheVoiceGoesOnIntoTheNextChapterAndHerPlaceWithIt)
{
    const auto& [lastWords, nextPage] = GetParam();
    launchSignedIn();
    openAt(lastWords);
    select(lastWords.words);
    press("Read aloud from here");
    listenUntil("the next chapter", [&] { return currentPage() == GetParam().nextPage; });
    // The page has turned, and now the voice must also go on speaking there and not just stop at
    // the border.
    hearItSpeak();
    press("Pause");
    EXPECT_FALSE(speaker.isSounding());

    app.restart();
    seeTitleOpen(lastWords.title);
    seePage(nextPage);
}

INSTANTIATE_TEST_SUITE_P(, ListeningJourney,
                         testing::Values(ChapterEnd{{inTextbook.title, "6", "eaten within days"}, "7"},
                                         ChapterEnd{{inHandbook.title, "1", "Never erase"}, "2"}),
                         ListeningJourney::formatName);

using SearchJourney = InBothFormats<>;

TEST_P(SearchJourney, ASearchOfTheLibraryLeadsIntoTheTitleThatHasTheWord)
{
    const Passage& passage = GetParam();
    launchSignedIn();
    knowTheTips();
    // Both titles are in the library, so the one result shows that the search tells them apart.
    // Scrolling to the card of the downloaded book also makes sure that the download is done.
    for (const Passage& each : {inTextbook, inHandbook}) {
        startDownload(each.title);
        scrollToCard("Book card for downloaded book: " + each.title);
    }

    press("Search");
    type("Library Search", passage.words);
    pressKey(Qt::Key_Return);
    see("1 result");
    press("View all search results");
    pressHit(passage.words);

    seeTitleOpen(passage.title);
    waitFor("the hit's page", [&] { return currentPage() == passage.page; });
    see("Content (1)");
}

TEST_P(SearchJourney, SheLooksSomethingUpWhileItSpeaksAndFindsHerWayBack)
{
    const Passage& passage = GetParam();
    launchSignedIn();
    // The passages stand on pages 3 and 2, so from page 1 the hit leads away from the voice in
    // both titles.
    openAt({passage.title, "1"});
    choose(Command::OpenReadAloud);
    press("Play");
    hearItSpeak();

    searchBook(passage.words);
    pressHit(passage.words);
    waitFor("the hit's page", [&] { return currentPage() == passage.page; });
    see("Recenter");
    // Gives the voice time to pull the page back, without which the next check would pass too
    // easily.
    hearItSpeak();
    EXPECT_EQ(currentPage(), passage.page) << "the voice must not pull her away";

    press("Recenter");
    waitFor("the voice's page", [&] { return currentPage() == "1"; });
    see("Pause");
    // Going back to the voice must not close her search.
    see("Content (1)");
}

INSTANTIATE_TEST_SUITE_P(, SearchJourney, testing::Values(inTextbook, inHandbook), SearchJourney::formatName);

TEST_F(StudyJourney, TwoTitlesKeepTheirOwnNotesAndDecksWhileOneIsReadAloud)
{
    launchSignedIn();
    openAt(inTextbook);
    choose(Command::OpenReadAloud);
    press("Play");
    // The note is left without Return, and the other title is opened over it.
    beginNote(inTextbook.words, "Left half written");

    openAt(inHandbook);
    writeNote(inHandbook.words, "Count them on the lawn");
    select(inHandbook.neighbour);
    makeFirstCard("Sampling", "Where the eye is drawn");
    hearItSpeak();
    // The page stays put after the voice has been heard, although reading aloud began in the other
    // title.
    EXPECT_EQ(currentPage(), inHandbook.page);
    openWorkbook("Highlights & Notes");
    seeHighlightRow(inHandbook.words, "Count them on the lawn");
    EXPECT_FALSE(isMentioned("half written"));
    choose(Command::Close);

    open(inTextbook.title);
    // Closing the handbook must not have silenced the voice.
    hearItSpeak();
    openWorkbook("Highlights & Notes");
    seeHighlightRow(inTextbook.words, "Left half written");
    EXPECT_FALSE(isMentioned("on the lawn"));
    openWorkbook("Flashcards");
    // The deck was made in the handbook, so the textbook still offers to make a first one.
    seeMentionOf("Create a new deck");
}

/// She has a deck up for study, the player speaking, and a note that she has not finished.
class LeavingJourney : public StudyJourney
{
protected:
    void SetUp() override
    {
        launchSignedIn();
        openAt(inTextbook);
        select(inTextbook.neighbour);
        makeFirstCard("Terms", "Green bodies");
        press("Study");
        press("I Know it, not selected");

        // Study has taken her away from the text, so the title is brought back before the player
        // starts. The note comes last, because its editor has to be open at the moment of leaving.
        open(inTextbook.title);
        choose(Command::OpenReadAloud);
        press("Play");
        hearItSpeak();
        beginNote(inTextbook.words, "Not finished");
    }

    void seeNothingLeftOpen()
    {
        // Lets closing that is still queued take place, since the checks below look once and do
        // not wait.
        drainEvents();
        EXPECT_FALSE(speaker.isSounding());
        EXPECT_FALSE(isShowing("Pause") || isShowing("Play") || isMentioned("Flashcards - "));
    }

    void findHerWorkAgain()
    {
        seeTitleOpen(inTextbook.title);
        // The title comes back by itself, but neither the player nor the deck that was up for
        // study does.
        seeNothingLeftOpen();
        openWorkbook("Highlights & Notes");
        seeHighlightRow(inTextbook.words, "Not finished");
        openWorkbook("Flashcards");
        press("Deck title Terms");
        see("Card marked as: I Know it");
        choose(Command::OpenReadAloud);
        press("Play");
        // After all was closed, the player must be able to start afresh.
        hearItSpeak();
    }
};

TEST_F(LeavingJourney, SigningOutClosesEverythingAndLosesNothing)
{
    signOut();
    seeNothingLeftOpen();
    signIn("ada@example.org");
    findHerWorkAgain();
}

TEST_F(LeavingJourney, QuittingClosesEverythingAndLosesNothing)
{
    app.quit();
    seeNothingLeftOpen();
    app.launch();
    findHerWorkAgain();
}

} // namespace
