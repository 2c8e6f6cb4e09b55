/*
 * Finds the sign that a glyph's name stands for, and whether it is a large one, such as a sum or a
 * tall bracket. signNamed() cuts off what follows a dot, then tries the exact name in its own
 * tables and in poppler's. Only after that does it take digits and words for a size off the end
 * and look up the rest. A result without a character can still be large, as the size is told even
 * where the character isn't. Poppler's global parameters have to be set up before, as names are
 * looked up in them.
 */
#include "formats/poppler/SignNames.h"

#include <poppler/GlobalParams.h>

#include <QByteArrayView>
#include <QChar>

#include <algorithm>
#include <array>
#include <span>
#include <string>

namespace formats {
namespace {

// One line of a table. The first line with a name counts, and the character must not be 0, as
// find() gives that for a name that is missing.
struct Name
{
    std::string_view name;
    char32_t character;
};

/// Each comes in one size for lines and in a larger one for formulas of their own, as its full name tells.
constexpr Name operators[] = {
    {"summation", U'∑'},  {"product", U'∏'},    {"coproduct", U'∐'},      {"integral", U'∫'},
    {"iinteg", U'∬'},     {"iiinteg", U'∭'},    {"contintegral", U'∮'},   {"union", U'⋃'},
    {"unionmulti", U'⨄'}, {"unionsq", U'⨆'},    {"intersection", U'⋂'},   {"logicaland", U'⋀'},
    {"logicalor", U'⋁'},  {"circleplus", U'⨁'}, {"circlemultiply", U'⨂'}, {"circledot", U'⨀'}};

/// Integrals of some newer fonts, and the pieces of tall lines.
constexpr Name largeSigns[] = {{"integraltextdouble", U'∬'},
                               {"integraldisplaydouble", U'∬'},
                               {"iint", U'∬'},
                               {"uni222B", U'∫'},
                               {"uni222C", U'∬'},
                               {"uni222E", U'∮'},
                               {"vextendsingle", U'|'},
                               {"barex", U'|'},
                               {"vextenddouble", U'∥'},
                               {"bardblex", U'∥'}};

// Looked up before poppler's names and with any digits still on, so that rho1 is ϱ. Some names are
// in `operators` with another sign: unionsq alone is ⊔ here, but unionsqdisplay is the large ⨆.
// Case matters, as leftrightline is − and Leftrightline is =.
constexpr Name signs[] = {
    // brackets
    {"angbracketleft", U'⟨'},
    {"angbracketright", U'⟩'},
    {"angleleft", U'⟨'},
    {"angleright", U'⟩'},
    {"bardbl", U'∥'},
    {"ceilingleft", U'⌈'},
    {"ceilingright", U'⌉'},
    {"floorleft", U'⌊'},
    {"floorright", U'⌋'},
    {"llbracket", U'⟦'},
    {"rrbracket", U'⟧'},
    {"radicallow", U'√'},
    // accents
    {"dotacc", U'˙'},
    {"ddotacc", U'¨'},
    {"hatwide", U'ˆ'},
    {"tildewide", U'˜'},
    {"vec", U'\u20D7'},
    {"vector", U'\u20D7'},
    // relations
    {"approxorequal", U'≊'},
    {"defines", U'≜'},
    {"doteq", U'≐'},
    {"equivasymptotic", U'≍'},
    {"follows", U'≻'},
    {"followsequal", U'⪰'},
    {"forces", U'⊩'},
    {"geqslant", U'⩾'},
    {"greaterdblequal", U'≧'},
    {"greatermuch", U'≫'},
    {"greaterorsimilar", U'≳'},
    {"leqslant", U'⩽'},
    {"lessdblequal", U'≦'},
    {"lessmuch", U'≪'},
    {"lessorsimilar", U'≲'},
    {"negationslash", U'\u0338'},
    {"nelement", U'∉'},
    {"nequal", U'≠'},
    {"nequivalence", U'≢'},
    {"notapproxequal", U'≇'},
    {"notbar", U'∤'},
    {"notgreaterequal", U'≱'},
    {"notlessequal", U'≰'},
    {"notsatisfies", U'⊭'},
    {"notsimilar", U'≁'},
    {"notsubseteql", U'⊈'},
    {"notturnstile", U'⊬'},
    {"notvDash", U'⊭'},
    {"npropersubset", U'⊄'},
    {"owner", U'∋'},
    {"precedesequal", U'⪯'},
    {"satisfies", U'⊨'},
    {"simequal", U'≅'},
    {"similarequal", U'≃'},
    {"squareimage", U'⊏'},
    {"subsetneqq", U'⫋'},
    {"subsetnoteql", U'⊊'},
    {"subsetornotdbleql", U'⫋'},
    {"subsetornoteql", U'⊊'},
    {"subsetsqequal", U'⊑'},
    {"supersetsqequal", U'⊒'},
    {"triangleleft", U'◁'},
    {"triangleleftequal", U'⊴'},
    {"triangleright", U'▷'},
    {"trianglerightequal", U'⊵'},
    {"turnstileleft", U'⊢'},
    {"turnstileright", U'⊣'},
    {"vartriangleleft", U'⊲'},
    {"vDash", U'⊨'},
    // operators
    {"circledot", U'⊙'},
    {"circleminus", U'⊖'},
    {"coproduct", U'⨿'},
    {"diamondmath", U'⋄'},
    {"intersectionsq", U'⊓'},
    {"multicloseleft", U'⋉'},
    {"multicloseright", U'⋊'},
    {"squaredot", U'⊡'},
    {"squareminus", U'⊟'},
    {"squaremultiply", U'⊠'},
    {"squareplus", U'⊞'},
    {"star", U'⋆'},
    {"unionmulti", U'⊎'},
    {"unionsq", U'⊔'},
    {"wreathproduct", U'≀'},
    // arrows
    {"arrownortheast", U'↗'},
    {"arrownorthwest", U'↖'},
    {"arrowsoutheast", U'↘'},
    {"arrowsouthwest", U'↙'},
    {"arrowbothv", U'↕'},
    {"arrowdblbothv", U'⇕'},
    {"arrowrighttophalf", U'⇀'},
    {"dblarrowheadright", U'↠'},
    {"harpoonleftright", U'⇌'},
    {"harpoonrightleft", U'⇋'},
    {"harpoonrightup", U'⇀'},
    {"harpoonupright", U'↾'},
    {"leftrightline", U'−'},
    {"Leftrightline", U'='},
    {"mapsto", U'↦'},
    {"mapstochar", U'↦'},
    {"notarrowright", U'↛'},
    {"notdblarrowright", U'⇏'},
    {"rightrightarrows", U'⇉'},
    {"squiggleright", U'⇝'},
    // others
    {"beta1", U'β'},
    {"beth", U'ℶ'},
    {"bot", U'⊥'},
    {"Box", U'□'},
    {"checked", U'✓'},
    {"complement", U'∁'},
    {"diameter", U'⌀'},
    {"emptysetstress", U'∅'},
    {"epsilon1", U'ϵ'},
    {"EUR", U'€'},
    {"flat", U'♭'},
    {"Ifractur", U'ℑ'},
    {"latticetop", U'⊤'},
    {"Letter", U'✉'},
    {"lightning", U'↯'},
    {"lscript", U'ℓ'},
    {"measuredangle", U'∡'},
    {"Mobilefone", U'☎'},
    {"natural", U'♮'},
    {"nexists", U'∄'},
    {"notexistential", U'∄'},
    {"notexists", U'∄'},
    {"ohm", U'Ω'},
    {"permil", U'‰'},
    {"pi1", U'ϖ'},
    {"planckover2pi1", U'ℏ'},
    {"planckover2pi", U'ℏ'},
    {"prime", U'′'},
    {"Rfractur", U'ℜ'},
    {"rho1", U'ϱ'},
    {"sharp", U'♯'},
    {"square", U'□'},
    {"squaresolid", U'■'},
    {"Telefon", U'☎'},
    {"triangle", U'△'},
    {"triangleinv", U'▽'},
    {"XBox", U'☒'}};

constexpr char32_t firstPiece = 0xF8E6, lastPiece = 0xF8FE; ///< of tall brackets

char32_t find(std::span<const Name> names, std::string_view name)
{
    const auto found = std::ranges::find(names, name, &Name::name);
    return found == names.end() ? 0 : found->character;
}

char32_t knownToPoppler(std::string_view name)
{
    // Copied, since poppler reads up to a null character and `name` may be the front part of a
    // longer name: without the copy, the bar of bar.alt would be read with its ending.
    return globalParams->mapNameToUnicodeText(std::string(name).c_str());
}

/// Whether a sign comes in several sizes that newer fonts number, as in "uni2211.s1" and "parenleft.size2".
bool isNumberedSize(std::string_view name, std::string_view variant)
{
    constexpr int hexadecimal = 16;
    // The short form takes one digit, so .s1 fits and .s12 doesn't. A variant that passes isn't
    // empty, which makes back() valid below.
    const bool isNumbered =
        variant.starts_with(".size") || (variant.starts_with(".s") && variant.size() == 3);
    if (!isNumbered || !QChar::isDigit(char32_t(variant.back())))
        return false;
    // What follows uni is read as hexadecimal, so 2211 gives 0x2211, which is ∑. If it can't be
    // read the result is 0, which is neither a bracket nor among `operators`.
    const char32_t sign = name.starts_with("uni")
                              ? QByteArrayView(name).sliced(3).toUInt(nullptr, hexadecimal)
                              : knownToPoppler(name);
    const QChar::Category category = QChar::category(sign);
    return category == QChar::Punctuation_Open || category == QChar::Punctuation_Close
           || std::ranges::count(operators, sign, &Name::character) > 0;
}

/// Newer fonts make tall lines of these, such as "bar.x" and "uni2016.ex".
bool isPieceOfLine(std::string_view variant)
{
    return variant == ".x" || variant == ".ex";
}

/// Whether `name` ended so. Takes that off.
bool takeEnding(std::string_view& name, std::string_view ending)
{
    const bool isThere = name.ends_with(ending);
    name.remove_suffix(isThere ? ending.size() : 0);
    return isThere;
}

} // namespace

NamedSign signNamed(std::string_view name)
{
    constexpr size_t shortest = 3;
    if (name.size() < shortest)
        return {};
    // From the first dot to the end, or empty without a dot: then find() gives npos, and substr()
    // would throw if that weren't limited to the size.
    const std::string_view variant = name.substr(std::min(name.find('.'), name.size()));
    name.remove_suffix(variant.size());
    // Large, but without a character: parenleft.size2 ends here. Other variants are dropped, and
    // the name is read without them.
    if (isNumberedSize(name, variant) || isPieceOfLine(variant))
        return {0, true};
    if (const char32_t sign = find(largeSigns, name))
        return {sign, true};
    if (const char32_t sign = find(signs, name))
        return {sign};
    const char32_t known = knownToPoppler(name);
    // Poppler has the character already, so only the size is told. Codes from 0xF8E6 to 0xF8FE,
    // both included, count as large; 0xF8EB is one of them.
    if (known != 0)
        return {0, known >= firstPiece && known <= lastPiece};
    // A name of digits alone becomes empty, as npos + 1 is 0.
    name = name.substr(0, name.find_last_not_of("0123456789") + 1); // some have more than four sizes
    // One of the two comes off at most: summationdisplay becomes summation, a large ∑. If
    // `operators` lacks the rest, the search ends here with 0.
    if (takeEnding(name, "text") || takeEnding(name, "display")) {
        const char32_t sign = find(operators, name);
        return {sign, sign != 0};
    }
    // any_of stops at the first ending that fits, so no more than one comes off: parenleftbigg
    // becomes parenleft.
    const bool isSized = std::ranges::any_of(std::array{"Bigg", "bigg", "Big", "big"},
                                             [&](const char* size) { return takeEnding(name, size); });
    char32_t sign = find(signs, name);
    // Poppler didn't know the full name but may know it without the size, as it does parenleft. A
    // name that only lost its digits isn't asked for again, and stays unknown unless `signs` has
    // it.
    if (isSized && sign == 0)
        sign = knownToPoppler(name);
    return {sign, isSized && sign != 0 && sign != U'√'}; // a root hangs from its bar
}

} // namespace formats
