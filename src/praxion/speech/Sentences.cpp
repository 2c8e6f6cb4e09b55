#include "praxion/speech/Sentences.h"

#include <QRegularExpression>
#include <QTextBoundaryFinder>

QList<formats::TextExtent> sentencesOf(const QString& text)
{
    // A stop with no blank after it, as the first in "Ph.D.", or one of initials, of a short form, or of an
    // item's number.
    static const QRegularExpression abbreviation(
        R"(\.$|^(\d{1,3}|\p{Ll}{1,4})\.\s*$|(^|[\s(])(\p{Lu}(\.\p{Lu}\p{Ll}{0,4})*)"
        R"(|Dr|Mrs?|Ms|Prof|St|Figs?|Eqs?|No|Ch|Vol|pp?|vs|cf|ca|al|e\.g|i\.e)\.\s*$)");
    constexpr int enoughForAbbreviation = 10;
    QList<formats::TextExtent> sentences;
    bool goesOn = false;
    QTextBoundaryFinder finder(QTextBoundaryFinder::Sentence, text);
    for (int start = 0, end; (end = int(finder.toNextBoundary())) > 0; start = end) {
        if (goesOn)
            sentences.last().end = end;
        else
            sentences.append({start, end});
        goesOn = text.sliced(start, end - start).right(enoughForAbbreviation).contains(abbreviation);
    }
    return sentences;
}
