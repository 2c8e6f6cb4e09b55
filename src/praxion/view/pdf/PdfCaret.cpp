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

/// Measuring each character would take long, so the line's are taken to be equally wide.
int wordEdgeNear(const QString& text, const PdfSource::Line& line, const QRectF& box, double x, bool isStart)
{
    const double fraction = std::clamp((x - box.left()) / box.width(), 0.0, 1.0);
    const double guess = line.start + fraction * (line.end - line.start);
    int best = isStart ? line.start : line.end;
    for (int at = line.start + 1; at < line.end; ++at) {
        if (text[isStart ? at - 1 : at].isSpace() && std::abs(at - guess) < std::abs(best - guess))
            best = at;
    }
    return best;
}

} // namespace

QRectF caretBox(PdfSource& source, const Cfi& place)
{
    constexpr int reach = 4; // enough to pass blanks, and to take in a tall letter
    const int page = place.spineIndex();
    const QString text = source.text(page);
    const int at = std::min(place.offset(), int(text.size()));
    const bool followsWord = at > 0 && (at == text.size() || text[at].isSpace());
    const QList<QRectF> boxes =
        followsWord ? source.boxes(page, std::max(0, at - reach), at) : source.boxes(page, at, at + reach);
    if (boxes.isEmpty())
        return {};
    const QRectF box = followsWord ? boxes.last() : boxes.first();
    return {followsWord ? box.right() : box.left(), box.top(), 0, box.height()};
}

std::optional<Cfi> placeByLine(PdfSource& source, const Cfi& place, Direction direction, bool toEdge)
{
    const int page = place.spineIndex();
    const QList<PdfSource::Line> lines = source.lines(page);
    const auto line = std::ranges::lower_bound(lines, place.offset(), {}, &PdfSource::Line::end);
    if (line == lines.end())
        return std::nullopt;
    if (toEdge)
        return Cfi::inPdf(page, direction == Direction::Forward ? line->end : line->start);

    const qsizetype index = line - lines.begin() + int(direction);
    if (index < 0 || index >= lines.size())
        return std::nullopt;
    const int column = std::max(0, place.offset() - line->start);
    return Cfi::inPdf(page, std::min(lines[index].start + column, lines[index].end));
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
    const QString text = source.text(page);
    std::vector<std::pair<PdfSource::Line, QRectF>> lines;
    for (const PdfSource::Line& line : source.lines(page))
        lines.emplace_back(line, source.boxOf(page, line));

    QList<PageLink> found;
    for (const PdfLink& link : links) {
        const auto overlap = [&](const auto& each) {
            const QRectF common = each.second & link.area;
            return common.width() * common.height();
        };
        const auto best = std::ranges::max_element(lines, {}, overlap);
        if (best == lines.end() || overlap(*best) <= 0)
            continue;
        const auto& [line, box] = *best;
        const int start = wordEdgeNear(text, line, box, link.area.left(), true);
        int end = std::max(start + 1, wordEdgeNear(text, line, box, link.area.right(), false));
        if (end > start + 1 && text[end - 1] == u'.')
            --end; // what is said after a sentence's end belongs to the next
        found.append({{Cfi::inPdf(page, start), Cfi::inPdf(page, end)}, addressOf(link)});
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
    const auto line = link.target.isNull() ? std::nullopt : source.lineBelow(page, link.target - slack);
    return Cfi::inPdf(page, line.value_or(0));
}
