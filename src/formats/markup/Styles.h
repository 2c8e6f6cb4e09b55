#pragma once

#include "formats/markup/Xml.h"

#include <QtGui/private/qcssparser_p.h>

namespace formats {

/// Tells which of a title's rules hold for an element. Qt applies its own style sheets in this way, with all
/// that selectors can say and which of them wins.
class Styles final : public QCss::StyleSelector
{
public:
    /// Each of `rules` has one selector, so that Qt can pass over those that it doesn't know, and one
    /// property.
    explicit Styles(const QStringList& rules);
    static QList<QCss::StyleRule> parsed(const QStringList& rules);

    /// The weakest first. None once a chapter has taken too long.
    std::vector<QCss::Declaration> declarationsFor(xml::Node element);

private:
    static NodePtr pointer(xml::Node node) { return {node.internal_object()}; }
    static xml::Node nodeAt(NodePtr pointer)
    {
        return xml::Node(static_cast<pugi::xml_node_struct*>(pointer.ptr));
    }

    QStringList nodeNames(NodePtr node) const override { return {QString::fromUtf8(nodeAt(node).name())}; }
    QStringList nodeIds(NodePtr node) const override { return {xml::attribute(nodeAt(node), "id")}; }
    bool hasAttributes(NodePtr node) const override { return bool(nodeAt(node).first_attribute()); }
    QString attributeValue(NodePtr node, const QCss::AttributeSelector& selector) const override;
    bool isNullNode(NodePtr node) const override { return !node.ptr; }
    NodePtr parentNode(NodePtr node) const override;
    NodePtr previousSiblingNode(NodePtr node) const override;
    NodePtr duplicateNode(NodePtr node) const override { return node; }
    void freeNode(NodePtr) const override {}

    qsizetype m_elementsLeft;
};

} // namespace formats
