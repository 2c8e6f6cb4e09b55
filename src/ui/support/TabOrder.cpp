#include "ui/support/TabOrder.h"

#include <QWidget>

namespace {

/// The window's widgets in Tab order, beginning at `start`.
QWidgetList chainFrom(QWidget* start)
{
    QWidgetList chain{start};
    while (chain.last()->nextInFocusChain() != start)
        chain.append(chain.last()->nextInFocusChain());
    return chain;
}

/// Qt stops at a widget with a focus proxy whatever its own policy.
bool mayBeStop(const QWidget* widget)
{
    return widget->focusPolicy() & Qt::TabFocus || widget->focusProxy();
}

bool stopsComeFirstIn(const QWidgetList& chain, const QWidgetList& wanted)
{
    QWidgetList stops;
    std::ranges::copy_if(wanted, std::back_inserter(stops), mayBeStop);
    QWidgetList actual;
    std::ranges::copy_if(chain, std::back_inserter(actual), mayBeStop);
    return actual.first(stops.size()) == stops;
}

/// `setTabOrder` passes over a widget that takes no focus, and drags along all that lies between a
/// widget and its proxy. So for the moment each is made an ordinary stop.
void link(const QWidgetList& widgets)
{
    QList<std::pair<QWidget*, QWidget*>> proxies;
    QList<Qt::FocusPolicy> policies;
    for (QWidget* widget : widgets) {
        if (QWidget* proxy = widget->focusProxy())
            proxies.emplaceBack(widget, proxy);
        policies.append(widget->focusPolicy());
        widget->setFocusProxy(nullptr);
        widget->setFocusPolicy(Qt::TabFocus);
    }
    for (qsizetype i = 1; i < widgets.size(); ++i)
        QWidget::setTabOrder(widgets[i - 1], widgets[i]);
    for (qsizetype i = 0; i < widgets.size(); ++i)
        widgets[i]->setFocusPolicy(policies[i]);
    for (const auto& [widget, proxy] : std::as_const(proxies))
        widget->setFocusProxy(proxy);
}

} // namespace

void arrangeTabOrder(const QWidgetList& regions)
{
    const QWidgetList chain = chainFrom(regions.first());
    QWidgetList wanted;
    for (const QWidget* region : regions) {
        std::ranges::copy_if(chain, std::back_inserter(wanted), [region](const QWidget* widget) {
            return region && region->isAncestorOf(widget);
        });
    }
    if (!stopsComeFirstIn(chain, wanted))
        link(wanted);
}

void leaveTabOrder(QWidget* view)
{
    for (QWidget* widget : view->findChildren<QWidget*>() + QWidgetList{view}) {
        if (widget->focusPolicy() & Qt::TabFocus && widget->window() == view->window())
            widget->setFocusPolicy(Qt::ClickFocus);
    }
}
