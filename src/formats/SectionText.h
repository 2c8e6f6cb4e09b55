#pragma once

#include "formats/Passage.h"

#include <QHash>

namespace formats {

/// A stretch of a `SectionText`, in UTF-16 units. `end` lies just past it.
struct TextExtent
{
    int start = 0;
    int end = 0;

    int length() const { return end - start; }
    bool contains(int offset) const { return start <= offset && offset < end; }
    bool operator==(const TextExtent&) const = default;
};

/// What is read in one breath: a paragraph, a heading, a table's row. Never empty, and never nested.
struct TextBlock : TextExtent
{
    enum class Role {
        Paragraph,
        Heading,
        ListItem,
        Quote,
        Code,
        Note,
        Caption,
        TableRow,
        Picture,
        Formula,
        Running, ///< what nobody reads out: a printed page's head or foot, or a word of its text in the
                 ///< margin
    };

    Role role = Role::Paragraph;
    /// From 1: a heading's level, a list item's depth, or a row's number in its table.
    int level = 0;
    /// Of a row's table.
    int rowCount = 0;
    int columnCount = 0;
    /// A BCP 47 tag; empty if the title names none.
    QString language;
    /// That isn't the page's language.
    bool isForeign = false;
    /// Hidden in an answer, or the like, that is closed.
    bool isFolded = false;
    /// It is the last of a printed page, and has its rest overleaf.
    bool goesOnOverleaf = false;
    /// What the page puts before it: "3. " or "• ". Only the first block of a list's item has one.
    QString marker;
};

/// A stretch of one block that is more than plain text. Never empty; one may lie inside another.
struct TextSpan : TextExtent
{
    enum class Kind {
        Link,          ///< `value` is the address as it is written
        NoteReference, ///< a link that is a footnote's mark, and no part of the sentence
        Picture,       ///< the text is its description, and `value` its path in the archive, if it has one
        Formula,       ///< the text is the formula in words
        Recording,     ///< sound or a film; the text only says that there is one
        Summary,       ///< what opens and closes the answer, or the like, behind it
        Cell,          ///< `value` is the heading of its column, if there is one
        BrokenStart,   ///< of a word that is broken over the page's end; `value` is the rest
        BrokenEnd,     ///< the rest, which is read out with the page before
        Aside, ///< no part of its sentence, as the arrow behind a footnote; in a text for anchoring, also
               ///< what few pages show, such as the reading of a word
        Note,  ///< only in a text for anchoring: what some pages hide, to show it when its mark is clicked
    };

    Kind kind = Kind::Link;
    QString value;
};

/// By section: what is hidden in answers that are closed there.
using FoldedText = QHash<int, QList<CfiRange>>;

/// One spine item or page as it is read out: a single text in reading order, with a line feed between
/// blocks and where one breaks its line, and pictures and formulas put into words where they stand. A value.
class SectionText
{
public:
    /// Nothing to read.
    explicit SectionText(int spineIndex = 0) : m_spineIndex(spineIndex) {}

    int spineIndex() const { return m_spineIndex; }
    const QString& text() const { return m_text; }
    QString textOf(TextExtent extent) const { return m_text.mid(extent.start, extent.length()); }

    const std::vector<TextBlock>& blocks() const { return m_blocks; }
    /// The block that holds `offset` or ends there; null only when there are none.
    const TextBlock* blockAt(int offset) const;

    /// Until told, what the file has closed is folded. False if that changes nothing.
    bool fold(const FoldedText& folded);

    /// By their starts, the outer before the inner.
    const std::vector<TextSpan>& spans() const { return m_spans; }
    std::vector<TextSpan> spansIn(TextExtent extent) const;
    const TextSpan* spanAt(int offset, TextSpan::Kind kind) const;

    /// The place just before the character at `offset`. Any word of a picture or formula gives its element.
    Cfi placeAt(int offset) const;
    /// What shows `extent` on the page. A picture or a formula is taken whole.
    ///
    /// The source may have another order than the text, as a PDF does that draws its formulas last. A range
    /// then names the first and the last character, either way round, and stands for all that is read between
    /// them.
    CfiRange rangeOf(TextExtent extent) const;
    /// The first character at or after `place`; the text's length if there is none.
    int offsetOf(const Cfi& place) const;
    TextExtent extentOf(const CfiRange& range) const;
    CaretPlace caretAt(int offset) const;
    int offsetOf(const CaretPlace& caret) const;
    Passage passageOf(TextExtent extent) const;

private:
    friend class SectionTextBuilder;

    /// Characters that follow one another in the source, or the words that stand for one element.
    struct Run : TextExtent
    {
        Cfi source;
        bool isElement = false;
        bool isLigature = false; ///< one character of the source, which the text spells

        Cfi placeAt(int offset) const;
    };

    Cfi placeAfter(int end) const;
    const Run& runInSource(size_t index) const
    {
        return m_runs[m_sourceOrder.empty() ? index : m_sourceOrder[index]];
    }
    /// How many runs begin before `place`.
    size_t runsBefore(const Cfi& place) const;
    void findSourceOrder();

    int m_spineIndex;
    QString m_text;
    std::vector<TextBlock> m_blocks;
    std::vector<TextSpan> m_spans;
    std::vector<Run> m_runs;
    std::vector<size_t> m_sourceOrder; ///< of the runs; empty if it is theirs
};

} // namespace formats
