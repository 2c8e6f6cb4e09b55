/*
 * Turns a section's source text into the text that a screen reader reads, and converts offsets
 * between the two. `Writer` copies the source and puts in spoken cues, recording for each where it
 * stands and which source offset follows it; the result is then broken into lines. Between cues,
 * both texts run letter for letter, so `toSource` and `fromSource` need just the nearest cue and a
 * distance. Ranges on the page, notes and selections are all found through these two. The units
 * for moving about are worked out from the text on request.
 */
#include "praxion/view/text/Transcript.h"

#include "formats/text/WordBreaks.h"
#include "praxion/speech/Sentences.h"
#include "praxion/speech/SpokenScript.h"

#include <QTextBoundaryFinder>

#include <algorithm>

using formats::TextBlock;
using formats::TextSpan;

namespace {

constexpr int longestLine = 120;
/// Sentences are looked for in no more than this, or else a line stands for one.
constexpr int longestParagraph = 10'000;

/// A voice drops at the end of each line, so one ends with a sentence or a clause where it can.
int lengthOfFirstLine(QStringView text)
{
    const QStringView room = text.left(longestLine);
    // The line feed belongs to the line it ends, so the next line starts after it.
    if (const qsizetype feed = room.indexOf(u'\n'); feed >= 0)
        return int(feed) + 1;
    if (room.size() == text.size())
        return int(room.size());
    // Sentence marks are tried over the whole span before clause marks: a full stop at 50 is
    // preferred to a comma at 110. Lengths from 120 down to 41 are tried, so a mark near the start
    // doesn't leave a very short line.
    for (const QStringView marks : {u".!?。", u",;:、"}) {
        for (int length = longestLine; length > longestLine / 3; --length) {
            const QChar last = room[length - 1];
            // An ASCII mark counts only with a space after it, which keeps "3.5" whole, and the
            // space stays on this line. The full-width marks lie above U+3000 and need no space.
            if (last == u' ' ? marks.contains(room[length - 2]) : last > u'\u3000' && marks.contains(last))
                return length;
        }
    }
    const qsizetype space = room.lastIndexOf(u' ');
    // Without a space to break at, the line is cut at 120, or at 119 where the cut would split a
    // surrogate pair.
    return space > 0 ? int(space) + 1 : longestLine - room.back().isHighSurrogate();
}

Transcript::Extent characterAround(QStringView text, Transcript::Extent within, int offset)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Grapheme, text.sliced(within.start, within.length()));
    // The finder counts from the start of `within`, and an offset at its end is taken as its last
    // character.
    finder.setPosition(std::min(offset, within.end - 1) - within.start);
    if (!finder.isAtBoundary())
        finder.toPreviousBoundary();
    const int start = within.start + int(finder.position());
    finder.toNextBoundary();
    return {start, finder.position() < 0 ? within.end : within.start + int(finder.position())};
}

Transcript::Extent sentenceAround(const QString& text, Transcript::Extent within, int offset)
{
    const int place = std::min(offset, within.end - 1) - within.start;
    // Sentences count from the start of the paragraph. Where none contains the place, the whole
    // paragraph is the answer.
    for (const Transcript::Extent sentence : sentencesOf(text.sliced(within.start, within.length()))) {
        if (sentence.contains(place))
            return {within.start + sentence.start, within.start + sentence.end};
    }
    return within;
}

/// With what stands between it and the next word.
Transcript::Extent wordAround(QStringView text, Transcript::Extent within, int offset)
{
    // In "one two three" with offset 5, the start moves to 0 and then 4, and the word at 8 ends
    // the search: {4, 8}, the space included. What precedes the first word is a unit of its own,
    // and the last word runs to the end of `within`.
    Transcript::Extent word = within;
    for (const formats::WordSegment& each :
         formats::wordSegmentsOf(text.sliced(within.start, within.length()))) {
        const int start = within.start + each.start;
        if (!each.isWord)
            continue;
        if (start > std::min(offset, within.end - 1))
            return {word.start, start};
        word.start = start;
    }
    return word;
}

} // namespace

/// Copies the source's text, block by block, and puts the cues in.
class Transcript::Writer
{
public:
    Writer(Transcript& transcript, const QList<PageLink>& links)
        : m_out(transcript), m_source(*transcript.m_source)
    {
        for (const PageLink& link : links)
            m_pageLinks.push_back({m_source.extentOf(link.range), TextSpan::Kind::Link, link.address});
    }

    void write()
    {
        if (m_source.blocks().empty())
            addCue(0, tr("There is no text on this page."));
        bool isLeftOut = false;
        for (const TextBlock& block : m_source.blocks()) {
            // `isLeftOut` takes the new value while the condition tests the old one, so a run of
            // blocks left out leads to one `skipTo`, at the first block that is read again. Blocks
            // left out at the very end leave no trace.
            if (std::exchange(isLeftOut, block.isFolded || block.role == Role::Running) && !isLeftOut)
                skipTo(block.start);
            if (!isLeftOut)
                writeBlock(block);
        }
    }

private:
    using Kind = Landmark::Kind;
    using Role = TextBlock::Role;

    void writeBlock(const TextBlock& block)
    {
        // Copies what stands between the blocks. This comes before the script finds and
        // `m_blockStart` are replaced, because `copyUpTo` reads them together.
        copyUpTo(block.start);
        if (block.role != Role::Code)
            m_scripts = SpokenScript::findIn(m_source.textOf(block), block.language);
        m_blockStart = block.start;
        // In a table row `level` is the row's number. Where it doesn't rise, as from row 3 to row
        // 1, a second table follows directly on the first.
        const bool beginsTable = block.role == Role::TableRow
                                 && (m_previous.role != Role::TableRow || m_previous.level >= block.level);
        // An index, not a reference: the spans inside add landmarks of their own, and the list may
        // move as it grows. The end is filled in once the block is written, so a table's landmark
        // covers its first row alone.
        const size_t mark = m_out.m_landmarks.size();
        const bool isLandmark = beginsTable || block.role == Role::Heading;
        if (isLandmark)
            m_out.m_landmarks.push_back({{m_out.size()}, beginsTable ? Kind::Table : Kind::Heading});
        if (beginsTable)
            addCue(block.start,
                   tr("Table of %1 by %2. ")
                       .arg(block.rowCount == 1 ? tr("1 row") : tr("%1 rows").arg(block.rowCount),
                            tr("%1 columns").arg(block.columnCount)));
        addCue(block.start, cueOf(block) + block.marker);

        const std::vector<TextSpan> spans = spansOf(block);
        // There is no increment here, because `writeSpan` moves the iterator past the span and
        // those nested in it.
        for (auto span = spans.begin(); span != spans.end();)
            writeSpan(span, spans.end());
        copyUpTo(block.end);
        if (isLandmark)
            m_out.m_landmarks[mark].end = m_out.size();
        m_previous = block;
    }

    /// With those inside it, and leaves `next` after them.
    void writeSpan(std::vector<TextSpan>::const_iterator& next, std::vector<TextSpan>::const_iterator end)
    {
        const TextSpan& span = *next++;
        copyUpTo(span.start);
        // The letters become as many spaces, so offsets after them still match the source.
        if (span.kind == TextSpan::Kind::BrokenEnd)
            return blankUpTo(span.end);
        const bool isPicture = span.kind == TextSpan::Kind::Picture;
        const bool isLink = span.kind == TextSpan::Kind::Link || span.kind == TextSpan::Kind::NoteReference
                            || span.kind == TextSpan::Kind::Recording || span.kind == TextSpan::Kind::Summary;
        const size_t mark = m_out.m_landmarks.size();
        if (isPicture)
            m_out.m_landmarks.push_back({{m_out.size()}, Kind::Picture, span.value, m_source.textOf(span)});
        else if (isLink)
            m_out.m_landmarks.push_back({{m_out.size()}, Kind::Link, span.value});

        addCue(span.start, cueBefore(span));
        // Spans are sorted by start, so those that begin before this one's end are inside it. They
        // are written between its two cues.
        while (next != end && next->start < span.end)
            writeSpan(next, end);
        copyUpTo(span.end);
        addCue(span.end, cueAfter(span));
        // Set after the closing cue, so that a caret on " (link)" still finds the link.
        if (isPicture || isLink)
            m_out.m_landmarks[mark].end = m_out.size();
        // As after the number of a footnote, whose first word would be read as one with the cue.
        if (const QString next = m_source.textOf({span.end, span.end + 1});
            isLink && !next.isEmpty() && next.front().isLetterOrNumber())
            addCue(span.end, " ");
    }

    std::vector<TextSpan> spansOf(const TextBlock& block) const
    {
        std::vector<TextSpan> spans = m_source.spansIn(block);
        // By value, as the link is clipped to this block. A link that runs on into another block
        // is written in the block it starts in, and the test on `start` passes over it in the
        // next.
        for (TextSpan link : m_pageLinks) {
            link.end = std::min(link.end, block.end);
            // Keeps the order by start that `writeSpan` needs. At an equal start the page's link
            // goes after the source's own span, and so inside it.
            if (block.contains(link.start) && link.length() > 0)
                spans.insert(std::ranges::upper_bound(spans, link.start, {}, &TextSpan::start), link);
        }
        return spans;
    }

    QString cueOf(const TextBlock& block) const
    {
        // A quotation or a run of notes over several blocks is announced once, at its first block.
        const bool goesOn = block.role == m_previous.role && block.level == m_previous.level;
        switch (block.role) {
        case Role::Heading:
            return tr("Heading level %1: ").arg(block.level);
        case Role::TableRow:
            return tr("Row %1: ").arg(block.level);
        case Role::Formula:
            return tr("Formula: ");
        case Role::Quote:
            return goesOn ? QString() : tr("Quotation: ");
        case Role::Note:
            return goesOn ? QString() : tr("Note: ");
        default:
            return {};
        }
    }

    static QString cueBefore(const TextSpan& span)
    {
        if (span.kind == TextSpan::Kind::Picture)
            return tr("Picture: ");
        if (span.kind == TextSpan::Kind::NoteReference)
            return tr(" note ");
        return span.kind == TextSpan::Kind::Cell && !span.value.isEmpty() ? span.value + ": " : QString();
    }

    QString cueAfter(const TextSpan& span) const
    {
        if (span.kind == TextSpan::Kind::Link || span.kind == TextSpan::Kind::NoteReference)
            return tr(" (link)");
        if (span.kind == TextSpan::Kind::Recording)
            return tr(" (Enter plays it)");
        if (span.kind == TextSpan::Kind::Summary) {
            // The block after the summary shows whether its contents are folded.
            const bool isClosed = m_source.blockAt(span.end + 1)->isFolded;
            return isClosed ? tr(" (Enter opens it)") : tr(" (Enter closes it)");
        }
        // The value follows the first part directly, and `writeSpan` blanks the matching end later
        // on, so nothing is said twice.
        if (span.kind == TextSpan::Kind::BrokenStart)
            return span.value;
        const bool isInnerCell =
            span.kind == TextSpan::Kind::Cell && span.end < m_source.blockAt(span.end)->end;
        return isInnerCell ? QString(";") : QString();
    }

    void copyUpTo(int sourceOffset)
    {
        // Finds that end by this offset are put into words first, in order; one that reaches
        // further waits for a later call.
        while (!m_scripts.isEmpty() && m_blockStart + m_scripts.first().end <= sourceOffset) {
            const auto [start, end, words] = m_scripts.takeFirst();
            copyLettersUpTo(m_blockStart + start);
            // Words of the same length can take the letters' place without upsetting the offsets.
            // Otherwise they go in as a cue with the letters blanked: a find of 3 letters with 12
            // units of words gives a cue of 12 and then 3 spaces, each of which still maps to its
            // letter.
            if (words.size() == end - start) {
                m_out.m_text += words;
                m_copied = m_blockStart + end;
            } else {
                insertCue(words);
                blankUpTo(m_blockStart + end);
            }
        }
        copyLettersUpTo(sourceOffset);
    }

    /// For letters that are said already.
    void blankUpTo(int sourceOffset)
    {
        m_out.m_text += QString(sourceOffset - m_copied, u' ');
        m_copied = sourceOffset;
    }

    void copyLettersUpTo(int sourceOffset)
    {
        // An offset already passed copies nothing, so callers may ask for the same place
        // repeatedly.
        if (sourceOffset > m_copied)
            m_out.m_text += m_source.textOf({std::exchange(m_copied, sourceOffset), sourceOffset});
    }

    /// A cue without words tells how much of the source is left out before it.
    void skipTo(int sourceOffset)
    {
        // The break between the blocks is in the source that is skipped, so the text needs one of
        // its own to keep the paragraphs apart.
        if (!m_out.m_text.isEmpty())
            m_out.m_text += u'\n';
        m_copied = sourceOffset;
        m_out.m_cues.push_back({{m_out.size(), m_out.size()}, sourceOffset});
    }

    void addCue(int sourceOffset, const QString& words)
    {
        if (words.isEmpty())
            return;
        // Brings the text up to the cue's place, so that the cue stands directly before the letter
        // at `sourceOffset`.
        copyUpTo(sourceOffset);
        insertCue(words);
    }

    void insertCue(const QString& words)
    {
        // Recorded before the words are appended, while `size()` is still the cue's start. Cues
        // are added in text order, which the binary searches over them rely on.
        m_out.m_cues.push_back({{m_out.size(), m_out.size() + int(words.size())}, m_copied});
        m_out.m_text += words;
    }

    Transcript& m_out;
    const formats::SectionText& m_source;
    std::vector<TextSpan> m_pageLinks;
    // The last block that was written; blocks left out don't count.
    TextBlock m_previous;
    /// Of the block under way, that are yet to come. They count from its start.
    QList<SpokenScript::Found> m_scripts;
    int m_blockStart = 0;
    // How far the source has been dealt with, whether copied, blanked or skipped.
    int m_copied = 0;
};

Transcript::Transcript(std::shared_ptr<const formats::SectionText> source, const QList<PageLink>& links)
    : m_source(std::move(source))
{
    // Has to come before the lines, which are measured on the finished text and its cues.
    Writer(*this, links).write();
    breakIntoLines();
}

void Transcript::breakIntoLines()
{
    QString text = m_text;
    for (const Cue& cue : m_cues) {
        // Done on a copy of the same length, so the line starts hold for `m_text`, which keeps its
        // plain spaces. A cue of a single space stays a place to break.
        if (cue.length() > 1 && text[cue.start] == u' ') // as " (link)", which would be a line of its own
            text[cue.start] = QChar::Nbsp;
    }
    // Adds the start of each line after the first: 300 units without a place to break give 120 and
    // 240. `lineAt` needs 0 to be in the list as well.
    for (int start = 0; (start += lengthOfFirstLine(QStringView(text).sliced(start))) < size();)
        m_lineStarts.push_back(start);
}

Transcript::Extent Transcript::unitAt(int offset, Unit unit) const
{
    offset = std::clamp(offset, 0, size());
    // There is no character at the very end, but the other units there still give the last line,
    // sentence or word.
    if (size() == 0 || (offset == size() && unit == Unit::Character))
        return {offset, offset};
    switch (unit) {
    case Unit::Character:
        return characterAround(m_text, lineAt(offset), offset);
    case Unit::Word:
        return wordAround(m_text, lineAt(offset), offset);
    case Unit::Sentence:
        if (const Extent paragraph = paragraphAt(offset); paragraph.length() <= longestParagraph)
            return sentenceAround(m_text, paragraph, offset);
        return lineAt(offset);
    case Unit::Line:
        return lineAt(offset);
    case Unit::Paragraph:
        return paragraphAt(offset);
    }
    Q_UNREACHABLE();
}

int Transcript::lineNumberAt(int offset) const
{
    return int(std::ranges::upper_bound(m_lineStarts, offset) - m_lineStarts.begin());
}

Transcript::Extent Transcript::lineAt(int offset) const
{
    const auto next = std::ranges::upper_bound(m_lineStarts, offset);
    return {*std::prev(next), next == m_lineStarts.end() ? size() : *next};
}

Transcript::Extent Transcript::paragraphAt(int offset) const
{
    // A line feed belongs to the paragraph it ends. In "ab\ncd", offset 2 gives {0, 3} and offset
    // 3 gives {3, 5}.
    const qsizetype feed = m_text.indexOf(u'\n', offset);
    return {int(QStringView(m_text).first(offset).lastIndexOf(u'\n')) + 1, feed < 0 ? size() : int(feed) + 1};
}

const Transcript::Landmark* Transcript::landmarkAt(int offset, Landmark::Kind kind) const
{
    // An outer landmark is listed before those inside it, so of two of the same kind the outer one
    // is found.
    const auto found = std::ranges::find_if(
        m_landmarks, [&](const Landmark& each) { return each.kind == kind && each.contains(offset); });
    return found == m_landmarks.end() ? nullptr : &*found;
}

std::optional<Transcript::Extent> Transcript::notesAt(int offset) const
{
    const auto isNote = [](const formats::TextBlock& block) {
        return block.role == formats::TextBlock::Role::Note
               || block.role == formats::TextBlock::Role::Caption;
    };
    const formats::TextBlock* block = m_source->blockAt(toSource(offset));
    if (!block || !isNote(*block))
        return std::nullopt;
    const auto& blocks = m_source->blocks();
    const auto here = blocks.begin() + (block - blocks.data());
    // A reverse iterator reads the element before its base, so the search begins with the block
    // before this one, and `base()` is the first block of the run.
    const auto first = std::find_if_not(std::reverse_iterator(here), blocks.rend(), isNote).base();
    const auto end = std::find_if_not(here, blocks.end(), isNote);
    return Extent{fromSource(first->start), fromSource(std::prev(end)->end)};
}

formats::CfiRange Transcript::rangeOf(Extent extent) const
{
    const int start = toSource(extent.start);
    // An end belongs to the letter before it. What is left out after that, such as a note in the margin,
    // isn't in the range.
    int end = extent.end;
    // Steps back over each cue that the end lies in or directly after. With letters up to 5 and "
    // (link)" at {5, 12}, an end of 12 becomes 5.
    for (auto cue = std::ranges::lower_bound(m_cues, end, {}, &Cue::start);
         cue != m_cues.begin() && std::prev(cue)->end >= end;)
        end = (--cue)->start;
    // An extent wholly inside a cue has no letters, and the maximum makes it an empty range
    // instead of a reversed one.
    return m_source->rangeOf({start, std::max(start, toSource(end - 1) + 1)});
}

Transcript::Extent Transcript::extentOf(const formats::CfiRange& range) const
{
    const Extent extent = m_source->extentOf(range);
    return {fromSource(extent.start), fromSource(extent.end)};
}

formats::Cfi Transcript::rangeStartAt(int offset) const
{
    // Blanks are passed over, so that the range begins at a letter; `rangeEndAt` does the same
    // backwards.
    while (offset < size() && m_text[offset].isSpace())
        ++offset;
    return rangeOf({offset, std::min(offset + 1, size())}).start;
}

formats::Cfi Transcript::rangeEndAt(int offset) const
{
    while (offset > 0 && m_text[offset - 1].isSpace())
        --offset;
    // With no letter before it, the end is given as the section itself.
    return offset == 0 ? formats::Cfi(section()) : rangeOf({offset - 1, offset}).end;
}

int Transcript::toSource(int offset) const
{
    const auto next = std::ranges::upper_bound(m_cues, offset, {}, &Cue::start);
    if (next == m_cues.begin())
        return offset;
    const Cue& cue = *std::prev(next);
    // An offset inside the cue maps to the letter after it, and one beyond adds its distance from
    // the cue's end. With a cue at {5, 12} and source offset 5, 8 maps to 5 and 14 to 7.
    return cue.sourceOffset + std::max(0, offset - cue.end);
}

int Transcript::fromSource(int sourceOffset) const
{
    // A cue with exactly this source offset counts as the next one, so the place found is in front
    // of the cue, not after it.
    const auto next = std::ranges::lower_bound(m_cues, sourceOffset, {}, &Cue::sourceOffset);
    // What is left out, at either end, lies at the nearest text.
    const int last = next == m_cues.end() ? size() : next->start;
    if (next == m_cues.begin())
        return std::min(sourceOffset, last);
    const Cue& cue = *std::prev(next);
    // The reverse of `toSource`: for the cue at {5, 12}, source offset 7 gives 14. The bound
    // matters for source that was skipped: if the next cue stands at 41 for source offset 60, then
    // 50 gives 41.
    return std::min(cue.end + sourceOffset - cue.sourceOffset, last);
}
