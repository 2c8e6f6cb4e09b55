/*
 * Sets up a reader with the workbook over one downloaded title, for tests that drive it through
 * the signals of its host. Nothing is opened by construction: openReader() makes the clock first
 * and then the title, and openWorkbook() runs it before asking the host for a tab. Later work
 * waits on the manual clock, so settle() must run before a test looks at the result.
 */
#pragma once

#include "features/reader/model/ReaderViewModel.h"
#include "features/reader/navigation/BookNavBarCoordinator.h"
#include "features/reader/panels/support/HostedTitle.h"
#include "features/reader/workbook/WorkbookCoordinator.h"
#include "praxion/SessionContext.h"
#include "praxion/store/Store.h"
#include "praxion/support/TestEngine.h"
#include "support/ManualScheduler.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QLabel>
#include <gtest/gtest.h>

/// A reader with the workbook, a stand-in for its third tab, and a navigation bar that is out of sight.
class WorkbookFixture : public testing::Test
{
protected:
    void openReader()
    {
        clock.emplace();
        title.emplace(book);
        title->resize(1200, 900);
        title->add<BookNavBarCoordinator>();
        title->host.makeFlashcardsTab = [] { return new QLabel("My Decks"); };
        title->add<WorkbookCoordinator>();
        title->showFirstPage();
    }

    void openWorkbook(WorkbookTab tab = WorkbookTab::Highlights)
    {
        openReader();
        emit title->host.workbookWanted(tab);
        settle();
    }

    void settle()
    {
        ASSERT_TRUE(clock->advanceUntil([] { return !isShowing("Please Wait..."); }));
        clock->advance(2s);
    }

    void execute(sqlite::Sql sql)
    {
        engine.session().context().store->read([sql](sqlite::Database& database) { database.execute(sql); });
    }

    TestEngine engine;
    BookPtr book = engine.addDownloadedTitle("tides", tallPagedTitle());
    AnnouncementRecorder heard;
    // Declared before the title, so that the title is destroyed first, while its clock still
    // stands.
    std::optional<ManualScheduler> clock;
    std::optional<HostedTitle> title;
};
