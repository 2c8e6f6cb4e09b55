/*
 * Keeps one offer for each menu item and builds the rows afresh whenever the menu is shown, so
 * they reflect the features' state at that moment. The popup's closing signal is passed on for the
 * button that opened it.
 */
#include "features/reader/panels/MoreOptionsMenuCoordinator.h"

#include "ui/buttons/BasicButton.h"
#include "ui/popups/PopupWindows.h"

namespace {

constexpr int menuWidth = 260;

} // namespace

void MoreOptionsMenuCoordinator::offer(Item item, const QObject* owner, std::function<MenuRows::Row()> row,
                                       std::function<void()> chosen)
{
    // A second offer for the same item replaces the first.
    m_offers[item] = {owner, std::move(row), std::move(chosen)};
}

void MoreOptionsMenuCoordinator::offer(Item item, const QObject* owner, const MenuRows::Row& row,
                                       std::function<void()> chosen)
{
    // The row is copied into the function, so it stays the same at each opening.
    offer(
        item, owner, [row] { return row; }, std::move(chosen));
}

void MoreOptionsMenuCoordinator::showMenu(BasicButton* source)
{
    auto* popup = new PopupWindows(buildMenuRows(), {.title = tr("More book options"), .sourceView = source});
    connect(popup, &Popup::popupsWillClose, this, &MoreOptionsMenuCoordinator::popupsWillClose);
    popup->showBelowSource();
}

MenuRows* MoreOptionsMenuCoordinator::buildMenuRows() const
{
    auto* rows = new MenuRows;
    rows->setMinimumWidth(menuWidth);
    // The map sorts by Item, so the order of the enum, not that of the offers, decides the order
    // of the rows.
    for (const auto& [item, offer] : m_offers) {
        if (offer.owner)
            rows->addRow(offer.row(), offer.owner, offer.chosen);
    }
    return rows;
}
