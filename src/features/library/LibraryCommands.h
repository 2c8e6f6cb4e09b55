#pragma once

#include "features/common/CommandTable.h"
#include "state/BookViewModel.h"

#include <QCoreApplication>

class LibraryActions;

/// What the menu bar offers while there is a library: the account's commands in every window, and those for
/// the current title in the library's own tab. Owned by the library's coordinator.
class LibraryCommands
{
    Q_DECLARE_TR_FUNCTIONS(LibraryCommands)

public:
    /// The title that the menu acts on; null if there is none.
    using CurrentTitle = std::function<BookViewModelPtr()>;

    LibraryCommands(LibraryActions& library, QWidget* libraryView, CurrentTitle currentTitle);

private:
    using Action = std::function<void(const BookViewModelPtr&)>;
    using Test = std::function<bool(const BookViewModel&)>;

    void offerAccountCommands();
    void offerHelpCommands();
    void offerTitleCommands();
    void offer(Command command, Action action, std::function<CommandState(const BookViewModelPtr&)> state);
    void offerIf(Command command, Test applies, Action action);

    LibraryActions& m_library;
    const CurrentTitle m_currentTitle;
    CommandTable m_everywhere;
    CommandTable m_inLibrary;
};
