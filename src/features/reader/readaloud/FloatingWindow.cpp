#include "features/reader/readaloud/FloatingWindow.h"

#include "features/common/Command.h"
#include "ui/sheets/ScreenFitting.h"

#include <QBoxLayout>
#include <QShortcut>
#include <QWindow>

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
}

void FloatingWindow::placeBelowTopOfParent(int drop)
{
    const QRect parent = parentWidget()->window()->frameGeometry();
    const QRect frame({parent.center().x() - width() / 2, parent.top() + drop}, size());
    move(fitRectOnMainScreen(frame, mainScreenRect(parentWidget())).topLeft());
}

void FloatingWindow::bringForward()
{
    // The parent may be a tab that has since moved to another window.
    if (windowHandle())
        windowHandle()->setTransientParent(parentWidget()->window()->windowHandle());
    showNormal();
    raise();
    activateWindow();
}

/// Content that grows must not leave the screen.
void FloatingWindow::resizeEvent(QResizeEvent*)
{
    if (const QPoint fitted = fitRectOnMainScreen(frameGeometry(), mainScreenRect(this)).topLeft();
        isVisible() && fitted != pos())
        move(fitted);
}
