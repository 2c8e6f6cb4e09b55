/*
 * Tests the containers that hold other views, together with the progress indicator, the animation
 * helper and the image loader. Tests that involve animation install a manual clock first and move
 * it by exact amounts, so they can check a state halfway through. Where a change arrives through
 * posted events or a deferred deletion, the test drains the loop before it looks.
 */
#include "core/Theme.h"
#include "formats/Images.h"
#include "platform/Appearance.h"
#include "support/ManualScheduler.h"
#include "support/Waiting.h"
#include "ui/containers/LayoutHelpers.h"
#include "ui/containers/ProgressIndicatorViewController.h"
#include "ui/containers/StackViewController.h"
#include "ui/containers/TabButton.h"
#include "ui/containers/TabbedViewController.h"
#include "ui/images/LXImageHandler.h"
#include "ui/support/Accessibility.h"
#include "ui/support/Animate.h"
#include "ui/support/Driving.h"

#include <QLabel>
#include <QTemporaryDir>
#include <gtest/gtest.h>

TEST(TabStrip, NamesItsTabsSwitchesViewsAndFallsBackToIcons)
{
    ManualScheduler time;
    installTheme();
    TabbedViewController tabs;
    tabs.updateTabTitles({{.title = "Content", .count = "12", .viewController = new QLabel("Hits")},
                          {.title = "Figures", .count = "7", .viewController = new QLabel("Pictures")},
                          {.title = "Workbook"}});
    tabs.resize(500, 200);
    showAndActivate(tabs);
    // With the widths of the three labels added, this is the narrowest strip that still shows its
    // titles. One pixel less switches to icons, as the two resizes below show.
    int needed = 111;
    for (const char* label : {"Content 12", "Figures 7", "Workbook"})
        needed += tabs.tabButton(1)->fontMetrics().horizontalAdvance(label);
    EXPECT_TRUE(isShowing("Tab bar, 3 tabs"));
    EXPECT_TRUE(isShowing("Hits"));
    EXPECT_EQ(findNamed("Content 12")->toolTip(), "Tab 1 of 3, selected");
    EXPECT_EQ(findNamed("Figures 7")->toolTip(), "Tab 2 of 3, not selected");

    findNamed("Content 12")->setFocus();
    // The click has to take the keyboard focus along, so that the arrow key continues from
    // "Figures 7".
    click("Figures 7");
    EXPECT_FALSE(isShowing("Hits"));
    EXPECT_EQ(focusedName(), "Figures 7");
    pressKey(Qt::Key_Right);
    // Tabs are counted from 1. The third has no view, so the pictures of the second stay visible.
    EXPECT_EQ(tabs.selectedTab(), 3);
    EXPECT_TRUE(isShowing("Pictures"));

    tabs.resize(needed - 1, 200);
    drainEvents();
    // Beside its icon a tab keeps only its count. "Workbook" has none and shrinks to 21 pixels,
    // yet both are still found by their full names.
    EXPECT_EQ(findNamed<TabButton>("Figures 7")->title(), "7");
    EXPECT_EQ(findNamed("Workbook")->width(), 21);
    tabs.resize(needed, 200);
    drainEvents();
    EXPECT_FALSE(tabs.tabButton(2)->showsIcon());
}

TEST(Containers, PresentingReplacesWhatWasEmbedded)
{
    QWidget parent;
    parent.resize(300, 200);
    parent.show();
    const QPointer first = new QWidget;
    const QPointer second = new QWidget;
    myPresent(first, &parent);
    myPresent(second, &parent);
    // Presenting the view that is already there must not delete it as if it were being replaced.
    myPresent(second, &parent);
    EXPECT_EQ(second->geometry(), parent.rect());
    // The replaced view is deleted later by the event loop; only then does its QPointer become
    // empty.
    drainEvents();
    EXPECT_FALSE(first);
    EXPECT_TRUE(second && second->isVisible());
}

TEST(Containers, AStackScrollsAnItemToItsTop)
{
    StackViewController stack;
    // Five items of 100 make at least 500 pixels in a view of 150. The third starts at 200 or
    // below, with enough content after it to bring it right to the top.
    for (int count = 0; count < 5; ++count)
        stack.addItem(new QWidget)->setFixedHeight(100);
    stack.resize(200, 150);
    showAndActivate(stack);
    QWidget* third = stack.itemVCs()[2];
    stack.scrollToItem(third);
    EXPECT_EQ(third->mapTo(&stack, QPoint()), QPoint());
    EXPECT_EQ(third->width(), stack.viewport()->width());

    stack.removeAllItems();
    EXPECT_TRUE(stack.itemVCs().isEmpty());
}

TEST(ProgressIndicator, StartsHiddenAndAnimatesOnlyWhileOnScreen)
{
    ManualScheduler time;
    QWidget window;
    auto* indicator = new ProgressIndicatorViewController(ProgressType::FiveDots, &window);
    showAndActivate(window);
    EXPECT_FALSE(isShowing("Please Wait..."));

    indicator->showProgress(true);
    EXPECT_EQ(accessibleRole(findNamed("Please Wait...")), QAccessible::ProgressBar);
    // Taken before the clock moves, so any difference after 750 ms comes from the animation.
    const QImage atRest = indicator->grab().toImage();
    time.advance(750ms);
    EXPECT_NE(indicator->grab().toImage(), atRest);

    // Hiding the window, not the indicator itself, must also stop the animation.
    window.hide();
    EXPECT_FALSE(indicator->isAnimating());
}

TEST(Animate, ReachesItsEndOnTimeOrAtOnceWithReducedMotion)
{
    ManualScheduler time;
    QObject owner;
    // Lies outside the range from 0 to 1, so a check cannot pass unless the callback has run.
    double progress = -1;
    const auto start = [&] {
        return animate(&owner, 320ms, QEasingCurve::Linear, [&](double now) { progress = now; });
    };
    const Job<> job = start();
    // Half of the 320 ms, which on a linear curve is a progress of 0.5.
    time.advance(160ms);
    EXPECT_DOUBLE_EQ(progress, 0.5);
    time.advance(160ms);
    EXPECT_EQ(progress, 1);
    EXPECT_FALSE(job.isRunning());

    progress = -1;
    Appearance::shared().reducedMotion.set(true);
    // The clock is not advanced here: with reduced motion the final value is delivered during the
    // call.
    EXPECT_FALSE(start().isRunning());
    EXPECT_EQ(progress, 1);
    // The setting is shared by the whole program, so it is put back for the tests that follow.
    Appearance::shared().reducedMotion.set(false);
}

TEST(ImageHandler, ShowsBitmapsAndDrawingsButNoLocalFiles)
{
    QImage red(8, 8, QImage::Format_RGB32);
    red.fill(Qt::red);
    EXPECT_EQ(await(LXImageHandler::image(formats::encodePng(red))).size(), QSize(8, 8));

    const QTemporaryDir folder;
    // The file has to be a real, readable image; otherwise the drawing would stay blue even if the
    // link were followed.
    ASSERT_TRUE(red.save(folder.filePath("private.png")));
    const QString markup =
        R"(<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink"
        viewBox="0 0 20 10"><rect width="20" height="10" fill="blue"/>
        <image width="20" height="10" xlink:href="%1"/></svg>)";
    // The first argument is no bitmap, so the handler falls back to the drawing in the second.
    const QImage drawn =
        await(LXImageHandler::image("junk", markup.arg(folder.filePath("private.png")).toUtf8())).toImage();
    // The view box of 20 by 10 sets the proportions, whatever size is drawn.
    EXPECT_EQ(drawn.width(), 2 * drawn.height());
    // The linked image lies over the whole blue rectangle, so loading it would turn the centre
    // red.
    EXPECT_EQ(drawn.pixelColor(drawn.rect().center()), QColor(Qt::blue));

    // With neither a bitmap nor a valid drawing, the caller still gets an image that is not null.
    EXPECT_FALSE(await(LXImageHandler::image({}, "\xff\xfe not a drawing")).isNull());
}
