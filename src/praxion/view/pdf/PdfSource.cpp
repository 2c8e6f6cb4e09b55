/*
 * Fetches a PDF's pictures, text, places and links page by page, for callers that would rather
 * have an empty answer than an exception from a decoder that isn't there. Those questions go
 * through `orEmpty`, which asks again a few times first. Places and links also go through a cache
 * for each page, inside that helper, so a new attempt repeats the whole lookup.
 */
#include "praxion/view/pdf/PdfSource.h"

#include "formats/Pdf.h"

namespace {

/// Each may take ten seconds.
constexpr int attemptsOnBusyComputer = 6;

/// Without a decoder, a page is as one that can't be read. As that is remembered, a busy computer is given
/// time.
template <typename F>
std::invoke_result_t<F> orEmpty(F ask)
{
    // With up to ten seconds each, six attempts can hold the calling thread for a minute. Other
    // exceptions aren't caught here and reach the caller at once.
    for (int attempt = 1; attempt <= attemptsOnBusyComputer; ++attempt) {
        try {
            return ask();
        } catch (const formats::DecoderUnavailable&) {
        }
    }
    // The empty value depends on what was asked: a null image, an empty list or a null pointer.
    return std::invoke_result_t<F>();
}

} // namespace

// The sizes are read through `m_pdf`, which is declared first and so is set first; the parameter
// has been moved from by then.
PdfSource::PdfSource(std::shared_ptr<const formats::Pdf> pdf)
    : m_pdf(std::move(pdf)), m_pageSizes(m_pdf->pageSizes().begin(), m_pdf->pageSizes().end())
{}

PdfSource::PdfSource(const QString& filePath) : PdfSource(std::make_shared<formats::Pdf>(filePath)) {}

PdfSource::PdfSource(const QByteArray& data) : PdfSource(std::make_shared<formats::Pdf>(data)) {}

QImage PdfSource::render(int page, QSize pixels, const std::stop_token& stop)
{
    return orEmpty([&] { return m_pdf->file().draw(page, pixels, stop); });
}

formats::SectionText PdfSource::paragraphs(int page)
{
    return orEmpty([&] { return m_pdf->readText(page); });
}

std::vector<formats::Passage> PdfSource::passages(int page)
{
    std::vector<formats::Passage> found = orEmpty([&] { return m_pdf->readSection(page).passages; });
    // Asked separately, so that if either page fails, what was found on the other is still
    // returned. The page's own passages come first.
    const auto before = orEmpty([&] { return m_pdf->readSection(page - 1).passages; });
    std::ranges::copy(before, std::back_inserter(found));
    return found;
}

QString PdfSource::textIn(const formats::CfiRange& range)
{
    return orEmpty([&] { return m_pdf->text().textIn(range); });
}

std::shared_ptr<const PdfPlaces> PdfSource::places(int page)
{
    const auto places = orEmpty([&] {
        return m_places.get(page, [this, page] {
            return PdfPlaces(*m_pdf->file().letters(page), *m_pdf->text().layout(page));
        });
    });
    // A null pointer is replaced here, so that callers get an object without places and needn't
    // check.
    return places ? places : std::make_shared<const PdfPlaces>();
}

QList<PdfLink> PdfSource::links(int page)
{
    const auto links =
        orEmpty([&] { return m_links.get(page, [this, page] { return m_pdf->file().links(page); }); });
    return links ? QList<PdfLink>(links->begin(), links->end()) : QList<PdfLink>();
}

std::set<int> PdfSource::pagesInContents() const
{
    std::set<int> pages;
    // Entries without a location are left out, and several that lead to one page count once.
    for (const formats::ContentsEntry& entry : m_pdf->readNavigation().contents) {
        if (entry.location)
            pages.insert(entry.location->spineIndex());
    }
    return pages;
}
