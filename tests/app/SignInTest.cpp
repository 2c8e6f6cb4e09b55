/*
 * Takes a signed-out application through signing in, by the form in its browser window or by a
 * link that carries a token, and through the failures on the way. The tests run scripts in the
 * real page, served by the engine's publisher, and judge success by the account named in the Sign
 * Out command. Page loads are asynchronous, so a test waits for showsForm() or follow() before it
 * touches the form. Other tests stop and restart the service, close the browser or switch
 * accounts.
 */
#include "app/support/TestApplication.h"
#include "app/support/WebPage.h"
#include "clients/AppClient.h"
#include "clients/UserServiceClient.h"
#include "publisher/support/HttpClient.h"
#include "support/Waiting.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QApplication>
#include <QTest>
#include <QWebEngineProfile>
#include <QWebEngineView>
#include <gmock/gmock.h>

namespace {

const QString browserTitle = "Log in to Pellora";

class SignInTest : public testing::Test
{
protected:
    static QWebEngineView* browser() { return findNamed<QWebEngineView>(browserTitle); }

    static QVariant evaluate(const QString& script) { return evaluateIn(*browser(), script); }

    // The order of the three waits matters: browser() finds the view only once the window is
    // shown, and scripts can rely on the form only when its document is complete.
    bool showsForm()
    {
        return app.shows(browserTitle) && waitUntil([] { return browser()->title().startsWith("Sign"); })
               && waitUntil([] { return evaluate("document.readyState") == "complete"; });
    }

    // The click is put off with setTimeout so that the script can return its answer before the
    // page is replaced. State and path are compared as one string: after a click on the link to
    // /register, the old page still gives "complete/sign-in", and only "complete/register" ends
    // the wait.
    static bool follow(const QString& path)
    {
        evaluate(QString("setTimeout(() => document.querySelector('[href^=\"%1\"]').click())").arg(path));
        return waitUntil(
            [&] { return evaluate("document.readyState + location.pathname") == "complete" + path; });
    }

    bool showsLibraryOf(const QString& email)
    {
        return app.eventually([&] { return app.stateOf(Command::SignOut).title.contains(email); });
    }

    QString tokenLink(const QString& email)
    {
        return "pellora://pellora?access_token=" + app.engine.tokenFor(email);
    }

    TestApplication app{{.signedIn = false}};
};

TEST_F(SignInTest, TheBrowserOpensUnaskedAndItsFormLeadsToTheLibrary)
{
    app.engine.tokenFor("ada@example.org");
    AnnouncementRecorder spoken;
    app.launch();
    EXPECT_EQ(app.mainWindow()->size(), QSize(400, 300));
    EXPECT_TRUE(isShowing("Please log into the browser window"));
    ASSERT_TRUE(showsForm());
    EXPECT_TRUE(browser()->page()->profile()->isOffTheRecord());

    // The address is written only this once. It has to outlast the change of appearance and the
    // refused password, because the later attempt fills in the password alone.
    evaluate("email.value = 'ada@example.org'");
    Appearance::shared().setPreference(Appearance::Preference::Dark);
    EXPECT_EQ(evaluate("document.documentElement.className"), "dark");

    evaluate("password.value = 'wrong'");
    // The comma expression clicks the button and then yields the type of the field, where "text"
    // means that the password can be read.
    EXPECT_EQ(evaluate("document.querySelector('[type=button]').click(), password.type"), "text");
    evaluate("setTimeout(() => document.forms[0].submit())");
    ASSERT_TRUE(waitUntil(
        [&] { return spoken.last().startsWith("The email address or the password is not right."); }));
    // The log already holds the line from the first time the browser opened, so the count before
    // the wait is compared with the count after it.
    const auto timesAsked = [&] { return app.log().count("Presenting web view sign in"); };
    const auto formerly = timesAsked();
    app.scheduler.advance(5s);
    EXPECT_EQ(timesAsked(), formerly); // the answer stays, with the address that was typed
    evaluate(QString("password.value = '%1'; setTimeout(() => document.forms[0].submit())")
                 .arg(TestPublisher::password));
    ASSERT_TRUE(showsLibraryOf("ada@example.org"));
    EXPECT_FALSE(isShowing(browserTitle));
    // Other announcements may come in between, so only the presence of these is required, not
    // their order.
    EXPECT_THAT(spoken.messages, testing::IsSupersetOf<QString>(
                                     {"Log in with Browser", "Please log into the browser window",
                                      "Retrieving Library Information...this may take a moment..."}));
}

TEST_F(SignInTest, ARefusedAddressIsTypedAnew)
{
    app.launch();
    ASSERT_TRUE(showsForm());
    evaluate("setTimeout(() => document.querySelector('[href^=\"/register\"]').click())");
    // The page counts as arrived when its first form posts to /register. The ?. covers the moment
    // in which the document has no form yet.
    ASSERT_TRUE(
        waitUntil([] { return evaluate("document.forms[0]?.action.endsWith('/register')") == true; }));
    // submit() called from a script skips the browser's own validation, so the text without an @
    // does reach the service and is refused there.
    evaluate("for (const field of document.querySelectorAll('[required]')) field.value = 'ada.example';"
             "setTimeout(() => document.forms[0].submit())");
    ASSERT_TRUE(waitUntil([] { return evaluate("document.querySelector('.alert') != null") == true; }));
    // The text goes wherever the cursor is and replaces what is selected. The field holds exactly
    // the new address only if the page has focused it and selected the refused one; otherwise the
    // old text would remain next to it.
    evaluate("document.execCommand('insertText', false, 'ada@example.org')");
    EXPECT_EQ(evaluate("email.value"), "ada@example.org");
}

TEST_F(SignInTest, TabGoesRoundTheFormWithoutAnEmptyStop)
{
    app.launch();
    ASSERT_TRUE(showsForm());
    // The element is given as a script expression, so both a field's name and "document.links[1]"
    // will do.
    const auto reaches = [](const QString& element) {
        return waitUntil([&] { return evaluate("document.activeElement == " + element) == true; });
    };
    // This link is the stop before the address field on the way round. One Tab must lead from it
    // to the field and one Shift+Tab back, with no stop between them that has nothing to show.
    evaluate("document.links[1].focus()");
    pressKey(Qt::Key_Tab);
    EXPECT_TRUE(reaches("email"));
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    EXPECT_TRUE(reaches("document.links[1]"));
}

TEST_F(SignInTest, TypedNamesOutlastALookAtAnotherForm)
{
    app.launch();
    ASSERT_TRUE(showsForm());
    // insertText raises input events as real typing does, whereas assigning to value raises none,
    // and a page that listens for them would miss the change.
    const auto type = [](const QString& field, const QString& text) {
        evaluate(QString("%1.focus(); document.execCommand('insertText', false, '%2')").arg(field, text));
    };
    type("email", "ada@example.org");
    type("password", "a secret");
    ASSERT_TRUE(follow("/forgot-password"));
    ASSERT_TRUE(follow("/sign-in"));
    // The two values are joined, so a result equal to the address alone also shows that the
    // password was not kept.
    EXPECT_EQ(evaluate("email.value + password.value"), "ada@example.org");

    ASSERT_TRUE(follow("/register"));
    type("document.forms[0].firstName", "Ada");
    ASSERT_TRUE(follow("/sign-in"));
    ASSERT_TRUE(follow("/register"));
    // The first name comes back on its own form, and the address typed on the sign-in form is
    // carried over to this one.
    EXPECT_EQ(evaluate("document.forms[0].firstName.value + ' ' + email.value"), "Ada ada@example.org");
}

TEST_F(SignInTest, TheSecondPressOfASlowDoubleClickDoesNothingOnTheNextPage)
{
    app.launch();
    ASSERT_TRUE(showsForm());
    // dispatchEvent returns false when a listener has cancelled the event, so false means that the
    // page has swallowed the click.
    const auto takesClicks = [] {
        return evaluate("document.body.dispatchEvent("
                        "new MouseEvent('click', {detail: 1, bubbles: true, cancelable: true}))")
               == true;
    };
    // On a busy machine, a page may have been there for a while.
    EXPECT_TRUE(waitUntil(
        [&] { return (follow("/register") && !takesClicks()) || (follow("/sign-in") && !takesClicks()); }));
    // The page ignores clicks only for a while after it appears; later ones must get through.
    EXPECT_TRUE(waitUntil(takesClicks));
}

TEST_F(SignInTest, ClosingTheBrowserThrowsNothingThatWasTypedAwayUnasked)
{
    app.launch();
    ASSERT_TRUE(showsForm());
    evaluate("email.value = 'ada@example.org'");
    // The event is marked as coming from the window system, which sets it apart from a call of
    // close(). It goes through notify() because sendEvent() would clear that mark.
    const auto closeByTitleBar = [] {
        QCloseEvent close;
        QSpontaneKeyEvent::setSpontaneous(&close);
        qApp->notify(browser()->window(), &close);
    };
    // The order is needed: the first answer keeps the form, so the second round can check that the
    // address is still there, and the second answer closes the browser.
    const std::pair<std::function<void()>, const char*> attempts[] = {
        {closeByTitleBar, "Keep Writing"}, {[] { pressKey(Qt::Key_Escape); }, "Discard"}};
    for (const auto& [attempt, answer] : attempts) {
        EXPECT_EQ(evaluate("email.value"), "ada@example.org");
        showAndActivate(*browser()->window());
        attempt();
        ASSERT_TRUE(app.shows("Discard what you have written?"));
        click(answer);
    }
    EXPECT_FALSE(isShowing(browserTitle));
}

TEST_F(SignInTest, AClosedBrowserRaisesNoAlertAndComesBackWhenAskedFor)
{
    app.launch();
    ASSERT_TRUE(app.shows(browserTitle));

    // Escape goes to the active window, so the browser must have become active before the key is
    // pressed.
    ASSERT_TRUE(waitUntil([] { return browser()->isActiveWindow(); }));
    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(waitUntil([] { return !isShowing(browserTitle); }));
    EXPECT_FALSE(QApplication::activeModalWidget());
    click("Open the Browser Window");
    ASSERT_TRUE(app.shows(browserTitle));

    // Nothing has been typed, so the window closes without asking. The small window behind it then
    // offers to quit: No brings the browser back, Yes ends the run.
    browser()->window()->close();
    click("Previous Page");
    click("No");
    ASSERT_TRUE(app.shows(browserTitle));

    click("Previous Page");
    click("Yes");
    EXPECT_FALSE(app.isRunning());
}

TEST_F(SignInTest, GoingOfflineClosesTheBrowserUntilARetrySucceeds)
{
    app.launch();
    ASSERT_TRUE(app.shows(browserTitle));

    app.engine.stopService();
    // No wait is needed, as the browser must be gone by the time stopService() returns.
    EXPECT_FALSE(isShowing(browserTitle));
    EXPECT_TRUE(isShowing("No internet connection"));
    EXPECT_TRUE(isShowing("You must be online to log in."));

    app.engine.publisher().start();
    click("Please connect to a network and try again.");
    EXPECT_TRUE(app.shows(browserTitle));
    EXPECT_TRUE(isShowing("Log in with Browser"));
}

TEST_F(SignInTest, AnAddressThatCantBeUsedIsExplainedAndCanBeTriedAgain)
{
    // Plain HTTP to a host other than this computer is refused. Trying again meets the same
    // address, so the same reason must appear a second time instead of nothing at all.
    app.engine.restart([this] { app.engine.config().serviceUrl = QUrl("http://books.example.org"); });
    app.launch();
    const QString reason =
        "The address of the library service must use HTTPS, unless it is on this computer.";
    ASSERT_TRUE(app.shows(reason));
    click("Try Again");
    EXPECT_TRUE(app.shows(reason));
}

TEST_F(SignInTest, TheBrowserSaysThatALongLogInIsUnderWay)
{
    const QString notice =
        "Waiting for the library service. When many people log in at once, this can take a few "
        "minutes. There is no need to click again.";
    app.launch();
    ASSERT_TRUE(showsForm());
    // The form is loaded before the service is slowed down, so the three seconds fall on the
    // submission alone.
    app.engine.publisher().stop();
    app.engine.publisher().options.latency = 3s;
    app.engine.publisher().start();

    evaluate("email.value = 'ada@example.org'; setTimeout(() => document.forms[0].submit())");
    EXPECT_TRUE(app.shows(notice));
    // The form stays in place under the notice, with what was typed still in it.
    EXPECT_EQ(evaluate("email.value"), "ada@example.org");
    EXPECT_TRUE(app.eventually([&] { return !isShowing(notice); }));
}

TEST_F(SignInTest, APageThatCannotBeLoadedGivesWayUntilTheServiceAnswers)
{
    app.launch();
    ASSERT_TRUE(showsForm());

    app.engine.publisher().stop();
    // The reload finds no service, which makes the page itself fail to load, unlike a form that
    // was answered with a refusal.
    evaluate("setTimeout(() => location.reload())");
    ASSERT_TRUE(app.shows("No internet connection"));
    EXPECT_FALSE(isShowing(browserTitle));

    app.engine.publisher().start();
    EXPECT_TRUE(showsForm());
}

TEST_F(SignInTest, TheStudentHearsThatTheServiceHasEndedTheSignIn)
{
    const QString token = app.engine.tokenFor("ada@example.org");
    app.start({"pellora://pellora?access_token=" + token});
    ASSERT_TRUE(showsLibraryOf("ada@example.org"));

    // The session is ended by a separate client with the same token, so the app does not know of
    // it until its next request, which updating the library brings about.
    HttpClient{app.engine.publisher().url(), token}.post("/api/sign-out");
    app.perform(Command::UpdateLibrary);
    EXPECT_TRUE(app.shows("You have been signed out"));
}

TEST_F(SignInTest, AFailedSignInIsReportedBeforeTheBrowserReturns)
{
    app.launch();
    app.open("pellora://pellora?access_token=forged");
    EXPECT_TRUE(isShowing("Retrieving Library Information..."));

    // The message is part of a longer text, so the visible names are joined and searched.
    ASSERT_TRUE(app.eventually([] { return visibleNames().join(' ').contains("Something went wrong"); }));
    EXPECT_TRUE(isShowing("Log in with Browser"));
    // The browser has to wait until the alert is closed; opened at once, it could cover the
    // report.
    EXPECT_FALSE(isShowing(browserTitle));
    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(app.shows(browserTitle));
}

TEST_F(SignInTest, ASignOnLinkAtLaunchShowsItsProgressAndSignsIn)
{
    const QString link = app.engine.publisher().signInLink(app.engine.tokenFor("ada@example.org"));

    app.start({link});
    EXPECT_TRUE(isShowing("Processing sign in URL"));
    EXPECT_TRUE(showsLibraryOf("ada@example.org"));
    // section() returns what follows the first "=", which is the token, and that must not be
    // written to the log.
    EXPECT_FALSE(app.log().contains(link.section('=', 1)));
}

TEST_F(SignInTest, ATokenCountsOnlyInOurSchemeAndReplacesAnAccountOnlyWithConsent)
{
    const QString token = app.engine.tokenFor("eve@example.org");
    app.engine.signIn("ada@example.org");
    app.launch();

    // With another scheme the link is not taken for a sign-in but for a book to import, and the
    // account stays as it is.
    app.open("other://pellora?access_token=" + token);
    ASSERT_TRUE(app.shows("Book could not be imported"));
    click("OK");

    app.open("pellora://pellora?access_token=" + token);
    ASSERT_TRUE(app.shows("Are you sure you want to sign out?"));
    click("Cancel");
    EXPECT_EQ(dependency<UserServiceClient>().getEmail(), "ada@example.org");

    app.open("pellora://pellora?access_token=" + token);
    ASSERT_TRUE(app.shows("Are you sure you want to sign out?"));
    // The dialog is named as the place to look, since "Sign Out" may also be found elsewhere in
    // the app.
    click("Sign Out", QApplication::activeModalWidget());
    EXPECT_TRUE(showsLibraryOf("eve@example.org"));
    EXPECT_FALSE(app.log().contains(token));
}

TEST_F(SignInTest, SigningOutReturnsToTheSmallWindowAndTheNextAccountGetsItsLibrary)
{
    app.engine.signIn();
    app.launch();
    // The log-in window is 400 by 300, so a greater width shows that the library has taken its
    // place.
    ASSERT_TRUE(app.eventually([&] { return app.mainWindow()->width() > 400; }));

    app.application().windowController().onSignOut(true);
    ASSERT_TRUE(app.shows("Log in with Browser"));
    EXPECT_EQ(app.mainWindow()->size(), QSize(400, 300));
    for (const Command command : {Command::SignOut, Command::Open, Command::UpdateLibrary})
        EXPECT_FALSE(app.stateOf(command).enabled);

    app.open(tokenLink("eve@example.org"));
    EXPECT_TRUE(showsLibraryOf("eve@example.org"));
    EXPECT_TRUE(app.stateOf(Command::Open).enabled);
}

TEST_F(SignInTest, OfTheWebsAddressesOnlyATitlesOwnPageIsOpened)
{
    app.engine.signIn();
    app.engine.addDownloadedPdf("notes");
    app.launch();

    // This address has the same path as the one below and differs only in its host, so the host is
    // what decides.
    app.open("https://example.org/books/notes");
    ASSERT_TRUE(app.shows("Book could not be imported"));
    click("OK");
    app.open(app.engine.publisher().url().toString() + "/books/notes");
    EXPECT_TRUE(app.shows("Book location slider"));
}

TEST_F(SignInTest, ALinkThatNoProgramOpensIsNamedWithoutTheTicketInIt)
{
    app.launch();
    // The refusal is posted directly, so no real program has to be missing. The ticket stands in
    // the query, and the message stops before the question mark.
    NotificationCenter::shared().post(AppClient::addressWasRefused,
                                      QUrl("https://example.org/account?ticket=secret"));
    EXPECT_TRUE(app.shows("No program on this computer opens https://example.org/account"));
}

} // namespace
