#include "praxion/view/ReaderInput.h"

#include "praxion/view/Navigator.h"
#include "praxion/view/PageInteraction.h"
#include "praxion/view/text/CaretReading.h"

#include <QGuiApplication>
#include <QInputMethodQueryEvent>
#include <QKeyEvent>
#include <QWheelEvent>

#include <cmath>

namespace {

constexpr auto gesturePause = 250ms;
/// A wheel that goes on for longer without effect is being turned steadily, and means to go on reading.
constexpr auto longestMomentum = 1s;
/// Longer, so that a wheel turned notch by notch makes one drag.
constexpr auto dragPause = 700ms;
constexpr int notch = QWheelEvent::DefaultDeltasPerStep;
/// Leaving scrolled content takes a firmer push than turning a page, so that it is never an accident.
constexpr int notchesToLeave = 3;
constexpr double zoomPerNotch = 1.1;
/// In views a second.
constexpr double fastScroll = 4;

std::optional<Direction> directionOf(const QKeyEvent* event)
{
    switch (event->key()) {
    case Qt::Key_Up:
    case Qt::Key_PageUp:
        return Direction::Back;
    case Qt::Key_Down:
    case Qt::Key_PageDown:
        return Direction::Forward;
    case Qt::Key_Space:
        return event->modifiers() & Qt::ShiftModifier ? Direction::Back : Direction::Forward;
    default:
        return std::nullopt;
    }
}

/// Entered by Tab, the web engine would scroll to the chapter's first link and lose the student's place.
bool enterInPlace(QObject* page, const QFocusEvent* event)
{
    if (event->reason() != Qt::TabFocusReason && event->reason() != Qt::BacktabFocusReason)
        return false;
    QFocusEvent plainFocus(QEvent::FocusIn, Qt::OtherFocusReason);
    QCoreApplication::sendEvent(page, &plainFocus);
    return true;
}

} // namespace

ReaderInput::ReaderInput(ReaderContext& context, Navigator& navigator, PageInteraction& interaction,
                         CaretReading& caret)
    : m_context(context), m_navigator(navigator), m_interaction(interaction), m_caret(caret)
{
    watch(context.renderer);
    connect(context.renderer, &Renderer::scrolled, this, &ReaderInput::measureSpeed);
    connect(context.renderer, &Renderer::aboutToScroll, this, &ReaderInput::keepDragging);
}

/// A web view makes, and remakes, the widget that takes its input long after it is itself made.
void ReaderInput::watch(QObject* object)
{
    if (!object->isWidgetType())
        return;
    object->installEventFilter(this);
    for (QObject* child : object->children())
        watch(child);
}

bool ReaderInput::eventFilter(QObject* watched, QEvent* event)
{
    switch (event->type()) {
    case QEvent::ChildAdded:
        watch(static_cast<QChildEvent*>(event)->child());
        return false;
    case QEvent::FocusIn:
        if (!enterInPlace(watched, static_cast<QFocusEvent*>(event)))
            return false;
        break;
    case QEvent::ShortcutOverride:
        if (!static_cast<QKeyEvent*>(event)->matches(QKeySequence::Copy))
            return false;
        break;
    case QEvent::InputMethodQuery:
        return m_interaction.answer(*static_cast<QInputMethodQueryEvent*>(event));
    case QEvent::KeyPress:
        if (takeKey(static_cast<QKeyEvent*>(event)))
            break;
        if (!static_cast<QKeyEvent*>(event)->matches(QKeySequence::Cancel))
            return false;
        event->ignore(); // the web engine would keep it from the window
        return true;
    case QEvent::Wheel:
        if (!takeWheel(static_cast<QWheelEvent*>(event)))
            return false;
        break;
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseButtonRelease:
        if (!takeButton(*static_cast<QMouseEvent*>(event)))
            return false;
        break;
    case QEvent::NativeGesture:
        if (const auto* pinch = static_cast<QNativeGestureEvent*>(event);
            pinch->gestureType() == Qt::ZoomNativeGesture)
            zoomBy(1 + pinch->value(), pinch->globalPosition());
        break;
    default:
        return false;
    }
    event->accept();
    return true;
}

bool ReaderInput::takeKey(QKeyEvent* event)
{
    if (event->matches(QKeySequence::Copy)) {
        m_interaction.copyLatestSelection();
        return true;
    }
    const bool isHeld = isHeldDown(*event);
    if (m_caret.takeKey(*event))
        return true;
    const auto modifiers = event->modifiers() & ~Qt::KeypadModifier;
    if (modifiers != Qt::NoModifier && !(modifiers == Qt::ShiftModifier && event->key() == Qt::Key_Space))
        return false;
    if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right)
        return takeSidewaysKey(event, isHeld);

    const auto direction = directionOf(event);
    if (!direction)
        return false;
    if (canScroll(*direction)) {
        beginScrolling();
        return false;
    }
    // A key that is held down stops at the end of what it was scrolling, and waits for each page to load. So
    // does one that is pressed again, where it may be meant to scroll: it would skip a chapter unseen.
    const bool hasScrolled = canScroll(Direction::Back) || canScroll(Direction::Forward);
    const bool mustWait = m_navigator.isLoading() && (isHeld || hasScrolled || showsScrolledText());
    if (!mustWait && !(isHeld && hasScrolled))
        turnPage(*direction);
    return true;
}

/// While the program is busy, Qt takes some of a held key's repeats for presses.
bool ReaderInput::isHeldDown(const QKeyEvent& event)
{
    constexpr quint64 shortestPause = 70;
    const quint64 pause = event.timestamp() - std::exchange(m_lastKeyTime, event.timestamp());
    const bool isSameKey = std::exchange(m_lastKey, event.key()) == event.key();
    return event.isAutoRepeat() || (isSameKey && pause > 0 && pause < shortestPause);
}

bool ReaderInput::takeSidewaysKey(QKeyEvent* event, bool isHeld)
{
    const Renderer* renderer = m_context.renderer;
    const bool isLeft = event->key() == Qt::Key_Left;
    if (isLeft ? renderer->viewport().canScrollLeft : renderer->viewport().canScrollRight)
        return false;
    if (isHeld && m_navigator.isLoading())
        return true;

    // The window takes the right arrow for "next", which it is not in a title that runs leftwards.
    const bool isMirrored = renderer->traits().isRightToLeft;
    QKeyEvent passedOn(QEvent::KeyPress, isLeft != isMirrored ? Qt::Key_Left : Qt::Key_Right,
                       event->modifiers(), {}, event->isAutoRepeat());
    QCoreApplication::sendEvent(renderer->parentWidget(), &passedOn);
    return true;
}

bool ReaderInput::takeWheel(const QWheelEvent* event)
{
    const QPoint delta = event->angleDelta();
    if (event->modifiers() & Qt::ControlModifier) {
        zoomBy(std::pow(zoomPerNotch, double(delta.y()) / notch), event->globalPosition());
        return true;
    }
    if (delta.isNull())
        return false;

    const Viewport& viewport = m_context.renderer->viewport();
    const bool isSideways =
        std::abs(delta.x()) > std::abs(delta.y()) || event->modifiers() & Qt::ShiftModifier;
    const int amount = std::abs(delta.x()) > std::abs(delta.y()) ? delta.x() : delta.y();
    const bool isMirrored = isSideways && m_context.renderer->traits().isRightToLeft;
    const Direction direction = (amount < 0) != isMirrored ? Direction::Forward : Direction::Back;

    beginScrolling();
    const auto now = Scheduler::current().now();
    const bool isMomentum = m_gesture.lastUse && now - *m_gesture.lastUse < longestMomentum;
    if (isMomentum && m_gesture.hasTurned) {
        if (m_navigator.isLoading())
            m_gesture.lastUse = now;
        return true;
    }
    if (isSideways ? (amount > 0 ? viewport.canScrollLeft : viewport.canScrollRight) : canScroll(direction)) {
        m_gesture = {now};
        m_push = 0;
        return false;
    }
    // What the page itself can't scroll sideways, a wide table in it may.
    const bool contentScrolls = viewport.canScrollBack || viewport.canScrollForward;
    if (isMomentum || m_navigator.isLoading()
        || (isSideways && (contentScrolls || m_context.settings.value().swipesVertically)))
        return !contentScrolls;

    m_push += amount;
    if (std::abs(m_push) < (contentScrolls ? notchesToLeave : 1) * notch)
        return !contentScrolls;
    m_push = 0;
    m_gesture = {now, true};
    turnPage(direction);
    return true;
}

bool ReaderInput::takeButton(const QMouseEvent& event)
{
    // A selection has its menu there too, also once it was closed.
    if (event.button() == Qt::RightButton)
        return event.type() == QEvent::MouseButtonRelease && m_interaction.offerSelectionMenu();

    // The web engine would go back to the empty page that it began with.
    const bool isBack = event.button() == Qt::BackButton;
    if (!isBack && event.button() != Qt::ForwardButton)
        return false;
    const QList<LXBookLocation> places = isBack ? m_navigator.backList() : m_navigator.forwardList();
    if (event.type() != QEvent::MouseButtonRelease && !places.isEmpty())
        m_navigator.go(places.first(), LXNavigation::Cause::History);
    return true;
}

void ReaderInput::zoomBy(double factor, const QPointF& onScreen)
{
    if (m_context.renderer->traits().isReflowable)
        return;
    if (!m_zoomEnd.isActive())
        m_context.delegate().userWillBeginScrollZooming();
    m_zoomEnd.start(gesturePause, [this] { m_context.delegate().userDidEndScrollZooming(); });

    const double scale = m_context.renderer->scale() * factor;
    const QPointF pointer = m_context.renderer->mapFromGlobal(onScreen);
    edit(m_context.settings, [=](ReaderSettings& settings) { settings.setScale(scale, pointer); });
}

void ReaderInput::turnPage(Direction direction)
{
    if (m_navigator.hasPage(direction)) {
        // The next page's offsets would say nothing of how far the drag went.
        if (m_dragEnd.isActive())
            endDragging();
        m_context.delegate().userSwipedToChangePage();
        m_navigator.turnPage(direction);
    } else if (direction == Direction::Back) {
        m_context.delegate().onUserSwipedBeforeFirstPage();
    } else {
        m_context.delegate().onUserSwipedPastLastPage();
    }
}

void ReaderInput::beginScrolling()
{
    m_navigator.keepsPlaceOnScroll = false; // this is not in passing
    m_scrollEnd.start(gesturePause, [this] { m_gesture = {}; });
    keepDragging();
}

/// Wheel, keys and scroll bar all drag. A scroll bar that is held still has not been let go.
void ReaderInput::keepDragging()
{
    if (!m_dragEnd.isActive())
        m_context.delegate().userWillBeginScrollDragging(m_context.renderer->viewport().offset);
    m_dragEnd.repeat(dragPause, [this] {
        if (QGuiApplication::mouseButtons() == Qt::NoButton)
            endDragging();
    });
}

void ReaderInput::endDragging()
{
    m_dragEnd.stop();
    m_push = 0;
    m_context.delegate().userDidEndScrollDragging(m_context.renderer->viewport().offset,
                                                  m_context.renderer->size());
}

void ReaderInput::measureSpeed()
{
    const auto now = Scheduler::current().now();
    const double offset = m_context.renderer->viewport().offset.y();
    const std::chrono::duration<double> elapsed = now - std::exchange(m_lastScrollTime, now);
    const double distance = offset - std::exchange(m_lastScrollOffset, offset);
    if (elapsed <= 0s || elapsed > gesturePause
        || std::abs(distance) < fastScroll * m_context.renderer->height() * elapsed.count())
        return;
    m_fastScrollEnd.start(gesturePause, [this] { m_context.delegate().didStopFastScrolling(); });
    m_context.delegate().didFastScroll(distance / elapsed.count());
}

bool ReaderInput::showsScrolledText() const
{
    return m_context.renderer->traits().isReflowable && !m_context.settings.value().format.isPaginated;
}

bool ReaderInput::canScroll(Direction direction) const
{
    const Viewport& viewport = m_context.renderer->viewport();
    // Text that has just been set in pages may still be reported as it was before.
    const bool isFlowingText = m_context.renderer->traits().isReflowable && viewport.pageSize.isEmpty();
    if (isFlowingText && m_context.settings.value().format.isPaginated)
        return false;
    return direction == Direction::Back ? viewport.canScrollBack : viewport.canScrollForward;
}
