#include "publisher/Server.h"

#include "publisher/Service.h"
#include "publisher/http/HttpListener.h"
#include "publisher/web/Page.h"

#include <QDir>

#include <future>
#include <thread>

namespace publisher {
namespace {

QString portFile(const ServerOptions& options)
{
    return QDir(options.dataFolder).filePath("port");
}

quint16 previousPort(const ServerOptions& options)
{
    QFile file(portFile(options));
    return file.open(QIODevice::ReadOnly) ? file.readLine().toUShort() : 0;
}

/// Only a convenience, for pages that are still open in a browser after a restart.
void rememberPort(const ServerOptions& options, quint16 port)
{
    if (QFile file(portFile(options)); file.open(QIODevice::WriteOnly))
        file.write(QByteArray::number(port));
}

} // namespace

struct Server::Running
{
    void openService()
    {
        service = std::make_unique<Service>(options, stop.get_token());
        rememberPort(options, listener.port());
    }

    /// What goes wrong becomes JSON for a call, and a page for anything else.
    Reply answer(const Request& request)
    {
        try {
            std::shared_future(serviceOpened).get();
            return service->answer(request);
        } catch (const std::exception& failure) {
            const Refusal refusal = Refusal::of(failure);
            const bool isCall = request.path.startsWith("/api/") || request.path.startsWith("/covers/");
            return isCall ? Reply::json(refusal) : Page::explaining(refusal, request).replyTo(request);
        }
    }

    ServerOptions options;
    std::stop_source stop;
    HttpListener listener{options, std::bind_front(&Running::answer, this)};
    std::unique_ptr<Service> service;
    std::shared_future<void> serviceOpened;
    std::jthread accepting;
};

Server::Server(ServerOptions options) : m_running(new Running{std::move(options)})
{
    Running& running = *m_running;
    const quint16 port = running.options.port;
    const bool bound = port != 0
                           ? running.listener.bind(port)
                           : running.listener.bind(previousPort(running.options)) || running.listener.bind(0);
    if (!bound)
        throw std::runtime_error(
            QString("Port %1 can't be had. Is another program using it?").arg(port).toStdString());
    running.options.port = running.listener.port();

    running.serviceOpened = std::async(std::launch::async, &Running::openService, &running);
    running.accepting = std::jthread(&HttpListener::run, &running.listener);
}

Server::~Server()
{
    m_running->stop.request_stop();
    m_running->listener.close();
    m_running->serviceOpened.wait();
}

void Server::awaitCatalogue()
{
    m_running->serviceOpened.get();
    Service& service = *m_running->service;
    try {
        service.catalog.readAllFiles();
        service.practice.readFiles();
        service.sharing.enrol(service.catalog.latest()->settings.instructor);
    } catch (const std::exception& error) { // such as a full disk, which ends no service
        qCWarning(serviceLog) << "Could not read the catalogue:" << error.what();
    }
}

QUrl Server::url() const
{
    return QUrl("http://127.0.0.1:" + QString::number(m_running->listener.port()));
}

} // namespace publisher
