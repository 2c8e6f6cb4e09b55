/*
 * Takes the place of Qt's bridge on the accessibility bus and passes on whatever it does not
 * answer by itself. The path of a request names the accessible object, from which the helpers get
 * its text or its `TextInParts`. Attribute runs are answered at once, while a question about
 * relations is answered when a coroutine has learnt whether there is a next part. The stream
 * operators give the replies their D-Bus form.
 */
#include "platform/TextAnswers.h"

#include <QAccessible>
#include <QDBusConnection>
#include <QDBusMetaType>

namespace {

const QString bridgePath = "/org/a11y/atspi/accessible";

/// As the desktop's accessibility service numbers and writes them.
struct Relation
{
    enum Kind : uint { FlowsTo = 10 };

    struct Target
    {
        QString service;
        QDBusObjectPath path;
    };

    uint kind = FlowsTo;
    QList<Target> targets;
};

// Writing and reading must keep to one order of fields: the D-Bus signature of the registered type
// follows from what is written here.
QDBusArgument& operator<<(QDBusArgument& out, const Relation::Target& target)
{
    out.beginStructure();
    out << target.service << target.path;
    out.endStructure();
    return out;
}

const QDBusArgument& operator>>(const QDBusArgument& in, Relation::Target& target)
{
    in.beginStructure();
    in >> target.service >> target.path;
    in.endStructure();
    return in;
}

QDBusArgument& operator<<(QDBusArgument& out, const Relation& relation)
{
    out.beginStructure();
    out << relation.kind << relation.targets;
    out.endStructure();
    return out;
}

const QDBusArgument& operator>>(const QDBusArgument& in, Relation& relation)
{
    in.beginStructure();
    in >> relation.kind >> relation.targets;
    in.endStructure();
    return in;
}

QAccessibleInterface* accessibleOf(const QDBusMessage& request)
{
    // The last section of the path is the object's number, and one that does not parse counts as
    // 0. Callers have to check for null.
    return QAccessible::accessibleInterface(request.path().section('/', -1).toUInt());
}

/// Of the text that `request` asks about, if the run there is said to be empty; else 0.
int lengthWithoutRuns(const QDBusMessage& request)
{
    QAccessibleInterface* accessible = accessibleOf(request);
    QAccessibleTextInterface* text = accessible ? accessible->textInterface() : nullptr;
    if (!text)
        return 0;
    int start = 0;
    int end = 0;
    text->attributes(request.arguments().value(0).toInt(), &start, &end);
    // A run that has a length is right as it is, so 0 leaves the answer to the bridge.
    return start < end ? 0 : text->characterCount();
}

TextInParts* textInPartsOf(const QDBusMessage& request)
{
    QAccessibleInterface* accessible = accessibleOf(request);
    return accessible ? dynamic_cast<TextInParts*>(accessible->object()) : nullptr;
}

} // namespace

bool TextAnswers::standBeforeBridge(QDBusConnection connection)
{
    auto* bridge = qobject_cast<QDBusVirtualObject*>(connection.objectRegisteredAt(bridgePath));
    if (!bridge)
        return false;
    // A path holds one object at a time, so the bridge has to leave it first.
    connection.unregisterObject(bridgePath);
    return connection.registerVirtualObject(bridgePath, new TextAnswers(*bridge), QDBusConnection::SubPath);
}

// As a child of the bridge this is deleted along with it, so `m_bridge` needs no check.
TextAnswers::TextAnswers(QDBusVirtualObject& bridge) : QDBusVirtualObject(&bridge), m_bridge(bridge)
{
    // Qt can send types of our own only once they are registered, and a list of them counts as a
    // type apart.
    qDBusRegisterMetaType<QMap<QString, QString>>();
    qDBusRegisterMetaType<Relation::Target>();
    qDBusRegisterMetaType<QList<Relation::Target>>();
    qDBusRegisterMetaType<Relation>();
    qDBusRegisterMetaType<QList<Relation>>();
}

bool TextAnswers::handleMessage(const QDBusMessage& message, const QDBusConnection& connection)
{
    if (message.member() == "GetRelationSet") {
        if (TextInParts* text = textInPartsOf(message)) {
            tellWhereTextGoesOn(message, connection, text);
            return true;
        }
    }
    const int length = message.member() == "GetAttributeRun" ? lengthWithoutRuns(message) : 0;
    if (length == 0)
        return m_bridge.handleMessage(message, connection);
    // For a text of 12 characters the reply is no attributes, from 0 to 12.
    return connection.send(message.createReply({QVariant::fromValue(QMap<QString, QString>()), 0, length}));
}

/// The next part is to be found where the last one was.
Job<> TextAnswers::tellWhereTextGoesOn(QDBusMessage request, QDBusConnection connection, TextInParts* text)
{
    // The request and the connection are held by value, as the caller's message may be gone when
    // this resumes.
    if (co_await text->readOn()) {
        // The new part stands in the same object, so the relation points back to the path that was
        // asked about.
        const Relation onward{.targets = {{connection.baseService(), QDBusObjectPath(request.path())}}};
        connection.send(request.createReply(QVariant::fromValue(QList<Relation>{onward})));
    } else {
        m_bridge.handleMessage(request, connection);
    }
}
