/*
 * Draws the placeholder over the finished field while `text()` is empty. As that includes composed
 * text, the placeholder goes away with the first character composed.
 */
#include "ui/text/TextFieldWithPlaceholder.h"

#include "core/Colors.h"
#include "ui/support/TextBlock.h"

#include <QPainter>

void TextFieldWithPlaceholder::setCustomPlaceholder(const AttributedText& placeholder)
{
    // Compared before `m_placeholder` is replaced: a name that came from the old placeholder
    // follows the new one, and a name set by the owner stays.
    if (accessibleName().isEmpty() || accessibleName() == m_placeholder.text())
        setAccessibleName(placeholder.text());
    m_placeholder = placeholder;
    update();
}

void TextFieldWithPlaceholder::paintEvent(QPaintEvent* event)
{
    BasicTextField::paintEvent(event);
    if (!text().isEmpty())
        return;
    QPainter painter(this);
    const QRect box = rect().marginsRemoved(textMargins());
    TextBlock(m_placeholder, font(), box.width(), 1)
        .draw(painter, box, Colors::PaletteUnselectedButton, Qt::AlignCenter);
}
