#include "formats/markup/Display.h"

#include <QRegularExpression>
#include <QtGui/private/qcssparser_p.h>

namespace formats {
namespace {

/// A second's worth for one chapter. Ordinary ones need a hundredth.
constexpr qsizetype mostChecks = 10'000'000;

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
    const bool hides = display.captured(1) == u"none";
    if (condition == Condition::IsForOthers || (hides && condition == Condition::MayHold))
        return;
    for (QString selector : selectors.split(u',')) {
        selector.remove(typePrefix);
        if (selector.contains(hides ? state : partOfElement))
            continue;
        rules << selector.remove(state).trimmed() + (hides ? " { display: none " : " { display: block ")
                     + display.captured(2) + '}';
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

    bool isHidden(xml::Node element)
    {
        if (--m_elementsLeft < 0)
            return false;
        bool isHidden = false;
        bool isSettled = false;
        for (const QCss::StyleRule& rule : styleRulesForNode(pointer(element))) {
            const QCss::Declaration& display = rule.declarations.constFirst();
            if (isSettled && !display.d->important)
                continue;
            isHidden = display.d->values.constFirst().toString() == u"none";
            isSettled = display.d->important;
        }
        return isHidden;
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

void findHidden(xml::Node parent, Styles& styles, std::vector<xml::Node>& found)
{
    for (const xml::Node element : xml::elements(parent)) {
        if (styles.isHidden(element))
            found.push_back(element);
        else
            findHidden(element, styles, found);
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
        if (match.hasMatch())
            addRules(found.rules, selectors, match, conditionOf(blocks));
    }
    return found;
}

std::vector<xml::Node> hiddenElements(xml::Node root, const QStringList& rules)
{
    std::vector<xml::Node> found;
    if (!rules.filter("{ display: none").isEmpty()) {
        Styles styles(rules);
        findHidden(root, styles, found);
    }
    return found;
}

} // namespace formats
