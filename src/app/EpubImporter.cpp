/*
 * Copies EPUB files that are opened, or picked in a panel, into the library's folder.
 * handleFileURLs keeps files in m_pending while nobody is signed in and otherwise in m_queued,
 * which a single job empties batch by batch. In a batch, files that are no EPUBs are sorted out,
 * overwrite questions are settled, and the rest is copied; after a scan of the library, one signal
 * reports the outcome. Checks and copies run in the background, and signing out cancels the job.
 */
#include "app/EpubImporter.h"

#include "clients/LibraryServiceClient.h"
#include "core/Log.h"
#include "formats/Publication.h"
#include "platform/JobPart.h"
#include "platform/SaveFile.h"
#include "praxion/Book.h"
#include "ui/sheets/Interruption.h"
#include "ui/sheets/Question.h"

#include <QFileDialog>
#include <QStandardPaths>

namespace {

constexpr qint64 copyChunkSize = 1 << 20;

/// The desktop's own panel may tell capitals from small letters.
constexpr QLatin1String epubPattern("*.[Ee][Pp][Uu][Bb]");

/// For the log, which should not give away the user's account name.
QString anonymous(QString path)
{
    // Takes whole messages as well as paths, since each occurrence is replaced. With the home
    // folder /home/me, "/home/me/a.epub to /home/me/Books" becomes "/home/USER/a.epub to
    // /home/USER/Books".
    return path.replace(QDir::homePath() + '/', "/home/USER/");
}

/// False for a file that cannot be read at all: its copy fails, and is reported as such.
bool holdsNoEpub(const QString& path)
{
    if (const QFileInfo file(path); !file.isFile() || !file.isReadable())
        return false;
    try {
        return formats::Publication::open(path)->format() != formats::Publication::Format::Epub;
    } catch (const formats::FormatError&) {
        return true;
    }
}

/// Replaces `destination` only once the copy is whole. Returns what went wrong, if anything.
std::optional<QString> copyFile(const QString& source, const QString& destination)
{
    if (!QFileInfo(source).isFile())
        return "not a file";
    // A file opened from the library's own folder is already in place and counts as copied. A
    // missing destination has an empty canonical path, which cannot equal that of the source, just
    // found to be a file.
    if (QFileInfo(source).canonicalFilePath() == QFileInfo(destination).canonicalFilePath())
        return std::nullopt;

    QFile original(source);
    if (!original.open(QIODevice::ReadOnly))
        return original.errorString();
    SaveFile copy(destination);
    if (!copy.open(QIODevice::WriteOnly))
        return copy.errorString();
    while (!original.atEnd()) {
        const QByteArray chunk = original.read(copyChunkSize);
        // An empty read before the end is an error; without this return the loop might never end.
        if (chunk.isEmpty())
            return original.errorString();
        if (copy.write(chunk) != chunk.size())
            return copy.errorString();
    }
    return copy.commit() ? std::nullopt : std::optional(copy.errorString());
}

} // namespace

EpubImporter::EpubImporter(const QString& folder, QWidget* libraryView)
    : m_folder(folder), m_libraryView(libraryView)
{}

void EpubImporter::setSignedIn(bool signedIn)
{
    m_isSignedIn = signedIn;
    if (signedIn)
        return;
    // m_pending is kept: its files were offered while nobody was signed in, and they wait for
    // openPendingUrls.
    m_import.cancel();
    m_queued.clear();
    m_questionOwner.reset();
}

void EpubImporter::handleFileURLs(const QList<QUrl>& urls)
{
    if (!m_isSignedIn) {
        m_pending << urls;
        return;
    }
    // cleanPath drops a slash at the end, so /books/x.epub/ still yields the name x.epub and not
    // an empty one.
    for (const QUrl& url : urls)
        m_queued << QFileInfo(QDir::cleanPath(url.toLocalFile()));
    // A job that is running takes up the new files itself after its present batch.
    if (!m_import.isRunning())
        m_import = importQueued();
}

void EpubImporter::openPendingUrls()
{
    if (m_pending.isEmpty())
        return;
    logMessage("openPendingUrls " + anonymous(QUrl::toStringList(m_pending).join(", ")));
    // The list is emptied first, because handleFileURLs puts the files back into it if nobody is
    // signed in yet.
    handleFileURLs(std::exchange(m_pending, {}));
}

void EpubImporter::showOpenPanel()
{
    if (!m_openPanel) {
        m_openPanel =
            new QFileDialog(m_libraryView->window(), tr("Import book"),
                            QStandardPaths::writableLocation(QStandardPaths::HomeLocation),
                            tr("EPUB books") + " (" + epubPattern + ");;" + tr("All files") + " (*)");
        m_openPanel->setOption(QFileDialog::HideNameFilterDetails);
        m_openPanel->setAttribute(Qt::WA_DeleteOnClose);
        m_openPanel->setFileMode(QFileDialog::ExistingFiles);
        // Not urlsSelected, which only the desktop's own panels emit.
        connect(m_openPanel, &QDialog::accepted, this, [this, panel = m_openPanel.data()] {
            logMessage("_open");
            // Read now, because the panel deletes itself on closing and may be gone when the
            // callback runs.
            const QList<QUrl> urls = panel->selectedUrls();
            callSoon(this, [=, this] { handleFileURLs(urls); }); // once the panel has gone
        });
    }
    m_openPanel->show();
    m_openPanel->activateWindow();
}

Job<> EpubImporter::reportFailure()
{
    co_await sheetsToEnd(this, m_libraryView);
    presentError(m_libraryView, tr("Import book"), tr("Book could not be imported"));
}

Job<> EpubImporter::importQueued()
{
    while (!m_queued.isEmpty())
        co_await JobPart{import(std::exchange(m_queued, {}))}.job;
}

Job<> EpubImporter::import(QFileInfoList offered)
{
    emit willImport();

    // Sorted out first, so that no title is replaced by a file that is of no use.
    QFileInfoList files;
    QStringList unreadable;
    for (const QFileInfo& file : offered) {
        if (co_await inBackground(std::bind_front(holdsNoEpub, file.filePath())))
            unreadable << file.fileName();
        else
            files << file;
    }

    if (!m_folder.mkpath(".")) {
        logMessage("failed to createDirectory - " + anonymous(m_folder.path()));
        // Not awaited, so a sheet that is still open does not hold up the next batch.
        reportFailure();
        co_return;
    }

    logMessage("handleFileURLs - copying files");
    for (const QFileInfo& file : files)
        logMessage(anonymous("addSideLoadedBooks " + file.filePath() + " to " + m_folder.path()));

    QStringList newFiles;
    QStringList failed;
    // The overwrite questions are all settled before the first copy starts.
    for (const QFileInfo& file : co_await JobPart{chooseFilesToCopy(files)}.job) {
        // Announced while the old file is still in place, so it is also sent if the copy then
        // fails.
        if (const BookPtr book = dependency<LibraryServiceClient>().getBook(file.fileName()))
            emit willReplace(*book);
        const auto error = co_await inBackground(
            std::bind_front(copyFile, file.filePath(), m_folder.filePath(file.fileName())));
        if (error) {
            logMessage(anonymous("copy threw - " + *error + " copying " + file.filePath() + " to "
                                 + m_folder.path()));
        }
        (error ? failed : newFiles) << file.fileName();
    }
    // /a/x.epub and /b/x.epub can both be copied if the user agrees, the second over the first;
    // x.epub is then listed once.
    newFiles.removeDuplicates();

    // Awaited, so that the signal goes out only when the scan is over.
    co_await dependency<LibraryServiceClient>().scanForSideLoadedBooks();
    logMessage("handleFileURLs - calling postSideLoading");
    emit imported(newFiles, failed, unreadable);
}

/// The new files, then those that the user lets take the place of another.
Job<QFileInfoList> EpubImporter::chooseFilesToCopy(QFileInfoList files)
{
    QFileInfoList chosen;
    QFileInfoList clashing;
    for (const QFileInfo& file : files) {
        const QString name = file.fileName();
        // A name also counts as taken if an earlier file of this batch has it, which the folder
        // cannot show yet as nothing has been copied.
        const bool isTaken = QFileInfo(m_folder.filePath(name)).isFile()
                             || std::ranges::find(chosen, name, &QFileInfo::fileName) != chosen.end();
        (isTaken ? clashing : chosen) << file;
    }

    for (const QFileInfo& file : clashing) {
        // A file that is opened from the desktop must not end what the student is filling in here.
        co_await sheetsToEnd(this, m_libraryView);
        const bool overwrite = co_await askForOverwrite(file.fileName());
        logMessage((overwrite ? "path exists, deleting " : "choose to not delete ")
                   + anonymous(m_folder.filePath(file.fileName())));
        if (overwrite)
            chosen << file;
        co_await nextTurn();
    }
    co_return chosen;
}

Job<bool> EpubImporter::askForOverwrite(QString name)
{
    const Deferred<bool> answer;
    // Each question gets an owner of its own in place of the last one, and setSignedIn destroys it
    // on signing out. The callbacks hold copies of answer, since they can run after this method
    // has returned.
    m_questionOwner = std::make_unique<QObject>();
    askQuestion(m_libraryView,
                {.title = tr("Import book"),
                 .question = tr("File %1 already exists, do you want to overwrite it?").arg(name),
                 .trueChoice = tr("Yes"),
                 .trueTooltip = tr("Yes, remove the book and load this one"),
                 .falseChoice = tr("No"),
                 .falseToolTip = tr("No, cancel loading this book"),
                 .owner = m_questionOwner.get(),
                 .okMethod = [answer] { answer.resolve(true); },
                 .cancelMethod = [answer] { answer.resolve(false); }});
    return answer.job();
}
