/*
 * Adds the commands that open the citation sheet and the link sheet to the reader's command table.
 * Either command waits for the reader to name the place to cite, then hands the book, that place
 * and the window to its sheet, which does the rest. One condition serves both: they are disabled
 * while the book is side-loaded.
 */
#include "features/reader/citation/CitationCoordinator.h"

#include "core/AppConfiguration.h"
#include "features/reader/citation/CitationViewController.h"
#include "features/reader/citation/CopyURLViewController.h"
#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/panels/ReaderHost.h"
#include "ui/sheets/Question.h"

CitationCoordinator::CitationCoordinator(ReaderHost& host) : m_host(host)
{
    const auto unlessSideLoaded = [&host] {
        return CommandState::enabledIf(!host.reader.bookViewModel->book->isSideLoaded());
    };
    host.commands.add(
        Command::ShowCitations, [this] { showCitation(); }, unlessSideLoaded);
    host.commands.add(
        Command::ShowCopyURL, [this] { showCopyLink(); }, unlessSideLoaded);
}

Job<> CitationCoordinator::showCitation()
{
    ReaderViewModel& reader = m_host.reader;
    const LXBookLocation place = co_await reader.navigationProtocol.citedLocation();
    // Cleared after the wait, so that the selection is still there while the place is being worked
    // out.
    reader.navigationProtocol.clearTextSelection();
    const AppConfiguration& app = m_host.configuration;
    CitationViewController::show(m_host.screen.window(), reader.bookViewModel, place,
                                 app.getAppName() + ' ' + app.getAppVersion(), app.showABNTCitation);
}

Job<> CitationCoordinator::showCopyLink()
{
    ReaderViewModel& reader = m_host.reader;
    const LXBookLocation place = co_await reader.navigationProtocol.citedLocation();
    // A link needs a place, so an error is shown instead of the sheet, and the selection stays.
    if (place.isEmpty()) {
        presentError(m_host.screen.window(), tr("Show copy url window"),
                     tr("Error: Can't get book location."));
        co_return;
    }
    reader.navigationProtocol.clearTextSelection();
    CopyURLViewController::show(m_host.screen.window(), reader.bookViewModel, place);
}
