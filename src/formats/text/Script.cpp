#include "formats/text/Script.h"

#include <QRegularExpression>

namespace formats {
namespace {

// Only the real ones: voices spell out the numbers of the small letters that are made for phonetics.
constexpr QStringView raisable = u"0123456789+-−–=()in";
constexpr QStringView raised = u"⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁻⁼⁽⁾ⁱⁿ";
constexpr QStringView lowerable = u"0123456789+-−–=()aehklmnopstx";
constexpr QStringView lowered = u"₀₁₂₃₄₅₆₇₈₉₊₋₋₋₌₍₎ₐₑₕₖₗₘₙₒₚₛₜₓ";
static_assert(raisable.size() == raised.size() && lowerable.size() == lowered.size());

constexpr qsizetype longestScript = 24;

/// Whether a text is too long for a script, and only set in small type. A formula may be as long.
bool isLongText(const QString& text)
{
    static const QRegularExpression word(R"(\p{L}{3})");
    return text.size() > longestScript && text.contains(word);
}

/// Of "1st", "Mme" and "LaTeX", and the mark beside a name.
bool isEnding(const QString& text, QChar before)
{
    static const QRegularExpression ending(
        R"(^([\da-zIVXLC)](st|nd|rd|th)|\d(ST|ND|RD|TH)|[\dIVXLC](er?|[eè]?re|è?me|nde?)s?)"
        R"(|[\d.](er|[dmnrtv][ao]|[ao]s|de|ste)|M(me|lle|gr)|D(ra|na|ña)|S(ra|te|ta)|Cie|Vve)"
        R"(|[Nn]os?|.(TM|SM)|LA)\.?$)");
    return (before + text).contains(ending);
}

/// With the rest of the name behind it, as "Geo^e Washington" or "M^r Darcy".
bool isOfShortName(const QString& context)
{
    static const QRegularExpression name(
        R"(^(\p{Lu}\p{Ll}{1,4}\^[d-z]\p{Ll}{0,3}|[DMS]\^rs?|S\^t|W\^m)\.?[\s\xA0]+\p{Lu}\p{Ll})");
    return context.contains(name);
}

/// Of a manuscript's leaves, as "fol. 17r–18v".
bool isSideOfLeaf(const QString& text, const QString& before)
{
    static const QRegularExpression leaf(R"((\b[Ff](ols?|f)?\.\s*|^–)\d+$)");
    return (text == u'r' || text == u'v') && before.contains(leaf);
}

/// Of "2ª edición".
bool isOrdinal(const QString& context)
{
    static const QRegularExpression ordinal(R"(^(.*[\d.]|[DM])\^a[\s\xA0]+(\p{L}{3}|ed\b))");
    return context.contains(ordinal);
}

} // namespace

Script Script::of(Height height, const QString& text, const QString& before, const QString& after)
{
    static const QRegularExpression word(R"([\p{L}\p{N}∞⊤⊥∥]|^[+−–×-]$)"); // or an ion's charge, or units
    static const QRegularExpression dots(R"(^[·⋅⋯]+$)");                   // for what a mean is taken over
    static const QRegularExpression lastWord(R"([\p{L}\d.]*$)");
    static const QRegularExpression numbersOfNotes(R"(^[\d\s,;[\]]+(–[\d\s,;[\]]+)*$)");
    static const QRegularExpression markOfNote(R"(^(\*(?!\p{L}$)|∗\d|[＊†‡※→[［（〔]|(?!ℵ)\p{Lo}))");
    static const QRegularExpression convolution(R"((?<!\p{L})[\p{Latin}\p{Greek}]\^[*∗]\d+$)");
    // In the digits of another script, behind a word.
    static const QRegularExpression otherNumber(R"([\p{L}\p{M}]{2}\p{Po}?\^(?!\d)\p{Nd}+$)");
    static const QRegularExpression whole(R"(^(.|[\d.]+)$)"), enclosed(R"(^\([^()]*\)$)");
    static const QRegularExpression typedFlat(R"(\p{L}\p{Lu}\^\d+\p{L}$|\^½$)"); // "HbA1c", "5-HT2A", "t½"
    const bool isRaised = height == Height::Raised;
    const QChar previous = before.isEmpty() ? QChar() : before.back();
    const QString context =
        lastWord.match(before.right(longestScript)).captured() + u'^' + text + after.left(longestScript);
    const bool isScript = text.contains(word) || (!isRaised && text.contains(dots));
    if (isLongText(text) || !isScript
        || (isRaised ? isEnding(text, previous) || isOfShortName(context) || isSideOfLeaf(text, before)
                     : previous == u'T' && text == u"E"))
        return {height};
    if (isRaised && text.contains(numbersOfNotes))
        return {.height = height, .isLifted = true, .isOfNotes = true};
    const auto canLift = [height](QChar each) { return each.isSpace() || !lifted(each, height).isNull(); };
    static const QRegularExpression words(R"(\p{L}{2} +\p{L})"); // as below "max"
    if ((std::ranges::all_of(text, canLift) && !text.contains(words))
        || (isRaised && (text == degree || isOrdinal(context))))
        return {height, true};
    const QString whereItStands = before.right(3) + u'^' + text;
    if ((text.contains(markOfNote) && !whereItStands.contains(convolution))
        || whereItStands.contains(isRaised ? otherNumber : typedFlat))
        return {height};
    const QString sign = isRaised ? "^" : "_";
    if (text.contains(enclosed))
        return {height, false, sign};
    if (!text.contains(whole))
        return {height, false, sign + '(', ")"};
    // Or else what follows would seem to be a part of it.
    return {height, false, sign, !after.isEmpty() && after.front().isLetterOrNumber() ? " " : ""};
}

QChar Script::lifted(QChar character, Height height)
{
    const bool isRaised = height == Height::Raised;
    const qsizetype index = (isRaised ? raisable : lowerable).indexOf(character);
    return index < 0 ? QChar() : (isRaised ? raised : lowered)[index];
}

QString Script::lifted(QString part) const
{
    if (!isLifted)
        return part;
    if (height == Height::Raised)
        part.replace(degree, u'°').replace(u'a', u'ª');
    for (QChar& character : part) {
        const bool isMinus = character != u'–' || !isOfNotes;
        if (const QChar other = lifted(character, height); isMinus && !other.isNull())
            character = other;
    }
    return part;
}

} // namespace formats
