#include "formats/Epub.h"

#include "formats/Chapter.h"
#include "formats/Css.h"
#include "formats/Decoder.h"
#include "formats/DrawingPath.h"
#include "formats/Images.h"
#include "formats/MediaTypes.h"
#include "formats/epub/Archive.h"
#include "formats/epub/NavigationResolver.h"
#include "formats/epub/Obfuscation.h"
#include "formats/markup/Display.h"
#include "formats/markup/Xml.h"

#include <QUrl>

namespace formats {
namespace {

constexpr quint64 megabyte = 1 << 20;
constexpr quint64 largestDocument = 32 * megabyte;
constexpr quint64 largestPicture = 64 * megabyte;
constexpr quint64 largestRecording = 512 * megabyte;
constexpr quint64 mostTextInAll = 256 * megabyte;

// Whatever is neither played nor a bitmap, unknown types included, gets the limit of a document.
quint64 sizeLimitFor(const QString& type)
{
    if (type.startsWith(u"audio/") || type.startsWith(u"video/"))
        return largestRecording;
    return MediaTypes::isBitmap(type) ? largestPicture : largestDocument;
}

// Prefers what the container declares, where either the right type or the right extension will do,
// and otherwise takes the first package file in the archive. If that fails too, the path is empty
// and the constructor reports a damaged file.
QString findPackagePath(const Archive& archive)
{
    pugi::xml_document container;
    xml::parse(archive.read("META-INF/container.xml", megabyte).value_or(""), xml::Repair::AsXml, container);
    for (const xml::Node rootFile : xml::descendants(container, "rootfile")) {
        const QString type = xml::attribute(rootFile, "media-type");
        const QString path =
            archive.find(Href::resolve({}, xml::attribute(rootFile, "full-path")).value_or(Href()).path);
        if (!path.isEmpty() && (type == u"application/oebps-package+xml" || path.endsWith(u".opf")))
            return path;
    }
    for (const QString& path : archive.paths()) {
        // macOS adds a folder of that name with companion files, which can bear the same extension
        // as the real ones.
        if (path.endsWith(u".opf", Qt::CaseInsensitive) && !path.startsWith(u"__MACOSX/"))
            return path;
    }
    return {};
}

/// A browser would show any other XML as a document, scripts and all.
bool isOtherXml(const QString& type)
{
    return !MediaTypes::isMarkup(type) && (type.endsWith(u"xml") || type.endsWith(u"xsl"));
}

// The page is given the picture's own path, so the bare file name, percent-encoded, is enough to
// lead to it.
QByteArray pageShowing(const QString& imagePath)
{
    return R"(<html><head><title/></head><body style="margin:0"><img alt="" src=")"
           + QUrl::toPercentEncoding(imagePath.section(u'/', -1))
           + R"(" style="display:block;width:100%;height:100vh;object-fit:contain"/></body></html>)";
}

/// What `read` gives, or `nothing` if the file is at fault.
template <typename Result>
Result ifReadable(Result nothing, const auto& read)
try {
    return read();
} catch (const DecoderUnavailable&) {
    // DecoderUnavailable is a FormatError too, so it has to be caught first. Otherwise a busy
    // computer would make a chapter look empty.
    throw;
} catch (const FormatError&) {
    return nothing;
}

} // namespace

Epub::Epub(const QString& filePath) : m_archive(std::make_unique<Archive>(filePath))
{
    const QString packagePath = findPackagePath(*m_archive);
    const auto packageXml = m_archive->read(packagePath, largestDocument);
    if (!packageXml)
        throw FormatError(tr("The file is damaged, or is neither an EPUB nor a PDF."));
    m_package = Package::parse(*packageXml, packagePath);
    if (const auto encryption = m_archive->read("META-INF/encryption.xml", largestDocument))
        m_encryptionMethods = parseEncryptionMethods(*encryption);

    checkSpine();
    // Runs backwards so that the first of several items with one path is written last and stays:
    // with the same file at 2 and 7, the table says 2. The path is entered as the package writes
    // it and as the archive does.
    for (int index = sectionCount() - 1; index >= 0; --index) {
        const QString& path = m_package.spine[index].path;
        m_spineIndexes.insert(path, index);
        m_spineIndexes.insert(m_archive->find(path), index);
    }
    // Links name the document that a picture falls back on, since they may not lead to the picture itself.
    for (int index = 0; index < sectionCount(); ++index) {
        const QString fallback = m_package.manifest.value(m_package.spine[index].path).fallbackPath;
        // A document with a place of its own in the spine keeps it.
        if (!m_spineIndexes.contains(fallback))
            m_spineIndexes.insert(fallback, index);
    }
    // Items without a fallback or without a file have entered an empty path, which must not lead
    // to a chapter.
    m_spineIndexes.remove({});
}

Epub::~Epub() = default;

void Epub::checkSpine() const
{
    quint64 textSize = 0;
    bool hasReadableItem = false;
    for (const SpineItem& item : m_package.spine) {
        // Called without data, this just asks whether the method is one that can be undone. Only
        // spine items are tested, so an unreadable font doesn't bar the title.
        if (m_encryptionMethods.contains(item.path) && !deobfuscate({}, m_encryptionMethods[item.path], {}))
            throw FormatError(tr("The title is copy-protected, and can't be read here."));
        const quint64 size = m_archive->sizeOf(item.path);
        hasReadableItem |= size > 0;
        // Documents above their own limit are left out of the sum, because read won't load them.
        if (!MediaTypes::isBitmap(item.mediaType) && size <= largestDocument)
            textSize += size;
    }
    if (!hasReadableItem)
        throw FormatError(tr("The title's chapters are missing."));
    if (textSize > mostTextInAll)
        throw FormatError(tr("The title's text is too large."));
}

QString Epub::mediaTypeOf(const QString& path) const
{
    return MediaTypes::of(path, m_package.manifest.value(path).mediaType);
}

std::optional<Resource> Epub::read(const QString& path) const
{
    const QString type = mediaTypeOf(path);
    auto data = m_archive->read(path, sizeLimitFor(type));
    if (data && m_encryptionMethods.contains(path))
        data = deobfuscate(std::move(*data), m_encryptionMethods[path], metadata().identifier);
    return data ? std::optional(Resource{std::move(*data), type}) : std::nullopt;
}

std::optional<Resource> Epub::resource(const QString& path) const
try {
    const ManifestItem item = m_package.manifest.value(path);
    const bool isShown = MediaTypes::isMarkup(item.mediaType) || MediaTypes::isBitmap(item.mediaType);
    // The limit for recordings doubles as the test for audio and video, so the two can't disagree
    // about which types those are.
    const bool isPlayed = sizeLimitFor(item.mediaType) == largestRecording;
    // A fallback is used just for types that are neither shown nor played, and is followed one
    // step.
    const QString& source = isShown || isPlayed || item.fallbackPath.isEmpty() ? path : item.fallbackPath;

    auto file = read(source);
    if (file && MediaTypes::isMarkup(file->mediaType)) {
        // Parsing and writing out again means that the browser gets the document as Chapter leaves
        // it, with the type that Chapter states.
        const Chapter document(file->data, source);
        return Resource{document.toXml(), document.mediaType()};
    }
    if (file && isOtherXml(file->mediaType))
        file->mediaType = "text/plain";
    return file;
} catch (const FormatError&) {
    return {};
}

qint64 Epub::sizeOf(const QString& path) const
{
    const auto readableSize = [this](const QString& file) {
        const quint64 size = m_archive->sizeOf(file);
        return size <= sizeLimitFor(mediaTypeOf(file)) ? qint64(size) : 0;
    };
    // resource reads either the file or its fallback, never both, so the larger is the upper
    // bound. One that exceeds its limit counts as 0, since it wouldn't be read.
    return std::max(readableSize(path), readableSize(m_package.manifest.value(path).fallbackPath));
}

std::optional<Resource> Epub::image(const QString& path) const
try {
    const auto place = drawingPlaceOf(path);
    // A drawing inside a document is looked up by its steps, so the document is read as it stands
    // and not as resource rewrites it.
    auto file = place ? read(place->documentPath) : resource(path);
    if (!file || (!place && !file->mediaType.startsWith(u"image/")))
        return {};
    if (!place && file->mediaType != MediaTypes::svg)
        return file;

    auto drawing = place ? Chapter(file->data, place->documentPath).drawing(place->steps)
                         : std::optional<Chapter>(std::in_place, file->data, path);
    if (!drawing)
        return {};
    quint64 embeddedSize = 0;
    drawing->embedFiles([&](const QString& innerPath) {
        // The sum also grows with pictures that are refused, so after the limit is passed none
        // follow: with 40 and then 30 megabytes, the second is left out, and so is a small third.
        // Pictures come from read and not from this method, so an SVG within the drawing doesn't
        // bring in its own.
        embeddedSize += m_archive->sizeOf(innerPath);
        return embeddedSize <= largestPicture ? read(innerPath) : std::nullopt;
    });
    return Resource{drawing->toXml(), MediaTypes::svg};
} catch (const FormatError&) {
    return {};
}

Chapter Epub::chapter(int spineIndex) const
{
    // This has to come before the spine is indexed below, because it throws for an index out of
    // range.
    Chapter chapter = document(spineIndex);
    if (m_package.spine[spineIndex].layout == Layout::Fixed)
        chapter.unfoldPicture([this](const QString& path) { return image(path); });
    // Chapters may be asked for from several threads. The sheets are read once, and the members
    // that they fill are used afterwards without a lock, so nothing else may change them.
    std::call_once(m_hasStyleSheets, [this] { readStyleSheets(); });
    chapter.applyStyles(m_phraseClasses);
    // Every sheet that the chapter asks for starts with an empty list of seen paths.
    chapter.applyDisplay([this](const QString& path) {
        QStringList seen;
        return displayRulesOf(path, seen);
    });
    // The language decides the direction only if no sheet speaks of one and the page isn't of
    // fixed layout.
    if (!m_hasDirection && m_package.spine[spineIndex].layout != Layout::Fixed)
        chapter.supplyDirection(metadata().language);
    return chapter;
}

Chapter Epub::document(int spineIndex) const
{
    // An index out of range gives an empty item, whose path isn't found, so it ends in the same
    // error as a missing file.
    const SpineItem item =
        spineIndex >= 0 && spineIndex < sectionCount() ? m_package.spine[spineIndex] : SpineItem();
    if (m_archive->find(item.path).isEmpty())
        throw FormatError(tr("This part of the title is missing."));
    if (MediaTypes::isBitmap(item.mediaType))
        return Chapter(pageShowing(item.path), item.path, spineIndex);
    if (!MediaTypes::isMarkup(item.mediaType) && !isOtherXml(item.mediaType))
        throw FormatError(tr("This part of the title is in an unknown format."));
    const auto file = read(item.path);
    if (!file)
        throw FormatError(tr("This part of the title is damaged or too large."));
    return Chapter(file->data, item.path, spineIndex);
}

void Epub::readStyleSheets() const
{
    constexpr qsizetype mostCss = 4'000'000;
    qsizetype size = 0;
    for (const auto& [path, item] : m_package.manifest.asKeyValueRange()) {
        // The total is tested before a sheet is read, so the last one may exceed it; those after
        // it are ignored.
        const auto sheet = item.mediaType == u"text/css" && size < mostCss ? read(path) : std::nullopt;
        if (!sheet)
            continue;
        size += sheet->data.size();
        addPhraseClasses(m_phraseClasses, sheet->data);
        m_displayRules.insert(path, readDisplayRules(sheet->data));
        // A plain search of the bytes: one mention in any sheet counts for the whole title.
        m_hasDirection |= sheet->data.contains("rtl");
    }
}

/// With those of the sheets that it imports. `seen` has the paths of sheets that need no second look.
QStringList Epub::displayRulesOf(const QString& path, QStringList& seen) const
{
    // Ends circles, as when two sheets import each other.
    if (seen.contains(path))
        return {};
    seen << path;
    const DisplayRules sheet = m_displayRules.value(path);
    QStringList rules;
    for (const QString& address : sheet.imports) {
        if (const auto imported = Href::resolve(path, address))
            rules += displayRulesOf(imported->path, seen);
    }
    // Imported rules come before the sheet's own, as in the cascade, where the importing sheet
    // prevails.
    return rules + sheet.rules;
}

std::optional<int> Epub::spineIndexOf(const QString& path) const
{
    if (m_spineIndexes.contains(path))
        return m_spineIndexes[path];
    for (const QString& other : {m_archive->find(path), m_package.manifest.value(path).fallbackPath}) {
        if (m_spineIndexes.contains(other))
            return m_spineIndexes[other];
    }
    // The search by bare name is for addresses that lead to no file. A file that exists but isn't
    // in the spine gives none, and not a namesake from another folder.
    return m_archive->find(path).isEmpty() ? spineIndexOfName(path.section(u'/', -1)) : std::nullopt;
}

/// For an address with the wrong folder, as some programs write them. None if several files have that name.
std::optional<int> Epub::spineIndexOfName(const QString& name) const
{
    std::optional<int> found;
    for (const auto& [path, index] : m_spineIndexes.asKeyValueRange()) {
        if (path.section(u'/', -1) != name)
            continue;
        // One file can be in the table under two spellings with the same index, so it is the
        // indexes that are compared, not the paths.
        if (found && found != index)
            return {};
        found = index;
    }
    return found;
}

std::optional<Cfi> Epub::locate(const QString& path, const QString& fragment) const
{
    if (fragment.startsWith(u"epubcfi(")) {
        const auto cfi = Cfi::parse(fragment);
        // A CFI names its spine item itself, so the path is ignored, but an index beyond the spine
        // is refused.
        return cfi && cfi->spineIndex() < sectionCount() ? cfi : std::nullopt;
    }
    const auto index = spineIndexOf(path);
    if (!index)
        return {};
    try {
        // An unknown id leads to the start of the chapter, as does a chapter that can't be read.
        // Without a fragment the chapter needn't be built at all.
        return fragment.isEmpty() ? Cfi(*index) : chapter(*index).anchors().ids.value(fragment, Cfi(*index));
    } catch (const FormatError&) {
        return Cfi(*index);
    }
}

QString Epub::findCoverImage() const
try {
    // Goes from the surest sign to the weakest: a declared image that exists, the picture on a
    // declared cover page, then the first page.
    if (!m_archive->find(m_package.coverImagePath).isEmpty())
        return m_package.coverImagePath;
    if (const auto page = read(m_package.coverPagePath))
        return Chapter(page->data, m_package.coverPagePath).firstImagePath();

    // A first page with a picture and no text is a cover in all but name.
    const Chapter first = document(0);
    return first.content().passages.empty() ? first.firstImagePath() : QString();
} catch (const FormatError&) {
    return {};
}

QImage Epub::readCover(QSize bounds) const
{
    const auto cover = image(findCoverImage());
    return cover ? decodeImageOrThrow(cover->data, bounds) : QImage();
}

Navigation Epub::readNavigation() const
{
    NavigationDocument lists;
    for (const QString& path : {m_package.navPath, m_package.ncxPath}) {
        // The second document is read only if the first left a list empty, and fills just that
        // one. A navigation document without page numbers keeps its contents and takes the pages
        // from the NCX.
        const auto file = lists.contents.empty() || lists.pages.empty() ? read(path) : std::nullopt;
        try {
            NavigationDocument found =
                file ? NavigationDocument::parse(file->data, path) : NavigationDocument();
            if (lists.contents.empty())
                lists.contents = std::move(found.contents);
            if (lists.pages.empty())
                lists.pages = std::move(found.pages);
        } catch (const FormatError&) {
            // The other list, or the chapters' headings, will serve.
        }
    }
    return resolveNavigation(*this, lists);
}

SectionContent Epub::readSection(int index) const
{
    // The table holds the first index for a path. If a file stands at 2 and 7, section 7 finds 2
    // there and stays empty.
    if (m_spineIndexes.value(m_package.spine[index].path, index) != index)
        return {}; // a file that the spine has again would be found twice
    return ifReadable(SectionContent(), [&] { return chapter(index).content(); });
}

SectionText Epub::readText(int index) const
{
    // A chapter that can't be read gives a text made from the index alone.
    return ifReadable(SectionText(index), [&] { return chapter(index).text(metadata().language); });
}

SectionText Epub::readTextForAnchoring(int index) const
{
    return ifReadable(SectionText(index), [&] { return chapter(index).textForAnchoring(); });
}

} // namespace formats
