#pragma once

#include <QObject>
#include <QPointer>

class GoToPageViewController;
class NavBarViewController;
class ReaderViewModel;

/// Makes a reader's navigation bar and presents its go-to-page sheet. Owned by the reader.
class BookNavBarCoordinator : public QObject
{
    Q_OBJECT

public:
    /// The bar is a child of `host`, for the caller to lay out, and is destroyed with the coordinator.
    BookNavBarCoordinator(ReaderViewModel& reader, QWidget* host, QObject* parent = nullptr);
    ~BookNavBarCoordinator() override;

    NavBarViewController* navBarVC() const;

    void showGoToPage();

private:
    ReaderViewModel& m_reader;
    QPointer<NavBarViewController> m_navBar;
    QPointer<GoToPageViewController> m_goToPage;
};
