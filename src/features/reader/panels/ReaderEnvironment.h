#pragma once

class AppConfiguration;
class LibraryActions;
class QWidget;
class UserViewModel;
class WindowManaging;

/// What a reader needs of the rest of the program. The window manager closes every reader before any of
/// this goes.
struct ReaderEnvironment
{
    WindowManaging& windows;
    UserViewModel& user;
    LibraryActions& library;
    const AppConfiguration& configuration;

    /// Any view of the library's window, where a reader that could not open says why.
    QWidget& libraryView;
};
