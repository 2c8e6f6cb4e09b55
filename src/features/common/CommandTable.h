#pragma once

#include "features/common/Command.h"

#include <QPointer>

#include <functional>
#include <map>
#include <optional>
#include <vector>

class QWidget;
template <class T>
class Published;

/// How a command stands right now.
struct CommandState
{
    QString title = {}; ///< Plain text. Empty for the command's usual title.
    bool enabled = true;
    bool visible = true;
    bool checked = false;
    std::function<void()> explain = {}; ///< Says why it is disabled, for those who press its keys.

    static CommandState enabledIf(bool condition) { return {.enabled = condition}; }
    static CommandState shownIf(bool condition) { return {.enabled = condition, .visible = condition}; }
    static CommandState checkedIf(bool condition) { return {.checked = condition}; }
};

/// A row of a submenu whose rows change, such as the recent titles or a title's contents.
struct MenuEntry
{
    QString title = {}; ///< Plain text.
    std::function<void()> perform = {};
    bool enabled = true;
    bool checked = false;

    /// Makes the row a submenu, which is filled as it opens. Its `perform` becomes that menu's first row.
    std::function<std::vector<MenuEntry>()> children = {};
    bool isSeparator = false;

    static MenuEntry separator() { return {.isSeparator = true}; }
};

/// The commands that a view, or the application, offers for as long as the table lives. A member of
/// the object that answers them. The current tab is asked before the application, and a state is
/// read afresh whenever a menu opens or a shortcut is pressed: nobody has to report changes.
class CommandTable
{
    Q_DISABLE_COPY_MOVE(CommandTable)

public:
    using Action = std::function<void()>;
    using State = std::function<CommandState()>;
    using Entries = std::function<std::vector<MenuEntry>()>;

    /// For the tab that holds `view`, at any depth.
    explicit CommandTable(QWidget* view);

    /// For the whole application.
    CommandTable();
    ~CommandTable();

    /// Without a `state` the command is always enabled.
    void add(Command command, Action perform, State state = {});
    void addSubmenu(Command command, Entries entries, State state = {});

    /// A check mark that shows and flips `choice`, which must last as long as the table.
    void addSwitch(Command command, Published<bool>& choice);

    // `view` is a tab's content, or the view that a table was made for; null asks only the application.

    static CommandState stateOf(Command command, const QWidget* view);
    static std::vector<MenuEntry> entriesOf(Command command, const QWidget* view);

    /// False, and nothing is done, if the command is not offered or not enabled.
    static bool perform(Command command, const QWidget* view);

private:
    struct Offer
    {
        Action perform;
        Entries entries;
        State state;
    };

    /// A copy, since a command may destroy the table that offers it.
    static std::optional<Offer> offerOf(Command command, const QWidget* view);

    /// Where a table stands to a view, from the first to be asked to the last.
    enum class Reach { Within, Around, Application, None };
    Reach reachFrom(const QWidget* view) const;

    const QPointer<QWidget> m_view;
    const bool m_isApplicationWide;
    std::map<Command, Offer> m_offers;
};

/// A sheet or popup keeps the menu bar's shortcuts from its window. This lets those of `commands` through
/// to `view` while the focus is in the window of `sheetContent`.
void forwardCommands(QWidget* sheetContent, QWidget* view, const QList<Command>& commands);
