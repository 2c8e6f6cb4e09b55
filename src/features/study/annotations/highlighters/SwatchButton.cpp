/*
 * Draws a round button from a Swatch, which the two setters fill in and paintContent paints.
 * Changes show through update.
 */
#include "features/study/annotations/highlighters/SwatchButton.h"

#include "core/Colors.h"

SwatchButton::SwatchButton(int side, QWidget* parent) : HighlighterButton(parent)
{
    setFixedSize(side, side);
    // Divided by 2.0, as an odd side of 35 needs a radius of 17.5.
    setCornerRadius(side / 2.0);
    setMouseOverBackgroundColor(Colors::PaletteBrandPrimary.withAlpha(0.5));
}

void SwatchButton::setHighlighter(const LXHighlighter& shown)
{
    highlighter = shown;
    m_swatch = Swatch::of(shown);
    update();
}

void SwatchButton::setColor(LXHighlighterColorEnum color)
{
    // Changes the drawing only; the highlighter member keeps its value.
    m_swatch.color = color;
    update();
}

void SwatchButton::paintContent(QPainter& painter)
{
    // The ring follows the button's state at each painting, so the setters need not know of it.
    m_swatch.isSelected = isOn();
    m_swatch.paint(painter, rect());
}
