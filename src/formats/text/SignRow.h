#pragma once

#include <QString>

namespace formats {

/// What a font has in the places of characters that follow one another.
struct SignRow
{
    static constexpr QChar unknown = u'\uFFFD';

    QStringView font; ///< part of its name; all fonts if empty
    char16_t first;
    QStringView signs;
    QStringView newerFont = font; ///< that has the same

    QChar at(QChar character) const
    {
        const int place = character.unicode() - first;
        return place >= 0 && place < signs.size() ? signs[place] : unknown;
    }
};

/// The fonts of office programs have them where others have letters, and under codes for private use.
constexpr char16_t officeSignsStart = 0xF000;
constexpr SignRow officeSigns[] = {
    // Formulas take their Greek letters and signs from it.
    {u"Symbol", 0xF020,
     u" !∀#∃%&∍()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼"},
    {u"Symbol", 0xF0A0,
     u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪�〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭"},
    // What documents use of it, above all before the items of lists.
    {u"Wingdings", 0xF020, u" "},
    {u"Wingdings", 0xF028, u"☎✆✉"},
    {u"Wingdings", 0xF046, u"☞���☺�☹"},
    {u"Wingdings", 0xF06C, u"●�■□�❑❒��◆❖"},
    {u"Wingdings", 0xF09F, u"•�○"},
    {u"Wingdings", 0xF0A7, u"▪◻��★"},
    {u"Wingdings", 0xF0D8, u"➢"},
    {u"Wingdings", 0xF0DF, u"←→"},
    {u"Wingdings", 0xF0E8, u"➔"},
    {u"Wingdings", 0xF0F0, u"⇨"},
    {u"Wingdings", 0xF0FB, u"✗✓☒☑"},
    {u"Wingdings", u'Ÿ', u"•"}};

/// A style by which a letter of a formula has another meaning.
struct Alphabet
{
    QString letterFor(QChar plain) const
    {
        if (plain > u'\x7F')
            return plain; // some converters write ℝ and ask for the style as well
        if (const auto place = older.indexOf(plain); place >= 0)
            return older[place + 1];
        const auto from = [plain](char first, char32_t start) { return start + plain.unicode() - first; };
        const char32_t code = plain >= u'A' && plain <= u'Z'   ? from('A', capitals)
                              : plain >= u'a' && plain <= u'z' ? from('a', smallLetters)
                              : plain >= u'0' && plain <= u'9' ? from('0', digits)
                                                               : plain.unicode();
        return QString::fromUcs4(&code, 1);
    }

    char32_t capitals;
    char32_t smallLetters;
    char32_t digits;
    /// Each after its plain letter: those that Unicode had before the others, in other places.
    QStringView older;
};

constexpr Alphabet doubleStruckLetters{U'𝔸', U'𝕒', U'𝟘', u"CℂHℍNℕPℙQℚRℝZℤ"};
constexpr Alphabet scriptLetters{U'𝒜', U'𝒶', U'0', u"BℬEℰFℱHℋIℐLℒMℳRℛeℯgℊoℴ"};
constexpr Alphabet frakturLetters{U'𝔄', U'𝔞', U'0', u"CℭHℌIℑRℜZℨ"};

} // namespace formats
