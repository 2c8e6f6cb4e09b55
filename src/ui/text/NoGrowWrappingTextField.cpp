/*
 * Shows as many whole lines as the given height holds: 50 pixels with lines of 16 show 3, and too
 * low a label still shows 1.
 */
#include "ui/text/NoGrowWrappingTextField.h"

#include "ui/support/TextBlock.h"

NoGrowWrappingTextField::NoGrowWrappingTextField(QWidget* parent) : BasicLabel(parent)
{
    setAlignment(Qt::AlignLeading | Qt::AlignTop);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
}

int NoGrowWrappingTextField::visibleLines() const
{
    const int lineHeight = textBlock(TextBlock::anyWidth, 1).height();
    return std::max(1, contentsRect().height() / std::max(1, lineHeight));
}
