/*
 * Collects requests from many sockets on one thread, and hands each whole one to the handler
 * together with its socket. Other threads leave new sockets in m_arrivals under the mutex and wake
 * the loop, which moves them into a list of its own. Those that are late, broken or over the
 * limits are closed.
 */
#include "publisher/http/Reception.h"

#include <QRegularExpression>

#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

namespace publisher {
namespace {

using Clock = std::chrono::steady_clock;

size_t statedLength(std::string_view head)
{
    // The line break before the name keeps it from matching inside another field. Fifteen digits
    // always fit the number, and a missing field gives 0.
    const QRegularExpression field(R"(\ncontent-length:[ \t]*(\d{1,15}))",
                                   QRegularExpression::CaseInsensitiveOption);
    return field.match(QLatin1String(head.data(), qsizetype(head.size()))).captured(1).toULongLong();
}

int millisecondsUntil(Clock::time_point time)
{
    return std::max(0, int(std::chrono::ceil<std::chrono::milliseconds>(time - Clock::now()).count()));
}

} // namespace

Reception::Reception(const Limits& limits, Handler handler)
    : m_limits(limits), m_handler(std::move(handler)), m_wakeUp(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)),
      m_thread(std::bind_front(&Reception::run, this))
{}

Reception::~Reception()
{
    // Stop first, then wake, or the loop would go back to sleep. Once the thread has been joined,
    // the arrivals need no lock.
    m_thread.request_stop();
    wake();
    m_thread.join();
    for (const Visitor& visitor : m_arrivals)
        close(visitor.socket);
    close(m_wakeUp);
}

void Reception::admit(int socket)
{
    // The deadline is taken under the lock, so arrivals from several threads stay in the order of
    // their deadlines. The socket belongs to the Reception from here on.
    const std::scoped_lock lock(m_mutex);
    m_arrivals.push_back({socket, Clock::now() + m_limits.deadline});
    wake();
}

void Reception::wake() const
{
    eventfd_write(m_wakeUp, 1);
}

void Reception::run(const std::stop_token& stop)
{
    std::list<Visitor> visitors; // in the order of their deadlines
    while (!stop.stop_requested()) {
        std::vector<pollfd> watched;
        size_t bytesKept = 0;
        for (const Visitor& visitor : visitors) {
            watched.push_back({visitor.socket, POLLIN});
            bytesKept += visitor.request.size();
        }
        watched.push_back({m_wakeUp, POLLIN});
        poll(watched.data(), watched.size(),
             visitors.empty() ? -1 : millisecondsUntil(visitors.front().deadline));

        // Runs in step with the visitors, also past those that are erased; the entry for the
        // wake-up is last and is not reached.
        auto event = watched.cbegin();
        for (auto visitor = visitors.begin(); visitor != visitors.end(); ++event) {
            // Taken before receive() adds to it, because the total was counted then as well.
            const size_t ownBytes = visitor->request.size();
            const Progress progress = event->revents ? receive(*visitor) : Progress::Waiting;
            // The oldest are checked first and each removal lowers the counts. With a limit of 100
            // and 102 waiting, the first two go and the rest may stay.
            const bool mayWait = visitors.size() <= m_limits.waitingConnections
                                 && bytesKept <= m_limits.waitingBytes && Clock::now() < visitor->deadline;
            if (progress == Progress::Waiting && mayWait) {
                ++visitor;
                continue;
            }
            // A complete request is handed over even if it is late. The handler has the socket
            // from then on, and runs on this thread.
            if (progress == Progress::Complete)
                m_handler(visitor->socket, std::move(visitor->request));
            else
                close(visitor->socket);
            bytesKept -= ownBytes;
            visitor = visitors.erase(visitor);
        }

        // Draining and moving share the lock with admit(), so no arrival can be left behind with
        // its wake-up already consumed.
        const std::scoped_lock lock(m_mutex);
        eventfd_t count = 0;
        eventfd_read(m_wakeUp, &count);
        visitors.splice(visitors.end(), m_arrivals);
    }
    for (const Visitor& visitor : visitors)
        close(visitor.socket);
}

Reception::Progress Reception::receive(Visitor& visitor) const
{
    char chunk[16 * 1024];
    const ssize_t size = recv(visitor.socket, chunk, sizeof chunk, MSG_DONTWAIT);
    if (size <= 0)
        return size < 0 && (errno == EAGAIN || errno == EINTR) ? Progress::Waiting : Progress::Dropped;
    // All bytes count, but beyond the limits they are not kept, so a large request can still
    // complete, cut short.
    visitor.received += size;
    if (visitor.request.size() < m_limits.headSize + m_limits.bodySize)
        visitor.request.append(chunk, size);

    // 0 means that the head is not complete yet. The search starts from the beginning each time,
    // so it finds an end that was split between two chunks.
    if (visitor.expected == 0) {
        constexpr std::string_view endOfHead = "\r\n\r\n";
        const std::string_view head = std::string_view(visitor.request).substr(0, m_limits.headSize);
        const size_t end = head.find(endOfHead);
        if (end == head.npos)
            return head.size() < m_limits.headSize ? Progress::Waiting : Progress::Dropped;
        // With 100 bytes before the blank line and a stated length of 20, this is 100 + 4 + 20 =
        // 124.
        visitor.expected = end + endOfHead.size() + statedLength(head.substr(0, end));
    }
    return visitor.received >= visitor.expected ? Progress::Complete : Progress::Waiting;
}

} // namespace publisher
