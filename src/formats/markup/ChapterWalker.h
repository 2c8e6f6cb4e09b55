#pragma once

#include "formats/Cfi.h"
#include "formats/markup/Xml.h"

namespace formats {

/// Visits what a reader can see of a normalized document, in order, counting CFI steps as it goes.
class ChapterWalker
{
public:
    virtual ~ChapterWalker() = default;

    void walk(xml::Node root);

    /// Where an `img`, or an SVG `image`, gets its picture; a null attribute for any other node.
    static pugi::xml_attribute imageSource(xml::Node node);
    static bool isHeading(std::string_view name);

protected:
    explicit ChapterWalker(int spineIndex) : m_spineIndex(spineIndex) {}

    virtual void enter(xml::Node element) = 0;
    virtual void leave(xml::Node element) = 0;
    virtual void visitText(const char* utf8) = 0;
    /// Asked after `enter`.
    virtual bool looksInside(xml::Node /*element*/) const { return true; }

    static bool isBlock(std::string_view name);
    /// Whether the heading's title follows its number right after `element`, with no space between them: a
    /// style sheet sets them apart.
    static bool endsHeadingNumber(xml::Node element);
    /// A text with every character that the browser counts.
    static QString decode(const char* utf8);
    static bool isPageBreak(xml::Node element);
    /// Whether it holds a page number at most, rather than a page's content.
    static bool isBareMark(xml::Node pageBreak);

    int spineIndex() const { return m_spineIndex; }
    /// The steps to the node being visited.
    const QList<int>& steps() const { return m_steps; }
    Cfi here() const { return Cfi(m_spineIndex, m_steps); }

private:
    static bool showsItsContent(xml::Node element);

    const int m_spineIndex;
    QList<int> m_steps;
};

} // namespace formats
