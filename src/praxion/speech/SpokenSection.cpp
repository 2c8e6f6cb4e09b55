/*
 * Turns a section's blocks into the utterances a voice is given. `Wording` first builds a block's
 * text as it is to be said, with a source extent for each of its characters. That text is then cut
 * into sentences, these into pieces short enough to say, and those into words. The extents lead
 * each word and sentence back to the section's text, however much was put in, replaced or dropped.
 * So whatever changes the length of `m_text` must change `m_sources` alike.
 */
#include "praxion/speech/SpokenSection.h"

#include "praxion/speech/Sentences.h"
#include "praxion/speech/SpokenScript.h"
#include "voices/values/Speech.h"

#include <QTextBoundaryFinder>

#include <ranges>

using formats::SectionText;
using formats::TextBlock;
using formats::TextExtent;
using formats::TextSpan;

namespace {

using Kind = TextSpan::Kind;
using Role = TextBlock::Role;

/// A voice takes about a millisecond for each character, during which a skip is silent.
constexpr int longestUtterance = 200;
static_assert(longestUtterance <= voices::Request::longestText);

/// A block as it is said.
class Wording
{
    Q_DECLARE_TR_FUNCTIONS(Wording)

public:
    // Keeps references to the section and the filter, so both must outlive it. The steps build on
    // each other: the text is put together first, and searched and reworded after that.
    Wording(const SectionText& section, const TextBlock& block, const LXBookSpeechFilterOptions& filter)
        : m_section(section), m_filter(filter), m_position(block.start)
    {
        if (block.role == Role::TableRow && block.level == 1)
            insert(tr("Table with %1 rows and %2 columns. ").arg(block.rowCount).arg(block.columnCount));
        // A bullet is not said, but other markers, such as an item's number, are.
        if (block.marker != u"• ")
            insert(block.marker);
        for (const TextSpan& span : section.spansIn(block)) {
            // A span that starts inside text already copied or skipped is passed over, so nothing
            // is said twice.
            if (span.start >= m_position)
                enter(span);
        }
        copyUpTo(block.end);
        // Goes ahead of the searches below, which would otherwise find scripts inside an address.
        if (filter.filterHyperlinks)
            blankAddresses();
        // Underscores, carets and dots mean something else in a program, so its text stays as it
        // is.
        if (block.role == Role::Code)
            return;
        say(SpokenScript::findGapsIn(m_text, block.language));
        // Found positions hold only for the text as it stands, so this search waits until the gaps
        // have been replaced.
        say(SpokenScript::findIn(m_text, block.language));
        if (QLocale(block.language).language() != QLocale::Catalan) // where "l·l" is a letter
            joinSyllables();
    }

    const QString& text() const { return m_text; }
    TextExtent sourceOf(TextExtent spoken) const
    {
        // `spoken` must not be empty. Its first and last characters decide, so words put in give
        // an empty extent if they stand alone.
        return {m_sources[spoken.start].start, m_sources[spoken.end - 1].end};
    }

private:
    bool isLeftOut(const TextSpan& span) const
    {
        return (span.kind == Kind::Picture && m_filter.filterImageAltText)
               || (span.kind == Kind::Formula && m_filter.filterMath)
               || (span.kind == Kind::NoteReference && m_filter.filterCitations)
               || span.kind == Kind::Recording || span.kind == Kind::BrokenEnd || span.kind == Kind::Aside;
    }

    void enter(const TextSpan& span)
    {
        copyUpTo(span.start);
        if (isLeftOut(span)) {
            // Moves on without copying, so the span leaves no trace in the text.
            m_position = span.end;
        } else if (span.kind == Kind::Picture) {
            insert(tr(" Picture: "));
        } else if (span.kind == Kind::NoteReference) {
            insert(tr(" Note "));
            copyUpTo(span.end);
            insert(", ");
        } else if (span.kind == Kind::BrokenStart) {
            // The value is said right behind the span's own text, and a `BrokenEnd` is left out,
            // so that a broken word is heard as one.
            copyUpTo(span.end);
            insert(span.value);
        } else if (span.kind == Kind::Cell) {
            // From the second cell on, the blank before it becomes a semicolon: "Anna " followed
            // by the heading "Age" gives "Anna; Age: ". The length stays the same, so the sources
            // still fit.
            if (std::exchange(m_hasCell, true) && m_text.endsWith(' '))
                m_text.back() = u';';
            insert(span.value.isEmpty() ? QString(" ") : ' ' + span.value + ": ");
        }
    }

    void copyUpTo(int end)
    {
        for (; m_position < end; ++m_position) {
            m_text += m_section.text()[m_position];
            m_sources.push_back({m_position, m_position + 1});
        }
    }

    void insert(const QString& words)
    {
        m_text += words;
        // Each new character gets an empty extent at the place where copying will go on.
        m_sources.resize(m_text.size(), {m_position, m_position});
    }

    void blankAddresses()
    {
        // The match ends in a word character or a slash, so a full stop behind an address is kept
        // and still ends the sentence. Blanks instead of a removal keep the sources in step.
        static const QRegularExpression address(R"(\b(https?://|www\.)\S*[\w/])");
        for (const QRegularExpressionMatch& match : address.globalMatch(m_text))
            std::fill_n(m_text.begin() + match.capturedStart(), match.capturedLength(), u' ');
    }

    void say(const QList<SpokenScript::Found>& found)
    {
        // From last to first, since a replacement shifts whatever stands behind it.
        for (const auto& [start, end, words] : found | std::views::reverse) {
            const TextExtent source = sourceOf({start, end});
            m_text.replace(start, end - start, words);
            const auto next = m_sources.erase(m_sources.begin() + start, m_sources.begin() + end);
            // Each new character stands for the whole of what was replaced. If "²" at {7, 8}
            // becomes " squared", all eight characters lead to {7, 8}.
            m_sources.insert(next, words.size(), source);
        }
    }

    /// A dictionary's, as in "e·co·lo·gy". Those of units have no vowels.
    void joinSyllables()
    {
        // `\K` drops the vowel and the letters behind it from the match, which leaves the dot
        // alone to be removed.
        static const QRegularExpression dot(R"([aeiouyAEIOUY]\p{Ll}{0,3}\K[·•‧](?=\p{Ll}{0,3}[aeiouy]))");
        qsizetype joined = 0;
        for (const QRegularExpressionMatch& match : dot.globalMatch(QString(m_text))) {
            // Matches are counted in an untouched copy, and each removal moves the rest by one.
            // The dots of "e·co·lo·gy" at 1, 4 and 7 are removed at 1, 3 and 5.
            const qsizetype at = match.capturedStart() - joined++;
            m_text.remove(at, 1);
            m_sources.erase(m_sources.begin() + at);
        }
    }

    const SectionText& m_section;
    const LXBookSpeechFilterOptions& m_filter;
    int m_position;
    bool m_hasCell = false;
    QString m_text;
    std::vector<TextExtent> m_sources;
};

bool isLeftOut(const TextBlock& block, const LXBookSpeechFilterOptions& filter)
{
    // Folded and running blocks are never said, whatever the filter. A caption goes with its
    // figure.
    return block.isFolded || block.role == Role::Running
           || (block.role == Role::TableRow && filter.filterTables)
           || ((block.role == Role::Picture || block.role == Role::Caption) && filter.filterFigures);
}

QList<TextExtent> wordsOf(const QString& text)
{
    QList<TextExtent> words;
    QTextBoundaryFinder finder(QTextBoundaryFinder::Word, text);
    // Blanks and punctuation come out as extents of their own, and `utteranceOf` drops them. The
    // finder's -1 at the end stops the loop.
    for (int start = 0, end; (end = int(finder.toNextBoundary())) > 0; start = end)
        words.append({start, end});
    return words;
}

/// Where to break off a text that is too long: after a clause if there is one, else after a word.
int lengthToSay(QStringView text)
{
    if (text.size() <= longestUtterance)
        return int(text.size());
    // The order is one of preference: a "; " at 60 wins over a ", " at 190 and gives a length of
    // 62. A gap in the first quarter is not used, as it would leave a very short piece.
    for (const QStringView gap : {u"; ", u": ", u", ", u"，", u"、", u" "}) {
        const qsizetype found = text.first(longestUtterance).lastIndexOf(gap);
        if (found > longestUtterance / 4)
            return int(found + gap.size());
    }
    // Without a usable gap the cut falls at 200, or at 199 where it would split a surrogate pair.
    return longestUtterance - text[longestUtterance].isLowSurrogate();
}

Utterance utteranceOf(const Wording& wording, TextExtent part)
{
    static const QRegularExpression wordlike(R"([\p{L}\p{N}])");
    Utterance utterance{.text = wording.text().mid(part.start, part.length())};
    for (const TextExtent word : wordsOf(utterance.text)) {
        // The pattern is the slower test, for words that begin with another sign or with a letter
        // stored as a surrogate pair.
        if (utterance.text[word.start].isLetterOrNumber()
            || utterance.text.mid(word.start, word.length()).contains(wordlike))
            utterance.words.append(
                {word, wording.sourceOf({part.start + word.start, part.start + word.end})});
    }
    return utterance;
}

QList<Utterance> utterancesOf(const Wording& wording, const TextBlock& block)
{
    QList<Utterance> utterances;
    for (const TextExtent sentence : sentencesOf(wording.text())) {
        for (TextExtent rest = sentence; rest.length() > 0;) {
            const int length = lengthToSay(QStringView(wording.text()).mid(rest.start, rest.length()));
            Utterance utterance = utteranceOf(wording, {rest.start, rest.start + length});
            rest.start += length;
            // The whole sentence, even for a piece of it, so that `sentenceRange` does not change
            // between the pieces.
            utterance.sentence = wording.sourceOf(sentence);
            utterance.block = block;
            utterance.language = block.isForeign ? block.language : QString();
            utterance.ending = rest.length() > 0 ? Utterance::Ending::Clause : Utterance::Ending::Sentence;
            // A piece without words, such as a row of asterisks, is dropped. Others rely on this
            // when they take an utterance's first or last word.
            if (!utterance.words.isEmpty())
                utterances.append(std::move(utterance));
        }
    }
    static const QRegularExpression unfinished(R"([\p{L}\p{N},]\s*$)");
    // A block ending in "and then the" goes on, but one ending in "the end." does not, even if it
    // continues overleaf.
    const bool goesOn = block.goesOnOverleaf && wording.text().contains(unfinished);
    if (!utterances.isEmpty())
        utterances.last().ending = goesOn ? Utterance::Ending::Page : Utterance::Ending::Block;
    return utterances;
}

} // namespace

SpokenSection::SpokenSection(SectionText source, const LXBookSpeechFilterOptions& filter)
    : text(std::move(source))
{
    // Reads the member, as `source` has been moved from. If no block has words, the list stays
    // empty, and `findSection` goes on to another section.
    for (const TextBlock& block : text.blocks()) {
        if (!isLeftOut(block, filter))
            utterances += utterancesOf(Wording(text, block, filter), block);
    }
}
