#pragma once

#include <QObject>

class QMenuBar;

/// In full screen, parks a window's menu bar above the top edge and lays it over the content while the
/// pointer or the keyboard is on it. A hidden bar would lose its shortcuts. Owned by the bar.
class MenuBarHider : public QObject
{
    Q_OBJECT

public:
    explicit MenuBarHider(QMenuBar* bar);

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void followWindowState();
    void followPointer(int y);
    void reveal(bool revealed);

    QMenuBar* m_bar;
    QWidget* m_window;
};
