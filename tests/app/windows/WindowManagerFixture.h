#pragma once

#include "app/WindowController.h"
#include "app/windows/TabWindow.h"
#include "core/support/MockAppConfiguration.h"
#include "features/library/model/support/FakeLibrary.h"
#include "praxion/support/TestEngine.h"
#include "state/UserViewModel.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"

#include <gmock/gmock.h>

/// The window manager over the real engine, with a text field standing in for each reader.
class WindowManagerFixture : public testing::Test
{
protected:
    struct Configuration : MockAppConfiguration
    {
        QString getSideLoadedBooksFolder() const override { return sideLoadedFolder; }
        QString sideLoadedFolder;
    };

    WindowManagerFixture();

    /// Titles that are on the device, named as their ids.
    void addTitles(const QStringList& ids);
    void open(const QStringList& ids);

    void signIn();

    /// A new window manager over the same store, up to the reopening of titles.
    void restart();

    TabWindow& mainWindow() const { return *windows->libraryWindow(); }
    TabWindow* windowOf(const QString& id) const;
    static QStringList tabTitles(const TabWindow& window);

    /// These work on the current tab of the active window.
    static bool perform(Command command);
    static CommandState stateOf(Command command);

    /// The rows of the opened submenu, a disabled one in brackets.
    QStringList rowsOf(Command submenu) const;
    void choose(Command submenu, const QString& row) const;

    TestEngine engine;
    ManualScheduler scheduler;
    Configuration config;
    UserViewModel user;
    FakeLibrary library;
    QWidget* libraryView = nullptr;

    /// What happened to the readers: "made tides", "made tides delayed", "moved tides", "closed tides".
    QStringList readerEvents;
    OpenBookRequest lastRequest;
    bool canStoreTypedText = true;
    int quitRequests = 0;
    std::unique_ptr<WindowController> windows;

private:
    void start();
    ReaderWindows::Reader makeReader(const BookViewModelPtr& book, const OpenBookRequest& request);
};
