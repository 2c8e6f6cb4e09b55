#include "formats/Pdf.h"

#include <QRegularExpression>

#include <set>

namespace formats {
namespace {

/// Many programs put in the name of the file that they printed, or of an empty page.
QString titleIn(const PdfSummary& summary)
{
    static const QRegularExpression standIn(
        R"(^(Microsoft \w+ - .*|.*\.(dvi|e?ps|pdf|tex|docx?|rtf|odt|pptx?|xlsx?|indd|qxd)|\W*(untitled|title)\W*\d*)"
        R"(|(document|slide|presentation) ?\d+|PowerPoint Presentation)$)",
        QRegularExpression::CaseInsensitiveOption);
    const QString title = summary.title.simplified();
    return title.contains(standIn) ? QString() : title;
}

Metadata metadataOf(const PdfSummary& summary)
{
    Metadata metadata{.title = titleIn(summary),
                      .authors = {summary.author.simplified()},
                      .description = summary.subject.simplified()};
    metadata.authors.removeAll(QString());
    metadata.authors.removeIf(isStandIn);
    return metadata;
}

std::set<QString> yearsIn(const QString& text)
{
    static const QRegularExpression year(R"((?<!\d)(1[5-9]|20)\d\d(?!\d))");
    std::set<QString> years;
    for (const auto& match : year.globalMatch(text))
        years.insert(match.captured());
    return years;
}

/// The lines that name who has the rights since when. TeX's sign arrives as a "c".
QString copyrightOn(const QString& page)
{
    static const QRegularExpression notice(R"((©|\(c\)\s*(?=\d{4})|\bcopyright\W+(c\W+)?(?=\d{4}))[^\r\n]*)",
                                           QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression shortRange(R"((\d\d)(\d\d)[-–](\d\d)(?![-\d]))");
    QString notices;
    for (const auto& match : notice.globalMatch(page))
        notices += match.captured() + '\n';
    return notices.replace(shortRange, R"(\1\2-\1\3)");
}

/// The year of a line that is nothing but a date, such as "4 March 2019" or "Spring 2019".
QString dateOn(const QString& titlePage)
{
    static const QRegularExpression date(
        R"(^((\d\d?[., ]+)?\p{L}{3,}[., ]+(\d\d?(st|nd|rd|th)?[., ]+)?)?(20|19)\d\d\s*$)",
        QRegularExpression::MultilineOption | QRegularExpression::UseUnicodePropertiesOption);
    const std::set<QString> years = yearsIn(date.match(titlePage).captured());
    return years.empty() ? QString() : *years.begin();
}

/// When a PDF's text was published, by its first pages: the file itself may be many years younger, as that of
/// a scan. Empty if they don't tell.
QString publicationYear(PdfFile& file)
{
    constexpr int mostPages = 6; // a book has its imprint among them
    const QString made = file.summary().date.left(4);
    for (int page = 0; page < std::min(mostPages, file.summary().pageCount); ++page) {
        const QString text = file.characters(page);
        // One that names the year in which its file was made, and no other, is of that year.
        if (page == 0 && yearsIn(text) == std::set{made})
            return made;
        if (const std::set<QString> years = yearsIn(copyrightOn(text)); !years.empty())
            return *years.rbegin();
    }
    return dateOn(file.characters(0));
}

} // namespace

Pdf::Pdf(const QString& filePath, const QString& cachePath)
    : m_file(filePath), m_metadata(metadataOf(m_file.summary())), m_survey(cachePath, filePath),
      m_text(m_file, cachePath.isEmpty() ? cachePath : cachePath + habitsSuffix, filePath)
{}

Pdf::Pdf(const QByteArray& data)
    : m_file(data), m_metadata(metadataOf(m_file.summary())), m_survey({}, {}), m_text(m_file)
{}

QImage Pdf::readCover(QSize bounds) const
{
    constexpr QSize largestCover{2048, 2048};
    const QSizeF size =
        m_file.pageSizes(1).front().scaled(bounds.boundedTo(largestCover), Qt::KeepAspectRatio);
    return m_file.draw(0, size.toSize());
}

QString Pdf::readDate() const
{
    return publicationYear(m_file);
}

Navigation Pdf::readNavigation() const
{
    Navigation navigation{.hasOwnPageLabels = true};
    for (const PdfOutlineEntry& entry : survey().outline) {
        const auto place =
            entry.page < 0 ? std::nullopt : std::optional(Cfi::inPdf(entry.page, entry.offset));
        const QString& title = entry.title.isEmpty() ? entry.standIn : entry.title;
        navigation.contents.push_back({title, entry.depth, place});
    }
    for (const QString& label : survey().pageLabels)
        navigation.pages.push_back({label, Cfi::inPdf(int(navigation.pages.size()))});
    return navigation;
}

SectionContent Pdf::readSection(int index) const
{
    return {index < 0 || index >= sectionCount() ? std::vector<Passage>() : m_text.passages(index), {}};
}

SectionText Pdf::readText(int index) const
{
    if (index < 0 || index >= sectionCount())
        return SectionText(index);
    return m_text.read(index, m_metadata.language, survey().headingsOn(index, m_file.letters(index)->text));
}

} // namespace formats
