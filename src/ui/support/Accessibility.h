#pragma once

// What a screen reader is told about a widget beyond its name and description. For plain widgets,
// labels and buttons: lists, fields and sliders keep Qt's richer descriptions of them.

#include <QAccessible>

class QWidget;

/// Use `QAccessible::Pane` for a region that F6 should reach. A widget with a role that can be
/// pressed offers its `takeAction()` slot as its press action. `NoRole` picks one from the class.
void setAccessibleRole(QWidget* widget, QAccessible::Role role);
void setAccessibleRole(QWidget* widget, QAccessible::Role role, const QString& name);
QAccessible::Role accessibleRole(QWidget* widget);

void setAccessibleHeading(QWidget* widget);

void setAccessibleValue(QWidget* widget, const QString& value);
void setAccessibleExpanded(QWidget* widget, bool expanded);
void setAccessibleSelected(QWidget* widget, bool selected);

/// Leaves a decoration, and all that is in it, out of what a screen reader reads.
void setAccessibilityHidden(QWidget* widget, bool hidden = true);

/// The name that a screen reader speaks: the accessible name, or else the widget's own text.
QString spokenName(QWidget* widget);
