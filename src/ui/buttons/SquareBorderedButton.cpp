/*
 * Builds a fixed-size button from two colours: the hover setters get them in reverse order, so the
 * background becomes the text's colour and the foreground the fill.
 */
#include "ui/buttons/SquareBorderedButton.h"

#include "ui/support/CountedClick.h"

SquareBorderedButton::SquareBorderedButton(const QString& title, QSize size, DynamicColor foreground,
                                           DynamicColor background, QWidget* parent)
    : BasicButton(title, Look::Primary, parent)
{
    setFixedSize(size);
    setTextColor(foreground);
    setBackgroundColor(background);
    setMouseOverTextColor(background);
    setMouseOverBackgroundColor(foreground);
    countedClick().setWaitsForSecondClick(false);
}
