/*
 * Keeps a small window in place relative to its parent, either free below it or docked over a
 * widget. Docking stores the place, the size and the resulting position, and the window is moved
 * again only while it still stands at that position. `eventFilter` hears the parent, its window,
 * the docked content and this window's native handle, and leaves the repositioning to `callSoon`,
 * so that it runs after the event. The layout is activated before anything is placed, as both ways
 * of placing depend on the size.
 */
#include "features/reader/readaloud/FloatingWindow.h"

#include "core/Colors.h"
#include "features/common/Command.h"
#include "platform/Scheduler.h"
#include "ui/popups/TipBar.h"
#include "ui/sheets/ScreenFitting.h"
#include "ui/support/KeyboardAccess.h"
#include "ui/support/Spacing.h"

#include <QBoxLayout>
#include <QEvent>
#include <QPainter>
#include <QShortcut>
#include <QStyle>
#include <QWindow>

namespace {

constexpr int outline = 1;

} // namespace

FloatingWindow::FloatingWindow(QWidget* content, const QString& title, QWidget* parent) : QDialog(parent)
{
    setAttribute(Qt::WA_DeleteOnClose);
    setWindowTitle(title);

    auto* frame = new QVBoxLayout(this);
    frame->setSizeConstraint(QLayout::SetFixedSize);
    frame->setContentsMargins({});
    frame->addWidget(content);
    // Gives the window its final size now; `placeBelowParent` reads the size before the window has
    // been shown.
    frame->activate();

    for (const QKeySequence& keys : describe(Command::Close).shortcuts)
        new QShortcut(keys, this, this, [this] { close(); });
    parent->installEventFilter(this);
}

void FloatingWindow::placeBelowParent()
{
    const QRect parent = parentWidget()->window()->frameGeometry();
    const QRect screen = mainScreenRect(parentWidget());
    // `bottom()` is the last row inside a rectangle, hence the extra 1. A parent at y 100 with a
    // height of 600 has its bottom at 699, so this window starts at 700 plus the spacing.
    QRect frame({parent.center().x() - width() / 2, parent.bottom() + 1 + Spacing::small}, size());
    if (frame.bottom() > screen.bottom())
        frame.moveBottom(parent.top() - 1 - Spacing::small);
    move(fitRectOnMainScreen(frame, screen).topLeft());
}

void FloatingWindow::dockAt(const QWidget& place)
{
    setWindowFlag(Qt::FramelessWindowHint);
    // Leaves room for the outline that `paintEvent` draws in place of the missing frame. The size
    // stored below includes it.
    layout()->setContentsMargins(QMargins() + outline);
    layout()->itemAt(0)->widget()->installEventFilter(this);
    layout()->activate();
    m_dock = &place;
    m_dockedSize = size();
    moveToDock();
    // Makes the native window early, since `windowHandle()` is null until there is one and the
    // filter could not be installed.
    create();
    windowHandle()->installEventFilter(this);
    parentWidget()->window()->installEventFilter(this);
}

void FloatingWindow::stayDocked()
{
    // `m_dock` is null if the window was never docked or the place has been destroyed; the window
    // then stays where it is.
    if (m_dock && pos() == m_dockedAt)
        moveToDock();
}

/// All titles have their toolbar at the same place. The library has none, and its search there.
void FloatingWindow::moveToDock()
{
    const bool hasToolbar = TipBar::nearest(parentWidget());
    const QWidget* place = hasToolbar ? m_dock.data() : parentWidget()->window();
    const auto alignment =
        hasToolbar ? Qt::AlignLeading | Qt::AlignVCenter : Qt::AlignHCenter | Qt::AlignBottom;
    const QRect target(place->mapToGlobal(QPoint()), place->size());
    // The stored size is used and not the current one. In a place 50 high, a window docked at a
    // height of 40 starts 5 below the top, and still does after growing to 200. The layout
    // direction puts the leading end on the right for right-to-left languages.
    const QRect frame = QStyle::alignedRect(place->layoutDirection(), alignment, m_dockedSize, target);
    move(fitRectOnMainScreen(frame, mainScreenRect(parentWidget())).topLeft());
    m_dockedAt = pos();
}

void FloatingWindow::bringForward()
{
    showNormal();
    raise();
    // The window takes the keyboard unless clicks count and `returnKeyboard` has given it to the
    // parent; the order matters, as that call already acts.
    if (!KeyboardAccess::shared().followsClick() || !returnKeyboard())
        activateWindow();
}

bool FloatingWindow::returnKeyboard()
{
    // The missing frame marks a docked window, so this holds even after it has been dragged away.
    const bool isDocked = windowFlags().testFlag(Qt::FramelessWindowHint);
    if (!isDocked || isFullKeyboardAccessEnabled())
        return false;
    parentWidget()->activateWindow();
    return true;
}

bool FloatingWindow::eventFilter(QObject* watched, QEvent* event)
{
    // The handle is watched because it gets each release before any control does. Further down, a
    // press counts only from the content, and it arrives there when no child has accepted it,
    // which makes the background the part to drag by.
    if (watched == windowHandle()) {
        // Before the click acts, which may open another window.
        if (event->type() == QEvent::MouseButtonRelease)
            returnKeyboard();
    } else if (event->type() == QEvent::Move || event->type() == QEvent::Resize
               || event->type() == QEvent::WindowTitleChange) // as it does with the tab
        callSoon(this, [this] { stayDocked(); });
    else if (event->type() == QEvent::Show)
        callSoon(this, [this] { followParent(); });
    else if (event->type() == QEvent::MouseButtonPress && isAncestorOf(static_cast<QWidget*>(watched)))
        windowHandle()->startSystemMove();
    return QDialog::eventFilter(watched, event);
}

/// The parent may be a tab that has moved to another window.
void FloatingWindow::followParent()
{
    QWindow* host = parentWidget()->window()->windowHandle();
    if (!isVisible() || windowHandle()->transientParent() == host)
        return;
    hide();
    windowHandle()->setTransientParent(host);
    show();
    // The new host has not been watched before, and without the filter its moves would not reach
    // `stayDocked`. Installing it twice on one object does no harm, as Qt keeps a single entry.
    parentWidget()->window()->installEventFilter(this);
    stayDocked();
}

void FloatingWindow::paintEvent(QPaintEvent*)
{
    // Fills the whole window, but shows only where the content does not paint, as in the margin
    // from `dockAt`.
    QPainter(this).fillRect(rect(), Colors::controlBorder.resolved());
}

/// Content that grows must not leave the screen.
void FloatingWindow::resizeEvent(QResizeEvent*)
{
    if (const QPoint fitted = fitRectOnMainScreen(frameGeometry(), mainScreenRect(this)).topLeft();
        isVisible() && fitted != pos())
        move(fitted);
}
