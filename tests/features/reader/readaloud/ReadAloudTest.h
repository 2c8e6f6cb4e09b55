/*
 * Hosts one downloaded title with the read-aloud coordinator attached and lets tests drive it by
 * commands and clicks. A test adds a title, opens it and then reads the outcome from the view
 * model, which is reached through the coordinator that `open` stores, so `open` or `openPlayer`
 * has to come first.
 */
#pragma once

#include "core/support/AnalyticsRecorder.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/readaloud/ReadAloudCoordinator.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"
#include "praxion/support/TestEngine.h"
#include "praxion/view/support/TestSpeaker.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"

#include <gtest/gtest.h>

/// A title that is read aloud, with the real voices, to a `TestSpeaker`.
struct ReadAloudTest : testing::Test
{
    BookPtr addTitle(const QString& id = "tides", const QJsonObject& entry = {})
    {
        return engine.addDownloadedTitle(id, tallPagedTitle(), entry);
    }

    void open(const BookPtr& book)
    {
        // The old title goes before its events are drained, so nothing it queued runs once the
        // next one is in place.
        title.reset();
        drainEvents();
        title.emplace(book);
        title->configuration.onboardingEnabled = false;
        readAloud = &title->add<ReadAloudCoordinator>();
        title->showFirstPage();
    }

    void openPlayer(const BookPtr& book)
    {
        open(book);
        perform(Command::OpenReadAloud);
    }

    void showSettings(const QString& tab)
    {
        perform(Command::ShowReadAloudSettings);
        click(tab);
    }

    ReadAloudViewModel& model() const { return readAloud->readAloudViewModel(); }
    bool isReading() const { return model().isReading.value(); }
    CommandState state(Command command) const { return CommandTable::stateOf(command, &*title); }

    void perform(Command command)
    {
        EXPECT_TRUE(CommandTable::perform(command, &*title));
        drainEvents();
    }

    // Declared ahead of `title`, so these outlive the hosted title at teardown.
    TestEngine engine;
    ManualScheduler time;
    TestSpeaker speaker;
    AnalyticsRecorder analytics;
    std::optional<HostedTitle> title;
    // Null until `open` has run, and set anew by each call of it.
    ReadAloudCoordinator* readAloud = nullptr;
};
