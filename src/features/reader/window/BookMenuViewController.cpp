/*
 * Registers the reader's general commands and its account entry, all from the constructor. Each
 * command pairs an action with a function that returns its state, so that text, check mark and
 * availability are worked out when asked for, not when registered. These functions hold references
 * into the host, which must outlive the registered commands.
 */
#include "features/reader/window/BookMenuViewController.h"

#include "features/library/model/LibraryActions.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"

BookMenuViewController::BookMenuViewController(ReaderHost& host)
    : m_host(host), m_titleCommands(host.library, &host.screen, [&host] { return host.reader.bookViewModel; })
{
    offerFastHighlights();
    offerPanels();
    offerAccount();
}

void BookMenuViewController::offerFastHighlights()
{
    ContentSettings& settings = m_host.reader.settings;
    const bool isLicensed = !m_host.reader.bookViewModel->book->isSideLoaded();
    m_host.commands.add(
        Command::ToggleFastHighlights,
        [&settings] { settings.applyFastHighlighting(!settings.savedFastHighlighting()); },
        [isLicensed, &settings] {
            // A side-loaded title disables the command, yet the check mark still shows the saved
            // setting. `isLicensed` is settled once, at registration, while the setting is read at
            // each call.
            return CommandState{.enabled = isLicensed, .checked = settings.savedFastHighlighting()};
        });
}

void BookMenuViewController::offerPanels()
{
    BookPanelsCoordinator& panels = m_host.panels;
    const SplitviewViewController& splitView = m_host.splitView;
    m_host.commands.add(
        Command::ShowTOC, [&panels] { panels.toggleContents(); },
        [&splitView] {
            // The action toggles the panel, so the text names what the next use will do.
            return CommandState{splitView.isIndexPanelVisible() ? tr("Close table of contents panel")
                                                                : tr("Show table of contents panel")};
        });
    m_host.commands.add(
        Command::ClosePanels, [&panels] { panels.closePanels(); },
        [&panels] { return CommandState::enabledIf(panels.isAnyPanelOpen()); });
}

void BookMenuViewController::offerAccount()
{
    LibraryActions& library = m_host.library;
    // The switch is read only here, so a later change of it neither adds nor removes the entry.
    if (library.switches.showAccountEnabled) {
        m_host.moreMenu.offer(
            MoreOptionsMenuCoordinator::Item::MyAccount, &library,
            {tr("My Account"), "account_icon", tr("Go to your account page in your browser")},
            [&library] { library.showMyAccount(); });
    }
}
