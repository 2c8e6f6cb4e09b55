#pragma once

#include "features/library/model/LibraryViewModel_V2.h"

#include <QWidget>

class BasicButton;
class BookOptionsMenuCoordinator;
class LibraryActions;
class QBoxLayout;
class RecentActivityBookCardViewController;

/// The home page's block of the two titles last read, which owns it. It hides while the library is empty.
class RecentActivityViewController : public QWidget
{
    Q_OBJECT

public:
    RecentActivityViewController(LibraryActions& library, BookOptionsMenuCoordinator& optionsMenu,
                                 QWidget* parent);

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void showBooks(const BookList& books);

    RecentActivityBookCardViewController* m_first;
    RecentActivityBookCardViewController* m_second;
    QBoxLayout* m_cards;
    BasicButton* m_viewAll;
};
