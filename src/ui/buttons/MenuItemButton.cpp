/*
 * Sets a plain button up as a flat row that fills with colour under the pointer.
 */
#include "ui/buttons/MenuItemButton.h"

#include "ui/support/Accessibility.h"
#include "ui/support/CountedClick.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Spacing.h"

MenuItemButton::MenuItemButton(const QString& title, const QString& toolTip, QWidget* parent)
    : BasicButton(title, Look::Plain, parent)
{
    setToolTip(toolTip);
    setFixedHeight(25);
    // The row takes whatever width the menu has, but keeps its height.
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    setContentAlignment(Qt::AlignLeading);
    setHorizontalPadding(Spacing::medium);
    setCornerRadius(0);
    // The fill has square corners, but the focus ring is rounded.
    setFocusRingShape({.radius = 4});
    setTextColor(Colors::PaletteBrighterText);
    setMouseOverTextColor(Colors::PaletteAllOnes);
    setMouseOverBackgroundColor(Colors::PaletteHoverBackgroundColor);
    setAccessibleRole(this, QAccessible::MenuItem);
    // The first click acts without waiting to see whether another follows.
    countedClick().setWaitsForSecondClick(false);
}
