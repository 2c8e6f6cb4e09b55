/*
 * Finds the corner of a popup menu by trying four places around its target and keeping the one
 * that covers the least of it. The target is first cut to what the view shows, then moved to
 * screen coordinates. The places are fitted into the window's part of the screen before the whole
 * screen.
 */
#include "features/reader/selection/MenuPlacement.h"

#include "praxion/LXPopupMenuLocation.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/support/Spacing.h"

#include <QStyle>

namespace {

// QRect::bottom() and right() lie inside the rectangle, so the extra 1 leaves exactly `tiny`
// pixels free.
constexpr int gap = Spacing::tiny + 1;

int sharedArea(const QRect& one, const QRect& other)
{
    const QRect shared = one & other;
    return shared.width() * shared.height();
}

} // namespace

QPoint menuOrigin(const LXPopupMenuLocation& location, QSize menuSize)
{
    const QWidget* view = location.view();
    const QRect inSight = location.targetRect() & view->rect();
    const QRect target = (inSight.isEmpty() ? QRect(view->rect().center(), QSize(1, 1)) : inSight)
                             .translated(view->mapToGlobal(QPoint()));

    const QRect inLine =
        QStyle::alignedRect(view->layoutDirection(), Qt::AlignLeading | Qt::AlignTop, menuSize, target);
    QRect below = inLine, above = inLine, right = inLine, left = inLine;
    below.moveTop(target.bottom() + gap);
    above.moveBottom(target.top() - gap);
    right.moveLeft(target.right() + gap);
    left.moveRight(target.left() - gap);

    // It leaves the window only for the sake of the target.
    const QRect screen = mainScreenRect(view);
    QRect best;
    // Only a smaller overlap replaces `best`, so a tie keeps the earlier place: below before
    // above, window before screen.
    for (const QRect& room : {screen & view->window()->geometry(), screen}) {
        for (const QRect& place : {below, above, right, left}) {
            const QRect frame = fitRectOnMainScreen(place, room);
            if (best.isNull() || sharedArea(frame, target) < sharedArea(best, target))
                best = frame;
        }
    }
    return best.topLeft();
}
