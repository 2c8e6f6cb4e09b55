/*
 * Finds who answers a command by searching the tables that are alive at that moment. Each table
 * enters itself in a shared list when constructed and leaves it when destroyed, so no offer
 * outlasts its table there. State, submenu rows and execution go through the same lookup, which
 * picks the table nearest to the given view.
 */
#include "features/common/CommandTable.h"

#include "platform/Published.h"

#include <QShortcut>
#include <QWidget>

namespace {

std::vector<const CommandTable*>& liveTables()
{
    static std::vector<const CommandTable*> tables;
    return tables;
}

} // namespace

CommandTable::CommandTable(QWidget* view) : m_view(view), m_isApplicationWide(false)
{
    liveTables().push_back(this);
}

CommandTable::CommandTable() : m_isApplicationWide(true)
{
    liveTables().push_back(this);
}

CommandTable::~CommandTable()
{
    std::erase(liveTables(), this);
}

void CommandTable::add(Command command, Action perform, State state)
{
    m_offers[command] = {std::move(perform), {}, std::move(state)};
}

void CommandTable::addSubmenu(Command command, Entries entries, State state)
{
    m_offers[command] = {{}, std::move(entries), std::move(state)};
}

void CommandTable::addSwitch(Command command, Published<bool>& choice)
{
    // Captures the reference, not the value, so that each call reads the current choice.
    const auto flip = [&choice] { choice.set(!choice.value()); };
    add(command, flip, [&choice] { return CommandState::checkedIf(choice.value()); });
}

CommandState CommandTable::stateOf(Command command, const QWidget* view)
{
    const CommandInfo info = describe(command);
    CommandState state{.enabled = false, .visible = !info.hiddenUnlessOffered};
    if (const auto offer = offerOf(command, view))
        state = offer->state ? offer->state() : CommandState();
    // A hidden command must not answer its shortcut either, so invisible implies disabled.
    state.enabled = state.enabled && state.visible;
    if (state.title.isEmpty())
        state.title = info.title;
    return state;
}

std::vector<MenuEntry> CommandTable::entriesOf(Command command, const QWidget* view)
{
    const auto offer = offerOf(command, view);
    return offer && offer->entries ? offer->entries() : std::vector<MenuEntry>();
}

bool CommandTable::perform(Command command, const QWidget* view)
{
    const auto offer = offerOf(command, view);
    if (!offer || !offer->perform || !stateOf(command, view).enabled)
        return false;
    offer->perform();
    return true;
}

std::optional<CommandTable::Offer> CommandTable::offerOf(Command command, const QWidget* view)
{
    std::optional<Offer> nearest;
    Reach nearestReach = Reach::Application;
    for (const CommandTable* table : liveTables()) {
        const auto offer = table->m_offers.find(command);
        if (offer == table->m_offers.end())
            continue;
        // Reach counts from Within (0) to None (3). Starting at Application (2) shuts out None,
        // and since equals pass, the table created later wins a tie.
        if (const Reach reach = table->reachFrom(view); reach <= nearestReach) {
            nearest = offer->second;
            nearestReach = reach;
        }
    }
    return nearest;
}

CommandTable::Reach CommandTable::reachFrom(const QWidget* view) const
{
    if (m_isApplicationWide)
        return Reach::Application;
    if (!view || !m_view)
        return Reach::None;
    // A widget counts as its own ancestor here, so a table made for this very view is Within.
    if (view->isAncestorOf(m_view))
        return Reach::Within;
    return m_view->isAncestorOf(view) ? Reach::Around : Reach::None;
}

void forwardCommands(QWidget* sheetContent, QWidget* view, const QList<Command>& commands)
{
    for (const Command command : commands) {
        auto* shortcut = new QShortcut(sheetContent);
        shortcut->setKeys(describe(command).shortcuts);
        // With the view as context, the connection ends when the view is destroyed, even if the
        // sheet is still there.
        QObject::connect(shortcut, &QShortcut::activated, view,
                         [=] { CommandTable::perform(command, view); });
    }
}
