#pragma once

#include "platform/Announcements.h"

#include <QStringList>

/// Keeps what is announced to screen readers while it lives.
class AnnouncementRecorder : public QObject
{
public:
    AnnouncementRecorder()
    {
        announcements().subscribe(this, [this](const QString& message) { messages << message; });
    }

    QString last() const { return messages.isEmpty() ? QString() : messages.last(); }

    QStringList messages;
};
