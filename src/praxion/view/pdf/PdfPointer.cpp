/*
 * Turns mouse and key events on a canvas of PDF pages into a text selection, clicks and taps.
 * Gestures that select are put as a choice: a function that finds the two ends of a selection, the
 * first fixed and the second moving. choose() keeps only the latest one, and followChoice() looks
 * it up in the background, sets `selection` and reports it once the gesture is over. A later
 * gesture wraps the choice before it, so `m_choice` has to stay usable after a lookup. Lookups
 * capture copies and the shared source, while widgets and members are touched outside of them.
 */
#include "praxion/view/pdf/PdfPointer.h"

#include "formats/text/WordBreaks.h"
#include "platform/JobPart.h"
#include "praxion/view/pdf/PdfCanvas.h"
#include "praxion/view/pdf/PdfCaret.h"

#include <QApplication>
#include <QMouseEvent>
#include <QScrollBar>

#include <ranges>

using formats::CaretPlace;
using formats::Cfi;
using formats::CfiRange;
using formats::TextSpan;

namespace {

// With the pointer held past the edge, a drag scrolls at most about 20 times a second.
constexpr auto scrollInterval = 50ms;
/// As in page/input.ts: until then, nobody is to act on what the keys have yet to finish selecting.
constexpr auto keysRest = 250ms;

struct Excerpt
{
    QString text;
    // Each box is in points of its own page, so it needs the page's number until describe() turns
    // it into pixels.
    QList<std::pair<int, QRectF>> boxes;
};

Excerpt excerptOf(PdfSource& source, const CfiRange& range)
{
    Excerpt excerpt{.text = source.textIn(range)};
    // Both ends count: a range from page 3 to page 5 asks pages 3, 4 and 5, each for its own share
    // of the whole range.
    for (int page = range.start.spineIndex(); page <= range.end.spineIndex(); ++page) {
        for (const QRectF& box : source.places(page)->boxesOf(range))
            excerpt.boxes.append({page, box});
    }
    return excerpt;
}

using Ends = std::pair<CaretPlace, CaretPlace>;

// Always gives a place: on a page without text it is the page itself, so that a drag can still end
// there.
CaretPlace placeAt(PdfSource& source, int page, QPointF point)
{
    return source.places(page)->gapAt(point).value_or(Cfi::inPdf(page));
}

/// The part that `page` has of a word that is broken over its end, or over that of the page before.
std::optional<Ends> brokenPartOn(int page, TextSpan::Kind part, PdfSource& source)
{
    const formats::SectionText text = source.paragraphs(page);
    const auto span = std::ranges::find(text.spans(), part, &TextSpan::kind);
    return span == text.spans().end()
               ? std::nullopt
               : std::optional(Ends{text.caretAt(span->start), text.caretAt(span->end)});
}

/// With all of a word that is broken over the page's end.
Ends endsOf(const formats::SectionText& text, const formats::TextExtent& extent, PdfSource& source)
{
    using Kind = TextSpan::Kind;
    Ends ends{text.caretAt(extent.start), text.caretAt(extent.end)};
    // Say a word starts at the foot of page 4 and ends on page 5. Picked on page 5, its extent
    // starts in a BrokenEnd span, so the first end moves back to the BrokenStart span of page 4.
    if (text.spanAt(extent.start, Kind::BrokenEnd)) {
        if (const auto start = brokenPartOn(text.spineIndex() - 1, Kind::BrokenStart, source))
            ends.first = start->first;
    }
    // `extent.end` is behind the last character, hence the -1. Picked on page 4, the same word
    // gets its second end from page 5.
    if (text.spanAt(extent.end - 1, Kind::BrokenStart)) {
        if (const auto rest = brokenPartOn(text.spineIndex() + 1, Kind::BrokenEnd, source))
            ends.second = rest->second;
    }
    return ends;
}

std::optional<Ends> allOf(int page, PdfSource& source)
{
    const formats::SectionText text = source.paragraphs(page);
    const auto isRead = [](const formats::TextBlock& block) {
        return block.role != formats::TextBlock::Role::Running;
    };
    const auto& blocks = text.blocks();
    const auto first = std::ranges::find_if(blocks, isRead);
    const auto last = std::ranges::find_if(blocks.rbegin(), blocks.rend(), isRead);
    // Has to come before `last` is used: if no block is read, `last` is `rend()` and must not be
    // dereferenced.
    if (first == blocks.end())
        return std::nullopt;
    Ends ends = endsOf(text, {first->start, last->end}, source);
    for (const formats::TextBlock& block : blocks | std::views::filter(isRead)) {
        const CaretPlace end = text.caretAt(block.end);
        if (isReadBefore(source, ends.second, end)) // a footnote is marked after all the text
            ends.second = end;
    }
    return ends;
}

// Pages without text to read are skipped. If page 6 has only a picture and page 7 has text, the
// result is that of page 7; if both have text, it runs from the start of 6 to the end of 7.
std::optional<Ends> allOfSpread(std::pair<int, int> pages, PdfSource& source)
{
    std::optional<Ends> all;
    for (int page = pages.first; page <= pages.second; ++page) {
        if (const auto ends = allOf(page, source))
            all = Ends{all ? all->first : ends->first, ends->second};
    }
    return all;
}

/// The nearest text may be across the page.
bool isBeside(QPointF point, const QRectF& box)
{
    // The reach grows with the size of the type: around a box 12 points high, a point up to 12
    // points away still counts.
    const double reach = box.height();
    return box.adjusted(-reach, -reach, reach, reach).contains(point);
}

std::optional<Ends> wordAt(int page, QPointF point, PdfSource& source)
{
    const auto places = source.places(page);
    const auto gap = places->gapAt(point);
    if (!gap)
        return std::nullopt;
    const formats::SectionText text = source.paragraphs(page);
    const QString& characters = text.text();
    const int at = text.offsetOf(*gap);
    const auto segments = formats::wordSegmentsOf(characters);
    // The first segment that ends after `at`, which relies on the segments being in order. With
    // "Hello" as 0 to 5 and a space as 5 to 6, a gap at 5 finds the space. That is no word, so the
    // search is repeated from 4 and finds "Hello". At the very end of the text no segment is left,
    // and the check for that also keeps `characters.at(at)` within bounds.
    auto word = std::ranges::upper_bound(segments, at, {}, &formats::TextExtent::end);
    if (at > 0 && (word == segments.end() || !(word->isWord || characters.at(at).isLetterOrNumber())))
        word = std::ranges::upper_bound(segments, at - 1, {}, &formats::TextExtent::end);
    if (word == segments.end())
        return std::nullopt;
    // Only the part on this page is measured against the pointer; endsOf() adds the rest of a
    // broken word afterwards.
    const QList<QRectF> boxes = places->boxesOf(text.rangeOf(*word));
    const bool isNear = std::ranges::any_of(boxes, std::bind_front(isBeside, point));
    return isNear ? std::optional(endsOf(text, *word, source)) : std::nullopt;
}

std::optional<Ends> paragraphAt(int page, QPointF point, PdfSource& source)
{
    const auto places = source.places(page);
    const auto gap = places->gapAt(point);
    const formats::SectionText text = source.paragraphs(page);
    if (!gap || text.blocks().empty())
        return std::nullopt;
    // Outside a formula both ends are the caret itself and one block is taken. A formula read as
    // several lines may span blocks, so the start comes from its first and the end from its last.
    // Unlike wordAt(), this does not ask how near the pointer is.
    const auto [start, end] = places->allOfFormula(*gap);
    return endsOf(text, {text.blockAt(text.offsetOf(start))->start, text.blockAt(text.offsetOf(end))->end},
                  source);
}

} // namespace

PdfPointer::PdfPointer(std::shared_ptr<PdfSource> source, PdfCanvas* canvas, Renderer* renderer)
    : QObject(renderer), m_source(std::move(source)), m_canvas(canvas), m_renderer(renderer)
{
    canvas->installEventFilter(this);
    canvas->viewport()->installEventFilter(this);
}

// The running jobs are cancelled first, or a late lookup could set the selection again.
// `m_awaitingThirdClick` has to be left alone, since press() asks for it after calling this, and
// so is `m_copying`, so that a copy under way is finished.
void PdfPointer::clearSelection()
{
    m_selecting.cancel();
    m_beginning.cancel();
    m_tapping.cancel();
    m_keysRest.stop();
    m_choice = nullptr;
    m_isChoiceNew = false;
    m_dragStart.reset();
    m_dragUnit = nullptr;
    m_dragScroll.stop();
    m_isDragging = false;
    if (selection.value())
        selection.set(std::nullopt);
    // Only a selection that was reported is taken back. The flag is down before the signal goes
    // out, so a listener that calls this again causes no second one.
    if (std::exchange(m_isReported, false))
        emit m_renderer->selectionChanged(std::nullopt);
}

bool PdfPointer::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::KeyPress) {
        const auto* key = static_cast<QKeyEvent*>(event);
        if (!key->matches(QKeySequence::SelectAll))
            return takeKey(*key);
        // The spread is bound now, so the choice keeps to these pages even if the view moves on
        // before it is looked up.
        clearSelection();
        choose(std::bind_front(allOfSpread, m_canvas->spread()), false);
        return true;
    }
    const auto* mouse = dynamic_cast<QMouseEvent*>(event);
    // A move has no button of its own, so it is exempt from the test for the left one. Presses of
    // other buttons go on to the canvas.
    if (!mouse || watched == m_canvas
        || (mouse->type() != QEvent::MouseMove && mouse->button() != Qt::LeftButton))
        return false;

    if (mouse->type() == QEvent::MouseButtonPress) {
        press(*mouse);
    } else if (mouse->type() == QEvent::MouseMove) {
        move(*mouse);
    } else if (mouse->type() == QEvent::MouseButtonRelease) {
        release(mouse->pos());
    } else if (const auto at = pagePointAt(mouse->pos());
               at && mouse->type() == QEvent::MouseButtonDblClick) {
        clearSelection();
        chooseUnit(wordAt, *at);
        // The timer does nothing when it runs out; press() only asks whether it is still active.
        m_awaitingThirdClick.start(std::chrono::milliseconds(QApplication::doubleClickInterval()), [] {});
    }
    return true;
}

void PdfPointer::press(const QMouseEvent& event)
{
    const QPoint position = event.pos();
    const auto at = pagePointAt(position);
    // The selection is kept and only its second end moves. No drag begins, so the release that
    // follows finds no `m_dragStart` and does nothing more.
    if (event.modifiers() & Qt::ShiftModifier && m_choice && at)
        return extend([=](PdfSource& source, const Ends&) { return placeAt(source, at->page, at->point); },
                      true);
    clearSelection();
    // Has to be worked out before the timer is stopped and `m_pressPosition` overwritten. A double
    // click does not go through press(), so the distance is measured from the first of the three
    // clicks.
    const bool isThird =
        m_awaitingThirdClick.isActive()
        && (position - m_pressPosition).manhattanLength() < QApplication::startDragDistance();
    m_awaitingThirdClick.stop();
    m_pressPosition = position;
    if (isThird && at) {
        chooseUnit(paragraphAt, *at);
    } else if (at) {
        m_dragStart = at;
        m_beginning = beginDrag();
    }
}

void PdfPointer::move(const QMouseEvent& event)
{
    const QPoint position = event.pos();
    if (!m_dragStart || !(event.buttons() & Qt::LeftButton)) {
        showCursor(position);
        return;
    }
    // Once it is a drag it stays one, even if the pointer returns to where it started. With a
    // start distance of 10, it takes 5 pixels, across and down added up.
    m_isDragging |= (position - m_pressPosition).manhattanLength() >= QApplication::startDragDistance() / 2;
    if (m_isDragging)
        dragTo(position);
}

/// Past the page's edge, it scrolls on by itself for as long as there is more.
void PdfPointer::dragTo(QPoint position)
{
    // The further out the pointer, the faster it scrolls: in a viewport 600 high, a pointer at 630
    // is taken as 600 and moves the bar by 30, one at -20 is taken as 0 and moves it by -20. The
    // end is looked up after scrolling, to match what is then at the edge.
    const int inside = std::clamp(position.y(), 0, m_canvas->viewport()->height());
    const int before = m_canvas->offset().y();
    m_canvas->verticalScrollBar()->setValue(before + position.y() - inside);
    if (const auto end = pagePointAt({position.x(), inside}))
        choose(upTo(*end), true);
    m_dragScroll.stop();
    // At either end of the document the offset no longer changes, and the repetition stops.
    if (m_canvas->offset().y() != before)
        m_dragScroll.start(scrollInterval, [this, position] { dragTo(position); });
}

void PdfPointer::release(QPoint position)
{
    m_dragScroll.stop();
    if (!std::exchange(m_dragStart, std::nullopt))
        return;
    // followChoice() does not report while `m_dragStart` is set. It is empty by now, so choosing
    // the same again is what gets the finished selection reported.
    const bool isUnit = std::exchange(m_dragUnit, nullptr), hasDragged = std::exchange(m_isDragging, false);
    if (!isUnit && !hasDragged)
        click(position);
    else if (m_choice)
        choose(m_choice, true);
}

// Also sets the start of a drag, so that moving on with the button held extends the selection by
// whole units, as upTo() does with `m_dragUnit`.
void PdfPointer::chooseUnit(UnitAt* unit, PagePoint at)
{
    m_dragStart = at;
    m_dragUnit = unit;
    choose(std::bind_front(unit, at.page, at.point), true);
}

void PdfPointer::click(QPoint position)
{
    // A link goes before a highlight that lies over it, except where the highlight's note icon was
    // hit.
    const PdfPageView* page = m_canvas->viewOf(m_canvas->pageNearest(position));
    const auto hit = page ? page->highlightAt(position - page->pos()) : std::nullopt;
    const auto link = page ? page->linkAt(position - page->pos()) : std::nullopt;
    if (link && !(hit && hit->onNoteIcon)) {
        follow(*link);
        return;
    }
    if (hit)
        emit m_renderer->highlightClicked(hit->token, hit->rect.translated(page->pos()), hit->onNoteIcon);
    else
        emit m_renderer->tapped(position);
    if (const auto at = pagePointAt(position)) {
        m_tapping = reportTextAt(*at);
        m_choice = [=](PdfSource& source) { // for a click with Shift to select from there
            const CaretPlace place = placeAt(source, at->page, at->point);
            return Ends{place, place};
        };
    }
}

Job<> PdfPointer::reportTextAt(PagePoint at)
{
    const auto gap =
        co_await inBackground([source = m_source, at] { return source->places(at.page)->gapAt(at.point); });
    if (gap)
        emit m_renderer->textClicked(*gap);
}

// Takes the link by value, since the caller's is gone by the time the target is found.
Job<> PdfPointer::follow(PdfLink link)
{
    if (link.url.isEmpty())
        emit m_renderer->innerLinkClicked(
            co_await inBackground([source = m_source, link] { return targetOf(*source, link); }));
    else
        emit m_renderer->outerLinkClicked(link.url);
}

void PdfPointer::showCursor(QPoint position)
{
    const PdfPageView* page = m_canvas->viewOf(m_canvas->pageNearest(position));
    Qt::CursorShape shape = Qt::ArrowCursor;
    // The nearest page need not be under the pointer, as in the gap between two pages.
    if (page && page->geometry().contains(position)) {
        const QPoint point = position - page->pos();
        shape = page->highlightAt(point) || page->linkAt(point) ? Qt::PointingHandCursor : Qt::IBeamCursor;
    }
    m_canvas->viewport()->setCursor(shape);
}

std::optional<PdfPointer::PagePoint> PdfPointer::pagePointAt(QPoint position) const
{
    const int page = m_canvas->pageNearest(position);
    const PdfPageView* view = m_canvas->viewOf(page);
    return view ? std::optional(PagePoint{page, view->toPoints(position - view->pos())}) : std::nullopt;
}

Job<> PdfPointer::beginDrag()
{
    // A copy, because release() may empty `m_dragStart` while the line is being looked up.
    const PagePoint start = *m_dragStart;
    const QRectF line = co_await inBackground(
        [source = m_source, start] { return source->places(start.page)->lineAround(start.point); });
    m_canvas->keepInSight(start.page, line);
}

PdfPointer::Choice PdfPointer::upTo(PagePoint end) const
{
    // Captures values only, as the members may change before it runs. `m_dragStart` has to be set.
    return [start = *m_dragStart, end, unit = m_dragUnit](PdfSource& source) -> std::optional<Ends> {
        // The unit first picked stays selected whichever way the drag goes. In "one two three",
        // with "two" at 4 to 7, dragging on to "three" gives 4 and 13, while dragging back to
        // "one" gives 7 and 0. Where the pointer meets no unit, its bare place is used.
        if (const auto first = unit ? unit(start.page, start.point, source) : std::nullopt) {
            const CaretPlace place = placeAt(source, end.page, end.point);
            const Ends last = unit(end.page, end.point, source).value_or(Ends{place, place});
            return isReadBefore(source, last.first, first->first) ? Ends(first->second, last.first)
                                                                  : Ends(first->first, last.second);
        }
        if (start.page == end.page)
            return source.places(start.page)->draggedOver(start.point, end.point);
        return Ends{placeAt(source, start.page, start.point), placeAt(source, end.page, end.point)};
    };
}

// Only keys that extend a selection are taken, and only if there is one or one is being looked up.
// The others are left to whoever comes next.
bool PdfPointer::takeKey(const QKeyEvent& key)
{
    const auto move = CaretMove::of(key);
    const bool isSelecting = m_selecting.isRunning();
    if (!move || !move->selects || m_isDragging || !(selection.value() || isSelecting))
        return false;
    if (key.isAutoRepeat() && isSelecting)
        return true; // a key that is held down waits for the page
    // Each key starts the wait anew. When it is over, the same choice is made again, now with the
    // timer at rest, and so gets reported.
    m_keysRest.start(keysRest, [this] { choose(m_choice, false); });
    extend([move = *move](PdfSource& source,
                          const Ends& ends) { return extendedBy(move, ends.first, ends.second, source); },
           false);
    return true;
}

void PdfPointer::extend(std::function<CaretPlace(PdfSource&, const Ends&)> move, bool isByPointer)
{
    // Whoever was told of the selection hears that it no longer holds, but `selection` itself
    // stays until the new ends are found.
    if (std::exchange(m_isReported, false))
        emit m_renderer->selectionChanged(std::nullopt);
    // Needs an `m_choice` to start from. If that has not been looked up yet, both are worked out
    // in one go: two quick steps to the right move the end by two. Without ends there is nothing
    // to move.
    choose(
        [before = m_choice, move = std::move(move)](PdfSource& source) {
            auto ends = before(source);
            if (ends)
                ends->second = move(source, *ends);
            return ends;
        },
        isByPointer);
}

void PdfPointer::choose(Choice choice, bool isByPointer)
{
    m_choice = std::move(choice);
    m_isChoiceNew = true;
    m_isByPointer = isByPointer;
    // A running followChoice() picks up the new choice in its next round; a second one beside it
    // could set results out of order.
    if (!m_selecting.isRunning())
        m_selecting = followChoice();
}

/// Looks up one choice at a time and skips those that came meanwhile; reports once the button is up and the
/// keys rest.
Job<> PdfPointer::followChoice()
{
    while (std::exchange(m_isChoiceNew, false)) {
        const Found found = co_await lookUp(m_choice);
        // Replaced by its result, so that chains of extensions do not grow and a later step need
        // not repeat the lookup. A newer choice must not be overwritten.
        if (!m_isChoiceNew) // else the next one builds on it as it was
            m_choice = [ends = found.ends](PdfSource&) { return ends; };
        m_isBackward = found.isBackward;
        selection.set(found.range);
        if (found.ends && m_keysRest.isActive())
            co_await JobPart{showEnd(found.ends->second)}.job;
        // Asked again after the waits above, as any of the three may have changed. If it is too
        // early, release() or the key timer chooses again. A choice that comes during the report
        // keeps the loop going.
        if (!m_isChoiceNew && !m_dragStart && !m_keysRest.isActive())
            co_await report();
    }
}

Task<PdfPointer::Found> PdfPointer::lookUp(Choice choice) const
{
    return inBackground([source = m_source, choice = std::move(choice)] {
        Found found{.ends = choice(*source)};
        if (!found.ends)
            return found;
        const auto& [start, end] = *found.ends;
        const CfiRange range = rangeBetween(*source, start, end);
        // An empty range counts as no selection, but `ends` stays, so a click with Shift can still
        // extend from there.
        found.range = range.start == range.end ? std::nullopt : std::optional(range);
        found.isBackward = isReadBefore(*source, end, start);
        return found;
    });
}

Job<> PdfPointer::showEnd(CaretPlace end)
{
    const int page = end.place.spineIndex();
    const QRectF box =
        co_await inBackground([source = m_source, end, page] { return source->places(page)->caretBox(end); });
    m_canvas->scrollTo(page, box);
}

// Looks the choice up again, since `selection` may lag behind it.
void PdfPointer::copySelection()
{
    if (m_choice)
        m_copying = copy(m_choice);
}

/// Whatever the pointer does next, this is what was selected.
Job<> PdfPointer::copy(Choice choice)
{
    if (const auto range = (co_await lookUp(choice)).range)
        emit m_renderer->copied((co_await describe(*range)).text);
}

// Leaves the selection as it is. With pages 4 and 5 in sight, asking for 5 gives the text of both,
// and asking for 9 gives that of page 9 alone.
Job<std::optional<CfiRange>> PdfPointer::allBeside(int page) const
{
    const auto [first, last] = m_canvas->spread();
    const bool isInSight = first <= page && page <= last;
    const auto pages = isInSight ? std::pair(first, last) : std::pair(page, page);
    co_return (co_await lookUp(std::bind_front(allOfSpread, pages))).range;
}

Job<> PdfPointer::report()
{
    if (m_beginning.isRunning())
        co_await m_beginning; // whoever hears of a selection may make the view narrower
    const auto range = selection.value();
    if (!range) {
        emit m_renderer->nothingSelected();
        co_return;
    }
    TextSelection selected = co_await describe(*range);
    // The selection may have changed during the wait. What was described is then out of date and
    // is dropped.
    if (selection.value() != range || selected.text.isEmpty())
        co_return;
    selected.isByPointer = m_isByPointer;
    selected.isBackward = m_isBackward;
    // Set before the signal, so that a listener that clears the selection at once also has it
    // taken back.
    m_isReported = true;
    emit m_renderer->selectionChanged(selected);
}

Job<TextSelection> PdfPointer::describe(CfiRange range)
{
    const Excerpt excerpt =
        co_await inBackground([source = m_source, range] { return excerptOf(*source, range); });
    QRect rect;
    // The views are asked only after the wait, so the boxes fit the present zoom and scroll
    // position. Pages that are not shown add nothing.
    for (const auto& [page, box] : excerpt.boxes) {
        if (const PdfPageView* view = m_canvas->viewOf(page); view && view->isVisible())
            rect |= view->toPixels(box).translated(view->pos());
    }
    // Cut to what is in sight, so it is empty if the selection is scrolled away. The flags are
    // left for report() to fill in.
    co_return TextSelection{range, excerpt.text, rect & m_canvas->viewport()->rect(), false};
}
