/*
 * Carries messages over a stream socket, which keeps no boundaries between them: `send` writes the
 * length as eight bytes in the machine's own order, then the content, and `receive` reads them
 * back in turn. `write` and `read` loop, as the kernel may take or give fewer bytes than asked.
 * Their system calls never wait; `waitAfterFailure` does, up to the deadline, and when it returns
 * the call is to be tried again.
 */
#include "platform/process/Channel.h"

#include "platform/process/ProcessError.h"

#include <cerrno>
#include <cstring>
#include <poll.h>
#include <sys/socket.h>

namespace {

using Length = quint64;

/// What `sendmsg` and `recvmsg` take: some bytes, and room for one file.
struct Envelope
{
    Envelope(const char* bytes, qsizetype count) : part{const_cast<char*>(bytes), size_t(count)} {}

    iovec part;
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
    // With the padding counted, a sender could fit in a second file, which nobody would close.
    msghdr header{
        .msg_iov = &part, .msg_iovlen = 1, .msg_control = control, .msg_controllen = CMSG_LEN(sizeof(int))};
};

} // namespace

void Channel::send(QByteArrayView bytes, const FileDescriptor& file, QDeadlineTimer deadline)
{
    const Length length = bytes.size();
    // The file travels with the length, because an empty message has no other byte to carry it.
    write({reinterpret_cast<const char*>(&length), sizeof length}, file, deadline);
    write(bytes, {}, deadline);
}

Channel::Message Channel::receive(qsizetype mostBytes, QDeadlineTimer deadline)
{
    Message message;
    Length length = 0;
    read(reinterpret_cast<char*>(&length), sizeof length, message.file, deadline);
    // Checked before anything is allocated, since the other end chooses this number.
    if (length > Length(mostBytes))
        throw ProcessError(ProcessError::Reason::Died, "The process sent too long a message.");
    message.bytes.resize(qsizetype(length));
    read(message.bytes.data(), message.bytes.size(), message.file, deadline);
    return message;
}

bool Channel::isClosed() const
{
    // No events are asked for, as `poll` reports a hang-up regardless.
    pollfd socket{.fd = m_socket.number()};
    return !m_socket || (::poll(&socket, 1, 0) > 0 && (socket.revents & POLLHUP));
}

void Channel::write(QByteArrayView bytes, const FileDescriptor& file, QDeadlineTimer deadline)
{
    for (qsizetype done = 0; done < bytes.size();) {
        Envelope envelope(bytes.data() + done, bytes.size() - done);
        // Once a first byte has gone, so has the file; attaching it to later pieces would send it
        // again.
        if (file && done == 0) {
            const int number = file.number();
            cmsghdr* rights = CMSG_FIRSTHDR(&envelope.header);
            *rights = {
                .cmsg_len = CMSG_LEN(sizeof number), .cmsg_level = SOL_SOCKET, .cmsg_type = SCM_RIGHTS};
            std::memcpy(CMSG_DATA(rights), &number, sizeof number);
        } else {
            envelope.header.msg_controllen = 0;
        }
        // Without MSG_NOSIGNAL, writing to an end that has gone would raise SIGPIPE, which by
        // default ends the program.
        const ssize_t count = ::sendmsg(m_socket.number(), &envelope.header, MSG_DONTWAIT | MSG_NOSIGNAL);
        if (count < 0)
            waitAfterFailure(POLLOUT, deadline);
        else
            done += count;
    }
}

void Channel::read(char* bytes, qsizetype count, FileDescriptor& file, QDeadlineTimer deadline)
{
    for (qsizetype done = 0; done < count;) {
        Envelope envelope(bytes + done, count - done);
        const ssize_t received =
            ::recvmsg(m_socket.number(), &envelope.header, MSG_DONTWAIT | MSG_CMSG_CLOEXEC);
        if (received == 0)
            throw ProcessError(ProcessError::Reason::Died, "The process has ended.");
        if (received < 0) {
            waitAfterFailure(POLLIN, deadline);
            continue;
        }
        done += received;
        if (const cmsghdr* rights = CMSG_FIRSTHDR(&envelope.header);
            rights && rights->cmsg_type == SCM_RIGHTS) {
            int number = -1;
            std::memcpy(&number, CMSG_DATA(rights), sizeof number);
            file = FileDescriptor(number);
        }
    }
}

void Channel::waitAfterFailure(short event, QDeadlineTimer deadline)
{
    if (errno != EAGAIN && errno != EINTR)
        throw ProcessError(ProcessError::Reason::Died, "The process has ended.");
    pollfd socket{.fd = m_socket.number(), .events = event};
    // `remainingTime` is -1 for a deadline that never comes, which `poll` takes as no limit. A
    // `poll` cut short by a signal returns -1, not 0, and so leads to another try.
    if (deadline.hasExpired() || ::poll(&socket, 1, int(deadline.remainingTime())) == 0)
        throw ProcessError(ProcessError::Reason::TimedOut, "The process did not answer in time.");
}
