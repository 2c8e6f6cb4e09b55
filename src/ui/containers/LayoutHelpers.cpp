#include "ui/containers/LayoutHelpers.h"

#include <QGridLayout>
#include <QWidget>

namespace {

QGridLayout* fillingLayout(QWidget* view)
{
    if (!view->layout())
        (new QGridLayout(view))->setContentsMargins({});
    auto* grid = qobject_cast<QGridLayout*>(view->layout());
    Q_ASSERT_X(grid, "fillingLayout", "a view that is filled has no layout of its own");
    return grid;
}

} // namespace

void addFullViewConstraints(QWidget* subView, QWidget* mainView)
{
    fillingLayout(mainView)->addWidget(subView, 0, 0);
}

void myPresent(QWidget* newViewController, QWidget* parentView)
{
    QGridLayout* layout = fillingLayout(parentView);
    while (const std::unique_ptr<QLayoutItem> item{layout->takeAt(0)}) {
        if (QWidget* former = item->widget(); former && former != newViewController) {
            former->hide();
            former->deleteLater(); // it may be the view that asked for the change
        }
    }
    addFullViewConstraints(newViewController, parentView);
    newViewController->show();
    layout->activate();
}
