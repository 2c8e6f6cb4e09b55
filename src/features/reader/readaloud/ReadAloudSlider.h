#pragma once

#include "ui/views/BasicSlider.h"

class ReadAloudViewModel;

/// Shows and sets the reading speed, also while it is dragged. A screen reader hears the speed itself.
class ReadAloudSlider : public BasicSlider
{
    Q_OBJECT

public:
    explicit ReadAloudSlider(ReadAloudViewModel& model, QWidget* parent = nullptr);

    static int valueOf(double speed);

protected:
    void paintKnob(QPainter& painter, const QRectF& knob) override;
};
