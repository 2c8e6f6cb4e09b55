/*
 * Presents the slider to assistive technology through Qt's value interface. Reads are taken from
 * the slider, and writes go through its jump(), so they navigate as a key step does.
 */
#include "features/reader/navigation/AccessibleNavBarSlider.h"

#include "features/reader/navigation/NavBarSlider.h"

namespace {

QAccessibleInterface* makeInterface(const QString&, QObject* object)
{
    auto* slider = qobject_cast<NavBarSlider*>(object);
    // Null tells Qt to try its other factories.
    return slider ? new AccessibleNavBarSlider(slider) : nullptr;
}

} // namespace

void AccessibleNavBarSlider::install()
{
    // Each slider's constructor calls this; Qt ignores a factory that is already installed.
    QAccessible::installFactory(makeInterface);
}

AccessibleNavBarSlider::AccessibleNavBarSlider(NavBarSlider* slider)
    : QAccessibleWidget(slider, QAccessible::Slider), m_slider(slider)
{}

QString AccessibleNavBarSlider::text(QAccessible::Text kind) const
{
    return kind == QAccessible::Value ? m_slider->spokenValue() : QAccessibleWidget::text(kind);
}

void* AccessibleNavBarSlider::interface_cast(QAccessible::InterfaceType type)
{
    // Qt finds the value functions through this cast; without it they would not be reached.
    return type == QAccessible::ValueInterface ? static_cast<QAccessibleValueInterface*>(this)
                                               : QAccessibleWidget::interface_cast(type);
}

QVariant AccessibleNavBarSlider::currentValue() const
{
    // Index 4 is reported as 5, and setCurrentValue(5) goes back to index 4.
    return m_slider->value() + 1;
}

void AccessibleNavBarSlider::setCurrentValue(const QVariant& value)
{
    if (m_slider->isEnabled())
        m_slider->jump(value.toInt() - 1);
}

QVariant AccessibleNavBarSlider::maximumValue() const
{
    return m_slider->maximum() + 1;
}
