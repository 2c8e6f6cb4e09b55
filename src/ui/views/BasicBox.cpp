/*
 * Gives each box its surface and its place for screen readers; the derived constructors run after
 * that of `BasicBox` and replace the background it has set.
 */
#include "ui/views/BasicBox.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"

namespace {
constexpr qreal markRadius = 2;
}

BasicBox::BasicBox(QWidget* parent) : BasicView(parent)
{
    setBackgroundColor(Colors::PaletteDefaultBackground);
    // Holds for derived boxes too, unless they change it.
    setAccessibleRole(this, QAccessible::Grouping);
}

TickMarkBox::TickMarkBox(QWidget* parent) : BasicBox(parent)
{
    setSurface({.background = Colors::PaletteUnselectedButton, .cornerRadius = markRadius});
    setAccessibilityHidden(this);
}

SliderLeadingTrailingBoxes::SliderLeadingTrailingBoxes(QWidget* parent) : BasicBox(parent)
{
    setSurface({.background = Colors::PaletteSliderEmpty, .cornerRadius = markRadius});
}
