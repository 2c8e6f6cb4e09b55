#pragma once

#include "app/menus/EditCommands.h"
#include "platform/Timer.h"

#include <QWidget>

class MainMenu;
class QStackedWidget;
class TabBar;

/// A window with the main menu and one or more tabs, each titled by its content's `windowTitle`. It
/// closes nothing itself, but says what the user asked for. Owned by the `WindowList`.
class TabWindow : public QWidget
{
    Q_OBJECT

public:
    enum class Closable { No, Yes };

    TabWindow();
    ~TabWindow() override;

    /// Takes `content`, also from another window. An index of -1 appends.
    void insertTab(int index, QWidget* content, Closable closable = Closable::Yes);

    /// The content stays a hidden child.
    void removeTab(QWidget* content);

    QList<QWidget*> tabs() const;
    QWidget* currentTab() const;

    /// Shows the tab, with the focus where it last was in it, and the window in front of all others.
    void bringForward(QWidget* content);

    /// Puts the window in front of all others. That of another program only gives way if the user asked
    /// there.
    enum class AskedFrom { ThisProgram, Outside };
    void comeForward(AskedFrom place);

    void toggleFullScreen();
    MainMenu& mainMenu() const { return *m_menu; }

signals:
    void closeRequested();
    void tabCloseRequested(QWidget* content);
    void tabDetachRequested(QWidget* content);

    /// The tab became the current one, or its window the active one.
    void tabActivated(QWidget* content);
    void frameChanged();

protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    QWidget* tabAt(int index) const;
    int indexOf(QWidget* content) const;
    void offerCommands();
    void reappearIfIgnored(AskedFrom place);
    void showTitleOf(QWidget* content);
    void followCurrentTab();
    void stepTab(int step);
    void selectTabWithSheet();
    void showTabMenu(QPoint position);

    TabBar* m_bar;
    QStackedWidget* m_contents;
    MainMenu* m_menu;
    EditCommands m_editCommands;
    CommandTable m_commands{this};
    Timer m_activation;
};
