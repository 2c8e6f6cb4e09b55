#pragma once

#include "clients/AppClient.h"
#include "core/support/AnalyticsRecorder.h"
#include "core/support/MockAppConfiguration.h"
#include "features/common/CommandTable.h"
#include "features/common/support/FakeWindowManager.h"
#include "features/library/model/support/FakeLibrary.h"
#include "features/reader/model/support/OpenTitle.h"
#include "features/reader/window/BookViewController.h"
#include "praxion/support/TestEngine.h"
#include "state/UserViewModel.h"
#include "support/ManualScheduler.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <gtest/gtest.h>

#include <source_location>

/// A reader's tab as a window of its own, on the real engine, with a library and a window manager that only
/// take notes.
class ReaderFixture : public testing::Test
{
protected:
    ReaderFixture();

    BookViewModelPtr addTitle(const QString& id = "tides", const EpubBuilder& epub = tallPagedTitle());
    BookViewModelPtr addPdf();

    /// Closes the reader that there is, and populates a new one.
    void beginOpening(const BookViewModelPtr& book, const OpenBookRequest& request = {});

    /// Each returns once the page has arrived.
    void open(const BookViewModelPtr& book, const OpenBookRequest& request = {});
    void move(const std::function<void()>& action,
              const std::source_location& where = std::source_location::current());
    void goToPage(const QString& label);

    ReaderViewModel& model() const { return *reader->readerViewModel(); }
    ViewerBookViewController& view() const { return model().navigationProtocol; }
    QString pageLabel() const;

    CommandState state(Command command) const { return CommandTable::stateOf(command, reader.get()); }
    void perform(Command command) const;

    TestEngine engine;
    DependencyOverride<AppClient> browser;
    QList<QUrl> browsed;
    AnalyticsRecorder analytics;
    AnnouncementRecorder announced;
    MockAppConfiguration configuration;
    UserViewModel user;
    LibraryViewModel_V2 libraryModel;
    FakeLibrary library{&libraryModel};
    FakeWindowManager windows;
    QWidget libraryView;
    std::unique_ptr<BookViewController> reader;
};
