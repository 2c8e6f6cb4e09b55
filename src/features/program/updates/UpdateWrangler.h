#pragma once

#include "features/program/updates/UpdaterController.h"
#include "platform/Published.h"

/// Checks for a newer version of the program, by itself or when asked, and tells the user what it
/// found. Installing is left to the package manager. Owned by the app coordinator.
class UpdateWrangler : public QObject
{
    Q_OBJECT

public:
    /// A background check speaks only of a version that it has not mentioned before.
    enum class Check { AskedByUser, Background };

    explicit UpdateWrangler(QObject* parent = nullptr);

    /// Starts the daily checks, for as long as they are switched on.
    void setup(const QString& feed);

    /// Null before `setup`.
    UpdaterController* updaterController() const { return m_updater.get(); }

    /// Does nothing while another check runs, except to have that one answer the user.
    Job<> doUpdateCheck(Check kind);

    /// Both are stored whenever they are set.
    Published<bool> automaticallyChecksForUpdates;
    Published<bool> automaticallyDownloadsUpdates;

    /// How the last check of this run went.
    Published<QString> status;

private:
    void checkAutomatically();
    Job<> check();
    Job<> offer(SoftwareRelease release);
    Job<QString> downloadUnasked(SoftwareRelease release);
    Job<> downloadForUser(SoftwareRelease release);
    void showPackage(const SoftwareRelease& release, const QString& path);
    void reportFailure(const QString& title, const std::exception& error);

    std::unique_ptr<UpdaterController> m_updater;
    Timer m_nextCheck;
    LatestJob<> m_check;
    bool m_userIsWaiting = false;
};
