/*
 * Answers questions about a title from `metadata()`, `content()` and `annotations()`, each of
 * which may be absent. A method fetches the one it needs and passes the work on to it. Without it
 * the answer is empty or false, except that `hasText` then says yes and `createLocation` builds a
 * location by itself. Downloads, version checks, covers and printing have only fixed answers here,
 * which need none of the three.
 */
#include "praxion/Book.h"

#include "formats/Metadata.h"
#include "formats/SectionText.h"
#include "praxion/LXLink.h"
#include "praxion/PraxionError.h"
#include "praxion/annotations/TitleAnnotations.h"
#include "praxion/content/TitleContent.h"
#include "praxion/search/Search.h"

#include <QCoreApplication>

namespace {

PraxionError notPrintable()
{
    return PraxionError::debug(QCoreApplication::translate("Book", "This title cannot be printed."));
}

} // namespace

QString Book::title() const
{
    const MetadataPtr known = metadata();
    return known ? known->getTitle() : QString();
}

QString Book::titleNoEdition() const
{
    const MetadataPtr known = metadata();
    return known ? known->getTitleNoEdition() : QString();
}

QString Book::kind() const
{
    if (contentKind() == LXContentKindEnum::Pdf)
        return "PDF";
    return contentKind() == LXContentKindEnum::Epub ? "EPUB" : "";
}

QString Book::linkTo(const LXBookLocation&, const QString&) const
{
    return {};
}

Task<> Book::download(ProgressHandler, std::stop_token)
{
    // Makes a task that has nothing to do and reports no progress.
    co_return;
}

Task<bool> Book::versionCheck()
{
    co_return false;
}

Task<std::optional<LXImage>> Book::loadCover()
{
    co_return std::nullopt;
}

Task<std::optional<LXTableOfContentsCollection>>
Book::loadTableOfContents(QList<LXBookTextRange> ranges) const
{
    if (const auto file = content())
        co_return co_await file->loadTableOfContents(ranges);
    co_return std::nullopt;
}

Task<std::optional<LXPageLabelCollection>> Book::getPageLabels() const
{
    if (const auto file = content())
        co_return co_await file->getPageLabels();
    co_return std::nullopt;
}

Task<std::optional<formats::Metadata>> Book::getFileMetadata() const
{
    if (const auto file = content())
        co_return co_await file->getMetadata();
    co_return std::nullopt;
}

Task<std::optional<LXFigureCollection>> Book::getFigures(QList<LXBookTextRange> ranges) const
{
    if (const auto file = content())
        co_return co_await file->getFigures(ranges);
    co_return std::nullopt;
}

Task<bool> Book::containsFigures() const
{
    // No collection, as for a title without content, counts the same as an empty one.
    const auto figures = co_await getFigures();
    co_return figures && !figures->tokens().isEmpty();
}

// Doubt counts as text: the answer is true without content, and also if reading it throws a
// `PraxionError`. Only the content itself can say no.
Task<bool> Book::hasText() const
{
    try {
        if (const auto file = content())
            co_return co_await file->hasText();
    } catch (const PraxionError&) {
        // whoever needs the text reports that
    }
    co_return true;
}

Task<std::optional<LXImage>> Book::getImage(QString path) const
{
    if (const auto file = content())
        co_return co_await file->getImage(path);
    co_return std::nullopt;
}

Task<std::optional<LXImage>> Book::getThumbnail(QString path) const
{
    if (const auto file = content())
        co_return co_await file->getThumbnail(path);
    co_return std::nullopt;
}

Task<QByteArray> Book::getImageData(QString path) const
{
    if (const auto file = content())
        co_return co_await file->getImageData(path);
    co_return QByteArray();
}

Task<QString> Book::getWordsAt(LXBookLocation location) const
{
    constexpr int length = 70;
    const auto file = content();
    if (!file)
        co_return {};
    const auto section = co_await file->readText(location.cfi().spineIndex());
    const int start = section->offsetOf(location.cfi());
    // Takes 71 characters, one more than may be shown, to learn whether the text goes on.
    // `simplified` then turns line breaks and runs of spaces into single spaces, so the result can
    // be shorter than what was taken.
    const QString words = section->text().mid(start, length + 1).simplified();
    // At 71 characters the last word may be cut off, so it is dropped: the fields 0 to -2 are all
    // but the last. The ellipsis takes its place.
    co_return words.size() <= length ? words : words.section(u' ', 0, -2) + u'…';
}

Task<std::optional<LXBookSearchResults>> Book::search(QString term, LXSearchOptionEnum option,
                                                      std::stop_token stop) const
{
    const auto file = content();
    if (!file)
        co_return std::nullopt;
    // Only this option hands over the reader's highlights and bookmarks. For the others both
    // collections are empty, which leaves the search nothing but the title's content.
    if (option == LXSearchOptionEnum::Everything)
        co_return co_await searchTitle(file, term, highlights(), userBookmarks(), stop);
    co_return co_await searchTitle(file, term, {}, {}, stop);
}

QString Book::pageLabel(const std::optional<LXBookLocation>& location) const
{
    const auto file = content();
    // Without a location there is nothing to look up, so the label is empty even if the content is
    // there.
    return file && location ? file->pageLabel(*location) : QString();
}

QString Book::chapterTitle(const std::optional<LXBookLocation>& location) const
{
    const auto file = content();
    return file && location ? file->chapterTitle(*location) : QString();
}

std::optional<LXBookLocation> Book::createLocation(const QString& cfi) const
{
    if (const auto file = content())
        return file->createLocation(cfi);
    // With no content to ask, the CFI is taken as it stands, and only a location that comes out
    // empty is turned down.
    const LXBookLocation location(id(), cfi);
    return location.isEmpty() ? std::nullopt : std::optional(location);
}

std::optional<LXBookLocation> Book::resolve(const LXLink& link) const
{
    // A CFI means something only within its own title, so a link to another one gives no location,
    // whatever its target.
    return link.getBookIdentifier() == id() ? createLocation(link.target().cfi) : std::nullopt;
}

Stream<LXHighlightCollection> Book::observeHighlights(QList<LXBookTextRange> ranges) const
{
    const auto kept = annotations();
    // Without annotations the stream still carries one empty collection, so an observer needn't
    // treat such a title differently.
    return kept ? kept->observeHighlights(std::move(ranges)) : Stream<LXHighlightCollection>::just({});
}

Stream<LXBookmarkCollection> Book::observeUserBookmarks(QList<LXBookTextRange> ranges) const
{
    const auto kept = annotations();
    return kept ? kept->observeBookmarks(std::move(ranges)) : Stream<LXBookmarkCollection>::just({});
}

LXHighlightCollection Book::highlights() const
{
    const auto kept = annotations();
    return kept ? kept->highlights() : LXHighlightCollection();
}

LXBookmarkCollection Book::userBookmarks() const
{
    const auto kept = annotations();
    return kept ? kept->bookmarks() : LXBookmarkCollection();
}

std::optional<LXHighlightToken> Book::createHighlight(const LXBookTextRange& range,
                                                      const QString& selectionText, bool awaitsNote) const
{
    const auto kept = annotations();
    // No token means that no highlight was made, be it that the title keeps no annotations or that
    // `addHighlight` gave none.
    return kept ? kept->addHighlight(range, selectionText, awaitsNote) : std::nullopt;
}

bool Book::addUserBookmark(const LXBookLocation& location) const
{
    const auto kept = annotations();
    // False also if the title has nowhere to keep a bookmark.
    return kept && kept->addBookmark(location);
}

Task<PrintAllowance> Book::getPrintAllowance() const
{
    co_return PrintAllowance();
}

Task<PrintAllowance> Book::chargePrintJob(PrintJob) const
{
    throw notPrintable();
    // Never reached, but `co_return` is what makes this a coroutine. The error is therefore kept
    // in the task and comes out where that is awaited, not at the call.
    co_return PrintAllowance();
}

Task<PrintAllowance> Book::refundPrintJob(qint64) const
{
    // As `chargePrintJob` takes nothing here, there is nothing to give back, and the allowance is
    // returned as it is.
    return getPrintAllowance();
}
