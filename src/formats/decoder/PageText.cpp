#include "formats/decoder/PageText.h"

#include "formats/decoder/NamedGlyphs.h"

#include <QBuffer>
#include <QPdfDocument>
#include <QPdfSelection>
#include <QtEndian>

namespace formats {
namespace {

/// Keeps its place in the text, but is not shown.
constexpr QChar zeroWidthSpace(0x200B);

} // namespace

PageText PageText::of(QPdfDocument& document, int page)
{
    const QPdfSelection all = document.getAllText(page);
    return {all.text(), all.bounds(), all.endIndex()};
}

PageText PageText::ofCopy(const QByteArray& copy)
{
    QBuffer buffer;
    buffer.setData(copy);
    buffer.open(QBuffer::ReadOnly);
    QPdfDocument document;
    document.load(&buffer);
    PageText text = of(document, 0);
    const QString all = std::exchange(text.characters, {});
    int glyph = text.glyphCount - int(all.size()); // a byte order mark at the start has been taken out
    for (const QChar character : all) {
        // A page's text has never begun with an unnamed glyph, and what is stored counts on it.
        if (character != omittedGlyph && !(character == unnamedGlyph && glyph == 0)) {
            text.characters += character == unnamedGlyph ? zeroWidthSpace : character;
            text.glyphs.push_back(glyph);
        }
        ++glyph;
    }
    return text;
}

QString PageText::inOwnByteOrder() const
{
    constexpr char16_t lineEnd[] = {0x0D00, 0x0A00};
    if (!characters.contains(QStringView(lineEnd, 2)))
        return characters;
    QString mended = characters;
    for (QChar& character : mended)
        character = QChar(qbswap(character.unicode()));
    return mended.replace(omittedGlyph, zeroWidthSpace).replace(unnamedGlyph, zeroWidthSpace);
}

} // namespace formats
