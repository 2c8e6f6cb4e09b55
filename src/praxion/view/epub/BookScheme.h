#pragma once

#include <QHash>
#include <QWebEngineUrlSchemeHandler>

class BookSite;
class QWebEngineProfile;

/// The web profile in which titles are read, which keeps nothing on disk, and the URL scheme that serves
/// them. Each open title is a host of its own, with a random name; one more serves the typesetter. There is
/// one, made on first use and owned by the application.
class BookScheme : public QWebEngineUrlSchemeHandler
{
public:
    static constexpr auto name = "praxion-book";
    static constexpr auto typesetterHost = "typesetter";

    /// Starts the web engine.
    static BookScheme& shared();

    /// The address of a shell at a new host.
    static QUrl newShell();

    QWebEngineProfile* profile() const;

    /// Serves `site` for as long as it lives.
    void add(BookSite* site);

    void requestStarted(QWebEngineUrlRequestJob* job) override;

    static void reply(QWebEngineUrlRequestJob* job, const QString& mediaType, const QByteArray& data);
    static void replyWithFile(QWebEngineUrlRequestJob* job, const QString& filePath);

private:
    using QWebEngineUrlSchemeHandler::QWebEngineUrlSchemeHandler;

    QHash<QString, BookSite*> m_sites;
};
