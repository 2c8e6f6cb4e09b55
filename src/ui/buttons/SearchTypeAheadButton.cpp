/*
 * Paints an image beside two single lines of text, which also serve as title and accessible
 * description.
 */
#include "ui/buttons/SearchTypeAheadButton.h"

#include "core/Colors.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"

SearchTypeAheadButton::SearchTypeAheadButton(QWidget* parent) : BasicButton(parent) {}

void SearchTypeAheadButton::setTexts(const AttributedText& top, const AttributedText& bottom)
{
    m_top = top;
    m_bottom = bottom;
    setTitle(top.text());
    setAccessibleDescription(bottom.text());
    // A repaint is enough, as the size hint doesn't depend on the texts.
    update();
}

void SearchTypeAheadButton::paintContent(QPainter& painter)
{
    constexpr int textIndent = 43;
    constexpr int lineHeight = 18;
    // The two lines meet at mid-height: at a height of 48, the first spans 6 to 24 and the second
    // 24 to 42.
    const QRect line(textIndent, height() / 2 - lineHeight, width() - textIndent - Spacing::medium,
                     lineHeight);

    paintImage(painter, mirrored({Spacing::medium, line.top(), Metrics::iconSize, lineHeight}));
    TextBlock(m_top, font(), line.width(), 1).draw(painter, mirrored(line), currentTextColor());
    TextBlock(m_bottom, font(), line.width(), 1)
        .draw(painter, mirrored(line.translated(0, lineHeight)), Colors::PaletteLightText);
}
