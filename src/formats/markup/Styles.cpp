/*
 * Lets Qt's selector engine walk a pugixml tree and tell which declarations hold for an element.
 * Rules are parsed once when the object is made; the overrides then answer Qt's questions about
 * names, attributes, parents and siblings.
 */
#include "formats/markup/Styles.h"

namespace formats {
namespace {

/// A second's worth for one chapter. Ordinary ones need a hundredth.
constexpr qsizetype mostChecks = 10'000'000;

} // namespace

// Work is counted as rules times elements, so 500 rules leave 20,000 elements. `rules` must not be
// empty, as its size is the divisor.
Styles::Styles(const QStringList& rules) : m_elementsLeft(mostChecks / rules.size())
{
    QCss::StyleSheet all;
    all.styleRules = parsed(rules);
    all.buildIndexes();
    styleSheets = {all};
}

QList<QCss::StyleRule> Styles::parsed(const QStringList& rules)
{
    QList<QCss::StyleRule> readable;
    for (const QString& rule : rules) {
        // In a sheet, one that can't be read would end it.
        QCss::Parser parser(rule);
        QCss::StyleRule own;
        if (parser.testRuleset() && parser.parseRuleset(&own))
            readable << own;
    }
    return readable;
}

std::vector<QCss::Declaration> Styles::declarationsFor(xml::Node element)
{
    std::vector<QCss::Declaration> declarations;
    if (--m_elementsLeft < 0)
        return declarations;
    const QList<QCss::StyleRule> rules = styleRulesForNode(pointer(element));
    // Two passes put every important declaration after the ordinary ones, while each group keeps
    // the order that Qt gave.
    for (const bool isImportant : {false, true}) {
        for (const QCss::StyleRule& rule : rules) {
            if (const auto& declaration = rule.declarations.constFirst();
                declaration.d->important == isImportant)
                declarations.push_back(declaration);
        }
    }
    return declarations;
}

QString Styles::attributeValue(NodePtr node, const QCss::AttributeSelector& selector) const
{
    const QString value = xml::attribute(nodeAt(node), selector.name.toStdString());
    // Qt takes a null string for a missing attribute, so an empty value counts as missing.
    return value.isEmpty() ? QString() : value;
}

Styles::NodePtr Styles::parentNode(NodePtr node) const
{
    const xml::Node parent = nodeAt(node).parent();
    // The document node isn't an element; null in its place ends Qt's climb.
    return pointer(parent.type() == pugi::node_element ? parent : xml::Node());
}

Styles::NodePtr Styles::previousSiblingNode(NodePtr node) const
{
    return pointer(xml::elementBefore(nodeAt(node)));
}

} // namespace formats
