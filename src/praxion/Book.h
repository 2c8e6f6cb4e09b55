#pragma once

#include "platform/Stream.h"
#include "platform/Task.h"
#include "praxion/LXBookMetadata.h"
#include "praxion/LXBookSearchResults.h"
#include "praxion/LXImage.h"
#include "praxion/LXPageLabelCollection.h"
#include "praxion/LXTableOfContentsCollection.h"
#include "praxion/PraxionEnums.h"
#include "praxion/PrintAllowance.h"
#include "praxion/ProgressEvent.h"

#include <stop_token>

class LXLink;
class TitleAnnotations;
class TitleContent;

namespace formats {
struct Metadata;
}

/// A title in the library, shared by all who show it. Its tasks fail with `PraxionError`.
///
/// A mock need only give `id` and `metadata`: as it stands here, a title is not on the device, has
/// no content and keeps no annotations. In every call, an empty list of ranges is the whole title.
class Book
{
public:
    virtual ~Book() = default;

    /// Stable across runs, and safe in a URL or an entity name.
    virtual QString id() const = 0;

    /// Never null for a title of the library.
    virtual MetadataPtr metadata() const = 0;

    QString title() const;
    QString titleNoEdition() const;
    virtual LXContentKindEnum contentKind() const { return LXContentKindEnum::Undetermined; }

    /// "PDF" or "EPUB"; empty for a title with nothing to read.
    QString kind() const;

    virtual bool isSideLoaded() const { return false; }
    virtual bool containsPageLabels() const { return false; }

    /// The link that opens the title; empty for a side-loaded one.
    virtual QString urlString() const { return {}; }

    /// The link that opens the title at a place.
    virtual QString linkTo(const LXBookLocation& location, const QString& pageLabel = {}) const;

    // On the device

    virtual bool isDownloaded() const { return false; }

    /// Brings a title that is not on the device, or the newer version that `versionCheck` has found: the old
    /// copy stays until that is whole. A stopped download ends normally, with nothing changed. A second call
    /// joins the first.
    virtual Task<> download(ProgressHandler progress = {}, std::stop_token stop = {});

    /// Keeps the annotations. A side-loaded title leaves the library.
    virtual void deleteFromDevice() {}

    /// Whether the service has a newer version than the one on the device.
    virtual Task<bool> versionCheck();

    /// None for a title without a cover; a failure is worth trying again.
    virtual Task<std::optional<LXImage>> loadCover();

    // Content: none, or empty, while the title is not on the device

    /// For the reader view. Null while the title is not on the device.
    virtual std::shared_ptr<TitleContent> content() const { return nullptr; }

    /// What the file says of itself, where `metadata` is what the publisher's service says.
    Task<std::optional<formats::Metadata>> getFileMetadata() const;
    Task<std::optional<LXTableOfContentsCollection>>
    loadTableOfContents(QList<LXBookTextRange> ranges = {}) const;
    Task<std::optional<LXPageLabelCollection>> getPageLabels() const;
    Task<std::optional<LXFigureCollection>> getFigures(QList<LXBookTextRange> ranges = {}) const;
    Task<bool> containsFigures() const;
    /// False only for a title whose pages are known to hold no words. Waits for the search index.
    Task<bool> hasText() const;
    Task<std::optional<LXImage>> getImage(QString path) const;
    Task<std::optional<LXImage>> getThumbnail(QString path) const;
    /// The picture undecoded, for a caller that has the decoder draw it; empty if there is none.
    Task<QByteArray> getImageData(QString path) const;
    /// The words with which the text goes on there, about a line of them.
    Task<QString> getWordsAt(LXBookLocation location) const;
    Task<std::optional<LXBookSearchResults>> search(QString term, LXSearchOptionEnum option,
                                                    std::stop_token stop = {}) const;

    /// These two are empty until the title has been opened or searched, or its contents or labels loaded.
    virtual QString pageLabel(const std::optional<LXBookLocation>& location) const;
    virtual QString chapterTitle(const std::optional<LXBookLocation>& location) const;

    std::optional<LXBookLocation> createLocation(const QString& cfi) const;

    /// None for a link to another title, or to no place in particular.
    std::optional<LXBookLocation> resolve(const LXLink& link) const;

    // Annotations. A write that cannot be stored goes to `Session::storeFailures`.

    /// Both send the collection at once and after each change.
    virtual Stream<LXHighlightCollection> observeHighlights(QList<LXBookTextRange> ranges = {}) const;
    virtual Stream<LXBookmarkCollection> observeUserBookmarks(QList<LXBookTextRange> ranges = {}) const;

    LXHighlightCollection highlights() const;
    LXBookmarkCollection userBookmarks() const;

    /// Made with the active highlighter, and published before this returns. If there is no room to store it,
    /// one that `awaitsNote` stays in memory until its note can be stored with it.
    std::optional<LXHighlightToken> createHighlight(const LXBookTextRange& range,
                                                    const QString& selectionText,
                                                    bool awaitsNote = false) const;

    /// True also when the place was bookmarked already.
    bool addUserBookmark(const LXBookLocation& location) const;

    // Activity

    enum class Opening {
        Chosen,  ///< Puts the title first in recent activity.
        Resumed, ///< As the last run left it, which is no activity.
    };
    virtual void markOpened(Opening = Opening::Chosen) {}

    /// The student reads on in an open title, which puts it first too.
    virtual void markRead() {}
    virtual std::optional<LXBookLocation> lastLocation() const { return std::nullopt; }
    /// Which part of a page that is wider than the view was in its middle, from 0 to 1.
    virtual double lastMiddle() const { return 0.5; }
    virtual void setLastLocation(const LXBookLocation&, double /*middle*/ = 0.5) {}

    // Printing, which needs the service

    virtual Task<PrintAllowance> getPrintAllowance() const;

    /// Charges a job before it is printed, and throws the reason if it is over the allowance. The
    /// job comes back first in the history.
    virtual Task<PrintAllowance> chargePrintJob(PrintJob job) const;

    /// Gives back a job that failed or was cancelled.
    virtual Task<PrintAllowance> refundPrintJob(qint64 jobId) const;

protected:
    virtual std::shared_ptr<TitleAnnotations> annotations() const { return nullptr; }
};

using BookPtr = std::shared_ptr<Book>;
