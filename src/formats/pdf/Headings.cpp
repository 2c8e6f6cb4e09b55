/*
 * Builds a pattern that finds a heading by the words of its title, whatever signs or line breaks
 * stand between them.
 */
#include "formats/pdf/Headings.h"

namespace formats {

QRegularExpression headingPattern(const QString& title, bool isRunIn)
{
    static const QRegularExpression betweenWords("\\W+", QRegularExpression::UseUnicodePropertiesOption);
    // Only word characters remain in the parts, so nothing has to be escaped; if there are none,
    // the pattern matches nowhere.
    const QString words = title.split(betweenWords, Qt::SkipEmptyParts).join("\\W+");
    const QString number = R"((?:\w{0,12}[^\w\n]{0,3}\d[\d.]{0,9}\W{1,9})?)";
    const QString rest = isRunIn ? R"(\b)" : R"([^\w\n]*$)";
    return QRegularExpression(words.isEmpty() ? "(?!)" : "^[^\\w\\n]*(" + number + words + ')' + rest,
                              betweenWords.patternOptions() | QRegularExpression::MultilineOption
                                  | QRegularExpression::CaseInsensitiveOption);
}

} // namespace formats
