/*
 * Carries out the library's actions by handing them to a set of collaborators that exist only
 * between start and tearDown. Calls that need them test m_parts first, so outside that span they
 * do nothing. The coordinator itself keeps what the collaborators share: the title in the details
 * panel, the widget or reader that the panel was opened from, and the state of the refresh.
 * Several methods are coroutines, so the state they rely on may have changed each time they
 * resume.
 */
#include "features/library/window/LibraryCoordinator.h"

#include "clients/AppClient.h"
#include "clients/LibraryServiceClient.h"
#include "core/AppConfiguration.h"
#include "core/Log.h"
#include "features/common/Browser.h"
#include "features/common/Notifications.h"
#include "features/common/WindowManaging.h"
#include "features/library/expirations/ExpirationsCoordinator.h"
#include "features/library/redeem/RedeemCoordinator.h"
#include "features/library/search/LibrarySearchCoordinator.h"
#include "features/library/window/ContainerCoordinator.h"
#include "features/library/window/DeviceCopies.h"
#include "features/library/window/ImportReport.h"
#include "features/library/window/LibraryCommands.h"
#include "features/library/window/LibraryReporter.h"
#include "features/library/window/Retry.h"
#include "features/library/window/TitleOpener.h"
#include "features/library/window/TopViewController.h"
#include "platform/AppFolders.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"

#include <QApplication>
#include <QClipboard>

// Members are built in this order and destroyed in reverse, so the menu commands, which were given
// the container's top view, go before the container does. They are optional because that view
// exists only after placeLibraryInMainVC.
struct LibraryCoordinator::Collaborators
{
    explicit Collaborators(LibraryCoordinator& library)
        : opener(library, library.m_windows), copies(library, library.m_windows, library.m_userState),
          reporter(*library.libraryViewModel()), redeem(library),
          expirations(library, library.m_windows, library.m_userState),
          container(library, library.m_windows, library.m_userState, library.m_urlScheme)
    {}

    TitleOpener opener;
    DeviceCopies copies;
    LibraryReporter reporter;
    RedeemCoordinator redeem;
    ExpirationsCoordinator expirations;
    ContainerCoordinator container;
    std::optional<LibraryCommands> commands;
};

LibraryCoordinator::LibraryCoordinator(QWidget* mainView, UserViewModel& user, WindowManaging& windows,
                                       const AppConfiguration& configuration)
    : LibraryActions(user.libraryViewModel_V2(), Switches::of(configuration)), m_mainView(mainView),
      m_windows(windows), m_urlScheme(configuration.urlScheme)
{
    user.mentivaIsEnabled.subscribe(this, [this](bool isEnabled) { mentivaEnabled.set(isEnabled); });
}

LibraryCoordinator::~LibraryCoordinator()
{
    // The collaborators hold references to this object, so they are destroyed while its members
    // still stand.
    tearDown();
}

void LibraryCoordinator::start()
{
    m_parts = std::make_unique<Collaborators>(*this);
    m_windows.restoreSavedWindowSize();
    m_parts->container.placeLibraryInMainVC(m_mainView);
    // The search opens its panel without going through presentBookInfoPanel. Recording the title,
    // the opener and the showing state here lets closeBookInfoPanel treat both panels alike.
    connect(m_parts->container.librarySearchCoordinator(), &LibrarySearchCoordinator::searchPanelOpened, this,
            [this](const BookViewModelPtr& book, QWidget* opener) {
                m_bookInfoBookViewModel = book;
                m_panelLaunchButton = opener;
                infoPanelShowing.set(true);
            });
    m_parts->commands.emplace(*this, m_parts->container.topViewController(),
                              [this] { return currentTitle(); });
    // Subscribed on behalf of the container, so the subscription ends with the collaborators and
    // not with the coordinator.
    unfilteredBooklist.subscribe(&m_parts->container, [this] { forgetWithdrawnTitles(); });
    // Activated only once the views, the commands and the subscription above are in place to
    // follow the model.
    libraryViewModel()->setActive(true);
    startExpiryNotices();
}

Job<> LibraryCoordinator::startExpiryNotices()
{
    const std::optional<QString> store = co_await dependency<LocationsClient>().getBookExpireCtaUrl();
    // Tested after the wait, since tearDown may have run in the meantime.
    if (m_parts)
        m_parts->expirations.scheduleExpiryToast(store);
}

void LibraryCoordinator::tearDown()
{
    // The refresh goes first: updateUnderOverlay uses m_parts without a test when it resumes.
    m_refresh.cancel();
    m_parts.reset();
    m_bookInfoBookViewModel = nullptr;
    selectedBookViewModel.set(nullptr);
}

BookViewModelPtr LibraryCoordinator::currentTitle() const
{
    // The title in the panel comes before the selected one, so menu commands act on what the
    // student is reading about.
    return m_bookInfoBookViewModel ? m_bookInfoBookViewModel : selectedBookViewModel.value();
}

void LibraryCoordinator::forgetWithdrawnTitles()
{
    const auto isGone = [this](const BookViewModelPtr& book) {
        // Compares the objects, not just the ids. A title whose id is now held by another view
        // model counts as gone too, so no stale object stays in the panel or the selection.
        return book && findBookViewModel(book->bookid) != book;
    };
    if (isGone(m_bookInfoBookViewModel))
        closeBookInfoPanel(true, true);
    if (isGone(selectedBookViewModel.value()))
        selectedBookViewModel.set(nullptr);
}

void LibraryCoordinator::openOrDownloadBook(BookViewModelPtr book)
{
    // Like the other forwarding methods below, does nothing before start or after tearDown.
    if (m_parts)
        m_parts->opener.openOrDownloadBook(book);
}

void LibraryCoordinator::downloadBookIfOnline(BookViewModelPtr book)
{
    if (m_parts)
        m_parts->opener.downloadBookIfOnline(book);
}

void LibraryCoordinator::openBook(BookViewModelPtr book, bool askToDownload)
{
    if (m_parts)
        m_parts->opener.openBook(book, askToDownload);
}

void LibraryCoordinator::bookHasExpired(BookViewModelPtr book)
{
    if (m_parts)
        m_parts->expirations.bookHasExpired(book);
}

void LibraryCoordinator::checkForBookUpdate(BookViewModelPtr book, bool showErrors)
{
    if (m_parts)
        m_parts->copies.checkForBookUpdate(book, showErrors);
}

void LibraryCoordinator::confirmRemoveFromDevice(BookViewModelPtr book)
{
    if (m_parts)
        m_parts->copies.confirmRemoveFromDevice(book);
}

Job<> LibraryCoordinator::copyOnlineURL(BookViewModelPtr book)
{
    co_await book->updateOnlineURL();
    // The address is read only after the update has been awaited; if there is still none, the
    // student gets an error and the clipboard stays as it was.
    if (const std::optional<QString> address = book->onlineURL.value()) {
        QApplication::clipboard()->setText(*address);
        showNotification(MyNotificationCategories::bookTextMsg, tr("Copy URL"),
                         tr("URL Copied (for ‘%1’)").arg(book->book->title()), book);
    } else {
        presentError(nullptr, tr("Copy URL"), tr("Can't get book URL!"));
    }
}

void LibraryCoordinator::showAccessCodeInfo(BookViewModelPtr book)
{
    // The title serves only the log, so the instructions are shown without one as well.
    if (book)
        logMessage("Showing access code infor for lxbid: " + book->bookid);
    askVerticalQuestion(
        nullptr,
        {.title = tr("Access Code Instructions"),
         .question =
             tr("Visit the publisher or third party website online to redeem your access code and start "
                "using your materials."),
         .trueChoice = tr("How to Find My Access Code"),
         .falseChoice = tr("Close"),
         .owner = this,
         .okMethod = [] { openInBrowser(dependency<LocationsClient>().getAccessCodeInstructionsUrl()); }});
}

void LibraryCoordinator::presentBookInfoPanel(BookViewModelPtr book, QWidget* opener, bool showsClaims)
{
    if (!m_parts)
        return;
    // The way back is recorded only when the panel opens. If A is opened from a button and B then
    // replaces it in the panel, closing still leads back to A's button.
    if (!infoPanelShowing.value()) {
        // Without a given opener, the widget that has the focus now is taken, before the panel can
        // take the focus.
        m_panelLaunchButton = opener ? opener : QApplication::focusWidget();
        m_panelLaunchReader = activeReader();
    }
    m_bookInfoBookViewModel = book;
    m_parts->container.showInfoPanel(book, showsClaims);
    infoPanelShowing.set(true);
}

void LibraryCoordinator::closeBookInfoPanel(bool dropTitle, bool refocusOpener)
{
    // The title is dropped even when no panel is showing. With dropTitle false it is kept, and
    // currentTitle goes on returning it after the panel has closed.
    if (dropTitle)
        m_bookInfoBookViewModel = nullptr;
    if (!m_parts || !infoPanelShowing.value())
        return;
    m_parts->container.removeInfoPanel();
    infoPanelShowing.set(false);
    // Both are emptied even if the focus is not to return, so that the next opening starts afresh.
    // The QPointers turn null if a widget has been destroyed since.
    const QPointer<QWidget> opener = std::exchange(m_panelLaunchButton, nullptr);
    const QPointer<QWidget> reader = std::exchange(m_panelLaunchReader, nullptr);
    if (!refocusOpener)
        return;
    // A panel opened from a reader leads back to that reader, provided it is still open. For one
    // opened from the library the stored reader is null, and the opener gets the focus instead.
    for (const auto& [book, view] : m_windows.openReaders()) {
        if (view == reader)
            return m_windows.openBook(book);
    }
    if (opener && opener->isVisible())
        opener->setFocus();
}

/// Null while the student is in the library.
QWidget* LibraryCoordinator::activeReader() const
{
    // The list is kept in a local, so that the iterator found in it and the end it is compared
    // with belong to the same list.
    const QList<OpenReader> readers = m_windows.openReaders();
    const auto active = std::ranges::find_if(readers, [](const OpenReader& reader) {
        return reader.view->isVisible() && reader.view->isActiveWindow();
    });
    return active == readers.end() ? nullptr : active->view;
}

void LibraryCoordinator::refreshLibrary(QWidget* focusAfterwards)
{
    // Stored even while a refresh is running: no second one starts, but the running one gives the
    // focus to the latest caller's widget.
    m_focusAfterLibraryRefresh = focusAfterwards;
    if (m_parts && libraryViewModel() && !m_refresh.isRunning())
        m_refresh = updateUnderOverlay();
}

Job<> LibraryCoordinator::updateUnderOverlay()
{
    logEvent(AnalyticsEvent::main_menu_sync_books);
    m_parts->container.showUpdatingOverlay();
    // Refused files are not listened for during the update; the subscription is made anew only
    // after one that succeeds.
    m_refusals.cancel();
    const std::optional<ErrorMessage> failure = co_await libraryViewModel()->updateLibrary();
    // Taken down before the outcome is looked at, so neither a failure nor a wait for a free
    // moment leaves the overlay up.
    m_parts->container.hideUpdatingOverlay();
    if (m_focusAfterLibraryRefresh && m_focusAfterLibraryRefresh->isVisible())
        m_focusAfterLibraryRefresh->setFocus();

    if (failure) {
        co_await momentToInterrupt(this);
        // The retry passes on the stored widget, so the focus still gets back to where the first
        // attempt was to put it.
        offerRetry(&m_parts->container, failure->title, failure->description,
                   [this] { refreshLibrary(m_focusAfterLibraryRefresh); });
    } else {
        showNotification(MyNotificationCategories::appTextMsg, tr("Library Update Complete"),
                         tr("Your book list has been updated"));
        // A file that is slow to read may be refused by a later refresh, which nobody asks for.
        m_refusals = dependency<LibraryServiceClient>().observeRefusedFiles().subscribe(
            &m_parts->container, [this](const auto& files) { tellOfRefusedFiles(files); });
    }
}

/// Those that the student put into the catalogue's folder. Once is enough for a file that stays there.
Job<> LibraryCoordinator::tellOfRefusedFiles(QMap<QString, QString> refused)
{
    constexpr qsizetype mostLines = 4; // a sheet does not scroll
    // Files that are no longer refused are forgotten, so they are reported again if they are
    // refused later. With a and b told and b and c now refused, a is forgotten, b is skipped and
    // only c is reported.
    m_toldRefusals.removeIf([&](const QString& file) { return !refused.contains(file); });
    refused.removeIf([this](const auto& file) { return m_toldRefusals.contains(file.key()); });
    if (refused.isEmpty())
        co_return;

    QStringList lines;
    for (const auto& [file, reason] : refused.asKeyValueRange()) {
        // With six new refusals, four get a line and the last line says “2 more”. Those two are
        // not marked as told, so a later report can name them.
        if (lines.size() == mostLines) {
            lines.append(tr("%1 more: update again to see which.").arg(refused.size() - mostLines));
            break;
        }
        lines.append(tr("“%1” was left out. %2").arg(file, reason));
        m_toldRefusals.insert(file);
    }
    // The files are marked as told before this wait, so a further report that arrives during it
    // does not repeat them.
    co_await momentToInterrupt(this);
    presentUnaskedAlert(tr("Some of Your Files Can’t Be Read"), lines.join("\n\n"));
}

void LibraryCoordinator::showLibrarySearch(const QString& term)
{
    if (!m_parts || !libraryViewModel())
        return;
    m_windows.focusLibraryWindow();
    logEvent(AnalyticsEvent::search_perform);
    // The tab is selected before the search starts, since turning to a tab closes the details
    // panel and puts the tab's page in place. An empty term only turns to the tab.
    libraryViewModel()->setSelectedTab(LibraryViewModel_V2::Tab::search);
    if (!term.isEmpty())
        m_parts->container.librarySearchCoordinator()->startSearch(term, PreferedSearchResults::title);
}

void LibraryCoordinator::showRedeem()
{
    if (m_parts)
        m_parts->redeem.showRedeem(QApplication::focusWidget());
}

void LibraryCoordinator::openStoreInBrowser(bool mainPage)
{
    const auto& locations = dependency<LocationsClient>();
    openInBrowser(mainPage ? locations.getStoreMainUrl() : locations.getStoreToolbarUrl());
}

void LibraryCoordinator::showMyAccount()
{
    // The event is logged only when the page is really about to be opened, not when the student is
    // offline.
    whenOnline(this, tr("My Account"), [] {
        logEvent(AnalyticsEvent::main_menu_my_account);
        openInBrowser(dependency<LocationsClient>().getMyAccountUrl(), "showMyAccount locations failure");
    });
}

void LibraryCoordinator::confirmSignOut()
{
    askQuestion(nullptr, {.title = tr("Sign Out"),
                          .question = tr("Are you sure you want to Sign Out?"),
                          .trueChoice = tr("Sign Out"),
                          .trueTooltip = tr("Yes, sign out of my account"),
                          .falseChoice = tr("Cancel"),
                          .falseToolTip = tr("Cancel and remain signed in"),
                          .owner = this,
                          .okMethod = [this] {
                              logEvent(AnalyticsEvent::main_menu_sign_out);
                              m_windows.onSignOut(true);
                          }});
}

Job<> LibraryCoordinator::postSideLoading(QStringList newFiles, QStringList failedToDelete,
                                          QStringList unreadable)
{
    // An import without any files ends here, before it waits for a moment to show a sheet.
    if (newFiles.isEmpty() && failedToDelete.isEmpty() && unreadable.isEmpty())
        co_return;
    co_await momentToInterrupt(this); // the file may have been opened from the desktop
    const ImportReport report = ImportReport::of(newFiles, failedToDelete, unreadable);
    Question question;
    question.title = report.heading();
    question.question = report.text();
    question.owner = this;
    question.falseChoice = tr("Close");
    // The first case that fits decides the button: PDF files, then other failures, then one book,
    // then several. Three books added beside one PDF therefore offer the folder, not the books.
    if (!report.pdfFiles.isEmpty()) {
        question.trueChoice = tr("Show Folder");
        question.okMethod = [] {
            dependency<AppClient>().openExternalBrowser(QUrl::fromLocalFile(AppFolders::catalog()));
        };
    } else if (report.hasFailures()) {
        question.trueChoice = tr("Choose a File...");
        // Deferred with callSoon, so that the file dialog is not opened from within the answer to
        // this sheet.
        question.okMethod = [this] { callSoon(this, [] { CommandTable::perform(Command::Open, nullptr); }); };
    } else if (report.addedIds.size() == 1) {
        question.trueChoice = tr("Open book");
        question.okMethod = [this, id = report.addedIds.first()] { m_windows.openBookWithId(id); };
    } else {
        // Two or more books were added. None at all cannot get here, because a copied file without
        // a book counts as unreadable and so as a failure.
        question.trueChoice = tr("View All Books");
        question.okMethod = [this] {
            // The model is looked up when the button is pressed, not when the sheet is made,
            // because it may be gone by then.
            if (LibraryViewModel_V2* model = libraryViewModel())
                model->setSelectedTab(LibraryViewModel_V2::Tab::myLibrary);
        };
    }
    askQuestion(nullptr, question);
}
