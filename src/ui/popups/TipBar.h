#pragma once

#include "core/Colors.h"
#include "platform/Job.h"

#include <QPointer>
#include <QWidget>

#include <chrono>
#include <functional>
#include <optional>

/// What a `TipBar` says.
struct Tip
{
    struct Choice
    {
        QString title;
        std::function<void()> chosen = {};
    };

    QString title;
    QString text;
    QString icon = "star fill"; ///< May be empty.
    DynamicColor iconColor = DynamicColor::opaque(0xD98E04, 0xFFC94D);

    /// Links behind the text. Each closes the tip and then runs.
    QList<Choice> choices = {};
    /// Not needed if one of the choices only closes it.
    bool hasCloseButton = true;
    /// Otherwise `dismiss()` closes it too, and a press anywhere else, which goes on to do its own work.
    bool awaitsAnswer = false;
    /// False if whoever shows it has a screen reader speak by itself.
    bool isAnnounced = true;
};

/// The place for what a reader is told unasked: the free middle of its toolbar, where a message covers
/// neither the page nor a control and leaves the keyboard where it is. One shows at a time, and the one
/// before it comes back once the newer is closed. Tips that can wait first await `untilTipIsWelcome`.
class TipBar : public QWidget
{
    Q_OBJECT

public:
    explicit TipBar(QWidget* parent = nullptr);

    /// The one that is showing in the window of `view` or in one behind it; null if there is none.
    static TipBar* nearest(const QWidget* view);

    /// Shows `tip` at once and announces it. `close()` takes it away again.
    QPointer<QWidget> showTip(const Tip& tip);

    /// For an Escape that nothing else has a use for. False if no tip is showing that it may close.
    bool dismiss();

    /// Nothing is showing or was a moment ago, and a tip would have room and be seen.
    bool isFree() const;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

private:
    class View;
    void remove(View* view);
    int coveredWidth() const;
    bool isCovered() const;
    void makeRoom();
    bool mayClose() const;

    /// The last is the one that shows.
    QList<View*> m_views;
    QPointer<QWidget> m_formerFocus;
    std::optional<std::chrono::milliseconds> m_lastClosed;
};

/// Ends once a tip that nobody asked for would be in nobody's way: `view` is showing in the active window,
/// no other tip, popup, menu or sheet is open there, and the student is neither typing nor dragging. So tips
/// that wait for it, and then show at once, come one at a time.
Job<> untilTipIsWelcome(const QWidget* view);
