#include "formats/text/WordBreaks.h"

#include <QRegularExpression>
#include <unicode/ubrk.h>

#include <algorithm>
#include <memory>

namespace formats {
namespace {

/// Such as "Fe₃(PO₄)₂", "10⁻³", "¹⁴C" and "e^(rt)". What is raised behind a longer word, or before it, is the
/// number of a note.
constexpr QStringView formulaPattern = uR"(
    (?(DEFINE)
        (?<letter> [\p{Latin}\p{Greek}\p{Cyrillic}\p{M}µ\d] )
        (?<point> (?<=\d) [.,] (?=\d) )
        (?<number> [¹²³⁰⁴-⁹] )
        (?<script> [ⁱ⁺-ₜ] | (?<! \p{L}{3} | \p{L}{3}\) ) (?&number) | (?&number) (?= (?&number)*[⁺⁻] )
            | \^[\p{L}\p{N}] | [\^_]\([^()\s]*\) )
        (?<group> [(\[] ( (?&letter) | (?&script) | \( ((?&letter) | (?&script))+ \) )+ [)\]] (?= (?&script) ) )
    )
    (?<! (?&letter) )
    ( ((?&letter) | (?&point) | (?&group))+ (?&script)
        | (?<! [¹²³⁰-ₜ] ) [¹²³⁰-ₜ]+ (?= (?&letter) ) (?! \p{L}{3} ) )
    ( (?&letter) | (?&script) | (?&group) | · (?= (?&letter) ) )*
)";

/// With letters in place of each formula, for ICU to take it for one word. The page script does so, too.
QString withWholeFormulas(QStringView text)
{
    static const QRegularExpression formula(formulaPattern.toString(),
                                            QRegularExpression::ExtendedPatternSyntaxOption);
    QString letters = text.toString();
    for (const QRegularExpressionMatch& match : formula.globalMatch(QString(letters)))
        std::fill_n(letters.begin() + match.capturedStart(), match.capturedLength(), u'x');
    return letters;
}

} // namespace

std::vector<WordSegment> wordSegmentsOf(QStringView text)
{
    const QString letters = withWholeFormulas(text);
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UBreakIterator, decltype(&ubrk_close)> breaks(
        ubrk_open(UBRK_WORD, "", QStringView(letters).utf16(), int(letters.size()), &error), ubrk_close);
    if (U_FAILURE(error))
        return {{{0, int(text.size())}, true}};
    std::vector<WordSegment> segments;
    for (int start = ubrk_first(breaks.get()), end = 0; (end = ubrk_next(breaks.get())) != UBRK_DONE;
         start = end)
        segments.push_back({{start, end}, ubrk_getRuleStatus(breaks.get()) >= UBRK_WORD_NONE_LIMIT});
    return segments;
}

} // namespace formats
