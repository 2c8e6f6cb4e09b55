#pragma once

#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/support/Driving.h"

#include <QSignalSpy>
#include <QTest>
#include <QVBoxLayout>
#include <gtest/gtest.h>

/// An active window to put controls in, with time that passes only when told to.
class ControlTest : public testing::Test
{
protected:
    void SetUp() override
    {
        window.resize(400, 400);
        showAndActivate(window);
    }

    template <class T, class... Arguments>
    T* add(Arguments&&... arguments)
    {
        auto* widget = new T(std::forward<Arguments>(arguments)...);
        column->addWidget(widget);
        widget->show();
        drainEvents();
        return widget;
    }

    /// The way X11 delivers a held key: each repeat is a release and a press.
    static void holdKey(QWidget* widget, Qt::Key key, int repeats)
    {
        QTest::keyPress(widget, key);
        for (int i = 0; i < 2 * repeats; ++i)
            QTest::simulateEvent(widget, i % 2 == 1, key, {}, {}, true);
    }

    ManualScheduler scheduler;
    QWidget window;
    QVBoxLayout* column = new QVBoxLayout(&window);
};
