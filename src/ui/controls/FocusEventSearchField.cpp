/*
 * Reports focus after each mouse press, even if already focused.
 */
#include "ui/controls/FocusEventSearchField.h"

void FocusEventSearchField::mousePressEvent(QMouseEvent* event)
{
    BasicSearchField::mousePressEvent(event);
    emit focusChange(true);
}
