/*
 * Runs a real WindowController over a fake library, so that tests can open titles, restart the
 * window manager and drive menu commands. The constructor fills in the configuration before
 * start() builds the controller, and signIn() then hands it the user, the library and the reader
 * factory. Each reader is a text field from makeReader(), whose callbacks write to readerEvents
 * and lastRequest for the test to check. Calls that change windows drain the event queue, so
 * queued work is done before a test looks.
 */
#include "app/windows/WindowManagerFixture.h"

#include "app/menus/MainMenu.h"
#include "clients/MockBook.h"
#include "ui/text/BasicTextField.h"

#include <QApplication>

namespace {

class DownloadedBook : public MockBook
{
public:
    explicit DownloadedBook(const QString& id)
        : MockBook(std::make_shared<LXBookMetadata>(LXBookMetadata({.id = id, .title = id, .kind = "ebook"})))
    {}

    bool isDownloaded() const override { return m_isDownloaded; }
    void deleteFromDevice() override { m_isDownloaded = false; }

private:
    bool m_isDownloaded = true;
};

QWidget* activeTab()
{
    // A change of active window may still be queued, so it is let through before the application
    // is asked. The active window must be a TabWindow here.
    drainEvents();
    return qobject_cast<TabWindow*>(QApplication::activeWindow())->currentTab();
}

} // namespace

WindowManagerFixture::WindowManagerFixture()
{
    config.brand = "Pellora";
    config.appearanceEnabled = true;
    config.sideLoadedFolder = PraxionSession::appConfig()->getSideLoadedBooksFolder();
    library.unfilteredBooklist.set(BookList());
    start();
}

void WindowManagerFixture::addTitles(const QStringList& ids)
{
    // The list is copied, extended and set once, so a second call adds to the titles of the first.
    BookList books = *library.unfilteredBooklist.value();
    for (const QString& id : ids)
        books << std::make_shared<BookViewModel>(std::make_shared<DownloadedBook>(id));
    library.unfilteredBooklist.set(books);
}

void WindowManagerFixture::open(const QStringList& ids)
{
    for (const QString& id : ids)
        windows->openBookWithId(id);
    drainEvents();
}

void WindowManagerFixture::signIn()
{
    windows->beginLibrary(user, library, std::bind_front(&WindowManagerFixture::makeReader, this));
    windows->setWindowTitle("Home");
    windows->restoreSavedWindowSize();
    windows->reopenBooks(*library.unfilteredBooklist.value());
    drainEvents();
}

void WindowManagerFixture::restart()
{
    // The old controller is gone before start() makes the next. Clearing the events in between
    // drops the closings of the old readers and leaves those of the reopened titles.
    windows->endLibrary();
    windows.reset();
    readerEvents.clear();
    start();
    signIn();
}

TabWindow* WindowManagerFixture::windowOf(const QString& id) const
{
    for (const auto& [book, view] : windows->openReaders()) {
        if (book->bookid == id)
            return static_cast<TabWindow*>(view->window());
    }
    return nullptr;
}

QStringList WindowManagerFixture::tabTitles(const TabWindow& window)
{
    QStringList titles;
    for (const QWidget* tab : window.tabs())
        titles << tab->windowTitle();
    return titles;
}

bool WindowManagerFixture::perform(Command command)
{
    const bool performed = CommandTable::perform(command, activeTab());
    drainEvents();
    return performed;
}

CommandState WindowManagerFixture::stateOf(Command command)
{
    return CommandTable::stateOf(command, activeTab());
}

QStringList WindowManagerFixture::rowsOf(Command submenu) const
{
    QMenu* menu = mainWindow().mainMenu().actionFor(submenu)->menu();
    // Emitting the signal stands in for opening the menu, so rows that are filled in at that
    // moment are there to be read.
    emit menu->aboutToShow();
    QStringList rows;
    for (const QAction* row : menu->actions()) {
        if (!row->isSeparator())
            rows << (row->isEnabled() ? row->text() : '[' + row->text() + ']');
    }
    return rows;
}

void WindowManagerFixture::choose(Command submenu, const QString& row) const
{
    // A disabled row is listed in brackets and so fails to match its plain text. On failure
    // ASSERT_THAT returns, which keeps the search below from dereferencing the end of the list.
    ASSERT_THAT(rowsOf(submenu), testing::Contains(row));
    const QList<QAction*> rows = mainWindow().mainMenu().actionFor(submenu)->menu()->actions();
    (*std::ranges::find(rows, row, &QAction::text))->trigger();
}

void WindowManagerFixture::start()
{
    libraryView = new QWidget;
    windows = std::make_unique<WindowController>(config, libraryView);
    // restart() does not reset this count, so it runs on across controllers.
    QObject::connect(windows.get(), &WindowController::quitRequested, [this] { ++quitRequests; });
    windows->setWindowSizeCentered(400, 300);
    showAndActivate(mainWindow());
}

ReaderWindows::Reader WindowManagerFixture::makeReader(const BookViewModelPtr& book,
                                                       const OpenBookRequest& request)
{
    const QString id = book->bookid;
    readerEvents << "made " + id + (request.delayedOpen ? " delayed" : "");
    auto* field = new BasicTextField;
    field->setText(id);
    // The callbacks keep a copy of the id and the fixture's address, and canStoreTypedText is read
    // at each call, so a test may change it later. The fixture declares windows after the fields
    // written here, so it is destroyed first and late calls still find them alive.
    return {.view = field,
            .moveTo =
                [=, this](const OpenBookRequest& target) {
                    readerEvents << "moved " + id;
                    lastRequest = target;
                },
            .close = [=, this] { readerEvents << "closed " + id; },
            .storeTypedText = [this] { return canStoreTypedText; }};
}
