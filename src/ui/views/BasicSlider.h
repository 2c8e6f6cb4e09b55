#pragma once

#include <QSlider>

/// A flat horizontal slider. A press anywhere on it takes the knob there and begins a drag, and the wheel
/// leaves it alone. It mirrors itself in a right-to-left layout.
class BasicSlider : public QSlider
{
    Q_OBJECT

public:
    explicit BasicSlider(QWidget* parent = nullptr);

    /// A screen reader hears the value divided by this, to the precision of a single step.
    double stepsPerUnit = 1;

    QRect knobRect() const { return knobRectAt(sliderPosition()); }
    QRect knobRectAt(int value) const;

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

protected:
    /// A disc. The painter is antialiased and has no pen.
    virtual void paintKnob(QPainter& painter, const QRectF& knob);

    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

private:
    /// The places that the knob's centre can be at.
    QRect track() const;
    void dragTo(int x);

    /// From the knob's centre to where it was grabbed.
    int m_grabOffset = 0;
};
