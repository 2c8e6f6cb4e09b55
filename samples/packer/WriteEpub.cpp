/*
 * Builds an EPUB from a manuscript. The sources first become a list of items: the cover image, the
 * navigation, the style sheet, the cover page, the chapters and the figures. The package document
 * is then written from that list, so manifest and spine follow its order, and the archive gets the
 * same items under book/. Documents are checked for well-formed XML on the way, and a failure
 * throws before the archive is opened.
 */
#include "Manuscript.h"

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QRegularExpression>
#include <QSvgRenderer>
#include <QXmlStreamReader>

#include <zip.h>

namespace {

constexpr QSize coverSize(1130, 1500);   // the proportion of a card in the library
constexpr time_t fixedTime = 1767268800; // so that a rebuilt title is not taken for a new version

// The path named here has to match the one under which writeEpub stores the package document.
constexpr auto container = R"(<?xml version="1.0"?>
<container version="1.0" xmlns="urn:oasis:names:tc:opendocument:xmlns:container">
<rootfiles><rootfile full-path="book/package.opf" media-type="application/oebps-package+xml"/></rootfiles>
</container>)";

// One entry of the manifest. The file is relative to book/, which writeEpub puts in front, and
// properties is empty where the manifest needs none.
struct Item
{
    QString file;
    QString mediaType;
    QByteArray data;
    QString properties;
    bool isInSpine = false;
};

// The chapter's id becomes its file name, so ids have to be unique within a manuscript.
QString fileOf(const Manuscript::Chapter& chapter)
{
    return chapter.id + ".xhtml";
}

// Title and body go in as markup, without escaping, so a bare ampersand in either makes this
// throw. Both are filled in by one arg call, which leaves a percent sign followed by a digit in
// the text alone.
Item document(const QString& file, const QString& title, const QString& body)
{
    const QString markup = QString(R"(<?xml version="1.0" encoding="UTF-8"?>
<html xmlns="http://www.w3.org/1999/xhtml" xmlns:epub="http://www.idpf.org/2007/ops" lang="en" xml:lang="en">
<head><title>%1</title><link rel="stylesheet" href="book.css"/></head>
<body>
%2</body>
</html>)")
                               .arg(title, body);

    // The tokens themselves are not used; reading to the end only brings out an error, with its
    // line in the generated markup.
    QXmlStreamReader reader(markup);
    while (!reader.atEnd())
        reader.readNext();
    if (reader.hasError())
        throw std::runtime_error(QString("%1, line %2: %3")
                                     .arg(file)
                                     .arg(reader.lineNumber())
                                     .arg(reader.errorString())
                                     .toStdString());
    // Documents belong to the spine unless the caller changes that, as navigation does.
    return {file, "application/xhtml+xml", markup.toUtf8(), body.contains("<math") ? "mathml" : "", true};
}

Item chapterDocument(const Manuscript& manuscript, const Manuscript::Chapter& chapter)
{
    QString body = chapter.markup;
    // A mark for page 12 becomes an empty span with the id page-12, the same id that navigation
    // links to.
    body.replace(Manuscript::pageMark,
                 R"(<span id="page-\1" epub:type="pagebreak" role="doc-pagebreak" aria-label="\1"></span>)");
    // MathML needs its own namespace, or the elements would fall into that of XHTML. Only the
    // start of the tag is replaced, so its attributes are kept.
    body.replace("<math", R"(<math xmlns="http://www.w3.org/1998/Math/MathML")");
    // A chapter without headings takes the title of the book.
    return document(fileOf(chapter),
                    chapter.headings.isEmpty() ? manuscript.field("title") : chapter.headings[0].text, body);
}

Item navigation(const Manuscript& manuscript)
{
    const QString link = R"(<a href="%1#%2">%3</a>)";
    QString contents = R"(<li><a href="cover.xhtml">Cover</a></li>)";
    QString pages;
    for (const auto& chapter : manuscript.chapters()) {
        // Comes before the check for headings, so a chapter without any still has its pages in the
        // page list. Page 12 of a chapter tides links to tides.xhtml#page-12.
        for (const QString& label : chapter.pages)
            pages += "<li>" + link.arg(fileOf(chapter), "page-" + label, label) + "</li>\n";
        if (chapter.headings.isEmpty())
            continue;
        QString sections;
        // The first heading stands for the chapter, and the rest are nested one level below it,
        // whatever their own level.
        for (const auto& heading : chapter.headings.sliced(1))
            sections += "<li>" + link.arg(fileOf(chapter), heading.id, heading.text) + "</li>";
        // The inner list is left out when there are no further headings, because a list in an EPUB
        // navigation must have entries.
        contents += QString(R"(<li><a href="%1">%2</a>%3</li>)")
                        .arg(fileOf(chapter), chapter.headings[0].text,
                             sections.isEmpty() ? "" : "<ol>" + sections + "</ol>");
    }
    Item item = document("nav.xhtml", "Contents",
                         QString(R"(<nav epub:type="toc"><h1>Contents</h1><ol>%1</ol></nav>
<nav epub:type="page-list" hidden="hidden"><ol>%2</ol></nav>
<nav epub:type="landmarks" hidden="hidden"><ol><li><a epub:type="cover" href="cover.xhtml">Cover</a></li></ol></nav>)")
                             .arg(contents, pages));
    // Replaces what document() set: readers find the navigation by this property, and it is not a
    // page to read through.
    item.properties = "nav";
    item.isInSpine = false;
    return item;
}

Item coverImage(const Manuscript& manuscript)
{
    // A new QImage has undefined pixels, so cover.svg has to paint the whole area.
    QImage image(coverSize, QImage::Format_RGB32);
    QPainter painter(&image);
    QSvgRenderer(manuscript.read("cover.svg")).render(&painter);
    QBuffer buffer;
    image.save(&buffer, "JPEG", 92);
    return {"cover.jpg", "image/jpeg", buffer.data(), "cover-image"};
}

QList<Item> itemsOf(const Manuscript& manuscript)
{
    const QString cover =
        R"(<section class="cover" epub:type="cover"><img src="cover.jpg" alt="Cover of %1"/></section>)";
    // The cover page precedes the chapters, which makes it first in the spine. The style sheet is
    // read from the folder above the manuscript's own.
    QList<Item> items{coverImage(manuscript),
                      navigation(manuscript),
                      {"book.css", "text/css", manuscript.read("../book.css")},
                      document("cover.xhtml", "Cover", cover.arg(manuscript.field("title")))};
    for (const auto& chapter : manuscript.chapters())
        items.append(chapterDocument(manuscript, chapter));
    // Figures keep their figures/ prefix, so a relative src in a chapter finds them in the
    // archive.
    for (const QString& figure : manuscript.figures())
        items.append(
            {figure, figure.endsWith(".jpg") ? "image/jpeg" : "image/svg+xml", manuscript.read(figure)});
    return items;
}

QString metadataOf(const Manuscript& manuscript, bool hasMathematics)
{
    QString xml;
    // Escapes its values, which come mostly from book.json as plain text; meta below does not, and
    // gets only fixed ones.
    const auto core = [&](const QString& name, const QString& value) {
        xml += QString("<dc:%1>%2</dc:%1>\n").arg(name, value.toHtmlEscaped());
    };
    const auto meta = [&](const QString& name, const QStringList& values) {
        // Writes an element for each value, so a property may be repeated, as accessMode is for a
        // title with figures.
        for (const QString& value : values)
            xml += QString(R"(<meta property="%1">%2</meta>)").arg(name, value) + '\n';
    };
    for (const char* name : {"title", "description", "date"})
        core(name, manuscript.field(name));
    for (const QString& author : manuscript.authors())
        core("creator", author);
    core("publisher", "Pellora Press");
    core("language", "en");
    // Fixed like the time of the archive entries, so the output does not depend on when it is
    // built.
    meta("dcterms:modified", {"2026-01-01T12:00:00Z"});
    meta("schema:accessMode", {"textual"});
    meta("schema:accessModeSufficient", {"textual"});
    meta("schema:accessibilityHazard", {"none"});
    meta("schema:accessibilityFeature", {"tableOfContents", "structuralNavigation", "readingOrder",
                                         "pageNavigation", "displayTransformability"});
    if (!manuscript.figures().isEmpty()) {
        meta("schema:accessMode", {"visual"});
        meta("schema:accessibilityFeature", {"alternativeText"});
    }
    if (hasMathematics)
        meta("schema:accessibilityFeature", {"MathML"});
    return xml;
}

QByteArray package(const Manuscript& manuscript, const QList<Item>& items)
{
    QString manifest;
    QString spine;
    for (const Item& item : items) {
        // The id replaces slashes: figures/map.svg becomes figures-map.svg. The spine refers to
        // the item by the same id.
        const QString id = QString(item.file).replace('/', '-');
        const QString properties =
            item.properties.isEmpty() ? "" : QString(R"( properties="%1")").arg(item.properties);
        manifest += QString(R"(<item id="%1" href="%2" media-type="%3"%4/>)")
                        .arg(id, item.file, item.mediaType, properties)
                    + '\n';
        if (item.isInSpine)
            spine += QString(R"(<itemref idref="%1"/>)").arg(id) + '\n';
    }
    // The manifest has to be complete by now, since the metadata looks in it for the mathml
    // property. A single arg call fills the four places, so a percent sign in the description is
    // not taken for a placeholder.
    return QString(R"(<?xml version="1.0" encoding="UTF-8"?>
<package xmlns="http://www.idpf.org/2007/opf" version="3.0" unique-identifier="identifier">
<metadata xmlns:dc="http://purl.org/dc/elements/1.1/">
<dc:identifier id="identifier">urn:pellora:sample:%1</dc:identifier>
%2</metadata>
<manifest>
%3</manifest>
<spine>
%4</spine>
</package>)")
        .arg(manuscript.name(), metadataOf(manuscript, manifest.contains("mathml")), manifest, spine)
        .toUtf8();
}

void writeArchive(const QList<std::pair<QString, QByteArray>>& files, const QString& path)
{
    zip_t* archive = zip_open(QFile::encodeName(path).constData(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
    if (!archive)
        throw std::runtime_error("Cannot create " + path.toStdString());
    for (const auto& [name, data] : files) {
        // The 0 leaves the data with the caller, and libzip reads it only in zip_close, so the
        // list must stay alive and unchanged until then.
        zip_source_t* source = zip_source_buffer(archive, data.constData(), data.size(), 0);
        // Without the overwrite flag, a name that is already taken fails here, as with two
        // chapters of the same id.
        const zip_int64_t index = zip_file_add(archive, qUtf8Printable(name), source, 0);
        if (index < 0)
            throw std::runtime_error(name.toStdString() + ": " + zip_strerror(archive));
        // EPUB requires the mimetype entry to be stored without compression, so that the type can
        // be read straight from the bytes.
        zip_set_file_compression(archive, index, name == "mimetype" ? ZIP_CM_STORE : ZIP_CM_DEFLATE, 0);
        zip_file_set_mtime(archive, index, fixedTime, 0);
    }
    // The archive is written only here, so a full disk, for example, shows up at this point.
    if (zip_close(archive) != 0)
        throw std::runtime_error(zip_strerror(archive));
}

} // namespace

void writeEpub(const Manuscript& manuscript, const QString& path)
{
    // Built before the list below, because the package document describes these items.
    const QList<Item> items = itemsOf(manuscript);
    // EPUB requires mimetype to be the first entry, so it has to stay at the head of the list.
    QList<std::pair<QString, QByteArray>> files{{"mimetype", "application/epub+zip"},
                                                {"META-INF/container.xml", container},
                                                {"book/package.opf", package(manuscript, items)}};
    for (const Item& item : items)
        files.append({"book/" + item.file, item.data});
    writeArchive(files, path);
}
