/*
 * Works out where a caret, a selection or a link lies in the text of a PDF's pages, keeping no
 * state of its own: what it knows comes from the `PdfSource` it is given. Moves through text count
 * offsets in a `Transcript` of one page, while moves by line ask the page's places, and a
 * selection's move may go on to the page beside. Ranges are first put in reading order and then
 * given as character offsets. Links within the title travel as a `#page=` address, which is
 * written here, read back and then resolved to a place in the text.
 */
#include "praxion/view/pdf/PdfCaret.h"

using formats::CaretPlace;
using formats::Cfi;
using Reach = CaretMove::Reach;

namespace {

constexpr QLatin1String pagePrefix("#page=");
constexpr int mostLinks = 1000;

/// A page and, if there is one, a point on it.
QString addressOf(const PdfLink& link)
{
    // A link to page 3 at (72, 500) becomes `#page=3,72,500`; `linkTo` splits it at the commas in
    // the same order.
    return link.url.isEmpty()
               ? pagePrefix + QString("%1,%2,%3").arg(link.page).arg(link.target.x()).arg(link.target.y())
               : link.url.toString(QUrl::FullyEncoded);
}

} // namespace

// Asks the caret's own page and no other, so a line move never leaves the page here; `extendedBy`
// does that.
std::optional<CaretPlace> placeByLine(PdfSource& source, const CaretPlace& caret, Direction direction,
                                      bool toEdge)
{
    const auto places = source.places(caret.place.spineIndex());
    return toEdge ? places->edgeOfLine(caret, direction == Direction::Forward)
                  : places->besideInLine(caret, int(direction));
}

CaretPlace extendedBy(const CaretMove& key, const CaretPlace& start, const CaretPlace& end, PdfSource& source)
{
    const auto transcriptOf = [&](int page) {
        return Transcript(std::make_shared<const formats::SectionText>(source.paragraphs(page)));
    };
    // Where the move leads nowhere, the offset comes back unchanged. The check before the next
    // page relies on that.
    const auto step = [&](const CaretMove& move, int offset, const Transcript& text) {
        const auto byLine = move.isByLine() ? placeByLine(source, text.caretAt(offset), move.direction,
                                                          move.reach == Reach::LineEdge)
                                            : std::nullopt;
        return move.asSeen(offset, text, byLine).value_or(offset);
    };
    const int page = end.place.spineIndex();
    const CaretMove move = key.in(source.places(page)->writingAt(end));
    const Transcript text = transcriptOf(page);
    const int offset = text.offsetOf(end);
    int target = step(move, offset, text);
    // A selection that began in notes stays in them: with notes at 40 to 60, a target of 75
    // becomes 60. Offsets of two pages can't be compared, hence the test that both ends are on one
    // page.
    if (const auto notes = text.notesAt(text.offsetOf(start)); notes && start.place.spineIndex() == page)
        return text.caretAt(std::clamp(target, notes->start, notes->end));
    // Text selections skip notes. The step is taken again from beyond them, and may land in
    // others, so this repeats.
    while (const auto beyond = move.pastNotes(target, text))
        target = step(move.whenEntering(), *beyond, text);
    const int next = page + int(move.direction);
    // The next page is tried when the move got nowhere on this one. A move to the line's edge
    // stays, as does one at the title's first or last page.
    if (target != offset || move.reach == Reach::LineEdge || next < 0 || next >= source.pageSizes().size())
        return text.caretAt(target);
    const Transcript beyond = transcriptOf(next);
    // Going forward enters the page at its start, going back at its end.
    return beyond.caretAt(step(move.whenEntering(), move.isForward() ? 0 : beyond.size(), beyond));
}

bool isReadBefore(PdfSource& source, const CaretPlace& one, const CaretPlace& other)
{
    // The page decides first, then the depth in reading order. Equal carets are not before each
    // other, so a swap of the two can't repeat.
    const int page = one.place.spineIndex();
    if (page != other.place.spineIndex())
        return page < other.place.spineIndex();
    const auto places = source.places(page);
    return places->depthOf(one) < places->depthOf(other);
}

formats::CfiRange rangeBetween(PdfSource& source, CaretPlace one, CaretPlace other)
{
    if (isReadBefore(source, other, one))
        std::swap(one, other);
    const int page = one.place.spineIndex(), lastPage = other.place.spineIndex();
    const auto places = source.places(page), lastPlaces = source.places(lastPage);
    if (places->isInText(one) && lastPlaces->isInText(other)) {
        const CaretPlace start = places->pastNotes(one, 1), end = lastPlaces->pastNotes(other, -1);
        if (isReadBefore(source, start, end)) { // else only notes lie between them
            one = start;
            other = end;
        }
    }
    // Both are characters inside the range, while its end is exclusive, hence the `last + 1`
    // below.
    int first = places->characterAfter(one);
    int last = lastPlaces->characterBefore(other);
    // Carets with nothing between them give an empty range: with `first` at 12, `last` becomes 11
    // and the range 12 to 12.
    if (page == lastPage && !isReadBefore(source, one, other))
        last = first - 1;
    else if (page == lastPage && last < first) // the file has them in another order
        std::swap(first, last);
    return {Cfi::inPdf(page, first), Cfi::inPdf(lastPage, last + 1)};
}

QList<PageLink> linksInText(PdfSource& source, int page)
{
    const QList<PdfLink> links = source.links(page).mid(0, mostLinks);
    if (links.isEmpty())
        return {};
    const auto places = source.places(page);
    QList<PageLink> found;
    int lastEnd = 0;
    for (const PdfLink& link : links) {
        formats::TextExtent words = places->lettersIn(link.area);
        if (words.length() > 1 && places->text()[words.end - 1] == u'.')
            --words.end; // what is said after a sentence's end belongs to the next
        if (words.length() <= 0)
            continue;
        // An area joins the one before if the address is the same and nothing but white space lies
        // between. `lastEnd` is compared first, since `sliced` must not be given a negative
        // length.
        const QString address = addressOf(link);
        // One that goes on in the next line has an area in each.
        if (!found.isEmpty() && found.last().address == address && lastEnd <= words.start
            && places->text().sliced(lastEnd, words.start - lastEnd).trimmed().isEmpty())
            words.start = found.takeLast().range.start.offset();
        // After a join this replaces the entry taken out: 10 to 14 and 15 to 20, with a space at
        // 14, leave one link over 10 to 20.
        found.append({{Cfi::inPdf(page, words.start), Cfi::inPdf(page, words.end)}, address});
        lastEnd = words.end;
    }
    return found;
}

PdfLink linkTo(const QString& address)
{
    if (!address.startsWith(pagePrefix))
        return {.url = QUrl(address)};
    // Missing numbers read as 0, so `#page=4` gives a target of (0, 0), which `targetOf` takes as
    // none.
    const QStringList numbers = address.mid(pagePrefix.size()).split(u',');
    return {.page = numbers.value(0).toInt(),
            .target = {numbers.value(1).toDouble(), numbers.value(2).toDouble()}};
}

Cfi targetOf(PdfSource& source, const PdfLink& link)
{
    // A target of (72, 100) is looked up at (70, 98). Without a target, or with no line found, the
    // link leads to offset 0 of its page.
    constexpr QPointF slack(2, 2); // for a corner that was set on the line's own edge
    const int page = std::max(0, link.page);
    const auto line =
        link.target.isNull() ? std::nullopt : source.places(page)->targetAt(link.target - slack);
    return Cfi::inPdf(page, line.value_or(0));
}
