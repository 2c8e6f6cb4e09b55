#include "ui/buttons/SquareBorderedButton.h"

#include "ui/support/CountedClick.h"
#include "ui/support/KeyboardFocusAndActionModifier.h"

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
