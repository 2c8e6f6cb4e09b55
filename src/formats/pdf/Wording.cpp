#include "formats/pdf/Wording.h"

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

/// Whether the parts are words, and their sum is none.
bool isCompound(const QString& before, const QString& after)
{
    // The dictionary has no pronouns.
    static const QRegularExpression others("^((any|every|some)(body|one|thing)|cannot|oneself|whoever)$",
                                           QRegularExpression::CaseInsensitiveOption);
    constexpr int shortest = 3;
    if (std::min(before.size(), after.size()) < shortest || others.match(before + after).hasMatch())
        return false;
    static const Dictionary dictionary;
    return !dictionary.knows(before + after) && dictionary.knows(before) && dictionary.knows(after);
}

} // namespace

bool isDigits(QStringView text)
{
    return std::ranges::all_of(text, [](QChar each) { return each.isDigit(); });
}

bool beginsItem(QStringView line)
{
    static const QRegularExpression item(
        R"(^([•◦▪‣▶►●■◆–∙·]\s|[•◦▪‣▶►●■◆]\w|\(?(\d{1,3}|[a-z]|[ivx]{1,4})[.)]\s|\[\w{1,8}\]\s))");
    return item.match(line).hasMatch();
}

bool beginsWithBullet(QStringView line)
{
    return !line.isEmpty() && QStringView(u"•◦▪‣▶►●■◆∙·").contains(line.front());
}

bool beginsNote(QStringView line)
{
    static const QRegularExpression mark(R"(^\s*([*†‡§¶∗]|\d{1,3}\s?[\p{L}“"(]))",
                                         QRegularExpression::UseUnicodePropertiesOption);
    return mark.match(line).hasMatch();
}

bool isEntryOfContents(QStringView line)
{
    static const QRegularExpression leader(R"((\.\s?){5,}\s*\w+$)",
                                           QRegularExpression::UseUnicodePropertiesOption);
    return leader.match(line).hasMatch();
}

bool endsSentence(QStringView line)
{
    static const QRegularExpression end(R"(([.!?:。”"]|\D[.!?”][\d*†‡∗]+)$)"); // also before a note's mark
    return end.match(line).hasMatch();
}

bool endsWithinWord(QStringView line)
{
    line = line.trimmed();
    const bool endsWithSign = line.size() > 1 && QStringView(u"-‐").contains(line.back())
                              && line[line.size() - 2].isLetterOrNumber();
    return endsWithSign || line.endsWith(brokenWord);
}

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

QString hyphenBetween(const QString& start, const QString& rest, const QString& elsewhere)
{
    // The number of a sentence may stand before the word, and that of a note or a page after it.
    static const QRegularExpression numberBefore(R"(^\p{Nd}+(?=\p{L}{3}))");
    const auto isNumber = [](QChar character) { return character.isDigit(); };
    const QString before = QString(start).remove(numberBefore);
    const QString after = rest.first(std::ranges::find_if(rest, isNumber) - rest.begin());
    if (before.isEmpty() || after.isEmpty() || std::ranges::any_of(before, isNumber))
        return "-";
    static const QRegularExpression conjunction("^(and|or|to|und|oder|bis|et|ou|y|o|e)$");
    if (conjunction.match(after).hasMatch()) {
        const QRegularExpression wholeWord("\\b" + before + after + "\\b",
                                           QRegularExpression::UseUnicodePropertiesOption);
        return elsewhere.contains(wholeWord) ? QString() : "- ";
    }
    const QString compound = before + u'-' + after;
    if (after.front().isUpper() && !(before + after).isUpper()) {
        const bool isOneWord = before.size() > 1 && elsewhere.contains(before + after);
        return isOneWord && !elsewhere.contains(compound) ? QString() : "-";
    }
    if (elsewhere.contains(before + after, Qt::CaseInsensitive))
        return {};
    return elsewhere.contains(compound, Qt::CaseInsensitive) || isCompound(before, after) ? "-" : QString();
}

} // namespace formats
