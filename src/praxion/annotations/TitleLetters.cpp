/*
 * Boils the texts of sections down to one string of folded letters, in which passages from
 * differently set copies can be compared. `append` fills three lists in step, so that each letter
 * has its break from the one before and its offset in its section's text, and notes which stretch
 * of letters the section got. The other methods go from places to letters by a binary search of
 * the offsets, and back by finding the section that holds a letter. Letters are numbered through
 * all sections, but offsets begin anew in each, so an offset means something only together with
 * its section.
 */
#include "praxion/annotations/TitleLetters.h"

#include "formats/text/VisibleRuns.h"
#include "platform/StableSort.h"
#include "platform/Text.h"

#include <QRegularExpression>

#include <algorithm>

using formats::SectionText;
using formats::TextSpan;

namespace {

// The two accents are modifier letters to Unicode and would pass for letters. A lone half of a
// surrogate pair is no letter to Qt, so it is let in by name; a character beyond the first plane
// thus counts as two letters.
bool isLetter(QChar character)
{
    const bool isAccent = character == u'ˆ' || character == u'ˇ';
    return (character.isLetterOrNumber() && !isAccent) || character.isSurrogate();
}

/// Without case or accent: the accents of some PDFs were once copied beside their letters. And on the line: a
/// selection has real powers and indices where the title's text only raises or lowers plain digits.
QChar folded(QChar letter)
{
    // Has no decomposition that would lead to the plain letter, so the loop below would leave it
    // as it is.
    if (letter == u'ı')
        return u'i';
    // Goes on until nothing canonical is left, as a letter with two accents can need two steps:
    // "ế" to "ê" to "e". Other scripts keep their marks, so "й" does not become "и".
    while (letter.script() == QChar::Script_Latin && letter.decompositionTag() == QChar::Canonical)
        letter = letter.decomposition().front();
    // Looked up after the loop, for the letter that is left. "x²" comes out as "x2".
    const auto tag = letter.decompositionTag();
    const bool isScript = tag == QChar::Super || tag == QChar::Sub;
    return (isScript ? letter.decomposition().front() : letter).toCaseFolded();
}

/// What parts the letter at `next` from the one at `last`.
Break breakBetween(const QString& text, int last, int next)
{
    // Needs `last` < `next`, both in the same text. With neighbours the gap is empty and, unless
    // one is a word by itself, the result is None.
    const bool isWord = isWordByItself(text[last].unicode()) || isWordByItself(text[next].unicode());
    const QStringView gap = QStringView(text).sliced(last + 1, next - last - 1);
    const auto isPoint = [](QChar each) { return each.category() == QChar::Punctuation_Other; };
    const auto isOrnament = [](QChar each) {
        return each.isMark() || each.category() == QChar::Symbol_Modifier
               || formats::isInvisible(each.unicode());
    };
    // The order of these tests ranks the breaks: a full stop and a line feed together make a Line,
    // not a Pause.
    if (gap.contains(u'\n'))
        return Break::Line;
    // A single point between ordinary letters is no pause: "3.5" and "don't" get a Word break,
    // while "end. Next" has a gap of two characters and gets a Pause.
    if (std::ranges::any_of(gap, isPoint) && (isWord || gap.size() > 1))
        return Break::Pause;
    return isWord || !std::ranges::all_of(gap, isOrnament) ? Break::Word : Break::None;
}

} // namespace

QString TitleLetters::of(QStringView text)
{
    // Selections once had "37^oC" where a title raises an "o" for want of a sign.
    static const QRegularExpression degree(R"((?<=\d)\^o(?!\p{Ll}))");
    // "37^oC" becomes "37C", but "2^or" stays, since a small letter follows the "o".
    const QString shown = text.toString().remove(degree);
    QString letters;
    for (const QChar character : shown) {
        // One character can give several letters here, so the result may be longer than the text.
        if (formats::isLigature(character))
            letters += character.decomposition();
        else if (isLetter(character))
            letters += folded(character);
    }
    return letters;
}

// Walks the text once from left to right, with `offset` as the end of what has been dealt with.
// Spans that are left out are jumped over, and a formula leaves one placeholder. Each section
// should come once, since `emplace` keeps the entry that is there.
void TitleLetters::append(std::shared_ptr<const SectionText> section)
{
    const int start = int(m_letters.size());
    int offset = 0;
    bool startsLine = true;
    const auto add = [&](QChar letter, int at) {
        // The first letter of a section takes this branch, which also keeps `m_offsets.back()`
        // from being read when it is missing or belongs to the section before.
        m_breaks.push_back(std::exchange(startsLine, false)
                               ? Break::Line
                               : breakBetween(section->text(), m_offsets.back(), at));
        m_letters += letter;
        m_offsets.push_back(at);
    };
    const auto addUpTo = [&](int end) {
        for (; offset < end; ++offset) {
            if (const QChar character = section->text().at(offset); isLetter(character))
                add(folded(character), offset);
        }
    };
    std::vector<TextSpan> spans = section->spans();
    for (const formats::TextBlock& block : section->blocks()) {
        if (block.role == formats::TextBlock::Role::Running)
            spans.push_back({block, TextSpan::Kind::Aside});
    }
    // The walk below never goes back, so spans must come by their start.
    stableSort(spans, std::ranges::less(), &TextSpan::start);
    for (const TextSpan& span : spans) {
        // Letters before the cell are added first, or the line break would fall on one of them.
        if (span.kind == TextSpan::Kind::Cell) { // the text has a table's row as one line
            addUpTo(span.start);
            startsLine = true;
        }
        // A span that starts inside one already jumped over is skipped too; a formula in a dropped
        // note leaves no placeholder.
        if (!isLeftOut(span) || span.start < offset)
            continue;
        addUpTo(span.start);
        if (span.kind == TextSpan::Kind::Formula)
            add(formula, span.start);
        offset = span.end;
    }
    addUpTo(int(section->text().size()));

    // Read before the call below, whose arguments may be evaluated in any order, and one of them
    // moves `section` away.
    const int index = section->spineIndex();
    m_sections.emplace(index, Section{std::move(section), {start, int(m_letters.size())}});
}

QStringView TitleLetters::at(Stretch stretch) const
{
    // A negative length would make `mid` return all the rest, so it is raised to zero.
    return QStringView(m_letters).mid(stretch.start, std::max(stretch.length(), 0));
}

bool TitleLetters::isWholeWords(Stretch stretch) const
{
    return text().breakAt(stretch.start) != Break::None && text().breakAt(stretch.end) != Break::None;
}

bool TitleLetters::has(const formats::CfiRange& range) const
{
    return m_sections.contains(range.start.spineIndex()) && m_sections.contains(range.end.spineIndex());
}

int TitleLetters::indexOf(const formats::Cfi& place) const
{
    const auto found = m_sections.find(place.spineIndex());
    if (found == m_sections.end())
        return startOf(place.spineIndex());
    return letterFrom(found->second, found->second.text->offsetOf(place));
}

TitleLetters::Stretch TitleLetters::stretchOf(const formats::CfiRange& range) const
{
    // A range that is empty, spans sections or lies in a missing one has each end looked up by
    // itself.
    const auto found = m_sections.find(range.start.spineIndex());
    if (found == m_sections.end() || range.start.spineIndex() != range.end.spineIndex()
        || range.start == range.end)
        return {indexOf(range.start), indexOf(range.end)};
    const formats::TextExtent extent = found->second.text->extentOf(range);
    return {letterFrom(found->second, extent.start), letterFrom(found->second, extent.end)};
}

QString TitleLetters::textIn(const formats::CfiRange& range) const
{
    QString text;
    for (auto section = m_sections.lower_bound(range.start.spineIndex());
         section != m_sections.end() && section->first <= range.end.spineIndex(); ++section)
        text += section->second.text->textOf(section->second.text->extentOf(range));
    return text.trimmed();
}

formats::Cfi TitleLetters::placeOf(int letter) const
{
    return textAt(letter).placeAt(m_offsets[letter]);
}

formats::CfiRange TitleLetters::rangeOf(Stretch stretch, QStringView words) const
{
    // With “Hello,” in curly quotes as `words`, `before` is the opening quote and `after` the
    // comma and closing quote. If the title has the same signs and its "H" is at 9 and its "o" at
    // 13, the range grows from 9–14 to 8–16.
    words = words.trimmed();
    const QStringView before(words.begin(), std::find_if(words.begin(), words.end(), isLetter));
    const QStringView after(std::find_if(words.rbegin(), words.rend(), isLetter).base(), words.end());

    const SectionText& first = textAt(stretch.start);
    int start = m_offsets[stretch.start];
    if (QStringView(first.text()).first(start).endsWith(before))
        start -= int(before.size());

    const SectionText& last = textAt(stretch.end - 1);
    const int lastLetter = m_offsets[stretch.end - 1];
    // A formula's letter has only the formula's start as its offset, so the end must come from the
    // span.
    const TextSpan* lastFormula = last.spanAt(lastLetter, TextSpan::Kind::Formula);
    int end = lastFormula ? lastFormula->end : lastLetter + 1;
    if (QStringView(last.text()).sliced(end).startsWith(after))
        end += int(after.size());
    if (first.spineIndex() == last.spineIndex())
        return first.rangeOf({start, end});
    return {first.placeAt(start), last.rangeOf({end - 1, end}).end};
}

std::optional<formats::CfiRange> TitleLetters::besideLetter(int letter, const TitleLetters& other,
                                                            int otherLetter,
                                                            const formats::CfiRange& range) const
{
    // If the letter is at 120 here and at 100 there, the shift is 20, and what stands at 103–104
    // there is looked for at 123–124 here. It counts only if both texts read the same.
    const SectionText& text = textAt(letter);
    const SectionText& otherText = other.textAt(otherLetter);
    const formats::TextExtent extent = otherText.extentOf(range);
    const int shift = m_offsets[letter] - other.m_offsets[otherLetter];
    const formats::TextExtent here{extent.start + shift, extent.end + shift};
    if (otherText.spineIndex() != range.start.spineIndex() || extent.length() <= 0 || here.start < 0
        || text.textOf(here) != otherText.textOf(extent))
        return std::nullopt;
    return text.rangeOf(here);
}

bool TitleLetters::isLeftOut(const TextSpan& span) const
{
    using Kind = TextSpan::Kind;
    // `m_extras` names the kind that is kept, so the other one is dropped. Formulas are listed
    // because their own characters are dropped, though `append` puts a placeholder in their stead.
    return span.kind == Kind::Picture || span.kind == Kind::Formula || span.kind == Kind::Recording
           || span.kind == (m_extras == Extras::Notes ? Kind::Aside : Kind::Note);
}

const SectionText& TitleLetters::textAt(int index) const
{
    // `index` must be that of an existing letter, as the result of the search is used unchecked.
    const auto holdsIt = [index](const auto& entry) { return entry.second.letters.contains(index); };
    return *std::ranges::find_if(m_sections, holdsIt)->second.text;
}

/// The first one at or after `offset` of its text.
int TitleLetters::letterFrom(const Section& section, int offset) const
{
    // Searches this section's stretch alone, the only part where offsets are sure to ascend. Past
    // the last letter it gives the stretch's end.
    const auto first = m_offsets.begin();
    return int(std::lower_bound(first + section.letters.start, first + section.letters.end, offset) - first);
}

/// Of the next that there is, for one that is missing.
int TitleLetters::startOf(int section) const
{
    const auto found = m_sections.lower_bound(section);
    return found == m_sections.end() ? int(m_letters.size()) : found->second.letters.start;
}
