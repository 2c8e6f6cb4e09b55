#include "publisher/http/HttpListener.h"

#include "publisher/Refusal.h"
#include "publisher/ServerOptions.h"

#include <thread>

namespace publisher {
namespace {

constexpr size_t maximumBodySize = 64 * 1024;
/// A public highlighter comes whole, with a term's highlights and notes.
constexpr size_t maximumHighlighterSize = 2 << 20;
constexpr std::string_view highlighterPath = "/api/highlighters/";
constexpr size_t maximumHeadSize = 32 * 1024;
constexpr size_t maximumWaitingConnections = 256;
constexpr size_t maximumWaitingBytes = 32 << 20;
constexpr int maximumWorkers = 64;
constexpr size_t maximumPathLength = 512;
constexpr qint64 chunkSize = 256 * 1024;
constexpr int chunksPerSecondWhenSlowed = 20;
constexpr std::chrono::seconds writeTimeout{60};

/// The accepting thread only passes each connection on to the reception.
class AtOnce : public httplib::TaskQueue
{
public:
    void enqueue(std::function<void()> work) override { work(); }
    void shutdown() override {}
};

/// A connection whose request has been received already.
class ReceivedStream : public httplib::Stream
{
public:
    ReceivedStream(std::string_view request, Stream& connection) : m_unread(request), m_connection(connection)
    {}

    bool is_readable() const override { return true; }
    bool is_writable() const override { return m_connection.is_writable(); }
    ssize_t write(const char* data, size_t size) override { return m_connection.write(data, size); }
    void get_remote_ip_and_port(std::string&, int&) const override {}
    void get_local_ip_and_port(std::string&, int&) const override {}
    socket_t socket() const override { return m_connection.socket(); }

    ssize_t read(char* data, size_t size) override
    {
        const size_t copied = m_unread.copy(data, size);
        m_unread.remove_prefix(copied);
        return ssize_t(copied);
    }

private:
    std::string_view m_unread;
    Stream& m_connection;
};

/// The library's own choice, SO_REUSEPORT, would let another process share the port.
void prepareSocket(socket_t socket)
{
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
}

/// Compressing costs more than it saves on loopback, and no client resumes a download.
void dropTransferOptions(httplib::Request& request)
{
    request.headers.erase("Accept-Encoding");
    request.ranges.clear();
}

Request converted(const httplib::Request& source, const QString& origin)
{
    Request request{.method = QString::fromStdString(source.method),
                    .path = QString::fromStdString(source.path),
                    .query = QString::fromStdString(source.target).section('?', 1),
                    .body = QByteArray::fromStdString(source.body),
                    .origin = origin};
    for (const auto& [name, value] : source.params)
        request.fields.insert(QString::fromStdString(name), QString::fromStdString(value));
    for (const auto& [name, value] : source.headers)
        request.headers.insert(QString::fromStdString(name).toLower(), QString::fromStdString(value));
    return request;
}

Refusal tooLarge()
{
    return {Refusal::TooLarge, tr("The request is too large.")};
}

httplib::ContentProvider streamOf(std::shared_ptr<QFile> file, qint64 bytesPerSecond)
{
    const qint64 step = bytesPerSecond > 0
                            ? std::clamp<qint64>(bytesPerSecond / chunksPerSecondWhenSlowed, 1, chunkSize)
                            : chunkSize;
    return [=](size_t, size_t remaining, httplib::DataSink& sink) {
        const QByteArray chunk = file->read(std::min<qint64>(step, remaining));
        if (bytesPerSecond > 0)
            std::this_thread::sleep_for(std::chrono::duration<double>(double(chunk.size()) / bytesPerSecond));
        return !chunk.isEmpty() && sink.write(chunk.constData(), chunk.size());
    };
}

} // namespace

HttpListener::HttpListener(const ServerOptions& options, Router::Handler handler)
    : m_options(options), m_handler(std::move(handler))
{
    new_task_queue = [] { return new AtOnce; };
    m_workers.setMaxThreadCount(maximumWorkers);
    set_socket_options(prepareSocket);
    set_tcp_nodelay(true);
    set_write_timeout(writeTimeout);
    set_payload_max_length(maximumHighlighterSize);
    set_default_headers({{"X-Content-Type-Options", "nosniff"},
                         {"Referrer-Policy", "same-origin"},
                         {"Content-Security-Policy", Reply::contentPolicy}});

    set_pre_routing_handler([this](const auto& request, auto& response) { return admit(request, response); });
    Post(".*", Handler(std::bind_front(&HttpListener::answer, this)));
    set_error_handler(Handler([this](const auto&, httplib::Response& response) {
        if (!response.body.empty())
            return;
        send(Reply::json(response.status == Refusal::TooLarge.status
                             ? tooLarge()
                             : Refusal(Refusal::BadRequest, tr("The request is malformed."))),
             response);
    }));
}

bool HttpListener::bind(quint16 port)
{
    const std::string loopback = "127.0.0.1";
    const int bound = port == 0 ? bind_to_any_port(loopback) : bind_to_port(loopback, port) ? port : -1;
    if (bound <= 0)
        return false;
    m_port = bound;
    ::listen(svr_sock_, SOMAXCONN); // the library's backlog of five would stall a shelf of covers
    return true;
}

void HttpListener::run()
{
    m_reception.emplace(Reception::Limits{maximumHeadSize, maximumHighlighterSize, maximumWaitingConnections,
                                          maximumWaitingBytes, m_options.requestDeadline},
                        [this](socket_t socket, std::string request) {
                            m_workers.start(
                                [this, socket, request = std::move(request)] { serve(socket, request); });
                        });
    listen_after_bind();
    m_reception.reset();
    m_workers.waitForDone();
}

void HttpListener::close()
{
    const std::scoped_lock lock(m_mutex);
    const socket_t listening = svr_sock_.exchange(INVALID_SOCKET);
    ::shutdown(listening, SHUT_RDWR);
    ::close(listening);
    for (const socket_t connection : std::as_const(m_connections))
        ::shutdown(connection, SHUT_RDWR);
}

// Replaces the library's keep-alive loop, in which a browser's idle connection holds up quitting.
bool HttpListener::process_and_close_socket(socket_t socket)
{
    m_reception->admit(socket);
    return true;
}

void HttpListener::serve(socket_t socket, const std::string& request)
{
    std::unique_lock lock(m_mutex);
    if (svr_sock_ != INVALID_SOCKET) {
        m_connections.insert(socket);
        lock.unlock();
        httplib::detail::process_client_socket(
            socket, read_timeout_sec_, 0, write_timeout_sec_, 0, [&](httplib::Stream& connection) {
                ReceivedStream stream(request, connection);
                bool closedByClient = false;
                return process_request(stream, true, closedByClient, dropTransferOptions);
            });
        lock.lock();
        m_connections.remove(socket);
    }
    ::shutdown(socket, SHUT_RDWR);
    ::close(socket);
}

/// Runs before a body is read. Only a POST of a stated length goes on to have its body read.
HttpListener::HandlerResponse HttpListener::admit(const httplib::Request& request,
                                                  httplib::Response& response) const
{
    const auto refuse = [&](const QString& message) {
        send(Reply::json(Refusal(Refusal::BadRequest, message)), response);
    };
    if (originOf(request).isEmpty())
        refuse(tr("This service does not answer under that host name."));
    else if (request.path.size() > maximumPathLength)
        refuse(tr("The address is too long."));
    else if (request.has_header("Transfer-Encoding") || request.has_header("Content-Encoding"))
        refuse(tr("A request's body must be plain, and its length stated."));
    else if (request.method == "POST" && request.has_header("Content-Length"))
        return HandlerResponse::Unhandled;
    else
        answer(request, response);
    return HandlerResponse::Handled;
}

/// Empty for a foreign Host header, which is how a web page would get at loopback through its own name.
QString HttpListener::originOf(const httplib::Request& request) const
{
    const QString host = QString::fromStdString(request.get_header_value("Host")).toLower();
    const QUrl& publicUrl = m_options.publicUrl;
    if (!publicUrl.isEmpty() && host == publicUrl.authority())
        return publicUrl.scheme() + "://" + host;
    const QString port = ':' + QString::number(m_port);
    return host == "127.0.0.1" + port || host == "localhost" + port ? "http://" + host : QString();
}

void HttpListener::answer(const httplib::Request& request, httplib::Response& response) const
{
    std::this_thread::sleep_for(m_options.latency);
    if (request.body.size() > maximumBodySize && !request.path.starts_with(highlighterPath))
        return send(Reply::json(tooLarge()), response);
    try {
        send(m_handler(converted(request, originOf(request))), response);
    } catch (const std::exception& error) {
        qCWarning(serviceLog) << "Could not answer a request:" << error.what();
        send(Reply::json(
                 Refusal(Refusal::Internal, tr("The publisher's service has a problem. Its log says more."))),
             response);
    }
}

void HttpListener::send(const Reply& reply, httplib::Response& response) const
{
    response.status = reply.status;
    for (const auto& [name, value] : reply.headers)
        response.headers.erase(name.toStdString()); // a reply's own takes the place of the default
    for (const auto& [name, value] : reply.headers)
        response.set_header(name.toStdString(), value.toStdString());
    if (!response.has_header("Cache-Control"))
        response.set_header("Cache-Control", "no-store");

    const std::string type = reply.contentType.toStdString();
    if (reply.file && reply.file->size() > 0)
        response.set_content_provider(reply.file->size(), type, streamOf(reply.file, m_options.downloadRate));
    else
        response.set_content(reply.body.constData(), reply.body.size(), type);
}

} // namespace publisher
