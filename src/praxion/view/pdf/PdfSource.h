#pragma once

#include "formats/SectionText.h"
#include "formats/decoder/Protocol.h"
#include "formats/pdf/PdfCache.h"
#include "praxion/view/pdf/PdfPlaces.h"

#include <QImage>

#include <set>
#include <stop_token>

namespace formats {
class Pdf;
}

using formats::PdfLink;

/// The pictures and the text of a PDF's pages, in points from the top left corner of a page as it is shown.
/// Shared by the parts of one renderer, and by its print jobs. All but the sizes is slow, and for a worker
/// thread; places and links are kept, so that asking again is quick.
class PdfSource
{
public:
    /// These throw FormatError.
    explicit PdfSource(std::shared_ptr<const formats::Pdf> pdf);
    explicit PdfSource(const QString& filePath);
    explicit PdfSource(const QByteArray& data);

    const QList<QSizeF>& pageSizes() const { return m_pageSizes; }

    /// Null if the page cannot be drawn, or was given up while it waited for its turn.
    QImage render(int page, QSize pixels, const std::stop_token& stop = {});
    formats::SectionText paragraphs(int page);
    /// What can be found on `page`, with what goes on there from the page before.
    std::vector<formats::Passage> passages(int page);
    /// As formats::PdfText::textIn.
    QString textIn(const formats::CfiRange& range);
    /// Where its text stands.
    std::shared_ptr<const PdfPlaces> places(int page);

    QList<PdfLink> links(int page);
    /// Those that an entry leads to.
    std::set<int> pagesInContents() const;

private:
    const std::shared_ptr<const formats::Pdf> m_pdf;
    const QList<QSizeF> m_pageSizes;

    formats::PageCache<PdfPlaces> m_places{8};
    formats::PageCache<std::vector<PdfLink>> m_links{
        10'000}; // for whoever looks for the next page that has any
};
