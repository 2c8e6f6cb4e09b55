#pragma once

#include <QBuffer>
#include <QPdfDocument>

#include <map>
#include <vector>

namespace formats {

class NamedGlyphs;

/// The text of one page, and where it lies. Places are as the file has them, but count from the top left
/// corner.
///
/// Positions count in the text. Qt Pdf counts glyphs, not all of which are in it.
class PageText
{
public:
    /// `document` must outlive this.
    PageText(QPdfDocument& document, int page);
    /// From a copy that `NamedGlyphs` made.
    explicit PageText(const QByteArray& copy);

    int glyphCount() const { return m_glyphCount; }
    /// Whether each glyph is in the text, so that Qt Pdf's numbers are positions in it.
    bool isWhole() const { return m_glyphCount == m_text.size(); }

    const QString& text() const { return m_text; }
    /// Around each stretch that is drawn in one go, in the order of the text.
    const QList<QPolygonF>& runs() const { return m_runs; }
    QList<QPolygonF> bounds(int start, int end) const;
    /// The place of each character like this one, whatever its case. Empty if they can't be told apart, or
    /// are too many.
    std::map<int, QRectF> boxesOf(QChar character) const;
    /// As PdfFile::gapAt.
    int gapAt(QPointF earlier, QPointF point) const;

private:
    void read();

    std::unique_ptr<QBuffer> m_copy;
    std::unique_ptr<QPdfDocument> m_copiedDocument;
    QPdfDocument* const m_document;
    const int m_page;

    int m_glyphCount = 0;
    QString m_text;
    QList<QPolygonF> m_runs;
    std::vector<int> m_glyphs; ///< of each character, the number of its glyph
};

} // namespace formats
