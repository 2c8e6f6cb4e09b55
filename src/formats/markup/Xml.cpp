/*
 * Turns markup bytes into a pugixml tree of limited depth, then finds elements and attributes in
 * it and reads out its text. Parsing comes first, because the recursive walks below rely on the
 * depth it enforces. Text runs through one shared walk that takes a callback: one callback writes
 * powers and indices as readable text, the other only marks them, which gives the first the plain
 * letters it needs to choose a notation.
 */
#include "formats/markup/Xml.h"

#include "formats/markup/Encoding.h"
#include "formats/markup/Preprocessor.h"
#include "formats/markup/Repair.h"

namespace formats::xml {
namespace {

constexpr int deepestNesting = 100;
// In UTF-16 units. The walk checks it only between nodes, so text may overshoot until the final
// cut.
constexpr qsizetype longestText = 8192;

/// Without recursion, which even removing a deep subtree would need.
void flatten(Node parent)
{
    for (Node node = parent.first_child(); node;) {
        if (node.type() != pugi::node_element) {
            node = node.next_sibling();
            continue;
        }
        // Taking the last child first and putting each directly behind the node keeps their order.
        // They become the next siblings, so the outer loop then unwraps them in turn.
        while (const Node last = node.last_child())
            parent.insert_move_after(last, node);
        // The next sibling is read before the node goes, as a removed node has none to offer.
        parent.remove_child(std::exchange(node, node.next_sibling()));
    }
}

// The document starts with 100 levels, so an element 100 deep gets 0 and keeps its text but no
// elements inside.
void limitDepth(Node parent, int levelsLeft)
{
    if (levelsLeft == 0)
        return flatten(parent);
    for (Node node = parent.first_child(); node; node = node.next_sibling())
        limitDepth(node, levelsLeft - 1);
}

void collect(Node root, std::string_view name, std::vector<Node>& found)
{
    for (Node node = root.first_child(); node; node = node.next_sibling()) {
        if (localName(node) == name)
            found.push_back(node);
        else
            collect(node, name, found);
    }
}

/// `appendElement` is given each element inside, and the text.
void appendText(Node parent, QString& text, const auto& appendElement)
{
    for (Node node = parent.first_child(); node && text.size() < longestText; node = node.next_sibling()) {
        const std::string_view name = localName(node);
        // Spaces on both sides keep "one<br/>two" from reading "onetwo"; surplus ones are
        // collapsed later.
        const bool partsWords = name == "br" || name == "p" || name == "div";
        if (partsWords)
            text += u' ';
        // A character takes up to four bytes in UTF-8, so this bound still leaves enough for the
        // longest text.
        if (node.type() == pugi::node_pcdata)
            text += QString::fromUtf8(node.value(), qstrnlen(node.value(), 4 * longestText));
        else if (!isOneOf(name, {"rt", "rp", "annotation", "annotation-xml", "style", "script"}))
            appendElement(node, text);
        if (partsWords)
            text += u' ';
    }
}

/// Every letter as it stands in the title, but a sign that no other script can be raised with before each
/// script.
void appendLetters(Node element, QString& text)
{
    if (heightOf(element))
        text += u'^';
    appendText(element, text, appendLetters);
}

// A text node gives its own value, an element what is inside it, and a null node nothing. The
// node's own height is not marked, only that of scripts within: a `sup` holding 2 and a nested
// `sup` with 3 gives "2^3".
QString lettersOf(Node node)
{
    QString text = QString::fromUtf8(node.value());
    appendText(node, text, appendLetters);
    return text;
}

/// Either may stand in a phrase of its own.
QString lettersBeside(Node element, Node (Node::*sibling)() const)
{
    const auto isPhrase = [](Node node) {
        return isOneOf(localName(node), {"a", "b", "em", "font", "i", "small", "span", "strong", "u"})
               && !heightOf(node);
    };
    // In `x<b><sup>2</sup></b>` nothing precedes the `sup`, so the search climbs to `b` and finds
    // "x". It stops at a parent that is itself raised or lowered, whose neighbours stand at
    // another height.
    while (!(element.*sibling)() && isPhrase(element.parent()))
        element = element.parent();
    return lettersOf((element.*sibling)());
}

void appendWritten(Node element, QString& text)
{
    const auto script = scriptOf(element);
    if (!script)
        return appendText(element, text, appendWritten);
    // Collected apart, since the script's signs must enclose everything inside, nested scripts
    // included.
    QString inside;
    appendText(element, inside, appendWritten);
    text += script->opening + script->lifted(inside) + script->closing;
}

} // namespace

bool parse(const QByteArray& markup, Repair repair, pugi::xml_document& document)
{
    const QByteArray text = preprocess(toUtf8(markup));
    // White space between elements is kept, or words in neighbouring phrases would run together.
    constexpr unsigned options = pugi::parse_default | pugi::parse_ws_pcdata | pugi::parse_pi;
    const bool isSound = document.load_buffer(text.constData(), text.size(), options, pugi::encoding_utf8);
    if (!isSound) {
        // A failed load leaves the part read so far in the document.
        document.reset();
        parseDamaged(text, repair, document);
    }
    limitDepth(document, deepestNesting);
    return isSound;
}

std::string_view localName(std::string_view qualifiedName)
{
    // Without a colon, `rfind` gives `npos`, and adding 1 wraps to 0, which keeps the whole name.
    return qualifiedName.substr(qualifiedName.rfind(':') + 1);
}

std::string_view localName(Node node)
{
    return node.type() == pugi::node_element ? localName(node.name()) : std::string_view();
}

Node child(Node parent, std::string_view name)
{
    return parent.find_child([name](Node node) { return localName(node) == name; });
}

Node descendant(Node root, std::string_view name)
{
    return root.find_node([name](Node node) { return localName(node) == name; });
}

std::vector<Node> elements(Node parent)
{
    std::vector<Node> elements;
    std::ranges::copy_if(parent.children(), std::back_inserter(elements),
                         [](Node node) { return node.type() == pugi::node_element; });
    return elements;
}

Node elementBefore(Node node)
{
    do
        node = node.previous_sibling();
    while (node && node.type() != pugi::node_element);
    return node;
}

Node elementAfter(Node node)
{
    do
        node = node.next_sibling();
    while (node && node.type() != pugi::node_element);
    return node;
}

std::vector<Node> descendants(Node root, std::string_view name)
{
    std::vector<Node> found;
    collect(root, name, found);
    return found;
}

QString attribute(Node element, std::string_view name)
{
    const auto isNamed = [name](pugi::xml_attribute each) { return localName(each.name()) == name; };
    // A missing attribute reads as empty, just like one without a value.
    return QString::fromUtf8(element.find_attribute(isNamed).value());
}

bool hasToken(Node element, std::string_view attributeName, std::string_view token)
{
    constexpr size_t longestList = 1000; // one element may be asked for each that is inside it
    // Goes on after a match without the token, as attributes with different prefixes can share a
    // local name.
    for (auto each = element.first_attribute(); each; each = each.next_attribute()) {
        if (localName(each.name()) != attributeName)
            continue;
        for (std::string_view rest(each.value(), ::strnlen(each.value(), longestList)); !rest.empty();) {
            const std::string_view word = rest.substr(0, rest.find(' '));
            if (word == token)
                return true;
            // Removes the word and its space; the last word has none, hence the `min`. Two spaces
            // in a row merely yield an empty word.
            rest.remove_prefix(std::min(word.size() + 1, rest.size()));
        }
    }
    return false;
}

std::optional<Script::Height> heightOf(Node element)
{
    using enum Script::Height;
    const std::string_view name = localName(element);
    // Must come first, so that even a `sup` has no height once it is part of a fraction.
    if (element.attribute(fractionAttribute))
        return std::nullopt;
    if (name == "sup" || name == "sub")
        return name == "sup" ? Raised : Lowered;
    if (const std::string_view formula = localName(element.parent()); formula.starts_with("msu")) {
        const Node base = elementBefore(element);
        if (!base)
            return std::nullopt;
        // The first child is the base. In `msubsup` with x, i and 2, i has only x before it and is
        // lowered, while 2 has two elements before it and is raised.
        return formula == "msup" || elementBefore(base) ? Raised : Lowered;
    }
    const std::string_view setting = element.attribute(settingAttribute).value();
    return setting == "super" ? std::optional(Raised)
           : setting == "sub" ? std::optional(Lowered)
                              : std::nullopt;
}

std::optional<Script> scriptOf(Node element)
{
    const auto height = heightOf(element);
    if (!height)
        return std::nullopt;
    return Script::of(*height, lettersOf(element).simplified(),
                      lettersBeside(element, &Node::previous_sibling),
                      lettersBeside(element, &Node::next_sibling));
}

QString text(Node node)
{
    QString text = QString::fromUtf8(node.value());
    appendText(node, text, appendWritten);
    // Collapsing before cutting keeps surplus white space from using up the length.
    return text.simplified().left(longestText);
}

} // namespace formats::xml
