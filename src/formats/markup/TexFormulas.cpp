/*
 * Collects formulas written in TeX and converts them together. `findIn` and `addIfFormula` only
 * note the elements that hold them; `read` then passes all their TeX to `readFormulas` in one call
 * and puts the resulting MathML into the tree. The noted nodes must therefore stay in the tree
 * until `read` has run. Both ways of collecting draw on the same budget of characters.
 */
#include "formats/markup/TexFormulas.h"

#include "formats/Formulas.h"
#include "formats/markup/Normalizer.h"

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
    // Upright words such as those in "\text{if }" are part of a formula and mustn't make it look
    // like prose.
    static const QRegularExpression upright(R"(\\(text|mbox|operatorname|math)\w*\s*\{[^{}]*\})");
    static const QRegularExpression prose(R"(^\p{L}{3,}$|(?<![\\\p{L}])\p{L}{3,}[\s,;]+\p{L}{3,})");
    static const QRegularExpression telling(R"(^\$.+\$$|^\\[A-Za-z([]|\\[A-Za-z]+\s*\{|[_^]\{)");
    return !text.isEmpty() && !QString(text).remove(upright).contains(prose)
           && (text.contains(telling) || isCalledFormula(image));
}

bool isImage(Node node)
{
    return std::string_view(node.name()) == "img";
}

QString texOf(Node holder)
{
    return isImage(holder) ? xml::attribute(holder, "alt").trimmed()
                           : QString::fromUtf8(holder.child_value());
}

/// Converters set lines below each other, and then don't say so in the description.
QString withLines(const QString& tex)
{
    const bool hasBareLines = tex.contains(u"\\\\") && !tex.contains(u"\\begin");
    // Outside an environment "\\" has no lines to separate, so "a\\b" becomes
    // "\begin{aligned}a\\b\end{aligned}". A description with its own "\begin" is left alone.
    return hasBareLines ? "\\begin{aligned}" + tex + "\\end{aligned}" : tex;
}

} // namespace

void TexFormulas::findIn(Node element)
{
    static const QRegularExpression formula(R"(^\s*(\$.+\$|\\\(.+\\\)|\\\[.+\\\])\s*$)",
                                            QRegularExpression::DotMatchesEverythingOption);
    if (!xml::hasToken(element, "class", "math"))
        return;
    for (Node text = element.first_child(); text; text = text.next_sibling()) {
        const QString tex = QString::fromUtf8(text.value());
        // `hasRoomFor` comes last because it spends from the budget, which ordinary text mustn't
        // do.
        if (!tex.contains(formula) || !hasRoomFor(tex))
            continue;
        // The span gives the formula an element of its own, which `read` can replace without
        // touching its neighbours.
        Node holder = element.insert_child_before("span", text);
        holder.append_move(text);
        // The text now has no siblings within the span, so the loop goes on from the span itself.
        m_holders.push_back(text = holder);
    }
}

void TexFormulas::addIfFormula(Node image)
{
    if (const QString tex = texOf(image); isTexOf(image, tex) && hasRoomFor(tex))
        m_holders.push_back(image);
}

void TexFormulas::read()
{
    std::vector<QString> formulas;
    std::ranges::transform(m_holders, std::back_inserter(formulas), [](Node holder) {
        return isImage(holder) ? withLines(texOf(holder)) : texOf(holder);
    });
    // Results are matched to holders by index, so there must be one for each formula, in the same
    // order.
    const std::vector<QString> markup = readFormulas(formulas);
    for (size_t index = 0; index < m_holders.size(); ++index) {
        pugi::xml_document document;
        xml::parse(markup[index].toUtf8(), xml::Repair::AsXml, document);
        const Node formula = normalizeFormula(document);
        Node holder = m_holders[index];
        // An image keeps its place and gets the formula as a child, where `shownBy` looks for it;
        // a span gives way to it. Without a formula the holder keeps its TeX.
        if (formula && isImage(holder)) {
            holder.append_copy(formula);
        } else if (formula) {
            holder.parent().insert_copy_before(formula, holder);
            holder.parent().remove_child(holder);
        }
    }
    // Replaced spans are no longer in the tree, so a second call mustn't meet them again.
    m_holders.clear();
}

qsizetype TexFormulas::lengthShown(const char* utf8)
{
    // Commands, braces and spacing take no room of their own: "\(\frac{a}{b}\)" leaves "ab" and
    // counts 2. Text that isn't a formula is counted in UTF-8 bytes.
    static const QRegularExpression setting(R"(\\[A-Za-z]+|\\.|[{}^_&\s])");
    const std::string_view text(utf8);
    const bool isFormula = text.starts_with("\\(") || text.starts_with("\\[") || text.starts_with("$$");
    return isFormula ? QString::fromUtf8(utf8).remove(setting).size() : qsizetype(text.size());
}

Node TexFormulas::shownBy(Node element)
{
    if (std::string_view(element.name()) == "math")
        return element;
    return isImage(element) ? element.child("math") : Node();
}

bool TexFormulas::hasRoomFor(const QString& tex)
{
    // Too long a formula costs nothing, but one that exceeds the budget is still subtracted: with
    // 100 left, 120 leaves -20, and a following one of 5 is refused too.
    return tex.size() <= longestTex && (m_charactersLeft -= tex.size()) >= 0;
}

} // namespace formats
