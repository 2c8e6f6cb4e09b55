#pragma once

#include "ui/views/BasicView.h"

/// The opaque outer or section box of a panel, popup or row; a group to screen readers.
class BasicBox : public BasicView
{
    Q_OBJECT

public:
    explicit BasicBox(QWidget* parent = nullptr);
};

/// A small grey mark beside a slider.
class TickMarkBox : public BasicBox
{
    Q_OBJECT

public:
    explicit TickMarkBox(QWidget* parent = nullptr);

    QSize sizeHint() const override { return {4, 4}; }
};

/// The clickable end piece of a slider's track, filled with its background colour.
class SliderLeadingTrailingBoxes : public BasicBox
{
    Q_OBJECT

public:
    explicit SliderLeadingTrailingBoxes(QWidget* parent = nullptr);
};
