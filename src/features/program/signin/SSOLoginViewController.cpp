/*
 * Stacks a fixed status text over a progress indicator that runs from the start. Equal stretches
 * above and below keep the pair in the middle at any height, and nothing here changes after
 * construction.
 */
#include "features/program/signin/SSOLoginViewController.h"

#include "core/Colors.h"
#include "features/program/signin/StatusText.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>

SSOLoginViewController::SSOLoginViewController()
{
    setBackgroundColor(Colors::PaletteAllOnes);
    auto* progress = new ProgressIndicatorViewController;

    auto* column = new QVBoxLayout(this);
    column->setSpacing(Spacing::medium);
    column->addStretch();
    column->addWidget(new StatusText(tr("Signing In"), tr("Processing sign in URL")));
    column->addWidget(progress, 0, Qt::AlignHCenter);
    column->addStretch();
    progress->showProgress(true);
}
