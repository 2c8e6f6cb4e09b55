/*
 * Follows a print job from the typed page range through the print dialog to the written file, and
 * compares the result with the allowance that the service keeps. Each test opens a title, enters a
 * range and lets the dialog print to a path, be refused or be cut short. The charge is read from
 * the service directly and not from the coordinator, so the two can be checked against each other.
 */
#include "features/reader/print/PrintCoordinator.h"

#include "features/reader/panels/support/HostedTitle.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/support/TestReader.h"
#include "publisher/support/HttpClient.h"
#include "ui/support/Driving.h"

#include <QComboBox>
#include <QDir>
#include <QLineEdit>
#include <QPdfDocument>
#include <QPdfSelection>
#include <QPrintDialog>
#include <QPrinter>
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

class PrintTest : public testing::Test
{
protected:
    // The new reader is built before the one it replaces is destroyed. printing belongs to the
    // reader and changes with it.
    void open(const BookPtr& title)
    {
        book = title;
        reader = std::make_unique<HostedTitle>(book);
        reader->showFirstPage();
        printing = &reader->add<PrintCoordinator>();
    }

    // Reuses the print page if it is already open, so several ranges can be tried one after
    // another in the same fields.
    void enterRange(const QString& from, const QString& to)
    {
        if (!isShowing("From page"))
            await(printing->showPrintPage(reader.get()));
        ASSERT_TRUE(waitUntil([] { return isShowing("From page"); }));
        findNamed<QLineEdit>("From page")->setText(from);
        findNamed<QLineEdit>("To page")->setText(to);
    }

    QPrintDialog* reachDialog(const QString& from, const QString& to)
    {
        enterRange(from, to);
        // Clicked twice in quick succession on purpose of the checks that follow: pages 3 to 5
        // must still cost 3, so the second click can't start another job.
        doubleClick(findNamed("Print…"));
        TestReader::require([&] { return reader->findChild<QPrintDialog*>(); }, "the print dialog");
        return reader->findChild<QPrintDialog*>();
    }

    void printTo(const QString& path, const QString& from, const QString& to)
    {
        QPrintDialog* dialog = reachDialog(from, to);
        dialog->printer()->setOutputFileName(path);
        // The qualified call goes past QPrintDialog's own accept and its handling of the dialog's
        // fields, so the file name set above stands.
        dialog->QDialog::accept();
    }

    /// Asks the service behind the program's back, which stands still meanwhile.
    int used() const { return service.get("/api/titles/" + book->id() + "/prints")["used"].toInt(-1); }

    // Declared before service, which takes its address and token from it, and so also destroyed
    // after it.
    TestEngine engine{{.samples = TestPublisher::Samples::Included}};
    const HttpClient service{engine.publisher().url(), engine.tokenFor()};
    QTemporaryDir folder;
    BookPtr book;
    std::unique_ptr<HostedTitle> reader;
    PrintCoordinator* printing = nullptr;
};

TEST_F(PrintTest, PagesOfTheSampleTextbookReachTheFileAndAreCharged)
{
    open(TestEngine::download(engine.book("living-planet")));
    const QString path = folder.filePath("pages.pdf");
    printTo(path, "3", "5");
    ASSERT_TRUE(waitUntil([] { return isShowing("The pages were saved as “pages.pdf”."); }));
    EXPECT_EQ(used(), 3);

    QPdfDocument printed;
    printed.load(path);
    QString text;
    for (int page = 0; page < printed.pageCount(); ++page)
        text += printed.getAllText(page).text();
    // The word can be found only if the page reached the file as text and not as a picture.
    EXPECT_THAT(text.toStdString(), HasSubstr("photosynthesis"));

    enterRange("6", "9");
    // The 3 printed pages leave 17, so the allowance was 20. The four pages just typed, 6 to 9,
    // aren't deducted before they are printed.
    EXPECT_TRUE(isShowing("17 pages left to print"));
    EXPECT_TRUE(isShowing("Pages 3–5"));
    saveSnapshots(*findNamed("Print…")->window(), "print");
}

TEST_F(PrintTest, OnlyAJobWithinTheAllowanceThatGetsPrintedCosts)
{
    open(engine.addDownloadedPdf("notes", {{"printLimit", 2}, {"title", "Notes 1/2: \"What?\""}}));
    // From, to and the expected reason. The second row shows that order goes by place in the
    // title: ii is in the front matter and so comes before 2.
    const QList<QStringList> refused{{"1", "3", "That is 3 pages, and you have 2 left."},
                                     {"2", "ii", "Page ii comes before page 2."},
                                     {"1", "99", "Page 99 doesn't exist in this title."}};
    for (const QStringList& range : refused) {
        enterRange(range[0], range[1]);
        EXPECT_TRUE(isShowing(range[2]));
        EXPECT_FALSE(findNamed("Print…")->isEnabled());
    }

    // Digits of other scripts, here a fullwidth 1 and an Arabic-Indic 2, count as 1 and 2, which
    // just fits the allowance of two pages.
    QPrintDialog* dialog = reachDialog("１", "۲");
    // The slash, colon, quotes and question mark can't all stand in a file name. Each run of them
    // becomes one space, and those at the end vanish.
    EXPECT_EQ(dialog->findChild<QLineEdit*>("filename")->text(), QDir::home().filePath("Notes 1 2 What.pdf"));
    EXPECT_TRUE(isShowing("Name: " + dialog->findChild<QComboBox*>("printers")->currentText()));
    dialog->reject();
    drainEvents();
    // The first path can't be opened because its folder is missing. The second is a Linux device
    // that opens but reports a full disk on writing, so the failure comes later.
    const QList<std::pair<QString, QString>> unwritable{
        {folder.filePath("missing/folder.pdf"), "The pages could not be printed."},
        {"/dev/full", "The file could not be written. Check that the disk has room."}};
    for (const auto& failure : unwritable) {
        printTo(failure.first, "1", "1");
        ASSERT_TRUE(waitUntil([&] { return isShowing(failure.second); }));
        doubleClick(findNamed("OK"));
        EXPECT_EQ(used(), 0);
    }
    EXPECT_EQ(printing->printTooltip(), "Printing Available");

    // Takes the whole allowance of two pages, which also proves that the cancelled and failed jobs
    // before it cost nothing.
    printTo(folder.filePath("pages.pdf"), "1", "2");
    ASSERT_TRUE(waitUntil([&] { return !printing->canPrint(); }));
    EXPECT_EQ(printing->printTooltip(), "Printing limit reached");
}

TEST_F(PrintTest, ARangeBeginsAtTheNumberedPageAndNotAtACoverWithItsNumber)
{
    open(engine.addDownloadedTitle("essay", titleWithNumberedCover()));
    enterRange("1", "2");
    // Starting at the cover would make the range longer than two pages.
    EXPECT_TRUE(isShowing("2 pages will be printed."));
}

TEST_F(PrintTest, AJobThatEndsInAnyOtherWayIsRefundedAndTakesItsNoticeAway)
{
    open(engine.addDownloadedPdf("notes", {{"printLimit", 2}}));
    printTo(folder.filePath("pages.pdf"), "1", "2");
    ASSERT_TRUE(isShowing("Preparing the pages for printing…"));
    // The pages are charged while the job is still being prepared. Closing the reader before that
    // would leave nothing to refund.
    ASSERT_TRUE(waitUntil([this] { return used() == 2; }));
    reader.reset();
    EXPECT_TRUE(waitUntil([] { return !isShowing("Preparing the pages for printing…"); }));
    EXPECT_TRUE(waitUntil([this] { return used() == 0; }));
}

TEST_F(PrintTest, OfflineOrWithoutAnAllowanceTheStudentIsToldWhy)
{
    // All titles are prepared while the service runs, since it stays stopped for the rest of the
    // test.
    const BookPtr forbidden = engine.addDownloadedPdf("closed", {{"printLimit", 0}});
    const BookPtr unlabelled = engine.addDownloadedTitle("unlabelled", unlabelledTitle());
    open(engine.addDownloadedPdf("open", {{"printLimit", 5}}));
    engine.stopService();
    await(printing->showPrintPage(reader.get()));
    EXPECT_TRUE(isShowing("You are offline"));

    open(forbidden);
    EXPECT_FALSE(printing->canPrint());
    CommandTable::stateOf(Command::PrintBook, reader.get()).explain();
    EXPECT_TRUE(isShowing("The publisher does not offer pages of this title for printing."));

    open(unlabelled);
    await(printing->showPrintPage(reader.get()));
    // The service is still stopped, yet the message names the missing page numbers: a reason in
    // the title itself comes before being offline.
    EXPECT_TRUE(isShowing("Pages are chosen by their printed numbers, and this title has none."));
}

} // namespace
