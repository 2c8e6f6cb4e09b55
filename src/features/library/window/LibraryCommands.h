#pragma once

#include "features/library/model/TitleCommands.h"

/// What the menu bar offers while there is a library: the account's commands in every window, and Find and
/// those for the current title in the library's own tab. Owned by the library's coordinator.
class LibraryCommands
{
    Q_DECLARE_TR_FUNCTIONS(LibraryCommands)

public:
    LibraryCommands(LibraryActions& library, QWidget* libraryView, TitleCommands::CurrentTitle currentTitle);

private:
    void offerAccountCommands();

    LibraryActions& m_library;
    CommandTable m_everywhere;
    CommandTable m_inLibrary;
    TitleCommands m_titleCommands;
};
