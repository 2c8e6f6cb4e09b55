/*
 * Keeps `isRunning` in step with the accessibility status on the session bus. Both the first
 * answer and each later change go through `applyStatus`, which merges them into `m_status` and
 * judges by the whole.
 */
#include "platform/ScreenReader.h"

#include "platform/SessionBus.h"

#include <QDBusArgument>
#include <QDBusConnection>

namespace {

constexpr QLatin1String service("org.a11y.Bus");
constexpr QLatin1String path("/org/a11y/bus");
constexpr QLatin1String statusInterface("org.a11y.Status");
constexpr QLatin1String propertiesInterface("org.freedesktop.DBus.Properties");

} // namespace

ScreenReader& ScreenReader::shared()
{
    static ScreenReader screenReader;
    return screenReader;
}

Job<> ScreenReader::followDesktop()
{
    // Subscribed before asking, so that no change can slip by between the answer and the
    // subscription.
    QDBusConnection::sessionBus().connect(service, path, propertiesInterface, "PropertiesChanged", this,
                                          SLOT(applyStatus(QString, QVariantMap)));
    auto request = QDBusMessage::createMethodCall(service, path, propertiesInterface, "GetAll");
    request << QString(statusInterface);
    if (const auto reply = co_await callSessionBus(request))
        applyStatus(statusInterface, qdbus_cast<QVariantMap>(reply->value(0)));
}

void ScreenReader::applyStatus(const QString& interface, const QVariantMap& changes)
{
    if (interface != statusInterface)
        return;
    // A change may name only some of the properties, so the others are kept: if `IsEnabled` turns
    // false while `ScreenReaderEnabled` is still true, a reader still counts as running.
    m_status.insert(changes);
    // One that is started by hand, and not by the desktop's switch, sets only the second.
    const bool runs = m_status.value("ScreenReaderEnabled").toBool() || m_status.value("IsEnabled").toBool();
    // `set` would send an equal value too.
    if (runs != isRunning.value())
        isRunning.set(runs);
}
