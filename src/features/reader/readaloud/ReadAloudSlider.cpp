/*
 * Turns a decimal reading speed into whole slider positions, and binds slider and model in both
 * directions. A drag goes to the model as a speed, and the speed it publishes comes back as a
 * position; QSlider signals only real changes, so the circle ends there.
 */
#include "features/reader/readaloud/ReadAloudSlider.h"

#include "core/Colors.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"

#include <QPainter>

namespace {

constexpr QSizeF knobSize(8, 24);

double speedOf(int value)
{
    // The divisor is a double, so position 13 gives 1.3 and not 1.
    return value / ReadAloudViewModel::stepsPerUnit;
}

} // namespace

ReadAloudSlider::ReadAloudSlider(ReadAloudViewModel& model, QWidget* parent) : BasicSlider(parent)
{
    stepsPerUnit = ReadAloudViewModel::stepsPerUnit;
    setAccessibleName(tr("Reading speed"));
    setToolTip(accessibleName());
    setRange(valueOf(model.minimumSpeed()), valueOf(model.maximumSpeed()));
    setPageStep(valueOf(0.5));

    model.readingSpeed.subscribe(this, [this](double speed) { setValue(valueOf(speed)); });
    connect(this, &QSlider::valueChanged, &model,
            [&model](int value) { model.setReadingSpeed(speedOf(value)); });
}

int ReadAloudSlider::valueOf(double speed)
{
    // Rounding keeps a product that lands just under 13 from becoming 12.
    return qRound(speed * ReadAloudViewModel::stepsPerUnit);
}

void ReadAloudSlider::paintKnob(QPainter& painter, const QRectF& knob)
{
    QRectF bar({}, knobSize);
    bar.moveCenter(knob.center());
    painter.setBrush(Colors::ThemeColor9A.resolved());
    painter.drawRoundedRect(bar, bar.width() / 2, bar.width() / 2);
}
