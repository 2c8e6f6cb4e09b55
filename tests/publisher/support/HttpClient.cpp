/*
 * Turns the client's fields and the arguments of a call into one cpp-httplib request, sends it
 * over a connection of its own and copies the answer into Qt types. `post` and `postForm` only
 * encode a body and leave the rest to `send`, while `stream` shares the building and sending but
 * hands the body on as it arrives. Nothing is kept between calls, so changed fields count from the
 * next call on.
 */
#include "publisher/support/HttpClient.h"

#include <QJsonDocument>

#include <httplib.h>

namespace {

httplib::Request makeRequest(const HttpClient& client, const QString& method, QString target)
{
    if (const QString origin = client.service.toString(); target.startsWith(origin))
        target.remove(0, origin.size());
    httplib::Request request{.method = method.toStdString(), .path = target.toStdString()};
    for (const auto& [name, value] : client.headers.asKeyValueRange())
        request.set_header(name.toStdString(), value.toStdString());
    if (!client.token.isEmpty())
        request.set_header("Authorization", "Bearer " + client.token.toStdString());
    return request;
}

httplib::Result perform(const QUrl& service, const httplib::Request& request)
{
    httplib::Client connection(service.host().toStdString(), service.port());
    // Targets bring their own escapes, and some tests send raw characters on purpose, so they must
    // go out unchanged.
    connection.set_url_encode(false);
    connection.set_read_timeout(std::chrono::minutes(3));
    return connection.send(request);
}

} // namespace

QJsonObject HttpAnswer::json() const
{
    return QJsonDocument::fromJson(body).object();
}

HttpAnswer HttpClient::post(const QString& target, const QJsonObject& body) const
{
    return send("POST", target, QJsonDocument(body).toJson(), "application/json");
}

HttpAnswer HttpClient::postForm(const QString& target, const Fields& fields) const
{
    // Only values are encoded, so `a&b` is sent as `a%26b`; names must be plain.
    QByteArrayList pairs;
    for (const auto& [name, value] : fields.asKeyValueRange())
        pairs.append(name.toUtf8() + '=' + QUrl::toPercentEncoding(value));
    return send("POST", target, pairs.join('&'), "application/x-www-form-urlencoded");
}

HttpAnswer HttpClient::send(const QString& method, const QString& target, const QByteArray& body,
                            const QString& type) const
{
    httplib::Request request = makeRequest(*this, method, target);
    request.body = body.toStdString();
    if (!type.isEmpty())
        request.set_header("Content-Type", type.toStdString());

    const auto result = perform(service, request);
    // Without an answer the status stays 0, which tests use to tell that the service is gone.
    if (!result)
        return {};
    HttpAnswer answer{result->status, QByteArray::fromStdString(result->body)};
    // Of a header sent more than once only one value is kept, as inserting replaces an earlier
    // entry. Lookups need the exact case of the name.
    for (const auto& [name, value] : result->headers)
        answer.headers.insert(QString::fromStdString(name), QString::fromStdString(value));
    return answer;
}

bool HttpClient::stream(const QString& target, const std::function<bool(QByteArrayView)>& receive) const
{
    httplib::Request request = makeRequest(*this, "GET", target);
    // Answering false makes httplib give up the transfer, which leaves no result, so `stream`
    // answers false too.
    request.content_receiver = [&](const char* data, size_t size, uint64_t, uint64_t) {
        return receive({data, qsizetype(size)});
    };
    const auto result = perform(service, request);
    return result && result->status == 200;
}
