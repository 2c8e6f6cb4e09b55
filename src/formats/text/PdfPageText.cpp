#include "formats/text/PdfPageText.h"

#include "formats/text/SectionTextBuilder.h"

#include <algorithm>

namespace formats {
namespace {

/// The length that most of the page's running text has.
qsizetype fullLineLength(const QList<QStringView>& lines)
{
    std::vector<qsizetype> lengths;
    for (QStringView line : lines)
        lengths.push_back(line.trimmed().size());
    const auto upperQuartile = lengths.begin() + qsizetype(lengths.size()) * 3 / 4;
    std::ranges::nth_element(lengths, upperQuartile);
    return *upperQuartile;
}

bool endsParagraph(QStringView line, QStringView next, qsizetype fullLength)
{
    if (line.isEmpty() || next.isEmpty() || QStringView(u"•◦▪‣").contains(next.front()))
        return true;
    if (next.front().isLower())
        return false;
    const bool endsSentence = QStringView(u".!?:。”\"").contains(line.back());
    return line.size() < fullLength * (endsSentence ? 0.85 : 0.6);
}

} // namespace

SectionText textOfPdfPage(const QString& characters, int pageIndex, const QString& language)
{
    const QList<QStringView> lines = QStringView(characters).split(u'\n');
    const qsizetype fullLength = fullLineLength(lines);
    const TextBlock paragraph{.language = language};

    SectionTextBuilder builder(pageIndex);
    builder.startBlock(paragraph);
    int index = 0;
    for (qsizetype i = 0; i < lines.size(); ++i) {
        builder.append(lines[i], Cfi::inPdf(pageIndex, index));
        builder.appendGap();
        index += int(lines[i].size()) + 1;
        if (endsParagraph(lines[i].trimmed(), lines.value(i + 1).trimmed(), fullLength))
            builder.startBlock(paragraph);
    }
    return builder.finish();
}

} // namespace formats
