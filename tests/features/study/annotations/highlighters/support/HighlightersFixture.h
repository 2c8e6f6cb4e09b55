#pragma once

#include "core/support/AnalyticsRecorder.h"
#include "features/study/annotations/highlighters/HighlighterListViewModel.h"
#include "features/study/annotations/highlighters/HighlightersCoordinator.h"
#include "platform/Announcements.h"
#include "praxion/support/EngineChecks.h"
#include "praxion/support/TestEngine.h"
#include "state/UserViewModel.h"
#include "support/ManualScheduler.h"
#include "ui/support/Driving.h"

#include <gmock/gmock.h>

/// An account with "Groovy Green", which is active, and "Mellow Yellow"; a title; and an empty window.
class HighlightersFixture : public testing::Test
{
protected:
    using Color = LXHighlighterColorEnum;

    HighlightersFixture();

    /// Puts the view into the window, and shows that.
    void show(QWidget* view);

    static LXHighlighter add(const QString& label, Color color = Color::Teal);
    static LXHighlighter named(const QString& label);
    static QStringList labelsOf(const QList<LXHighlighter>& highlighters);

    /// Leaves the highlighter active.
    LXHighlightToken highlight(const LXHighlighter& highlighter, const QString& note = {});

    ManualScheduler scheduler;
    TestEngine engine;
    const BookPtr book = engine.addDownloadedTitle("tides");
    AnalyticsRecorder analytics;
    Recorded<QString> announced{announcements()};
    UserViewModel user;
    QWidget window;
    HighlightersCoordinator coordinator{user, "tides", window};
};
