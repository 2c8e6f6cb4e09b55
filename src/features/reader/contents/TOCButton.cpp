/*
 * Measures and paints a contents row, with the title on the leading side and the page label on the
 * trailing side. The row's height and the painting use the same text blocks and widths, so a
 * change to one must be made to the other.
 */
#include "features/reader/contents/TOCButton.h"

#include "core/Colors.h"
#include "ui/support/Spacing.h"

namespace {

constexpr int pageWidth = 55;
// Four more than pageWidth, which keeps a gap between title and page.
constexpr int pageColumn = 59;
constexpr int oneLineHeight = 40;
constexpr int furtherLineHeight = 16;

} // namespace

TextBlock TOCButton::pageBlock() const
{
    return {pageLabel(), font(), pageWidth};
}

int TOCButton::textHeight(int rowWidth) const
{
    return std::max(titleBlock(rowWidth - pageColumn).height(), pageBlock().height());
}

int TOCButton::heightForWidth(int width) const
{
    // A title of three lines gives 40 + 16 * 2 = 72. The 1 keeps a row without text at 40.
    const int lines = std::max({titleBlock(width - pageColumn).lineCount(), pageBlock().lineCount(), 1});
    // The steps fall behind the text of a very long title.
    return std::max(oneLineHeight + furtherLineHeight * (lines - 1), textHeight(width) + Spacing::small);
}

void TOCButton::paintContent(QPainter& painter)
{
    // Centres the text by its top edge: in a row of 72, text 48 high starts at 12. Title and page
    // share that top, so their first lines stand level.
    const QRect box = rect().adjusted(0, (height() - pageLabelSize()) / 2, 0, 0);
    titleBlock(width() - pageColumn).draw(painter, box, currentTextColor(), Qt::AlignLeading | Qt::AlignTop);
    pageBlock().draw(painter, box, Colors::PaletteLightText, Qt::AlignTrailing | Qt::AlignTop);
}
