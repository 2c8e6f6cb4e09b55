/*
 * Recognizes TeX in image descriptions and in elements of class "math", and has `TexReader` build
 * MathML from it. Descriptions can be ordinary prose, so they pass a stricter test than text
 * between explicit bounds. An image's formula is returned as a document of its own, whereas text
 * is replaced in the tree.
 */
#include "formats/markup/TexFormula.h"

#include "formats/markup/TexReader.h"

#include <QRegularExpression>

namespace formats {
namespace {

using xml::Node;

constexpr qsizetype longestTex = 4000;

/// By the classes that the common converters give it or what it stands in, at most so many levels up.
bool isCalledFormula(Node element, int levels = 5)
{
    static constexpr const char* names[] = {"math", "tex", "latex", "equation", "mwe-math-element"};
    const auto isSo = [element](const char* name) { return xml::hasToken(element, "class", name); };
    return element
           && (std::ranges::any_of(names, isSo)
               || (levels > 0 && isCalledFormula(element.parent(), levels - 1)));
}

bool isTexOf(Node image, const QString& text)
{
    // Words within such commands belong to the formula, so they are removed before the search for
    // prose.
    static const QRegularExpression upright(R"(\\(text|mbox|operatorname|math)\w*\s*\{[^{}]*\})");
    static const QRegularExpression prose(R"(^\p{L}{3,}$|(?<![\\\p{L}])\p{L}{3,}[\s,;]+\p{L}{3,})");
    // These signs are enough on their own. "x+y" has none of them, and counts only if the image or
    // something around it has a formula's class.
    static const QRegularExpression telling(R"(^\$.+\$$|^\\[A-Za-z([]|\\[A-Za-z]+\s*\{|[_^]\{)");
    return !text.isEmpty() && text.size() <= longestTex && !QString(text).remove(upright).contains(prose)
           && (text.contains(telling) || isCalledFormula(image));
}

/// Without the signs that begin and end a formula within a text.
QString withoutBounds(QString tex)
{
    static const QRegularExpression bounds(R"(^\s*(\$\$?|\\[(\[])|(\$\$?|\\[)\]])\s*$)");
    return tex.remove(bounds);
}

} // namespace

pugi::xml_document formulaShownBy(Node image)
{
    pugi::xml_document formula;
    const bool isImage = std::string_view(image.name()) == "img";
    const QString altText = isImage ? xml::attribute(image, "alt").trimmed() : QString();
    if (isTexOf(image, altText))
        TexReader(withoutBounds(altText), formula.append_child("math"));
    return formula;
}

void setFormulasIn(Node element, qsizetype& allowance)
{
    static const QRegularExpression formula(R"(^\s*(\$\$.+\$\$|\\\(.+\\\)|\\\[.+\\\])\s*$)",
                                            QRegularExpression::DotMatchesEverythingOption);
    if (!xml::hasToken(element, "class", "math"))
        return;
    for (Node text = element.first_child(); text; text = text.next_sibling()) {
        const QString tex = QString::fromUtf8(text.value());
        // The allowance is charged last, only for formulas of acceptable length. One that exceeds
        // it is charged too, so the later ones also stay as text.
        if (tex.size() > longestTex || !tex.contains(formula) || (allowance -= tex.size()) < 0)
            continue;
        Node math = element.insert_child_before("math", text);
        if (!tex.contains(u"\\("))
            math.append_attribute("display") = "block";
        // The reader has already filled `math` by now, so a failed attempt must be taken out
        // again; the TeX beside it is still untouched.
        if (!TexReader(withoutBounds(tex), math).isUnderstood()) {
            element.remove_child(math);
            continue;
        }
        math.append_attribute("xmlns") = "http://www.w3.org/1998/Math/MathML";
        element.remove_child(text);
        // The old text node is gone, so the loop has to go on from its replacement.
        text = math;
    }
}

} // namespace formats
