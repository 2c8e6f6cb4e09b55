#pragma once

#include "platform/Job.h"

#include <QHash>
#include <QImage>

/// A message for the desktop's notification service. Its texts are plain.
struct DesktopNotification
{
    QString title;
    QString body;
    QImage image;
    QString category;

    /// An optional button.
    QString actionId;
    QString actionTitle;
    std::function<void()> action;
};

/// Posts notifications through org.freedesktop.Notifications and runs the action that the user
/// picks. Owned by whoever posts them.
class DesktopNotifier : public QObject
{
    Q_OBJECT

public:
    explicit DesktopNotifier(QObject* parent = nullptr);

    /// Whether the desktop has a notification service.
    Job<bool> isAvailable();

    /// False when no service took it, so that the caller can show it some other way.
    Job<bool> post(DesktopNotification notification);

private slots:
    void prepareAction(uint id, const QString& token);
    void runAction(uint id, const QString& actionId);
    void forget(uint id);

private:
    QHash<uint, DesktopNotification> m_actionable;
};
