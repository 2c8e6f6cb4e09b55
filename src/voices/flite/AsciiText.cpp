/*
 * Rewrites a text as ASCII, one UTF-16 unit at a time, and notes for each byte the index of the
 * unit it came from. spelled gives the replacement for a unit, which may be empty or several
 * words, and the constructor limits the runs while it appends them. Bytes and origins grow
 * together, so one index serves both.
 */
#include "voices/flite/AsciiText.h"

#include <QHash>

namespace voices {
namespace {

constexpr int longestWord = 40;
constexpr int longestPunctuation = 3;

QString greekName(QChar letter)
{
    // Sigma stands twice because the final form has a code point of its own before the usual one.
    // Without it, every name from tau on would be one off.
    static const QStringList names =
        QString(
            "alpha beta gamma delta epsilon zeta eta theta iota kappa lambda mu nu xi omicron pi rho sigma "
            "sigma tau upsilon phi chi psi omega")
            .split(' ');
    // An index outside the list, even a negative one, gives an empty string.
    return names.value(letter.toLower().unicode() - u'α');
}

QString spelled(QChar character)
{
    // clang-format off
    static const QHash<char16_t, const char*> spellings{
        {u'‘', "'"}, {u'’', "'"}, {u'“', "\""}, {u'”', "\""}, {u'‐', "-"}, {u'‑', "-"}, {u'–', "-"}, {u'—', ", "},
        {u'ß', "ss"}, {u'æ', "ae"}, {u'Æ', "Ae"}, {u'œ', "oe"}, {u'Œ', "Oe"}, {u'ø', "o"}, {u'Ø', "O"},
        {u'ł', "l"}, {u'Ł', "L"}, {u'đ', "d"}, {u'ð', "th"}, {u'þ', "th"}, {u'ı', "i"}, {u'\u00ad', ""},
        {u'−', " minus "}, {u'×', " times "}, {u'÷', " divided by "}, {u'±', " plus or minus "}, {u'⁄', "/"},
        {u'<', " is less than "}, {u'>', " is greater than "}, {u'=', " equals "}, {u'+', " plus "},
        {u'≤', " is at most "}, {u'≥', " is at least "}, {u'≠', " is not "}, {u'≈', " is about "},
        {u'√', " root "}, {u'∞', " infinity "}, {u'→', " to "},
        {u'°', " degrees "}, {u'µ', " micro "}, {u'€', " euros "}, {u'£', " pounds "}, {u'¥', " yen "},
        {u'§', " section "}, {u'©', " copyright "}};
    // clang-format on
    if (const char* spelling = spellings.value(character.unicode()))
        return spelling;
    if (character.unicode() < 0x80)
        return character.isPrint() ? character : u' ';
    if (const QString name = greekName(character); !name.isEmpty())
        return ' ' + name + ' ';
    if (character.isMark())
        return {};
    // This ends the recursion: what has no parts and no spelling becomes a space.
    if (character.decompositionTag() == QChar::NoDecomposition)
        return " ";

    // An é comes apart into e and a combining accent, which is dropped as a mark.
    QString parts;
    for (const QChar part : character.decomposition())
        parts += spelled(part);
    // The spaces keep 2½ from reading as 21/2.
    return character.category() == QChar::Number_Other ? ' ' + parts + ' ' : parts;
}

} // namespace

AsciiText::AsciiText(const QString& original)
{
    int wordLength = 0;
    int punctuationLength = 0;
    const auto append = [&](char byte, int origin) {
        bytes += byte;
        origins += origin;
        wordLength = byte == ' ' ? 0 : wordLength + 1;
    };
    for (int origin = 0; origin < original.size(); ++origin) {
        for (const QChar character : spelled(original[origin])) {
            const bool isPunctuation = !character.isLetterOrNumber() && !character.isSpace();
            punctuationLength = isPunctuation ? punctuationLength + 1 : 0;
            // Six dots in a row come out as three.
            if (punctuationLength > longestPunctuation)
                continue;
            // The added space resets the count and shares the origin of the character after it. A
            // word of 100 letters becomes 40, 40 and 20.
            if (wordLength >= longestWord)
                append(' ', origin);
            append(character.toLatin1(), origin);
        }
    }
}

} // namespace voices
