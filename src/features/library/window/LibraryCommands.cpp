/*
 * Fills the menu bar's commands when it is constructed, in two tables: one for every window and
 * one tied to the library's view. The handlers work through LibraryActions, so that object must
 * outlive this one.
 */
#include "features/library/window/LibraryCommands.h"

#include "core/Log.h"
#include "features/library/model/LibraryActions.h"
#include "features/library/window/Retry.h"

LibraryCommands::LibraryCommands(LibraryActions& library, QWidget* libraryView,
                                 TitleCommands::CurrentTitle currentTitle)
    : m_library(library), m_inLibrary(libraryView),
      m_titleCommands(library, libraryView, std::move(currentTitle))
{
    offerAccountCommands();
    m_inLibrary.add(Command::Find, [&library] { library.showLibrarySearch({}); });
    m_titleCommands.offerDownloadOrOpen();
}

void LibraryCommands::offerAccountCommands()
{
    // Returns a function that gives the same state each time it is asked. The switch is copied
    // when the commands are added, so a later change to it does not show or hide them.
    const auto shownIf = [](bool offered) { return [offered] { return CommandState::shownIf(offered); }; };
    const LibraryActions::Switches& switches = m_library.switches;

    m_everywhere.add(Command::UpdateLibrary, [&library = m_library] {
        whenOnline(&library, tr("Update Library"), [&library] {
            logMessage("updating library from menubar");
            library.refreshLibrary(nullptr);
        });
    });
    m_everywhere.add(
        Command::MyAccount, [this] { m_library.showMyAccount(); }, shownIf(switches.showAccountEnabled));
    m_everywhere.add(
        Command::ShowRedeem, [this] { m_library.showRedeem(); }, shownIf(switches.redeemEnabled));
    m_everywhere.add(
        Command::Shop,
        [this] {
            // The panel is closed and its title dropped before the browser opens.
            m_library.closeBookInfoPanel(true, true);
            m_library.openStoreInBrowser(false);
        },
        shownIf(switches.shopNowEnabled));
}
