/*
 * A click that also brings the focus sends `focusChange(true)` twice.
 */
#include "ui/text/FocusEventSearchField.h"

void FocusEventSearchField::mousePressEvent(QMouseEvent* event)
{
    BasicSearchField::mousePressEvent(event);
    emit focusChange(true);
}
