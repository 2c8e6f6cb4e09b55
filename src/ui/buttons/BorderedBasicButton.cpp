/*
 * Starts the title at the leading edge, with a medium margin on both sides.
 */
#include "ui/buttons/BorderedBasicButton.h"

#include "ui/support/Spacing.h"

BorderedBasicButton::BorderedBasicButton(const QString& title, QWidget* parent)
    : BasicButton(title, Look::Plain, parent)
{
    setContentAlignment(Qt::AlignLeading);
    setHorizontalPadding(Spacing::medium);
}
