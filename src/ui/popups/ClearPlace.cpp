#include "ui/popups/ClearPlace.h"

#include "ui/popups/Popup.h"
#include "ui/support/Spacing.h"

#include <QAbstractButton>
#include <QAbstractScrollArea>
#include <QLineEdit>
#include <QMenuBar>
#include <QScrollBar>
#include <QSlider>
#include <QTabBar>

namespace {

constexpr int tallestControl = 64;

bool isScrolled(const QWidget* view)
{
    const auto* area = qobject_cast<const QAbstractScrollArea*>(view);
    return area && area->verticalScrollBar()->value() > area->verticalScrollBar()->minimum();
}

template <class... Kinds>
bool isOneOf(const QWidget* view)
{
    return (qobject_cast<const Kinds*>(view) || ...);
}

void collectControls(const QWidget* parent, ScrolledControls scrolled, QList<QRect>& frames)
{
    for (const QWidget* view : parent->findChildren<QWidget*>(Qt::FindDirectChildrenOnly)) {
        if (!view->isVisible() || view->isWindow() || isOneOf<Popup>(view)
            || (scrolled == ScrolledControls::Ignored && isScrolled(view)))
            continue;
        if (view->height() <= tallestControl
            && isOneOf<QAbstractButton, QLineEdit, QSlider, QTabBar, QMenuBar>(view))
            frames.append(view->visibleRegion().boundingRect().translated(view->mapToGlobal(QPoint())));
        else
            collectControls(view, scrolled, frames);
    }
}

} // namespace

QList<QRect> framesOfControls(const QWidget* window, ScrolledControls scrolled)
{
    QList<QRect> frames;
    collectControls(window, scrolled, frames);
    return frames;
}

QRect clearPlace(const QRect& frame, int reach, const QList<QRect>& controls)
{
    // A bar has as much room below its buttons as a message keeps from the bar.
    constexpr QMargins clearance(0, Spacing::medium, 0, Spacing::medium);
    const auto coveredArea = [&](const QRect& place) {
        int area = 0;
        for (const QRect& control : controls) {
            const QRect covered = control & (place + clearance);
            area += covered.width() * covered.height();
        }
        return area;
    };

    QList<QRect> places{frame};
    for (int distance = Spacing::tiny; distance <= std::abs(reach); distance += Spacing::tiny)
        places.append(frame.translated(0, reach < 0 ? -distance : distance));
    return std::ranges::min(places, {}, coveredArea);
}
