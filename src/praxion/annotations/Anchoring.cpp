#include "praxion/annotations/Anchoring.h"

#include "formats/Publication.h"
#include "praxion/annotations/TitleLetters.h"

#include <set>

using formats::Cfi;
using formats::CfiRange;

namespace {

using Stretch = TitleLetters::Stretch;

// How far away words are looked for.
constexpr int chaptersAround = 3;
constexpr int pagesAround = 30;

/// With this many letters, a passage is unlikely to stand anywhere else by chance.
constexpr int distinctiveLength = 32;

/// With this many, it may end inside a word, as when the mouse was let go early. Fewer would often be found
/// in some other word.
constexpr int tellingLength = 6;

/// A passage that was edited in the middle is still known by this many letters at each end.
constexpr int endLength = 16;

/// Whether `shown` reads as `letters`, whatever its formulas stand for there.
bool readsAs(QStringView shown, QStringView letters)
{
    const QList<QStringView> pieces = shown.split(TitleLetters::formula);
    if (pieces.size() == 1)
        return shown == letters;
    qsizetype next = 0;
    for (const QStringView piece : pieces) {
        next = letters.indexOf(piece, next);
        if (next < 0)
            return false;
        next += piece.size();
    }
    return letters.startsWith(pieces.first()) && letters.endsWith(pieces.last());
}

Cfi shifted(const Cfi& place, int sections)
{
    return Cfi(place.spineIndex() + sections, place.steps(), place.offset());
}

/// The search for one highlight in one reading of the title.
class AnchorSearch
{
public:
    AnchorSearch(const TitleLetters& title, const Anchor& anchor, int reach)
        : m_title(title), m_anchor(anchor), m_reach(reach), m_letters(TitleLetters::of(anchor.words)),
          m_nearby(
              title.sections(anchor.range.start.spineIndex() - reach, anchor.range.end.spineIndex() + reach))
    {}

    /// Also if chapters or pages before it have come or gone.
    std::optional<CfiRange> atItsPlace() const
    {
        // A sign or a picture has no words to go by.
        if (m_letters.isEmpty())
            return m_title.has(m_anchor.range) ? std::optional(m_anchor.range) : std::nullopt;
        for (int distance = 0; distance <= m_reach; ++distance) {
            for (const int shift : {distance, -distance}) {
                const CfiRange range{shifted(m_anchor.range.start, shift),
                                     shifted(m_anchor.range.end, shift)};
                if (!m_title.has(range))
                    continue;
                const Stretch stretch{m_title.indexOf(range.start), m_title.indexOf(range.end)};
                if (readsAs(m_title.at(stretch), m_letters))
                    return m_title.rangeOf(stretch, m_anchor.words);
            }
        }
        return std::nullopt;
    }

    std::optional<CfiRange> elsewhere() const
    {
        if (m_letters.isEmpty())
            return std::nullopt;
        QList<Stretch> found = occurrences();
        if (found.isEmpty())
            found = editedOccurrences();
        if (found.size() > 1 && m_letters.size() < distinctiveLength)
            keepThoseInItsSection(found);
        return found.isEmpty() ? std::nullopt
                               : std::optional(m_title.rangeOf(nearest(found), m_anchor.words));
    }

private:
    QList<int> startsOf(QStringView letters, Stretch within) const
    {
        QList<int> starts;
        const QStringView text = m_title.at(within);
        for (qsizetype index = text.indexOf(letters); index >= 0; index = text.indexOf(letters, index + 1))
            starts.append(within.start + int(index));
        return starts;
    }

    QList<Stretch> occurrences() const
    {
        QList<Stretch> found;
        QList<Stretch> insideWords;
        for (const int start : startsOf(m_letters, m_nearby)) {
            const Stretch stretch{start, start + int(m_letters.size())};
            if (m_letters.size() >= distinctiveLength || m_title.isWholeWords(stretch))
                found.append(stretch);
            else if (m_letters.size() >= tellingLength)
                insideWords.append(stretch);
        }
        return found.isEmpty() ? insideWords : found;
    }

    QList<Stretch> editedOccurrences() const
    {
        const int length = int(m_letters.size());
        if (length < distinctiveLength)
            return {};
        QList<Stretch> found;
        for (const int start : startsOf(QStringView(m_letters).first(endLength), m_nearby)) {
            const Stretch rest{std::min(start + endLength, m_nearby.end),
                               std::min(start + 2 * length, m_nearby.end)};
            if (const QList<int> tails = startsOf(QStringView(m_letters).last(endLength), rest);
                !tails.isEmpty())
                found.append({start, tails.first() + endLength});
        }
        return found;
    }

    void keepThoseInItsSection(QList<Stretch>& found) const
    {
        const Stretch own =
            m_title.sections(m_anchor.range.start.spineIndex(), m_anchor.range.end.spineIndex());
        found.removeIf([&](const Stretch& each) { return !own.contains(each.start); });
    }

    Stretch nearest(const QList<Stretch>& found) const
    {
        const int former = m_title.indexOf(m_anchor.range.start);
        return std::ranges::min(found, {},
                                [former](const Stretch& each) { return std::abs(each.start - former); });
    }

    const TitleLetters& m_title;
    const Anchor& m_anchor;
    const int m_reach;
    const QString m_letters;
    const Stretch m_nearby;
};

} // namespace

QList<std::optional<CfiRange>> findAnchors(const formats::Publication& title, const QList<Anchor>& anchors)
{
    const int reach = title.format() == formats::Publication::Format::Pdf ? pagesAround : chaptersAround;
    std::set<int> sections;
    for (const Anchor& anchor : anchors) {
        const int last = std::min(anchor.range.end.spineIndex() + reach, title.sectionCount() - 1);
        for (int section = std::max(anchor.range.start.spineIndex() - reach, 0); section <= last; ++section)
            sections.insert(section);
    }
    TitleLetters usual(TitleLetters::Extras::Notes);
    TitleLetters other(TitleLetters::Extras::Asides);
    for (const int section : sections) {
        const auto text = std::make_shared<const formats::SectionText>(title.readTextForAnchoring(section));
        usual.append(text);
        other.append(text);
    }

    QList<std::optional<CfiRange>> ranges;
    for (const Anchor& anchor : anchors) {
        const AnchorSearch first(usual, anchor, reach);
        const AnchorSearch second(other, anchor, reach);
        std::optional<CfiRange> range = first.atItsPlace();
        if (!range)
            range = second.atItsPlace();
        if (!range)
            range = first.elsewhere();
        ranges.append(range ? range : second.elsewhere());
    }
    return ranges;
}
