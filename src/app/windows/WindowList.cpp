/*
 * Creates, fills, merges and deletes the windows, with `m_ownedWindows` for their lifetime and
 * `m_entries` for the close callbacks. A user's request to close a tab arrives as a signal from
 * its `TabWindow`, and `closeTab` runs the stored callback, which is expected to come back through
 * `myWindowClose`. Tabs change windows through `takeTab` and `insertTab`, and a window that loses
 * its last tab is hidden at once and deleted later. Beside a full-screen main window, a new one is
 * brought in by a timed sequence.
 */
#include "app/windows/WindowList.h"

#include "app/windows/TabWindow.h"
#include "core/Log.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/RotorHandler.h"

namespace {

constexpr QSize smallestWindow(250, 250);
constexpr QPoint cascadeOffset(32, 32);
constexpr int cascadeLength = 6;
constexpr auto fullScreenTransition = 700ms;
constexpr auto fullScreenSettling = 1200ms;

TabWindow* windowOf(const QWidget* content)
{
    // Valid only for content inside a `TabWindow`; a utility window is its own `window()` and must
    // not be passed here.
    return static_cast<TabWindow*>(content->window());
}

/// F6 steps through the regions of the current tab only, since a hidden widget's shortcuts are off.
void installRotors(QWidget* content)
{
    new RotorHandler(content);
}

} // namespace

// `makeWindow` runs in the initialiser list and appends to `m_ownedWindows`, so that member has to
// be declared before `m_mainWindow`.
WindowList::WindowList(QWidget* libraryView) : m_libraryView(libraryView), m_mainWindow(makeWindow())
{
    Sheet::setFirstWindow(m_mainWindow);
    installRotors(libraryView);
    m_mainWindow->insertTab(0, libraryView, TabWindow::Closable::No);
    m_commands.add(Command::ShowLibrary, [this] { bringForward(m_libraryView); });
    m_commands.add(
        Command::MergeAllWindows, [this] { mergeAllWindows(); },
        [this] { return CommandState::enabledIf(!otherWindows().isEmpty()); });
}

WindowList::~WindowList()
{
    // Goes from the newest window to the oldest, so the main window, made first, is deleted last.
    // Pointers to windows already gone are null and skipped.
    while (!m_ownedWindows.isEmpty()) {
        if (QWidget* window = m_ownedWindows.takeLast()) {
            // Otherwise `destroyed` and other signals would call back into this object while it is
            // being torn down.
            window->disconnect(this);
            delete window;
        }
    }
}

void WindowList::createNewWindow(QWidget* content, const QString& title, bool openInNewWindow,
                                 std::function<void()> onCloseRequest)
{
    // Undoes the disabling done by `holdOutOfSight`.
    content->setEnabled(true);
    content->setWindowTitle(title);
    installRotors(content);
    // Comes before the tab appears, so its close callback is there from the start.
    enlist(content, std::move(onCloseRequest));
    if (!openInNewWindow) {
        // The newest tab stands right after the library, ahead of older ones: with the library at
        // 0 it gets index 1.
        m_mainWindow->insertTab(int(m_mainWindow->tabs().indexOf(m_libraryView)) + 1, content);
    } else {
        TabWindow* window = makeWindowLike(*m_mainWindow);
        window->insertTab(0, content);
        if (m_mainWindow->isFullScreen())
            showBesideFullScreen(window);
    }
    bringForward(content);
}

/// A hidden page would not load, so it lies above the window's edge instead.
void WindowList::holdOutOfSight(QWidget* content)
{
    content->setEnabled(false);
    content->setParent(m_mainWindow);
    // Same size as the library, so the layout will fit later: for a library of 900 by 600 the
    // content covers y from -600 up to 0.
    content->setGeometry(m_libraryView->rect().translated(0, -m_libraryView->height()));
    content->show();
}

void WindowList::addUtilityWindow(QWidget* window)
{
    m_ownedWindows << window;
    enlist(window, {});
    // The widget is already being destroyed when this runs, so `delist` uses the pointer merely as
    // a key.
    connect(window, &QObject::destroyed, this, [this, window] { delist(window); });
}

void WindowList::bringForward(QWidget* content)
{
    // During the wait in `showBesideFullScreen` the new window must not appear yet; that job
    // brings it forward itself.
    if (windowOf(content) != m_waitingWindow)
        windowOf(content)->bringForward(content);
}

void WindowList::myWindowClose(QWidget* content)
{
    // Comes first, since the window is found through the content's parents.
    takeTab(content);
    // Deferred, as the call may come from an event handler of the content itself.
    content->deleteLater();
    delist(content);
}

TabWindow* WindowList::makeWindow()
{
    auto* window = new TabWindow;
    window->setMinimumSize(smallestWindow);
    // Drops the entries of windows deleted since the last call.
    m_ownedWindows.removeAll(nullptr);
    m_ownedWindows << window;

    connect(window, &TabWindow::closeRequested, this, [this, window] { closeWindowAndTabs(window); });
    connect(window, &TabWindow::tabCloseRequested, this, &WindowList::closeTab);
    connect(window, &TabWindow::tabDetachRequested, this, &WindowList::moveTabToNewWindow);
    connect(window, &TabWindow::tabActivated, this, &WindowList::tabActivated);
    return window;
}

TabWindow* WindowList::makeWindowLike(const TabWindow& model)
{
    // Worked out from the number of other windows: with none the offset is 32 each way, with five
    // it is 192, and with six it is 32 again.
    const QPoint offset = cascadeOffset * (int(otherWindows().size()) % cascadeLength + 1);
    // A maximized or full-screen model hands on the frame it would return to, not the whole
    // screen.
    const QRect frame = model.normalGeometry().isValid() ? model.normalGeometry() : model.geometry();
    TabWindow* window = makeWindow();
    window->setGeometry(fitRectOnMainScreen(frame.translated(offset), mainScreenRect(&model)));
    return window;
}

QList<TabWindow*> WindowList::otherWindows() const
{
    QList<TabWindow*> windows;
    for (QWidget* owned : m_ownedWindows) {
        // Utility windows fail the cast, and emptied windows that still wait for deletion have no
        // current tab.
        auto* window = qobject_cast<TabWindow*>(owned);
        if (window && window != m_mainWindow && window->currentTab())
            windows << window;
    }
    return windows;
}

void WindowList::takeTab(QWidget* content)
{
    // The removed content stays a child of this window, so `moveTab` has to insert it elsewhere
    // before the deferred deletion runs, or it would be deleted too.
    TabWindow* window = windowOf(content);
    window->removeTab(content);
    if (!window->currentTab()) {
        window->hide();
        window->deleteLater();
    }
}

/// Whoever writes in it goes on writing there, also if the editor has closed on the way: its row opens it
/// again.
void WindowList::moveTab(QWidget* content, TabWindow* window)
{
    // A `QPointer`, because the move may delete the focused widget. If it is merely hidden, the
    // loop below climbs to the nearest parent that shows, at most to the content.
    QPointer keyboardOwner = content->focusWidget();
    takeTab(content);
    window->insertTab(-1, content);
    while (keyboardOwner && keyboardOwner != content && !keyboardOwner->isVisibleTo(content))
        keyboardOwner = keyboardOwner->parentWidget();
    if (keyboardOwner)
        keyboardOwner->setFocus();
}

void WindowList::closeTab(QWidget* content)
{
    // The callback is taken as a copy, so `delist` may remove the entry while it runs. Content
    // without a callback is left alone.
    if (content == m_libraryView)
        emit quitRequested();
    else if (const auto onCloseRequest = m_entries.value(content))
        onCloseRequest();
}

void WindowList::closeWindowAndTabs(TabWindow* window)
{
    if (window == m_mainWindow)
        return emit quitRequested();
    // `tabs` returns a list of its own, so callbacks may take tabs away during the loop.
    for (QWidget* content : window->tabs())
        closeTab(content);
}

/// The library never leaves the main window, so when it is to be alone the other tabs go.
void WindowList::moveTabToNewWindow(QWidget* content)
{
    QList<QWidget*> leaving = content == m_libraryView ? m_mainWindow->tabs() : QList{content};
    leaving.removeOne(m_libraryView);

    // Made before the move, while the content's present window can still serve as the model.
    TabWindow* window = makeWindowLike(*windowOf(content));
    for (QWidget* tab : leaving)
        moveTab(tab, window);
    // Needed when the library is to be alone: `bringForward` then goes to the main window, not to
    // this one.
    window->show();
    bringForward(content);
}

void WindowList::mergeAllWindows()
{
    // The tab to end up in front, unless one of the other windows is active. That is checked
    // before its tabs move, since the window is hidden when the last one leaves.
    QWidget* front = m_mainWindow->currentTab();
    for (TabWindow* window : otherWindows()) {
        if (window->isActiveWindow())
            front = window->currentTab();
        for (QWidget* tab : window->tabs())
            moveTab(tab, m_mainWindow);
    }
    bringForward(front);
}

/// Desktops keep a full-screen window above new ones, so the main window steps out of full screen while
/// the new one appears; then both go in.
Job<> WindowList::showBesideFullScreen(QPointer<TabWindow> window)
{
    m_waitingWindow = window;
    m_mainWindow->toggleFullScreen();
    co_await delay(fullScreenTransition);
    m_waitingWindow = nullptr;
    // The user may have closed the window or emptied it during the wait.
    if (window && window->currentTab())
        bringForward(window->currentTab());

    // Gives the new window time to appear. The check leaves the main window alone if it has gone
    // back to full screen meanwhile.
    co_await delay(fullScreenTransition);
    if (!m_mainWindow->isFullScreen())
        m_mainWindow->toggleFullScreen();

    // The new window enters full screen after about 700 + 700 + 1200 = 2600 ms, and is brought
    // forward again because the main window may have covered it.
    co_await delay(fullScreenSettling);
    if (window && window->currentTab() && !window->isFullScreen()) {
        bringForward(window->currentTab());
        window->toggleFullScreen();
    }
}

void WindowList::enlist(QWidget* entry, std::function<void()> onCloseRequest)
{
    logMessage(QString("windowControllers %1 adding").arg(m_entries.size()));
    // A widget enlisted twice keeps only the later callback.
    m_entries.insert(entry, onCloseRequest);
}

void WindowList::delist(QWidget* entry)
{
    logMessage(QString("windowControllers count before: %1").arg(m_entries.size()));
    m_entries.remove(entry);
    logMessage(QString("windowControllers count after: %1").arg(m_entries.size()));
}
