/*
 * Writes what `ChapterWalker` can tell of each element into attributes, in one walk over the tree.
 * `addTo` makes a walker for this one use, and all the work is done on entering an element.
 * `countItems` has to come before, or every numbered item would read as the first.
 */
#include "formats/markup/PageHints.h"

#include "formats/markup/ListNumbers.h"

namespace formats {
namespace {

// Replaces the attribute, so that one from the title isn't doubled.
void set(xml::Node element, const char* attribute, const QString& value = {})
{
    element.remove_attribute(attribute);
    element.append_attribute(attribute) = value.toUtf8().constData();
}

} // namespace

void PageHints::addTo(xml::Node root)
{
    PageHints().walk(root);
}

void PageHints::enter(xml::Node element)
{
    // Whatever matches here is never marked as "note", even if it also stands beside the text.
    if (isMarginNumber(element) || isBackArrow(element) || isSpareInitial(element)
        || (isPageBreak(element) && isBareMark(element)))
        set(element, "data-aside");
    else if (isNoteBeside(element))
        set(element, "data-aside", "note");
    if (isBlock(element.name()) && endsInitialsWord(element))
        set(element, "data-runs-on");
    if (isLabel(element))
        set(element, "data-label");
    if (xml::hasToken(element, xml::settingAttribute, "spaced") && isApart(element))
        set(element, "data-spaced");
    if (const QString numbers = itemNumbers(element); !numbers.isEmpty())
        set(element, "data-numbers", numbers);
    if (isDrawing(element))
        set(element, "data-drawing", descriptionOf(element));
    if (const QString letter = letterShownBy(element); !letter.isEmpty())
        set(element, "data-letter", letter);
    if (std::string_view(element.name()) == "q") {
        const auto [opening, closing] = quotationMarks(element);
        set(element, "data-marks", opening + closing);
    }
}

} // namespace formats
