/*
 * Lets a title take up to two rows and snaps the row's height to one of two values.
 */
#include "ui/buttons/TwoLineButton.h"

#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"

TwoLineButton::TwoLineButton(const QString& title, QWidget* parent) : ButtonWithImageSpace(title, {}, parent)
{
    setFont(Fonts::system(14));
    setCentered(false);
    setHorizontalPadding(15);
    setMaxRows(2);
}

void TwoLineButton::setSelected(bool selected)
{
    // The look of a list's entry, without its fixed height.
    BasicButton::setSelected(selected);
    // Must come after the base call, whose height limits these lines lift.
    setMinimumHeight(0);
    setMaximumHeight(QWIDGETSIZE_MAX);
}

int TwoLineButton::heightForWidth(int width) const
{
    // The measured height only picks the case: anything above `controlHeight` gives 48, however
    // tall the text is.
    return ButtonWithImageSpace::heightForWidth(width) > Metrics::controlHeight ? 48 : Metrics::controlHeight;
}
