/*
 * Sends the renderer to places in the title and follows it there. A move draws a ticket from
 * newMove(), and the renderer's answer brings it back to arrive(), which updates the location and
 * then tells the delegate and the listeners in a fixed order. Scrolling has no ticket and goes
 * through followScroll(). Both ways end in setLocation(), which sees to it that the place is saved
 * a little later. Before start() a target is only remembered, and after stop() it is refused.
 */
#include "praxion/view/Navigator.h"

#include "platform/ScreenReader.h"

namespace {

constexpr auto longLoad = 3s;
constexpr auto saveDelay = 500ms;
constexpr int longestHistory = 100;

/// Whether a way back is wanted.
bool isJump(LXNavigation::Cause cause)
{
    using Cause = LXNavigation::Cause;
    return cause == Cause::Jump || cause == Cause::Link || cause == Cause::History;
}

} // namespace

Navigator::Navigator(ReaderContext& context) : m_context(context)
{
    const Renderer* renderer = context.renderer;
    connect(renderer, &Renderer::loading, this, &Navigator::beginLoading);
    connect(renderer, &Renderer::arrived, this, &Navigator::arrive);
    connect(renderer, &Renderer::scrolled, this, [this](const formats::Cfi& place) {
        if (!keepsPlaceOnScroll)
            followScroll(place);
    });
    connect(renderer, &Renderer::viewportChanged, this, &Navigator::reportEnds);
    connect(renderer, &Renderer::repairedPageShown, this,
            [this] { m_context.delegate().didShowRepairedPage(); });
    connect(renderer, &Renderer::innerLinkClicked, this, [this](const formats::Cfi& target) {
        go(m_context.location(target), LXNavigation::Cause::Link);
    });
    connect(qApp, &QCoreApplication::aboutToQuit, this, &Navigator::saveLastLocation);
}

Navigator::~Navigator()
{
    saveLastLocation();
}

void Navigator::start()
{
    if (m_phase != Phase::Waiting)
        return;
    m_phase = Phase::Reading;
    // A target that go() took while waiting has its ticket already, so only resuming draws one
    // here.
    const bool isResuming = m_firstTarget.isEmpty();
    if (isResuming) {
        m_firstTarget =
            m_context.book->lastLocation().value_or(m_context.location(m_context.renderer->traits().start));
        newMove(LXNavigation::Cause::Opening);
    }
    // beginLoading() calls the delegate, which may ask for a move of its own. The last id has then
    // grown and that move is already with the renderer, so the first page must not be requested on
    // top of it.
    const int ticket = m_lastId;
    beginLoading(m_firstTarget.cfi());
    if (ticket == m_lastId && isResuming)
        m_context.renderer->resume(m_firstTarget.cfi(), m_context.book->lastMiddle(), ticket);
    else if (ticket == m_lastId)
        m_context.renderer->go(m_firstTarget.cfi(), ticket);
}

void Navigator::stop()
{
    saveLocation();
    // Only after saving, as saveLocation() writes the destination of a jump that is still under
    // way.
    m_destination.reset();
    m_phase = Phase::Stopped;
    m_longLoad.stop();
    m_context.renderer->disconnect(this);
}

LXNavigation Navigator::go(const LXBookLocation& target, LXNavigation::Cause cause)
{
    if (m_phase == Phase::Stopped)
        m_context.delegate().didBlockNavigation(target);
    // The id 0 marks a move that doesn't take place. Real ids start at 1.
    if (m_phase == Phase::Stopped || target.isEmpty() || target.bookId() != m_context.book->id())
        return {cause, 0};

    // Has to come before recordJump() and the new destination, because it wipes the departure and
    // destination of the move before.
    const LXNavigation move = newMove(cause);
    if (m_phase == Phase::Waiting) {
        m_firstTarget = target;
    } else {
        if (isJump(cause))
            recordJump(target);
        m_destination = target;
        m_context.renderer->go(target.cfi(), move.id);
    }
    return move;
}

void Navigator::followReader(const formats::Cfi& place)
{
    if (m_phase == Phase::Reading && !m_isLoading)
        followScroll(place);
}

void Navigator::turnPage(Direction direction)
{
    if (m_phase != Phase::Reading)
        return;
    // One that leads nowhere, or dies with its process, is never answered.
    m_turn.start(longLoad, [] {});
    // A turn counts as a move like the others, so it also gives up the destination of a jump under
    // way.
    m_context.renderer->turnPage(direction, newMove(LXNavigation::Cause::PageTurn).id);
}

bool Navigator::hasPage(Direction direction) const
{
    const Viewport& viewport = m_context.renderer->viewport();
    return m_phase == Phase::Reading
           && (direction == Direction::Back ? viewport.hasPreviousPage : viewport.hasNextPage);
}

void Navigator::saveLocation()
{
    // The timer runs from a change of location until that is written. If it is idle and no jump is
    // under way, the book already has the latest place.
    if (!m_save.isActive() && !m_destination)
        return;
    m_save.stop();
    m_context.book->setLastLocation(destination(), m_context.renderer->middle());
}

/// The reader may have scrolled on just before.
void Navigator::saveLastLocation()
{
    // During a load or a jump, or while the page only shows something in passing, the place on the
    // page isn't the reader's.
    const bool isAtRest = m_phase == Phase::Reading && !m_isLoading && !m_destination && !keepsPlaceOnScroll;
    if (isAtRest) {
        // Holds copies and not the navigator, as the answer may come after this has been
        // destroyed.
        const auto saveLate = [book = m_context.book, known = m_location,
                               middle = m_context.renderer->middle()](const formats::Cfi& place) {
            if (book->lastLocation() == known) // or it has been read on
                book->setLastLocation({book->id(), place}, middle);
        };
        // A place given at once starts the save timer through setLocation(), and that is what
        // makes saveLocation() write it.
        if (const auto place = m_context.renderer->unreportedPlace(saveLate))
            setLocation(*place);
    }
    saveLocation();
}

void Navigator::clearHistory()
{
    if (m_back.isEmpty() && m_forward.isEmpty())
        return;
    m_back.clear();
    m_forward.clear();
    m_context.delegate().onNavigationHistoryCleared();
}

LXNavigation Navigator::newMove(LXNavigation::Cause cause)
{
    m_destination.reset();
    m_departure.reset();
    // Ids only grow, so the map is sorted by the time of asking. arrive() relies on that.
    m_moves[++m_lastId] = cause;
    return {cause, m_lastId};
}

void Navigator::recordJump(const LXBookLocation& target)
{
    if (m_location.isEmpty() || target == m_location)
        return;
    // A jump to the nearest entry of either list counts as a step through the history. At B, with
    // A behind and C ahead, going to A leaves nothing behind and B, C ahead. Going to D leaves B,
    // A behind and nothing ahead.
    const bool goesBack = m_back.startsWith(target);
    // Only a jump to a new place can be undone by dropIdleJump(). It empties the forward list, so
    // both lists are kept as they were.
    if (!goesBack && !m_forward.startsWith(target))
        m_departure = {m_context.renderer->viewport(), m_back, m_forward};
    if (goesBack)
        m_back.removeFirst();
    else if (m_forward.startsWith(target))
        m_forward.removeFirst();
    else
        m_forward.clear();

    // A jump that overtakes another leaves from the same place.
    auto& trail = goesBack ? m_forward : m_back;
    if (!trail.startsWith(m_location))
        trail.prepend(m_location);
    if (trail.size() > longestHistory)
        trail.removeLast();
}

/// Nobody wants to go back to what they still see. A listener has left their line all the same.
void Navigator::dropIdleJump()
{
    if (m_departure && !ScreenReader::shared().isRunning.value()
        && m_departure->viewport == m_context.renderer->viewport())
        std::tie(m_back, m_forward) = std::tie(m_departure->back, m_departure->forward);
    m_departure.reset();
}

void Navigator::beginLoading(const formats::Cfi& place)
{
    m_longLoad.start(longLoad,
                     [this, place] { m_context.delegate().onLongPageLoad(m_context.location(place)); });
    // Loads that overlap restart the timer, but show the indicator only once.
    if (!std::exchange(m_isLoading, true))
        m_context.delegate().showLoadingIndicator();
}

void Navigator::arrive(const formats::Cfi& place, int ticket, const QString& error)
{
    // Ticket 0 belongs to no move, so such a failure is reported without touching the location or
    // the open moves.
    if (ticket == 0 && !error.isEmpty())
        return m_context.delegate().onPageLoadFailed(m_context.location(place), error);
    const auto found = m_moves.find(ticket);
    if (found == m_moves.end())
        return;
    const LXNavigation move{found->second, ticket};
    // An arrival settles the older moves too. With 4, 5 and 6 open, an answer to 5 removes 4 and
    // 5, and a late answer to 4 is ignored above. The destination stays until 6 has come in.
    m_moves.erase(m_moves.begin(), std::next(found));
    if (m_moves.empty()) {
        m_destination.reset();
        dropIdleJump();
    }
    m_longLoad.stop();
    m_turn.stop();
    setLocation(place);
    emit aboutToReportMove();

    // A copy, since the calls below may lead to another move or scroll, which would change
    // m_location before it is reported.
    const LXBookLocation location = m_location;
    if (move.cause == LXNavigation::Cause::PageTurn && clearsHistoryOnPageTurn)
        clearHistory();
    if (std::exchange(m_isLoading, false))
        m_context.delegate().hideLoadingIndicator();
    m_context.delegate().didNavigate(location, move);
    if (error.isEmpty())
        m_context.delegate().pageLoadComplete();
    else
        m_context.delegate().onPageLoadFailed(location, error);

    // With both forgotten, reportEnds() tells of the ends after a move even if they are the same
    // as on the page before.
    m_reportedAtStart.reset();
    m_reportedAtEnd.reset();
    reportEnds();
    emit moved(move);
}

void Navigator::followScroll(const formats::Cfi& place)
{
    if (m_location.isEmpty())
        return;
    // Compared first, as setLocation() overwrites the old place.
    const bool isElsewhere = place != m_location.cfi();
    setLocation(place); // in any case, as it may have gone sideways
    if (!isElsewhere)
        return;
    if (clearsHistoryOnScroll)
        clearHistory();
    m_context.delegate().didScroll(m_location);
}

void Navigator::setLocation(const formats::Cfi& place)
{
    m_location = m_context.location(place);
    // Not put off by further moves, so that a long scroll is saved along the way.
    if (!m_save.isActive())
        m_save.start(saveDelay,
                     [this] { m_context.book->setLastLocation(m_location, m_context.renderer->middle()); });
}

void Navigator::reportEnds()
{
    if (m_isLoading || m_location.isEmpty())
        return;
    const Viewport viewport = m_context.renderer->viewport();
    const bool isShort = viewport.atStart && viewport.atEnd;
    // The neighbouring pages are part of the comparison though the delegate isn't passed them. A
    // value not yet reported differs from whatever the viewport says, so it is told in any case.
    const std::tuple atEnd(viewport.atEnd, isShort, viewport.hasPreviousPage, viewport.hasNextPage);
    if (std::exchange(m_reportedAtStart, viewport.atStart) != viewport.atStart)
        m_context.delegate().didScrollToStartOfContent(viewport.atStart);
    // Also when a new layout gives or takes a neighbouring page, of which nothing else would tell.
    if (std::exchange(m_reportedAtEnd, atEnd) != atEnd)
        m_context.delegate().didScrollToEndOfContent(viewport.atEnd, isShort);
}
