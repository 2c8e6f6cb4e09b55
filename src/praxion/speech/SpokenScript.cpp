#include "praxion/speech/SpokenScript.h"

#include "formats/markup/SpokenMath.h"

#include <QLocale>
#include <QRegularExpression>

namespace {

/// With a sum and the like, all that it runs over is found as one.
QRegularExpression pattern(bool findsSums)
{
    const QString enclosed = R"((?(DEFINE)(?<enclosed>\(([^()]++|(?&enclosed))++\))))";
    const QString power = R"([¹²³⁰-ⁿˣᵀ]+|\^[\p{L}\p{N}×⊤⊥∥∞]|\^(?&enclosed))";
    // A single letter is lowered behind another one, and not in a program's names.
    const QString letter = R"((?<=(?<![\p{Lu}\p{Ll}_])\p{L}|max|min|sup|inf)_\p{L}(?![\p{Lu}\p{Ll}\p{Nd}_]))";
    const QString index = R"([₀-ₜ]+|_(?&enclosed)|)" + letter;
    const QString sum =
        R"((?<sign>∫{2,3}|[%1]|(?<!\p{L})lim)(?<lower>%2|_[\p{L}\p{N}](?![\p{Lu}\p{Ll}\p{Nd}]))(?<upper>%3)?)";
    const QString script = enclosed + power + u'|' + index;
    return QRegularExpression(findsSums ? script + u'|' + sum.arg(formats::signsWithLimits, index, power)
                                        : script);
}

bool isEnglish(const QString& language)
{
    return language.isEmpty() || QLocale(language).language() == QLocale::English;
}

} // namespace

QList<SpokenScript::Found> SpokenScript::findGapsIn(const QString& text, const QString& language)
{
    static const QRegularExpression wordlike(R"([\p{L}\p{N}])");
    // Few dots are a pause, as are those right behind a word. Others lead to a page.
    static const QRegularExpression gap(R"(_(\s*_){2,}|(?<![\p{L}\p{N}.])\.(\s?\.){7,}+(?!\s*\w+$))");
    QList<Found> gaps;
    if (!text.contains(wordlike))
        return gaps;
    for (const QRegularExpressionMatch& match : gap.globalMatch(text)) {
        const int end = int(match.capturedEnd());
        const bool isBeforeWord = end < text.size() && text[end].isLetterOrNumber();
        const QString words = isEnglish(language) ? tr(" blank") : QString(",");
        gaps.append({int(match.capturedStart()), end, isBeforeWord ? words + ' ' : words});
    }
    return gaps;
}

QList<SpokenScript::Found> SpokenScript::findIn(const QString& text, const QString& language)
{
    static const QRegularExpression script = pattern(false), scriptOrSum = pattern(true);
    static const QRegularExpression programOrAddress(R"((^|[\s(\[{=,/|"'“‘]|(://|www\.)\S*)$)");
    const bool inEnglish = isEnglish(language);
    QList<Found> scripts;
    for (const QRegularExpressionMatch& match : (inEnglish ? scriptOrSum : script).globalMatch(text)) {
        const QString found = match.captured();
        const int start = int(match.capturedStart());
        const int end = int(match.capturedEnd());
        const bool isPlain = found.front() == u'^' || found.front() == u'_';
        if (isPlain && text.left(start).contains(programOrAddress))
            continue;
        QString words = found;
        if (const QString sign = match.captured("sign"); !sign.isEmpty())
            words = ' '
                    + formats::spokenWithLimits(sign, contentOf(match.captured("lower")),
                                                contentOf(match.captured("upper")));
        else if (inEnglish)
            words = wordsOf(found, text.left(start));
        else if (found.size() > 1) // some voices have a word for one
            words = ' ' + found.normalized(QString::NormalizationForm_KC);
        if (words.startsWith(u' ') && end < text.size() && text[end].isLetterOrNumber())
            words += ' ';
        scripts.append({start, end, words});
    }
    return scripts;
}

/// What is raised or lowered, on the line, with the scripts inside it in words.
QString SpokenScript::contentOf(const QString& script)
{
    static const QRegularExpression signs(R"(^[\^_]?\(?|\)$)");
    QString text = QString(script).remove(signs).replace(u'–', u'−');
    if (text.size() < script.size()) {
        const QList<Found> inner = findIn(text, {});
        for (auto each = inner.rbegin(); each != inner.rend(); ++each)
            text.replace(each->start, each->end - each->start, each->words);
    }
    return text.normalized(QString::NormalizationForm_KC);
}

QString SpokenScript::wordsOf(const QString& script, const QString& before)
{
    // What stands after a longer word is the number of a note. A raised letter belongs to no word.
    static const QRegularExpression base(
        R"([\d)\]₀-ₜ]$|(?<![\p{Lu}\p{Ll}\p{Lo}’'])(\p{L}|[kcdmnpµμ]m|ft|yd|mi|in|ha|sec)$)");
    // Unless it is a product, as "πr", "gt" or what stands behind "=" and "(1/2)".
    static const QRegularExpression product(
        R"((?<![\p{Lu}\p{Ll}\p{Lo}.])(\p{Greek}\p{L}|(?!st|nd|rd|th)([b-df-hj-np-tv-xz]{2}|(?<=[)\p{N}])\p{L}{2}))$)"
        R"(|[=+−±×√]\s*\p{L}{2}$)");
    static const QRegularExpression charge(R"(^(\d*)([+−])$)");
    const bool isIndex = script.front() == u'_' || script.front().decompositionTag() == QChar::Sub;
    QString text = contentOf(script);
    if (isIndex)
        return text.front().isDigit() ? text : tr(" sub %1").arg(text);
    if (const auto match = charge.match(text); match.hasMatch())
        return ' ' + match.captured(1) + (match.captured(2) == u"+" ? tr(" plus") : tr(" minus"));
    if (!before.contains(base) && !before.contains(product) && !text.startsWith(u'−'))
        return ' ' + text;
    if (text == u"2" || text == u"3")
        return text == u"2" ? tr(" squared") : tr(" cubed");
    return tr(" to the power %1").arg(text.replace("−", tr(" minus ")).simplified());
}
