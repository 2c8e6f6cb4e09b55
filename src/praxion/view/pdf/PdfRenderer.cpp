/*
 * Carries out moves through a PDF and reports where the reader is. A move is one coroutine: it
 * waits for a page still being drawn, shows it, has a worker find the point of an offset, scrolls
 * there and emits `arrived` with the caller's ticket. A new move first cancels the one before, a
 * running reveal and the pending report of a scrolled place. What is to be marked gathers in
 * `m_marks`, which goes to the canvas as a whole after a change. Changes of offset or layout flow
 * back from the canvas as descriptions of viewport and content.
 */
#include "praxion/view/pdf/PdfRenderer.h"

#include "platform/Workers.h"
#include "praxion/view/pdf/PdfCanvas.h"
#include "praxion/view/pdf/PdfCaret.h"
#include "praxion/view/pdf/PdfPointer.h"

#include <QPageLayout>
#include <QScrollBar>
#include <QStackedLayout>
#include <QThreadPool>

#include <future>

using formats::CaretPlace;
using formats::Cfi;

namespace {

/// Long enough for a turning wheel, so that lines are looked up only where the reader stops.
constexpr auto scrollRest = 150ms;

/// Of the first line below `corner`, or in a page's blank foot, of the nearest; without either, of the page.
Cfi placeBelow(const std::shared_ptr<PdfSource>& source, int page, std::optional<QPointF> corner)
{
    if (!corner)
        return Cfi::inPdf(page);
    const auto places = source->places(page);
    if (const auto line = places->lineBelow(*corner))
        return Cfi::inPdf(page, *line);
    // A page with neither line nor gap is named as a whole, without an offset.
    return places->gapAt(*corner).value_or(Cfi::inPdf(page)).place;
}

/// Where on its page a place lies.
Task<QPointF> pointOf(std::shared_ptr<PdfSource> source, Cfi place)
{
    return inBackground(
        [source, place] { return source->places(place.spineIndex())->letterFrom(place.offset()).topLeft(); });
}

/// How far down `page` a mark begins, or goes on from the page before.
Task<double> depthOf(std::shared_ptr<PdfSource> source, formats::CfiRange mark, int page)
{
    // For a mark that began on an earlier page, the first box here is where it goes on. With no
    // box at all, the depth is the page's top.
    return inBackground([=] {
        const QList<QRectF> boxes = source->places(page)->boxesOf(mark);
        return boxes.isEmpty() ? 0 : boxes.first().top();
    });
}

/// Where on the page the middle of the view should lie, which has `room` for so much of its width, to show
/// `point` and all that fits of its line: at `middle`, if that will do.
Task<double> middleToShow(std::shared_ptr<PdfSource> source, int page, QPointF point, double room,
                          double middle)
{
    const double width = source->pageSizes().at(page).width();
    // The whole page fits, so it is centred, wherever the view was before.
    if (width <= room)
        co_return width / 2;
    const QRectF line = co_await inBackground([=] { return source->places(page)->lineAround(point); });
    const bool fits = line.width() <= room;
    const double left = fits ? line.left() : point.x();
    const double right = fits ? line.right() : point.x() + room / 4; // with the words that begin there
    if (left >= middle - room / 2 && right <= middle + room / 2)
        co_return middle;
    co_return fits ? line.center().x() : std::max(point.x(), line.left() + room / 2);
}

/// Has the key that goes to the next link find at once that there is none. Asks the pages from `page` on, and
/// round to the one before it: one at a time, so that others get their turn, and none after one that was
/// slow.
void lookForLinks(const std::weak_ptr<PdfSource>& weak, int page, int count)
{
    // Each task holds the source weakly while it is queued, so a round that is under way doesn't
    // keep a closed PDF alive. With five pages, a start at 3 asks 3, 4, 0, 1 and 2, and then
    // `count` is 0.
    spareWorker().start([=] {
        const auto source = weak.lock();
        if (!source || count == 0)
            return;
        const QDeadlineTimer patience(1s);
        source->links(page);
        if (!patience.hasExpired())
            lookForLinks(weak, (page + 1) % int(source->pageSizes().size()), count - 1);
    });
}

} // namespace

// The members are initialised in the order of their declaration: the canvas needs the source, and
// the pointer needs both. `source` has been moved from by then, hence `m_source` in what follows.
PdfRenderer::PdfRenderer(std::shared_ptr<PdfSource> source, const QString& title)
    : m_source(std::move(source)), m_canvas(new PdfCanvas(m_source, this)),
      m_pointer(new PdfPointer(m_source, m_canvas, this))
{
    (new QStackedLayout(this))->addWidget(m_canvas);
    setFocusProxy(m_canvas);
    m_canvas->setAccessibleName(title);

    // Slots run in the order they were connected, so `aboutToScroll` goes out before the
    // viewport's new description.
    connect(m_canvas, &PdfCanvas::offsetChanged, this, &Renderer::aboutToScroll);
    connect(m_canvas, &PdfCanvas::offsetChanged, this, &PdfRenderer::describeViewport);
    // Each change of offset starts the rest anew, so a place is looked up only after 150 ms
    // without one.
    connect(m_canvas, &PdfCanvas::offsetChanged, this,
            [this] { m_scrollRest.start(scrollRest, [this] { m_reportingPlace = reportPlaceInSight(); }); });
    connect(m_canvas, &PdfCanvas::pageScrolledTo, this,
            [this](int page) { emit scrolled(Cfi::inPdf(page)); });
    connect(m_canvas, &PdfCanvas::layoutChanged, this, [this] {
        describeViewport();
        describeContent();
    });
    m_pointer->selection.subscribe(this, [this](const std::optional<formats::CfiRange>& range) {
        m_marks.selection = range;
        m_canvas->setMarks(m_marks);
    });
}

void PdfRenderer::apply(const ReaderSettings& settings)
{
    // Set before the canvas applies the settings, since a change of layout leads to
    // `describeContent`, which reads it.
    m_isContinuous = settings.continuousScroll;
    m_marks.searchColor = settings.searchTerm;
    m_marks.showsNoteIcons = settings.showsNoteIcons;
    m_canvas->setMarks(m_marks);
    m_canvas->apply(settings);
}

double PdfRenderer::scale() const
{
    return m_canvas->pageLayout().scale();
}

double PdfRenderer::middle() const
{
    return m_canvas->middle();
}

/// A selection may go on overleaf, and this is also how a page in a column is turned.
void PdfRenderer::go(const Cfi& place, int ticket)
{
    // From page 4, a move to 3 or 5 keeps the selection, while one to 6, or to another place on 4,
    // clears it.
    if (std::abs(place.spineIndex() - m_canvas->currentPage()) != 1)
        clearSelection();
    begin(place, ticket, Edge::Top);
}

void PdfRenderer::resume(const Cfi& place, double middle, int ticket)
{
    // `Sideways::Never` then keeps this middle, where a move would otherwise shift it to get the
    // line into view.
    m_canvas->setMiddle(middle);
    begin(place, ticket, Edge::Top, Sideways::Never);
}

/// In a column, the end of the page before lies right above.
void PdfRenderer::turnPage(Direction direction, int ticket)
{
    // A page still awaited counts as reached, or a second turn would ask for the same page again:
    // on 3 with 4 being drawn, it has to lead to 5. The page is shown first because `adjacentPage`
    // goes by what the canvas shows.
    if (const auto page = std::exchange(m_pageAhead, std::nullopt))
        m_canvas->showPage(*page);
    // At either end of the document no move begins, and so none arrives with this ticket.
    if (const auto page = adjacentPage(direction))
        begin(Cfi::inPdf(*page), ticket,
              direction == Direction::Back && !m_isContinuous ? Edge::Bottom : Edge::Top);
}

void PdfRenderer::begin(const Cfi& place, int ticket, Edge edge, Sideways sideways)
{
    // The old move has to be stopped here, because `moveTo` below is called before its result
    // replaces the old one in `m_move`.
    m_move.cancel();
    m_revealing.cancel();
    endScrolling();
    m_move = moveTo(place, ticket, edge, sideways);
}

std::optional<int> PdfRenderer::adjacentPage(Direction direction) const
{
    // From a spread of 4 and 5, back leads to 3 and forward to 6.
    const auto [first, last] = m_canvas->spread();
    return sectionBeside(direction == Direction::Back ? first : last, direction);
}

Job<> PdfRenderer::moveTo(Cfi place, int ticket, Edge edge, Sideways sideways)
{
    // A place beyond the document leads to its last page. Its offset is then ignored further down,
    // as it belongs to another page.
    const int page = std::min(place.spineIndex(), lastPage());
    if (page != m_canvas->currentPage() && m_canvas->pageAwaitedFor(page)) {
        m_pageAhead = page;
        co_await nextTurn(); // reports never come before the caller has its ticket
        // Asked again after each drawing, as the canvas may then name another page to wait for.
        while (const auto awaited = m_canvas->pageAwaitedFor(page))
            co_await awaitDrawing(*awaited, place);
    }
    // Also clears what a cancelled move left behind, which the next page turn would otherwise
    // start from.
    m_pageAhead.reset();

    // Going by way of the page's top would make a move within it flicker.
    if (edge == Edge::Bottom)
        m_canvas->showEndOf(page);
    else if (place.offset() == 0 || place.spineIndex() != m_canvas->currentPage() || !m_canvas->viewOf(page))
        m_canvas->showPage(page);
    // Without a page to wait for, this is the first pause, and it keeps `arrived` from coming
    // before the caller has its ticket.
    co_await nextTurn();
    if (place.offset() > 0 && place.spineIndex() == page) {
        QPointF point = co_await pointOf(m_source, place);
        // The canvas gives the middle as a share of the page's width, while the lookup works in
        // points: 0.5 on a page 600 wide is 300. Likewise a viewport of 900 pixels at 1.5 pixels
        // per point has room for 600.
        const double middle = m_canvas->middle() * m_source->pageSizes().at(page).width();
        const double room = m_canvas->viewport()->width() / m_canvas->pageLayout().pixelsPerPoint(page);
        point.setX(sideways == Sideways::Never ? middle
                                               : co_await middleToShow(m_source, page, point, room, middle));
        m_canvas->showPage(page, point);
    }

    co_await awaitDrawing(page, place);
    // The move was asked for the page as such, but its end is in sight, so the place reported is
    // that of the line the reader sees.
    if (edge == Edge::Bottom)
        place = co_await placeInSight();
    // The reader may have scrolled elsewhere during the wait. Then the page now in sight is
    // reported, without the offset, which means nothing there.
    const int current = m_canvas->currentPage();
    emit arrived(current == place.spineIndex() ? place : Cfi::inPdf(current), ticket);
}

Job<> PdfRenderer::awaitDrawing(int page, Cfi place)
{
    const PdfPageView* view = m_canvas->viewOf(page);
    if (!view)
        co_return;
    const Job<> drawn = view->drawn();
    // A page that is already drawn causes no `loading`, so nothing flashes up for it.
    if (drawn.isRunning())
        emit loading(place);
    try {
        co_await drawn.toTask();
    } catch (const Cancelled&) {
        // The reader has scrolled on, which drops the view.
    }
}

Job<Cfi> PdfRenderer::placeInSight()
{
    // Page and point are read from the canvas here, before the work goes to another thread, which
    // must not touch a widget.
    co_return co_await inBackground(
        std::bind_front(placeBelow, m_source, m_canvas->currentPage(), m_canvas->pointInSight()));
}

/// Whatever moves the view next, the reader's place is no longer the one that was scrolled to.
void PdfRenderer::endScrolling()
{
    m_scrollRest.stop();
    m_reportingPlace.cancel();
}

Job<> PdfRenderer::reportPlaceInSight()
{
    emit scrolled(co_await placeInSight());
}

std::optional<Cfi> PdfRenderer::unreportedPlace(const std::function<void(const Cfi&)>& tellLate)
{
    // Nothing is owed if the view has neither moved since the last report nor has a lookup under
    // way.
    if (!m_scrollRest.isActive() && !m_reportingPlace.isRunning())
        return std::nullopt;
    endScrolling();
    // A promise can't be copied, but the lambda copies what it captures. Sharing it also lets a
    // late worker set its value after this function has returned.
    const auto answer = std::make_shared<std::promise<Cfi>>();
    const auto isLate = std::make_shared<bool>(false); // for this thread alone
    workers().start(
        [=, source = m_source, page = m_canvas->currentPage(), corner = m_canvas->pointInSight()] {
            const Cfi place = placeBelow(source, page, corner);
            answer->set_value(place);
            // Runs in the application's thread, which is blocked in the wait below until `isLate`
            // has been decided. So the place is either returned or told late, not both.
            QMetaObject::invokeMethod(qApp, [=] { *isLate ? tellLate(place) : void(); });
        });
    // A page that is hard to draw may keep the decoder busy, and so may other programs.
    auto place = answer->get_future();
    *isLate = place.wait_for(longestLookup) != std::future_status::ready;
    // `get` would block if the time had run out, so it is called only for an answer that is there.
    return *isLate ? std::nullopt : std::optional(place.get());
}

void PdfRenderer::setHighlights(const QList<DrawnHighlight>& highlights)
{
    m_marks.highlights = highlights;
    m_canvas->setMarks(m_marks);
    // The new notes are described at the end of the measuring, when their depths are known.
    m_measuring = measureNotes();
}

Job<> PdfRenderer::measureNotes()
{
    // Goes through a copy, since `setHighlights` may replace the list while a depth is awaited.
    for (const DrawnHighlight& highlight : QList(m_marks.highlights)) {
        const auto& [start, end] = highlight.range;
        for (int page = start.spineIndex(); page <= std::min(end.spineIndex(), lastPage()); ++page) {
            // Depths are in points and so outlast a change of scale. When highlights are set
            // again, only starts and pages not yet known are measured.
            if (highlight.hasNote && !m_noteDepths.contains({start, page}))
                m_noteDepths.emplace(std::pair(start, page),
                                     co_await depthOf(m_source, highlight.range, page));
        }
    }
    describeContent();
}

void PdfRenderer::setQuestionAnchors(const QList<QuestionAnchor>& anchors)
{
    m_questionAnchors = anchors;
    describeContent();
}

void PdfRenderer::setSearchTerms(const QString& terms)
{
    m_marks.searchTerms = terms;
    m_canvas->setMarks(m_marks);
}

void PdfRenderer::setSpokenText(const std::optional<SpokenText>& text)
{
    m_marks.spoken = text;
    m_canvas->setMarks(m_marks);
    // Needed also when there is no text any more, or a lookup for the last word could still emit
    // its signal.
    m_looking.cancel();
    if (text)
        m_looking = lookForSpokenWord(text->word.start);
}

Job<std::optional<Cfi>> PdfRenderer::firstLineInSight()
{
    const PdfLayout& layout = m_canvas->pageLayout();
    const int page = m_canvas->pageNearest({0, 0});
    // From pixels in the layout to points on the page: an offset of 500 with the page's top at 200
    // and 1.5 pixels per point gives 200.
    const double top = (m_canvas->offset().y() - layout.rectOf(page).y()) / layout.pixelsPerPoint(page);
    const auto line = co_await inBackground([source = m_source, page, top] {
        return source->places(page)->lineBelow({0, top});
    });
    // If only the blank foot of the page is in sight, the first line is to be sought on the next.
    co_return line ? Cfi::inPdf(page, *line) : Cfi::inPdf(page + 1);
}

Job<> PdfRenderer::lookForSpokenWord(Cfi word)
{
    const QPointF point = co_await pointOf(m_source, word);
    // During a move the view isn't yet where it will end, so nothing can be said about the word.
    if (!m_move.isRunning() && !m_canvas->showsLineAt(word.spineIndex(), point))
        emit spokenTextOutOfSight();
}

void PdfRenderer::clearSelection()
{
    m_pointer->clearSelection();
}

void PdfRenderer::copySelection()
{
    m_pointer->copySelection();
}

void PdfRenderer::setCaret(const Caret& caret)
{
    m_marks.caret = caret;
    m_canvas->setMarks(m_marks);
}

void PdfRenderer::reveal(const Cfi& place)
{
    endScrolling();
    m_revealing.cancel();
    // A reveal only scrolls within the pages laid out. It gives way to a move, which sets the view
    // itself.
    if (!m_move.isRunning() && m_canvas->pageLayout().contains(place.spineIndex()))
        m_revealing = scrollIntoSight(place);
}

Job<> PdfRenderer::scrollIntoSight(Cfi place)
{
    const QRectF box = co_await inBackground(
        [source = m_source, place] { return source->places(place.spineIndex())->caretBox(place); });
    m_canvas->reveal(place.spineIndex(), box);
}

Job<TextSelection> PdfRenderer::describe(formats::CfiRange range)
{
    return m_pointer->describe(range);
}

Job<std::optional<CaretPlace>> PdfRenderer::stepByLine(CaretPlace caret, Direction direction, bool toEdge)
{
    // The capture names the source, so the worker shares its ownership and needs nothing of the
    // renderer.
    co_return co_await inBackground(
        [=, source = m_source] { return placeByLine(*source, caret, direction, toEdge); });
}

Job<Writing> PdfRenderer::writingAt(CaretPlace caret)
{
    co_return co_await inBackground(
        [=, source = m_source] { return source->places(caret.place.spineIndex())->writingAt(caret); });
}

Job<std::optional<formats::CfiRange>> PdfRenderer::allBeside(int page)
{
    return m_pointer->allBeside(page);
}

std::optional<int> PdfRenderer::sectionBeside(int section, Direction direction) const
{
    // Relies on the values of `Direction` being the step to take. Back from page 0 and forward
    // from the last page give nothing.
    const int page = section + int(direction);
    return page >= 0 && page <= lastPage() ? std::optional(page) : std::nullopt;
}

/// Its pages don't tell of tables and pictures, and only the contents of headings.
Job<std::optional<int>> PdfRenderer::sectionWith(LandmarkKind kind, int section, Direction direction)
{
    std::set<int> headed;
    if (kind == LandmarkKind::Heading)
        headed = co_await inBackground([source = m_source] { return source->pagesInContents(); });
    else if (kind != LandmarkKind::Link)
        co_return std::nullopt;

    // The search begins beside `section`, not on it, and `page` becomes empty when it runs past
    // either end, which is then the answer.
    std::optional page = section;
    while ((page = sectionBeside(*page, direction))) {
        // For links `headed` is empty, and pages are asked one after another, so that none beyond
        // the nearest with a link is examined.
        if (headed.contains(*page)
            || (kind == LandmarkKind::Link && co_await inBackground([source = m_source, page = *page] {
                    return !source->links(page).isEmpty();
                })))
            break;
    }
    co_return page;
}

Job<QList<PageLink>> PdfRenderer::linksOn(int section)
{
    if (section > lastPage())
        co_return QList<PageLink>();
    const auto links =
        co_await inBackground([source = m_source, section] { return linksInText(*source, section); });
    // The source keeps the answers, so who listens need not wait a second at each page turn too.
    for (const Direction direction : {Direction::Forward, Direction::Back}) {
        if (const auto page = sectionBeside(section, direction))
            spareWorker().start([source = m_source, page = *page] { linksInText(*source, page); });
    }
    // The round through all pages starts once for each renderer, from the first page whose links
    // are asked for.
    if (!std::exchange(m_hasLookedForLinks, true))
        lookForLinks(m_source, section, lastPage() + 1);
    co_return links;
}

QString PdfRenderer::noticeOn(int section) const
{
    const PdfPageView* view = m_canvas->viewOf(section);
    return view ? view->notice() : QString();
}

Job<> PdfRenderer::followLink(int, QString address)
{
    return m_pointer->follow(linkTo(address));
}

void PdfRenderer::scrollTo(double y)
{
    m_canvas->verticalScrollBar()->setValue(qRound(y));
}

void PdfRenderer::setScrollHeight(double height)
{
    m_canvas->setScrollHeight(qRound(height));
}

Job<QList<PrintSource>> PdfRenderer::printSources(Cfi start, std::optional<Cfi> end, QPageLayout)
{
    // The end is exclusive: one at offset 0 of page 5 makes 4 the last page, while one at offset
    // 12 still takes in 5.
    const int last = end ? end->spineIndex() - (end->offset() == 0 ? 1 : 0) : lastPage();
    co_return QList<PrintSource>{{m_source, start.spineIndex(), last}};
}

void PdfRenderer::describeViewport()
{
    const PdfLayout& layout = m_canvas->pageLayout();
    const QPoint offset = m_canvas->offset();
    // `atStart` and `atEnd` disregard the padding, but the `canScroll` values don't. With content
    // 3000 high, a view of 800 and a padding of 10, an offset of 2195 is at the end and can still
    // go forward to 2200.
    setViewport({.firstSection = layout.firstPage(),
                 .offset = offset,
                 .contentSize = layout.size(),
                 .pageSize = layout.naturalSize(),
                 .atStart = offset.y() <= PdfLayout::padding,
                 .atEnd = offset.y() + height() >= layout.size().height() - PdfLayout::padding,
                 .canScrollBack = offset.y() > 0,
                 .canScrollForward = offset.y() < m_canvas->verticalScrollBar()->maximum(),
                 .canScrollLeft = offset.x() > 0,
                 .canScrollRight = offset.x() < m_canvas->horizontalScrollBar()->maximum(),
                 .hasPreviousPage = adjacentPage(Direction::Back).has_value(),
                 .hasNextPage = adjacentPage(Direction::Forward).has_value()});
}

void PdfRenderer::describeContent()
{
    const PdfLayout& layout = m_canvas->pageLayout();
    ContentLayout content{.height = double(layout.size().height())};
    for (int page = layout.firstPage(); page <= layout.lastPage(); ++page) {
        const QRectF rect = layout.rectOf(page);
        content.pages.append({page, rect.y(), rect.height(), !m_isContinuous || page == layout.lastPage()});
    }
    for (const DrawnHighlight& highlight : std::as_const(m_marks.highlights)) {
        const Cfi& start = highlight.range.start;
        // A mark from page 3 that goes on to 4 gets its note on 4 if the layout begins there.
        const int page = std::max(start.spineIndex(), layout.firstPage());
        const auto depth = m_noteDepths.find({start, page});
        // No depth is found for a note not yet measured, nor for a mark that ended before the
        // layout's first page, since only pages within its range are measured.
        if (highlight.hasNote && layout.contains(page) && depth != m_noteDepths.end())
            content.notes.append({highlight.token,
                                  layout.rectOf(page).y() + depth->second * layout.pixelsPerPoint(page),
                                  page});
    }
    for (const auto& [enrichment, place] : std::as_const(m_questionAnchors)) {
        // Questions stand at the foot of their page, whatever the offset of their place.
        if (const int page = place.spineIndex(); layout.contains(page))
            content.questions.append({enrichment, double(layout.rectOf(page).bottom()), page});
    }
    setContentLayout(content);
}
