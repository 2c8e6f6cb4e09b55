#include "formats/pdf/LineBreaks.h"

#include "formats/decoder/Protocol.h"
#include "formats/pdf/Wording.h"

#include <QRegularExpression>

#include <algorithm>

namespace formats {

bool isKorean(QChar letter)
{
    return letter.script() == QChar::Script_Hangul;
}

QString hyphenAt(const PageLetters& letters, int hyphen, const QString& text, int next,
                 const PageContext& context)
{
    if (hyphen > 0 && letters.text[hyphen - 1] == u'_') // in a program's name: "SIZE_T_-MAX"
        return {};
    const QString rest = wordAfter(text, next);
    // "GNU/-Linux" is one word, but in German, a word may be left out there: "Suche/-behebung".
    static const QRegularExpression leftOut(R"(/-\p{Ll})");
    if (hyphen > 0 && letters.text[hyphen - 1] == u'/' && !context.elsewhere.contains(leftOut))
        return {};
    const QStringView after = QStringView(text).sliced(next);
    static const QRegularExpression german(R"(^als\s+auch\b)"); // "sowohl Vor- als auch Nachteile"
    if (after.contains(german))
        return "- ";
    // "c'est-à-dire", "chef-d'œuvre", "Stratford-upon-Avon"
    static const QRegularExpression smallWord("^((à|t|de|en|lès|sur|upon)-|d['’])");
    if (after.contains(smallWord))
        return "-";
    const QString start = wordBefore(letters.text, hyphen);
    const bool isRepeated = letters.text.first(hyphen).endsWith(rest + u'-' + start); // "day-to-day"
    const bool isOwn = isRepeated || letters.ownHyphens.contains(hyphen);
    const QString between =
        hyphenBetween(start, rest, isOwn ? start + u'-' + rest : context.elsewhere, context.breaksWords);
    const bool isWithin = after.sliced(rest.size()).startsWith(u'-'); // "well-to-do"
    return isWithin ? between.left(1) : between;
}

bool LineBreak::isWithoutBlank(QStringView before, const QString& elsewhere) const
{
    const QChar last = text[end - 1], first = next[start];
    const auto isChinese = [](QChar letter) { return fillsSquare(letter.unicode()); }; // or Japanese
    const auto isThai = [](QChar letter) { return letter >= u'\u0E00' && letter < u'\u0E80'; };
    const bool endsWithBlank = end < text.size() && text[end] == u' ';
    static const QRegularExpression address(R"([^\s/]/+$)"), typedDash(R"((\p{L}-|[,.;:?!'’])-$)");
    const QStringView ending = QStringView(text).first(end).last(std::min(end, 3));
    const bool isInAddress = last == u'/' && first.isLetterOrNumber() && address.match(ending).hasMatch();
    const bool isAtDash = (end > 1 && isTightDash(last, text[end - 2])) || typedDash.match(ending).hasMatch()
                          || (start + 1 < next.size() && isTightDash(first, next[start + 1]));
    constexpr int stem = 2; // what may follow changes with the sentence
    const bool isInKoreanWord =
        isKorean(last) && isKorean(first) && !endsWithBlank
        && elsewhere.contains(wordBefore(text, end) + wordAfter(next, start).left(stem));
    return isChinese(last) || isChinese(first) || isInAddress || isAtDash || isInKoreanWord
           || isWithinName(ending) || goesOnInAddress(before, QStringView(next).sliced(start))
           || (isThai(last) && isThai(first) && !endsWithBlank);
}

/// Whether a dash at a line's end or start has no blanks, as the character `beside` it tells:
/// "1914–1918". Other languages have one on one side: "Ana —dijo— y".
bool LineBreak::isTightDash(QChar dash, QChar beside) const
{
    if (!QStringView(u"–—").contains(dash) || beside.isSpace())
        return false;
    static const QRegularExpression longOnes(R"( —\p{L}|\p{L}— )"), shortOnes(R"( –\p{L})");
    return !text.contains(dash == u'—' ? longOnes : shortOnes);
}

/// Whether a name is parted behind its "_". On some pages whole names end with one.
bool LineBreak::isWithinName(QStringView ending) const
{
    static const QRegularExpression broken(R"([^\W_]_$)"), whole(R"([^\W_]_(?!\s*[\r\n])\W)");
    return next[start].isLetterOrNumber() && ending.contains(broken) && !text.contains(whole);
}

} // namespace formats
