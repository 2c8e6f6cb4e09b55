/*
 * Answers questions about one title by reading its file on worker threads. Each task holds a
 * shared pointer to the content, which therefore outlives its callers for as long as the task
 * runs. The open file is shared through a weak pointer and closes when its last user lets go,
 * while navigation and figures are made once and kept. Labels, chapter titles and the check of
 * locations only peek at the navigation, so they never wait but know nothing until some task has
 * loaded it. Format errors are turned into `PraxionError` on the way out.
 */
#include "praxion/content/TitleContent.h"

#include "formats/Epub.h"
#include "formats/MediaTypes.h"
#include "praxion/PraxionError.h"
#include "praxion/content/TitleNavigation.h"
#include "praxion/search/SearchIndex.h"

#include <QFileInfo>
#include <QThreadPool>

#include <atomic>
#include <mutex>

namespace {

constexpr QSize coverBounds{800, 1200};
constexpr QSize thumbnailBounds{400, 400};

/// A value that the first worker to ask for it makes, while the others wait.
template <class T>
class Lazy
{
public:
    // `make` runs under the lock, so it must not ask the same `Lazy` again. If it throws, nothing
    // is marked as made, and the next caller tries anew.
    template <class F>
    std::shared_ptr<const T> get(F make)
    {
        const std::scoped_lock lock(m_making);
        if (!m_isMade) {
            // Must be set before the flag: `peek` takes no lock and reads the value as soon as the
            // flag is true. After that the value never changes.
            m_value = std::make_shared<const T>(make());
            m_isMade = true;
        }
        return m_value;
    }

    /// Never waits; null until the value has been made.
    std::shared_ptr<const T> peek() const { return m_isMade ? m_value : nullptr; }

private:
    std::mutex m_making;
    std::shared_ptr<const T> m_value;
    std::atomic<bool> m_isMade = false;
};

std::optional<formats::Resource> pictureIn(const formats::Publication& publication, const QString& path)
{
    // Publications of any other format give no picture, which callers treat like a path that isn't
    // there.
    const auto* epub = dynamic_cast<const formats::Epub*>(&publication);
    return epub ? epub->image(path) : std::nullopt;
}

/// Runs `read`, and turns its FormatError into the engine's own.
template <class F>
auto reading(const QString& filePath, F read)
try {
    return read();
} catch (const formats::FormatError& error) {
    // Looked up only after the failure, to tell a damaged file from one that is gone.
    const auto code = QFileInfo::exists(filePath) ? PraxionError::Unreadable : PraxionError::NotOnDevice;
    throw PraxionError::taskFailed(LXTaskErrorDomainEnum::Content, code, error.message());
}

std::shared_ptr<formats::Publication> openFile(const QString& filePath, const QString& cachePath = {})
{
    return reading(filePath, [&] { return formats::Publication::open(filePath, cachePath); });
}

} // namespace

// Guarded in different ways: `opening` protects `publication`, and each `Lazy` has its own lock.
// Making the navigation takes `opening` while its own lock is held, so `publication()` must never
// ask for the navigation in turn.
struct TitleContent::Parts
{
    SearchIndex index;
    const QString indexPath;
    std::mutex opening;
    // Weak, so that the content by itself doesn't keep the file open.
    std::weak_ptr<formats::Publication> publication;
    Lazy<TitleNavigation> navigation;
    Lazy<QList<formats::Figure>> figures;
};

// The index's opener holds a bare `this`. That works because the index is part of `m_parts`, which
// is declared last: it is made after `m_filePath` and destroyed before it.
TitleContent::TitleContent(QString bookId, QString filePath, QString indexPath)
    : m_bookId(std::move(bookId)), m_filePath(std::move(filePath)),
      // The index opens the file for itself, so that no page waits to be drawn while another is indexed.
      m_parts(
          new Parts{SearchIndex(indexPath, m_filePath,
                                [this, indexPath] { return openFile(m_filePath, indexPath + surveySuffix); }),
                    indexPath})
{}

// Defined here, where `Parts` is complete, as its `unique_ptr` needs that to delete it.
TitleContent::~TitleContent() = default;

Task<std::shared_ptr<formats::Publication>> TitleContent::open()
{
    return inBackground([self = shared_from_this()] {
        // Held through the next steps, so that `navigation()` finds the file open instead of
        // opening it a second time.
        auto publication = self->publication();
        self->navigation();
        // Only queues the work, so the reader doesn't wait for the index.
        self->prepareSearch();
        return publication;
    });
}

Task<formats::Metadata> TitleContent::getMetadata()
{
    return inBackground([self = shared_from_this()] {
        const auto publication = self->publication();
        formats::Metadata metadata = publication->metadata();
        // The date is read apart from the other metadata and can fail by itself, hence its own
        // wrapper.
        metadata.date = reading(self->filePath(), [&] { return publication->readDate(); });
        return metadata;
    });
}

Task<LXTableOfContentsCollection> TitleContent::loadTableOfContents(QList<LXBookTextRange> ranges)
{
    // `ranges` is copied into the task, which may run after the caller has returned.
    return inBackground([self = shared_from_this(), ranges] {
        return LXTableOfContentsCollection(self->navigation(), ranges);
    });
}

Task<LXPageLabelCollection> TitleContent::getPageLabels()
{
    return inBackground([self = shared_from_this()] { return LXPageLabelCollection(self->navigation()); });
}

Task<LXFigureCollection> TitleContent::getFigures(QList<LXBookTextRange> ranges)
{
    return inBackground([self = shared_from_this(), ranges] {
        // The full list is made once for the title; each call only filters it by its own ranges.
        return LXFigureCollection(self, self->figures(), [&](const formats::Figure& figure) {
            return isInRanges(LXBookLocation(self->bookId(), figure.location), ranges);
        });
    });
}

Task<bool> TitleContent::hasText()
{
    return inBackground([self = shared_from_this()] { return self->searchIndex().hasText(); });
}

Task<std::optional<LXImage>> TitleContent::loadCover()
{
    return inBackground([self = shared_from_this()]() -> std::optional<LXImage> {
        // A harmful cover costs a decoder, and would at every start.
        QFile mark(self->m_parts->indexPath + coverlessSuffix);
        const QFileInfo file(self->filePath());
        // The mark counts only while it is newer than the file's last change of status, so a
        // replaced file gets another try even if it brought an old modification time along. If the
        // file is missing, the mark is passed over and the read below reports the error.
        if (mark.exists() && QFileInfo(mark).lastModified() > file.metadataChangeTime() && file.exists())
            return std::nullopt;
        const QImage cover =
            reading(self->filePath(), [&] { return self->publication()->readCover(coverBounds); });
        // Reached only when the read ended without an error; one that throws leaves no mark, so
        // the cover is tried again next time.
        if (cover.isNull())
            mark.open(QFile::WriteOnly);
        return LXImage::fromImage(cover);
    });
}

Task<std::optional<LXImage>> TitleContent::getImage(QString path)
{
    return inBackground([self = shared_from_this(), path]() -> std::optional<LXImage> {
        const auto picture = pictureIn(*self->publication(), path);
        // Vector pictures go their own way, as they have no pixels to decode.
        if (picture && picture->mediaType == formats::MediaTypes::svg)
            return LXImage::fromSvg(picture->data);
        return picture ? LXImage::fromData(picture->data) : std::nullopt;
    });
}

Task<std::optional<LXImage>> TitleContent::getThumbnail(QString path)
{
    return inBackground([self = shared_from_this(), path] {
        const auto picture = pictureIn(*self->publication(), path);
        return picture ? LXImage::fromData(picture->data, thumbnailBounds) : std::nullopt;
    });
}

Task<QByteArray> TitleContent::getImageData(QString path)
{
    return inBackground([self = shared_from_this(), path] {
        const auto picture = pictureIn(*self->publication(), path);
        // A missing picture gives empty data, not an error.
        return picture ? picture->data : QByteArray();
    });
}

Task<std::shared_ptr<const formats::SectionText>> TitleContent::readText(int section)
{
    return inBackground([self = shared_from_this(), section] {
        const auto publication = self->publication();
        return std::make_shared<const formats::SectionText>(
            reading(self->filePath(), [&] { return publication->readText(section); }));
    });
}

bool TitleContent::containsPageLabels() const
{
    // The copy of the pointer keeps the navigation alive while it is used.
    const auto navigation = m_parts->navigation.peek();
    return navigation && navigation->hasOwnPageLabels();
}

QString TitleContent::pageLabel(const LXBookLocation& location) const
{
    const auto navigation = m_parts->navigation.peek();
    return navigation ? navigation->pageLabel(location) : QString();
}

QString TitleContent::chapterTitle(const LXBookLocation& location) const
{
    const auto navigation = m_parts->navigation.peek();
    return navigation ? navigation->chapterTitle(location) : QString();
}

std::optional<LXBookLocation> TitleContent::createLocation(const QString& cfi) const
{
    const LXBookLocation location(m_bookId, cfi);
    const auto navigation = m_parts->navigation.peek();
    // With 12 sections, spine indices 0 to 11 pass and 12 is refused. Before the navigation is
    // loaded, the end is unknown and any CFI passes.
    if (location.isEmpty() || (navigation && location.cfi().spineIndex() >= navigation->sectionCount()))
        return {};
    return location;
}

/// Side by side, since a long PDF takes seconds for each.
void TitleContent::prepareSearch()
{
    // Wraps a step for the thread pools. The weak pointer lets a title go while its work is still
    // queued, and the step then does nothing; once running, it holds the title until it ends.
    const auto preparing = [weak = weak_from_this()](auto prepare) {
        return [weak, prepare] {
            try {
                if (const auto self = weak.lock())
                    prepare(*self);
            } catch (const PraxionError&) {
                // Whoever needs it will try again, and be told.
            }
        };
    };
    // Cheap if the navigation is there already, as it is when `open` calls this.
    workers().start(preparing([](TitleContent& self) { self.navigation(); }));
    spareWorker().start(preparing([](TitleContent& self) { self.searchIndex().prepare(); }));
}

std::shared_ptr<formats::Publication> TitleContent::publication()
{
    // Held during the opening as well, so that two workers who find the file closed don't both
    // open it.
    const std::scoped_lock lock(m_parts->opening);
    auto publication = m_parts->publication.lock();
    // The strong pointer is assigned first and the weak one from it; with a weak one alone the
    // file would close again at once. If opening throws, both stay empty and the next call tries
    // again.
    if (!publication)
        m_parts->publication = publication = openFile(m_filePath, m_parts->indexPath + surveySuffix);
    return publication;
}

std::shared_ptr<const TitleNavigation> TitleContent::navigation()
{
    return m_parts->navigation.get([this] {
        // Keeps the file open until the navigation has been read.
        const auto file = publication();
        return TitleNavigation(m_bookId, file->sectionCount(),
                               reading(m_filePath, [&] { return file->readNavigation(); }));
    });
}

SearchIndex& TitleContent::searchIndex()
{
    return m_parts->index;
}

QList<formats::Figure> TitleContent::figures()
{
    // Copies the list, which Qt shares until someone changes it.
    return *m_parts->figures.get([this] { return searchIndex().figures(); });
}
