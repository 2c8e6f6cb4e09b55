/*
 * Emits becameFirst() when the field gains the focus, and nothing when it loses it.
 */
#include "ui/controls/ClosePanelSearchField.h"

ClosePanelSearchField::ClosePanelSearchField(QWidget* parent) : BasicSearchField(parent)
{
    connect(this, &BasicTextField::focusChange, this, [this](bool focused) {
        if (focused)
            emit becameFirst();
    });
}
