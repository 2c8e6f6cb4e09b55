/*
 * Gives the big button a smaller font and up to two title rows.
 */
#include "ui/buttons/NewBigButton.h"

#include "ui/support/Fonts.h"

NewBigButton::NewBigButton(QWidget* parent) : BigButton(parent)
{
    setFont(Fonts::system(13));
    setMaxRows(2);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}
