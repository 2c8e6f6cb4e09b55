/*
 * Pairs each open figure viewer with its title, so that viewers can be closed by a test on the
 * title, and leaves the windows themselves to the window list.
 */
#include "app/windows/FigureWindows.h"

#include "app/windows/WindowList.h"
#include "core/Log.h"

#include <QWidget>

void FigureWindows::open(const BookViewModelPtr& book, QWidget* viewer, bool inNewWindow,
                         std::function<void()> onLeft)
{
    m_titles.insert(viewer, book);
    m_windows.createNewWindow(viewer, viewer->windowTitle(), inNewWindow, [=, this] {
        // Read before closing, since afterwards the viewer no longer tells whether it was the one
        // being looked at.
        const bool wasInFront = viewer->isVisible();
        close(viewer);
        if (wasInFront)
            onLeft();
    });
}

void FigureWindows::closeFigureViewer(const QString& bookId)
{
    closeIf([&](const BookViewModel& book) { return book.bookid == bookId; });
}

void FigureWindows::closeIf(const std::function<bool(const BookViewModel&)>& shouldClose)
{
    // keys() returns a copy, so close() may remove viewers from the hash during the loop.
    for (QWidget* viewer : m_titles.keys()) {
        if (shouldClose(*m_titles.value(viewer)))
            close(viewer);
    }
}

void FigureWindows::close(QWidget* viewer)
{
    logMessage("WindowManager::closeFigureViewer()");
    m_titles.remove(viewer);
    m_windows.myWindowClose(viewer);
}
