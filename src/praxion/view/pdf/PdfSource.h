#pragma once

#include "formats/SectionText.h"
#include "formats/decoder/Protocol.h"
#include "praxion/view/pdf/PdfRows.h"

#include <QCache>
#include <QImage>

#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <stop_token>

namespace formats {
class Pdf;
}

using formats::PdfLink;

/// The pictures and the geometry of a PDF's pages, in points from the top left corner of a page as it
/// is shown. Shared by the parts of one renderer, and by its print jobs. All but the sizes is slow, and for a
/// worker thread.
class PdfSource
{
public:
    /// The characters from `start` up to `end` of a page's text, without blanks at either end.
    struct Line
    {
        int start;
        int end;
    };

    /// These throw FormatError.
    explicit PdfSource(std::shared_ptr<const formats::Pdf> pdf);
    explicit PdfSource(const QString& filePath);
    explicit PdfSource(const QByteArray& data);

    /// Between them, they stand in almost every line, and many times in a line of prose.
    static constexpr QStringView commonLetters = u"etanr01";

    const QList<QSizeF>& pageSizes() const { return m_pageSizes; }

    /// Null if the page cannot be drawn, or was given up while it waited for its turn.
    QImage render(int page, QSize pixels, const std::stop_token& stop = {});
    QString text(int page);
    formats::SectionText paragraphs(int page);
    /// As formats::Pdf::textIn.
    QString textIn(const formats::CfiRange& range);
    /// Around each line of `page` that `range` takes in.
    QList<QRectF> boxesOf(const formats::CfiRange& range, int page);
    QList<Line> lines(int page);
    /// Null if nothing of it is printed.
    QRectF boxOf(int page, const Line& line);
    /// One step along the line as it is read: its script and a turned page both have a say.
    QPointF directionOf(int page, const Line& line);
    QList<PdfLink> links(int page);
    /// Quick for a page that was found to have none.
    bool hasLinks(int page);
    /// Those that an entry leads to.
    std::set<int> pagesInContents() const;

    /// Around the characters from `start` up to `end`, which may lie past the last.
    QList<QRectF> boxes(int page, int start, int end);

    /// Where each character like one of these stands, whatever its case, by its position in the text. Each
    /// kind takes as long as a call of `boxes`.
    std::map<int, QRectF> placesOf(int page, QStringView characters);
    PdfRows rowsOn(int page);

    /// The gap between two characters that a pointer at `point` means; none on a page without text. A drag
    /// that is still level with the line where it began, at `origin`, stays on it: past the line's end may
    /// lie another column.
    std::optional<int> caretAt(int page, QPointF point, std::optional<QPointF> origin = std::nullopt);
    /// Around the whole printed line that `point` lies on.
    QRectF rowAround(int page, QPointF point);
    /// Where the first line starts that lies below and to the right of `corner`.
    std::optional<int> lineBelow(int page, QPointF corner);

private:
    /// The characters from `start` up to `end`. Those that are read backward run to the left, or up the page.
    struct RowText
    {
        int start = 0;
        int end = 0;
        bool isBackward = false;
    };

    struct PageText
    {
        QString text;
        std::optional<PdfRows> rows;
        std::map<int, RowText> rowTexts;
        std::map<std::pair<int, int>, QList<QRectF>> boxes;
        std::map<QChar, std::vector<std::pair<int, QRectF>>> places;
    };

    /// Under `m_mutex`.
    PageText& pageText(int page);
    const PdfRows& rows(int page);
    int caretInRow(int page, int row, QPointF point);
    RowText textOfRow(int page, int row);
    int gapAt(int page, QPointF point);
    QRectF extent(int page, int start, int end);

    const std::shared_ptr<const formats::Pdf> m_pdf;
    const QList<QSizeF> m_pageSizes;

    /// The decoder parses a page anew for every question about its text, so the answers are kept.
    QCache<int, PageText> m_texts{32};
    std::set<int> m_pagesWithoutLinks;
    std::recursive_mutex m_mutex;
};
