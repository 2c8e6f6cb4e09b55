#pragma once

#include <QColor>

/// Whether the program is dark at this moment, by the student's choice or the desktop's. Main thread only.
bool isDarkAppearance();

/// A colour with a light and a dark value. Keep this in a member and convert it when painting: every
/// widget is repainted when the appearance changes. A plain colour is the same in both.
class DynamicColor
{
public:
    constexpr DynamicColor() = default;
    constexpr DynamicColor(QRgb light, QRgb dark) : m_light(light), m_dark(dark) {}
    DynamicColor(const QColor& color) : DynamicColor(color.rgba(), color.rgba()) {}
    DynamicColor(Qt::GlobalColor color) : DynamicColor(QColor(color)) {}

    /// From 0xRRGGBB values.
    static constexpr DynamicColor opaque(QRgb light, QRgb dark)
    {
        return {light | 0xFF000000, dark | 0xFF000000};
    }
    static constexpr DynamicColor opaque(QRgb both) { return opaque(both, both); }

    QColor light() const { return QColor::fromRgba(m_light); }
    QColor dark() const { return QColor::fromRgba(m_dark); }
    QColor resolved() const { return isDarkAppearance() ? dark() : light(); }
    operator QColor() const { return resolved(); }

    constexpr bool isClear() const { return qAlpha(m_light) == 0 && qAlpha(m_dark) == 0; }

    constexpr DynamicColor withAlpha(double opacity) const
    {
        const QRgb alpha = QRgb(qRound(opacity * 255)) << 24;
        return {(m_light & RGB_MASK) | alpha, (m_dark & RGB_MASK) | alpha};
    }

    constexpr bool operator==(const DynamicColor&) const = default;

private:
    QRgb m_light = 0;
    QRgb m_dark = 0;
};
