#include "features/reader/readaloud/ReadAloudSlider.h"

#include "core/Colors.h"
#include "features/reader/readaloud/ReadAloudViewModel.h"

#include <QAccessibleWidget>
#include <QPainter>

namespace {

constexpr QSizeF knobSize(8, 24);

double speedOf(int value)
{
    return value / ReadAloudViewModel::stepsPerUnit;
}

class AccessibleSpeed : public QAccessibleWidget, public QAccessibleValueInterface
{
public:
    explicit AccessibleSpeed(QSlider* slider)
        : QAccessibleWidget(slider, QAccessible::Slider), m_slider(slider)
    {}

    static QAccessibleInterface* make(const QString&, QObject* object)
    {
        auto* slider = qobject_cast<ReadAloudSlider*>(object);
        return slider ? new AccessibleSpeed(slider) : nullptr;
    }

    void* interface_cast(QAccessible::InterfaceType type) override
    {
        if (type == QAccessible::ValueInterface)
            return static_cast<QAccessibleValueInterface*>(this);
        return QAccessibleWidget::interface_cast(type);
    }

    QVariant currentValue() const override { return speedOf(m_slider->value()); }
    QVariant minimumValue() const override { return speedOf(m_slider->minimum()); }
    QVariant maximumValue() const override { return speedOf(m_slider->maximum()); }
    QVariant minimumStepSize() const override { return speedOf(1); }
    void setCurrentValue(const QVariant& speed) override
    {
        m_slider->setValue(ReadAloudSlider::valueOf(speed.toDouble()));
    }

private:
    QSlider* m_slider;
};

} // namespace

ReadAloudSlider::ReadAloudSlider(ReadAloudViewModel& model, QWidget* parent) : BasicSlider(parent)
{
    QAccessible::installFactory(AccessibleSpeed::make);
    setAccessibleName(tr("Reading speed"));
    setToolTip(accessibleName());
    setRange(valueOf(model.minimumSpeed()), valueOf(model.maximumSpeed()));
    setPageStep(valueOf(0.5));

    model.readingSpeed.stored().subscribe(this, [this](double speed) { setValue(valueOf(speed)); });
    connect(this, &QSlider::valueChanged, &model,
            [&model](int value) { model.setReadingSpeed(speedOf(value)); });
}

int ReadAloudSlider::valueOf(double speed)
{
    return qRound(speed * ReadAloudViewModel::stepsPerUnit);
}

void ReadAloudSlider::paintKnob(QPainter& painter, const QRectF& knob)
{
    QRectF bar({}, knobSize);
    bar.moveCenter(knob.center());
    painter.setBrush(Colors::ThemeColor9A.resolved());
    painter.drawRoundedRect(bar, bar.width() / 2, bar.width() / 2);
}
