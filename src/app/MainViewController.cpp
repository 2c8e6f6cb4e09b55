/*
 * Empties the tab by presenting a blank widget, and announces the first paint just once.
 */
#include "app/MainViewController.h"

#include "platform/Scheduler.h"
#include "ui/containers/LayoutHelpers.h"

void MainViewController::clear()
{
    myPresent(new QWidget, this);
}

void MainViewController::paintEvent(QPaintEvent*)
{
    if (!std::exchange(m_hasAppeared, true))
        callSoon(this, [this] { emit didFirstAppear(); });
}
