#include "formats/markup/Display.h"

#include <QRegularExpression>
#include <QtGui/private/qcssparser_p.h>

namespace formats {
namespace {

/// A second's worth for one chapter. Ordinary ones need a hundredth.
constexpr qsizetype mostChecks = 10'000'000;

/// What Qt is told of an element that has a display only in some state, as under the pointer.
constexpr QLatin1String onDemand("contents");

enum class Condition { Holds, MayHold, IsForOthers };

Condition conditionOf(const QString& blocks)
{
    static const QRegularExpression screen(R"(^\s*(@media\s+(only\s+)?(screen|all)\s*)?$)");
    static const QRegularExpression others(R"(@media\s+(only\s+)?(print|speech|amzn-\w+)\b[^,]*$)");
    return blocks.contains(screen)   ? Condition::Holds
           : blocks.contains(others) ? Condition::IsForOthers
                                     : Condition::MayHold;
}

/// One for each of `selectors`, so that Qt can pass over those that it doesn't know.
void addRules(QStringList& rules, const QString& selectors, const QRegularExpressionMatch& display,
              Condition condition)
{
    static const QRegularExpression typePrefix(R"(\bepub(\||\\:))");
    static const QRegularExpression partOfElement("::|:(before|after|first-l)");
    static const QRegularExpression state(R"(:[\w-]+(\([^()]*\))?)");
    static const QRegularExpression block("^(block|list-item|flex|grid|table.*)$");
    const bool hides = display.captured(1) == u"none";
    const bool makesBlock = display.captured(1).contains(block);
    for (QString selector : selectors.split(u',')) {
        selector.remove(typePrefix);
        const bool isSure = condition == Condition::Holds && !selector.contains(state);
        if ((hides && !isSure) || selector.contains(partOfElement))
            continue;
        const QString value = hides                      ? "none"
                              : selector.contains(state) ? QString(onDemand)
                              : makesBlock && isSure     ? "block"
                                                         : "inline";
        rules << QString("%1 { display: %2 %3 }")
                     .arg(selector.remove(state).trimmed(), value, display.captured(2));
    }
}

/// Qt applies its own style sheets in this way, with all that selectors can say and which of them wins.
class Styles final : public QCss::StyleSelector
{
public:
    explicit Styles(const QStringList& rules) : m_elementsLeft(mostChecks / rules.size())
    {
        QCss::StyleSheet all;
        for (const QString& rule : rules) {
            // In a sheet, one that can't be read would end it.
            QCss::Parser parser(rule);
            QCss::StyleRule parsed;
            if (parser.testRuleset() && parser.parseRuleset(&parsed))
                all.styleRules << parsed;
        }
        all.buildIndexes();
        styleSheets = {all};
    }

    /// Empty if no rule tells.
    QString displayOf(xml::Node element)
    {
        if (--m_elementsLeft < 0)
            return {};
        QString display;
        bool isSettled = false;
        for (const QCss::StyleRule& rule : styleRulesForNode(pointer(element))) {
            const QCss::Declaration& declaration = rule.declarations.constFirst();
            if (isSettled && !declaration.d->important)
                continue;
            const QString value = declaration.d->values.constFirst().toString();
            if (value != onDemand || display == u"none")
                display = value;
            isSettled = declaration.d->important;
        }
        return display;
    }

private:
    static NodePtr pointer(xml::Node node) { return {node.internal_object()}; }
    static xml::Node nodeAt(NodePtr pointer)
    {
        return xml::Node(static_cast<pugi::xml_node_struct*>(pointer.ptr));
    }

    QStringList nodeNames(NodePtr node) const override { return {QString::fromUtf8(nodeAt(node).name())}; }
    QStringList nodeIds(NodePtr node) const override { return {xml::attribute(nodeAt(node), "id")}; }
    bool hasAttributes(NodePtr node) const override { return bool(nodeAt(node).first_attribute()); }
    QString attributeValue(NodePtr node, const QCss::AttributeSelector& selector) const override
    {
        const QString value = xml::attribute(nodeAt(node), selector.name.toStdString());
        return value.isEmpty() ? QString() : value;
    }
    bool isNullNode(NodePtr node) const override { return !node.ptr; }
    NodePtr parentNode(NodePtr node) const override
    {
        const xml::Node parent = nodeAt(node).parent();
        return pointer(parent.type() == pugi::node_element ? parent : xml::Node());
    }
    NodePtr previousSiblingNode(NodePtr node) const override
    {
        return pointer(xml::elementBefore(nodeAt(node)));
    }
    NodePtr duplicateNode(NodePtr node) const override { return node; }
    void freeNode(NodePtr) const override {}

    qsizetype m_elementsLeft;
};

void apply(Styles& styles, xml::Node parent, DisplayedElements& found)
{
    for (const xml::Node element : xml::elements(parent)) {
        const QString display = styles.displayOf(element);
        if (display == u"none")
            found.hidden.push_back(element);
        else if (display == onDemand)
            found.shownOnDemand.push_back(element);
        else
            apply(styles, element, found);
        if (display == u"block")
            found.blocks.push_back(element);
    }
}

} // namespace

DisplayRules readDisplayRules(const QByteArray& css)
{
    static const QRegularExpression comment(R"(/\*.*?\*/)", QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression import(R"(@import\s+(?:url\(\s*)?["']?([^"')\s;]+)["')\s]*;)");
    static const QRegularExpression display(R"((?<![\w-])display\s*:\s*([a-z-]+)\s*(!\s*important)?)");
    DisplayRules found;
    const QString text = QString::fromUtf8(css).remove(comment);
    for (const auto& match : import.globalMatch(text.section(u'{', 0, 0)))
        found.imports << match.captured(1);

    QString blocks;
    for (const QString& part : text.split(u'}')) {
        QStringList levels = part.split(u'{');
        const auto match = display.match(levels.takeLast());
        if (levels.isEmpty()) {
            blocks.clear();
            continue;
        }
        const QString selectors = levels.takeLast().section(u';', -1);
        blocks += levels.join(u' ');
        const Condition condition = conditionOf(blocks);
        if (match.hasMatch() && condition != Condition::IsForOthers)
            addRules(found.rules, selectors, match, condition);
    }
    return found;
}

DisplayedElements applyDisplayRules(xml::Node root, const QStringList& rules)
{
    DisplayedElements found;
    if (rules.isEmpty())
        return found;
    Styles styles(rules);
    apply(styles, root, found);
    return found;
}

} // namespace formats
