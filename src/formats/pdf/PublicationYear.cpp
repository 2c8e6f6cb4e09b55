#include "formats/pdf/PublicationYear.h"

#include "formats/PdfFile.h"

#include <QRegularExpression>

#include <set>

namespace formats {
namespace {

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

} // namespace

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

} // namespace formats
