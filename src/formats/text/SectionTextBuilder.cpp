/*
 * Gathers the text of a section run by run, with the blocks and spans that lie over it and the
 * place in the source that each run comes from. Runs go through appendRun, which also writes what
 * was held back until then: the gap, the break between blocks, the indent and the starts of spans.
 * So a block or span that gets no text leaves no trace. finish() moves the result out, and has to
 * come last.
 */
#include "formats/text/SectionTextBuilder.h"

#include "formats/text/VisibleRuns.h"

#include <algorithm>

namespace formats {

void SectionTextBuilder::startBlock(const TextBlock& pattern)
{
    endBlock();
    m_gap.clear();
    m_block = pattern;
    // The pattern may bring offsets into another text, as the headings of a PDF's page do. The
    // first run sets the block's own start.
    m_block.start = notBegun;
}

void SectionTextBuilder::resumeBlock()
{
    endBlock();
    m_gap.clear();
    if (m_result.m_blocks.empty())
        return;
    // It keeps its start, so the next run goes on in it without a line break. A block that was
    // started but got no text is forgotten.
    m_block = m_result.m_blocks.back();
    m_result.m_blocks.pop_back();
}

void SectionTextBuilder::openSpan(TextSpan::Kind kind, QString value)
{
    m_openSpans.push_back({{{}, kind, std::move(value)}});
}

void SectionTextBuilder::closeSpan()
{
    // Ends the span that was opened last; there must be one.
    endSpan(m_openSpans.back().index);
    m_openSpans.pop_back();
}

void SectionTextBuilder::append(QStringView text, const Cfi& start)
{
    forEachVisibleRun(
        text, [&](QStringView run, int index) { appendSpelled(run, start.advancedBy(index)); },
        [this] { appendGap(); });
}

void SectionTextBuilder::appendCharacter(QStringView shown, const Cfi& source)
{
    // appendRun may look at the first character, so there has to be one.
    if (shown.isEmpty())
        return;
    appendRun(shown, source, false);
    m_result.m_runs.back().isLigature = true;
}

void SectionTextBuilder::appendElement(TextSpan::Kind kind, const QString& words, const Cfi& place,
                                       QString value)
{
    const QString plainWords = words.simplified();
    if (plainWords.isEmpty())
        return;
    if (size() > 0 && m_result.m_text.back().isLetterOrNumber())
        appendGap();
    openSpan(kind, std::move(value));
    appendRun(plainWords, place, true);
    // Set only after appendRun, which clears it. The next run then gets a gap before it if it
    // begins with a letter or a digit.
    m_endsWithElement = true;
    closeSpan();
}

void SectionTextBuilder::close(const QString& signs)
{
    // In a block without text, the signs would land behind the block before. They go in front of a
    // gap that still waits, and belong to no run.
    if (m_block.start != notBegun)
        m_result.m_text += signs;
}

// The view holds until the text changes. A gap that still waits is not in the text yet, and
// doesn't end the word.
QStringView SectionTextBuilder::lastWord() const
{
    const QStringView text = m_result.m_text;
    const auto blank =
        std::find_if(text.rbegin(), text.rend(), [](QChar letter) { return letter.isSpace(); });
    return text.last(blank - text.rbegin());
}

SectionText SectionTextBuilder::finish()
{
    endBlock();
    m_result.findSourceOrder();
    return std::move(m_result);
}

/// Voices stumble over ligatures that are characters of their own, and nobody types them.
void SectionTextBuilder::appendSpelled(QStringView text, const Cfi& source)
{
    // "office" written with one character for its "ffi" gives three runs: "o" from place 0, "ffi"
    // from 1 and "ce" from 2.
    int start = 0;
    for (int at = 0; at < text.size(); ++at) {
        if (!isLigature(text[at]))
            continue;
        if (at > start)
            appendRun(text.sliced(start, at - start), source.advancedBy(start), false);
        appendCharacter(text[at].decomposition(), source.advancedBy(at));
        start = at + 1;
    }
    if (start < text.size())
        appendRun(text.sliced(start), source.advancedBy(start), false);
}

void SectionTextBuilder::appendRun(QStringView text, const Cfi& source, bool isElement)
{
    if (std::exchange(m_endsWithElement, false) && text.front().isLetterOrNumber())
        appendGap();
    QString gap = std::exchange(m_gap, {});
    if (m_block.start == notBegun) {
        // Written before the start is taken, so that the break belongs to neither block.
        if (size() > 0)
            m_result.m_text += gap.startsWith(emptyLine) ? emptyLine : "\n";
        m_block.start = size();
        m_block.marker = std::exchange(m_marker, {});
        gap = gap.trimmed();
    }
    m_result.m_text += gap;
    m_result.m_text += QString(std::exchange(m_indent, 0), u' ');

    // Spans begin behind the gap and the indent, and so don't cover them.
    for (OpenSpan& open : m_openSpans) {
        if (open.index != notBegun)
            continue;
        open.index = int(m_result.m_spans.size());
        m_result.m_spans.emplace_back(open.pattern).start = size();
    }
    // Has to come before the text is added, while size() is still where the run starts.
    m_result.m_runs.push_back({{size(), size() + int(text.size())}, source, isElement});
    m_result.m_text += text;
}

void SectionTextBuilder::endSpan(int& index)
{
    // As the index goes back to notBegun, a span that is still open when its block ends begins
    // anew with the next block's first run.
    if (index != notBegun)
        m_result.m_spans[std::exchange(index, notBegun)].end = size();
}

void SectionTextBuilder::endBlock()
{
    if (m_block.start == notBegun)
        return;
    for (OpenSpan& open : m_openSpans)
        endSpan(open.index);
    m_block.end = size();

    const SectionText::Run& last = m_result.m_runs.back();
    // If the last run is an element and starts where the block does, the paragraph holds nothing
    // else. The element's span is then the newest, and its kind decides the role.
    if (m_block.role == TextBlock::Role::Paragraph && m_endsWithElement && last.start == m_block.start) {
        const bool isFormula = m_result.m_spans.back().kind == TextSpan::Kind::Formula;
        m_block.role = isFormula ? TextBlock::Role::Formula : TextBlock::Role::Picture;
    }
    m_result.m_blocks.push_back(m_block);
    m_block.start = notBegun;
}

} // namespace formats
