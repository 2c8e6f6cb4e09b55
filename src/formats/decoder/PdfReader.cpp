#include "formats/decoder/PdfReader.h"

#include "formats/decoder/FormFields.h"
#include "formats/decoder/PageLabels.h"

#include <QAbstractItemModel>
#include <QPainter>
#include <QPdfLink>
#include <QPdfSelection>
#include <QRegularExpression>
#include <QtEndian>

#include <bit>
#include <dlfcn.h>

namespace formats {
namespace {

/// Qt 6.4 exports `QPdfLinkModel` but ships no header for it, so it is made through its meta-object.
std::unique_ptr<QAbstractItemModel> makeLinkModel()
{
    static const auto* type =
        static_cast<const QMetaObject*>(::dlsym(RTLD_DEFAULT, "_ZN13QPdfLinkModel16staticMetaObjectE"));
    void* model = type ? type->metaType().create() : nullptr;
    return std::unique_ptr<QAbstractItemModel>(static_cast<QAbstractItemModel*>(model));
}

/// Qt Pdf has this for a glyph that it knows no character for, too.
constexpr QChar unknown = brokenWord;

/// If the first character is unknown, Qt takes its stand-in for the mark of the other byte order.
QString charactersOf(const QPdfSelection& selection)
{
    constexpr char16_t lineEnd[] = {0x0D00, 0x0A00};
    QString text = selection.text();
    if (!text.contains(QStringView(lineEnd, 2)))
        return text;
    for (QChar& character : text)
        character = QChar(qbswap(character.unicode()));
    return unknown + text;
}

} // namespace

PdfReader::PdfReader(FileDescriptor file) : m_descriptor(std::move(file))
{
    m_file.open(m_descriptor.number(), QFile::ReadOnly);
    if (const uchar* bytes = m_file.map(0, m_file.size()))
        m_bytes.setData(QByteArray::fromRawData(reinterpret_cast<const char*>(bytes), m_file.size()));
    m_bytes.open(QBuffer::ReadOnly);
    m_document.load(&m_bytes);
}

PdfSummary PdfReader::summary() const
{
    using Error = QPdfDocument::Error;
    using Field = QPdfDocument::MetaDataField;
    if (const Error error = m_document.error(); error != Error::None)
        return {.isProtected =
                    error == Error::IncorrectPassword || error == Error::UnsupportedSecurityScheme};
    return {.pageCount = m_document.pageCount(),
            .title = m_document.metaData(Field::Title).toString(),
            .author = m_document.metaData(Field::Author).toString(),
            .date = m_document.metaData(Field::CreationDate).toDate().toString(Qt::ISODate),
            .subject = m_document.metaData(Field::Subject).toString()};
}

std::vector<QSizeF> PdfReader::pageSizes(int first, int count) const
{
    std::vector<QSizeF> sizes;
    for (int page = first; page < first + count; ++page)
        sizes.push_back(m_document.pagePointSize(page));
    return sizes;
}

std::vector<QString> PdfReader::pageLabels() const
{
    return pageLabelsOf(m_bytes.data(), m_document.pageCount());
}

std::vector<PdfOutlineEntry> PdfReader::outline()
{
    return PdfStructure(m_bytes.data()).outline(); // one of its own, since this fills it with every page
}

QString PdfReader::text(int page)
{
    const QPdfSelection all = m_document.getAllText(page);
    // Qt Pdf loads a page's fonts anew for each text, which takes longer than the text itself, unless another
    // page that has them is open. It leaves one open when asked for text from beyond its end.
    constexpr unsigned worthwhile = 16;
    if (++m_textsRead >= worthwhile && std::has_single_bit(m_textsRead))
        m_document.getSelectionAtIndex(page, std::numeric_limits<int>::max(), 1);

    QString text = charactersOf(all);
    if (const int missing = all.endIndex() - int(text.size()); missing > 0)
        text = withItsEnd(text, page, missing);
    if (text.startsWith(unknown))
        text.remove(0, 1); // it never was part of the text, and stored places count on that
    return text;
}

/// Qt Pdf leaves out as many characters at the end of a page as it has unknown ones, as from TeX's older
/// fonts. If dots follow the text, it leaves out some of them instead.
QString PdfReader::withItsEnd(const QString& text, int page, int missing)
{
    static const QRegularExpression dots("(\r\n)?\\.+$"), unknownAlone("(?!^)\uFFFE(?!\\p{L})");
    QBuffer copy;
    copy.setData(structure().withDots(page, missing + 1));
    copy.open(QBuffer::ReadOnly);
    QPdfDocument document;
    document.load(&copy);
    const QString whole = charactersOf(document.getAllText(0)).remove(dots);
    return QString(whole.startsWith(text) ? whole : text).replace(unknownAlone, QChar(0x200B));
}

PrintedText PdfReader::textBetween(int page, int start, int end)
{
    PrintedText part{text(page).mid(start, end - start)};
    const auto selection = m_document.getSelectionAtIndex(page, start, int(part.characters.size()));
    part.areRunsNearby = charactersOf(selection) != part.characters;
    for (const QPolygonF& run : selection.bounds())
        part.runs.push_back(placement(page).mapRect(run.boundingRect()));
    return part;
}

std::vector<PdfLink> PdfReader::links(int page)
{
    const auto model = makeLinkModel();
    if (!model)
        return {};
    model->setProperty("document", QVariant::fromValue(&m_document));
    model->setProperty("page", page); // after the document, which resets it

    // After the links of the page come the addresses in its text, which are often links of the page already.
    std::vector<PdfLink> links;
    const auto isTaken = [&](const QRectF& area) {
        return std::ranges::any_of(links,
                                   [&](const PdfLink& each) { return each.area.contains(area.center()); });
    };
    const int linkRole = model->roleNames().key("link");
    for (int row = 0; row < model->rowCount(); ++row) {
        const auto link = model->index(row, 0).data(linkRole).value<QPdfLink>();
        const bool hasTarget = link.url().isEmpty() && !link.location().isNull() && link.page() >= 0;
        const QPointF target = hasTarget ? placement(link.page()).map(link.location()) : QPointF();
        for (const QRectF& each : link.rectangles()) {
            const QRectF area = placement(page).mapRect(each.normalized());
            if (link.url().isEmpty() || !isTaken(area))
                links.push_back({area, link.url(), link.page(), target});
        }
    }
    return links;
}

void PdfReader::prepareToDraw()
{
    constexpr qsizetype largestForm = 50 << 20; // the copy has to fit into the decoder too
    if (std::exchange(m_isReadyToDraw, true) || m_bytes.data().size() > largestForm
        || !structure().hasFormFields())
        return;
    m_withFields.setData(withFieldsDrawn(m_bytes.data()));
    m_withFields.open(QBuffer::ReadOnly);
    m_drawn.load(&m_withFields);
}

QImage PdfReader::draw(int page, QSize pixels)
{
    prepareToDraw();
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdfDocumentRenderOptions::RenderFlag::Annotations);
    QPdfDocument& document = m_drawn.pageCount() == m_document.pageCount() ? m_drawn : m_document;
    // Letters that are pictures are put on whole pixels, which leaves small ones ragged and unevenly spaced.
    constexpr int mostPixels = 2'000'000;
    const bool isRagged =
        qint64(pixels.width()) * pixels.height() < mostPixels && structure().hasBitmapFonts(page);
    const QImage drawing = document.render(page, isRagged ? 2 * pixels : pixels, options);
    QImage paper(drawing.size(), QImage::Format_RGB32);
    if (paper.isNull())
        return {};
    paper.fill(Qt::white);
    QPainter(&paper).drawImage(0, 0, drawing);
    return isRagged ? paper.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation) : paper;
}

QTransform PdfReader::placement(int page)
{
    if (!m_placements.contains(page))
        m_placements.insert(page, structure().placement(page));
    return m_placements[page];
}

PdfStructure& PdfReader::structure()
{
    if (!m_structure)
        m_structure.emplace(m_bytes.data());
    return *m_structure;
}

} // namespace formats
