#pragma once

#include <QFile>
#include <QJsonObject>
#include <QUrl>

#include <memory>

namespace publisher {

class Refusal;

/// What a route answers: a body in memory, or an open file that is streamed.
struct Reply
{
    /// What a browser may do with any reply: notably, run no script.
    static constexpr auto contentPolicy = "default-src 'none'; img-src 'self'; style-src 'unsafe-inline'; "
                                          "base-uri 'none'; frame-ancestors 'none'";

    int status = 200;
    QByteArray contentType;
    QByteArray body;
    std::shared_ptr<QFile> file;
    QList<std::pair<QByteArray, QByteArray>> headers;

    static Reply json(const QJsonObject& object);
    static Reply json(const Refusal& refusal);
    static Reply redirect(const QUrl& address);
    /// Throws a Refusal when the file can't be opened.
    static Reply download(const QString& path);

    /// Lets the one inline script with exactly this text run, and talk to this service.
    void allowScript(const QByteArray& script);

    /// For this service's pages alone, until the browser closes.
    void setCookie(const QString& name, const QString& value, const QString& origin);
};

} // namespace publisher
