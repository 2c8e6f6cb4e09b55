#include "formats/text/PdfPageBody.h"

#include "formats/text/PdfPageText.h"

namespace formats {
namespace {

/// The next on the same side, since left and right pages often have heads of their own.
constexpr std::array pagesNearby{-2, 2};

struct Line
{
    QStringList words;
    int start = 0;
    int end = 0;
};

std::vector<Line> linesOf(const QString& page)
{
    std::vector<Line> lines;
    for (const QStringView line : printedLines(page)) {
        const int start = int(line.data() - page.constData());
        if (const QString words = line.toString().simplified(); !words.isEmpty())
            lines.push_back({words.split(' '), start, start + int(line.size())});
    }
    return lines;
}

/// Nothing if there is no such page, or if it is broken, which is no reason not to read the others.
QString textNearby(PdfFile& file, int page)
{
    try {
        return page >= 0 && page < file.summary().pageCount ? file.text(page) : QString();
    } catch (const std::exception&) {
        return {};
    }
}

/// Roman ones, which the first pages have, are not counted: the next page may begin anew with 1.
bool arePageNumbers(const QString& mine, const QString& theirs, int distance)
{
    static const QRegularExpression roman("^[ivxlc]+$");
    const int number = mine.toInt();
    const int other = theirs.toInt();
    if (number > 0 && other > 0)
        return other == number + distance;
    return (number > 0 || mine.contains(roman)) && (other > 0 || theirs.contains(roman));
}

} // namespace

TextExtent bodyOfPdfPage(int page, PdfFile& file)
{
    const QString characters = file.text(page);
    const std::vector<Line> lines = linesOf(characters);
    auto first = lines.begin();
    auto last = lines.end();
    for (const int distance : pagesNearby) {
        const auto isSameWord = [distance](const QString& mine, const QString& theirs) {
            return mine == theirs || arePageNumbers(mine, theirs, distance);
        };
        const auto isShared = [&](const Line& mine, const Line& theirs) {
            return std::ranges::equal(mine.words, theirs.words, isSameWord);
        };
        const std::vector<Line> others = linesOf(textNearby(file, page + distance));
        first = std::max(first, std::ranges::mismatch(lines, others, isShared).in1);
        last = std::min(last,
                        std::mismatch(lines.rbegin(), lines.rend(), others.rbegin(), others.rend(), isShared)
                            .first.base());
    }
    return first < last ? TextExtent{first->start, std::prev(last)->end}
                        : TextExtent{0, int(characters.size())};
}

} // namespace formats
