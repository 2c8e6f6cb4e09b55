/*
 * Drives the navigation bar by clicks, keys and pointer, and checks the page label, slider,
 * messages and keyboard focus that result. `open` builds a hosted title, puts the coordinator's
 * bar into its layout and keeps pointers to the page field and the slider, so a test calls it,
 * directly or through `openTides`, before it touches the bar. Messages come and go on a manual
 * clock that a test advances by hand. Moves by click or key run inside `title->move`, and the
 * label in the field then tells where they led.
 */
#include "core/support/AnalyticsRecorder.h"
#include "features/reader/navigation/BookNavBarCoordinator.h"
#include "features/reader/navigation/NavBarSlider.h"
#include "features/reader/navigation/NavBarViewController.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/popups/Popovers.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"
#include "ui/support/KeyboardAccess.h"

#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QTest>

#include <gtest/gtest.h>

namespace {

const QString bookmarkTip = "Access a list of your bookmarks at anytime in the workbook.";

class NavBarTest : public testing::Test
{
protected:
    void open(const BookPtr& book, Qt::LayoutDirection direction = Qt::LeftToRight)
    {
        // The clock is made by the first call alone, so time runs on through a second `open`. The
        // argument is evaluated earlier, so the first title is added before the clock exists.
        if (!clock)
            clock.emplace();
        // The old coordinator was built on the old title's host, so it has to go before `emplace`
        // destroys that title.
        coordinator.reset();
        title.emplace(book);
        coordinator.emplace(title->host);
        bar = coordinator->navBarVC();
        title->layout()->addWidget(bar);
        title->setLayoutDirection(direction);
        title->model.navigation.errorMessages.subscribe(bar,
                                                        [this](const QString& error) { errors << error; });
        title->showFirstPage();
        field = bar->findChild<QLineEdit*>();
        slider = findNamed<NavBarSlider>("Book location slider");
        EXPECT_FALSE(slider->isEnabled());
        clock->advance(2s);
    }

    void openTides(Qt::LayoutDirection direction = Qt::LeftToRight)
    {
        open(engine.addDownloadedTitle("tides", tallPagedTitle()), direction);
    }

    /// These two give the label that the field shows afterwards.
    QString moveByClick(const QString& name)
    {
        title->move([&] { click(name); });
        return field->text();
    }

    QString moveByKey(Qt::Key key)
    {
        title->move([&] { pressKey(key); });
        return field->text();
    }

    // Replaces the label in the field without entering it: no Return is pressed, so the page stays
    // where it is.
    void type(const QString& text)
    {
        field->setFocus();
        field->selectAll();
        QTest::keyClicks(field, text);
    }

    // `buttons` is what is held down during the move: none for pointing, the left one for
    // dragging. The event goes straight to the slider, so the real cursor plays no part.
    void pointAt(const QPoint& point, Qt::MouseButtons buttons = {})
    {
        QMouseEvent move(QEvent::MouseMove, point, slider->mapToGlobal(point), Qt::NoButton, buttons, {});
        QApplication::sendEvent(slider, &move);
    }

    qsizetype bookmarkCount() const { return title->view.book()->userBookmarks().tokens().size(); }

    TestEngine engine;
    AnalyticsRecorder analytics;
    std::optional<ManualScheduler> clock;
    std::optional<HostedTitle> title;
    std::optional<BookNavBarCoordinator> coordinator;
    NavBarViewController* bar = nullptr;
    QLineEdit* field = nullptr;
    NavBarSlider* slider = nullptr;
    QStringList errors;
};

TEST_F(NavBarTest, ADeadLinkIsSeenToLeadNowhere)
{
    openTides();
    static_cast<LXBookReaderDelegate&>(title->model.bookReaderDelegate).foundDeadLink();
    EXPECT_TRUE(isShowing("What this link leads to is missing from the title."));
}

TEST_F(NavBarTest, ThatPagesHadToBeRepairedIsSaidOnce)
{
    const QString notice = "This page has an XML error and was repaired.";
    // Neither paragraph is closed, so both documents need repair and turning to the second gives
    // the notice a fresh cause to appear.
    open(engine.addDownloadedTitle(
        "faulty", EpubBuilder().document("a.xhtml", "<p>One").document("b.xhtml", "<p>Two")));
    EXPECT_TRUE(isShowing(notice));
    clock->advance(6s);
    EXPECT_FALSE(isShowing(notice));
    title->move([] { click("Next Page"); });
    clock->advance(2s);
    EXPECT_FALSE(isShowing(notice));
}

TEST_F(NavBarTest, ShowsThePageAndGoesToOneThatIsTyped)
{
    openTides();
    EXPECT_EQ(findNamed<QLineEdit>("Page i")->text(), "i");
    EXPECT_EQ(findNamed<QLabel>("Last page")->text(), "5");

    type("3");
    EXPECT_EQ(moveByKey(Qt::Key_Return), "3");
    EXPECT_EQ(title->pageLabel(), "3");
    EXPECT_TRUE(title->view.isAncestorOf(QApplication::focusWidget())) << "where the keys turn pages";
    saveSnapshots(*title, "navbar");

    // An unknown label leaves the reader on page 3, with the field back at 3 and still focused.
    // The message is gone once a valid page is entered.
    type("VI");
    pressKey(Qt::Key_Return);
    EXPECT_EQ(focusedName(), "Page 3");
    EXPECT_EQ(errors, QStringList("Page VI doesn't exist in this title, please try another page."));
    EXPECT_TRUE(isShowing(errors.first()));
    EXPECT_EQ(field->text(), "3");
    type("2");
    EXPECT_EQ(moveByKey(Qt::Key_Return), "2");
    EXPECT_FALSE(isShowing(errors.first()));

    // Text that is not entered yet survives a page change from elsewhere; Escape drops it and
    // shows the page now in view.
    type("4");
    title->goToPage("5");
    EXPECT_EQ(field->text(), "4");
    pressKey(Qt::Key_Escape);
    EXPECT_EQ(field->text(), "5");
}

TEST_F(NavBarTest, ScrolledTextStepsByPageLabelFromEndToEnd)
{
    openTides();
    EXPECT_FALSE(findNamed("Previous Page")->isEnabled());
    EXPECT_EQ(moveByClick("Next Page"), "ii");
    EXPECT_EQ(moveByClick("Previous Page"), "i");
    findNamed("Add Bookmark")->setFocus();
    EXPECT_EQ(moveByKey(Qt::Key_Right), "ii");
    EXPECT_EQ(moveByKey(Qt::Key_Left), "i");

    title->goToPage("1");
    EXPECT_EQ(moveByClick("Next Page"), "2");
    EXPECT_EQ(moveByClick("Next Page"), "3"); // past the section inside page 2
    // With `true` the step goes by chapter and lands in the Appendix. The label steps before it
    // record nothing, so this is the single `jump_next`.
    title->move([&] { bar->goToNextPage(true); });
    EXPECT_EQ(title->view.book()->chapterTitle(title->view.currentLocation()), "Appendix");
    EXPECT_EQ(analytics.sent(AnalyticsEvent::jump_next), (QList<QVariantMap>{{{"lxbid", "tides"}}}));

    title->goToPage("A-1");
    findNamed("Next Page")->setFocus();
    KeyboardAccess::shared().enabled.set(true); // as after Tab
    EXPECT_EQ(moveByKey(Qt::Key_Space), "A-2");
    // A-2 is the last label, so the button that has the focus is disabled; the focus passes to the
    // slider instead of being lost.
    EXPECT_FALSE(findNamed("Next Page")->isEnabled());
    EXPECT_EQ(focusedName(), "Book location slider");
}

TEST_F(NavBarTest, WhoReadsByKeysIsStillInThePageAtTheBeginning)
{
    openTides();
    KeyboardAccess::shared().enabled.set(true);
    title->goToPage("2");
    title->view.setFocus();
    title->move([&] { bar->goHome(); });
    clock->advance(2s);
    EXPECT_TRUE(title->view.isAncestorOf(QApplication::focusWidget()));
}

TEST_F(NavBarTest, StepsInQuickSuccessionAllCount)
{
    openTides();
    title->goToPage("1");
    // The three calls run in one move, so each must count from the destination of the one before:
    // 1, 2, 3, 4. Counting from the page still in view would end at 2.
    title->move([&] {
        for (int step = 0; step < 3; ++step)
            bar->goToNextPage();
    });
    EXPECT_EQ(field->text(), "4");
}

TEST_F(NavBarTest, PaginatedTextAndPdfTurnPagesUnlessTheyScroll)
{
    const BookPtr pdf = engine.addDownloadedPdf("notes");
    openTides();
    title->model.settings.setPaginated(true);
    moveByClick("Next Page");
    EXPECT_EQ(analytics.sent(AnalyticsEvent::jump_next).size(), 1);

    open(pdf);
    EXPECT_EQ(moveByClick("Next Page"), "ii");
    // A page turn records `jump_next`, while a step by label under continuous scrolling does not,
    // so the two clicks on the PDF add one event.
    title->model.settings.applyContinuousScrolling(true);
    EXPECT_EQ(moveByClick("Next Page"), "1");
    EXPECT_EQ(analytics.sent(AnalyticsEvent::jump_next).size(), 2);
}

TEST_F(NavBarTest, TheLastChapterHasANextPageOnlyWhileItIsPaginated)
{
    open(engine.addDownloadedTitle("essays", unlabelledTitle()));
    title->move([this] { slider->jump(slider->maximum()); });
    const QWidget* next = findNamed("Next Page");
    // Scrolled, the last chapter has nothing after it; paginated, it has further pages. The second
    // `false` checks that the button is disabled again, and the wait allows for a layout that
    // finishes later.
    for (const bool paginated : {false, true, false}) {
        title->model.settings.setPaginated(paginated);
        EXPECT_TRUE(waitUntil([&] { return next->isEnabled() == paginated; })) << paginated;
    }
}

TEST_F(NavBarTest, TheWayBackFromAJumpLastsUntilTheNextPage)
{
    // A step to the neighbouring page offers no way back, a jump does. The button then swaps the
    // two ends, from 4 to ii and from ii to 4, until a step to the next page ends it.
    openTides();
    moveByClick("Next Page");
    EXPECT_FALSE(isShowing("Back to Page"));
    const QRect sliderFrame = slider->geometry();

    title->goToPage("4");
    // Queued layout work has to run first, or the comparison would pass even if the new button
    // squeezed the slider.
    drainEvents();
    EXPECT_EQ(slider->geometry(), sliderFrame);
    EXPECT_EQ(findNamed("Back to Page")->toolTip(), "Back to previous page (Ctrl+J)");
    EXPECT_EQ(moveByClick("Back to Page"), "ii");
    EXPECT_EQ(moveByClick("Back to Page"), "4");

    moveByClick("Next Page");
    EXPECT_FALSE(isShowing("Back to Page"));
    EXPECT_FALSE(bar->canGoBackToPreviousPage());
}

TEST_F(NavBarTest, ADragNamesThePageAndGoesThereOnRelease)
{
    openTides();
    const QPoint middle = slider->rect().center();
    QTest::mousePress(slider, Qt::LeftButton, {}, slider->knobRect().center());
    // Page 3 is the fifth of the labels i, ii, 1 to 5, A-1 and A-2, so it lies in the middle and
    // has the value 4, counted from 0.
    pointAt(middle, Qt::LeftButton);
    EXPECT_TRUE(isShowing("Neap Tides | Page 3"));
    EXPECT_EQ(title->model.navigation.navigationDestination(), title->view.currentLocation());
    saveSnapshots(*title, "navbar-drag");

    // A move from elsewhere must not pull the knob away during a drag: the value stays at 4 and
    // the release still leads to page 3.
    title->goToPage("A-2");
    EXPECT_EQ(slider->value(), 4);

    title->move([&] { QTest::mouseRelease(slider, Qt::LeftButton, {}, middle); });
    EXPECT_EQ(field->text(), "3");
    EXPECT_EQ(analytics.sent(AnalyticsEvent::scrubber_change).size(), 1);
    EXPECT_EQ(QAccessible::queryAccessibleInterface(slider)->text(QAccessible::Value), "Neap Tides, 3");
}

TEST_F(NavBarTest, PointingAtTheKnobNamesThePageOnceForThreeSeconds)
{
    // The name is still there after 2.9 seconds and gone after 3. Pointing at the knob again
    // brings it back only once the pointer has been elsewhere on the slider, and leaving the
    // slider hides it at once.
    openTides();
    const QString text = "Preface | Page i";
    pointAt(slider->knobRect().center());
    clock->advance(2900ms);
    EXPECT_TRUE(isShowing(text));
    clock->advance(100ms);
    pointAt(slider->knobRect().center());
    EXPECT_FALSE(isShowing(text));

    pointAt(slider->rect().center());
    pointAt(slider->knobRect().center());
    EXPECT_TRUE(isShowing(text));
    hover(slider, false);
    EXPECT_FALSE(isShowing(text));
}

TEST_F(NavBarTest, KeysStepTheSliderOnePageInEitherDirectionOfLayout)
{
    const BookPtr book = engine.addDownloadedTitle("tides", tallPagedTitle());
    for (const auto direction : {Qt::LeftToRight, Qt::RightToLeft}) {
        open(book, direction);
        const Qt::Key onward = direction == Qt::LeftToRight ? Qt::Key_Right : Qt::Key_Left;
        const Qt::Key back = direction == Qt::LeftToRight ? Qt::Key_Left : Qt::Key_Right;
        const auto contents = await(book->loadTableOfContents()).value();
        // The first section starts partway through page 2. From there one key onward must give 3
        // and one back 2, so the section is no stop of its own.
        const auto insidePageTwo =
            contents.getBookLocation(contents.tokensForLevel(LXTableOfContentsKindEnum::Section).first());
        title->move([&] { title->view.navigate(*insidePageTwo); });

        slider->setFocus();
        EXPECT_EQ(moveByKey(onward), "3");
        EXPECT_EQ(moveByKey(back), "2");
        // Page 2 comes before page 3, which lies in the middle, so the knob is in the left half
        // when the layout runs left to right and in the right half otherwise.
        EXPECT_EQ(slider->knobRect().x() < slider->width() / 2, direction == Qt::LeftToRight);
        saveSnapshots(*title, "navbar-keys");
        EXPECT_EQ(moveByKey(Qt::Key_End), "A-2");

        EXPECT_TRUE(bar->canGoHome());
        title->move([&] { bar->goHome(); });
        EXPECT_EQ(field->text(), "i");
        EXPECT_FALSE(bar->canGoHome());
    }
}

TEST_F(NavBarTest, PageDownGoesOnAndADragLeavesTheKeyboardInThePage)
{
    openTides();
    slider->setFocus();
    EXPECT_EQ(moveByKey(Qt::Key_PageDown), "ii");
    EXPECT_EQ(moveByKey(Qt::Key_PageUp), "i");

    title->move([&] { QTest::mouseClick(slider, Qt::LeftButton); });
    clock->advance(2s);
    EXPECT_TRUE(title->view.isAncestorOf(QApplication::focusWidget()));
}

TEST_F(NavBarTest, TheBeginningLiesBeforeTheFirstEntryAndTheEndAfterTheLast)
{
    const QByteArray page = "<html><body><p>Unlisted</p></body></html>";
    open(engine.addDownloadedTitle(
        "essay",
        EpubBuilder().document("a.xhtml", page).chapter("Only", "<p>Listed</p>").document("z.xhtml", page)));
    // Two steps lead from the unlisted a.xhtml through the listed chapter to the unlisted z.xhtml.
    // The check against 0 matters because in an empty range the value would equal the maximum
    // anyway.
    for (int turn = 0; turn < 2; ++turn)
        moveByClick("Next Page");
    EXPECT_GT(slider->value(), 0);
    EXPECT_EQ(slider->value(), slider->maximum());

    // Home is the first document of the spine, index 0, and not the first entry of the contents,
    // which is the second document.
    title->move([&] { bar->goHome(); });
    EXPECT_EQ(title->view.currentLocation().cfi().spineIndex(), 0);
    EXPECT_FALSE(bar->canGoHome());
}

TEST_F(NavBarTest, ALabelThatComesTwiceLeadsToTheNumberedRun)
{
    open(engine.addDownloadedTitle("essay", titleWithNumberedCover()));
    title->move([&] { title->model.navigation.goToPage("1"); });
    EXPECT_EQ(title->view.currentLocation().cfi().spineIndex(), 2);
}

TEST_F(NavBarTest, TabRunsThroughTheBarInReadingOrder)
{
    openTides();
    // The jump comes first because it brings up the Back to Page button, the first stop after the
    // toggle.
    title->goToPage("3");
    findNamed("Add Bookmark")->setFocus();
    for (const char* name :
         {"Back to Page", "Book location slider", "Previous Page", "Page 3", "Next Page"}) {
        pressKey(Qt::Key_Tab);
        EXPECT_EQ(focusedName(), name);
    }
}

TEST_F(NavBarTest, ABookmarkThatCannotBeStoredSaysSo)
{
    openTides();
    // With `query_only` on, SQLite refuses writes on the connection but still reads, so the title
    // keeps working while storing fails.
    engine.session().context().store->read(
        [](sqlite::Database& database) { database.execute("PRAGMA query_only = ON"); });
    click("Add Bookmark");
    EXPECT_TRUE(isShowing("The bookmark could not be saved."));
    EXPECT_FALSE(isShowing("Remove Bookmark"));
}

TEST_F(NavBarTest, ABookmarkThatCannotBeRemovedSaysSo)
{
    openTides();
    // Stored before the database refuses writes, so it is the removal that fails, and the toggle
    // must go on offering it.
    click("Add Bookmark");
    engine.session().context().store->read(
        [](sqlite::Database& database) { database.execute("PRAGMA query_only = ON"); });
    click("Remove Bookmark");
    EXPECT_TRUE(isShowing("The bookmark could not be removed."));
    EXPECT_TRUE(isShowing("Remove Bookmark"));
}

TEST_F(NavBarTest, TheToggleFollowsTheBookmarkOfThePageInView)
{
    openTides();
    click("Add Bookmark");
    title->goToPage("2");
    EXPECT_TRUE(isShowing("Add Bookmark"));

    type("i"); // not entered, so it names no page
    const AnnouncementRecorder announced;
    click("Add Bookmark");
    EXPECT_EQ(bookmarkCount(), 2);
    EXPECT_TRUE(announced.messages.contains("Bookmarked page 2"));

    // A click would now remove the bookmark, so a direct call is what tries a duplicate. The final
    // count of 1 shows that none was added.
    bar->addBookmark();
    EXPECT_TRUE(isShowing("Bookmark already exists."));
    saveSnapshots(*title, "navbar-bookmark");
    clock->advance(5s);
    EXPECT_FALSE(isShowing("Bookmark already exists."));

    click("Remove Bookmark");
    EXPECT_TRUE(isShowing("Add Bookmark"));
    title->goToPage("i");
    EXPECT_TRUE(isShowing("Remove Bookmark"));
    EXPECT_EQ(bookmarkCount(), 1);
}

TEST_F(NavBarTest, TheBookmarkTipShowsOncePerTitle)
{
    const BookPtr book = engine.addDownloadedTitle("tides");
    // The second pass opens the same book with a new bar, so that the tip was shown must be
    // remembered outside the bar.
    for (const bool isFirstTime : {true, false}) {
        open(book);
        bar->setWorkbookButton(findNamed("Next Page"));
        click("Add Bookmark");
        EXPECT_EQ(isShowing(bookmarkTip), isFirstTime);
        if (isFirstTime)
            saveSnapshots(*title, "navbar-tip");
        click("Remove Bookmark");
        EXPECT_FALSE(isShowing(bookmarkTip));
    }
}

TEST_F(NavBarTest, TheBookmarkTipWaitsForAnotherToGo)
{
    open(engine.addDownloadedTitle("tides"));
    bar->setWorkbookButton(findNamed("Next Page"));
    auto* other =
        new Popovers(new QLabel("Another tip"), {.style = PopoversStyle::AppDefined, .sourceView = bar});
    other->show();
    click("Add Bookmark");
    clock->advance(10s);
    EXPECT_FALSE(isShowing(bookmarkTip));
    other->closePopup();
    clock->advance(1s);
    EXPECT_TRUE(isShowing(bookmarkTip));
}

TEST_F(NavBarTest, ATitleWithoutLabelsHasNoFieldAndBookmarksEachPlace)
{
    open(engine.addDownloadedTitle("essays", unlabelledTitle()));
    EXPECT_FALSE(field->isVisible());
    EXPECT_FALSE(isShowing("Last page"));
    coordinator->showGoToPage();
    clock->advance(1s);
    ASSERT_TRUE(waitUntil([] { return isShowing("This title has no page numbers."); }));
    EXPECT_EQ(focusedName(), "OK") << "or the number would go into an open note";
    pressKey(Qt::Key_Return);
    clock->advance(1s);

    click("Add Bookmark");
    moveByClick("Next Page");
    EXPECT_EQ(slider->accessibleDescription(), "Two");
    click("Add Bookmark");
    EXPECT_EQ(bookmarkCount(), 2);
}

TEST_F(NavBarTest, WithoutLabelsThePageInSightHasTheBookmarksThatLieInIt)
{
    const BookPtr book = engine.addDownloadedTitle("essays", unlabelledTitle());
    const auto paragraph = [&](int number) {
        // In a CFI child elements have even numbers and text has odd ones, so paragraph 4 is
        // reached by the steps 4, 8, 1, with an offset of 4 characters into its text.
        return LXBookLocation(book->id(), formats::Cfi(0, {4, 2 * number, 1}, 4));
    };
    book->addUserBookmark(paragraph(4));
    open(book);
    const auto shows = [](const char* name) { return waitUntil([=] { return isShowing(name); }); };
    // From paragraph 29 the bookmark in paragraph 4 is out of sight; from paragraph 2 it is in
    // sight although it is not at the top.
    for (const bool paginated : {false, true}) {
        title->model.settings.setPaginated(paginated);
        title->move([&] { title->model.navigation.navigate(paragraph(29)); });
        EXPECT_TRUE(shows("Add Bookmark")) << paginated;
        title->move([&] { title->model.navigation.navigate(paragraph(2)); });
        EXPECT_TRUE(shows("Remove Bookmark")) << paginated;
    }

    // The loop left the title paginated. Two neighbouring pages now have a bookmark each, and
    // removing must affect just the one in view, so 1 of 2 remains.
    title->move([this] { title->view.nextPage(); });
    click("Add Bookmark");
    title->move([this] { title->view.previousPage(); });
    click("Remove Bookmark");
    EXPECT_TRUE(isShowing("Add Bookmark")) << "the other is at the top of the next page";
    EXPECT_EQ(bookmarkCount(), 1);
}

TEST_F(NavBarTest, ASideLoadedTitleHasNoBookmarkToggle)
{
    open(engine.sideLoad("own.epub"));
    EXPECT_FALSE(isShowing("Add Bookmark"));
    EXPECT_TRUE(isShowing("Page i"));
}

TEST_F(NavBarTest, TheSheetGoesToAPageUnlessItIsCancelled)
{
    openTides();
    const auto typeInSheet = [&](const QString& text) {
        coordinator->showGoToPage();
        clock->advance(1s);
        // The keys go to whatever has the focus, so the field must have it first. A failed ASSERT
        // leaves this lambda alone, and the test goes on.
        ASSERT_TRUE(waitUntil([] { return focusedName() == "Page Number"; }));
        QTest::keyClicks(QApplication::focusWidget(), text);
    };

    slider->setFocus();
    typeInSheet("5");
    // Asking for the sheet while it is open starts the entry afresh, so the result is 4 and not
    // 54.
    typeInSheet("4");
    saveSnapshots(*Sheet::attachedTo(bar), "go-to-page");
    EXPECT_EQ(moveByKey(Qt::Key_Return), "4");
    EXPECT_TRUE(title->view.isAncestorOf(title->focusWidget()));
    EXPECT_FALSE(isShowing("Page Number"));

    // The space is not trimmed, so this is no known label and the message has two spaces. The
    // cancelled x adds no error.
    typeInSheet(" 2");
    click("OK");
    typeInSheet("x");
    click("Cancel");
    EXPECT_EQ(errors, QStringList("Page  2 doesn't exist in this title, please try another page."));

    // The sheet must go with its coordinator, and the five seconds give work that is still
    // scheduled the chance to run.
    typeInSheet("1");
    coordinator.reset();
    clock->advance(5s);
    EXPECT_FALSE(isShowing("Page Number"));
}

} // namespace
