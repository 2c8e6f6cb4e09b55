#pragma once

#include "platform/Timer.h"

#include <QObject>

class QMouseEvent;
class QWidget;

/// Turns a widget's left mouse button into clicks that count once: a single click acts one
/// double-click interval after its release, a double click at its second release. A key that is pressed in
/// that interval ends it first, since it is meant for what the click opens. Takes those mouse events from the
/// widget, which owns it.
class CountedClick : public QObject
{
    Q_OBJECT

public:
    enum class ThirdClick { Ignored, Acts };

    explicit CountedClick(QWidget* widget, ThirdClick thirdClick = ThirdClick::Ignored);

    static std::chrono::milliseconds interval();

    /// Off, a click acts at its release and the second of a double click is ignored.
    void setWaitsForSecondClick(bool waits) { m_waits = waits; }

    /// For a control that is clicked many times in a row: each click acts, at its release.
    void countEveryClick() { m_countsEvery = true; }

    /// Whether the button is held with the pointer on the widget.
    bool isDown() const { return m_down; }

signals:
    void downChanged(bool down);

    /// A single click has begun its wait: the moment to start loading what it will need.
    void pending();
    void clicked();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void awaitSecondClick();
    void stopWaiting();
    bool takeTyping(QObject& watched, QEvent& event);
    void press(bool isSecond);
    void release(bool inside);
    void act();
    void setDown(bool down);
    bool isInside(const QMouseEvent& event) const;

    QWidget* m_widget;
    ThirdClick m_thirdClick;
    Timer m_singleClickWait;
    Timer m_thirdClickWindow;
    int m_count = 0; ///< Which click of a series is being held; 0 for none.
    bool m_waits = true;
    bool m_countsEvery = false;
    bool m_down = false;
};
