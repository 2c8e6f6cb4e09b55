/*
 * Turns the markup of a chapter into a SectionText: blocks with a role and a language, and in them
 * spans for links, notes and cells, with pictures and formulas put into words. The walker it
 * derives from drives it through enter, visitText and leave, and extract finishes the builder
 * after the walk. enter pushes a Scope that inherits the pattern around it; leave pops it, closes
 * the spans it counted and returns to the outer pattern. m_table keeps the place in the data table
 * being read. An element that is concealed or told in a few words goes into m_takenWhole, which
 * keeps the walk out of its inside.
 */
#include "formats/markup/TextExtractor.h"

#include "formats/DrawingPath.h"
#include "formats/Href.h"
#include "formats/markup/ListNumbers.h"
#include "formats/markup/SpokenMath.h"
#include "formats/markup/TexFormulas.h"

#include <QRegularExpression>

namespace formats {
namespace {

using Kind = TextSpan::Kind;
using Role = TextBlock::Role;
using xml::isOneOf;
using xml::Node;

// Limits what a colspan or rowspan can ask for, and with it the lists and loops that run over the
// columns of a table.
constexpr int mostColumns = 256;

bool isNamed(Node node, std::string_view name)
{
    return node.name() == name;
}

bool isCell(Node node)
{
    return isOneOf(node.name(), {"td", "th"});
}

bool isPresentation(Node element)
{
    return xml::hasToken(element, "role", "presentation") || xml::hasToken(element, "role", "none");
}

QString languageOf(Node element)
{
    constexpr qsizetype longestTag = 35;
    return xml::attribute(element, "lang").trimmed().left(longestTag);
}

bool isNote(Node element)
{
    return ChapterWalker::isOfType(element, "footnote") || ChapterWalker::isOfType(element, "endnote");
}

std::optional<Role> roleOf(Node element)
{
    // The order decides where several roles fit: a footnote that is also a list item becomes a
    // Note.
    const std::string_view name = element.name();
    if (ChapterWalker::isHeading(name) || xml::hasToken(element, "role", "heading"))
        return Role::Heading;
    if (isNote(element))
        return Role::Note;
    if (isOneOf(name, {"figcaption", "caption"}))
        return Role::Caption;
    if (name == "li")
        return Role::ListItem;
    if (name == "blockquote")
        return Role::Quote;
    return name == "pre" ? std::optional(Role::Code) : std::nullopt;
}

int headingLevel(Node element)
{
    // "h3" gives 3 by its digit, and a heading by role alone gives 2. An "aria-level" overrides
    // both, and the result is kept between 1 and 6, so 9 becomes 6.
    const int ownLevel = ChapterWalker::isHeading(element.name()) ? element.name()[1] - '0' : 2;
    return std::clamp(element.attribute("aria-level").as_int(ownLevel), 1, 6);
}

int spanOf(Node cell, const char* attribute)
{
    // A missing attribute and "0" both give 1, and "1000" gives 256.
    return std::clamp(cell.attribute(attribute).as_int(1), 1, mostColumns);
}

} // namespace

// The first scope belongs to no element. It gives the outermost element a scope to inherit from
// and to return to, and its language is the one that others are foreign to.
TextExtractor::TextExtractor(QString path, int spineIndex, TextBlock pattern, Asides asides)
    : ChapterWalker(spineIndex, asides), m_path(std::move(path)), m_builder(spineIndex), m_scopes{{pattern}}
{
    m_builder.startBlock(pattern);
}

SectionText TextExtractor::extract(Node root, const QString& path, int spineIndex, const QString& language,
                                   Asides asides)
{
    const QString ownLanguage = languageOf(root);
    TextExtractor extractor(path, spineIndex, {.language = ownLanguage.isEmpty() ? language : ownLanguage},
                            asides);
    // The chapter may itself be a drawing. Its description then gets a block of its own, ahead of
    // whatever the walk finds inside.
    if (isNamed(root, "svg")) {
        extractor.m_builder.appendElement(Kind::Picture, descriptionOf(root), Cfi(spineIndex, {1}));
        extractor.m_builder.startBlock(extractor.m_scopes.back().pattern);
    }
    extractor.walk(root);
    return extractor.m_builder.finish();
}

void TextExtractor::enter(Node element)
{
    const Scope& outer = m_scopes.back();
    // Pushed before anything can return, because leave pops a scope in any case. The push may move
    // the scopes in memory, so `outer` must not be used below this line, and nothing else may be
    // pushed while `scope` is in use.
    Scope& scope = m_scopes.emplace_back(Scope{outer.pattern, outer.listDepth});
    if (takeWhole(element)) {
        m_takenWhole = element;
        return;
    }

    const bool isNoteInMargin = isNoteBeside(element);
    // A back arrow is an aside in either mode, the others only if asides are taken.
    if (isBackArrow(element)
        || (takesAsides() && (isAside(element) || isOutOfSight(element) || isNoteInMargin)))
        openSpan(scope, Kind::Aside);
    else if (takesAsides() && isNote(element))
        openSpan(scope, Kind::Note);

    const std::string_view name = element.name();
    // Taken before enterBlock changes the role, so it is false for the row itself and true for
    // what the row contains.
    const bool isInRow = scope.pattern.role == Role::TableRow;
    if (const QString language = languageOf(element); !language.isEmpty()) {
        scope.pattern.language = language;
        // Compares languages without their regions: "en-GB" in a chapter in "en-US" is not
        // foreign.
        scope.pattern.isForeign =
            QLocale(language).language() != QLocale(m_scopes.front().pattern.language).language();
    }
    if (name == "details" && !element.attribute("open"))
        scope.pattern.isFolded = true;
    if (name == "summary" && isNamed(element.parent(), "details")) {
        // Counted from the end, the scopes are those of the summary, the details and whatever
        // surrounds them. The summary can be seen while its own details are closed, so it is
        // folded only if something further out is.
        scope.pattern.isFolded = m_scopes[m_scopes.size() - 3].pattern.isFolded;
        openSpan(scope, Kind::Summary);
    }
    // Within a row a block only leaves a gap, so that the row stays a single block.
    if ((isBlock(name) || (isNoteInMargin && !takesAsides())) && !isInRow)
        return enterBlock(element, scope);

    // A heading and a table's row are one line each.
    if (name == "br" && !isInRow && scope.pattern.role != Role::Heading)
        m_builder.appendLineBreak();
    else if (isBlock(name) || name == "br" || isApart(element))
        m_builder.appendGap();
    // The last scope but one is that of the parent. Only a row that has begun a block passes, so
    // the cells of a table nested in a cell open no spans.
    if (isInRow && isCell(element) && m_scopes[m_scopes.size() - 2].isBlock)
        enterCell(element, scope);
    if (name == "a" && element.attribute("href")) {
        openSpan(scope, isNoteMark(element) ? Kind::NoteReference : Kind::Link,
                 xml::attribute(element, "href"));
    }
}

void TextExtractor::leave(Node element)
{
    const Scope scope = std::move(m_scopes.back());
    m_scopes.pop_back();
    for (int i = 0; i < scope.spanCount; ++i)
        m_builder.closeSpan();
    // Text that follows an inner block, as after a list in a quote, needs a new block with the
    // surrounding role.
    if (scope.isBlock)
        m_builder.startBlock(m_scopes.back().pattern);
    else if (isBlock(element.name()) || isLabel(element) || isApart(element))
        m_builder.appendGap();
    if (isNamed(element, "li") || !markerOf(element).isEmpty())
        m_builder.closeItem();
    // Only now can another table become the one that holds data.
    if (element == m_table.element)
        m_table = {};
}

void TextExtractor::visitText(const char* utf8)
{
    const QString text = decode(utf8);
    if (m_scopes.back().pattern.role != Role::Code)
        return m_builder.append(text, here());
    // Counts the line ends as well, which the builder gets as breaks and not as text. In "ab\ncd"
    // the second line starts at 3.
    qsizetype start = 0;
    for (const QStringView line : QStringView(text).split(u'\n')) {
        if (start > 0)
            m_builder.appendLineBreak();
        m_builder.append(line, here().advancedBy(int(start)));
        start += line.size() + 1;
    }
}

bool TextExtractor::movesNote()
{
    m_builder.appendGap();
    return !takesAsides();
}

bool TextExtractor::takeWhole(Node element)
{
    // Says yes without having added anything, which drops the element with all its content.
    if (isConcealed(element))
        return true;
    // Goes before takePicture, as a picture that has been read as a formula would otherwise be
    // announced by its description.
    if (const Node formula = TexFormulas::shownBy(element))
        m_builder.appendElement(Kind::Formula, spokenMath(formula), here());
    else if (const QString letter = letterShownBy(element); !letter.isEmpty())
        m_builder.appendLetter(letter, here());
    else if (isOneOf(element.name(), {"audio", "video"}) && element.attribute("controls"))
        m_builder.appendElement(Kind::Recording, nameOfRecording(element), here());
    else
        return takePicture(element);
    return true;
}

bool TextExtractor::isConcealed(Node element) const
{
    // The two attributes conceal an element only while asides are left out. With asides taken,
    // what they mark is read.
    return isInvisible(element) || isHidden(element)
           || (!takesAsides() && (element.attribute("hidden") || element.attribute("aria-hidden").as_bool()));
}

QString TextExtractor::nameOfRecording(Node element)
{
    const QString kind = isNamed(element, "audio") ? tr("Recording") : tr("Video");
    const QString words = descriptionOf(element);
    return words.isEmpty() ? kind : kind + ": " + words;
}

bool TextExtractor::takePicture(Node element)
{
    const bool isImage = imageSource(element);
    if (!isImage && !isNamed(element, "svg") && !xml::hasToken(element, "role", "img"))
        return false;
    QString words = descriptionOf(element);
    // A drawing without a description is not taken whole, so that any text inside it can still be
    // read.
    if (words.isEmpty() && !isImage)
        return false;
    // An empty description, unlike a missing one, marks an ornament.
    if (isPresentation(element) || (words.isEmpty() && element.attribute("alt"))) {
        m_builder.appendGap();
        return true;
    }
    if (words.isEmpty())
        words = tr("No description");

    // If the element is no image itself, the first one inside it gives the address. A drawing
    // needs none, for its path is made from its place in the chapter.
    const auto address = imageSource(isImage ? element : element.find_node(imageSource));
    const auto source = address ? Href::resolve(m_path, QString::fromUtf8(address.value())) : std::nullopt;
    const QString file = isDrawing(element) ? drawingPath(m_path, steps())
                         : source           ? source->path
                                            : QString();
    const Kind kind = xml::hasToken(element, "role", "math") ? Kind::Formula : Kind::Picture;
    m_builder.appendElement(kind, words, here(), file);
    return true;
}

void TextExtractor::enterBlock(Node element, Scope& scope)
{
    const std::string_view name = element.name();
    TextBlock& pattern = scope.pattern;
    // A table inside a data table leaves m_table alone, but one inside a table that is only a
    // frame can still become the data table.
    if (name == "table" && !m_table.element) {
        enterTable(element);
    } else if (name == "tr" && m_table.element) {
        m_table.column = 0;
        // The values go by position and must keep to the order of the fields in TextBlock. The row
        // number rises here, so it starts at 1, which enterCell relies on.
        pattern = {{},
                   Role::TableRow,
                   ++m_table.row,
                   m_table.rowCount,
                   m_table.columnCount,
                   pattern.language,
                   pattern.isForeign,
                   pattern.isFolded};
    } else if (isOneOf(name, {"ul", "ol"})) {
        ++scope.listDepth;
    } else if (const auto role = roleOf(element)) {
        // An element without a role of its own doesn't get here and keeps the inherited one, so a
        // paragraph in a quote is still a quote.
        pattern.role = *role;
        pattern.level = role == Role::Heading    ? headingLevel(element)
                        : role == Role::ListItem ? std::max(scope.listDepth, 1)
                                                 : 0;
    }
    scope.isBlock = true;
    if (endsInitialsWord(element))
        m_builder.resumeBlock();
    else
        m_builder.startBlock(pattern);
    const QString marker = markerOf(element);
    m_builder.openItem(marker.isEmpty() && name == "li" ? "• " : marker);
}

void TextExtractor::enterTable(Node element)
{
    const std::vector<Node> rows = xml::descendants(element, "tr");
    int columnCount = 0;
    for (const Node row : rows) {
        int count = 0;
        for (const Node cell : row.children())
            count = std::min(count + (isCell(cell) ? spanOf(cell, "colspan") : 0), mostColumns);
        columnCount = std::max(columnCount, count);
    }
    // A table of one column only frames its content.
    if (columnCount > 1 && !isPresentation(element)) {
        m_table = {element, int(rows.size()), columnCount};
        m_table.headings.resize(columnCount);
        m_table.takenUntil.resize(columnCount);
    }
}

void TextExtractor::enterCell(Node element, Scope& scope)
{
    // Passes the columns that cells from rows above reach into. Behind the last column value()
    // gives 0, which is less than any row number, so the search ends there at the latest.
    while (m_table.takenUntil.value(m_table.column) >= m_table.row)
        ++m_table.column;
    const int first = m_table.column;
    m_table.column = std::min(first + spanOf(element, "colspan"), m_table.columnCount);

    const Node row = element.parent();
    // A th in the first row heads its column only if the row has no td. Otherwise it may just as
    // well head the row.
    const bool headsColumn = isNamed(row.parent(), "thead") || xml::hasToken(element, "scope", "col")
                             || (m_table.row == 1 && isNamed(element, "th") && !row.child("td"));
    openSpan(scope, Kind::Cell, headsColumn ? QString() : m_table.headings.value(first));

    constexpr qsizetype longestHeading = 80;
    QString heading = headsColumn ? xml::text(element).left(longestHeading) : QString();
    if (heading.endsWith(u':')) // whoever speaks a cell puts one between the two
        heading.chop(1);
    for (int column = first; column < m_table.column; ++column) {
        // A cell in row 1 with a rowspan of 2 gives 1 + 2 - 1 = 2, so row 2 passes over its
        // columns and row 3 doesn't.
        m_table.takenUntil[column] = m_table.row + spanOf(element, "rowspan") - 1;
        // A wide heading goes to each column it covers, and one further down replaces it.
        if (headsColumn)
            m_table.headings[column] = heading;
    }
}

void TextExtractor::openSpan(Scope& scope, Kind kind, QString value)
{
    // leave closes as many spans as are counted here, so a span opened for an element has to go
    // through this method.
    ++scope.spanCount;
    m_builder.openSpan(kind, std::move(value));
}

} // namespace formats
