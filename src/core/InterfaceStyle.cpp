/*
 * Lays out and paints scroll bars as a bare rounded handle and leaves other controls to the base
 * style. One helper turns the bar's range, page step and position into a stretch along its length,
 * and subControlRect makes a rectangle of it. drawComplexControl asks subControlRect for the
 * handle, so a change to the arithmetic moves the painted handle and the reported geometry
 * together.
 */
#include "core/InterfaceStyle.h"

#include "core/Colors.h"

#include <QPainter>
#include <QStyleOptionSlider>

namespace {

constexpr int shortestHandle = 40;
constexpr int restingInset = 4;
constexpr int activeInset = 3;

/// Where a part starts and ends along a bar of that length.
std::pair<int, int> spanOf(QStyle::SubControl part, const QStyleOptionSlider& bar, int length)
{
    // With a range of 0 to 700, a page step of 300 and a length of 400, content is 1000 and the
    // handle 120. The floor of 1 prevents a division by zero, and 64 bits keep the product from
    // overflowing.
    const qint64 content = std::max(qint64(bar.maximum) - bar.minimum + bar.pageStep, 1LL);
    // The length is the outer bound, so a bar shorter than shortestHandle is filled by its handle.
    const int handle =
        std::min(length, std::max(shortestHandle, int(qint64(length) * bar.pageStep / content)));
    // In that example position 350 lies halfway along the 280 free pixels, so the handle runs from
    // 140 to 260.
    const int start = QStyle::sliderPositionFromValue(bar.minimum, bar.maximum, bar.sliderPosition,
                                                      length - handle, bar.upsideDown);
    switch (part) {
    case QStyle::SC_ScrollBarGroove:
        return {0, length};
    case QStyle::SC_ScrollBarSubPage:
        return {0, start};
    case QStyle::SC_ScrollBarSlider:
        return {start, start + handle};
    case QStyle::SC_ScrollBarAddPage:
        return {start + handle, length};
    default:
        // Other parts, such as the arrow buttons, get an empty stretch.
        return {};
    }
}

} // namespace

QRect InterfaceStyle::subControlRect(ComplexControl control, const QStyleOptionComplex* option,
                                     SubControl part, const QWidget* widget) const
{
    const auto* bar = qstyleoption_cast<const QStyleOptionSlider*>(option);
    if (control != CC_ScrollBar || !bar)
        return QProxyStyle::subControlRect(control, option, part, widget);

    const QSize size = bar->rect.size();
    const bool isVertical = bar->orientation == Qt::Vertical;
    const auto [start, end] = spanOf(part, *bar, isVertical ? size.height() : size.width());
    // Only a horizontal bar is mirrored in right-to-left layouts.
    return isVertical ? QRect(0, start, size.width(), end - start)
                      : visualRect(bar->direction, bar->rect, QRect(start, 0, end - start, size.height()));
}

void InterfaceStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                                        QPainter* painter, const QWidget* widget) const
{
    if (control != CC_ScrollBar)
        return QProxyStyle::drawComplexControl(control, option, painter, widget);
    if (!option->state.testFlag(State_Enabled))
        return;

    const bool isActive = option->state.testAnyFlags(State_MouseOver | State_Sunken);
    const QRect handle = subControlRect(control, option, SC_ScrollBarSlider, widget)
                         - (QMargins() + (isActive ? activeInset : restingInset));
    const qreal radius = std::min(handle.width(), handle.height()) / 2.0;
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(Qt::NoPen);
    painter->setBrush((isActive ? Colors::PaletteLightText : Colors::controlBorder).resolved());
    painter->drawRoundedRect(handle, radius, radius);
    painter->restore();
}
