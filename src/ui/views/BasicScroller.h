#pragma once

#include <QScrollBar>

/// A scroll bar that is a Tab stop. Arrows move a line, with Alt four, with Ctrl to the end; Space
/// and Shift+Space move a page down and up. Owned by the scroll area that it is set on.
class BasicScroller : public QScrollBar
{
    Q_OBJECT

public:
    explicit BasicScroller(Qt::Orientation orientation = Qt::Vertical, QWidget* parent = nullptr);

    /// Tab and Shift+Tab then do nothing but send their signals.
    void setOverrideTabHandling(bool on) { m_overridesTab = on; }

signals:
    void tabPressed();
    void backTabPressed();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;

private:
    bool handleScrollKey(const QKeyEvent& event);

    bool m_overridesTab = false;
};
