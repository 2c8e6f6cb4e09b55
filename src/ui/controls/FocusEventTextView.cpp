/*
 * Offers each event to claimKey() for Escape; the base class gets what is not claimed.
 */
#include "ui/controls/FocusEventTextView.h"

#include "ui/controls/KeyClaim.h"

bool FocusEventTextView::event(QEvent* event)
{
    return claimKey(event, Qt::Key_Escape, [this] { emit escapedPressed(); })
           || TextViewWithPlaceholder::event(event);
}
