#pragma once

#include "core/DynamicColor.h"
#include "platform/Timer.h"

#include <QWidget>

#include <optional>

class HoverTracker;

/// The divider between a side and the page, which the pointer drags and the arrow keys step. It only
/// reports the wish, in pixels to the right; the split view that owns it decides.
class PanelSizer : public QWidget
{
    Q_OBJECT

public:
    /// How far the pointer may miss the line on either side.
    static constexpr int grabMargin = 2;

    /// A held arrow key doubles its step this often.
    static constexpr std::chrono::milliseconds accelerationInterval{500};

    explicit PanelSizer(QWidget* parent);

    void setMovable(bool movable);

signals:
    void dragStarted();

    /// From where the drag started.
    void dragged(int offset);
    void stepped(int offset);

protected:
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void step(Qt::Key key);
    void accelerate();
    void slowDown();

    HoverTracker* m_hover;
    Timer m_repeatTimer;
    int m_increment = 1;
    std::optional<int> m_dragOrigin;
    bool m_movable = false;
};
