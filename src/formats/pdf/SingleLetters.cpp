#include "formats/pdf/SingleLetters.h"

#include <algorithm>
#include <optional>

namespace formats {

bool fillsSquare(QChar character)
{
    return character.unicode() >= 0x2E80 && !(character >= u'\uAC00' && character <= u'\uFDFF')
           && !(character >= u'\uFE70' && character <= u'\uFEFF');
}

namespace {

/// The characters of `page` that have a run of their own, by its number. Letters that don't fill a square
/// share one with their neighbours. None if text and runs don't fit together.
std::optional<std::vector<int>> lettersOfRuns(const PageLetters& page, size_t runCount)
{
    std::vector<int> letters;
    bool isInRun = false;
    for (int at = 0; at < int(page.text.size()); ++at) {
        const bool isSeen = !page.text[at].isSpace(), isSingle = fillsSquare(page.text[at]);
        if (isSeen && (isSingle || !isInRun))
            letters.push_back(isSingle ? at : -1);
        isInRun = isSeen && !isSingle;
    }
    return letters.size() == runCount ? std::optional(letters) : std::nullopt;
}

/// Whether poppler takes a letter for larger than it is.
bool isMisplaced(const Letter& letter)
{
    return letter.size > 1.5 * letter.box.width() && letter.turns == 0;
}

} // namespace

void placeSingleLetters(PageLetters& page, const std::vector<QRectF>& runs)
{
    const auto letters = lettersOfRuns(page, runs.size());
    if (!letters)
        return;
    const auto isSingle = [&](size_t run) {
        return run < runs.size() && (*letters)[run] >= 0 && isMisplaced(page.letters[(*letters)[run]]);
    };
    for (size_t run = 0; run < runs.size(); ++run) {
        if (!isSingle(run))
            continue;
        // A full stop's ink is small, and in a corner of its square.
        double side = 0;
        constexpr size_t reach = 5;
        for (size_t near = run < reach ? 0 : run - reach; near < run + reach; ++near) {
            if (isSingle(near))
                side = std::max({side, runs[near].width(), runs[near].height()});
        }
        const QPointF middle = runs[run].center();
        const auto isInLineWith = [&](size_t other, double direction) {
            const QPointF way = isSingle(other) ? direction * (runs[other].center() - middle) : QPointF();
            return way.y() > std::abs(way.x()) && way.y() < 3 * side;
        };
        const bool runsDownward = isInLineWith(run + 1, 1) || (run > 0 && isInLineWith(run - 1, -1));
        Letter& letter = page.letters[(*letters)[run]];
        letter = {{middle.x() - side / 2, middle.y() - side / 2, side, side},
                  letter.font,
                  side,
                  runsDownward ? 1 : 0};
    }
}

} // namespace formats
