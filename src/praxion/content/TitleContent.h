#pragma once

#include "praxion/LXFigureCollection.h"
#include "praxion/LXPageLabelCollection.h"
#include "praxion/LXTableOfContentsCollection.h"

class SearchIndex;

namespace formats {
struct Metadata;
class Publication;
class SectionText;
} // namespace formats

/// Everything that is read from one title's file, each part at most once and only when asked for. Made
/// with `std::make_shared` by the title's `Book`, which replaces it when the file changes or goes.
/// Tasks fail with `PraxionError`.
class TitleContent : public std::enable_shared_from_this<TitleContent>
{
public:
    /// Added to `indexPath`, they name the files of what else is kept between runs.
    static constexpr auto surveySuffix = "-survey";
    static constexpr auto habitsSuffix = "-survey-habits";
    static constexpr auto coverlessSuffix = "-coverless";

    /// Touches no file. The search index is kept at `indexPath` and rebuilt whenever it doesn't fit.
    TitleContent(QString bookId, QString filePath, QString indexPath);
    ~TitleContent();

    const QString& bookId() const { return m_bookId; }
    const QString& filePath() const { return m_filePath; }

    /// Readies the title for a reader: once it ends, labels and chapter titles are at hand, and the
    /// search index is on its way.
    Task<std::shared_ptr<formats::Publication>> open();

    Task<formats::Metadata> getMetadata();
    Task<LXTableOfContentsCollection> loadTableOfContents(QList<LXBookTextRange> ranges = {});
    Task<LXPageLabelCollection> getPageLabels();
    Task<LXFigureCollection> getFigures(QList<LXBookTextRange> ranges = {});
    Task<std::optional<LXImage>> loadCover();
    Task<std::optional<LXImage>> getImage(QString path);
    Task<std::optional<LXImage>> getThumbnail(QString path);
    Task<QByteArray> getImageData(QString path);
    Task<bool> hasText();
    /// A spine item or page as it is read out; empty if it is missing or unreadable.
    Task<std::shared_ptr<const formats::SectionText>> readText(int section);

    /// These three are false or empty until the title has been opened or searched, or its contents or labels
    /// loaded.
    bool containsPageLabels() const;
    QString pageLabel(const LXBookLocation& location) const;
    QString chapterTitle(const LXBookLocation& location) const;
    /// None when `cfi` is no CFI, or is known to lie beyond the title's end.
    std::optional<LXBookLocation> createLocation(const QString& cfi) const;

    /// Builds the search index in the background, unless it is there.
    void prepareSearch();

    /// These block while they read, so they are for worker threads. They throw `PraxionError`.
    /// The file stays open for as long as someone holds the publication.
    std::shared_ptr<formats::Publication> publication();
    std::shared_ptr<const TitleNavigation> navigation();
    QList<formats::Figure> figures();
    SearchIndex& searchIndex();

private:
    struct Parts;

    const QString m_bookId;
    const QString m_filePath;
    const std::unique_ptr<Parts> m_parts;
};
