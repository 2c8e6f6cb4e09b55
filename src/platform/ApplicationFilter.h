#pragma once

#include <QCoreApplication>
#include <QPointer>

/// Has one `Filter` see every event of the application, which owns it, however often this is called.
template <class Filter>
void filterApplicationEvents()
{
    static QPointer<Filter> filter;
    if (filter)
        return;
    filter = new Filter(qApp);
    qApp->installEventFilter(filter);
}
