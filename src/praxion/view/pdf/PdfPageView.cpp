/*
 * Shows one page as a picture with its marks painted on top. Two jobs work in the background: one
 * renders the picture at the size now wanted, the other finds the boxes of the marks. Each goes
 * round again if the wish changed while it waited, so calls that come meanwhile start no second
 * job. Results are kept in members on the widget's side, and `update` has them painted. Boxes stay
 * in points until they are painted or hit, so a resize doesn't require placing them anew.
 */
#include "praxion/view/pdf/PdfPageView.h"

#include "praxion/LXBookSearchTermLocator.h"

#include <QPainter>

namespace {

/// Beyond this, a picture is enlarged rather than drawn larger: 64 MB a page.
constexpr double mostPixels = 16e6;
constexpr double longestSide = 16'000;

constexpr int noteIconSide = 14;
constexpr int caretWidth = 3;
constexpr double highlightOpacity = 0.8;
constexpr QColor selectionColor(0xb3, 0xd7, 0xff);
constexpr QColor searchOutline(0xc7, 0x77, 0x00);
/// As in page/SpokenMarks.ts.
constexpr QColor sentenceTint(0xe8, 0xe4, 0xff);
constexpr QColor wordTint(0xd0, 0xc8, 0xff);
constexpr QColor wordUnderline(0x4a, 0x38, 0xc2);
constexpr int underlineWidth = 2;

QList<QRectF> boxesOfTerms(const std::vector<formats::Passage>& passages, const PdfPlaces& places,
                           const QString& terms)
{
    QList<QRectF> boxes;
    for (const auto& [text, positions] : passages) {
        int at = 0;
        for (const auto& [before, term] : LXBookSearchTermLocator(terms).locateTermsInText(text)) {
            // `before` is what lies between the last match and this one: after a match that ended
            // at 7, a `before` of 5 letters starts the next at 12.
            const int start = at + int(before.size());
            at = start + int(term.size());
            if (at > start)
                boxes << places.boxesOf(positions.rangeOf(start, at));
        }
    }
    return boxes;
}

void paintNoteIcon(QPainter& painter, const QRectF& rect, const QColor& color)
{
    painter.setPen(color.darker(220));
    painter.setBrush(color);
    // Half a pixel inwards, so that the antialiased outline covers whole pixels instead of
    // blurring over two.
    painter.drawRoundedRect(rect.adjusted(0.5, 0.5, -0.5, -0.5), 2, 2);
    for (const double y : {rect.top() + 4.5, rect.top() + 7.5})
        painter.drawLine(QPointF(rect.left() + 4, y), QPointF(rect.right() - 4, y));
}

} // namespace

PdfPageView::PdfPageView(std::shared_ptr<PdfSource> source, int page, QWidget* parent)
    : QLabel(parent), m_source(std::move(source)), m_page(page)
{
    // The text comes from the document, and QLabel would otherwise take what looks like markup for
    // rich text.
    setTextFormat(Qt::PlainText);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    // Holds as long as `paintEvent` fills the whole widget, since Qt no longer clears it first.
    setAttribute(Qt::WA_OpaquePaintEvent);
}

PdfPageView::~PdfPageView()
{
    // Background work has its own share of the source and a token, never this view, so it may end
    // after the view is gone.
    m_gone.request_stop();
}

void PdfPageView::draw()
{
    // A job that is running compares the sizes itself after each picture, so this can be called on
    // every resize.
    if (!m_drawing.isRunning() && m_drawnPixels != wantedPixels())
        m_drawing = keepPictureCurrent();
}

Job<> PdfPageView::keepPictureCurrent()
{
    // The size is invalid until the first picture. Links and text don't depend on it, so later
    // jobs don't read them.
    const bool isFirst = !m_drawnPixels.isValid();
    while (m_drawnPixels != wantedPixels()) {
        // Noted before the wait, as the widget may be resized during it. If 800 by 1000 was asked
        // for and 1000 by 1250 is wanted by then, the loop draws again.
        const QSize pixels = wantedPixels();
        const auto [picture, links] = co_await inBackground([source = m_source, page = m_page, pixels,
                                                             isFirst, gone = m_gone.get_token()] {
            const QImage picture = source->render(page, pixels, gone);
            return std::pair(picture, isFirst && !picture.isNull() ? source->links(page) : QList<PdfLink>());
        });
        m_picture = picture;
        // Set for a failed picture too, or the loop would never end.
        m_drawnPixels = pixels;
        if (isFirst) {
            m_links = links;
            m_reading = readText();
        }
        update();
        callSoon(this, [this] { m_drawn.resolve(); }); // a listener may drop this view
    }
}

Job<> PdfPageView::readText()
{
    // `paintEvent` draws this message in place of the picture.
    if (m_picture.isNull()) {
        setText(tr("This page can’t be shown."));
        co_return;
    }
    // Not painted while there is a picture, but QLabel still reports it to assistive technology.
    setText(co_await inBackground([source = m_source, page = m_page, gone = m_gone.get_token()] {
        return gone.stop_requested() ? QString() : source->paragraphs(page).text();
    }));
}

/// On a display scaled to 125 %, a page may begin amid a pixel. Its picture is put on whole ones, or it would
/// be blurred.
QRectF PdfPageView::areaOfPicture(const QPainter& painter) const
{
    const QTransform toDisplay = painter.deviceTransform();
    const QRectF shown = toDisplay.mapRect(QRectF(rect()));
    const QRectF onPixels(shown.topLeft().toPoint(), m_picture.size());
    // A picture of the right size is moved, not scaled: if the page begins at 12.5 on the display,
    // it goes to 13. One of another size, as after a resize or beyond the limits, is stretched
    // over the widget.
    const bool isExact =
        std::abs(shown.width() - onPixels.width()) < 1 && std::abs(shown.height() - onPixels.height()) < 1;
    return isExact ? toDisplay.inverted().mapRect(onPixels) : QRectF(rect());
}

QSize PdfPageView::wantedPixels() const
{
    const QSizeF pixels = QSizeF(size()) * devicePixelRatio();
    // Both sides shrink by the factor, hence the root: 8000 by 8000 has four times the pixels
    // allowed and becomes 4000 by 4000. A narrow page may meet the other limit first: 100 by
    // 32,000 becomes 50 by 16,000.
    const double factor = std::min({1.0, std::sqrt(mostPixels / (pixels.width() * pixels.height())),
                                    longestSide / std::max(pixels.width(), pixels.height())});
    return (pixels * factor).toSize().expandedTo({1, 1});
}

void PdfPageView::setMarks(const PdfMarks& marks)
{
    m_marks = marks;
    m_marksAreStale = true;
    if (!m_placing.isRunning())
        m_placing = keepMarksCurrent();
}

Job<> PdfPageView::keepMarksCurrent()
{
    // The flag is cleared before the wait, so marks set during it cause another round. Cleared
    // afterwards, they would be lost.
    while (std::exchange(m_marksAreStale, false)) {
        m_placed = co_await inBackground(
            [source = m_source, page = m_page, marks = m_marks, gone = m_gone.get_token()] {
                return gone.stop_requested() ? PlacedMarks() : place(*source, page, marks);
            });
        update();
    }
}

PdfPageView::PlacedMarks PdfPageView::place(PdfSource& source, int page, const PdfMarks& marks)
{
    // A page without marks is drawn sooner if nobody asks for its text meanwhile.
    const auto boxesOf = [&](const formats::CfiRange& range) {
        const bool isHere = range.start.spineIndex() <= page && range.end.spineIndex() >= page;
        return isHere ? source.places(page)->boxesOf(range) : QList<QRectF>();
    };

    PlacedMarks placed;
    for (const DrawnHighlight& highlight : marks.highlights) {
        const QList<QRectF> boxes = boxesOf(highlight.range);
        if (boxes.isEmpty())
            continue;
        // A highlight that runs over several pages has its icon on the last of them. An empty row
        // stands for no icon.
        const bool hasIcon = highlight.hasNote && highlight.range.end.spineIndex() == page;
        placed.highlights.append(
            {highlight, boxes, hasIcon ? source.places(page)->lineAround(boxes.last().center()) : QRectF()});
    }
    if (!marks.searchTerms.isEmpty())
        placed.searchTerms = boxesOfTerms(source.passages(page), *source.places(page), marks.searchTerms);
    if (marks.spoken) {
        placed.spokenSentence = boxesOf(marks.spoken->sentence);
        placed.spokenWord = boxesOf(marks.spoken->word);
    }
    // The selection set directly comes before the caret's own.
    if (const auto selection = marks.selection ? marks.selection : marks.caret.selection)
        placed.selection = boxesOf(*selection);
    if (marks.caret.place && marks.caret.place->place.spineIndex() == page)
        placed.caret = source.places(page)->caretBox(*marks.caret.place);
    return placed;
}

std::optional<PdfPageView::HighlightHit> PdfPageView::highlightAt(QPoint point) const
{
    // The last one lies on top.
    for (auto each = m_placed.highlights.rbegin(); each != m_placed.highlights.rend(); ++each) {
        const auto& [highlight, boxes, lastRow] = *each;
        QRegion area;
        // The same bands as are painted, so a hit matches what is seen. The bounds returned don't
        // include the icon.
        for (const QRectF& box : boxes)
            area += bandOf(box);
        const bool onNoteIcon = noteIconOf(*each).value_or(QRect()).contains(point);
        if (onNoteIcon || area.contains(point))
            return HighlightHit{highlight.token, area.boundingRect(), onNoteIcon};
    }
    return std::nullopt;
}

std::optional<PdfLink> PdfPageView::linkAt(QPoint point) const
{
    // Areas are in points, so the pixel is converted. There are no links to hit until the first
    // picture has arrived.
    const auto found = std::ranges::find_if(
        m_links, [&](const PdfLink& link) { return link.area.contains(toPoints(point)); });
    return found == m_links.end() ? std::nullopt : std::optional(*found);
}

QPointF PdfPageView::toPoints(QPointF pixel) const
{
    // The width gives the factor for both directions: on a page of 600 points shown 900 pixels
    // wide, pixel 300 is point 200.
    return pixel * m_source->pageSizes().at(m_page).width() / width();
}

QRect PdfPageView::toPixels(const QRectF& points) const
{
    const double factor = width() / m_source->pageSizes().at(m_page).width();
    // Grows outwards to whole pixels, so no edge of the box is cut off.
    return QRectF(points.topLeft() * factor, points.size() * factor).toAlignedRect();
}

/// A box hugs its glyphs; a marker pen is a little broader.
QRect PdfPageView::bandOf(const QRectF& box) const
{
    return toPixels(box.adjusted(-0.5, -1.5, 0.5, 1.5));
}

/// Past the line's end, where it covers no letter.
std::optional<QRect> PdfPageView::noteIconOf(const PlacedHighlight& placed) const
{
    if (placed.lastRow.isNull() || !m_marks.showsNoteIcons)
        return std::nullopt;
    // `right()` is the band's last pixel, hence the 1. The icon is kept on the page: at a width of
    // 800, a row that ends at 795 has it at 786, over the row's end.
    const int left = std::min(bandOf(placed.lastRow).right() + 1, width() - noteIconSide);
    const int top = bandOf(placed.boxes.last()).center().y() - noteIconSide / 2;
    return QRect(left, top, noteIconSide, noteIconSide);
}

void PdfPageView::paintEvent(QPaintEvent*)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    if (m_picture.isNull()) {
        painter.fillRect(rect(), Qt::white);
        painter.setPen(Qt::black);
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, text());
    } else {
        // The picture may be moved by part of a pixel, and white must show where it doesn't reach.
        painter.fillRect(rect(), Qt::white);
        painter.drawImage(areaOfPicture(painter), m_picture);
        paintMarks(painter);
    }
    // `paintMarks` leaves antialiasing and a pen of its own behind, so the border sets what it
    // needs.
    painter.setRenderHint(QPainter::Antialiasing, false);
    painter.setPen(QColor(0, 0, 0, 40));
    painter.setBrush(Qt::NoBrush);
    // A one-pixel pen draws the right and bottom edges just outside the rectangle, where they
    // would be cut off.
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void PdfPageView::paintMarks(QPainter& painter) const
{
    // One region for each mark, so that lines that touch are not tinted twice.
    const auto tint = [&](const QList<QRectF>& boxes, const QColor& color) {
        QRegion area;
        for (const QRectF& box : boxes)
            area += bandOf(box);
        for (const QRect& part : area)
            painter.fillRect(part, color);
    };

    // Multiplying tints white paper and leaves black letters black, so marks can go over the
    // picture.
    painter.setCompositionMode(QPainter::CompositionMode_Multiply);
    painter.setOpacity(highlightOpacity);
    for (const auto& [highlight, boxes, lastRow] : m_placed.highlights)
        tint(boxes, highlight.lightColor);
    painter.setOpacity(1);
    tint(m_placed.searchTerms, m_marks.searchColor);
    tint(m_placed.spokenSentence, sentenceTint);
    tint(m_placed.spokenWord, wordTint);
    // `m_placed` lags behind `m_marks` until the job is done; this keeps a selection that was
    // dropped from being painted meanwhile.
    if (m_marks.selection || m_marks.caret.selection)
        tint(m_placed.selection, selectionColor);

    // Underline, caret and outlines must cover what is beneath, so multiplying ends here.
    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    for (const QRectF& box : m_placed.spokenWord)
        painter.fillRect(QRect(bandOf(box).bottomLeft(), QSize(bandOf(box).width(), underlineWidth)),
                         wordUnderline);
    if (!m_placed.caret.isNull()) {
        // The white outline keeps the black bar visible on dark parts of a page.
        painter.setPen(Qt::white);
        painter.setBrush(Qt::black);
        const QRect band = bandOf(m_placed.caret);
        const bool isLevel = band.width() > band.height(); // in a line that runs down the page
        QRect bar({}, isLevel ? QSize(band.width(), caretWidth) : QSize(caretWidth, band.height()));
        bar.moveCenter(band.center());
        painter.drawRect(bar);
        // Otherwise the boxes of the search terms would be filled with black.
        painter.setBrush(Qt::NoBrush);
    }
    painter.setPen(searchOutline);
    for (const QRectF& box : m_placed.searchTerms)
        painter.drawRect(bandOf(box));
    // For the icons' round corners. They come last, so no tint or outline lies over them.
    painter.setRenderHint(QPainter::Antialiasing);
    for (const PlacedHighlight& placed : m_placed.highlights) {
        if (const auto icon = noteIconOf(placed))
            paintNoteIcon(painter, *icon, placed.highlight.lightColor);
    }
}
