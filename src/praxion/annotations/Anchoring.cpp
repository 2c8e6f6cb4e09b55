/*
 * Finds places and passages of a title again after the title has changed. `lookAround` records up
 * to 40 letters on either side of each anchor, and `findAnchors` uses them, the selected words
 * and, if there is one, the former edition to set new ranges. Titles are reduced to their letters
 * in two readings, which differ in the extras they take in; the second is tried for what the first
 * did not find. `KnownByWords` searches by an anchor's own letters, while `InFormerTitle` matches
 * the whole former text with the updated one and follows each anchor through that.
 */
#include "praxion/annotations/Anchoring.h"

#include "formats/Publication.h"
#include "platform/JobFrame.h"
#include "praxion/annotations/FileOrder.h"
#include "praxion/annotations/LetterMatch.h"
#include "praxion/annotations/SelectedWords.h"
#include "praxion/annotations/TitleLetters.h"

#include <QCoreApplication>
#include <QRegularExpression>

#include <array>
#include <future>
#include <map>
#include <set>

using formats::Cfi;
using formats::CfiRange;
using formats::Publication;

namespace {

using Stretch = TitleLetters::Stretch;

/// Of what is before a place and after it, and of a passage, unless it is longer.
constexpr int lettersKept = 40;

/// With this many letters, a passage is unlikely to stand anywhere else by chance.
constexpr int distinctiveLength = 32;

// Parts the three fields of `Anchor::around`: `around` joins them with it, and `KnownByWords`
// splits them at it.
constexpr QChar bar = u'|';

using Texts = std::vector<std::shared_ptr<const formats::SectionText>>;

// Reads the sections from `first` up to, but not including, `last`, and looks before each whether
// it should stop.
Texts readTexts(const Publication& title, int first, int last, const std::stop_token& stop)
{
    Texts texts;
    for (int section = first; section < last; ++section) {
        throwIfStopped(stop);
        texts.push_back(std::make_shared<formats::SectionText>(title.readTextForAnchoring(section)));
    }
    return texts;
}

/// Both ways to read a title.
struct TitleReading
{
    /// The sections that the places lie in, and their neighbours.
    TitleReading(const Publication& title, const QList<Anchor>& places)
    {
        // A set reads a section once, however many places share it, and in ascending order. A
        // range from section 2 to section 5 asks for 1 to 6. Neighbours are needed because the
        // letters around a place may lie across a section's edge.
        std::set<int> sections;
        for (const Anchor& anchor : places) {
            for (const int shift : {-1, 0, 1})
                sections.insert(
                    {anchor.range.start.spineIndex() + shift, anchor.range.end.spineIndex() + shift});
        }
        for (const int section : sections) {
            if (section >= 0 && section < title.sectionCount())
                append(readTexts(title, section, section + 1, {}));
        }
    }

    TitleReading(const Publication& title, const std::stop_token& stop)
    {
        // By two threads, which take turns with a PDF's decoder.
        const int half = title.sectionCount() / 2;
        // Of 7 sections, this thread reads 0 to 2 and the other 3 to 6. The halves are appended in
        // that order, so that letters are counted as they follow each other in the title. Should
        // this thread throw, the future's destructor waits for the other one, which still refers
        // to `title`.
        auto rest =
            std::async(std::launch::async, readTexts, std::cref(title), half, title.sectionCount(), stop);
        append(readTexts(title, 0, half, stop));
        append(rest.get());
    }

    TitleLetters usual{TitleLetters::Extras::Notes};
    TitleLetters other{TitleLetters::Extras::Asides};

private:
    void append(const Texts& texts)
    {
        for (const auto& text : texts) {
            usual.append(text);
            other.append(text);
        }
    }
};

/// Whether `shown` reads as `letters`, whatever its formulas stand for there.
bool readsAs(QStringView shown, QStringView letters)
{
    // Each formula may stand for any letters, or none. With F for the formula mark, "abFcd" reads
    // as "abxycd": "ab" is found at 0, "cd" at 4. The search goes on behind each piece, so that
    // pieces keep their order and don't overlap.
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
    // The search alone would allow other letters before the first piece and after the last:
    // "abFcd" must not read as "abxcdz".
    return letters.startsWith(pieces.first()) && letters.endsWith(pieces.last());
}

QString around(const TitleLetters& title, const CfiRange& range)
{
    // For a stretch from 100 to 130, this joins the letters 60 to 100, the passage itself and 130
    // to 170. For one from 10 to 60, only 10 letters come before it, and the middle field stays
    // empty, as 50 letters are more than are kept.
    const Stretch stretch = title.stretchOf(range);
    const Stretch before{std::max(stretch.start - lettersKept, 0), stretch.start};
    const Stretch after{stretch.end, stretch.end + lettersKept};
    const QStringView own = stretch.length() <= lettersKept ? title.at(stretch) : QStringView();
    return QStringList{title.at(before).toString(), own.toString(), title.at(after).toString()}.join(bar);
}

/// A selection has the numbers of a list's items, which are no part of the title's text unless they are
/// written there.
QString lettersSelected(const TitleLetters& title, const QString& words)
{
    // Matches at the start of every line, and more than once there: "1. a. " goes as a whole, as
    // do "1. " and "2. " in a list of two lines.
    static const QRegularExpression number(R"(^((\d+|[a-z]|[ivxlcdm]+)\. )+)",
                                           QRegularExpression::MultilineOption
                                               | QRegularExpression::CaseInsensitiveOption);
    const QString letters = TitleLetters::of(words);
    const bool isList = words.contains(u'\n') && words.contains(number);
    // The numbers are removed only from a text of several lines, and only if the title doesn't
    // contain the letters with them.
    return isList && !title.all().contains(letters) ? TitleLetters::of(QString(words).remove(number))
                                                    : letters;
}

/// Whether `range` still says what was selected, as far as that can be told without the former edition.
bool hasWords(const TitleReading& title, const CfiRange& range, const QString& words)
{
    return std::ranges::any_of(std::array{&title.usual, &title.other}, [&](const TitleLetters* letters) {
        return readsAs(letters->at(letters->stretchOf(range)), lettersSelected(*letters, words));
    });
}

/// Finds what is known by its words and by what is around them.
class KnownByWords
{
public:
    KnownByWords(const TitleLetters& title, const Anchor& anchor)
        : m_title(title), m_anchor(anchor), m_before(anchor.around.section(bar, 0, 0)),
          m_words(anchor.around.section(bar, 1, 1)), m_after(anchor.around.section(bar, 2, 2))
    {
        // The middle field is empty for a passage longer than 40 letters, or if nothing was
        // recorded around it. The selected words then take its place.
        if (m_words.isEmpty())
            m_words = lettersSelected(title, anchor.words);
        m_letters = m_before + m_words + m_after;
        // Where the words lie within all the letters. With 40 letters before them and 12 of their
        // own, that is 40 to 52.
        m_ownStretch = {int(m_before.size()), int(m_before.size() + m_words.size())};
    }

    std::optional<CfiRange> atItsPlace() const
    {
        if (!m_title.has(m_anchor.range))
            return std::nullopt;
        const Stretch place = m_title.stretchOf(m_anchor.range);
        // The letters before must end right where the passage starts, and those after must begin
        // right at its end. An empty field agrees with anything, as at the start of a title.
        const bool isHere = readsAs(m_title.at(place), m_words)
                            && m_title.at({0, place.start}).endsWith(m_before)
                            && m_title.at({place.end, int(m_title.all().size())}).startsWith(m_after);
        return isHere ? std::optional(m_anchor.range) : std::nullopt;
    }

    /// `moves` says how far others have moved, by where they were. It tells apart what the title says more
    /// than once. Only the last search relies on it.
    std::optional<CfiRange> anywhere(const LetterIndex& index, std::map<int, int>& moves, bool isLast) const
    {
        // A mere place has no words, and is known by its surroundings alone. A passage without
        // words cannot be told from them, so it is given up.
        const bool isPlace = m_anchor.range.start == m_anchor.range.end;
        if (m_letters.isEmpty() || (m_words.isEmpty() && !isPlace))
            return std::nullopt;
        const std::vector<Stretch> places = placesIn(index);
        // One candidate is enough. Among several, a choice is made only in the last search, and
        // only with at least 32 letters to go by.
        if (places.empty() || (places.size() > 1 && !(isLast && m_letters.size() >= distinctiveLength)))
            return std::nullopt;
        const int former = m_title.indexOf(m_anchor.range.start);
        // Say that the anchor was at 1000, and others moved by 50 at 900 and by 80 at 2000. The
        // nearer one is 900, so 1050 is expected, and of candidates at 400 and 1060 the second is
        // taken. Its move of 60 then helps the anchors that follow.
        const int expected = former + nearestTo(former, moves);
        const Stretch place = *std::ranges::min_element(
            places, {}, [&](const Stretch& each) { return std::abs(each.start - expected); });
        moves.emplace(former, place.start - former);
        return rangeOf(place);
    }

private:
    static int nearestTo(int place, const std::map<int, int>& moves)
    {
        // Takes the move recorded closest to `place`, the earlier one if two are equally far, and
        // 0 if there are none yet.
        const auto next = moves.lower_bound(place);
        if (next == moves.begin())
            return next == moves.end() ? 0 : next->second;
        const auto before = std::prev(next);
        return next != moves.end() && next->first - place < place - before->first ? next->second
                                                                                  : before->second;
    }

    CfiRange rangeOf(Stretch found) const
    {
        // An empty stretch has no letters to make a range from, so it becomes a range that starts
        // and ends at one place.
        if (found.length() > 0)
            return m_title.rangeOf(found, m_anchor.words);
        const Cfi place = m_title.placeOf(found.start);
        return {place, place};
    }

    /// Each that is as good as any other.
    std::vector<Stretch> placesIn(const LetterIndex& index) const
    {
        std::vector<Stretch> places;
        const auto add = [&](const Stretch& place) {
            // Several matches may lead to the same stretch. Counted twice, it would look ambiguous
            // to `anywhere`, which turns down more than one candidate.
            if (!std::ranges::count(places, place))
                places.push_back(place);
        };
        for (const LetterMatch& match : LetterMatch::ofFragment({m_letters, {}}, index)) {
            if (m_words.isEmpty()) {
                const int letter = match.letter(m_ownStretch.start).value();
                add({letter, letter});
            } else if (const auto found = match.passage(m_ownStretch)) {
                add(*found);
            }
        }
        // The exact search below is only for when matching gave nothing.
        if (!places.empty())
            return places;

        // A few words may be all that is known.
        for (qsizetype at = m_title.all().indexOf(m_letters); at >= 0;
             at = m_title.all().indexOf(m_letters, at + 1)) {
            const Stretch found{int(at) + m_ownStretch.start, int(at) + m_ownStretch.end};
            // Fewer than 32 letters may also turn up inside other words, so these have to pass
            // `isWholeWords`.
            if (m_letters.size() >= distinctiveLength || m_title.isWholeWords(found))
                places.push_back(found);
        }
        return places;
    }

    const TitleLetters& m_title;
    const Anchor& m_anchor;
    const QString m_before;
    QString m_words;
    const QString m_after;
    QString m_letters;
    Stretch m_ownStretch;
};

/// Finds what stood in a title that is still there.
class InFormerTitle
{
public:
    // Matches the two texts once, for all anchors. The letters are held by reference and must
    // outlive this.
    InFormerTitle(const TitleLetters& former, const TitleLetters& updated, const LetterIndex& index)
        : m_former(former), m_updated(updated), m_match(former.text(), index)
    {}

    std::optional<CfiRange> follow(const Anchor& anchor) const
    {
        // A place, a range without letters and a passage are followed differently: by the nearest
        // letter, by the letter before it, and by the stretch that its letters match.
        if (anchor.range.start == anchor.range.end)
            return placeOf(anchor.range.start);
        const Stretch stretch = m_former.stretchOf(anchor.range);
        if (stretch.length() <= 0)
            return signAt(stretch.start, anchor.range);
        const auto found = m_match.passage(stretch);
        return found ? std::optional(m_updated.rangeOf(*found, anchor.words)) : std::nullopt;
    }

    /// Or else the nearest that is left.
    std::optional<CfiRange> placeOf(const Cfi& place) const
    {
        if (m_former.all().isEmpty())
            return std::nullopt;
        // A place behind the last letter has none of its own to follow, so the last one stands in:
        // with 500 letters, 500 becomes 499.
        const int next = std::min(m_former.indexOf(place), int(m_former.all().size()) - 1);
        const auto found = m_match.letter(next);
        if (!found)
            return std::nullopt;
        const Cfi there = m_updated.placeOf(*found);
        // A page without text stays as far from the next one that has some.
        const int shift = there.spineIndex() - m_former.placeOf(next).spineIndex();
        // Say that the place is on page 7, which has no text, and the next letter has gone from
        // page 9 to page 12. The shift is 3, so the place goes to page 10 and keeps its steps and
        // offset. A place on page 9 itself goes to where the letter is now.
        const bool isOnItsPage = place.spineIndex() + shift == there.spineIndex();
        const Cfi moved =
            isOnItsPage ? there : Cfi(std::max(place.spineIndex() + shift, 0), place.steps(), place.offset());
        return CfiRange{moved, moved};
    }

private:
    /// It has no letters of its own.
    std::optional<CfiRange> signAt(int next, const CfiRange& range) const
    {
        // At the very start there is no letter before it, and the first one is used instead.
        const int before = std::max(next - 1, 0);
        const auto found = m_match.letter(before);
        return found ? m_updated.besideLetter(*found, m_former, before, range) : std::nullopt;
    }

    const TitleLetters& m_former;
    const TitleLetters& m_updated;
    const LetterMatch m_match;
};

} // namespace

void throwIfStopped(const std::stop_token& stop)
{
    // Closing the application counts as a stop as well, so that a long reading ends with it.
    if (stop.stop_requested() || QCoreApplication::closingDown())
        throw Cancelled();
}

QList<Anchor> lookAround(QList<Anchor> anchors, const Publication& title)
{
    for (Anchor& anchor : anchors) {
        // Has to come before the reading, which chooses its sections by these ranges.
        if (anchor.isInFileOrder)
            anchor = inReadingOrder(anchor, title);
    }
    const TitleReading reading(title, anchors);
    for (Anchor& anchor : anchors)
        anchor.around = around(reading.usual, anchor.range);
    return anchors;
}

QList<Anchor> findAnchors(QList<Anchor> anchors, const Publication& updated, const Publication* former,
                          std::stop_token stop)
{
    // `anchors` stays the input of every search from here on, while `found` collects the results
    // in the same order.
    for (Anchor& anchor : anchors) {
        if (anchor.isInFileOrder && former)
            anchor = inReadingOrder(anchor, *former);
    }
    QList<Anchor> found = anchors;
    for (Anchor& anchor : found) {
        const bool isUnmoved = anchor.isInFileOrder && isWhereItWasMade(anchor, updated);
        if (isUnmoved)
            anchor = inReadingOrder(anchor, updated);
        // Everything counts as gone until a search finds it, except what is shown to be where it
        // was made. An anchor that is still gone at the end is returned that way.
        anchor.isGone = !isUnmoved;
    }
    std::optional<TitleReading> old;
    const auto wordsAt = [&](const CfiRange& range, const Anchor& kept, const TitleReading& title) {
        // An anchor that was not gone from the former edition can be compared with its text there.
        // For others, or while `old` is still empty, the selected words must do.
        const bool isUnchanged = old && !kept.isGone
                                     ? old->usual.textIn(kept.range) == title.usual.textIn(range)
                                     : hasWords(title, range, kept.words);
        // The words are kept as they were unless the text has changed. They are then taken anew
        // from the range, or still kept if that gives none.
        const QString words =
            isUnchanged || kept.words.isEmpty() ? QString() : wordsSelectedBy(range, updated, kept.words);
        return words.isEmpty() ? kept.words : words;
    };
    const auto search = [&](const TitleReading& title, const auto& find) {
        for (qsizetype index = 0; index < anchors.size(); ++index) {
            // Leaves alone what an earlier search has found, so the surer ways of searching must
            // come first.
            if (!found[index].isGone)
                continue;
            if (const std::optional<CfiRange> range = find(anchors[index]))
                found[index] = {*range, wordsAt(*range, anchors[index], title), around(title.usual, *range)};
        }
        return std::ranges::none_of(found, &Anchor::isGone);
    };

    if (!former) {
        // Mostly nothing has changed there, and the rest of the title need not be read.
        const TitleReading title(updated, anchors);
        // Checks each anchor at its recorded place only, in both readings. If one is missing, the
        // whole title is read below.
        for (const TitleLetters* letters : {&title.usual, &title.other}) {
            if (search(title, [&](const Anchor& each) { return KnownByWords(*letters, each).atItsPlace(); }))
                return found;
        }
    }

    // Side by side, since a PDF's text takes seconds.
    std::future<TitleReading> reading;
    // If reading the updated title throws, the future's destructor waits for this thread, which
    // refers to `former` and `stop`. An error in the thread itself comes out of `get`.
    if (former)
        reading = std::async(std::launch::async, [&] { return TitleReading(*former, stop); });
    const TitleReading title(updated, stop);
    if (former)
        old.emplace(reading.get());
    for (const auto letters : {&TitleReading::usual, &TitleReading::other}) {
        const TitleLetters& here = title.*letters;
        const LetterIndex index(here.text());
        // Begun anew for each reading, since the positions count the letters of that reading.
        std::map<int, int> moves;
        const auto findByWords = [&](const Anchor& each, bool isLast) {
            return KnownByWords(here, each).anywhere(index, moves, isLast);
        };
        if (old) {
            const InFormerTitle before((*old).*letters, here, index);
            const bool areAllFound = search(title, [&](const Anchor& each) {
                // An anchor already gone from the former edition has no text there to follow, so
                // only its words can bring it back.
                return each.isGone ? findByWords(each, false) : before.follow(each);
            });
            for (qsizetype each = 0; each < anchors.size(); ++each) {
                // What remains gone still gets a place, the nearest that is left, or keeps its
                // range if there is none. It stays marked as gone, so the other reading may yet
                // find it.
                if (found[each].isGone)
                    found[each].range = before.placeOf(anchors[each].range.start).value_or(found[each].range);
            }
            // Without a former edition, the first search takes only what is found in a single
            // spot, and fills `moves`. The second can then choose between repeated passages by how
            // far their neighbours have moved.
            if (areAllFound)
                break;
        } else if (search(title, [&](const Anchor& each) { return findByWords(each, false); })
                   || search(title, [&](const Anchor& each) { return findByWords(each, true); })) {
            break;
        }
    }
    return found;
}
