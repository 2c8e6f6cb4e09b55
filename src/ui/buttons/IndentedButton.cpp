/*
 * Widens the margins to 20, and paints nothing at all while the title is empty.
 */
#include "ui/buttons/IndentedButton.h"

IndentedButton::IndentedButton(const QString& title, QWidget* parent) : BorderedBasicButton(title, parent)
{
    setHorizontalPadding(20);
}

void IndentedButton::paintEvent(QPaintEvent* event)
{
    if (!text().isEmpty())
        BorderedBasicButton::paintEvent(event);
}
