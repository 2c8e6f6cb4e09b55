#pragma once

#include "platform/Job.h"

#include <QCoreApplication>
#include <QNetworkAccessManager>
#include <QUrl>
#include <QVersionNumber>

/// The newest version that the feed knows.
struct SoftwareRelease
{
    QVersionNumber version;
    QString notes;

    /// Empty when there is no package to download.
    QUrl url;
    qint64 size = 0;
    QByteArray sha256;
};

/// Reads the update feed and fetches the package that it names. Nothing fetched is ever run. Failures
/// are `std::runtime_error`s with a sentence for the user. Owned by `UpdateWrangler`.
class UpdaterController : public QObject
{
    Q_OBJECT

public:
    explicit UpdaterController(const QUrl& feed) : m_feed(feed) {}

    const QUrl& feed() const { return m_feed; }
    static QString userAgent();

    Job<SoftwareRelease> latestRelease();

    /// Ends with the package's path, once its size and checksum are those of the feed.
    Job<QString> download(SoftwareRelease release);

private:
    Job<> fetch(QUrl url, qint64 sizeLimit, std::function<void(const QByteArray&)> receive);

    QUrl m_feed;
    QNetworkAccessManager m_network;
};
