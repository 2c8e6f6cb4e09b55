#include "features/reader/readaloud/FloatingWindow.h"

#include "core/Colors.h"
#include "features/common/Command.h"
#include "platform/Scheduler.h"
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
    frame->activate();

    for (const QKeySequence& keys : describe(Command::Close).shortcuts)
        new QShortcut(keys, this, this, [this] { close(); });
    parent->installEventFilter(this);
}

void FloatingWindow::placeBelowParent()
{
    const QRect parent = parentWidget()->window()->frameGeometry();
    const QRect screen = mainScreenRect(parentWidget());
    QRect frame({parent.center().x() - width() / 2, parent.bottom() + 1 + Spacing::small}, size());
    if (frame.bottom() > screen.bottom())
        frame.moveBottom(parent.top() - 1 - Spacing::small);
    move(fitRectOnMainScreen(frame, screen).topLeft());
}

void FloatingWindow::dockAt(const QWidget& place)
{
    setWindowFlag(Qt::FramelessWindowHint);
    layout()->setContentsMargins(QMargins() + outline);
    layout()->itemAt(0)->widget()->installEventFilter(this);
    layout()->activate();
    const QRect target(place.mapToGlobal(QPoint()), place.size());
    const QRect frame =
        QStyle::alignedRect(place.layoutDirection(), Qt::AlignLeading | Qt::AlignVCenter, size(), target);
    move(fitRectOnMainScreen(frame, mainScreenRect(parentWidget())).topLeft());
    create();
    windowHandle()->installEventFilter(this);
}

void FloatingWindow::bringForward()
{
    showNormal();
    raise();
    if (!KeyboardAccess::shared().followsClick() || !returnKeyboard())
        activateWindow();
}

bool FloatingWindow::returnKeyboard()
{
    const bool isDocked = windowFlags().testFlag(Qt::FramelessWindowHint);
    if (!isDocked || isFullKeyboardAccessEnabled())
        return false;
    parentWidget()->activateWindow();
    return true;
}

bool FloatingWindow::eventFilter(QObject* watched, QEvent* event)
{
    if (watched == windowHandle()) {
        // Before the click acts, which may open another window.
        if (event->type() == QEvent::MouseButtonRelease)
            returnKeyboard();
    } else if (event->type() == QEvent::Show)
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
}

void FloatingWindow::paintEvent(QPaintEvent*)
{
    QPainter(this).fillRect(rect(), Colors::controlBorder.resolved());
}

/// Content that grows must not leave the screen.
void FloatingWindow::resizeEvent(QResizeEvent*)
{
    if (const QPoint fitted = fitRectOnMainScreen(frameGeometry(), mainScreenRect(this)).topLeft();
        isVisible() && fitted != pos())
        move(fitted);
}
