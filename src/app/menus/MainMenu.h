#pragma once

#include "features/common/Command.h"

#include <QHash>
#include <QMenuBar>

#include <functional>
#include <optional>

/// A window's menu bar. It knows only where each command goes; what a command does, and how it
/// stands, is asked of the `CommandTable`s of the current tab. Owned by its window.
class MainMenu : public QMenuBar
{
    Q_OBJECT

public:
    MainMenu(std::function<QWidget*()> currentTab, QWidget* window);

    QAction* actionFor(Command command) const { return m_actions.value(command); }

    /// Reads the state of every command again.
    void refresh();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// None stands for a separator.
    using Rows = std::initializer_list<std::optional<Command>>;

    bool performShortcut(const QKeyEvent& key);
    bool resolveShift(const QShortcutEvent& event);
    bool trigger(const QKeySequence& keys);
    void announceUnavailable(const QKeySequence& keys) const;
    QAction* actionFor(const QKeySequence& keys) const;
    void giveFocusBack();
    bool isLateAltPress(const QObject& watched, const QEvent& event);
    static bool isKnownAltPress(const QEvent& event);
    void addCommandMenu(const QString& title, Rows rows);
    void addRows(QMenu* menu, Rows rows);
    QAction* makeAction(Command command, QMenu* menu);
    void announceSwitch(Command command) const;
    QAction* makeSubmenu(Command command, QMenu* menu);

    const std::function<QWidget*()> m_currentTab;
    QHash<Command, QAction*> m_actions;
    bool m_isOpeningAltDown = false;
};
