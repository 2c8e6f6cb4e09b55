/*
 * Ties together the main window's readers, menus, importer and notifications, and outlives the
 * library it shows. `beginLibrary` and `endLibrary` enclose the time in which `m_library`,
 * `m_readers` and `m_titleMenus` are set; outside it they are null, so methods that need them
 * check first. Books go to the readers, local files to the importer and links to the link handler.
 * The user's choices are published values, stored when they change.
 */
#include "app/WindowController.h"

#include "app/EpubImporter.h"
#include "app/menus/HelpCommands.h"
#include "app/menus/TitleMenus.h"
#include "app/windows/TabWindow.h"
#include "app/windows/UtilityWindows.h"
#include "app/windows/WindowList.h"
#include "app/windows/WindowPosition.h"
#include "clients/StorageClients.h"
#include "core/AppConfiguration.h"
#include "core/Log.h"
#include "features/common/NotificationPresenter.h"
#include "features/library/model/LibraryActions.h"
#include "features/reader/window/BookViewController.h"
#include "platform/Announcements.h"
#include "platform/UserDefaults.h"

namespace {

/// Lets the library appear, and its window take its size, before a reader starts to load.
constexpr auto libraryDrawingTime = 200ms;

} // namespace

// Several members are built from `*m_windows`. Members are initialised in the order of their
// declaration, not of this list, so `m_windows` has to be declared before them.
WindowController::WindowController(const AppConfiguration& appConfig, QWidget* mainView)
    : m_appConfig(appConfig), m_windows(std::make_unique<WindowList>(mainView)),
      m_position(std::make_unique<WindowPosition>(m_windows->mainWindow())),
      m_utilityWindows(std::make_unique<UtilityWindows>(*m_windows, appConfig.brand)),
      m_importer(std::make_unique<EpubImporter>(appConfig.getSideLoadedBooksFolder(), mainView)),
      m_notifications(std::make_unique<NotificationPresenter>(*this))
{
    connect(m_windows.get(), &WindowList::quitRequested, this, &WindowController::quitRequested);
    keepChoicesStored();
    offerCommands();
    followImports();
}

// Defined here because destroying the `unique_ptr` members needs their complete types, which this
// file includes.
WindowController::~WindowController() = default;

TabWindow* WindowController::libraryWindow() const
{
    return &m_windows->mainWindow();
}

const QWidget& WindowController::libraryView() const
{
    return *m_windows->libraryView();
}

void WindowController::setWindowSizeCentered(int width, int height)
{
    m_position->setWindowSizeCentered({width, height});
}

void WindowController::beginLibrary(UserViewModel& user, LibraryActions& library,
                                    ReaderWindows::ReaderFactory makeReader)
{
    m_library = &library;
    m_importer->setSignedIn(true);
    // A caller may bring its own factory. In the usual one, `std::ref` keeps `bind_front` from
    // copying the user model.
    if (!makeReader)
        makeReader = std::bind_front(&WindowController::makeBookViewController, this, std::ref(user));
    m_readers = std::make_unique<ReaderWindows>(*m_windows, openBooksInNewWindow, std::move(makeReader));
    m_titleMenus = std::make_unique<TitleMenus>(TitleMenus::Library{
        .titles = [&library] { return library.unfilteredBooklist.value().value_or(BookList()); },
        .favorites = [&library] { return library.favoritesBooklist.value().value_or(BookList()); },
        .open =
            [this](const BookViewModelPtr& book) {
                if (m_library)
                    m_library->openBook(book, true);
            }});

    // No list is not the same as an empty list: the first closes nothing, while the second names
    // no title to keep. `m_readers` is tested too, because `reset` makes it null before it
    // destroys the readers.
    library.unfilteredBooklist.subscribe(m_readers.get(), [this](const std::optional<BookList>& titles) {
        if (titles && m_readers)
            m_readers->closeTitlesNotIn(*titles);
    });
    library.unfilteredBooklist.filter(&std::optional<BookList>::has_value)
        .first()
        .subscribe(m_readers.get(), [readers = m_readers.get()](const std::optional<BookList>& titles) {
            // The inner `=` copies the list, since the reference `titles` is not good for longer
            // than this call.
            callAfter(libraryDrawingTime, readers, [=] { readers->loadAhead(*titles); });
        });
    library.titlePressed.queued().subscribe(m_readers.get(), &BookViewController::prepareFor);
}

// Builds a reader and the callbacks through which `ReaderWindows` works it. They hold a bare
// pointer, so none may be called once the view is deleted. `m_library` must be set, as it is from
// `beginLibrary` to `endLibrary`.
ReaderWindows::Reader WindowController::makeBookViewController(UserViewModel& user,
                                                               const BookViewModelPtr& book,
                                                               const OpenBookRequest& request)
{
    auto* view = new BookViewController;
    view->populate({*this, user, *m_library, m_appConfig, *m_windows->libraryView()}, book, request);
    return {.view = view,
            .moveTo = std::bind_front(&BookViewController::onOpenBook, view),
            .close = [view] { view->tearDown(); },
            .storeTypedText = [view] { return view->storeTypedText(); }};
}

void WindowController::endLibrary()
{
    // Saving stops before the window changes, as it does when it shrinks for the sign-in.
    // `m_library` is cleared only after the readers, which were given a reference to it, are gone.
    // With no library this does no harm: resetting a null pointer has no effect.
    m_position->stopSaving();
    m_importer->setSignedIn(false);
    m_titleMenus.reset();
    m_readers.reset();
    m_library = nullptr;
    // Messages on show or on their way name titles, which the next account must not see.
    m_notifications = std::make_unique<NotificationPresenter>(*this);
}

void WindowController::closeAllButLibrary()
{
    if (m_readers)
        m_readers->closeAllButLibrary();
}

bool WindowController::storeTypedText()
{
    return !m_readers || !m_readers->storeTypedText();
}

void WindowController::afterStoringTypedText(const std::function<void()>& proceed)
{
    m_readers ? m_readers->afterStoringTypedText(proceed) : proceed();
}

// A requested sign-out first lets the readers store typed text, because they are closed along with
// the library. With `false` the signal goes out at once.
void WindowController::onSignOut(bool requestSignOut)
{
    if (requestSignOut)
        afterStoringTypedText([this] { emit signOutRequested(true); });
    else
        emit signOutRequested(false);
}

void WindowController::close(const BookViewModel& book)
{
    if (!m_readers)
        return;
    // Here only an expired title has its figure viewer closed. The overload for `Book` closes it
    // in any case, since it answers `willReplace`, when the title's file may be about to change.
    if (book.hasExpired())
        m_readers->figureViewers.closeFigureViewer(book.bookid);
    m_readers->close(book.bookid);
}

void WindowController::close(const Book& book)
{
    if (!m_readers)
        return;
    m_readers->figureViewers.closeFigureViewer(book.id());
    if (m_readers->isOpen(book.id()))
        m_readers->close(book.id());
}

// Takes charge of `screen`: if there are no readers, or they turn it down, it is deleted here, so
// the caller must not use it afterwards without knowing that it was shown.
void WindowController::openFlashcardReview(const BookViewModelPtr& book, QWidget* screen)
{
    logMessage("WindowManager::openFlashcardReview()");
    if (!m_readers || !m_readers->openFlashcardReview(book, screen))
        delete screen;
}

void WindowController::closeFlashcardReview(const BookViewModel& book)
{
    if (m_readers)
        m_readers->closeFlashcardReview(book.bookid);
}

// As with the flashcards, the caller gives `viewer` away, and it is deleted if nobody is there to
// show it. The choice between window and tab is read at this moment, so a later change does not
// move the viewer.
void WindowController::openFigureViewer(const BookViewModelPtr& book, QWidget* viewer)
{
    if (m_readers)
        m_readers->openFigureViewer(book, viewer, openFigureViewerInNewWindow.value());
    else
        delete viewer;
}

void WindowController::reopenBooks(const QList<BookViewModelPtr>& books)
{
    // Once the readers have reopened books, a further call does nothing, not even for pending
    // files. `beginLibrary` makes new readers, so the next library starts afresh.
    if (!m_readers || m_readers->hasReopenedBooks())
        return;
    m_readers->reopenBooks(books);
    m_importer->openPendingUrls();
}

bool WindowController::reopenedBooksFromLastSession() const
{
    return m_readers && m_readers->hasReopenedBooks();
}

QList<OpenReader> WindowController::openReaders() const
{
    return m_readers ? m_readers->openReaders() : QList<OpenReader>();
}

// Takes all local files but only the first link: two files and two links import both files and
// open one link. Relative addresses are dropped.
void WindowController::openFiles(const QList<QUrl>& urls)
{
    QList<QUrl> files;
    std::ranges::copy_if(urls, std::back_inserter(files), &QUrl::isLocalFile);
    if (!files.isEmpty())
        m_importer->handleFileURLs(files);

    const auto link =
        std::ranges::find_if(urls, [](const QUrl& url) { return !url.isLocalFile() && !url.isRelative(); });
    if (link != urls.end())
        openLink(*link);
}

void WindowController::focusLibraryWindow()
{
    m_windows->bringForward(m_windows->libraryView());
}

void WindowController::showFavorites()
{
    // The model can be missing even when there is a library; then neither the tab nor the window
    // changes.
    if (LibraryViewModel_V2* model = m_library ? m_library->libraryViewModel() : nullptr) {
        model->setSelectedTab(LibraryViewModel_V2::Tab::favorites);
        focusLibraryWindow();
    }
}

void WindowController::setWindowTitle(const QString& title)
{
    // The launch and sign-in screens, which have no library, keep a plain title even on the
    // development server.
    const bool isDevelopment =
        m_library && m_appConfig.getServiceTarget() == LXServiceTargetEnum::Development;
    m_windows->libraryView()->setWindowTitle(isDevelopment ? title + " - Development Server" : title);
}

void WindowController::restoreSavedWindowSize()
{
    if (m_library)
        m_position->restoreSavedWindowSize();
}

QWidget* WindowController::openUtilityWindow(UtilityWindow kind, const std::function<QWidget*()>& makeContent)
{
    return m_utilityWindows->open(kind, makeContent);
}

void WindowController::internalOpenBook(const BookViewModelPtr& book, const OpenBookRequest& request)
{
    // A book counts as recent only if it was opened. One check serves both members, since
    // `m_titleMenus` is made and dropped together with `m_readers`.
    if (m_readers && m_readers->open(book, request))
        m_titleMenus->addRecentBook(*book);
}

BookViewModelPtr WindowController::findBookViewModel(const QString& bookId) const
{
    return m_library ? m_library->findBookViewModel(bookId) : nullptr;
}

void WindowController::keepChoicesStored()
{
    keepStored(confirmOnApplicationClose, "ConfirmOnQuit");
    keepStored(openBooksInNewWindow, "OpenBooksInNewWindow");
    keepStored(openFigureViewerInNewWindow, "OpenFigureViewersInNewWindow");

    // The shared object already holds the preference, so it is the source here, not the storage.
    // Changes are applied and then stored as a number, so the enumerators must keep their values
    // or old settings would change their meaning.
    appearance.set(Appearance::shared().preference());
    appearance.dropFirst().subscribe(this, [](Appearance::Preference chosen) {
        Appearance::shared().setPreference(chosen);
        UserDefaults::set("Appearance", int(chosen));
    });
}

// A stored value replaces the default before the subscription is made. `dropFirst` passes over the
// value that is current at that time, so just starting the program writes nothing.
void WindowController::keepStored(Published<bool>& choice, const QString& key)
{
    if (const auto& storage = dependency<AnonymousUserStorageEntityClient>(); storage.hasAttribute(key))
        choice.set(storage.getBool(key));
    choice.dropFirst().subscribe(
        this, [key](bool isOn) { dependency<AnonymousUserStorageEntityClient>().setBool(isOn, key); });
}

void WindowController::offerAppearanceChoices()
{
    using enum Appearance::Preference;
    const bool isOffered = m_appConfig.appearanceEnabled;
    m_commands.add(Command::AppearanceMenu, {}, [=] { return CommandState::shownIf(isOffered); });

    // `offer` may capture by reference, as it runs only inside this method. The callbacks it hands
    // over are kept, so they copy `choice` and `isOffered`.
    const auto offer = [&](Command command, Appearance::Preference choice) {
        m_commands.add(
            command, [=, this] { appearance.set(choice); },
            [=, this] {
                return CommandState{.visible = isOffered, .checked = appearance.value() == choice};
            });
    };
    offer(Command::SelectLightAppearance, Light);
    offer(Command::SelectDarkAppearance, Dark);
    offer(Command::SelectAutoAppearance, System);
}

void WindowController::offerCommands()
{
    m_commands.addSwitch(Command::ToggleConfirmOnQuit, confirmOnApplicationClose);
    m_commands.addSwitch(Command::ToggleOpenBooksInNewWindow, openBooksInNewWindow);
    m_commands.addSwitch(Command::ToggleOpenFigureViewersInNewWindow, openFigureViewerInNewWindow);
    offerAppearanceChoices();
    offerHelpCommands(m_commands, *this, m_appConfig);

    m_commands.add(Command::ShowPreferences, [this] {
        emit settingsRequested();
        if (!m_library)
            announceForAccessibility(tr("Showing Settings window"));
    });
    // The panel needs a library, unlike files that reach `openFiles`: those are accepted earlier
    // and wait in the importer.
    m_commands.add(
        Command::Open, [this] { m_importer->showOpenPanel(); },
        [this] { return CommandState::enabledIf(m_library); });
}

void WindowController::followImports()
{
    const EpubImporter* importer = m_importer.get();
    connect(importer, &EpubImporter::willImport, this, &WindowController::focusLibraryWindow);
    // This connection has to stay direct. If it were queued, the importer would go on to the file
    // before the reader had been told to close.
    connect(importer, &EpubImporter::willReplace, this, qOverload<const Book&>(&WindowController::close));
    connect(importer, &EpubImporter::imported, this, &WindowController::filesImported);
}

void WindowController::openLink(const QUrl& url)
{
    m_windows->bringForward(m_windows->mainWindow().currentTab());
    logMessage("handleLBKLink(" + url.toString(QUrl::FullyEncoded | QUrl::RemovePassword) + ")");
    // Having no handler counts the same as a handler that returns false. The window is already in
    // front by then, so the failure appears where the user is looking.
    if (!m_linkHandler || !m_linkHandler(url))
        reportUnknownLink();
}

void WindowController::reportUnknownLink()
{
    logMessage("handleLBKLink failed");
    // Borrows the importer's message, so links and files fail in the same words.
    m_importer->reportFailure();
}
