/*
 * Opens the figure viewer on a small title made for the purpose, then steps, zooms, pans and
 * drags, and compares window titles, pixels and announcements. listed() makes the subject for a
 * figure of the book, and view() puts a new viewer on it into the stacked window in place of the
 * one before. A step may take effect only later, so the tests wait with comesToShow() before they
 * look at the picture. Delays run on the manual scheduler, and close requests end at the window's
 * own command table.
 */
#include "features/study/figures/FigureViewerViewController.h"

#include "features/common/support/FakeWindowManager.h"
#include "features/study/figures/FigureScrollView.h"
#include "features/study/figures/model/FigureCaptions.h"
#include "features/study/figures/model/FigureListViewModel.h"
#include "praxion/support/TestEngine.h"
#include "state/UserState.h"
#include "support/ManualScheduler.h"
#include "ui/support/AnnouncementRecorder.h"
#include "ui/support/Driving.h"

#include <QApplication>
#include <QDrag>
#include <QLineEdit>
#include <QScrollBar>
#include <QStackedWidget>
#include <QWheelEvent>
#include <gmock/gmock.h>

namespace {

const QString helpHeading = "Image viewer keyboard shortcuts";

/// Figure 1 is red, 2 cannot be decoded, 3 is a drawing that is half black, and 4 is the picture of 1 again.
EpubBuilder gallery()
{
    QString body;
    int number = 0;
    for (const char* file : {"red.png", "broken.svg", "halves.svg", "red.png"})
        body += QString(R"(<figure><img src="%1" alt="Alt %2"/><figcaption><b>Figure %2</b> Body %2)"
                        "</figcaption></figure>")
                    .arg(file)
                    .arg(++number);
    // No figure uses unlisted.png, so it can be opened only by its path. In halves.svg the
    // rectangle covers 15 of the 30 units of width, which puts a sharp edge in the exact middle.
    return EpubBuilder("Gallery")
        .chapter("Pictures", body)
        .resource("red.png", EpubBuilder::png({300, 200}, Qt::red))
        .resource("unlisted.png", EpubBuilder::png({300, 200}, Qt::blue))
        .resource("broken.svg", "This is no drawing.")
        .resource("halves.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 30 20">)"
                                R"(<rect width="15" height="20"/></svg>)");
}

class FigureViewerTest : public testing::Test
{
protected:
    FigureViewerTest()
    {
        // Otherwise the help would open by itself over the viewer of each test.
        UserState().setHasSeenFigureViewer(true);
        commands.add(Command::Close, [this] { isClosed = true; });
        window.addWidget(reader);
        window.resize(900, 700);
    }

    FigureViewerViewController::Subject listed(int number) const
    {
        const auto collection = await(title->book->getFigures()).value();
        // Figures are numbered from 1 as in their captions, tokens from 0.
        const FigureViewModel figure{collection, collection.tokens().at(number - 1)};
        return {figure.location(), figure.imageDataPath(), figure.altText()};
    }

    void view(const FigureViewerViewController::Subject& subject)
    {
        // On the first call this is null, which delete allows. Later the old viewer takes itself
        // out of the stack as it is destroyed.
        delete viewer;
        showAndActivate(window);
        reader->setFocus();
        viewer = new FigureViewerViewController(windows, title, subject);
        figure = viewer->findChild<FigureScrollView*>();
        window.addWidget(viewer);
        window.setCurrentWidget(viewer);
        // Waits for the list as well as the picture, because the buttons for the neighbouring
        // figures cannot be judged without it.
        ASSERT_TRUE(waitUntil([&] {
            return figure->imageView->isSharp()
                   && !title->childViewModel<FigureListViewModel>()->isLoading.value();
        }));
    }

    testing::AssertionResult comesToShow(const QString& name) const
    {
        // The left side of << is evaluated first, so the message holds the title as it is after
        // the wait.
        return testing::AssertionResult(waitUntil([&] { return viewer->windowTitle() == name; }, 20s))
               << "it shows " << qPrintable(viewer->windowTitle());
    }

    void press(Qt::Key key, int times)
    {
        while (times-- > 0)
            pressKey(key);
    }

    void turnWheel(QPoint turn = {0, -120}, Qt::KeyboardModifiers modifiers = {}, QPointF place = {1, 1})
    {
        QWidget* target = figure->imageView;
        // A turn of 120 is one notch of an ordinary wheel. Events start out as accepted, so this
        // one has to be ignored first, or the loop would not send it at all.
        QWheelEvent event(place, target->mapToGlobal(place), {}, turn, {}, modifiers, Qt::NoScrollPhase,
                          false);
        // As the desktop's own events do, it rises until it is used.
        for (event.ignore(); target && !event.isAccepted(); target = target->parentWidget())
            QApplication::sendEvent(target, &event);
    }

    bool isEnabled(const QString& name) const { return findNamed(name)->isEnabled(); }
    // Grabs the viewport and not the picture, so that the result is what is left in view after
    // zoom and scrolling.
    QImage inSight() const { return figure->viewport()->grab().toImage(); }
    QColor middleColor() const { return inSight().pixelColor(figure->viewport()->rect().center()); }

    TestEngine engine;
    ManualScheduler time;
    BookViewModelPtr title = std::make_shared<BookViewModel>(engine.addDownloadedTitle("gallery", gallery()));
    FakeWindowManager windows;
    QStackedWidget window;
    QLineEdit* const reader = new QLineEdit;
    CommandTable commands{&window};
    bool isClosed = false;
    // Owned by the window once view() has added it; the figure below belongs to the viewer and is
    // looked up anew with each one.
    FigureViewerViewController* viewer = nullptr;
    FigureScrollView* figure = nullptr;
};

TEST(FigureCaptionsTest, TheFirstTextThatIsThereNamesTheFigure)
{
    // The inputs are title, body and alternative text, with the name of the book as a last resort.
    // A title of several lines is divided after its first line with text: "\nOne\nTwo\nThree"
    // gives "One" and "Two\nThree". "One\n" has nothing after the break, and stays whole.
    const std::pair<std::array<QString, 3>, FigureCaptions> cases[]{
        {{"Title", "Body", "Alt"}, {"Title", "Title", "Body"}},
        {{"Title", "", "Alt"}, {"Title", "Title", "Alt Text: [Alt]"}},
        {{"", "Body", "Alt"}, {"Body", "", "Body"}},
        {{"", "", "Alt"}, {"Alt Text: [Alt]", "", "Alt Text: [Alt]"}},
        {{"", "", ""}, {"Figure in book: Tides", "Figure in book: Tides", ""}},
        {{"\nOne\nTwo\nThree", "", ""}, {"\nOne\nTwo\nThree", "One", "Two\nThree"}},
        {{"One\n", "", ""}, {"One\n", "One\n", ""}},
    };
    for (const auto& [texts, expected] : cases)
        EXPECT_EQ(FigureCaptions::of(texts[0], texts[1], texts[2], "Tides"), expected)
            << qPrintable(expected.name);
}

TEST_F(FigureViewerTest, SheStepsPastABrokenFigureToTheLastAndGoesToItsPlaceInTheBook)
{
    view(listed(1));
    EXPECT_EQ(focusedName(), "Figure 1");
    EXPECT_TRUE(isShowing("Body 1"));
    EXPECT_EQ(middleColor(), Qt::red);
    EXPECT_FALSE(isEnabled("Previous Figure"));

    click("Next Figure");
    // Figure 2 cannot be decoded, and goes by the name that a figure without texts would have.
    ASSERT_TRUE(comesToShow("Figure in book: Gallery"));
    // Gives a delayed progress text the time to appear, if the failed load had left one pending.
    time.advance(2s);
    EXPECT_FALSE(isShowing("Please Wait..."));
    EXPECT_NE(middleColor(), Qt::red);
    EXPECT_TRUE(isEnabled("Previous Figure"));

    const AnnouncementRecorder announced;
    // Two steps lead from figure 2 to 4. The third finds no further figure and must change
    // nothing.
    press(Qt::Key_Greater, 3);
    ASSERT_TRUE(comesToShow("Figure 4"));
    EXPECT_EQ(announced.last(), "Figure 4\nAlt 4");
    EXPECT_FALSE(isEnabled("Next Figure"));
    EXPECT_FALSE(CommandTable::stateOf(Command::NextFigure, viewer).enabled);

    pressKey(Qt::Key_V, Qt::ControlModifier);
    // Going to the place in the book opens a window there and leaves the viewer open.
    ASSERT_EQ(windows.opened.size(), 1);
    EXPECT_EQ(windows.opened.first().request.location, listed(4).imageLocation);
    EXPECT_FALSE(isClosed);
    pressKey(Qt::Key_Escape);
    EXPECT_TRUE(isClosed);
}

TEST_F(FigureViewerTest, APictureIsFoundByItsPlaceThenByItsPathOrElseStandsAlone)
{
    // Figures 1 and 4 share a picture, so only the location can tell which of them is meant.
    view(listed(4));
    EXPECT_EQ(viewer->windowTitle(), "Figure 4");
    view({{}, listed(3).imagePath, {}});
    EXPECT_EQ(viewer->windowTitle(), "Figure 3");
    // The path leads to a picture of the book that is in no figure. It is shown under its
    // alternative text, with no neighbours to step to.
    view({{}, listed(1).imagePath.replace("red", "unlisted"), "An ornament"});
    EXPECT_EQ(viewer->windowTitle(), "An ornament");
    EXPECT_FALSE(isEnabled("Previous Figure") || isEnabled("Next Figure"));
}

TEST_F(FigureViewerTest, OnlyTheLatestOfSeveralStepsIsShown)
{
    view(listed(3));
    // Both steps are made before events are handled again: from 3 to 2, then to 1. What comes of
    // loading figure 2 is out of date by then and must not replace figure 1.
    for (const Command command : {Command::PreviousFigure, Command::PreviousFigure})
        CommandTable::perform(command, viewer);
    // A load that was done at once, within its own step, was the latest at the time.
    int picturesShown = 0;
    QObject::connect(figure, &FigureScrollView::magnificationChanged, [&] { ++picturesShown; });
    ASSERT_TRUE(comesToShow("Figure 1"));
    ASSERT_TRUE(waitUntil([&] { return figure->imageView->isSharp(); }));
    EXPECT_EQ(middleColor(), Qt::red);
    EXPECT_LE(picturesShown, 1);
}

TEST_F(FigureViewerTest, ZoomStopsAtItsLimitsStaysSharpAndStartsAnewWithEachFigure)
{
    view(listed(3));
    // A step is a quarter, so three presses go from 1 to 0.25 and the fourth meets the limit.
    press(Qt::Key_Minus, 4);
    EXPECT_EQ(figure->magnification(), 0.25);
    EXPECT_FALSE(isEnabled("Zoom Out"));
    // Two presses of the button make 0.75, and the key after them makes 1.
    doubleClick(findNamed("Zoom In"));
    const AnnouncementRecorder announced;
    pressKey(Qt::Key_Plus);
    EXPECT_EQ(figure->magnification(), 1);
    EXPECT_EQ(announced.last(), "Zoom 100%");
    const QPoint fitted = figure->imageView->pos();
    pressKey(Qt::Key_Down);
    // At 100% the picture fits the view, so an arrow key has nowhere to move it.
    EXPECT_EQ(figure->imageView->pos(), fitted);

    // From 1 to 8 takes 28 steps of a quarter; the 29th must not go beyond.
    press(Qt::Key_Equal, 29);
    EXPECT_EQ(figure->magnification(), 8);
    EXPECT_FALSE(isEnabled("Zoom In"));
    ASSERT_TRUE(waitUntil([&] { return figure->imageView->isSharp(); }));
    const QImage zoomed = inSight();
    QList<int> greys;
    // Takes one row of pixels across the view: black is 0 and white 255. Equal counts put the edge
    // in the middle, and at most one pixel between the two means that the drawing was rendered at
    // this size, not enlarged.
    for (int x = 0; x < zoomed.width(); ++x)
        greys << qGray(zoomed.pixel(x, 10));
    EXPECT_NEAR(greys.count(0), greys.count(255), 2) << "the edge stays in the middle";
    EXPECT_LE(greys.size() - greys.count(0) - greys.count(255), 1) << "and is sharp";

    const QPoint centred = figure->imageView->pos();
    pressKey(Qt::Key_Right);
    pressKey(Qt::Key_Down);
    // Each arrow key scrolls by 40 pixels, so the picture itself moves left and up by as much.
    EXPECT_EQ(figure->imageView->pos(), centred - QPoint(40, 40));

    pressKey(Qt::Key_Greater);
    ASSERT_TRUE(comesToShow("Figure 4"));
    EXPECT_EQ(figure->magnification(), 1);
    EXPECT_TRUE(isEnabled("Zoom In"));
}

TEST_F(FigureViewerTest, TheWheelPansAZoomedFigureEvenToItsEdgeAndOtherwiseStepsOnceForABurst)
{
    view(listed(1));
    press(Qt::Key_Plus, 1);
    // At 1.25 the picture is taller than the view. The turns left over at its lower edge must not
    // step on, and the disabled button shows that this is still figure 1.
    for (int i = 0; i < 5; ++i)
        turnWheel();
    EXPECT_EQ(figure->verticalScrollBar()->value(), figure->verticalScrollBar()->maximum());
    EXPECT_FALSE(isEnabled("Previous Figure"));

    press(Qt::Key_Minus, 1);
    // At 100% there is nothing to pan, so the wheel steps. The burst counts once and leads to
    // figure 2, known by its substitute name.
    for (int i = 0; i < 5; ++i)
        turnWheel();
    EXPECT_TRUE(comesToShow("Figure in book: Gallery"));
}

TEST_F(FigureViewerTest, TheWheelAndAPinchMagnifyWhatLiesUnderThePointer)
{
    view(listed(1));
    // Eight quarter steps lead from 1 to 3.
    press(Qt::Key_Plus, 8);
    QWidget* image = figure->imageView;
    const QPointF pointer = figure->viewport()->mapToGlobal(QPointF(150, 100));
    // The place under the pointer as a share of the picture's width. It stays the same at any
    // magnification as long as the zoom is centred on the pointer; the small tolerance allows for
    // whole pixels.
    const auto spot = [&] { return image->mapFromGlobal(pointer) / image->width(); };
    const auto isNear = [](QPointF a, QPointF b) { return (a - b).manhattanLength() < 0.002; };
    const QPointF first = spot();

    // Four notches of 120 add a quarter each: 3 becomes 4.
    turnWheel({0, 480}, Qt::ControlModifier, image->mapFromGlobal(pointer));
    EXPECT_EQ(figure->magnification(), 4);
    EXPECT_TRUE(isNear(spot(), first));

    // A pinch multiplies where the wheel adds: 4 times (1 - 0.25) is 3.
    QNativeGestureEvent pinch(Qt::ZoomNativeGesture, QPointingDevice::primaryPointingDevice(), 2,
                              image->mapFromGlobal(pointer), pointer, pointer, -0.25, {});
    QApplication::sendEvent(image, &pinch);
    EXPECT_EQ(figure->magnification(), 3);
    EXPECT_TRUE(isNear(spot(), first));
}

TEST_F(FigureViewerTest, AFigureCanBeDraggedOutUnlessItsTitleForbidsCopying)
{
    const auto beginsADrag = [&] {
        view(listed(1));
        // A move far from the picture's corner with the left button held is what begins a drag.
        QMouseEvent move(QEvent::MouseMove, QPointF(90, 90), QPointF(900, 900), Qt::NoButton, Qt::LeftButton,
                         {});
        QApplication::sendEvent(figure->imageView, &move);
        // A QDrag is a child of the widget it starts from, so finding one there shows that a drag
        // was begun.
        return figure->imageView->findChild<QDrag*>() != nullptr;
    };
    EXPECT_TRUE(beginsADrag());
    title =
        std::make_shared<BookViewModel>(engine.addDownloadedTitle("guarded", gallery(), {{"copyLimit", 0}}));
    EXPECT_FALSE(beginsADrag());
}

TEST_F(FigureViewerTest, TabReachesEveryControl)
{
    // A figure in the middle of the list has both step buttons enabled; a disabled one would be
    // left out of the tab order.
    view(listed(3));
    QStringList stops;
    do {
        pressKey(Qt::Key_Tab);
        stops << focusedName();
    } while (stops.last() != "Figure 3" && stops.size() < 20);
    // The picture has the focus at first, so the round ends when it comes back there. The limit of
    // 20 stops the loop if it does not.
    EXPECT_THAT(stops, testing::ElementsAre("Next Figure", "Caption", "View in Book", "Zoom Out", "Zoom In",
                                            "Help", "Previous Figure", "Figure 3"));
}

TEST_F(FigureViewerTest, OnlyTheFirstViewerEverShowsItsKeysUnasked)
{
    // Undoes what the constructor set, so that this viewer counts as the first.
    UserState().setHasSeenFigureViewer(false);
    view(listed(1));
    EXPECT_TRUE(isShowing(helpHeading));
    pressKey(Qt::Key_Escape);
    EXPECT_FALSE(isShowing(helpHeading));
    // The first Escape closes only the help, not the viewer beneath it.
    EXPECT_FALSE(isClosed);

    view(listed(1));
    EXPECT_FALSE(isShowing(helpHeading));
    click("Help");
    EXPECT_TRUE(isShowing(helpHeading));
}

} // namespace
