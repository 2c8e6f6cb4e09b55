/*
 * Throws random clicks, drags, keys and commands at the reader, and then checks that it still
 * turns to a page and shows its text. Each of three titles, an EPUB, a PDF and a fixed-layout
 * EPUB, gets sixty gestures from a QuickHands with its own seed. All choices are drawn from that
 * one generator, so adding or reordering a draw changes what a seed stands for. Panels and sheets
 * are not tidied up between gestures or titles, which lets one gesture land in whatever the last
 * one left behind.
 */
#include "clients/AppClient.h"
#include "journeys/StudyJourney.h"
#include "praxion/ViewerBookViewController.h"

#include <QApplication>
#include <QPointer>
#include <QRandomGenerator>
#include <QTest>
#include <QWindow>

namespace {

using enum Command;

/// Without printing, since Qt's dialog asks further questions that hold up the test.
const QList<Command> tools{ShowTOC,
                           ShowSearchPanel,
                           ShowWorkbookPanel,
                           ShowMentivaPanel,
                           ShowMarginNotes,
                           ClosePanels,
                           OpenReadAloud,
                           PlayOrPauseReadAloud,
                           SkipReadAloudForward,
                           CloseReadAloud,
                           ShowCitations,
                           CreateBookmark,
                           GoToPage,
                           BackToPreviousPage,
                           ToggleFitWidth,
                           ShowReaderPreferences,
                           ToggleDoublePage,
                           ToggleFastHighlights,
                           IncreaseTextSizeOrZoom,
                           ShowHelp};

const QList<Qt::Key> keys{Qt::Key_PageDown, Qt::Key_PageUp, Qt::Key_Space, Qt::Key_Right,     Qt::Key_Left,
                          Qt::Key_Down,     Qt::Key_Up,     Qt::Key_Tab,   Qt::Key_Return,    Qt::Key_Escape,
                          Qt::Key_Menu,     Qt::Key_F6,     Qt::Key_F7,    Qt::Key_Backspace, Qt::Key_A,
                          Qt::Key_C,        Qt::Key_E,      Qt::Key_1};

// The empty entry stands twice, so half of the key presses come without a modifier, and a quarter
// each with Shift and Control.
const QList<Qt::KeyboardModifiers> modifiers{{}, {}, Qt::ShiftModifier, Qt::ControlModifier};

/// A student who never waits for what she did before. A seed always gives the same gestures.
class QuickHands
{
public:
    QuickHands(TestApplication& app, quint32 seed) : m_app(app), m_random(seed) {}

    void act()
    {
        // Gives 0 to 9: 0 to 2 is a click, 3 to 5 a drag, 6 to 8 a key, and 9 a command, so one
        // gesture in ten is a command.
        const int kind = m_random.bounded(10);
        if (kind < 3)
            drag({});
        else if (kind < 6)
            drag({m_random.bounded(-200, 200), m_random.bounded(60)});
        else if (kind < 9)
            pressKeyAnywhere();
        else
            m_app.perform(oneOf(tools));
        // Moves the app's clock on by 20 to 299 milliseconds, as the upper bound is left out. Work
        // that is timed for longer is still pending when the next gesture comes.
        m_app.scheduler.advance(std::chrono::milliseconds(m_random.bounded(20, 300)));
    }

private:
    template <class T>
    T oneOf(const QList<T>& list)
    {
        // The bound itself is never drawn, so the index stays within the list, which must not be
        // empty.
        return list[m_random.bounded(int(list.size()))];
    }

    /// Where no window has the keyboard, as when one has just closed, the sheet or else the reader gets it
    /// back.
    void pressKeyAnywhere()
    {
        QWidget* sheet = QApplication::activeModalWidget();
        if (!QApplication::activeWindow())
            showAndActivate(sheet ? *sheet : *m_app.mainWindow());
        pressKey(oneOf(keys), oneOf(modifiers));
    }

    /// Without a distance it is a click.
    void drag(QPoint distance)
    {
        constexpr int tabsEnd = 80; // in the reader, whose titles are to stay open
        const QWidget* sheet = QApplication::activeModalWidget();
        const QWidget& target = sheet ? *sheet : *m_app.mainWindow();
        // A sheet can be hit anywhere. In the reader the height is drawn from 80 on, so a window
        // 700 high is hit between 80 and 699, below the tabs.
        const QPoint place(m_random.bounded(target.width()),
                           m_random.bounded(sheet ? 0 : tabsEnd, target.height()));
        const QPoint onScreen = target.mapToGlobal(place);
        // Without a sheet the gesture goes to whichever window of the app lies on top at that
        // point, which may be a menu over the reader. The QPointer turns null if the window is
        // destroyed during the gesture.
        const QPointer window = sheet ? sheet->windowHandle() : QGuiApplication::topLevelAt(onScreen);
        if (!window)
            return;

        // The window that was found may have another origin than the target, so the point goes by
        // way of screen coordinates. Both ends are worked out before the press, while the window
        // is known to exist.
        const QPoint start = window->mapFromGlobal(onScreen), end = start + distance;
        QTest::mousePress(window, Qt::LeftButton, {}, start);
        if (window && !distance.isNull()) // the press may have closed it
            QTest::mouseMove(window, end);
        // A click is released too, at its start, since its distance is zero. Otherwise the button
        // would still count as pressed in the next gesture.
        if (window)
            QTest::mouseRelease(window, Qt::LeftButton, {}, end);
    }

    TestApplication& m_app;
    QRandomGenerator m_random;
};

/// Laid out for print.
EpubBuilder pictureBook()
{
    // A fixed-layout page states its own size in the viewport tag, here 600 by 800.
    const QByteArray page = "<html xmlns='http://www.w3.org/1999/xhtml'><head><title>Leaf</title>"
                            "<meta name='viewport' content='width=600, height=800'/></head>"
                            "<body><p>A leaf catches the light.</p></body></html>";
    return EpubBuilder("Leaves")
        .metadata("<meta property='rendition:layout'>pre-paginated</meta>")
        .document("one.xhtml", page)
        .document("two.xhtml", page);
}

TEST_F(StudyJourney, QuickHandsNeverStopTheReader)
{
    constexpr int gestures = 60;
    const DependencyOverride<AppClient> browser;
    // Takes the place of the real browser before the first gesture, as a random click may well hit
    // a link that leads out of the book.
    browser->openExternalBrowser = [](const QUrl&) {};
    launchSignedIn();
    knowTheTips();
    app.engine.addDownloadedTitle("leaves", pictureBook());
    openAt(inTextbook);
    openAt(inHandbook);

    quint32 seed = 41;
    // The seeds run 41, 42, 43. The trace names title and seed, so that a failure can be played
    // again.
    for (const QString id : {"living-planet", "field-notes", "leaves"}) {
        SCOPED_TRACE(QString("%1, seed %2").arg(id).arg(seed).toStdString());
        app.open("pellora://books/" + id);
        // The title before may still be on show right after the call, and the gestures would then
        // strike the wrong book.
        waitFor(id, [&] { return pageView() && pageView()->book()->id() == id; });
        QuickHands hands(app, seed++);
        for (int i = 0; i < gestures; ++i)
            hands.act();
    }

    app.open("pellora://books/living-planet");
    waitFor("the textbook", [&] { return pageView() && pageView()->book()->id() == "living-planet"; });
    goToPage("3");
    seeText("rubisco");
}

} // namespace
