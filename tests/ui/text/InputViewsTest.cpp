/*
 * Drives widgets for dropping, choosing, scrolling, covering and animating by sending them Qt
 * events, then compares the signals, values or grabbed pixels that come out. The tests share the
 * fixture `ControlTest`: `add` supplies a widget for `window`, and `scheduler` stands for time, so
 * a delay or an animation runs as far as a test advances it. What a widget puts off therefore has
 * to be awaited with `scheduler.advance` or `drainEvents` before it is checked. Several tests nest
 * one view in another, because Qt passes an ignored event on to the parent and that is where a
 * leak would show.
 */
#include "ui/views/PreventInteractionView.h"
#include "ui/views/ScrollWheelView.h"

#include "ui/buttons/BasicPopupButton.h"
#include "ui/images/BackgroundImageView.h"
#include "ui/support/ControlTest.h"
#include "ui/support/ViewAnimations.h"
#include "ui/text/LinkCursorTextView.h"
#include "ui/views/BasicScrollView.h"
#include "ui/views/BasicScroller.h"
#include "ui/views/DragAndDropView.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QLineEdit>
#include <QMenuBar>
#include <QMimeData>

namespace {

using Views = ControlTest;

TEST_F(Views, ADropTargetTakesOnlyEpubFilesAndOnlyWhenItCan)
{
    auto* target = add<DragAndDropView>();
    const QUrl book = QUrl::fromLocalFile("/books/Biology.EPUB");
    const QUrl notes = QUrl::fromLocalFile("/books/notes.txt");
    QMimeData dragged;
    // `dragged` lives outside the lambda because the drop below carries the URLs of the last call.
    // Each call also checks that the view's own state agrees with its answer to Qt.
    const auto enter = [&](const QList<QUrl>& urls) {
        dragged.setUrls(urls);
        QDragEnterEvent event({5, 5}, Qt::CopyAction | Qt::MoveAction, &dragged, Qt::LeftButton, {});
        QApplication::sendEvent(target, &event);
        EXPECT_EQ(event.isAccepted(), target->isReceivingDrag());
        return event.isAccepted();
    };
    EXPECT_FALSE(enter({book})); // nobody listens yet

    QList<QUrl> opened;
    QObject::connect(target, &DragAndDropView::openDroppedFiles,
                     [&](const QList<QUrl>& files) { opened << files; });
    // With a listener connected, a refusal is due to the files: one has the wrong suffix, and the
    // other ends in .epub but is not local.
    EXPECT_FALSE(enter({notes, QUrl("https://example.org/a.epub")}));
    target->setDragAndDropDisabled(true);
    EXPECT_FALSE(enter({book}));
    target->setDragAndDropDisabled(false);
    // One suitable file among others is enough. The suffix counts in capitals too.
    EXPECT_TRUE(enter({notes, book}));

    // Shift proposes a move. The target has to answer with a copy, since a source that is told of
    // a move may remove its files.
    QDropEvent drop({5, 5}, Qt::CopyAction | Qt::MoveAction, &dragged, Qt::LeftButton, Qt::ShiftModifier);
    QApplication::sendEvent(target, &drop);
    EXPECT_EQ(drop.dropAction(), Qt::CopyAction);
    EXPECT_FALSE(target->isReceivingDrag());
    // The files are handed over once the event loop runs again, not within the drop event, and
    // without notes.txt.
    EXPECT_TRUE(opened.isEmpty());
    drainEvents();
    EXPECT_EQ(opened, QList{book});
}

TEST_F(Views, APopUpButtonOpensOnReleaseAndKeepsTheEscapeThatClosesIt)
{
    // The button is a child of a view that reports Escape, so `escaped` counts each Escape that
    // the button lets through.
    auto* popover = add<BasicView>();
    popover->setOverrideEscapeHandling(true);
    QSignalSpy escaped(popover, &BasicView::escapePressed);
    auto* button = new BasicPopupButton(popover);
    button->addItems({"Serif", "Sans"});
    button->show();
    button->setFocus();

    QTest::keyPress(button, Qt::Key_Space);
    EXPECT_FALSE(button->view()->isVisible());
    QTest::keyRelease(button, Qt::Key_Space);
    EXPECT_TRUE(button->view()->isVisible());

    QTest::keyPress(button->view(), Qt::Key_Escape);
    EXPECT_FALSE(button->view()->isVisible());
    // The user is still holding the Escape that closed the list: a repeated press, then the
    // release, reach the button a second later. Neither may close the popover too.
    scheduler.advance(1s);
    QTest::simulateEvent(button, true, Qt::Key_Escape, {}, {}, true);
    QTest::keyRelease(button, Qt::Key_Escape);
    EXPECT_EQ(escaped.count(), 0);

    // After that release a new press is the popover's again.
    QTest::keyClick(button, Qt::Key_Escape);
    EXPECT_EQ(escaped.count(), 1);

    // This time the list gets the release as well, so the button never sees one. It must not go on
    // waiting for it and swallow the next Escape.
    button->showPopup();
    QTest::keyClick(button->view(), Qt::Key_Escape); // which gets the release, too, if that is quick
    scheduler.advance(1s);
    QTest::keyClick(button, Qt::Key_Escape);
    EXPECT_EQ(escaped.count(), 2);
}

TEST_F(Views, TheListOfAPopUpButtonHasRoomForItsEntries)
{
    auto* button = add<BasicPopupButton>();
    button->addItems({"MLA", "Chicago", "Harvard"});
    button->resize(button->sizeHint());
    button->showPopup();
    EXPECT_GT(button->view()->width(), button->width()); // since each has a check mark's place beside it
}

TEST_F(Views, AScrollerMovesByLinesPagesAndEnds)
{
    auto* scroller = add<BasicScroller>();
    scroller->setRange(0, 1000);
    scroller->setSingleStep(10);
    scroller->setPageStep(100);
    // Each case starts from 500. Alt moves by 40, four single steps, and Space by a page of 100.
    // Control with Shift, and the sideways arrow on this upright scroller, leave the value alone.
    const std::tuple<Qt::Key, Qt::KeyboardModifiers, int> cases[] = {
        {Qt::Key_Down, {}, 510},
        {Qt::Key_Up, Qt::AltModifier, 460},
        {Qt::Key_Down, Qt::ControlModifier, 1000},
        {Qt::Key_Down, Qt::ControlModifier | Qt::ShiftModifier, 500},
        {Qt::Key_Left, {}, 500},
        {Qt::Key_Space, {}, 600},
        {Qt::Key_Space, Qt::ShiftModifier, 400},
    };
    for (const auto& [key, modifiers, expected] : cases) {
        scroller->setValue(500);
        QTest::keyClick(scroller, key, modifiers);
        EXPECT_EQ(scroller->value(), expected);
    }
}

TEST_F(Views, AScrollViewFollowsAFocusThatMovesButNotOneThatComesBack)
{
    auto* menuBar = add<QMenuBar>();
    auto* outside = add<QLineEdit>();
    auto* view = add<BasicScrollView>();
    auto* page = new QWidget;
    page->setFixedHeight(2000);
    auto* atTop = new QLineEdit(page);
    view->setDocumentView(page);
    // Lets the layout settle, because a scroll bar without its range would clamp the 900 below.
    drainEvents();
    QScrollBar* bar = view->verticalScrollBar();
    atTop->setFocus();
    // Set after the focus, so the focused field at the top is now out of view. If the view
    // followed the focus again, the bar would go back to 0.
    bar->setValue(900);

    // Otherwise the click that activates the window would land on something else.
    QLineEdit otherWindow;
    showAndActivate(otherWindow);
    showAndActivate(window);
    ASSERT_TRUE(atTop->hasFocus());
    EXPECT_EQ(bar->value(), 900);

    // Both calls, like the two further down, give Qt's default reason for the focus change. The
    // view has to tell the menu bar from an ordinary field by other means.
    menuBar->setFocus();
    atTop->setFocus();
    EXPECT_EQ(bar->value(), 900);

    outside->setFocus();
    atTop->setFocus();
    EXPECT_EQ(bar->value(), 0);
}

TEST_F(Views, ABurstOfWheelStepsIsOneStep)
{
    auto* view = add<ScrollWheelView>();
    QSignalSpy left(view, &ScrollWheelView::onScrollLeft);
    QSignalSpy right(view, &ScrollWheelView::onScrollRight);
    // Ten notches 50 ms apart make one burst of half a second. The full second afterwards ends it,
    // so that the opposite direction counts as a new one.
    for (const int delta : {-120, 120}) {
        for (int step = 0; step < 10; ++step) {
            QWheelEvent event({}, {}, {}, {0, delta}, {}, {}, Qt::NoScrollPhase, false);
            QApplication::sendEvent(view, &event);
            scheduler.advance(50ms);
        }
        scheduler.advance(1s);
    }
    EXPECT_EQ(right.count(), 1);
    EXPECT_EQ(left.count(), 1);
}

TEST_F(Views, AnOverlayKeepsClicksFromItselfAndItsParent)
{
    // The overlay is the card's child, so a click that it merely ignored would go on to the card.
    // The sum is zero only if neither reports a press.
    auto* card = add<BasicView>();
    auto* overlay = new PreventInteractionView(card);
    overlay->show();
    QSignalSpy cardPressed(card, &BasicView::pressed);
    QSignalSpy overlayPressed(overlay, &BasicView::pressed);
    doubleClick(overlay);
    EXPECT_EQ(cardPressed.count() + overlayPressed.count(), 0);
}

TEST_F(Views, ABackgroundImageShrinksUntilBothSidesFit)
{
    BackgroundImageView view;
    view.resize(100, 25);
    // The smaller ratio decides: 100/200 and 25/100 give 0.25, hence 50 by 25. For 400 by 40 it is
    // the width, 100/400. A picture that fits already is not enlarged.
    EXPECT_EQ(view.aspectFitSize(QPixmap(200, 100)), QSizeF(50, 25));
    EXPECT_EQ(view.aspectFitSize(QPixmap(400, 40)), QSizeF(100, 10));
    EXPECT_EQ(view.aspectFitSize(QPixmap(20, 20)), QSizeF(20, 20));
}

TEST_F(Views, FlipAndSlideMoveTheViewAndLeaveItAsItWas)
{
    auto* card = add<BasicView>();
    card->setBackgroundColor(Qt::red);
    const QImage atRest = window.grab().toImage();
    const auto isRedAt = [&](double fraction) {
        return window.grab().toImage().pixelColor(card->x() + int(fraction * card->width()), 200) == Qt::red;
    };

    animateFlip(card, 640ms);
    // A quarter of the way through, the card is narrowed about its middle, so both edges show what
    // is behind it.
    scheduler.advance(160ms);
    EXPECT_EQ((QList{isRedAt(0.1), isRedAt(0.5), isRedAt(0.9)}), (QList{false, true, false}));

    // Starts while the flip still has 480 ms to go, so the slide must take over from an unfinished
    // animation.
    animateSlideAcross(card, true, 640ms);
    scheduler.advance(160ms);
    EXPECT_EQ((QList{isRedAt(0.1), isRedAt(0.9)}), (QList{true, false}));
    scheduler.advance(320ms);
    // At 480 of 640 ms the card has left on the left and is coming back in from the right.
    EXPECT_EQ((QList{isRedAt(0.1), isRedAt(0.9)}), (QList{false, true}));
    scheduler.advance(160ms);
    // 160 + 320 + 160 ms is the whole slide. Comparing all pixels also shows that nothing of the
    // interrupted flip remains.
    EXPECT_TRUE(window.grab().toImage() == atRest);
}

TEST_F(Views, ANoticesLinkIsReachedByKeyboardAndItsTextIsNoMarkup)
{
    auto* notice = add<LinkCursorTextView>();
    // Were the first argument read as markup, its anchor would be a second link, and Return could
    // activate `other` instead.
    notice->setTextWithLink("<a href='other'>Beta</a>", "Give Feedback", "action://giveFeedback");
    auto* after = add<QLineEdit>();
    QSignalSpy activated(notice, &QLabel::linkActivated);
    notice->setFocus(Qt::TabFocusReason);
    pressKey(Qt::Key_Return);
    EXPECT_EQ(QList(activated), (QList<QVariantList>{{"action://giveFeedback"}}));
    pressKey(Qt::Key_Tab);
    EXPECT_TRUE(after->hasFocus()); // the notice is a single stop, either way
    pressKey(Qt::Key_Backtab, Qt::ShiftModifier);
    pressKey(Qt::Key_Return);
    EXPECT_EQ(activated.size(), 2);
}

} // namespace
