#pragma once

#include "app/support/TestApplication.h"
#include "ui/support/Driving.h"

#include <gmock/gmock.h>

class ViewerBookViewController;

/// The steps that the journeys are told in: what a student does with the whole program, and what she sees.
/// A step ends once its effect shows, and throws, listing what is on screen, if that never happens.
class Journey : public testing::Test
{
protected:
    /// Nobody has an account yet, and the program has never run.
    explicit Journey(TestPublisher::Samples samples = TestPublisher::Samples::Included);

    // Anywhere

    void waitFor(const QString& what, const std::function<bool()>& condition);
    void see(const QString& name);
    /// The same for a part of a name.
    void seeMentionOf(const QString& text);
    static bool isMentioned(const QString& text);
    void press(const QString& name);
    /// Presses a button of the question or sheet that is up.
    void answer(const QString& choice);
    void type(const QString& field, const QString& text);
    void choose(Command command);

    /// Tells the story to a signed-in program in another process, which gets SIGKILL the moment it ends.
    /// That process runs the test anew as far as this call, so the test must begin with it.
    void inARunThatIsKilled(const std::function<void()>& story);

    // The account

    void createAccount(const QString& firstName, const QString& email);
    void signIn(const QString& email);
    void signOut();
    /// Spares a journey the sign-in screen.
    void launchSignedIn();

    // The library

    void goToShelf(const QString& name);
    QWidget* scrollToCard(const QString& name);
    /// These three click the title's cover in My Library.
    void startDownload(const QString& title);
    void open(const QString& title);
    void downloadAndOpen(const QString& title);
    void redeem(const QString& code);
    /// An EPUB among the student's own files.
    QString ownFile(const QString& name, const EpubBuilder& epub);

    // A title

    void seeTitleOpen(const QString& title);
    void seePage(const QString& label);
    /// Waits until the words of an EPUB are within the view.
    void seeText(const QString& words);
    void goToPage(const QString& label);
    void bookmarkPage();
    static bool isPageBookmarked() { return isShowing("Remove Bookmark"); }
    /// A computed style of the EPUB's running text, such as "font-size".
    QString textStyle(const QString& property);

    /// The view of the title on show, if there is one, and the page that it has arrived at.
    ViewerBookViewController* pageView() const;
    QString currentPage() const;
    /// Runs a function body that sees `frame`, which holds the EPUB's chapter on show, and its `paragraphs`.
    QVariant evaluateInChapter(const QString& body) const;

    TestApplication app;
    QTemporaryDir ownFiles;

private:
    void submitSignInForm(const QString& button, const QVariantMap& fields);
    void seeSignInPage(const QString& button);
};
