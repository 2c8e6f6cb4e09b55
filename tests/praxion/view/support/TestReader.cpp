/*
 * Shows a book in a real window and operates it as a reader would, with mouse, wheel and keys.
 * Actions go to the window, and their effects are awaited in the reports that `heard` collects or
 * in the pixels painted. Nearly all waits pass through `require`, which throws if its condition
 * does not come true, so a test stops at the step that failed. The constructor leaves a window
 * that is active and has reported its first move.
 */
#include "praxion/view/support/TestReader.h"

#include "support/Waiting.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTest>
#include <QVBoxLayout>
#include <QWindow>

TestReader::TestReader(const BookPtr& book, const std::function<void(ViewerBookViewController&)>& prepare)
    : view(await(ViewerBookViewController::create(book)).release())
{
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->addWidget(view, 1);
    // The delegate and `prepare` come before the window is shown, so the first move is heard and
    // the settings are there when the page is first laid out.
    view->setBookReaderDelegate(&heard);
    if (prepare)
        prepare(*view);
    resize(900, 700);
    move([this] { show(); });
    activateWindow();
    view->setFocus();
    require([this] { return isActiveWindow(); }, "the window to become active");
}

void TestReader::move(const std::function<void()>& action, const std::source_location& where)
{
    // Counted before the action, since a report may come while it is still running.
    const qsizetype count = heard.moves.size();
    action();
    require([&] { return heard.moves.size() > count; }, "a move to be reported", where);
}

void TestReader::go(const LXBookLocation& location)
{
    const LXNavigation jump = view->navigate(location);
    // Waits for this very jump, so another move reported in the meantime does not end the wait.
    require([&] { return heard.moves.contains(jump); }, "the jump to " + location.getCFI());
}

void TestReader::goToPage(const QString& label)
{
    go(locationOfPage(label));
}

void TestReader::nextPage()
{
    move([this] { view->nextPage(); });
}

void TestReader::previousPage()
{
    move([this] { view->previousPage(); });
}

LXBookLocation TestReader::locationOfPage(const QString& label) const
{
    const LXPageLabelCollection labels = await(view->book()->getPageLabels()).value();
    for (const LXPageLabelToken token : labels.tokens()) {
        // The first token with this label wins if several have it.
        if (labels.getPageLabel(token) == label)
            return labels.getBookLocation(token).value();
    }
    throw std::runtime_error("There is no page " + label.toStdString());
}

QString TestReader::pageLabel() const
{
    return view->book()->pageLabel(view->currentLocation());
}

void TestReader::click(const QPoint& point, Qt::MouseButton button)
{
    // The pointer is moved there first, so the view sees it arrive before the button goes down.
    QTest::mouseMove(windowHandle(), point);
    QTest::mouseClick(windowHandle(), button, {}, point);
}

void TestReader::drag(const QPoint& from, const QPoint& to)
{
    QTest::mouseMove(windowHandle(), from);
    QTest::mousePress(windowHandle(), Qt::LeftButton, {}, from);
    // A stop halfway gives the view more than one move with the button held, as a hand would.
    QTest::mouseMove(windowHandle(), (from + to) / 2);
    QTest::mouseMove(windowHandle(), to);
    QTest::mouseRelease(windowHandle(), Qt::LeftButton, {}, to);
}

void TestReader::press(Qt::Key key, Qt::KeyboardModifiers modifiers)
{
    QTest::keyClick(windowHandle(), key, modifiers);
}

void TestReader::wheel(int notches, Qt::KeyboardModifiers modifiers, std::optional<QPoint> pointer)
{
    const QPoint point = pointer.value_or(view->rect().center());
    // Positive notches turn the wheel towards the user, which Qt expresses as a negative angle: 3
    // notches send three events of -120 each, and 0 sends none.
    const QPoint delta(0,
                       notches > 0 ? -QWheelEvent::DefaultDeltasPerStep : QWheelEvent::DefaultDeltasPerStep);
    for (int i = 0; i < std::abs(notches); ++i) {
        QWheelEvent event(point, mapToGlobal(point), {}, delta, {}, modifiers, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(windowHandle(), &event);
    }
}

QRect TestReader::extentOf(const QColor& color)
{
    constexpr int tolerance = 6;
    const QImage image = grab().toImage().convertToFormat(QImage::Format_RGB32);
    const int red = color.red(), green = color.green(), blue = color.blue();
    QRect extent;
    for (int y = 0; y < image.height(); ++y) {
        const auto* line = reinterpret_cast<const QRgb*>(image.constScanLine(y));
        // Only runs count, since the edge of a letter can have any colour.
        for (int x = 0, run = 0, width = image.width(); x < width; ++x) {
            const bool matches = std::abs(qRed(line[x]) - red) <= tolerance
                                 && std::abs(qGreen(line[x]) - green) <= tolerance
                                 && std::abs(qBlue(line[x]) - blue) <= tolerance;
            // A run of three matching pixels adds all three, and each further one shifts that
            // piece by one: matches from 10 to 13 add 10 to 12 and then 11 to 13. A run does not
            // go on into the next line.
            if ((run = matches ? run + 1 : 0) >= 3)
                extent |= QRect(x - 2, y, 3, 1);
        }
    }
    // The image is in device pixels. On a screen with a ratio of 2, a pixel at 20 stands at 10 in
    // the view.
    const qreal toView = 1 / image.devicePixelRatio();
    return QTransform::fromScale(toView, toView).mapRect(extent);
}

QRect TestReader::awaitColor(const QColor& color)
{
    QRect extent;
    // The condition keeps the extent it has found, so the result belongs to the very image that
    // ended the wait.
    require([&] { return !(extent = extentOf(color)).isEmpty(); }, color.name() + " to be painted");
    return extent;
}

QColor TestReader::tintOf(LXHighlightToken token) const
{
    const QColor color(view->book()->highlights().getHexColor(token));
    // Four parts of the colour and one of white: a channel of 100 becomes (400 + 255) / 5 = 131,
    // and 255 stays 255.
    const auto thinned = [](int channel) { return (4 * channel + 255) / 5; };
    return {thinned(color.red()), thinned(color.green()), thinned(color.blue())};
}

bool TestReader::isNear(const QRect& a, const QRect& b)
{
    constexpr QMargins slack(3, 3, 3, 3);
    // Each must fit into the other grown by 3, so no edge may differ by more than that: left edges
    // at 10 and 13 are near, 10 and 14 are not. An empty first rectangle is near nothing.
    return !a.isEmpty() && (a + slack).contains(b) && (b + slack).contains(a);
}

void TestReader::awaitEvent(const QString& event)
{
    // A report from before the call counts as well, and the string must match as a whole.
    require([&] { return heard.events.contains(event); }, "the report \"" + event + '"');
}

bool TestReader::awaitCopy(const QString& text)
{
    // Returns false when the time is up instead of throwing, so the caller can state the
    // expectation itself.
    return waitUntil([&] { return QGuiApplication::clipboard()->text() == text; });
}

void TestReader::saveSnapshot(const QString& name)
{
    // Without a folder in the environment this costs nothing, not even the wait.
    const QString folder = qEnvironmentVariable("PELLORA_SNAPSHOTS");
    if (folder.isEmpty())
        return;
    QTest::qWait(500); // no report says when a frame is complete
    grab().save(folder + '/' + name + ".png");
}

void TestReader::require(const std::function<bool()>& condition, const QString& what,
                         const std::source_location& where)
{
    // The place is passed along so that the error can name the line of the caller.
    if (!waitUntil(condition))
        throw WaitedInVain(what, where);
}

void TestReader::keyPressEvent(QKeyEvent* event)
{
    // Qt passes a key that the focused view does not accept on to its parent, so this lists what
    // the view left over, without the modifiers.
    passedKeys << event->key();
}
