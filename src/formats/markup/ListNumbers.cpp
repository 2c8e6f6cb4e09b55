/*
 * Numbers the items of ordered lists and makes the marker that a page shows before a block.
 * `countItems` has to run first: it leaves each number in "data-number", where `itemNumbers` and
 * `markerOf` find it, and an item without one counts as 1. In `markerOf`, words noted by
 * `putBefore` win over a number.
 */
#include "formats/markup/ListNumbers.h"

#include "formats/text/RomanNumber.h"

namespace formats {
namespace {

constexpr int highestNumber = 1'000'000;
constexpr auto numberAttribute = "data-number";
constexpr auto wordsAttribute = "data-words-before";

bool isNumbered(xml::Node item)
{
    return std::string_view(item.name()) == "li" && std::string_view(item.parent().name()) == "ol";
}

// The limits hold for `otherwise` as well, so counting on from the result by one can't overflow.
int numberIn(xml::Node element, const char* attribute, int otherwise)
{
    return std::clamp(element.attribute(attribute).as_int(otherwise), -highestNumber, highestNumber);
}

// There is no digit for zero, hence each `- 1`: 28 gives 27 % 26 = 1, "b", then 27 / 26 = 1 gives
// "a", together "ab". Zero and less would give nothing.
QString inLetters(int number)
{
    QString letters;
    for (; number > 0; number = (number - 1) / 26)
        letters.prepend(QChar(u'a' + (number - 1) % 26));
    return letters;
}

/// As HTML's `type` says it, or "none".
QString numberingOf(xml::Node item)
{
    // The item's own setting wins over its list's.
    for (const xml::Node element : {item, item.parent()}) {
        for (const char* attribute : {xml::settingAttribute, "type"}) {
            const std::string_view style = element.attribute(attribute).value();
            if (xml::isOneOf(style, {"none", "1", "a", "A", "i", "I"}))
                return QString::fromUtf8(style.data(), qsizetype(style.size()));
        }
    }
    // Nearly all titles show their contents without numbers, most by rules for the elements.
    for (xml::Node outer = item.parent(); outer; outer = outer.parent()) {
        if (std::string_view(outer.name()) == "nav")
            return "none";
    }
    return "1";
}

} // namespace

void countItems(xml::Node list)
{
    const bool isReversed = list.attribute("reversed");
    const auto items = list.children("li");
    // Without "start", three reversed items get 3, 2 and 1.
    int next = numberIn(list, "start", isReversed ? int(std::distance(items.begin(), items.end())) : 1);
    for (xml::Node item : items) {
        // A "value" also moves the items after it: with 7 on the second of three, they get 1, 7
        // and 8.
        next = numberIn(item, "value", next);
        item.remove_attribute(numberAttribute);
        item.append_attribute(numberAttribute) = next;
        next += isReversed ? -1 : 1;
    }
}

QString writtenNumber(int number, const QString& style)
{
    constexpr int highestRoman = 3999;
    const bool isRoman = style.endsWith(u"roman") && number <= highestRoman;
    const bool isInLetters = style.endsWith(u"alpha") || style.endsWith(u"latin");
    if (number <= 0 || !(isRoman || isInLetters))
        return QString::number(number);
    const QString letters = isRoman ? romanNumber(number) : inLetters(number);
    return style.startsWith(u"upper") ? letters.toUpper() : letters;
}

QString itemNumbers(xml::Node item)
{
    if (!isNumbered(item))
        return {};
    const int number = numberIn(item, numberAttribute, 1);
    return QStringList{writtenNumber(number, "decimal"), writtenNumber(number, "lower-alpha"),
                       writtenNumber(number, "lower-roman")}
        .join(u' ');
}

void putBefore(xml::Node block, const QString& words)
{
    block.remove_attribute(wordsAttribute);
    block.append_attribute(wordsAttribute) = words.toUtf8().constData();
}

QString markerOf(xml::Node block)
{
    const QString words = xml::attribute(block, wordsAttribute);
    const QString numbering = words.isEmpty() && isNumbered(block) ? numberingOf(block) : "none";
    if (numbering == u"none")
        return words;
    const QString kind = numbering.toLower();
    // A position in what `itemNumbers` returns, so both orders have to agree: for "A" and the
    // third item, way 1 of "3 c iii" is "c", which becomes "C. ".
    const int way = kind == u"a" ? 1 : kind == u"i" ? 2 : 0;
    const QString number = itemNumbers(block).section(u' ', way, way);
    return (kind == numbering ? number : number.toUpper()) + ". ";
}

} // namespace formats
