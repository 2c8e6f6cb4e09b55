#include "formats/SectionText.h"

#include <algorithm>

namespace formats {

Cfi SectionText::Run::placeAt(int offset) const
{
    if (isLigature)
        return source.advancedBy(offset < end ? 0 : 1);
    if (!isElement)
        return source.advancedBy(std::clamp(offset, start, end) - start);
    QList<int> steps = source.steps();
    if (offset >= end && !steps.isEmpty())
        ++steps.last();
    return Cfi(source.spineIndex(), steps);
}

const TextBlock* SectionText::blockAt(int offset) const
{
    if (m_blocks.empty())
        return nullptr;
    const auto block = std::ranges::lower_bound(m_blocks, offset, {}, &TextBlock::end);
    return block == m_blocks.end() ? &m_blocks.back() : &*block;
}

std::vector<TextSpan> SectionText::spansIn(TextExtent extent) const
{
    std::vector<TextSpan> found;
    const TextBlock* block = blockAt(extent.start);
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
    while (span != m_spans.begin() && (--span)->start >= block->start) {
        if (span->kind == kind && span->contains(offset))
            return &*span;
    }
    return nullptr;
}

QString SectionText::languageAt(int offset) const
{
    if (const TextSpan* span = spanAt(offset, TextSpan::Kind::Language))
        return span->value;
    const TextBlock* block = blockAt(offset);
    return block ? block->language : QString();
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
    const Cfi start = placeAt(extent.start);
    return {start, extent.length() > 0 ? std::max(start, placeAfter(extent.end)) : start};
}

int SectionText::offsetOf(const Cfi& place) const
{
    const auto run = std::ranges::partition_point(
        m_runs, [&](const Run& each) { return each.placeAt(each.end) <= place; });
    if (run != m_runs.end() && place >= run->source)
        return run->isElement || run->isLigature ? run->start
                                                 : run->start + place.offset() - run->source.offset();
    if (run != m_runs.begin()) {
        const Run& previous = *std::prev(run);
        if (previous.placeAt(previous.end) == place)
            return previous.end;
    }
    return run == m_runs.end() ? int(m_text.size()) : run->start;
}

TextExtent SectionText::extentOf(const CfiRange& range) const
{
    TextExtent extent{offsetOf(range.start), offsetOf(range.end)};
    // A space that only we have put in lies at the same place as the word after it.
    if (extent.length() > 1 && m_text[extent.end - 1] == u' ' && placeAfter(extent.end - 1) == range.end)
        --extent.end;
    return extent;
}

} // namespace formats
