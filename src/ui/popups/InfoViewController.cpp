#include "ui/popups/InfoViewController.h"

#include "ui/images/TintedImageView.h"
#include "ui/popups/Popup.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/BasicLabel.h"

#include <QHBoxLayout>

namespace {

constexpr int textWidth = 200;
constexpr int imageSide = 24;
constexpr int padding = 12;

} // namespace

InfoViewController::InfoViewController(const QString& text, const QString& imageName, QWidget* parent)
    : QWidget(parent)
{
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(padding, Spacing::small, padding, Spacing::small);
    row->setSpacing(padding);
    if (!imageName.isEmpty())
        row->addWidget(new TintedImageView(imageName, imageSide, Colors::PaletteAllOnes));

    auto* label = new BasicLabel(text, Fonts::semibold(13), Colors::PaletteAllOnes);
    label->setWordWrap(true);
    label->setFixedWidth(textWidth);
    row->addWidget(label);
}

void InfoViewController::showEvent(QShowEvent*)
{
    if (Popup* popup = Popup::containing(this))
        popup->setBackgroundColor(Colors::PaletteBrandPrimary);
}
