/*
 * Answers a request for an attribute run itself when the text has characters but the run at the
 * asked offset is empty, and hands the other messages to the bridge. Once standBeforeBridge has
 * put the object on the bridge's path, handleMessage gets the requests first and lengthWithoutRuns
 * decides who replies.
 */
#include "platform/AttributeRuns.h"

#include <QAccessible>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusMetaType>

namespace {

const QString bridgePath = "/org/a11y/atspi/accessible";

/// Of the text that `request` asks about, if the run there is said to be empty; else 0.
int lengthWithoutRuns(const QDBusMessage& request)
{
    const auto id = request.path().section('/', -1).toUInt();
    QAccessibleInterface* accessible = QAccessible::accessibleInterface(id);
    QAccessibleTextInterface* text = accessible ? accessible->textInterface() : nullptr;
    if (!text)
        return 0;
    int start = 0;
    int end = 0;
    text->attributes(request.arguments().value(0).toInt(), &start, &end);
    // An empty text gives 0 too, so the bridge answers for it.
    return start < end ? 0 : text->characterCount();
}

} // namespace

bool AttributeRuns::standBeforeBridge(QDBusConnection connection)
{
    auto* bridge = qobject_cast<QDBusVirtualObject*>(connection.objectRegisteredAt(bridgePath));
    if (!bridge)
        return false;
    // The path holds one object at a time, so the bridge has to leave it first.
    connection.unregisterObject(bridgePath);
    return connection.registerVirtualObject(bridgePath, new AttributeRuns(*bridge), QDBusConnection::SubPath);
}

AttributeRuns::AttributeRuns(QDBusVirtualObject& bridge) : QDBusVirtualObject(&bridge), m_bridge(bridge)
{
    qDBusRegisterMetaType<QMap<QString, QString>>();
}

bool AttributeRuns::handleMessage(const QDBusMessage& message, const QDBusConnection& connection)
{
    const int length = message.member() == "GetAttributeRun" ? lengthWithoutRuns(message) : 0;
    if (length == 0)
        return m_bridge.handleMessage(message, connection);
    // For 5 characters the run is 0 to 5, whatever offset was asked about.
    return connection.send(message.createReply({QVariant::fromValue(QMap<QString, QString>()), 0, length}));
}
