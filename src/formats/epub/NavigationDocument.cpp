/*
 * Reads a book's table of contents and its list of pages into two flat lists of links, each with a
 * label, a depth and, if it has a reference, a target. `parse` tells an NCX from an HTML document
 * with `nav` elements, and one `LinkReader` walks both lists in turn. The walk is recursive and
 * adds an entry before those nested in it, so the order and the depths together preserve the tree.
 */
#include "formats/epub/NavigationDocument.h"

#include "formats/markup/Xml.h"

namespace formats {
namespace {

using Links = std::vector<NavigationDocument::Link>;

/// Entries nested any deeper are listed at this depth.
constexpr int deepestLevel = 15;
// Holds for each of the two lists. Links beyond it are dropped, and those before are kept.
constexpr size_t mostLinks = 100'000;

bool isList(xml::Node node)
{
    return xml::isOneOf(xml::localName(node), {"ol", "ul"});
}

/// The item's own link or heading, which may be wrapped, but never lies in a nested list.
xml::Node findOutsideLists(xml::Node item, std::string_view name)
{
    for (const xml::Node node : item) {
        if (xml::localName(node) == name)
            return node;
        // Nested lists are not entered. An item that holds nothing but a list thus has no link,
        // rather than that of its first child.
        if (const xml::Node found = isList(node) ? xml::Node() : findOutsideLists(node, name))
            return found;
    }
    return {};
}

QString labelOf(xml::Node item, xml::Node link)
{
    // Tries the link, or else a `span` for an item without one: first its text, then its title,
    // then the description of an image in it.
    const xml::Node heading = link ? link : findOutsideLists(item, "span");
    for (const QString& label : {xml::text(heading), xml::attribute(heading, "title"),
                                 xml::attribute(xml::descendant(heading, "img"), "alt")}) {
        if (!label.isEmpty())
            return label.simplified();
    }
    // The last resort is text directly in the item, such as "Part One" written bare before a
    // nested list.
    return QString::fromUtf8(item.child_value()).simplified();
}

class LinkReader
{
public:
    explicit LinkReader(QString path) : m_path(std::move(path)) {}

    Links fromNav(xml::Node nav)
    {
        readItems(nav, 0);
        // Leaves the reader empty, so that the next list does not begin with the links of this
        // one.
        return std::exchange(m_links, {});
    }

    Links fromNcx(xml::Node list, std::string_view pointName)
    {
        readPoints(list, pointName, 0);
        return std::exchange(m_links, {});
    }

private:
    void add(const QString& label, int depth, const QString& reference)
    {
        if (m_links.size() < mostLinks) {
            // An entry at depth 20 is listed at 15. One without a reference is kept without a
            // target, so a heading that leads nowhere still stands above its children.
            m_links.push_back({label, std::min(depth, deepestLevel),
                               reference.isEmpty() ? std::nullopt : Href::resolve(m_path, reference)});
        }
    }

    void readItems(xml::Node parent, int depth)
    {
        for (const xml::Node item : xml::descendants(parent, "li")) {
            const xml::Node link = findOutsideLists(item, "a");
            add(labelOf(item, link), depth, xml::attribute(link, "href"));
            readItems(item, depth + 1);
        }
    }

    void readPoints(xml::Node parent, std::string_view name, int depth)
    {
        // Serves both "navPoint" and "pageTarget", which keep their label and reference in the
        // same child elements.
        for (const xml::Node point : xml::descendants(parent, name)) {
            add(xml::text(xml::child(point, "navLabel")), depth,
                xml::attribute(xml::child(point, "content"), "src"));
            readPoints(point, name, depth + 1);
        }
    }

    const QString m_path;
    Links m_links;
};

// The first `nav` that matches by either attribute, or a null node.
xml::Node navOfType(const std::vector<xml::Node>& navs, std::string_view type, std::string_view role)
{
    const auto nav = std::ranges::find_if(navs, [&](xml::Node each) {
        return xml::hasToken(each, "type", type) || xml::hasToken(each, "role", role);
    });
    return nav != navs.end() ? *nav : xml::Node();
}

} // namespace

NavigationDocument NavigationDocument::parse(const QByteArray& markup, const QString& path)
{
    pugi::xml_document document;
    // How to parse must be settled before there is a tree to look at, so the raw bytes are
    // searched. Which reader is used depends only on the `ncx` element found afterwards.
    xml::parse(markup, markup.contains("navMap") ? xml::Repair::AsXml : xml::Repair::AsHtml, document);
    LinkReader reader(path);

    if (const xml::Node ncx = xml::child(document, "ncx")) {
        return {reader.fromNcx(xml::child(ncx, "navMap"), "navPoint"),
                reader.fromNcx(xml::child(ncx, "pageList"), "pageTarget")};
    }
    const auto navs = xml::descendants(document, "nav");
    xml::Node toc = navOfType(navs, "toc", "doc-toc");
    // Without a marked table of contents, the first `nav` serves, but only if it has no type. One
    // marked as something else, such as "landmarks", is not taken for the contents.
    if (!toc && !navs.empty() && xml::attribute(navs.front(), "type").isEmpty())
        toc = navs.front();
    return {reader.fromNav(toc), reader.fromNav(navOfType(navs, "page-list", "doc-pagelist"))};
}

} // namespace formats
