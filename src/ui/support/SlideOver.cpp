/*
 * Keeps a covered widget's tooltip in a dynamic property on the widget itself, so hiding and
 * showing need no other store.
 */
#include "ui/support/SlideOver.h"

#include <QVariant>
#include <QWidget>

namespace {
constexpr auto savedToolTip = "savedToolTip";
}

void hideForSlideOver(QWidget* widget, bool hide)
{
    // Hiding twice is harmless: the second time the tooltip is empty, so the saved one stays.
    if (hide && !widget->toolTip().isEmpty()) {
        widget->setProperty(savedToolTip, widget->toolTip());
        widget->setToolTip({});
    } else if (const QVariant saved = widget->property(savedToolTip); !hide && saved.isValid()) {
        widget->setToolTip(saved.toString());
        // An invalid value removes the property.
        widget->setProperty(savedToolTip, {});
    }
}

void hideSiblingsForSlideOver(QWidget* panel, bool hide)
{
    if (!panel->parentWidget())
        return;
    for (QWidget* widget : panel->parentWidget()->findChildren<QWidget*>()) {
        if (!panel->isAncestorOf(widget))
            hideForSlideOver(widget, hide);
    }
}
