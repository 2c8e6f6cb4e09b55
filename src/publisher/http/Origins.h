#pragma once

#include <QSet>
#include <QUrl>

namespace publisher {

struct Request;

/// Tells by a request's headers how it came: straight to the loopback port, or through the proxy that
/// `publicUrl` names, if any. The log tells the operator what is missing there. Owned by the listener, and
/// for its thread alone, but for `refusal`.
class Origins
{
public:
    explicit Origins(QUrl publicUrl) : m_publicUrl(std::move(publicUrl)) {}

    /// The service's own address, as the client reached it. Empty for a foreign Host header, which is how a
    /// web page would get at loopback through its own name.
    QString originOf(const Request& request, quint16 port);

    /// The visitor's address as the proxy saw it. Empty without a proxy.
    QString clientOf(const Request& request);

    /// For whoever sent a foreign Host header.
    QString refusal() const;

private:
    const QUrl m_publicUrl;
    QSet<QString> m_reportedHosts;
    bool m_hasWarned = false;
};

} // namespace publisher
