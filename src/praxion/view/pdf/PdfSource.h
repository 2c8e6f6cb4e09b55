#pragma once

#include "formats/PdfLibrary.h"
#include "formats/PdfStructure.h"

#include <QCache>
#include <QImage>
#include <QUrl>

#include <map>
#include <optional>
#include <stop_token>

/// Where a link lies on its page, and where it leads: to `url`, or else to `page`.
struct PdfLink
{
    QRectF area;
    QUrl url;
    int page = 0;
};

/// The pictures and the geometry of a PDF's pages, in points from the top left corner of a page as it
/// is shown. Shared by the parts of one renderer. All but the path and the sizes is slow, and for a worker
/// thread.
class PdfSource
{
public:
    /// A file that cannot be read has no pages.
    explicit PdfSource(const QString& filePath);

    const QString& filePath() const { return m_filePath; }
    const QList<QSizeF>& pageSizes() const { return m_pageSizes; }

    /// Null if the page cannot be drawn, or was given up while it waited for its turn.
    QImage render(int page, QSize pixels, const std::stop_token& stop);
    QString text(int page);
    QList<PdfLink> links(int page);

    /// Around the characters from `start` up to `end`, which may lie past the last.
    QList<QRectF> boxes(int page, int start, int end);

    /// The gap between two characters that is nearest to `point`; none on a page without text.
    std::optional<int> caretAt(int page, QPointF point);

private:
    struct Line
    {
        int start;
        int end;
        QRectF box;
    };

    struct PageText
    {
        QString text;
        std::optional<QList<Line>> lines;
        std::map<std::pair<int, int>, QList<QRectF>> boxes;
    };

    PageText& pageText(int page);
    const QList<Line>& lines(int page);
    QRectF extent(int page, int start, int end);
    QPointF directionOf(int page, const Line& line);
    QTransform placement(int page);

    const QString m_filePath;
    QList<QSizeF> m_pageSizes;

    // All under `lockPdfLibrary`.
    const formats::PdfDocumentPtr m_document = formats::makePdfDocument();
    std::optional<formats::PdfStructure> m_structure;

    /// Qt Pdf parses a page anew for every question about its text, so the answers are kept.
    QCache<int, PageText> m_texts{32};
};
