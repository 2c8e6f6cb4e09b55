#include "features/study/annotations/filter/FilterSwatch.h"

FilterSwatch::FilterSwatch(QWidget* parent) : SwatchButton(side, parent)
{
    connect(this, &BasicButton::pressed, this, [this] { emit picked(*highlighter); });
    connect(this, &BasicButton::enteredTrackingArea, this, [this] { emit pointedAt(highlighter); });
    connect(this, &BasicButton::leftTrackingArea, this, [this] { emit pointedAt(std::nullopt); });
}

void FilterSwatch::configure(const LXHighlighter& shown, bool isFiltering)
{
    setHighlighter(shown);
    setOn(isFiltering);
    setToolTip(tr("Show only the “%1” highlights").arg(shown.getLabel()));
}
