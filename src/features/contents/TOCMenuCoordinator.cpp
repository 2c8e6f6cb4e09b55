/*
 * Builds a popup of two rows below the button it is given, and runs the handler of the row that is
 * pressed. Opening starts with closeMenu, so a popup that is still there gives way to the new one.
 */
#include "features/contents/TOCMenuCoordinator.h"

#include "ui/containers/NoScrollStackViewController.h"
#include "ui/dialogs/PopupWindows.h"
#include "ui/dialogs/SingleButtonViewController.h"

void TOCMenuCoordinator::showOptionsMenu(BasicButton* anchor)
{
    closeMenu();
    auto* rows = new NoScrollStackViewController;
    rows->addItem(
        makeRow(tr("Citation"), tr("Show citations"), "icon_citation", &TOCMenuCoordinator::citationChosen));
    rows->addItem(makeRow(tr("Copy Link"), tr("Show copy url window"), "icon_copy_link",
                          &TOCMenuCoordinator::copyLinkChosen));
    m_popup = new PopupWindows(rows, {.title = tr("More book options"), .sourceView = anchor});
    m_popup->showBelowSource();
}

// The handler comes as a member pointer, so that one lambda can serve each row: it closes the menu
// first and then calls the handler on this coordinator.
QWidget* TOCMenuCoordinator::makeRow(const QString& title, const QString& toolTip, const QString& image,
                                     void (TOCMenuCoordinator::*chosen)())
{
    auto* row = new SingleButtonViewController(title, image);
    row->setToolTip(toolTip);
    connect(row, &BasicButton::pressed, this, [this, chosen] {
        closeMenu();
        (this->*chosen)();
    });
    return row;
}

void TOCMenuCoordinator::closeMenu()
{
    if (m_popup)
        m_popup->closePopup();
}
