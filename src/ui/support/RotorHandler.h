#pragma once

#include <QPointer>
#include <QWidget>

/// Lets F6 and Shift+F6 step through the panes of a window, or stay in the one panel that is open over them.
/// Owned by the window's main view.
class RotorHandler : public QObject
{
    Q_OBJECT

public:
    /// Takes over F6 in the window of `view`.
    explicit RotorHandler(QWidget* view);

    /// Of the main view that holds `view`; null if F6 is nobody's there.
    static RotorHandler* around(const QWidget* view);

    /// Makes a stop of `pane`, which floats in a window of its own. It takes the place of any former one.
    void addFloating(QWidget* pane);

    /// Null ends it; so does the panel's end.
    void confineTo(QWidget* panel) { m_panel = panel; }

private:
    enum class Direction { Next, Previous };

    void takeKeysIn(QWidget* view);
    /// Moves the focus to the neighbouring pane, wrapping round at the ends.
    void step(Direction direction);
    QList<QWidget*> panes() const;

    QWidget* m_view;
    QPointer<QWidget> m_panel;
    QPointer<QWidget> m_floating;
};
