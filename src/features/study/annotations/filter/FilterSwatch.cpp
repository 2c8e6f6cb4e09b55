/*
 * Turns the presses, hovering and focus changes of a swatch into signals that carry its
 * highlighter. Call configure before the swatch can be pressed, since the press handler
 * dereferences the optional highlighter.
 */
#include "features/study/annotations/filter/FilterSwatch.h"

FilterSwatch::FilterSwatch(QWidget* parent) : SwatchButton(side, parent)
{
    connect(this, &BasicButton::pressed, this, [this] { emit picked(*highlighter); });
    const auto point = [this](bool isMeant) { emit pointedAt(isMeant ? highlighter : std::nullopt); };
    connect(this, &BasicButton::enteredTrackingArea, this, [point] { point(true); });
    connect(this, &BasicButton::leftTrackingArea, this, [point] { point(false); });
    connect(this, &BasicButton::focusChange, this, point);
}

void FilterSwatch::configure(const LXHighlighter& shown, bool isFiltering)
{
    setHighlighter(shown);
    setOn(isFiltering);
    setToolTip(tr("Show only the “%1” highlights").arg(shown.getLabel()));
}
