#pragma once

#include <QStringView>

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

} // namespace formats
