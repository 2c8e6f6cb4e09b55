#pragma once

#include "ui/support/RotorItemGroup.h"

#include <deque>

class QShortcut;

/// Lets F6 and Shift+F6 step through a window's landmarks. They come from the top of a stack of
/// groups, so that an open side panel offers only its own; while that group is empty, they are the
/// window's panes. Owned by the window's main view.
class RotorHandler : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;
    ~RotorHandler() override;

    /// Starts again from one empty group and, given a widget, takes over F6 in its window.
    void installRotors(QWidget* window);

    void pushItemGroup();
    void popToBottomGroup();

    /// Null before `installRotors`.
    RotorItemGroup* topGroup();

    QWidget* itemResult(Rotor rotor, const RotorSearch& search);

    /// Moves the focus to the neighbouring landmark, wrapping round at the ends.
    void step(RotorSearch::Direction direction);

private:
    QList<QWidget*> landmarks();

    std::deque<RotorItemGroup> m_stack;
    QPointer<QWidget> m_window;
    QPointer<QShortcut> m_next;
    QPointer<QShortcut> m_previous;
};
