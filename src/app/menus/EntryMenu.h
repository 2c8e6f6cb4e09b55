#pragma once

#include "features/common/CommandTable.h"

#include <QMenu>

/// A submenu that asks for its rows each time it opens. Owned by the menu that it hangs in.
class EntryMenu : public QMenu
{
    Q_OBJECT

public:
    EntryMenu(const QString& title, CommandTable::Entries entries, QWidget* parent);

private:
    void fill(const std::vector<MenuEntry>& entries);
    QAction* addEntry(const MenuEntry& entry);
};
