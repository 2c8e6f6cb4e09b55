/*
 * Builds the replies a route can give: JSON, a Refusal turned into JSON, a redirect or an open
 * file. The static functions each return a fresh Reply; allowScript() and setCookie() then append
 * headers to an existing one.
 */
#include "publisher/http/Reply.h"

#include "publisher/Refusal.h"

#include <QCryptographicHash>
#include <QJsonDocument>

namespace publisher {

Reply Reply::json(const QJsonObject& object)
{
    return {.contentType = "application/json", .body = QJsonDocument(object).toJson(QJsonDocument::Compact)};
}

Reply Reply::json(const Refusal& refusal)
{
    // Clients get the reason's name as a fixed key beside the translated message.
    Reply reply = json(QJsonObject{{"error", refusal.reason().name}, {"message", refusal.message()}});
    reply.status = refusal.reason().status;
    return reply;
}

Reply Reply::redirect(const QUrl& address)
{
    return {.status = 303, .contentType = "text/plain", .headers = {{"Location", address.toEncoded()}}};
}

Reply Reply::download(const QString& path)
{
    // Opened here, so that a missing file still becomes a Refusal before any of the reply is sent.
    auto file = std::make_shared<QFile>(path);
    if (path.isEmpty() || !file->open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        throw Refusal(Refusal::NotFound, tr("There is no file to download."));
    return {.contentType = "application/octet-stream", .file = std::move(file)};
}

void Reply::allowScript(const QByteArray& script)
{
    // The hash covers the exact bytes, so even a changed space in the page's script stops it from
    // running.
    const QByteArray hash = QCryptographicHash::hash(script, QCryptographicHash::Sha256).toBase64();
    headers.append({"Content-Security-Policy",
                    contentPolicy + ("; connect-src 'self'; script-src 'sha256-" + hash + "'")});
}

void Reply::setCookie(const QString& name, const QString& value, const QString& origin)
{
    const QString cookie = name + '=' + value + "; Path=/; HttpOnly; SameSite=Lax"
                           + (origin.startsWith("https:") ? "; Secure" : "");
    headers.append({"Set-Cookie", cookie.toLatin1()});
}

} // namespace publisher
