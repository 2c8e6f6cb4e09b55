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
        QRectF box;
    };

    /// A file that cannot be read has no pages.
    explicit PdfSource(const QString& filePath);
    /// For a PDF of our own making, whose pages are neither cropped nor turned.
    explicit PdfSource(const QByteArray& data);

    const QList<QSizeF>& pageSizes() const { return m_pageSizes; }

    /// Null if the page cannot be drawn, or was given up while it waited for its turn.
    QImage render(int page, QSize pixels, const std::stop_token& stop = {});
    QString text(int page);
    QList<Line> lines(int page);
    /// One step along the line as it is read: its script and a turned page both have a say.
    QPointF directionOf(int page, const Line& line);
    QList<PdfLink> links(int page);

    /// Around the characters from `start` up to `end`, which may lie past the last.
    QList<QRectF> boxes(int page, int start, int end);

    /// The gap between two characters that is nearest to `point`; none on a page without text.
    std::optional<int> caretAt(int page, QPointF point);

private:
    struct PageText
    {
        QString text;
        std::optional<QList<Line>> lines;
        std::map<std::pair<int, int>, QList<QRectF>> boxes;
    };

    void measurePages();
    PageText& pageText(int page);
    QRectF extent(int page, int start, int end);
    QTransform placement(int page);

    const QString m_filePath;
    QList<QSizeF> m_pageSizes;

    // All under `lockPdfLibrary`.
    const formats::PdfDocumentPtr m_document = formats::makePdfDocument();
    std::optional<formats::PdfStructure> m_structure;

    /// Qt Pdf parses a page anew for every question about its text, so the answers are kept.
    QCache<int, PageText> m_texts{32};
};
