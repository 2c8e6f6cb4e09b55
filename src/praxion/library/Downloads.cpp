/*
 * Brings titles to the disk and tells from file names which ones are there. `downloadTitle` feeds
 * the pieces from the service through `receive` into an `IncomingFile`, then verifies the whole
 * and only then gives it its final name. `findDownloads` and `removeDownloads` work from those
 * names, so their format must stay in step with `downloadPath`.
 */
#include "praxion/library/Downloads.h"

#include "platform/AppFolders.h"
#include "platform/Job.h"
#include "platform/digest/Sha256.h"
#include "praxion/account/AccountContext.h"
#include "praxion/library/TitleRecord.h"
#include "praxion/store/Files.h"

#include <QDir>
#include <QStorageInfo>
#include <QTemporaryFile>

#include <unistd.h>

namespace {

constexpr QChar nameSeparator = '@';

PraxionError contentError(PraxionError::Code code, const QString& message)
{
    return PraxionError::taskFailed(LXTaskErrorDomainEnum::Content, code, message);
}

PraxionError damagedDownload()
{
    return contentError(
        PraxionError::DownloadDamaged,
        QCoreApplication::translate("Downloads", "The download arrived damaged. Please try again."));
}

/// A file on its way in. Until it is published it has no name where the file system allows that, so
/// even a crash leaves nothing. `append` and `verify` wait for the disk, so they are for a worker thread.
class IncomingFile
{
public:
    IncomingFile(const QString& folder, const TitleRecord& title)
        : m_file(folder + "/.incoming-XXXXXX"), m_size(title.size), m_sha256(title.sha256)
    {
        makePrivateFolder(folder);
        // Fails early when the title can't fit, before a temporary file is opened.
        if (const QStorageInfo disk(folder); disk.isValid() && disk.bytesAvailable() < m_size)
            throw diskFull();
        if (!m_file.open())
            throw writeFailure(m_file);
    }

    // A size of 0 would mean a division by zero.
    double fraction() const { return m_size > 0 ? double(m_received) / double(m_size) : 0; }

    void append(const QByteArray& piece)
    {
        m_received += piece.size();
        // Too many bytes fail at once, before they are written; too few are caught by the digest
        // in `verify`.
        if (m_received > m_size)
            throw damagedDownload();
        m_hash.add(piece);
        if (m_file.write(piece) != piece.size())
            throw writeFailure(m_file);
    }

    void verify()
    {
        if (m_hash.finish() != QByteArray::fromHex(m_sha256.toLatin1()))
            throw damagedDownload();
        // The bytes must be on the disk before the file gets its name, because a file with that
        // name is taken to be whole.
        if (!m_file.flush() || ::fsync(m_file.handle()) != 0)
            throw writeFailure(m_file);
    }

    void publishAs(const QString& path)
    {
        // `QTemporaryFile::rename` does not replace an existing file.
        QFile::remove(path);
        if (!m_file.rename(path))
            throw writeFailure(m_file);
        // Otherwise the destructor would delete the published file. Until this point it clears up
        // after any failure.
        m_file.setAutoRemove(false);
    }

private:
    QTemporaryFile m_file;
    Sha256 m_hash;
    qint64 m_size;
    QString m_sha256;
    qint64 m_received = 0;
};

Task<> receive(IncomingFile* file, QByteArray piece, std::function<void(double)> progress)
{
    // `file` lives in the frame of `downloadTitle`, which waits for the fetch. Progress is
    // reported after the piece is written.
    co_await inBackground([file, piece] { file->append(piece); });
    progress(file->fraction());
}

} // namespace

QString downloadPath(const AccountContext& account, const TitleRecord& title)
{
    // Title 12 in version 3 becomes "12@3@" followed by the checksum and the extension.
    const QStringList name{title.id(), QString::number(title.version), title.sha256};
    return account.downloadsFolder() + '/' + name.join(nameSeparator)
           + (title.contentKind == LXContentKindEnum::Pdf ? ".pdf" : ".epub");
}

LXContentKindEnum contentKindOfDownload(const QString& path)
{
    return path.endsWith(".pdf") ? LXContentKindEnum::Pdf : LXContentKindEnum::Epub;
}

QHash<QString, QString> findDownloads(const AccountContext& account)
{
    const QStringList versions = account.store().read([&](sqlite::Database& database) {
        return database.column<QString>("SELECT places_in FROM title_use WHERE account = ?", account.id());
    });
    QHash<QString, QString> paths;
    const QString folder = account.downloadsFolder();
    // Oldest first. Suppose a title has an old file A and a new file B. If A is the one in
    // `places_in`, A is taken and B passed over. If B is, A is taken first, then deleted and
    // replaced by B. If neither is, A stays. Hidden files, such as the incoming ones, are not
    // listed.
    for (const QString& name : QDir(folder).entryList(QDir::Files, QDir::Time | QDir::Reversed)) {
        QString& path = paths[name.section(nameSeparator, 0, 0)];
        const bool isCurrent = versions.contains(name);
        if (isCurrent && !path.isEmpty())
            QFile::remove(path);
        if (isCurrent || path.isEmpty())
            path = folder + '/' + name;
    }
    return paths;
}

void removeDownloads(const AccountContext& account, const QString& titleId, const QString& kept)
{
    const QDir folder(account.downloadsFolder());
    // The separator belongs to the pattern so that title 12 does not match files of title 123.
    // With an empty `kept`, all of the title's files go.
    for (const QString& name : folder.entryList({titleId + nameSeparator + '*'}, QDir::Files)) {
        if (folder.filePath(name) != kept)
            QFile::remove(folder.filePath(name));
    }
}

Task<QString> downloadTitle(std::shared_ptr<AccountContext> account, TitleRecord title,
                            std::function<void(double)> progress, std::stop_token stop)
{
    if (title.sha256.isEmpty())
        throw contentError(PraxionError::NotOnDevice,
                           QCoreApplication::translate("Downloads", "This title has nothing to download."));

    const QString path = downloadPath(*account, title);
    if (QFile::exists(path)) { // an update that was cut short
        progress(1);
        co_return path;
    }

    IncomingFile file(account->downloadsFolder(), title);
    co_await account->fetch(
        {.path = "/api/titles/" + title.id() + "/content", .stop = stop, .sink = [&](QByteArray piece) {
             return receive(&file, std::move(piece), progress);
         }});
    co_await inBackground([&file] { file.verify(); });
    // Checked last, so that a stopped download is dropped even if it arrived whole.
    if (stop.stop_requested())
        throw Cancelled();

    file.publishAs(path);
    co_return path;
}
