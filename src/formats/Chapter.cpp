/*
 * Parses one XHTML or SVG document into a tree, changes that tree in place for display, and hands
 * it to extractors for text, content and anchors. The constructor parses and normalizes; later
 * steps record their findings as `xml::settingAttribute` on elements. applyStyles() clears that
 * attribute on each element below the root, so it has to come before applyDisplay(), which adds to
 * it and then brings hidden notes back. TeX is read only when withFormulas() or foldFormulas()
 * asks for it. toXml() prints the tree as it stands at that moment, so what it holds depends on
 * the calls made before.
 */
#include "formats/Chapter.h"

#include "formats/Css.h"
#include "formats/Decoder.h"
#include "formats/Href.h"
#include "formats/MediaTypes.h"
#include "formats/markup/AnchorFinder.h"
#include "formats/markup/ContentExtractor.h"
#include "formats/markup/Display.h"
#include "formats/markup/Fractions.h"
#include "formats/markup/ListNumbers.h"
#include "formats/markup/Normalizer.h"
#include "formats/markup/PageHints.h"
#include "formats/markup/SignFonts.h"
#include "formats/markup/SpokenMath.h"
#include "formats/markup/TextExtractor.h"
#include "formats/markup/WrittenMath.h"

#include <QLocale>
#include <QRegularExpression>

namespace formats {
namespace {

// The upper bound for either side in viewport(), where a length that can't be read counts as 0 and
// fails the lower bound.
constexpr double largestViewport = 100'000;
/// Each is looked for in the whole of a drawing.
constexpr int mostFonts = 200;
/// Where the page script finds what a formula consists of, and the same in one line.
constexpr auto markupAttribute = "data-markup";
constexpr auto textAttribute = "data-text";

/// Of `xml::settingAttribute`, for each `PhraseStyle`.
constexpr const char* settings[] = {"super",
                                    "sub",
                                    "apart",
                                    "spaced",
                                    "side by side",
                                    "beside",
                                    "placed",
                                    "placed elsewhere",
                                    "out of sight",
                                    "none",
                                    "1",
                                    "a",
                                    "A",
                                    "i",
                                    "I"};

// Collects what pugixml prints, which may arrive in several pieces, so each call appends.
struct ByteWriter final : pugi::xml_writer
{
    void write(const void* data, size_t size) override
    {
        bytes.append(static_cast<const char*>(data), qsizetype(size));
    }

    QByteArray bytes;
};

// Raw format adds no indentation, which would become new text in the tree that a browser builds.
// The declaration is left out because the same output is also put inside attributes and behind
// other markup; toXml() writes its own.
QByteArray toBytes(xml::Node node)
{
    ByteWriter writer;
    node.print(writer, "", pugi::format_raw | pugi::format_no_declaration, pugi::encoding_utf8);
    return writer.bytes;
}

// A missing file gives an empty array, which embedFiles() takes as a sign to leave the reference
// off.
QByteArray dataUrlOf(const std::optional<Resource>& file)
{
    return file ? "data:" + file->mediaType.toLatin1() + ";base64," + file->data.toBase64() : QByteArray();
}

/// Leaves `holder` the markup and the text of a formula, and nothing inside it.
void fold(xml::Node formula, xml::Node holder)
{
    // The elements to remove are gathered into a list before the loop, so taking them out doesn't
    // upset the walk.
    for (const char* hidden : {"annotation", "annotation-xml"}) {
        for (xml::Node annotation : xml::descendants(formula, hidden))
            annotation.parent().remove_child(annotation);
    }
    // Otherwise attributes from the document or an earlier call would be printed into the markup,
    // and would stand twice where `formula` is also `holder`.
    for (const char* own : {markupAttribute, textAttribute})
        formula.remove_attribute(own);
    // Both have to be made before the children go, since foldFormulas() passes a `math` element as
    // formula and holder at once.
    const QByteArray markup = toBytes(formula);
    const QByteArray text = writtenMath(formula).toUtf8();
    holder.remove_children();
    holder.append_attribute(markupAttribute) = markup.constData();
    holder.append_attribute(textAttribute) = text.constData();
}

// Counts elements in twos, as CFI steps do: for step 4 the first element makes the count 2 and the
// second makes it 4, which matches. Text between them is not counted, so an odd step finds nothing
// and gives a null node.
xml::Node elementAt(xml::Node parent, int step)
{
    return parent.find_child([count = 0, step](xml::Node node) mutable {
        return node.type() == pugi::node_element && (count += 2) == step;
    });
}

/// The first number that `pattern` captures; a unit after it is ignored.
double numberIn(const QString& text, const QString& pattern)
{
    // Without a match the captured text is empty and converts to 0, which viewport() refuses.
    return QRegularExpression(pattern, QRegularExpression::CaseInsensitiveOption)
        .match(text)
        .captured(1)
        .toDouble();
}

QSizeF sizeOfDrawing(xml::Node svg)
{
    const QStringList box = xml::attribute(svg, "viewBox").replace(u',', u' ').simplified().split(u' ');
    // A box has the form "x y width height", with spaces or commas: "0,0,600,800" gives 600 by
    // 800. Its last two numbers win over the `width` and `height` attributes.
    if (box.size() == 4)
        return {box[2].toDouble(), box[3].toDouble()};
    // Anchored at both ends, so that "600" and "600px" count but "100%" or "15cm" give 0 instead
    // of a wrong number of pixels.
    const QString length = R"(^\s*([\d.]+)(px)?\s*$)";
    return {numberIn(xml::attribute(svg, "width"), length), numberIn(xml::attribute(svg, "height"), length)};
}

QSizeF sizeOfPage(xml::Node html)
{
    const xml::Node meta = html.child("head").find_child_by_attribute("meta", "name", "viewport");
    const QString content = xml::attribute(meta, "content");
    // The lookbehind keeps "width" from matching inside a longer word such as "device-width". From
    // "width=600, height=800" come 600 and 800; "width=device-width" gives 0.
    const QString length = R"((?<![\w-])%1\s*=\s*([\d.]+))";
    return {numberIn(content, length.arg("width")), numberIn(content, length.arg("height"))};
}

bool isNumberedList(xml::Node node)
{
    return std::string_view(node.name()) == "ol";
}

/// Of a list in others, as "ul ol".
QString levelOf(xml::Node list)
{
    // Climbs from the list to the top and puts each outer list in front, so the innermost one,
    // `list` itself, is the last word.
    QStringList names;
    for (; list; list = list.parent()) {
        if (xml::isOneOf(list.name(), {"ol", "ul"}))
            names.prepend(QString::fromUtf8(list.name()));
    }
    return names.join(u' ');
}

bool isLetter(QChar character)
{
    return character.isLetter();
}

bool runsLeft(QChar character)
{
    return character.isLetter() && QStringView(&character, 1).isRightToLeft();
}

// Shows an element that is hidden by its setting, its style or its `hidden` attribute, and leaves
// others alone. What the inline style says of display and visibility is cut out and an
// `!important` display put in front, which also beats ordinary rules in style sheets. For a block,
// "display: none; color: red" becomes "display: revert !important; color: red", where `revert`
// falls back to the browser's own display for that element.
void bringBack(xml::Node element)
{
    static const QRegularExpression display(R"(\b(display|visibility)\s*:[^;]*;?)");
    if (!ChapterWalker::isHidden(element) && !ChapterWalker::isInvisible(element)
        && !element.attribute("hidden"))
        return;
    const bool isPhrase = !ChapterWalker::isBlock(element.name());
    const QString style = (isPhrase ? "display: block !important; " : "display: revert !important; ")
                          + xml::attribute(element, "style").remove(display);
    // The new style is composed before this, as it still reads the old one. Appending without
    // removing first would leave an attribute twice, which is not well-formed.
    for (const char* former : {"hidden", "style", xml::settingAttribute})
        element.remove_attribute(former);
    element.append_attribute("style") = style.toUtf8().constData();
    if (isPhrase)
        element.append_attribute(xml::settingAttribute) = "beside";
}

/// The parser takes colons anywhere in a name, where namespaces allow one, between two parts.
bool hasIllegalName(xml::Node node)
{
    // Two different positions for the first and the last colon mean that there are several.
    // "xlink:href" passes, while "a:b:c", ":a" and "a:" don't; without a colon both searches give
    // the same `npos`.
    const auto isIllegal = [](std::string_view name) {
        return name.find(':') != name.rfind(':') || name.starts_with(':') || name.ends_with(':');
    };
    for (auto each = node.first_attribute(); each; each = each.next_attribute()) {
        if (isIllegal(each.name()))
            return true;
    }
    return isIllegal(node.name());
}

} // namespace

// Only the ending of the path decides how the markup is parsed; mediaType() later goes by the root
// element instead. Names are checked before normalize() changes the tree, so `m_wasRepaired`
// speaks of the markup as it came.
Chapter::Chapter(const QByteArray& markup, QString path, int spineIndex)
    : m_document(std::make_unique<pugi::xml_document>()), m_path(std::move(path)), m_spineIndex(spineIndex)
{
    const bool isDrawing = m_path.endsWith(u".svg", Qt::CaseInsensitive);
    m_wasRepaired = !xml::parse(markup, isDrawing ? xml::Repair::AsXml : xml::Repair::AsHtml, *m_document)
                    || m_document->find_node(hasIllegalName);
    m_formulas = std::make_unique<TexFormulas>(normalize(*m_document));
}

// Defaulted here and not in the header, where TexFormulas and `pugi::xml_document` are only
// declared and a unique_ptr could not delete them. Moving a chapter moves only the pointers, so
// the tree keeps its address.
Chapter::Chapter(Chapter&&) noexcept = default;
Chapter::~Chapter() = default;

// Settles one style per element: its `style` attribute comes first, then its classes in the order
// written, then, for a numbered list, its level. `classes` is a copy, to which the chapter's own
// `style` elements are added.
void Chapter::applyStyles(QHash<QString, PhraseStyle> classes)
{
    const xml::Node root = m_document->document_element();
    for (const xml::Node style : xml::descendants(root.child("head"), "style"))
        addPhraseClasses(classes, style.text().get());
    const auto styleOf = [&](xml::Node element) {
        // Room beside it says least about a phrase.
        auto style = phraseStyle(QString::fromUtf8(element.attribute("style").value()));
        // `Spaced` is kept only as a fallback: the search goes on, and it is returned if nothing
        // more telling turns up.
        if (style && style != PhraseStyle::Spaced)
            return style;
        for (const QString& name : xml::attribute(element, "class").split(u' ', Qt::SkipEmptyParts)) {
            const auto found = classes.constFind(name);
            if (found != classes.cend() && (style = *found) != PhraseStyle::Spaced)
                return style;
        }
        // `classes` is also keyed by list levels. The longest is tried first and then loses its
        // outermost list: "ul ol ol", "ol ol", "ol". A `type` attribute on the list itself rules
        // out this search.
        const bool followsLevel = isNumberedList(element) && !element.attribute("type");
        QString level = followsLevel ? levelOf(element) : QString();
        for (; !level.isEmpty(); level = level.section(u' ', 1)) {
            if (const auto found = classes.constFind(level); found != classes.cend())
                return std::optional(*found);
        }
        return style;
    };
    // find_node() serves as a walk over all descendants here: the callback returns false each
    // time, so it never stops early. Old settings go even from elements that get no new one, so a
    // second call starts afresh.
    root.find_node([&](xml::Node element) {
        element.remove_attribute(xml::settingAttribute);
        const bool hasStyle =
            element.attribute("style")
            || (!classes.isEmpty() && (element.attribute("class") || isNumberedList(element)));
        const auto style = hasStyle ? styleOf(element) : std::nullopt;
        // A cell's text may stand at its top.
        const bool isHeightOfBlock = style <= PhraseStyle::Lowered && ChapterWalker::isBlock(element.name());
        // `style` has to be tested as well, since an empty optional compares lower than any value
        // and would be dereferenced for an element that isn't a block. The enumerator's number
        // picks the entry, so `settings` must keep the order of PhraseStyle.
        if (style && !isHeightOfBlock)
            element.append_attribute(xml::settingAttribute) = settings[int(*style)];
        return false;
    });
}

// Rules are gathered in the order of the head's children, inline and linked sheets mixed, and then
// applied together. Blocks and phrases only fill in where applyStyles() left no setting, while
// hidden elements lose the one they had.
void Chapter::applyDisplay(const std::function<QStringList(const QString&)>& displayRulesOf)
{
    const xml::Node root = m_document->document_element();
    QStringList rules;
    for (const xml::Node each : root.child("head").children()) {
        const auto source = Href::resolve(m_path, xml::attribute(each, "href"));
        const QString medium = xml::attribute(each, "media");
        if (std::string_view(each.name()) == "style")
            rules += readDisplayRules(each.text().get()).rules;
        else if (xml::attribute(each, "rel") == u"stylesheet" && source && !medium.contains(u"print"))
            rules += displayRulesOf(source->path);
    }
    const DisplayedElements found = applyDisplayRules(root, rules);
    // The first setting stays, so an element found both as a block and as a phrase is "apart".
    const auto supply = [](xml::Node element, const char* setting) {
        if (!element.attribute(xml::settingAttribute))
            element.append_attribute(xml::settingAttribute) = setting;
    };
    for (const xml::Node element : found.blocks)
        supply(element, "apart");
    for (const auto& [element, style] : found.phrases)
        supply(element, settings[int(style)]);
    // Unlike `supply`, this replaces what is there. An element in both lists below ends up as "on
    // demand", the later of the two.
    const auto set = [](const std::vector<xml::Node>& elements, const char* setting) {
        for (xml::Node element : elements) {
            element.remove_attribute(xml::settingAttribute);
            element.append_attribute(xml::settingAttribute) = setting;
        }
    };
    set(found.hidden, "hidden");
    set(found.shownOnDemand, "on demand");
    for (const auto& [block, words] : found.opened)
        putBefore(block, words);
    showSigns(root, found.signs);
    joinFractions(root, found.partsOfFractions);
    // Comes last because bringBack() takes the settings made above off again; setting them
    // afterwards would hide the notes once more.
    showNotes();
}

// First gathers the fragments that note marks in this chapter point to within this same document,
// then shows the elements with those ids.
void Chapter::showNotes()
{
    const xml::Node root = m_document->document_element();
    QSet<QString> ids;
    for (const xml::Node link : xml::descendants(root, "a")) {
        const auto note = ChapterWalker::isNoteMark(link)
                              ? Href::resolve(m_path, xml::attribute(link, "href"))
                              : std::nullopt;
        if (note && note->path == m_path)
            ids << note->fragment;
    }
    const auto isNote = [&](xml::Node element) {
        // A link without a fragment puts an empty string into `ids`. Without the test for the
        // attribute, each element that has no id would match it.
        return element.attribute("id") && ids.contains(xml::attribute(element, "id"));
    };
    root.find_node([&](xml::Node element) {
        // A note stays out of sight as long as anything around it is hidden, so its ancestors are
        // brought back too.
        for (xml::Node outer = isNote(element) ? element : xml::Node(); outer; outer = outer.parent())
            bringBack(outer);
        return false;
    });
}

void Chapter::supplyDirection(const QString& language)
{
    const xml::Node root = m_document->document_element();
    xml::Node body = root.child("body");
    // Each Hebrew or Arabic letter begins with such a byte. Most titles have none, and need no counting.
    const auto hasSuchLetters = [](xml::Node node) {
        // In UTF-8 these lead bytes cover U+05C0 to U+073F. Continuation bytes lie between 80 and
        // BF, so no other character can contain one by chance.
        const auto begins = [](char byte) { return byte >= '\xD7' && byte <= '\xDC'; };
        return std::ranges::any_of(std::string_view(node.value()), begins);
    };
    if (!body.find_node(hasSuchLetters))
        return;
    const auto hasDirection = [](xml::Node node) {
        return node.attribute("dir") || strstr(node.attribute("style").value(), "direction");
    };
    // The root is asked separately, because find_node() looks only at what is below it. A single
    // direction anywhere leaves the whole chapter as it is.
    if (hasDirection(root) || root.find_node(hasDirection))
        return;
    const QString ownLanguage = xml::attribute(root, "lang");
    const QLocale locale(ownLanguage.isEmpty() ? language : ownLanguage);
    // Of 1000 letters, 600 that run leftwards are enough where the language does so too (500
    // needed), but not in an English title (670 needed).
    const double leastShare = locale.textDirection() == Qt::RightToLeft ? 0.5 : 0.67;
    const QString text = xml::text(body);
    if (double(std::ranges::count_if(text, runsLeft))
        < leastShare * double(std::ranges::count_if(text, isLetter)))
        return;
    // Some style sheets say the contrary of all text.
    const QByteArray style = "direction: rtl; " + QByteArray(body.attribute("style").value());
    // The old value is already copied into `style`, so the attribute can go and come back once.
    body.remove_attribute("style");
    body.append_attribute("style") = style.constData();
    // Program text, and paragraphs with letters of which none runs leftwards, are turned back. A
    // paragraph of digits or signs alone keeps the chapter's direction. No node has a `dir` yet,
    // or the method would have returned above, so appending can't double it.
    body.find_node([](xml::Node node) {
        const bool isProgram = xml::isOneOf(node.name(), {"pre", "code", "kbd", "samp"});
        const QString words = std::string_view(node.name()) == "p" ? xml::text(node) : QString();
        if (isProgram || (std::ranges::any_of(words, isLetter) && std::ranges::none_of(words, runsLeft)))
            node.append_attribute("dir") = "ltr";
        return false;
    });
}

QByteArray Chapter::toXml() const
{
    return R"(<?xml version="1.0" encoding="UTF-8"?>)" + toBytes(*m_document);
}

// Judged by the root element, so a drawing cut out of an XHTML chapter counts as SVG though it
// keeps that chapter's path.
QString Chapter::mediaType() const
{
    return m_document->child("svg") ? MediaTypes::svg : MediaTypes::xhtml;
}

// Both sides must lie within the bounds, or there is no size at all; fractions are rounded to
// whole pixels.
std::optional<QSize> Chapter::viewport() const
{
    const xml::Node root = m_document->document_element();
    const QSizeF size = mediaType() == MediaTypes::svg ? sizeOfDrawing(root) : sizeOfPage(root);
    const auto isSane = [](double length) { return length >= 1 && length <= largestViewport; };
    return isSane(size.width()) && isSane(size.height()) ? std::optional(size.toSize()) : std::nullopt;
}

// Const, yet the tree changes: a unique_ptr doesn't pass constness on to what it points to.
// DecoderUnavailable goes through to the callers content(), text() and textForAnchoring().
const pugi::xml_document& Chapter::withFormulas() const
{
    m_formulas->read();
    return *m_document;
}

SectionContent Chapter::content() const
{
    return ContentExtractor::extract(withFormulas().document_element(), m_path, m_spineIndex);
}

SectionText Chapter::text(const QString& language) const
{
    return TextExtractor::extract(withFormulas().document_element(), m_path, m_spineIndex, language);
}

SectionText Chapter::textForAnchoring() const
{
    return TextExtractor::extract(withFormulas().document_element(), m_path, m_spineIndex, {},
                                  ChapterWalker::Asides::TakenIn);
}

// Works on the tree without reading TeX first, so it doesn't need a decoder.
ChapterAnchors Chapter::anchors() const
{
    return AnchorFinder::find(m_document->document_element(), m_spineIndex);
}

QString Chapter::firstImagePath() const
{
    // `imageSource` is the test itself: the first node for which it gives an attribute is taken.
    // If there is none, the check of `image` below gives an empty path.
    const xml::Node image = m_document->find_node(ChapterWalker::imageSource);
    const auto source = Href::resolve(m_path, QString::fromUtf8(ChapterWalker::imageSource(image).value()));
    return image && source ? source->path : QString();
}

void Chapter::foldFormulas()
{
    try {
        m_formulas->read();
    } catch (const DecoderUnavailable&) {
        // The page can be read all the same.
    }
    // Attributes of these names from the document are dropped even where no formula is found, so
    // that the page script sees only what fold() wrote. An existing `aria-label` is kept. New
    // words are made before fold(), which strips the formula and empties the image.
    for (xml::Node image : xml::descendants(m_document->document_element(), "img")) {
        for (const char* own : {markupAttribute, textAttribute})
            image.remove_attribute(own);
        const xml::Node formula = TexFormulas::shownBy(image);
        if (formula && !image.attribute("aria-label"))
            image.append_attribute("aria-label") = spokenMath(formula).toUtf8().constData();
        if (formula)
            fold(formula, image);
    }
    // Listed only after the loop above, so a formula that fold() removed along with an image's
    // children isn't met again. fold() leaves the element empty, and the line of text then becomes
    // its only content.
    for (xml::Node formula : xml::descendants(m_document->document_element(), "math")) {
        fold(formula, formula);
        formula.text() = formula.attribute(textAttribute).value();
    }
}

void Chapter::addHints()
{
    PageHints::addTo(m_document->document_element());
}

// Follows the steps from the root: an empty list means the root itself, and a step that leads
// nowhere gives a null node, hence no drawing. The result keeps this chapter's path, so that
// relative addresses still resolve, but has spine index 0.
std::optional<Chapter> Chapter::drawing(const QList<int>& steps) const
{
    const xml::Node root = m_document->document_element();
    xml::Node node = root;
    for (const int step : steps)
        node = elementAt(node, step);
    if (!ChapterWalker::isDrawing(node))
        return std::nullopt;

    pugi::xml_document own;
    QByteArray markup;
    xml::Node svg = own.append_copy(node);
    // Inline styles are copied into the drawing. Anything else in the head with an `href` becomes
    // a stylesheet instruction in front of the root, which is where embedStyleSheets() looks for
    // linked sheets.
    for (const xml::Node style : root.child("head").children()) {
        if (std::string_view(style.name()) == "style")
            svg.prepend_copy(style);
        else if (const auto address = style.attribute("href"))
            markup += "<?xml-stylesheet href=\"" + QByteArray(address.value()) + "\"?>";
    }
    return Chapter(markup + toBytes(svg), m_path);
}

void Chapter::unfoldPicture(const std::function<std::optional<Resource>(const QString&)>& read)
{
    const xml::Node body = m_document->document_element().child("body");
    const std::vector<xml::Node> images = xml::descendants(body, "img");
    // Only a body with exactly one picture and no text of its own qualifies.
    if (images.size() != 1 || !xml::text(body).isEmpty())
        return;
    // A drawing would not take the size that styles give a picture.
    const xml::Node image = images.front();
    const auto styling = image.find_attribute([](pugi::xml_attribute each) {
        return xml::isOneOf(each.name(), {"class", "style", "width", "height"});
    });
    const auto source = Href::resolve(m_path, xml::attribute(image, "src"));
    if (styling || !source || !source->path.endsWith(u".svg", Qt::CaseInsensitive))
        return;
    const auto file = read(source->path);
    // A file that can't be read counts as empty markup, in which no `text` element is found, so
    // the picture stays.
    const Chapter picture(file ? file->data : QByteArray(), source->path);
    const xml::Node drawing = picture.m_document->document_element();
    if (!xml::descendant(drawing, "text"))
        return;
    // The image marks the spot, so the copy goes in before the image is removed. One element takes
    // the place of one, so the CFI steps of its neighbours stay the same.
    image.parent().insert_copy_after(drawing, image);
    image.parent().remove_child(image);
}

void Chapter::embedFiles(const std::function<std::optional<Resource>(const QString&)>& read)
{
    for (const auto& found : m_document->select_nodes("//*[name()='image' or name()='feImage']")) {
        xml::Node image = found.node();
        // Copied, because the attributes that hold it are removed below. An address that resolves
        // to a path is replaced by the file's data, or by nothing if there is no file; one that
        // doesn't is kept and has to pass the same test for embedded pictures, which SVG data
        // fails.
        QByteArray address = ChapterWalker::imageSource(image).value();
        if (const auto source = Href::resolve(m_path, QString::fromUtf8(address)))
            address = dataUrlOf(read(source->path));
        image.remove_attribute("href");
        image.remove_attribute("xlink:href");
        if (address.startsWith("data:image/") && !address.startsWith("data:image/svg"))
            image.append_attribute("xlink:href") = address.constData();
    }
    embedStyleSheets(read);
}

void Chapter::embedStyleSheets(const std::function<std::optional<Resource>(const QString&)>& read)
{
    static const QRegularExpression address(R"(\bhref\s*=\s*["']([^"']*))");
    xml::Node root = m_document->document_element();
    // Taken once, before any font goes in, so that the search for family names doesn't run through
    // embedded font data.
    const QByteArray drawing = toBytes(root);
    int fontsLeft = mostFonts;
    // Each question uses up one of the `mostFonts`, whatever the answer; after 200 the rest are
    // refused without a search.
    const auto isUsed = [&](const QByteArray& family) { return fontsLeft-- > 0 && drawing.contains(family); };
    // `path` is that of the sheet itself, as font addresses in CSS are relative to the file they
    // stand in.
    const auto embed = [&](xml::Node style, const QByteArray& css, const QString& path) {
        const QByteArray complete = withOwnFonts(css, isUsed, [&](const QString& font) {
            const auto file = Href::resolve(path, font);
            return file ? dataUrlOf(read(file->path)) : QByteArray();
        });
        style.text() = complete.constData();
    };
    for (xml::Node style : xml::descendants(root, "style"))
        embed(style, style.text().get(), m_path);
    // Remembered before anything is inserted. Each linked sheet goes right before this node, so
    // the sheets keep their order and come ahead of the drawing's own styles, which win on equal
    // terms.
    const xml::Node content = root.first_child();
    // Goes through the nodes in front of the root and removes them all, whether or not a sheet was
    // read. The next one is fetched first, since a removed node no longer knows its sibling.
    for (xml::Node link = m_document->first_child(), next; link != root; link = next) {
        next = link.next_sibling();
        const auto sheet = Href::resolve(m_path, address.match(QString::fromUtf8(link.value())).captured(1));
        if (const auto file = sheet ? read(sheet->path) : std::nullopt;
            file && file->mediaType == u"text/css")
            embed(root.insert_child_before("style", content), file->data, sheet->path);
        m_document->remove_child(link);
    }
}

} // namespace formats
