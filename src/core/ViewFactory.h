#pragma once

#include <QObject>

#include <exception>

/// The families that the program's views belong to.
enum class StoryboardName {
    About,
    Auth,
    Book,
    Mentiva,
    Common,
    FigureViewer,
    Flashcards,
    Gutter,
    Home,
    Highlighters,
    Library,
    LibrarySearch,
    Main,
    Navbar,
    OnBoarding,
    Preferences,
    Print,
    ReadAloud,
    Search,
    TOC,
    TOS,
    ViewPanel,
    Workbook,
};

[[noreturn]] void failToInstantiate(const QString& identifier, const QString& reason);

/// Makes a view that the program can't go on without: if its constructor throws, the fatal alert names
/// the class. Other views are made with their plain constructors.
template <class View, class... Arguments>
View* instantiateViewController(Arguments&&... arguments)
{
    try {
        return new View(std::forward<Arguments>(arguments)...);
    } catch (const std::exception& failure) {
        failToInstantiate(QString(QMetaType::fromType<View*>().name()).chopped(1), failure.what());
    }
}
