#include "praxion/annotations/SelectedWords.h"

#include "formats/Chapter.h"
#include "formats/Epub.h"
#include "formats/Pdf.h"
#include "platform/SharedSequence.h"

#include <QRegularExpression>

#include <algorithm>
#include <ranges>

using formats::Cfi;
using formats::CfiRange;
using formats::Passage;

namespace {

QString wordsIn(const CfiRange& range, const formats::Pdf& pdf)
{
    const bool isReadAsEver =
        hasPlaces(range.start.spineIndex(), pdf) && hasPlaces(range.end.spineIndex(), pdf);
    return isReadAsEver ? pdf.text().textIn(range) : QString();
}

/// How many letters of the passage stand before `edge`.
int lengthBefore(const Cfi& edge, const Passage& passage)
{
    const auto indexes = std::views::iota(0, int(passage.text.size()));
    const auto isBefore = [&](int index) { return passage.positions.before(index) < edge; };
    return int(std::ranges::partition_point(indexes, isBefore) - indexes.begin());
}

/// What a list puts before the item whose first word is at `start`. It has the place of the whole item.
QString markerBefore(const Cfi& start, const Passage& passage)
{
    const int length = lengthBefore(start, passage);
    const QList<int> last = passage.positions.before(std::max(length - 1, 0)).steps();
    const bool isMarker = last.size() < start.steps().size() && start.steps().first(last.size()) == last;
    return isMarker ? passage.text.first(length) : QString();
}

/// In paragraphs. Who takes one item of a list wants its words, and who takes several wants a list.
QString wordsIn(const CfiRange& range, const formats::Epub& epub)
{
    QStringList paragraphs;
    QString marker;
    for (int section = range.start.spineIndex(); section <= range.end.spineIndex(); ++section) {
        for (const Passage& passage : epub.chapter(section).content().passages) {
            const int start = lengthBefore(range.start, passage), end = lengthBefore(range.end, passage);
            if (start >= end)
                continue;
            if (paragraphs.isEmpty())
                marker = markerBefore(range.start, passage);
            paragraphs << passage.text.mid(start, end - start).trimmed();
        }
    }
    return (paragraphs.size() > 1 ? marker : QString()) + paragraphs.join(u'\n');
}

struct Word
{
    QString gap; ///< before it
    QString letters;
};

std::vector<Word> wordsOf(const QString& text)
{
    static const QRegularExpression word(R"((\s*)(\S+))");
    std::vector<Word> words;
    for (const auto& match : word.globalMatch(text))
        words.push_back({match.captured(1), match.captured(2)});
    return words;
}

/// Lines and indents stay as they were, also around words in whose place there are others.
QString withGapsOf(const QString& former, const QString& updated)
{
    constexpr int mostDifferences = 500;
    const std::vector<Word> before = wordsOf(former), words = wordsOf(updated);
    std::vector<int> partners =
        sharedSequence(int(words.size()), int(before.size()), mostDifferences,
                       [&](int at, int other) { return words[at].letters == before[other].letters; });
    if (partners.empty() || before.empty())
        return updated;
    QString text = before.front().gap;
    for (size_t at = 0; at < words.size(); ++at) {
        const int next = at > 0 ? partners[at - 1] + 1 : 0;
        if (partners[at] < 0 && next < std::ssize(before) && !std::ranges::count(partners, next))
            partners[at] = next;
        if (at > 0)
            text += partners[at] > 0 ? before[partners[at]].gap : words[at].gap;
        text += words[at].letters;
    }
    return text;
}

} // namespace

bool hasPlaces(int page, const formats::Pdf& pdf)
{
    return !pdf.file().letters(page)->letters.empty();
}

QString wordsSelectedBy(const CfiRange& range, const formats::Publication& title, const QString& former)
{
    if (const auto* pdf = dynamic_cast<const formats::Pdf*>(&title))
        return wordsIn(range, *pdf);
    const auto* epub = dynamic_cast<const formats::Epub*>(&title);
    try {
        return epub ? withGapsOf(former, wordsIn(range, *epub)) : QString();
    } catch (const formats::FormatError&) {
        return {}; // one of its chapters is damaged
    }
}
