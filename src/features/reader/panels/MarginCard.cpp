/*
 * Gives a card its rounded surface, its margins and a coloured line that follows the card's
 * height. The line is a child view, so presses on it are passed on as presses of the card.
 */
#include "features/reader/panels/MarginCard.h"

#include "core/Colors.h"
#include "ui/support/Accessibility.h"
#include "ui/support/PlainText.h"

#include <QStyle>

namespace {

constexpr int inset = 12;
constexpr int lineWidth = 4;
constexpr int textInset = 24;

} // namespace

MarginCard::MarginCard(QWidget* parent) : BasicView(parent), m_line(new BasicView(this))
{
    setSurface({.background = Colors::PaletteAllOnes, .cornerRadius = cornerRadius});
    // The wider margin goes to the leading side: the line covers 12 to 16, which leaves 8 pixels
    // before the text at 24.
    setContentsMargins(isRightToLeft() ? inset : textInset, inset, isRightToLeft() ? textInset : inset,
                       inset);
    m_line->setCornerRadius(lineWidth);
    setAccessibilityHidden(m_line);
    connect(m_line, &BasicView::pressed, this, &BasicView::pressed);
}

void MarginCard::setLine(DynamicColor color, const QString& meaning)
{
    m_line->setBackgroundColor(color);
    setPlainToolTip(m_line, meaning);
}

void MarginCard::resizeEvent(QResizeEvent*)
{
    // Mirrored for right-to-left layouts: in a card 200 wide, the line's left edge moves from 12
    // to 184.
    m_line->setGeometry(
        QStyle::visualRect(layoutDirection(), rect(), {inset, inset, lineWidth, height() - 2 * inset}));
}
