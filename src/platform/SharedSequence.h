#pragma once

#include <utility>
#include <vector>

/// For each of `count` elements its partner among `otherCount` others, or -1: the longest sequence that both
/// have, as Eugene Myers finds it. Empty if more than `mostDifferences` have none. The work grows with their
/// square.
template <class IsSame>
std::vector<int> sharedSequence(int count, int otherCount, int mostDifferences, IsSame isSame)
{
    const auto follow = [&](int at, int diagonal) {
        while (at < count && at - diagonal < otherCount && isSame(at, at - diagonal))
            ++at;
        return at;
    };

    // How far along the elements each diagonal is followed with so many differences, from diagonal -n up to n
    // in steps of two.
    std::vector<std::vector<int>> reached{{follow(0, 0)}};
    const auto stepTo = [&](int differences, int index) {
        const std::vector<int>& before = reached[differences - 1];
        const bool isDown = index == 0 || (index < differences && before[index - 1] < before[index]);
        return isDown ? std::pair(before[index], 0) : std::pair(before[index - 1] + 1, 1);
    };
    const auto isDone = [&] {
        const int last = int(reached.size()) - 1, index = count - otherCount + last;
        return index >= 0 && index <= 2 * last && index % 2 == 0 && reached[last][index / 2] >= count;
    };
    while (!isDone()) {
        const int differences = int(reached.size());
        if (differences > mostDifferences)
            return {};
        std::vector<int> next(differences + 1);
        for (int index = 0; index <= differences; ++index)
            next[index] = follow(stepTo(differences, index).first, 2 * index - differences);
        reached.push_back(std::move(next));
    }

    std::vector<int> partners(count, -1);
    int diagonal = count - otherCount, end = count;
    for (int differences = int(reached.size()) - 1; differences >= 0; --differences) {
        const int index = (diagonal + differences) / 2;
        const auto [start, step] = differences > 0 ? stepTo(differences, index) : std::pair(0, 0);
        for (int at = start; at < end; ++at)
            partners[at] = at - diagonal;
        end = start - step;
        diagonal += step ? -1 : 1;
    }
    return partners;
}
