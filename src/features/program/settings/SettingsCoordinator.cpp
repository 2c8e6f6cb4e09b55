/*
 * Fills the Settings window and keeps its tabs in step with the open readers. The window manager
 * gets a factory that builds the content; after that, one repeatable pass over the open readers
 * adds whatever title tab is missing. The pass runs when the window is asked for, when the content
 * reports activation, and when a reader that had no host yet reports that it has opened.
 */
#include "features/program/settings/SettingsCoordinator.h"

#include "core/AppConfiguration.h"
#include "features/common/CommandTable.h"
#include "features/common/WindowManaging.h"
#include "features/program/settings/BookSettingsViewController.h"
#include "features/program/settings/DeveloperOptionsViewController.h"
#include "features/program/settings/GeneralSettingsViewController.h"
#include "features/program/settings/SettingsViewController.h"
#include "features/reader/panels/ReaderHost.h"
#include "features/reader/window/BookViewController.h"

SettingsCoordinator::SettingsCoordinator(WindowManaging& windows, UpdateWrangler& updates,
                                         const AppConfiguration& appConfig)
    : m_windows(windows), m_updates(updates), m_appConfig(appConfig)
{}

void SettingsCoordinator::showSettings()
{
    m_windows.openUtilityWindow(UtilityWindow::Settings, [this] { return makeContent(); });
    // If the factory isn't run this time, titles opened since the content was built still get
    // their tabs.
    addMissingTitles();
}

QWidget* SettingsCoordinator::makeContent()
{
    m_content = new SettingsViewController(
        new GeneralSettingsViewController(m_windows, m_updates, m_appConfig.appearanceEnabled),
        new DeveloperOptionsViewController(m_windows));
    connect(m_content, &SettingsViewController::activated, this, &SettingsCoordinator::addMissingTitles);
    return m_content;
}

void SettingsCoordinator::addMissingTitles()
{
    // The guarded pointer is null until the content is made and again once it is deleted, and a
    // reader's `opened` may still arrive then.
    if (!m_content)
        return;
    for (const OpenReader& open : m_windows.openReaders()) {
        auto* reader = qobject_cast<BookViewController*>(open.view);
        if (!reader)
            continue;
        ReaderHost* host = reader->readerHost();
        if (!host) {
            // Each pass can meet the same waiting reader again; without the unique connection,
            // every one would add another call.
            connect(reader, &BookViewController::opened, this, &SettingsCoordinator::addMissingTitles,
                    Qt::UniqueConnection);
        } else if (!m_content->hasTabOf(*host)) {
            auto* pane = new BookSettingsViewController(*host);
            // With the reader as context, the connection ends with it, so the captured pointer
            // isn't used after its deletion.
            connect(pane, &BookSettingsViewController::favoriteToggled, reader,
                    [reader] { CommandTable::perform(Command::ToggleFavorites, reader); });
            using enum Command;
            forwardCommands(pane, reader,
                            {OpenReadAloud, PlayOrPauseReadAloud, CloseReadAloud, SkipReadAloudForward,
                             SkipReadAloudBack, RecenterReadAloud, ReadAloudFaster, ReadAloudSlower});
            m_content->addTitleTab(pane, *host);
        }
    }
}
