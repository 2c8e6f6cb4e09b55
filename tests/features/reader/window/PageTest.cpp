/*
 * Exercises an open book the way a user does, by keys, clicks and commands, and checks page,
 * focus, text settings and messages. Input goes in through the window or straight into the view
 * model, and results are read from the view, the visible names or the recorded calls. Since many
 * effects arrive through the event loop, steps that depend on an earlier one wait for it first.
 * Several tests run an EPUB and a PDF in turn, because the two differ in zoom and text size.
 */
#include "features/reader/selection/HighlightCreations.h"
#include "features/reader/window/ReaderFixture.h"
#include "features/reader/window/ReaderScreen.h"
#include "platform/Appearance.h"

#include <QApplication>
#include <QLineEdit>
#include <QScopeGuard>

namespace {

using Mode = LXBookContentModeEnum;

class ReaderPageTest : public ReaderFixture
{
protected:
    /// The buttons over the page; the navigation bar has two of the same names.
    QWidget* pageButton(const QString& name) const
    {
        // The search is limited to the parent of the view. value(0) yields null when nothing
        // matches, so callers can use the result as a condition.
        return widgetsNamed(name, view().parentWidget()).value(0);
    }
};

TEST_F(ReaderPageTest, ClosedInTheMiddleOfAJumpItReopensWhereTheJumpLed)
{
    const BookViewModelPtr book = addTitle();
    open(book);
    // Goes to the model directly and does not wait, so the book is opened again while the jump is
    // still under way. The target, page 4, has to be what was stored, not the page being left.
    model().navigation.goToPage("4");
    open(book);
    EXPECT_EQ(pageLabel(), "4");
}

TEST_F(ReaderPageTest, AfterANoteTheBookmarkAndTheCitationAreForThePageInFront)
{
    const auto bookmarked = [this] {
        const LXBookmarkCollection bookmarks = view().book()->userBookmarks();
        QStringList labels;
        for (const LXBookmarkToken token : bookmarks.tokens())
            labels << view().book()->pageLabel(bookmarks.getBookLocation(token));
        return labels;
    };
    for (const BookViewModelPtr& book : {addTitle(), addPdf()}) {
        open(book);
        model().settings.applyContinuousScrolling(true);
        goToPage("1");
        view().setFocus();
        pressKey(Qt::Key_A, Qt::ControlModifier);
        ASSERT_TRUE(waitUntil([this] { return !view().getSelectionText().isEmpty(); }));
        view().highlightSelectedText(HighlightCreations::noteContext, true); // as "Add Note" does
        // The first key types the note's text, a, and Return finishes it; the assertion below
        // reads that text back from the first highlight.
        for (const Qt::Key key : {Qt::Key_A, Qt::Key_Return})
            pressKey(key);
        ASSERT_EQ(view().book()->highlights().getNoteText(view().book()->highlights().tokens().at(0)), "a");

        perform(Command::CreateBookmark);
        goToPage("3");
        view().setFocus();
        // Page 1 is bookmarked by now but page 3 is not, so an offer to remove one here would mean
        // that the command still looked at the page of the note.
        EXPECT_FALSE(isShowing("Remove Bookmark"));
        perform(Command::CreateBookmark);
        EXPECT_EQ(bookmarked(), (QStringList{"1", "3"}));
        EXPECT_TRUE(isShowing("Remove Bookmark"));

        pressKey(Qt::Key_C, Qt::ControlModifier);
        perform(Command::ShowCopyURL);
        // The note was made from page 1, yet the citation has to name page 3, the page in front.
        EXPECT_TRUE(waitUntil([] { return !visibleNames().filter("at page 3.").isEmpty(); }));
        click("Cancel");
    }
}

TEST_F(ReaderPageTest, OffersTheNeighbouringChapterAtEitherEndOfScrolledText)
{
    open(addTitle("tides", EpubBuilder("Tides")
                               .chapter("Short", "<p>Brief.</p>")
                               .chapter("Long", QString("<p>Text.</p>").repeated(200))
                               .chapter("Last", "<p>Brief.</p>")));
    // The first chapter is brief, so its end is in sight at once and there is nothing before it:
    // only the next one is offered. The second has 200 paragraphs, so at its top the offer is
    // reversed.
    ASSERT_TRUE(waitUntil([&] { return pageButton("Next Page"); }));
    EXPECT_FALSE(pageButton("Previous Page"));
    EXPECT_EQ(pageButton("Next Page")->size(), QSize(157, 28));
    hover(pageButton("Next Page"));
    EXPECT_EQ(pageButton("Next Page")->size(), QSize(161, 32));

    move([&] { click(pageButton("Next Page")); });
    EXPECT_EQ(view().book()->chapterTitle(view().currentLocation()), "Long");
    EXPECT_TRUE(waitUntil([&] { return pageButton("Previous Page") && !pageButton("Next Page"); }));

    model().settings.setPaginated(true);
    EXPECT_TRUE(waitUntil([&] { return !pageButton("Previous Page"); }));
}

TEST_F(ReaderPageTest, AfterAClickTheKeysTurnPagesUnlessTheControlTakesText)
{
    open(addTitle());
    // Focus can be on no widget for a moment while it moves, so null is ruled out before the
    // predicate sees it.
    const auto awaitFocus = [](const std::function<bool(QWidget*)>& isRight) {
        return waitUntil([&] { return QApplication::focusWidget() && isRight(QApplication::focusWidget()); });
    };
    const auto isPage = [this](QWidget* focused) { return view().isAncestorOf(focused); };
    const auto isField = [](QWidget* focused) { return qobject_cast<QLineEdit*>(focused) != nullptr; };

    click("Page i");
    ASSERT_TRUE(awaitFocus(isField));
    click("Next Page");
    EXPECT_TRUE(awaitFocus(isPage)) << "from the field";
    ASSERT_TRUE(waitUntil([] { return isShowing("Page ii"); }));
    click("Page ii");
    pressKey(Qt::Key_3);
    pressKey(Qt::Key_Return);
    EXPECT_TRUE(awaitFocus(isPage)) << "once the page is typed";
    click("Open Search Book Panel");
    EXPECT_TRUE(awaitFocus(isField));
    click("Close Search Panel");
    EXPECT_TRUE(awaitFocus(isPage)) << "from a panel that closed";
    click("Appendix");
    EXPECT_TRUE(awaitFocus(isPage)) << "from a row";

    click("More Options");
    click("Help");
    click("Reader Overview");
    ASSERT_TRUE(waitUntil([] { return isShowing("Got It"); }));
    showAndActivate(*view().window()); // as a window manager does when a sheet closes
    drainEvents();
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing("Got It")) << "the overview lies over the page, and keeps the keys";
}

TEST_F(ReaderPageTest, ArrowsAndCommandsMoveAndAWrongPageIsReported)
{
    open(addTitle());
    EXPECT_FALSE(state(Command::BookHome).enabled);
    reader->findChild<ReaderScreen*>()->setFocus(); // as the overview does when it closes
    move([] { pressKey(Qt::Key_Right); });
    EXPECT_EQ(pageLabel(), "ii");
    // Labels are not a plain count: the front matter runs i, ii, and the page after ii is labelled
    // 1.
    move([&] { perform(Command::NextPage); });
    EXPECT_EQ(pageLabel(), "1");
    move([&] { perform(Command::BookHome); });
    EXPECT_EQ(pageLabel(), "i");

    model().navigation.goToPage("XII");
    EXPECT_TRUE(isShowing("Page XII doesn't exist in this title, please try another page."));
}

TEST_F(ReaderPageTest, TellsOfASlowOrFailedPageAndStaysOpen)
{
    const auto book = addPdf();
    ManualScheduler clock;
    open(book);
    BookReaderDelegate& events = model().bookReaderDelegate;
    events.didStartLoadingPage.send();
    clock.advance(999ms);
    EXPECT_FALSE(isShowing("Please Wait..."));
    // 999 ms and 501 ms make 1.5 seconds, which is the page_speed reported below. The last event
    // is taken because opening the book has already sent one of its own.
    clock.advance(501ms);
    EXPECT_TRUE(isShowing("Please Wait..."));
    events.didFinishLoadingPage.send();
    EXPECT_FALSE(isShowing("Please Wait..."));
    EXPECT_EQ(analytics.sent(AnalyticsEvent::page_load_avg_speed).last(),
              (QVariantMap{{"page_speed", "1.5"}, {"lxbid", "notes"}}));

    events.pageLoadFailedSubject.send({view().currentLocation(), "broken"});
    drainEvents();
    EXPECT_TRUE(isShowing("Page i failed to load"));
    // Unlike a failed opening, a failed page leaves the window open.
    EXPECT_TRUE(windows.closedIds.isEmpty());
}

TEST_F(ReaderPageTest, TextGoesNightWithTheProgramUnlessToldNotTo)
{
    const auto prefer = [](auto preference) { Appearance::shared().setPreference(preference); };
    // The appearance is shared by the whole process, so it is put back even if the test leaves
    // early; otherwise later tests would start in the dark.
    const auto restore = qScopeGuard([&] { prefer(Appearance::Preference::System); });
    open(addTitle());
    prefer(Appearance::Preference::Dark);
    EXPECT_EQ(view().contentControls()->getMode(), Mode::Night);
    prefer(Appearance::Preference::Light);
    EXPECT_EQ(view().contentControls()->getMode(), Mode::Day);

    // Once the title no longer follows the program, a mode chosen by hand survives the change to
    // dark, and the book need not be reopened for that.
    BookState("tides").setFollowDisplayForBackgroundColor(false);
    model().settings.applyContentMode(Mode::Sepia);
    prefer(Appearance::Preference::Dark);
    EXPECT_EQ(view().contentControls()->getMode(), Mode::Sepia);
}

TEST_F(ReaderPageTest, TextGrowsToItsLimitAndAPdfKeepsItsZoom)
{
    open(addTitle());
    EXPECT_EQ(state(Command::IncreaseTextSizeOrZoom).title, "Increase text size");
    // Seven steps lead from size 4 to 11, where the command is disabled; one step back gives the
    // 10 checked below.
    for (int size = 4; size < 11; ++size)
        perform(Command::IncreaseTextSizeOrZoom);
    EXPECT_FALSE(state(Command::IncreaseTextSizeOrZoom).enabled);
    perform(Command::DecreaseTextSizeOrZoom);
    EXPECT_EQ(view().textSize(), 10);

    const auto pdf = addPdf();
    open(pdf);
    EXPECT_TRUE(view().isFitToHeight());
    EXPECT_EQ(state(Command::IncreaseTextSizeOrZoom).title, "Make page larger");
    // One step adds 0.375 to the scale. It is read before the command, and the book is reopened
    // before comparing, so the test covers the stored zoom as well as the step.
    const double larger = view().scale() + 0.375;
    perform(Command::IncreaseTextSizeOrZoom);
    open(pdf);
    EXPECT_NEAR(view().scale(), larger, 0.001);
}

TEST_F(ReaderPageTest, ASideLoadedTitleLacksWhatNeedsAnAccount)
{
    const Command licensedOnly[] = {Command::CreateBookmark,          Command::ToggleFastHighlights,
                                    Command::ShowCitations,           Command::ShowCopyURL,
                                    Command::BookAccessibilityClaims, Command::CheckForBookUpdate};
    // The ordinary title comes first as a control: the same commands are enabled there, so it is
    // the side-loaded title that disables them later.
    open(addTitle());
    for (const Command command : licensedOnly)
        EXPECT_TRUE(state(command).enabled) << describe(command).title.toStdString();
    EXPECT_FALSE(state(Command::DownloadOrOpenBook).visible);

    open(library.awaitBook(engine.sideLoad("own.epub")->id()));
    for (const Command command : licensedOnly)
        EXPECT_FALSE(state(command).enabled) << describe(command).title.toStdString();
    EXPECT_TRUE(state(Command::NextPage).enabled);
}

TEST_F(ReaderPageTest, MoreOptionsLeadToFeedbackAndTheAccount)
{
    open(addPdf());
    click("More Options");
    click("My Account");
    EXPECT_TRUE(library.calls.contains("showMyAccount"));
    EXPECT_FALSE(isShowing("Feedback"));

    click("More Options");
    click("Feedback");
    // The address arrives after the click, and the assertion also guards browsed[0] against an
    // empty list.
    ASSERT_TRUE(waitUntil([&] { return !browsed.isEmpty(); }));
    EXPECT_EQ(browsed[0].path(), "/feedback");
}

} // namespace
