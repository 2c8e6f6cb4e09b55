/*
 * Gives routes typed access to a request's fields, JSON body, cookies and token. Absent values
 * come back empty, whereas a malformed body or one sign-in too many throws a Refusal.
 */
#include "publisher/http/Request.h"

#include "publisher/Refusal.h"

#include <QJsonDocument>
#include <QUrlQuery>

namespace publisher {

void Request::addFields(QByteArray encoded)
{
    // QUrlQuery leaves "+" alone, so it becomes a space here, before decoding: "a+b%2Bc" yields "a
    // b+c".
    const QUrlQuery query(QString::fromUtf8(encoded.replace('+', "%20")));
    // A repeated name keeps its last value, also across calls.
    for (const auto& [name, value] : query.queryItems(QUrl::FullyDecoded))
        fields.insert(name, value);
}

void Request::refuseIfOneTooMany() const
{
    if (isOneTooMany)
        throw Refusal(Refusal::TooManyAttempts,
                      tr("Very many people are signing in just now. Wait a minute, then try again."),
                      "password");
}

QJsonObject Request::json() const
{
    const auto document = QJsonDocument::fromJson(body);
    if (!body.isEmpty() && !document.isObject())
        throw Refusal(Refusal::BadRequest, tr("The request's body is not a JSON object."));
    return document.object();
}

QString Request::cookie(const QString& name) const
{
    for (const QString& pair : headers.value("cookie").split(';')) {
        // Cut at the first "=" only, so a value such as "abc==" stays whole.
        if (pair.section('=', 0, 0).trimmed() == name)
            return pair.section('=', 1).trimmed();
    }
    return {};
}

QString Request::bearerToken() const
{
    const QString authorization = headers.value("authorization");
    return authorization.startsWith("Bearer ", Qt::CaseInsensitive) ? authorization.section(' ', 1)
                                                                    : QString();
}

} // namespace publisher
