#pragma once

#include "features/common/CommandTable.h"
#include "platform/Job.h"

#include <QHash>

class TabWindow;

/// Owns every window and knows which tab is where. The library is always a tab of the main window,
/// which lasts for the whole run. Owned by the window manager.
class WindowList : public QObject
{
    Q_OBJECT

public:
    /// Takes `libraryView`.
    explicit WindowList(QWidget* libraryView);
    ~WindowList() override;

    TabWindow& mainWindow() const { return *m_mainWindow; }
    QWidget* libraryView() const { return m_libraryView; }

    /// Takes `content` and shows it as the tab after the library's, or in a window of its own.
    /// `onCloseRequest` runs when the user closes it, and is expected to end in `myWindowClose`.
    void createNewWindow(QWidget* content, const QString& title, bool openInNewWindow,
                         std::function<void()> onCloseRequest);

    /// Until `createNewWindow`, keeps `content` laid out like a tab and drawing, but unseen and out of reach.
    void holdOutOfSight(QWidget* content);

    /// Takes a window that is never a tab, and deletes itself when it closes.
    void addUtilityWindow(QWidget* window);

    void bringForward(QWidget* content);

    /// Takes the tab away at once, and its window if that is then empty; deletes them on a later turn.
    void myWindowClose(QWidget* content);

signals:
    void quitRequested();
    void tabActivated(QWidget* content);

private:
    TabWindow* makeWindow();
    TabWindow* makeWindowLike(const TabWindow& model);
    QList<TabWindow*> otherWindows() const;
    void takeTab(QWidget* content);
    void moveTab(QWidget* content, TabWindow* window);
    void closeTab(QWidget* content);
    void closeWindowAndTabs(TabWindow* window);
    void moveTabToNewWindow(QWidget* content);
    void mergeAllWindows();
    Job<> showBesideFullScreen(QPointer<TabWindow> window);
    void enlist(QWidget* entry, std::function<void()> onCloseRequest);
    void delist(QWidget* entry);

    QWidget* m_libraryView;
    QList<QPointer<QWidget>> m_ownedWindows;
    TabWindow* m_mainWindow;

    /// Every tab but the library's, and the utility windows.
    QHash<QWidget*, std::function<void()>> m_entries;
    QPointer<TabWindow> m_waitingWindow;
    CommandTable m_commands;
};
