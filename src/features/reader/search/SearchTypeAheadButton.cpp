/*
 * Measures and paints a suggestion row, whose height follows its width because the upper text
 * wraps. heightForWidth() and paintContent() build the upper block with the same font, width and
 * line limit, and must go on doing so, or the lower line would be cut off or leave a gap.
 */
#include "features/reader/search/SearchTypeAheadButton.h"

#include "core/Colors.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"

namespace {

constexpr int textIndent = 43;
constexpr int lineHeight = 18;
constexpr int mostTopLines = 3;

int textWidth(int rowWidth)
{
    return rowWidth - textIndent - Spacing::medium;
}

} // namespace

SearchTypeAheadButton::SearchTypeAheadButton(QWidget* parent) : BasicButton(parent)
{
    setHeightFollowsWidth(true);
}

void SearchTypeAheadButton::setTexts(const AttributedText& top, const AttributedText& bottom)
{
    m_top = top;
    m_bottom = bottom;
    setTitle(top.text());
    setAccessibleDescription(bottom.text());
    updateGeometry();
    update();
}

int SearchTypeAheadButton::heightForWidth(int width) const
{
    const int top = TextBlock(m_top, font(), textWidth(width), mostTopLines).height();
    // An upper block 36 high with a lower line gives 36 + 18 plus the two margins; without one,
    // the 18 is dropped.
    return top + (m_bottom.isEmpty() ? 0 : lineHeight) + 2 * Spacing::small;
}

void SearchTypeAheadButton::paintContent(QPainter& painter)
{
    const TextBlock top(m_top, font(), textWidth(width()), mostTopLines);
    const QRect topBox(textIndent, Spacing::small, textWidth(width()), top.height());
    const QRect bottomBox(textIndent, topBox.bottom() + 1, topBox.width(), lineHeight);

    // The image box is one line high, so the image stays beside the first line however many
    // follow.
    paintImage(painter, mirrored({Spacing::medium, topBox.top(), Metrics::iconSize, lineHeight}));
    top.draw(painter, mirrored(topBox), currentTextColor());
    TextBlock(m_bottom, font(), bottomBox.width(), 1)
        .draw(painter, mirrored(bottomBox), Colors::PaletteLightText);
}
