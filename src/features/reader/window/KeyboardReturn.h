#pragma once

#include <QWidget>

/// After a mouse click the keyboard belongs to the page, so that the keys go on turning pages whatever was
/// clicked; only a control that takes text keeps it. Who works by keyboard, or with a screen reader, keeps
/// the focus on every control. Owned by the reader's screen.
class KeyboardReturn : public QObject
{
    Q_OBJECT

public:
    /// `bars` hold the buttons around the page, which a click doesn't focus.
    KeyboardReturn(QWidget& screen, QWidget& page, QWidgetList bars);

private:
    void returnFrom(QWidget* control);
    void returnOnceReleased(const QWidget* control);
    bool isDoneWith(const QWidget* control) const;
    bool isOverPage(const QWidget* control) const;

    QWidget& m_screen;
    QWidget& m_page;
    const QWidgetList m_bars;
};
