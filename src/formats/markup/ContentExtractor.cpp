/*
 * Turns a walk over a normalized document into passages of text and a list of figures. The walk
 * calls `enter`, `visitText` and `leave`, which pass words, gaps and item markers to `m_passages`
 * in reading order, while `m_frames` holds the boxes of figures around the current node, innermost
 * last. A picture becomes a figure only if a frame is open or the paragraph behind it is a
 * caption. `extract` uses a fresh extractor for each document and takes the results once the walk
 * is over.
 */
#include "formats/markup/ContentExtractor.h"

#include "formats/DrawingPath.h"
#include "formats/Href.h"
#include "formats/markup/ListNumbers.h"
#include "formats/markup/TexFormulas.h"
#include "formats/markup/WrittenMath.h"

#include <QRegularExpression>

namespace formats {
namespace {

constexpr size_t mostFigures = 10'000;
constexpr size_t mostNestedFrames = 4;

// Matches any part of the attribute, in either case, so "captionText" and "fig-Caption" both
// mention "caption". Without the attribute, pugixml gives an empty string, not null.
bool classMentions(xml::Node element, const char* word)
{
    return strcasestr(element.attribute("class").value(), word) != nullptr;
}

bool isCaption(xml::Node node)
{
    return std::string_view(node.name()) == "figcaption" || classMentions(node, "caption");
}

bool isCalledFigure(xml::Node element)
{
    return std::string_view(element.name()) == "figure" || xml::hasToken(element, "role", "figure")
           || xml::hasToken(element, "type", "figure") || classMentions(element, "figure");
}

/// The length of the caption's title: a number such as "Figure 3.2", or else an opening heading.
qsizetype titleLength(xml::Node caption, const QString& text)
{
    // In "Fig. 3.2a: The pump" this takes the ten characters of "Fig. 3.2a:". "Table of 3 pumps"
    // has no number right after its first word and doesn't match.
    static const QRegularExpression number(R"(^\p{L}+\.? ?\d+([.\-–]\d+)*\p{Ll}?[.:]?(?= |$))");
    if (const auto match = number.match(text); match.hasMatch())
        return match.capturedLength();
    // Text nodes have no name, so this finds the first element even if words stand before it. The
    // comparison with the start of `text` below then rejects it as a title.
    const xml::Node opening = caption.find_child([](xml::Node node) { return *node.name() != '\0'; });
    const bool isTitle = ChapterWalker::isHeading(opening.name())
                         || xml::isOneOf(opening.name(), {"b", "strong"}) || classMentions(opening, "title")
                         || classMentions(opening, "label");
    const QString title = isTitle ? xml::text(opening) : QString();
    return text.startsWith(title) ? title.size() : 0;
}

bool isAlone(xml::Node node)
{
    return !node.previous_sibling() && !node.next_sibling();
}

/// Of a picture that has no box around it and its caption, which fills the next paragraph.
xml::Node captionAfter(xml::Node image)
{
    // A picture alone in its paragraph has no siblings there, so the search goes on from the
    // paragraph.
    const bool hasParagraph = std::string_view(image.parent().name()) == "p" && isAlone(image);
    const xml::Node next = xml::elementAfter(hasParagraph ? image.parent() : image);
    if (std::string_view(next.name()) != "p")
        return {};
    const xml::Node inner = next.first_child();
    return isCaption(next) ? next : isCaption(inner) && isAlone(inner) ? inner : xml::Node();
}

/// A photograph with labels drawn on it is one figure.
bool isInDrawing(xml::Node image)
{
    for (xml::Node node = image.parent(); std::string_view(image.name()) == "image" && node;
         node = node.parent()) {
        if (ChapterWalker::isDrawing(node))
            return true;
    }
    return false;
}

} // namespace

ContentExtractor::ContentExtractor(QString path, int spineIndex)
    : ChapterWalker(spineIndex), m_path(std::move(path))
{}

SectionContent ContentExtractor::extract(xml::Node root, const QString& path, int spineIndex)
{
    ContentExtractor extractor(path, spineIndex);
    extractor.walk(root);
    return {extractor.m_passages.finish(), std::move(extractor.m_figures)};
}

void ContentExtractor::enter(xml::Node element)
{
    const std::string_view name = element.name();
    if (isHidden(element) || isOutOfSight(element))
        return;
    if (isBlock(name) || isNoteBeside(element)) {
        if (endsInitialsWord(element))
            m_passages.resumePassage();
        else
            m_passages.endPassage();
        m_passages.openItem(markerOf(element), here());
        openFrame(element);
    } else if (const xml::Node formula = TexFormulas::shownBy(element)) {
        // The order of these branches matters: a picture that shows a formula or a single letter
        // goes into the sentence as text, before the test for figures could take it and break the
        // sentence with a gap.
        m_passages.appendElement(writtenMath(formula), here());
    } else if (const QString letter = letterShownBy(element); !letter.isEmpty()) {
        m_passages.appendElement(letter, here());
    } else if ((imageSource(element) && !isInDrawing(element)) || isDrawing(element)) {
        m_passages.appendGap();
        addFigure(element);
    } else if (name == "br" || isApart(element)) {
        m_passages.appendGap();
    }
}

void ContentExtractor::leave(xml::Node element)
{
    if (isBlock(element.name()) || isNoteBeside(element))
        m_passages.endPassage();
    else if (isLabel(element) || isApart(element))
        m_passages.appendGap();
    if (!markerOf(element).isEmpty())
        m_passages.closeItem();
    // Most elements open no frame, so only the one that opened the last may close it.
    if (!m_frames.empty() && m_frames.back().element == element)
        m_frames.pop_back();
}

void ContentExtractor::visitText(const char* utf8)
{
    m_passages.append(decode(utf8), here());
}

bool ContentExtractor::movesNote()
{
    m_passages.appendGap();
    return true;
}

/// A note's number would run into the word or the amount before it, and no phrase around it would be found.
bool ContentExtractor::looksInside(xml::Node element) const
{
    constexpr qsizetype longestNumber = 6; // "see note" has something to say
    // `enter` has already added a formula's text, so its content would come twice.
    if (TexFormulas::shownBy(element) || isBackArrow(element) || isHidden(element) || isOutOfSight(element))
        return false;
    // A mark such as "[12]" has four characters and is passed over; "see note" has eight and is
    // read.
    return !isNoteMark(element) || xml::text(element).size() > longestNumber;
}

void ContentExtractor::openFrame(xml::Node element)
{
    xml::Node caption = element.find_child(isCaption);
    // All direct children count, text nodes too. The limit keeps a container of a whole section
    // from lending one caption to every picture in it.
    const bool isSmallBox = xml::isOneOf(element.name(), {"div", "p", "td"})
                            && std::distance(element.begin(), element.end()) <= 9;
    if (!isCalledFigure(element) && !(caption && isSmallBox))
        return;
    // A box without a caption opens a frame only if none is open, so that pictures in it keep the
    // caption of the box around it. Boxes with captions nest up to four deep; pictures further in
    // get the fourth one's caption.
    if (m_frames.size() >= (caption ? mostNestedFrames : 1))
        return;
    // The frame is opened even if this finds nothing, as an open frame is enough for `addFigure`
    // to accept a picture.
    if (!caption)
        caption = element.find_child([](xml::Node node) { return classMentions(node, "title"); });
    m_frames.push_back(frameWith(element, caption));
}

ContentExtractor::FigureFrame ContentExtractor::frameWith(xml::Node element, xml::Node caption)
{
    const QString text = markerOf(caption) + xml::text(caption);
    const qsizetype length = titleLength(caption, text);
    return {element, text.first(length), text.sliced(length).trimmed()};
}

void ContentExtractor::addFigure(xml::Node image)
{
    const xml::Node caption = m_frames.empty() ? captionAfter(image) : xml::Node();
    // Past this line, either `caption` is set or a frame is open, which `m_frames.back()` below
    // relies on.
    if ((m_frames.empty() && !caption) || m_figures.size() == mostFigures
        || xml::hasToken(image, "role", "presentation"))
        return;
    // A drawing needs no address. Any other picture must resolve to a path other than that of the
    // document itself.
    const auto source = Href::resolve(m_path, QString::fromUtf8(imageSource(image).value()));
    if (!isDrawing(image) && (!source || source->path == m_path))
        return;
    const FigureFrame frame = caption ? frameWith(image, caption) : m_frames.back();
    const bool isFile = !isDrawing(image);
    // A drawing has no file of its own, so its path is made from the document's path and the steps
    // to it. These are the steps of the node being visited, so this has to run during `enter`.
    m_figures.push_back({here(), isFile ? source->path : drawingPath(m_path, steps()), frame.captionTitle,
                         frame.captionBody,
                         isFile ? xml::attribute(image, "alt").simplified() : descriptionOf(image)});
}

} // namespace formats
