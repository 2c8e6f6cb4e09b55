/*
 * Tests what becomes of files and links passed to openFiles: the questions about existing names,
 * the wait for a sign-in, failed copies and links for the handler. The fixture turns each
 * filesImported signal into one line of text, and the tests take these lines in order with
 * nextReport. Files are built in a temporary folder, with a title that tells an old copy from a
 * new one.
 */
#include "app/windows/WindowManagerFixture.h"
#include "ui/sheets/Question.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class ImportTest : public WindowManagerFixture
{
protected:
    ImportTest()
    {
        QObject::connect(windows.get(), &WindowController::filesImported,
                         [this](const QStringList& newFiles, const QStringList& failed) {
                             // Imported names stand before the slash and failed ones after it:
                             // "c.epub b.epub / " has no failure, " / a.epub" no success.
                             reports << newFiles.join(' ') + " / " + failed.join(' ');
                         });
    }

    QUrl makeFile(const QString& name, const QString& title = "First")
    {
        EpubBuilder(title).chapter("One", "<p>Text</p>").write(downloads.filePath(name));
        return QUrl::fromLocalFile(downloads.filePath(name));
    }

    // Takes the report off the list, so each call sees the next one. An empty string means that
    // none came, as every report contains at least the slash.
    QString nextReport()
    {
        return waitUntil([this] { return !reports.isEmpty(); }) ? reports.takeFirst() : QString();
    }

    static bool isAsked(const QString& name)
    {
        const QString question = "File " + name + " already exists, do you want to overwrite it?";
        return waitUntil([&] { return isShowing(question); });
    }

    // A failed assertion leaves only this function, and the test goes on without the click.
    void answer(const QString& name, const QString& choice)
    {
        ASSERT_TRUE(isAsked(name));
        click(choice);
    }

    static QString titleOf(const QString& name)
    {
        const BookPtr book = PraxionLibraryService().getBookForPath(name);
        return book ? book->title() : QString();
    }

    QTemporaryDir downloads;
    QStringList reports;
};

TEST_F(ImportTest, AsksAboutEachExistingFileInTurn)
{
    signIn();
    windows->openFiles({makeFile("a.epub"), makeFile("b.epub")});
    EXPECT_EQ(nextReport(), "a.epub b.epub / ");

    const auto kept = std::make_shared<BookViewModel>(PraxionLibraryService().getBookForPath("a.epub"));
    const auto replaced = std::make_shared<BookViewModel>(PraxionLibraryService().getBookForPath("b.epub"));
    windows->openBook(kept);
    windows->openBook(replaced);
    // The refused a.epub is on neither side of the report. c.epub needs no question and comes
    // before b.epub, which had to wait for its answer. d.epub, from a later call, gets a report of
    // its own afterwards.
    windows->openFiles({makeFile("a.epub", "Second"), makeFile("b.epub", "Second"), makeFile("c.epub")});
    windows->openFiles({makeFile("d.epub")});
    answer("a.epub", "No");
    answer("b.epub", "Yes");
    EXPECT_EQ(nextReport(), "c.epub b.epub / ");
    EXPECT_EQ(nextReport(), "d.epub / ");
    EXPECT_EQ(titleOf("a.epub"), "First");
    EXPECT_EQ(titleOf("b.epub"), "Second");
    // Replacing a file closes its open reader, while a refusal leaves the reader alone.
    EXPECT_FALSE(readerEvents.contains("closed " + kept->bookid));
    EXPECT_TRUE(readerEvents.contains("closed " + replaced->bookid));
}

TEST_F(ImportTest, NamesAreTakenAsTheyAre)
{
    signIn();
    // Decoding the percent signs would turn the first name into a path that leads out of the
    // folder, and the last into "a b.epub". The list is in name order, as entryList returns it.
    const QStringList names{"..%2F..%2Fx.epub", "100%.epub", "a%20b.epub"};
    windows->openFiles({makeFile(names[0]), makeFile(names[1]), makeFile(names[2])});
    EXPECT_EQ(nextReport(), names.join(' ') + " / ");
    EXPECT_EQ(QDir(config.sideLoadedFolder).entryList(QDir::Files | QDir::Hidden), names);
}

TEST_F(ImportTest, AFailedOverwriteOrTheFileItselfLosesNothing)
{
    signIn();
    const QUrl source = makeFile("a.epub");
    windows->openFiles({source});
    // Takes the first report away, so that the next call does not return it for the overwrite.
    nextReport();

    // Source and target are the same file here. It must survive being replaced by itself.
    windows->openFiles({QUrl::fromLocalFile(config.sideLoadedFolder + "/a.epub")});
    answer("a.epub", "Yes");
    EXPECT_EQ(nextReport(), "a.epub / ");

    // With its source gone the agreed overwrite fails, and the copy in the library must still be
    // readable.
    QFile::remove(source.toLocalFile());
    windows->openFiles({source});
    answer("a.epub", "Yes");
    EXPECT_EQ(nextReport(), " / a.epub");
    EXPECT_EQ(titleOf("a.epub"), "First");
}

TEST_F(ImportTest, FilesWaitForTheSignInAndAreImportedOnce)
{
    // Two calls made before the sign-in end in a single report.
    windows->openFiles({makeFile("a.epub")});
    windows->openFiles({makeFile("b.epub")});
    signIn();
    EXPECT_EQ(nextReport(), "a.epub b.epub / ");

    // A sign-out also ends an import that is waiting for an answer.
    windows->openFiles({makeFile("a.epub")});
    ASSERT_TRUE(isAsked("a.epub"));
    windows->endLibrary();
    EXPECT_FALSE(isShowing("Yes"));
    // Without an account this file has to wait. After the next sign-in it is reported alone, so
    // the a.epub whose question was cut off is not taken up again.
    windows->openFiles({makeFile("c.epub")});
    drainEvents();
    EXPECT_THAT(reports, IsEmpty());
    signIn();
    EXPECT_EQ(nextReport(), "c.epub / ");
}

TEST_F(ImportTest, OnlyTheFirstLinkIsFollowed)
{
    QStringList followed;
    // Returns true for the program's own scheme only, which tells the caller whether the link was
    // dealt with. The address without a scheme does not get this far.
    windows->setLinkHandler([&](const QUrl& url) {
        followed << url.toString();
        return url.scheme() == "pellora";
    });
    windows->openFiles({QUrl("no-scheme"), QUrl("pellora://books/a"), QUrl("pellora://books/b")});
    EXPECT_THAT(followed, ElementsAre("pellora://books/a"));
    EXPECT_FALSE(isShowing("Book could not be imported"));

    // What the student is busy with comes first.
    askQuestion(libraryView, {.title = "Redeem Code", .question = "Which?", .trueChoice = "Redeem"});
    // The handler refuses this scheme, so a message is due. The test looks for it once the open
    // question is answered.
    windows->openFiles({QUrl("other://x")});
    click("Redeem");
    EXPECT_TRUE(waitUntil([] { return isShowing("Book could not be imported"); }));
}

} // namespace
