#pragma once

#include "publisher/http/Reception.h"
#include "publisher/http/Router.h"

#include <QSet>
#include <QThreadPool>

#include <httplib.h>

#include <mutex>

namespace publisher {

struct ServerOptions;

/// Speaks HTTP on a loopback port, one request to a connection, and hands on those that are meant for
/// this service and of a bounded size. Owned by the Server.
class HttpListener : private httplib::Server
{
public:
    HttpListener(const ServerOptions& options, Router::Handler handler);

    /// 0 takes any free port.
    bool bind(quint16 port);
    quint16 port() const { return m_port; }

    /// Answers requests until close(), and returns when the last one has ended.
    void run();
    /// May be called from any thread, also before run().
    void close();

private:
    bool process_and_close_socket(socket_t socket) override;
    void serve(socket_t socket, const std::string& request);

    HandlerResponse admit(const httplib::Request& request, httplib::Response& response) const;
    QString originOf(const httplib::Request& request) const;
    void answer(const httplib::Request& request, httplib::Response& response) const;
    void send(const Reply& reply, httplib::Response& response) const;

    const ServerOptions& m_options;
    Router::Handler m_handler;
    quint16 m_port = 0;
    std::mutex m_mutex;
    QSet<socket_t> m_connections;

    /// Makes threads as they are needed, so that starting is free and downloads never starve other calls.
    QThreadPool m_workers;
    std::optional<Reception> m_reception; ///< While it runs.
};

} // namespace publisher
