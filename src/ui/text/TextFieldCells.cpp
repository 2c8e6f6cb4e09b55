/*
 * Sets up labels and a field for use as cells, and measures text for them. The underlined label
 * does its own painting: it lays its text out with the limit from `visibleLines`, draws bars from
 * that layout, and has `BasicLabel` paint the text on top.
 */
#include "ui/text/TextFieldCells.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"
#include "ui/support/TextBlock.h"

#include <QPainter>
#include <QStyle>

int boundingHeight(const AttributedText& text, int width, int maxRows)
{
    return TextBlock(text, Fonts::system(16), width, maxRows).height();
}

NoBorderVerticallyCenteredTextFieldCell::NoBorderVerticallyCenteredTextFieldCell(const QString& text,
                                                                                 QWidget* parent)
    : BasicLabel(text, parent)
{
    setMaxLines(2);
    setAlignment(Qt::AlignLeading | Qt::AlignVCenter);
}

VerticallyCenteredTextFieldCell::VerticallyCenteredTextFieldCell(QWidget* parent) : BasicTextField(parent)
{
    setBorder(Colors::PaletteUnselectedButton);
    setCornerRadius(4);
}

UnderlinedTextFieldCell::UnderlinedTextFieldCell(const QString& text, QWidget* parent)
    : BasicLabel(text, parent)
{
    setFont(Fonts::system(14));
    setAlignment(Qt::AlignLeading | Qt::AlignTop);
    setWordWrap(true);
}

void UnderlinedTextFieldCell::setUnderlineColor(DynamicColor color)
{
    m_underlineColor = color;
    update();
}

/// Any limit has the label paint the same layout that the bars are measured on.
int UnderlinedTextFieldCell::visibleLines() const
{
    // At least 1, since a limit of 0 would stand for all lines.
    return std::max(1, contentsRect().height() / fontMetrics().height());
}

void UnderlinedTextFieldCell::paintEvent(QPaintEvent* event)
{
    constexpr int barHeight = 3;
    const TextBlock text = textBlock(width(), visibleLines());
    // The divisor is kept above 0 for a layout without lines.
    const int lineHeight = text.height() / std::max(1, text.lineCount());
    QPainter painter(this);
    for (int line = 0; line < std::min(2, text.lineCount()); ++line) {
        const QRect bar(contentsRect().topLeft() + QPoint(0, (line + 1) * lineHeight - 2),
                        QSize(text.lineWidth(line), barHeight));
        painter.fillRect(QStyle::visualRect(layoutDirection(), contentsRect(), bar),
                         m_underlineColor.resolved());
    }
    painter.end();
    BasicLabel::paintEvent(event);
}
