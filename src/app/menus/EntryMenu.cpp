#include "app/menus/EntryMenu.h"

#include "platform/Scheduler.h"
#include "ui/support/PlainText.h"

namespace {

constexpr int widestTitle = 480;

/// A submenu's own row cannot be chosen, so what it stands for is repeated inside.
std::vector<MenuEntry> rowsUnder(const MenuEntry& entry)
{
    std::vector<MenuEntry> rows = entry.children();
    if (entry.perform)
        rows.insert(rows.begin(), {{.title = entry.title, .perform = entry.perform}, MenuEntry::separator()});
    return rows;
}

} // namespace

EntryMenu::EntryMenu(const QString& title, CommandTable::Entries entries, QWidget* parent)
    : QMenu(title, parent)
{
    connect(this, &QMenu::aboutToShow, this, [this, entries = std::move(entries)] { fill(entries()); });

    // The rows hold on to what they stand for. A chosen one is triggered after the menu has hidden.
    connect(this, &QMenu::aboutToHide, this, [this] {
        callSoon(this, [this] {
            if (!isVisible())
                fill({});
        });
    });
}

void EntryMenu::fill(const std::vector<MenuEntry>& entries)
{
    clear();
    qDeleteAll(findChildren<EntryMenu*>(Qt::FindDirectChildrenOnly));
    for (const MenuEntry& entry : entries)
        addEntry(entry)->setEnabled(entry.enabled);
}

QAction* EntryMenu::addEntry(const MenuEntry& entry)
{
    if (entry.isSeparator)
        return addSeparator();

    const QString title =
        escapeMnemonics(fontMetrics().elidedText(entry.title.simplified(), Qt::ElideRight, widestTitle));
    if (entry.children)
        return addMenu(new EntryMenu(
            title, [entry] { return rowsUnder(entry); }, this));

    QAction* action = addAction(title);
    action->setCheckable(entry.checked);
    action->setChecked(entry.checked);
    if (entry.perform)
        connect(action, &QAction::triggered, this, entry.perform);
    return action;
}
