/*
 * Draws the button's surface as an inset sample, with a ring at the outer edge while it is on,
 * pressed or under the pointer.
 */
#include "ui/buttons/TextStateButton.h"

#include "core/Colors.h"
#include "ui/support/Spacing.h"

TextStateButton::TextStateButton(const QString& title, QWidget* parent)
    : BasicButton(title, Look::Bordered, parent)
{
    setCheckable(true);
    setHorizontalPadding(Spacing::small);
    setCornerRadius(Metrics::panelRadius);
}

void TextStateButton::paintBackground(QPainter& painter)
{
    if (isOn() || isDown() || showsMouseOver()) {
        // The pointer alone gives a faint ring; on or pressed gives a full one, even under the
        // pointer.
        const DynamicColor ring = Colors::PaletteBrandPrimary.withAlpha(isOn() || isDown() ? 1 : 0.35);
        Surface{.borderColor = ring, .borderWidth = 2, .cornerRadius = surface().cornerRadius}.paint(painter,
                                                                                                     rect());
    }
    Surface sample = surface();
    sample.cornerRadius = 4;
    // The inset of 3 is one more than the ring's width of 2.
    sample.paint(painter, rect().marginsRemoved(QMargins() + 3));
}
