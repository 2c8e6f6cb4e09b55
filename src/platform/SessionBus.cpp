/*
 * Sends a D-Bus call and suspends the caller, not the thread, until the answer is there.
 */
#include "platform/SessionBus.h"

#include <QCoroDBusPendingCall>
#include <QDBusConnection>

Task<std::optional<QVariantList>> callSessionBus(QDBusMessage request)
{
    const QDBusPendingCall call = QDBusConnection::sessionBus().asyncCall(request);
    const QDBusMessage reply = co_await call;
    // A failed call ends in an error message, whose arguments must not pass for a reply.
    if (reply.type() != QDBusMessage::ReplyMessage)
        co_return std::nullopt;
    co_return reply.arguments();
}
