/*
 * Carries out the steps of the journeys on the widgets and web pages of the running program.
 * Nearly all of them come down to waitFor(), which polls a condition and throws with the visible
 * names if it never holds. Larger steps are built from smaller ones: downloadAndOpen() goes
 * through scrollToCard() to goToShelf() and press(). Web content is reached by script, the sign-in
 * page directly and a chapter through evaluateInChapter(). inARunThatIsKilled() starts the current
 * test again in a second process and carries on with the folders that it leaves.
 */
#include "journeys/Journey.h"

#include "app/support/WebPage.h"
#include "features/library/shelves/cards/CardCoverView.h"
#include "praxion/ViewerBookViewController.h"
#include "ui/sheets/Sheet.h"

#include <QApplication>
#include <QJsonDocument>
#include <QLineEdit>
#include <QProcess>
#include <QScrollArea>
#include <QScrollBar>
#include <QTest>
#include <QWebEngineView>

#include <csignal>

namespace {

const QString signInWindow = "Log in to Pellora";

// Turns a value into a script expression, with quotes and line breaks escaped by the JSON writer.
// A JSON document needs an array or object at its top, so the value is wrapped and taken out
// again: 8 becomes [8][0].
QString literal(const QVariant& value)
{
    return QString::fromUtf8(QJsonDocument::fromVariant(QVariantList{value}).toJson()) + "[0]";
}

} // namespace

Journey::Journey(TestPublisher::Samples samples) : app({.signedIn = false, .samples = samples}) {}

// Throws instead of using ASSERT, which would leave only this function and let the journey go on
// in a wrong state.
void Journey::waitFor(const QString& what, const std::function<bool()>& condition)
{
    if (!app.eventually(condition)) {
        throw std::runtime_error(
            QString("Waited in vain for %1 among: %2").arg(what, visibleNames().join(" | ")).toStdString());
    }
}

void Journey::see(const QString& name)
{
    waitFor(name, [&] { return isShowing(name); });
}

void Journey::seeMentionOf(const QString& text)
{
    waitFor(text, [&] { return isMentioned(text); });
}

bool Journey::isMentioned(const QString& text)
{
    return !visibleNames().filter(text).isEmpty();
}

void Journey::press(const QString& name)
{
    waitFor(name + " to be within reach", [&] {
        // While a modal window is up, a control of the same name in another window doesn't count.
        // Everything is looked up anew at each poll, since widgets may come and go in the
        // meantime.
        const QWidget* modal = QApplication::activeModalWidget();
        const QWidget* control = widgetsNamed(name).value(0);
        return control && control->isEnabled() && (!modal || control->window() == modal);
    });
    click(name);
}

void Journey::answer(const QString& choice)
{
    // Reader Preferences leave the window free.
    const auto sheet = [&]() -> QWidget* {
        QWidget* modal = QApplication::activeModalWidget();
        return modal ? modal : Sheet::attachedTo(app.mainWindow());
    };
    waitFor("the choice " + choice, [&] { return sheet() && isShowing(choice, sheet()); });
    click(findNamed<QAbstractButton>(choice, sheet()));
}

void Journey::type(const QString& field, const QString& text)
{
    see(field);
    auto* edit = findNamed<QLineEdit>(field);
    edit->setFocus();
    // With the old text selected, the first key replaces it.
    edit->selectAll();
    QTest::keyClicks(edit, text);
}

void Journey::choose(Command command)
{
    waitFor("the command " + describe(command).title, [&] { return app.stateOf(command).enabled; });
    app.perform(command);
}

void Journey::inARunThatIsKilled(const std::function<void()>& story)
{
    constexpr auto handOver = "PELLORA_TEST_KILLED_RUN";
    LXSessionConfig& config = app.engine.config();

    // True only in the second process. Without the variable, split() gives a single empty string,
    // so the size is 1 and the first process goes on below.
    if (const QStringList given = qEnvironmentVariable(handOver).split('\n'); given.size() == 3) {
        app.engine.restart([&] {
            config.dataFolder = given[0];
            config.cacheFolder = given[1];
            config.serviceUrl = QUrl(given[2]);
        });
        app.launch();
        story();
        // Failed expectations don't throw by themselves. Throwing here keeps the process from
        // reaching the SIGKILL, which the first process would take for success.
        if (HasFailure())
            throw std::runtime_error("The story failed");
        std::raise(SIGKILL);
    }

    // The second process never signs in itself; it finds the account in the folders that are
    // handed over.
    app.engine.signIn("ada@example.org");
    // The second process runs inside the callback, so that the engine here and the one there don't
    // use the folders at the same time.
    app.engine.restart([&] {
        // It will not tidy up after itself.
        const QTemporaryDir leavings;
        auto environment = QProcessEnvironment::systemEnvironment();
        environment.insert("TMPDIR", leavings.path());
        environment.insert(
            handOver,
            QStringList{config.dataFolder, config.cacheFolder, config.serviceUrl.toString()}.join('\n'));

        const testing::TestInfo* test = testing::UnitTest::GetInstance()->current_test_info();
        QProcess run;
        run.setProcessEnvironment(environment);
        run.setProcessChannelMode(QProcess::ForwardedChannels);
        // The filter picks just this test, which then arrives at this function again with the
        // variable set.
        run.start(QCoreApplication::applicationFilePath(),
                  {QString("--gtest_filter=%1.%2").arg(test->test_suite_name(), test->name())});
        const bool hasEnded = waitUntil([&] { return run.state() == QProcess::NotRunning; }, 5min);
        // On Unix, QProcess gives the signal's number as the exit code after a crash. This tells
        // the intended SIGKILL from a segmentation fault in the story.
        EXPECT_TRUE(hasEnded && run.exitStatus() == QProcess::CrashExit && run.exitCode() == SIGKILL);
    });
    if (HasFailure())
        throw std::runtime_error("The other run did not get as far as being killed");
}

void Journey::createAccount(const QString& firstName, const QString& email)
{
    seeSignInPage("Sign In");
    evaluateIn(*findNamed<QWebEngineView>(signInWindow),
               "[...document.links].find((link) => link.text === 'Create an account').click()");
    submitSignInForm("Create Account", {{"firstName", firstName},
                                        {"lastName", "Student"},
                                        {"email", email},
                                        {"password", TestPublisher::password}});
    see("Account: " + email);
}

void Journey::signIn(const QString& email)
{
    submitSignInForm("Sign In", {{"email", email}, {"password", TestPublisher::password}});
    see("Account: " + email);
}

void Journey::signOut()
{
    choose(Command::SignOut);
    answer("Sign Out");
    see("Log in with Browser");
}

void Journey::launchSignedIn()
{
    app.engine.signIn("ada@example.org");
    app.launch();
    see("Account: ada@example.org");
}

// Waits for the button's text as well as for the window, since the previous page may still be
// loaded after a click. Without such a button the script yields undefined, which equals no text,
// and the wait goes on.
void Journey::seeSignInPage(const QString& button)
{
    see(signInWindow);
    waitFor("a page with the button " + button, [&] {
        return evaluateIn(*findNamed<QWebEngineView>(signInWindow),
                          "document.readyState === 'complete' && "
                          "document.querySelector('button:not([type])')?.innerText")
               == button;
    });
}

// The keys of `fields` have to be the names of the form's inputs. Clicking the button, rather than
// calling submit(), lets the page's own validation and handlers run.
void Journey::submitSignInForm(const QString& button, const QVariantMap& fields)
{
    seeSignInPage(button);
    evaluateIn(*findNamed<QWebEngineView>(signInWindow), QString(R"(
        for (const [name, value] of Object.entries(%1))
            document.forms[0].elements[name].value = value;
        document.querySelector('button:not([type])').click();)")
                                                             .arg(literal(fields)));
}

void Journey::goToShelf(const QString& name)
{
    app.perform(Command::ShowLibrary);
    press(name);
    see(name + " Page");
}

QWidget* Journey::scrollToCard(const QString& name)
{
    goToShelf("My Library");
    // The page is the scroll area's content, so its parent is the viewport and the viewport's
    // parent is the area itself. The cast below relies on this.
    const QWidget* viewport = findNamed("My Library Page")->parentWidget();
    QScrollBar* bar = static_cast<QScrollArea*>(viewport->parentWidget())->verticalScrollBar();
    waitFor(name, [&] {
        if (!isShowing(name))
            bar->setValue(bar->value() == bar->maximum() ? 0 : bar->value() + bar->pageStep() / 2);
        return isShowing(name);
    });
    return findNamed(name);
}

void Journey::startDownload(const QString& title)
{
    click(scrollToCard("Book card for " + title)->findChild<CardCoverView*>());
}

void Journey::open(const QString& title)
{
    // The card bears this name only once the download is complete, so open() also waits for a
    // download that startDownload() has begun.
    click(scrollToCard("Book card for downloaded book: " + title)->findChild<CardCoverView*>());
    seeTitleOpen(title);
}

void Journey::downloadAndOpen(const QString& title)
{
    startDownload(title);
    open(title);
}

void Journey::redeem(const QString& code)
{
    press("Redeem a Code");
    type("Code 1 of 1:", code);
    answer("Redeem");
}

QString Journey::ownFile(const QString& name, const EpubBuilder& epub)
{
    return epub.write(ownFiles.filePath(name));
}

void Journey::seeTitleOpen(const QString& title)
{
    // The window title alone isn't enough: the slider must be enabled too before the steps that
    // follow can move about in the title.
    waitFor(title + " to be open", [&] {
        const QWidget* slider = widgetsNamed("Book location slider").value(0);
        return app.mainWindow()->windowTitle() == title && slider && slider->isEnabled();
    });
}

void Journey::seePage(const QString& label)
{
    see("Page " + label);
}

void Journey::seeText(const QString& words)
{
    // The paragraph's box is relative to the iframe, so the frame's own position is added. With
    // the frame at x = -800, a paragraph from 900 to 1200 stands at 100 to 400 in the view.
    // Touching the view is enough; it needn't fit in whole.
    const QString script = QString(R"(
        const box = paragraphs.find((p) => p.textContent.includes(%1))?.getBoundingClientRect();
        if (!box) return false;
        const { x, y } = frame.getBoundingClientRect();
        return x + box.right > 0 && x + box.left < innerWidth && y + box.bottom > 0 && y + box.top < innerHeight;)")
                               .arg(literal(words));
    waitFor(words, [&] { return evaluateInChapter(script).toBool(); });
}

void Journey::goToPage(const QString& label)
{
    choose(Command::GoToPage);
    type("Page Number", label);
    answer("OK");
    seePage(label);
    // The field shows where a jump is going before it is there.
    waitFor("page " + label, [&] { return currentPage() == label; });
}

void Journey::bookmarkPage()
{
    press("Add Bookmark");
    see("Remove Bookmark");
}

QString Journey::textStyle(const QString& property)
{
    const QString script = QString(R"(
        const longest = paragraphs.sort((a, b) => b.textContent.length - a.textContent.length)[0];
        return longest ? getComputedStyle(longest).getPropertyValue(%1) : "";)")
                               .arg(literal(property));
    QString style;
    waitFor("running text", [&] {
        style = evaluateInChapter(script).toString();
        return !style.isEmpty();
    });
    return style;
}

ViewerBookViewController* Journey::pageView() const
{
    const auto views = app.mainWindow()->findChildren<ViewerBookViewController*>();
    // There may be several views in the window, of which only the visible one is on show.
    const auto view = std::ranges::find_if(views, &QWidget::isVisible);
    return view == views.end() ? nullptr : *view;
}

QString Journey::currentPage() const
{
    const ViewerBookViewController* view = pageView();
    return view && !view->currentLocation().isEmpty() ? view->book()->pageLabel(view->currentLocation())
                                                      : QString();
}

QVariant Journey::evaluateInChapter(const QString& body) const
{
    auto* web = pageView() ? pageView()->findChild<QWebEngineView*>() : nullptr;
    // An invalid QVariant reads as false or as an empty string, so callers that poll just try
    // again.
    if (!web)
        return {};
    // The body becomes part of a function, so it has to use `return`. Without a chapter,
    // `paragraphs` is an empty array rather than undefined.
    return evaluateIn(*web, QString(R"((() => {
        const frame = document.querySelector(".stage:not(.pending) iframe");
        const paragraphs = [...frame?.contentDocument.querySelectorAll("p") ?? []];
        %1 })())")
                                .arg(body));
}
