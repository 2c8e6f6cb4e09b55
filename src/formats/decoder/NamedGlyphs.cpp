#include "formats/decoder/NamedGlyphs.h"

#include <QRegularExpression>

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFPageObjectHelper.hh>
#include <qpdf/QPDFWriter.hh>

namespace formats {
namespace {

using Object = QPDFObjectHandle;

/// Qt Pdf takes a glyph for unnamed if its character has one of these codes. So has one that only its own
/// code is known of.
constexpr std::array doubtfulCodes{0x00, 0x02, 0x03, 0x93, 0x94, 0x96, 0x97, 0x98};

/// Without what has no text but much weight, or leads to other pages: `page` loses that too. A new object in
/// its file would have qpdf read all others first.
void addCopy(QPDF& copy, Object page)
{
    for (const char* key : {"/Resources", "/MediaBox", "/CropBox", "/Rotate"})
        page.replaceKey(key, QPDFPageObjectHelper(page).getAttribute(key, false));
    for (const char* key : {"/Parent", "/Annots", "/B", "/AA", "/Thumb", "/Metadata", "/PieceInfo"})
        page.removeKey(key);
    copy.addPage(copy.copyForeignObject(page), false);
    for (Object& object : copy.getAllObjects()) {
        if (object.isStreamOfType("", "/Image"))
            copy.replaceObject(object.getObjGen(), Object::newNull());
    }
}

std::vector<Object> fontsIn(QPDF& file)
{
    std::vector<Object> fonts;
    for (Object& object : file.getAllObjects()) {
        if (object.isDictionaryOfType("/Font") && !object.hasKey("/CIDSystemInfo")) // not a part of another
            fonts.push_back(object);
    }
    return fonts;
}

/// Has a line for each font and doubtful code: the glyph between brackets, twice, since a space alone is
/// passed over. The dots at the end may be missing from its text.
void addSpecimen(QPDF& file, const std::vector<Object>& fonts)
{
    const int lineCount = int(fonts.size() * doubtfulCodes.size());
    Object names = Object::newDictionary();
    names.replaceKey("/Plain", Object::parse("<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>"));
    QString content = "BT ";
    int y = 20 * lineCount + 40;
    for (Object font : fonts) {
        const QString name = QString("/F%1").arg(y);
        names.replaceKey(name.toStdString(), font);
        const int digits = font.getKey("/Subtype").isNameAndEquals("/Type0") ? 4 : 2;
        for (const int code : doubtfulCodes) {
            const QString glyph = QString("%1").arg(code, digits, 16, QChar(u'0'));
            content += QString("1 0 0 1 10 %1 Tm /Plain 10 Tf ([) Tj 1 0 0 1 12.8 %1 Tm %2 1 Tf <%3%3> Tj "
                               "1 0 0 1 12.8 %1 Tm /Plain 10 Tf (]) Tj\n")
                           .arg(y)
                           .arg(name, glyph);
            y -= 20;
        }
    }
    content += "1 0 0 1 10 20 Tm (" + QString(lineCount, u'.') + ") Tj ET";

    Object page = Object::parse("<</Type/Page/Resources<<>>/MediaBox[0 0 600 "
                                + std::to_string(20 * lineCount + 60) + "]>>");
    page.getKey("/Resources").replaceKey("/Font", names);
    page.replaceKey("/Contents", Object::newStream(&file, content.toStdString()));
    file.addPage(file.makeIndirectObject(page), false);
}

/// Of several characters for one code, the first counts.
void addCharacters(QPDF& file, Object font, const std::string& characters)
{
    std::string known;
    if (Object map = font.getKey("/ToUnicode"); map.isStream()) {
        const auto data = map.getStreamData();
        known.assign(reinterpret_cast<const char*>(data->getBuffer()), data->getSize());
    }
    font.replaceKey("/ToUnicode", Object::newStream(&file, characters + known));
}

void nameGlyphs(QPDF& file, const std::vector<Object>& fonts, const QString& specimen)
{
    static const QRegularExpression line("\\[([^]]*)\\]");
    auto lines = line.globalMatch(specimen);
    for (const Object& font : fonts) {
        QString characters;
        for (const int code : doubtfulCodes) {
            const QString shown = lines.hasNext() ? lines.next().captured(1).remove("\r\n") : "?";
            if (shown.isEmpty() || shown.front() == QChar(0xFFFE))
                characters += QString("1 beginbfchar <%1> <%2> endbfchar\n")
                                  .arg(code, 4, 16, QChar(u'0'))
                                  .arg((code == 0 ? unnamedGlyph : omittedGlyph).unicode(), 4, 16);
        }
        if (!characters.isEmpty())
            addCharacters(file, font, characters.toStdString());
    }
}

QByteArray written(QPDF& file)
{
    QPDFWriter writer(file);
    writer.setOutputMemory();
    writer.setStreamDataMode(qpdf_s_preserve);
    writer.write();
    const auto bytes = writer.getBufferSharedPointer();
    return {reinterpret_cast<const char*>(bytes->getBuffer()), qsizetype(bytes->getSize())};
}

} // namespace

NamedGlyphs::NamedGlyphs(QByteArrayView file) : m_bytes(file) {}

NamedGlyphs::~NamedGlyphs() = default;

QPDF& NamedGlyphs::file()
{
    if (!m_file) {
        m_file = std::make_unique<QPDF>();
        m_file->setSuppressWarnings(true);
        m_file->processMemoryFile("title", m_bytes.data(), size_t(m_bytes.size()));
    }
    return *m_file;
}

QByteArray NamedGlyphs::copyOf(int pageObject, int generation, const SpecimenReader& read)
try {
    QPDF copy;
    copy.setSuppressWarnings(true);
    copy.emptyPDF();
    addCopy(copy, file().getObjectByID(pageObject, generation));
    const std::vector<Object> fonts = fontsIn(copy);
    addSpecimen(copy, fonts);
    nameGlyphs(copy, fonts, read(written(copy)));
    return written(copy);
} catch (const std::exception&) {
    return {};
}

} // namespace formats
