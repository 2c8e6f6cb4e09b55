#include "platform/web/WebEngine.h"

#include <QQuickWidget>
#include <QQuickWindow>

#include <gtest/gtest.h>

TEST(WebEngineTest, AViewIsToldOfMovesOfWhatHoldsIt)
{
    QWidget window;
    auto* panel = new QWidget(&window);
    auto* view = new QWidget;
    auto* surface = new QQuickWidget(view);
    WebEngine::followMoves(view);
    view->setParent(panel); // as when a panel takes in what was made before it
    window.show();

    panel->move(126, 40);
    EXPECT_EQ(surface->quickWindow()->position(), surface->mapToGlobal(QPoint()));
}
