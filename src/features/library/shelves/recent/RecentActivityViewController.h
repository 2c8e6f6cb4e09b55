#pragma once

#include <QWidget>

class BookOptionsMenuCoordinator;
class LibraryActions;
class QBoxLayout;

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
    QBoxLayout* m_cards;
};
