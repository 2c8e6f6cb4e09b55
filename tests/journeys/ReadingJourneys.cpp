/*
 * Follows students through plain reading: settling into a book, copying from a PDF, meeting a scan
 * without text, and coming back by a copied link. Most of these journeys change something, restart
 * the app, and look for the change again, so what they see must have been stored. Steps that begin
 * with "see" or "wait" poll until the app has caught up, while the bare EXPECT checks look once
 * and therefore follow a step that has waited.
 */
#include "fixtures/PdfBuilder.h"
#include "journeys/Journey.h"
#include "praxion/view/pdf/PdfCanvas.h"

#include <QApplication>
#include <QClipboard>
#include <QTemporaryDir>
#include <QTest>

namespace {

using ReadingJourney = Journey;

TEST_F(ReadingJourney, ANewStudentSettlesIntoATextbookAndFindsItAllAgain)
{
    app.launch();
    createAccount("Ada", "ada@example.org");
    downloadAndOpen("The Living Planet");

    goToPage("iii");
    seeText("Stand at the edge of any pond");
    bookmarkPage();
    press("2 Who Eats Whom");
    seePage("7");
    // The bookmark belongs to page iii, and must not show on the page that the contents led to.
    EXPECT_FALSE(isPageBookmarked());

    // Taken before the change, since the test compares with these and not with fixed values.
    const QString printedSize = textStyle("font-size");
    const QString printedColor = textStyle("color");
    press("Reader Preferences");
    answer("Increase text size");
    // The name includes the state, so this also requires that night mode was off before.
    answer("Night Page Color Mode, not selected");
    waitFor("the text to change",
            [&] { return textStyle("font-size") != printedSize && textStyle("color") != printedColor; });
    const QStringList chosenStyle{textStyle("font-size"), textStyle("color")};
    answer("Close");
    // Larger text lays the chapter out anew, and her place must not move with it.
    seePage("7");
    goToPage("9");

    app.restart();
    seeTitleOpen("The Living Planet");
    seePage("9");
    EXPECT_EQ((QStringList{textStyle("font-size"), textStyle("color")}), chosenStyle);
    EXPECT_FALSE(isPageBookmarked());
    goToPage("iii");
    see("Remove Bookmark");
}

TEST_F(ReadingJourney, APdfKeepsItsPageBookmarkAndZoom)
{
    launchSignedIn();
    downloadAndOpen("Field Notes");

    goToPage("ii");
    bookmarkPage();
    press("2 Counting Plants");
    seePage("2");
    EXPECT_FALSE(isPageBookmarked());
    press("Reader Preferences");
    answer("Fit Width, not selected");
    answer("Close");
    // Moves on after the zoom was set, so that page 3 after the restart is the last place and not
    // the one reached by the contents.
    choose(Command::NextPage);
    seePage("3");

    app.restart();
    seeTitleOpen("Field Notes");
    seePage("3");
    EXPECT_EQ(app.stateOf(Command::ToggleFitWidth).checked, true);
    goToPage("ii");
    see("Remove Bookmark");
}

TEST_F(ReadingJourney, TheEditMenuCopiesFromAPdf)
{
    launchSignedIn();
    downloadAndOpen("Field Notes");
    goToPage("ii");
    app.mainWindow()->findChild<PdfCanvas*>()->setFocus();
    // Nothing is selected yet, so there is nothing to copy. That the command becomes usable later
    // is then due to the selection.
    EXPECT_FALSE(app.stateOf(Command::Copy).enabled);

    // With the menu open, the keys go to its entry, which must not hear its own echo.
    showAndActivate(*app.mainWindow());
    pressKey(Qt::Key_E, Qt::AltModifier);
    // Without an open menu the next key would go straight to the page, and the case in question
    // would not be tried.
    ASSERT_NE(QApplication::activePopupWidget(), nullptr);
    pressKey(Qt::Key_A, Qt::ControlModifier);
    choose(Command::Copy);
    waitFor("the copy", [] { return QGuiApplication::clipboard()->text().contains("Before You Go"); });
}

TEST_F(ReadingJourney, AScanSaysWhyNothingInItCanBeMarkedFoundOrHeard)
{
    const QTemporaryDir folder;
    // Both pages are built without any text, as a scanner would leave them.
    const QString scan = PdfBuilder("Old Map").page("1", {}).page("2", {}).write(folder.filePath("scan.pdf"));
    app.engine.addTitleFile("scan", scan);
    launchSignedIn();
    downloadAndOpen("Old Map");
    const QString reason = "pictures without text";

    QWidget* page = app.mainWindow()->findChild<PdfCanvas*>()->viewport();
    const QPoint start = page->rect().center();
    QTest::mousePress(page, Qt::LeftButton, {}, start);
    for (const int distance : {20, 60})
        QTest::mouseMove(page, start + QPoint(distance, 0));
    QTest::mouseRelease(page, Qt::LeftButton, {}, start + QPoint(60, 0));
    seeMentionOf(reason);
    press("Close");
    // The notice has to be gone before the next attempt, or the old one would pass for the answer
    // to the search. The same holds after the search and before the voice.
    EXPECT_FALSE(isMentioned(reason));

    choose(Command::Find);
    type("Search book", "river");
    pressKey(Qt::Key_Return);
    seeMentionOf(reason);
    choose(Command::ClosePanels);
    EXPECT_FALSE(isMentioned(reason));

    choose(Command::OpenReadAloud);
    press("Play");
    seeMentionOf(reason);
}

TEST_F(ReadingJourney, ACopiedLinkLeadsBackToItsPageAfterARestart)
{
    launchSignedIn();
    downloadAndOpen("The Living Planet");
    goToPage("14");
    choose(Command::ShowCopyURL);
    answer("Copy URL");
    const QString link = QGuiApplication::clipboard()->text();

    // Once with the title closed, and once with it among those that come back by themselves.
    for (const bool closesTitle : {true, false}) {
        // Leaves the book at another page than the link's, so that a title which merely comes back
        // at its last place would show page 2 and fail.
        goToPage("2");
        if (closesTitle)
            choose(Command::Close);
        app.quit();

        // The link is handed over as an argument of the launch, as when the system starts the app
        // for it.
        app.launch({link});
        seeTitleOpen("The Living Planet");
        seePage("14");
    }
}

} // namespace
