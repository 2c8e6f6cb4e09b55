#pragma once

#include "formats/markup/ChapterWalker.h"

namespace formats {

/// Tells the page script what is known here of a document's elements, so that a text is copied by the rules
/// by which it is found and read out. It does so in attributes: "data-aside" for what is no part of a
/// sentence, which is "note" for one that stands beside it, "data-label" for what a blank follows,
/// "data-spaced" for what has one on either side, "data-marks" with those around a quotation, "data-numbers"
/// with an item's number in digits, letters and numerals, "data-drawing" with the description of a figure,
/// "data-letter" with what a picture adds to a word, and "data-runs-on" for a block whose first word begins
/// in the one before. What styles put before a block stands in "data-words-before" already.
class PageHints final : ChapterWalker
{
public:
    static void addTo(xml::Node root);

private:
    PageHints() : ChapterWalker(0, Asides::TakenIn) {}

    void enter(xml::Node element) override;
    void leave(xml::Node /*element*/) override {}
    void visitText(const char* /*utf8*/) override {}
};

} // namespace formats
