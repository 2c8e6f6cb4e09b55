/*
 * Runs the practice questions of a title from the stored book to the answered question. A sample
 * title is opened in a hosted reader, its sets reach the margin as points, and pressing a point
 * opens a web page in the trailing panel, whose answers change the points in turn. The fixture
 * plays the margin itself by setting what is in sight and emitting presses. Whatever depends on
 * elapsed time is driven by the manual clock, and results of the service or the web page are
 * waited for. Each opening replaces the title, its coordinators and the clock, while the stored
 * state of book and student carries over.
 */
#include "clients/AppClient.h"
#include "features/reader/display/PreferencesCoordinator.h"
#include "features/reader/margin/MarginCoordinator.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/practice/MentivaCoordinator.h"
#include "features/reader/practice/MentivaPanelViewController.h"
#include "praxion/NetworkMonitor.h"
#include "praxion/support/TestEngine.h"
#include "state/UserState.h"
#include "support/ManualScheduler.h"
#include "ui/buttons/BasicButton.h"
#include "ui/popups/TipBar.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QAccessible>
#include <QLabel>
#include <QWebEngineView>
#include <gmock/gmock.h>

using testing::Contains;

namespace {

using Status = MarginQuestion::Status;

const QString nudge = "Practice Questions toast";
const QString unavailable = "Mentiva is unavailable at this time.";
const QString sorry = "Sorry for the inconvenience, we are working on it.";

// The sets of the sample textbook's first chapter.
constexpr LXMentivaEnrichmentToken leaf{1};
// Opens the page "Why leaves are green", while leaf opens "What a leaf takes and gives". It is
// also the second point of the chapter, so tests find its status in points()[1].
constexpr LXMentivaEnrichmentToken green{2};

/// The sample titles, with the test in the place of the margin.
class PracticeTest : public testing::Test
{
protected:
    // Links meant for the external browser are collected in browsed, so a test can count them and
    // no browser starts. The refresh is awaited so that it is over before a test asks for a book.
    PracticeTest()
    {
        browser->openExternalBrowser = [this](const QUrl& url) { browsed << url; };
        await(PraxionLibraryService().refresh());
    }

    // The old title goes before the clock, so nothing in it outlives the scheduler it ran on. The
    // new clock is set only after the first page is shown, so that page loads without waiting for
    // someone to advance it. The coordinator pointers are replaced too: widgets and references
    // taken from an earlier title must not be used after this.
    void open(const BookPtr& book)
    {
        title.reset();
        clock.reset();
        title = std::make_unique<HostedTitle>(book);
        preferences = &title->add<PreferencesCoordinator>();
        mentiva = &title->add<MentivaCoordinator>();
        // As the navigation bar does.
        QObject::connect(&margin(), &MarginQuestions::nudgeMade, title.get(),
                         [this](QWidget* nudge) { title->layout()->addWidget(nudge); });
        title->showFirstPage();
        clock.emplace();
    }

    // Waits in two stages: first until the title is known to have questions, then, in the chapter
    // that holds the sets, until all three points are there. The bracket shows that the status has
    // arrived as well, as in "Start 3 (Incomplete) Practice Questions".
    void openTextbook()
    {
        open(TestEngine::download(engine.book("living-planet")));
        ASSERT_TRUE(waitUntil([&] { return mentiva->viewModel().hasMentiva.value(); }));
        title->model.navigation.navigate({"living-planet", formats::Cfi(3)});
        ASSERT_TRUE(waitUntil([&] { return points().size() == 3 && points()[0].toolTip.contains("("); }));
    }

    // Both flags are stored before the title opens, so the tips already count as seen when they
    // could first be offered.
    void openWithoutTips()
    {
        BookState("living-planet").setHasSeenMentivaAAPopover(true);
        UserState().setHasSeenMentivaTooltip(true);
        openTextbook();
    }

    MarginQuestions& margin() const { return title->host.marginQuestions; }
    // The list as it is at this moment, so ask again after each wait.
    QList<MarginQuestion> points() const { return margin().points.value(); }
    TrailingPanelType panel() const { return title->host.panels.trailingPanelType.value(); }
    // The lookup of the controller is dereferenced, so the panel's controller must exist by now.
    // The web view inside it may still be absent, which gives null.
    QWebEngineView* webView() const
    {
        return title->findChild<MentivaPanelViewController*>()->findChild<QWebEngineView*>();
    }

    // The 2.5 seconds are longer than the rest a nudge needs: further down, 1.5 seconds bring none
    // and 2.3 seconds do.
    bool nudgesAfterResting(const QList<qint32>& inSight)
    {
        margin().visible.set(inSight);
        clock->advance(2500ms);
        return isShowing(nudge);
    }

    /// Among the page's own scripts.
    QVariant run(const QString& script) const
    {
        // The answer comes back through the event loop after this call has returned, so the copy
        // of the Deferred in the callback has to resolve the same result that is awaited here.
        const Deferred<QVariant> result;
        webView()->page()->runJavaScript(script, [result](const QVariant& value) { result.resolve(value); });
        return await(result.job());
    }

    // A page counts only when it is visible, has finished loading and has the LXT object, so a
    // test may call into it straight afterwards. While the body or LXT is missing the script
    // yields no text, and the wait goes on.
    [[nodiscard]] bool showsPage(const QString& text) const
    {
        return waitUntil([&] {
            return webView() && webView()->isVisible() && !webView()->page()->isLoading()
                   && run("window.LXT && document.body?.innerText").toString().contains(text);
        });
    }

    // Takes the first match in document order whose text begins with the label. The label is
    // pasted into a single-quoted script string, so it can't contain an apostrophe. Wait for the
    // page with showsPage first, because a button that isn't there yet can't be clicked.
    void pressOnPage(const QString& label) const
    {
        run(QString("[...document.querySelectorAll('button, a, label')].find((e) => "
                    "e.innerText.startsWith('%1')).click()")
                .arg(label));
    }

    // Members are destroyed in reverse order, so the title goes first, then the clock, and the
    // engine with its publisher last.
    TestEngine engine{{.samples = TestPublisher::Samples::Included}};
    DependencyOverride<AppClient> browser;
    QList<QUrl> browsed;
    AnnouncementRecorder announced;
    std::optional<ManualScheduler> clock;
    std::unique_ptr<HostedTitle> title;
    PreferencesCoordinator* preferences = nullptr;
    MentivaCoordinator* mentiva = nullptr;
};

TEST_F(PracticeTest, BothFormatsGiveTheMarginTheirPoints)
{
    openWithoutTips();
    EXPECT_EQ(points()[0].name, "Start Practice Questions");
    // Three questions are counted in the text, while the set with a single one, below, drops the
    // number and uses the singular.
    EXPECT_EQ(points()[0].toolTip, "Start 3 (Incomplete) Practice Questions in Pellora Mentiva");
    EXPECT_EQ(points()[1].toolTip, "Start (Incomplete) Practice Question in Pellora Mentiva");
    EXPECT_EQ(points()[2].name, "Knowledge Check");
    EXPECT_EQ(points()[2].kind, MarginQuestion::Kind::Summative);
    EXPECT_GT(points()[0].yLocationBottom, 100);
    EXPECT_GT(points()[1].yLocationBottom, points()[0].yLocationBottom + 100);

    // In columns, only what ends in sight has a point.
    preferences->setFacingPages(true);
    title->model.navigation.navigate(
        {"living-planet", mentiva->viewModel().enrichments().find(green)->place});
    // The same chapter had three points when it was scrolled. Now only the set whose end lies on
    // the visible page keeps one, and its position has to fit within the view's height.
    ASSERT_TRUE(clock->advanceUntil([&] { return points().size() == 1 && points()[0].id == green.id; }));
    EXPECT_LE(points()[0].yLocationBottom, title->view.height());

    open(TestEngine::download(engine.book("field-notes")));
    // In a PDF the place is a page index, and the point must carry the very index given to inPdf.
    title->model.navigation.navigate({"field-notes", formats::Cfi::inPdf(4)});
    ASSERT_TRUE(waitUntil([&] { return points().size() == 1; }));
    EXPECT_EQ(points()[0].pageIndex, 4);
}

TEST_F(PracticeTest, AnsweringOnThePageChangesTheMargin)
{
    openWithoutTips();
    // Made before any answer is given, so the check of its name at the end shows that an existing
    // card follows the status. The test owns the card.
    const std::unique_ptr<QWidget> card(margin().makeCard(green.id));
    // One full round: press the point, choose, check, read the score and leave with Done. It ends
    // only when the panel is gone, so the next round opens the set afresh.
    const auto answer = [&](const QString& choice, const QString& score) {
        emit margin().pressed(green.id);
        clock->advance(1s);
        ASSERT_TRUE(showsPage("Check Answers"));
        pressOnPage(choice);
        pressOnPage("Check Answers");
        ASSERT_TRUE(showsPage(score));
        pressOnPage("Done");
        ASSERT_TRUE(waitUntil([&] { return panel() == TrailingPanelType::none; }));
        clock->advance(1s);
    };

    answer("The red one", "0 of 1");
    ASSERT_TRUE(waitUntil([&] { return points()[1].status == Status::Incorrect; }));
    EXPECT_EQ(points()[1].name, "Retry Practice Question");

    answer("The green one", "1 of 1");
    ASSERT_TRUE(waitUntil([&] { return points()[1].status == Status::Correct; }));
    EXPECT_EQ(card->accessibleName(), "Review (Correct) Practice Question in Pellora Mentiva");
    // Compared as colours, so the spelling of the value doesn't matter.
    EXPECT_EQ(QColor(mentiva->viewModel().stateColor(green).resolved()), QColor("#048A04"));
}

// An unchecked choice survives closing and reopening the panel. Once it has been checked, the set
// opens with nothing chosen.
TEST_F(PracticeTest, ChoicesOutlastTheClosedPanelUntilTheyAreChecked)
{
    openWithoutTips();
    const auto openSet = [&] {
        emit margin().pressed(green.id);
        clock->advance(1s);
        ASSERT_TRUE(showsPage("Check Answers"));
    };
    const auto hasChoice = [&] { return run("document.querySelector(':checked') !== null").toBool(); };
    openSet();
    pressOnPage("The red one");
    click("Close Mentiva Panel");
    clock->advance(1s);
    openSet();
    EXPECT_TRUE(hasChoice());

    // They are left open for days, and the service has a new start meanwhile.
    engine.publisher().stop();
    // Moves the service's time and not the manual clock: the page stays open as it was while three
    // days pass for the publisher. The check must still be accepted after that.
    engine.publisher().advanceClock(std::chrono::days(3));
    engine.publisher().start();
    pressOnPage("Check Answers");
    ASSERT_TRUE(showsPage("0 of 1"));
    openSet();
    EXPECT_FALSE(hasChoice());
}

TEST_F(PracticeTest, ThePageMovesTheReaderButAnotherSiteCannot)
{
    openWithoutTips();
    click("Mentiva");
    clock->advance(1s);
    ASSERT_TRUE(showsPage("0 of 12 done"));
    pressOnPage("About practice questions");
    // The link has to leave for the external browser, while the panel keeps its page for the next
    // step.
    ASSERT_TRUE(waitUntil([&] { return browsed.size() == 1; }));
    run("[...document.querySelectorAll('[data-call=goToCFI]')].at(-1).click()");
    ASSERT_TRUE(waitUntil([&] { return title->view.currentLocation().cfi().spineIndex() == 6; }));
    EXPECT_EQ(panel(), TrailingPanelType::mentiva);

    // A second publisher has its own address, so its pages belong to another site although they
    // look alike.
    const TestPublisher other(TestPublisher::Samples::None);
    run("location = '" + other.url().toString() + "/terms'");
    // showsPage insists on window.LXT, so the object exists on this page too. The calls below
    // therefore do run, and it is the reader that has to ignore them.
    ASSERT_TRUE(showsPage("Terms of use"));
    // If obeyed, done would close the panel and the CFI, which names the first spine item, would
    // move the reader away from index 6. Both are checked below.
    run("LXT.done(); LXT.goToCFI('epubcfi(/6/2)')");

    // What the trusted page sends afterwards arrives afterwards.
    run("location = '" + engine.publisher().url().toString() + "/practice/living-planet'");
    ASSERT_TRUE(showsPage("0 of 12 done"));
    EXPECT_EQ(panel(), TrailingPanelType::mentiva);
    bool wantsFlashcards = false;
    QObject::connect(&title->host, &ReaderHost::workbookWanted,
                     [&](WorkbookTab tab) { wantsFlashcards = tab == WorkbookTab::Flashcards; });
    // A number in place of a CFI string must do nothing. The flashcards request sent after it
    // marks the end: once that has arrived, the earlier calls have had their turn, and the
    // location can be compared.
    run("LXT.goToCFI(42)");
    pressOnPage("Open Flashcards");
    ASSERT_TRUE(waitUntil([&] { return wantsFlashcards; }));
    EXPECT_EQ(title->view.currentLocation().cfi().spineIndex(), 6);
}

TEST_F(PracticeTest, OnlyTheLastRequestIsShown)
{
    openWithoutTips();
    mentiva->openPanel(leaf);
    int loads = 0;
    // The controller can be found only after the first openPanel, so the counter is attached here.
    // The requests follow one another without the clock moving, and a count of one means that the
    // first two were dropped unloaded.
    QObject::connect(title->findChild<MentivaPanelViewController*>(), &MentivaPanelViewController::pageLoaded,
                     [&] { ++loads; });
    mentiva->openPanel(std::nullopt);
    mentiva->openPanel(green);
    clock->advance(1s);
    ASSERT_TRUE(showsPage("Why leaves are green"));
    EXPECT_EQ(loads, 1);
}

TEST_F(PracticeTest, OfflineThePageWaitsBehindANotice)
{
    openWithoutTips();
    mentiva->openPanel(green);
    clock->advance(1s);
    ASSERT_TRUE(showsPage("Check Answers"));
    // This choice is the marker: if it is still there after the outage, the page was only hidden
    // behind the notice and not loaded again.
    pressOnPage("The red one");

    engine.publisher().stop();
    clock->advance(1s);
    ASSERT_TRUE(waitUntil([&] { return isShowing(unavailable); }));
    EXPECT_TRUE(isShowing("You need to be online to use Mentiva. Please connect to a network and try again"));
    engine.publisher().start();
    ASSERT_TRUE(clock->advanceUntil([&] { return webView()->isVisible(); }));
    EXPECT_EQ(run("document.querySelector(':checked').value"), "1");

    engine.publisher().stop();
    ASSERT_TRUE(clock->advanceUntil([&] { return isShowing(unavailable); }));
    // Asked for while offline, so it can't load yet. The request has to be remembered and take the
    // place of the green set once the service is back.
    mentiva->openPanel(leaf);
    engine.publisher().start();
    clock->advance(3s);
    EXPECT_TRUE(showsPage("What a leaf takes and gives"));
}

TEST_F(PracticeTest, WhatOpensOfflineGetsItsQuestionsOnceOnline)
{
    // Downloaded while the service still runs, since only the opening is to happen offline.
    const BookPtr book = TestEngine::download(engine.book("living-planet"));
    const auto isOffline = [] { return !NetworkMonitor::shared().isOnline(); };
    engine.publisher().stop();
    open(book);
    // The outage must have been noticed before the service returns, or the test would never pass
    // through the offline state.
    ASSERT_TRUE(waitUntil(isOffline));
    engine.publisher().start();
    ASSERT_TRUE(clock->advanceUntil([&] { return mentiva->viewModel().hasMentiva.value(); }));

    // The account's answer is known by now.
    engine.publisher().stop();
    // A second model of the same book, without a coordinator. It follows a user who is already
    // known, so coming online must be enough for it to ask about the title alone.
    MentivaViewModel second(book);
    second.follow(title->user);
    ASSERT_TRUE(waitUntil(isOffline));
    engine.publisher().start();
    EXPECT_TRUE(clock->advanceUntil([&] { return second.hasMentiva.value(); }));
}

TEST_F(PracticeTest, AFailureStopsTheSpinnerAndSaysSo)
{
    openWithoutTips();
    mentiva->openPanel(green);
    clock->advance(1s);
    ASSERT_TRUE(showsPage("Check Answers"));
    // Fails in the loaded page itself. The last part fails earlier, when no address can be had,
    // and both must end in the same message with the spinner gone.
    run("location = '/practice/living-planet/withdrawn'");
    ASSERT_TRUE(waitUntil([&] { return isShowing(sorry); }));
    EXPECT_FALSE(isShowing("Please Wait..."));

    // A failure must not stick: the next set opens normally in the same panel.
    mentiva->openPanel(leaf);
    ASSERT_TRUE(showsPage("Check Answers"));

    engine.publisher().advanceClock(std::chrono::days(400)); // no address comes
    mentiva->openPanel(green);
    ASSERT_TRUE(clock->advanceUntil([&] { return isShowing(sorry); }));
    EXPECT_FALSE(isShowing("Please Wait..."));
}

TEST_F(PracticeTest, ANudgeComesAfterARestAndStaysAwayOnceClosed)
{
    openWithoutTips();
    // Green is in sight for 1.5 seconds, then leaf for 1.5. Three seconds have passed, but neither
    // set has rested long enough by itself.
    margin().visible.set({green.id});
    clock->advance(1500ms);
    margin().visible.set({leaf.id});
    clock->advance(1500ms);
    // Green joining in doesn't restart leaf's rest: 1.5 and 0.8 seconds make 2.3, which is enough
    // for the nudge.
    margin().visible.set({leaf.id, green.id});
    EXPECT_FALSE(isShowing(nudge));
    clock->advance(800ms);
    EXPECT_THAT(announced.messages, Contains("Pellora Mentiva Practice Questions available (Incomplete)"));

    // With nothing in sight the nudge goes away, but that isn't the same as closing it: it returns
    // for leaf in the next line.
    EXPECT_FALSE(nudgesAfterResting({}));
    EXPECT_TRUE(nudgesAfterResting({leaf.id}));
    click("Close Practice Questions toast");
    EXPECT_FALSE(nudgesAfterResting({leaf.id}));

    // Closing the nudge holds for this opening of the title only, so opening it again brings
    // nudges back.
    openTextbook();
    EXPECT_TRUE(nudgesAfterResting({leaf.id}));
    click("Show Mentiva");
    clock->advance(1s);
    EXPECT_TRUE(showsPage("What a leaf takes and gives"));
    // No nudge comes while the panel with the questions is open.
    EXPECT_FALSE(nudgesAfterResting({green.id}));

    title->host.panels.addPanel(TrailingPanelType::workbook,
                                {.title = "Workbook", .makeView = [] { return new QLabel; }});
    title->host.panels.setTrailingVC(TrailingPanelType::workbook, {});
    EXPECT_TRUE(nudgesAfterResting({green.id})) << "another panel has taken its place";
}

TEST_F(PracticeTest, TipsComeOneAtATimeAndOnlyOnce)
{
    openTextbook();
    // Another feature's tip holds the place first. The nudge isn't held up by it, but the tips
    // about practice questions wait until it is closed.
    const auto welcome = title->host.toolbar.tips->showTip({.title = "Welcome"});
    EXPECT_TRUE(nudgesAfterResting({leaf.id}));
    clock->advance(2s);
    EXPECT_FALSE(isShowing("POWER FEATURE"));
    welcome->close();

    bool offeredToTry = false;
    // Two tips are due, and either may be the one that offers to try it out. Three seconds after
    // each appears there must be just one Close button, so the second waits for the first to be
    // closed.
    for (int tip = 0; tip < 2; ++tip) {
        ASSERT_TRUE(clock->advanceUntil([] { return isShowing("POWER FEATURE"); }));
        clock->advance(3s);
        EXPECT_EQ(widgetsNamed("Close").size(), 1);
        offeredToTry |= isShowing("Try it Out!");
        click("Close");
    }
    EXPECT_TRUE(offeredToTry);

    QWidget* card = margin().helpCard.value();
    // No margin is there to present the card, so the test shows it. Closing it must empty
    // helpCard, and the next opening must not fill it again.
    card->show();
    findNamed<BasicButton>("Close Pellora Mentiva Help", card)->click();
    EXPECT_FALSE(margin().helpCard.value());

    openTextbook();
    EXPECT_TRUE(nudgesAfterResting({leaf.id}));
    clock->advance(5s);
    EXPECT_FALSE(isShowing("POWER FEATURE"));
    EXPECT_FALSE(margin().helpCard.value());
}

TEST_F(PracticeTest, ThePreferencesTabSwitchesQuestionsAndNudges)
{
    openWithoutTips();
    const BookState stored("living-planet");
    ASSERT_TRUE(nudgesAfterResting({leaf.id}));
    emit title->host.preferencesWanted(PreferencesTab::Id::Display);
    // Visiting the tab takes the "new" mark off its label, and the visit is stored for the
    // student.
    click("Mentiva - new");
    EXPECT_FALSE(isShowing("Mentiva - new"));
    EXPECT_TRUE(UserState().hasSeenMentivaPreferences());

    auto* nudges = findNamed<BasicButton>("Display nudge for each question");
    click(nudges);
    EXPECT_FALSE(nudgesAfterResting({green.id}));
    // Turning off the nudges clears showMentivaInReader, and setShowInReaderFromSettings turns the
    // same switch on again. Both therefore go with the nudges here, whatever their names suggest,
    // and the questions keep their own switch below.
    EXPECT_FALSE(stored.showMentivaInReader());
    mentiva->setShowInReaderFromSettings();
    EXPECT_TRUE(nudges->isOn());

    // Opened so that switching the questions off has a panel to close. The points, the toolbar
    // button, the command and the nudge switch must all follow.
    mentiva->openPanel(leaf);
    click("Show Mentiva questions in reader");
    EXPECT_FALSE(stored.showMentivaNudgeForEachQuestion());
    EXPECT_FALSE(nudges->isOn() || nudges->isEnabled());
    EXPECT_TRUE(points().isEmpty());
    EXPECT_EQ(panel(), TrailingPanelType::none);
    EXPECT_FALSE(isShowing("Mentiva", &title->host.toolbar));
    EXPECT_FALSE(CommandTable::stateOf(Command::ShowMentivaPanel, title.get()).visible);

    // Switching the questions on again turns the nudges on too, and the points are back without
    // another request being waited for.
    click("Show Mentiva questions in reader");
    EXPECT_TRUE(nudges->isOn());
    EXPECT_EQ(points().size(), 3);
}

TEST_F(PracticeTest, SettingsHasTheSameSwitches)
{
    openWithoutTips();
    // Sections are stored as functions that make the widget. The last one is taken, which relies
    // on open() adding the coordinator of the questions last. The test owns the result.
    const std::unique_ptr<QWidget> settings(title->host.settingsSections.last()());
    showAndActivate(*settings);
    click("Display nudge for each question");
    EXPECT_FALSE(mentiva->showsNudges());
    click("Show Mentiva questions in reader");
    EXPECT_TRUE(points().isEmpty());
}

TEST_F(PracticeTest, AScreenReaderFindsTheHelpCardInTheMargin)
{
    openWithoutTips();
    // The real margin is added here, because the card has to be reached through its widgets.
    title->add<MarginCoordinator>();
    clock->advance(1s);
    click("Pellora Mentiva Help");
    clock->advance(1s);
    QAccessibleInterface* node =
        QAccessible::queryAccessibleInterface(findNamed("Close Pellora Mentiva Help"));
    EXPECT_TRUE(node->text(QAccessible::Description).contains("appear as icons in the margin"));
    // Climbs from the close button to the title. At each step the parent must list the node among
    // its children: an index of -1 would mean that a screen reader coming from above never gets to
    // it.
    for (; node->object() != title.get(); node = node->parent())
        ASSERT_GE(node->parent()->indexOfChild(node), 0) << node->object()->metaObject()->className();
}

TEST_F(PracticeTest, ABanIsToldOnceAndExplained)
{
    // Waits for the restriction to be known and then gives the notice two seconds to appear, so
    // its absence the second time isn't just a matter of being early.
    const auto openBanned = [&] {
        open(TestEngine::download(engine.book("star-atlas")));
        ASSERT_TRUE(
            waitUntil([&] { return mentiva->viewModel().thisTitleHasPublisherRestrictions.value(); }));
        clock->advance(2s);
    };
    const QString ban = "Mentiva practice questions have been disabled for this book.";
    openBanned();
    click("More Info");
    EXPECT_TRUE(isShowing("Learn more about Mentiva"));
    // The tab explains the ban in place of offering switches that would have no effect.
    EXPECT_FALSE(isShowing("Show Mentiva questions in reader"));

    openBanned();
    EXPECT_FALSE(isShowing(ban));
}

TEST_F(PracticeTest, OtherTitlesShowNothingOfIt)
{
    open(engine.addDownloadedTitle("plain"));
    // Waits until an answer about the title is there, so that nothing shown means no questions and
    // not a question still pending.
    ASSERT_TRUE(waitUntil([&] { return mentiva->viewModel().mentivaManifest.value().has_value(); }));
    EXPECT_FALSE(isShowing("Mentiva"));
    EXPECT_FALSE(title->host.preferencesTabs.contains(PreferencesTab::Id::Mentiva));

    open(engine.sideLoad("mine.epub"));
    ASSERT_TRUE(waitUntil([&] { return title->user.mentivaIsEnabled.value(); }));
    // A side-loaded book gets no service at all, even once the account is known to have the
    // feature.
    EXPECT_FALSE(mentiva->viewModel().mentivaService);
}

} // namespace
