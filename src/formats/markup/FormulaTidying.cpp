#include "formats/markup/FormulaTidying.h"

#include "formats/text/SignRow.h"

#include <QHash>

namespace formats {
namespace {

using xml::isOneOf;
using xml::Node;

bool isToken(Node element)
{
    return isOneOf(element.name(), {"mi", "mn", "mo", "mtext", "ms"});
}

bool isRow(Node element)
{
    return isOneOf(element.name(), {"math", "mrow", "mstyle", "mtd", "msqrt", "mpadded", "menclose"});
}

/// If it is all that `holder` has.
Node onlyFormulaIn(Node holder)
{
    while (holder && xml::localName(holder) != "math")
        holder = holder.first_child() == holder.last_child() ? holder.first_child() : Node();
    return holder;
}

/// Puts the sign that a function is applied behind its indices. Before them, it would not be seen as one.
void moveApplicationBehind(Node scripted)
{
    const Node base = scripted.first_child();
    Node sign = base.last_child();
    if (std::string_view(base.name()) == "mrow" && std::string_view(sign.child_value()) == "\u2061")
        scripted.parent().insert_move_after(sign, scripted);
}

/// Some converters put what stands above an arrow, or another sign, into one element, and what stands below
/// it into another around that.
void joinLimits(Node outer)
{
    const Node inner = outer.first_child();
    const bool isBelow = std::string_view(outer.name()) == "munder";
    if (std::string_view(inner.name()) != (isBelow ? "mover" : "munder") || xml::elements(inner).size() != 2
        || std::string_view(inner.first_child().name()) != "mo")
        return;
    const Node own = inner.last_child();
    outer.set_name("munderover");
    outer.insert_move_before(inner.first_child(), inner);
    if (isBelow)
        outer.append_move(own);
    else
        outer.insert_move_after(own, inner);
    outer.remove_child(inner);
}

/// Sloppy formulas have letters where only elements may stand, for which they would be refused.
void wrapStrayLetters(Node row)
{
    for (Node node = row.first_child(); node; node = node.next_sibling()) {
        if (node.type() != pugi::node_pcdata || QByteArray(node.value()).trimmed().isEmpty())
            continue;
        Node text = row.insert_child_before("mtext", node);
        text.append_move(node);
        node = text;
    }
}

bool isPhantom(Node element)
{
    const bool isPadded = std::string_view(element.name()) == "mpadded" && xml::elements(element).size() == 1;
    return std::string_view((isPadded ? element.first_child() : element).name()) == "mphantom";
}

/// KaTeX gives the powers and indices of chemistry a letter that nobody sees, for their height. They belong
/// to what stands before it, but for those of a nucleus, which have more such letters.
void takeScriptsFromPhantoms(Node row)
{
    for (Node node = row.first_child(); node; node = node.next_sibling()) {
        Node base = xml::elementBefore(node);
        if (!base || !isOneOf(node.name(), {"msub", "msup", "msubsup"}) || !isPhantom(node.first_child())
            || xml::descendants(node, "mphantom").size() > 1)
            continue;
        node.remove_child(node.first_child());
        if (std::string_view(base.name()) == "msub" && std::string_view(node.name()) == "msup") {
            node.prepend_move(base.last_child());
            node.prepend_move(base.first_child());
            node.set_name("msubsup");
            row.remove_child(base);
        } else {
            node.prepend_move(base);
        }
    }
}

/// 0 for any other element.
int primesIn(Node element)
{
    static const QHash<QString, int> primes{{"'", 1}, {"′", 1},   {"''", 2}, {"′′", 2},
                                            {"″", 2}, {"′′′", 3}, {"‴", 3},  {"⁗", 4}};
    return isOneOf(element.name(), {"mi", "mo", "mtext"}) ? primes.value(xml::text(element)) : 0;
}

/// Some converters set the prime of a derivative beside its letter, as tall as the stroke of a fraction.
void raisePrimes(Node row)
{
    for (Node node = row.first_child(); node; node = node.next_sibling()) {
        int count = primesIn(node);
        if (count == 0)
            continue;
        while (const int more = primesIn(node.next_sibling())) {
            count += more;
            row.remove_child(node.next_sibling());
        }
        node.set_name("mo");
        node.text() = std::array{"′", "″", "‴", "⁗"}[std::min(count, 4) - 1];
        Node base = xml::elementBefore(node);
        if (!base)
            continue;
        if (std::string_view(base.name()) == "msub") {
            base.set_name("msubsup");
            base.append_move(node);
            node = base;
        } else {
            Node raised = row.insert_child_before("msup", base);
            raised.append_move(base);
            raised.append_move(node);
            node = raised;
        }
    }
}

const Alphabet* alphabetOf(const QString& variant)
{
    static const QHash<QString, const Alphabet*> alphabets{
        {"double-struck", &doubleStruckLetters}, {"script", &scriptLetters}, {"fraktur", &frakturLetters}};
    return alphabets.value(variant);
}

/// Its own, or else that of what it stands in.
QString variantOf(Node token)
{
    QString variant = xml::attribute(token, "mathvariant");
    for (Node outer = token.parent(); variant.isEmpty() && isOneOf(outer.name(), {"mstyle", "mrow"});
         outer = outer.parent())
        variant = xml::attribute(outer, "mathvariant");
    return variant;
}

/// Else the set of real numbers would be kept, found and said as the letter R, and what is unequal as equal.
void nameSigns(Node token)
{
    const std::string_view plain = token.child_value();
    const Alphabet* alphabet = alphabetOf(variantOf(token));
    if (!alphabet && std::ranges::all_of(plain, [](char c) { return c >= 0; }))
        return;
    QString signs = QString::fromUtf8(plain).normalized(QString::NormalizationForm_C);
    if (alphabet) {
        QString letters;
        for (const QChar letter : signs)
            letters += alphabet->letterFor(letter);
        signs = letters;
    }
    token.text() = signs.toUtf8().constData();
}

} // namespace

void tidyFormula(Node element)
{
    const auto isElement = [](Node node) { return node.type() == pugi::node_element; };
    if (isToken(element) && element.find_child(isElement)) {
        element.set_name("mrow");
        element.remove_attributes();
    }
    if (isToken(element))
        nameSigns(element);
    if (isOneOf(element.name(), {"msub", "msup", "msubsup", "munder", "mover", "munderover"}))
        moveApplicationBehind(element);
    if (isOneOf(element.name(), {"munder", "mover"}))
        joinLimits(element);
    if (isRow(element)) {
        wrapStrayLetters(element);
        takeScriptsFromPhantoms(element);
        raisePrimes(element);
    }
}

void keepFormulaItself(Node holder)
{
    const auto isHidden = [](Node node) { return node.attribute("aria-hidden").as_bool(); };
    Node spoken = holder.first_child();
    Node drawn = holder.last_child();
    if (!spoken || spoken.next_sibling() != drawn)
        return;
    if (isHidden(spoken))
        std::swap(spoken, drawn);
    const Node formula = isHidden(drawn) ? onlyFormulaIn(spoken) : Node();
    if (!formula)
        return;
    // Places count it still.
    drawn.set_name("span");
    drawn.remove_attributes();
    drawn.remove_children();
    if (formula != spoken) {
        holder.insert_copy_before(formula, spoken);
        holder.remove_child(spoken);
    }
    holder.remove_attribute("class"); // which is for the fonts of the drawing
}

} // namespace formats
