#include "formats/pdf/Wording.h"

#include "formats/decoder/Protocol.h"
#include "platform/dictionary/Dictionary.h"

#include <QRegularExpression>
#include <QSet>

#include <algorithm>

namespace formats {
namespace {

bool isPartOfWord(QChar character)
{
    return character.isLetterOrNumber() || character.isMark() || character == wordJoiner;
}

/// Whether a text is in the language that has these among its commonest words.
bool hasWords(const QString& text, const QStringList& words)
{
    constexpr int charactersPerWord = 500; // most books have three articles in as many
    qsizetype count = 0;
    for (const QString& word : words)
        count += text.count(u' ' + word + u' ');
    return count * charactersPerWord > text.size();
}

bool isEnglish(const QString& text)
{
    return hasWords(text, {"the"});
}

const Dictionary& dictionary()
{
    static const Dictionary words;
    return words;
}

/// Whether a word is broken there that has no hyphen of its own. The dictionary lacks pronouns, and knows
/// some endings as words. Many write "non-linear", though it knows "nonlinear".
bool isOneWord(const QString& before, const QString& after)
{
    static const QRegularExpression unknown(
        "(?i)^((any|every|some)-(body|one|thing)|can-not|one-self|pro-grammatic|who-ever|to-wards?|ver-sus)$"
        "|-(able|ably|ally|dis|ers|est|ful|fully|hood|ism|ness|selves|ted|teth|ting|ward)$|\\w{4}-less$");
    static const QRegularExpression inflection("(ly|s)$"); // of a word that may be known without it
    static const QRegularExpression apart("(?i)^(multi-(?!pl|tud)|neo-|non-(?!ethe|sens))");
    const QString compound = before + u'-' + after, joined = before + after;
    return unknown.match(compound).hasMatch()
           || (!apart.match(compound).hasMatch()
               && (dictionary().knows(joined) || dictionary().knows(QString(joined).remove(inflection))));
}

/// Whether all parts are English words. Texts in other languages have English names as well, but short parts
/// may be theirs: "Mon-tag", "sou-vent", and so may a German noun: "Start-datum".
bool isCompound(const QString& compound, bool inEnglish)
{
    // The dictionary lacks words such as those in "so-called" and "son-in-law".
    static const QRegularExpression smallWords(
        "(?i)^(and|by|in(?=-laws?$)|of|or|so|the|to)(?=-)|(?<=-)(by|in|of|the|to|up)$");
    const QString longWords = inEnglish ? QString(compound).remove(smallWords) : compound;
    const int shortest = inEnglish ? 3 : 5;
    if (!inEnglish && compound.front().isUpper())
        return false;
    return std::ranges::all_of(longWords.split('-', Qt::SkipEmptyParts), [&](const QString& word) {
        return word.size() >= shortest && dictionary().knows(word);
    });
}

/// Whether the title has other words that begin so with a hyphen, and none without: "non-zero" tells how to
/// write "non-linear".
bool isUsuallyApart(const QString& before, const QString& elsewhere)
{
    const auto has = [&](const char* rest) {
        return elsewhere.contains(
            QRegularExpression("(?<!\\p{L})" + before + rest, QRegularExpression::CaseInsensitiveOption));
    };
    return has("-\\p{L}") && !has("\\p{L}{3}");
}

/// Whether French or Portuguese writes a word with a hyphen: before the pronoun behind a verb, as in
/// "sont-ils" and "sugere-se", and where no other word ends or begins so.
bool isHyphenatedByGrammar(const QString& compound, const QString& elsewhere)
{
    static const QRegularExpression french(
        "(?i)([td]-(ils?|elles?|on)|[sx]-tu|(ez|ons)-(les?|la|lui|leur|en|y)|-(je|moi|toi|nous|vous))$"
        "|(-(mêmes?|desso?us|delà)|^(celui|celles?|ceux)-(ci|là)|^(mots?|porte)-clés?)$"
        "|^(est-ce|peut-être|là-bas|en-têtes?|quelques-une?s)$"
        "|^(après|arrière|avant(?!-age)|demi|sous(?!-(tra[ciy]|cri)))-"
        "|^(quatre|vingt|trente|quarante|cinquante|soixante)-(?!aine)");
    static const QRegularExpression portuguese(
        "(?i)([mrz]-(se|lhes?)|[eio]u-se|^(?!fra|qua)[^áéíóúâêôãõ]{2,}[ae]-se|\\w{3}e-lhes?)$"
        "|(\\w{2}[ae]-[ao]|[áêéíô]-l[ao]s?|-feiras?)$"
        "|^(não|pós|pré(?!-(vi[ao]|[dm]io))|recém)-",
        QRegularExpression::UseUnicodePropertiesOption);
    return (french.match(compound).hasMatch() && hasWords(elsewhere, {"le", "les", "des", "une", "est"}))
           || (portuguese.match(compound).hasMatch()
               && hasWords(elsewhere, {"não", "um", "uma", "com", "ao"}));
}

/// Whether a German noun goes on with another: behind a hyphen, that would have its capital.
bool isGermanNoun(const QString& before, const QString& after, const QString& elsewhere)
{
    return before.front().isUpper() && before.back().isLower() && after.front().isLower()
           && elsewhere.contains(after.front().toUpper() + after.sliced(1))
           && !elsewhere.contains(before + u'-' + after) && hasWords(elsewhere, {"und", "der"});
}

/// The web address in which `text` ends, or the number that finds a paper there; empty if there is none.
QString addressAtEnd(QStringView text)
{
    static const QRegularExpression address(R"((://|www\.|\b10\.\d{4,}/)\S*$)");
    return address.match(text).captured();
}

} // namespace

bool isDigits(QStringView text)
{
    return std::ranges::all_of(text, [](QChar each) { return each.isDigit(); });
}

QChar firstSign(QStringView words)
{
    const auto sign = std::ranges::find_if(words, [](QChar each) { return each.isLetterOrNumber(); });
    return sign == words.end() ? QChar() : *sign;
}

bool beginsItem(QStringView line)
{
    static const QRegularExpression item(
        R"(^([•◦▪‣▶►●■◆–—∙·]\s|[□○❏❐❑❒❖➢☐☑☒]\s\S|[•◦▪‣▶►●■◆]\w|\(?(\d{1,3}|[a-z]|[ivx]{1,4})(\.|\s?\))\s|\[\w{1,8}\]\s))");
    return item.match(line).hasMatch();
}

bool enumerates(QStringView line)
{
    static const QRegularExpression items(R"(^\((i|a|1)\)\s.*\((ii|b|2)\)\s)");
    return items.match(line).hasMatch();
}

bool beginsWithBullet(QStringView line)
{
    return !line.isEmpty() && QStringView(u"•◦▪‣▶►●■◆∙·□○❏❐❑❒❖➢☐☑☒").contains(line.front());
}

bool beginsNote(QStringView line)
{
    static const QRegularExpression mark( // and no "§ 438"
        R"(^\s*([*†‡¶∗⋆⋄①-⑳]|§(?!§|\s?\d)|\d{1,3}\.?\s?[\p{L}“"(]))",
        QRegularExpression::UseUnicodePropertiesOption);
    return mark.match(line).hasMatch();
}

bool beginsCaption(QStringView line)
{
    static const QRegularExpression caption(
        R"(^(Figure|FIGURE|Fig\.?|FIG\.|Table|TABLE|Algorithm|Listing|Abbildung|Abb\.|Tabelle|Tab\.|Tableau|)"
        R"(Figura|Tabla|Tabella|Tabela|Figuur|Tabel|Рисунок|Рис\.|Таблица)\s*[\dIVX.]+\s*[:.|–—])");
    return caption.match(line).hasMatch();
}

bool isEntryOfContents(QStringView line)
{
    static const QRegularExpression leader(R"(((\.\s?){5,}\s*\w+|(\s\.){4}\s+\d+)$)",
                                           QRegularExpression::UseUnicodePropertiesOption);
    return leader.match(line).hasMatch();
}

bool goesOnLower(QStringView line)
{
    static const QRegularExpression start(R"(^(\(|[\d.,]*\d[,)%]+\s)?\p{Ll})");
    return start.match(line).hasMatch();
}

bool isSentence(QStringView line)
{
    constexpr int leastPairs = 20;
    static const QRegularExpression pair("\\p{L}{2}");
    return line.count(pair) >= leastPairs;
}

bool endsSentence(QStringView line)
{
    // A quotation may end within a sentence. A note's mark may follow either.
    static const QRegularExpression end(R"(([.!?:。．"]|\D[.!?][\d*†‡∗]+|(?<![\p{L}\p{N},])”[\d*†‡∗]*)$)");
    return end.match(line).hasMatch();
}

bool isAnswered(QStringView line, QStringView next)
{
    static const QRegularExpression speechEnd(R"([.!?…—]\s?[”’»“«"]$)"), speech(R"(^[—–―]\s?[^\s\p{Ll}])");
    if (next.contains(speech))
        return line.contains(speech);
    return !next.isEmpty() && QStringView(u"“‘«„»\"").contains(next.front())
           && speechEnd.match(line).hasMatch();
}

bool endsWithinWord(QStringView line)
{
    line = line.trimmed();
    static const QRegularExpression sign(R"([\p{L}\p{N}]_?\x{2060}?/?[-‐]$)"); // the hyphen may be set apart
    return line.endsWith(brokenWord) || line.contains(sign);
}

bool endsInAddress(QStringView text)
{
    return !addressAtEnd(text).isEmpty();
}

bool goesOnInAddress(QStringView text, QStringView next)
{
    // A sentence may end with an address.
    static const QRegularExpression parted(
        R"((?<![/)])\.\n(\p{Ll}{2}|[\p{L}-]+\.\p{Ll})|[_=?&#%~]\n[\p{L}\p{N}])");
    static const QRegularExpression partedNumber(
        R"(\b10\.\d{4,}/\S*(\.|\(\w+\))\n\d{2}|\bdoi:\n10\.\d{4}|\bhttps?:\n//)");
    const QString ends = QString("%1\n%2").arg(text.right(60), next.left(30));
    return (endsInAddress(text) && parted.match(ends).hasMatch()) || partedNumber.match(ends).hasMatch();
}

bool isAddressIn(const QStringList& links, QStringView text, const QString& rest)
{
    const QString address = addressAtEnd(text) + rest;
    return !rest.isEmpty() && std::ranges::any_of(links, [&](const QString& link) {
        return link.contains(address, Qt::CaseInsensitive);
    });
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

bool breaksWords(const QString& text)
{
    static const QRegularExpression brokenWords("(\\p{L}+)(?:\uFFFE|‐\\s*\n)(\\p{L}+)"),
        wholeWords("(?<![\\p{L}\uFFFE])\\p{L}+(?![\\p{L}\uFFFE])");
    QSet<QString> words;
    for (const auto& word : wholeWords.globalMatch(text))
        words.insert(word.captured().toLower());
    const auto isKnown = [&](const QString& word) {
        return words.contains(word.toLower()) || (word.size() > 2 && dictionary().knows(word));
    };
    const bool inEnglish = isEnglish(text);
    int unknown = 0, compounds = 0, others = 0;
    for (const auto& word : brokenWords.globalMatch(text)) {
        const QString rest = word.captured(2);
        const bool isOneWord = isKnown(word.captured(1) + rest);
        ++(isOneWord ? others : compounds);
        if (isKnown(rest))
            continue;
        if (isOneWord || (inEnglish && !isKnown(word.captured(1)) && rest.front().isLower()))
            return true;
        ++unknown;
    }
    constexpr int charactersPerName = 10'000; // which may be all that is unknown
    return text.size() < charactersPerName * (unknown + 1) || others >= compounds;
}

QString hyphenBetween(const QString& start, const QString& rest, const QString& elsewhere, bool breaksWords)
{
    // The number of a sentence may stand before the word, and that of a note or a page after it.
    static const QRegularExpression numberBefore(R"(^\p{Nd}+(?=\p{L}{3}))");
    const auto isNumber = [](QChar character) { return character.isDigit(); };
    const QString before = QString(start).remove(numberBefore);
    const QString after = rest.first(std::ranges::find_if(rest, isNumber) - rest.begin());
    if (before.isEmpty() || after.isEmpty() || std::ranges::any_of(before, isNumber))
        return "-";
    const QString compound = before + u'-' + after;
    const bool inEnglish = isEnglish(elsewhere);
    static const QRegularExpression conjunction("^(and|or|to|und|oder|bis|et|ou|y|o|e)$");
    const bool isEnding = after == "to" && !inEnglish && !elsewhere.contains(compound); // as in "sta-to"
    const bool isByGrammar = isHyphenatedByGrammar(compound, elsewhere);
    if (conjunction.match(after).hasMatch() && !isEnding && !isByGrammar) {
        const QRegularExpression wholeWord("\\b" + before + after + "\\b",
                                           QRegularExpression::UseUnicodePropertiesOption);
        return elsewhere.contains(wholeWord) ? QString() : "- ";
    }
    if (after.front().isUpper() && !(before + after).isUpper()) {
        const bool isOneWord = before.size() > 1 && elsewhere.contains(before + after);
        return isOneWord && !elsewhere.contains(compound) ? QString() : "-";
    }
    const auto countOf = [&](const QString& spelling) {
        return elsewhere.count(spelling, Qt::CaseInsensitive);
    };
    const auto joined = countOf(before + after);
    if ((joined > 0 && joined >= countOf(compound)) || isGermanNoun(before, after, elsewhere))
        return {};
    // No line breaks a word behind its first letter, nor an abbreviation: "x-axis", "SQL-based".
    const bool isAbbreviated = (before.size() == 1 || before.isUpper()) && !after.isUpper();
    const bool isHyphenated = !breaksWords || isAbbreviated || isByGrammar
                              || elsewhere.contains(compound, Qt::CaseInsensitive)
                              || (!isOneWord(before, after)
                                  && (isUsuallyApart(before, elsewhere) || isCompound(compound, inEnglish)));
    return isHyphenated ? "-" : QString();
}

} // namespace formats
