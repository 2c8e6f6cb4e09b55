#include "formats/markup/ChapterWalker.h"

#include <QRegularExpression>

namespace formats {

void ChapterWalker::walk(xml::Node root)
{
    int elementStep = 0;
    for (xml::Node node = root.first_child(); node; node = node.next_sibling()) {
        if (node.type() == pugi::node_element) {
            m_steps.append(elementStep += 2);
            enter(node);
            if (showsItsContent(node) && looksInside(node))
                walk(node);
            leave(node);
        } else {
            m_steps.append(elementStep + 1);
            visitText(node.value());
        }
        m_steps.removeLast();
    }
}

pugi::xml_attribute ChapterWalker::imageSource(xml::Node node)
{
    const std::string_view name = node.name();
    if (name == "img")
        return node.attribute("src");
    if (name == "image" || name == "feImage")
        return node.attribute("href") ? node.attribute("href") : node.attribute("xlink:href");
    return {};
}

bool ChapterWalker::isHeading(std::string_view name)
{
    return name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6';
}

bool ChapterWalker::isBlock(std::string_view name)
{
    return isHeading(name)
           || xml::isOneOf(
               name, {"p",          "div",        "li",      "td",     "th",     "dt",     "dd",  "pre",
                      "section",    "blockquote", "aside",   "figure", "header", "footer", "nav", "article",
                      "figcaption", "caption",    "table",   "tr",     "ul",     "ol",     "dl",  "hr",
                      "address",    "summary",    "details", "main",   "legend", "text",   "body"});
}

bool ChapterWalker::endsHeadingNumber(xml::Node element)
{
    static const QRegularExpression number(R"(^(\p{L}+ )?\d+([.\-–]\d+)*\.?$)");
    static const QRegularExpression title("^[\\p{Lu}\\p{Lt}\\p{Lo}]");
    if (!isHeading(element.parent().name()) || xml::isOneOf(element.name(), {"sub", "sup"}))
        return false;
    return number.match(xml::text(element)).hasMatch()
           && title.match(xml::text(element.next_sibling())).hasMatch();
}

QString ChapterWalker::decode(const char* utf8)
{
    // Spelled out because `QString::fromUtf8` drops a leading U+FEFF, which the browser counts.
    return QString::fromUtf8(QByteArray(" ") + utf8).remove(0, 1);
}

bool ChapterWalker::isPageBreak(xml::Node element)
{
    return element.first_attribute()
           && (xml::hasToken(element, "type", "pagebreak")
               || xml::hasToken(element, "role", "doc-pagebreak"));
}

bool ChapterWalker::isBareMark(xml::Node pageBreak)
{
    constexpr int mostNodes = 8;
    constexpr qsizetype longestPageNumber = 16;
    int nodeCount = 0;
    const auto isContent = [&](xml::Node node) { return ++nodeCount > mostNodes || imageSource(node); };
    return !pageBreak.find_node(isContent) && xml::text(pageBreak).size() <= longestPageNumber;
}

bool ChapterWalker::showsItsContent(xml::Node element)
{
    // A page's number is no part of the sentence that it interrupts.
    if (isPageBreak(element) && isBareMark(element))
        return false;
    return !element.attribute("hidden")
           && !xml::isOneOf(element.name(), {"head", "style", "template", "title", "desc", "defs", "metadata",
                                             "annotation", "annotation-xml", "rt", "rp"});
}

} // namespace formats
