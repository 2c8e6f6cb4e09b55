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

/// The letters before the hyphen with which the page's body ends; empty if it ends otherwise.
TextExtent wordBrokenAtEnd(int page, PdfFile& file)
{
    const QString characters = textNearby(file, page);
    const int end = characters.isEmpty() ? 0 : bodyOfPdfPage(page, file).end - 1;
    if (end <= 0 || characters[end] != brokenWord)
        return {};
    int start = end;
    while (start > 0 && isPartOfWord(characters[start - 1]))
        --start;
    return {start, end};
}

/// The letters with which that word goes on, on the next page. Something else may stand there, such as a
/// caption.
TextExtent restOfWordBrokenAtEnd(int page, PdfFile& file)
{
    const QString overleaf = textNearby(file, page + 1);
    if (overleaf.isEmpty() || wordBrokenAtEnd(page, file).length() == 0)
        return {};
    const int start = bodyOfPdfPage(page + 1, file).start;
    int end = start;
    while (end < overleaf.size() && (overleaf[end].isLower() || overleaf[end] == wordJoiner))
        ++end;
    return {start, end};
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

std::vector<TextSpan> wordsOverPageEnds(int page, PdfFile& file)
{
    std::vector<TextSpan> words;
    if (const TextExtent end = restOfWordBrokenAtEnd(page - 1, file); end.length() > 0)
        words.push_back({end, TextSpan::Kind::BrokenEnd});
    if (const TextExtent rest = restOfWordBrokenAtEnd(page, file); rest.length() > 0)
        words.push_back({wordBrokenAtEnd(page, file), TextSpan::Kind::BrokenStart,
                         file.text(page + 1).mid(rest.start, rest.length())});
    return words;
}

} // namespace formats
