#include "praxion/annotations/EarlierReading.h"

#include "formats/Pdf.h"
#include "platform/SharedSequence.h"
#include "praxion/annotations/SelectedWords.h"
#include "praxion/annotations/TitleLetters.h"

#include <algorithm>
#include <map>
#include <optional>

using formats::Cfi;
using formats::CfiRange;
using formats::PageLine;

namespace {

using Stretch = TitleLetters::Stretch;

/// A mark that begins and ends in one of them has nothing of the others.
enum class PagePart { Text, Notes, Edges };

PagePart partOf(const PageLine& line)
{
    using Kind = PageLine::Kind;
    if (line.kind == Kind::Running)
        return PagePart::Edges;
    return line.kind == Kind::Margin || line.kind == Kind::Footnote ? PagePart::Notes : PagePart::Text;
}

/// What was marked, letter by letter.
struct MarkedWords
{
    explicit MarkedWords(const QString& words)
    {
        for (const QString& word : words.simplified().split(u' ')) {
            starts.push_back(int(letters.size()));
            letters += TitleLetters::of(word);
        }
    }

    /// The start of the word that goes on at `letter`.
    int startBefore(int letter) const { return *std::prev(std::ranges::upper_bound(starts, letter)); }

    QString letters;
    std::vector<int> starts; ///< of its words
};

/// The pages of a mark as they are read today, and which of their letters it was made of.
class MarkedPages
{
public:
    MarkedPages(const Anchor& anchor, const formats::Pdf& pdf)
        : m_range(anchor.range), m_words(anchor.words), m_pdf(pdf)
    {
        for (int page = m_range.start.spineIndex(); page <= m_range.end.spineIndex(); ++page)
            append(page);
        mark(MarkedWords(anchor.words));
    }

    CfiRange bestRange() const
    {
        const Stretch best = m_letters.empty() ? Stretch() : bestStretch();
        if (best.length() == 0)
            return m_range;
        Cfi first = m_letters[size_t(best.start)].place, last = m_letters[size_t(best.end) - 1].place;
        if (last < first) // the file has them in another order
            std::swap(first, last);
        const CfiRange found{pastSigns(first, -1), pastSigns(last.advancedBy(1), 1)};
        constexpr int slack = 8; // of a formula, some more or less may be taken in
        const std::optional<int> worth = worthOf(found), before = worthOf(m_range);
        return worth && (!before || *worth > *before + slack) ? found : m_range;
    }

private:
    struct Letter
    {
        Cfi place;
        PagePart part = PagePart::Text;
        bool isMarked = false;
    };
    /// What a letter is worth in a range: better one more cell of a table than one less.
    static constexpr int marked = 2, notMarked = -1;

    /// A range never takes in more letters in a row that were not marked: about a line, or two of a whole
    /// page.
    int longestGap() const { return std::max(60, m_markedCount / 20); }

    void append(int page)
    {
        const auto printed = m_pdf.file().letters(page);
        for (const PageLine& line : m_pdf.text().layout(page)->lines()) {
            for (const PageLine::Part& part : line.parts) {
                for (int at = part.start; at < part.end; ++at) {
                    for (const QChar letter : TitleLetters::of(QStringView(printed->text).sliced(at, 1))) {
                        m_text += letter;
                        m_letters.push_back({Cfi::inPdf(page, at), partOf(line)});
                    }
                }
            }
        }
    }

    /// They may have been read in another order, and so they are found piece by piece.
    void mark(const MarkedWords& words)
    {
        Cfi expected = m_range.start;
        for (int at = 0; at < words.letters.size();) {
            const Stretch piece = longestPiece(words, at, expected);
            for (int letter = piece.start; letter < piece.end; ++letter)
                m_letters[size_t(letter)].isMarked = true;
            m_markedCount += piece.length();
            if (piece.length() > 0)
                expected = m_letters[size_t(piece.end) - 1].place;
            at += std::max(piece.length(), 1);
        }
    }

    /// The most that `words` have from `at` on, preferably near where the file goes on.
    Stretch longestPiece(const MarkedWords& words, int at, const Cfi& expected) const
    {
        constexpr int shortest = 3; // anything less stands everywhere
        Stretch longest;
        std::pair<int, int> highest;
        const QString first = words.letters.mid(at, shortest);
        for (qsizetype start = m_text.indexOf(first); start >= 0; start = m_text.indexOf(first, start + 1)) {
            const int length = commonLength(words, at, int(start));
            constexpr int nearby = 60; // about a line
            const int distance = distanceBetween(m_letters[size_t(start)].place, expected);
            const std::pair value(length * (distance < nearby ? 2 : 1), -distance);
            if (length > 0 && value > highest) {
                highest = value;
                longest = {int(start), int(start) + length};
            }
        }
        return longest;
    }

    /// How far both go on alike. A word that only begins in the same way is another one.
    int commonLength(const MarkedWords& words, int at, int start) const
    {
        int length = 0;
        while (start + length < m_text.size() && at + length < words.letters.size()
               && m_text[start + length] == words.letters[at + length]
               && !m_letters[size_t(start + length)].isMarked)
            ++length;
        const int word = at + length < words.letters.size() ? words.startBefore(at + length) : at;
        return word > at ? word - at : length;
    }

    static int distanceBetween(const Cfi& one, const Cfi& other)
    {
        constexpr int page = 100'000;
        return std::abs((one.spineIndex() - other.spineIndex()) * page + one.offset() - other.offset());
    }

    /// Of all the letters that it takes in; none if it must not be.
    std::optional<int> worthOf(const CfiRange& range) const
    {
        std::vector<Cfi> taken;
        for (int page = range.start.spineIndex(); page <= range.end.spineIndex(); ++page) {
            for (const PageLine& line : m_pdf.text().layout(page)->linesIn(range)) {
                for (const PageLine::Part& part : line.parts) {
                    for (int at = part.start; at < part.end; ++at)
                        taken.push_back(Cfi::inPdf(page, at));
                }
            }
        }
        std::ranges::sort(taken);
        int worth = 0, gap = 0;
        for (const Letter& letter : m_letters) {
            if (!std::ranges::binary_search(taken, letter.place))
                continue;
            worth += letter.isMarked ? marked : notMarked;
            gap = letter.isMarked ? 0 : gap + 1;
            if (gap > longestGap())
                return std::nullopt;
        }
        return worth;
    }

    /// A full stop, or " €", has no letters, but may have been marked with those beside it. Answers the end
    /// of such signs before `edge`, or after it.
    Cfi pastSigns(const Cfi& edge, int step) const
    {
        constexpr int known = 3; // letters beside them
        const QString text = m_pdf.file().letters(edge.spineIndex())->text;
        int end = edge.offset();
        for (int next = end + step; next >= 0 && next <= text.size(); next += step) {
            const int start = step > 0 ? std::max(edge.offset() - known, 0) : next;
            const int stop = step > 0 ? next : edge.offset() + known;
            const QChar sign = text[std::min(next, next - step)];
            if (sign.isLetterOrNumber() || !m_words.contains(text.mid(start, stop - start)))
                break;
            if (!sign.isSpace())
                end = next;
        }
        return Cfi::inPdf(edge.spineIndex(), end);
    }

    /// With the most letters that were marked, and the fewest others.
    Stretch bestStretch() const
    {
        std::map<PagePart, int> counts;
        for (const Letter& letter : m_letters)
            counts[letter.part] += letter.isMarked ? 1 : 0;
        const auto isSmaller = [](const auto& one, const auto& other) { return one.second < other.second; };
        const PagePart part = std::ranges::max_element(counts, isSmaller)->first;
        Stretch best;
        int start = 0, most = 0, worth = 0, gap = 0;
        for (int at = 0; at < int(m_letters.size()); ++at) {
            const Letter& letter = m_letters[size_t(at)];
            if (letter.part != part)
                continue;
            worth += letter.isMarked ? marked : notMarked;
            gap = letter.isMarked ? 0 : gap + 1;
            if (worth <= 0 || gap > longestGap()) {
                worth = 0;
                start = at + 1;
            } else if (worth > most) {
                most = worth;
                best = {start, at + 1};
            }
        }
        return best;
    }

    const CfiRange m_range;
    const QString m_words;
    const formats::Pdf& m_pdf;
    QString m_text;
    std::vector<Letter> m_letters; ///< one for each of `m_text`
    int m_markedCount = 0;
};

/// Whether `taken` is still what was marked, with little more. Some of it may be left out today, such as the
/// numbers of lines.
bool isStillMarked(const QString& marked, const QString& taken)
{
    const auto mostLost = std::min<qsizetype>(marked.size() / 6, 1500);
    const auto mostAdded = std::min<qsizetype>(4 + marked.size() / 50, 500);
    const std::vector<int> partners =
        sharedSequence(int(marked.size()), int(taken.size()), int(mostLost + mostAdded),
                       [&](int at, int other) { return marked[at] == taken[other]; });
    const auto lost = std::ranges::count(partners, -1);
    return !partners.empty() && lost <= mostLost && taken.size() - (marked.size() - lost) <= mostAdded;
}

Anchor readAnew(const Anchor& anchor, const formats::Pdf& pdf)
{
    const int first = anchor.range.start.spineIndex(), last = anchor.range.end.spineIndex();
    constexpr int mostPages = 10; // of more, little can be wrong, and much would have to be compared
    const QString words = pdf.text().textIn(anchor.range);
    if (words == anchor.words || last >= pdf.sectionCount() || !hasPlaces(first, pdf)
        || !hasPlaces(last, pdf))
        return anchor;
    Anchor found = anchor;
    if (last - first < mostPages && !isStillMarked(TitleLetters::of(anchor.words), TitleLetters::of(words)))
        found.range = MarkedPages(anchor, pdf).bestRange();
    found.words = pdf.text().textIn(found.range);
    return found.words.isEmpty() ? anchor : found;
}

} // namespace

QList<Anchor> readAnew(QList<Anchor> anchors, const formats::Publication& title, std::stop_token stop)
{
    if (title.format() != formats::Publication::Format::Pdf)
        return anchors;
    QList<Anchor> changed;
    QList<qsizetype> places;
    for (qsizetype index = 0; index < anchors.size(); ++index) {
        throwIfStopped(stop);
        const Anchor anchor = readAnew(anchors[index], static_cast<const formats::Pdf&>(title));
        if (anchor != anchors[index]) {
            changed.append(anchor);
            places.append(index);
        }
    }
    changed = lookAround(changed, title);
    for (qsizetype index = 0; index < changed.size(); ++index)
        anchors[places[index]] = changed[index];
    return anchors;
}
