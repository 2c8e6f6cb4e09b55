#pragma once

#include "formats/markup/Xml.h"

namespace formats {

/// Gives each item of a numbered list its number, in an attribute of its own: "value" would count for the
/// browser, too, which leaves out hidden items.
void countItems(xml::Node list);

/// An item's number in each way that lists are numbered: "3 c iii". Empty for any other element.
QString itemNumbers(xml::Node item);

/// `style` is one of CSS's names. What can't be written so is in digits.
QString writtenNumber(int number, const QString& style);

/// Notes what a title's styles put before a paragraph or an item, and not the browser.
void putBefore(xml::Node block, const QString& words);

/// What a page puts before the first words of a block: "3. ", "c. " or "Exercise 4.2 ". Mostly empty.
QString markerOf(xml::Node block);

} // namespace formats
