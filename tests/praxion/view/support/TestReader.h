#pragma once

#include "praxion/ViewerBookViewController.h"
#include "praxion/view/support/ReaderRecorder.h"

#include <source_location>

/// A title of any format in a window of its own, worked with mouse and keys and seen in pixels. Calls
/// that wait throw if they wait in vain.
class TestReader : public QWidget
{
public:
    /// `prepare` sees the view before it is shown. Returns once the first page has been reported.
    explicit TestReader(const BookPtr& book,
                        const std::function<void(ViewerBookViewController&)>& prepare = {});

    ReaderRecorder heard;
    ViewerBookViewController* view;
    /// The keys that the view passed on to its parent.
    QList<int> passedKeys;

    /// Waits for the report of the move that `action` starts.
    void move(const std::function<void()>& action,
              const std::source_location& where = std::source_location::current());
    void go(const LXBookLocation& location);
    void goToPage(const QString& label);
    void nextPage();
    void previousPage();
    LXBookLocation locationOfPage(const QString& label) const;
    QString pageLabel() const;

    void click(const QPoint& point, Qt::MouseButton button = Qt::LeftButton);
    void drag(const QPoint& from, const QPoint& to);
    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {});
    /// Positive is down. The pointer is in the middle unless it is said to be elsewhere.
    void wheel(int notches, Qt::KeyboardModifiers modifiers = {}, std::optional<QPoint> pointer = {});

    /// Around the pixels now on screen that are close to `color`.
    QRect extentOf(const QColor& color);
    /// Waits for there to be some.
    QRect awaitColor(const QColor& color);
    /// How a highlight looks on a white page.
    QColor tintOf(LXHighlightToken token) const;
    /// Whether two boxes are the same but for rounding.
    static bool isNear(const QRect& a, const QRect& b);
    void awaitEvent(const QString& event);
    /// Whether the clipboard comes to hold that text.
    static bool awaitCopy(const QString& text);

    /// Saves <name>.png in the folder that PELLORA_SNAPSHOTS names, if it is set.
    void saveSnapshot(const QString& name);

    static void require(const std::function<bool()>& condition, const QString& what,
                        const std::source_location& where = std::source_location::current());

protected:
    void keyPressEvent(QKeyEvent* event) override;
};
