#pragma once

#include "ui/buttons/BasicButton.h"
#include "ui/support/TextBlock.h"

/// What the rows that lead to a page share: wrapped text, the page's label at the trailing edge, and a
/// height that follows the width.
class PageRowButton : public BasicButton
{
    Q_OBJECT

public:
    const AttributedText& pageLabel() const { return m_pageLabel; }
    void setPageLabel(const AttributedText& label);

    /// The title in looks of its own, until `setTitle` gives another.
    void setAttributedTitle(const AttributedText& title);

    QSize sizeHint() const override { return {240, heightForWidth(width())}; }
    QSize minimumSizeHint() const override { return {0, 0}; }

protected:
    explicit PageRowButton(QWidget* parent);

    TextBlock titleBlock(int width, int maxLines = TextBlock::anyLines) const;
    /// With the gap before it, and at most a third of the row; 0 without a label.
    int pageLabelWidth(int rowWidth) const;
    void paintPageLabel(QPainter& painter, int top) const;

private:
    AttributedText m_title;
    AttributedText m_pageLabel;
};
