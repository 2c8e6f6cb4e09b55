/*
 * Builds a window from a tab bar and a stack of pages and keeps the two in step. The bar holds the
 * order of the tabs and, as each tab's data, the pointer to its content, so an index becomes a
 * widget through the bar and not through the stack, whose order may differ. A new current tab runs
 * through the bar's `currentChanged` into `followCurrentTab`, which switches the page, the title
 * and the menu before it emits `tabActivated`. Requests to close or detach a tab leave as signals
 * that carry its content.
 */
#include "app/windows/TabWindow.h"

#include "app/menus/MainMenu.h"
#include "app/windows/MenuBarHider.h"
#include "app/windows/TabBar.h"
#include "core/Log.h"
#include "platform/AccessibilityEvents.h"
#include "platform/Announcements.h"
#include "platform/Text.h"
#include "platform/web/WebEngine.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/sheets/Sheet.h"
#include "ui/support/Accessibility.h"
#include "ui/support/PlainText.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QDialog>
#include <QStackedWidget>

namespace {

// How long an activation may take before `reappearIfIgnored` checks whether it happened.
constexpr auto longestActivation = 300ms;

/// Whether a screen reader says `title` on the way to `widget`.
bool isNamedAround(const QWidget* widget, const QString& title)
{
    // Ends at null if no ancestor's name contains the title, and that null is the false returned.
    // An empty title is found in the first name, so it counts as said.
    while (widget && !widget->accessibleName().contains(title))
        widget = widget->parentWidget();
    return widget;
}

} // namespace

TabWindow::TabWindow()
    : m_bar(new TabBar(this)), m_contents(new QStackedWidget(this)),
      m_menu(new MainMenu([this] { return currentTab(); }, this)),
      m_editCommands(this, [this] { return currentTab() ? currentTab()->focusWidget() : nullptr; })
{
    WebEngine::prepareWindow(this);
    setAccessibleRole(m_contents, QAccessible::Client); // or else it is spoken of as a "layered pane"

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->setMenuBar(m_menu);
    column->addWidget(m_bar);
    column->addWidget(m_contents, 1);
    new MenuBarHider(m_menu);

    m_bar->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_bar, &QWidget::customContextMenuRequested, this, &TabWindow::showTabMenu);
    connect(m_bar, &QTabBar::tabCloseRequested, this,
            [this](int index) { emit tabCloseRequested(tabAt(index)); });
    connect(m_bar, &QTabBar::currentChanged, this, &TabWindow::followCurrentTab);
    offerCommands();
}

TabWindow::~TabWindow()
{
    // The contents outlive this class's members.
    for (QWidget* content : tabs())
        content->removeEventFilter(this);
}

void TabWindow::insertTab(int index, QWidget* content, Closable closable)
{
    m_contents->addWidget(content);
    // The bar turns -1 into a real index, with two tabs 2, and the calls below need that one.
    index = m_bar->insertTab(index, QString());
    // Must come before `showTitleOf`, which finds the tab by this pointer. The first tab of an
    // empty bar becomes current during `insertTab`, before its data is set, so `followCurrentTab`
    // then finds no content and returns.
    m_bar->setTabData(index, QVariant::fromValue(content));
    if (closable == Closable::Yes)
        m_bar->addCloseButton(index);
    content->installEventFilter(this);
    showTitleOf(content);
}

void TabWindow::removeTab(QWidget* content)
{
    content->removeEventFilter(this);
    // Goes before the stack's turn: if this was the current tab, the bar picks another one, and
    // `followCurrentTab` switches pages while both are still in the stack.
    m_bar->removeTab(indexOf(content));
    m_contents->removeWidget(content);
    content->hide();

    // The keyboard goes back to where it was in the tab that now shows.
    if (QWidget* shown = currentTab(); shown && shown->focusWidget() && !shown->isAncestorOf(focusWidget()))
        shown->focusWidget()->setFocus();
}

QList<QWidget*> TabWindow::tabs() const
{
    // A list of its own, in the bar's order, so callers may remove tabs while they go through it.
    QList<QWidget*> contents;
    for (int index = 0; index < m_bar->count(); ++index)
        contents << tabAt(index);
    return contents;
}

QWidget* TabWindow::currentTab() const
{
    // An empty bar has the current index -1, whose data is an empty variant, so the result is
    // null.
    return tabAt(m_bar->currentIndex());
}

void TabWindow::bringForward(QWidget* content)
{
    // If the index changes, `followCurrentTab` has run by the time this returns, so the page is
    // already showing when the focus is set below.
    m_bar->setCurrentIndex(indexOf(content));
    comeForward(AskedFrom::ThisProgram);
    (content->focusWidget() ? content->focusWidget() : content)->setFocus();
}

void TabWindow::comeForward(AskedFrom place)
{
    // Read before `show`: a window that was hidden appears anew anyway and needs no second
    // attempt.
    const bool mayBeIgnored = isVisible() && isPlacedByCompositor();
    // Clears this one flag, where `showNormal` would also end full screen or maximizing.
    setWindowState(windowState() & ~Qt::WindowMinimized);
    show();
    raise();
    activateWindow();
    if (mayBeIgnored && !m_activation.isActive())
        m_activation.start(longestActivation, [this, place] { reappearIfIgnored(place); });
}

/// A compositor may see no reason to bring this window forward, in a click on another one or in a second
/// start, but does so with one that appears. The dialogs on it would stay behind.
void TabWindow::reappearIfIgnored(AskedFrom place)
{
    // Climbs from a dialog to the window it belongs to, so an active dialog of this window counts
    // as the window itself.
    const QWidget* active = QApplication::activeWindow();
    while (active && active->parentWidget())
        active = active->parentWidget()->window();
    // No active window means that another program is in front, which only a request from outside
    // may override.
    if (active == this || (!active && place == AskedFrom::ThisProgram))
        return;

    // Collected before anything is hidden, so dialogs that were already hidden stay so. This
    // window comes first in the list and is shown before the dialogs that belong above it.
    QWidgetList windows{this};
    for (QDialog* dialog : findChildren<QDialog*>()) {
        if (dialog->isVisible())
            windows << dialog;
    }
    for (QWidget* window : windows)
        window->hide();
    for (QWidget* window : windows)
        window->show();
}

void TabWindow::toggleFullScreen()
{
    logMessage("toggleFullScreen before: " + textOf(isFullScreen()));
    // Flips only the full-screen bit, so a maximized window is still maximized afterwards.
    setWindowState(windowState() ^ Qt::WindowFullScreen);
    logMessage("toggleFullScreen after: " + textOf(isFullScreen()));
}

bool TabWindow::event(QEvent* event)
{
    switch (event->type()) {
    case QEvent::WindowActivate:
        followCurrentTab();
        break;
    case QEvent::WindowBlocked:
        // A modal dialog has just blocked the window; its tab has to show, or the user couldn't
        // see what is blocking.
        selectTabWithSheet();
        break;
    case QEvent::Move:
    case QEvent::Resize:
        emit frameChanged();
        break;
    case QEvent::WindowStateChange: {
        const auto former = static_cast<QWindowStateChangeEvent*>(event)->oldState();
        // This event also comes for minimizing and maximizing, so only a difference in the
        // full-screen flag is logged.
        if (former.testFlag(Qt::WindowFullScreen) != isFullScreen())
            logMessage(isFullScreen() ? "windowDidEnterFullScreen" : "windowDidExitFullScreen");
        emit frameChanged();
        break;
    }
    default:
        break;
    }
    return QWidget::event(event);
}

bool TabWindow::eventFilter(QObject* watched, QEvent* event)
{
    // The filter is installed on tab contents only, which is what makes the cast valid.
    if (event->type() == QEvent::WindowTitleChange)
        showTitleOf(static_cast<QWidget*>(watched));
    return false;
}

void TabWindow::keyPressEvent(QKeyEvent* event)
{
    // Reaches this window only if the focused widget left the key unhandled.
    if (event->matches(QKeySequence::Cancel) && isFullScreen())
        toggleFullScreen();
    else
        QWidget::keyPressEvent(event);
}

void TabWindow::closeEvent(QCloseEvent* event)
{
    // Only the user's request is ours to route; the program closes its windows as it ends.
    if (event->spontaneous()) {
        // Keeps the window open until the receiver of `closeRequested` has dealt with its tabs. A
        // close by the program stays accepted, as close events are by default.
        event->ignore();
        emit closeRequested();
    }
}

QWidget* TabWindow::tabAt(int index) const
{
    return m_bar->tabData(index).value<QWidget*>();
}

int TabWindow::indexOf(QWidget* content) const
{
    return int(tabs().indexOf(content));
}

void TabWindow::offerCommands()
{
    // With a single tab there is nothing to step to, and detaching it would leave an empty window
    // behind.
    const auto withOtherTabs = [this] { return CommandState::enabledIf(m_bar->count() > 1); };
    m_commands.add(
        Command::NextTab, [this] { stepTab(1); }, withOtherTabs);
    m_commands.add(
        Command::PreviousTab, [this] { stepTab(-1); }, withOtherTabs);
    m_commands.add(Command::Close, [this] { emit tabCloseRequested(currentTab()); });
    m_commands.add(Command::Minimize, [this] { showMinimized(); });
    m_commands.add(
        Command::ToggleFullScreen, [this] { toggleFullScreen(); },
        [this] { return CommandState::checkedIf(isFullScreen()); });
    m_commands.add(
        Command::MoveTabToNewWindow, [this] { emit tabDetachRequested(currentTab()); }, withOtherTabs);
}

void TabWindow::showTitleOf(QWidget* content)
{
    // Line breaks and runs of spaces become single spaces.
    const QString title = content->windowTitle().simplified();
    const int index = indexOf(content);
    m_bar->setTabText(index, escapeMnemonics(title));
    if (content == currentTab())
        setWindowTitle(QString(title).replace("[*]", "[*][*]")); // a single one is Qt's mark for "modified"
}

void TabWindow::followCurrentTab()
{
    // Null while the bar is empty or its first tab has no data yet.
    QWidget* content = currentTab();
    if (!content)
        return;
    // A tab may take the keyboard as it first shows, but not from one who is stepping through the bar.
    const bool isStepping = m_bar->hasFocus();
    {
        // The inner block ends this object's life right after the page switch, before the focus
        // moves back.
        const PageChange change;
        m_contents->setCurrentWidget(content);
    }
    if (isStepping)
        m_bar->setFocus();
    showTitleOf(content);
    m_menu->refresh();
    // Comes last, so receivers find the page, title and menu already up to date.
    emit tabActivated(content);
}

void TabWindow::stepTab(int step)
{
    const int count = m_bar->count();
    // Adding the count keeps the left side of % from going negative: of three tabs, -1 from tab 0
    // gives (0 - 1 + 3) % 3 = 2, and 1 from tab 2 gives 6 % 3 = 0. The count must not be 0.
    bringForward(tabAt((m_bar->currentIndex() + step + count) % count));
    if (const QString title = currentTab()->windowTitle(); !isNamedAround(focusWidget(), title))
        announceForAccessibility(title);
}

void TabWindow::selectTabWithSheet()
{
    // Without a sheet, as when another modal dialog blocks the window, the current tab stays.
    const Sheet* sheet = Sheet::attachedTo(this);
    for (QWidget* content : tabs()) {
        if (sheet && content->isAncestorOf(sheet->parentWidget()))
            m_bar->setCurrentIndex(indexOf(content));
    }
}

void TabWindow::showTabMenu(QPoint position)
{
    // The menu's commands act on the current tab, so the clicked one has to become current first.
    // Beside the tabs the index is -1, and the menu is for the tab that shows.
    if (const int index = m_bar->tabAt(position); index >= 0)
        bringForward(tabAt(index));
    m_menu->refresh();

    // `popup` returns at once, so the menu lives on the heap and deletes itself on closing. Its
    // actions belong to the main menu and survive it.
    auto* menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const Command command : {Command::MoveTabToNewWindow, Command::MergeAllWindows, Command::Close})
        menu->addAction(m_menu->actionFor(command));
    menu->popup(m_bar->mapToGlobal(position));
}
