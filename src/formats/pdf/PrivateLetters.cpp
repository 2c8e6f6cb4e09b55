#include "formats/pdf/PrivateLetters.h"

#include <algorithm>
#include <span>

namespace formats {
namespace {

/// Stands for any sign that is not known.
constexpr QChar unknown = u'\uFFFD';

/// A row of letters whose codes follow one another.
struct CodeRow
{
    char16_t first;
    QStringView letters;

    QChar at(char16_t code) const
    {
        const int place = code - first;
        return place >= 0 && place < letters.size() ? letters[place] : unknown;
    }
};

/// The font named Symbol, which formulas take their Greek letters and signs from.
constexpr CodeRow symbolCodes[] = {
    {0xF020,
     u" !∀#∃%&∍()∗+,−./0123456789:;<=>?≅ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼"},
    {0xF0A0,
     u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓◊〈®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪�〉∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭"}};

/// What documents use of Wingdings, above all before the items of lists.
constexpr std::pair<char16_t, char16_t> dingbats[] = {
    {0xF020, u' '}, {0xF04A, u'☺'}, {0xF04C, u'☹'}, {0xF06C, u'●'}, {0xF06E, u'■'}, {0xF06F, u'□'},
    {0xF071, u'❑'}, {0xF072, u'❒'}, {0xF075, u'◆'}, {0xF076, u'❖'}, {0xF09F, u'•'}, {0xF0A1, u'○'},
    {0xF0A7, u'▪'}, {0xF0A8, u'◻'}, {0xF0AB, u'★'}, {0xF0D8, u'➢'}, {0xF0DF, u'←'}, {0xF0E0, u'→'},
    {0xF0E8, u'➔'}, {0xF0F0, u'⇨'}, {0xF0FB, u'✗'}, {0xF0FC, u'✓'}, {0xF0FD, u'☒'}, {0xF0FE, u'☑'}};

/// What the names of glyphs in older fonts stand for: digits, small capitals, and the parts of tall brackets.
constexpr CodeRow named[] = {
    {0xF730, u"0123456789"}, {0xF761, u"abcdefghijklmnopqrstuvwxyz"}, {0xF8E8, u"®©™⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪⎮⎞⎟⎠⎤⎥⎦⎫⎬⎭"}};

QChar letterIn(std::span<const CodeRow> rows, char16_t code)
{
    for (const CodeRow& row : rows) {
        if (const QChar letter = row.at(code); letter != unknown)
            return letter;
    }
    return unknown;
}

QChar dingbatOf(char16_t code)
{
    const auto found = std::ranges::find(dingbats, code, &std::pair<char16_t, char16_t>::first);
    return found == std::end(dingbats) ? unknown : found->second;
}

} // namespace

void namePrivateLetters(PageLetters& page)
{
    const auto isSymbols = [](const QString& font) { return font.contains("Symbol"); };
    const auto symbols = std::ranges::find_if(page.fonts, isSymbols);
    const QString text = page.text;
    for (int at = 0; at < int(page.letters.size()); ++at) {
        const char16_t code = text[at].unicode();
        if (text[at].category() != QChar::Other_PrivateUse)
            continue;
        QString font = page.letters[at].font < 0 ? QString() : page.fonts[page.letters[at].font];
        const bool isDingbat = font.contains("Wingdings");
        if (!isDingbat && !isSymbols(font) && symbols != page.fonts.end())
            font = *symbols; // it may have its place, and so its font, from a neighbour
        const bool beginsItem =
            (at == 0 || text[at - 1] == u'\n') && at + 1 < text.size() && text[at + 1].isSpace();
        QChar letter = letterIn(named, code);
        // One font of office programs has the signs of both, and any that it lacks is a dot.
        if (isDingbat || (font.startsWith("OpenSymbol") && beginsItem))
            letter = dingbatOf(code);
        else if (isSymbols(font))
            letter = letterIn(symbolCodes, code);
        if (letter == unknown && beginsItem && isSymbols(font))
            letter = u'•';
        if (letter != unknown)
            page.text[at] = letter;
    }
}

} // namespace formats
