/*
 * Fills two command tables on construction, one of them tied to the library view, pairing commands
 * with actions and, where it matters, with a function that gives their state. Commands for a title
 * go through offer, which asks for the current title at each call, so none is stored here. offerIf
 * builds on it for commands that depend on a test of the book.
 */
#include "features/library/LibraryCommands.h"

#include "core/Log.h"
#include "features/common/Browser.h"
#include "features/library/Retry.h"
#include "features/librarymodel/LibraryActions.h"

namespace {

bool hasText(const BookViewModel& book)
{
    return book.resourceKinds().contains(ResourceKind::eBook);
}

bool hasAccessCode(const BookViewModel& book)
{
    return book.resourceKinds().contains(ResourceKind::AccessCode);
}

bool isLicensedText(const BookViewModel& book)
{
    return hasText(book) && !book.book->isSideLoaded();
}

// A title with no download state fails this, as an empty optional does not equal bookOnDevice.
bool canBeUpdated(const BookViewModel& book)
{
    return isLicensedText(book) && book.downloadState.value() == DownloadState::bookOnDevice;
}

// Asks the book itself, where canBeUpdated goes by the view model's download state.
bool isDownloaded(const BookViewModel& book)
{
    return book.book->isDownloaded();
}

} // namespace

// Many of the lambdas registered here capture this object, so it has to stay where it is for as
// long as the tables can call them.
LibraryCommands::LibraryCommands(LibraryActions& library, QWidget* libraryView, CurrentTitle currentTitle)
    : m_library(library), m_currentTitle(std::move(currentTitle)), m_inLibrary(libraryView)
{
    offerAccountCommands();
    offerHelpCommands();
    offerTitleCommands();
}

void LibraryCommands::offerAccountCommands()
{
    // The switch is read when the command is registered and its value is kept in the lambda, so
    // changing a switch later does not alter these entries.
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
            m_library.closeBookInfoPanel(true, true);
            m_library.openStoreInBrowser(false);
        },
        shownIf(switches.shopNowEnabled));
}

// The lambdas look up each address when the command is chosen, so nothing is fetched or kept on
// construction.
void LibraryCommands::offerHelpCommands()
{
    m_everywhere.add(Command::SupportArticles, [] {
        openInBrowser(dependency<LocationsClient>().getSupportUrl(), "showHelp locations is nil");
    });
    m_everywhere.add(Command::EmailSupport, [] {
        openInBrowser(dependency<LocationsClient>().getContactSupportUrl(),
                      "showEmailSupportInBrowser locations is nil");
    });
    m_everywhere.add(Command::AccessibilityCommitment,
                     [] { openInBrowser(dependency<LocationsClient>().getAccessibilityStatementUrl()); });
}

void LibraryCommands::offerTitleCommands()
{
    using Title = const BookViewModelPtr&;

    offer(
        Command::DownloadOrOpenBook, [this](Title book) { m_library.downloadBookIfOnline(book); },
        [](Title book) -> CommandState {
            // Without a title from the library the entry keeps a default name, and both flags are
            // false. The name is thus there even when there is no book to act on.
            const std::optional<QString> title = LibraryActions::downloadMenuItemTitle(book);
            return {title.value_or(tr("Download Book")), title.has_value(), title.has_value()};
        });
    offer(
        Command::ToggleFavorites, [this](Title book) { m_library.toggleFavorite(book); },
        [](Title book) -> CommandState {
            // The fallback text covers the case of no title being returned; the flag depends on
            // the book alone.
            return {LibraryActions::favoritesMenuTitle(book).value_or(tr("Add to Favorites")),
                    book != nullptr};
        });
    offer(
        Command::BookDetails, [this](Title book) { m_library.showBookInfo(book, nullptr); },
        [](Title book) { return CommandState::enabledIf(book && hasText(*book)); });

    offerIf(Command::AccessCodeInstructions, hasAccessCode,
            [this](Title book) { m_library.showAccessCodeInfo(book); });
    offerIf(Command::BookAccessibilityClaims, isLicensedText,
            [this](Title book) { m_library.presentBookInfoPanel(book, nullptr, true); });
    offerIf(Command::CheckForBookUpdate, canBeUpdated,
            [this](Title book) { m_library.checkForBookUpdate(book, true); });
    offerIf(Command::RemoveDownload, isDownloaded,
            [this](Title book) { m_library.confirmRemoveFromDevice(book); });
}

// The title is looked up separately for the state and for the action, so a command acts on the
// title that is current when it is chosen, even if the state was worked out for another. Both
// functions are handed null when there is no current title.
void LibraryCommands::offer(Command command, Action action,
                            std::function<CommandState(const BookViewModelPtr&)> state)
{
    m_inLibrary.add(
        command, [this, action] { action(m_currentTitle()); },
        [this, state] { return state(m_currentTitle()); });
}

// The test takes a reference, so null is ruled out before it runs and gives the same state as a
// failed test. A new test can therefore rely on having a book.
void LibraryCommands::offerIf(Command command, Test applies, Action action)
{
    offer(command, std::move(action),
          [applies](const BookViewModelPtr& book) { return CommandState::shownIf(book && applies(*book)); });
}
