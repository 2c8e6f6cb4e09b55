/*
 * Turns a place in a TeX-like font, that is the number of a glyph in it, into the sign drawn
 * there, for fonts whose glyph names don't tell it. Each table is one string whose index is the
 * place. placedSignsOf() picks a table by a part of the font's name, and signsOfTex() picks one by
 * its order, without a name. On what either gives, at() looks up the place and tells whether the
 * sign counts as large. The tables are constants that live as long as the program, so callers may
 * keep the pointers and references.
 */
#include "formats/poppler/PlacedSigns.h"

#include <algorithm>

namespace formats {
namespace {

// Marks a place whose sign isn't told; at() answers it as it does a place past the end. A gap
// inside a table has to be filled with it, since leaving one out would shift the signs after it by
// one place. Gaps at the end of a table may be left out.
constexpr char32_t unknown = U'�';
/// What large fonts have but sums and brackets: accents, roots, which hang from their bars, and pieces.
constexpr std::u32string_view others = U"ˆˇ˜ˉ\u20D7√⎷\u2060";

/// TeX's own order, which other fonts keep as well. Here and below, each line has sixteen places.
constexpr std::u32string_view variables = U"ΓΔΘΛΞΠΣΥΦΨΩαβγδϵ"
                                          U"ζηθικλμνξπρστυϕχ"
                                          U"ψωεϑϖϱςφ↼↽⇀⇁˓˒▷◁"
                                          U"0123456789.,</>⋆"
                                          U"∂���������������"
                                          U"�����������♭♮♯⌣⌢"
                                          U"ℓ���������������"
                                          U"�����������ıȷ℘\u20D7�",
                              usualSigns = U"−·×∗÷⋄±∓⊕⊖⊗⊘⊙◯∘•"
                                           U"≍≡⊆⊇≤≥⪯⪰∼≈⊂⊃≪≫≺≻"
                                           U"←→↑↓↔↗↘≃⇐⇒⇑⇓⇔↖↙∝"
                                           U"′∞∈∋△▽\u0338↦∀∃¬∅ℜℑ⊤⊥"
                                           U"ℵ���������������"
                                           U"�����������∪∩⊎∧∨"
                                           U"⊢⊣⌊⌋⌈⌉{}⟨⟩|∥↕⇕\\≀"
                                           U"√⨿∇∫⊔⊓⊑⊒§†‡¶♣♢♡♠",
                              largeSigns = U"()[]⌊⌋⌈⌉{}⟨⟩|∥/\\"
                                           U"()()[]⌊⌋⌈⌉{}⟨⟩/\\"
                                           U"()[]⌊⌋⌈⌉{}⟨⟩/\\/\\"
                                           U"⎛⎞⎡⎤⎣⎦⎢⎥⎧⎫⎩⎭⎨⎬⎪|"
                                           U"⎝⎠⎜⎟⟨⟩⨆⨆∮∮⨀⨀⨁⨁⨂⨂"
                                           U"∑∏∫⋃⋂⨄⋀⋁∑∏∫⋃⋂⨄⋀⋁"
                                           U"∐∐ˆˆˆ˜˜˜[]⌊⌋⌈⌉{}"
                                           U"√√√√⎷\u2060\u2060∥↑↓\u2060\u2060\u2060\u2060⇑⇓";

/// Those that fonts of another order can't be mistaken to have.
constexpr std::u32string_view textSigns = U"ΓΔΘΛΞΠΣΥΦΨΩ�����"
                                          U"������ˉ";

constexpr PlacedSigns fonts[] = {{"lcmmi", variables},
                                 {"Sans-Mathitalic", variables},
                                 {"lcmsy", usualSigns},
                                 {"lcmex", largeSigns, true},
                                 {"Sans-Mathextension", largeSigns, true},
                                 {"TeX-matha", U"+−×÷·◦∗∗±∓⋉⋊⋄•⋆⋆"
                                               U"=≡∼≈≃≅≍|≠≢≁≉≄≇≭∤"
                                               U"¬≪≫#⊢⊣⊬�⊨⫤⊭�⊩�⊮�"
                                               U"°′″‴⁗♭♮♯∞∝†‡∑∏⨿√"
                                               U"∀∁∂�∃∄Ⅎ⅁∅∅⊤⊥��⋏⋎"
                                               U"∈∋∉∌∉∌��∩∪⊎⊓⊔�∧∨"
                                               U"⊕⊖⊗⨸⊙⊚⊛⊛����◯⊘⦸�"
                                               U"()[]{}⟦⟧⟨⟩\\/|∥⦀\u0338"
                                               U"⊂⊃⊄⊅⊆⊇⊈⊉⊊⊋⊊⊋⫅⫆⊈⊉"
                                               U"⫋⫌⫋⫌⋐⋑��⊲⊳⋪⋫⊴⊵⋬⋭"
                                               U"<>≮≯≤≥≰≱≤≥≰≱⪇⪈≦≧"
                                               U"≰≱≨≩≨≩⪕⪖��≶≷⋚⋛⪋⪌"
                                               U"≲≳��⋦⋧⪅⪆��⪉⪊⋖⋗⋘⋙"
                                               U"←→↑↓↖↗↙↘↔↕↚↛↮−↦�"
                                               U"↼⇀↽⇁↿⇃↾⇂⇋⇌������"
                                               U"⇐⇒⇑⇓⇔⇕⇍⇏⇎="},
                                 {"TeX-mathb", U"∔∸���□�����⋇◆▪★★"
                                               U"≐�≑≓≒≔≕≏�≎≗≖≜≙��"
                                               U"≬⌣⌢#⋋⋌⋔⋈⊫�⊯�⊪���"
                                               U"������∴∵˚˙¨\u20DB\u20DC∠∡∢"
                                               U"☉☿♀⊕♂♃♄♅♆♇♁☾☽○●�"
                                               U"��������⊼⊻⩞�⋒⋓��"
                                               U"⊞⊟⊠�⊡�������□⧄⧅�"
                                               U"()⌈⌉⌊⌋��⌜⌝⌞⌟���\u0338"
                                               U"⊏⊐��⊑⊒⋢⋣⋤⋥⋤⋥����"
                                               U"��������▵▿◃▹▴▾◂▸"
                                               U"≺≻⊀⊁≼≽⋠⋡⪯⪰��⪱⪲��"
                                               U"������⋞⋟��������"
                                               U"≾≿��⋨⋩⪷⪸��⪹⪺��⪻⪼"
                                               U"⇇⇉⇈⇊⇆⇄⇅⇵��������"
                                               U"��˒˓/\\��↰↱↲↳↫↬��"
                                               U"↶↷����↺↻⇜⇝↭"},
                                 {"TeX-mathx",
                                  U"((((⎛⎝⎜|))))⎞⎠⎟∥"
                                  U"[[[[⎡⎣⎢⦀]]]]⎤⎦⎥|"
                                  U"{{{{⎧⎩⎨⎪}}}}⎫⎭⎬⎪"
                                  U"⟦⟦⟦⟦���|⟧⟧⟧⟧���|"
                                  U"⟨⟨⟨⟨⟩⟩⟩⟩\\\\\\\\////"
                                  U"⌈⌈⌈⌈⌉⌉⌉⌉⌊⌊⌊⌊⌋⌋⌋⌋"
                                  U"√√√√√⎷\u2060\u2060\u2060\u2060\u2060\u2060\u2060\u2060\u2060\u2060"
                                  U"ˆˇ˜ˉ\u20D7�()ˆˇ˜ˉ\u20D7���"
                                  U"ˆˇ˜ˉ\u20D7���ˆˇ˜ˉ\u20D7���"
                                  U"+×∁⋂⋃⨄⨅⨆�⋀⋁��↑↓|"
                                  U"+×∁⋂⋃⨄⨅⨆�⋀⋁��⇑⇓∥"
                                  U"∑∏∐∫∬∭∮∯∑∏∐∫∬∭∮∯"
                                  U"⨁⊖⨂�⨀�����������"
                                  U"����������������"
                                  U"⨁⊖⨂�⨀",
                                  true},
                                 {"TeX-vect", U"→→→→→→→→→�������"
                                              U"→→→→→→→→→�������"
                                              U"−−−−"},
                                 {"esint",
                                  U"�∫∫∬∬∭∭⨌⨌��∮∮∯∯⨖"
                                  U"⨖������∳∳∲∲∲∲∳∳⨍"
                                  U"⨍∯∯",
                                  true}};

} // namespace

// Gives character 0, not large, for a place without a sign. In `largeSigns`, place 80 gives a
// large ∑, while place 112 gives a √ that isn't large, as it is among `others`.
NamedSign PlacedSigns::at(unsigned place) const
{
    // The length is checked before the table is read, so that any place may be asked for: the
    // table of esint has 35 signs, and from place 35 on it has none.
    const char32_t sign = place < signs.size() ? signs[place] : unknown;
    if (sign == unknown)
        return {};
    return {sign, areLarge && others.find(sign) == others.npos};
}

const PlacedSigns& signsOfTex(TexOrder order)
{
    // In the order of `TexOrder`, whose value is the index below: a new order needs its entry at
    // the same position. Static, because the reference that is returned has to outlive the call.
    static constexpr PlacedSigns all[] = {
        {"CMMI", variables}, {"CMSY", usualSigns}, {"CMEX", largeSigns, true}, {"", textSigns}};
    return all[int(order)];
}

const PlacedSigns* placedSignsOf(std::string_view font)
{
    // The part may stand anywhere in the name, so a prefix or a size after it does no harm:
    // ABCDEF+lcmsy8 contains lcmsy. Upper and lower case have to match.
    const auto found = std::ranges::find_if(
        fonts, [&](const PlacedSigns& each) { return font.find(each.font) != font.npos; });
    return found == std::end(fonts) ? nullptr : found;
}

} // namespace formats
