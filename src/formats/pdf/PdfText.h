#pragma once

#include "formats/PdfFile.h"
#include "formats/pdf/PageLayout.h"
#include "formats/pdf/PageReader.h"
#include "formats/pdf/PdfCache.h"

namespace formats {

/// The text of a PDF, page by page, and how it goes on from one page to the next. Owned by the `Pdf`. For any
/// thread but the main one.
class PdfText
{
public:
    /// `file` must outlive this. What was measured over it is kept at `habitsPath`.
    explicit PdfText(PdfFile& file, const QString& habitsPath = {}, const QString& pdfPath = {})
        : m_file(file), m_habits(habitsPath, pdfPath)
    {}

    std::shared_ptr<const PageLayout> layout(int page) const;
    SectionText read(int page, const QString& language = {},
                     const std::vector<TextBlock>& headings = {}) const;
    /// What can be found on a page. A paragraph that goes on overleaf is found whole, where it begins.
    std::vector<Passage> passages(int page) const;
    /// What `range` takes in, in paragraphs. A program keeps its lines and indents.
    QString textIn(const CfiRange& range) const;

private:
    /// A word whose start ends one page, and its rest on the next.
    struct BrokenWord
    {
        TextExtent start;
        TextExtent rest;
        QString hyphen; ///< if it is the word's own
        QString end;
    };

    const PdfHabits& habits() const;
    /// What tells how to join the words that are broken on a page.
    PageContext contextFor(int page) const;
    QStringList addressesOn(int page) const;
    /// Whether the paragraph or program with which a page ends is that with which the next one begins.
    bool goesOnOverleaf(int page) const;
    /// How many blanks further in a program goes on overleaf, since each page counts indents from the
    /// outermost of its own lines; nothing if none does.
    std::optional<int> indentOverleaf(int page) const;
    /// What `range` takes in of a page, and of those after it over whose ends a program goes on.
    std::vector<std::vector<PageLine>> linesFrom(int page, const CfiRange& range) const;
    /// Whether a page's first paragraph is found on the page before.
    bool isFoundBefore(int page) const;
    std::optional<BrokenWord> brokenWordAfter(int page) const;
    std::vector<TextSpan> wordsOverPageEnds(int page) const;
    /// What parts the text of a page from that of the next.
    QString gapAfter(int page) const;

    PdfFile& m_file;
    const PdfCache<PdfHabits> m_habits;
    /// Each page is read along with those beside it.
    mutable PageCache<PageLayout> m_layouts{16};
};

} // namespace formats
