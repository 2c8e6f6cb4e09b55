#include "features/study/searchresults/SearchResultsTextButton.h"

namespace {

constexpr int verticalMargin = 14;
constexpr int narrowestPageColumn = 24;

} // namespace

TextBlock SearchResultsTextButton::excerpt(int rowWidth) const
{
    return titleBlock(rowWidth - std::max(narrowestPageColumn, pageLabelWidth(rowWidth)), 2);
}

int SearchResultsTextButton::heightForWidth(int width) const
{
    return excerpt(width).height() + 2 * verticalMargin;
}

void SearchResultsTextButton::paintContent(QPainter& painter)
{
    excerpt(width()).draw(painter, rect().adjusted(0, verticalMargin, 0, 0), currentTextColor(),
                          Qt::AlignLeading | Qt::AlignTop);
    paintPageLabel(painter, verticalMargin);
}
