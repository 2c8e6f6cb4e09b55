/*
 * Reads an EPUB's package document into a `Package`. The metadata comes first, since its layout,
 * spread and language are defaults for the spine. The manifest comes next and gives the paths by
 * id and the media types by path, which the spine and the search for a cover both look up. The
 * finished package is checked last, and one with nothing to read or too many parts is refused.
 */
#include "formats/Package.h"

#include "formats/FormatError.h"
#include "formats/Href.h"
#include "formats/MediaTypes.h"
#include "formats/epub/PackageMetadata.h"

#include <QCoreApplication>
#include <QLocale>
#include <QSet>

namespace formats {
namespace {

// Fallbacks may lead in a circle, and this bound ends the walk.
constexpr int longestFallbackChain = 16;
constexpr size_t mostSpineItems = 20'000;

// An empty or unknown name gives `Auto`.
Spread spreadNamed(QStringView name)
{
    if (name == u"none")
        return Spread::None;
    if (name == u"landscape")
        return Spread::Landscape;
    return name == u"both" || name == u"portrait" ? Spread::Both : Spread::Auto;
}

// The prefix is dropped so that "rendition:page-spread-left" and "page-spread-left" count alike.
// From "spread-landscape" the part after the first hyphen is looked up as a name. Other properties
// change nothing.
void applyOverride(SpineItem& item, QString property)
{
    property.remove("rendition:");
    if (property == u"layout-pre-paginated")
        item.layout = Layout::Fixed;
    else if (property == u"layout-reflowable")
        item.layout = Layout::Reflowable;
    else if (property == u"page-spread-left")
        item.pageSpread = PageSpread::Left;
    else if (property == u"page-spread-right")
        item.pageSpread = PageSpread::Right;
    else if (property == u"page-spread-center")
        item.pageSpread = PageSpread::Center;
    else if (property.startsWith(u"spread-"))
        item.spread = spreadNamed(property.section(u'-', 1));
}

class PackageReader
{
public:
    PackageReader(xml::Node root, const QString& path) : m_root(root), m_metadata(root)
    {
        m_package.path = path;
    }

    // The steps depend on one another and must keep this order. It can be called only once, as the
    // package is moved out at the end.
    Package read()
    {
        m_package.metadata = m_metadata.read();
        if (m_metadata.property("rendition:layout") == u"pre-paginated"
            || m_metadata.property("fixed-layout") == u"true")
            m_package.layout = Layout::Fixed;
        m_package.asksForPages = m_metadata.property("rendition:flow") == u"paginated";
        readManifest();
        readSpine(xml::child(m_root, "spine"));
        findCover();
        return std::move(m_package);
    }

private:
    QString pathOf(xml::Node element) const
    {
        // A missing "href" has to be caught here, because an empty reference would resolve to the
        // package document itself.
        const QString reference = xml::attribute(element, "href");
        return reference.isEmpty() ? QString()
                                   : Href::resolve(m_package.path, reference).value_or(Href()).path;
    }

    QString typeOf(const QString& path) const { return m_package.manifest.value(path).mediaType; }

    void readManifest()
    {
        const auto items = xml::descendants(xml::child(m_root, "manifest"), "item");
        // The ids are gathered in a pass of their own, since a fallback may name an item that is
        // listed later.
        for (const xml::Node item : items)
            m_pathsById.insert(xml::attribute(item, "id"), pathOf(item));
        // Items without an id all landed under the empty key. Without this, a missing "idref",
        // "fallback" or "toc" would find one of them.
        m_pathsById.remove({});
        for (const xml::Node item : items) {
            const QString path = pathOf(item);
            if (path.isEmpty())
                continue;
            const QString type = MediaTypes::of(path, xml::attribute(item, "media-type"));
            m_package.manifest.insert(path, {type, m_pathsById.value(xml::attribute(item, "fallback"))});
            if (xml::hasToken(item, "properties", "nav"))
                m_package.navPath = path;
            if (xml::hasToken(item, "properties", "cover-image"))
                m_package.coverImagePath = path;
            if (type == u"application/x-dtbncx+xml")
                m_package.ncxPath = path;
        }
    }

    /// The first of the chain that can be shown.
    QString followFallbacks(const QString& start) const
    {
        QString path = start;
        for (int step = 0; step < longestFallbackChain && !path.isEmpty(); ++step) {
            if (MediaTypes::isMarkup(typeOf(path)) || MediaTypes::isBitmap(typeOf(path)))
                return path;
            path = m_package.manifest.value(path).fallbackPath;
        }
        // With nothing in the chain to show, the entry keeps its own path and type.
        return start;
    }

    void readSpine(xml::Node spine)
    {
        const QString direction = xml::attribute(spine, "page-progression-direction");
        const bool isLanguageRightToLeft =
            !m_package.metadata.language.isEmpty()
            && QLocale(m_package.metadata.language).textDirection() == Qt::RightToLeft;
        // A stated direction wins over the language, which decides only when the attribute is
        // neither "rtl" nor "ltr".
        m_package.isRightToLeft = direction == u"rtl" || (direction != u"ltr" && isLanguageRightToLeft);
        // The item found by its media type serves only when "toc" names no known id.
        m_package.ncxPath = m_pathsById.value(xml::attribute(spine, "toc"), m_package.ncxPath);

        // An entry that leads nowhere keeps its place, since CFIs count it.
        const Spread spread = spreadNamed(m_metadata.property("rendition:spread"));
        QSet<QString> read; // some converters have a file again for each of its headings
        for (const xml::Node reference : xml::descendants(spine, "itemref")) {
            const QString path = followFallbacks(m_pathsById.value(xml::attribute(reference, "idref")));
            // A repeated file stays in the spine but out of the linear order: of a, b, a, the
            // third has index 2 and isn't linear.
            const bool isLinear =
                xml::attribute(reference, "linear") != u"no" && !path.isEmpty() && !read.contains(path);
            read.insert(path);
            // The package's defaults go in first, and the entry's own properties then override
            // them.
            SpineItem item{path, typeOf(path), isLinear, m_package.layout, spread};
            for (const QString& property : xml::attribute(reference, "properties").split(u' '))
                applyOverride(item, property);
            m_package.spine.push_back(std::move(item));
        }
    }

    void findCover()
    {
        for (const xml::Node reference : xml::descendants(xml::child(m_root, "guide"), "reference")) {
            if (xml::attribute(reference, "type") == u"cover")
                m_package.coverPagePath = pathOf(reference);
        }
        const QString named = m_metadata.property("cover");
        const QString byPath = Href::resolve(m_package.path, named).value_or(Href()).path;
        // The name may be an id or a path, so both are tried, and then the guide's page in case it
        // is an image itself. The first that the manifest lists as an image is taken, unless the
        // manifest has already named a cover.
        for (const QString& path : {m_pathsById.value(named), byPath, m_package.coverPagePath}) {
            if (m_package.coverImagePath.isEmpty() && typeOf(path).startsWith(u"image/"))
                m_package.coverImagePath = path;
        }
    }

    const xml::Node m_root;
    const PackageMetadata m_metadata;
    QHash<QString, QString> m_pathsById;
    Package m_package;
};

} // namespace

Package Package::parse(const QByteArray& xml, const QString& path)
{
    pugi::xml_document document;
    xml::parse(xml, xml::Repair::AsXml, document);
    Package package = PackageReader(document.document_element(), path).read();
    // This holds for an empty spine as well, so a package that is returned has at least one entry
    // with a path.
    if (std::ranges::all_of(package.spine, &QString::isEmpty, &SpineItem::path))
        throw FormatError(QCoreApplication::translate("Package", "The title lists nothing to read."));
    if (package.spine.size() > mostSpineItems)
        throw FormatError(QCoreApplication::translate("Package", "The title has too many parts."));
    return package;
}

} // namespace formats
