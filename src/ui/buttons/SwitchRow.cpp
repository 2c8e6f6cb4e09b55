/*
 * Paints a checkable row whose switch is drawn from `isOn` at each paint, so the row stores no
 * state of its own.
 */
#include "ui/buttons/SwitchRow.h"

#include "platform/Announcements.h"
#include "ui/support/Icons.h"

SwitchRow::SwitchRow(const QString& title, const QString& image, QWidget* parent)
    : BasicButton(title, Look::Plain, parent)
{
    setCheckable(true);
    setImage(image, 20);
    setToolTip(title);
    setContentAlignment(Qt::AlignLeading);
    setHorizontalPadding(0);
    setMouseOverTextColor(Colors::PaletteBrandPrimary);
    // Reads the state when `pressed` arrives, so the state must have changed by then.
    connect(this, &BasicButton::pressed, this,
            [this] { announceForAccessibility(isOn() ? tr("on") : tr("off")); });
}

void SwitchRow::paintContent(QPainter& painter)
{
    BasicButton::paintContent(painter);
    // The icon's square is as wide as the row is high: in a row of 200 by 30 it starts at 170.
    paintIcon(painter, mirrored({width() - height(), 0, height(), height()}),
              isOn() ? "toggle_on" : "toggle_off",
              isOn() ? Colors::PaletteBrandPrimary : Colors::PaletteUnselectedButton);
}
