#include "formats/markup/ListNumbers.h"

#include "formats/text/RomanNumber.h"

namespace formats {
namespace {

constexpr int highestNumber = 1'000'000;
constexpr auto numberAttribute = "data-number";

bool isNumbered(xml::Node item)
{
    return std::string_view(item.name()) == "li" && std::string_view(item.parent().name()) == "ol";
}

int numberIn(xml::Node element, const char* attribute, int otherwise)
{
    return std::clamp(element.attribute(attribute).as_int(otherwise), -highestNumber, highestNumber);
}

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
    int next = numberIn(list, "start", isReversed ? int(std::distance(items.begin(), items.end())) : 1);
    for (xml::Node item : items) {
        next = numberIn(item, "value", next);
        item.remove_attribute(numberAttribute);
        item.append_attribute(numberAttribute) = next;
        next += isReversed ? -1 : 1;
    }
}

QString itemNumbers(xml::Node item)
{
    if (!isNumbered(item))
        return {};
    constexpr int highestRoman = 3999;
    const int number = numberIn(item, numberAttribute, 1);
    const QString digits = QString::number(number);
    return QStringList{digits, number > 0 ? inLetters(number) : digits,
                       number > 0 && number <= highestRoman ? romanNumber(number) : digits}
        .join(u' ');
}

QString itemMarker(xml::Node item)
{
    const QString numbering = isNumbered(item) ? numberingOf(item) : "none";
    if (numbering == u"none")
        return {};
    const QString kind = numbering.toLower();
    const int way = kind == u"a" ? 1 : kind == u"i" ? 2 : 0;
    const QString number = itemNumbers(item).section(u' ', way, way);
    return (kind == numbering ? number : number.toUpper()) + ". ";
}

} // namespace formats
