#pragma once

#include <QObject>
#include <QPointer>

class AppConfiguration;
class SettingsViewController;
class UpdateWrangler;
class WindowManaging;

/// Opens the Settings window, signed in or not, and gives it a tab for each open title. Owned by the app
/// coordinator.
class SettingsCoordinator : public QObject
{
    Q_OBJECT

public:
    SettingsCoordinator(WindowManaging& windows, UpdateWrangler& updates, const AppConfiguration& appConfig);

    void showSettings();

private:
    QWidget* makeContent();
    void addMissingTitles();

    WindowManaging& m_windows;
    UpdateWrangler& m_updates;
    const AppConfiguration& m_appConfig;
    QPointer<SettingsViewController> m_content;
};
