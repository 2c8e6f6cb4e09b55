/*
 * Finds the page that a typed label means. `indexOfPage` first lets `labelMeantBy` settle which
 * label is meant, then looks at every page with exactly that label and uses `pageNumber` to prefer
 * the one whose neighbours count on from it.
 */
#include "features/reader/model/PageLabel.h"

#include "platform/Digits.h"

std::optional<qint64> pageNumber(const QString& label)
{
    bool isNumber = false;
    const qint64 number = label.toLongLong(&isNumber);
    // Qt lets blanks around the digits pass.
    return isNumber && label == label.trimmed() ? std::optional(number) : std::nullopt;
}

std::optional<QString> labelMeantBy(const QString& typed, const QStringList& labels)
{
    // An exact match comes first, so a title with both "v" and "V" can reach each; otherwise the
    // first label that folds to the same text wins.
    if (labels.contains(typed))
        return typed;
    const auto folded = [](const QString& label) { return withPlainDigits(label).toCaseFolded(); };
    const auto found = std::ranges::find(labels, folded(typed), folded);
    return found == labels.end() ? std::nullopt : std::optional(*found);
}

qsizetype indexOfPage(const QStringList& labels, const QString& typed)
{
    const std::optional<QString> label = labelMeantBy(typed, labels);
    if (!label)
        return -1;
    const std::optional<qint64> number = pageNumber(*label);
    // Counts the pages around `index` whose numbers rise by one per page. In "1", "i", "1", "2",
    // "3" the first "1" has a run of 1 and the second a run of 3, so index 2 is found.
    const auto runAround = [&](qsizetype index) {
        const auto continues = [&](qsizetype offset) {
            // Past either end `value` gives an empty string, which is no number and so ends the
            // run.
            const auto neighbour = pageNumber(labels.value(index + offset));
            // Unsigned subtraction wraps, so labels near the limits of `qint64` cannot overflow,
            // and an offset of -1 still matches.
            return number && neighbour && quint64(*neighbour) - quint64(*number) == quint64(offset);
        };
        qsizetype length = 1;
        for (const int step : {-1, 1}) {
            for (qsizetype offset = step; continues(offset); offset += step)
                ++length;
        }
        return length;
    };

    qsizetype found = -1;
    qsizetype longestRun = 0;
    for (qsizetype index = 0; index < labels.size(); ++index) {
        // Only a longer run replaces the one found, so the first of equals stays. A label that is
        // no number has a run of 1 everywhere, which gives its first page.
        if (const qsizetype run = labels[index] == *label ? runAround(index) : 0; run > longestRun) {
            longestRun = run;
            found = index;
        }
    }
    return found;
}
