/*
 * Sets up a plain button with its content at the leading edge and medium padding.
 */
#include "ui/controls/BorderedBasicButton.h"

#include "ui/controls/Spacing.h"

BorderedBasicButton::BorderedBasicButton(const QString& title, QWidget* parent)
    : BasicButton(title, Look::Plain, parent)
{
    setContentAlignment(Qt::AlignLeading);
    setHorizontalPadding(Spacing::medium);
}
