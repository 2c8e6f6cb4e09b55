/*
 * Runs the publisher's server within the test process, with its data and the user's catalogue in
 * one temporary folder. The constructor sets up the options and starts it; `stop` destroys the
 * server and `start` builds a new one from the current options, while the folder's contents carry
 * over. Accounts are made and signed in through the service's own forms, so those methods need it
 * running.
 */
#include "publisher/support/TestPublisher.h"

#include "publisher/support/HttpClient.h"

#include <QDir>
#include <QJsonDocument>
#include <QUrlQuery>

namespace {

// The token is in the query of the redirect, which the client leaves unfollowed. Without one the
// status goes into the exception, so that a test fails here and not later on.
QString accessTokenFrom(const HttpAnswer& answer)
{
    const QString token = QUrlQuery(QUrl(answer.headers["Location"])).queryItemValue("access_token");
    if (token.isEmpty())
        throw std::runtime_error("Signing in failed with status " + std::to_string(answer.status));
    return token;
}

} // namespace

TestPublisher::TestPublisher(Samples samples)
{
    QDir().mkpath(catalogFolder());
    options.dataFolder = m_folder.filePath("data");
    options.catalogFolders = {catalogFolder()};
    if (samples == Samples::Included)
        options.catalogFolders.prepend(publisher::sampleCatalogFolder());
    options.cheapPasswordHashing = true;
    // The offset is read at each call, so advanceClock() works on a running server. The function
    // holds `this`, so the object must outlive its use.
    options.clock = [this] { return QDateTime::currentDateTimeUtc().addSecs(m_clockOffset); };
    start();
}

void TestPublisher::start()
{
    // emplace() destroys a server that is still there before it builds the next.
    m_url = m_server.emplace(options).url();
}

void TestPublisher::stop()
{
    m_server.reset();
}

QString TestPublisher::createAccount(const QString& email, const QString& firstName, const QString& lastName)
{
    return accessTokenFrom(HttpClient{m_url}.postForm(
        "/register",
        {{"email", email}, {"password", password}, {"firstName", firstName}, {"lastName", lastName}}));
}

QString TestPublisher::signIn(const QString& email)
{
    return accessTokenFrom(
        HttpClient{m_url}.postForm("/sign-in", {{"email", email}, {"password", password}}));
}

QString TestPublisher::signInLink(const QString& accessToken, const QString& bookId)
{
    return HttpClient{m_url, accessToken}.post("/api/sso/links", {{"book", bookId}})["url"].toString();
}

QString TestPublisher::catalogFolder() const
{
    return m_folder.filePath("Catalog");
}

void TestPublisher::addToCatalog(const QString& file, const QString& name)
{
    const QString copy = QDir(catalogFolder()).filePath(name.isEmpty() ? QFileInfo(file).fileName() : name);
    // QFile::copy() refuses to overwrite, so an earlier copy has to go first.
    QFile::remove(copy);
    if (!QFile::copy(file, copy))
        throw std::runtime_error("Cannot copy " + file.toStdString());
}

void TestPublisher::writeCatalogFile(const QJsonObject& contents)
{
    QFile file(catalogFolder() + "/catalog.json");
    if (!file.open(QIODevice::WriteOnly) || file.write(QJsonDocument(contents).toJson()) < 0)
        throw std::runtime_error("Cannot write the catalogue file");
}
