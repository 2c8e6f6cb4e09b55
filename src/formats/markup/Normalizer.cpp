/*
 * Rewrites a parsed tree in place as XHTML or SVG. `ensureRoot` first settles what stands at the
 * top, then a `Normalizer` walks down from there. Each element gets its namespace, name and
 * attributes before its children have their turn; texts, formulas, lists and style sheets follow
 * after them, when the content is final. The walk shares a stack of namespace bindings, which each
 * element cuts back on leaving, and gathers formulas that the caller takes at the end.
 */
#include "formats/markup/Normalizer.h"

#include "formats/Css.h"
#include "formats/Href.h"
#include "formats/MediaTypes.h"
#include "formats/markup/ChapterWalker.h"
#include "formats/markup/FormulaTidying.h"
#include "formats/markup/ListNumbers.h"

#include <QRegularExpression>

namespace formats {
namespace {

using std::string_view;
using xml::isOneOf;
using xml::Node;

constexpr const char* xhtmlNamespace = "http://www.w3.org/1999/xhtml";
constexpr const char* svgNamespace = "http://www.w3.org/2000/svg";
constexpr const char* mathNamespace = "http://www.w3.org/1998/Math/MathML";
constexpr const char* xlinkNamespace = "http://www.w3.org/1999/xlink";
constexpr const char* epubNamespace = "http://www.idpf.org/2007/ops";
constexpr const char* foreignNamespace = "urn:pellora:foreign";

// `lookUp` goes through the bindings one by one, and `filterAttributes` through the names it kept,
// so these limits also bound the time for an element with masses of either.
constexpr size_t mostBindings = 128;
constexpr size_t mostAttributes = 64;

// Stricter than XML: ASCII only, and no colon, so a name with a prefix isn't plain.
bool isPlainName(string_view name)
{
    const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; };
    const auto isAllowed = [&](char c) {
        return isLetter(c) || (c >= '0' && c <= '9') || c == '-' || c == '.';
    };
    return !name.empty() && name.size() < 100 && isLetter(name[0]) && std::ranges::all_of(name, isAllowed);
}

string_view prefixOf(string_view name)
{
    const size_t colon = name.find(':');
    return colon == string_view::npos ? string_view() : name.substr(0, colon);
}

/// Browsers ignore white space anywhere in a scheme.
bool isScriptAddress(string_view value)
{
    // The semicolon is for "values", which lists several values in one attribute.
    static const QRegularExpression scheme(R"((^|;)(java|vb)script:)",
                                           QRegularExpression::CaseInsensitiveOption);
    // `simplified` turns line breaks and tabs into blanks, which then go: "java", a line break and
    // "script:" are found as "javascript:". Most values have no colon and skip that work.
    return value.find(':') != string_view::npos
           && QString::fromUtf8(value.data(), value.size()).simplified().remove(u' ').contains(scheme);
}

// Expects a name without its prefix, so that "xlink:href" is judged as "href".
bool isHarmless(string_view name, string_view value)
{
    // Event handlers are told by their first two letters, in either case, which spares a list of
    // them.
    if (name.size() > 2 && qstrnicmp(name.data(), "on", 2) == 0)
        return false;
    if (isOneOf(name,
                {"srcdoc", "http-equiv", "ping", "autofocus", "manifest", "contenteditable", "autoplay"}))
        return false;
    return !isOneOf(name, {"href", "src", "data", "action", "formaction", "from", "to", "values"})
           || !isScriptAddress(value);
}

// Goes by the name after `rename`, so a prefix makes no difference. It has to run before
// `filterAttributes`, which drops the second "readonly" where the title had one already.
void disarm(Node element, string_view name)
{
    if (name == "script") {
        element.remove_children();
        element.remove_attributes();
        element.append_attribute("type") = "text/plain";
    } else if (name == "base") {
        element.remove_attributes();
    } else if (name == "link") {
        // Other relations, such as "preconnect", reach the network without making a request.
        const QString relation = xml::attribute(element, "rel").simplified().toLower();
        if (relation != u"stylesheet" && relation != u"alternate stylesheet")
            element.remove_attributes();
    } else if (isOneOf(name, {"input", "textarea"})) {
        // What is typed there would be lost as soon as the page is turned.
        element.append_attribute("readonly") = "readonly";
    }
}

/// What a title says for readers that can't show a picture, unless it is only that they can't.
QString alternativeTo(Node embedded)
{
    // The first half matches words that name nothing but a kind of file or picture, such as
    // "Image:". In the second, the dot in "n.t" stands for either apostrophe, as in "doesn't
    // support".
    static const QRegularExpression apology(
        R"(^(svg|png|jpe?g|gif|image|figure)\W*$|(\bnot|n.t) (support|display))",
        QRegularExpression::CaseInsensitiveOption);
    const Node image = xml::descendant(embedded, "img");
    const QString words = image ? xml::attribute(image, "alt") : xml::text(embedded);
    return words.contains(apology) ? QString() : words;
}

/// A frame with a picture of the archive in it becomes the picture: it can't be clicked, described, listed or
/// given a light ground otherwise, and would be a document with scripts.
void showPictureItself(Node element)
{
    const string_view name = element.name();
    if (!isOneOf(name, {"object", "embed", "iframe"}))
        return;
    // An `object` has its address in "data", the others in "src". Whatever isn't known to be a
    // picture stays as it is.
    auto source = element.attribute(name == "object" ? "data" : "src");
    const auto file = Href::resolve({}, QString::fromUtf8(source.value()));
    const QString type = file ? MediaTypes::of(file->path, xml::attribute(element, "type")) : QString();
    if (type != MediaTypes::svg && !MediaTypes::isBitmap(type))
        return;
    // The words come from the content, so they have to be taken before it is removed. A
    // description that the element has already is kept.
    if (const QString words = alternativeTo(element); !words.isEmpty() && !element.attribute("alt"))
        element.append_attribute("alt") = words.toUtf8().constData();
    element.remove_children();
    element.remove_attribute("type");
    source.set_name("src");
    element.set_name("img");
}

/// Some generators describe each picture by its file. Of "_images/plant-cell.svg", "plant cell" can be heard.
/// Office programs number those that nobody named: "image0013.png", "Picture 35".
void describeInWords(Node image)
{
    // A path may have blanks only if it begins with a drive letter; otherwise a sentence that ends
    // in a file's name would match.
    static const QRegularExpression file(R"(^([a-z]:.+|\S+)\.(svg|png|jpe?g|gif|webp|bmp|tiff?)$)",
                                         QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression folders(R"(^.*[/\\])");
    static const QRegularExpression numberedName("^(image|img|picture|graphics?|grafik|bild|imagen|immagine|"
                                                 "imagem|afbeelding|obraz|рисунок|图片) ?\\d+$",
                                                 QRegularExpression::CaseInsensitiveOption);
    auto description = image.attribute("alt");
    QString words = QString::fromUtf8(description.value()).trimmed();
    // "_images/plant-cell.svg" is captured without its ending, loses "_images/" and becomes "plant
    // cell". "image0013.png" becomes "image0013", which the next check removes. A picture without
    // "alt" stays without, as pugixml ignores changes to a null attribute.
    if (const auto match = file.match(words); match.hasMatch())
        words = match.captured(1).remove(folders).replace(u'-', u' ').replace(u'_', u' ');
    if (words.contains(numberedName))
        image.remove_attribute(description);
    else
        description.set_value(words.toUtf8().constData());
}

/// Before a list's items, office programs have a dot of their Symbol font, under a code for private use.
/// Where that font is missing, it would be an empty box.
void showBullets(Node text)
{
    constexpr const char* symbolBullet = "\uF0B7";
    if (string_view(text.value()).find(symbolBullet) != string_view::npos)
        text.set_value(QByteArray(text.value()).replace(symbolBullet, "•").constData());
}

// Texts become neighbours when a node between them is removed. Each run is gathered into its first
// node before the loop goes on, so one pass is enough.
void joinTexts(Node parent)
{
    for (Node node = parent.first_child(); node; node = node.next_sibling()) {
        if (node.type() != pugi::node_pcdata || node.next_sibling().type() != pugi::node_pcdata)
            continue;
        std::string text = node.value();
        while (node.next_sibling().type() == pugi::node_pcdata) {
            text += node.next_sibling().value();
            parent.remove_child(node.next_sibling());
        }
        node.set_value(text.c_str());
    }
}

class Normalizer
{
public:
    // Moves the formulas out, so call it once, after the walk.
    TexFormulas takeFormulas() { return std::move(m_formulas); }

    // The order of the first steps matters. An element may declare the prefix it bears itself, so
    // binding comes first; `rename` drops the prefix, so the namespace is looked up before; and
    // `filterAttributes` removes the declarations, so they have to be read by then.
    void normalize(Node element, string_view parentNamespace)
    {
        const size_t outerBindings = m_bindings.size();
        bindPrefixes(element);
        const char* space = namespaceOf(element);
        rename(element);
        disarm(element, element.name());
        filterAttributes(element);
        // Namespaces can be compared by address here, because `lookUp` returns only the constants
        // above.
        if (space == xhtmlNamespace) {
            showPictureItself(element);
            keepFormulaItself(element);
        }
        // Asked after `showPictureItself`, so that a frame which has just become a picture is
        // described, too.
        if (string_view(element.name()) == "img") {
            describeInWords(element);
            m_formulas.addIfFormula(element);
        }
        // Declared only where the namespace changes. The root is given an empty one as its
        // parent's, so it gets a declaration in any case.
        if (space != parentNamespace)
            element.prepend_attribute("xmlns") = space;

        for (Node node = element.first_child(); node;) {
            const Node current = std::exchange(node, node.next_sibling());
            if (current.type() == pugi::node_element)
                normalize(current, space);
            else if (current.type() == pugi::node_pcdata)
                showBullets(current);
            else
                element.remove_child(current);
        }
        joinTexts(element);
        // Some programs ask for covers that fill the page, whatever its shape is.
        const auto ratio = element.attribute("preserveAspectRatio");
        // Without the attribute, SVG falls back to keeping the proportions.
        if (string_view(ratio.value()) == "none" && !ChapterWalker::hasShapes(element))
            element.remove_attribute(ratio);
        if (space == mathNamespace)
            tidyFormula(element);
        else if (space == xhtmlNamespace)
            m_formulas.findIn(element);
        // Has to wait for the children: before, an item might still have a prefix in its name, and
        // `filterAttributes` could drop the new number from an item with too many attributes.
        if (string_view(element.name()) == "ol")
            countItems(element);
        if (string_view(element.name()) == "style") {
            for (Node css : element.children())
                css.set_value(withPresentNames(css.value()).constData());
        }
        // Forgets what this element declared, so that its siblings don't see it.
        m_bindings.resize(outerBindings);
    }

private:
    // An empty prefix stands for the default namespace. `space` is one of the constants above,
    // never a copy.
    struct Binding
    {
        std::string prefix;
        const char* space;
    };

    // Returns the constant itself, on which comparisons by address rely. An empty address counts
    // as XHTML, an unknown one as foreign.
    static const char* knownNamespace(string_view address)
    {
        for (const char* known :
             {xhtmlNamespace, svgNamespace, mathNamespace, xlinkNamespace, epubNamespace}) {
            if (address == known)
                return known;
        }
        return address.empty() ? xhtmlNamespace : foreignNamespace;
    }

    // Later bindings win, so the order ranks them: what the name "svg" or "math" suggests gives
    // way to the element's own declaration, and that to XHTML for the three names at the end.
    void bindPrefixes(Node element)
    {
        // Sloppy documents leave these undeclared, as HTML may.
        const string_view name = element.name();
        if (name == "svg" || name == "math")
            m_bindings.push_back({"", name == "svg" ? svgNamespace : mathNamespace});

        for (auto each = element.first_attribute(); each; each = each.next_attribute()) {
            const string_view attribute = each.name();
            // "xmlns" has five characters, so the minimum gives an empty prefix for it, while
            // "xmlns:m" gives "m".
            if ((attribute == "xmlns" || attribute.starts_with("xmlns:")) && m_bindings.size() < mostBindings)
                m_bindings.push_back({std::string(attribute.substr(std::min<size_t>(6, attribute.size()))),
                                      knownNamespace(each.value())});
        }
        // Some exporters give divisions a namespace of their own, where the web engine applies no class.
        if (isOneOf(name, {"html", "body", "div"}))
            m_bindings.push_back({"", xhtmlNamespace});
    }

    // Searches from the end, where the innermost declaration is. An unprefixed name finds at least
    // the first binding, which no element removes.
    const char* lookUp(string_view prefix) const
    {
        const auto binding = std::find_if(m_bindings.rbegin(), m_bindings.rend(),
                                          [prefix](const Binding& each) { return each.prefix == prefix; });
        return binding != m_bindings.rend() ? binding->space : foreignNamespace;
    }

    const char* namespaceOf(Node element) const { return lookUp(prefixOf(element.name())); }

    // Takes the name without its prefix, or "span" if that isn't plain either. The content is kept
    // in both cases.
    static void rename(Node element)
    {
        if (isPlainName(element.name()))
            return;
        const std::string name(xml::localName(element));
        element.set_name(isPlainName(name) ? name.c_str() : "span");
    }

    /// Empty for an attribute that has to go.
    std::string usualName(string_view name) const
    {
        const string_view prefix = prefixOf(name);
        const std::string local(xml::localName(name));
        // "xmlns" goes because `normalize` writes its own once the attributes are filtered.
        if (!isPlainName(local) || name == "xmlns")
            return {};
        // The HTML parser lowers the case of names, and SVG minds.
        if (name == "viewbox")
            return "viewBox";
        if (name == "preserveaspectratio")
            return "preserveAspectRatio";
        if (name == local || name == "xml:lang" || name == "xml:space")
            return std::string(name);
        if (prefix.empty())
            return {};
        // Titles choose their prefixes freely: with "ops" bound to the EPUB namespace, "ops:type"
        // becomes "epub:type". Only these two prefixes come out, so declaring them at the root is
        // enough. Attributes of other namespaces go.
        const string_view space = lookUp(prefix);
        return space == xlinkNamespace ? "xlink:" + local : space == epubNamespace ? "epub:" + local : "";
    }

    void filterAttributes(Node element) const
    {
        std::vector<string_view> kept;
        for (auto next = element.first_attribute(); next;) {
            auto attribute = std::exchange(next, next.next_attribute());
            const std::string name = usualName(attribute.name());
            // Names are compared as they will be written, so two prefixes for one namespace can't
            // yield the same attribute twice; the first one stays.
            if (name.empty() || kept.size() == mostAttributes || std::ranges::find(kept, name) != kept.end()
                || !isHarmless(xml::localName(name), attribute.value())) {
                element.remove_attribute(attribute);
                continue;
            }
            if (name != attribute.name())
                attribute.set_name(name.c_str());
            if (name == "style")
                attribute.set_value(withPresentNames(attribute.value()).constData());
            // Has to view the name in the tree, since `name` ends with this round of the loop.
            kept.emplace_back(attribute.name());
        }
    }

    TexFormulas m_formulas;
    // The first three are never removed, so "epub" and "xlink" work in documents that forget to
    // declare them.
    std::vector<Binding> m_bindings{{"", xhtmlNamespace}, {"epub", epubNamespace}, {"xlink", xlinkNamespace}};
};

Node takeOrAdd(Node root, const char* name)
{
    const Node found = xml::child(root, name);
    return found ? found : root.append_child(name);
}

/// Leaves the root a head and a body; any other content goes into the body, on the side where it stood.
void ensureHeadAndBody(Node root)
{
    const Node head = takeOrAdd(root, "head");
    Node body = takeOrAdd(root, "body");
    // Marks the place for what stood before the body. Inserting each node in front of this one
    // keeps their order; in an empty body, appending does the same.
    const Node firstOfBody = body.first_child();
    bool isBeforeBody = true;
    for (Node next = root.first_child(); next;) {
        const Node node = std::exchange(next, next.next_sibling());
        isBeforeBody &= node != body;
        if (node == head || node == body
            || (node.type() == pugi::node_pcdata && QByteArray(node.value()).trimmed().isEmpty()))
            continue;
        if (isBeforeBody && firstOfBody)
            body.insert_move_before(node, firstOfBody);
        else
            body.append_move(node);
    }
    // `takeOrAdd` appends a missing head at the end, behind the body.
    root.prepend_move(head);
}

/// An SVG may name its style sheet outside its root.
bool isStyleSheetLink(Node node)
{
    static const QRegularExpression link(R"(^(\s*[a-z]+\s*=\s*("[^"<>&]*"|'[^'<>&]*'))+\s*$)");
    const QString text = QString::fromUtf8(node.value());
    // The length is checked before the pattern, which bounds the time for matching. "xml" and
    // "xsl" hint at XSLT, which would transform the document instead of styling it; a link with
    // either in its address is dropped, too.
    return node.type() == pugi::node_pi && string_view(node.name()) == "xml-stylesheet" && text.size() < 1024
           && text.contains(link) && !text.contains(u"xml") && !text.contains(u"xsl");
}

// A document of two paragraphs gets a new `html` that takes in both, and an empty one gets just a
// head and a body. Beside a drawing, other elements are removed, as there is no body to hold them.
Node ensureRoot(pugi::xml_document& document)
{
    Node root = document.document_element();
    if (!isOneOf(xml::localName(root), {"html", "svg"}))
        root = document.append_child("html");
    const bool isDrawing = xml::localName(root) == "svg";
    for (Node next = document.first_child(); next;) {
        const Node node = std::exchange(next, next.next_sibling());
        if (node != root && node.type() == pugi::node_element && !isDrawing)
            root.append_move(node);
        else if (node != root && !isStyleSheetLink(node))
            document.remove_child(node);
    }
    if (!isDrawing)
        ensureHeadAndBody(root);
    return root;
}

} // namespace

TexFormulas normalize(pugi::xml_document& document)
{
    Node root = ensureRoot(document);
    Normalizer normalizer;
    normalizer.normalize(root, {});
    // Added after the walk, as `filterAttributes` would remove these declarations.
    root.append_attribute("xmlns:epub") = epubNamespace;
    root.append_attribute("xmlns:xlink") = xlinkNamespace;
    return normalizer.takeFormulas();
}

// The result is null if there is no `math`. It declares its own namespace, so it can stand alone.
Node normalizeFormula(pugi::xml_document& document)
{
    const Node formula = xml::descendant(document, "math");
    if (formula)
        Normalizer().normalize(formula, {});
    return formula;
}

} // namespace formats
