#pragma once

#include <QObject>
#include <QPointer>

class CommandTable;
class GoToPageViewController;
class NavBarViewController;
class ReaderHost;
class ReaderViewModel;

/// Makes a reader's navigation bar, offers its commands and presents the go-to-page sheet. Owned by the
/// reader's screen.
class BookNavBarCoordinator : public QObject
{
    Q_OBJECT

public:
    /// The bar is a child of the screen, which lays it out, and is destroyed with the coordinator.
    explicit BookNavBarCoordinator(ReaderHost& host);
    ~BookNavBarCoordinator() override;

    NavBarViewController* navBarVC() const;

    void showGoToPage();

private:
    void offerCommands(CommandTable& commands);

    ReaderViewModel& m_reader;
    QPointer<NavBarViewController> m_navBar;
    QPointer<GoToPageViewController> m_goToPage;
};
