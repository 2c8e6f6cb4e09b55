/*
 * Wires a toolbar to the panels and the menu in both directions. A press only asks for a change; a
 * panel button's look follows the published state, so it stays right when a panel is opened or
 * closed by other means. The menu has no such state, so its button is lit by the press and put out
 * by the menu's closing signal.
 */
#include "features/reader/panels/BookToolbarCoordinator.h"

#include "features/reader/panels/BookPanelsCoordinator.h"
#include "features/reader/panels/BookToolbar.h"
#include "features/reader/panels/MoreOptionsMenuCoordinator.h"
#include "features/reader/panels/SplitviewViewController.h"
#include "ui/buttons/TintedImageButton.h"
#include "ui/support/Accessibility.h"

BookToolbarCoordinator::BookToolbarCoordinator(BookToolbar& toolbar, BookPanelsCoordinator& panels,
                                               const SplitviewViewController& splitView,
                                               MoreOptionsMenuCoordinator& moreMenu)
{
    connect(toolbar.toggleTOCButton, &BasicButton::pressed, &panels, &BookPanelsCoordinator::toggleContents);
    // No value counts as closed.
    splitView.indexPanelVisible.subscribe(this, [&toolbar](std::optional<bool> isOpen) {
        toolbar.updateContentsButton(isOpen.value_or(false));
    });

    bindPanelButton(toolbar.searchButton, TrailingPanelType::search, panels);
    bindPanelButton(toolbar.workbookButton, TrailingPanelType::workbook, panels);
    bindPanelButton(toolbar.mentivaButton, TrailingPanelType::mentiva, panels);
    bindMoreOptionsMenu(toolbar.menuButton, moreMenu);
}

void BookToolbarCoordinator::bindPanelButton(TintedImageButton* button, TrailingPanelType type,
                                             BookPanelsCoordinator& panels)
{
    connect(button, &BasicButton::pressed, &panels, [&panels, type] { panels.toggleTrailingPanel(type); });
    // The signal is not repeated for late listeners, so this connection must be made before the
    // panel is added, or its button stays hidden.
    connect(&panels, &BookPanelsCoordinator::panelAdded, button, [button, type](TrailingPanelType added) {
        if (added == type)
            button->show();
    });
    // Every panel button hears each change and compares it with its own type. When the workbook
    // replaces search, the search button goes to rest and the workbook button lights up.
    panels.trailingPanelType.subscribe(this, [button, type](TrailingPanelType open) {
        button->setUsingBaseImage(open == type);
        setAccessibleExpanded(button, open == type);
    });
}

void BookToolbarCoordinator::bindMoreOptionsMenu(TintedImageButton* button, MoreOptionsMenuCoordinator& menu)
{
    connect(button, &BasicButton::pressed, &menu, [button, &menu] {
        button->setUsingBaseImage(true);
        menu.showMenu(button);
    });
    connect(&menu, &MoreOptionsMenuCoordinator::popupsWillClose, button,
            [button] { button->setUsingBaseImage(false); });
}
