/*
 * Holds two looks and hands the current one's image and colour to the base button. Both image
 * setters go through `replace`, which ends in `setUsingBaseImage`, so a change to the look in use
 * shows at once.
 */
#include "ui/buttons/TintedImageButton.h"

#include "core/Colors.h"
#include "ui/support/FocusRing.h"

TintedImageButton::TintedImageButton(QWidget* parent) : TintedImageButton({}, {}, parent) {}

TintedImageButton::TintedImageButton(const QString& imageName, const QString& toolTip, QWidget* parent)
    : BasicButton(parent)
{
    setToolTip(toolTip);
    setIconSize({20, 20});
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    setCornerRadius(FocusRingShape::round);
    setCircleOnMouseOver(true);
    setBaseImage(imageName);
}

void TintedImageButton::setBaseImage(const QString& name, std::optional<DynamicColor> color, bool onCircle)
{
    replace(m_base, {name, color, onCircle});
}

void TintedImageButton::setAltImage(const QString& name, std::optional<DynamicColor> color)
{
    replace(m_alt, {name, color});
}

void TintedImageButton::replace(Tinted& look, const Tinted& replacement)
{
    // Returning here keeps the old colour and circle too, not just the old name.
    if (replacement.name.isEmpty())
        return;
    look = replacement;
    setUsingBaseImage(m_usingBaseImage);
}

void TintedImageButton::setUsingBaseImage(bool usingBase)
{
    m_usingBaseImage = usingBase;
    // `current` falls back to the base look while the other has no name, so switching too early
    // leaves the image as it is.
    setImage(current().name);
    setImageColor(current().color);
}

void TintedImageButton::paintBackground(QPainter& painter)
{
    // Painted first, so that the circle lies beneath what the base class paints.
    if (m_usingBaseImage && m_base.onCircle)
        paintCircle(painter, Colors::PaletteCircleOver);
    BasicButton::paintBackground(painter);
}
