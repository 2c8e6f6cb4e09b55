/*
 * Reads the update feed as JSON and downloads the package that it describes into the cache folder.
 * Both go through `fetch`, which hands over the body piece by piece and stops once a size limit is
 * passed. `latestRelease` supplies the size and checksum that `download` later holds the package
 * to. Failures are thrown as exceptions, which pass through the awaiting coroutines up to the
 * caller.
 */
#include "features/program/updates/UpdaterController.h"

#include "platform/Addresses.h"
#include "platform/AppFolders.h"
#include "platform/SaveFile.h"
#include "platform/digest/Sha256.h"

#include <QDir>
#include <QJsonDocument>
#include <QNetworkReply>

namespace {

// In bytes: 1 << 20 is 1,048,576, or 1 MiB.
constexpr qint64 feedSizeLimit = 1 << 20;
// Limits the time without any data, not the whole transfer, so a slow download that keeps moving
// is not cut off after 30 seconds.
constexpr int silenceLimitMs = 30'000;

std::runtime_error failure(const QString& sentence)
{
    return std::runtime_error(sentence.toStdString());
}

// The name is made here, so that the feed has no say in where the file goes.
QString packagePath(const SoftwareRelease& release)
{
    // For a program called "Reader" and version 2.1.0 the file is "reader_2.1.0.deb". The same
    // version always gets the same path, which lets `download` find an earlier copy.
    const QString name = QCoreApplication::applicationName().toLower();
    return QString("%1/%2_%3.deb").arg(AppFolders::cache(), name, release.version.toString());
}

} // namespace

QString UpdaterController::userAgent()
{
    return QString("%1/%2 (Linux)")
        .arg(QCoreApplication::applicationName(), QCoreApplication::applicationVersion());
}

Job<SoftwareRelease> UpdaterController::latestRelease()
{
    QByteArray body;
    co_await fetch(m_feed, feedSizeLimit, [&body](const QByteArray& piece) { body += piece; });

    const QJsonDocument feed = QJsonDocument::fromJson(body);
    const SoftwareRelease release{.version = QVersionNumber::fromString(feed["version"].toString()),
                                  .notes = feed["notes"].toString(),
                                  .url = feed["url"].toString(),
                                  .size = feed["size"].toInteger(),
                                  .sha256 = QByteArray::fromHex(feed["sha256"].toString().toLatin1())};
    // Broken JSON, a missing field and a text that does not start with a number all end here,
    // since each of them gives a null version.
    if (release.version.isNull())
        throw failure(tr("The list of updates could not be read."));
    co_return release;
}

Job<QString> UpdaterController::download(SoftwareRelease release)
{
    const QString path = packagePath(release);
    // A package from an earlier download is used again if its checksum still matches. A missing,
    // partial or changed file does not match and is fetched anew.
    if (co_await inBackground([path, release] { return Sha256::ofFile(path) == release.sha256; }))
        co_return path;

    SaveFile file(path);
    QCryptographicHash hash(QCryptographicHash::Sha256);
    if (file.open(QFile::WriteOnly)) {
        co_await fetch(release.url, release.size, [&](const QByteArray& piece) {
            // Hashed as the pieces arrive, so the file need not be read again. The comparison
            // comes before `commit`, and a wrong package is never committed.
            hash.addData(piece);
            file.write(piece);
        });
        if (hash.result() != release.sha256)
            throw failure(tr("The download does not match its checksum, and was discarded."));
    }
    if (!file.commit())
        throw failure(tr("The download could not be saved: %1").arg(file.errorString()));
    co_return path;
}

Job<> UpdaterController::fetch(QUrl url, qint64 sizeLimit, std::function<void(const QByteArray&)> receive)
{
    if (!isSecureAddress(url))
        throw failure(tr("Updates are only fetched over a secure connection."));

    QNetworkRequest request(url);
    request.setHeader(QNetworkRequest::UserAgentHeader, userAgent());
    request.setTransferTimeout(silenceLimitMs);
    const QPointer<QNetworkReply> reply = m_network.get(request);
    // Runs on every way out, including exceptions. The reply is disconnected first because its
    // handlers refer to this coroutine's locals, which are gone before `deleteLater` takes effect.
    const auto release = qScopeGuard([reply] {
        if (reply) {
            reply->disconnect();
            reply->deleteLater();
        }
    });

    const Deferred<> finished;
    connect(reply, &QNetworkReply::finished, this, [finished] { finished.resolve(); });
    connect(reply, &QNetworkReply::readyRead, this, [&] {
        const QByteArray piece = reply->readAll();
        // Counts down what may still come: with a limit of 100, pieces of 60 and 50 leave 40 and
        // then -10. The piece that crosses the limit is not passed on.
        sizeLimit -= piece.size();
        if (sizeLimit < 0)
            reply->abort();
        else
            receive(piece);
    });
    co_await finished.job();

    // Has to come before the test for network errors. Aborting the reply sets an error too, and
    // the user would read that the service could not be reached.
    if (sizeLimit < 0)
        throw failure(tr("The update service sent more than it announced."));
    if (reply->error() != QNetworkReply::NoError)
        throw failure(tr("The update service could not be reached. Please try again later."));
}
