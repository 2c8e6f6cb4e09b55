/*
 * Makes and fills the small widgets that cards share. Labels start empty and the button nameless,
 * until a card fills them for its title.
 */
#include "features/library/shelves/cards/CardParts.h"

#include "core/Colors.h"
#include "ui/buttons/BasicButton.h"
#include "ui/support/Accessibility.h"
#include "ui/text/BasicLabel.h"

BasicButton* makeOptionsButton()
{
    BasicButton* button = BasicButton::withImage("3-dot_menu", {});
    button->setImageColor(Colors::PaletteBrightText);
    setAccessibleRole(button, QAccessible::ButtonMenu);
    return button;
}

void nameOptionsButton(BasicButton* button, const QString& name)
{
    // Lets callers pass the name on every state change without setting it again.
    if (button->accessibleName() == name)
        return;
    button->setAccessibleName(name);
    button->setToolTip(name);
}

BasicLabel* makeCardLabel(const QFont& font, DynamicColor color, int maxLines)
{
    auto* label = new BasicLabel({}, font, color);
    label->setMaxLines(maxLines);
    label->setAlignment(Qt::AlignLeading | Qt::AlignTop);
    return label;
}

void showCardText(BasicLabel* label, const QString& text, const QString& toolTip)
{
    // Text, tool tip and visibility change together, so a label hidden for one title comes back
    // for the next that has text.
    label->setText(text);
    label->setToolTip(toolTip.arg(text));
    label->setHidden(text.isEmpty());
}
