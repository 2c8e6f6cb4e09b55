#pragma once

#include "formats/text/Script.h"

#include <pugixml.hpp>

#include <algorithm>
#include <optional>
#include <string_view>
#include <vector>

/// Tolerant, bounded parsing, and questions about a tree that ignore namespace prefixes.
namespace formats::xml {

using Node = pugi::xml_node;

/// How to make sense of a document that is not well-formed.
enum class Repair { AsXml, AsHtml };

/// Reads anything, touching neither disk nor network. The tree is shallow enough to walk recursively:
/// whatever lay deeper is kept as text. Throws FormatError when it is unreasonably large.
/// False if it had to be repaired.
bool parse(const QByteArray& markup, Repair repair, pugi::xml_document& document);

std::string_view localName(std::string_view qualifiedName);
/// Empty for anything but an element.
std::string_view localName(Node node);

inline bool isOneOf(std::string_view name, std::initializer_list<std::string_view> names)
{
    return std::ranges::find(names, name) != names.end();
}

Node child(Node parent, std::string_view name);
Node descendant(Node root, std::string_view name);
std::vector<Node> elements(Node parent);
/// Null if there is none in the same parent.
Node elementBefore(Node node);
Node elementAfter(Node node);
/// In document order, without looking inside those found.
std::vector<Node> descendants(Node root, std::string_view name);

QString attribute(Node element, std::string_view name);
/// Whether an attribute's space-separated list holds `token`.
bool hasToken(Node element, std::string_view attributeName, std::string_view token);
/// The text inside, with powers and indices at their height, white space collapsed and cut to a sane length.
QString text(Node node);
/// Of a power or an index; none for any other element.
std::optional<Script::Height> heightOf(Node element);
/// Says of an element what only a style sheet does to its text: "super", "sub", "apart", "spaced", "beside",
/// "placed", "placed elsewhere", "hidden" or "on demand"; or to the phrases within it: "side by side". Of a
/// list, it says how that is numbered: as HTML's `type` does, or "none".
constexpr auto settingAttribute = "data-setting";
/// With the signs behind it, for either part of a fraction, whose height says nothing more.
constexpr auto fractionAttribute = "data-closing";
/// How the text of a power or an index is written; none for any other element.
std::optional<Script> scriptOf(Node element);

} // namespace formats::xml
