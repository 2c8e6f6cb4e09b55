/*
 * Opens dialogs that are not tabs, and brings one that is already open to the front instead of
 * making another. `open` keeps the content per kind; if that is gone or its window hidden, it has
 * `makeWindow` wrap new content in a dialog. The dialog deletes itself and its content when it
 * closes, which clears the `QPointer` in the map.
 */
#include "app/windows/UtilityWindows.h"

#include "app/windows/WindowList.h"
#include "ui/sheets/ScreenFitting.h"

#include <QApplication>
#include <QBoxLayout>
#include <QDialog>
#include <QShortcut>
#include <QStyle>
#include <QWindow>

QWidget* UtilityWindows::open(UtilityWindow kind, const std::function<QWidget*()>& makeContent)
{
    // A reference into the map, so the assignment below is remembered. An unknown kind starts as
    // null.
    QPointer<QWidget>& content = m_contents[kind];
    // A window that has just been closed is only waiting to be deleted.
    if (!content || content->window()->isHidden()) {
        content = makeContent();
        makeWindow(titleOf(kind), content);
    }
    QWidget* window = content->window();
    window->showNormal();
    window->raise();
    window->activateWindow();
    return content;
}

QString UtilityWindows::titleOf(UtilityWindow kind) const
{
    switch (kind) {
    case UtilityWindow::Settings:
        return tr("Settings");
    case UtilityWindow::About:
        return tr("About %1").arg(m_brand);
    case UtilityWindow::SoftwareUpdateDebug:
        return tr("Software Upgrade Debug");
    }
    Q_UNREACHABLE();
}

void UtilityWindows::makeWindow(const QString& title, QWidget* content)
{
    auto* window = new QDialog;
    window->setAttribute(Qt::WA_DeleteOnClose);
    // Closing this dialog as the last visible window must not end the program.
    window->setAttribute(Qt::WA_QuitOnClose, false);
    window->setWindowTitle(title);

    auto* column = new QVBoxLayout(window);
    column->setContentsMargins({});
    column->setSizeConstraint(QLayout::SetFixedSize);
    column->addWidget(content);
    // Applies the layout now, since the centring below needs the final size before the window
    // shows.
    column->activate();

    auto* close = new QShortcut(window);
    close->setKeys(describe(Command::Close).shortcuts);
    QObject::connect(close, &QShortcut::activated, window, &QWidget::close);
    forwardCommands(window, window, {Command::ShowPreferences, Command::Open});

    // Read before `show`, after which the dialog may itself be the active window.
    const QWidget* front = QApplication::activeWindow();
    window->move(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, window->size(), mainScreenRect(front))
                     .topLeft());
    m_windows.addUtilityWindow(window);
    // Also creates the native window that `windowHandle` returns below.
    window->show();

    // Nothing else lets a window stay above one that fills the screen.
    if (front && front->isFullScreen())
        window->windowHandle()->setTransientParent(front->windowHandle());
}
