#pragma once

#include <QWidget>

/// A hairline between the parts of a layout, as long as the layout makes it.
class Divider : public QWidget
{
public:
    explicit Divider(Qt::Orientation orientation = Qt::Horizontal, QWidget* parent = nullptr);

protected:
    void paintEvent(QPaintEvent* event) override;
};
