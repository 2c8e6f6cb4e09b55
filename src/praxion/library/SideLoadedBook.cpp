/*
 * Turns EPUB files from the side-loading folder into titles. `describe` reads a file and builds a
 * record that carries its name and a stamp of its state; `isCurrent` later compares that stamp
 * with the file to tell whether it must be read again. The object finds its file through the name
 * in the record, and so attaches it anew whenever the record changes. Deleting the title tells its
 * owner through a callback.
 */
#include "praxion/library/SideLoadedBook.h"

#include "formats/Publication.h"
#include "praxion/EngineLog.h"
#include "praxion/LXAssetEventsMonitor.h"
#include "praxion/account/AccountContext.h"
#include "praxion/annotations/TitleAnnotations.h"
#include "praxion/content/TitleContent.h"
#include "praxion/store/Files.h"

#include <QDir>
#include <QJsonArray>

namespace {

constexpr int noLimit = -1;

// A copy may keep the modification time of its original, but not the time that its inode changed.
QString stampOf(const QFileInfo& file)
{
    // Size and both times in milliseconds, as in "2048 1000 5000". A change to any of the three
    // gives another stamp.
    return QString("%1 %2 %3")
        .arg(file.size())
        .arg(file.lastModified().toMSecsSinceEpoch())
        .arg(file.metadataChangeTime().toMSecsSinceEpoch());
}

QJsonObject descriptionOf(const formats::Publication& publication, const QFileInfo& file)
{
    const formats::Metadata& metadata = publication.metadata();
    // Only the file's name goes into the record, and `attachFile` joins it to the folder that is
    // configured at that time.
    return {{"id", SideLoadedBook::idOf(file.fileName())},
            {"title", metadata.title.isEmpty() ? formats::titleFromFileName(file) : metadata.title},
            {"authors", QJsonArray::fromStringList(metadata.authors)},
            {"publisher", metadata.publisher},
            {"publicationDate", metadata.date},
            {"isbn", metadata.isbn},
            {"language", metadata.language},
            {"kind", "eBook"},
            {"format", "epub"},
            {"copyLimit", noLimit},
            {"file", file.fileName()},
            {"stamp", stampOf(file)}};
}

} // namespace

SideLoadedBook::SideLoadedBook(std::shared_ptr<AccountContext> account,
                               std::shared_ptr<Highlighters> highlighters, TitleRecord record,
                               TitleStanding standing, std::function<void()> onDeleted)
    : LibraryBook(std::move(account), std::move(highlighters), std::move(record), standing),
      m_onDeleted(std::move(onDeleted))
{
    attachFile();
}

QString SideLoadedBook::idOf(const QString& path)
{
    // Built from the name without its folder or stamp, so a changed file of the same name remains
    // the same title and keeps its stored place.
    return "sideloaded-" + digestName(QFileInfo(path).fileName());
}

QString SideLoadedBook::versionOf(const QFileInfo& file)
{
    return file.fileName() + '/' + stampOf(file);
}

std::optional<TitleRecord> SideLoadedBook::describe(const QFileInfo& file)
{
    try {
        const auto publication = formats::Publication::open(file.filePath());
        // Another format that can be opened gives no record either, but is not logged.
        if (publication->format() == formats::Publication::Format::Epub)
            return TitleRecord::from(descriptionOf(*publication, file));
    } catch (const formats::FormatError& error) {
        qCWarning(engineLog) << "Skipped the side-loaded file" << file.fileName() << "-" << error.what();
    }
    return std::nullopt;
}

bool SideLoadedBook::isCurrent(const QFileInfo& file) const
{
    return record().json["stamp"] == stampOf(file);
}

bool SideLoadedBook::containsPageLabels() const
{
    // Asks the file, since `descriptionOf` records nothing about page labels. False when the file
    // is gone.
    const auto file = content();
    return file && file->containsPageLabels();
}

void SideLoadedBook::deleteFromDevice()
{
    // Leaving the library may be the end of this object.
    const QString deletedId = id();
    // A copy, because the call may destroy this object and with it the member that is being run.
    const auto onDeleted = m_onDeleted;
    if (!deleteFile())
        return;
    onDeleted();
    NotificationCenter::shared().post(LXAssetEventsMonitor::AssetWasRemovedNotification, deletedId);
}

Task<std::optional<LXImage>> SideLoadedBook::loadCover()
{
    const auto file = content();
    co_return file ? co_await file->loadCover() : std::nullopt;
}

void SideLoadedBook::setRecord(TitleRecord record)
{
    LibraryBook::setRecord(std::move(record));
    // Needed even if the name is unchanged: it drops the content of the earlier file, so that the
    // next line anchors in the new one.
    attachFile();
    annotations()->anchorIn(content()); // before it is opened at the last place
}

void SideLoadedBook::attachFile()
{
    const QDir folder(account()->session().appConfig().getSideLoadedBooksFolder());
    setFilePath(folder.filePath(record().json["file"].toString()));
}
