/*
 * Keeps a row's styled title and trailing label, and measures and paints them for subclasses. Both
 * setters ask for new geometry as well as a repaint, since the size hint follows from the width.
 */
#include "ui/buttons/PageRowButton.h"

#include "core/Colors.h"
#include "ui/support/Spacing.h"

PageRowButton::PageRowButton(QWidget* parent) : BasicButton(parent)
{
    setHeightFollowsWidth(true);
}

void PageRowButton::setPageLabel(const AttributedText& label)
{
    m_pageLabel = label;
    updateGeometry();
    update();
}

void PageRowButton::setAttributedTitle(const AttributedText& title)
{
    m_title = title;
    setTitle(title.text());
    updateGeometry();
    update();
}

TextBlock PageRowButton::titleBlock(int width, int maxLines) const
{
    // A later `setTitle` makes the two texts differ, and the plain title then replaces the styled
    // one.
    return {m_title.text() == title() ? m_title : AttributedText(title()), font(), width, maxLines};
}

int PageRowButton::pageLabelWidth(int rowWidth) const
{
    // In a row 300 wide, the label takes at most 100, plus the gap.
    return m_pageLabel.isEmpty()
               ? 0
               : std::min(TextBlock(m_pageLabel, font()).width(), rowWidth / 3) + Spacing::small;
}

void PageRowButton::paintPageLabel(QPainter& painter, int top) const
{
    TextBlock(m_pageLabel, font(), width() / 3, 1)
        .draw(painter, rect().adjusted(0, top, 0, 0), Colors::PaletteLightText,
              Qt::AlignTrailing | Qt::AlignTop);
}
