#include "app/windows/TabWindow.h"

#include "app/menus/MainMenu.h"
#include "app/windows/MenuBarHider.h"
#include "app/windows/TabBar.h"
#include "core/Log.h"
#include "platform/web/WebEngine.h"
#include "ui/controls/PlainText.h"
#include "ui/dialogs/Sheet.h"

#include <QBoxLayout>
#include <QCloseEvent>
#include <QTabWidget>

namespace {

class Tabs : public QTabWidget
{
public:
    Tabs(QTabBar* bar, QWidget* parent) : QTabWidget(parent)
    {
        setTabBar(bar);
        setDocumentMode(true);
        bar->setDrawBase(false);
        bar->setExpanding(false);
        setFocusPolicy(Qt::NoFocus);
        bar->setFocusPolicy(Qt::TabFocus);
    }
};

QString textOf(bool value)
{
    return value ? "true" : "false";
}

} // namespace

TabWindow::TabWindow()
    : m_bar(new TabBar), m_tabs(new Tabs(m_bar, this)),
      m_menu(new MainMenu([this] { return currentTab(); }, this)),
      m_editCommands(this, [this] { return currentTab() ? currentTab()->focusWidget() : nullptr; })
{
    WebEngine::prepareWindow(this);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->setMenuBar(m_menu);
    column->addWidget(m_tabs);
    new MenuBarHider(m_menu);

    m_bar->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_bar, &QWidget::customContextMenuRequested, this, &TabWindow::showTabMenu);
    connect(m_bar, &QTabBar::tabCloseRequested, this,
            [this](int index) { emit tabCloseRequested(m_tabs->widget(index)); });
    connect(m_tabs, &QTabWidget::currentChanged, this, &TabWindow::followCurrentTab);
    offerCommands();
}

TabWindow::~TabWindow()
{
    // The tabs are destroyed after this class's members, and say so one by one.
    m_tabs->disconnect(this);
}

void TabWindow::insertTab(int index, QWidget* content, Closable closable)
{
    index = m_tabs->insertTab(index, content, QString());
    if (closable == Closable::Yes)
        m_bar->addCloseButton(index);
    content->installEventFilter(this);
    showTitleOf(content);
}

void TabWindow::removeTab(QWidget* content)
{
    content->removeEventFilter(this);
    m_tabs->removeTab(m_tabs->indexOf(content));
}

QList<QWidget*> TabWindow::tabs() const
{
    QList<QWidget*> contents;
    for (int index = 0; index < m_tabs->count(); ++index)
        contents << m_tabs->widget(index);
    return contents;
}

QWidget* TabWindow::currentTab() const
{
    return m_tabs->currentWidget();
}

void TabWindow::bringForward(QWidget* content)
{
    m_tabs->setCurrentWidget(content);
    setWindowState(windowState() & ~Qt::WindowMinimized);
    show();
    raise();
    activateWindow();
    (content->focusWidget() ? content->focusWidget() : content)->setFocus();
}

void TabWindow::toggleFullScreen()
{
    logMessage("toggleFullScreen before: " + textOf(isFullScreen()));
    setWindowState(windowState() ^ Qt::WindowFullScreen);
    logMessage("toggleFullScreen after: " + textOf(isFullScreen()));
}

bool TabWindow::event(QEvent* event)
{
    switch (event->type()) {
    case QEvent::WindowActivate:
        followCurrentTab();
        break;
    case QEvent::WindowBlocked:
        selectTabWithSheet();
        break;
    case QEvent::Move:
    case QEvent::Resize:
        emit frameChanged();
        break;
    case QEvent::WindowStateChange: {
        const auto former = static_cast<QWindowStateChangeEvent*>(event)->oldState();
        if (former.testFlag(Qt::WindowFullScreen) != isFullScreen())
            logMessage(isFullScreen() ? "windowDidEnterFullScreen" : "windowDidExitFullScreen");
        break;
    }
    default:
        break;
    }
    return QWidget::event(event);
}

bool TabWindow::eventFilter(QObject* watched, QEvent* event)
{
    if (event->type() == QEvent::WindowTitleChange)
        showTitleOf(static_cast<QWidget*>(watched));
    return false;
}

void TabWindow::closeEvent(QCloseEvent* event)
{
    // Only the user's request is ours to route; the program closes its windows as it ends.
    if (event->spontaneous()) {
        event->ignore();
        emit closeRequested();
    }
}

void TabWindow::offerCommands()
{
    const auto withOtherTabs = [this] { return CommandState::enabledIf(m_tabs->count() > 1); };
    m_commands.add(
        Command::NextTab, [this] { stepTab(1); }, withOtherTabs);
    m_commands.add(
        Command::PreviousTab, [this] { stepTab(-1); }, withOtherTabs);
    m_commands.add(Command::Close, [this] { emit tabCloseRequested(currentTab()); });
    m_commands.add(Command::Minimize, [this] { showMinimized(); });
    m_commands.add(
        Command::ToggleFullScreen, [this] { toggleFullScreen(); },
        [this] { return CommandState::checkedIf(isFullScreen()); });
    m_commands.add(
        Command::MoveTabToNewWindow, [this] { emit tabDetachRequested(currentTab()); }, withOtherTabs);
}

void TabWindow::showTitleOf(QWidget* content)
{
    const QString title = content->windowTitle().simplified();
    const int index = m_tabs->indexOf(content);
    m_tabs->setTabText(index, escapeMnemonics(title));
    m_tabs->setTabToolTip(index, plainToolTip(title));
    if (content == currentTab())
        setWindowTitle(QString(title).replace("[*]", "[*][*]")); // a single one is Qt's mark for "modified"
}

void TabWindow::followCurrentTab()
{
    QWidget* content = currentTab();
    if (!content)
        return;
    showTitleOf(content);
    m_menu->refresh();
    emit tabActivated(content);
}

void TabWindow::stepTab(int step)
{
    const int count = m_tabs->count();
    bringForward(m_tabs->widget((m_tabs->currentIndex() + step + count) % count));
}

void TabWindow::selectTabWithSheet()
{
    const Sheet* sheet = Sheet::attachedTo(this);
    for (QWidget* content : tabs()) {
        if (sheet && content->isAncestorOf(sheet->parentWidget()))
            m_tabs->setCurrentWidget(content);
    }
}

void TabWindow::showTabMenu(QPoint position)
{
    if (const int index = m_bar->tabAt(position); index >= 0)
        bringForward(m_tabs->widget(index));
    m_menu->refresh();

    auto* menu = new QMenu(this);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const Command command : {Command::MoveTabToNewWindow, Command::MergeAllWindows, Command::Close})
        menu->addAction(m_menu->actionFor(command));
    menu->popup(m_bar->mapToGlobal(position));
}
