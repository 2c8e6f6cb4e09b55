/*
 * Offers help and feedback in the commands and the menu, and decides what a reader is told when a
 * title opens. After the first page has loaded, the opening is recorded and counted, and then at
 * most one message or onboarding request follows. The help window leads on to the news, an
 * overview laid over the screen, and the support page in the browser.
 */
#include "features/reader/help/HelpAndOnboardingCoordinator.h"

#include "clients/LocationsClient.h"
#include "clients/StorageClients.h"
#include "core/AnalyticsLogger.h"
#include "core/AppConfiguration.h"
#include "features/common/Browser.h"
#include "features/reader/help/HelpViewController.h"
#include "features/reader/model/ReaderViewModel.h"
#include "platform/Announcements.h"
#include "platform/AppFolders.h"
#include "state/UserState.h"
#include "ui/popups/TipBar.h"
#include "ui/sheets/Question.h"
#include "ui/sheets/SheetTitlebarViewController.h"

#include <QGuiApplication>

namespace {

/// Row by row, and within a row in the direction of reading.
QList<FeatureCallout> inScreenOrder(QList<FeatureCallout> callouts, const QWidget& screen)
{
    // Callouts without a control are dropped first, as the sort below uses each control to find
    // its place.
    callouts.removeIf([](const FeatureCallout& callout) { return !callout.control; });
    // Sorts by top edge, then by left edge. Corners at (300, 0), (20, 0) and (10, 40) come out as
    // 20, 300, 10 from left to right. For right-to-left reading x is negated, which gives 300, 20,
    // 10.
    std::ranges::sort(callouts, {}, [&](const FeatureCallout& callout) {
        const QPoint corner = callout.control->mapTo(&screen, QPoint());
        return std::pair(corner.y(), screen.isRightToLeft() ? -corner.x() : corner.x());
    });
    return callouts;
}

} // namespace

HelpAndOnboardingCoordinator::HelpAndOnboardingCoordinator(ReaderHost& host)
    : m_host(host), m_screen(&host.screen), m_book(host.reader.bookViewModel)
{
    using Item = MoreOptionsMenuCoordinator::Item;
    host.commands.add(Command::ShowHelp, [this] { showHelp(); });
    host.moreMenu.offer(Item::Help, this, {tr("Help"), "icon_help", tr("Open the help window")},
                        [this] { showHelp(); });
    host.moreMenu.offer(Item::Feedback, this,
                        {tr("Feedback"), "chat", tr("Go to our feedback page in your browser")}, [] {
                            openInBrowser(dependency<LocationsClient>().getReaderFeedbackSurveyUrl(),
                                          "ReaderFeedbackSurvey locations is nil");
                        });
    // Lets through only a value of true, and only the first, so later page loads do not count as
    // openings. Queued, it runs after the code that reported the load has finished.
    host.initialPageLoaded.filter(std::identity()).first().queued().subscribe(this, [this] {
        onBookOpened();
    });
}

void HelpAndOnboardingCoordinator::onBookOpened()
{
    UserState state;
    state.setHasUserOpenedBook(m_book->bookid, true);
    // Counted before the early return, so that openings are recorded even with onboarding turned
    // off or the screen hidden.
    const bool isFirstOpening = countOpening() == 1;
    if (!m_host.configuration.onboardingEnabled || !m_screen->isVisible())
        return;

    // The branches are tried in order and one at most is taken, so someone new to both tips gets
    // the imported file's tip now and the welcome at a later opening.
    if (m_book->book->isSideLoaded() && !state.hasSeenSideLoadingOnboarding()) {
        // Marked as seen when the tip is shown, whether or not it is read, so it does not come
        // back.
        state.setHasSeenSideLoadingOnboarding(true);
        const QString title = tr("You’re reading your own file");
        // The title is captured by copy because this runs when the tip's button is pressed, after
        // the method has returned.
        const auto explain = [this, title] {
            showNotice(title,
                       tr("Imported books can be read, searched and listened to, but they have no "
                          "highlights, notes, bookmarks, flashcards, citations or printing. For those, "
                          "put the file in “%1” and update your library.")
                           .arg(AppFolders::catalog()));
        };
        m_host.toolbar.tips->showTip({.title = title,
                                      .text = tr("Imported books can be read, searched and listened to."),
                                      .choices = {{tr("More Info"), explain}}});
    } else if (!state.hasSeen10_0Onboarding()) {
        state.setHasSeen10_0Onboarding(true);
        m_host.toolbar.tips->showTip(
            {.title = tr("Welcome to the reader"),
             .text = tr("Press F1 at any time for help and an overview of the controls.")});
    } else if (!isFirstOpening) {
        emit m_host.onboardingWanted();
    } else if (!state.firstTimeUser) {
        // Reached on a title's first opening, with the tips above already seen or not applicable.
        // Nothing is shown; only the version is recorded, and for a first-time user not even that.
        state.setOnboardingVersion("10.4");
    }
}

// Stores the raised count as well as returning it, so it must be called just once for each
// opening. The key contains the book's id, which gives every title its own count: a stored 0
// returns 1, the first opening.
qint64 HelpAndOnboardingCoordinator::countOpening() const
{
    const auto& account = dependency<LexoraUserStorageEntityClient>();
    const QString key = "BookOpenCountKey" + m_book->bookid;
    const qint64 count = account.getInt(key) + 1;
    account.setInt(count, key);
    return count;
}

void HelpAndOnboardingCoordinator::showHelp()
{
    auto* help = new HelpViewController;
    connect(help, &HelpViewController::whatsNewChosen, this, &HelpAndOnboardingCoordinator::showWhatsNew);
    connect(help, &HelpViewController::readerOverviewChosen, this,
            &HelpAndOnboardingCoordinator::showReaderOverview);
    connect(help, &HelpViewController::contactSupportChosen, this,
            [] { openInBrowser(dependency<LocationsClient>().getContactSupportUrl()); });
    SheetTitlebarViewController::show(m_screen, help, tr("Help"), {.owner = this});
}

void HelpAndOnboardingCoordinator::showReaderOverview()
{
    // An overview that is already there is kept, and no second one is laid over it. The callouts
    // are sorted here and not when they are offered, because their controls may have moved since.
    // The announcement is made in both cases.
    if (!m_overview)
        m_overview =
            new ReaderFeaturesOverlayViewController(inScreenOrder(m_host.callouts, *m_screen), m_screen);
    announceForAccessibility(tr("Showing Reader Overview"));
}

void HelpAndOnboardingCoordinator::showWhatsNew()
{
    logEvent(AnalyticsEvent::whats_new);
    showNotice(tr("What’s New in %1").arg(QGuiApplication::applicationDisplayName()),
               tr("Select text to highlight it, write a note, look up a word or make a flashcard, and find "
                  "it all again in the workbook. Search one title or your whole library, enlarge a figure, "
                  "answer practice questions, or have a title read aloud."));
}

// A question with a single choice serves as a plain notice, so there is no answer to handle.
void HelpAndOnboardingCoordinator::showNotice(const QString& title, const QString& text)
{
    askQuestion(m_screen, {.title = title,
                           .question = text,
                           .trueChoice = tr("Got It"),
                           .trueTooltip = tr("Close Window"),
                           .owner = this});
}
