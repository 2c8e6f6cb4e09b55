/*
 * Talks to the notification service over the session bus. To post, it first asks what the service
 * can do, then sends the request, and keeps a notification that has an action under the id from
 * the reply. The signals connected in the constructor come back with that id: a token prepares the
 * action, a pick runs it, and closing drops the entry.
 */
#include "platform/DesktopNotifier.h"

#include "platform/ActivationToken.h"
#include "platform/SessionBus.h"

#include <QDBusArgument>
#include <QDBusConnection>
#include <QGuiApplication>

namespace {

constexpr QLatin1String service("org.freedesktop.Notifications");
constexpr QLatin1String path("/org/freedesktop/Notifications");
constexpr int serviceDefaultTimeout = -1;

QVariant imageData(const QImage& source)
{
    // This format lays each pixel out as the bytes red, green, blue and alpha on every machine,
    // which the constants below tell the service.
    const QImage image = source.convertToFormat(QImage::Format_RGBA8888);
    constexpr bool hasAlpha = true;
    constexpr int bitsPerSample = 8;
    constexpr int channels = 4;

    QDBusArgument argument;
    argument.beginStructure();
    // The order and types make up the structure's signature, hence the cast to int. A row of 10
    // pixels has 40 bytes.
    argument << image.width() << image.height() << int(image.bytesPerLine()) << hasAlpha << bitsPerSample
             << channels << QByteArray(reinterpret_cast<const char*>(image.constBits()), image.sizeInBytes());
    argument.endStructure();
    return QVariant::fromValue(argument);
}

QVariantMap hintsFor(const DesktopNotification& notification)
{
    QVariantMap hints{{"desktop-entry", QGuiApplication::desktopFileName()}, {"sound-name", "message"}};
    if (!notification.category.isEmpty())
        hints["category"] = notification.category;
    if (!notification.image.isNull())
        hints["image-data"] = imageData(notification.image);
    return hints;
}

auto askForCapabilities()
{
    return callSessionBus(QDBusMessage::createMethodCall(service, path, service, "GetCapabilities"));
}

} // namespace

DesktopNotifier::DesktopNotifier(QObject* parent) : QObject(parent)
{
    auto bus = QDBusConnection::sessionBus();
    bus.connect(service, path, service, "ActivationToken", this, SLOT(prepareAction(uint, QString)));
    bus.connect(service, path, service, "ActionInvoked", this, SLOT(runAction(uint, QString)));
    bus.connect(service, path, service, "NotificationClosed", this, SLOT(forget(uint)));
}

Job<bool> DesktopNotifier::isAvailable()
{
    // Any answer counts, even an empty list; only a failed call gives false.
    co_return (co_await askForCapabilities()).has_value();
}

Job<bool> DesktopNotifier::post(DesktopNotification notification)
{
    const auto capabilities = co_await askForCapabilities();
    if (!capabilities)
        co_return false;
    // A service that reads markup would take a less-than sign in a plain body for a tag, so the
    // body is escaped for it. Others would show the escapes as they are.
    const bool readsMarkup = capabilities->value(0).toStringList().contains("body-markup");

    const QStringList actions =
        notification.action ? QStringList{notification.actionId, notification.actionTitle} : QStringList();
    auto request = QDBusMessage::createMethodCall(service, path, service, "Notify");
    // The 0 asks for a new notification instead of replacing one.
    request << QGuiApplication::applicationDisplayName() << uint(0) << QGuiApplication::desktopFileName()
            << notification.title << (readsMarkup ? notification.body.toHtmlEscaped() : notification.body)
            << actions << hintsFor(notification) << serviceDefaultTimeout;
    const auto reply = co_await callSessionBus(request);
    if (reply && notification.action)
        m_actionable.insert(reply->value(0).toUInt(), notification);
    co_return reply.has_value();
}

void DesktopNotifier::prepareAction(uint id, const QString& token)
{
    if (m_actionable.contains(id))
        useActivationToken(token.toUtf8());
}

void DesktopNotifier::runAction(uint id, const QString& actionId)
{
    // A copy, so that the action outlives its entry if that is removed while it runs. An unknown
    // id gives an empty notification, whose action is not run.
    const DesktopNotification notification = m_actionable.value(id);
    if (notification.action && notification.actionId == actionId)
        notification.action();
}

void DesktopNotifier::forget(uint id)
{
    m_actionable.remove(id);
}
