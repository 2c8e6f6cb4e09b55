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
    const QRect room = mainScreenRect(view) & view->window()->geometry();

    QRect frame = QStyle::alignedRect(view->layoutDirection(), edge, menuSize, target);
    frame.moveTop(target.bottom() + 1);
    if (frame.bottom() > room.bottom()) // over the end of the target, if there's no room beside it
        frame.moveBottom(target.top() - frame.height() >= room.top() ? target.top() - 1 : room.bottom());
    return fitRectOnMainScreen(frame, mainScreenRect(view)).topLeft();
}
