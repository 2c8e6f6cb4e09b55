/*
 * Decides whether the hyphen at a line's end stays when the two parts of a word are joined.
 * `wordBefore` and `wordAfter` cut such parts out of a text. `hyphenBetween` goes from what the
 * parts show by themselves, such as digits or capitals, to how the title spells them elsewhere,
 * and turns to the dictionary last.
 */
#include "formats/pdf/Hyphens.h"

#include "formats/decoder/Protocol.h"
#include "platform/dictionary/Dictionary.h"

#include <QRegularExpression>

#include <algorithm>

namespace formats {
namespace {

bool isPartOfWord(QChar character)
{
    return character.isLetterOrNumber() || character.isMark() || character == wordJoiner;
}

bool hasWord(const QString& text, const QString& word)
{
    const auto isEdge = [&](qsizetype at) { return at < 0 || at >= text.size() || !isPartOfWord(text[at]); };
    for (qsizetype at = -1; (at = text.indexOf(word, at + 1, Qt::CaseInsensitive)) >= 0;) {
        if (isEdge(at - 1) && isEdge(at + word.size()))
            return true;
    }
    return false;
}

/// Whether the parts are words, and their sum is none.
bool isCompound(const QString& before, const QString& after, const QString& elsewhere)
{
    constexpr int shortest = 3;
    if (std::min(before.size(), after.size()) < shortest || !hasWord(elsewhere, before)
        || !hasWord(elsewhere, after))
        return false;
    const Dictionary dictionary;
    return !dictionary.knows(before + after) && dictionary.knows(before) && dictionary.knows(after);
}

} // namespace

QString wordBefore(const QString& text, int end)
{
    int start = end;
    while (start > 0 && isPartOfWord(text[start - 1]))
        --start;
    return text.sliced(start, end - start);
}

QString wordAfter(const QString& text, int start)
{
    int end = start;
    while (end < text.size() && isPartOfWord(text[end]))
        ++end;
    return text.sliced(start, end - start);
}

QString hyphenBetween(const QString& before, const QString& after, const QString& elsewhere)
{
    // Below, `front` and `back` need parts that are not empty.
    if (before.isEmpty() || after.isEmpty())
        return "-";
    static const QRegularExpression conjunction("^(and|or|to|und|oder|bis|et|ou|y|o|e)$");
    if (conjunction.match(after).hasMatch())
        return "- ";
    const auto isNumber = [](QChar character) { return character.isDigit(); };
    const bool isName = after.front().isUpper() && before.back().isLower();
    // So "Jean" and "Paul" keep their hyphen, and so do "2020" and "21".
    if (isName || std::ranges::any_of(before + after, isNumber))
        return "-";
    // The joined spelling wins if the title has both, and parts that nothing speaks for are joined
    // as well.
    if (elsewhere.contains(before + after, Qt::CaseInsensitive))
        return {};
    return elsewhere.contains(before + u'-' + after, Qt::CaseInsensitive)
                   || isCompound(before, after, elsewhere)
               ? "-"
               : QString();
}

} // namespace formats
