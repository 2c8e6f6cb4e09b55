/*
 * Splits a row between the hit's text and its page label. heightForWidth and paintContent share
 * excerptWidth and mostLines, so the measured height fits what is drawn.
 */
#include "features/study/searchresults/SearchResultsTextButton.h"

namespace {

constexpr int verticalMargin = 14;
constexpr int narrowestPageColumn = 24;
constexpr int mostLines = 2;

} // namespace

int SearchResultsTextButton::excerptWidth(int rowWidth) const
{
    // In a row 300 wide, a label of 18 leaves 276 for the text, and one of 40 leaves 260.
    return rowWidth - std::max(narrowestPageColumn, pageLabelWidth(rowWidth));
}

int SearchResultsTextButton::heightForWidth(int width) const
{
    return titleBlock(excerptWidth(width), mostLines).height() + 2 * verticalMargin;
}

void SearchResultsTextButton::paintContent(QPainter& painter)
{
    paintPageLabel(painter, verticalMargin);

    // A book in another script than the interface's has its own leading edge.
    const int column = excerptWidth(width());
    painter.setLayoutDirection(title().isRightToLeft() ? Qt::RightToLeft : Qt::LeftToRight);
    titleBlock(column, mostLines)
        .draw(painter, mirrored({0, verticalMargin, column, height()}), currentTextColor(),
              Qt::AlignLeading | Qt::AlignTop);
    painter.setLayoutDirection(layoutDirection());
}
