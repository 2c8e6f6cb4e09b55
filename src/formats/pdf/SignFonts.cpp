#include "formats/pdf/SignFonts.h"

#include "formats/decoder/Protocol.h"

#include <algorithm>

namespace formats {
namespace {

constexpr QChar unknown = u'\uFFFD';
constexpr QChar slash(0x0338), foot(u'↦'); ///< of "≠" and of "↦": the rest comes after it

/// What a font has in the places of characters that follow one another.
struct SignRow
{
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

constexpr SignRow signRows[] = {
    // Formulas take their Greek letters and signs from it.
    {u"Symbol", 0xF020,
     u" !∀#∃%&∍()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼"},
    {u"Symbol", 0xF0A0,
     u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪�〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭"},
    // What documents use of it, above all before the items of lists.
    {u"Wingdings", 0xF020, u" "},
    {u"Wingdings", 0xF04A, u"☺�☹"},
    {u"Wingdings", 0xF06C, u"●�■□�❑❒��◆❖"},
    {u"Wingdings", 0xF09F, u"•�○"},
    {u"Wingdings", 0xF0A7, u"▪◻��★"},
    {u"Wingdings", 0xF0D8, u"➢"},
    {u"Wingdings", 0xF0DF, u"←→"},
    {u"Wingdings", 0xF0E8, u"➔"},
    {u"Wingdings", 0xF0F0, u"⇨"},
    {u"Wingdings", 0xF0FB, u"✗✓☒☑"},
    // The names of glyphs in older fonts: "ȷ", digits, small capitals, and the parts of tall brackets. These
    // codes mean the same in every font.
    {u"", 0xF6BE, u"ȷ"},
    {u"", 0xF730, u"0123456789"},
    {u"", 0xF761, u"abcdefghijklmnopqrstuvwxyz"},
    {u"", 0xF8E5, u"‾⏐⎯®©™⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪⎮⎞⎟⎠⎤⎥⎦⎫⎬⎭"},
    {u"CMSY", u'`', u"⊢⊣⌊⌋⌈⌉{}⟨⟩|∥↕⇕\\≀√⨿∇∫⊔⊓⊑⊒§†‡", u"LMMathSymbols"},
    {u"CMSY", u'0', u"′�����\u0338↦", u"LMMathSymbols"},
    {u"CMEX", u'D', u"⟨⟩⨆⨆∮∮⨀⨀⨁⨁⨂⨂∑∏∫⋃⋂⨄⋀⋁∑∏∫", u"LMMathExtension"},
    {u"CMEX", u'`', u"∐∐ˆˆˆ˜˜˜[]⌊⌋⌈⌉{}√√√√", u"LMMathExtension"}};

bool hasSymbols(const QString& font)
{
    return font.contains("Symbol");
}

using Rows = std::vector<const SignRow*>;

Rows rowsOf(const QString& font)
{
    Rows rows;
    for (const SignRow& row : signRows) {
        if (font.contains(row.font) || font.contains(row.newerFont))
            rows.push_back(&row);
    }
    return rows;
}

QChar signIn(const Rows& rows, QChar character)
{
    for (const SignRow* row : rows) {
        if (const QChar sign = row->at(character); sign != unknown)
            return sign;
    }
    return unknown;
}

/// Of a character for private use.
QChar privateSign(const PageLetters& page, int at)
{
    const QString& text = page.text;
    QString font = page.letters[at].font < 0 ? QString() : page.fonts[page.letters[at].font];
    if (!font.contains("Wingdings") && !hasSymbols(font)) {
        // It may have its place, and so its font, from a neighbour.
        const auto symbols = std::ranges::find_if(page.fonts, hasSymbols);
        font = symbols == page.fonts.end() ? font : *symbols;
    }
    const bool beginsItem =
        (at == 0 || text[at - 1] == u'\n') && at + 1 < text.size() && text[at + 1].isSpace();
    // One font of office programs has the signs of both, and any that it lacks is a dot.
    const bool isDingbat = beginsItem && font.startsWith("OpenSymbol");
    const QChar sign = signIn(rowsOf(isDingbat ? "Wingdings" : font), text[at]);
    if (sign != unknown)
        return sign;
    return beginsItem && hasSymbols(font) ? u'•' : text[at];
}

/// Null if there is no such sign.
QChar combined(QChar part, QChar next)
{
    if (part == foot)
        return next == u'→' ? part : QChar();
    const QString sign = (QString(next) + part).normalized(QString::NormalizationForm_C);
    return sign.size() == 1 ? sign.front() : QChar();
}

/// A few files name a sign in full, as in "\leftarrow".
bool isInName(const QString& text, const std::vector<Letter>& letters, int at)
{
    const int font = letters[at].font;
    while (at > 0 && letters[at - 1].font == font && text[at].isLetter())
        --at;
    return text[at] == u'\\';
}

} // namespace

void nameSigns(PageLetters& page)
{
    std::vector<Rows> fonts;
    std::ranges::transform(page.fonts, std::back_inserter(fonts), rowsOf);
    const QString text = page.text;
    for (int at = 0; at < text.size(); ++at) {
        if (text[at].category() == QChar::Other_PrivateUse) {
            page.text[at] = privateSign(page, at);
            continue;
        }
        const int font = page.letters[at].font;
        const QChar sign = font < 0 ? unknown : signIn(fonts[font], text[at]);
        if (sign == unknown || isInName(text, page.letters, at))
            continue;
        page.text[at] = sign;
        if (at + 1 == text.size() || (sign != slash && sign != foot))
            continue;
        const QChar both = combined(sign, text[at + 1]);
        page.text[at] = both.isNull() ? text[at] : wordJoiner;
        page.text[at + 1] = both.isNull() ? text[at + 1] : both;
    }
}

} // namespace formats
