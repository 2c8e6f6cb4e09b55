/*
 * Builds the label that a viewer shows for each page, from the label dictionaries that qpdf finds.
 * A label is its prefix followed by a number in the style of its range.
 */
#include "formats/decoder/PageLabels.h"

#include "formats/text/RomanNumber.h"

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFPageLabelDocumentHelper.hh>

namespace formats {
namespace {

/// Beyond, a damaged file's Roman numbers and letters would fill the memory.
constexpr long long highestWritten = 5000;

/// From "a" to "z", and on with "aa" and "bb".
QString letterNumber(long long number)
{
    // 28 gives 1 + 27 / 26 = 2 letters, each `a` + 27 % 26 = `b`, so "bb".
    return number < 1 ? QString() : QString(1 + (number - 1) / 26, QChar(char16_t(u'a' + (number - 1) % 26)));
}

QString numberIn(const std::string& style, long long number)
{
    // An unknown style counts as decimal.
    const char kind = style == "/R" || style == "/r" ? 'r' : style == "/A" || style == "/a" ? 'a' : 'd';
    const QString written = kind == 'd' || number > highestWritten ? QString::number(number)
                            : kind == 'r'                          ? romanNumber(number)
                                                                   : letterNumber(number);
    return style == "/R" || style == "/A" ? written.toUpper() : written;
}

QString labelOf(QPDFObjectHandle label, int page)
{
    // Without a label dictionary, pages count from 1.
    if (!label.isDictionary())
        return QString::number(page + 1);
    // qpdf has already moved /St on to this page: the third page of a range that starts at 1 has 3
    // here.
    QPDFObjectHandle prefix = label.getKey("/P"), style = label.getKey("/S"), number = label.getKey("/St");
    QString text = prefix.isString() ? QString::fromStdString(prefix.getUTF8Value()) : QString();
    // Without a style the label is the prefix alone.
    if (style.isName())
        text += numberIn(style.getName(), number.isInteger() ? number.getIntValue() : 1);
    return text;
}

} // namespace

std::vector<QString> pageLabelsOf(QByteArrayView file, int pageCount)
try {
    QPDF pdf;
    pdf.setSuppressWarnings(true);
    pdf.processMemoryFile("title", file.data(), size_t(file.size()));
    QPDFPageLabelDocumentHelper helper(pdf);
    std::vector<QString> labels;
    for (int page = 0; page < pageCount; ++page)
        labels.push_back(labelOf(helper.getLabelForPage(page), page));
    return labels;
} catch (const std::exception&) {
    // One failure drops the labels read so far too.
    return {};
}

} // namespace formats
