/*
 * Maps characters of a passage back to their source through runs, each of which holds from its
 * index until the next run's. A place is found by a binary search for the run and a step forward
 * within it. The runs must therefore be added with indices that never decrease.
 */
#include "formats/Passage.h"

#include <algorithm>
#include <cstring>

namespace formats {

void PositionMap::addRun(int index, Cfi source)
{
    m_runs.push_back({index, std::move(source)});
}

void PositionMap::append(const PositionMap& next, int index)
{
    for (const Run& run : next.m_runs)
        addRun(index + run.index, run.source);
}

Cfi PositionMap::before(int index) const
{
    return placeInRunOf(index, 0);
}

Cfi PositionMap::after(int index) const
{
    return placeInRunOf(index, 1);
}

// `end` is exclusive and must be greater than `start`. When the last character comes earlier in
// the source than the first, the two change roles.
CfiRange PositionMap::rangeOf(int start, int end) const
{
    const int last = end - 1;
    return before(last) < before(start) ? CfiRange{before(last), after(start)}
                                        : CfiRange{before(start), after(last)};
}

Cfi PositionMap::placeInRunOf(int index, int shift) const
{
    const auto next = std::ranges::upper_bound(m_runs, index, {}, &Run::index);
    if (next == m_runs.begin())
        return {};
    const Run& run = *std::prev(next);
    // With runs at 0 and 10, index 12 is 2 into the second run. The place after index 9 is 10 into
    // the first run, not the start of the second.
    return run.source.advancedBy(index - run.index + shift);
}

// Each run is its index, spine index, offset, number of steps and steps, in this machine's integers.
QByteArray PositionMap::toBytes() const
{
    QList<int> numbers;
    for (const auto& [index, source] : m_runs)
        numbers << index << source.spineIndex() << source.offset() << int(source.steps().size())
                << source.steps();
    return {reinterpret_cast<const char*>(numbers.constData()), numbers.size() * qsizetype(sizeof(int))};
}

void Passage::append(const Passage& next, const QString& gap)
{
    text += gap;
    // The index must be taken after the gap and before the new text: "ab" and a gap of one space
    // shift the new runs by 3.
    positions.append(next.positions, int(text.size()));
    text += next.text;
}

PositionMap PositionMap::fromBytes(const QByteArray& bytes)
{
    constexpr qsizetype headSize = 4;
    QList<int> numbers(bytes.size() / qsizetype(sizeof(int)));
    if (!numbers.isEmpty())
        std::memcpy(numbers.data(), bytes.constData(), numbers.size() * sizeof(int));

    PositionMap map;
    for (qsizetype at = 0; at + headSize <= numbers.size();) {
        const int* head = numbers.constData() + at;
        // A negative length would make `mid` take all that remains, hence the lower bound of 0. A
        // count that is too large is cut to what is there, and `at` moves on by the steps actually
        // taken.
        const QList<int> steps = numbers.mid(at + headSize, std::max(head[3], 0));
        map.addRun(head[0], Cfi(head[1], steps, head[2]));
        at += headSize + steps.size();
    }
    return map;
}

} // namespace formats
