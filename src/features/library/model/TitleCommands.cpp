/*
 * Fills a command table with what can be done to one title. Each entry pairs an action, carried
 * out by the library, with a function that gives its state. Both ask for the current title when
 * they run, so the entries follow a change of title without being added again. The constructor
 * adds the common entries, and `offerDownloadOrOpen` adds one more for callers that want it.
 */
#include "features/library/model/TitleCommands.h"

#include "features/library/model/LibraryActions.h"

namespace {

using Title = const BookViewModelPtr&;

bool hasAccessCode(const BookViewModel& book)
{
    return book.resourceKinds().contains(ResourceKind::AccessCode);
}

bool isLicensedText(const BookViewModel& book)
{
    return book.isEBook() && !book.book->isSideLoaded();
}

bool canBeUpdated(const BookViewModel& book)
{
    // An absent download state equals no value, so a title that has not reported one is not
    // offered an update.
    return isLicensedText(book) && book.downloadState.value() == DownloadState::bookOnDevice;
}

bool isOnDevice(const BookViewModel& book)
{
    return book.isOnDevice();
}

} // namespace

TitleCommands::TitleCommands(LibraryActions& library, QWidget* view, CurrentTitle currentTitle)
    : m_library(library), m_currentTitle(std::move(currentTitle)), m_commands(view)
{
    offer(
        Command::ToggleFavorites, [this](Title book) { m_library.toggleFavorite(book); },
        [](Title book) -> CommandState {
            return {LibraryActions::favoritesMenuTitle(book).value_or(tr("Add to Favorites")),
                    book != nullptr};
        });
    // The state has to rule out a null title, because `showBookInfo` reads the book's id without a
    // check.
    offer(
        Command::BookDetails, [this](Title book) { m_library.showBookInfo(book, nullptr); },
        [](Title book) { return CommandState::enabledIf(book && book->isEBook()); });

    offerIf(Command::AccessCodeInstructions, hasAccessCode,
            [this](Title book) { m_library.showAccessCodeInfo(book); });
    offerIf(Command::BookAccessibilityClaims, isLicensedText,
            [this](Title book) { m_library.presentBookInfoPanel(book, nullptr, true); });
    offerIf(Command::CheckForBookUpdate, canBeUpdated,
            [this](Title book) { m_library.checkForBookUpdate(book, true); });
    offerIf(Command::RemoveDownload, isOnDevice,
            [this](Title book) { m_library.confirmRemoveFromDevice(book); });
}

void TitleCommands::offerDownloadOrOpen()
{
    offer(
        Command::DownloadOrOpenBook, [this](Title book) { m_library.downloadBookIfOnline(book); },
        [](Title book) -> CommandState {
            // There is no text both when no title is current and when the title has nothing to
            // read; the entry then falls back to a fixed one.
            const std::optional<QString> title = LibraryActions::downloadMenuItemTitle(book);
            return {title.value_or(tr("Download Book")), title.has_value(), title.has_value()};
        });
}

void TitleCommands::offer(Command command, Action action,
                          std::function<CommandState(const BookViewModelPtr&)> state)
{
    // The lambdas hold `this`, so the object must stay where it is for as long as the table can
    // call them.
    m_commands.add(
        command, [this, action] { action(m_currentTitle()); },
        [this, state] { return state(m_currentTitle()); });
}

void TitleCommands::offerIf(Command command, Test applies, Action action)
{
    // The null check comes first, so the tests can take the book by reference.
    offer(command, std::move(action),
          [applies](const BookViewModelPtr& book) { return CommandState::shownIf(book && applies(*book)); });
}
