#pragma once

#include <QJsonObject>
#include <QMap>
#include <QUrl>

#include <functional>

struct HttpAnswer
{
    int status = 0; ///< 0 when nothing answered
    QByteArray body;
    QMap<QString, QString> headers;

    QJsonObject json() const;
    QJsonValue operator[](const QString& key) const { return json().value(key); }
};

/// A blocking client that sends just what it is told to and follows no redirect.
struct HttpClient
{
    using Fields = QMap<QString, QString>;

    QUrl service;
    QString token;
    Fields headers;

    /// `target` is a path with its query, or a whole address of the service.
    HttpAnswer get(const QString& target) const { return send("GET", target); }
    HttpAnswer post(const QString& target, const QJsonObject& body = {}) const;
    HttpAnswer postForm(const QString& target, const Fields& fields = {}) const;
    HttpAnswer send(const QString& method, const QString& target, const QByteArray& body = {},
                    const QString& type = {}) const;

    /// Hands on the body piece by piece, for as long as `receive` answers true. True when all arrived.
    bool stream(const QString& target, const std::function<bool(QByteArrayView)>& receive) const;
};
