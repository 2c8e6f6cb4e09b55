#pragma once

#include "publisher/http/Origins.h"
#include "publisher/http/Router.h"

#include <QThreadPool>

#include <microhttpd.h>

#include <atomic>

struct sockaddr_in;

namespace publisher {

struct ServerOptions;

/// Speaks HTTP on a loopback port, one request to a connection, and hands on those that are meant for
/// this service and of a bounded size. All connections share the thread of run(), so a slow sender or
/// reader holds up nobody; only working out a reply takes a worker. Sign-ins have a queue of their own. Owned
/// by the Server.
class HttpListener
{
public:
    HttpListener(const ServerOptions& options, Router::Handler handler);
    ~HttpListener();

    /// 0 takes any free port.
    bool bind(quint16 port);
    quint16 port() const { return m_port; }

    /// Answers requests until close(), and returns when the last one has ended.
    void run();
    /// May be called from any thread, also before run().
    void close();

private:
    struct Visitor;

    bool mayEnter(const sockaddr_in& peer) const;
    void admit(MHD_Connection* connection, Visitor*& visitor);
    MHD_Result proceed(Visitor& visitor, const char* method, QByteArrayView piece);
    void release(Visitor* visitor);
    void dropLateSenders();
    int millisecondsToWait() const;
    void queueForSignIn(Visitor& visitor);
    void callSignIns();
    void leaveTo(QThreadPool& workers, MHD_Connection* connection, std::function<void()> work);
    void startWork(QThreadPool& workers, MHD_Connection* connection, std::function<void()> work);
    void resume(MHD_Connection* connection) const;

    Reply answer(Visitor& visitor) const;
    MHD_Result send(Visitor& visitor);
    MHD_Response* fileResponse(MHD_Connection* connection, const std::shared_ptr<QFile>& file);

    const ServerOptions& m_options;
    Router::Handler m_handler;
    Origins m_origins;
    quint16 m_port = 0;
    MHD_Daemon* m_daemon = nullptr;
    const int m_wakeUp;
    std::atomic<bool> m_isClosing = false;
    QList<Visitor*> m_senders;        ///< Whose requests are not whole yet, the first to come first.
    QList<Visitor*> m_waitingSignIns; ///< The first to come first.
    std::atomic<int> m_signInsUnderWay = 0;
    /// Makes threads as they are needed, so that starting is free.
    QThreadPool m_workers;
    /// A whole library asks for its covers at once, and each may wait for a decoder.
    QThreadPool m_coverWorkers;
};

} // namespace publisher
