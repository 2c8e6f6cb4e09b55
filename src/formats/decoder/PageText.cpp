#include "formats/decoder/PageText.h"

#include "formats/decoder/NamedGlyphs.h"

#include <QPdfLink>
#include <QPdfSearchModel>
#include <QPdfSelection>
#include <QtEndian>

namespace formats {
namespace {

/// Keeps its place in the text, but is not shown.
constexpr QChar zeroWidthSpace(0x200B);

/// If the first character is one that Qt Pdf doesn't know, Qt takes its stand-in for the mark of the other
/// byte order.
QString inOwnByteOrder(QString characters)
{
    constexpr char16_t lineEnd[] = {0x0D00, 0x0A00};
    if (characters.contains(QStringView(lineEnd, 2))) {
        for (QChar& character : characters)
            character = QChar(qbswap(character.unicode()));
    }
    return characters;
}

} // namespace

PageText::PageText(QPdfDocument& document, int page) : m_document(&document), m_page(page)
{
    read();
}

PageText::PageText(const QByteArray& copy)
    : m_copy(std::make_unique<QBuffer>()), m_copiedDocument(std::make_unique<QPdfDocument>()),
      m_document(m_copiedDocument.get()), m_page(0)
{
    m_copy->setData(copy);
    m_copy->open(QBuffer::ReadOnly);
    m_copiedDocument->load(m_copy.get());
    read();
}

void PageText::read()
{
    const QPdfSelection all = m_document->getAllText(m_page);
    const QString characters = inOwnByteOrder(all.text());
    m_runs = all.bounds();
    m_glyphCount = all.endIndex();
    // A byte order mark at the start has been taken out of the text.
    int glyph = m_copy ? m_glyphCount - int(characters.size()) : 0;
    for (const QChar character : characters) {
        // A page's text has never begun with an unnamed glyph, and what is stored counts on it.
        if (character != omittedGlyph && !(character == unnamedGlyph && glyph == 0)) {
            m_text += character == unnamedGlyph ? zeroWidthSpace : character;
            m_glyphs.push_back(glyph);
        }
        ++glyph;
    }
}

QList<QPolygonF> PageText::bounds(int start, int end) const
{
    end = std::min(end, int(m_text.size()));
    if (start < 0 || start >= end)
        return {};
    const int first = m_glyphs[start];
    return m_document->getSelectionAtIndex(m_page, first, m_glyphs[end - 1] + 1 - first).bounds();
}

std::map<int, QRectF> PageText::boxesOf(QChar character) const
{
    std::vector<int> positions;
    for (int at = 0; at < m_text.size(); ++at) {
        if (m_text[at].toCaseFolded() == character.toCaseFolded())
            positions.push_back(at);
    }
    constexpr int longestPage = 30'000; // the search takes longer with the square of a page's text
    if (positions.empty() || m_text.size() > longestPage)
        return {};
    QPdfSearchModel search;
    search.setDocument(m_document);
    search.setSearchString(character);
    const QList<QPdfLink> found = search.resultsOnPage(m_page);
    std::map<int, QRectF> boxes;
    for (qsizetype i = 0; std::ssize(positions) == found.size() && i < found.size(); ++i)
        boxes[positions[i]] = found[i].rectangles().value(0);
    return boxes;
}

int PageText::gapAt(QPointF earlier, QPointF point) const
{
    const int glyph = m_document->getSelection(m_page, earlier, point).endIndex();
    return int(std::ranges::lower_bound(m_glyphs, glyph) - m_glyphs.begin());
}

} // namespace formats
