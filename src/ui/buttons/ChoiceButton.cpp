/*
 * Paints the mark as the button's background and leaves the title to the base class, which the
 * left inset moves past the mark. A subclass adds only what lies on the filled mark.
 */
#include "ui/buttons/ChoiceButton.h"

#include "core/Colors.h"
#include "ui/support/Spacing.h"

namespace {

constexpr int markSide = 18;

} // namespace

ChoiceButton::ChoiceButton(const QString& title, qreal markRadius, QWidget* parent)
    : ButtonWithImageSpace(title, {}, parent), m_markRadius(markRadius)
{
    setCheckable(true);
    setCentered(false);
    setImageSpacing(Spacing::small);
    // Takes back the colour that the base constructor set; the mark's border shows the pointer
    // instead.
    setMouseOverTextColor(std::nullopt);
}

int ChoiceButton::heightForWidth(int width) const
{
    // A single line needs less room than a push button.
    const int height = ButtonWithImageSpace::heightForWidth(width);
    // Heights up to `controlHeight` become `Spacing::large`; a greater one, as of a wrapped title,
    // stays.
    return height > Metrics::controlHeight ? height : Spacing::large;
}

QMargins ChoiceButton::contentInsets() const
{
    return {markSide + Spacing::small, 0, 0, 0};
}

void ChoiceButton::paintBackground(QPainter& painter)
{
    // Centred in the height: in a button 24 high the mark starts at 3.
    const QRect mark = mirrored({0, (height() - markSide) / 2, markSide, markSide});
    const DynamicColor accent = isEnabled() ? Colors::PaletteBrandPrimary : Colors::PaletteUnselectedButton;
    const Surface on{.background = isDown() ? Colors::PaletteBrandSecondary : accent,
                     .cornerRadius = m_markRadius};
    const Surface off{.background = isDown() ? Colors::ThemeColor2A : Colors::PaletteAllOnes,
                      .borderColor = showsMouseOver() ? accent : Colors::controlBorder,
                      .borderWidth = 1,
                      .cornerRadius = m_markRadius};
    (isOn() ? on : off).paint(painter, mark);
    if (isOn())
        paintOnMark(painter, mark);
}
