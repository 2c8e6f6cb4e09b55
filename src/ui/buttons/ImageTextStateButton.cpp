/*
 * A toggle, new images and new looks all end in `showState()`, which hands the colours and image
 * of the present state to the base class. The base class then paints as usual.
 */
#include "ui/buttons/ImageTextStateButton.h"

#include "core/Colors.h"

ImageTextStateButton::ImageTextStateButton(const QString& title, QWidget* parent)
    : ButtonWithImageSpace(title, {}, parent)
{
    setLook(Look::Bordered);
    setCheckable(true);
    setLooks({Colors::PaletteAllOnes, Colors::PaletteBrightText},
             {Colors::PaletteBrandPrimary, Colors::PaletteAllOnes});
    // The signal's argument is dropped: `showState()` asks `isOn()` itself, so the setters can
    // call it too.
    connect(this, &QAbstractButton::toggled, this, &ImageTextStateButton::showState);
}

void ImageTextStateButton::setImages(const QString& unselected, const QString& selected)
{
    m_unselectedImage = unselected;
    m_selectedImage = selected;
    showState();
}

void ImageTextStateButton::setLooks(StateLook off, StateLook on)
{
    m_off = off;
    m_on = on;
    showState();
}

void ImageTextStateButton::showState()
{
    const StateLook& look = isOn() ? m_on : m_off;
    setBackgroundColor(look.fill);
    setTextColor(look.text);
    setImage(isOn() ? m_selectedImage : m_unselectedImage);
}
