#pragma once

#include <QAccessibleWidget>

class NavBarSlider;

/// The navigation slider as a screen reader meets it: its value reads as a chapter and a page, and setting
/// the value moves the reader. As a number it counts from 1, as most titles do their pages. Made and owned by
/// Qt's accessibility cache.
class AccessibleNavBarSlider : public QAccessibleWidget, public QAccessibleValueInterface
{
public:
    static void install();

    explicit AccessibleNavBarSlider(NavBarSlider* slider);

    QString text(QAccessible::Text kind) const override;
    void* interface_cast(QAccessible::InterfaceType type) override;

    QVariant currentValue() const override;
    void setCurrentValue(const QVariant& value) override;
    QVariant maximumValue() const override;
    QVariant minimumValue() const override { return 1; }
    QVariant minimumStepSize() const override { return 1; }

private:
    NavBarSlider* m_slider;
};
