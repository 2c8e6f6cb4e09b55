#pragma once

#include <QDialog>
#include <QPointer>

/// A small window of its content's size that stays above the window of `parent` without blocking it. Escape
/// closes it; it then sends `finished` and deletes itself.
class FloatingWindow : public QDialog
{
public:
    /// Takes `content`.
    FloatingWindow(QWidget* content, const QString& title, QWidget* parent);

    /// Centred under the parent's window, or above it where the screen has no more room.
    void placeBelowParent();
    /// Over the leading end of `place`, and without a frame, which would cover what is around it. It stays
    /// there as the parent's window moves, or at that window's foot while a tab without a toolbar shows,
    /// until it is dragged away by its background. A click leaves the keyboard to the parent, like one on
    /// the controls around.
    void dockAt(const QWidget& place);
    void bringForward();
    /// From a docked window to its parent. False if it stays, as for someone who works by keys.
    bool returnKeyboard();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void paintEvent(QPaintEvent* event) override;

private:
    void followParent();
    void stayDocked();
    void moveToDock();

    QPointer<const QWidget> m_dock;
    QSize m_dockedSize; ///< Its content may grow downwards since.
    QPoint m_dockedAt;  ///< Anywhere else, it was dragged there.
};
