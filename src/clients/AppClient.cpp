#include "clients/AppClient.h"

#include "platform/Addresses.h"

#include <QDeadlineTimer>
#include <QProcess>

namespace {

constexpr auto longestRefusal = 10s;

/// Qt hands an address to the same program, but doesn't wait to hear that nothing on the desktop takes it.
void openWithDesktop(const QUrl& url)
{
    auto* opener = new QProcess; // without a parent, as a browser that it becomes outlives us
    opener->setStandardOutputFile(QProcess::nullDevice());
    opener->setStandardErrorFile(QProcess::nullDevice());
    const auto refuse = [url] { NotificationCenter::shared().post(AppClient::addressWasRefused, url); };
    const QDeadlineTimer refusalEnd(longestRefusal); // after it, what ends is the browser
    // Not `finished`: with a connection to it in our own binary, the one in QCoro's library gets no
    // arguments.
    QObject::connect(opener, &QProcess::stateChanged, qApp, [=](QProcess::ProcessState state) {
        if (state != QProcess::NotRunning)
            return;
        opener->deleteLater();
        if (opener->exitCode() != 0 && !refusalEnd.hasExpired())
            refuse();
    });
    QObject::connect(opener, &QProcess::errorOccurred, qApp, [=](QProcess::ProcessError error) {
        if (error != QProcess::FailedToStart)
            return;
        opener->deleteLater();
        refuse();
    });
    opener->start("xdg-open", {url.toString(QUrl::FullyEncoded)});
}

} // namespace

AppClient AppClient::liveValue()
{
    AppClient client;
    client.openExternalBrowser = [](const QUrl& url) { openWithDesktop(withPlainMailFields(url)); };
    return client;
}
