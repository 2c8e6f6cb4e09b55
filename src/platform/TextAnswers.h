#pragma once

#include "platform/TextInParts.h"

#include <QDBusMessage>
#include <QDBusVirtualObject>

/// Stands before Qt's own bridge to screen readers, and answers in its place what they want to know of a
/// text:
///
/// - They read a field by its runs of attributes. The web engine says that each run is empty, which costs the
///   field its last character. This makes one run of such a text.
/// - One that reads a whole text by itself asks where it goes on. Qt has no such relation; `TextInParts` has.
class TextAnswers : public QDBusVirtualObject
{
    Q_OBJECT

public:
    /// False as long as `connection` has no bridge, which is to own what stands before it.
    static bool standBeforeBridge(QDBusConnection connection);

    QString introspect(const QString& path) const override { return m_bridge.introspect(path); }
    bool handleMessage(const QDBusMessage& message, const QDBusConnection& connection) override;

private:
    explicit TextAnswers(QDBusVirtualObject& bridge);

    Job<> tellWhereTextGoesOn(QDBusMessage request, QDBusConnection connection, TextInParts* text);

    QDBusVirtualObject& m_bridge;
};
