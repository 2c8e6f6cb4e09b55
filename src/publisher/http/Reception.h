#pragma once

#include <chrono>
#include <functional>
#include <list>
#include <mutex>
#include <string>
#include <thread>

namespace publisher {

/// Waits, on one thread for all connections, until each has sent a whole request. So a slow sender holds up
/// nobody, and one that sends too much or takes too long is dropped. Owned by the HttpListener.
class Reception
{
public:
    struct Limits
    {
        size_t headSize;
        size_t bodySize;           ///< A larger body is read but not kept.
        size_t waitingConnections; ///< One more displaces the one that has waited longest.
        size_t waitingBytes;       ///< Likewise, for what all of them have sent.
        std::chrono::milliseconds deadline;
    };

    /// Takes the socket. Called on the reception's thread.
    using Handler = std::function<void(int socket, std::string request)>;

    Reception(const Limits& limits, Handler handler);
    ~Reception();

    /// Takes the socket. May be called from any thread.
    void admit(int socket);

private:
    struct Visitor
    {
        int socket;
        std::chrono::steady_clock::time_point deadline;
        std::string request = {};
        size_t received = 0;
        size_t expected = 0; ///< Known once the head is complete.
    };
    enum class Progress { Waiting, Complete, Dropped };

    void run(const std::stop_token& stop);
    Progress receive(Visitor& visitor) const;
    void wake() const;

    const Limits m_limits;
    const Handler m_handler;
    const int m_wakeUp;
    std::mutex m_mutex;
    std::list<Visitor> m_arrivals;
    std::jthread m_thread;
};

} // namespace publisher
