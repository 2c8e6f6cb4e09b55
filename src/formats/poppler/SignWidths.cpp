#include "formats/poppler/SignWidths.h"

#include <poppler/GfxFont.h>

#include <algorithm>
#include <cmath>
#include <vector>

namespace formats {
namespace {

constexpr double step = 0.03;  ///< of the logarithm of a width
constexpr char ofSquare = 'P'; ///< as wide as its type is large

/// How wide the glyph in each place is, on a scale where the next character is 3% wider. A blank stands for
/// one without width.
constexpr std::string_view known[] = { // in the order of `TexOrder`
    R"(@JGDFJH>B@GA=:52497->>?84=:=4;?@B@7>J:.BPPPP%%999999999999%%H9H9)"
    R"(;FGEJFAHJ5<KCOIGAHG@>C>NJ>C111PP3;44:787>,2:(L?89557.=8E=86*0A9%)",
    R"(H%H9H9HHHHHHHP99HHHHHHHHHHHHPPHHPP99PPPHPP@@PPPH%PBBLL  <<B9EEHH)"
    R"(@HB;G;E?J<CGDVIHDIJ?<@@PECEBBBBB@@55559911%99@9%JFJ3BBHH555@HHHH)",
    R"(66337777>>77+<>>??FF;;>>>>FFFFQQHH>>AAAAIIIIXXIILLBBBBBBLLLLLLLB)"
    R"(LLLL@@JT7<T^T^T^RN7JJJJJ\X<TTTTTNX<P\<P\77;;;;BBPPPPRRRHBB5555HH)",
    R"(@JHDBFEHEHE><<JJ%(99999F59EH9MPH%%9J9JH%119H%+%99999999999%%%H77)"
    R"(HFEEGCBHF.:H@MFHCHF<EFFQFF@%9%9%%9<5<5(9<%(;%J<9<;111<;E;;59P999)"};

struct PlacedWidth
{
    int place = 0;
    double width = 0; ///< in the same steps
};

std::vector<PlacedWidth> widthsOf(const GfxFont& font)
{
    std::vector<PlacedWidth> widths;
    for (int place = 0; place < 128; ++place) {
        if (const double width = glyphAt(font, place).width; width > 0)
            widths.push_back({place, std::log(width) / step});
    }
    return widths;
}

/// By how much the glyphs are wider than those that are known, at least and at most.
std::pair<double, double> wayFrom(std::string_view widths, const std::vector<PlacedWidth>& glyphs)
{
    const auto way = [&](const PlacedWidth& glyph) { return glyph.width - widths[size_t(glyph.place)]; };
    const auto [least, most] = std::ranges::minmax(glyphs, {}, way);
    return {way(least), way(most)};
}

} // namespace

Glyph glyphAt(const GfxFont& font, int place)
{
    const char byte = char(place);
    CharCode code = 0;
    const Unicode* characters = nullptr;
    int length = 0;
    double width = 0, unused = 0;
    font.getNextChar(&byte, 1, &code, &characters, &length, &width, &unused, &unused, &unused);
    return {length == 1 ? char32_t(*characters) : 0, width};
}

FormulaFont formulaFontByWidths(const GfxFont& font)
{
    constexpr size_t fewest = 3;
    constexpr double mostDifference = 4;
    constexpr std::string_view usualAlone("\0\3\17", 3); // the places of "−∗•"
    const std::vector<PlacedWidth> glyphs =
        font.hasToUnicodeCMap() ? std::vector<PlacedWidth>() : widthsOf(font);
    const auto isInNumber = [](const PlacedWidth& glyph) { return glyph.place > ' ' && glyph.place < 'A'; };
    const bool areFew = glyphs.size() < fewest; // to be told from others
    if (std::ranges::all_of(glyphs, isInNumber)
        || (areFew && usualAlone.find(char(glyphs.front().place)) == usualAlone.npos))
        return {};
    const auto difference = [&](std::string_view widths) {
        const auto [least, most] = wayFrom(widths, glyphs);
        return most - least;
    };
    const auto order = areFew ? TexOrder::Signs
                              : TexOrder(std::ranges::min_element(known, {}, difference) - std::begin(known));
    const std::string_view widths = known[int(order)];
    if (difference(widths) >= mostDifference)
        return {};
    if (order == TexOrder::Text)
        return {&signsOfTex(order)};
    const auto [least, most] = wayFrom(widths, glyphs);
    return {&signsOfTex(order), std::exp(step * ((least + most) / 2 + ofSquare))};
}

} // namespace formats
