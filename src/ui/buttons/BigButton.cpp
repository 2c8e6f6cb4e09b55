#include "ui/buttons/BigButton.h"

#include "core/Colors.h"
#include "ui/support/FocusRing.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/support/TextBlock.h"

namespace {

constexpr int restingHeight = 40;
constexpr int sidePadding = 22;
constexpr int focusGrowth = 1;
constexpr int hoverGrowth = 2;
constexpr int growth = focusGrowth + hoverGrowth;
constexpr Shadow shadowUnderPointer{.color = Colors::black30, .offset = {4, 4}, .radius = 6};

} // namespace

BigButton::BigButton(QWidget* parent) : ButtonWithImageSpace(parent)
{
    setFont(Fonts::system(16));
    setCornerRadius(FocusRingShape::round);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    configure({});
    connect(this, &BasicButton::enteredTrackingArea, this,
            [this] { (isEnabled() ? shadowUnderPointer : Shadow()).applyTo(this); });
    connect(this, &BasicButton::leftTrackingArea, this, [this] { Shadow().applyTo(this); });
}

void BigButton::configure(const QString& title, bool brandColors, const QString& imageName)
{
    const DynamicColor ink = brandColors ? Colors::PaletteBrandPrimary : Colors::colorFFFFFF;
    setTextColor(ink);
    setMouseOverTextColor(ink);
    setBorder(ink, 2);
    setBackgroundColor(brandColors ? Colors::PaletteAllOnes : Colors::clear);
    setImage(imageName);
    applyTitle(title);
}

void BigButton::applyTitle(const QString& title)
{
    setTitle(title);
    setToolTip(title);
}

int BigButton::minWidth() const
{
    const int imageWidth = icon().isNull() ? 0 : iconSize().width() + imageSpacing();
    return TextBlock(title(), font()).width() + imageWidth + 2 * (sidePadding + growth);
}

QSize BigButton::sizeHint() const
{
    return {minWidth(), heightForWidth(0)};
}

int BigButton::heightForWidth(int) const
{
    return restingHeight + 2 * growth;
}

QFont BigButton::titleFont() const
{
    QFont shown = font();
    if (showsMouseOver() && !hasFocus())
        shown.setPixelSize(fontInfo().pixelSize() + 1);
    return shown;
}

/// Less than the padding, which the larger title grows into.
QMargins BigButton::contentInsets() const
{
    return {Spacing::small, 0, Spacing::small, 0};
}

void BigButton::paintBackground(QPainter& painter)
{
    const int inset =
        growth - (hasFocus() ? focusGrowth : 0) - (showsMouseOver() && !isDown() ? hoverGrowth : 0);
    surface().paint(painter, rect().marginsRemoved(QMargins() + inset));
}
