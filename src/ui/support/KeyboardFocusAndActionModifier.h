#pragma once

#include <QObject>

class QWidget;

/// Makes a widget, which owns it, take the focus when it is first shown and act on each key-down of
/// Return or Space.
class KeyboardFocusAndActionModifier : public QObject
{
    Q_OBJECT

public:
    explicit KeyboardFocusAndActionModifier(QWidget* widget);

    /// Whether the widget got the focus while full keyboard access was on, and still has it.
    bool isFocused() const { return m_isFocused; }

signals:
    void onKeyPress();

    /// Only while full keyboard access is on.
    void onFocus();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    QWidget* m_widget;
    bool m_isFocused = false;
    bool m_wasShown = false;
};
