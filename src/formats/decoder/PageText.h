#pragma once

#include <QList>
#include <QPolygonF>
#include <QString>

class QPdfDocument;

namespace formats {

/// The text of one page as Qt Pdf has it. Places are as the file has them, but count from the top left
/// corner.
struct PageText
{
    QString characters;
    QList<QPolygonF> runs;        ///< around each stretch that is drawn in one go, in the order of the text
    int glyphCount = 0;           ///< which may be more than are in the text
    std::vector<int> glyphs = {}; ///< which of them each character is, unless they count alike

    bool isWhole() const { return glyphCount == characters.size(); }
    int glyphOf(int character) const { return glyphs.empty() ? character : glyphs[character]; }

    static PageText of(QPdfDocument& document, int page);
    /// From a copy that `NamedGlyphs` made.
    static PageText ofCopy(const QByteArray& copy);
    /// If the first character is one that Qt Pdf doesn't know, Qt takes its stand-in for the mark of the
    /// other byte order.
    QString inOwnByteOrder() const;
};

} // namespace formats
