#pragma once

#include <QWidget>

/// The first tab of the main window. It holds one screen at a time, put there with `myPresent`: the launch
/// screen, a sign-in screen or the library. Owned by its window.
class MainViewController : public QWidget
{
    Q_OBJECT

public:
    void clear();

signals:
    /// Sent once, after the window has first been drawn: slow work no longer keeps it from the screen.
    void didFirstAppear();

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    bool m_hasAppeared = false;
};
