/*
 * Walks a chapter's tree in reading order and tells its subclass what it enters, leaves and reads,
 * while it keeps the path to the current node in steps as EPUB CFIs count them. walk() goes
 * through the children, visit() handles one element, and walkInside() leads back to walk() after
 * it has set the script and written opening signs. showsItsContent() decides what is skipped.
 * Notes inside a paragraph can be held back until that paragraph is over. Many of the tests read
 * xml::settingAttribute, so it has to be in the tree before the walk.
 */
#include "formats/markup/ChapterWalker.h"

#include <QLocale>
#include <QRegularExpression>

namespace formats {
namespace {

// A quick and generous test that comes before the costly ones. A missing attribute arrives here as
// an empty string, which pugixml returns and which matches nothing.
bool mentionsPage(const char* name)
{
    return strcasestr(name, "pag") || strcasestr(name, "pg") || strcasestr(name, "folio");
}

/// Many things of a page, such as its title, have a class or an id that speaks of pages.
bool isPageNumber(xml::Node element)
{
    // "[p. 12]", "12" and "xiv" all match. The first group holds the "p. " and the second the
    // number itself.
    static const QRegularExpression number(R"(^[[({]?\s*(p\w{0,3}\.?\s*)?(\d+|[ivxlc]+)\s*[])}]?$)",
                                           QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression numberClass("page[-_]?n|folio",
                                                QRegularExpression::CaseInsensitiveOption);
    constexpr QChar zeroWidthSpace(0x200B);
    const auto isLink = [](xml::Node node) { return bool(node.attribute("href")); };
    const char* const className = element.attribute("class").value();
    const char* const id = element.attribute("id").value();
    if (!(mentionsPage(className) || mentionsPage(id)) || isLink(element) || element.find_node(isLink))
        return false;
    const QString text = xml::text(element);
    const bool isNumberOfPage = QString(className).contains(numberClass);
    const auto found = number.match(text);
    // A bare number is not enough. Either the class speaks of a page number, or the text has its
    // "p", or the id ends with the same number, as "page_12" does for "12".
    return (isNumberOfPage && text == zeroWidthSpace) // its number is in the styles
           || (found.hasMatch()
               && (isNumberOfPage || found.capturedLength(1) > 0 || QString(id).endsWith(found.captured(2))));
}

/// Such a number leads to its own paragraph, for others to copy the address.
bool isParagraphNumber(xml::Node element)
{
    // The link may be the element itself or a child. For example, a link to "#p7" with the text
    // "7" counts if the element after it has the id "p7".
    const xml::Node link = element.attribute("href") ? element : element.child("a");
    const std::string_view address = link.attribute("href").value();
    if (!address.starts_with('#'))
        return false;
    static const QRegularExpression number(R"(^\d+$)");
    return address.substr(1) == xml::elementAfter(element).attribute("id").value()
           && xml::text(element).contains(number);
}

/// Of the lines of a drawing's text, each but the last.
bool isLineOfDrawing(xml::Node element)
{
    if (std::string_view(element.name()) != "tspan")
        return false;
    const auto isPlaced = [](xml::Node node) { return bool(node.attribute("x")); };
    const auto startOf = [&](xml::Node line) { return isPlaced(line) ? line : line.find_node(isPlaced); };
    const xml::Node next = startOf(xml::elementAfter(element));
    // Words of one line may each have their own `x`, so a new line needs a `dy` or another `y`.
    // Where no placed element follows, this is the last line and the answer is no.
    return next
           && (next.attribute("dy") || xml::attribute(next, "y") != xml::attribute(startOf(element), "y"));
}

bool isBlank(xml::Node node)
{
    // A null node has another type and so isn't blank, which ends the loops that step over blanks.
    return node.type() == pugi::node_pcdata && QByteArray(node.value()).trimmed().isEmpty();
}

/// With the blanks at its ends only if it is a text.
QString wordsOf(xml::Node node)
{
    // Only nodes such as texts have a value in pugixml. For an element it's empty, and the text
    // inside is gathered instead.
    return *node.value() ? QString::fromUtf8(node.value()) : xml::text(node);
}

/// Whether the room that styles leave beside `element` is all that parts two words.
bool isBetweenWords(xml::Node element)
{
    static const QRegularExpression end(R"([\p{L}\p{N}.,:;!?)/\]]$)");
    static const QRegularExpression start(R"(^[\p{L}\p{N}(/[])");
    const auto touches = [](const QString& left, const QString& right) {
        return left.contains(end) && right.contains(start);
    };
    const QString before = wordsOf(element.previous_sibling());
    const QString own = wordsOf(element);
    const QString after = wordsOf(element.next_sibling());
    // "Name" next to "Date" touches, while "Name " already has its blank. An empty element is
    // looked through, so that its neighbours are compared with each other.
    return own.isEmpty() ? touches(before, after) : touches(before, own) || touches(own, after);
}

/// On some pages, all the text is placed, word by word or line by line.
bool isInText(xml::Node element)
{
    return bool(element.parent().find_child(
        [](xml::Node node) { return node.type() == pugi::node_pcdata && !isBlank(node); }));
}

/// Of one that begins with an initial. An icon for an answer may say "A", and stand right before the
/// "Answer".
bool isRestOfWord(const QString& text)
{
    // Takes "nce" and "NCE" after an "O", but not "Answer", whose capital is followed by a small
    // letter. Letters of scripts without capitals count too.
    static const QRegularExpression start(R"(^['’]?(\p{Ll}|\p{Lo}|\p{Lu}(?!\p{Ll})))");
    return text.contains(start);
}

/// The outermost within a paragraph that holds nothing but `element`.
xml::Node phraseOf(xml::Node element)
{
    // Climbs only while the element is the sole child, so that the siblings of the result are what
    // stands beside the element in the paragraph.
    while (!element.previous_sibling() && !element.next_sibling()
           && !ChapterWalker::isBlock(element.parent().name()))
        element = element.parent();
    return element;
}

bool isOnDemand(xml::Node element)
{
    return std::string_view(element.attribute(xml::settingAttribute).value()) == "on demand";
}

bool isPhraseInParagraph(xml::Node element)
{
    xml::Node outer = element;
    while (outer && !ChapterWalker::isBlock(outer.name()))
        outer = outer.parent();
    // An element that is a block itself stops the loop at once and is no phrase.
    return outer != element && std::string_view(outer.name()) == "p";
}

/// Of several versions, the page shows the one in MathML, or else the last.
bool isOtherVersion(xml::Node element)
{
    if (std::string_view(element.parent().name()) != "switch")
        return false;
    const auto isInMathMl = [](xml::Node node) {
        return std::string_view(node.attribute("required-namespace").value()).ends_with("/MathML");
    };
    // A case in another language than MathML falls away at once. Anything else, such as the
    // default, falls away only if a MathML case stands before it.
    if (std::string_view(element.name()) == "case" && !isInMathMl(element))
        return true;
    xml::Node before = element.previous_sibling();
    while (before && !isInMathMl(before))
        before = before.previous_sibling();
    return bool(before);
}

/// The last or the next one of its name, as the numbers of verses have it.
bool isCounted(xml::Node element)
{
    const auto numberOf = [&](xml::Node (*next)(xml::Node)) {
        xml::Node other = next(element);
        while (other && std::string_view(other.name()) != element.name())
            other = next(other);
        return xml::text(other).toInt();
    };
    const int number = xml::text(element).toInt();
    const int before = numberOf(xml::elementBefore);
    // A missing neighbour or one that is no number reads as 0. Without the test for more than 0, a
    // "1" would seem to follow such a neighbour.
    return (before > 0 && before == number - 1) || numberOf(xml::elementAfter) == number + 1;
}

/// A program with such numbers in it would not run.
bool isLineNumber(xml::Node element)
{
    static const QRegularExpression numberClass(R"((^|\s)line-?n(o|um))",
                                                QRegularExpression::CaseInsensitiveOption);
    static const QRegularExpression number(R"(^\d+$)");
    return xml::attribute(element, "class").contains(numberClass) && xml::text(element).contains(number);
}

} // namespace

void ChapterWalker::walk(xml::Node root)
{
    int elementStep = 0;
    for (xml::Node node = root.first_child(); node; node = node.next_sibling()) {
        if (node.type() == pugi::node_element) {
            // Elements have even steps and the text between them odd ones: a text, an element, a
            // text and an element are 1, 2, 3 and 4.
            m_steps.append(elementStep += 2);
            // A note held back keeps a copy of its path, because m_steps will have moved on when
            // it's visited. isNoteBeside() accepts only notes within a `p`, so the end of that
            // paragraph is sure to release them.
            if (isNoteBeside(node) && (isOnDemand(node) || wordsBefore(node)) && movesNote())
                m_notesBeside.emplace_back(node, m_steps);
            else
                visit(node);
        } else {
            m_steps.append(elementStep + 1);
            visitText(node.value());
        }
        m_steps.removeLast();
    }
}

void ChapterWalker::visit(xml::Node element)
{
    enter(element);
    // enter() and leave() are called even if the content is skipped, so a subclass still learns of
    // a hidden element and its id.
    if (showsItsContent(element) && looksInside(element))
        walkInside(element);
    leave(element);
    if (std::string_view(element.name()) != "p")
        return;
    // The list is emptied before the notes are visited, as a note may have paragraphs of its own
    // that come through here again. The first swap makes the note's own path the current one, and
    // the second brings back the paragraph's.
    for (auto& [note, steps] : std::exchange(m_notesBeside, {})) {
        m_steps.swap(steps);
        visit(note);
        m_steps.swap(steps);
    }
}

pugi::xml_attribute ChapterWalker::imageSource(xml::Node node)
{
    const std::string_view name = node.name();
    if (name == "img")
        return node.attribute("src");
    if (name == "image" || name == "feImage")
        return node.attribute("href") ? node.attribute("href") : node.attribute("xlink:href");
    return {};
}

bool ChapterWalker::hasShapes(xml::Node svg)
{
    // An `svg` that merely wraps an image, with groups or links around it, has no shapes. Any
    // other element counts, a `text` included.
    return bool(svg.find_node([](xml::Node node) {
        return node.type() == pugi::node_element
               && !xml::isOneOf(node.name(), {"a", "defs", "desc", "g", "image", "metadata", "style", "svg",
                                              "switch", "title"});
    }));
}

bool ChapterWalker::isDrawing(xml::Node element)
{
    // Only the outermost `svg` counts, and one that is the root of its document doesn't.
    const xml::Node parent = element.parent();
    return std::string_view(element.name()) == "svg" && parent.type() == pugi::node_element
           && std::string_view(parent.name()) != "svg" && hasShapes(element);
}

QString ChapterWalker::descriptionOf(xml::Node picture)
{
    for (const char* attribute : {"aria-label", "alt", "title"}) {
        if (const QString words = xml::attribute(picture, attribute).simplified(); !words.isEmpty())
            return words;
    }
    return (xml::text(picture.child("title")) + u' ' + xml::text(picture.child("desc"))).trimmed();
}

// Tells which letter of the text a picture stands for, or nothing. The description may be the
// letter alone, which can belong to a word at any place, or words that end in a capital, which
// count only at the beginning of a paragraph.
QString ChapterWalker::letterShownBy(xml::Node picture)
{
    static const QRegularExpression letter(R"(^[^\p{L}\p{N}]{0,2}\p{L}\p{M}*['’]?$)");
    static const QRegularExpression letterAtEndOfWords(R"([^\p{L}\p{N}'’-](\p{Lu}\p{M}*)[^\p{L}\p{N}]*$)");
    static const QRegularExpression letterAtEnd(R"(\p{L}\p{M}*$)");
    if (std::string_view(picture.name()) != "img")
        return {};
    // The picture may be wrapped in elements of its own, so the neighbours are looked for around
    // the outermost of these.
    const xml::Node phrase = phraseOf(picture);
    const QString before = wordsOf(phrase.previous_sibling());
    const QString after = wordsOf(phrase.next_sibling());
    const QString description = descriptionOf(picture);
    // A picture without a description may have its letter in a text that follows and that styles
    // keep out of sight.
    const QString words = description.isEmpty() && isOutOfSight(phrase.next_sibling()) ? after : description;
    const bool isOnlyLetter = words.contains(letter);
    const QString shown = isOnlyLetter ? words : letterAtEndOfWords.match(words).captured(1);
    if (shown.isEmpty())
        return {};
    const bool beginsParagraph = before.trimmed().isEmpty() && shown.back().isUpper();
    if (!isOnlyLetter) // "Decorated initial O"
        return beginsParagraph && isRestOfWord(after) ? shown : QString();
    // "A" before " man" is a word by itself, so a blank may follow the picture. This is accepted
    // only for a capital at the beginning of a paragraph.
    const bool isWord = beginsParagraph && after.size() > 1 && after.front().isSpace();
    // Otherwise the letter must run on into what follows, as "O" into "nce", or continue a word
    // that ends right before the picture.
    return isWord || isRestOfWord(after) || before.contains(letterAtEnd) ? shown : QString();
}

// Whether a block goes on with a word whose first letter floats in the block before it, as "he"
// goes on after "T". After "A" and "I" only known endings count, so "nd" makes a word with "A" but
// "man" doesn't.
bool ChapterWalker::endsInitialsWord(xml::Node block)
{
    static const QRegularExpression initial(R"(^[^\p{L}\p{N}]{0,2}(\p{Lu}\p{M}*)$)");
    // "A" and "I" are mostly words themselves.
    static const QRegularExpression restOfAOrI(R"(^(n[dny]?|nother|ll|lthough|s|t|ts|f|fter)\b)",
                                               QRegularExpression::CaseInsensitiveOption);
    const auto floats = [](xml::Node node) {
        return std::string_view(node.attribute(xml::settingAttribute).value()) == "beside";
    };
    const xml::Node before = wordsBefore(block);
    if (!isBlock(before.name()) || !(floats(before) || floats(before.first_child())))
        return false;
    const QString letter = initial.match(xml::text(before)).captured(1);
    const QString rest = xml::text(block);
    return letter == u"A" || letter == u"I" ? rest.contains(restOfAOrI)
                                            : !letter.isEmpty() && isRestOfWord(rest);
}

bool ChapterWalker::isHeading(std::string_view name)
{
    return name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6';
}

bool ChapterWalker::isBlock(std::string_view name)
{
    return isHeading(name)
           || xml::isOneOf(name,
                           {"p",      "div",     "li",         "td",      "th",      "dt",       "dd",
                            "pre",    "section", "blockquote", "aside",   "figure",  "header",   "footer",
                            "nav",    "article", "figcaption", "caption", "table",   "tr",       "ul",
                            "ol",     "dl",      "hr",         "address", "summary", "details",  "main",
                            "legend", "text",    "body",       "center",  "form",    "fieldset", "hgroup",
                            "dir",    "menu",    "dialog",     "search",  "noscript"});
}

bool ChapterWalker::isLabel(xml::Node element)
{
    // In a heading, "1.2" or "Chapter 3" is a label if what follows begins with a capital or a
    // letter of a script without capitals.
    static const QRegularExpression number(R"(^(\p{L}+ )?\d+([.\-–]\d+)*\.?$)");
    static const QRegularExpression title("^[\\p{Lu}\\p{Lt}\\p{Lo}]");
    static const QRegularExpression itemLabel(R"(^(\(?[\p{L}\d]{1,4}\)|(\d{1,3}|\p{L})\.|[•‣])$)");
    if (isLineOfDrawing(element) || std::string_view(element.name()) == "option")
        return true;
    const xml::Node parent = element.parent();
    const xml::Node next = element.next_sibling();
    // A label needs something behind it and a block around it, without being a block or a raised
    // or lowered script itself.
    if (!next || !isBlock(parent.name()) || isBlock(element.name()) || xml::scriptOf(element))
        return false;
    const bool isHeadingNumber =
        isHeading(parent.name()) && xml::text(element).contains(number) && xml::text(next).contains(title);
    if (isHeadingNumber)
        return true;
    // The number of a verse, but not of atoms.
    static const QRegularExpression bareNumber(R"(^\d{1,4}$)");
    // "The" and "In the" begin a sentence, while "NaCl" or a lone "O" doesn't, which keeps the
    // numbers in formulas out.
    static const QRegularExpression sentence(R"(^\p{Lu}(\p{Ll}{2}|\p{Ll}?\s\p{Ll}))");
    // The ordinal endings are ruled out so that the "21" of "21st" is no label.
    static const QRegularExpression words(R"(^(?!(st|nd|rd|th|er|re|de|è?me)\b)[“"‘«]?(\p{L}{2}|[AIO]\s))");
    const QString rest = wordsOf(next);
    const QString own = xml::text(element);
    // In the middle of a block a number could be part of the sentence. It must therefore also
    // continue a count with a neighbour of the same element name.
    if (element.previous_sibling())
        return own.contains(bareNumber) && rest.contains(words) && isCounted(element);
    // At the beginning of a block, "(a)", "b)", "12." or a bullet is enough before a letter, but a
    // bare number needs a sentence behind it.
    return (!rest.isEmpty() && rest.front().isLetter() && own.contains(itemLabel))
           || (own.contains(bareNumber) && rest.contains(sentence));
}

bool ChapterWalker::isApart(xml::Node element)
{
    if (xml::isOneOf(element.name(), {"input", "button", "select"}))
        return true;
    const std::string_view setting = element.attribute(xml::settingAttribute).value();
    const bool isPlaced = setting.starts_with("placed");
    const bool isBesideOthers =
        std::string_view(element.parent().attribute(xml::settingAttribute).value()) == "side by side";
    const bool isSpaced = setting == "spaced";
    const bool isMoved = xml::isOneOf(setting, {"apart", "beside", "on demand"});
    if (!(isPlaced || isBesideOthers || isSpaced || isMoved) || isAside(element))
        return false;
    // Layout programs place each word of a page, or part of one, by itself, mostly with the blank behind it.
    if (isPlaced && !isInText(element))
        return !xml::text(element.parent()).contains(u' ');
    static const QRegularExpression initial(
        R"(^[^\p{L}\p{N}]{0,2}(\p{L}|\p{Lu}\p{Ll})?\p{M}*[^\p{L}\p{N}]?$)");
    static const QRegularExpression wholeWord(R"(^\p{Lu}\p{Ll})");
    const QString own = xml::text(element);
    // The letter of an answer stands before a whole word: "A" and "Paris".
    const bool isInitial = own.contains(initial) && !wordsOf(element.next_sibling()).contains(wholeWord);
    // An initial such as "O" before "nce" must not be parted from its word. `initial` also matches
    // an empty text, so an empty spaced element is let through separately: its room alone may part
    // two words.
    return isSpaced ? isBetweenWords(element) && (own.isEmpty() || !isInitial) : !isInitial;
}

/// In its paragraph, leaving out what is no part of the text.
xml::Node ChapterWalker::wordsBefore(xml::Node element)
{
    xml::Node before = element.previous_sibling();
    while (isBlank(before) || (before && isAside(before)))
        before = before.previous_sibling();
    return before;
}

bool ChapterWalker::isNoteBeside(xml::Node element)
{
    // Two letters in a row are asked for, so numbers and signs beside the text aren't taken for
    // notes.
    static const QRegularExpression word(R"(\p{L}{2})");
    const std::string_view setting = element.attribute(xml::settingAttribute).value();
    const bool isPlaced = setting == "placed";
    if (isOnDemand(element))
        return isPhraseInParagraph(element) && xml::text(element).contains(word);
    if (!(isPlaced || setting == "beside" || std::string_view(element.name()) == "aside")
        || std::string_view(element.parent().name()) != "p" || isAside(element))
        return false;
    // A note that isn't on demand must be a direct child of the paragraph with text around it and
    // something behind it. Only a placed one may come first, and a line break on either side rules
    // it out.
    const xml::Node before = wordsBefore(element);
    xml::Node after = element.next_sibling();
    while (isBlank(after))
        after = after.next_sibling();
    const auto isLineBreak = [](xml::Node node) { return std::string_view(node.name()) == "br"; };
    // What floats there may be the name of who speaks.
    return (before ? !isLineBreak(before) : isPlaced) && after && !isLineBreak(after) && isInText(element)
           && xml::text(element).contains(word);
}

QString ChapterWalker::decode(const char* utf8) const
{
    // Spelled out because `QString::fromUtf8` drops a leading U+FEFF, which the browser counts.
    const QString text = QString::fromUtf8(QByteArray(" ") + utf8).remove(0, 1);
    return m_script ? m_script->lifted(text) : text;
}

bool ChapterWalker::isOfType(xml::Node element, const std::string& type)
{
    // Most tests end here for elements without attributes, which saves the lookups. A type such as
    // "noteref" is found as that token in `type` or as "doc-noteref" in `role`.
    return element.first_attribute()
           && (xml::hasToken(element, "type", type) || xml::hasToken(element, "role", "doc-" + type));
}

bool ChapterWalker::isPageBreak(xml::Node element)
{
    return isOfType(element, "pagebreak");
}

bool ChapterWalker::isBareMark(xml::Node pageBreak)
{
    constexpr int mostNodes = 8;
    constexpr qsizetype longestPageNumber = 16;
    int nodeCount = 0;
    // The search ends at the first picture or at the ninth node, so an element around a whole page
    // is soon dismissed.
    const auto isContent = [&](xml::Node node) { return ++nodeCount > mostNodes || imageSource(node); };
    return !pageBreak.find_node(isContent) && xml::text(pageBreak).size() <= longestPageNumber;
}

bool ChapterWalker::isNoteMark(xml::Node element)
{
    // The raising may be on the link itself, around it or on its first child, so all three are
    // asked.
    const auto isRaised = [](xml::Node node) { return xml::heightOf(node) == Script::Height::Raised; };
    return std::string_view(element.name()) == "a" && element.attribute("href")
           && (isOfType(element, "noteref") || isRaised(element) || isRaised(element.parent())
               || isRaised(element.first_child()));
}

bool ChapterWalker::isBackArrow(xml::Node element)
{
    static const QRegularExpression word(R"([\p{L}\p{N}])");
    return std::string_view(element.name()) == "a"
           && (isOfType(element, "backlink") || strstr(element.attribute("class").value(), "footnote-back"))
           && isBareMark(element) && !xml::text(element).contains(word);
}

bool ChapterWalker::isMarginNumber(xml::Node element)
{
    return !isBlock(element.name())
           && (isParagraphNumber(element) || isPageNumber(element) || isLineNumber(element))
           && isBareMark(element);
}

bool ChapterWalker::isSpareInitial(xml::Node element)
{
    if (isBlock(element.name()))
        return false;
    const xml::Node before = element.previous_sibling();
    // Some books repeat, right behind a picture, the letter that it shows. If both were taken, the
    // word would begin with that letter twice.
    const xml::Node picture =
        std::string_view(before.name()) == "img" ? before : xml::descendant(before, "img");
    const QString letter = picture ? letterShownBy(picture) : QString();
    return !letter.isEmpty() && xml::text(element) == letter;
}

bool ChapterWalker::isAside(xml::Node element)
{
    return element.attribute("hidden") || xml::isOneOf(element.name(), {"rt", "rtc"})
           || (isPageBreak(element) && isBareMark(element)) || isMarginNumber(element)
           || isSpareInitial(element);
}

bool ChapterWalker::isInvisible(xml::Node element)
{
    // The property must begin the style or follow a semicolon: "color: red; display: none"
    // matches. Only the element's own `style` is read here.
    static const QRegularExpression invisible(R"((^|;)\s*(display\s*:\s*none|visibility\s*:\s*hidden))");
    const auto style = element.attribute("style");
    return style && QString::fromUtf8(style.value()).contains(invisible);
}

bool ChapterWalker::isOutOfSight(xml::Node element)
{
    return std::string_view(element.attribute(xml::settingAttribute).value()) == "out of sight";
}

bool ChapterWalker::isHidden(xml::Node element)
{
    return std::string_view(element.attribute(xml::settingAttribute).value()) == "hidden";
}

std::pair<QString, QString> ChapterWalker::quotationMarks(xml::Node quotation)
{
    bool isInner = false;
    QString language;
    for (xml::Node node = quotation; node; node = node.parent()) {
        if (language.isEmpty())
            language = xml::attribute(node, "lang");
        // Flips for each `q` around this one, so the marks alternate: the second level has the
        // inner kind and the third the outer kind again.
        isInner ^= node != quotation && std::string_view(node.name()) == "q";
    }
    const auto style = isInner ? QLocale::AlternateQuotation : QLocale::StandardQuotation;
    // Quoting an empty text yields the two marks and nothing else, and each half is one of them.
    // The nearest `lang` chooses the language, and without any the marks are those of the C
    // locale.
    const QString marks = QLocale(language.isEmpty() ? "C" : language).quoteString(u"", style);
    return {marks.first(marks.size() / 2), marks.last(marks.size() / 2)};
}

std::pair<QString, QString> ChapterWalker::signsOfFraction(xml::Node row)
{
    if (!row.attribute(xml::fractionAttribute))
        return {};
    return {xml::attribute(row, "data-runs-on") + xml::attribute(row, "data-opening"),
            xml::attribute(row, xml::fractionAttribute)};
}

bool ChapterWalker::showsItsContent(xml::Node element) const
{
    // What plays sound or films has words only for browsers that can't.
    return (takesAsides() || !isAside(element)) && !isInvisible(element) && !isOtherVersion(element)
           && !xml::isOneOf(element.name(),
                            {"head", "style", "template", "title", "desc", "defs", "metadata", "annotation",
                             "annotation-xml", "rp", "audio", "video", "iframe"});
}

void ChapterWalker::walkInside(xml::Node element)
{
    // What is raised as the mark of a note is no power.
    const bool isOfNote =
        isNoteMark(element) || isNoteMark(element.first_child()) || isNoteMark(element.parent());
    // An element without a script of its own keeps the one around it, so text deeper inside a
    // power is still lifted by decode().
    const auto script = isOfNote ? std::nullopt : xml::scriptOf(element);
    const auto outer = m_script;
    if (script)
        m_script = script;
    // The signs have an order: those of a script come first, then quotation marks, then those of a
    // fraction. An element gets one kind only.
    const auto [opening, closing] = script ? std::pair(script->opening, script->closing)
                                    : std::string_view(element.name()) == "q" ? quotationMarks(element)
                                                                              : signsOfFraction(element);
    openSigns(opening);
    walk(element);
    closeSigns(closing);
    // Must come after closeSigns(), so that the closing sign is still written under the element's
    // script, and what follows isn't.
    m_script = outer;
}

} // namespace formats
