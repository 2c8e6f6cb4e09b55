/*
 * Offers each event to the Escape claim first, then to the base editor.
 */
#include "ui/text/FocusEventTextView.h"

#include "ui/support/KeyClaim.h"

bool FocusEventTextView::event(QEvent* event)
{
    return claimKey(event, Qt::Key_Escape, [this] { emit escapedPressed(); })
           || TextViewWithPlaceholder::event(event);
}
