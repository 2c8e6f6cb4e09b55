/*
 * Lays widgets side by side in one focusable row that carries their joint spoken text, and
 * announces that text again when the row is pressed.
 */
#include "features/reader/help/ReadableRow.h"

#include "platform/Announcements.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

ReadableRow::ReadableRow(const QString& spokenText, const QWidgetList& parts)
{
    setFocusPolicy(Qt::TabFocus);
    setAccessibleRole(this, QAccessible::ListItem, spokenText);
    connect(this, &BasicView::pressed, this, [spokenText] { announceForAccessibility(spokenText); });

    auto* line = new QHBoxLayout(this);
    line->setContentsMargins(Spacing::small, Spacing::tiny, Spacing::small, Spacing::tiny);
    line->setSpacing(Spacing::medium);
    for (QWidget* part : parts) {
        // Parts before the last get no stretch and stay at their natural width.
        line->addWidget(part, part == parts.last() ? 1 : 0);
        setAccessibilityHidden(part);
    }
}
