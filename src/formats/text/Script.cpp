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

/// What is longer is only set in small type.
constexpr qsizetype longestScript = 24;

/// Of "1st", "Mme" and "LaTeX", and the mark beside a name.
bool isOnlySmall(const QString& text, QChar before)
{
    static const QRegularExpression word(R"([\p{L}\p{N}])");
    static const QRegularExpression ending(
        R"(^([\da-z)](st|nd|rd|th)|[\dIVXLC](e|er|re|è?me|nde?)|M(me|lle)|[Nn]os?|.(TM|SM)|LA|TE)$)");
    return text.size() > longestScript || !text.contains(word) || (before + text).contains(ending);
}

} // namespace

Script Script::of(Height height, const QString& text, QChar before, QChar after)
{
    static const QRegularExpression numbersOfNotes(R"(^[\d\s,;[\]]+(–[\d\s,;[\]]+)*$)");
    static const QRegularExpression markOfNote(R"(^[*＊†‡※[［（〔\p{Lo}])");
    static const QRegularExpression whole(R"(^(.|[\d.]+)$)");
    const auto canLift = [height](QChar each) { return each.isSpace() || !lifted(each, height).isNull(); };
    if (isOnlySmall(text, before))
        return {height};
    if (text.contains(numbersOfNotes))
        return {.height = height, .isLifted = true, .isOfNotes = true};
    if (std::ranges::all_of(text, canLift) || (height == Height::Raised && text == degree))
        return {height, true};
    if (text.contains(markOfNote))
        return {height};
    const QString sign = height == Height::Raised ? "^" : "_";
    if (!text.contains(whole))
        return {height, false, sign + '(', ")"};
    // Or else what follows would seem to be a part of it.
    return {height, false, sign, after.isLetterOrNumber() ? " " : ""};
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
        part.replace(degree, u'°');
    for (QChar& character : part) {
        const bool isMinus = character != u'–' || !isOfNotes;
        if (const QChar other = lifted(character, height); isMinus && !other.isNull())
            character = other;
    }
    return part;
}

} // namespace formats
