/*
 * Gives each test its own service and lets the test talk to it over HTTP as a signed-in program,
 * as a browser or as a stranger. Tests set up the catalogue through the service, send requests
 * through the clients, and judge the answers with the two matchers, which check the status
 * together with the body.
 */
#pragma once

#include "publisher/support/HttpClient.h"
#include "publisher/support/TestPublisher.h"

#include <QJsonArray>
#include <QJsonDocument>

#include <gmock/gmock.h>

/// The service with the samples, and one account signed in.
class ServiceTest : public testing::Test
{
protected:
    HttpClient newAccount(const QString& email) { return {service.url(), service.createAccount(email)}; }

    /// A browser that has followed the program's redirect to `page`.
    HttpClient browserOf(const HttpClient& program, const QString& page) const
    {
        const HttpAnswer landing =
            stranger.get(program.post("/api/redirect", {{"to", page}})["url"].toString());
        // A cookie goes back without its attributes, so only what stands before the first
        // semicolon is kept: "a=b; Path=/" becomes "a=b".
        return {service.url(), {}, {{"Cookie", landing.headers["Set-Cookie"].section(';', 0, 0)}}};
    }

    /// Leaves the test's own titles. A busy machine may take a while to read the samples' PDF.
    void leaveOutSamples()
    {
        service.stop();
        service.options.catalogFolders = {service.catalogFolder()};
        service.start();
    }

    void writeCatalog(const char* json) { service.writeCatalogFile(QJsonDocument::fromJson(json).object()); }

    static QString sample(const QString& file) { return publisher::sampleCatalogFolder() + '/' + file; }

    static QStringList idsOf(const QJsonValue& titles)
    {
        QStringList ids;
        for (const QJsonValue& title : titles.toArray())
            ids.append(title["id"].toString());
        return ids;
    }

    static QStringList libraryOf(const HttpClient& client)
    {
        return idsOf(client.get("/api/library")["titles"]);
    }

    // Must stay first: members are initialised in the order of declaration, and both clients need
    // the address of a service that exists already.
    TestPublisher service;
    HttpClient stranger{service.url()};
    HttpClient ada = newAccount("ada@example.org");
};

MATCHER_P2(IsRefusal, status, error, "")
{
    *result_listener << arg.status << ' ' << arg.body.left(200).toStdString();
    return arg.status == status && arg["error"] == error && !arg["message"].toString().isEmpty();
}

MATCHER_P2(IsPageWith, status, text, "")
{
    *result_listener << arg.status << ' ' << arg.body.mid(arg.body.indexOf("<main>")).toStdString();
    return arg.status == status && arg.body.contains(text);
}
