#pragma once

#include "formats/Cfi.h"
#include "formats/markup/Xml.h"

namespace formats {

/// Visits what a reader can see of a normalized document, in order, counting CFI steps as it goes.
class ChapterWalker
{
public:
    /// What interrupts the sentences of some pages, and is not seen on others: a word's reading, the number
    /// of a printed page, or what is hidden unless a style sheet shows it.
    enum class Asides { LeftOut, TakenIn };

    virtual ~ChapterWalker() = default;

    void walk(xml::Node root);

    /// Where an `img`, or an SVG `image`, gets its picture; a null attribute for any other node.
    static pugi::xml_attribute imageSource(xml::Node node);
    /// Whether it draws something itself. Otherwise it holds a picture of the archive at most.
    static bool hasShapes(xml::Node svg);
    /// Whether it is an SVG that draws something in the document itself.
    static bool isDrawing(xml::Node element);
    static QString descriptionOf(xml::Node picture);
    /// The one letter that a picture shows in a word, such as a large initial; empty for any other picture.
    static QString letterShownBy(xml::Node picture);
    /// Whether its first word begins in the block before it, which floats there as a large initial.
    static bool endsInitialsWord(xml::Node block);
    static bool isHeading(std::string_view name);
    static bool isBlock(std::string_view name);
    /// By EPUB's vocabulary, or by that of ARIA for publications.
    static bool isOfType(xml::Node element, const std::string& type);
    /// Whether it leads to a note, by its type or by being raised.
    static bool isNoteMark(xml::Node element);
    /// By its own style.
    static bool isInvisible(xml::Node element);
    /// By a style sheet, though not for screen readers.
    static bool isOutOfSight(xml::Node element);
    /// By a style sheet. Links may lead into it all the same.
    static bool isHidden(xml::Node element);

protected:
    explicit ChapterWalker(int spineIndex, Asides asides = Asides::LeftOut)
        : m_spineIndex(spineIndex), m_asides(asides)
    {}

    virtual void enter(xml::Node element) = 0;
    virtual void leave(xml::Node element) = 0;
    virtual void visitText(const char* utf8) = 0;
    /// Signs around a text for which the document has no characters.
    virtual void openSigns(const QString& /*signs*/) {}
    virtual void closeSigns(const QString& /*signs*/) {}
    /// Called where a note interrupts a sentence. True if it is to be visited behind its paragraph instead,
    /// as one of its own.
    virtual bool movesNote() { return false; }
    /// Asked after `enter`.
    virtual bool looksInside(xml::Node /*element*/) const { return true; }

    /// Whether `element` is a heading's number, the label of an item or a line in a drawing, with no space
    /// before what follows: a style sheet or its place sets them apart.
    static bool isLabel(xml::Node element);
    /// Whether a style sheet sets it apart from the sentence around it, as it does with a note in the margin,
    /// or it is the box of an answer.
    static bool isApart(xml::Node element);
    /// Whether it is a note in the margin that interrupts a sentence.
    static bool isNoteBeside(xml::Node element);
    /// A text with every character that the browser counts, powers and indices at their height.
    QString decode(const char* utf8) const;
    static bool isPageBreak(xml::Node element);
    /// Whether it holds a page number at most, rather than a page's content.
    static bool isBareMark(xml::Node pageBreak);
    /// Whether it leads from a note back to its mark and shows no words, only an arrow.
    static bool isBackArrow(xml::Node element);
    /// A printed page's, which many old books have in their sentences, or that of the paragraph or line after
    /// it.
    static bool isMarginNumber(xml::Node element);
    /// The letter of the picture before it, for programs that show no pictures.
    static bool isSpareInitial(xml::Node element);
    static bool isAside(xml::Node element);
    /// Those that browsers put around a `q`.
    static std::pair<QString, QString> quotationMarks(xml::Node quotation);
    /// Those that `joinFractions` puts around one of its two rows; none around any other element.
    static std::pair<QString, QString> signsOfFraction(xml::Node row);

    int spineIndex() const { return m_spineIndex; }
    bool takesAsides() const { return m_asides == Asides::TakenIn; }
    /// The steps to the node being visited.
    const QList<int>& steps() const { return m_steps; }
    Cfi here() const { return Cfi(m_spineIndex, m_steps); }

private:
    bool showsItsContent(xml::Node element) const;

    static xml::Node wordsBefore(xml::Node element);
    void visit(xml::Node element);
    void walkInside(xml::Node element);

    const int m_spineIndex;
    const Asides m_asides;
    std::optional<Script> m_script;
    QList<int> m_steps;
    /// Those of the paragraph under way, each with its steps.
    std::vector<std::pair<xml::Node, QList<int>>> m_notesBeside;
};

} // namespace formats
