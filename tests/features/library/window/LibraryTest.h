#pragma once

#include "clients/AppClient.h"
#include "core/JSONAppConfiguration.h"
#include "features/common/CommandTable.h"
#include "features/common/support/FakeWindowManager.h"
#include "features/library/window/LibraryCoordinator.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"

/// The library in a window of its own, over the real engine and service.
struct LibraryTest : testing::Test
{
    explicit LibraryTest(TestPublisher::Samples samples = TestPublisher::Samples::None);

    /// Starts the library, and waits for its titles.
    void start(QSize size = {1200, 800});

    /// A title named like its id.
    BookViewModelPtr add(const QString& id, const QJsonObject& entry = {});
    BookViewModelPtr addDownloaded(const QString& id, const QJsonObject& entry = {});
    BookViewModelPtr awaitBook(const QString& id);

    /// Waits for real work, while the library's own waits go by.
    [[nodiscard]] bool eventually(const std::function<bool()>& condition);
    [[nodiscard]] bool shows(const QString& name);

    /// Presses a button of the sheet, once there is one.
    void answer(const QString& choice);

    bool perform(Command command) { return CommandTable::perform(command, &window); }
    CommandState stateOf(Command command) { return CommandTable::stateOf(command, &window); }
    void followLinkTo(const QString& id, const QString& query = {});

    ManualScheduler scheduler;
    std::shared_ptr<JSONAppConfiguration> configuration = std::make_shared<JSONAppConfiguration>();
    TestEngine engine;
    DependencyOverride<AppClient> browser;
    QList<QUrl> browsed;
    UserViewModel user;
    FakeWindowManager windows;
    QWidget window;
    std::unique_ptr<LibraryCoordinator> library;
};
