#pragma once

#include <QObject>

class QWidget;

/// Follows the pointer over a widget, which owns it. Entering counts only in the active window;
/// leaving always does.
class HoverTracker : public QObject
{
    Q_OBJECT

public:
    explicit HoverTracker(QWidget* widget);

    bool isHovered() const { return m_hovered; }

signals:
    void entered();
    void left();
    void hoverChanged(bool hovered);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void enter();
    void leave();

    QWidget* m_widget;
    const QMetaObject* m_widgetClass;
    bool m_hovered = false;
};

/// For a view that has scrolled: what was under the resting pointer may have gone on, and Qt would notice
/// only when the pointer moves.
void refreshHover(const QWidget* view);
