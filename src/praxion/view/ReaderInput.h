#pragma once

#include "platform/Timer.h"
#include "praxion/view/ReaderContext.h"

class CaretReading;
class Navigator;
class PageInteraction;
class QKeyEvent;
class QMouseEvent;
class QWheelEvent;

/// Sees wheel, keys and the mouse's other buttons before the renderer or any widget in it does. What can
/// scroll is left to scroll; the rest turns the page, zooms, copies, or goes on to the view's parent. Also
/// tells the delegate of these gestures. Owned by the reader view.
class ReaderInput : public QObject
{
public:
    ReaderInput(ReaderContext& context, Navigator& navigator, PageInteraction& interaction,
                CaretReading& caret);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// A run of wheel events without a pause.
    struct Gesture
    {
        /// When it last scrolled or turned a page. What follows soon after is only its momentum.
        std::optional<std::chrono::milliseconds> lastUse;
        bool hasTurned = false;
    };

    void watch(QObject* object);
    bool takeKey(QKeyEvent* event);
    bool takeSidewaysKey(QKeyEvent* event, bool isHeld);
    bool isHeldDown(const QKeyEvent& event);
    bool takeWheel(const QWheelEvent* event);
    bool takeButton(const QMouseEvent& event);
    void zoomBy(double factor, const QPointF& onScreen);
    void turnPage(Direction direction);
    void beginScrolling();
    void keepDragging();
    void endDragging();
    void measureSpeed();
    bool showsScrolledText() const;
    bool canScroll(Direction direction) const;

    ReaderContext& m_context;
    Navigator& m_navigator;
    PageInteraction& m_interaction;
    CaretReading& m_caret;
    Gesture m_gesture;
    /// Of the wheel against the page's end, in eighths of a degree, for as long as one drag lasts.
    int m_push = 0;
    int m_lastKey = 0;
    quint64 m_lastKeyTime = 0; ///< in milliseconds, as the desktop counts them
    Timer m_scrollEnd;
    Timer m_dragEnd;
    Timer m_zoomEnd;
    Timer m_fastScrollEnd;
    std::chrono::milliseconds m_lastScrollTime{};
    double m_lastScrollOffset = 0;
};
