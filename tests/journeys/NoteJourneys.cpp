/*
 * Tests notes on highlighted passages, each test once with a textbook and once with a handbook.
 * The notes are written through the steps of StudyJourney and then looked for in the margin, the
 * workbook, the search and a follower's account. Between writing and looking, the program is
 * killed, the page is laid out anew or the account changes.
 */
#include "journeys/StudyJourney.h"
#include "praxion/ViewerBookViewController.h"
#include "publisher/support/HttpClient.h"

namespace {

class NoteJourney : public InBothFormats<>
{
protected:
    /// On the page of their account, as a browser would.
    HttpClient follow(const QString& follower, const QString& followed)
    {
        const HttpClient account{app.engine.publisher().url(), app.engine.tokenFor(follower)};
        // The API hands out an address that signs a browser in. Fetching it yields the session
        // cookie, which the form post needs in place of the token.
        const HttpAnswer landing =
            account.get(account.post("/api/redirect", {{"to", "/account"}})["url"].toString());
        // Only the part before the first semicolon is sent back: "id=7; Path=/" becomes "id=7".
        HttpClient{account.service, {}, {{"Cookie", landing.headers["Set-Cookie"].section(';', 0, 0)}}}
            .postForm("/account/follow", {{"email", followed}});
        return account;
    }

    void seeMarginReloadAfter(const std::function<void()>& action)
    {
        QObject listener;
        int reloads = 0;
        pageView()->contentPointOfInterestSet().reloaded().subscribe(
            &listener, [&](const LXContentPointsOfInterest&) { ++reloads; });
        // Counted after subscribing, so that a call made during the subscription itself isn't
        // taken for the reload.
        const int before = reloads;
        action();
        waitFor("the margin to reload", [&] { return reloads > before; });
    }

    const Passage& passage = GetParam();
};

TEST_P(NoteJourney, ANoteOutlivesAKillAndIsInTheMarginTheWorkbookAndTheSearch)
{
    const QString note = "Ask about this on Thursday";
    // Has to come first, as the second process runs the test from its start up to here.
    inARunThatIsKilled([&] {
        openAt(passage);
        writeNote(passage.words, note);
    });

    app.launch();
    open(passage.title);
    goToPage(passage.page);
    seeNoteInMargin(note);

    goToPage("ii");
    openWorkbook("Highlights & Notes");
    seeHighlightRow(passage.words, note);

    // In small letters, while the note has "Thursday": the search must ignore case.
    searchBook("thursday");
    see("Workbook (1)");
    seeHighlightRow(passage.words, note);
    press(visibleNames().filter(note).first());
    seePage(passage.page);
}

TEST_P(NoteJourney, SheWritesOnWhileThePageAndItsMarginAreLaidOutAnew)
{
    launchSignedIn();
    openAt(passage);
    QString note = "One";
    beginNote(passage.words, note);

    const std::function<void()> upheavals[] = {
        [&] { choose(Command::IncreaseTextSizeOrZoom); },
        [&] { app.mainWindow()->resize(app.mainWindow()->size() + QSize(160, -80)); },
        [&] { choose(Command::ToggleDoublePage); }, [&] { choose(Command::ToggleDoublePage); }};
    for (const auto& upheaval : upheavals) {
        seeMarginReloadAfter(upheaval);
        // The unfinished note must keep the focus through each new layout, or the next keys would
        // go elsewhere. After four rounds it reads "One more more more more".
        ASSERT_EQ(focusedName(), "Highlight note") << "after " << note.toStdString();
        write(" more");
        note += " more";
    }
    pressKey(Qt::Key_Return);

    openWorkbook("Highlights & Notes");
    seeHighlightRow(passage.words, note);
}

TEST_P(NoteJourney, AFollowerSeesHerPublicNoteAndNothingOfHerPrivateOne)
{
    const QString shared = "This will be in the exam";
    const QString secret = "I fear the exam";
    launchSignedIn();
    const HttpClient ben = follow("ben@example.org", "ada@example.org");
    openAt(passage);
    writeNote(passage.words, secret);

    select(passage.neighbour);
    press("Add New Highlighter");
    answer("Add New Highlighter");
    type("Highlighter name", "For the class");
    answer("Public");
    answer("Add");
    answer("Close");
    select(passage.neighbour);
    press("For the class");
    writeNote(passage.neighbour, shared);
    // Waiting for the public note first gives the check for the private one its meaning; before
    // that, neither might have arrived.
    waitFor("the service to have it",
            [&] { return ben.get("/api/followed").body.contains(shared.toUtf8()); });
    EXPECT_FALSE(ben.get("/api/followed").body.contains(secret.toUtf8()));
    signOut();

    signIn("ben@example.org");
    openAt(passage);
    seeNoteInMargin(shared);
    EXPECT_FALSE(isMentioned(secret));

    openWorkbook("Highlights & Notes");
    seeHighlightRow(passage.neighbour, shared);
    EXPECT_FALSE(isMentioned(secret) || isMentioned("highlighted text: " + passage.words));

    searchBook("the exam");
    // Both notes contain "the exam", so a count of 1 shows that the private one isn't found.
    see("Workbook (1)");
    press("Workbook (1)");
    seeHighlightRow(passage.neighbour, shared);
}

INSTANTIATE_TEST_SUITE_P(, NoteJourney, testing::Values(inTextbook, inHandbook), NoteJourney::formatName);

} // namespace
