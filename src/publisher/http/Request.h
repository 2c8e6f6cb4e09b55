#pragma once

#include <QHash>
#include <QJsonObject>
#include <QUrl>

namespace publisher {

/// An HTTP request as the routes see it. Everything in it but the last three members is untrusted.
struct Request
{
    QString method;
    QString path;                    ///< decoded
    QString query;                   ///< as it was sent
    QHash<QString, QString> fields;  ///< of the query and of a posted form
    QHash<QString, QString> headers; ///< by lower-case name
    QByteArray body;
    QStringList arguments;     ///< the path segments that stood for the route's "*"
    QString origin;            ///< the service's own address, as the client reached it
    QString client;            ///< the visitor's address, if there is a proxy to tell it
    bool isOneTooMany = false; ///< so many sign-ins wait already that this one is to be refused

    /// Those of a query or of a posted form.
    void addFields(QByteArray encoded);

    /// Throws a Refusal for the form that was posted.
    void refuseIfOneTooMany() const;

    /// Throws a Refusal unless the body is a JSON object or empty.
    QJsonObject json() const;
    QString cookie(const QString& name) const;
    QString bearerToken() const;
};

} // namespace publisher
