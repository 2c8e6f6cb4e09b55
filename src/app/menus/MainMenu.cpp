#include "app/menus/MainMenu.h"

#include "app/menus/EditCommands.h"
#include "app/menus/EntryMenu.h"
#include "features/common/CommandTable.h"
#include "platform/Announcements.h"
#include "platform/Scheduler.h"
#include "ui/support/PlainText.h"

#include <QActionGroup>
#include <QKeyEvent>
#include <QShortcut>

namespace {

bool mayBeShortcut(const QKeyEvent& key)
{
    return key.modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier)
           || (key.key() >= Qt::Key_F1 && key.key() <= Qt::Key_F12);
}

QString menuText(Command command, const QString& title)
{
    QString text = escapeMnemonics(title);
    const QChar letter = describe(command).mnemonic;
    const qsizetype index =
        text.indexOf(letter, 0, text.contains(letter) ? Qt::CaseSensitive : Qt::CaseInsensitive);
    return index < 0 ? text : text.insert(index, '&');
}

} // namespace

MainMenu::MainMenu(std::function<QWidget*()> currentTab, QWidget* window)
    : QMenuBar(window), m_currentTab(std::move(currentTab))
{
    using enum Command;
    constexpr auto line = std::nullopt;

    addCommandMenu(tr("&File"), {Open, OpenRecent, OpenFavorite, line, UpdateLibrary, line, PrintBook, line,
                                 Close, CloseAll, line, ToggleConfirmOnQuit, Quit});
    addCommandMenu(tr("&Edit"),
                   {Undo, Redo, line, Cut, Copy, Paste, SelectAll, line, Find, line, ShowPreferences});
    addCommandMenu(tr("&View"),
                   {ShowTOC, ShowSearchPanel, ShowWorkbookPanel, ShowMentivaPanel, ShowMarginNotes,
                    ClosePanels, line, IncreaseTextSizeOrZoom, DecreaseTextSizeOrZoom, line, ToggleFitWidth,
                    ToggleFitHeight, ToggleDoublePage, ToggleContinuousScrolling, ShowReaderPreferences, line,
                    AppearanceMenu, ToggleFullScreen});
    addCommandMenu(tr("&Go"), {PreviousPage, NextPage, BackToPreviousPage, line, GoToPage, BookHome,
                               TableOfContents, line, PreviousFigure, NextFigure, ViewInBook});
    addCommandMenu(tr("&Book"),
                   {DownloadOrOpenBook, BookDetails, BookAccessibilityClaims, AccessCodeInstructions,
                    ToggleFavorites, line, CreateBookmark, ToggleFastHighlights, ShowCitations, ShowCopyURL,
                    line, CheckForBookUpdate, RemoveDownload});
    addCommandMenu(tr("&Read Aloud"), {OpenReadAloud, CloseReadAloud, line, PlayOrPauseReadAloud,
                                       SkipReadAloudBack, SkipReadAloudForward, RecenterReadAloud, line,
                                       ReadAloudFaster, ReadAloudSlower, ShowReadAloudSettings});
    addCommandMenu(tr("&Account"), {MyAccount, Shop, ShowRedeem, line, SignOut});
    addCommandMenu(tr("&Window"),
                   {Minimize, line, ShowLibrary, PreviousTab, NextTab, MoveTabToNewWindow, MergeAllWindows,
                    line, ToggleOpenBooksInNewWindow, ToggleOpenFigureViewersInNewWindow});
    addCommandMenu(tr("&Help"),
                   {ShowHelp, SupportArticles, EmailSupport, AccessibilityCommitment, SendFeedback, line,
                    CheckForSoftwareUpdate, ToggleCheckForUpdates, ToggleAutomaticallyDownloadUpdates, line,
                    MainVersion, PraxionVersion, ShowAbout});

    new QShortcut(Qt::Key_F10, this, this, [this] { setActiveAction(actions().first()); });
    window->installEventFilter(this);
    installEventFilter(this);
}

void MainMenu::refresh()
{
    const QWidget* tab = m_currentTab();
    for (const auto [command, action] : m_actions.asKeyValueRange()) {
        const CommandState state = CommandTable::stateOf(command, tab);
        action->setText(menuText(command, state.title));
        action->setVisible(state.visible);
        action->setEnabled(state.enabled);
        action->setChecked(state.checked);
    }
}

bool MainMenu::eventFilter(QObject* watched, QEvent* event)
{
    // This comes before the shortcuts are looked up, and one that was last seen disabled would not be.
    if (event->type() == QEvent::ShortcutOverride && watched == parent()
        && mayBeShortcut(*static_cast<QKeyEvent*>(event)))
        refresh();
    if (event->type() == QEvent::KeyPress && watched == parent()
        && performShortcut(*static_cast<QKeyEvent*>(event))) {
        event->accept();
        return true;
    }
    if (event->type() == QEvent::Shortcut)
        giveFocusBack();
    // Qt leaves the menu, but stays in the bar, which has no use for the reader's keys.
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Escape
        && qobject_cast<QMenu*>(watched))
        callSoon(this, [this] { giveFocusBack(); });
    if (event->type() == QEvent::Shortcut && qobject_cast<QAction*>(watched)
        && static_cast<QShortcutEvent*>(event)->isAmbiguous())
        return resolveShift(*static_cast<QShortcutEvent*>(event));
    if (isLateAltPress(*watched, *event))
        return true;
    return !isKnownAltPress(*event) && QMenuBar::eventFilter(watched, event);
}

/// For a key that an open popup has passed on. All others are shortcuts before they get here.
bool MainMenu::performShortcut(const QKeyEvent& key)
{
    if (!mayBeShortcut(key))
        return false;
    refresh();
    if (trigger(key.keyCombination()))
        return true;
    announceUnavailable(key.keyCombination());
    return false;
}

/// Where Shift writes a Latin letter, as on a Hebrew keyboard, Qt takes Ctrl+Shift+F for Ctrl+F as well, and
/// then does neither.
bool MainMenu::resolveShift(const QShortcutEvent& event)
{
    return trigger(QKeyCombination::fromCombined(event.key()[0].toCombined() | Qt::SHIFT));
}

bool MainMenu::trigger(const QKeySequence& keys)
{
    QAction* action = actionFor(keys);
    if (!action || !action->isEnabled())
        return false;
    action->trigger();
    return true;
}

/// The menu shows which rows are disabled. Who only presses the key would wait for something to happen.
void MainMenu::announceUnavailable(const QKeySequence& keys) const
{
    QAction* action = actionFor(keys);
    if (!action || !action->isVisible() || action->isEnabled())
        return;
    const CommandState state = CommandTable::stateOf(m_actions.key(action), m_currentTab());
    if (state.explain)
        state.explain();
    else
        announceForAccessibility(tr("%1 is not available now").arg(state.title));
}

QAction* MainMenu::actionFor(const QKeySequence& keys) const
{
    const auto found = std::ranges::find_if(m_actions, [&keys](const QAction* action) {
        return action->shortcutContext() == Qt::WindowShortcut && action->shortcuts().contains(keys);
    });
    return found == m_actions.end() ? nullptr : *found;
}

/// To where it was before the bar. A menu or a sheet that a shortcut opens later returns it to whatever has
/// it now, and keys would be dead if that were the bar.
void MainMenu::giveFocusBack()
{
    if (!hasFocus())
        return;
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    keyPressEvent(&escape);
}

/// Under a screen reader a shortcut acts at once, but other keys arrive only after it has seen them. The Alt
/// of a quick Alt+F then reaches the menu that has just opened, and would close it.
bool MainMenu::isLateAltPress(const QObject& watched, const QEvent& event)
{
    const auto isAlt = [&] { return static_cast<const QKeyEvent&>(event).key() == Qt::Key_Alt; };
    if (event.type() == QEvent::Shortcut && &watched == this)
        m_isOpeningAltDown = true;
    else if (event.type() == QEvent::KeyRelease && isAlt())
        m_isOpeningAltDown = false;
    return m_isOpeningAltDown && event.type() == QEvent::KeyPress && isAlt() && watched.parent() == this;
}

/// The bar sees each press as it happens. A screen reader hands it on later, without a time. Taken for
/// another press, it would lead into the bar after a quick Alt+PageDown, and out of it after Alt alone.
bool MainMenu::isKnownAltPress(const QEvent& event)
{
    if (event.type() != QEvent::ShortcutOverride)
        return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    return key.key() == Qt::Key_Alt && key.timestamp() == 0;
}

void MainMenu::addCommandMenu(const QString& title, Rows rows)
{
    QMenu* menu = addMenu(title);
    connect(menu, &QMenu::aboutToShow, this, &MainMenu::refresh);
    menu->installEventFilter(this);
    addRows(menu, rows);
}

void MainMenu::addRows(QMenu* menu, Rows rows)
{
    for (const std::optional<Command> row : rows) {
        if (!row)
            menu->addSeparator();
        else if (describe(*row).kind == CommandInfo::Kind::Submenu)
            m_actions[*row] = makeSubmenu(*row, menu);
        else
            m_actions[*row] = makeAction(*row, menu);
    }
}

QAction* MainMenu::makeAction(Command command, QMenu* menu)
{
    const CommandInfo info = describe(command);
    QAction* action = menu->addAction(info.title);
    action->setShortcuts(info.shortcuts);
    action->installEventFilter(this);
    action->setCheckable(info.kind != CommandInfo::Kind::Plain);
    // These keys are only on show: the controls take them themselves.
    if (EditCommands::includes(command))
        action->setShortcutContext(Qt::WidgetShortcut);
    connect(action, &QAction::triggered, this, [=, this] {
        CommandTable::perform(command, m_currentTab());
        if (info.kind == CommandInfo::Kind::Switch)
            announceSwitch(command);
    });
    return action;
}

/// What it changes may only be seen.
void MainMenu::announceSwitch(Command command) const
{
    const CommandState state = CommandTable::stateOf(command, m_currentTab());
    announceForAccessibility((state.checked ? tr("%1 on") : tr("%1 off")).arg(state.title));
}

QAction* MainMenu::makeSubmenu(Command command, QMenu* menu)
{
    using enum Command;
    const QString title = describe(command).title;
    if (command != AppearanceMenu) {
        const auto entries = [=, this] { return CommandTable::entriesOf(command, m_currentTab()); };
        return menu->addMenu(new EntryMenu(title, entries, menu));
    }

    QMenu* choices = menu->addMenu(title);
    addRows(choices, {SelectLightAppearance, SelectDarkAppearance, SelectAutoAppearance});
    auto* group = new QActionGroup(choices);
    for (QAction* choice : choices->actions())
        group->addAction(choice);
    return choices->menuAction();
}
