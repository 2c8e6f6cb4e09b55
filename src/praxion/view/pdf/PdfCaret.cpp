#include "praxion/view/pdf/PdfCaret.h"

using formats::Cfi;
using Reach = CaretMove::Reach;

namespace {

constexpr QLatin1String pagePrefix("#page=");
constexpr int mostLinks = 1000;

/// A page and, if there is one, a point on it.
QString addressOf(const PdfLink& link)
{
    return link.url.isEmpty()
               ? pagePrefix + QString("%1,%2,%3").arg(link.page).arg(link.target.x()).arg(link.target.y())
               : link.url.toString(QUrl::FullyEncoded);
}

} // namespace

std::optional<Cfi> placeByLine(PdfSource& source, const Cfi& place, Direction direction, bool toEdge)
{
    const int page = place.spineIndex();
    const auto places = source.places(page);
    const auto offset = toEdge ? places->edgeOfLine(place.offset(), direction == Direction::Forward)
                               : places->besideInLine(place.offset(), int(direction));
    return offset ? std::optional(Cfi::inPdf(page, *offset)) : std::nullopt;
}

Cfi extendedBy(const CaretMove& move, const Cfi& end, PdfSource& source, const PdfLayout& shown)
{
    const auto transcriptOf = [&](int page) {
        return Transcript(std::make_shared<const formats::SectionText>(source.paragraphs(page)));
    };
    const int page = end.spineIndex();
    const Transcript text = transcriptOf(page);
    const auto byLine = move.isByLine()
                            ? placeByLine(source, end, move.direction, move.reach == Reach::LineEdge)
                            : std::nullopt;
    const int offset = text.offsetOf(end);
    const int target = move.asSeen(offset, text, byLine).value_or(offset);
    const int next = page + int(move.direction);
    if (target != offset || move.reach == Reach::LineEdge || !shown.contains(next))
        return text.placeAt(target);
    const Transcript beyond = transcriptOf(next);
    return beyond.placeAt(move.into(beyond).value_or(0));
}

QList<PageLink> linksInText(PdfSource& source, int page)
{
    const QList<PdfLink> links = source.links(page).mid(0, mostLinks);
    if (links.isEmpty())
        return {};
    const auto places = source.places(page);
    QList<PageLink> found;
    for (const PdfLink& link : links) {
        formats::TextExtent words = places->lettersIn(link.area);
        if (words.length() > 1 && places->text()[words.end - 1] == u'.')
            --words.end; // what is said after a sentence's end belongs to the next
        if (words.length() > 0)
            found.append({{Cfi::inPdf(page, words.start), Cfi::inPdf(page, words.end)}, addressOf(link)});
    }
    return found;
}

PdfLink linkTo(const QString& address)
{
    if (!address.startsWith(pagePrefix))
        return {.url = QUrl(address)};
    const QStringList numbers = address.mid(pagePrefix.size()).split(u',');
    return {.page = numbers.value(0).toInt(),
            .target = {numbers.value(1).toDouble(), numbers.value(2).toDouble()}};
}

Cfi targetOf(PdfSource& source, const PdfLink& link)
{
    constexpr QPointF slack(2, 2); // for a corner that was set on the line's own edge
    const int page = std::max(0, link.page);
    const auto line =
        link.target.isNull() ? std::nullopt : source.places(page)->lineBelow(link.target - slack);
    return Cfi::inPdf(page, line.value_or(0));
}
