/*
 * Sets up a fixed-size button whose text and background colours change places under the pointer.
 * Clicks do not wait for a possible second one, and the key handler's signal runs the same action
 * as a click.
 */
#include "ui/controls/SquareBorderedButton.h"

#include "ui/controls/CountedClick.h"
#include "ui/controls/KeyboardFocusAndActionModifier.h"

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
    connect(new KeyboardFocusAndActionModifier(this), &KeyboardFocusAndActionModifier::onKeyPress, this,
            &BasicButton::takeAction);
}
