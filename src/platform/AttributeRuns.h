#pragma once

#include <QDBusVirtualObject>

/// A screen reader reads a field by its runs of attributes. The web engine says that each run is empty, which
/// costs the field its last character. This stands before Qt's own bridge to the screen reader, and makes one
/// run of such a text.
class AttributeRuns : public QDBusVirtualObject
{
    Q_OBJECT

public:
    /// False as long as `connection` has no bridge, which is to own what stands before it.
    static bool standBeforeBridge(QDBusConnection connection);

    QString introspect(const QString& path) const override { return m_bridge.introspect(path); }
    bool handleMessage(const QDBusMessage& message, const QDBusConnection& connection) override;

private:
    explicit AttributeRuns(QDBusVirtualObject& bridge);

    QDBusVirtualObject& m_bridge;
};
