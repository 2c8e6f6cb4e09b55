#pragma once

#include "state/BookViewModel.h"

class QWidget;
class WindowList;

/// The figure viewers that are open, of which a title may have many. Kept while the library runs.
class FigureWindows
{
    Q_DISABLE_COPY_MOVE(FigureWindows)

public:
    explicit FigureWindows(WindowList& windows) : m_windows(windows) {}

    /// Takes `viewer`. `onLeft` runs once the student has closed it while looking at it.
    void open(const BookViewModelPtr& book, QWidget* viewer, bool inNewWindow, std::function<void()> onLeft);

    /// Closes every viewer of the title.
    void closeFigureViewer(const QString& bookId);
    void closeIf(const std::function<bool(const BookViewModel&)>& shouldClose);

    bool isEmpty() const { return m_titles.isEmpty(); }

private:
    void close(QWidget* viewer);

    WindowList& m_windows;
    QHash<QWidget*, BookViewModelPtr> m_titles;
};
