#include "formats/markup/Repair.h"

#include <libxml/HTMLparser.h>
#include <libxml/parser.h>

#include <cstring>
#include <memory>

namespace formats::xml {
namespace {

/// libxml2 compares a tag's attributes pairwise, so its input ends once a tag has needed this much room.
constexpr int mostAttributeSlots = 4096;
/// Its table of names stops growing, and then slows down, so their number is limited too.
constexpr int mostNames = 50'000;

struct Input
{
    const xmlParserCtxt& context;
    std::string_view rest;
};

int readInput(void* source, char* buffer, int capacity)
{
    auto& input = *static_cast<Input*>(source);
    if (input.context.maxatts > mostAttributeSlots || xmlDictSize(input.context.dict) > mostNames)
        return 0;
    const size_t count = input.rest.copy(buffer, capacity);
    input.rest.remove_prefix(count);
    return int(count);
}

const char* chars(const xmlChar* text)
{
    return text ? reinterpret_cast<const char*>(text) : "";
}

std::string qualifiedName(const xmlNs* space, const xmlChar* name)
{
    return space && space->prefix ? std::string(chars(space->prefix)) + ':' + chars(name) : chars(name);
}

void copyAttributes(const xmlNode& source, Node target)
{
    for (const xmlNs* space = source.nsDef; space; space = space->next) {
        const std::string name = space->prefix ? std::string("xmlns:") + chars(space->prefix) : "xmlns";
        target.append_attribute(name.c_str()) = chars(space->href);
    }
    for (const xmlAttr* each = source.properties; each; each = each->next) {
        target.append_attribute(qualifiedName(each->ns, each->name).c_str()) =
            each->children ? chars(each->children->content) : "";
    }
}

/// libxml2 nests no deeper than 256 levels.
void copyNodes(const xmlNode* first, Node parent)
{
    for (const xmlNode* node = first; node; node = node->next) {
        if (node->type == XML_TEXT_NODE || node->type == XML_CDATA_SECTION_NODE) {
            parent.append_child(pugi::node_pcdata).set_value(chars(node->content));
        } else if (node->type == XML_ELEMENT_NODE) {
            const Node element = parent.append_child(qualifiedName(node->ns, node->name).c_str());
            copyAttributes(*node, element);
            copyNodes(node->children, element);
        }
    }
}

} // namespace

void parseDamaged(const QByteArray& text, Repair repair, pugi::xml_document& document)
{
    [[maybe_unused]] static const bool isInitialised = (xmlInitParser(), true);
    // Some complaints ignore the options below, and would copy the title's text to the terminal.
    xmlSetStructuredErrorFunc(nullptr, [](void*, auto) {});

    const bool isHtml = repair == Repair::AsHtml;
    const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> context(
        isHtml ? htmlNewParserCtxt() : xmlNewParserCtxt(), xmlFreeParserCtxt);
    if (!context)
        return;
    context->loadsubset |= XML_SKIP_IDS; // nothing looks them up, and their table scales badly

    const QByteArray trimmed = text.trimmed();
    Input input{*context, {trimmed.constData(), size_t(trimmed.size())}};
    constexpr int options = XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_NONET | XML_PARSE_IGNORE_ENC;
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> tree(
        isHtml ? htmlCtxtReadIO(context.get(), readInput, nullptr, &input, nullptr, "UTF-8", options)
               : xmlCtxtReadIO(context.get(), readInput, nullptr, &input, nullptr, "UTF-8",
                               options | XML_PARSE_RECOVER),
        xmlFreeDoc);
    if (tree)
        copyNodes(tree->children, document);
}

} // namespace formats::xml
