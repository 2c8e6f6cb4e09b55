/*
 * Shows a fixed heading and explanation, centred at the top of the tab, with nothing to load or
 * update.
 */
#include "features/library/details/NoAccessibilityClaimsViewController.h"

#include "core/Colors.h"
#include "ui/support/Fonts.h"
#include "ui/support/Spacing.h"
#include "ui/text/HeaderTextField.h"

#include <QBoxLayout>

NoAccessibilityClaimsViewController::NoAccessibilityClaimsViewController(QWidget* parent) : QWidget(parent)
{
    auto* heading = new HeaderTextField(tr("No Accessibility Info Available"));
    heading->setFont(Fonts::bold(14));
    auto* description = new BasicLabel(
        tr("The publisher of this title has not provided any details on the accessibility features "
           "that may be included. You should contact them for more information."),
        Fonts::system(14), Colors::PaletteBrightText);
    description->setWordWrap(true);
    description->setAlignment(Qt::AlignHCenter);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(QMargins() + Spacing::huge);
    column->setSpacing(Spacing::small);
    column->addWidget(heading, 0, Qt::AlignHCenter);
    // Added without an alignment, unlike the heading, so that the label gets the full width to
    // wrap in. Its text is centred by the label itself.
    column->addWidget(description);
    column->addStretch();
}
