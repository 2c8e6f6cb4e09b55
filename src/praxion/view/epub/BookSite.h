#pragma once

#include "formats/Epub.h"
#include "platform/Job.h"

#include <QCache>
#include <QUrl>

class QWebEngineUrlRequestJob;

/// One open EPUB as a web site: the archive's files at their paths, beside the shell of its page. Owned by
/// the title's renderer.
class BookSite : public QObject
{
    Q_OBJECT

public:
    /// A spine item that is ready to be served. One that can't be read is a page that says so.
    struct Prepared
    {
        formats::Resource document;
        std::optional<QSize> size;
        QString error;
        bool wasRepaired = false;
    };

    BookSite(std::shared_ptr<const formats::Epub> epub, QUrl shellUrl);

    const std::shared_ptr<const formats::Epub>& epub() const { return m_epub; }
    /// In the archive; empty for an item that the spine lacks.
    QString pathOf(int spineIndex) const;
    const QUrl& shellUrl() const { return m_shellUrl; }
    QUrl urlOf(int spineIndex) const;

    Job<Prepared> prepare(int spineIndex);
    /// From now on, the item is served as one that can't be read.
    void giveUp(int spineIndex, const QString& error);

    /// Serves `markup` once, from beside the spine item, so that its references hold.
    QUrl offerCopy(int spineIndex, const QByteArray& markup);

    Job<> serve(QPointer<QWebEngineUrlRequestJob> job);

private:
    QUrl urlWith(int spineIndex, const QString& key, int value) const;
    Job<std::optional<formats::Resource>> lend(QPointer<QObject> borrower, QString path);

    const std::shared_ptr<const formats::Epub> m_epub;
    const QUrl m_shellUrl;
    QCache<int, Prepared> m_prepared;
    QHash<int, QString> m_givenUp;
    QHash<int, formats::Resource> m_copies;
    /// Of the files that the web engine has asked for and not yet let go of.
    qint64 m_bytesOnLoan = 0;
    int m_lastCopy = 0;
};
