#pragma once

#include "ui/containers/StackViewController.h"

class BookOptionsMenuCoordinator;
class LibraryActions;
class UserState;

/// The library's first page: a greeting, the titles last read and the ways to get more. Owned by the top
/// view.
class HomeViewController : public StackViewController
{
    Q_OBJECT

public:
    HomeViewController(LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu, UserState& userState,
                       QWidget* parent = nullptr);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void addBlocks(LibraryActions& library);
};
