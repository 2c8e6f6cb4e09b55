#pragma once

#include "platform/process/FileDescriptor.h"

#include <QByteArray>
#include <QDeadlineTimer>

/// One end of the socket between a confined process and its owner. It carries whole messages, each of
/// which may bring an open file along. Calls block, and throw ProcessError.
class Channel
{
public:
    struct Message
    {
        QByteArray bytes;
        FileDescriptor file;
    };

    /// Where a confined process finds its end.
    static constexpr int inheritedDescriptor = 3;

    Channel() = default;
    explicit Channel(FileDescriptor socket) : m_socket(std::move(socket)) {}

    void send(QByteArrayView bytes, const FileDescriptor& file = {},
              QDeadlineTimer deadline = QDeadlineTimer::Forever);
    Message receive(qsizetype mostBytes, QDeadlineTimer deadline = QDeadlineTimer::Forever);

    /// Whether the other end has gone.
    bool isClosed() const;

private:
    void write(QByteArrayView bytes, const FileDescriptor& file, QDeadlineTimer deadline);
    void read(char* bytes, qsizetype count, FileDescriptor& file, QDeadlineTimer deadline);
    void waitAfterFailure(short event, QDeadlineTimer deadline);

    FileDescriptor m_socket;
};
