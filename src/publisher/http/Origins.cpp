/*
 * Compares the Host header with the public address and the two loopback names to find a request's
 * origin, and takes the client's address from the proxy's header. originOf() must come first, as
 * clientOf() reads its result from the request.
 */
#include "publisher/http/Origins.h"

#include "publisher/Refusal.h"
#include "publisher/http/Request.h"

namespace publisher {

QString Origins::originOf(const Request& request, quint16 port)
{
    const QString host = request.headers.value("host").toLower();
    // The authority includes a port if the public address has one, so the header must name it too.
    if (!m_publicUrl.isEmpty() && host == m_publicUrl.authority())
        return m_publicUrl.scheme() + "://" + host;
    const QString ownPort = ':' + QString::number(port);
    if (host == "127.0.0.1" + ownPort || host == "localhost" + ownPort)
        return "http://" + host;

    constexpr qsizetype mostReported = 10; // anyone may ask for anything
    if (m_publicUrl.isEmpty() && m_reportedHosts.size() < mostReported && !m_reportedHosts.contains(host)) {
        m_reportedHosts.insert(host);
        qCWarning(serviceLog) << "Refused a request for" << host
                              << "- a proxy in front of the service must be named with --public-url";
    }
    return {};
}

QString Origins::clientOf(const Request& request)
{
    // Without a known proxy, the header could be the client's own invention.
    if (m_publicUrl.isEmpty())
        return {};
    // The proxy puts what it saw last.
    const QString client = request.headers.value("x-forwarded-for").section(',', -1).trimmed();
    // The flag comes last in the condition, so it is used up only when the warning is really due.
    if (client.isEmpty() && request.origin.startsWith("https:") && !std::exchange(m_hasWarned, true))
        qCWarning(serviceLog) << "The proxy doesn't set X-Forwarded-For, so anyone who guesses passwords or "
                                 "floods the sign-in keeps everyone out";
    return client;
}

QString Origins::refusal() const
{
    // Reads nothing but the constant address, so workers may call it.
    return m_publicUrl.isEmpty()
               ? tr("This service does not answer under that host name.")
               : tr("The library service has moved to %1. Whoever looks after Pellora on this computer can "
                    "enter the new address. Then sign in again, and you will find your books and notes.")
                     .arg(m_publicUrl.toString());
}

} // namespace publisher
