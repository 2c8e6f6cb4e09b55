/*
 * Runs a libmicrohttpd daemon on the one thread that calls run(), after bind() has started it. A
 * connection gets a Visitor, which proceed() fills with the head and the body. Then the connection
 * is suspended while a worker writes the reply into the Visitor, and resuming it makes the library
 * call proceed() again, which sends. The lists of senders and of waiting sign-ins belong to the
 * listener's thread and have no lock. Workers touch their own visitor while it is suspended, an
 * atomic counter, and the eventfd that wakes the loop.
 */
#include "publisher/http/HttpListener.h"

#include "publisher/Refusal.h"
#include "publisher/ServerOptions.h"
#include "publisher/http/PeerOwner.h"

#include <QSet>
#include <QThread>

#include <csignal>
#include <netinet/in.h>
#include <poll.h>
#include <ranges>
#include <sys/eventfd.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace publisher {
namespace {

using Clock = std::chrono::steady_clock;

constexpr qint64 maximumBodySize = 64 * 1024;
/// A public highlighter comes whole, with a term's highlights and notes.
constexpr qint64 maximumHighlighterSize = 2 << 20;
constexpr auto highlighterPath = "/api/highlighters/";
// Given to the library as its memory for one connection, so it bounds the request line and headers
// together.
constexpr size_t maximumHeadSize = 32 * 1024;
constexpr qsizetype maximumSenders = 256;
// Room for sixteen of the largest highlighters at once, at 2 MiB each.
constexpr qint64 maximumUnfinishedBytes = 32 << 20;
// A slowed download also takes one of these while it rests.
constexpr int maximumWorkers = 64;
constexpr int maximumCoverWorkers = 16;
constexpr auto coversPath = "/covers/";
/// A whole lecture hall. With the senders above, this leaves room among the connections that the library
/// admits.
constexpr qsizetype mostWaitingSignIns = 500;
// In characters of the decoded path, without the query.
constexpr qsizetype maximumPathLength = 512;
constexpr size_t downloadPieceSize = 128 * 1024;
constexpr int chunksPerSecondWhenSlowed = 20;
constexpr unsigned stalledReaderSeconds = 60;

const std::pair<QByteArray, QByteArray> defaultHeaders[] = {{"X-Content-Type-Options", "nosniff"},
                                                            {"Referrer-Policy", "same-origin"},
                                                            {"Content-Security-Policy", Reply::contentPolicy},
                                                            {"Cache-Control", "no-store"},
                                                            {"Connection", "close"}};

/// Each connection takes a file, and a download another. Programs begin with fewer than a full class needs.
void allowManyFiles()
{
    // The soft limit is raised, never lowered, and not past the hard one: 1024 becomes 4096, or
    // 2048 if that is the hard limit.
    constexpr rlim_t enough = 4096;
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = std::max(files.rlim_cur, std::min(files.rlim_max, enough));
    setrlimit(RLIMIT_NOFILE, &files);
}

// Splits at the first question mark, and decodes the path before taking out empty parts. So
// "//covers/a%20b/?x=1" gives the path "/covers/a b" and the query "x=1", which stays encoded
// until answer() reads its fields. Later comparisons of paths rely on there being no doubled or
// trailing slash.
void addTarget(Request& request, const QByteArray& target)
{
    const qsizetype mark = target.indexOf('?');
    const QString path = QUrl::fromPercentEncoding(target.first(mark < 0 ? target.size() : mark));
    request.path = '/' + path.split('/', Qt::SkipEmptyParts).join('/');
    if (mark >= 0)
        request.query = QString::fromUtf8(target.sliced(mark + 1));
}

qint64 maximumBodySizeOf(const Request& request)
{
    // The prefix ends in a slash, and addTarget() strips trailing ones, so the bare collection
    // path gets the smaller limit.
    return request.path.startsWith(highlighterPath) ? maximumHighlighterSize : maximumBodySize;
}

/// Whether a password comes with it, or the answer that may replace one.
bool isSignIn(const Request& request)
{
    static const QSet<QString> forms{"/sign-in", "/register", "/forgot-password", "/account/password",
                                     "/recovery-question"};
    return request.method == "POST" && forms.contains(request.path);
}

/// Tells of a visitor how many among `visitors` come from the same address.
auto companyOf(const auto& visitors)
{
    // Counted once and kept in the returned function, which doesn't notice later changes to the
    // list. For clients A, A, B it gives 2, 2, 1. Without a proxy all clients are empty strings
    // and tie, which leaves the order of arrival to decide.
    QHash<QString, int> counts;
    for (const auto* visitor : visitors)
        ++counts[visitor->request.client];
    return [counts](const auto* visitor) { return counts.value(visitor->request.client); };
}

/// Hashing a password keeps a processor busy, and takes 64 MB.
int signInsAtOnce()
{
    // Two threads or fewer still give 2, six give 3, and sixteen give 4, which is at most 256 MB.
    return std::clamp(QThread::idealThreadCount() / 2, 2, 4);
}

/// Has the browser post the same form again, without a word to the student: a proxy would not wait much
/// longer.
Reply sendAgain(const Request& request)
{
    Reply reply = Reply::redirect(QUrl(request.origin + request.path));
    // Unlike other redirects, 307 obliges the browser to repeat the method and the body.
    reply.status = 307;
    return reply;
}

int socketOf(MHD_Connection* connection)
{
    return MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
}

// The library doesn't watch a suspended connection, so the socket is asked directly, without
// waiting. Hang-ups and errors are reported by poll() even though only POLLRDHUP is requested.
bool hasLeft(MHD_Connection* connection)
{
    pollfd socket{.fd = socketOf(connection), .events = POLLRDHUP};
    return poll(&socket, 1, 0) > 0;
}

MHD_Result addHeader(void* request, MHD_ValueKind, const char* name, const char* value)
{
    // Names are kept in lower case, which is how the rest of the code looks them up.
    static_cast<Request*>(request)->headers.insert(QString::fromUtf8(name).toLower(),
                                                   QString::fromUtf8(value));
    return MHD_YES;
}

/// A download, which breaks off at once if its file is written anew meanwhile: the library would wait for the
/// end of one that it sends by itself. As on a slow line, it may rest after each piece.
struct SentFile
{
    std::shared_ptr<QFile> file;
    qint64 bytesPerSecond; ///< 0 for no limit
    std::function<void(std::chrono::duration<double>)> rest;

    // The offset is ignored, for the pieces are asked for in order and the file keeps its own
    // position. At 1,000,000 bytes a second, a piece has 50,000 bytes and is followed by a rest of
    // 0.05 seconds. Below 20 bytes a second the division gives 0, so at least one byte is read.
    static ssize_t read(void* self, uint64_t, char* buffer, size_t room)
    {
        const auto& [file, bytesPerSecond, rest] = *static_cast<SentFile*>(self);
        const bool isSlow = bytesPerSecond > 0;
        const qint64 step =
            isSlow ? std::clamp<qint64>(bytesPerSecond / chunksPerSecondWhenSlowed, 1, room) : room;
        const qint64 size = file->read(buffer, step);
        // The library asks for no more than the announced size, so running out early means that
        // the file has shrunk or failed. Ending with an error cuts the connection, and the client
        // sees that the download is incomplete.
        if (size <= 0)
            return MHD_CONTENT_READER_END_WITH_ERROR;
        if (isSlow)
            rest(std::chrono::duration<double>(double(size) / bytesPerSecond));
        return size;
    }

    // The library calls this when it gives up the response. It also lets go of the file.
    static void end(void* self) { delete static_cast<SentFile*>(self); }
};

} // namespace

/// A connection, from its start to its end.
struct HttpListener::Visitor
{
    MHD_Connection* connection;
    // First for sending the request, and set anew when a sign-in starts to wait.
    Clock::time_point deadline;
    Request request = {};
    qint64 bodySize = 0; ///< Also of what was too much to be kept.
    // Once this is set, proceed() sends it instead of reading on.
    std::optional<Reply> reply = {};
};

// The eventfd doesn't block, so the loop can drain it in each round, whether or not anybody has
// written to it.
HttpListener::HttpListener(const ServerOptions& options, Router::Handler handler)
    : m_options(options), m_handler(std::move(handler)), m_origins(options.publicUrl),
      m_wakeUp(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK))
{
    m_workers.setMaxThreadCount(maximumWorkers);
    m_coverWorkers.setMaxThreadCount(maximumCoverWorkers);
}

// Stopping the daemon ends the remaining connections, which calls release() for their visitors, so
// it must happen while the members still exist. run() has to have returned by then, since no
// connection may still be suspended.
HttpListener::~HttpListener()
{
    if (m_daemon)
        MHD_stop_daemon(m_daemon);
    ::close(m_wakeUp);
}

bool HttpListener::bind(quint16 port)
{
    allowManyFiles();
    const sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    // Asked before the connection has a Visitor; a refused one is closed without a reply.
    const MHD_AcceptPolicyCallback mayEnter = [](void* self, const sockaddr* peer, socklen_t) {
        const auto& listener = *static_cast<HttpListener*>(self);
        return listener.mayEnter(*reinterpret_cast<const sockaddr_in*>(peer)) ? MHD_YES : MHD_NO;
    };
    // The library keeps a pointer for each connection. admit() fills it at the start, and at the
    // end it comes back for release().
    const MHD_NotifyConnectionCallback comeAndGo = [](void* self, MHD_Connection* connection, void** visitor,
                                                      MHD_ConnectionNotificationCode event) {
        auto& listener = *static_cast<HttpListener*>(self);
        if (event == MHD_CONNECTION_NOTIFY_STARTED)
            listener.admit(connection, *reinterpret_cast<Visitor**>(visitor));
        else
            listener.release(static_cast<Visitor*>(*visitor));
    };
    using TargetCallback = void* (*)(void*, const char*, MHD_Connection*);
    // Called with the raw target before the headers are handed over. What it returns becomes the
    // pointer that proceed() is given, and so the request finds its connection's Visitor.
    const TargetCallback takeTarget = [](void*, const char* target, MHD_Connection* connection) {
        const auto* info = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_SOCKET_CONTEXT);
        addTarget(static_cast<Visitor*>(info->socket_context)->request, target);
        return info->socket_context;
    };
    const MHD_AccessHandlerCallback proceed = [](void* self, MHD_Connection*, const char*, const char* method,
                                                 const char*, const char* data, size_t* size,
                                                 void** visitor) {
        // Setting the size to 0 tells the library that the whole piece was taken; otherwise it
        // would offer the rest again.
        const QByteArrayView piece(data, qsizetype(std::exchange(*size, 0)));
        return static_cast<HttpListener*>(self)->proceed(*static_cast<Visitor*>(*visitor), method, piece);
    };
    // No threading flag is given, so nothing happens until run() drives the daemon. The socket
    // address keeps it on loopback, and suspending works only because it is allowed here.
    m_daemon = MHD_start_daemon(
        MHD_USE_EPOLL | MHD_ALLOW_SUSPEND_RESUME, port, mayEnter, this, proceed, this, MHD_OPTION_SOCK_ADDR,
        &address, MHD_OPTION_NOTIFY_CONNECTION, comeAndGo, this, MHD_OPTION_URI_LOG_CALLBACK, takeTarget,
        this, MHD_OPTION_CONNECTION_MEMORY_LIMIT, maximumHeadSize, MHD_OPTION_CONNECTION_TIMEOUT,
        stalledReaderSeconds, MHD_OPTION_SIGPIPE_HANDLED_BY_APP, 1, MHD_OPTION_END);
    // Port 0 lets the system choose, so the real one is read back. The checks of the Host header
    // and of the peer's owner need it.
    if (m_daemon)
        m_port = MHD_get_daemon_info(m_daemon, MHD_DAEMON_INFO_BIND_PORT)->port;
    return m_daemon;
}

void HttpListener::run()
{
    // Writing to a connection that the client has closed would otherwise end the program. The
    // library was told that this is taken care of. Workers started from this thread inherit the
    // mask.
    sigset_t brokenPipe;
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);

    const int events = MHD_get_daemon_info(m_daemon, MHD_DAEMON_INFO_EPOLL_FD)->epoll_fd;
    while (!m_isClosing) {
        pollfd watched[] = {{events, POLLIN}, {m_wakeUp, POLLIN}};
        poll(watched, std::size(watched), millisecondsToWait());
        // Drained before the daemon runs: a worker that finishes after this leaves the counter
        // set, and the next poll() returns at once. Draining it afterwards could swallow that
        // wake-up.
        eventfd_t count = 0;
        eventfd_read(m_wakeUp, &count);
        // Comes first, so that requests which have just become whole leave the senders before late
        // ones are dropped, and new sign-ins can be called in the same round.
        MHD_run(m_daemon);
        dropLateSenders();
        callSignIns();
    }
    // These get no answer. They are resumed because the daemon can't be stopped while they are
    // suspended.
    for (const Visitor* visitor : std::as_const(m_waitingSignIns))
        resume(visitor->connection);
    m_coverWorkers.waitForDone();
    m_workers.waitForDone(); // a connection that waits for its reply can't be ended
}

void HttpListener::close()
{
    // Set before the wake-up, or the loop could look too early and go back to sleep. If run()
    // hasn't begun, it finds the flag and skips its loop.
    m_isClosing = true;
    eventfd_write(m_wakeUp, 1);
}

/// Does what would hold up the other connections. Until it is done, nothing happens on this one.
void HttpListener::leaveTo(QThreadPool& workers, MHD_Connection* connection, std::function<void()> work)
{
    // Must precede the work, for a quick worker might otherwise resume a connection that isn't
    // suspended yet.
    MHD_suspend_connection(connection);
    startWork(workers, connection, std::move(work));
}

// Expects a connection that is already suspended, as waiting sign-ins are.
void HttpListener::startWork(QThreadPool& workers, MHD_Connection* connection, std::function<void()> work)
{
    workers.start([this, connection, work = std::move(work)] {
        // The reply has to be in place before the connection goes on. After resume() the visitor
        // may be released at any moment, so nothing may touch it here.
        work();
        resume(connection);
    });
}

void HttpListener::resume(MHD_Connection* connection) const
{
    MHD_resume_connection(connection);
    // The library takes up resumed connections in its next run, and the loop may be asleep in
    // poll().
    eventfd_write(m_wakeUp, 1);
}

bool HttpListener::mayEnter(const sockaddr_in& peer) const
{
    // If the owner can't be found, the empty result equals no user, and the peer is turned away.
    return !m_options.onlyForUser || ownerOfPeer(peer, m_port) == m_options.onlyForUser;
}

void HttpListener::admit(MHD_Connection* connection, Visitor*& visitor)
{
    // All get the same time, so the list is also in the order of the deadlines. dropLateSenders()
    // and millisecondsToWait() therefore look at its first entry alone.
    visitor = new Visitor{connection, Clock::now() + m_options.requestDeadline};
    m_senders.append(visitor);
}

void HttpListener::release(Visitor* visitor)
{
    // Does nothing if the request was whole or the sender was dropped. The sign-in queue needs no
    // such care, for its connections are suspended, and the library doesn't end those while run()
    // goes on.
    m_senders.removeOne(visitor);
    delete visitor;
}

// Drops from the front until the first is in time and both limits hold. With 257 senders in time
// and few bytes, the oldest goes and 256 stay. The socket is shut down but not closed, since it
// belongs to the library, which then notices the end and calls release().
void HttpListener::dropLateSenders()
{
    qint64 unfinishedBytes = 0;
    for (const Visitor* sender : std::as_const(m_senders))
        unfinishedBytes += sender->request.body.size();

    while (!m_senders.isEmpty()) {
        const Visitor& first = *m_senders.first();
        if (Clock::now() < first.deadline && m_senders.size() <= maximumSenders
            && unfinishedBytes <= maximumUnfinishedBytes)
            return;
        unfinishedBytes -= first.request.body.size();
        ::shutdown(socketOf(first.connection), SHUT_RDWR);
        m_senders.removeFirst();
    }
}

// The shortest of the library's own timeout and the first deadline in either list. Rounding up
// keeps the loop from spinning: 0.4 ms left gives 1, not 0. A deadline that has passed gives 0,
// and -1 waits without end.
int HttpListener::millisecondsToWait() const
{
    using std::chrono::milliseconds;
    MHD_UNSIGNED_LONG_LONG ownWait = 0;
    auto wait = MHD_get_timeout(m_daemon, &ownWait) == MHD_YES ? milliseconds(ownWait) : milliseconds::max();
    for (const auto& visitors : {m_senders, m_waitingSignIns}) {
        if (!visitors.isEmpty())
            wait = std::min(wait, std::chrono::ceil<milliseconds>(visitors.first()->deadline - Clock::now()));
    }
    return wait == milliseconds::max() ? -1 : std::max(0, int(wait.count()));
}

/// Called when the head is complete, for each piece of the body, at the end of the request, and once more
/// when there is a reply.
MHD_Result HttpListener::proceed(Visitor& visitor, const char* method, QByteArrayView piece)
{
    Request& request = visitor.request;
    // Has to be asked first: a resumed connection comes with an empty piece, just as at the end of
    // a request, and would be handed to a worker again.
    if (visitor.reply)
        return send(visitor);
    if (request.method.isEmpty()) {
        request.method = method;
        MHD_get_connection_values(visitor.connection, MHD_HEADER_KIND, addHeader, &request);
        // Before the client, because clientOf() looks at the origin.
        request.origin = m_origins.originOf(request, m_port);
        request.client = m_origins.clientOf(request);
        return MHD_YES;
    }
    // What is too much is counted but not kept, and reading goes on, so that the sender can be
    // told. After pieces of 60,000 and 10,000 bytes the body has 60,000, but the size of 70,000
    // makes answer() refuse it.
    if (!piece.isEmpty()) {
        visitor.bodySize += piece.size();
        if (visitor.bodySize <= maximumBodySizeOf(request))
            request.body.append(piece);
        return MHD_YES;
    }
    // The request is whole, so its deadline and its bytes no longer count.
    m_senders.removeOne(&visitor);
    if (isSignIn(request)) {
        queueForSignIn(visitor);
    } else {
        // The worker may hold a reference to the visitor, since a suspended connection keeps it
        // alive.
        leaveTo(request.path.startsWith(coversPath) ? m_coverWorkers : m_workers, visitor.connection,
                [this, &visitor] { visitor.reply = answer(visitor); });
    }
    return MHD_YES;
}

/// A whole class may sign in at once. It waits here, and holds up nobody else. One computer that sends no end
/// of sign-ins only gets in its own way: others come first, and if the queue is full, it has a place less.
void HttpListener::queueForSignIn(Visitor& visitor)
{
    visitor.deadline = Clock::now() + m_options.signInPatience;
    m_waitingSignIns.append(&visitor);
    MHD_suspend_connection(visitor.connection);
    if (m_waitingSignIns.size() <= mostWaitingSignIns)
        return;
    // The newest from the address with the most waiting, for the search runs backwards and takes
    // the first maximum. If 500 from A wait and one from B comes, the newest from A has to go. If
    // all tie, it is the one that has just come.
    Visitor& last =
        **std::ranges::max_element(m_waitingSignIns | std::views::reverse, {}, companyOf(m_waitingSignIns));
    m_waitingSignIns.removeOne(&last);
    // It is still handed to the handler, with this mark, and outside the count of sign-ins under
    // way.
    last.request.isOneTooMany = true;
    startWork(m_workers, last.connection, [this, &last] { last.reply = answer(last); });
}

void HttpListener::callSignIns()
{
    while (!m_waitingSignIns.isEmpty()) {
        // This thread alone raises the count and workers only lower it, so the limit can't be
        // exceeded between this check and the increase.
        const bool isTheirTurn = m_signInsUnderWay < signInsAtOnce();
        // With a free place, the address with the fewest waiting goes first, and the earliest
        // among equals: of A, A, A, B it is B. Without one, just the oldest is looked at, for its
        // time runs out first.
        const auto place = isTheirTurn
                               ? std::ranges::min_element(m_waitingSignIns, {}, companyOf(m_waitingSignIns))
                               : m_waitingSignIns.begin();
        Visitor& next = **place;
        // Even someone who has left needs a reply and a resume, or the connection would stay
        // suspended. A deadline that has passed doesn't matter when there is a free place.
        if (hasLeft(next.connection) || (!isTheirTurn && Clock::now() >= next.deadline)) {
            next.reply = sendAgain(next.request);
            resume(next.connection);
        } else if (isTheirTurn) {
            ++m_signInsUnderWay;
            startWork(m_workers, next.connection, [this, &next] {
                next.reply = answer(next);
                // Before startWork() resumes the connection, so the loop that this wakes already
                // finds the place free.
                --m_signInsUnderWay;
            });
        } else {
            // The oldest still has time, and so have those behind it.
            return;
        }
        m_waitingSignIns.erase(place);
    }
}

// Runs on workers, several at a time, and returns a reply for whatever goes wrong. The size is
// checked before the fields are read, so a body that was cut short is never parsed.
Reply HttpListener::answer(Visitor& visitor) const
{
    Request& request = visitor.request;
    // Other methods are still carried out while closing, since they may change something.
    if (m_isClosing && request.method == "GET")
        return {}; // which nobody will be sent
    std::this_thread::sleep_for(m_options.latency);
    const auto refusal = [](const Refusal::Reason& reason, const QString& message) {
        return Reply::json(Refusal(reason, message));
    };
    if (request.origin.isEmpty())
        return refusal(Refusal::BadRequest, m_origins.refusal());
    if (request.path.size() > maximumPathLength)
        return refusal(Refusal::BadRequest, tr("The address is too long."));
    if (request.headers.contains("transfer-encoding") || request.headers.contains("content-encoding"))
        return refusal(Refusal::BadRequest, tr("A request's body must be plain, and its length stated."));
    if (visitor.bodySize > maximumBodySizeOf(request))
        return refusal(Refusal::TooLarge, tr("The request is too large."));

    request.addFields(request.query.toUtf8());
    if (request.headers.value("content-type").startsWith("application/x-www-form-urlencoded"))
        request.addFields(request.body);
    // An exception that left the worker would end the program.
    try {
        return m_handler(request);
    } catch (const std::exception& error) {
        qCWarning(serviceLog) << "Could not answer a request:" << error.what();
        return refusal(Refusal::Internal, tr("The publisher's service has a problem. Its log says more."));
    }
}

MHD_Result HttpListener::send(Visitor& visitor)
{
    const Reply& reply = *visitor.reply;
    // The response has it from now on.
    const auto file = std::exchange(visitor.reply->file, nullptr);
    // The library doesn't copy the body. It stays valid because the reply lives in the Visitor,
    // which outlasts the response. A file of size 0 takes this way too.
    MHD_Response* response =
        file && file->size() > 0
            ? fileResponse(visitor.connection, file)
            : MHD_create_response_from_buffer(reply.body.size(), const_cast<char*>(reply.body.constData()),
                                              MHD_RESPMEM_PERSISTENT);
    MHD_add_response_header(response, "Content-Type", reply.contentType);
    for (const auto& [name, value] : reply.headers)
        MHD_add_response_header(response, name, value);
    for (const auto& [name, value] : defaultHeaders) {
        // What the reply has set itself wins, so a reply with its own Cache-Control keeps it.
        if (!MHD_get_response_header(response, name))
            MHD_add_response_header(response, name, value);
    }
    const MHD_Result queued = MHD_queue_response(visitor.connection, reply.status, response);
    // Gives up this function's share; the queued response lives on until it has been sent.
    MHD_destroy_response(response);
    return queued;
}

MHD_Response* HttpListener::fileResponse(MHD_Connection* connection, const std::shared_ptr<QFile>& file)
{
    // Called while the library reads a piece, hence on the listener's thread, where suspending is
    // in order.
    const auto rest = [this, connection](std::chrono::duration<double> time) {
        leaveTo(m_workers, connection, [time] { std::this_thread::sleep_for(time); });
    };
    // The size is fixed now and announced to the client. The response owns the SentFile and frees
    // it through end().
    return MHD_create_response_from_callback(file->size(), downloadPieceSize, SentFile::read,
                                             new SentFile{file, m_options.downloadRate, rest}, SentFile::end);
}

} // namespace publisher
