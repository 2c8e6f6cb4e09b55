/*
 * Passes on a gain of focus as `becameFirst`; a loss sends nothing.
 */
#include "ui/text/ClosePanelSearchField.h"

ClosePanelSearchField::ClosePanelSearchField(QWidget* parent) : BasicSearchField(parent)
{
    connect(this, &BasicTextField::focusChange, this, [this](bool focused) {
        if (focused)
            emit becameFirst();
    });
}
