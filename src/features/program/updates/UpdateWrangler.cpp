/*
 * Runs update checks on a timer or on request, and turns their outcome into a status text and,
 * where the user should hear of it, a dialog. `setup` creates the updater and starts the timer;
 * ticks and requests both go through `doUpdateCheck`, which keeps at most one `check` running. A
 * newer version goes on to `offer`, which may fetch the package before it speaks.
 * `m_userIsWaiting` is shared by these steps and decides whether a result is shown or only written
 * to `status`.
 */
#include "features/program/updates/UpdateWrangler.h"

#include "clients/AppClient.h"
#include "core/Log.h"
#include "platform/UserDefaults.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"

#include <QFileInfo>
#include <QGuiApplication>

namespace {

constexpr auto firstCheckDelay = 30s;
constexpr auto checkInterval = 24h;
constexpr auto offeredVersionKey = "OfferedUpdateVersion";

// A setting that was never stored takes `initially`, so a new user has automatic checks on and
// automatic downloads off.
void keepStored(Published<bool>& setting, const QString& key, bool initially, const QObject* owner)
{
    const QVariant stored = UserDefaults::value(key);
    setting.set(stored.isValid() ? stored.toBool() : initially);
    setting.dropFirst().subscribe(owner, [key](bool on) { UserDefaults::set(key, on); });
}

QVersionNumber runningVersion()
{
    return QVersionNumber::fromString(QCoreApplication::applicationVersion());
}

QString nameWith(const QVersionNumber& version)
{
    return QGuiApplication::applicationDisplayName() + ' ' + version.toString();
}

} // namespace

UpdateWrangler::UpdateWrangler(QObject* parent) : QObject(parent), status(tr("Not checked yet."))
{
    keepStored(automaticallyChecksForUpdates, "AutomaticallyChecksForUpdates", true, this);
    keepStored(automaticallyDownloadsUpdates, "AutomaticallyDownloadsUpdates", false, this);
}

void UpdateWrangler::setup(const QString& feed)
{
    m_updater = std::make_unique<UpdaterController>(QUrl(feed));
    m_nextCheck.start(firstCheckDelay, [this] { checkAutomatically(); });
}

void UpdateWrangler::checkAutomatically()
{
    // The timer is started again before the setting is read. Ticks therefore go on while checks
    // are switched off, and switching them on takes effect at the next tick without another
    // `setup`.
    m_nextCheck.start(checkInterval, [this] { checkAutomatically(); });
    if (automaticallyChecksForUpdates.value())
        doUpdateCheck(Check::Background);
}

Job<> UpdateWrangler::doUpdateCheck(Check kind)
{
    // A user's request during a background check turns the flag on, so the running check answers
    // it. A background request during a user's check leaves the flag on. It goes off only when a
    // background request finds no check running.
    m_userIsWaiting = kind == Check::AskedByUser || (m_check.isRunning() && m_userIsWaiting);
    if (!m_check.isRunning())
        m_check = check();
    return m_check;
}

Job<> UpdateWrangler::check()
{
    try {
        if (!m_updater) {
            logMessage("updateController is nil");
            throw std::runtime_error(
                tr("The update service could not be reached. Please try again later.").toStdString());
        }
        status.set(tr("Checking…"));
        const SoftwareRelease release = co_await m_updater->latestRelease();
        // Normalizing drops trailing zeros. Otherwise 2.1.0 would count as newer than 2.1, and the
        // same version would be offered as an update.
        if (release.version.normalized() > runningVersion().normalized()) {
            co_await offer(release);
            co_return;
        }
        status.set(tr("%1 is the newest version.").arg(nameWith(runningVersion())));
        // Read only after the feed has arrived, so that a user who asked in the meantime is
        // answered too.
        if (m_userIsWaiting)
            presentAlert(nullptr, tr("You’re up to date"), status.value());
    } catch (const std::exception& error) {
        reportFailure(tr("Update check failed"), error);
    }
}

// Takes the release by value, because the coroutine goes on using it after it has been suspended.
Job<> UpdateWrangler::offer(SoftwareRelease release)
{
    status.set(tr("%1 is available.").arg(nameWith(release.version)));
    const bool hasPackage = !release.url.isEmpty();
    QString package;
    if (hasPackage && automaticallyDownloadsUpdates.value())
        package = co_await downloadUnasked(release);

    // A background check stays silent about a version whose number is already stored, while a user
    // who asked hears of it again. This comes after the automatic download, which is thus tried
    // for a version already mentioned as well.
    if (!m_userIsWaiting && UserDefaults::value(offeredVersionKey) == release.version.toString())
        co_return;
    co_await momentToInterrupt(this);
    // Stored only once the moment to interrupt has come, so a version does not count as mentioned
    // while its dialog is still waiting.
    UserDefaults::set(offeredVersionKey, release.version.toString());

    const QString title = tr("Update available");
    const QString text = (status.value() + "\n\n" + release.notes).trimmed();
    if (!package.isEmpty()) {
        showPackage(release, package);
    } else if (!hasPackage) {
        presentUnaskedAlert(title, text + "\n\n" + tr("Install it with your package manager."));
    } else {
        // The question is answered after this coroutine has ended, so `okMethod` keeps its own
        // copy of the release.
        askQuestion(nullptr, {.title = title,
                              .question = text,
                              .trueChoice = tr("Download"),
                              .trueTooltip = tr("Download the update"),
                              .falseChoice = tr("Not Now"),
                              .falseToolTip = tr("Don’t download the update now"),
                              .isUnasked = true,
                              .owner = this,
                              .okMethod = [this, release] { downloadForUser(release); }});
    }
}

/// Empty if it fails. The update is then offered like any other, and a second failure is reported.
Job<QString> UpdateWrangler::downloadUnasked(SoftwareRelease release)
{
    try {
        // Awaited inside the `try`, so that a failed download ends up in the handler below and not
        // in `offer`.
        co_return co_await m_updater->download(release);
    } catch (const std::exception& error) {
        logMessage(QString("Automatic update download failed: ") + error.what());
        co_return QString();
    }
}

Job<> UpdateWrangler::downloadForUser(SoftwareRelease release)
{
    // The user pressed Download, even if a background check made the offer, so a failure has to be
    // shown.
    m_userIsWaiting = true;
    try {
        const QString package = co_await m_updater->download(release);
        co_await momentToInterrupt(this);
        showPackage(release, package);
    } catch (const std::exception& error) {
        reportFailure(tr("Update download failed"), error);
    }
}

void UpdateWrangler::showPackage(const SoftwareRelease& release, const QString& path)
{
    const QFileInfo package(path);
    // The button opens the folder that holds the package, not the package itself.
    const QUrl folder = QUrl::fromLocalFile(package.path());
    status.set(tr("%1 has been downloaded.").arg(nameWith(release.version)));
    askQuestion(nullptr, {.title = tr("Update downloaded"),
                          .question = status.value() + ' '
                                      + tr("Install “%1” with your package manager.").arg(package.fileName()),
                          .trueChoice = tr("Show Folder"),
                          .trueTooltip = tr("Open the folder that holds the update"),
                          .falseChoice = tr("Close"),
                          .falseToolTip = tr("Close Window"),
                          .isUnasked = true,
                          .owner = this,
                          .okMethod = [folder] { dependency<AppClient>().openExternalBrowser(folder); }});
}

// Every failure reaches the status and the log, but a dialog appears only if the user is waiting.
// A background check without a network therefore disturbs nobody.
void UpdateWrangler::reportFailure(const QString& title, const std::exception& error)
{
    status.set(error.what());
    logMessage(title + ": " + status.value());
    if (m_userIsWaiting)
        presentError(nullptr, title, status.value());
}
