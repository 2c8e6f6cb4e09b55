#pragma once

#include <QTabBar>

/// A window's row of tabs: flat, of equal width, and hidden while there is only one.
class TabBar : public QTabBar
{
    Q_OBJECT

public:
    explicit TabBar(QWidget* parent = nullptr);

    /// The button, and the middle mouse button, then send `tabCloseRequested`.
    void addCloseButton(int index);

protected:
    bool event(QEvent* event) override;
    void initStyleOption(QStyleOptionTab* option, int index) const override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    QSize tabSizeHint(int index) const override;
    QSize minimumTabSizeHint(int index) const override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
};
