#include "formats/pdf/TexSigns.h"

#include "formats/decoder/Protocol.h"

#include <algorithm>

namespace formats {
namespace {

constexpr QChar slash(0x0338), foot(u'↦'); ///< of "≠" and of "↦": the rest comes after it

/// Each letter, and the sign that is in its place.
struct SignFont
{
    std::array<QStringView, 2> names; ///< with which those of the older and the newer fonts begin
    QStringView letters;
    QStringView signs;
};

constexpr SignFont signFonts[] = {
    {{u"CMSY", u"LMMathSymbols"}, u"`abcdefghijklmnopqrstuvwxyz067", u"⊢⊣⌊⌋⌈⌉{}⟨⟩|∥↕⇕\\≀√⨿∇∫⊔⊓⊑⊒§†‡′\u0338↦"},
    {{u"CMEX", u"LMMathExtension"},
     u"DEFGHIJKLMNOPQRSTUVWXYZ`abcdefghijklmnopqrs",
     u"⟨⟩⨆⨆∮∮⨀⨀⨁⨁⨂⨂∑∏∫⋃⋂⨄⋀⋁∑∏∫∐∐ˆˆˆ˜˜˜[]⌊⌋⌈⌉{}√√√√"}};

static_assert(std::ranges::all_of(signFonts, [](const SignFont& font) {
    return font.letters.size() == font.signs.size();
}));

const SignFont* signFontOf(const QString& name)
{
    const auto font = std::ranges::find_if(signFonts, [&](const SignFont& each) {
        return std::ranges::any_of(each.names, [&](QStringView start) { return name.startsWith(start); });
    });
    return font == std::end(signFonts) ? nullptr : &*font;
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

void nameTexSigns(PageLetters& page)
{
    std::vector<const SignFont*> fonts;
    std::ranges::transform(page.fonts, std::back_inserter(fonts), signFontOf);
    if (std::ranges::all_of(fonts, [](const SignFont* font) { return !font; }))
        return;
    const QString text = page.text;
    for (int at = 0; at < text.size(); ++at) {
        const SignFont* font = page.letters[at].font < 0 ? nullptr : fonts[page.letters[at].font];
        const qsizetype place = font ? font->letters.indexOf(text[at]) : -1;
        if (place < 0 || isInName(text, page.letters, at))
            continue;
        page.text[at] = font->signs[place];
        if (at + 1 == text.size() || (page.text[at] != slash && page.text[at] != foot))
            continue;
        const QChar both = combined(page.text[at], text[at + 1]);
        page.text[at] = both.isNull() ? text[at] : wordJoiner;
        page.text[at + 1] = both.isNull() ? text[at + 1] : both;
    }
}

} // namespace formats
