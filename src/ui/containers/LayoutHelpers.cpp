/*
 * Embeds views in a parent through its layout, making a grid without margins when it has none.
 */
#include "ui/containers/LayoutHelpers.h"
#include "ui/support/Discard.h"

#include <QGridLayout>
#include <QWidget>

namespace {

QLayout* fillingLayout(QWidget* view)
{
    if (!view->layout())
        (new QGridLayout(view))->setContentsMargins({});
    return view->layout();
}

} // namespace

void addFullViewConstraints(QWidget* subView, QWidget* mainView)
{
    QLayout* layout = fillingLayout(mainView);
    // A grid cell can hold several widgets, so views overlap there instead of sitting side by
    // side.
    if (auto* grid = qobject_cast<QGridLayout*>(layout))
        grid->addWidget(subView, 0, 0);
    else
        layout->addWidget(subView);
}

void myPresent(QWidget* newViewController, QWidget* parentView)
{
    QLayout* layout = fillingLayout(parentView);
    while (const std::unique_ptr<QLayoutItem> item{layout->takeAt(0)}) {
        // `takeAt` gives up the item but leaves its widget alive. The new view is spared, so it
        // can be presented again.
        if (item->widget() != newViewController)
            discard(item->widget());
    }
    addFullViewConstraints(newViewController, parentView);
    newViewController->show();
    // Lays the view out now rather than at a later event.
    layout->activate();
}
