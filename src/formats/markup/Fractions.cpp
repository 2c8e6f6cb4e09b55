/*
 * Makes fractions that are drawn by layout readable in one line, by attributes that hold the
 * slash, brackets and blanks to add. joinFractions first gathers the parts of each element, from
 * the caller's list and from style attributes, and on the same walk marks raised and lowered
 * numbers around a slash. Only then does FractionFinder go through the boxes, since judging one
 * takes the parts of its rows and of the line between them. rowsOf decides whether a box is a
 * fraction, and join writes the attributes.
 */
#include "formats/markup/Fractions.h"

#include "formats/markup/ChapterWalker.h"

#include <QRegularExpression>

#include <map>

namespace formats {
namespace {

using xml::Node;

// Removed first because pugixml would append a second attribute of the same name.
void set(Node element, const char* attribute, const QString& value)
{
    element.remove_attribute(attribute);
    element.append_attribute(attribute) = value.toUtf8().constData();
}

/// Of a text, with the blanks at its ends.
QString wordsOf(Node node)
{
    return node.type() == pugi::node_pcdata ? QString::fromUtf8(node.value()) : xml::text(node);
}

// Empty text is no number, so nothing before a fraction never counts as a digit. Raised digits
// such as "¹" aren't digits to Qt either, until they are normalized.
bool isNumber(const QString& text)
{
    return !text.isEmpty() && std::ranges::all_of(text, [](QChar each) { return each.isDigit(); });
}

bool isPhrase(Node node)
{
    return node.type() == pugi::node_element && !ChapterWalker::isBlock(node.name());
}

/// What stands right before or after `node`, though outside the phrases that it begins or ends.
QString wordsBeside(Node node, Node (Node::*next)() const)
{
    // Climbs only through phrases, so the search ends at the edge of the block and never takes
    // words from the next paragraph.
    while (!(node.*next)() && isPhrase(node.parent()))
        node = node.parent();
    return wordsOf((node.*next)());
}

bool hasWord(Node node)
{
    // Three letters in a row: "sum" is a word, "cm" isn't.
    static const QRegularExpression word(R"(\p{L}{3})");
    return xml::text(node).contains(word);
}

/// As the "/" that some fractions have for other programs.
bool isUnseen(Node node)
{
    return ChapterWalker::isHidden(node) || ChapterWalker::isOutOfSight(node);
}

/// As in "2¹/₂", which would be heard as a power of 2.
void joinRaisedAndLowered(Node above)
{
    // A missing sibling is an empty node in pugixml, whose empty value fails the test for a slash
    // below.
    const Node slash = above.next_sibling(), below = slash.next_sibling();
    const QString sign = QString::fromUtf8(slash.value()).trimmed();
    if ((sign != u"/" && sign != u"⁄") || xml::heightOf(above) != Script::Height::Raised
        || xml::heightOf(below) != Script::Height::Lowered
        || !isNumber(xml::text(above).normalized(QString::NormalizationForm_KC)))
        return;
    // Only a digit that touches the fraction needs a blank: "2¹/₂" becomes "2 1/2", while "2 ¹/₂"
    // has one already.
    const bool isAdded = isNumber(wordsBeside(above, &Node::previous_sibling).right(1));
    set(above, "data-opening", isAdded ? " " : "");
    for (const Node part : {above, below})
        set(part, xml::fractionAttribute, {});
}

class FractionFinder
{
public:
    explicit FractionFinder(std::map<Node, int> parts) : m_parts(std::move(parts)) {}

    void joinAll() const
    {
        for (const auto& [element, parts] : m_parts) {
            const std::vector<Node> rows = parts & Box ? rowsOf(element) : std::vector<Node>();
            if (rows.size() == 2)
                join(element, rows[0], rows[1]);
        }
    }

private:
    bool has(Node element, FractionPart part) const
    {
        const auto found = m_parts.find(element);
        return found != m_parts.end() && (found->second & part);
    }

    /// Also if it is drawn along all that the row holds.
    bool hasLine(Node row, FractionPart side) const
    {
        // Goes down through only children, and ends at an empty node, which has no line.
        return row
               && (has(row, side)
                   || (row.first_child() == row.last_child() && hasLine(row.first_child(), side)));
    }

    /// Empty if `box` is no fraction.
    std::vector<Node> rowsOf(Node box) const
    {
        // Children with visible words are the rows. The others, such as an empty element with a
        // border, can only supply the line between them.
        std::vector<Node> rows;
        bool hasOwnLine = false;
        for (const Node child : box.children()) {
            if (!isUnseen(child) && !wordsOf(child).trimmed().isEmpty())
                rows.push_back(child);
            else
                hasOwnLine |= has(child, LineBelow) || has(child, LineAbove);
        }
        const auto isApart = [](Node child) { return xml::hasToken(child, xml::settingAttribute, "apart"); };
        // Bare text is no phrase, so both rows must be elements. They must also stand one above
        // the other, by the box's columns or by a row set apart.
        if (rows.size() != 2 || !isPhrase(box) || !std::ranges::all_of(rows, isPhrase)
            || !(has(box, ColumnBox) || std::ranges::any_of(rows, isApart)))
            return {};
        // The line has to lie between the rows. One above the first or below the second speaks for
        // a ruled list or table instead.
        const bool isParted = hasOwnLine || hasLine(rows[0], LineBelow) || hasLine(rows[1], LineAbove);
        const bool isRuled = hasLine(rows[0], LineAbove) || hasLine(rows[1], LineBelow); // as a list may be
        // A heading may stand over what it says, too.
        const bool mayBeHeaded = !has(box, CentredBox) && std::ranges::any_of(rows, hasWord);
        return isParted && !isRuled && !mayBeHeaded ? rows : std::vector<Node>();
    }

    void join(Node box, Node above, Node below) const
    {
        // What may go without brackets. Above the line "3·x" may, but below it only a number, a
        // name or one bracketed group, as "1/2x" could be read as half of x: "2x" there becomes
        // "(2x)".
        static const QRegularExpression factor(R"(^([^\s+−–±=/-]+|\([^()]*\))$)");
        static const QRegularExpression whole(R"(^([\d.,]+|\p{L}[^\s+−–±=/·×(-]*|\([^()]*\))$)");
        static const QRegularExpression factorBefore(R"([\p{L}\p{N})]$)"), factorAfter(R"(^[\p{L}\p{N}(])");
        const QString before = wordsBeside(box, &Node::previous_sibling);
        const bool isAdded =
            isNumber(before.right(1)) && isNumber(xml::text(above)) && isNumber(xml::text(below));
        // Neighbours that would multiply the fraction call for brackets around the whole. After
        // "x", "a+1" over "2b" gets the openings "((" and "(" and the closings ")" and "))", which
        // reads "x((a+1)/(2b))".
        const bool isFactor =
            !isAdded
            && (before.contains(factorBefore) || wordsBeside(box, &Node::next_sibling).contains(factorAfter));
        const auto isBox = [this](Node node) { return has(node, Box); };
        const auto enclose = [&](Node row, const QRegularExpression& plain, const QString& opening,
                                 const QString& closing) {
            // A box inside the row may be a fraction itself, so the row is bracketed even if its
            // text looks plain.
            const bool isPlain = xml::text(row).contains(plain) && !row.find_node(isBox);
            set(row, "data-opening", opening + (isPlain ? "" : "("));
            set(row, xml::fractionAttribute, (isPlain ? "" : ")") + closing);
        };
        enclose(above, factor, isAdded ? " " : isFactor ? "(" : "", {});
        enclose(below, whole, {}, isFactor ? ")" : "");
        set(below, "data-runs-on", "/");
        keepInLine(box);
    }

    /// Its rows are no lines of the text, and it is no index for standing low.
    static void keepInLine(Node box)
    {
        box.remove_attribute(xml::settingAttribute);
        for (Node next = box.first_child(); next;) {
            // The next sibling is taken first, since the child may be removed below.
            Node child = std::exchange(next, next.next_sibling());
            // These are only blanks: rowsOf has made sure that both rows with words are elements.
            if (child.type() == pugi::node_pcdata)
                box.remove_child(child);
            else if (isUnseen(child))
                set(child, xml::settingAttribute, "hidden");
            else
                child.remove_attribute(xml::settingAttribute);
        }
    }

    const std::map<Node, int> m_parts;
};

} // namespace

// The result is a set of bits, 0 if there is nothing of a fraction. CentredBox and ColumnBox come
// only with Box, while the lines can come alone, as on a row.
int fractionPartsIn(const QString& declarations)
{
    static const QRegularExpression box(R"((?<![\w-])display\s*:\s*inline-(block|table|flex|grid)\b)");
    static const QRegularExpression centred(
        R"((?<![\w-])(text-align|align-items|justify-items)\s*:\s*center)");
    // The blank in the look-ahead matters: without it, the pattern could give back the space in
    // "border-top: none" and match after all.
    static const QRegularExpression line(R"((?<![\w-])border-(bottom|top)\s*:\s*(?!\s|0|none))");
    int parts = 0;
    if (const auto found = box.match(declarations); found.hasMatch()) {
        const bool isColumn = found.captured(1) == u"grid" || declarations.contains(u"column");
        parts = Box | (declarations.contains(centred) ? CentredBox : 0) | (isColumn ? ColumnBox : 0);
    }
    for (const auto& match : line.globalMatch(declarations))
        parts |= match.captured(1) == u"top" ? LineAbove : LineBelow;
    return parts;
}

void joinFractions(Node root, const std::vector<std::pair<Node, int>>& found)
{
    std::map<Node, int> parts;
    // An element can be listed several times, once for each declaration, so its parts are added
    // up.
    for (const auto& [element, own] : found)
        parts[element] |= own;
    root.find_node([&](Node element) {
        joinRaisedAndLowered(element);
        if (const auto style = element.attribute("style")) {
            if (const int own = fractionPartsIn(QString::fromUtf8(style.value())))
                parts[element] |= own;
        }
        // pugixml stops at the first true, so false takes the walk through the whole tree.
        return false;
    });
    FractionFinder(std::move(parts)).joinAll();
}

} // namespace formats
