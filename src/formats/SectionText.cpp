/*
 * Translates between offsets in a section's text and places in its source, and finds the blocks
 * and spans at an offset. The runs link the two: placeAt and placeAfter search them by their start
 * in the text, offsetOf by their source, and rangeOf and extentOf build on these. Where the two
 * orders differ, findSourceOrder has to fill m_sourceOrder before any search by source; as long as
 * it is empty, both orders count as the same.
 */
#include "formats/SectionText.h"

#include <algorithm>
#include <numeric>
#include <ranges>

namespace formats {

Cfi SectionText::Run::placeAt(int offset) const
{
    // Several letters stand for one character of the source. With a ligature at 10 to 13, offsets
    // 10, 11 and 12 give its place, and 13 the place after it.
    if (isLigature)
        return source.advancedBy(offset < end ? 0 : 1);
    if (!isElement)
        return source.advancedBy(std::clamp(offset, start, end) - start);
    // An element has no offsets inside. Its end is told by raising the last step, say from 4 to 5,
    // which lies right behind it.
    QList<int> steps = source.steps();
    if (offset >= end && !steps.isEmpty())
        ++steps.last();
    return Cfi(source.spineIndex(), steps);
}

const TextBlock* SectionText::blockAt(int offset) const
{
    if (m_blocks.empty())
        return nullptr;
    // An offset at a block's end still belongs to that block: with blocks at 0 to 10 and 11 to 20,
    // 10 finds the first and 11 the second. Beyond them all, the last one counts.
    const auto block = std::ranges::lower_bound(m_blocks, offset, {}, &TextBlock::end);
    return block == m_blocks.end() ? &m_blocks.back() : &*block;
}

// Tells whether any block changed. Without an entry for this section the blocks stay as they are,
// while an empty entry unfolds them all.
bool SectionText::fold(const FoldedText& folded)
{
    const auto own = folded.find(m_spineIndex);
    if (own == folded.end())
        return false;
    bool isChanged = false;
    for (TextBlock& block : m_blocks) {
        const Cfi start = placeAt(block.start);
        const bool isFolded = std::ranges::any_of(
            *own, [&](const CfiRange& range) { return range.start <= start && start < range.end; });
        isChanged |= std::exchange(block.isFolded, isFolded) != isFolded;
    }
    return isChanged;
}

std::vector<TextSpan> SectionText::spansIn(TextExtent extent) const
{
    std::vector<TextSpan> found;
    const TextBlock* block = blockAt(extent.start);
    // Spans are sorted by start, so one from further up may still reach into the extent. Starting
    // at the block's beginning relies on no span crossing from one block into the next.
    auto span = std::ranges::lower_bound(m_spans, block ? block->start : 0, {}, &TextSpan::start);
    for (; span != m_spans.end() && span->start < extent.end; ++span) {
        if (span->end > extent.start)
            found.push_back(*span);
    }
    return found;
}

const TextSpan* SectionText::spanAt(int offset, TextSpan::Kind kind) const
{
    const TextBlock* block = blockAt(offset);
    auto span = std::ranges::upper_bound(m_spans, offset, {}, &TextSpan::start);
    // Goes back from the last span that starts at or before the offset, so of nested spans of a
    // kind the innermost is found.
    while (span != m_spans.begin() && (--span)->start >= block->start) {
        if (span->kind == kind && span->contains(offset))
            return &*span;
    }
    return nullptr;
}

Cfi SectionText::placeAt(int offset) const
{
    if (m_runs.empty())
        return Cfi(m_spineIndex);
    // The space or line feed after a run belongs to that run's end.
    const auto next = std::ranges::upper_bound(m_runs, offset, {}, &Run::start);
    return (next == m_runs.begin() ? *next : *std::prev(next)).placeAt(offset);
}

Cfi SectionText::placeAfter(int end) const
{
    // Finds the run that holds the character before the end. With runs at 0 to 5 and 5 to 9,
    // placeAt(5) is the start of the second, but this gives the end of the first.
    const auto next = std::ranges::lower_bound(m_runs, end, {}, &Run::start);
    if (next == m_runs.begin())
        return placeAt(0);
    const Run& run = *std::prev(next);
    if (end > run.end && next != m_runs.end() && m_text[end - 1] == u' ')
        return next->source;
    return run.placeAt(run.isElement ? run.end : end);
}

CfiRange SectionText::rangeOf(TextExtent extent) const
{
    // In another order, the source has something else beside the blanks.
    const auto isBlank = [&](int offset) { return !m_sourceOrder.empty() && m_text[offset].isSpace(); };
    while (extent.length() > 0 && isBlank(extent.end - 1))
        --extent.end;
    while (extent.length() > 0 && isBlank(extent.start))
        ++extent.start;
    const Cfi start = placeAt(extent.start);
    if (extent.length() <= 0)
        return {start, start};
    const Cfi end = placeAfter(extent.end);
    // The extent crosses a point where the source jumps back, so its ends are swapped: from its
    // last character to behind its first.
    if (start >= end && !m_sourceOrder.empty())
        return {placeAt(extent.end - 1), placeAfter(extent.start + 1)};
    return {start, std::max(start, end)};
}

size_t SectionText::runsBefore(const Cfi& place) const
{
    const auto indexes = std::views::iota(size_t(0), m_runs.size());
    return size_t(
        std::ranges::partition_point(indexes, [&](size_t index) { return runInSource(index).source < place; })
        - indexes.begin());
}

int SectionText::offsetOf(const Cfi& place) const
{
    const size_t next = runsBefore(place);
    if (next > 0) {
        const Run& run = runInSource(next - 1);
        // A run at 100 whose source begins at character 20 has character 23 at 103. Its end counts
        // as its own only if no other run begins at that place.
        if (const Cfi end = run.placeAt(run.end); place < end)
            return run.isElement || run.isLigature ? run.start
                                                   : run.start + place.offset() - run.source.offset();
        else if (place == end && (next == m_runs.size() || runInSource(next).source > place))
            return run.end;
    }
    return next == m_runs.size() ? int(m_text.size()) : next == 0 ? 0 : runInSource(next).start;
}

TextExtent SectionText::extentOf(const CfiRange& range) const
{
    // Looked up as a caret, because the file's first character would otherwise give 0, even if it
    // is read further down the page.
    TextExtent extent{offsetOf(CaretPlace(range.start)), offsetOf(range.end)};
    // In another order, the next run in the source may stand anywhere in the text, so the end is
    // taken from the last run that begins before it.
    if (const size_t before = runsBefore(range.end); !m_sourceOrder.empty() && before > 0) {
        const Run& last = runInSource(before - 1);
        extent.end = last.placeAt(last.end) <= range.end ? last.end : extent.end;
        if (extent.end <= extent.start && range.start < range.end)
            extent = {std::max(extent.end - 1, 0), extent.start + 1};
    }
    // A space that only we have put in lies at the same place as the word after it.
    if (extent.length() > 1 && m_text[extent.end - 1] == u' ' && placeAfter(extent.end - 1) == range.end)
        --extent.end;
    return extent;
}

CaretPlace SectionText::caretAt(int offset) const
{
    const auto next = std::ranges::upper_bound(m_runs, offset, {}, &Run::start);
    // At a run's end, the next place in the source may be read elsewhere on the page. The caret
    // holds on to the character before it instead.
    if (m_sourceOrder.empty() || next == m_runs.begin() || offset < std::prev(next)->end)
        return placeAt(offset);
    return {placeAt(std::prev(next)->end - 1), true};
}

int SectionText::offsetOf(const CaretPlace& caret) const
{
    // As a place, the file's first character is the start of the page, wherever it is read.
    const bool isFirst = !m_sourceOrder.empty() && caret.place == runInSource(0).source;
    int offset = isFirst ? runInSource(0).start : offsetOf(caret.place);
    // The text may spell the character with several, or leave it out as it does a hyphen.
    while (caret.isAfter && offset < m_text.size() && placeAt(offset) == caret.place)
        ++offset;
    return offset;
}

Passage SectionText::passageOf(TextExtent extent) const
{
    Passage passage{textOf(extent), {}};
    // Skips the runs that end at or before the extent. Positions count from the start of the
    // extent, not of the section.
    for (auto run = std::ranges::upper_bound(m_runs, extent.start, {}, &Run::end);
         run != m_runs.end() && run->start < extent.end; ++run) {
        const int start = std::max(run->start, extent.start);
        // Each letter of what stands for one character, or an element, lies at the same place.
        const int last = run->isElement || run->isLigature ? std::min(run->end, extent.end) - 1 : start;
        for (int at = start; at <= last; ++at)
            passage.positions.addRun(at - extent.start, run->placeAt(at));
    }
    return passage;
}

void SectionText::findSourceOrder()
{
    if (std::ranges::is_sorted(m_runs, {}, &Run::source))
        return;
    m_sourceOrder.resize(m_runs.size());
    std::iota(m_sourceOrder.begin(), m_sourceOrder.end(), 0);
    // Maps a run's rank in the source to its index: sources 30, 10, 20 give 1, 2, 0. Runs added
    // later would make it stale.
    std::ranges::sort(m_sourceOrder, {}, [&](size_t index) { return m_runs[index].source; });
}

} // namespace formats
