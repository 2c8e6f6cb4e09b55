#pragma once

#include "features/common/CommandTable.h"
#include "state/BookViewModel.h"

#include <QCoreApplication>

class LibraryActions;

/// What the menu bar offers for one title, such as its details, in the library's tab and in a reader alike.
/// Owned by whoever offers that tab's other commands.
class TitleCommands
{
    Q_DECLARE_TR_FUNCTIONS(TitleCommands)

public:
    /// The title that the menu acts on; null if there is none.
    using CurrentTitle = std::function<BookViewModelPtr()>;

    TitleCommands(LibraryActions& library, QWidget* view, CurrentTitle currentTitle);

    /// For a reader, whose title is open already, this is left out.
    void offerDownloadOrOpen();

private:
    using Action = std::function<void(const BookViewModelPtr&)>;
    using Test = std::function<bool(const BookViewModel&)>;

    void offer(Command command, Action action, std::function<CommandState(const BookViewModelPtr&)> state);
    void offerIf(Command command, Test applies, Action action);

    LibraryActions& m_library;
    const CurrentTitle m_currentTitle;
    CommandTable m_commands;
};
