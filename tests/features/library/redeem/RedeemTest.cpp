/*
 * Drives the redeem sheet as a reader would, by typing codes, pressing buttons and reading the
 * report, with the engine or a replaced service answering. A typical test calls enter() to fill
 * the sheet, clicks Redeem, then calls reports() to wait for the message. What the library was
 * asked to do is read from the FakeLibrary's calls. The last test covers the tip about access
 * codes that come with a bundle.
 */
#include "clients/AppClient.h"
#include "clients/LibraryServiceClient.h"
#include "core/LogFiles.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/library/redeem/IncludesAccessCodeTip.h"
#include "features/library/redeem/RedeemCoordinator.h"
#include "praxion/PraxionError.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/popups/TipBar.h"
#include "ui/support/Driving.h"

#include <QLineEdit>
#include <QTemporaryDir>

namespace {

// Gives one kind of failure for each special code; any other code, such as "EMPTY", succeeds with
// no records. The co_return makes the whole function a coroutine, so the throws happen inside the
// task. The code is taken by value so that the coroutine keeps its own copy.
Task<QList<LXAssetRedemptionRecord>> misbehave(QString code)
{
    if (code == "ODD")
        throw std::runtime_error("odd");
    if (code == "CUT")
        throw PraxionError::taskFailed({}, PraxionError::Unreachable, "The service cannot be reached.");
    co_return {};
}

class RedeemTest : public testing::Test
{
protected:
    RedeemTest()
    {
        window.resize(800, 700);
        showAndActivate(window);
    }

    // Expects a sheet that opens with one row, so three codes need two clicks on the add button.
    // The rows are filled after all have been added, because a label includes the total: the first
    // row is "Code 1 of 1:" at first and "Code 1 of 3:" later.
    void enter(const QStringList& codes)
    {
        redeem.showRedeem();
        for (int row = 1; row < codes.size(); ++row)
            click("+ Add Multiple Codes");
        for (int row = 0; row < codes.size(); ++row)
            findNamed<QLineEdit>(QString("Code %1 of %2:").arg(row + 1).arg(codes.size()))
                ->setText(codes[row]);
    }

    // Moves scheduled time on until the report's OK button shows, then looks for the text. The
    // names are joined with a bar so that a match cannot run from one widget's name into the next.
    // Expected text is trimmed, so a closing line break in it does not matter.
    [[nodiscard]] bool reports(const QString& text)
    {
        return scheduler.advanceUntil([] { return isShowing("OK"); })
               && visibleNames().join('|').contains(text.trimmed());
    }

    TestEngine engine;
    ManualScheduler scheduler;
    // The library points at the model and the coordinator refers to the library, so these must be
    // declared in this order.
    LibraryViewModel_V2 model;
    FakeLibrary library{&model};
    QWidget window;
    RedeemCoordinator redeem{library};
};

} // namespace

TEST_F(RedeemTest, TheSheetGrowsToTenRowsAndRedeemsOnlyText)
{
    redeem.showRedeem();
    EXPECT_FALSE(findNamed("Redeem")->isEnabled());
    auto* first = findNamed<QLineEdit>("Code 1 of 1:");
    EXPECT_EQ(first->window()->focusWidget(), first);
    first->setText("A");
    EXPECT_TRUE(findNamed("Redeem")->isEnabled());

    // One row plus nine presses makes ten, the limit, at which the button disappears.
    for (int press = 0; press < 9; ++press)
        click("+ Add Multiple Codes");
    EXPECT_TRUE(isShowing("Code 10 of 10:"));
    EXPECT_FALSE(isShowing("+ Add Multiple Codes"));
    // Row 1 holds "A", which makes row 2 the first blank one.
    EXPECT_EQ(first->window()->focusWidget()->accessibleName(), "Code 2 of 10:");

    // The nine rows added are still blank, so clearing the first leaves nothing to redeem.
    first->clear();
    EXPECT_FALSE(findNamed("Redeem")->isEnabled());
}

TEST_F(RedeemTest, WhatWasTypedIsThereAgainAfterEscape)
{
    enter({"LONG-CODE", "SECOND"});
    pressKey(Qt::Key_Escape);
    redeem.showRedeem();
    EXPECT_EQ(findNamed<QLineEdit>("Code 1 of 2:")->text(), "LONG-CODE");
    EXPECT_EQ(findNamed<QLineEdit>("Code 2 of 2:")->text(), "SECOND");

    // The sheet is opened again while the two codes are still being redeemed, and it starts with a
    // single blank row. After the report the two failed codes come back ahead of the one typed
    // meanwhile, which makes 2 + 1 = 3 rows.
    click("Redeem");
    enter({"LATER"});
    click("Close");
    ASSERT_TRUE(reports("SECOND: Code is not valid"));
    click("OK");
    EXPECT_EQ(findNamed<QLineEdit>("Code 2 of 3:")->text(), "SECOND");
    EXPECT_EQ(findNamed<QLineEdit>("Code 3 of 3:")->text(), "LATER");

    click("Redeem");
    ASSERT_TRUE(reports("LATER: Code is not valid"));
    // Leaving the report with Escape instead of OK must keep the codes too.
    pressKey(Qt::Key_Escape);
    redeem.showRedeem();
    EXPECT_EQ(findNamed<QLineEdit>("Code 3 of 3:")->text(), "LATER");
}

TEST_F(RedeemTest, ReportsOnEachCodeInOrderAndRefreshesTheLibrary)
{
    engine.addTitle("logic", EpubBuilder::textbook(),
                    {{"access", "code"}, {"title", "Logic"}, {"authors", QJsonArray{"Ada Quill"}}});
    engine.setInCatalog("codes",
                        QJsonArray{QJsonObject{{"code", "ABCD1234"}, {"titles", QJsonArray{"logic"}}}});

    // Spaces and hyphens are dropped before redeeming, so the first entry matches ABCD1234 and the
    // last is reported as NOSUCH. The blank row gets no line in the report.
    enter({"ABCD - 1234", "", "NO-SUCH"});
    click("Redeem");
    EXPECT_TRUE(
        reports("You've redeemed:\n    Logic - Ada Quill\nNOSUCH: Code is not valid or has been redeemed\n"));
    // One refresh covers the whole batch, however many codes it had.
    EXPECT_EQ(library.calls, QStringList{"refreshLibrary"});
    EXPECT_TRUE(library.awaitBook("logic"));

    click("OK");
    // The redeemed code and the blank row are gone. The failed code returns as it was typed,
    // hyphen included.
    EXPECT_EQ(findNamed<QLineEdit>("Code 1 of 1:")->text(), "NO-SUCH") << "to be corrected";
}

TEST_F(RedeemTest, AGoodCodeAfterTooManyBadOnesIsNotCalledBad)
{
    // Five refusals use up the attempts. The fifth is still reported as a bad code, while the
    // sixth is told to wait, since the service did not judge it.
    enter({"BAD1", "BAD2", "BAD3", "BAD4", "BAD5", "GOOD"});
    click("Redeem");
    EXPECT_TRUE(reports("BAD5: Code is not valid or has been redeemed\n"
                        "GOOD: There have been too many attempts. Wait a little, then try again.\n"));
}

TEST_F(RedeemTest, EveryKindOfFailureGetsItsLine)
{
    DependencyOverride<LibraryServiceClient> service;
    // An unexpected exception and an empty result share the general line, while an error from the
    // service shows its own description.
    service->redeemCode = misbehave;
    enter({"ODD", "EMPTY", "CUT"});
    click("Redeem");
    EXPECT_TRUE(reports("ODD: Code is not valid or has been redeemed\n"
                        "EMPTY: Code is not valid or has been redeemed\n"
                        "CUT: The service cannot be reached.\n"));
    // No code succeeded, so there is nothing new to fetch.
    EXPECT_TRUE(library.calls.isEmpty());
}

TEST_F(RedeemTest, ACodeThatMayStillBeGoodStaysOutOfTheLog)
{
    const QTemporaryDir folder;
    // Must exist before the codes are redeemed, so that the steps are written to this folder.
    const LogFiles log(folder.path());
    DependencyOverride<LibraryServiceClient> service;
    service->redeemCode = misbehave;
    enter({"CUT"});
    click("Redeem");
    ASSERT_TRUE(reports("CUT: The service cannot be reached."));
    click("OK");

    QFile trail(folder.filePath("trail.log"));
    ASSERT_TRUE(trail.open(QFile::ReadOnly));
    const std::string written = trail.readAll().toStdString();
    // Shows that the log did record the session. Without this, an empty file would satisfy the
    // next check.
    EXPECT_THAT(written, testing::HasSubstr("handling ok"));
    EXPECT_THAT(written, testing::Not(testing::HasSubstr("CUT")));
}

TEST_F(RedeemTest, OfflineTheSheetKeepsItsCodes)
{
    engine.stopService();
    enter({"ABCD"});
    click("Redeem");
    ASSERT_TRUE(reports("You need to be online to redeem codes. Please connect to a network and try again"));
    click("OK");
    // The code was never tried, so it has to be there for another attempt once the reader is
    // online.
    EXPECT_EQ(findNamed<QLineEdit>("Code 1 of 1:")->text(), "ABCD");
}

TEST_F(RedeemTest, ABundleMentionsItsCodeUntilToldNotTo)
{
    QList<QUrl> opened;
    DependencyOverride<AppClient> browser;
    browser->openExternalBrowser = [&](const QUrl& url) { opened << url; };
    for (const char* id : {"bundle", "other"})
        engine.addTitle(id, EpubBuilder::textbook(), {{"kind", "Online Resource Bundle"}});
    engine.addTitle("plain");
    TipBar bar(&window);
    bar.resize(window.size());
    bar.show();
    // Moves scheduled time on until the task for the tip has finished, then checks the screen, so
    // a tip that is not wanted gives false instead of a wait without end.
    const auto isMentionedFor = [&](const char* id) {
        const auto telling = showIncludesAccessCodeTip(&window, library.awaitBook(id));
        EXPECT_TRUE(scheduler.advanceUntil([&] { return !telling.isRunning(); }));
        return isShowing("Includes Access Code");
    };

    EXPECT_FALSE(isMentionedFor("plain"));
    ASSERT_TRUE(isMentionedFor("bundle"));
    click("How to Find My Access Code");
    EXPECT_TRUE(waitUntil([&] { return !opened.isEmpty(); }));

    // Following the link to the help page does not count as a refusal, so the tip comes back.
    ASSERT_TRUE(isMentionedFor("bundle"));
    click("Don't show this again");
    // The refusal is kept for one title: the other bundle still shows its tip.
    EXPECT_FALSE(isMentionedFor("bundle"));
    EXPECT_TRUE(isMentionedFor("other"));
}
