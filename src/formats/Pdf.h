#pragma once

#include "formats/PdfFile.h"
#include "formats/PdfSurvey.h"
#include "formats/Publication.h"
#include "formats/pdf/PageSection.h"

namespace formats {

/// A PDF, whose sections are its pages.
class Pdf final : public Publication
{
public:
    /// Added to `cachePath`, it names a second file, with what tells how the text is read.
    static constexpr auto habitsSuffix = "-habits";

    /// Both throw FormatError.
    explicit Pdf(const QString& filePath, QString cachePath = {});
    explicit Pdf(const QByteArray& data);

    Format format() const override { return Format::Pdf; }
    const Metadata& metadata() const override { return m_metadata; }
    int sectionCount() const override { return m_file.summary().pageCount; }
    QImage readCover(QSize bounds) const override;
    Navigation readNavigation() const override;
    SectionContent readSection(int index) const override;
    SectionText readText(int index) const override;

    /// In points.
    const std::vector<QSizeF>& pageSizes() const { return survey().pageSizes; }
    PdfFile& file() const { return m_file; }
    std::shared_ptr<const PageLayout> layout(int index) const;
    /// The text that `range` takes in, in paragraphs. A program keeps its lines and indents.
    QString textIn(const CfiRange& range) const;

private:
    const PdfSurvey& survey() const;
    const PdfHabits& habits() const;
    SectionText read(int index, const std::vector<TextBlock>& headings = {}) const;
    /// The pages around, which show how the title spells the words that are broken in `text`, if any are.
    QString spellingsFor(QStringView text, int index) const;
    /// Whether the paragraph or program with which a page ends is that with which the next one begins.
    bool goesOnOverleaf(int index) const;
    /// A word whose start ends one page, and its rest on the next.
    struct BrokenWord
    {
        TextExtent start;
        TextExtent rest;
        QString spelledRest; ///< with the hyphen, if it is the word's own
    };
    std::optional<BrokenWord> brokenWordAfter(int page) const;
    /// What parts the text of a page from that of the next.
    QString gapAfter(int page) const;
    void appendOverleaf(Passage& passage, int page) const;
    std::vector<TextSpan> wordsOverPageEnds(int index) const;
    std::vector<TextBlock> headingsOn(int index, const QString& characters) const;

    mutable PdfFile m_file;
    const Metadata m_metadata;
    const QString m_filePath;
    const QString m_cachePath;
    mutable std::mutex m_surveying;
    mutable std::optional<PdfSurvey> m_survey;
    mutable std::mutex m_measuring;
    mutable std::optional<PdfHabits> m_habits;
    mutable QCache<int, std::shared_ptr<const PageLayout>> m_layouts{
        16}; ///< each is read with those beside it
    mutable std::mutex m_layoutsMutex;
};

} // namespace formats
