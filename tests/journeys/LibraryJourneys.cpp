/*
 * Follows a student through her library: importing files, redeeming codes, downloading, searching
 * and sharing the computer with someone else. The steps come from Journey; the fixture adds the
 * file panel and a title big enough to be interrupted. Many tests restart the program or change
 * the account midway, then check that titles, pages and bookmarks are still there, or are hidden
 * from the other student. The service can be stopped and started through app.engine.
 */
#include "fixtures/PdfBuilder.h"
#include "journeys/Journey.h"
#include "platform/AppFolders.h"

#include <QAbstractScrollArea>
#include <QFileDialog>
#include <QLineEdit>
#include <QRandomGenerator>
#include <QRegularExpression>

namespace {

class LibraryJourney : public Journey
{
protected:
    void importThroughPanel(const QString& path)
    {
        choose(Command::Open);
        see("Import book");
        auto* panel = findNamed<QFileDialog>("Import book");
        // Takes the pattern out of the filter's brackets: "Books (*.epub)" gives "*.epub". The
        // match is case-sensitive, so a file named botany.EPUB passes only if the filter allows
        // for capitals.
        const QString pattern = panel->nameFilters().value(0).section('(', 1).chopped(1);
        // As a desktop's own panel may read it.
        const auto shown = QRegularExpression::fromWildcard(pattern, Qt::CaseSensitive);
        EXPECT_TRUE(shown.match(QFileInfo(path).fileName()).hasMatch());
        panel->findChild<QLineEdit*>("fileNameEdit")->setText(path);
        click("Open", panel);
    }

    /// A title that arrives in many pieces.
    void publishLargeTitle(const QString& id, const QString& title)
    {
        // 1 << 19 numbers of 4 bytes make 2 MiB. Random bytes hardly compress, so the EPUB stays
        // that large, and the fixed seed makes it the same in every run.
        QList<quint32> noise(1 << 19);
        QRandomGenerator(1).fillRange(noise.data(), noise.size());
        const QByteArray bytes(reinterpret_cast<const char*>(noise.constData()), noise.size() * 4);
        app.engine.addTitle(id, EpubBuilder::textbook(title).file("noise.bin", bytes));
    }
};

TEST_F(LibraryJourney, AnImportedFileIsReadAndOutlastsItsOriginalAndBadNamesakes)
{
    launchSignedIn();
    const QString path = ownFile("botany.EPUB", EpubBuilder::textbook("My Botany"));
    importThroughPanel(path);
    see("“My Botany” was added to your library.");
    answer("Open book");
    seeTitleOpen("My Botany");
    goToPage("4");

    // Cuts the original short after the import. The failed import of a file with the same name
    // must not touch the good copy, which is opened again below.
    QFile(path).resize(100);
    app.open(path);
    see("“botany.EPUB” is not an EPUB book, or is damaged or copy-protected.");
    answer("Close");
    // A PDF under an EPUB's name: the content decides, not the extension.
    app.open(PdfBuilder::textbook().write(ownFiles.filePath("slides.epub")));
    see("Import Failed");
    answer("Close");
    EXPECT_EQ(QDir(AppFolders::data() + "/Sideloaded").entryList(QDir::Files), QStringList{"botany.EPUB"});

    // From here on only the library's own copy can supply the book.
    QFile::remove(path);
    open("My Botany");
    app.restart();
    seeTitleOpen("My Botany");
    seePage("4");
    seeText("This is page 4.");
}

TEST_F(LibraryJourney, ACodeAddsItsTitlesOnceAndForGood)
{
    launchSignedIn();
    redeem("WELCOME-2-REED");
    seeMentionOf("Code is not valid or has been redeemed");
    answer("OK");

    type("Code 1 of 1:", "WELCOME-2-READ"); // in place of the code that was given back
    answer("Redeem");
    seeMentionOf("You've redeemed:");
    answer("OK");
    downloadAndOpen("A Primer of Logic");

    app.restart();
    seeTitleOpen("A Primer of Logic");
    // The code's second title is still there after the restart, so the redemption was kept and not
    // just shown.
    downloadAndOpen("Writing Clearly");
    goToShelf("Home");
    redeem("WELCOME-2-READ");
    seeMentionOf("Code is not valid or has been redeemed");
}

TEST_F(LibraryJourney, OpenAllAsksAboutEachTitleInTheCloud)
{
    launchSignedIn();
    const QStringList titles{"Field Notes", "The Living Planet"};
    for (const QString& title : titles) {
        // ToggleFavorites applies to the focused card, so the focus has to be moved before each
        // command.
        scrollToCard("Book card for " + title)->setFocus(Qt::TabFocusReason);
        choose(Command::ToggleFavorites);
    }
    const auto favorites = [] { return CommandTable::entriesOf(Command::OpenFavorite, nullptr); };
    // Two favourites make four entries, the last of which opens them all. Neither title is
    // downloaded yet, hence the two questions that are answered below.
    waitFor("both favourites", [&] { return favorites().size() == 4; });

    favorites().back().perform();
    answer("Yes");
    answer("Yes");
    for (const QString& title : titles)
        open(title);
}

TEST_F(LibraryJourney, TheServiceGoesInMidDownloadAndSheReadsOnOffline)
{
    launchSignedIn();
    publishLargeTitle("atlas", "A Heavy Atlas");
    downloadAndOpen("The Living Planet");
    goToPage("5");

    // The service is stopped while its rate is changed, then slowed down so much that it can be
    // stopped again in the middle of the download.
    app.engine.stopService();
    app.engine.publisher().options.downloadRate = 10'000;
    app.engine.startService();
    startDownload("A Heavy Atlas");
    see("1 download in progress...");
    app.engine.stopService();
    see("Try Again");
    app.scheduler.advance(1s); // nobody has read it sooner
    answer("Close");
    EXPECT_FALSE(isMentioned("in progress"));

    // The service is still down, so the title, its pages and the new bookmark have to come from
    // this computer, also after the restart.
    open("The Living Planet");
    seePage("5");
    goToPage("12");
    bookmarkPage();
    app.restart();
    seeTitleOpen("The Living Planet");
    seePage("12");
    see("Remove Bookmark");

    // Lifts the limit, so that the download that was broken off can now run to its end.
    app.engine.publisher().options.downloadRate = 0;
    app.engine.startService();
    downloadAndOpen("A Heavy Atlas");
    seeText("Welcome, reader.");
}

TEST_F(LibraryJourney, SearchesHerBooksReadsAHitAndGoesBackForATitleToBorrow)
{
    launchSignedIn();
    startDownload("The Living Planet");
    see("Book card for downloaded book: The Living Planet");
    choose(Command::Find);
    type("Library Search", "economy");
    pressKey(Qt::Key_Return);
    see("Content results in downloaded Titles");
    click(findNamed("Open book", findNamed<QAbstractScrollArea>("Content results in downloaded Titles")));
    seeTitleOpen("The Living Planet");
    // The hit's page, not the first one, which shows that the book opened at the place found.
    seePage("iii");
    see("Content results");

    // The search typed in the book is carried over to the library, which finds a title that she
    // doesn't have yet.
    type("Search book", "bridges");
    pressKey(Qt::Key_Return);
    press("Go to Library");
    see("Title Results in Explore");
    see("Book card for How Bridges Stand");
}

TEST_F(LibraryJourney, TwoStudentsShareAComputerAndSeeNothingOfEachOther)
{
    launchSignedIn();
    // This code adds one title to Ada's library only, which is why she sees 5 titles at the end
    // and Ben 4.
    redeem("LOGIC-ONCE-2026");
    answer("OK");
    downloadAndOpen("The Living Planet");
    goToPage("8");
    bookmarkPage();
    choose(Command::ToggleFavorites);
    signOut();

    createAccount("Ben", "ben@example.org");
    EXPECT_FALSE(isMentioned("Ada") || isMentioned("ada@"));
    goToShelf("My Library");
    see("4 Titles");
    goToShelf("Favorites");
    EXPECT_FALSE(isMentioned("The Living Planet"));
    EXPECT_FALSE(app.stateOf(Command::CloseAll).enabled);
    downloadAndOpen("The Living Planet");
    // Ben starts at the beginning and not on page 8, where Ada stopped.
    seePage("i");
    goToPage("8");
    EXPECT_FALSE(isPageBookmarked());
    // Leaves Ben on a page other than Ada's, so that her return to page 8 can't be owed to his
    // position.
    goToPage("20");
    signOut();

    signIn("ada@example.org");
    seeTitleOpen("The Living Planet");
    seePage("8");
    see("Remove Bookmark");
    goToShelf("My Library");
    see("5 Titles");
    goToShelf("Favorites");
    see("Book card for downloaded book: The Living Planet");
}

} // namespace
