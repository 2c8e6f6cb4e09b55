#include "features/reader/selection/MenuPlacement.h"

#include "praxion/LXPopupMenuLocation.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/support/Spacing.h"

#include <QStyle>

QPoint menuOrigin(const LXPopupMenuLocation& location, QSize menuSize, Qt::Alignment edge)
{
    const QWidget* view = location.view();
    const QRect inSight = location.targetRect() & view->rect();
    const QRect target = (inSight.isEmpty() ? QRect(view->rect().center(), QSize(1, 1)) : inSight)
                             .translated(view->mapToGlobal(QPoint()))
                             .marginsAdded({0, Spacing::tiny, 0, Spacing::tiny});
    const QRect screen = mainScreenRect(view);

    QRect frame = QStyle::alignedRect(view->layoutDirection(), edge, menuSize, target);
    frame.moveTop(target.bottom() + 1);
    if (frame.bottom() > screen.bottom() && target.top() - frame.height() >= screen.top())
        frame.moveBottom(target.top() - 1);
    return frame.topLeft();
}
