/*
 * Embeds a progress indicator in its own layout and shows it explicitly, since the indicator hides
 * itself when built.
 */
#include "ui/containers/LoadingViewController.h"

#include "ui/containers/LayoutHelpers.h"
#include "ui/containers/ProgressIndicatorViewController.h"

LoadingViewController::LoadingViewController(QWidget* parent) : QWidget(parent)
{
    auto* indicator = new ProgressIndicatorViewController;
    addFullViewConstraints(indicator, this);
    indicator->showProgress(true);
}
